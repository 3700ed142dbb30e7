using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Sound;
using ClipState = Corvane.Engine.Animation.ClipState;

namespace Corvane.Game.Player;

/// <summary>Plays the player's own clips of moving. While somebody else drives the body it plays nothing.</summary>
public sealed class PlayerAnimator : Component
{
    private const float JumpFade = 0.05f;
    private const float IdleFade = 0.2f;
    private const float StrideFade = 0.1f;
    private const float ReachFade = 0.12f;
    private const string Reaches = "gesture_hand_over";

    /// <summary>How fast he turns who takes his ease: in what time, and at most so many degrees a second.</summary>
    private const float EaseTime = 0.2f, EaseSpeed = 250f;

    /// <summary>How fast he turns back, the faster the farther he has to, and at least so many degrees a second.</summary>
    private const float ReturnRate = 13f, ReturnSpeed = 220f;

    /// <summary>How fast he stands upright again when nobody leans him any more, in degrees a second.</summary>
    private const float UprightSpeed = 90f;

    private PlayerMovementConfig? _config;
    private SoundSource? _audioSource;
    private Transform? _modelTransform;
    private ClipTransition? _combatIdleClip;
    private ClipState? _landState;
    private PlayerGait? _gait;
    private ClipState? _setOffState;
    private Routine? _reaches;
    private float _restedFor;
    private Ease? _ease;
    private bool _isAtEase, _wasAtEase, _isGoing, _isLeant;
    private float _turned, _turnVelocity, _lastYaw, _sideLean, _forwardLean;

    public ClipPlayer? Playback { get; private set; }

    /// <summary>After a jump or a run he finds his stand again.</summary>
    public bool IsLanding { get; private set; }

    public bool IsBraking { get; private set; }

    public bool IsExternalAnimationActive { get; private set; }

    /// <summary>Whether he has his fists up.</summary>
    public bool IsReadyToFight => _combatIdleClip != null;

    private ClipTransition? Movement => _combatIdleClip != null && _config?.CombatMovement is { } inFight ? inFight : _gait?.Movement;

    /// <summary>Whether he only stands there.</summary>
    public bool IsStill => Playback?.Current is { } current && (current.Motion == _gait?.Stand?.Motion || (current.Motion == _gait?.Movement?.Motion && current.Parameter <= 0f));

    public void Initialize(ClipPlayer? playback, PlayerMovementConfig config, PlayerGait? gait, Transform? model, SoundSource? audioSource)
    {
        Playback = playback;
        _ease = playback == null ? null : new Ease(Host, playback);
        _config = config;
        _gait = gait ?? config;
        _modelTransform = model;
        _audioSource = audioSource;
        if (_gait.Movement == null || config is { Jump: null } or { Fall: null } or { Land: null })
        {
            Log.Error("[PlayerAnimator] One or more animation transitions are not assigned in PlayerMovementConfig!");
        }
    }

    /// <param name="goal">The speed he is about to reach.</param>
    public void PlayLocomotion(float animationBlend, float goal = 0f)
    {
        _isGoing = true;
        if (IsExternalAnimationActive || IsLanding)
        {
            return;
        }

        if (animationBlend < 0.1f && _combatIdleClip != null)
        {
            Playback?.Play(_combatIdleClip);
            return;
        }

        if (_combatIdleClip == null && IsSettingOff(goal))
        {
            return;
        }

        SetSpeed(animationBlend);
        if (_setOffState is { HasEnded: true, IsCurrent: true } && Movement?.Motion is { } stride)
        {
            // The first step ends where the cycle begins.
            Playback?.Play(stride, StrideFade, fromStart: true);
        }
        else
        {
            Playback?.Play(Movement);
        }
    }

    /// <summary>Whoever stands for a while takes his ease. To be called in each frame in which he stands.</summary>
    public void Rest(float frameTime)
    {
        // Whoever waves, or shakes a ladder, has turned to where he does it.
        bool isBusy = Playback?.Layers[ClipPlayer.StoryLayer].Weight > 0f;
        _restedFor = IsExternalAnimationActive || IsLanding || IsReadyToFight || isBusy || !IsStill ? 0f : _restedFor + frameTime;
        if (_restedFor >= (_config?.RestsAfter ?? 0f))
        {
            Playback?.Play(_gait?.Stand);
            _isAtEase = true;
        }
    }

    public ClipState? PlayJump() => IsExternalAnimationActive || _config?.Jump?.Motion is not { } jump ? null : Playback?.Play(jump, JumpFade);

    public void PlayFall()
    {
        if (!IsExternalAnimationActive)
        {
            Playback?.Play(_config?.Fall);
        }
    }

    public void PlayLand()
    {
        if (!IsExternalAnimationActive && _config?.Land is { HasClip: true } land)
        {
            _landState = Playback?.Play(land);
            IsLanding = _landState != null;
        }
    }

    /// <summary>Catches himself on the foot that is just on its way ahead. In a fight he stops as ever.</summary>
    public void PlayBrake()
    {
        if (IsExternalAnimationActive || IsLanding || IsReadyToFight || Playback == null)
        {
            return;
        }

        bool isOnRight = Playback.SocketOf(Bone.RightFoot).Transform.Position.Y > Playback.SocketOf(Bone.LeftFoot).Transform.Position.Y;
        if ((isOnRight ? _gait?.BrakeOnRight : _gait?.BrakeOnLeft) is { HasClip: true } brake)
        {
            _landState = Playback.Play(brake);
            IsLanding = IsBraking = _landState != null;
        }
    }

    /// <summary>Whoever wants to go on doesn't finish stopping.</summary>
    public void EndBrake()
    {
        if (IsBraking)
        {
            IsLanding = IsBraking = false;
        }
    }

    public void UpdateLandingState()
    {
        if (IsLanding && (_landState is not { IsCurrent: true } || _landState.NormalizedTime >= 1f))
        {
            IsLanding = IsBraking = false;
        }
    }

    public void ForceIdle(float fadeDuration)
    {
        SetSpeed(0f);
        if ((_combatIdleClip ?? Movement)?.Motion is { } idle)
        {
            Playback?.Play(idle, fadeDuration);
        }
    }

    /// <summary>Stands, unless he is still landing: a landing wants to be seen.</summary>
    public void PlayIdle()
    {
        bool wasBraking = IsBraking;
        UpdateLandingState();
        if (IsExternalAnimationActive || IsLanding)
        {
            return;
        }

        if (_combatIdleClip != null)
        {
            Playback?.Play(_combatIdleClip);
        }
        else if (wasBraking && _gait?.Stand is { HasClip: true } stand)
        {
            Playback?.Play(stand);
        }
        else
        {
            ForceIdle(IdleFade);
        }
    }

    /// <summary>Turns him to somebody, until he is moved.</summary>
    public void Face(Vector3 place) => _ease?.Face(place);

    /// <summary>Puts out his hand to something: whoever knocks is seen knocking.</summary>
    public void ReachFor(Vector3 place)
    {
        Face(place);
        if (!IsExternalAnimationActive && Playback is { } body && Host.Animation.Clips.Find(Reaches) is { } clip)
        {
            body.Layers[ClipPlayer.StoryLayer].Parts = BodyParts.UpperBody;
            body.Play(clip, ReachFade, ClipPlayer.StoryLayer, true);

            // Whoever reaches out again meanwhile isn't stopped by the first time.
            _reaches?.Stop();
            _reaches = Host.Routines.After(this, clip.Length, () => body.Layers[ClipPlayer.StoryLayer].FadeTo(0f, ReachFade));
        }
    }

    public void SetCombatIdle(ClipTransition? clip) => _combatIdleClip = clip;

    public void SetExternalAnimationActive(bool active) => IsExternalAnimationActive = active;

    public void ClearLanding() => IsLanding = IsBraking = false;

    public void PlaySit() => Playback?.Play(_config?.SitAnimation);

    public ClipState? PlayStandUp() => Playback?.Play(_config?.StandUpAnimation);

    public void ApplyLean(float sideAngle, float forwardAngle)
    {
        (_sideLean, _forwardLean, _isLeant) = (sideAngle, forwardAngle, true);
        TurnModel();
    }

    public void ResetModelLean()
    {
        (_turned, _sideLean, _forwardLean) = (0f, 0f, 0f);
        Playback?.Turned = 0f;
        if (_modelTransform != null)
        {
            _modelTransform.LocalRotation = Quaternion.Identity;
        }
    }

    public void PlayLandingSound() => _audioSource?.PlayOneShot(_config?.LandingAudioClip, _config?.LandingAudioVolume ?? 1f);

    public void PlayJumpSound() => _audioSource?.PlayOneShot(_config?.JumpAudioClip, _config?.JumpAudioVolume ?? 1f);

    /// <summary>Only what one sees of him turns: he goes on facing where he went, and whatever lies before him answers. Also while somebody else drives the body: nobody stays turned aside in a talk.</summary>
    protected override void OnFrame()
    {
        if (_isAtEase && !_wasAtEase)
        {
            _ease?.Begin();
        }

        _ease?.Go(_isAtEase);
        float before = _turned, yaw = Transform.Yaw, time = Time.FrameTime;
        bool straightens = !_isLeant && (_sideLean != 0f || _forwardLean != 0f);
        if (straightens)
        {
            // Whoever is stopped in the middle of a bend would talk leaning, with his hands beside what they hold.
            (_sideLean, _forwardLean) = (Maths.MoveToward(_sideLean, 0f, UprightSpeed * time), Maths.MoveToward(_forwardLean, 0f, UprightSpeed * time));
        }

        if (_ease != null && (_isAtEase || (_ease.IsFacing && !_isGoing && !IsExternalAnimationActive && !IsReadyToFight)))
        {
            _turned = Maths.SmoothDampAngle(_turned, _ease.Yaw - yaw, ref _turnVelocity, EaseTime, time, EaseSpeed);
        }
        else if (_turned != 0f)
        {
            // Whoever sets off turns the short way from where he looks to where he goes.
            _turned = Maths.DeltaAngle(_isGoing ? yaw - _lastYaw : 0f, _turned);
            _turned = Maths.MoveToward(_turned, 0f, MathF.Max(ReturnSpeed, ReturnRate * MathF.Abs(_turned)) * time);
            _turnVelocity = 0f;
        }

        (_wasAtEase, _isAtEase, _isGoing, _isLeant, _lastYaw) = (_isAtEase, false, false, false, yaw);
        if (_turned != before)
        {
            Playback?.Turned = _turned;
        }

        if (_turned != before || straightens)
        {
            TurnModel();
        }
    }

    private void TurnModel()
    {
        if (_modelTransform != null)
        {
            _modelTransform.LocalRotation = Maths.Turn(_turned, _forwardLean, -_sideLean);
        }
    }

    private bool IsSettingOff(float goal)
    {
        if (goal >= (_config?.SetsOffFrom ?? 0f) && IsStill)
        {
            _setOffState = Playback?.Play(_gait?.SetOff);
        }

        return _setOffState is { IsCurrent: true, HasEnded: false } && goal > 0f;
    }

    private void SetSpeed(float speed)
    {
        if (Playback != null && Movement?.Mixer is { } mixer)
        {
            Playback.StateOf(mixer).Parameter = _config!.SprintSpeed <= 0.01f ? 0f : speed / _config.SprintSpeed;
        }
    }
}
