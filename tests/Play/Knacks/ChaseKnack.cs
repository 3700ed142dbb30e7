using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Quests.Riding;
using Corvane.Game.Quests.Walking;

namespace Corvane.Play.Knacks;

/// <summary>He runs after somebody who won't let him catch up, on foot or on a motorcycle.</summary>
internal sealed class ChaseKnack(Wanderer player) : Knack(player)
{
    private const float InSightMetres = 30f;

    public override bool IsChase => Ahead is { } ahead && Vector3.Distance(ahead.Transform.Position, Player.Body!.Transform.Position) < InSightMetres;

    private Component? Ahead => Player.Host.World.Find<RunsAhead>() is { Stop: > 0 } runner ? runner
        : Player.Host.World.Find<RidesAhead>() is { Stop: > 0 } rider ? rider : null;
}
