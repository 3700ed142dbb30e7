using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.Bell;

/// <summary>
/// The rope of the school's bell. First something is hung into it; then each pull while the bell comes back swings it farther,
/// until it strikes, and the yard has something to say. Calls: when=hang, early, and nearly before the last pull.
/// </summary>
public sealed class BellRope : StepPart
{
    /// <summary>What the key says, with the number of good pulls behind it.</summary>
    private const string Pull = "BELL_PULL", Wait = "BELL_WAIT";

    /// <summary>So many good pulls let it strike.</summary>
    internal const int Needed = 3;

    /// <summary>After so many bad ones each counts: nobody pulls in vain for ever.</summary>
    internal const int Patience = 3;

    /// <summary>How far the first pull swings it, and the last, in degrees.</summary>
    private const float FirstSwingDegrees = 17f, LastSwingDegrees = 44f;

    /// <summary>Below this nobody sees it swing.</summary>
    private const float StillDegrees = 6f;

    /// <summary>The arms have to come up again; and what has struck is listened to.</summary>
    private const double SecondsBetween = 0.6, ListensForSeconds = 1.8;

    /// <summary>Whoever pulls sees himself and the bell from there, until he goes away.</summary>
    private const float EyeAway = 5.4f, EyeHeight = 2.5f, MiddleHeight = 1.7f, LensDegrees = 42f;
    private const float LooksWithinMetres = 3.2f;

    /// <summary>What his hands do at the rope, how long a pull takes them, and how far he may step aside before he has let go.</summary>
    private const string Holds = "bell_hold", PullsIt = "bell_pull";
    private const double PullSeconds = 1.0;
    private const float LetsGoFromMetres = 0.5f, AtRopeWithinMetres = 0.1f, FacesRopeDegrees = 10f, WalksAway = 0.1f, Hurry = 3f;

    /// <summary>How high the kite's ground lies over the yard, so that it flies over the bell's roof, and the sign, below what hangs there.</summary>
    private const float OverRoof = 1.1f, BelowBell = 0.7f;

    /// <summary>Where he stands at the rope, and where he is free to go afterwards, as the bell's frame sees it.</summary>
    private static readonly Vector3 s_atRope = new(0.62f, 0f, -0.52f), s_afterwards = new(2f, 0f, -1.2f);

    /// <summary>What can hang in the bell, by the talk that follows.</summary>
    public List<BellStriker> strikers = [];
    public string ropeSound = "BellRope";

    [Inject] private AudioManager _audio = null!;
    [Inject] private Hands _hands = null!;

    private HangingBell? _bell;
    private double _pulled = double.NegativeInfinity, _struck = double.NaN, _holdsAt;
    private int _early;
    private bool _hangs, _hasBegun, _isScolded, _isFree;
    private PlayerManager? _holder;
    private Transform? _target;

    public override Transform? Target => _target;

    internal override Vector3? SignPlace => Frame is { } frame ? frame.Position + Vector3.UnitY * BelowBell : null;

    /// <summary>What the bell hangs in.</summary>
    private Transform? Frame => _bell.IsAlive() ? _bell.Transform.Parent : null;

    /// <summary>How many good pulls there have been.</summary>
    public int Pulls { get; private set; }

    /// <summary>Whether the bell comes back, so that a pull helps. One that hardly swings, or that he hasn't pulled yet, can be pulled at any moment.</summary>
    public bool IsRight => _bell is { } bell && (Pulls == 0 || bell.IsComing || bell.Reach < StillDegrees) && Time.Now - _pulled >= SecondsBetween;

    private BellStriker? Striker => strikers.Find(one => one.talk == Step.Spawn.talk);

    internal override bool HasKey => Striker != null && _bell != null && !(Time.Now - _struck > ListensForSeconds);

    internal override bool IsToBeWatched => _hangs && !(IsRight && Pulls < Needed);

    internal override bool OnKey()
    {
        if (!_hangs)
        {
            if (Player is { } player && !IsAtRope(player))
            {
                player.MoveToPosition(Frame!.PointToWorld(s_atRope) with { Y = player.Transform.Position.Y }, Hang, Hurry);
            }
            else
            {
                Hang();
            }

            return true;
        }

        if (Pulls == Needed || Time.Now - _pulled < SecondsBetween)
        {
            return false;
        }

        _audio.PlaySFXAtPosition(ropeSound, _bell!.Transform.Position);
        TakeRope(PullsIt);
        if (!IsRight && _early < Patience)
        {
            _early++;
            _isScolded = true;
            Say("early");
            return true;
        }

        if (_isScolded)
        {
            // This one was right.
            _isScolded = false;
            FallSilent();
        }

        _pulled = Time.Now;
        Pulls++;
        _bell.SwingOut(float.Lerp(FirstSwingDegrees, LastSwingDegrees, (Pulls - 1f) / (Needed - 1f)));
        if (Pulls == Needed - 1)
        {
            Say("nearly");
        }

        return true;
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        LetGo();
        if (_hangs && Step.Spawn is { IsGoal: false } && _bell.IsAlive())
        {
            // What didn't sound right is taken out again.
            _bell.Hang("");
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        _bell = _bell.IsAlive() ? _bell : World.Find<HangingBell>();
        _target ??= Frame is { } frame ? MarkTarget(frame.Position + Vector3.UnitY * OverRoof) : null;

        if (_holder is { } holder)
        {
            if (Thing.IsDone || Thing.IsTalking || Maths.Level(holder.Transform.Position - Frame!.PointToWorld(s_atRope)).Length() > LetsGoFromMetres)
            {
                LetGo();
            }
            else if (Time.Now >= _holdsAt)
            {
                TakeRope(Holds);
            }
            else if (holder.Input.move.Length() < WalksAway && !IsAtRope(holder))
            {
                // Whoever came running would slide on, and hold the air beside it.
                Stand(s_atRope);
            }
        }

        if (_hasBegun && !_isFree && Thing is { IsDone: true, IsTalking: false })
        {
            // Whoever has talked here stands among the others, and the frame is behind him.
            _isFree = true;
            Stand(s_afterwards);
        }

        if (IsLookedAt && (Thing.IsDone || Thing.IsTalking || !IsPlayerWithin(LooksWithinMetres)))
        {
            LookAway();
        }

        if (_bell == null || Striker is not { } striker || Thing.IsDone || Thing.IsTalking)
        {
            return;
        }

        Thing.Offer(!_hangs ? striker.prompt : (IsToBeWatched ? Wait : Pull) + Pulls);
        if (Pulls == Needed && double.IsNaN(_struck) && !_bell.IsComing)
        {
            // It strikes where it turns.
            _struck = Time.Now;
            _audio.PlaySFXAtPosition(striker.sound, _bell.Transform.Position);
        }
        else if (!_hasBegun && Time.Now - _struck > ListensForSeconds && Thing.IsPlayerInRange)
        {
            _hasBegun = true;
            Thing.GoOn();
        }
    }

    private bool IsAtRope(PlayerManager player) => Maths.Level(player.Transform.Position - Frame!.PointToWorld(s_atRope)).Length() < AtRopeWithinMetres
        && Maths.Angle(player.Transform.Forward, Maths.Level(Frame!.Forward)) < FacesRopeDegrees;

    private void Hang()
    {
        if (!this.IsAlive() || _hangs || Striker == null || !_bell.IsAlive())
        {
            return;
        }

        _hangs = true;
        _bell!.Hang(Striker!.thing);
        if (_hands.Thing == Striker.thing)
        {
            _hands.Give();
        }

        _audio.PlaySFXAtPosition(ropeSound, _bell.Transform.Position);
        TakeRope(Holds);
        Look();
        Say("hang");
    }

    /// <summary>Puts both his hands on the rope, wherever he stood.</summary>
    private void TakeRope(string clip)
    {
        if (Player is not { } player)
        {
            return;
        }

        if (!IsAtRope(player))
        {
            Stand(s_atRope);
        }

        (_holder, _holdsAt) = (player, clip == Holds ? double.PositiveInfinity : Time.Now + PullSeconds);
        if (player.Animator?.Playback is { } body)
        {
            body.Layers[ClipPlayer.StoryLayer].Parts = BodyParts.UpperBody;
            body.Play(Host.Animation.ClipOf(clip), 0.12f, ClipPlayer.StoryLayer, true);
        }
    }

    private void LetGo()
    {
        if (_holder.IsAlive())
        {
            _holder.Animator?.Playback?.Layers[ClipPlayer.StoryLayer].FadeTo(0f, 0.25f);
        }

        _holder = null;
    }

    private void Stand(Vector3 at)
    {
        if (Player is { } player && Frame is { } frame)
        {
            player.Teleport(frame.PointToWorld(at) with { Y = player.Transform.Position.Y }, Maths.Look(Maths.Level(frame.Forward)));
        }
    }

    /// <summary>The bell hangs above his head, where he wouldn't see it: both fit into a picture from aside, on his side of the frame.</summary>
    private void Look()
    {
        if (Player is not { } player || Host.Cameras.Main is not { } camera)
        {
            return;
        }

        Transform frame = _bell!.Transform.Parent ?? _bell.Transform;
        Vector3 middle = Vector3.Lerp(frame.Position, player.Transform.Position, 0.4f) with { Y = player.Transform.Position.Y + MiddleHeight };
        Vector3 now = Maths.Normalize(Maths.Level(camera.Transform.Position - middle)), best = now;
        float nearest = float.NegativeInfinity;
        foreach (Vector3 way in (ReadOnlySpan<Vector3>)[new(1f, 0f, -1f), new(-1f, 0f, -1f)])
        {
            Vector3 from = Maths.Normalize(Maths.Level(frame.Right * way.X + frame.Forward * way.Z));
            if (Vector3.Dot(from, now) is var near && near > nearest)
            {
                (best, nearest) = (from, near);
            }
        }

        Vector3 eye = middle + best * EyeAway;
        eye.Y = player.Transform.Position.Y + EyeHeight;
        LookFrom(eye, middle, LensDegrees);
    }
}

/// <summary>Something that somebody hangs into a bell.</summary>
public sealed class BellStriker
{
    /// <summary>What the yard says to it.</summary>
    public string talk = "";
    public string thing = "";
    public string sound = "";

    /// <summary>What the key says as long as it isn't in the bell.</summary>
    public string prompt = "";
}
