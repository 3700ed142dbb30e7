using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Fighters;

/// <content>The way-finder plans, the body walks: so walls, steps and other people count, and feet keep to the ground.</content>
public abstract partial class BaseCharacterAI
{
    /// <summary>How somebody falls, and what presses him to the ground while he walks.</summary>
    private const float FallMetresPerSecondSquared = 15f, FastestFallMetresPerSecond = 20f, GripMetresPerSecond = 2f;

    /// <summary>Who falls for longer, or is under water, is brought back.</summary>
    private const float LongestFallSeconds = 1.5f, SunkHeightMetres = TownPlaces.WaterLevel - 0.7f;

    /// <summary>Somebody who comes this near is given way to, in metres and metres a second.</summary>
    private const float PersonalSpace = 1.1f, GivingWaySpeed = 1.6f;

    /// <summary>Whom he fights may come nearer, but not into him.</summary>
    private const float FightingSpace = 0.8f;

    /// <summary>Two who hold each other need room.</summary>
    private const float PairSpace = 1.7f;

    /// <summary>How near him they look like one with the player, how far beside the line from the lens they are two, and how fast they get there.</summary>
    private const float InLineWithin = 4.5f, BesideLine = 1.2f, StepsOut = 2f;

    private const float StuckInterval = 0.5f, StuckWay = 0.15f, DetourWay = 2.5f, DetourTime = 0.6f;
    private const int MostStuckChecks = 2;

    /// <summary>How fast the legs follow a change of way, and below which speed the arms keep their own bearing.</summary>
    private const float LegRate = 20f, OwnBearingSpeed = 1.9f, LeastSpeed = 0.06f;

    private Vector2 _legs;
    private Vector3 _walkedFrom;
    private float _fall;
    private float _airTime;
    private Vector3 _firmPlace;
    private float _stuckTimer;
    private int _stuckChecks;
    private float _detourTimer;
    private Vector3 _detouredFrom;
    private Vector3? _straightTo;
    private bool _isBearingDropped = true;

    /// <summary>How fast he shifts his weight where he stands: no two of them do it together for long.</summary>
    private float _tempo = 1f;

    /// <summary>How fast the body really went along the ground in the last frame.</summary>
    public Vector3 PlanarVelocity { get; private set; }

    /// <summary>Legs for every direction, with his own idle between them.</summary>
    private protected Mixer? Gaits { get; set; }

    /// <summary>How chest, head and arms are held while he walks.</summary>
    private protected MotionClip? Bearing { get; set; }

    /// <summary>How he stands when he isn't about to fight.</summary>
    private protected MotionClip? AtEase { get; set; }

    /// <summary>Plays something else than walking; it must be over before he walks again.</summary>
    private protected bool IsPosing { get; set; }

    public bool HasClearAttackLine(Transform? target)
    {
        if (target == null)
        {
            return false;
        }

        Vector3 from = Transform.Position + Vector3.UnitY, way = target.Position + Vector3.UnitY - from;
        return way.Length() < 0.05f || !Host.Physics.Ray(from, Maths.Normalize(way), way.Length(), Layers.Closed, out _);
    }

    /// <summary>Goes somewhere; where it can't be reached, as near as there is a way.</summary>
    internal bool GoTo(Vector3 place, float speed)
    {
        if (_agent == null)
        {
            return false;
        }

        _agent.Speed = speed;
        _agent.IsStopped = false;
        bool isOnWay = _detourTimer > 0f || _agent.SetDestination(place);
        _straightTo = isOnWay ? null : place;
        return isOnWay;
    }

    internal void StandStill()
    {
        _straightTo = null;
        if (_agent is { HasPath: true })
        {
            _agent.ResetPath();
        }
    }

    internal void PutAt(Vector3 place, float yaw)
    {
        StandStill();
        Transform.Place(place, Maths.Turn(yaw));
        _agent?.Warp(place);
        _fall = 0f;
    }

    internal void TurnTo(Vector3 direction, float degreesASecond = 400f)
    {
        if (Maths.Level(direction).LengthSquared() > 1e-4f)
        {
            Transform.Rotation = Maths.Turn(Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(direction), degreesASecond * Time.FrameTime));
        }
    }

    /// <summary>The first free way out, near the wanted one.</summary>
    private protected Vector3 PickClearEscapeDir(Vector3 preferred, float distance)
    {
        preferred = Maths.Normalize(Maths.Level(preferred));
        preferred = preferred == Vector3.Zero ? -Transform.Forward : preferred;
        foreach (float yaw in (ReadOnlySpan<float>)[0f, 35f, -35f, 70f, -70f, 110f, -110f])
        {
            Vector3 way = Vector3.Transform(preferred, Maths.Turn(yaw));
            if (IsWayClear(way, distance))
            {
                return way;
            }
        }

        return preferred;
    }

    internal bool IsWayClear(Vector3 way, float distance)
    {
        float radius = 0.8f * (_characterController?.Radius ?? 0.375f);
        return !Host.Physics.SweepSphere(Transform.Position + Vector3.UnitY * (radius + 0.2f), radius, way, distance, Layers.Closed, out _);
    }

    private void Move()
    {
        float frame = Time.FrameTime;
        if (frame <= 0f || _characterController is not { Enabled: true } body)
        {
            return;
        }

        bool isWalking = Body.State == FighterState.Free && !IsPosing;
        Vector3 step = isWalking ? WalkStep(frame) : Vector3.Zero;
        _fall = body.IsGrounded && _fall <= GripMetresPerSecond ? GripMetresPerSecond : MathF.Min(FastestFallMetresPerSecond, _fall + FallMetresPerSecondSquared * frame);
        if (!body.IsGrounded && IsGroundGone(frame))
        {
            return;
        }

        if (step != Vector3.Zero || !body.IsGrounded)
        {
            body.Move(step - Vector3.UnitY * (_fall * frame));
            _fall = body.IsGrounded ? GripMetresPerSecond : _fall;
        }

        Vector3 position = Transform.Position;
        if (body.IsGrounded && _agent is { IsOnMesh: true })
        {
            (_firmPlace, _airTime) = (position, 0f);
        }

        PlanarVelocity = Maths.Level(position - _walkedFrom) / frame;
        _walkedFrom = position;
        if (_agent is { HasPath: true } || (_agent != null && Maths.Level(position - _agent.NextPosition).LengthSquared() > 0.01f))
        {
            _agent.NextPosition = position;
        }

        if (isWalking)
        {
            LookForWayRound(frame);
            ShowSteps(frame);
        }
        else
        {
            _legs = Vector2.Zero;
            DropBearing();
        }
    }

    /// <summary>
    /// Whoever falls into the water soon stands again where he last stood firmly. Where that part of the town isn't loaded any
    /// more he waits until it is back.
    /// </summary>
    private bool IsGroundGone(float frame)
    {
        _airTime += frame;
        bool isInWater = Transform.Position.Y < SunkHeightMetres;
        if (_airTime < LongestFallSeconds && !isInWater)
        {
            return false;
        }

        if (isInWater)
        {
            _audio.PlaySFXAtPosition("Splash", Transform.Position);
        }

        Transform.Position = _firmPlace;
        _fall = 0f;
        if (Host.Navigation.Nearest(_firmPlace, 1f, out Vector3 ground) && _agent?.Warp(ground) == true)
        {
            _airTime = 0f;
            return false;
        }

        return true;
    }

    private Vector3 WalkStep(float frame)
    {
        Vector3 step = GiveWay() * frame;
        if (_straightTo is { } place)
        {
            // He stands on something that no plan knows, a car or a crate: down from it.
            return step + Maths.Normalize(Maths.Level(place - Transform.Position)) * (_agent!.Speed * frame);
        }

        if (_agent is { HasPath: true, IsStopped: false } agent)
        {
            Vector3 planned = Maths.Level(agent.NextPosition - Transform.Position);
            float most = 2f * agent.Speed * frame;
            step += planned.LengthSquared() > most * most ? Maths.Normalize(planned) * most : planned;
        }

        return step;
    }

    /// <summary>Away from whoever stands too near.</summary>
    private protected virtual Vector3 GiveWay()
    {
        Vector3 push = Vector3.Zero, position = Transform.Position;
        IReadOnlyList<Enemies.EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            push += PushFrom(enemies[i], position);
        }

        IReadOnlyList<BaseCharacterAI> allies = _enemies.GetActiveAllies();
        for (int i = 0; i < allies.Count; i++)
        {
            push += PushFrom(allies[i], position);
        }

        if (_enemies.IsFightOn && _players.PlayerTransform is { } player)
        {
            push += PushFrom(player, position, player == GetCurrentTarget() ? FightingSpace : PersonalSpace);
        }

        return push.LengthSquared() < 0.0025f ? Vector3.Zero : push * (GivingWaySpeed / MathF.Max(1f, push.Length()));
    }

    /// <summary>Whoever goes somewhere with the player, and is seen in one line with him, gets beside it.</summary>
    /// <param name="side">Where his place is: below 0 on the left, above on the right; else he takes the side that he is on.</param>
    private protected Vector3 OutOfLine(float side = 0f)
    {
        if (_players.PlayerManager is not { Speed: > LeastSpeed } player || Host.Cameras.Main is not { } lens || Maths.Level(Transform.Position - player.Transform.Position) is var between && between.Length() > InLineWithin)
        {
            return Vector3.Zero;
        }

        Vector3 aside = Vector3.Cross(Vector3.UnitY, Maths.Normalize(Maths.Level(player.Transform.Position - lens.View.Position)));
        float off = Vector3.Dot(between, aside);
        return aside * (((side != 0f ? side : off) < 0f ? -StepsOut : StepsOut) * Maths.Clamp01(1f - MathF.Abs(off) / BesideLine));
    }

    private Vector3 PushFrom(BaseCharacterAI other, Vector3 position) =>
        other == this || other.Body.State == FighterState.Dead ? Vector3.Zero
            : PushFrom(other.Transform, position, other.Body.State == FighterState.Paired ? PairSpace : other.Transform == GetCurrentTarget() ? FightingSpace : PersonalSpace);

    private protected static Vector3 PushFrom(Transform other, Vector3 position, float space)
    {
        Vector3 gap = Maths.Level(position - other.Position);
        float distance = gap.Length();
        return distance > space ? Vector3.Zero : distance < 0.01f ? other.Right : gap / distance * (1f - distance / space);
    }

    /// <summary>Whoever gets no further goes round whatever the plan doesn't know of.</summary>
    private void LookForWayRound(float frame)
    {
        if (_agent is not { HasPath: true, IsStopped: false } agent)
        {
            _stuckTimer = _detourTimer = 0f;
            _stuckChecks = 0;
            return;
        }

        _detourTimer = MathF.Max(0f, _detourTimer - frame);
        _stuckTimer += frame;
        if (_stuckTimer < StuckInterval)
        {
            return;
        }

        _stuckTimer = 0f;
        Vector3 position = Transform.Position;
        bool isStuck = Vector3.DistanceSquared(position, _detouredFrom) < StuckWay * StuckWay && agent.RemainingDistance > agent.StoppingDistance + 0.5f;
        _detouredFrom = position;
        _stuckChecks = isStuck ? _stuckChecks + 1 : 0;
        if (_stuckChecks <= MostStuckChecks)
        {
            return;
        }

        _stuckChecks = 0;
        Vector3 ahead = Maths.Normalize(Maths.Level(agent.Destination - position));
        Vector3 aside = new Vector3(ahead.Z, 0f, -ahead.X) * (Host.Chance.Happens(0.5f) ? DetourWay : -DetourWay);
        if (Host.Navigation.Nearest(position + ahead + aside, 3f, out Vector3 round) && agent.SetDestination(round))
        {
            _detourTimer = DetourTime;
        }
    }

    private void ShowSteps(float frame)
    {
        if (_animationPlayer == null || Gaits == null)
        {
            return;
        }

        Vector3 local = Transform.DirectionToLocal(PlanarVelocity);
        _legs = Maths.Lerp(_legs, new Vector2(local.X, local.Z), 1f - MathF.Exp(-LegRate * frame));
        float speed = _legs.Length();
        if (speed <= LeastSpeed && AtEase != null)
        {
            if (!_animationPlayer.IsPlaying(AtEase))
            {
                _animationPlayer.Play(AtEase, 0.4f);
            }

            DropBearing();
            return;
        }

        if (!_animationPlayer.IsPlaying(Gaits))
        {
            _animationPlayer.Play(Gaits, 0.25f);
        }

        ClipState gaits = _animationPlayer.StateOf(Gaits);
        (gaits.Direction, gaits.Speed) = speed > LeastSpeed ? (_legs, StrideTempo(gaits)) : (Vector2.Zero, _tempo);
        if (Bearing != null && speed > LeastSpeed && speed < OwnBearingSpeed)
        {
            if (!_animationPlayer.IsPlaying(Bearing, ClipPlayer.BearingLayer) || _isBearingDropped)
            {
                _animationPlayer.Play(Bearing, 0.25f, ClipPlayer.BearingLayer);
                _isBearingDropped = false;
            }
        }
        else
        {
            DropBearing();
        }
    }

    /// <summary>How much quicker he steps than his way wants it.</summary>
    private protected virtual float StrideTempo(ClipState gaits) => 1f;

    private void DropBearing()
    {
        if (!_isBearingDropped)
        {
            _animationPlayer?.Layers[ClipPlayer.BearingLayer].FadeTo(0f, 0.2f);
            _isBearingDropped = true;
        }
    }
}
