/*
 * Pushes with W held and steers by the sign of the angle to the goal: at -5 A is held, at 5 D, and
 * within 3 either way neither.
 */
using Corvane.Engine.Input;
using Corvane.Game.Quests.Carrying;

namespace Corvane.Play.Knacks;

/// <summary>Straight on, and against the wheel that pulls.</summary>
internal sealed class TrolleyKnack(Wanderer player) : Knack<Trolley>(player)
{
    private const float StraightWithinDegrees = 3f;

    public override bool Play(double now)
    {
        if (Game is not { IsPushed: true, Target: { } goal })
        {
            return false;
        }

        float aside = Player.Aside(goal.Position);
        Player.Grip.Set(Key.W, true);
        Player.Grip.Set(Key.A, aside < -StraightWithinDegrees);
        Player.Grip.Set(Key.D, aside > StraightWithinDegrees);
        return true;
    }
}
