using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Minigames.Ring;

/// <summary>Looks at both boxers from the side, and backs off as they do. Now and then another camera has them, while nobody strikes.</summary>
public sealed class BoxingCameraRig : Component
{
    [MustBeSet] public BoxingArenaController? arena;

    /// <summary>
    /// The ways to the cameras. All stand on the same side of the ring, so that nobody's left becomes his right, and between its posts,
    /// below whatever hangs in the hall.
    /// </summary>
    public List<Vector3> cameras = [new(0f, 0.22f, -1f), new(-0.19f, 0.12f, -1f), new(0.26f, 0.3f, -1f)];

    /// <summary>How long each has them at least.</summary>
    public float secondsEach = 14f;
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

    /// <summary>Which of its cameras has the picture.</summary>
    public int Camera { get; private set; }

    private float _held;

    protected override void OnEnable()
    {
        (IsClose, Camera, _held) = (false, 0, 0f);
        Follow(1f);
    }

    protected override void OnLateFrame()
    {
        _held += Time.FrameTime;
        bool cuts = !IsClose && _held >= secondsEach && arena is { IsRoundActive: true, PlayerFighter.Busy: false, Enemy.Busy: false };
        if (cuts || (IsClose && Camera != 0))
        {
            (Camera, _held) = (cuts ? (Camera + 1) % cameras.Count : 0, 0f);
        }

        Follow(cuts ? 1f : Maths.Clamp01(followSpeed * Time.UnscaledFrameTime));
    }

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

        Vector3 place = middle + Maths.Normalize(cameras[Camera]) * distance + Vector3.UnitY * eyeHeight;
        Transform.Position = Vector3.Lerp(Transform.Position, place, share);
        Quaternion look = Maths.Look(middle + Vector3.UnitY * lookHeight - Transform.Position);
        Transform.Rotation = Quaternion.Slerp(Transform.Rotation, look, share);
    }
}
