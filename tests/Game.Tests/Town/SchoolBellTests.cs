/*
 * Follows the school bell through one quest: while M03 runs it swings without a sound, and after
 * M03 it rings at noon and at five. The test sets up the quests, loads the school front, waits for
 * the bell to swing and then moves the clock to each change of the day. IsHeard looks through the
 * sound sources of the world for the playing bell clip.
 */
using System.Numerics;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Town;
using Corvane.Play;

namespace Corvane.Game.Tests.Town;

[Collection(nameof(OpenGame))]
public sealed class SchoolBellTests
{
    private static readonly Vector3 s_yard = new(-70f, 16f, 225f);

    [Fact]
    public void It_swings_in_vain_until_its_tongue_is_found_and_then_rings_at_every_change_of_the_day()
    {
        using var street = new LivingStreet();
        QuestManager quests = street.Host.Services.Resolve<QuestManager>()!;
        TimeManager clock = street.Find<TimeManager>()!;
        var sources = new List<SoundSource>();
        quests.CompleteQuestById("M01");
        quests.CompleteQuestById("M02");
        quests.StartQuest("M03");
        GameManager game = street.Find<GameManager>()!;
        game.SwitchScene(street.Host.Assets.Get<SceneSO>("Front_School")!, 0, true, false, null);
        street.Until(() => !game.IsLoading);
        street.GoTo(s_yard);
        street.Until(() => street.Find<HangingBell>() is { Lean: > 5f });
        Assert.False(street.Find<HangingBell>()!.HasTongue);
        Assert.False(IsHeard());

        quests.CompleteQuestById("M03");
        street.Until(() => street.Find<HangingBell>()!.HasTongue);
        foreach (float hour in (float[])[12f, 17f])
        {
            // The change is approached from 0.01 hours before, which is 36 seconds on the clock.
            clock.SetTime(hour - 0.01f);
            street.Play(60 * 12);
            clock.SetTime(hour);
            street.Play(30);
            Assert.True(IsHeard(), $"Nothing rings at {hour}.");
            Assert.NotEqual(0f, street.Find<HangingBell>()!.Lean);
        }

        bool IsHeard()
        {
            // One list serves all the calls, so sources from the call before must go first.
            sources.Clear();
            street.Host.World.FindAll(sources);
            return sources.Exists(static source => source.IsPlaying && source.Clip?.Name == "SchoolBell/1");
        }
    }
}
