using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Washing;

/// <summary>
/// Work that the player does with his own hand: he leads a long brush over a wall with mouse, stick or keys, dips it when it
/// is dry, and what covers the wall comes off stroke by stroke. Friends who stand there work beside him and have opinions.
/// The interact key begins it, and lets him have a break. What the step is done with, a talk or nothing, comes afterwards. Calls:
/// when=start, when=once after the first metres, when=1 to when=9 for every part that is done, and when=dry.
/// </summary>
public sealed partial class Scrubbing : StepPart
{
    /// <summary>Whoever is further away than this doesn't work here any more.</summary>
    private const float Gone = 15f;

    /// <summary>Metres of brush for a degree of the mouse, and in a second for a full stick.</summary>
    private const float ForDegree = 0.035f, ForStick = 2.6f, DegreesOfStick = 120f;

    /// <summary>How near the wall's foot he works.</summary>
    private const float Lowest = 0.05f;

    /// <summary>How quickly the brush comes after the hand.</summary>
    private const float Follow = 14f;

    /// <summary>What a dry brush still takes off, and when and how near the bucket it is dipped. How quickly it leaves the wall for that.</summary>
    private const float WhenDry = 0.2f, Thirst = 0.6f, DipsWithin = 0.4f, LeavesWall = 4f;

    /// <summary>From here on the rest falls by itself, so quickly: nobody looks for the last specks, least of all with a bucket.</summary>
    private const float GoodEnough = 0.85f, FallingFor = 1.2f;

    /// <summary>What is done is remembered in so many parts.</summary>
    private const int Parts = 10;

    /// <summary>Whoever has pressed the key twice to begin doesn't want to stop: a break is offered only after so many seconds.</summary>
    private const double SecondsToBreak = 1.5;

    /// <summary>After so many metres he wonders why it isn't clean yet.</summary>
    private const float FirstMetres = 2.5f;

    private const float SecondsBetweenSounds = 0.34f, SecondsBetweenSuds = 0.1f, LeastPace = 0.5f;

    [MustBeSet] public Coat? coat;

    /// <summary>What the prompt says: to begin, and to have a break.</summary>
    public string begin = "WORK_SCRUB", pause = "WORK_BREAK";

    /// <summary>Half the width and the height that he can reach.</summary>
    public Vector2 field = new(1.85f, 3.9f);

    /// <summary>Half the brush's width, how much of a flake a metre of it takes off, and after how many metres it is dry.</summary>
    public float radius = 0.28f;
    public float strength = 0.75f;
    public float dryAfter = 24f;

    /// <summary>Who holds the bucket, what it is, and where it stands when nobody does: on the wall, and before it.</summary>
    public string bucketHolder = "";
    public string bucket = "bucket";
    public Vector3 bucketPlace = new(1.3f, 0.4f, 0.8f);

    public string pole = "";
    public string brush = "";
    public string suds = "";
    public string sound = "";
    public List<HelpingHand> helpers = [];

    /// <summary>Who comes by meanwhile.</summary>
    public List<WorkVisit> visits = [];

    /// <summary>The picture meanwhile, seen from the foot of the wall's middle: x to the right, z out of the wall.</summary>
    public Vector3 eye = new(0.7f, 2.2f, 6f);
    public Vector3 target = new(0.1f, 1.8f, 0f);
    public float fieldOfView = 42f;

    public ClipTransition? stand;
    public ClipTransition? toLeft;
    public ClipTransition? toRight;

    [Inject] private Talks _talks = null!;
    [Inject] private AudioManager _audio = null!;

    private PlayerManager? _worker;
    private LongBrush? _brush;
    private HeldThing? _held;
    private Vector2 _goal = new(0f, 1.4f), _at = new(0f, 1.4f);
    private float _water = 1f, _away, _brushed;
    private int _part;
    private double _soundAt, _sudsAt, _mayStopAt;
    private bool _isFalling;

    /// <summary>Whether he has the brush in his hands.</summary>
    public bool IsWorking => _brush.IsAlive() || _pail.IsAlive() || _lamp.IsAlive();

    public bool IsDry => !Throws && !Shines && _water <= 0f;

    /// <summary>Where the brush is on the wall, and where it is worth going.</summary>
    public Vector2 Place => _at;

    public Vector2 Next => IsDry ? Flat(Bucket) : coat!.FindLeft(_at) ?? _at;

    /// <summary>How much is done, from 0 to 1.</summary>
    public float Share => Shines ? coat!.Bare : coat!.Gone;

    public override bool MayLeave => !IsWorking;

    public override bool IsInHand => _worker != null;

    internal override bool NeedsPicture => IsWorking;

    private bool IsNeeded => Step is { Quest.status: QuestStatus.Active, Progress.isCompleted: false };

    /// <summary>Where the brush is dipped, as places on the wall are named, and how far before it.</summary>
    private Vector3 Bucket
    {
        get
        {
            if (!_held.IsAlive())
            {
                return bucketPlace;
            }

            Vector3 place = coat!.Transform.PointToLocal(_held.Get<MeshRenderer>()!.Bounds.Center);
            return place with { X = -place.X };
        }
    }

    public override void Bind(QuestStep step)
    {
        base.Bind(step);

        // He stands where one can stand; the wall is where it is.
        if (Host.Services.Resolve<QuestPlaces>()?.Find(step.Spawn.near, step.Spawn.at, step.Spawn.yaw) is { } spot)
        {
            coat!.Transform.Place(spot.Position with { Y = Transform.Position.Y + step.Spawn.at.Y }, Maths.Turn(spot.Yaw));
        }
    }

    /// <summary>On his way to the wall there is nothing to press yet.</summary>
    internal override bool IsOffered => !_isFalling && (_worker == null || (IsWorking && Time.Now >= _mayStopAt));

    internal override bool HasKey => IsWorking || Share < GoodEnough;

    internal override bool OnKey()
    {
        if (Player is not { IsMovingToPosition: false } player)
        {
            return false;
        }

        if (IsWorking)
        {
            PutDown();
        }
        else
        {
            TakeUp(player);
        }

        return true;
    }

    protected override void OnStart()
    {
        Thing.Offer(begin);
        HidePlaces();
    }

    private protected override void OnBegun()
    {
        if (_part == 0)
        {
            SayAll("start");
        }
    }

    private protected override void OnRestored(int done)
    {
        _part = Math.Min(Parts - 1, done);
        coat!.TakeOff((float)_part / Parts);
    }

    protected override void OnDisable()
    {
        PutDown();
        DryUp();
        base.OnDisable();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!IsWorking || _worker is not { } player || Time.FrameTime <= 0f)
        {
            return;
        }

        if (Vector3.DistanceSquared(player.Transform.Position, Transform.Position) > Gone * Gone || (!_isFalling && !IsNeeded))
        {
            // Something has taken him elsewhere, or nobody needs it any more.
            PutDown();
            return;
        }

        Lead(player);
        if (Throws)
        {
            Aim(player);
        }
        else if (Shines)
        {
            Shine();
        }
        else
        {
            Rub();
            Help();
        }

        StepAside(player);
        Remark();
    }

    /// <summary>The hand leads, the brush comes after it.</summary>
    private void Lead(PlayerManager player)
    {
        PlayerInputs input = player.Input;
        Vector2 look = input.look * (input.IsMouse ? ForDegree : ForStick * Time.FrameTime / DegreesOfStick);
        _goal += input.move * (ForStick * Time.FrameTime) + look with { Y = -look.Y };
        (Vector2 least, Vector2 most) = Shines ? InPicture : (new Vector2(MathF.Min(-field.X, Bucket.X), Lowest), new Vector2(MathF.Max(field.X, Bucket.X), field.Y));
        _goal = coat!.Keep(Vector2.Clamp(_goal, least, most));
    }

    private void Rub()
    {
        Vector2 before = _at;
        _at = Vector2.Lerp(_at, _goal, 1f - MathF.Exp(-Follow * Time.FrameTime));
        float way = Vector2.Distance(before, _at);
        Vector3 dip = Bucket;
        float near = Vector2.Distance(_at, Flat(dip));
        bool isThirsty = _water < Thirst && near < DipsWithin * 1.6f;
        if (isThirsty && near < DipsWithin)
        {
            _audio.PlaySFXAtPosition("Splash", _brush!.Place);
            Host.Effects.Play(suds, _brush.Place, Vector3.UnitY);
            _water = 1f;
            World.Find<LessonsUI>()?.Insist("");
        }
        else
        {
            bool wasDry = IsDry;
            _water = MathF.Max(0f, _water - way / dryAfter);
            coat!.Rub(before, _at, radius, strength * (IsDry ? WhenDry : 1f));
            if (_part == 0 && _brushed < FirstMetres && (_brushed += way) >= FirstMetres)
            {
                SayAll("once");
            }

            if (IsDry && !wasDry)
            {
                Say("dry");
                World.Find<LessonsUI>()?.Insist("dip");
            }
        }

        // On its way into the bucket it leaves the wall.
        _away = Maths.MoveToward(_away, isThirsty ? dip.Z : 0f, LeavesWall * Time.FrameTime);
        _brush!.Place = OnWall(_at, _away);
        Sound(way);
    }

    private void Sound(float way)
    {
        if (way < LeastPace * Time.FrameTime)
        {
            return;
        }

        if (Time.Now >= _soundAt)
        {
            _soundAt = Time.Now + SecondsBetweenSounds;
            _audio.PlaySFXAtPosition(sound, _brush!.Place);
        }

        if (Time.Now >= _sudsAt && !IsDry)
        {
            _sudsAt = Time.Now + SecondsBetweenSuds;
            Host.Effects.Play(suds, _brush!.Place, coat!.Transform.Forward);
        }
    }

    /// <summary>What his friends say about it, and who comes by.</summary>
    private void Remark()
    {
        int part = Math.Min(Parts - 1, (int)(Share * Parts));
        if (part > _part)
        {
            Step.Count(part - _part);
            if (!CountsPlaces)
            {
                World.Find<LessonsUI>()?.Insist("");
            }

            // A large piece may be worth two parts.
            while (_part < part)
            {
                SayAll($"{++_part}");
            }
        }

        if (Share >= GoodEnough)
        {
            _isFalling = true;
            Run(Fall());
            return;
        }

        if (visits.Find(visit => Share >= visit.after && !_talks.WasHeard(visit.talk)) is { } next && _worker is { } player)
        {
            Receive(next, player);
        }
    }

    private System.Collections.IEnumerator Fall()
    {
        float before = Share;
        for (float time = 0f; time < FallingFor; time += Time.FrameTime)
        {
            coat!.TakeOff(float.Lerp(before, 1f, time / FallingFor));
            yield return null;
        }

        coat!.TakeOff(1f);
        PutDown();
        FallSilent();
        _isFalling = false;
        coat.Object.SetActive(!isTakenAlong);
        Thing.GoOn();
    }

    private static Vector2 Flat(Vector3 place) => new(place.X, place.Y);

    private Vector3 OnWall(Vector2 place, float away) => coat!.Transform.PointToWorld(Coat.ToWall(place) + Vector3.UnitZ * away);
}
