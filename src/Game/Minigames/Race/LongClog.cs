using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Minigames.Race;

/// <summary>One of two boards on which several people walk: it goes where the first one's foot goes.</summary>
public sealed class LongClog : Component
{
    public ClipPlayer? walker;
    public bool isRight;

    private Vector3? _below;

    protected override void OnLateFrame()
    {
        if (walker is { IsDestroyed: false } && Transform.Parent is { } team)
        {
            Vector3 foot = team.PointToLocal(walker.SocketOf(isRight ? Bone.RightFoot : Bone.LeftFoot).Transform.Position);
            Vector3 below = _below ??= Transform.LocalPosition - foot with { Z = walker.Transform.LocalPosition.Z };

            // Who falls leaves the board on the ground.
            Transform.LocalPosition = Transform.LocalPosition with { Y = Math.Clamp(foot.Y + below.Y, 0f, 0.12f), Z = foot.Z + below.Z };
        }
    }
}
