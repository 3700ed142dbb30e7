using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things;

namespace Corvane.Game.Talk.Staging;

/// <content>What each line shows.</content>
public sealed partial class TalkStage
{
    private const float GroupReach = 1.6f;

    /// <summary>What somebody takes up has stood so near.</summary>
    private const float TwinWithin = 4f;

    private readonly List<MeshRenderer> _things = [];
    private readonly HashSet<string> _seenThings = [];

    /// <summary>From this fault on somebody can't be seen.</summary>
    private const float Hidden = 10f;

    /// <summary>From this fault on whoever listens spoils the picture of whoever speaks.</summary>
    private const float InTheWay = 1.2f;

    /// <summary>How much of the picture's width a listener may take, in percent: over his shoulder, beside a single face.</summary>
    private const float MostOver = 25f, MostBesideFace = 6f;

    /// <summary>Those who stand farther apart get a picture of both only where it is asked for.</summary>
    private const float InOnePicture = 1.6f;

    /// <summary>Where one is seen from head to knee, whoever stands so near is in the picture anyway.</summary>
    private const float WholeBeside = 2.4f;

    /// <summary>Over somebody who sits the camera looks up only so far, or his head would fill the picture.</summary>
    private const float OverSitting = 0.2f;

    /// <summary>From how far two people are seen, in widths of their picture: from near by the nearer one would be a giant.</summary>
    private const float PairFrom = 2.1f;

    private const float BesideFace = 0.45f;

    /// <summary>Somebody is on one side of a picture from this slope on.</summary>
    private const float OffMiddle = 0.03f;

    /// <summary>So much lower somebody on a stool is still seen over a shoulder.</summary>
    private const float OnStool = 0.3f;

    /// <summary>So far below the picture's middle the words begin, in halves of it.</summary>
    private const float AboveWords = 0.6f;

    /// <summary>How wide a picture is that shows two faces one above the other, in multiples of that height.</summary>
    private const float FromTheGround = 4.2f;

    /// <summary>For each metre to the free side, so much towards whoever listens: the speaker shows his face, and the other one not yet his back.</summary>
    private const float AroundToListener = 0.28f, FartherAround = 0.45f;

    /// <summary>In pictures of several each turns his head so far beside the other's eyes, towards the camera: profiles become faces. From near by it is less for each metre between them, or they would look past each other.</summary>
    private const float OpenLook = 0.85f, OpenForMetre = 0.66f;

    /// <summary>A single face that looks farther past the lens than this cosine does the same.</summary>
    private const float Profile = 0.6f;

    /// <summary>So far behind the last face the street grows soft: it mustn't shout over him.</summary>
    private const float BehindHeads = 0.45f;

    /// <summary>Whoever takes part and stands no farther than this behind the last face is as sharp.</summary>
    private const float CloseBehind = 1.4f;

    private readonly List<StageActor> _shown = [];

    /// <summary>How each of them, and those who were seen together, were shown the last time.</summary>
    private readonly Dictionary<string, (string Picture, Vector3 Way)> _last = [];

    /// <summary>Whether the lens goes with somebody who has sat down, or got up, out of the picture.</summary>
    private bool _follows;
    private StageActor? _speaker, _listener, _overWhom;
    private TalkRow? _row;
    private SpokenText? _spoken;
    private bool _hasCut;

    /// <summary>Who has just asked something.</summary>
    private string _asker = "";

    /// <summary>Who or whose thing is shown.</summary>
    private StageActor? _subject;

    /// <summary>Which line it is, counted through: in one and the same two may each hold half of a thing.</summary>
    private int _line;

    private void Show(SubtitlesRequest request)
    {
        if (request.Tree != _tree || request.Line is not { } row)
        {
            return;
        }

        _speaker?.StopSpeaking();
        _actors.ForEach(static actor => actor.RestHands());
        HideHelp();
        if (_set is { emptyWithin: > 0f })
        {
            // The hour may have brought somebody here meanwhile.
            HideDoubles();
        }

        SpokenText spoken = request.Statement.In(Host.Texts);
        float toWord = spoken.Stresses.Count > 0 && Screen is { } screen ? screen.SecondsUntil(spoken, spoken.Stresses[0].Start.Value) : 0f;
        if (_row == null)
        {
            CatchUp(row);
        }

        (_row, _spoken, _hasCut) = (row, spoken, false);
        _finder.WordsTop = Screen?.TopOfWords(spoken.Text) ?? 0f;
        _line++;
        StageActor? speaker = ActorOf(row.Who);
        if (speaker != null)
        {
            _listener = speaker != _speaker ? _speaker ?? _listener : _listener;
            _speaker = speaker;
        }

        _listener = _listener == _speaker ? null : _listener;
        _listener ??= Nearest(_speaker);
        if (row.Kind == TalkRowKind.Say && speaker != null)
        {
            Apply(row.Speaker, toWord);
            if (speaker.Partner is { } addressed && addressed != speaker)
            {
                _listener = addressed;
            }
        }

        foreach (PersonMark mark in row.Others)
        {
            Apply(mark, toWord);
        }

        LookAround(row);
        if (TakeOpening(row))
        {
            return;
        }

        string pair = _actors.Count < 3 || _speaker == null || _listener == null ? ""
            : string.CompareOrdinal(_speaker.Person, _listener.Person) < 0 ? _speaker.Person + _listener.Person : _listener.Person + _speaker.Person;
        // A thing fills the picture once. After that it is seen with the face above it.
        bool looksAtHand = speaker is { HoldsThing: true } && row.Speaker.Look == speaker.Thing && !_seenThings.Contains(speaker.Thing);
        StageActor? looker = row.Kind is TalkRowKind.See or TalkRowKind.Text ? row.Others.Select(mark => ActorOf(mark.Person)).FirstOrDefault(actor => actor != null) : null;
        bool seesThing = looker is { HoldsThing: true } && row.Others.Any(mark => mark.Look == looker.Thing);
        bool isNear = _speaker == null || _listener == null || Maths.Level(_speaker.Eyes - _listener.Eyes).Length() <= InOnePicture;
        string shot = _rules.Choose(row, looksAtHand, seesThing, pair, isNear, _asker.Length > 0 && _asker != row.Who && row.Kind == TalkRowKind.Say);
        bool asks = spoken.Text.EndsWith('?');
        if (row.Kind == TalkRowKind.Say)
        {
            _asker = asks ? row.Who : "";
        }

        if (shot == "behind" && row.Others.FirstOrDefault(mark => mark.Look.EndsWith(".back", StringComparison.Ordinal)) is { } seer)
        {
            // Over the back that somebody sees, into his face.
            looker = ActorOf(seer.Person);
            (_speaker, _listener) = (looker, looker?.Partner);
        }

        if (Picture.Length > 0 && row.Shot.Length == 0 && (row.KeepsShot || row.Kind == TalkRowKind.Text))
        {
            // A voice from outside, said over the face of one of them, would seem to be his.
            bool isOverFace = row is { Kind: TalkRowKind.Say, Speaker.Thing: "" } && speaker == null && _actors.Count > 1 && _view == null && _shown.Count == 1;
            bool isReply = speaker != null && speaker != _subject && (_view == null ? Picture is "two" or "both" or Widest || !_shown.Contains(speaker) : Picture == Widest && IsFar(speaker));
            if (!isOverFace && (row.Kind != TalkRowKind.Say || speaker == null || _view is { Seconds: > LongGlide } || (!isReply && IsSeen(speaker, _view != null))))
            {
                if (row.Kind == TalkRowKind.Say && _view == null && Picture is not ("close" or "near"))
                {
                    speaker?.TalkWithHands(asks, spoken.Text.Length);
                }

                return;
            }

            // A reply belongs to both. Where both have been seen already, it is rather his face that one sees, past the other's shoulder.
            shot = Picture is "two" or "both" or "alone" or Widest ? "over" : "both";
        }

        foreach (StageActor actor in _actors)
        {
            if (actor.Person != row.Who && !row.Others.Any(mark => mark.Person == actor.Person && mark.Gesture.Length > 0))
            {
                actor.EndGesture();
            }
        }

        // Whoever isn't there speaks out of what somebody else holds.
        StageActor? holder = speaker == null && row is { Kind: TalkRowKind.Say, Speaker.Thing: { Length: > 0 } thing } ? _actors.Find(actor => actor.Thing == thing) : null;
        if (row is { Kind: TalkRowKind.Say, Shot: "" } && speaker == null && holder == null && _actors.Count > 1)
        {
            // A voice from outside belongs to nobody's face.
            shot = Widest;
        }

        if (row.Kind == TalkRowKind.Say && shot != "close" && !_talk!.Views.ContainsKey(shot))
        {
            // A face close up needs no hands, and who stands in a place chosen by hand was told what to do.
            speaker?.TalkWithHands(asks, spoken.Text.Length);
        }

        Take(shot, looker ?? speaker ?? holder ?? _listener ?? _speaker);
    }

    /// <summary>A talk that goes on in its middle finds everybody as he was left: what somebody has given away he no longer holds.</summary>
    private void CatchUp(TalkRow first)
    {
        bool isSure = true;
        foreach (TalkRow row in _talk!.Rows.TakeWhile(row => row != first))
        {
            _line++;
            if (isSure && row is { Only: 0, When: "", Kind: TalkRowKind.Say or TalkRowKind.See })
            {
                Apply(row.Speaker with { Person = row.Who }, 0f);
                foreach (PersonMark mark in row.Others)
                {
                    Apply(mark, 0f);
                }
            }

            isSure = row.Kind != TalkRowKind.If;
        }
    }

    /// <summary>Half of what is seen one metre before the lens.</summary>
    private float HalfHigh => MathF.Tan(_camera.FieldOfView * 0.5f * Maths.DegreesToRadians);

    private float HalfWide => HalfHigh * (Host.Cameras.WindowSize is { Y: > 0f } window ? window.X / window.Y : 16f / 9f);

    /// <summary>Whether whoever speaks can't be found in his own picture. One that was chosen by hand, or of what he holds, may do without him.</summary>
    public bool MissesSpeaker => IsOn && _view == null && Picture != "thing" && _row is { Kind: TalkRowKind.Say } row && ActorOf(row.Who) is { } speaker && !IsSeen(speaker);

    /// <summary>Who is neither in the picture nor out of it: the rim cuts his head though it shows him, or only his nose is left of him. One that was chosen by hand may do so.</summary>
    public string? WhoIsCut => IsOn && _view == null && Picture is not ("thing" or "duel" or "back" or "") ? _actors.Find(IsCut)?.Person : null;

    private bool IsCut(StageActor actor)
    {
        const float Round = 0.12f, Nose = 0.02f, Barely = 0.02f;
        Transform lens = _camera.Transform;
        Vector3 face = lens.PointToLocal(actor.Eyes), head = lens.PointToLocal(actor.Head.PointToWorld(new Vector3(0f, 0.1f, 0f)));
        if (head.Z < 0.1f || face.Z < 0.1f || actor.Figure.Presence <= 0f)
        {
            return false;
        }

        return _shown.Contains(actor) ? MathF.Abs(head.X) + Round > head.Z * HalfWide || head.Y + Round > head.Z * HalfHigh
            : MathF.Abs(head.X) > head.Z * HalfWide && MathF.Abs(face.X) - Nose < face.Z * HalfWide * (1f - Barely) && MathF.Abs(face.Y) < face.Z * HalfHigh;
    }

    /// <summary>Whether the picture's rim, or the words over its foot, cut through something that is partly in it.</summary>
    private bool IsCut(Vector3 middle, float radius)
    {
        // What is bent or moves a little reaches farther into the picture than a ball.
        const float Reach = 1.6f;
        Vector3 seen = _camera.Transform.PointToLocal(middle);
        if (!_camera.Object.IsActive || seen.Z < radius)
        {
            return false;
        }

        float right = HalfWide * seen.Z - MathF.Abs(seen.X), above = HalfHigh * seen.Z - seen.Y, below = seen.Y - MathF.Max(-1f, _finder.WordsTop) * HalfHigh * seen.Z;
        float least = MathF.Min(right, MathF.Min(above, below));
        return least > -Reach * radius && least < radius;
    }

    /// <summary>Whether his hair reaches the upper rim: somebody who bent down when the picture began has got up.</summary>
    private bool TouchesRim(StageActor actor)
    {
        const float Hair = 0.18f;
        Vector3 eyes = _camera.Transform.PointToLocal(actor.Eyes);
        return IsCut(actor) || (eyes.Z > 0.1f && eyes.Y + Hair > eyes.Z * HalfHigh);
    }

    /// <summary>Whether his face is in the picture, above the words, and not the back of his head.</summary>
    /// <param name="orTurnedAway">Whether the back of his head will do: somebody has chosen this picture by hand.</param>
    private bool IsSeen(StageActor actor, bool orTurnedAway = false)
    {
        const float AboveWords = -0.6f, BackOfHead = -0.45f;
        Transform lens = _camera.Transform;
        Vector3 face = lens.PointToLocal(actor.Eyes);
        float halfHigh = face.Z * HalfHigh;
        return face.Z > 0f && actor.Figure.Presence > 0f && MathF.Abs(face.X) < face.Z * HalfWide && face.Y < halfHigh && face.Y > AboveWords * halfHigh
            && (orTurnedAway || Vector3.Dot(actor.Look, Maths.Normalize(Maths.Level(lens.Position - actor.Eyes))) > BackOfHead);
    }

    /// <summary>Whether his face is so small in the picture that it can't answer anybody.</summary>
    private bool IsFar(StageActor actor)
    {
        const float Face = 0.24f, Least = 0.1f;
        return Face < Least * 2f * HalfHigh * _camera.Transform.PointToLocal(actor.Eyes).Z;
    }

    /// <summary>His name stands on his side of the picture.</summary>
    private void PlaceName(SubtitlesRequest request)
    {
        if (request.Tree == _tree && request.Line is { Kind: TalkRowKind.Say } row && Screen is { } screen)
        {
            StageActor? speaker = ActorOf(row.Who);
            Vector3 face = speaker == null ? default : _camera.Transform.PointToLocal(speaker.Eyes);
            screen.IsOnlyHeard = speaker == null;
            screen.SpeaksOnRight = face.Z > 0f && MathF.Abs(face.X) > OffMiddle * face.Z ? face.X > 0f : null;
        }
    }

    private void Show(MultipleChoiceRequest request)
    {
        if (request.Tree != _tree || request.Line is not { } row)
        {
            return;
        }

        _speaker?.StopSpeaking();
        foreach (PersonMark mark in row.Others)
        {
            Apply(mark, 0f);
        }

        StageActor? player = _actors.Find(actor => actor.Transform == _players.PlayerTransform);
        StageActor? asked = row.Others.Select(mark => ActorOf(mark.Person)).FirstOrDefault(actor => actor != null) ?? (_speaker != player ? _speaker : _listener) ?? Nearest(player);
        if (asked != null && player != null && asked != player)
        {
            (asked.Partner, asked.Part, player.Partner, player.Part) = (player, "", asked, "");
            (_speaker, _listener) = (asked, player);
        }

        _asker = "";
        _finder.WordsTop = Screen?.TopOfWords(_spoken?.Text ?? "", true) ?? 0f;
        string shot = _rules.Choose(row);
        if (_view is not { Seconds: > LongGlide })
        {
            Take(shot, asked ?? player);
        }

        if ((asked ?? player) is { } seen)
        {
            Screen?.PlaceAnswers(PlaceBeside(request.Options.Count, _camera.Transform.PointToLocal(seen.Eyes).X > 0f));
        }

        if (_row is { Kind: TalkRowKind.Say } said && ActorOf(said.Who) is { } speaker && _camera.Transform.PointToLocal(speaker.Eyes) is { Z: > 0f } face && MathF.Abs(face.X) > OffMiddle * face.Z)
        {
            Screen?.MoveName(face.X > 0f);
        }
    }

    /// <summary>Where on the page so many answers cover nobody's face, nothing that somebody holds, and as little as possible of people; if it makes no difference, on the side to which he looks.</summary>
    private float PlaceBeside(int answers, bool onLeft)
    {
        // In units of the page, whose middle is the picture's: they lie right above the words.
        const float Least = 110f, Most = 1090f, Step = 70f, Wide = 610f, HalfPage = 960f, HalfPageHigh = 540f, Bottom = -235f, Row = 92f;
        const float Rim = 0.17f, LargestThing = 0.25f, Crown = 0.16f, Chin = 0.17f, HalfTrunk = 0.25f, Waist = 0.75f;
        const float FaceCost = 6f, ThingCost = 4f, TrunkCost = 1f, AwayCost = 0.4f;
        float best = 0f, least = float.PositiveInfinity, top = Bottom + answers * Row;
        for (float left = Least; left <= Most; left += Step)
        {
            float cost = AwayCost * (onLeft ? left - Least : Most - left) / (Most - Least);
            foreach (StageActor actor in _actors)
            {
                Vector3 eyes = _camera.Transform.PointToLocal(actor.Eyes);
                if (eyes.Z > 0.1f && actor.Figure.Presence > 0f)
                {
                    float metre = HalfPageHigh / (eyes.Z * HalfHigh), x = eyes.X * metre + HalfPage - left, y = eyes.Y * metre;
                    cost += FaceCost * Covered(x, Rim * metre, y - Chin * metre, y + Crown * metre) + TrunkCost * Covered(x, HalfTrunk * metre, y - Waist * metre, y - Chin * metre);
                }

                if (actor.HoldsThing && _camera.Transform.PointToLocal(actor.Hand) is { Z: > 0.1f } thing)
                {
                    float metre = HalfPageHigh / (thing.Z * HalfHigh), half = MathF.Min(LargestThing, actor.ThingSize * 0.5f) * metre, y = thing.Y * metre;
                    cost += ThingCost * Covered(thing.X * metre + HalfPage - left, half, y - half, y + half);
                }
            }

            (best, least) = cost < least ? (left, cost) : (best, least);
        }

        return best;

        // The share of the answers' width under which something lies, as far as that is as high.
        float Covered(float middle, float half, float low, float high) =>
            MathF.Max(0f, MathF.Min(middle + half, Wide) - MathF.Max(middle - half, 0f)) / Wide * Maths.Clamp01((MathF.Min(high, top) - MathF.Max(low, Bottom)) / (high - low) * 2f);
    }

    /// <summary>Lips move with the letters, and the picture changes at the last thought.</summary>
    private void OnLetter(int letter)
    {
        if (_spoken is not { } spoken || _row is not { } row)
        {
            return;
        }

        if (letter >= spoken.Text.Length)
        {
            if (row.Who == _speaker?.Person && spoken.Text.Length > 0)
            {
                _speaker.EndLine(spoken.Text[^1]);
            }
        }
        else if (row.Who == _speaker?.Person)
        {
            _speaker.Speak(spoken.Text[letter]);
        }

        if (!_hasCut && spoken.Cut >= 0 && letter >= spoken.Cut)
        {
            _hasCut = true;
            bool showsHim = Picture is "close" or "over" or "single" or "alone" && _shown.Contains(_speaker!);
            bool meansOther = row.Speaker.Look.Length > 0 && _speaker?.Partner is { } other && other != _speaker;
            if (_speaker is { HoldsThing: true } && row.Speaker.Look == _speaker.Thing && Picture != "thing")
            {
                Take("thing", _speaker);
            }
            else
            {
                // Who says it has the last word's picture, and whomever he looks at for it is in it too.
                Take(showsHim && meansOther ? "both" : showsHim && Picture == "close" ? "near" : "close", _speaker);
            }
        }
    }

    private void Apply(PersonMark mark, float secondsToWord)
    {
        if (ActorOf(mark.Person) is not { } actor)
        {
            return;
        }

        if (mark.Sits && !actor.IsSitting)
        {
            Seat(actor, actor.Transform.Position);
        }

        actor.SetFace(mark.Face);
        if (mark.Thing.Length > 1 && mark.Thing != actor.Thing)
        {
            HideTwin(mark.Thing, actor.Transform.Position);
            _actors.Find(giver => giver != actor && giver.HeldOutIn > 0 && giver.HeldOutIn < _line && giver.Thing == mark.Thing)?.SetThing("-");
        }

        actor.SetThing(mark.Thing, mark.Gesture == "read");
        actor.Move(mark.Gesture == "lean" && _set == null && !HasCounter(actor.Transform) ? "akimbo" : mark.Gesture, secondsToWord);
        actor.HeldOutIn = mark.Gesture.Length == 0 ? actor.HeldOutIn : actor.HoldsThing && mark.Gesture is ("offer" or "hand_over") ? _line : 0;
        if (mark.Look.Length > 0)
        {
            LookAt(actor, mark.Look);
        }
    }

    /// <summary>Whether something stands before him on which he can lean: elsewhere his hands would lie on air.</summary>
    private bool HasCounter(Transform who)
    {
        const float High = 0.8f, Reach = 0.75f;
        return Host.Physics.Ray(who.Position + Vector3.UnitY * High, who.Forward, Reach, Layers.Closed | (1 << Layers.Prop), out _);
    }

    /// <summary>What somebody takes up doesn't stand on the table as well.</summary>
    private void HideTwin(string thing, Vector3 hand)
    {
        // What others hold stays in their hands.
        _things.Clear();
        World.FindAll(_things);
        MeshRenderer? nearest = null;
        float least = TwinWithin;
        foreach (MeshRenderer twin in _things)
        {
            // One loaf is in his hand, the others still lie on the table. What is large enough to be seen from the street is the same pot.
            float away = Vector3.Distance(twin.Transform.Position, hand);
            if (twin.Enabled && (twin.Mesh == "props/" + thing || twin.Mesh == "props/big" + thing) && away < least && twin.GetAbove<PersonFigure>() == null && twin.GetAbove<HeldThing>() == null)
            {
                (nearest, least) = (twin, away);
            }
        }

        if (nearest != null)
        {
            nearest.Enabled = false;
            _hidden.Add(nearest);
        }
    }

    private void LookAt(StageActor actor, string what)
    {
        int dot = what.IndexOf('.');
        (actor.Partner, actor.Part, actor.Spot) = (ActorOf(dot < 0 ? what : what[..dot]), dot < 0 ? "" : what[(dot + 1)..], null);
        if (actor.Partner == actor || (actor.Partner == null && what == actor.Thing))
        {
            (actor.Partner, actor.Part) = (actor, actor.Partner == actor && actor.Part.Length > 0 ? actor.Part : "hand");
        }
        else if (actor.Partner == null && _actors.Find(other => other.Thing == what) is { } holder)
        {
            (actor.Partner, actor.Part) = (holder, "hand");
        }
        else if (actor.Partner == null)
        {
            // What isn't there lies beside the camera, ahead of him: so one sees his face, and not his back.
            Vector3 aside = Vector3.Cross(Vector3.UnitY, _freeSide);
            aside = Vector3.Dot(aside, actor.Transform.Forward) < 0f ? -aside : aside;
            actor.Spot = _set?.SpotOf(what) ?? what switch
            {
                "down" => actor.Transform.Position + actor.Transform.Forward * 0.9f,
                "all" => Middle() + Vector3.UnitY * 1.45f,
                "sky" or "lamp" or "lights" or "clock" or "roof" => Middle() + _freeSide * 4f + aside * 4f + Vector3.UnitY * 4.5f,
                _ => Middle() + _freeSide * 2f + aside * 3.5f + Vector3.UnitY * 1.3f,
            };
        }
    }

    /// <summary>Who isn't told where to look looks at whoever speaks, or does something without a word; he himself at whom he speaks with.</summary>
    private void LookAround(TalkRow row)
    {
        StageActor? doer = null;
        foreach (PersonMark mark in row.Others)
        {
            doer ??= row.Kind == TalkRowKind.See ? ActorOf(mark.Person) : null;
        }

        foreach (StageActor actor in _actors)
        {
            if (doer != null && actor != doer && !row.Others.Any(mark => mark.Person == actor.Person))
            {
                (actor.Partner, actor.Part, actor.Spot) = (doer, "", null);
            }
        }

        _speech.OnStage = _speaker?.Transform;
        if (_speaker == null)
        {
            return;
        }

        foreach (StageActor actor in _actors)
        {
            bool isTold = actor.Person == row.Who && row.Speaker.Look.Length > 0;
            foreach (PersonMark mark in row.Others)
            {
                isTold |= mark.Person == actor.Person && mark.Look.Length > 0;
            }

            if (!isTold && row.Kind == TalkRowKind.Say)
            {
                (actor.Partner, actor.Part, actor.Spot) = (actor == _speaker ? _listener : _speaker, "", null);
            }

            string called = _spoken is { Text: { } text } && (text.EndsWith('?') || text.Contains('!')) ? TalkFace.Question : "";
            actor.Hear(row.Kind != TalkRowKind.Say ? "" : actor != _speaker && _speaker.Face is not ("" or "calm") ? _speaker.Face : called);
        }
    }

    private StageActor? Nearest(StageActor? to) =>
        to == null ? _actors.FirstOrDefault() : _actors.Where(actor => actor != to).MinBy(actor => Vector3.DistanceSquared(actor.Transform.Position, to.Transform.Position));

    /// <summary>How far from the lens the last of those stands whom it shows, or who speaks in it, or the thing in somebody's hand.</summary>
    private float Farthest()
    {
        float farthest = _shown.Count == 0 && _subject != null ? _camera.Transform.PointToLocal(_subject.Hand).Z : 0f;
        foreach (StageActor actor in _shown)
        {
            farthest = MathF.Max(farthest, _camera.Transform.PointToLocal(actor.Eyes).Z);
        }

        if (_speaker is { IsDestroyed: false } speaker && !_shown.Contains(speaker) && Picture != "thing" && IsSeen(speaker, true))
        {
            farthest = MathF.Max(farthest, _camera.Transform.PointToLocal(speaker.Eyes).Z);
        }

        return farthest;
    }

    private Vector3 Middle()
    {
        Vector3 sum = Vector3.Zero;
        foreach (StageActor actor in _actors)
        {
            sum += actor.Transform.Position / _actors.Count;
        }

        return sum;
    }

    private void Take(string name, StageActor? who)
    {
        if (who == null)
        {
            return;
        }

        if (name == "thing" && who is { HoldsThing: true, SeesThing: false } && who.Eyes.Y - who.Hand.Y < BesideFace)
        {
            // What is held as high as that has half a face beside it: then rather the whole one.
            name = "close";
        }

        string before = Picture;
        (Picture, _subject) = (name, who);
        PictureCount++;
        _actors.ForEach(actor => actor.Hide(_gone.Contains(actor)));
        _actors.ForEach(static actor => actor.ShowsThing = false);
        if (TakeView(name))
        {
            return;
        }

        TurnToSpeaker();
        if (name == "thing")
        {
            who.HoldStill();
            who.ShowsThing = who.SeesThing && who.Partner == who;
            _seenThings.Add(who.Thing);
        }

        // Nobody's face is seen twice in the same way.
        string last = _last.GetValueOrDefault(who.Person).Picture ?? "", single = last is not ("single" or "answers") ? "single" : before == "alone" ? "close" : "alone";
        if (name is "over" or "single" && name != _row?.Shot && (name == last || name == "single"))
        {
            name = Picture = single;
        }

        bool isFirst = name == Widest && !_hasSeenPlace && _talk?.Kind == TalkKind.Scene;
        _shown.Clear();
        StageActor? partner = who == _speaker ? _listener : who == _listener ? _speaker : who.Partner != who ? who.Partner : null;
        partner ??= Nearest(who);
        _overWhom = partner;
        if (name == "over" && partner != null && MathF.Abs(partner.Eyes.Y - who.Eyes.Y) > OnStool)
        {
            // Past somebody who stands he would be a dwarf, and over somebody who sits the words lie.
            name = Picture = single;
        }

        TakeFrom(Frame(name, who, partner));
        if (name == "over" && _finder.ListenerCost > InTheWay)
        {
            name = Picture = single;
            _shown.Clear();
            TakeFrom(Frame(name, who, partner));
        }

        if (_last.Count > 0 && name != _row?.Shot && _shown.Count == 2 && IsCornered(who))
        {
            // At somebody's feet he would speak out of the picture's lower corner. Only the first picture tells who is there.
            name = Picture = single;
            _shown.Clear();
            TakeFrom(Frame(name == "alone" ? "close" : name, who, partner));
        }

        if (Fault > Hidden && name == "two")
        {
            // In a narrow room both are still seen from farther round.
            _shown.Clear();
            TakeFrom(Frame("round", who, partner));
        }

        if (Fault > Hidden && name is not ("close" or "near" or "answers"))
        {
            // One face that can be seen is better than several that can't. Answers need the room beside it.
            float fault = Fault;
            _shown.Clear();
            TakeFrom(Frame("close", who, partner));
            if (Fault < fault)
            {
                Picture = "close";
            }
            else
            {
                _shown.Clear();
                TakeFrom(Frame(name, who, partner));
            }
        }

        if (MissesSpeaker && _set == null && who == _speaker && Picture is not ("close" or "near" or "answers" or "back" or "behind"))
        {
            // He looks at something behind him: then his face is seen from there, where there is anything on that side.
            string first = Picture;
            Picture = "close";
            _shown.Clear();
            TakeFrom(Frame(Picture, who, partner));
            if (MissesSpeaker)
            {
                Picture = first;
                _shown.Clear();
                TakeFrom(Frame(first, who, partner));
            }
        }

        _rules.Showed(Picture);
        _last[Picture == "alone" ? who.Person : Shown(_shown)] = (Picture, WayToLens());
        _follows = false;
        _camera.LookAt = who.Head;
        _camera.Object.SetActive(true);
        _hasSeenPlace |= name == Widest;
        ComeNearer(isFirst && Picture == Widest);
        Focus();
        SendPassersOn(_shown);
        KeepHandsOut();
        Vector3 lens = _camera.Transform.Position;
        foreach (StageActor actor in _actors)
        {
            actor.LookAside = Vector3.Zero;
            actor.LookAside = _shown.Count > 1 || Vector3.Dot(actor.Look, Maths.Normalize(Maths.Level(lens - actor.Eyes))) < Profile ? _freeSide * OpenLookOf(actor) : Vector3.Zero;
            actor.SettleLook();
            actor.SettleArms();
            actor.Light(lens);
        }
    }

    private static float OpenLookOf(StageActor actor) =>
        actor.Partner is { IsDestroyed: false } other && other != actor ? MathF.Min(OpenLook, OpenForMetre * Vector3.Distance(actor.Eyes, other.Eyes)) : OpenLook;

    /// <summary>Among several, whoever stands turns his shoulders too, and not his head alone, to whoever speaks. Nobody sees it in a cut.</summary>
    private void TurnToSpeaker()
    {
        // No farther than that from the cameras: nobody shows them his back.
        const float Most = 32f, Profile = 66f;
        if (_actors.Count < 3 || _set != null || _staysSeated || _speaker is not { IsDestroyed: false } speaker)
        {
            return;
        }

        foreach (StageActor actor in _actors)
        {
            StageActor? to = actor == speaker ? _listener : speaker;
            if (to != null && to != actor && !actor.IsSitting && !actor.IsDestroyed)
            {
                Face(actor);
                float yaw = Maths.MoveTowardAngle(actor.Transform.Yaw, Maths.Yaw(Maths.Level(to.Transform.Position - actor.Transform.Position)), Most), toLens = Maths.Yaw(_freeSide);
                actor.Turn(toLens + Math.Clamp(Maths.DeltaAngle(toLens, yaw), -Profile, Profile));
            }
        }
    }

    /// <summary>Takes a picture from near there, and rather not from where the same people were seen the last time.</summary>
    private void TakeFrom(in Shot shot) => _finder.Take(shot with { Unlike = _last.GetValueOrDefault(Shown(_shown)).Way }, _shown, _camera);

    /// <summary>Whether his face lies in the lower half of the picture and near its left or right rim.</summary>
    private bool IsCornered(StageActor who)
    {
        const float Aside = 0.55f, Low = 0.02f;
        Vector3 face = _camera.Transform.PointToLocal(who.Eyes);
        return face.Z > 0.1f && MathF.Abs(face.X) > Aside * face.Z * HalfWide && face.Y < Low * face.Z * HalfHigh;
    }

    private static string Shown(List<StageActor> people) => string.Join(' ', people.Select(static actor => actor.Person).Order(StringComparer.Ordinal));

    private Vector3 WayToLens()
    {
        Vector3 middle = Vector3.Zero;
        _shown.ForEach(actor => middle += actor.Eyes / _shown.Count);
        return Maths.Normalize(Maths.Level(_camera.Transform.Position - middle));
    }

    /// <summary>Nobody has only a fist, a sleeve or half a head in the picture of others; and whoever is to answer looks on himself: what he may say would lie over his face, or over whoever stands beside.</summary>
    private void KeepHandsOut()
    {
        if (Picture == "thing" && _subject is { ShowsThing: true } reader)
        {
            // Beside what he holds before his eyes there is only room for half a face.
            _actors.ForEach(actor => actor.Hide(actor != reader || _gone.Contains(actor)));
            return;
        }

        if (Picture is Widest or "thing" or "duel" or "back" or "behind")
        {
            return;
        }

        foreach (StageActor actor in _actors)
        {
            // Whose shoulder one looks over belongs to the rim.
            bool belongs = _shown.Contains(actor) || (Picture == "over" && actor == _overWhom);
            if (!belongs && ((Picture == "answers" && !actor.IsSitting) || !IsWhole(actor)))
            {
                actor.Hide(true);
            }
        }
    }

    /// <summary>Whether no rim cuts his head.</summary>
    private bool IsWhole(StageActor actor)
    {
        const float Round = 0.11f;
        Vector3 head = _camera.Transform.PointToLocal(actor.Head.PointToWorld(new Vector3(0f, 0.1f, 0f)));
        return head.Z > 0f && MathF.Abs(head.X) + Round < head.Z * HalfWide && MathF.Abs(head.Y) + Round < head.Z * HalfHigh;
    }

    /// <summary>A picture of what somebody holds goes with his eyes and his hands.</summary>
    protected override void OnLateFrame()
    {
        if (!IsOn && Time.Now < _makesRoomUntil && _players.PlayerManager is { Speed: < 0.5f, IsRiding: false, IsMovingToPosition: false } player)
        {
            MakeRoom(player);
        }

        KeepPassersOut();
        if (IsOn && _set is { pace: > 0f } && _set.Walk() is var step && _view == null)
        {
            _camera.Transform.Position += step;
        }

        KeepWhole();

        if (IsOn && Picture == "thing" && _subject is { IsDestroyed: false, HoldsThing: true } holder)
        {
            _shown.Clear();
            if (Frame(Picture, holder, null) is { Upper: not null } shot)
            {
                _finder.Take(shot, _shown, _camera);
            }
        }

        if (IsOn && _view == null)
        {
            Focus();
        }
    }

    /// <summary>Whoever speaks is never out of focus, however hands, lens and people move meanwhile; nor is whoever stands close behind.</summary>
    private void Focus()
    {
        float farthest = Farthest(), last = farthest;
        foreach (StageActor actor in _actors)
        {
            float away = actor.IsDestroyed ? 0f : _camera.Transform.PointToLocal(actor.Eyes).Z;
            last = away < farthest + CloseBehind ? MathF.Max(last, away) : last;
        }

        _camera.SoftBeyond = Picture == "back" ? 0f : last + BehindHeads;
    }

    /// <summary>Whoever sits down or gets up while he is shown stays in the picture as a whole.</summary>
    private void KeepWhole()
    {
        const float Rate = 6f, Still = 0.0005f;
        if (!IsOn || _view != null || _shown.Count == 0 || Picture == "near" || _nearerFor < NearerSeconds || !(_follows = _follows || _shown.Exists(TouchesRim)))
        {
            return;
        }

        (Quaternion turn, float lens) = (_camera.Transform.Rotation, _camera.FieldOfView);
        if (_shown.Count > 1)
        {
            _finder.FrameAll(_camera.Transform.Position, _shown, _camera);
        }
        else
        {
            ShotFinder.LookUpToHair(_shown[0].Eyes, _camera);
        }

        float share = 1f - MathF.Exp(-Rate * Time.FrameTime);
        _follows = 1f - MathF.Abs(Quaternion.Dot(turn, _camera.Transform.Rotation)) > Still * Still || MathF.Abs(lens - _camera.FieldOfView) > Still;
        _camera.Transform.Rotation = Quaternion.Slerp(turn, _camera.Transform.Rotation, share);
        _camera.FieldOfView = Maths.Lerp(lens, _camera.FieldOfView, share);
    }

    /// <summary>Where each kind of picture is taken from. All cameras stay on the free side.</summary>
    private Shot Frame(string name, StageActor who, StageActor? partner)
    {
        Vector3 eyes = who.Eyes;
        Vector3 toPartner = partner == null ? who.Transform.Forward : Maths.Normalize(Maths.Level(partner.Eyes - eyes));
        Vector3 aside = Vector3.Cross(Vector3.UnitY, toPartner);
        aside = Vector3.Dot(aside, _freeSide) < 0f ? -aside : aside;
        float apart = partner == null ? StageGround.Apart : MathF.Max(0.5f, Maths.Level(partner.Eyes - eyes).Length());
        bool showsHands = IsAboutHands(who), lifts = LiftsHands(who), talksWithHands = who.TalksWithHands;
        if (name == "thing" && !(who.HoldsThing && (who.Partner == who || who.ShowsThing)))
        {
            // What isn't there to be seen is seen in the face of who looks at it.
            name = "close";
        }

        if (name == "over" && Vector3.Dot(who.Look, toPartner) < 0f)
        {
            // He looks the other way: over this shoulder one would see the back of his head.
            name = "close";
        }

        if (partner == null && name is "over" or "two" or "round" or "both" or "behind")
        {
            name = "close";
        }

        switch (name)
        {
            case "over":
                _shown.Add(who);
                return OverShoulder(name, who, partner!, toPartner, aside, apart, showsHands || lifts ? 1.05f : talksWithHands ? 0.88f : 0.76f, 0.28f, 0.26f, MostOver);
            case "answers":
            case "single":
                _shown.Add(who);
                Vector3 lens = eyes + Maths.Normalize(who.Look + 0.62f * _freeSide) * 1.9f;
                return new Shot(name, lens, eyes, name == "answers" ? 0.66f : lifts ? 0.95f : showsHands ? 0.9f : talksWithHands ? 0.7f : 0.58f, new Vector2(RoomToLook(who, lens, name == "answers" ? 0.44f : 0.24f), 0.26f)) { Listener = name == "answers" ? null : partner, MostOfListener = MostBesideFace };
            case "behind":
                _shown.Add(who);
                // From so far behind that the back itself is in the picture.
                return Beside(name, partner!.Eyes + toPartner * 1.9f + aside * 0.8f, eyes, 1.7f, aside, 0.36f, 0.22f) with { Listener = partner, MostOfListener = 40f, ShowsListener = true, MostTurn = 16f };
            case "thing" when !who.SeesThing:
                _shown.Add(who);
                // What hangs from a hand is seen with the face that looks down at it: a hip says nothing.
                Vector3 between = (eyes + who.Hand) * 0.5f;
                return new Shot(name, between + Maths.Normalize(who.Transform.Forward + 0.7f * _freeSide) * 1.9f + Vector3.UnitY * 0.2f, between, MathF.Max(eyes.Y - who.Hand.Y, who.ThingSize) + 0.75f, new Vector2(0f, 0.2f));
            case "thing":
                return ThroughEyes(name, who);
            case "alone" when partner != null && apart <= WholeBeside:
                _shown.Add(who);
                _shown.Add(partner);
                return Wide(name, 0.9f * Vector3.Distance(eyes, partner.Eyes) + 1.35f, PairFrom, toPartner);
            case "alone":
                // From head to knee, with the place about him, and never quite from the side.
                _shown.Add(who);
                return new Shot(name, eyes + Maths.Normalize(_freeSide + 0.45f * who.Look) * 3f, eyes, 1.35f, new Vector2(RoomToLook(who, eyes + _freeSide * 3f, 0.3f), 0.38f));
            case "two" or "round":
                _shown.Add(who);
                _shown.Add(partner!);
                float width = 0.9f * Vector3.Distance(eyes, partner!.Eyes) + 1f;
                return name == "two" ? Wide(name, width, PairFrom, toPartner) with { MostTurn = 16f } : Wide("two", width, 1.5f, toPartner, isNarrow: true);
            case "both":
                // The second of them speaks in the same picture: nobody may turn his back.
                _shown.Add(who);
                _shown.Add(partner!);
                return Wide(name, MathF.Max(1.6f, 1.45f * Vector3.Distance(eyes, partner!.Eyes)), PairFrom, toPartner) with { MostTurn = 8f };
            case "group":
                foreach (StageActor actor in _actors)
                {
                    if (actor == partner || actor == who || _row?.Others.Any(mark => mark.Person == actor.Person) == true
                        || Vector3.Distance(actor.Transform.Position, who.Transform.Position) < GroupReach)
                    {
                        _shown.Add(actor);
                    }
                }

                return Wide(name, Width() + 1f, 1.5f);
            case "duel":
                // Both as a whole, from the height of their knees.
                _shown.AddRange(_actors);
                Shot both = Wide(name, Width() + 2.2f, 1.2f);
                return both with { Camera = both.Camera with { Y = who.Transform.Position.Y + 0.5f }, Middle = both.Middle - Vector3.UnitY * 0.6f, Place = Vector2.Zero };
            case "low" or "hero":
                // From below, as somebody looks who has to fight him.
                _shown.Add(who);
                Vector3 before = who.Transform.Position + toPartner * 1.9f + aside * 0.9f;
                return new Shot(name, before with { Y = before.Y + 0.92f }, eyes, name == "low" ? 1.15f : 1.35f, new Vector2(0f, 0.3f));
            case "back":
                // Over the player's shoulder into the place where somebody will be.
                return new Shot(name, eyes - toPartner * 1.7f + aside * 0.55f + Vector3.UnitY * 0.15f, eyes + toPartner * 2f, 2.9f, new Vector2(0f, 0.1f));
            case "wide" when _hasSeenPlace && _last.GetValueOrDefault(Shown(_actors)).Picture != name:
                // The place is known by now: nearer than before, and from the other side of whoever it is about.
                _shown.AddRange(_actors);
                return Wide(name, Width() + (_actors.Count > 2 ? 0.9f : 0.75f), 1.3f, (Vector3.Dot(aside, who.Look) > 0f ? 0.5f : -0.5f) * Vector3.Cross(Vector3.UnitY, _freeSide));
            case "wide":
                _shown.AddRange(_actors);
                return _actors.Count == 2 && partner != null && !_hasSeenPlace ? Wide(name, Width() + 0.75f, 1.35f, toPartner) : Wide(name, Width() + 1.15f, 1.35f);
            default:
                _shown.Add(who);
                Vector3 camera = eyes + Maths.Normalize(who.Look + 0.62f * _freeSide) * 1.55f;
                camera.Y -= who.Face switch { "sad" or "worry" => 0.14f, "stern" or "cold" or "proud" or "rage" => 0.24f, _ => 0f };
                return new Shot(name == "near" ? name : "close", camera, eyes, name == "near" ? 0.44f : showsHands ? 0.95f : 0.56f, new Vector2(RoomToLook(who, camera, 0.16f), 0.26f)) { Listener = partner, MostOfListener = MostBesideFace };
        }
    }

    /// <summary>What he holds as his own eyes see it, from before his brow: whole, upright and above the words.</summary>
    private Shot ThroughEyes(string name, StageActor who)
    {
        // Shares of half the picture.
        const float Top = 0.9f, AboveWords = -0.52f, Aside = 0.6f;
        const float BeforeBrow = 0.1f, AboveBrow = 0.04f, Least = 0.2f, SeenFromAbove = 0.85f, LeastUpright = 0.7f;

        // Of what hangs far down from his hands he looks at the part that they hold: below it he would see his own chest.
        const float Hangs = 0.2f;
        Vector3 top = who.ThingTop, wrist = who.WristAt(Bone.RightHand);
        Vector3 middle = Held(who.Hand, Hangs * 0.5f), lens = who.Eyes + Maths.Normalize(middle - who.Eyes) * BeforeBrow + Vector3.UnitY * AboveBrow, look = Maths.Normalize(middle - lens);
        Vector3 upper = MathF.Abs(Vector3.Dot(who.ThingTop, look)) < SeenFromAbove ? who.ThingTop : who.Transform.Forward;

        // A page is read upright; nobody lays his head on his shoulder for a pen.
        if (MathF.Abs(look.Y) < SeenFromAbove && Vector3.Dot(Maths.Normalize(upper - look * Vector3.Dot(upper, look)), Maths.Normalize(Vector3.UnitY - look * look.Y)) < LeastUpright)
        {
            upper = Vector3.UnitY;
        }

        Quaternion toLens = Quaternion.Conjugate(Maths.Look(look, upper));
        Vector2 low = new(float.MaxValue), high = new(float.MinValue);
        foreach (Vector3 corner in who.ThingCorners())
        {
            Vector3 seen = Vector3.Transform(Held(corner, Hangs) - lens, toLens);
            Vector2 at = new Vector2(seen.X, seen.Y) / MathF.Max(seen.Z, 0.05f);
            (low, high) = (Vector2.Min(low, at), Vector2.Max(high, at));
        }

        Vector2 center = (low + high) * 0.5f, size = high - low;
        float distance = Vector3.Distance(middle, lens), halfHigh = MathF.Max(size.Y / (Top - AboveWords), size.X * 0.5f / (Aside * HalfWide / HalfHigh));
        middle = lens + Vector3.Transform(new Vector3(center, 1f) * distance, Quaternion.Conjugate(toLens));
        return new Shot(name, lens, middle, MathF.Max(Least, 2f * halfHigh * Vector3.Distance(middle, lens)), new Vector2(0f, (Top + AboveWords) * 0.5f), upper);

        Vector3 Held(Vector3 point, float below) => point + top * MathF.Max(0f, -below - Vector3.Dot(point - wrist, top));
    }

    /// <summary>
    /// From behind somebody who listens, so far aside that his cheek takes an eighth of the picture: the farther the two stand
    /// apart, the less the camera has to step aside for that.
    /// </summary>
    private static Shot OverShoulder(string name, StageActor who, StageActor partner, Vector3 toPartner, Vector3 aside, float apart, float high, float place, float up, float most)
    {
        const float Behind = 1.8f;
        float step = (0.15f + 1.02f * (0.80f / (apart + Behind))) * (apart + Behind) / apart;
        Vector3 camera = partner.Eyes + Behind * toPartner + aside * (step + PastJacket(partner, who)) + Vector3.UnitY * 0.04f;
        return Beside(name, camera with { Y = MathF.Max(camera.Y, who.Eyes.Y - OverSitting) }, who.Eyes, high, aside, place, up) with { Listener = partner, MostOfListener = most, ShowsListener = true };
    }

    /// <summary>Where a face stands in a picture of its own, so that there is room on the side to which it looks.</summary>
    private static float RoomToLook(StageActor who, Vector3 camera, float place) =>
        Vector3.Dot(Vector3.Cross(Vector3.UnitY, who.Eyes - camera), who.Look) >= 0f ? -place : place;

    /// <summary>Whether his line asks for a gesture that says something by itself, like a vote: in a closer picture his hands would be missing.</summary>
    private bool LiftsHands(StageActor who) =>
        who.Thing.Length == 0 && _row is { Kind: TalkRowKind.Say } row && row.Who == who.Person && row.Speaker.Gesture is not ("" or "hang" or "thighs" or "fold" or "akimbo" or "lean");

    /// <summary>Whether the line is about what he holds: he takes it, looks at it or moves with it. Otherwise his face is enough.</summary>
    private bool IsAboutHands(StageActor who)
    {
        if (who.Thing.Length == 0 || _row is not { } row)
        {
            return false;
        }

        PersonMark? mark = row.Who == who.Person ? row.Speaker : row.Others.FirstOrDefault(other => other.Person == who.Person);
        return mark != null && (mark.Thing.Length > 0 || mark.Gesture.Length > 0 || mark.Look == who.Thing);
    }

    private static Shot Beside(string name, Vector3 camera, Vector3 eyes, float high, Vector3 aside, float place, float up)
    {
        bool isRight = Vector3.Dot(Vector3.Cross(Vector3.UnitY, Maths.Level(eyes - camera)), aside) >= 0f;
        return new Shot(name, camera, eyes, high, new Vector2(isRight ? place : -place, up));
    }

    /// <param name="toListener">Towards whom the camera goes round, so that one sees the speaker's face and not his profile.</param>
    /// <param name="isNarrow">Whether it is taken from farther round, since there is no room before them, nor for the seats below.</param>
    private Shot Wide(string name, float width, float distance, Vector3 toListener = default, bool isNarrow = false)
    {
        // Between the outermost two, wherever the others stand: nobody is cut by the rim.
        Vector3 middle = Vector3.Zero;
        float lowest = float.MaxValue, highest = float.MinValue, height = 0f, widest = -1f;
        foreach (StageActor actor in _shown)
        {
            (lowest, highest, height) = (MathF.Min(lowest, actor.Eyes.Y), MathF.Max(highest, actor.Eyes.Y), height + actor.Eyes.Y / _shown.Count);
            foreach (StageActor other in _shown)
            {
                if (Vector3.Distance(actor.Eyes, other.Eyes) is var apart && apart > widest)
                {
                    (widest, middle) = (apart, (actor.Eyes + other.Eyes) * 0.5f);
                }
            }
        }

        middle.Y = height;

        // Who sits on the ground must not vanish behind his own words.
        width = MathF.Max(width, (highest - lowest) * FromTheGround);

        float around = isNarrow ? FartherAround : AroundToListener;

        // Nor does the rim cut the hair of whoever stands beside somebody who sits.
        const float Up = 0.24f, Rim = 0.86f, Hair = 0.18f;
        float high = width * 9f / 16f;
        if (!isNarrow && LowestSeat() is { } seat)
        {
            // Without what he sits on, whoever sits would seem to be a dwarf, and the other one a giant.
            high = MathF.Max(high, 2f * (highest + Hair - seat) / (Rim + AboveWords));
            width = high * 16f / 9f;
            return new Shot(name, middle + Maths.Normalize(_freeSide + around * toListener) * (width * distance), middle, high, new Vector2(0f, Rim - (highest - height + Hair) / (high * 0.5f)));
        }

        float up = MathF.Min(Up, Rim - (highest - height + Hair) / (high * 0.5f));
        return new Shot(name, middle + Maths.Normalize(_freeSide + around * toListener) * (width * distance), middle, high, new Vector2(0f, up));
    }

    /// <summary>The height of the lowest thing on which one of them sits beside others who stand.</summary>
    private float? LowestSeat()
    {
        const float Stool = 0.3f;
        float lowest = float.MaxValue;
        bool isMixed = false;
        foreach (StageActor actor in _shown)
        {
            isMixed |= !actor.IsSitting;
            lowest = actor.IsSitting ? MathF.Min(lowest, actor.Transform.Position.Y + Stool) : lowest;
        }

        return isMixed && lowest < float.MaxValue ? lowest : null;
    }

    /// <summary>How much farther aside the camera goes for somebody at the other's feet, who would vanish behind his jacket.</summary>
    private static float PastJacket(StageActor standing, StageActor below) => Math.Clamp(standing.Eyes.Y - below.Eyes.Y - OnStool, 0f, 0.6f);

    private float Width()
    {
        float widest = 0f;
        foreach (StageActor one in _shown)
        {
            foreach (StageActor other in _shown)
            {
                widest = MathF.Max(widest, Vector3.Distance(one.Transform.Position, other.Transform.Position));
            }
        }

        return widest;
    }
}
