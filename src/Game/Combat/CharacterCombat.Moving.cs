/*
 * Moves a fighter while he strikes. ExecuteAttackMovement chooses one of three routines: a lunge
 * that runs to the target, a small correction so that the blow touches, or a plain push; a hop may
 * run beside any of them. The routines advance once a frame, end when the combo does, and move the
 * body through Step. Step counts blocked steps in a row in _blockedSteps, by which lunges and
 * pushes give up.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Combat;

public abstract partial class CharacterCombat
{
    /// <summary>Within this time of its start and of its contact a blow isn't helped along any more.</summary>
    private const float CalmTime = 0.03f;

    /// <summary>A blow may be taken back this much; beyond it the two stand too close to be told apart.</summary>
    private const float LongestStepBack = 0.3f;

    /// <summary>
    /// The longest single step of a push, from which ApplyAttackForce works out its greatest force.
    /// </summary>
    private const float LargestStep = 5f;
    private const int MostBlockedSteps = 3;
    private const float LungeTurnRate = 720f, SlowestLunge = 8f, FastestLunge = 18f;

    private Routine? _forceCoroutine;
    private Routine? _homingCoroutine;
    /// <summary>
    /// Shared by the routines; each that moves by Step sets it to zero at its start.
    /// </summary>
    private int _blockedSteps;

    /// <summary>Called when something was in the way of a leap.</summary>
    protected virtual void OnLungeBlocked(Attack attack) { }

    /// <summary>
    /// Does nothing here, so a hop shows only in a subclass that overrides it.
    /// </summary>
    protected virtual void ApplyAttackHop(float height) { }

    protected virtual void ApplyMovement(Vector3 motion) => _characterController?.Move(motion);

    /// <summary>
    /// How far ReachTarget may push forward in one blow, all its frames together.
    /// </summary>
    private protected virtual float LongestStretch => 0.4f;

    internal void FaceTarget(Transform? target)
    {
        // Closer than 0.01 on the level there is no useful direction, and the old rotation stays.
        if (target.IsHere() && Maths.Level(GetTargetPosition(target) - Transform.Position) is var way && way.LengthSquared() > 1e-4f)
        {
            Transform.Rotation = Maths.Turn(Maths.Yaw(way));
        }
    }

    private void StopMoving()
    {
        _forceCoroutine?.Stop();
        _homingCoroutine?.Stop();
    }

    private void ExecuteAttackMovement(Attack attack, Transform? target, float overrideForce)
    {
        _homingCoroutine?.Stop();
        if (attack.HopHeight > 0f)
        {
            // Not kept in a field, so StopMoving doesn't reach it; the hop checks for itself after
            // its delay whether its attack still runs.
            Run(PerformAttackHop(attack));
        }

        // A lunge with a contact distance is left to ReachTarget below, and one without a target
        // falls through to the plain push.
        if (attack is { IsLungeAttack: true, ContactDistance: <= 0f } && target != null)
        {
            _forceCoroutine = Run(PerformLungeMovement(attack, target));
            return;
        }

        if (target != null)
        {
            FaceTarget(target);
            if (attack.ContactDistance > 0f)
            {
                _homingCoroutine = Run(ReachTarget(attack, target));
                return;
            }
        }

        // A negative override means the attack's own force; 0 is a real override and gives no
        // push.
        float force = overrideForce >= 0f ? overrideForce : attack.ForwardForce;
        if (force > 0f && attack.ForceDuration > 0f)
        {
            Vector3 way = target != null ? Maths.Level(GetTargetPosition(target) - Transform.Position) : Transform.Forward;
            _forceCoroutine = Run(ApplyAttackForce(Maths.Normalize(way), force, attack.ForceDuration, target));
        }
    }

    /// <summary>
    /// The clip carries the body; this adds only what is missing for the blow to touch, counted from where the target will be then.
    /// </summary>
    private IEnumerator ReachTarget(Attack attack, Transform target)
    {
        // Real seconds until the last hit: at speed 2 a hit at 0.6 is due after 0.3.
        float contact = LastHitTime(attack) / attack.Speed, left = contact;
        float moved = 0f;
        _blockedSteps = 0;
        while (left > CalmTime && IsInCombo && target.IsHere())
        {
            float frame = Time.FrameTime;
            if (frame > 0f)
            {
                FaceTarget(target);
                Vector3 ahead = target.Object.Get<CharacterCombat>()?.WayWithin(left) ?? Vector3.Zero;
                Vector3 way = Maths.Level(GetTargetPosition(target) + ahead - Transform.Position);
                // What is still missing once both have gone as far as WayWithin tells for the time
                // left; below zero they would end up too close.
                float gap = way.Length() - attack.ContactDistance - Vector3.Dot(WayWithin(left), Transform.Forward);
                // The limits hold for the whole blow, not for a frame: after 0.3 forward with a
                // stretch of 0.4, 0.1 more is allowed, or 0.6 back.
                gap = Math.Clamp(gap, -LongestStepBack - moved, LongestStretch - moved);
                // Spreads the gap evenly until CalmTime before contact: with 0.23 s left and a
                // frame of 0.02 s it takes a tenth. Just after the start it takes nothing.
                float share = contact - left < CalmTime ? 0f : MathF.Min(1f, frame / MathF.Max(frame, left - CalmTime));
                if (MathF.Abs(gap * share) > 1e-4f)
                {
                    moved += gap * share;
                    Step(Maths.Normalize(way) * (gap * share));
                    if (attack.IsLungeAttack && _blockedSteps >= MostBlockedSteps)
                    {
                        OnLungeBlocked(attack);
                        yield break;
                    }
                }
            }

            left -= frame;
            yield return null;
        }
    }

    private IEnumerator ApplyAttackForce(Vector3 direction, float force, float duration, Transform? target)
    {
        // A step is force times frame time, so at 0.02 s a force above 250 is cut to 250. With the
        // clock stopped there is nothing to divide by.
        force = Time.FrameTime > 0f ? MathF.Min(force, LargestStep / Time.FrameTime) : force;
        _blockedSteps = 0;
        for (float elapsed = 0f; elapsed < duration && _blockedSteps < MostBlockedSteps && IsInCombo; elapsed += Time.FrameTime)
        {
            if (target.IsHere() && Maths.Level(GetTargetPosition(target) - Transform.Position).Length() < 0.5f)
            {
                yield break;
            }

            Step(direction * (force * Time.FrameTime));
            yield return null;
        }
    }

    private IEnumerator PerformLungeMovement(Attack attack, Transform? target)
    {
        if (_characterController == null)
        {
            Log.Error($"[{Name}] CharacterController not found! Lunge cannot execute.");
            yield break;
        }

        _blockedSteps = 0;
        for (float elapsed = 0f; elapsed < attack.LungeDuration && IsInCombo; elapsed += Time.FrameTime)
        {
            // The target may fall on the way; the lunge then goes on to another in the time it has
            // left.
            if (!target.IsHere() || !IsTargetTagCompatible(_isPlayer, target.Object.Tag == "Enemy") || IsTargetDeadOrKnockedDown(target))
            {
                target = FindBestTarget();
                if (target == null)
                {
                    yield break;
                }
            }

            Vector3 way = Maths.Level(GetTargetPosition(target) - Transform.Position);
            float rest = way.Length() - attack.StopDistance;
            if (rest <= 0.1f)
            {
                yield break;
            }

            Transform.Rotation = Maths.Turn(Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(way), LungeTurnRate * Time.FrameTime));
            float t = elapsed / attack.LungeDuration;
            // The pace that covers the rest in the time left, held between 8 and 18, then shaped
            // by the curve and raised in the middle. With 3 to go, 0.3 of 0.4 s left and a curve
            // value of 0.4 it is 10 × 1.0 × 1.3 = 13. The loop's condition keeps the divisor above
            // zero.
            float speed = Math.Clamp(rest / (attack.LungeDuration - elapsed), SlowestLunge, FastestLunge) * (attack.LungeCurve.Evaluate(t) + 0.6f) * (t is >= 0.2f and <= 0.8f ? 1.3f : 1f);
            Step(Transform.Forward * MathF.Min(speed * Time.FrameTime, rest));
            if (_blockedSteps >= MostBlockedSteps)
            {
                OnLungeBlocked(attack);
                yield break;
            }

            yield return null;
        }
    }

    private IEnumerator PerformAttackHop(Attack attack)
    {
        if (attack.HopDelay > 0f)
        {
            yield return Wait.Seconds(attack.HopDelay);
            // During the delay the combo may have ended or another attack begun.
            if (!IsInCombo || _currentAttack != attack)
            {
                yield break;
            }
        }

        ApplyAttackHop(attack.HopHeight);
    }

    /// <summary>Counts how often in a row something was in the way.</summary>
    private void Step(Vector3 step)
    {
        // Too short to judge by, so the count stays as it is.
        if (step.LengthSquared() < 1e-10f)
        {
            return;
        }

        Vector3 from = Transform.Position;
        ApplyMovement(step);
        // Blocked is a body that touched something at its side or got less than half as far on the
        // level as asked, say 0.04 of 0.1. One free step starts the count anew, and without an
        // enabled controller no step counts as blocked.
        bool isBlocked = _characterController is { Enabled: true } body
            && (body.TouchedSide || Maths.Level(Transform.Position - from).Length() < step.Length() * 0.5f);
        _blockedSteps = isBlocked ? _blockedSteps + 1 : 0;
    }
}
