using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Engine.Graphics;

/// <summary>The visible person of an object, in the pose of the clip player beside it or above.</summary>
public sealed class PersonFigure : Renderer
{
    /// <summary>Cloth that ends lower hides the shins, in metres.</summary>
    private const float LowHem = 0.35f;

    private ClipPlayer? _player;
    private Hanging? _hanging;
    private readonly List<SkinnedRenderer> _parts = [];
    private string _person = "";
    private double _madeWayAt = double.NegativeInfinity;

    /// <summary>Whose model it is.</summary>
    public string Person
    {
        get => _person;
        set
        {
            _person = value;
            if (IsActiveAndEnabled)
            {
                Measure();
            }
        }
    }

    /// <summary>Whether he walks and stands in a manner of his own, or just as the clips are written.</summary>
    public bool HasManner { get; set; } = true;

    /// <summary>What the eyes show; at rest they blink.</summary>
    public Eyes Eyes { get; set; }

    /// <summary>What the mouth shows; at rest it moves while he talks.</summary>
    public Mouth Mouth { get; set; }

    public bool IsTalking { get; set; }

    /// <summary>Whether he stays whole however near the camera comes: the picture was composed with him.</summary>
    [NotAuthored]
    public bool StaysWhole { get; set; }

    /// <summary>Whether he dissolves wherever he stands before a fight: he only watches it.</summary>
    [NotAuthored]
    public bool GivesWay { get; set; }

    /// <summary>Whether he stands before somebody who counts more, and dissolves until he has got out of the way.</summary>
    [NotAuthored]
    public bool IsInTheWay { get; set; }

    /// <summary>Whether he sits on something that stands there; where it makes way for the view, he goes with it.</summary>
    [NotAuthored]
    public bool IsSeated { get; set; }

    /// <summary>The same for something before him that his hands lie on.</summary>
    [NotAuthored]
    public bool IsLeaning { get; set; }

    /// <summary>A lamp for him alone, as bright as it falls on him; it burns while all lamps burn.</summary>
    [NotAuthored]
    public (Vector3 Light, Vector3 Way) OwnLamp { get; set; }

    /// <summary>Whether somebody else moves his lids too, so that he doesn't blink by himself.</summary>
    [NotAuthored]
    public bool IsActed { get; set; }

    /// <summary>From 0, not there yet, to 1: whoever is on his way into the picture resolves out of the distance.</summary>
    [NotAuthored]
    public float Presence { get; set; } = 1f;

    /// <summary>The colour of the line around him, alpha: how much of it replaces the ink.</summary>
    [NotAuthored]
    public Color Line { get; set; }

    /// <summary>Until that moment of game time somebody looks for him: he speaks, or a sign is about him. Where he is in the way one sees through him, and he is there all the same.</summary>
    [NotAuthored]
    public double SoughtUntil { get; set; } = double.NegativeInfinity;

    public bool IsSought => Time.Now < SoughtUntil;

    /// <summary>How much of him has made way for the view, see <see cref="MakeWay"/>.</summary>
    [NotAuthored]
    public float Gone { get; private set; }

    /// <summary>The parts of a costume, once there are any. As long as they are all his own he is drawn in one piece.</summary>
    public bool IsInParts => _parts.Exists(static part => !part.IsOwn);

    /// <summary>What he wears now, head and hair too.</summary>
    public IReadOnlyList<SkinnedRenderer> Parts => _parts;

    /// <summary>Whether a part stands for the whole body where that counts once.</summary>
    public bool IsFirst(Renderer part) => _parts.Count > 0 && _parts[0] == part;

    public ClipPlayer? Player => _player ??= GetAbove<ClipPlayer>(true);

    /// <summary>His swinging hair and skirt, for as long as he wears this model.</summary>
    public Hanging HangingOf(PersonModel model) => _hanging?.Model == model ? _hanging : _hanging = new Hanging(model);

    protected internal override void OnEnable()
    {
        base.OnEnable();
        Measure();
    }

    /// <summary>The movement that his face goes with: the uppermost that has one.</summary>
    private MotionClip? Playing
    {
        get
        {
            for (int i = ClipPlayer.StoryLayer; i >= 0 && Player != null; i--)
            {
                if (Player.Layers[i] is { Weight: > 0.5f, Current.Clip: { HasFace: true } clip })
                {
                    return clip;
                }
            }

            return null;
        }
    }

    /// <summary>Lets the clips move a body of his height and build, in his own manner.</summary>
    private void Measure()
    {
        if (Player is { } player && Host.Assets.Has<PersonModel>(_person))
        {
            PersonModel model = Host.Assets.Get<PersonModel>(_person)!;
            player.Height = model.Height;
            player.Girth = model.Girth;
            player.IsInLongSkirt = Array.Exists(model.Columns, static column => column.Kind == HangingKind.Cloth && column.Points[^1].Y < LowHem);
            player.Rest = model.Joints;
            player.Manner = HasManner ? Manner.Of(_person) : Manner.Plain;
        }
    }

    /// <summary>The eyes at a moment of game time. Everybody blinks in a rhythm of his own, now and then twice.</summary>
    public Eyes EyesAt(double time)
    {
        if (Eyes != Eyes.Rest || IsActed)
        {
            return Eyes;
        }

        Eyes moved = Playing?.Eyes ?? Eyes.Rest;

        double period = 2.6 + Object.Id * 37 % 29 / 10.0;
        double round = (time + Object.Id * 1.7) / period;
        double since = (round - Math.Floor(round)) * period;
        if ((long)round % 5 == 0 && since > 0.24)
        {
            since -= 0.24;
        }

        return since < 0.04 ? Eyes.Half : since < 0.11 ? Eyes.Blink : since < 0.16 ? Eyes.Half : moved;
    }

    /// <summary>
    /// Where the eyes look at a moment of game time, against the head: degrees to his right and up. They never stand quite
    /// still: every second or so they jump to another spot nearby.
    /// </summary>
    public Vector2 GazeAt(double time)
    {
        Vector2 wanted = Player?.Gaze ?? Vector2.Zero;
        uint jump = (uint)(long)(time * 0.9 + Object.Id * 0.37) * 2654435761u + (uint)Object.Id * 40503u;
        float reach = wanted == Vector2.Zero ? 9f : 2.5f;
        return wanted + new Vector2((jump >> 8 & 255) / 127.5f - 1f, ((jump >> 16 & 255) / 127.5f - 1f) * 0.4f) * reach;
    }

    /// <summary>Whoever hides what counts leaves the picture as a whole, and comes back as a whole: nobody stays half there.</summary>
    /// <param name="hides">From 0 to 1, how much he is in the way now.</param>
    /// <param name="isSeenThrough">Whether he doesn't leave it wholly: a breath of him stays.</param>
    public void MakeWay(float hides, double now, bool isSeenThrough = false)
    {
        const float Leaves = 0.6f, Returns = 0.3f, Seconds = 0.1f, SeenThrough = 0.9f;
        const double Unseen = 0.4;
        bool leaves = hides > (Gone > SeenThrough / 2f ? Returns : Leaves);
        float step = now - _madeWayAt > Unseen ? 1f : (float)(now - _madeWayAt) / Seconds;
        Gone = Maths.MoveToward(Gone, !leaves ? 0f : isSeenThrough ? SeenThrough : 1f, step);
        _madeWayAt = now;
    }

    internal void Add(SkinnedRenderer part) => _parts.Add(part);

    internal void Remove(SkinnedRenderer part) => _parts.Remove(part);

    /// <summary>The mouth at a moment of game time: seven shapes a second while he talks, with a breath between sentences.</summary>
    public Mouth MouthAt(double time)
    {
        if (Mouth != Mouth.Rest || !IsTalking)
        {
            return Mouth != Mouth.Rest ? Mouth : Playing?.Mouth ?? Mouth.Rest;
        }

        uint syllable = (uint)(long)(time * 7.0) + (uint)Object.Id * 101u;
        uint mixed = syllable * 2654435761u >> 16;
        return syllable % 23 < 3 ? Mouth.Rest : (Mouth)(mixed % 4);
    }

    /// <summary>With room for raised arms and long kicks.</summary>
    public override Box LocalBounds => new(new Vector3(-1.2f, -0.2f, -1.2f), new Vector3(1.2f, 2.4f, 1.2f));
}
