using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Attacks;

public abstract partial class CharacterCombat
{
    /// <summary>Within this time of its start and of its contact a blow isn't helped along any more.</summary>
    private const float CalmTime = 0.03f;

    /// <summary>A blow may be taken back this much; beyond it the two stand too close to be told apart.</summary>
    private const float LongestStepBack = 0.3f;

    /// <summary>So much of the way a blow makes up by itself; for more he steps in first, in metres and metres a second.</summary>
    private const float FreeStretch = 0.15f, StepInSpeed = 4f, FastestStep = 8f;

    /// <summary>The stroke itself is never slowed down, and even a small step takes its time.</summary>
    private const float StrokeTime = 0.07f, ShortestStep = 0.07f;

    /// <summary>
    /// So much nearer he has to stand to somebody twice as tall: for a blow to the face, for one lower down, and for an elbow or
    /// forehead, which only comes to the chest there.
    /// </summary>
    private const float ReachLostHigh = 0.6f, ReachLostLow = 0.2f, ReachLostShort = -0.2f;

    /// <summary>Nobody leaps from farther off: he runs until then, no longer than this, with steps quicker than in the clip.</summary>
    private const float LongestLeap = 3f, LongestRunUp = 1.2f, RunUpHaste = 1.3f;

    /// <summary>What a leap may add to the way of its clip, in metres a second, and the share of that which a soft start and end leave.</summary>
    private const float FastestLeap = 4.2f, EasedShare = 0.55f;

    private const float LargestStep = 5f;
    private const int MostBlockedSteps = 3;
    private const float LungeTurnRate = 720f, SlowestLunge = 8f, FastestLunge = 18f;

    /// <summary>A blow that lands later than this is seen anyway.</summary>
    private const float QuickBlow = 0.45f;

    /// <summary>For so many seconds before and after its contact a blow is seen to touch.</summary>
    private const float SeenComing = 0.08f, SeenTouching = 0.06f;

    private RepeatedRoutine? _homing, _lunging, _pushing;
    private Alarm? _hopping;
    private Attack? _hop;
    private (Attack Attack, ClipState State, Transform Target) _reach;
    private (Attack Attack, Transform? Target) _lunge;
    private (Vector3 Direction, float Force, float Seconds, Transform? Target) _push;
    private int _blockedSteps;

    /// <summary>Until which time of its clip the blow is loaded, and how fast.</summary>
    private (float Until, float Speed) _loading;

    /// <summary>By how much the present blow comes later because the target stands too far off for it.</summary>
    private protected float StepInTime { get; private set; }

    /// <summary>Called when something was in the way of a leap.</summary>
    protected virtual void OnLungeBlocked(Attack attack) { }

    protected virtual void ApplyAttackHop(float height) { }

    protected virtual void ApplyMovement(Vector3 motion) => _characterController?.Move(motion);

    private protected virtual float LongestStretch => 0.4f;

    /// <summary>
    /// So much longer others load a quick blow than its clip does, for the player to see it come. Whoever reels from one blow gets
    /// the next of the chain in its own time.
    /// </summary>
    private protected virtual float Warning => 0.25f;

    /// <summary>Whether his blow is just about to touch, or has touched right now.</summary>
    internal bool IsTouching => _currentAttack is { } attack && _hitState is { IsCurrent: true } state
        && state.Time > FirstHitTime(attack) - (SeenComing * attack.Speed) && state.Time < LastHitTime(attack) + (SeenTouching * attack.Speed);

    /// <summary>From an attack's start until it touches somebody who stands right there.</summary>
    private protected float TimeToTouch(Attack attack) =>
        FirstHitTime(attack) / attack.Speed + (LastHitTime(attack) / attack.Speed < QuickBlow ? Warning : 0f);

    internal virtual void FaceTarget(Transform? target)
    {
        if (target.IsHere() && Maths.Level(GetTargetPosition(target) - Transform.Position) is var way && way.LengthSquared() > 1e-4f)
        {
            Transform.Rotation = Maths.Turn(Maths.Yaw(way));
        }
    }

    private void StopMoving()
    {
        _pushing?.Stop();
        _lunging?.Stop();
        _homing?.Stop();
    }

    private void ExecuteAttackMovement(Attack attack, ClipState state, Transform? target, float overrideForce)
    {
        _homing?.Stop();
        StepInTime = 0f;
        _loading = default;
        if (attack.HopHeight > 0f)
        {
            _hop = attack;
            if (attack.HopDelay > 0f)
            {
                (_hopping ??= new Alarm(this, Hop)).Set(attack.HopDelay);
            }
            else
            {
                Hop();
            }
        }

        if (attack is { IsLungeAttack: true, ContactDistance: <= 0f } && target != null)
        {
            _lunge = (attack, target);
            (_lunging ??= new RepeatedRoutine(this, PerformLungeMovement)).Start();
            return;
        }

        if (target != null)
        {
            FaceTarget(target);
            if (attack.ContactDistance > 0f)
            {
                _reach = (attack, state, target);
                (_homing ??= new RepeatedRoutine(this, ReachTarget)).Start();
                return;
            }
        }

        float force = overrideForce >= 0f ? overrideForce : attack.ForwardForce;
        if (force > 0f && attack.ForceDuration > 0f)
        {
            Vector3 way = target != null ? Maths.Level(GetTargetPosition(target) - Transform.Position) : Transform.Forward;
            _push = (Maths.Normalize(way), force, attack.ForceDuration, target);
            (_pushing ??= new RepeatedRoutine(this, ApplyAttackForce)).Start();
        }
    }

    /// <summary>
    /// The clip carries the body; this adds only what is missing for the blow to touch, counted from where the target will be then.
    /// The way is made while a foot is on its step: what is too far for that holds the blow back until he has stepped in.
    /// </summary>
    private IEnumerable ReachTarget()
    {
        (Attack attack, ClipState state, Transform target) = _reach;
        float contact = LastHitTime(attack);
        float landing = state.Clip?.LandingBefore(contact) ?? contact - CalmTime * attack.Speed;
        float load = MathF.Max(CalmTime, MathF.Min(landing, contact - StrokeTime));
        float apart = ContactDistanceTo(target, attack);
        float first = GapTo(target, contact / attack.Speed, out _) - apart - WayOf(state, contact);
        if (!attack.IsLungeAttack && first > FreeStretch)
        {
            StepInTime = MathF.Max(0f, (MathF.Min(first, LongestStretch) - FreeStretch) / StepInSpeed + ShortestStep - landing / attack.Speed);
        }

        StepInTime += contact / attack.Speed < QuickBlow && !_hasJustLanded ? Warning : 0f;
        float slow = load / (load + StepInTime * attack.Speed) * attack.Speed;
        float whole = SecondsTo(contact, load, state, slow, attack), landed = whole - (contact - MathF.Max(load, landing)) / attack.Speed;
        _loading = (load, slow);
        landed = attack.IsLungeAttack ? whole - CalmTime : MathF.Min(landed, whole - CalmTime);
        float moved = 0f;
        _blockedSteps = 0;
        for (float left = whole; left > CalmTime && IsInCombo && state.IsCurrent && target.IsHere(); left = SecondsTo(contact, load, state, slow, attack))
        {
            float frame = Time.FrameTime;
            state.Speed = state.Time < load ? slow : attack.Speed;
            if (frame > 0f)
            {
                FaceTarget(target);
                float gap = GapTo(target, left, out Vector3 way) - apart - WayOf(state, contact);
                gap = Math.Clamp(gap, -LongestStepBack - moved, LongestStretch - moved);
                float before = Maths.SmoothStep(CalmTime, landed, whole - left), after = Maths.SmoothStep(CalmTime, landed, whole - left + frame);
                float step = gap * (before < 1f ? (after - before) / (1f - before) : 1f);
                float fastest = attack.IsLungeAttack ? FastestLeap : FastestStep;
                step = Math.Clamp(step, -fastest * frame, fastest * frame);
                if (MathF.Abs(step) > 1e-4f)
                {
                    moved += step;
                    Step(way * step);
                    if (attack.IsLungeAttack && _blockedSteps >= MostBlockedSteps)
                    {
                        OnLungeBlocked(attack);
                        break;
                    }
                }
            }

            yield return null;
        }

        state.Speed = attack.Speed;
    }

    /// <summary>How far the clip still carries him until the blow touches.</summary>
    private static float WayOf(ClipState state, float contact) => state.Clip?.Move(state.NormalizedTime, contact / MathF.Max(contact, state.Length), false).Move.Z ?? 0f;

    /// <summary>How long until the blow touches, when the part before the stroke goes slower.</summary>
    private static float SecondsTo(float contact, float load, ClipState state, float slow, Attack attack) =>
        MathF.Max(0f, load - state.Time) / slow + (contact - MathF.Max(load, state.Time)) / attack.Speed;

    /// <summary>Begins to run when the target is too far for one leap.</summary>
    private ClipState? RunUp(Attack attack, Transform target, out float leap)
    {
        float way = attack.Animation?.Clip is { Length: > 0f } clip ? clip.Move(0.0, LastHitTime(attack) / clip.Length, false).Move.Z : 0f;
        leap = MathF.Min(LongestLeap, attack.ContactDistance + way + (FastestLeap * LastHitTime(attack) / attack.Speed * EasedShare));
        if (_animationPlayer == null || Maths.Level(GetTargetPosition(target) - Transform.Position).Length() <= leap)
        {
            return null;
        }

        ClipState run = _animationPlayer.Play(Host.Animation.ClipOf("run_fight"), 0.1f);
        run.Speed = RunUpHaste;
        CarryBy(run);
        return run;
    }

    private bool StillRunsUp(ClipState run, Transform target, float leap)
    {
        if (!run.IsCurrent || !target.IsHere() || _characterController is { TouchedSide: true } || Maths.Level(GetTargetPosition(target) - Transform.Position).Length() <= leap)
        {
            return false;
        }

        FaceTarget(target);
        return true;
    }

    /// <summary>An arm that reaches up reaches less far ahead.</summary>
    private float ContactDistanceTo(Transform target, Attack attack)
    {
        float taller = (target.Object.GetAbove<FighterBody>()?.Size ?? 1f) / Body.Size - 1f;
        float lost = attack.Position != HitPosition.Top ? ReachLostLow : attack.TouchesWith == null ? ReachLostHigh : ReachLostShort;
        return attack.ContactDistance - (MathF.Max(0f, taller) * lost);
    }

    /// <summary>How far the target will be in some seconds, if this fighter stays where he is.</summary>
    private float GapTo(Transform target, float seconds, out Vector3 way)
    {
        Vector3 ahead = target.Object.Get<CharacterCombat>()?.WayWithin(seconds) ?? Vector3.Zero;
        way = Maths.Level(GetTargetPosition(target) + ahead - Transform.Position);
        float distance = way.Length();
        way = Maths.Normalize(way);
        return distance;
    }

    private IEnumerable ApplyAttackForce()
    {
        (Vector3 direction, float force, float duration, Transform? target) = _push;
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

    private IEnumerable PerformLungeMovement()
    {
        (Attack attack, Transform? target) = _lunge;
        if (_characterController == null)
        {
            Log.Error($"[{Name}] CharacterController not found! Lunge cannot execute.");
            yield break;
        }

        _blockedSteps = 0;
        for (float elapsed = 0f; elapsed < attack.LungeDuration && IsInCombo; elapsed += Time.FrameTime)
        {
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

    private void Hop()
    {
        if (IsInCombo && _currentAttack == _hop)
        {
            ApplyAttackHop(_hop!.HopHeight);
        }
    }

    /// <summary>Counts how often in a row something was in the way.</summary>
    private void Step(Vector3 step)
    {
        if (step.LengthSquared() < 1e-10f)
        {
            return;
        }

        Vector3 from = Transform.Position;
        ApplyMovement(step);
        bool isBlocked = _characterController is { Enabled: true } body
            && (body.TouchedSide || Maths.Level(Transform.Position - from).Length() < step.Length() * 0.5f);
        _blockedSteps = isBlocked ? _blockedSteps + 1 : 0;
    }
}
