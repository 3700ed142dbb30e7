using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Player;

namespace Corvane.Game.Cameras;

/// <summary>
/// Steers the one camera behind the player: loose while he explores, held and helpful while he fights. What stands in its
/// way is the business of <see cref="CameraObstacleHandler"/>, which has the last word on the distance.
/// The numbers that count are in <c>content/player/cameras.json</c>.
/// </summary>
[StepOrder(Frame = 50)]
public sealed partial class CombatCenteredCamera : Component
{
    [MustBeSet] public VirtualCamera? thirdPersonCam;
    [MustBeSet] public ThirdPersonStage? thirdPersonFollow;
    [MustBeSet] public AimStage? aim;

    public float combatDistance = 5f;
    public float combatHeight = 3.5f;
    public float combatDamping = 0.3f;
    public float combatFieldOfView = 60f;

    /// <summary>How high above the feet the camera looks.</summary>
    public float combatAimHeight = 0.9f;

    public float thirdPersonDistance = 5f;
    public float thirdPersonHeight = 2f;
    public float thirdPersonDamping = 0.5f;

    /// <summary>Upwards and downwards the camera takes its time: a jump moves the player, not the street.</summary>
    public float thirdPersonRiseDamping = 0.9f;
    public float thirdPersonFieldOfView = 60f;
    public float thirdPersonAimHeight = 1.7f;

    /// <summary>In a room the camera stands lower and nearer, and looks down a little: floor and things instead of ceiling.</summary>
    public float roomDistance = 2.9f;
    public float roomHeight = 0.3f;
    public float roomAimHeight = 1.4f;

    /// <summary>On a ride it follows closely, and looks at the whole vehicle.</summary>
    public float ridingAimHeight = 1.55f;
    public float ridingDamping = 0.22f;

    public float transitionDuration = 0.15f;
    public float exitRestoreDuration = 0.25f;

    /// <summary>Seconds for which it still looks at who has fallen, unless the player goes on.</summary>
    public float lingersAfterFight;

    /// <summary>Where the view goes after a fight that began without one.</summary>
    public float exitRestoreFallbackPitch;

    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private LastHitCameraEffect _closeUp = null!;

    private PlayerManager? _player;
    private PlayerCameraController? _look;
    private IPlayerCombat? _combat;
    private IPlayerStats? _stats;
    private CameraObstacleHandler? _obstacles;
    private CameraMode _transitionTargetMode;
    private Routine? _transition;
    private Routine? _restore;
    private Vector3 _lastAppliedDamping = -Vector3.One;
    private float _savedExplorationPitch;
    private bool _hasSavedExplorationCamera;
    private CameraMode _currentMode;
    private float _fieldOfView;
    private float _aimHeight;
    private long _lastFrameWithPlayer = -1;
    private float _lingersFor;

    public bool IsInCombatMode => _currentMode == CameraMode.CombatCentric;

    /// <summary>Whether the player stands in a room.</summary>
    public bool IsInRoom { get; private set; }

    public bool IsRiding => _player is { IsRiding: true };

    public bool IsTransitioning => _transition is { IsRunning: true };

    public bool IsAutomationSuspended => _fights.IsGlobalFinisherActive || IsLastHitShown;

    /// <summary>How far from the player the camera would stand if nothing were in its way.</summary>
    public float GetIdealDistance => IsInCombatMode ? _targetCameraDistance : ExplorationDistance;

    private bool IsLastHitShown => _closeUp.IsPendingOrActive;

    /// <summary>A fight that is over stays in the picture for a moment.</summary>
    private bool Lingers => _lingersFor > 0f && IsInCombatMode && !IsFight && _player.IsAlive() && !PlayerLocomotion.HasInput(_player.Input.move);

    private bool IsFight => _fights.GetCurrentCombatState() is CombatModeState.EnteringCombat or CombatModeState.InCombat;

    public CameraMode GetCurrentMode() => _currentMode;

    /// <summary>Goes over to a mode. While the last hit is shown nothing happens.</summary>
    public void SwitchToCameraMode(CameraMode mode)
    {
        if (!IsLastHitShown && mode != _currentMode && !Lingers)
        {
            StartTransition(mode);
        }
    }

    protected override void OnWake()
    {
        _obstacles = Get<CameraObstacleHandler>();
        _baseShoulderOffset = thirdPersonFollow?.ShoulderOffset ?? Vector3.Zero;
        _shoulder = _baseShoulderOffset.X;
    }

    protected override void OnEnable()
    {
        _playerRegistry.PlayerRegistered += Take;
        if (_playerRegistry.PlayerManager is { } player)
        {
            Take(player);
        }
    }

    protected override void OnDisable()
    {
        _playerRegistry.PlayerRegistered -= Take;
    }

    protected override void OnStart()
    {
        _targetCameraDistance = combatDistance;
        _currentMode = IsFight ? CameraMode.CombatCentric : CameraMode.ThirdPerson;
        SetUp(_currentMode);
    }

    protected override void OnFrame()
    {
        if (_player.IsAlive())
        {
            _lastFrameWithPlayer = Time.FrameNumber;
            NoticeRoom(_player.Transform.Position);
            GoOverToRide();
        }

        HoldPivot();
        if (IsAutomationSuspended)
        {
            return;
        }

        CameraMode desired = IsFight || Lingers ? CameraMode.CombatCentric : CameraMode.ThirdPerson;
        _lingersFor = IsFight ? lingersAfterFight : Lingers ? _lingersFor - Time.FrameTime : 0f;
        if (desired != _currentMode && (!IsTransitioning || _transitionTargetMode != desired))
        {
            StartTransition(desired);
        }

        if (_currentMode == CameraMode.CombatCentric && _player.IsAlive())
        {
            UpdateCombat(_player);
        }

        StandBeside();
    }

    /// <summary>Whoever begins a finisher has turned to the other since this frame began: the view doesn't turn with him.</summary>
    protected override void OnLateFrame() => HoldPivot();

    private void HoldPivot()
    {
        if (_finisherCameraTarget is { Object.IsDestroyed: false } held)
        {
            held.Rotation = _heldRotation;
        }
    }

    private void Take(PlayerManager player)
    {
        PlayerCameraController? look = player.Get<PlayerCameraController>();
        if (_look != null && look != null && _lastFrameWithPlayer >= Time.FrameNumber - 1)
        {
            // Another character in the same shoes: the view stays as it is.
            look.SetYaw(_look.GetYaw());
            look.SetPitch(_look.GetPitch());
        }
        else
        {
            _obstacles?.Snap();
        }

        (_player, _look) = (player, look);
        _combat = player.Get<IPlayerCombat>();
        _stats = player.Get<IPlayerStats>();
        if (thirdPersonCam != null)
        {
            thirdPersonCam.Follow = player.CameraFollowTarget?.Transform ?? player.Transform;
            ChooseAim();
        }
    }

    private void StartTransition(CameraMode mode)
    {
        _transition?.Stop();
        _transitionTargetMode = mode;
        if (mode == CameraMode.CombatCentric && _currentMode == CameraMode.ThirdPerson && _restore is not { IsRunning: true } && _look != null)
        {
            _savedExplorationPitch = _look.GetPitch();
            _hasSavedExplorationCamera = true;
        }

        _transition = Run(GoOver(mode));
    }

    private IEnumerator GoOver(CameraMode mode)
    {
        var from = new Framing(_fieldOfView, thirdPersonFollow!.Distance, thirdPersonFollow.ArmLength, _aimHeight, thirdPersonFollow.Damping, thirdPersonFollow.ShoulderOffset);
        Framing to = FramingOf(mode);
        for (float elapsed = 0f; elapsed < transitionDuration;)
        {
            elapsed += Time.FrameTime;
            Apply(Framing.Between(from, to, Maths.SmoothStep(0f, transitionDuration, elapsed)));
            yield return null;
        }

        _currentMode = mode;
        SetUp(mode);
        if (mode == CameraMode.ThirdPerson && _look != null)
        {
            _restore?.Stop();
            _restore = Run(RestoreExploration(_look));
        }
    }

    private IEnumerator RestoreExploration(PlayerCameraController look)
    {
        // Its height alone: where he looked before he has fought his way from, and nobody likes to be turned round.
        float startPitch = look.GetPitch();
        float pitch = _hasSavedExplorationCamera ? _savedExplorationPitch : exitRestoreFallbackPitch;
        float duration = MathF.Max(exitRestoreDuration, 1e-4f);
        for (float elapsed = 0f; elapsed < duration;)
        {
            elapsed += Time.FrameTime;
            if (_currentMode != CameraMode.ThirdPerson)
            {
                yield break;
            }

            float share = Maths.SmoothStep(0f, duration, elapsed);
            look.SetPitch(startPitch + share * (pitch - startPitch));
            yield return null;
        }
    }

    private void SetUp(CameraMode mode)
    {
        Opponent = null;
        if (mode == CameraMode.CombatCentric)
        {
            StopAutoYaw();
            _manualInputAutoRotateCooldownTimer = _targetSwitchFreezeTimer = 0f;
            _lastComboTarget = null;
            _targetCameraDistance = combatDistance;
        }

        Apply(FramingOf(mode));
    }

    private Framing FramingOf(CameraMode mode) => mode == CameraMode.CombatCentric
        ? new Framing(combatFieldOfView, combatDistance, combatHeight, combatAimHeight, new Vector3(combatDamping), thirdPersonFollow!.ShoulderOffset)
        : new Framing(ExplorationFieldOfView, ExplorationDistance, ExplorationHeight, ExplorationAimHeight, ExplorationDamping, ExplorationShoulderOffset);

    private Vector3 ExplorationDamping => new(OrRiding(thirdPersonDamping, ridingDamping), thirdPersonRiseDamping, OrRiding(thirdPersonDamping, ridingDamping));

    private void Apply(in Framing framing)
    {
        (_fieldOfView, _aimHeight) = (framing.FieldOfView, framing.AimHeight);
        thirdPersonFollow!.Distance = framing.Distance;
        thirdPersonFollow.ArmLength = framing.Height;
        thirdPersonFollow.ShoulderOffset = framing.Shoulder;
        ApplyDamping(framing.Damping);
        ApplyLens();
        ChooseAim();
    }

    private void ApplyDamping(Vector3 damping)
    {
        if (Vector3.DistanceSquared(damping, _lastAppliedDamping) >= 1e-10f)
        {
            thirdPersonFollow!.Damping = _lastAppliedDamping = damping;
        }
    }

    /// <summary>All that changes between exploring and fighting.</summary>
    private readonly record struct Framing(float FieldOfView, float Distance, float Height, float AimHeight, Vector3 Damping, Vector3 Shoulder)
    {
        public static Framing Between(in Framing a, in Framing b, float t) => new(
            Maths.Lerp(a.FieldOfView, b.FieldOfView, t), Maths.Lerp(a.Distance, b.Distance, t), Maths.Lerp(a.Height, b.Height, t),
            Maths.Lerp(a.AimHeight, b.AimHeight, t), Vector3.Lerp(a.Damping, b.Damping, t), Vector3.Lerp(a.Shoulder, b.Shoulder, t));
    }
}
