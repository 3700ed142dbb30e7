/*
 * Plays three activities about light and darkness: lamps that dim, a bulb to be screwed in, and
 * things to jump over in the dark. The tests build the activity with Place, start it with Use or
 * by walking, and then press keys from the callback of Until, which runs before each frame. These
 * helpers, the field and the quest step are shared with the other tests of the class.
 */
using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Watching;
using Corvane.Game.Talk;

namespace Corvane.Game.Tests.Quests;

/// <content>What is played with lamps, and without any.</content>
public sealed partial class ActivityTests
{
    /// <summary>Whoever fidgets sees less, and nobody sits in the dark for ever.</summary>
    [Theory]
    [InlineData(false, 0.4f, 0.5f)]
    [InlineData(true, 0.05f, 0.25f)]
    public void Lamps_hold_for_whoever_does_nothing(bool fidgets, float darkest, float most)
    {
        Dimming plugs = Place("quests/world/joinedplugs", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "dim20" }, 1f).Get<Dimming>()!;
        TownLamps lamps = Host.Services.Resolve<TownLamps>()!;
        Use();
        float least = 1f;
        Until(() => Step.isCompleted, 20f, () =>
        {
            // Keeps the lowest power seen in any frame, since the lamps are back at full power by
            // the end.
            least = MathF.Min(least, lamps.Power);
            // Fidgeting is holding D for the first 0.3 s of every second.
            Host.Devices.Set(Key.D, fidgets && Host.Time.Now % 1.0 < 0.3);
        });
        Assert.InRange(least, darkest, most);
        Assert.Equal(1f, lamps.Power);
        Assert.False(plugs.IsHolding || Player.IsHeldByOthers);
    }

    /// <summary>By turning it to the left and to the right, or with the one key that everybody finds.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_bulb_burns_once_it_is_screwed_in(bool turns)
    {
        Bulb bulb = Place("quests/world/bulbsocket", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "screw19/1" }, 1f).Get<Bulb>()!;
        Use();
        Assert.True(bulb.IsTurned);
        Until(() => Step.isCompleted, 8f, () =>
        {
            // True for the first half of each 0.4 s. Turning swaps D and A at that beat; the one
            // key is down for 0.2 s and up for 0.2 s, so it is pressed anew each time.
            bool isRight = Host.Time.Now % 0.4 < 0.2;
            Host.Devices.Set(Key.D, turns && isRight);
            Host.Devices.Set(Key.A, turns && !isRight);
            Host.Devices.Set(Key.E, !turns && isRight);
        });
        Assert.True(bulb.burning!.ActiveSelf);
        Assert.False(Player.IsHeldByOthers);

        // Whoever helps with the key presses once more before he sees that it burns.
        int sought = 0;
        // Counting begins only now, and the key is let go first, so that the next press is a new
        // one. That press must not set off a search.
        Host.Services.Resolve<PlacesInReach>()!.Sought += () => sought++;
        Host.Devices.Set(Key.E, false);
        _field.Wait(0.3f);
        Host.Devices.Set(Key.E, true);
        _field.Wait(0.1f);
        Assert.Equal(0, sought);
    }

    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 1)]
    public void Whoever_listens_jumps_over_what_lies_in_the_dark(bool listens, int trod)
    {
        InTheDark way = Place("quests/world/inthedark", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "dark19", isOnTheWay = true }, 1f).Get<InTheDark>()!;
        int shrieks = 0;
        // A line said for "trod" is one misstep; other lines add nothing.
        Host.Services.Resolve<Talks>()!.Said += line => shrieks += line.When == "trod" ? 1 : 0;
        Host.Devices.Set(Key.W, true);
        Until(() => way.Before != null, 20f);
        // The listener has Space down only while the next obstacle is nearer than 1.9 m. The wait
        // ends when nothing lies before him any more, jumped over or trodden on.
        Until(() => way.Before == null, 10f, () =>
            Host.Devices.Set(Key.Space, listens && way.Before is { } next && Vector3.Distance(next.Place, _field.Player.Position) < 1.9f));
        Assert.Equal(trod, shrieks);
    }
}
