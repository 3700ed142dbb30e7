using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Cameras;

/// <content>What others ask of the camera for a moment: close-ups, views from the side, rides.</content>
public sealed partial class CombatCenteredCamera
{
    private Transform? _combatFocusTarget;
    private SceneObject? _ownFocus;
    private Transform? _lastHitFocus;
    private float _lastHitZoom;
    private float _cinematicZoom;
    private Routine? _cinematicBlend;
    private Routine? _sideViewBlend;
    private Transform? _finisherCameraTarget;
    private Quaternion _preFinisherCameraTargetRotation;

    /// <summary>How the view is turned meanwhile. What the camera follows hangs on the player, who faces whom he holds at once.</summary>
    private Quaternion _heldRotation;

    private float _thirdPersonDistanceOverride;
    private const float SecondsToMount = 0.7f;

    /// <summary>Degrees off the line between two who hold each other: from there one sees what they do.</summary>
    private const float LeastAcross = 45f, MostAcross = 120f;

    private bool _hasVehicleProfile;
    private float _vehicleDistance;

    /// <summary>How far the picture has gone over from a walk to a ride.</summary>
    private float _vehicleShare;
    private float _vehicleHeight;
    private float _vehicleFieldOfView;
    private float _vehicleSpeedFieldOfViewBonus;
    private float _vehicleSpeedLookAhead;
    private float _vehicleSpeed01;
    private Vector3 _baseShoulderOffset;

    public float ExplorationDistance => _thirdPersonDistanceOverride > 0f ? _thirdPersonDistanceOverride
        : OrRiding(IsInRoom ? roomDistance : thirdPersonDistance, _vehicleDistance > 0f ? _vehicleDistance : thirdPersonDistance);

    public float ExplorationHeight => OrRiding(IsInRoom ? roomHeight : thirdPersonHeight, _vehicleHeight + _vehicleSpeedLookAhead * _vehicleSpeed01);

    public float ExplorationAimHeight => OrRiding(IsInRoom ? roomAimHeight : thirdPersonAimHeight, ridingAimHeight);

    public float ExplorationFieldOfView => OrRiding(thirdPersonFieldOfView, _vehicleFieldOfView + _vehicleSpeedFieldOfViewBonus * _vehicleSpeed01);

    public Vector3 ExplorationShoulderOffset =>
        Maths.Lerp(_baseShoulderOffset with { X = _shoulder }, new Vector3(0f, _baseShoulderOffset.Y, _baseShoulderOffset.Z + _vehicleSpeedLookAhead * _vehicleSpeed01), _vehicleShare);

    /// <summary>Whether a finisher or a view from the side holds the object that the player's look turns otherwise.</summary>
    public bool HoldsPivot => _fights.IsGlobalFinisherActive || _finisherCameraTarget != null || _sideViewBlend is { IsRunning: true };

    /// <summary>Looks at a point between the player and somebody, as they stand now. Without a target it looks at the player again.</summary>
    public void SetDynamicCombatFocus(Transform player, Transform? target, float blend)
    {
        if (target == null)
        {
            SetCombatFocusTarget(null);
            _ownFocus?.Destroy();
            _ownFocus = null;
            return;
        }

        if (!_ownFocus.IsAlive())
        {
            _ownFocus = World.Create("CombatFocusTarget", scene: Object.Scene);
        }

        _ownFocus.Transform.Position = Maths.Lerp(player.Position, target.Position, blend);
        SetCombatFocusTarget(_ownFocus.Transform);
    }

    public void SetCombatFocusTarget(Transform? target)
    {
        _combatFocusTarget = target;
        ChooseAim();
    }

    /// <summary>Looks across the line between the two, from the side on which the camera already stands, and turns no farther than it has to.</summary>
    public void ApplyFinisherSideView(Transform player, Transform enemy, float cameraDistanceOffset, float blendDuration)
    {
        if (thirdPersonCam?.Follow is not { } pivot)
        {
            return;
        }

        if (_finisherCameraTarget != pivot)
        {
            _preFinisherCameraTargetRotation = _heldRotation = _look == null ? pivot.Rotation : Maths.Turn(_look.GetYaw(), _look.GetPitch());
        }

        _finisherCameraTarget = pivot;
        float line = Maths.Yaw(Maths.Level(enemy.Position - player.Position)), off = Maths.DeltaAngle(line, _look?.GetYaw() ?? pivot.Yaw);
        TurnPivot(pivot, Maths.Turn(line + Math.Clamp(MathF.Abs(off), LeastAcross, MostAcross) * (off < 0f ? -1f : 1f)), blendDuration);
    }

    public void ClearFinisherSideView(float blendDuration)
    {
        if (_finisherCameraTarget is { Object.IsDestroyed: false } pivot)
        {
            TurnPivot(pivot, _preFinisherCameraTargetRotation, blendDuration);
        }

        _finisherCameraTarget = null;
    }

    /// <summary>A close-up for the length of a blow. The distance belongs to the obstacles, so only the lens is seen to change.</summary>
    public void ApplyCinematicOffset(float fieldOfViewOffset, float distanceOffset, float blendDuration) => Zoom(fieldOfViewOffset, blendDuration);

    public void ClearCinematicOffset(float blendDuration) => Zoom(0f, blendDuration);

    /// <summary>Frames a ride instead of a walk.</summary>
    public void ApplyVehicleProfile(float distance, float height, float fieldOfView, float speedFieldOfViewBonus, float speedLookAhead)
    {
        (_vehicleHeight, _vehicleFieldOfView) = (height, fieldOfView);
        (_vehicleSpeedFieldOfViewBonus, _vehicleSpeedLookAhead) = (speedFieldOfViewBonus, speedLookAhead);
        _hasVehicleProfile = true;
        _vehicleDistance = MathF.Max(distance, 0f);
    }

    /// <param name="speed01">The share of the vehicle's full speed.</param>
    public void UpdateVehicleProfileSpeed(float speed01)
    {
        _vehicleSpeed01 = Maths.Clamp01(speed01);
        ApplyExploration();
    }

    public void ClearVehicleProfile()
    {
        _hasVehicleProfile = false;
        _vehicleSpeed01 = 0f;
    }

    /// <summary>Getting on and off is one movement for the camera too.</summary>
    private void GoOverToRide()
    {
        float goal = _hasVehicleProfile ? 1f : 0f;
        if (_vehicleShare != goal)
        {
            _vehicleShare = Maths.MoveToward(_vehicleShare, goal, Time.FrameTime / SecondsToMount);
            ApplyExploration();
        }
    }

    private float OrRiding(float onFoot, float riding) => Maths.Lerp(onFoot, riding, Maths.SmoothStep(0f, 1f, _vehicleShare));

    public void SetExplorationDistanceOverride(float distance)
    {
        _thirdPersonDistanceOverride = MathF.Max(distance, 0f);
        if (!IsInCombatMode)
        {
            thirdPersonFollow!.Distance = ExplorationDistance;
        }
    }

    /// <summary>The last hit takes the lens: nothing else turns the camera until it gives it back.</summary>
    internal void ShowLastHit(Transform? focus, float zoom)
    {
        (_lastHitFocus, _lastHitZoom) = (focus, zoom);
        ApplyLens();
        ChooseAim();
    }

    /// <summary>Whoever stands on the floor of a room is in it, and stays in it while he jumps.</summary>
    private void NoticeRoom(Vector3 feet)
    {
        const float Knee = 0.5f;
        if (Host.Physics.Ray(feet + Vector3.UnitY * Knee, -Vector3.UnitY, 2f * Knee, Layers.Ground, out Hit floor)
            && floor.Object.Get<Scenery>() is { hasOpenWalls: true } != IsInRoom)
        {
            IsInRoom = !IsInRoom;
            ApplyExploration();
            _obstacles?.Snap();
        }
    }

    private void ApplyExploration()
    {
        if (!IsInCombatMode)
        {
            Apply(FramingOf(CameraMode.ThirdPerson));
        }
    }

    /// <summary>Close-ups lie on top of the mode's own field of view, so none of them can leave anything behind.</summary>
    private void ApplyLens() => thirdPersonCam!.FieldOfView = _fieldOfView + _cinematicZoom + _lastHitZoom;

    private void ChooseAim()
    {
        Transform? focus = _lastHitFocus ?? (_combatFocusTarget is { Object.IsDestroyed: false } own ? own : null);
        thirdPersonCam!.LookAt = focus ?? (_player.IsAlive() ? _player.Transform : null);
        aim!.KeepsParallel = focus == null;
        aim.Offset = new Vector3(0f, _lastHitFocus != null ? 0f : _aimHeight, 0f);
    }

    /// <summary>From as near as this the camera looks down a little, so that he stands in the street with both feet, or at least fills the picture from his hair down.</summary>
    /// <param name="eye">How high the camera stands while he looks straight ahead.</param>
    /// <param name="openEye">How high it would stand then with room behind it: it goes on looking the same way.</param>
    public void ShowFeet(float distance, float eye, float openEye)
    {
        const float Hair = 1.9f, InPicture = 0.9f;
        if (IsInCombatMode || IsInRoom || IsTransitioning || _vehicleShare > 0f || !_player.IsAlive() || aim is not { KeepsParallel: true })
        {
            return;
        }

        float height = eye - _player.Transform.Position.Y, rim = InPicture * MathF.Tan(_fieldOfView * Maths.DegreesToRadians / 2f), open = ExplorationDistance;
        float level = (_aimHeight - openEye + _player.Transform.Position.Y) / open, feet = rim - height / distance, hair = (Hair - height) / distance - rim;
        aim.Offset = new Vector3(0f, _aimHeight + MathF.Max(MathF.Min(0f, feet - level), hair - level) * open, 0f);
    }

    private void Zoom(float offset, float duration)
    {
        _cinematicBlend?.Stop();
        float from = _cinematicZoom;
        _cinematicBlend = Run(Blend(duration, share =>
        {
            _cinematicZoom = from + (offset - from) * share;
            ApplyLens();
        }));
    }

    private void TurnPivot(Transform pivot, Quaternion to, float duration)
    {
        _sideViewBlend?.Stop();
        Quaternion from = _heldRotation;
        _sideViewBlend = Run(Blend(duration, share => pivot.Rotation = _heldRotation = Maths.Slerp(from, to, share)));
    }

    private IEnumerator Blend(float duration, Action<float> show)
    {
        for (float elapsed = 0f; elapsed < duration;)
        {
            elapsed += Time.FrameTime;
            show(Maths.SmoothStep(0f, duration, elapsed));
            yield return null;
        }

        show(1f);
    }
}
