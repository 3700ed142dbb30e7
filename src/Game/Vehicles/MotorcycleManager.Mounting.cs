/*
 * Seats the player on a vehicle, turns his body into that of a rider, and undoes it all when he
 * gets off. TryMount sets the mounted state, keeps his pose, moves him to the vehicle and lets
 * BindToPlayer copy the template and attach camera, sound, rider and the offer to get off.
 * Dismount goes the other way: what it needs from the ride is read first, then Unbind clears it,
 * and only then is he moved and his own motorcycle left behind. LeaveBefore and Arrive hold a ride
 * to scenes that allow it, and bind it again to the player found there.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Game.Vehicles;

/// <content>Getting on and off.</content>
public sealed partial class MotorcycleManager
{
    private const string RideHold = "ride";

    /// <summary>
    /// Reused by each search for room. A search that fills all 16 entries counts as blocked, since
    /// more may have been found than fit.
    /// </summary>
    private readonly Collider[] _inTheWay = new Collider[16];
    private MotorcycleDataSO? _activeMotorcycle;
    /// <summary>
    /// Set by Dismount and kept until it is consumed or the next mount clears it.
    /// </summary>
    private VehicleKind _transitionVehicleKind;
    private PlayerManager? _mountedPlayer;
    private CharacterBody? _body;
    private PlayerCameraController? _look;
    /// <summary>
    /// Unbind leaves this one alone, because Dismount still clears the vehicle profile through it
    /// afterwards.
    /// </summary>
    private CombatCenteredCamera? _camera;
    private SceneObject? _vehicle;
    private MotorcycleRiderIK? _rider;
    private VehicleVisualFeedback? _feedback;
    private GettingOff? _off;
    /// <summary>
    /// His own body shape, taken before the vehicle's replaces it. Unbind gives it back, and the
    /// search for room to get off measures with it, not with the riding shape.
    /// </summary>
    private (Vector3 Center, float Radius, float Height, float Slope, float Step) _onFoot;

    public bool IsMounted { get; private set; }

    /// <summary>What bears his luggage: his own motorcycle where it stands, or what he rides.</summary>
    internal MotorcycleRig? Bearer => _parked.IsAlive() ? _parked.Object.GetBelow<MotorcycleRig>() : IsMounted && _rig.IsAlive() ? _rig : null;

    /// <summary>
    /// Searches anew at each read, with overlap and ray tests.
    /// </summary>
    public Vector3? Beside => FindDismountPosition();

    /// <summary>Where the last ridden vehicle was left.</summary>
    public (Vector3 Position, Quaternion Rotation) LastVehiclePose { get; private set; } = (Vector3.Zero, Quaternion.Identity);

    /// <summary>Whether he could get on his own one now.</summary>
    public bool CanMount => IsOwned && CanMountVehicle(SelectedMotorcycle);

    /// <summary>
    /// Turns to None as soon as IsMounted is false, so Dismount has to read it before that.
    /// </summary>
    public VehicleKind MountedVehicleKind => IsMounted && _activeMotorcycle != null ? _activeMotorcycle.vehicleKind : VehicleKind.None;

    /// <summary>Whether he could get on any of this kind now, owned or not.</summary>
    public bool CanMountVehicle(MotorcycleDataSO? vehicle) => !IsMounted && vehicle is { IsValid: true } && _playerRegistry.PlayerManager is { IsHeldByOthers: false } && IsRoadFor(_game.CurrentScene)
        && !_game.IsLoading && !_game.IsInteractionLocked && _fights.GetCurrentCombatState() == CombatModeState.Normal;

    /// <summary>Sits down on his own motorcycle, wherever he stands.</summary>
    public bool TryMount() => CanMount && TryMount(SelectedMotorcycle!);

    public bool TryMount(MotorcycleDataSO vehicle) => _playerRegistry.PlayerTransform is { } player && TryMount(vehicle, player.Position, player.Yaw);

    /// <summary>Gets on a vehicle where it stands.</summary>
    public bool TryMount(MotorcycleDataSO vehicle, Vector3 place, float yaw)
    {
        if (!CanMountVehicle(vehicle) || _playerRegistry.PlayerManager is not { } player)
        {
            return false;
        }

        // Both must be set before BindToPlayer: it takes the vehicle from _activeMotorcycle, and
        // GettingOff chooses its text by MountedVehicleKind, which needs the two of them.
        IsMounted = true;
        _activeMotorcycle = vehicle;
        _transitionVehicleKind = VehicleKind.None;
        (_wantsOff, _settledAt) = (false, Time.Now + SecondsToSettle);
        // Position and passage are taken before he is moved, or the passage would start at the
        // saddle instead of where he stood.
        Vector3 from = player.Transform.Position;
        var passage = new BodyPassage(player);
        player.Transform.Place(place, Maths.Turn(yaw));
        BindToPlayer(player, true);
        _rider!.Begin(passage, Vector3.Distance(from, place) > 0.2f);
        // With IsMounted set, this removes his parked motorcycle if it is the one he now rides.
        PlaceOwn();
        OnMountedChanged?.Invoke(true);
        return true;
    }

    /// <summary>Gets off, if the vehicle is slow enough.</summary>
    public bool TryDismount()
    {
        // The limit holds backwards too: with 0.2, a speed of -0.2 still lets him off and -0.3
        // doesn't.
        if (!IsMounted || _activeMotorcycle == null || MathF.Abs(_currentSpeed) > _activeMotorcycle.manualDismountMaxSpeed)
        {
            return false;
        }

        Dismount();
        return true;
    }

    /// <summary>Gets off beside the vehicle, however fast it is.</summary>
    public void Dismount() => Dismount(FindDismountPosition());

    /// <summary>What he came on, told once after he got off.</summary>
    public VehicleKind ConsumeTransitionVehicleKind()
    {
        VehicleKind kind = _transitionVehicleKind;
        _transitionVehicleKind = VehicleKind.None;
        return kind;
    }

    private static bool IsRoadFor(SceneSO? place) => place is { allowsMotorcycle: true };

    /// <summary>
    /// Without a place he stays where the vehicle stood, and no passage is played.
    /// </summary>
    private void LeaveBefore(SceneSO target)
    {
        if (IsMounted && !IsRoadFor(target))
        {
            Dismount(null);
        }
    }

    private void Arrive()
    {
        if (IsMounted && !IsRoadFor(_game.CurrentScene))
        {
            Dismount();
        }
        else if (IsMounted && _playerRegistry.PlayerManager is { } player)
        {
            BindToPlayer(player, false);
            _look?.SetYaw(player.Transform.Yaw);
        }

        PlaceOwn();
    }

    /// <summary>
    /// Needs _activeMotorcycle. isStarting is true when he has just sat down, and false when he
    /// arrives already riding.
    /// </summary>
    private void BindToPlayer(PlayerManager player, bool isStarting)
    {
        // The same player on a living vehicle keeps speed, shape and camera; only the hold is
        // renewed.
        if (player == _mountedPlayer && _vehicle.IsAlive())
        {
            player.Hold(RideHold);
            return;
        }

        Unbind();
        MotorcycleDataSO vehicle = _activeMotorcycle!;
        _mountedPlayer = player;
        _body = player.Get<CharacterBody>();
        _look = player.Get<PlayerCameraController>();
        _camera ??= World.Find<CombatCenteredCamera>();
        (_currentSpeed, _verticalVelocity, _manualCameraCooldownTimer, _cameraFollowYawVelocity) = (0f, -vehicle.groundedDownwardVelocity, 0f, 0f);
        (_turnLeft, _pushLeft, _heldFor, _isBarred) = (0f, 0f, 0f, false);
        _way = _turnedTo = player.Transform.Yaw;
        _camera?.ApplyVehicleProfile(vehicle.cameraDistanceOverride, vehicle.cameraHeightOverride, vehicle.cameraFieldOfViewOverride, vehicle.cameraSpeedFieldOfViewBonus, vehicle.cameraSpeedLookAhead);
        if (_body != null)
        {
            // Must be read before Shape, else the riding shape would be kept as his own and given
            // back to him on getting off.
            _onFoot = (_body.Center, _body.Radius, _body.Height, _body.SlopeLimit, _body.StepHeight);
            Shape(_body, (vehicle.mountedControllerCenter, vehicle.mountedControllerRadius, vehicle.mountedControllerHeight, vehicle.mountedControllerSlopeLimit, vehicle.mountedControllerStepOffset));
            _body.Touched += NoteContact;
        }

        _vehicle = World.Copy(vehicle.vehicleTemplate!, player.Transform, player.Transform.Position, player.Transform.Rotation, true);
        MotorcycleRig rig = _vehicle.Get<MotorcycleRig>()!;
        SetupMotorcycleVisuals(rig);
        SetupEngineAudio(_vehicle, vehicle, isStarting);
        _feedback = _vehicle.Get<VehicleVisualFeedback>() ?? _vehicle.Add<VehicleVisualFeedback>();
        _feedback.Initialize(rig, vehicle.CreateVisualTuning());
        _rider = _vehicle.Add<MotorcycleRiderIK>();
        _rider.Initialize(player, rig, vehicle.vehicleKind == VehicleKind.Car);
        if (player.Get<ClipPlayer>() is { } clips)
        {
            RidersHelmet.PutOn(vehicle, clips, _vehicle);
        }

        _hands ??= new RidersHands(Host.Physics, _settings);
        _hands.Rest();
        player.Hold(RideHold);
        player.ClearInputBuffer();
        // Someone who has just sat down hasn't ridden yet, so getting off comes before doors until
        // he is more than 2.5 m away; someone who arrives riding has doors first at once.
        _off = GettingOff.Place(this, player.Transform, !isStarting);
    }

    /// <summary>Gives the player his own body back, and takes the vehicle away.</summary>
    private void Unbind()
    {
        // Also runs before every new binding, when there may be nothing to undo; the checks below
        // then skip player, vehicle and offer.
        StopEngineAudio();
        ResetImpactAudio();
        if (_mountedPlayer.IsAlive())
        {
            if (_body.IsAlive())
            {
                _body.Touched -= NoteContact;
                // Needs the body still alive and set, as it makes body and obstacle collide again.
                EndSlip();
                Shape(_body, _onFoot);
            }

            // The rider was added to the vehicle, so it lets go before the vehicle is destroyed.
            _rider?.Release();
            _mountedPlayer.Release(RideHold);
        }

        if (_vehicle.IsAlive())
        {
            _vehicle.Destroy();
        }

        if (_off.IsAlive())
        {
            _off.Object.Destroy();
        }

        (_mountedPlayer, _body, _look, _vehicle, _rider, _feedback) = (null, null, null, null, null, null);
    }

    private static void Shape(CharacterBody body, (Vector3 Center, float Radius, float Height, float Slope, float Step) shape) =>
        (body.Center, body.Radius, body.Height, body.SlopeLimit, body.StepHeight) = shape;

    /// <param name="place">Where he stands afterwards; nothing for where the vehicle stands.</param>
    private void Dismount(Vector3? place)
    {
        if (!IsMounted)
        {
            return;
        }

        // If the player is gone, the ride still ends and is announced, but the last pose stays as
        // it was and nothing is parked.
        PlayerManager? player = _mountedPlayer.IsAlive() ? _mountedPlayer : null;
        if (player != null)
        {
            // The player's transform stands for the vehicle's, and is read before he is set down
            // beside it.
            LastVehiclePose = (player.Transform.Position, Maths.Turn(player.Transform.Yaw));
        }

        _transitionVehicleKind = MountedVehicleKind;
        // Compared now, because _activeMotorcycle is cleared below.
        bool isOwn = _activeMotorcycle == SelectedMotorcycle;
        IsMounted = false;
        _currentSpeed = 0f;
        // Keeps the seated pose, so it comes before Unbind releases the rider.
        BodyPassage? passage = player == null || place == null ? null : new BodyPassage(player);
        Unbind();
        _camera?.ClearVehicleProfile();
        _activeMotorcycle = null;
        if (player != null)
        {
            player.ResetMovementState();
            player.ForceIdleAnimation(0.2f);
            if (place is { } beside)
            {
                // He is moved at once and the passage then blends his body over. LeadOut takes the
                // saddle's height from his new position, so the order matters.
                player.Transform.Position = beside;
                passage!.LeadOut(player);
            }

            if (isOwn)
            {
                // IsMounted is already false here; otherwise PlaceOwn would take the motorcycle as
                // ridden and not put it down.
                Leave(LastVehiclePose.Position, player.Transform.Yaw);
            }
        }

        OnMountedChanged?.Invoke(false);
    }

    /// <summary>To his right, else to his left, else before or behind: never into what stands there.</summary>
    private Vector3? FindDismountPosition()
    {
        if (!_mountedPlayer.IsAlive() || _activeMotorcycle == null)
        {
            return null;
        }

        Transform body = _mountedPlayer.Transform;
        float aside = _activeMotorcycle.dismountSideOffset;
        // With an offset of 1.2 m it tries 1.2 m to the right and left, then 1.7 m before and
        // behind.
        foreach (Vector3 way in (ReadOnlySpan<Vector3>)[body.Right * aside, body.Right * -aside, body.Forward * (aside + 0.5f), body.Forward * -(aside + 0.5f)])
        {
            if (IsDismountPositionClear(body.Position + way))
            {
                return body.Position + way;
            }
        }

        // When all four are blocked he gets off on the spot, without a further test.
        return body.Position;
    }

    private bool IsDismountPositionClear(Vector3 spot)
    {
        // The ray for the ground starts 0.5 m above the spot and is 1.1 m long, so ground may lie
        // up to 0.6 m lower.
        const float Drop = 0.6f, Knee = 0.5f;
        // Raised by the step height, so that a low kerb doesn't count as blocking. half reaches
        // from the middle to the centre of each round end: a height of 1.8 and a radius of 0.3
        // give 0.6.
        Vector3 middle = spot + _onFoot.Center + Vector3.UnitY * MathF.Max(_onFoot.Step, 0f), half = Vector3.UnitY * MathF.Max(_onFoot.Height * 0.5f - _onFoot.Radius, 0f);
        Vector3 way = spot - _mountedPlayer!.Transform.Position;
        int mask = _activeMotorcycle!.dismountObstructionMask | Layers.Fighters;
        int found = Host.Physics.OverlapCapsule(middle - half, middle + half, _onFoot.Radius, mask, _inTheWay);
        bool isClear = found < _inTheWay.Length;
        for (int i = 0; i < found; i++)
        {
            // What belongs to the player himself doesn't block. The loop runs to the end even
            // after a hit, so that the buffer holds on to no colliders.
            isClear &= _inTheWay[i].Object.Root == _mountedPlayer.Object;
            _inTheWay[i] = null!;
        }

        // Not through a thin wall, and not into the canal.
        return isClear && !Host.Physics.Ray(_mountedPlayer.Transform.Position + Vector3.UnitY * Knee, way, way.Length(), _activeMotorcycle.dismountObstructionMask, out _)
            && Host.Physics.Ray(spot + Vector3.UnitY * Knee, -Vector3.UnitY, Knee + Drop, Layers.Ground, out _);
    }
}
