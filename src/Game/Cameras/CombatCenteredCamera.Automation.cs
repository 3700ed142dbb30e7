using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Player;

namespace Corvane.Game.Cameras;

/// <content>What the camera does by itself while the player has his hands full.</content>
public sealed partial class CombatCenteredCamera
{
    private const float StillPitch = 0.5f, YawSearchStep = 15f;

    /// <summary>The player stands with his left foot ahead and his chest to the right: from there he is seen from the side, from his left only his back.</summary>
    private const float BetterSide = -1f, StillNear = 45f;

    /// <summary>So much faster it turns away from a room's wall that leaves no room for the player.</summary>
    private const float MostHaste = 3f;

    public bool autoRotateToTarget = true;

    /// <summary>Degrees a second, also for getting away from walls.</summary>
    public float autoRotateSpeed = 70f;

    /// <summary>So much faster it turns while the opponent stands before the player.</summary>
    public float hasteWhenHidden = 1.8f;

    /// <summary>So many degrees off the target it begins to turn, and so near it stops.</summary>
    public float autoRotateEngageThreshold = 25f;
    public float autoRotateDisengageThreshold = 5f;
    public float autoRotateSmoothTime = 0.25f;

    /// <summary>Degrees that the view keeps off the line to the target: from straight behind the player's back hides the blow.</summary>
    public float autoRotateSideAngle;

    /// <summary>From so near on the camera keeps both in the middle of the picture, and turns while he stands and waits as well.</summary>
    public float opponentDistance = 6f;
    public float farthestFromPlayer = 0.7f;
    public float centeringRate = 5f;
    public float manualInputAutoRotateCooldown = 0.6f;
    public float targetSwitchFreezeDuration = 0.15f;

    public float combatPitchTarget = 27f;
    public float pitchCorrectionRate = 120f;

    /// <summary>Seconds in which the hand loses its hold on the view while he attacks, and gets it back.</summary>
    public float manualBlendOutDuration = 0.25f;
    public float manualBlendInDuration = 0.15f;

    /// <summary>A player nearer to the lens than this makes the camera back off.</summary>
    public float minPlayerDistance = 2f;
    public float dollyBackLerpSpeed = 4f;
    public float dollyBackMaxDistance = 7f;
    public float dollyBackRestoreHysteresis = 0.3f;

    public float hitDamping = 0.6f;
    public float hitDampingDuration = 0.4f;

    private bool _isAutoRotating;
    private float _autoYawVelocity;
    private float _manualInputAutoRotateCooldownTimer;
    private float _targetSwitchFreezeTimer;
    private Transform? _lastComboTarget;
    private float _side = BetterSide;

    /// <summary>From there the opponent stands before the player.</summary>
    private float? _yawBehindOpponent;
    private float _hitDampingTimer;
    private float _playerHealthLastFrame;
    private float _targetCameraDistance;
    private float _manualInputWeight = 1f;

    public float CombatPitchTarget => combatPitchTarget;

    public float CombatDistance => combatDistance;

    /// <summary>Where the opponent stands whom the player has before him.</summary>
    public Vector3? Opponent { get; private set; }

    private bool IsAttacking => _combat is { CurrentState: PlayerState.Attacking, ComboTarget: not null };

    /// <summary>The share of the player's look input that counts in a fight.</summary>
    public float GetManualInputWeight() => _manualInputWeight;

    /// <summary>The player turns the view himself, so the camera stops doing it for a while.</summary>
    public void NotifyManualCameraInput() => _manualInputAutoRotateCooldownTimer = manualInputAutoRotateCooldown;

    /// <summary>After a fight the view goes back to where it was, unless the player takes it into his own hand.</summary>
    public void LeaveView() => _restore?.Stop();

    public bool WouldYawBeObstructed(float yaw) => _obstacles?.WouldYawBeObstructed(yaw) ?? false;

    private void UpdateCombat(PlayerManager player)
    {
        ChooseAim();
        _manualInputAutoRotateCooldownTimer = MathF.Max(0f, _manualInputAutoRotateCooldownTimer - Time.FrameTime);
        if (_look != null)
        {
            HoldPitch(_look);
            Transform? opponent = OpponentOf(player);
            Opponent = opponent?.Position;
            _yawBehindOpponent = opponent == null ? null : Maths.Yaw(Maths.Level(player.Transform.Position - opponent.Position));
            if (!EscapeWalls(_look))
            {
                TurnToTarget(_look, player, opponent);
            }

            KeepBothInTheMiddle(_look, player.Transform.Position, opponent);
        }

        float blend = IsAttacking ? -manualBlendOutDuration : manualBlendInDuration;
        _manualInputWeight = Maths.Clamp01(_manualInputWeight + MathF.Sign(blend) * Time.FrameTime / MathF.Max(MathF.Abs(blend), 1e-4f));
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

        float room = _obstacles.ComputeYawObstructionDistance(yaw);
        if (room >= combatDistance - 0.1f)
        {
            return false;
        }

        float best = _obstacles.FindBestYaw(yaw, combatDistance, YawSearchStep, _yawBehindOpponent);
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

    private void KeepBothInTheMiddle(PlayerCameraController look, Vector3 player, Transform? opponent)
    {
        Vector3 shoulder = thirdPersonFollow!.ShoulderOffset;
        float wanted = _baseShoulderOffset.X;
        if (opponent != null)
        {
            wanted = Vector3.Dot(opponent.Position - player, Vector3.Transform(Vector3.UnitX, Maths.Turn(look.GetYaw()))) * 0.5f;
        }

        wanted = Math.Clamp(wanted, -farthestFromPlayer, farthestFromPlayer);
        shoulder.X = Maths.Lerp(shoulder.X, wanted, 1f - MathF.Exp(-centeringRate * Time.FrameTime));
        thirdPersonFollow.ShoulderOffset = shoulder;
    }

    private void TurnToTarget(PlayerCameraController look, PlayerManager player, Transform? target)
    {
        // Who walks about keeps his view, unless he vanishes behind his opponent.
        bool isHidden = CameraObstacleHandler.IsHiddenFrom(look.GetYaw(), _yawBehindOpponent);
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

        float yaw = look.GetYaw(), wanted = Maths.Yaw(way);
        wanted += SideOf(wanted, yaw) * autoRotateSideAngle;
        if (MathF.Abs(Maths.DeltaAngle(yaw, wanted)) < (_isAutoRotating ? autoRotateDisengageThreshold : autoRotateEngageThreshold))
        {
            StopAutoYaw();
            return;
        }

        _isAutoRotating = true;
        float next = Maths.SmoothDampAngle(yaw, wanted, ref _autoYawVelocity, autoRotateSmoothTime, Time.FrameTime, autoRotateSpeed * (isHidden ? hasteWhenHidden : 1f));
        if (WouldYawBeObstructed(next) && !isHidden)
        {
            _autoYawVelocity = 0f;
        }
        else
        {
            look.SetYaw(next);
        }
    }

    /// <summary>The better side of the fight, unless it is too far to go or has no room; chosen between blows, for the way to the other side leads behind the player's back.</summary>
    private float SideOf(float line, float yaw)
    {
        if (!IsAttacking)
        {
            _side = Maths.DeltaAngle(line, yaw) < StillNear ? BetterSide : -BetterSide;
            if (!IsOpen(line + _side * autoRotateSideAngle) && IsOpen(line - _side * autoRotateSideAngle))
            {
                _side = -_side;
            }
        }

        return _side;
    }

    private bool IsOpen(float yaw) => _obstacles == null || _obstacles.ComputeYawObstructionDistance(yaw) >= combatDistance - 0.1f;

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
