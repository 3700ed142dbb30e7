using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Game.Cameras;

/// <content>What the camera does by itself while the player has his hands full.</content>
public sealed partial class CombatCenteredCamera
{
    private const float StillPitch = 0.5f, YawSearchStep = 15f;

    /// <summary>Metres to an opponent at arm's length.</summary>
    private const float NearOpponent = 1.5f;

    /// <summary>The player stands with his left foot ahead and his chest to the right: from there he is seen from the side, from his left only his back.</summary>
    private const float BetterSide = -1f;

    /// <summary>From either side the view goes at most so far behind the two; a side from which it goes so much farther is better still.</summary>
    private const float FarthestView = 20f, WorthTheView = 9f;

    /// <summary>The other side is better if the camera has so many more metres there.</summary>
    private const float WorthTheSide = 0.4f;

    /// <summary>As many metres is it worth that nobody else stands between the camera and the player.</summary>
    private const float WorthTheSight = 1.2f;

    /// <summary>Where a turn ends it leaves the two so much room to move, in degrees.</summary>
    private const float RoomToMove = 18f;

    /// <summary>
    /// So many degrees off the line the view is at least while the two stand within arm's length: nearer to it one of them hides
    /// the other. From so many metres on the usual is enough.
    /// </summary>
    private const float LeastOffNear = 58f, StandsApart = 4.6f;

    /// <summary>Nearer than this, in metres, whoever still walks turns about his opponent.</summary>
    private const float AtArmsLength = 2.4f;

    /// <summary>The same on the side on which he turns his back to the view.</summary>
    private const float LeastOffBack = 68f;

    /// <summary>From a turn's goal so far away it looks for a nearer one.</summary>
    private const float TooFarToTurn = 120f;

    /// <summary>So much faster it turns away from a room's wall that leaves no room for the player.</summary>
    private const float MostHaste = 3f;

    /// <summary>How often it looks whether a wall hides the opponent, after how long it goes round it, and how long it rests where nothing helps; in seconds.</summary>
    private const double SightInterval = 0.15, MissedAfter = 0.4, SightPause = 1.5;

    private const float ChestHeight = 1.25f;

    public bool autoRotateToTarget = true;

    /// <summary>Degrees a second, also for getting away from walls.</summary>
    public float autoRotateSpeed = 70f;

    /// <summary>So much faster it turns while one of the two hides the other.</summary>
    public float hasteWhenHidden = 1.8f;

    /// <summary>
    /// So many degrees off the line to the target the view begins to turn: nearer to it the player's back hides the blow, farther
    /// off the target leaves the picture, the sooner the farther away he stands. In between it rests, whoever steps about.
    /// </summary>
    public float autoRotateEngageThreshold = 25f;
    public float farthestOffNear = 105f, farthestOffFar = 50f;

    /// <summary>So near its goal it stops.</summary>
    public float autoRotateDisengageThreshold = 5f;
    public float autoRotateSmoothTime = 0.25f;

    /// <summary>From so near on the camera keeps both in the middle of the picture, and turns while he stands and waits as well.</summary>
    public float opponentDistance = 6f;
    public float farthestFromPlayer = 0.7f;
    public float centeringTime = 0.3f;

    /// <summary>So far beside the player the camera stands while his back hides his opponent.</summary>
    public float pastShoulder = 1.1f;
    public float manualInputAutoRotateCooldown = 0.6f;

    /// <summary>So much sooner it turns again where the player hides his opponent.</summary>
    public float hurryWhenHidden = 3f;
    public float targetSwitchFreezeDuration = 0.15f;

    public float combatPitchTarget = 27f;
    public float pitchCorrectionRate = 120f;

    /// <summary>With an opponent before the player the camera rather stands so near to him than behind his back.</summary>
    public float nearEnough = 2.5f;

    /// <summary>A player nearer to the lens than this makes the camera back off.</summary>
    public float minPlayerDistance = 2f;
    public float dollyBackLerpSpeed = 4f;
    public float dollyBackMaxDistance = 7f;
    public float dollyBackRestoreHysteresis = 0.3f;

    public float hitDamping = 0.6f;
    public float hitDampingDuration = 0.4f;

    private bool _isAutoRotating;
    private float _autoYawVelocity;
    private float _shoulderSide = 1f, _fightShoulderVelocity;
    private float _manualInputAutoRotateCooldownTimer;
    private float _targetSwitchFreezeTimer;
    private Transform? _lastComboTarget;
    private float _aside;
    private double _nextSight, _coveredSince = double.NaN;

    /// <summary>From there the opponent stands before the player.</summary>
    private float? _yawBehindOpponent;

    /// <summary>From there the player stands before the opponent.</summary>
    private float? _yawBehindPlayer;
    private float _hitDampingTimer;
    private float _playerHealthLastFrame;
    private float _targetCameraDistance;

    public float CombatPitchTarget => combatPitchTarget;

    public float CombatDistance => combatDistance;

    /// <summary>Where the opponent stands whom the player has before him.</summary>
    public Vector3? Opponent { get; private set; }

    /// <summary>Whoever still fights but is nowhere in sight: the view turns to him.</summary>
    public Transform? Lost { get; set; }

    private Transform? _turnsTo;

    private bool IsAttacking => _combat is { CurrentState: PlayerState.Attacking, ComboTarget: not null };

    /// <summary>The player turns the view himself, so the camera stops doing it for a while.</summary>
    public void NotifyManualCameraInput() => _manualInputAutoRotateCooldownTimer = manualInputAutoRotateCooldown;

    /// <summary>After a fight the view goes back to its height, unless the player takes it into his own hand.</summary>
    public void LeaveView() => _restore?.Stop();

    public bool WouldYawBeObstructed(float yaw) => _obstacles?.WouldYawBeObstructed(yaw) ?? false;

    private void UpdateCombat(PlayerManager player)
    {
        ChooseAim();

        // Whoever has turned until his own back hides the other wants help sooner.
        float rate = _look != null && CameraObstacleHandler.HidesOpponent(_look.GetYaw(), _yawBehindPlayer) ? hurryWhenHidden : 1f;
        _manualInputAutoRotateCooldownTimer = MathF.Max(0f, _manualInputAutoRotateCooldownTimer - rate * Time.FrameTime);
        if (_look != null)
        {
            HoldPitch(_look);
            Transform? opponent = OpponentOf(player);
            Opponent = opponent?.Position;
            Vector3 apart = opponent == null ? Vector3.Zero : Maths.Level(player.Transform.Position - opponent.Position);
            _yawBehindOpponent = opponent == null ? null : Maths.Yaw(apart);
            _yawBehindPlayer = opponent == null || apart.Length() > StandsApart ? null : Maths.Yaw(-apart);
            if (!EscapeWalls(_look) && !TurnToLost(_look, player, opponent))
            {
                TurnToTarget(_look, player, opponent);
            }

            KeepBothInTheMiddle(_look, player.Transform.Position, opponent);
        }

        BackOff(player.Transform.Position);
        SoftenHits();
    }

    private void HoldPitch(PlayerCameraController look)
    {
        if (MathF.Abs(Maths.DeltaAngle(look.GetPitch(), combatPitchTarget)) >= StillPitch)
        {
            look.SetPitch(Maths.MoveTowardAngle(look.GetPitch(), combatPitchTarget, pitchCorrectionRate * Time.FrameTime));
        }
    }

    /// <summary>Turns to where the camera has room, unless the player looks about; true while it has to.</summary>
    private bool EscapeWalls(PlayerCameraController look)
    {
        float yaw = look.GetYaw();
        if (_obstacles == null || _manualInputAutoRotateCooldownTimer > 0f)
        {
            return false;
        }

        // From nearby and aside one sees more of the two than from afar over a back.
        float room = _obstacles.ComputeYawObstructionDistance(yaw);
        if (room >= (_yawBehindPlayer == null || IsInRoom ? combatDistance - 0.1f : nearEnough))
        {
            return false;
        }

        float best = _obstacles.FindBestYaw(yaw, combatDistance, YawSearchStep, _yawBehindOpponent, _yawBehindPlayer);
        if (MathF.Abs(Maths.DeltaAngle(yaw, best)) < StillPitch)
        {
            return false;
        }

        float haste = IsInRoom ? Maths.Lerp(MostHaste, 1f, Maths.Clamp01(room / minPlayerDistance)) : 1f;
        look.SetYaw(Maths.MoveTowardAngle(yaw, best, autoRotateSpeed * haste * Time.FrameTime));
        return true;
    }

    private Transform? OpponentOf(PlayerManager player) =>
        _combat?.Opponent is { } opponent && Vector3.Distance(opponent.Position, player.Transform.Position) < opponentDistance ? opponent : null;

    /// <summary>Both in the middle, and while the one hides the other, that one beside him: it looks past his shoulder, on the side on which the other stands.</summary>
    private void KeepBothInTheMiddle(PlayerCameraController look, Vector3 player, Transform? opponent)
    {
        const float Settled = 0.25f;
        Vector3 shoulder = thirdPersonFollow!.ShoulderOffset;
        float wanted = _baseShoulderOffset.X;
        if (opponent != null)
        {
            float aside = Vector3.Dot(opponent.Position - player, Vector3.Transform(Vector3.UnitX, Maths.Turn(look.GetYaw())));
            _shoulderSide = MathF.Abs(aside) > Settled ? MathF.Sign(aside) : _shoulderSide;
            wanted = Math.Clamp(aside * 0.5f, -farthestFromPlayer, farthestFromPlayer);
            wanted = Maths.Lerp(_shoulderSide * pastShoulder, wanted, Maths.Clamp01(MathF.Abs(aside) / (2f * farthestFromPlayer)));
        }

        shoulder.X = Maths.SmoothDamp(shoulder.X, wanted, ref _fightShoulderVelocity, centeringTime, Time.FrameTime);
        thirdPersonFollow.ShoulderOffset = shoulder;
    }

    /// <summary>Whoever stands there or strikes at the air, because the last one has run far off, sees where he is; true while it turns there.</summary>
    private bool TurnToLost(PlayerCameraController look, PlayerManager player, Transform? opponent)
    {
        bool isTurning = _turnsTo.IsAlive() && CharacterCombat.GetCachedCombatState(_turnsTo) is not { IsDead: true };

        // At the picture's rim he isn't lost any more, but hardly seen.
        if (opponent != null || !autoRotateToTarget || _manualInputAutoRotateCooldownTimer > 0f || PlayerLocomotion.HasInput(player.Input.move)
            || (isTurning ? _turnsTo : Lost) is not { Object.IsDestroyed: false } lost)
        {
            _turnsTo = null;
            return false;
        }

        float yaw = look.GetYaw(), line = Maths.Yaw(Maths.Level(lost.Position - player.Transform.Position)), off = MathF.Abs(Maths.DeltaAngle(yaw, line));
        _turnsTo = off > (isTurning ? autoRotateDisengageThreshold : autoRotateEngageThreshold) ? lost : null;
        if (_turnsTo != null)
        {
            look.SetYaw(Maths.SmoothDampAngle(yaw, line, ref _autoYawVelocity, autoRotateSmoothTime, Time.FrameTime, autoRotateSpeed * hasteWhenHidden));
        }

        return _turnsTo != null;
    }

    private void TurnToTarget(PlayerCameraController look, PlayerManager player, Transform? target)
    {
        // Who walks about keeps his view, unless he vanishes behind his opponent, or hides him at arm's length.
        bool isHidden = CameraObstacleHandler.IsHiddenFrom(look.GetYaw(), _yawBehindOpponent)
            || (CameraObstacleHandler.HidesOpponent(look.GetYaw(), _yawBehindPlayer) && Vector3.Distance(player.Transform.Position, target!.Position) < AtArmsLength);
        if (!autoRotateToTarget || target == null || (!IsAttacking && !isHidden && PlayerLocomotion.HasInput(player.Input.move)))
        {
            StopAutoYaw();
            _lastComboTarget = target;
            return;
        }

        if (target != _lastComboTarget)
        {
            _lastComboTarget = target;
            _targetSwitchFreezeTimer = targetSwitchFreezeDuration;
            StopAutoYaw();
        }

        if (_targetSwitchFreezeTimer > 0f)
        {
            _targetSwitchFreezeTimer -= Time.FrameTime;
            return;
        }

        if (_manualInputAutoRotateCooldownTimer > 0f)
        {
            StopAutoYaw();
            return;
        }

        Vector3 way = Maths.Level(target.Position - player.Transform.Position);
        if (way.LengthSquared() < 0.01f)
        {
            return;
        }

        float yaw = look.GetYaw(), line = Maths.Yaw(way);
        if (!_isAutoRotating && LooksRound(yaw, line, way.Length(), player.Transform.Position, target) is { } round)
        {
            (_isAutoRotating, _aside) = (true, round);
        }

        if (!_isAutoRotating && IsWellAside(yaw, line, way.Length()))
        {
            return;
        }

        if (!_isAutoRotating || MathF.Abs(Maths.DeltaAngle(yaw, line + _aside)) > TooFarToTurn || RoomAt(line + _aside) < nearEnough)
        {
            (_isAutoRotating, _aside) = (true, FindAside(yaw, line, way.Length()));
        }

        if (MathF.Abs(Maths.DeltaAngle(yaw, line + _aside)) < autoRotateDisengageThreshold)
        {
            StopAutoYaw();
            return;
        }

        isHidden |= CameraObstacleHandler.HidesOpponent(yaw, _yawBehindPlayer);
        float haste = isHidden ? hasteWhenHidden : 1f;
        float next = Maths.SmoothDampAngle(yaw, line + _aside, ref _autoYawVelocity, autoRotateSmoothTime / haste, Time.FrameTime, autoRotateSpeed * haste);
        if (WouldYawBeObstructed(next) && !isHidden)
        {
            _autoYawVelocity = 0f;
        }
        else
        {
            look.SetYaw(next);
        }
    }

    /// <summary>Whoever stands behind a corner or behind others is looked for: from where he and the player are seen, as degrees off the line between the two; nothing while he is seen, or if he is seen from nowhere.</summary>
    private float? LooksRound(float yaw, float line, float distance, Vector3 player, Transform target)
    {
        if (Time.Now < _nextSight)
        {
            return null;
        }

        _nextSight = Time.Now + SightInterval;
        Vector3 arm = thirdPersonCam!.Transform.Position - player;
        if (Sees(yaw))
        {
            _coveredSince = double.NaN;
            return null;
        }

        _coveredSince = double.IsNaN(_coveredSince) ? Time.Now : _coveredSince;
        if (Time.Now - _coveredSince < MissedAfter)
        {
            return null;
        }

        for (float off = LeastOff(distance, BetterSide); off <= MathF.Max(LeastOff(distance, BetterSide), FarthestOff(distance)); off += YawSearchStep)
        {
            foreach (float side in (ReadOnlySpan<float>)[1f, -1f])
            {
                float aside = off * side * (Maths.DeltaAngle(line, yaw) < 0f ? -1f : 1f);
                if (IsOpen(line + aside) && Sees(line + aside))
                {
                    return aside;
                }
            }
        }

        _nextSight = Time.Now + SightPause;
        return null;

        bool Sees(float from)
        {
            Vector3 eye = player + Vector3.Transform(arm, Maths.Turn(Maths.DeltaAngle(yaw, from))), sight = target.Position + Vector3.UnitY * ChestHeight - eye;
            return !Host.Physics.Ray(eye, Maths.Normalize(sight), sight.Length(), Layers.Cover | (1 << Layers.Fence), out _)
                && !IsCovered(eye, sight, target) && !IsCovered(eye, player + Vector3.UnitY * ChestHeight - eye, target);
        }
    }

    /// <summary>Others who wait for their turn stand about everywhere.</summary>
    private bool IsCovered(Vector3 eye, Vector3 sight, Transform? target = null) =>
        Host.Physics.SweepSphere(eye, 0.1f, sight, sight.Length(), 1 << Layers.Enemy, out Hit hit) && hit.Object.Transform.Root != target?.Root;

    /// <summary>To where the view will have turned once the player fights somebody there.</summary>
    public float YawTowards(Vector3 opponent)
    {
        float yaw = _look?.GetYaw() ?? 0f;
        Vector3 way = _player.IsAlive() ? Maths.Level(opponent - _player.Transform.Position) : Vector3.Zero;
        float line = Maths.Yaw(way);
        return way.LengthSquared() < 0.01f || IsWellAside(yaw, line, way.Length()) ? yaw : _isAutoRotating ? line + _aside : line + FindAside(yaw, line, way.Length());
    }

    private float FarthestOff(float distance) => Maths.Lerp(farthestOffNear, farthestOffFar, Maths.Clamp01((distance - NearOpponent) / (opponentDistance - NearOpponent)));

    private float LeastOff(float distance, float side) =>
        Maths.Lerp(MathF.Max(side == BetterSide ? LeastOffNear : LeastOffBack, autoRotateEngageThreshold), autoRotateEngageThreshold, Maths.Clamp01((distance - NearOpponent) / (StandsApart - NearOpponent)));

    /// <summary>Whether both are seen beside each other.</summary>
    private bool IsWellAside(float yaw, float line, float distance) =>
        Maths.DeltaAngle(line, yaw) is var off && MathF.Abs(off) >= LeastOff(distance, MathF.Sign(off)) && MathF.Abs(off) <= FarthestOff(distance);

    /// <summary>The nearest view from which both are seen, as degrees off the line between them; on the other side if there is no room for the camera.</summary>
    private float FindAside(float yaw, float line, float distance)
    {
        float off = Maths.DeltaAngle(line, yaw);
        float side = MathF.Abs(off) < autoRotateEngageThreshold ? SideOf(line, LeastOff(distance, BetterSide) + RoomToMove) : MathF.Sign(off);
        float aside = Aside(side), other = Aside(-side);
        return Worth(aside) >= Worth(other) - WorthTheSide ? aside : other;

        float Aside(float side)
        {
            float least = LeastOff(distance, side) + RoomToMove;
            return Math.Clamp(MathF.Abs(off), least, MathF.Max(least, FarthestOff(distance) - RoomToMove)) * side;
        }

        // Whoever waits on that side would have to vanish.
        float Worth(float aside)
        {
            Vector3 player = _player!.Transform.Position, eye = player + Vector3.Transform(thirdPersonCam!.Transform.Position - player, Maths.Turn(Maths.DeltaAngle(yaw, line + aside)));
            return RoomAt(line + aside) - (IsCovered(eye, player + Vector3.UnitY * ChestHeight - eye) ? WorthTheSight : 0f);
        }
    }

    /// <summary>A street behind the two shows more than the wall beside them.</summary>
    private float SideOf(float line, float aside)
    {
        float gain = ViewTo(line - BetterSide * aside) - ViewTo(line + BetterSide * aside);
        return gain > WorthTheView && IsOpen(line - BetterSide * aside) ? -BetterSide : BetterSide;

        float ViewTo(float yaw) =>
            Host.Physics.Ray(_player!.Transform.Position + Vector3.UnitY * ChestHeight, Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw)), FarthestView, Layers.Walls, out Hit wall) ? wall.Distance : FarthestView;
    }

    private bool IsOpen(float yaw) => RoomAt(yaw) >= combatDistance - 0.1f;

    private float RoomAt(float yaw) => MathF.Min(_obstacles?.ComputeYawObstructionDistance(yaw) ?? combatDistance, combatDistance);

    private void StopAutoYaw()
    {
        _isAutoRotating = false;
        _autoYawVelocity = 0f;
    }

    private void BackOff(Vector3 player)
    {
        Vector3 eye = thirdPersonCam!.Transform.Position;
        float distance = Vector3.Distance(eye, player);
        float share = 1f - MathF.Exp(-dollyBackLerpSpeed * Time.FrameTime);
        if (distance < minPlayerDistance)
        {
            if (_obstacles == null || _obstacles.IsDirectionClear(eye, eye - player, MathF.Max(dollyBackMaxDistance - _targetCameraDistance, 0f)))
            {
                _targetCameraDistance = Maths.Lerp(_targetCameraDistance, dollyBackMaxDistance, share);
            }
        }
        else if (distance > minPlayerDistance + dollyBackRestoreHysteresis)
        {
            _targetCameraDistance = Maths.Lerp(_targetCameraDistance, combatDistance, share);
        }
    }

    private void SoftenHits()
    {
        float health = _stats?.CurrentHealth ?? 0f;
        if (health < _playerHealthLastFrame && _playerHealthLastFrame > 0f)
        {
            _hitDampingTimer = hitDampingDuration;
        }

        _playerHealthLastFrame = health;
        bool isHit = _hitDampingTimer > 0f;
        _hitDampingTimer -= isHit ? Time.FrameTime : 0f;
        ApplyDamping(new Vector3(isHit ? hitDamping : combatDamping));
    }
}
