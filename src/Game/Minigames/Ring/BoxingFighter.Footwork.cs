/*
 * Moves a boxer while he is free, picks the walking clip that suits the direction, and turns him
 * to his opponent. Whoever decides for him calls MoveAndFace, which uses Walk; KeepApart runs from
 * Advance instead, so it also works during blows and guards. Both halves meet in _walking, which
 * ToIdle clears so that the next step starts its clip again.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Minigames.Ring;

/// <summary>How he moves: always with his face to the other one.</summary>
public sealed partial class BoxingFighter
{
    private const float Turning = 12f;

    public float moveSpeed = 2.2f;

    /// <summary>Closer than this two boxers push each other away.</summary>
    public float separation = 1f;

    public MotionClip? walkFwdClip, walkBwdClip, walkLeftClip, walkRightClip;
    public string stepSfx = "Step_wood";
    public float stepInterval = 0.34f;

    private MotionClip? _walking;
    private float _nextStep;

    /// <summary>He takes a step.</summary>
    public event Action<BoxingFighter>? OnStep;

    /// <summary>Walks for so many seconds, however long the direction is; without one he stands.</summary>
    public void MoveAndFace(Vector3 direction, float seconds)
    {
        direction = Maths.Level(direction);
        if (IsFree && direction.LengthSquared() > 1e-4f)
        {
            Vector3 way = Maths.Normalize(direction);
            Transform.Position += way * (moveSpeed * seconds);
            Walk(way);
            _nextStep -= seconds;
            if (_nextStep <= 0f)
            {
                _nextStep = stepInterval;
                OnStep?.Invoke(this);
            }
        }
        else
        {
            // With the count at zero, the first call that walks again raises OnStep at once.
            _nextStep = 0f;
            if (CurrentState == State.Idle && _walking != null && idleClip != null)
            {
                _walking = null;
                Player?.Play(idleClip, 0.15f);
            }
        }

        // Stands outside the branch above, so he turns even while a blow or a guard keeps him from
        // walking.
        if (Opponent is { } other && Maths.Level(other.Transform.Position - Transform.Position) is var to && to.LengthSquared() > 0.001f)
        {
            Transform.Rotation = Quaternion.Slerp(Transform.Rotation, Maths.Look(to), Maths.Clamp01(Turning * seconds));
        }
    }

    private void Walk(Vector3 way)
    {
        Vector3 own = Transform.DirectionToLocal(way);
        // The larger part decides, and a tie goes to forward or back: (0.6, 0, -0.8) plays
        // walkBwdClip.
        MotionClip? clip = MathF.Abs(own.Z) >= MathF.Abs(own.X) ? own.Z >= 0f ? walkFwdClip : walkBwdClip : own.X >= 0f ? walkRightClip : walkLeftClip;
        if (clip != null && clip != _walking)
        {
            _walking = clip;
            Player?.Play(clip, 0.12f);
        }
    }

    private void KeepApart()
    {
        if (Opponent is not { IsDown: false } other || CurrentState is State.KO or State.Celebrate)
        {
            return;
        }

        Vector3 away = Maths.Level(Transform.Position - other.Transform.Position);
        float distance = away.Length();
        if (distance > 1e-4f && distance < separation)
        {
            // Each takes half of what is missing: at 0.8 with separation 1 he moves 0.1, and the
            // other, measuring 0.9 afterwards, moves 0.05.
            Transform.Position += away / distance * ((separation - distance) * 0.5f);
        }
    }
}
