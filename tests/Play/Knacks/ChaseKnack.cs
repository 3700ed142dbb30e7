using System.Numerics;
using Corvane.Game.Quests.Walking;

namespace Corvane.Play.Knacks;

/// <summary>He runs after somebody who won't let him catch up.</summary>
internal sealed class ChaseKnack(Wanderer player) : Knack<RunsAhead>(player)
{
    private const float InSightMetres = 30f;

    public override bool IsChase => Game is { Stop: > 0 } runner && Vector3.Distance(runner.Transform.Position, Player.Body!.Transform.Position) < InSightMetres;
}
