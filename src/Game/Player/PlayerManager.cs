using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Physics;
using Corvane.Engine.Sound;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Props;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player.Feet;
using Corvane.Game.Player.States;

namespace Corvane.Game.Player;

/// <summary>
/// The hub of the player's body: wires its parts, steps them in their order, and lets the rest of the game move, freeze,
/// teleport and seat the player.
/// </summary>
[StepOrder(Late = 10)]
public sealed class PlayerManager : Component
{
    /// <summary>Being put farther away than this is an arrival.</summary>
    private const float SameRoom = 5f;

    /// <summary>His own steps are never far from his ears, and no two running sound alike.</summary>
    private const float OwnReach = 3f, StepPitch = 0.08f;

    private const string FightHold = "fight", InputHold = "player", ScriptHold = "script", ScriptTurnHold = "script turn", SeatHold = "seat", WayHold = "way";

    [Authored, MustBeSet] private PlayerMovementConfig? _config = null;

    /// <summary>How he goes; without it as the configuration says.</summary>
    public PlayerGait? gait;

    /// <summary>Who this body is.</summary>
    public CharacterBaseStats? character;

    public SceneObject? cameraFollowTarget;

    /// <summary>The visible person, who leans into turns.</summary>
    public SceneObject? model;

    [Inject] private UserInterface _interface = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private IMotorcycleService? _motorcycles = null;

    private CharacterBody? _controller;
    private PlayerCameraController? _camera;
    private PlayerAutoMover? _autoMover;
    private PlayerSittingHandler? _sitting;
    private SoundSource? _footstepAudioSource;
    private float _stepPitch = 1f;
    private readonly PlayerHolds _holds = new();
    private bool _waitingForLandingToDisableInput;

    /// <summary>Raised for everything that the body touches while it moves.</summary>
    public event Action<CharacterContact>? OnCharacterControllerHit;

    /// <summary>Raised whenever he has left his seat, of his own will or not.</summary>
    public event Action? StoodUp;

    public PlayerInputs Input { get; private set; } = null!;

    public IPlayerCombat? Combat { get; private set; }

    public IPlayerStats? Stats { get; private set; }

    public IPlayerDodge? Dodge { get; private set; }

    public PlayerAnimator? Animator { get; private set; }

    public PlayerGroundDetector? Ground { get; private set; }

    public FootIK? FootIK { get; private set; }

    public PlayerLocomotion Locomotion { get; private set; } = null!;

    public PlayerGravityHandler Gravity { get; private set; } = null!;

    public PlayerStateMachine StateMachine { get; private set; } = null!;

    public PlayerMovementConfig Config => _config!;

    public SceneObject? CameraFollowTarget => cameraFollowTarget;

    public bool IsMovementEnabled => _holds.Allows(PlayerFreedom.Walk);

    public string HeldBy => _holds.ToString();

    public bool IsRotationEnabled => _holds.Allows(PlayerFreedom.Turn);

    public bool Grounded => Ground?.Grounded ?? false;

    public float VerticalVelocity => Gravity?.VerticalVelocity ?? 0f;

    public bool IsMovingToPosition => _autoMover?.IsMoving ?? false;

    public bool IsSitting => _sitting?.IsSitting ?? false;

    public bool IsRiding => _motorcycles is { IsMounted: true };

    /// <summary>Where his feet are, or would be if he got off now.</summary>
    internal Vector3 Standing => (IsRiding ? _motorcycles!.Beside : null) ?? Transform.Position;

    public Transform? CurrentChair => _sitting?.CurrentChair;

    public bool IsCurrentDeviceMouse => Input.IsMouse;

    /// <summary>How steps sound on what he stands on.</summary>
    public List<SoundClip> Footsteps =>
        _controller != null && Config.FootstepsOn.TryGetValue(_controller.GroundBelow, out List<SoundClip>? steps) ? steps : Config.FootstepAudioClips;

    /// <summary>How fast the body really moves over the ground.</summary>
    public float Speed => _controller == null ? 0f : Maths.Level(_controller.Velocity).Length();

    /// <summary>Takes walking, turning or both from him until the same name gives it back.</summary>
    public void Hold(string name, PlayerFreedom taken = PlayerFreedom.All)
    {
        (bool couldWalk, bool couldTurn) = (IsMovementEnabled, IsRotationEnabled);
        _holds.Take(name, taken);
        FollowHolds(couldWalk, couldTurn);
    }

    public void Release(string name)
    {
        (bool couldWalk, bool couldTurn) = (IsMovementEnabled, IsRotationEnabled);
        _holds.Release(name);
        FollowHolds(couldWalk, couldTurn);
    }

    /// <summary>Whether somebody else than his own seat and his own fight holds him: then he neither rolls nor strikes nor draws up.</summary>
    public bool IsHeldByOthers => !_holds.Allows(PlayerFreedom.Walk, SeatHold, FightHold);

    /// <summary>Whether somebody else than this one holds him.</summary>
    public bool IsHeldBeside(string name) => !_holds.Allows(PlayerFreedom.Walk, name);

    /// <summary>One hold for everybody who has no name for his own. Giving walking back gives turning back too.</summary>
    public void SetMovementEnabled(bool enabled)
    {
        if (enabled)
        {
            Release(ScriptHold);
            Release(ScriptTurnHold);
        }
        else
        {
            Hold(ScriptHold, PlayerFreedom.Walk);
        }
    }

    public void SetRotationEnabled(bool enabled)
    {
        if (enabled)
        {
            Release(ScriptTurnHold);
        }
        else
        {
            Hold(ScriptTurnHold, PlayerFreedom.Turn);
        }
    }

    public void ResetMovementState()
    {
        Gravity.Reset();
        Locomotion.Reset();
    }

    public void SetStateChangeRecovery() => Locomotion.SetStateChangeRecovery();

    public void ForceIdleAnimation(float fadeDuration) => Animator?.ForceIdle(fadeDuration);

    public void SetExternalAnimationActive(bool active) => Animator?.SetExternalAnimationActive(active);

    public void PlaySitAnimation() => Animator?.PlaySit();

    public void SetCombatIdle(ClipTransition? clip) => Animator?.SetCombatIdle(clip);

    public void ClearInputBuffer()
    {
        Input.move = Vector2.Zero;
        Input.look = Vector2.Zero;
        Input.jump = Input.sprint = Input.fire = Input.specialAttack = Input.dodge = false;
    }

    public void Teleport(Vector3 position, Quaternion rotation)
    {
        ForceStandUp();
        Vector3 before = Transform.Position;
        _autoMover?.Teleport(position, rotation);
        Arrive(before);
    }

    public void TeleportToTransform(Transform? target, Vector3 offset = default)
    {
        ForceStandUp();
        Vector3 before = Transform.Position;
        _autoMover?.TeleportToTransform(target, offset);
        Arrive(before);
    }

    public Routine? MoveToPosition(Transform? target, Action? onComplete) => _autoMover?.MoveToPosition(target, onComplete);

    public Routine? MoveToPosition(Vector3 target, Action? onComplete, float haste = 1f) => _autoMover?.MoveToPosition(target, onComplete, haste);

    public void CancelMoveToPosition() => _autoMover?.Cancel();

    public void SitOnChair(Transform? chair, Action? onSeated)
    {
        Stats?.CalmDown();
        _sitting?.SitOnChair(chair, onSeated);
    }

    public void SitOnChairImmediate(Transform? chair)
    {
        Stats?.CalmDown();
        _sitting?.SitOnChairImmediate(chair);
    }

    public void StandUp(Action? onStoodUp) => _sitting?.StandUp(onStoodUp);

    public void ForceStandUp() => _sitting?.ForceStandUp();

    /// <summary>Takes the controls away, in the air only after the landing.</summary>
    public void DisableAllPlayerInput()
    {
        if (Grounded)
        {
            Freeze();
        }
        else
        {
            _waitingForLandingToDisableInput = true;
        }
    }

    public void EnableAllPlayerInput()
    {
        _waitingForLandingToDisableInput = false;
        ResetMovementState();
        SetMovementEnabled(true);
        Release(InputHold);
        _interface.Actions[Actions.Player].Release(InputHold);
        ClearInputBuffer();
    }

    protected override void OnWake()
    {
        // From here on the mouse turns the view while no screen is open.
        _interface.HasPlayer = true;

        _controller = Get<CharacterBody>();
        Input = Get<PlayerInputs>() ?? Object.Add<PlayerInputs>();
        Combat = Get<IPlayerCombat>();
        Stats = Get<IPlayerStats>();
        Dodge = Get<IPlayerDodge>();
        Animator = Get<PlayerAnimator>();
        Ground = Get<PlayerGroundDetector>();
        FootIK = Get<FootIK>();
        _camera = Get<PlayerCameraController>();
        _autoMover = Get<PlayerAutoMover>();
        _sitting = Get<PlayerSittingHandler>();
        _footstepAudioSource = Object.Add<SoundSource>();
        (_footstepAudioSource.IsPlaced, _footstepAudioSource.MinDistance) = (true, OwnReach);
        if (_config == null || _controller == null || Ground == null)
        {
            throw new InvalidOperationException("A player needs a PlayerMovementConfig, a CharacterBody and a PlayerGroundDetector.");
        }

        ClipPlayer? clips = Get<ClipPlayer>();
        Ground.Initialize(_controller, _config);
        Animator?.Initialize(clips, _config, gait, model?.Transform, _footstepAudioSource);
        _camera?.Initialize(_config, cameraFollowTarget);
        _autoMover?.Initialize(_config, _controller, Animator);
        _sitting?.Initialize(_controller, Animator, _autoMover);
        Locomotion = new PlayerLocomotion(_config, _controller, new PlayerGlide(Host.Physics, Host.Navigation, _controller, Time, () => Animator is { IsReadyToFight: true }), () => ViewYaw, Time, Transform.Yaw);
        Gravity = new PlayerGravityHandler(_config, Ground, Time);
        if (_autoMover != null)
        {
            _autoMover.OnMoveStarted = () => Hold(WayHold);
            _autoMover.OnMoveCompleted = () => Release(WayHold);
        }

        if (_sitting != null)
        {
            _sitting.OnSitStarted = () => Hold(SeatHold);
            _sitting.OnSitEnded = LeaveSeat;
        }

        if (clips != null)
        {
            clips.Marked += OnFootstep;
        }

        FighterBody.Of(Object).StateChanged += OnBodyChanged;
        _controller.Touched += OnTouched;
        StateMachine = new PlayerStateMachine(this);
        StateMachine.RegisterState(new PlayerIdleState());
        StateMachine.RegisterState(new PlayerLocomotionState());
        StateMachine.RegisterState(new PlayerJumpState());
        StateMachine.RegisterState(new PlayerAirborneState());
        StateMachine.RegisterState(new PlayerDisabledState());
        _interface.Actions[Actions.Player].Release(InputHold);
    }

    protected override void OnStart()
    {
        Ground?.CheckGround();
        if (IsMovementEnabled)
        {
            StateMachine.ChangeState<PlayerIdleState>();
        }
    }

    protected override void OnFrame()
    {
        Ground?.CheckGround();
        if (IsRiding)
        {
            // His vehicle moves him.
            return;
        }

        Locomotion.SpeedMultiplier = Stats?.SpeedMultiplier ?? 1f;
        if (_waitingForLandingToDisableInput && Grounded)
        {
            Freeze();
        }

        if (IsMovementEnabled && Combat is { CurrentState: PlayerState.Attacking or PlayerState.Guarding })
        {
            Gravity.UpdateGravityOnly();
            Locomotion.ApplyGravityOnly(Gravity.StepVelocity);
            return;
        }

        if (IsMovementEnabled && Dodge is { IsDodging: true })
        {
            return;
        }

        if (!IsMovementEnabled && !StateMachine.IsInState<PlayerDisabledState>())
        {
            StateMachine.ChangeState<PlayerDisabledState>();
        }

        StateMachine.Update();
    }

    /// <summary>Whether he only looks about, from wherever he is.</summary>
    internal bool OnlyLooks { get; set; }

    /// <summary>Who sits or rides can't walk, but looks around.</summary>
    protected override void OnLateFrame() => _camera?.UpdateRotation(Input.look, IsCurrentDeviceMouse, IsMovementEnabled || IsSitting || IsRiding || OnlyLooks);

    /// <summary>What standing and walking share: a jump or a missing floor ends them.</summary>
    internal bool LeavesGround()
    {
        bool jumps = Gravity.Update(Input.jump);
        Input.jump = false;
        if (jumps)
        {
            StateMachine.ChangeState<PlayerJumpState>();
        }
        else if (!Grounded)
        {
            StateMachine.ChangeState<PlayerAirborneState>();
        }

        return jumps || !Grounded;
    }

    /// <summary>In the air the clips alone have the feet.</summary>
    internal void PlaceFeet(bool places)
    {
        if (FootIK != null)
        {
            FootIK.Validation = places ? ValidationType.CheckIsGrounded : ValidationType.ForceInvalid;
        }
    }

    internal void ApplyLean() => Animator?.ApplyLean(Locomotion.SideLeanAngle, Locomotion.ForwardLeanAngle);

    private void Freeze()
    {
        _waitingForLandingToDisableInput = false;
        ClearInputBuffer();
        Combat?.InterruptAttack();
        Hold(InputHold);
        _interface.Actions[Actions.Player].Silence(InputHold, ["Pause"]);
    }

    /// <summary>Whither he looks, which needn't be where his feet point.</summary>
    internal float ViewYaw => _camera?.GetYaw() ?? Transform.Yaw;

    /// <summary>The view comes from behind him again.</summary>
    /// <param name="isFree">With a wall at his back it may come from beside him.</param>
    /// <param name="isSeen">Nobody may stand between him and the view.</param>
    public void LookAhead(bool isFree = false, bool isSeen = false) => _camera?.LookAhead(Transform.Position, Transform.Yaw, isFree, isSeen);

    /// <summary>Turns the view to a place, unless the player looks around himself.</summary>
    public void Show(Vector3 place) => _camera?.Show(place);

    /// <summary>Who comes somewhere new sees it over his own shoulder, not the door behind him.</summary>
    private void Arrive(Vector3 before)
    {
        ResetMovementState();
        if (Vector3.Distance(before, Transform.Position) > SameRoom)
        {
            LookAhead(isSeen: true);
        }
    }

    /// <summary>What a fight does with his body ends his sitting, and holds him as long as it has him.</summary>
    private void OnBodyChanged(FighterState before, FighterState now)
    {
        if (now != FighterState.Free)
        {
            ForceStandUp();
        }

        if (now == FighterState.Paired || before == FighterState.Paired)
        {
            Animator?.SetExternalAnimationActive(now == FighterState.Paired);
        }

        if (now is FighterState.Free or FighterState.Attacking or FighterState.Guarding)
        {
            Release(FightHold);
        }
        else
        {
            Hold(FightHold);
        }
    }

    private void LeaveSeat()
    {
        Release(SeatHold);
        StoodUp?.Invoke();
    }

    private void FollowHolds(bool couldWalk, bool couldTurn)
    {
        if (couldTurn != IsRotationEnabled)
        {
            Locomotion.ResetRotation(Transform.Yaw);
        }

        if (couldWalk && !IsMovementEnabled)
        {
            StandStill();
        }
        else if (!couldWalk && IsMovementEnabled)
        {
            Animator?.ClearLanding();
            Locomotion.ResetRotation(Transform.Yaw);
            Locomotion.MarkJustReenabled();
            StateMachine.ChangeState<PlayerIdleState>();
        }
    }

    private void StandStill()
    {
        if (Stats is { IsKnockedDown: true })
        {
            // Gravity and the fall's own clip go on.
            Locomotion.StopImmediate();
            return;
        }

        Animator?.ClearLanding();
        Locomotion.StopImmediate();
        if (Grounded)
        {
            Gravity.Reset();
        }
        else
        {
            Gravity.ClampUpwardVelocity();
        }

        Locomotion.ResetRotation(Transform.Yaw);
        Ground?.ForceGroundedState();
        if (Animator is { IsExternalAnimationActive: false } && !IsSitting && Grounded)
        {
            Animator.ForceIdle(0.2f);
        }

        StateMachine.ChangeState<PlayerDisabledState>();
    }

    private void OnFootstep(MarkReached mark)
    {
        if (!mark.Name.StartsWith("step", StringComparison.Ordinal) || mark.Weight <= 0.5f || Footsteps.Count == 0)
        {
            return;
        }

        float share = _config!.SprintSpeed <= 0.01f ? 1f : 0.5f + 0.5f * Maths.Clamp01(Locomotion.AnimationBlend / _config.SprintSpeed);
        _footstepAudioSource!.Pitch = Math.Clamp(Time.Scale, 0.1f, 1f);
        _footstepAudioSource.PlayOneShot(Host.Sound.Pick(Footsteps), _config.FootstepAudioVolume * share, _stepPitch = Host.Sound.PitchAfter(_stepPitch, StepPitch));
    }

    private void OnTouched(CharacterContact contact)
    {
        OnCharacterControllerHit?.Invoke(contact);
        LooseThings.GiveWay(contact, _audio);
    }
}
