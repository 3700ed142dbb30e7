/*
 * Follows the lamps through one evening of quest M05 and into the next morning. Once the listed
 * steps are done, the lit circle shrinks as the player nears home. It is one long chain, in which
 * every check relies on the walk before it. The local At sets the player some metres from home,
 * plays half a second and returns the circle, whose Z is the radius.
 */
using System.Numerics;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Watching;
using Corvane.Play;

namespace Corvane.Game.Tests.Town;

[Collection(nameof(OpenGame))]
public sealed class LampsGoingOutTests
{
    private static readonly Vector3 s_home = new(-59.1f, 1.1f, -24.7f);

    [Fact]
    public void They_go_out_on_one_way_home_never_come_back_that_night_and_burn_again_in_the_morning()
    {
        using var street = new LivingStreet();
        QuestManager quests = street.Host.Services.Resolve<QuestManager>()!;
        TownLamps lamps = street.Host.Services.Resolve<TownLamps>()!;
        TimeManager clock = street.Find<TimeManager>()!;
        quests.StartQuest("M05");
        clock.SetTime(20.5f);
        Assert.Equal(TownLamps.Everywhere, At(60f));

        foreach (string step in (string[])["joko", "soap", "buckets", "water", "wash", "rinse", "bimo"])
        {
            quests.SetObjectiveCompleted("M05", step);
        }

        // Order matters: far is taken before near, as on a walk home. Going out to 60 m again must
        // then still give the near radius.
        float far = At(60f).Z, near = At(32f).Z;
        Assert.InRange(far, 45f, 60f);
        Assert.InRange(near, 20f, 32f);
        Assert.Equal(near, At(60f).Z);

        // Each takes some noise with it, and is heard from where the player stands.
        Assert.InRange(lamps.Hush, 0.05f, 0.9f);
        var sounds = new List<SoundSource>();
        street.Host.World.FindAll(sounds, true);
        Assert.Contains(sounds, sound => sound.Object.Name == "LampOut"
            && Vector3.Distance(sound.Transform.Position, street.Player.Transform.Position) < sound.MaxDistance * 0.5f);

        // The last one is left for the man on the ladder; after him only the light of home is left.
        float last = At(20f).Z;
        Assert.InRange(last, 12f, 20f);
        street.Find<LampsGoingOut>()!.PutOutLast();
        Assert.Equal(1f, lamps.Hush);
        // Same place as before, so only PutOutLast can have drawn the circle in.
        Assert.InRange(At(20f).Z, 1f, last - 1f);

        // Morning alone brings back the lamps; the hush is looked at once the quest is complete.
        clock.SetTimeAndDay(6f, clock.CurrentDay + 1);
        street.Play(2);
        Assert.Equal(TownLamps.Everywhere, lamps.LitCircle);
        quests.CompleteQuestById("M05");
        street.Play(2);
        Assert.Equal(0f, lamps.Hush);

        Vector3 At(float metresFromHome)
        {
            street.GoTo(s_home + Vector3.UnitZ * metresFromHome);
            street.Play(30);
            return lamps.LitCircle;
        }
    }
}
