using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Minigames.Ring;

/// <summary>Looks at both boxers from the side, and backs off as they do.</summary>
public sealed class BoxingCameraRig : Component
{
    [MustBeSet] public BoxingArenaController? arena;
    public Vector3 offsetDir = new(0f, 0.22f, -1f);
    public float minDistance = 3.5f;
    public float maxDistance = 4.3f;
    public float distancePerSpread = 0.5f;
    public float lookHeight = 0.98f;
    public float followSpeed = 5f;

    /// <summary>Above the boxers' feet.</summary>
    public float eyeHeight = 1.3f;

    /// <summary>How near it goes to a winner.</summary>
    public float closeDistance = 2.9f;

    /// <summary>Whether it looks at the winner alone.</summary>
    public bool IsClose { get; set; }

    protected override void OnEnable()
    {
        IsClose = false;
        Follow(1f);
    }

    protected override void OnLateFrame() => Follow(Maths.Clamp01(followSpeed * Time.UnscaledFrameTime));

    private void Follow(float share)
    {
        Vector3 middle = arena!.Transform.Position;
        float distance = maxDistance;
        if (arena.PlayerFighter is { } player)
        {
            Vector3 other = !IsClose && arena.Enemy is { } enemy ? enemy.Transform.Position : player.Transform.Position;
            middle = (player.Transform.Position + other) * 0.5f;
            distance = IsClose ? closeDistance : Math.Clamp(minDistance + Vector3.Distance(player.Transform.Position, other) * distancePerSpread, minDistance, maxDistance);
        }

        Vector3 place = middle + Maths.Normalize(offsetDir) * distance + Vector3.UnitY * eyeHeight;
        Transform.Position = Vector3.Lerp(Transform.Position, place, share);
        Quaternion look = Maths.Look(middle + Vector3.UnitY * lookHeight - Transform.Position);
        Transform.Rotation = Quaternion.Slerp(Transform.Rotation, look, share);
    }
}
