using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Social;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things;

namespace Corvane.Game.Talk.Staging;

/// <summary>Somebody in a staged talk: where he looks, what his face and hands do. When it goes, he is as he was.</summary>
internal sealed partial class StageActor : Component
{
    /// <summary>After those who place feet, before anybody else who looks.</summary>
    private const int HookOrder = 5;

    private const string Gesture = "gesture_", Top = "top-", Hair = "hair-";
    private const float Blink = 0.13f, Lid = 0.04f, LeastOpen = 2.8f, MostOpen = 5.2f;
    /// <summary>Half of a hand.</summary>
    internal const float Fist = 0.09f;

    private const float GestureIn = 0.15f, GestureOut = 0.3f, CutShort = 0.08f;
    /// <summary>How far down the head goes along, as a slope: below that only the eyes sink, or the fringe would hide the face.</summary>
    private const float Deepest = 0.42f;

    private const float TrunkShare = 0.22f, HeadShare = 0.86f;

    private static readonly Vector3 s_eyes = new(0f, 0.112f, 0.09f);

    /// <summary>Where glasses sit, as his head has it.</summary>
    internal static readonly Vector3 BetweenEyes = s_eyes + new Vector3(0f, 0f, 0.022f);

    /// <summary>Pale, so that faces read and the street stays dark.</summary>
    private static readonly Vector3 s_lamp = new(0.62f, 0.64f, 0.72f);

    private ClipPlayer _clips = null!;
    private Attention? _attention;
    private Action<BodyGoals>? _look;
    private Vector3 _spot;
    private bool _hasSpot;
    private (Eyes Eyes, Mouth Mouth) _face;
    private (Eyes Eyes, Mouth Mouth)? _answer;
    private double _blinkAt;
    private MotionClip? _pose, _once;
    private float _onceIn = -1f;
    private HeldThing? _held;

    /// <summary>What he works with when nobody talks to him.</summary>
    private readonly List<HeldThing> _tools = [];
    private string? _ownBody;

    /// <summary>What he came in, part by part.</summary>
    private readonly Dictionary<SkinnedRenderer, string> _own = [];

    public string Person { get; set; } = "";

    /// <summary>Whether he came for the talk and goes with it.</summary>
    public bool IsGuest { get; set; }

    public bool IsSitting { get; set; }

    /// <summary>Whom he looks at; nobody for a place.</summary>
    public StageActor? Partner { get; set; }

    /// <summary>Where he looks while he looks at nobody.</summary>
    public Vector3? Spot { get; set; }

    /// <summary>The part of his partner that he looks at.</summary>
    public string Part { get; set; } = "";

    /// <summary>How far beside the other's eyes his head turns, so that more of his face is seen. His own stay with the other.</summary>
    public Vector3 LookAside { get; set; }

    /// <summary>The name of the face he makes.</summary>
    public string Face { get; private set; } = "";

    /// <summary>What he holds.</summary>
    public string Thing { get; private set; } = "";

    /// <summary>Whether it can be seen.</summary>
    public bool HoldsThing => _held is { IsDestroyed: false };

    public PersonFigure Figure { get; private set; } = null!;

    /// <summary>Whether he sees what he holds. A pot he sees from above, and what hangs from his hand lies behind it.</summary>
    public bool SeesThing => _held is { IsDestroyed: false, IsStill: false } && (_pose?.Name is Gesture + "read" or Gesture + "hide" or Gesture + "hold" or Gesture + "clasp" || Hand.Y > _clips.SocketOf(Bone.RightHand).Transform.Position.Y - 0.05f);

    /// <summary>Whether his hands are busy with what he holds, so that he can't move them for anything else.</summary>
    private bool NeedsBothHands => _held is { IsDestroyed: false, NeedsBothHands: true };

    public Transform Head => _clips.SocketOf(Bone.Head).Transform;

    public Vector3 Eyes => Head.PointToWorld(s_eyes);

    public Vector3 Chest => _clips.SocketOf(Bone.Chest).Transform.PointToWorld(new Vector3(0f, 0.1f, 0f));

    public Vector3 Hand => HoldsThing ? _held!.Get<MeshRenderer>()!.Bounds.Center : _clips.SocketOf(Bone.RightHand).Transform.Position;

    /// <summary>The far end of what he holds: a rolled newspaper or a ladle reaches up to his eyes.</summary>
    public Vector3 ThingEnd => HoldsThing ? 2f * Hand - WristAt(Bone.RightHand) : Hand;

    /// <summary>Which way the side of what he holds points that is the upper one for him.</summary>
    public Vector3 ThingTop
    {
        get
        {
            Vector3 up = _held!.Transform.Up, right = _held.Transform.Right, wished = Transform.Forward + Vector3.UnitY;
            (float high, float wide) = (Vector3.Dot(up, wished), Vector3.Dot(right, wished));
            return MathF.Abs(high) > MathF.Abs(wide) ? up * MathF.Sign(high) : right * MathF.Sign(wide);
        }
    }

    /// <summary>The corners of the box round it.</summary>
    public IEnumerable<Vector3> ThingCorners()
    {
        Box box = _held!.Get<MeshRenderer>()!.LocalBounds;
        for (int i = 0; i < 8; i++)
        {
            yield return _held.Transform.PointToWorld(new Vector3((i & 1) == 0 ? box.Min.X : box.Max.X, (i & 2) == 0 ? box.Min.Y : box.Max.Y, (i & 4) == 0 ? box.Min.Z : box.Max.Z));
        }
    }

    /// <summary>Whether the picture shows what he holds through his eyes.</summary>
    public bool ShowsThing { get; set; }

    /// <summary>The line in which he has held out what he holds: whoever has the same thing in his hand later has it from him. 0 for none.</summary>
    public int HeldOutIn { get; set; }

    /// <summary>From one corner of what he holds to the other.</summary>
    public float ThingSize => HoldsThing ? _held!.Get<MeshRenderer>()!.Bounds.Size.Length() : 0f;

    /// <summary>How much of a picture his right hand hides, from the middle of what it holds.</summary>
    public float HandReach => HoldsThing && _held!.Get<MeshRenderer>()!.Bounds.Size is var size ? MathF.Max(Fist, 0.45f * Middle(size.X, size.Y, size.Z)) : Fist;

    /// <summary>A pole hides no more than its thickness.</summary>
    private static float Middle(float a, float b, float c) => MathF.Max(MathF.Min(a, b), MathF.Min(MathF.Max(a, b), c));

    public Vector3? Target => Partner is { IsDestroyed: false } other ? other.PlaceOf(Part) + (Part.Length == 0 ? LookAside : Vector3.Zero) : Spot;

    /// <summary>The way his eyes go, level.</summary>
    public Vector3 Look => Maths.Normalize(Maths.Level((Target ?? (Eyes + Transform.Forward)) - Eyes)) is { } way && way != Vector3.Zero ? way : Transform.Forward;

    public Vector3 PlaceOf(string part) => part switch
    {
        "chest" or "collar" => Chest,
        "feet" => Transform.Position,
        "back" => Chest - Transform.Forward * 0.15f,
        "hand" => Hand,
        _ => Eyes,
    };

    /// <summary>Whose body his hands lie on, in a clip for two.</summary>
    public void LayHandsOn(StageActor? other) => _clips.Partner = other?._clips;

    public Vector3 WristAt(Bone hand) => _clips.SocketOf(hand).Transform.Position;

    /// <summary>
    /// Gives his face a soft light for a picture that is taken from there: from beside the lens, on the side to which he looks,
    /// and from above. So nose and cheek get a shape.
    /// </summary>
    public void Light(Vector3 lens)
    {
        Vector3 toLens = Maths.Normalize(Maths.Level(lens - Eyes)), look = Look, aside = Vector3.Cross(Vector3.UnitY, toLens);
        Vector3 way = 0.6f * toLens + look + (Vector3.Dot(aside, look) < 0f ? -0.5f : 0.5f) * aside + 0.45f * Vector3.UnitY;
        Figure.OwnLamp = (s_lamp, Maths.Normalize(way));
    }

    /// <summary>Nobody sees him before his moment.</summary>
    public void Hide(bool hides) => Figure.Presence = hides ? 0f : 1f;

    public void SetFace(string name)
    {
        if (name.Length > 0)
        {
            (_face, Face, _answer) = (TalkFace.Of(name), name, null);
            Figure.Mouth = _face.Mouth;
        }
    }

    /// <summary>Whoever has no face of his own for what he hears shows that he hears it, as long as it is said.</summary>
    /// <param name="face">The speaker's; nothing, or a question, for whoever speaks himself.</param>
    public void Hear(string face)
    {
        _answer = Face is "" or "calm" ? TalkFace.AnswerTo(face) : null;
        StopSpeaking();
    }

    /// <summary>Lets him hold something.</summary>
    /// <param name="reads">Whether he opens it.</param>
    /// <param name="keepsArms">Whether they stay where his body has them.</param>
    public void SetThing(string thing, bool reads = false, bool keepsArms = false)
    {
        if (thing.Length == 0 || thing == Thing)
        {
            return;
        }

        _held?.Object.Destroy();
        _tools.RemoveAll(static tool => tool.IsDestroyed);
        _tools.ForEach(static tool => tool.Object.SetActive(false));
        Thing = thing == "-" ? "" : thing;
        _held = Thing.Length == 0 ? null : (reads ? HeldThing.Give(_clips, Thing + "_open") : null) ?? HeldThing.Give(_clips, Thing);
        if (_held != null && !keepsArms && (_pose is null or { Name: Gesture + "hang" or Gesture + "akimbo" or Gesture + "fold" or Gesture + "thighs" } || NeedsBothHands) && ClipOf(NeedsBothHands ? "read" : "hold") is { } hold)
        {
            (_pose, _once, _onceIn) = (hold, null, -1f);
            Play(hold);
        }
        else if (_held == null && _pose?.Name is Gesture + "hold" or Gesture + "clasp" or Gesture + "hold_umbrella_up" or Gesture + "reach" or Gesture + "read" or Gesture + "hide" or Gesture + "shade" or Gesture + "phone")
        {
            _pose = null;
            _clips.Layers[ClipPlayer.StoryLayer].FadeTo(0f, GestureOut);
        }
    }

    /// <summary>A pose that stays, or a gesture that passes.</summary>
    /// <param name="secondsToWord">When the word is said on which the beat of a passing one falls.</param>
    public void Move(string gesture, float secondsToWord = 0f)
    {
        if (gesture.Length == 0 || NeedsBothHands || ClipOf(gesture) is not { } clip)
        {
            return;
        }

        if (clip.IsLooping)
        {
            _pose = clip;
            Play(clip);
        }
        else
        {
            (_once, _onceIn) = (clip, MathF.Max(0f, secondsToWord - (clip.TimeOf("beat") ?? 0f)));
        }
    }

    /// <summary>Some things are held in a way of their own. What the right hand holds would go through his head: there the left one does it, where it can.</summary>
    private MotionClip? ClipOf(string gesture) =>
        (HoldsThing ? Host.Animation.Clips.Find($"{Gesture}{gesture}_{Thing}") ?? Host.Animation.Clips.Find(Gesture + gesture + "_left") : null) ?? Host.Animation.Clips.Find(Gesture + gesture);

    /// <summary>Puts on something else until he puts on his own things again, or goes.</summary>
    public void Wear(Costume? costume)
    {
        string person = costume?.person ?? "";
        if (person.Length > 0 || _ownBody != null)
        {
            _ownBody ??= Figure.Person;
            Figure.Person = person.Length > 0 ? person : _ownBody;
        }

        List<SkinnedRenderer> parts = [];
        Figure.Object.GetAllBelow(parts);
        foreach (SkinnedRenderer part in parts.Where(static part => part.Mesh.Length > 0))
        {
            // Nothing that he has bought is cut for whoever he is then.
            string kind = part.Mesh[..(part.Mesh.IndexOf('-') + 1)];
            string wanted = person.Length > 0 ? kind + "own" : kind == Top ? costume?.top ?? "" : kind == Hair ? costume?.hair ?? "" : "";
            if (wanted.Length > 0)
            {
                _own.TryAdd(part, part.Mesh);
                part.Mesh = wanted;
            }
            else if (_own.Remove(part, out string? own))
            {
                part.Mesh = own;
            }
        }
    }

    /// <summary>His hands are there at once and stay, so that one can see what they hold: while they still rose one would look down at his chest.</summary>
    public void HoldStill()
    {
        (_once, _onceIn) = (null, -1f);
        TakePose(0f);
    }

    /// <summary>A gesture that belonged to the last picture doesn't reach into the next one.</summary>
    public void EndGesture()
    {
        if (_once == null)
        {
            return;
        }

        (_once, _onceIn) = (null, -1f);
        TakePose(CutShort);
    }

    /// <summary>Holds himself again as he did before something else had his body.</summary>
    public void TakePose(float fade)
    {
        if (_pose != null)
        {
            Play(_pose, fade);
        }
        else
        {
            _clips.Layers[ClipPlayer.StoryLayer].FadeTo(0f, fade);
        }
    }

    public void Speak(char letter)
    {
        if (TalkFace.OfLetter(letter) is { } mouth)
        {
            Figure.Mouth = mouth;
        }
    }

    /// <param name="last">The sign that ends what he said.</param>
    public void EndLine(char last) => Figure.Mouth = TalkFace.AfterWords(Face, last) ?? _face.Mouth;

    public void StopSpeaking() => Figure.Mouth = (_answer ?? _face).Mouth;

    /// <summary>The eyes are there at once: nobody sees them move in a cut. Nor does a picture begin with closed ones.</summary>
    public void SettleLook()
    {
        (_hasSpot, _blinkAt) = (false, Math.Max(_blinkAt, Time.Now + Host.ShowChance.Between(LeastOpen, MostOpen)));
        Shift();
    }

    protected override void OnWake()
    {
        _clips = Get<ClipPlayer>()!;
        Figure = GetBelow<PersonFigure>(true)!;
        _look = LookThere;
    }

    protected override void OnEnable()
    {
        _clips.AddHook(_look!, HookOrder);
        Figure.StaysWhole = Figure.IsActed = true;
        Object.GetAllBelow(_tools);
        _attention = Get<Attention>();
        if (_attention != null)
        {
            _attention.Enabled = false;
        }
    }

    protected override void OnDisable()
    {
        _clips.RemoveHook(_look!);
        _clips.Partner = null;
        Stand("", GestureOut);
        _held?.Object.Destroy();
        _tools.FindAll(static tool => !tool.IsDestroyed).ForEach(static tool => tool.Object.SetActive(true));
        _tools.Clear();
        Rise();
        if (_own.Count > 0 || _ownBody != null)
        {
            Wear(null);
        }

        _clips.Layers[ClipPlayer.StoryLayer].Parts = BodyParts.All;
        _clips.Layers[ClipPlayer.StoryLayer].FadeTo(0f, GestureOut);
        (Figure.Eyes, Figure.Mouth, Figure.StaysWhole, Figure.IsActed, Figure.OwnLamp, Figure.Presence) = (default, default, false, false, default, 1f);
        if (_attention is { IsDestroyed: false })
        {
            _attention.Enabled = true;
        }
    }

    protected override void OnFrame()
    {
        KeepStance();
        if (_clips.Layers[ClipPlayer.StoryLayer] is { Weight: > 0f, Current.Clip: { } shown })
        {
            // A set may have seated him anew.
            PartHands(shown, 0f);
        }

        double now = Time.Now;
        if (now >= _blinkAt + Blink)
        {
            _blinkAt = now + Host.ShowChance.Between(LeastOpen, MostOpen);
        }

        Figure.Eyes = now < _blinkAt ? (_answer ?? _face).Eyes : now < _blinkAt + Lid || now > _blinkAt + Blink - Lid ? Engine.Graphics.Eyes.Half : Engine.Graphics.Eyes.Blink;
        if (_onceIn >= 0f)
        {
            _onceIn -= Time.FrameTime;
            if (_onceIn < 0f)
            {
                Play(_once!);
            }
        }
        else if (_once != null && _clips.Layers[ClipPlayer.StoryLayer].Current is { HasEnded: true })
        {
            _once = null;
            if (_pose != null)
            {
                Play(_pose);
            }
            else if (_after is { } after && !ShowsHalfAHand(after))
            {
                (_after, TalksWithHands) = (null, true);
                Play(after, GestureOut);
            }
            else
            {
                _clips.Layers[ClipPlayer.StoryLayer].FadeTo(0f, GestureOut);
            }
        }

        if (_held is { IsDestroyed: false } held)
        {
            if (_pose?.Name == Gesture + "read" && held.FitsOneHand)
            {
                Move("hold");
            }

            Clasp(held);
            held.InBothHands = _pose?.Name is Gesture + "read" or Gesture + "hide" && _once == null;
            held.IsBeforeEyes = ShowsThing;
            held.IsLookedAt = ShowsThing || (Partner == this && Part == "hand");
        }

        if (Target is { } target)
        {
            _spot = _hasSpot ? Vector3.Lerp(_spot, target, 1f - MathF.Exp(-9f * Time.FrameTime)) : target;
            _hasSpot = true;
        }
    }

    /// <summary>A folder that he only has with him lies on his chest; held up in one hand it would stand in the air.</summary>
    private void Clasp(HeldThing held)
    {
        bool clasps = held.FitsOnChest && !ShowsThing && !(Partner == this && Part == "hand");
        if (_pose?.Name == (clasps ? Gesture + "hold" : Gesture + "clasp"))
        {
            _pose = Host.Animation.ClipOf(clasps ? Gesture + "clasp" : Gesture + "hold")!;
            if (_once == null)
            {
                Play(_pose);
            }
        }

        held.IsOnChest = _once == null && _pose?.Name == Gesture + "clasp";
    }

    private void Play(MotionClip clip, float fade = GestureIn)
    {
        PartHands(clip, fade);
        _clips.Layers[ClipPlayer.StoryLayer].Parts = PartsOf(clip, MovesArms(clip));
        _clips.Play(clip, fade, ClipPlayer.StoryLayer, !clip.IsLooping);
    }

    /// <summary>On the ground his arms lie on his knees: a chest that looks up with him would lift them off.</summary>
    private bool RestsArms => _clips.Current?.Clip?.Name is "sit_floor" or "sit_ground" or "sit_floor_apart" or "sit_ground_apart";

    private void LookThere(BodyGoals goals)
    {
        if (_held is { IsDestroyed: false } held)
        {
            held.BringHands(goals);
        }

        TakeHold(goals);
        if (_hasSpot)
        {
            goals.LookAt(_spot with { Y = MathF.Max(_spot.Y, Eyes.Y - Deepest * Maths.Level(_spot - Eyes).Length()) }, RestsArms ? 0f : TrunkShare, HeadShare, 1f);
            goals.Seen = Part.Length == 0 && Partner is { IsDestroyed: false } other && LookAside != Vector3.Zero ? other.Eyes : null;
        }
    }
}
