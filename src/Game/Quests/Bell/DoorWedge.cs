using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Bell;

/// <summary>What holds a door open. Sign and kite hang over it, and not over the place before the door.</summary>
public sealed class DoorWedge : StepPart
{
    /// <summary>How high the sign hangs over it, and how much lower than over people the kite flies.</summary>
    private const float Sign = 0.5f, Lower = 0.9f;

    private Transform? _target;

    public override Transform? Target => _target;

    internal override Vector3? SignPlace => Wedge is { } wedge ? wedge.Position + Vector3.UnitY * Sign : null;

    private Transform? Wedge => World.Find<WedgedDoor>()?.wedge?.Transform;

    protected override void OnFrame()
    {
        base.OnFrame();
        _target ??= Wedge is { } wedge ? MarkTarget(wedge.Position - Vector3.UnitY * Lower) : null;
    }
}
