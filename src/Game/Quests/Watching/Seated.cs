using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// The player sits down, and from then on only his eyes are free. What they rest on is remarked on, and whatever counts of it has to
/// be found; after that he has to keep still, as long as nobody works. Whoever moves is told so, and it begins again. Calls: the name
/// of everything that he looks at, when=still as soon as nothing may be pressed, and moved.
/// </summary>
public sealed class Seated : StepPart
{
    /// <summary>Degrees a second for a stick; degrees by which the picture narrows on something, and how quickly.</summary>
    private const float DegreesForStick = 70f, NarrowsDegrees = 9f, NarrowRate = 2.2f;

    /// <summary>He plays it from this near; an eye farther away than this sees him sit there.</summary>
    private const float SitsWithinMetres = 4f, SeenFromMetres = 1.5f;

    /// <summary>How long his eyes rest on something until it is noticed, and what is heard meanwhile: slower and slower.</summary>
    private const float RestsForSeconds = 1f, SlowestBeat = 1.4f;

    /// <summary>Whoever does nothing for so many seconds finds by himself what is left, at so many degrees a second.</summary>
    private const float FindsAfterSeconds = 25f, DrawnDegrees = 22f, ExplainsAfterSeconds = 2f;

    /// <summary>Between two times of keeping still they work, and after a stop it takes a moment until moving counts.</summary>
    private const float WorksForSeconds = 2.6f, WarnsForSeconds = 0.7f;

    /// <summary>Where nobody works he has sat down, and that is all.</summary>
    private const float SettlesForSeconds = 0.4f;

    /// <summary>Whoever is wanted in the same chair again needn't get up first.</summary>
    private const float LingersForSeconds = 1.2f;

    /// <summary>So many degrees a second may tremble.</summary>
    private const float TremblesDegrees = 40f;

    /// <summary>Where his feet stand when he sits, from here, and the way he faces.</summary>
    public Vector3 seat;

    /// <summary>What one sees: from there, so wide, first so many degrees to the right and down, and so far to each side.</summary>
    public Vector3 eye = new(0f, 1.3f, 0f);
    public float fieldOfView = 52f;
    public Vector2 first;
    public Vector2 widest = new(55f, 22f);

    /// <summary>What there is to see.</summary>
    public List<Glance> glances = [];

    /// <summary>For how long he has to keep still, one time after the other, and after how many mistakes it counts however he moves.</summary>
    public List<float> stills = [];
    public int patience = 2;

    /// <summary>Whether he sits down by himself, because he has sat there before.</summary>
    public bool stays;

    /// <summary>What is heard of whoever works, and what goes by while he keeps still for the last time.</summary>
    public string noise = "";
    public float noiseEvery = 0.42f;
    public string passes = "";

    /// <summary>What he wears only there, and what is seen while somebody works on him.</summary>
    public SceneObject? worn, works;

    [Inject] private AudioManager _audio = null!;
    [Inject] private DialogueNotices _notices = null!;

    private readonly HashSet<Glance> _seen = [];
    private Transform? _chair;
    private PlayerManager? _sitter;
    private Glance? _at;
    private Vector2 _look;
    private float _rests, _since, _idle, _time, _narrow;
    private double _noiseAt;
    private int _kept, _mistakes;
    private string _explained = "";
    private bool _isOver, _isStill;

    /// <summary>Whether nothing may be pressed just now.</summary>
    public bool IsKeepingStill => _sitter != null && _isStill;

    /// <summary>Whether he sits there and looks about.</summary>
    public bool IsLooking => _sitter != null && !_isOver && Left > 0;

    /// <summary>How far his eyes would have to go for whatever is left: degrees to the right and down.</summary>
    public Vector2 Next => WayTo(FindLeft()) - _look;

    public override bool IsInHand => _sitter != null;

    public override bool MayLeave => _sitter == null;

    internal override bool HasKey => !_isOver;

    private int Left
    {
        get
        {
            int left = 0;
            foreach (Glance glance in glances)
            {
                left += IsLeft(glance) ? 1 : 0;
            }

            return left;
        }
    }

    internal override bool OnKey()
    {
        if (_sitter == null && Player is { IsMovingToPosition: false } player)
        {
            SitDown(player);
        }

        return true;
    }

    protected override void OnStart() => Thing.Offer("SEAT_SIT");

    protected override void OnFrame()
    {
        base.OnFrame();
        worn?.SetActive(_sitter != null);
        works?.SetActive(_sitter != null && !_isStill && !_isOver);
        if (_sitter is not { } player || Time.FrameTime <= 0f)
        {
            return;
        }

        if (!player.IsSitting || player.CurrentChair != _chair)
        {
            // A fight, or a night, has taken him out of his chair, or the next step has him there.
            GetUp();
            return;
        }

        player.Input.jump = false;
        if (_isOver)
        {
            Linger();
            return;
        }

        if (Left > 0)
        {
            LookAbout(player);
        }
        else
        {
            KeepStill(player);
        }

        PlaceEyes();
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        GetUp();
    }

    private protected override void OnBegun()
    {
        if (stays && IsPlayerWithin(SitsWithinMetres) && Player is { } player)
        {
            SitDown(player);
        }
    }

    private protected override void OnInterrupted()
    {
        GetUp();
        (_kept, _mistakes, _isOver) = (0, 0, false);
    }

    private void SitDown(PlayerManager player)
    {
        _chair ??= World.Create("Chair", Transform).Transform;
        _chair.Place(Transform.PointToWorld(seat), Transform.Rotation);
        player.ForceStandUp();
        player.SitOnChairImmediate(_chair);
        if (!player.IsSitting)
        {
            return;
        }

        _sitter = player;
        (_look, _since, _idle, _time, _narrow, _isStill) = (first, 0f, 0f, 0f, 0f, false);
        PlaceEyes();
        if (IsSeen)
        {
            World.Find<FigurantPool>()?.MakeRoom([_chair.Position], Maths.Normalize(Maths.Level(Transform.PointToWorld(eye) - _chair.Position)));
        }
    }

    /// <summary>Whether one sees him sit there, instead of what he sees.</summary>
    private bool IsSeen => Maths.Level(eye - seat).Length() > SeenFromMetres;

    private void PlaceEyes()
    {
        Vector3 from = Transform.PointToWorld(eye);
        LookFrom(from, from + Vector3.Transform(Vector3.UnitZ, Transform.Rotation * Maths.Turn(_look.X, _look.Y)), fieldOfView - NarrowsDegrees * _narrow, IsSeen ? 0f : 0.6f);
    }

    private void GetUp()
    {
        if (_sitter is not { } player)
        {
            return;
        }

        _sitter = null;
        Explain("");
        LookAway();
        World.Find<FigurantPool>()?.OpenAll();
        if (player.IsAlive() && player.CurrentChair == _chair)
        {
            player.ForceStandUp();
            player.ClearInputBuffer();
            player.LookAhead();
        }
    }

    /// <summary>His eyes follow mouse, stick and keys. Where nothing comes of it, they find by themselves what there is to find.</summary>
    private void LookAbout(PlayerManager player)
    {
        PlayerInputs input = player.Input;
        Vector2 way = (input.look * (input.IsMouse ? 1f : Time.FrameTime)) + new Vector2(input.move.X, -input.move.Y) * (DegreesForStick * Time.FrameTime);
        _since += Time.FrameTime;
        _idle = way == Vector2.Zero ? _idle + Time.FrameTime : 0f;
        if (_idle > FindsAfterSeconds)
        {
            Vector2 left = WayTo(FindLeft()) - _look;
            way = left.Length() < DrawnDegrees * Time.FrameTime ? left : Vector2.Normalize(left) * (DrawnDegrees * Time.FrameTime);
        }

        Explain(_explained.Length > 0 || _since > ExplainsAfterSeconds ? "look" : "");
        _look = Vector2.Clamp(_look + way, -widest, widest);
        Glance? at = FindSeen();
        (_rests, _at) = (at == null ? 0f : at == _at ? _rests + Time.FrameTime : 0f, at);
        bool isNew = at != null && !_seen.Contains(at);
        _narrow = Maths.MoveToward(_narrow, isNew ? Maths.Clamp01(_rests / RestsForSeconds) : 0f, NarrowRate * Time.FrameTime);
        Sound(isNew ? _rests / RestsForSeconds * SlowestBeat : 0f);
        if (isNew && _rests >= RestsForSeconds)
        {
            Notice(at!);
        }
    }

    private void Explain(string lesson)
    {
        if (lesson != _explained)
        {
            _explained = lesson;
            if (lesson.Length > 0)
            {
                Tick();
            }
            else
            {
                World.Find<LessonsUI>()?.Insist("");
            }
        }
    }

    /// <summary>Each thing that counts is ticked by itself.</summary>
    private void Tick()
    {
        World.Find<LessonsUI>()?.Insist("look", glances.Count(glance => glance.counts && _seen.Contains(glance)), glances.Count(static glance => glance.counts),
            string.Join("   ", glances.Where(static glance => glance is { counts: true, title.Length: > 0 })
                .Select(glance => Host.Texts.Get(glance.title) + (_seen.Contains(glance) ? "  <color=#7ED957><sprite name=\"check\"></color>" : ""))));
    }

    private void Notice(Glance glance)
    {
        _seen.Add(glance);
        Say(glance.name);
        if (!glance.counts)
        {
            return;
        }

        (_idle, _time) = (0f, 0f);
        _explained = "look";
        Tick();
        if (Left == 0 && stills.Count == 0)
        {
            End();
        }
    }

    private void KeepStill(PlayerManager player)
    {
        _time += Time.FrameTime;
        if (!_isStill)
        {
            Sound(0f);
            _narrow = Maths.MoveToward(_narrow, 0f, NarrowRate * Time.FrameTime);
            if (_time >= (noise.Length > 0 ? WorksForSeconds : SettlesForSeconds))
            {
                (_isStill, _time) = (true, 0f);
                bool isLast = _kept == stills.Count - 1;
                Say(isLast && passes.Length > 0 ? "passes" : "still");
                if (passes.Length > 0 && isLast)
                {
                    _audio.PlaySFXAtPosition(passes, Transform.Position);
                }
            }

            return;
        }

        float lasts = _kept < stills.Count ? stills[_kept] : 0f;
        _narrow = Maths.Clamp01(_time / MathF.Max(1f, lasts));
        if (_time > WarnsForSeconds && _mistakes < patience && player.Input.IsStirring(TremblesDegrees))
        {
            _mistakes++;
            (_isStill, _time) = (false, 0f);
            Say("moved");
        }
        else if (_time >= lasts + WarnsForSeconds)
        {
            (_isStill, _time) = (false, 0f);
            if (++_kept >= stills.Count)
            {
                End();
            }
        }
    }

    private void End()
    {
        (_isOver, _time) = (true, 0f);
        Finish();
    }

    /// <summary>What is said to him now he hears in his chair.</summary>
    private void Linger()
    {
        _time += _notices.Running == null ? Time.FrameTime : 0f;
        if (_time > LingersForSeconds)
        {
            GetUp();
        }
    }

    private void Sound(float slower)
    {
        if (noise.Length > 0 && Time.Now >= _noiseAt)
        {
            _noiseAt = Time.Now + noiseEvery * (1f + slower);
            _audio.PlaySFXAtPosition(noise, Transform.Position);
        }
    }

    private bool IsLeft(Glance glance) => glance.counts && !_seen.Contains(glance);

    /// <summary>What his eyes rest on.</summary>
    private Glance? FindSeen()
    {
        foreach (Glance glance in glances)
        {
            if (Vector2.Distance(WayTo(glance), _look) < glance.degrees || glance.others.Exists(place => Vector2.Distance(WayTo(place), _look) < glance.degrees))
            {
                return glance;
            }
        }

        return null;
    }

    /// <summary>The nearest of what is still to be found.</summary>
    private Glance? FindLeft()
    {
        Glance? nearest = null;
        float least = float.PositiveInfinity;
        foreach (Glance glance in glances)
        {
            if (IsLeft(glance) && Vector2.Distance(WayTo(glance), _look) is var away && away < least)
            {
                (nearest, least) = (glance, away);
            }
        }

        return nearest;
    }

    private Vector2 WayTo(Glance? glance) => WayTo(glance?.at ?? eye + Vector3.UnitZ);

    private Vector2 WayTo(Vector3 place)
    {
        Vector3 way = place - eye;
        return new Vector2(Maths.Yaw(Maths.Level(way)), -MathF.Atan2(way.Y, Maths.Level(way).Length()) * Maths.RadiansToDegrees);
    }
}

/// <summary>Something that somebody in a chair can look at. What he sees in a mirror lies as far behind it.</summary>
public sealed class Glance
{
    public string name = "";
    public Vector3 at;

    /// <summary>Where there are more like it, which are as good.</summary>
    public List<Vector3> others = [];

    /// <summary>How near his eyes have to come.</summary>
    public float degrees = 7f;

    /// <summary>Whether the step wants it, and what it is called where it is ticked.</summary>
    public bool counts;
    public string title = "";
}
