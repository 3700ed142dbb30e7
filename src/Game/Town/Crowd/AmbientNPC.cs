/*
 * Drives one townsperson through CurrentState: each frame OnFrame hands walking to Walk and the
 * resting states to Rest, while Idle and Scared have no step of their own there. The three Spawn
 * methods call Begin first, which frees the old claim and clears what the last use left behind.
 * _claimed is the anchor whose place he holds, PinnedAnchor the one he stays at; a walker has at
 * most the first. SetScared breaks off what he is doing, and Resume leads him back to his anchor,
 * out of his seat or onto his path.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Navigation;
using Corvane.Game.Player;
using Corvane.Game.Social;

namespace Corvane.Game.Town.Crowd;

/// <summary>
/// Somebody in the streets. He walks up and down a path, lingers at an anchor, or just stands. Whoever owns him switches
/// his object on before telling him what to do, and off after <see cref="Despawn"/>.
/// </summary>
public sealed partial class AmbientNPC : Component
{
    private const float StepToSeat = 1f;

    [Inject] private IPlayerService _players = null!;
    [Inject] private Spectacle _spectacle = null!;
    [Inject] private Weather _weather = null!;

    private AmbientFigurantConfigSO? _config;
    private AmbientAnchorBase? _claimed;
    private ClipPlayer? _clips;
    private PersonFigure? _figure;
    private NavigationAgent? _agent;
    private FigurantPool? _pool;
    /// <summary>
    /// Shared by two states: on a path it is when a stop at the end is over, at an anchor when the
    /// next act is due. StopWalking sets it to zero, so neither inherits the other's time.
    /// </summary>
    private double _until;
    private float _secondsToAppear;

    /// <summary>What he was resting at when a fight scared him.</summary>
    private AmbientNPCState? _satAs;

    public AmbientNPCState CurrentState
    {
        get;
        private set
        {
            field = value;
            if (Figure is { } figure)
            {
                (figure.GivesWay, figure.IsSeated) = (value == AmbientNPCState.Scared, value == AmbientNPCState.Sit);
                // Reads _claimed, so the anchor has to be set before the state, as EnterAnchor
                // does.
                figure.IsLeaning = value == AmbientNPCState.Pose && _claimed is PoseAnchor { isStall: true };
            }
        }
    }

    /// <summary>Where he stays until he is hidden; nothing for walkers.</summary>
    public AmbientAnchorBase? PinnedAnchor { get; private set; }

    /// <summary>Among whom he walks.</summary>
    internal FigurantPool Crowd
    {
        set => _pool = value;
    }

    /// <summary>When he may go home, if nobody sees him until then.</summary>
    internal double MayGoAt { get; set; } = double.PositiveInfinity;

    public bool IsPinned => PinnedAnchor != null;

    /// <summary>
    /// Looked up on demand too, so that it can be asked for before OnWake has run.
    /// </summary>
    public PersonFigure? Figure => _figure ??= Get<PersonFigure>();

    /// <summary>Starts him as a walker.</summary>
    public void Spawn(Vector3 place, Transform?[] path, bool moveForward, AmbientFigurantConfigSO config)
    {
        Begin(config, null);
        _path = path;
        _isForward = moveForward;
        _reached = NearestWaypoint(place);
        // An old walker's speed shrinks with his gait. With full speeds of 1.6 and 0.8, a drawn
        // 1.2 becomes 0.6, and both walk at 0.75 of their clip.
        _walkSpeed = Host.Chance.Between(config.minWalkSpeed, config.maxWalkSpeed) * (IsOld ? FullSpeed / config.walkFullSpeed : 1f);
        _lane = Host.Chance.Between(-config.pathLaneHalfWidth, config.pathLaneHalfWidth);
        // Has to come before EnterWalking, which plans the first leg from where he stands.
        // FaceTheWay in turn needs that leg.
        Place(place, Transform.Rotation);
        EnterWalking();
        FaceTheWay();
    }

    /// <summary>Puts him on an anchor, where he stays.</summary>
    public void SpawnPinned(AmbientAnchorBase anchor, AmbientFigurantConfigSO config)
    {
        Begin(config, anchor);
        _path = [];
        if (anchor.TryClaim(this))
        {
            EnterAnchor(anchor);
        }
        else
        {
            Log.Warning($"[AmbientNPC] '{Name}' finds no room at '{anchor.Name}'.");
        }
    }

    /// <summary>Lets him stand about at a place.</summary>
    public void SpawnStandingIdle(Vector3 place, Quaternion rotation, AmbientFigurantConfigSO config)
    {
        Begin(config, null);
        _path = [];
        Place(place, rotation);
        CurrentState = AmbientNPCState.Idle;
        Play(config.idleAnimationName);
    }

    /// <summary>Lets him resolve out of the distance instead of standing there at once.</summary>
    public void Appear(float seconds)
    {
        _secondsToAppear = seconds;
        if (Figure is { } figure)
        {
            // OnFrame raises it from 0 to 1 over the given seconds: with 2 seconds, a frame of
            // 0.02 adds 0.01. Zero or less shows him at once.
            figure.Presence = seconds > 0f ? 0f : 1f;
        }
    }

    public void Despawn()
    {
        ReleaseAnchor();
        PartWays();
        StopWalking();
        CurrentState = AmbientNPCState.Walking;
        _path = [];
    }

    /// <summary>Minds a fight, and nothing else, until <see cref="Resume"/>.</summary>
    public void SetScared()
    {
        if (CurrentState == AmbientNPCState.Scared)
        {
            return;
        }

        _isGoingHome = false;
        // Has to be noted before ReleaseAnchor clears _claimed and the state changes. Pose is left
        // out, so a walker scared from it goes straight back to walking.
        _satAs = !IsPinned && _claimed != null && CurrentState is AmbientNPCState.Sit or AmbientNPCState.Chat or AmbientNPCState.Shop ? CurrentState : null;
        // Whoever is pinned keeps his claim through the fight, so Resume still finds his place.
        if (!IsPinned)
        {
            ReleaseAnchor();
        }

        StopWalking();
        _isFleeing = _isCowering = _isReturning = false;
        StopBarring();
        _greetsUntil = _listensUntil = 0.0;
        _ground = null;
        CurrentState = AmbientNPCState.Scared;
        SetTalking(false);
        // Children, those still at their place and those who were resting don't cower from here.
        if (!IsChild && !IsAtPlace && _satAs == null && _config != null)
        {
            Cower(false);
        }
    }

    public void Resume()
    {
        if (CurrentState != AmbientNPCState.Scared)
        {
            return;
        }

        _ground = null;
        if (PinnedAnchor is { } anchor)
        {
            // He walks back only if he has left his place and has all he needs for the way;
            // otherwise he takes up the anchor where he is.
            if (IsAtPlace || ClaimedPlace is not { } place || _agent == null || _clips == null)
            {
                EnterAnchor(anchor);
            }
            else
            {
                ReturnTo(place);
            }
        }
        else if (_satAs is { } state && Maths.Level(Transform.Position - _cameFrom).Length() < StepToSeat)
        {
            // He gets up the way he sat down: his seat is no ground to walk on.
            (CurrentState, _isLeaving) = (state, true);
            // With _isLeaving set, Rest has Settle move him to _cameFrom and then calls
            // GoOnWalking. That works without the anchor, which SetScared has released.
            Play(_config?.idleAnimationName ?? "");
        }
        else
        {
            EnterWalking();
        }
    }

    protected override void OnWake()
    {
        _clips = Get<ClipPlayer>();
        _agent = Get<NavigationAgent>();
        _figure = Get<PersonFigure>();
        _attention = Get<Attention>();
        _pool = GetAbove<FigurantPool>();
    }

    protected override void OnFrame()
    {
        switch (CurrentState)
        {
            case AmbientNPCState.Walking:
                Walk();
                break;
            case AmbientNPCState.Sit or AmbientNPCState.Chat or AmbientNPCState.Shop or AmbientNPCState.Pose:
                Rest();
                break;
        }

        // Left out for a child running home, or it would work against the fading in RunHome.
        if (!_isGoingHome && Figure is { Presence: < 1f } figure)
        {
            figure.Presence = MathF.Min(1f, figure.Presence + Time.FrameTime / _secondsToAppear);
        }

        LookAround();
        MindRain();
        KeepRate();
    }

    protected override void OnDisable()
    {
        ReleaseAnchor();
        StopWalking();
        ShutUmbrella();
        _unplayed = 0f;
        // KeepRate may have paused the clips while he was far away or out of the picture; he must
        // not come back frozen.
        if (_clips != null)
        {
            _clips.IsPaused = false;
        }
    }

    private void Begin(AmbientFigurantConfigSO config, AmbientAnchorBase? anchor)
    {
        // Has to run before _claimed is overwritten below, or the old anchor would never hear that
        // he has gone.
        ReleaseAnchor();
        PartWays();
        StopWalking();
        MayGoAt = double.PositiveInfinity;
        _isGoingHome = false;
        _config = config;
        // For a pinned person this is set before TryClaim has succeeded; for the others both
        // become null.
        _claimed = PinnedAnchor = anchor;
        _isReturning = false;
        StopBarring();
        _greetsUntil = _listensUntil = 0.0;
        SetTalking(false);
    }

    private void ReleaseAnchor()
    {
        _claimed?.Release(this);
        _claimed = null;
    }

    private void Place(Vector3 place, Quaternion rotation)
    {
        Transform.Place(place, rotation);
        if (_agent != null)
        {
            _agent.Enabled = true;
            _agent.Warp(place);
        }
    }

    private void Play(string name)
    {
        // An unknown name, a missing config or a switched-off object leaves the running clip as it
        // is.
        if (Object.IsActive && _clips != null && _config?.GetClipPlayerClip(name) is { } clip)
        {
            _clips.Play(Stances.Vary(Host, _clips, clip));
        }
    }

    /// <summary>Moves his mouth for so long.</summary>
    public void Speak(float seconds)
    {
        // While he is already talking a further call is dropped, so it doesn't lengthen the first.
        if (Figure is { IsTalking: false })
        {
            SetTalking(true);
            Host.Routines.After(this, seconds, () => SetTalking(false));
        }
    }

    private void SetTalking(bool isTalking)
    {
        if (Figure is { } figure)
        {
            figure.IsTalking = isTalking;
        }
    }
}
