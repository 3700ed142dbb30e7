using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Quests.World.Bell;

/// <summary>What holds a door open. Its sign hangs over it, and not over the place before the door.</summary>
public sealed class DoorWedge : StepPart
{
    private const float Over = 0.5f;

    internal override Vector3? SignPlace => World.Find<WedgedDoor>()?.wedge is { } wedge ? wedge.Transform.Position + Vector3.UnitY * Over : null;
}
