/*
 * Makes the rolling thing a goal only when it is nearer than 9; with nothing rolling there is no
 * goal.
 */
using System.Numerics;
using Corvane.Game.Quests.Riding;

namespace Corvane.Play.Knacks;

/// <summary>He runs for what rolls towards him.</summary>
internal sealed class LunchKnack(Wanderer player) : Knack<LosesLunch>(player)
{
    private const float ReachMetres = 9f;

    public override Vector3? Goal(double now) => Game is { Rolling: { } lost } && Vector3.Distance(lost, Player.Body!.Transform.Position) < ReachMetres ? lost : null;
}
