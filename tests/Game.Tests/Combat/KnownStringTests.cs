/*
 * Plays strings of left and right mouse presses in a running fight, then asks the player's combat
 * whether somebody present since a given time would know them.
 */
using Corvane.Engine.Input;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Tests.Combat;

/// <summary>Whoever strings his blows together always in the same way is known for it.</summary>
public sealed class KnownStringTests
{
    [Theory]
    [InlineData("LLLR LLLR LL", true)]
    [InlineData("LLLR LLLR L", false)]
    [InlineData("LLLR LLLR LR", false)]
    [InlineData("LLLR LLRL LL", false)]
    public void The_same_string_twice_is_known_from_its_second_blow_on(string presses, bool isKnown)
    {
        using var fight = new FightCourse();
        double start = fight.Host.Time.Now;
        string[] strings = presses.Split(' ');
        foreach (string blows in strings)
        {
            foreach (char press in blows)
            {
                MouseButton button = press == 'R' ? MouseButton.Right : MouseButton.Left;
                fight.Host.Devices.Set(button, true);
                fight.Course.Frame();
                fight.Host.Devices.Set(button, false);
                fight.Wait(0.3f);
            }

            // The texts are compared, not their positions: a string that differs from the last one
            // is followed by two seconds of rest. "LLLR LLLR LL" therefore pauses twice and is
            // judged 0.3 seconds after its final press.
            if (blows != strings[^1])
            {
                fight.Wait(2f);
            }
        }

        PlayerCombat player = fight.Combat;
        Assert.Equal(isKnown, player.IsKnownTo(start));
        Assert.False(player.IsKnownTo(fight.Host.Time.Now), "whoever has only just come has seen nothing");
        player.TellCaught();
        Assert.False(player.IsKnownTo(start), "caught once, he gets the time to learn from it");
    }
}
