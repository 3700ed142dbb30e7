using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Navigation;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests.Animals;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Voices;

namespace Corvane.Game.Interaction;

/// <summary>
/// The places that would serve the player now. Where several share the ground, one shows its prompt and has the interact key
/// to itself: whoever waits for what he carries, unless that is behind his back and he has reached what the kite hangs over, else
/// what he looks at. A quest is looked at sooner than a bench, what the kite hangs over sooner than its neighbours, and nobody is
/// meant who isn't in the picture.
/// </summary>
public sealed class PlacesInReach
{
    /// <summary>
    /// Degrees by which a quest's place may lie farther aside than another, by which what does the present step may lie farther
    /// aside than the rest of its quest, and by which what is offered may, so that the prompt doesn't flicker: farther while the
    /// player stands still and others walk about him.
    /// </summary>
    private const float ForQuests = 60f, ForPresent = 30f, ForKite = 90f, ForOffered = 15f, ForOfferedToWaiting = 30f;

    /// <summary>Degrees that a place has to make up for if one would have to take a step to it, and more if one only sees it from there.</summary>
    private const float ForStep = 75f, ForView = 120f;

    /// <summary>And a picture on the wall, though he stands right before it: whoever stands there too is sooner meant.</summary>
    private const float ForSight = 30f;

    /// <summary>Degrees for each metre: of two in a row the nearer one is meant.</summary>
    private const float ForMetre = 10f;

    /// <summary>Beyond all angles: who waits for what one carries, and what is offered only where nothing else is. And beyond that: what can't be seen.</summary>
    private const float Waiting = 1000f, Unseen = 3f * Waiting;

    /// <summary>So near what a quest wants next, boards, benches and counters keep the key free for it, and friends and doors that he doesn't look straight at.</summary>
    private const float AtGoal = 3f, BeforeGoal = 6f, Straight = 25f;

    /// <summary>Whoever runs, at so many metres a second, has that in mind already from farther away.</summary>
    private const float RunningToGoal = 9f, Runs = 3f;

    /// <summary>Whoever looks at something that he stands at looks no farther past its middle.</summary>
    private const float Facing = 40f;

    /// <summary>Whoever stands turns only his view: beyond so many degrees it tells what he looks at, and not where his feet point.</summary>
    private const float TurnsView = 20f;

    /// <summary>Somebody is in the picture who is so far before the lens, and no farther past its rim than this share of it; in full view he is so far within it.</summary>
    private const float BeforeLens = 0.4f, PastRim = 0.04f, WithinRim = 0.03f;

    /// <summary>Whoever speaks isn't at the picture's very edge.</summary>
    private const float AtRim = 0.08f;

    /// <summary>Degrees from where he looks to whoever is behind his back, and how near somebody is met there all the same.</summary>
    private const float AtBack = 110f, AtElbow = 1.5f;

    /// <summary>Whoever stands in the middle of a place looks at it, wherever he turns.</summary>
    internal const float Within = 0.5f;

    /// <summary>So much of the picture lies on each side of its middle part.</summary>
    private const float AsideOfMiddle = 0.3f;

    /// <summary>
    /// Whoever reads to the end with the interact key presses it once too often: for so many seconds after a talk nothing is
    /// offered, and for longer only what a quest wants and whom he has talked to, unless he has walked on.
    /// </summary>
    private const double AfterTalk = 0.6, Lingers = 1.4, Idles = 5.0;
    private const float WalksOn = 0.7f;

    /// <summary>
    /// Whoever presses the key so many metres before something that he sees goes there and does it, to benches, shops and doors from
    /// nearer, where the way on foot is at most so much longer. What the kite hangs over he speaks of from farther away, and for so long
    /// he has answered himself.
    /// </summary>
    private const float GoesThere = 7f, Strolls = 5f, WayRound = 4f, FewSteps = 12f;

    /// <summary>Whoever is straight before him is spoken to from so far away, sign or none.</summary>
    private const float SpeaksTo = 5.5f;

    /// <summary>So near he goes to what his step needs, or the kite hangs over, wherever he looks.</summary>
    private const float StepsThere = 2.5f;
    private const double BetweenWords = 2.5, BetweenAnswers = 0.6;

    /// <summary>Whether a quest's game has him is asked so often.</summary>
    private const double AsksForGame = 0.25;

    /// <summary>Slower than so many metres a second somebody stands, and looks at what is before him.</summary>
    private const float Stands = 0.4f;

    /// <summary>Whoever runs past somebody so many degrees aside doesn't mean him.</summary>
    private const float RunsPast = 60f;

    /// <summary>Whoever runs up to something and presses the key so many seconds before its sign means it.</summary>
    private const double TooEarly = 0.6;

    /// <summary>
    /// One sees only after a moment that something else has taken the key: until then he means what had it, unless that was only
    /// offered for want of anything else, or he runs up to what the quest wants. And whoever has just asked somebody, or worked at something, asks his neighbour
    /// once he has turned or gone to him.
    /// </summary>
    private const double SeesSign = 0.25, Notices = 0.5, StillMeans = 1.2, Listens = 3.0;
    private const float StandsStill = 0.05f, TurnsToIt = 4f;

    /// <summary>So near nobody has to take a step more, and whoever the step needs answers from any side.</summary>
    internal const float WithinReach = 2f;

    /// <summary>A game's errand that he stands at is no farther than this.</summary>
    private const float Earshot = 3.2f;

    /// <summary>
    /// Whoever stands so near before him is meant, with a sign or without, and right beside him also whoever he doesn't look at. Of
    /// several it is the nearest, where so many degrees aside count as a metre.
    /// </summary>
    private const float Company = 2.3f, ArmsLength = 1.6f, Beside = 115f, AsMetre = 60f, SameFloor = 1.2f, Eyes = 1.55f, ForCompanions = 1f;

    /// <summary>What has no sign yet gets one by the first press, for so many seconds; and a sign across the street is seen only after a moment.</summary>
    private const double PointsOut = 4.0, Sees = 0.35;

    /// <summary>So near before him somebody comes before a door behind his back, though that has a sign.</summary>
    private const float ChestToChest = 1.4f;

    /// <summary>Who stands before him is looked for so often; what lies so many metres behind that one, and no more degrees nearer to where he looks, isn't meant.</summary>
    private const double LooksAhead = 0.2;
    private const float BehindHim = 0.8f, InLine = 12f, Faded = 0.5f;

    /// <summary>Whoever has just said where the kite hangs isn't asked again for so many seconds.</summary>
    private const double HasSaid = 10.0;

    /// <summary>Where places have their names, and how the name of something to take begins.</summary>
    private const string Places = "Scene Name", Taken = "TAKE_";

    private readonly Host _host;
    private readonly UIRegistry _uiRegistry;
    private readonly GameManager _game;
    private readonly IPlayerService _players;
    private readonly QuestDirectionIndicatorService _waypoint;
    private readonly DialogueNotices _notices;
    private readonly ICombatModeService _fights;
    private readonly UserInterface _controls;
    private readonly List<Interactable> _places = [];
    private readonly NavigationPath _way = new();
    private readonly List<PersonFigure> _people = [];

    /// <summary>Who stands before him, and who has just come there and may only walk past.</summary>
    private PersonFigure? _ahead, _comes;
    private double _looksAheadAt, _lastInView;

    /// <summary>For so many seconds the key means what somebody has just brought him, unless he goes so many metres away from it.</summary>
    private const double Awaits = 8.0;
    private const float TurnsAway = 2f;

    private Interactable? _early, _used, _talkedWith, _before, _pointedOut, _brought;
    private double _broughtAt;
    private float _broughtWithin;
    private double _changedAt = double.NegativeInfinity, _usedAt = double.NegativeInfinity, _stillSince, _pointedOutAt;
    private Vector3 _stillAt, _stillLook;
    private bool _hasTalked, _isRepeated, _isWorked, _isInGame, _areHandsFull;
    private double _asksForGameAt;
    private PersonFigure? _hasAnswered;
    private double _answeredAt = double.NegativeInfinity;
    private double _talkedAt = double.NegativeInfinity, _endedAt, _wondersAt, _speaksAt, _soughtAt = double.NegativeInfinity;
    private Vector3 _talkedFrom, _soughtFrom, _usedFrom;

    /// <summary>When he last pressed for something that was over already.</summary>
    private double _hammeredAt = double.NegativeInfinity;

    /// <summary>Where he stood last, and where the picture looked then.</summary>
    private Vector3 _stood, _saw;

    public PlacesInReach(Host host, UIRegistry screens, GameManager game, UserInterface controls, IPlayerService players, QuestDirectionIndicatorService kite, DialogueNotices talks, ICombatModeService fights)
    {
        (_host, _uiRegistry, _game, _players, _waypoint, _notices, _fights, _controls) = (host, screens, game, players, kite, talks, fights, controls);
        players.Interest = () => Offered?.LookedAt ?? _waypoint.ActiveGoal;
        controls.Actions[Actions.Player]["Interact"].Performed += _ => Use();
        game.OnInteract += Use;
        talks.Finished += () => (_hasTalked, _talkedAt, _endedAt) = (true, double.NaN, host.Time.Now);
        talks.Started += () => (_talkedWith, _used) = (_used, null);
    }

    /// <summary>Whether the player is busy with something that wants his legs: then the key does nothing anywhere.</summary>
    internal bool AreClosed { get; set; }

    /// <summary>The same in the silence after a last scene: whoever still reads on with the key opens no wardrobe by it.</summary>
    private bool IsKeyIdle => AreClosed || _notices.IsSilenceKept;

    public Interactable? Offered { get; private set; }

    /// <summary>Takes what he has in his hands where it belongs, if that is near, whoever stands beside him; false if it isn't.</summary>
    internal Func<bool>? TakesThere { get; set; }

    /// <summary>He has pressed the key where nothing answers it.</summary>
    public event Action? Sought;

    /// <summary>Where he looks: ahead, or where he has turned his view since he stopped.</summary>
    internal Vector3 Look
    {
        get
        {
            if (_players.PlayerTransform is not { } player)
            {
                return Vector3.UnitZ;
            }

            Vector3 sees = _host.Cameras.Main is { } camera ? Maths.Level(camera.View.Forward) : player.Forward;
            if (Vector3.DistanceSquared(player.Position, _stood) > 0.0001f)
            {
                (_stood, _saw) = (player.Position, sees);
            }

            return Maths.Angle(sees, _saw) > TurnsView ? sees : Maths.Level(player.Forward);
        }
    }

    /// <summary>Whether the key may do something there yet.</summary>
    internal bool IsReady(Interactable place, double now)
    {
        if (IsKeyIdle || MustWait(place) || ((place.interactionType == InteractionType.TELEPORT || (_isWorked && place is { IsPastime: true, ComesFirst: false })) && place != _used && IsStillAtLast(now) && !IsUnderKite(place)))
        {
            return false;
        }

        bool hasJustTalked = HasJustTalked(now), isMeant = place.ComesFirst || IsUnderKite(place);
        double since = now - _talkedAt;

        // Nobody who has only pressed once more than somebody had to say stands in a shop, speaks to the next one, or is taken away by a bus.
        bool canWait = place.IsPastime || (place.interactionType is InteractionType.DIALOGUE or InteractionType.TELEPORT && place != _talkedWith && since < Listens);
        return hasJustTalked ? (isMeant || place == _talkedWith) && since >= AfterTalk : isMeant || HasWalkedOn(now) || !canWait;
    }

    /// <summary>Whether he stands where he has just done something with the key, and that is over: what would take him away from there waits a moment, and after work that took several presses a screen does too.</summary>
    private bool IsStillAtLast(double now) => _used is { IsPlayerInRange: false } && now - Math.Max(_usedAt, _hammeredAt) < Listens && Vector3.Distance(Here, _usedFrom) < WalksOn;

    /// <summary>In the middle of a quest's game the key is the game's: nobody takes a bus with a guest's plate in his hand.</summary>
    private bool MustWait(Interactable place) => place is { ComesFirst: false } && IsInGame && (place.IsErrand || (_areHandsFull && place is { IsPerson: true, IsAwaited: false, TakesPartInStep: false })) && !IsUnderKite(place);

    private bool IsInGame
    {
        get
        {
            if (_host.Time.Now >= _asksForGameAt && _players.PlayerTransform is { } player)
            {
                QuestWorldSpawner? quests = _host.Services.Resolve<QuestWorldSpawner>();
                (_asksForGameAt, _areHandsFull) = (_host.Time.Now + AsksForGame, quests?.HasHisHands == true);
                _isInGame = _areHandsFull || quests?.IsInGame(player.Position) == true;
            }

            return _isInGame;
        }
    }

    /// <summary>Whether his key may still be meant for a talk that is over.</summary>
    private bool HasJustTalked(double now)
    {
        if (double.IsNaN(_talkedAt))
        {
            // The picture may still have belonged to the scene for a while, but not for ever: he may have come far past nothing.
            (_talkedAt, _talkedFrom) = (now - _endedAt > Idles ? _endedAt : now, Here);
        }

        double since = now - _talkedAt;
        _hasTalked &= since < AfterTalk || (since < Lingers && !HasWalkedOn(now));
        return _hasTalked;
    }

    private bool HasWalkedOn(double now) => now - _talkedAt >= Idles || Vector3.Distance(Here, _talkedFrom) >= WalksOn;

    private Vector3 Here => _players.PlayerTransform?.Position ?? default;

    internal void Add(Interactable place)
    {
        _places.Add(place);
        Choose();
    }

    internal void Remove(Interactable place)
    {
        _pointedOut = place == _pointedOut ? null : _pointedOut;
        _brought = place == _brought && !place.IsActiveAndEnabled ? null : _brought;
        _places.Remove(place);
        Choose();
    }

    /// <summary>Nothing answers that has no sign. Only what the kite hangs over has one already, and whoever comes straight up to somebody, or has found himself what his step is about, needs none.</summary>
    private void Answer(Interactable place)
    {
        if (place == Offered || IsUnderKite(place) || IsSpokenTo(place) || IsFound(place))
        {
            GoTo(place);
        }
        else
        {
            (_pointedOut, _pointedOutAt) = (place, _host.Time.Now);
            Choose();
        }
    }

    private bool IsSpokenTo(Interactable place) => place is { IsPerson: true, interactionType: InteractionType.DIALOGUE } && (place.ComesFirst || !IsInGame) && IsWithin(place, SpeaksTo)
        && Maths.Angle(Look, Maths.Level(place.LookedAt - Here)) < Straight;

    private bool IsFound(Interactable place) => place.IsSought && IsWithin(place, SpeaksTo) && IsInFullView(place) && Maths.Angle(Look, Maths.Level(place.MeantAt - Here)) < Facing;

    private bool IsPointedOut(Interactable place) => _host.Time.Now - _pointedOutAt < PointsOut && place is { IsActiveAndEnabled: true, IsReady: true } && IsWithin(place, FewSteps) && IsVisible(place);

    /// <summary>Somebody has brought him something that he has called for: the key means that, whoever stands nearer.</summary>
    internal void Bring(Interactable place)
    {
        (_brought, _broughtAt, _broughtWithin) = (place, _host.Time.Now, Maths.Level(place.MeantAt - Here).Length() + TurnsAway);
        Choose();
    }

    /// <summary>What somebody has just brought him.</summary>
    internal Interactable? Brought => _host.Time.Now - _broughtAt < Awaits && _brought is { IsActiveAndEnabled: true, IsReady: true } place && IsWithin(place, _broughtWithin) ? place : null;

    /// <summary>Looks again which one is meant: he turns, and takes things into his hands.</summary>
    internal void Choose()
    {
        WatchStance();
        WatchPeople();
        Interactable? meant = null;
        float least = float.PositiveInfinity;

        // Whoever scrubs a wall doesn't chat with his neighbour by the same key.
        bool isAtGoal = IsAtGoal || IsGoalOffered, isBusy = _players.PlayerManager is { IsHeldByOthers: true, IsRiding: false, IsSitting: false };
        for (int i = _places.Count - 1; i >= 0; i--)
        {
            if ((isBusy && _places[i] is { HasHisEyes: false } other && (!other.ComesFirst || other is { IsPerson: true, IsAwaited: false, DoesStep: false })) || IsPassedOver(_places[i], isAtGoal))
            {
                continue;
            }

            float aside = _places.Count == 1 ? 0f : AsideOf(_places[i]);
            if (aside < least)
            {
                (meant, least) = (_places[i], aside);
            }
        }

        meant = Brought ?? meant ?? (_pointedOut is { } shown && IsPointedOut(shown) ? shown : null);
        if (meant != Offered)
        {
            if (meant != null && (meant.DoesStep || IsUnderKite(meant)) && _players.PlayerManager is { Speed: > Stands })
            {
                _before = null;
            }
            else if (_host.Time.Now - _changedAt > Notices)
            {
                _before = Offered is not { ComesLast: true } ? Offered : null;
            }

            _changedAt = _host.Time.Now;
            Offered = meant;
            Show();
        }

        if (_early != null && (_early != Offered || _host.Time.Now - _changedAt >= Sees))
        {
            (Interactable early, _early) = (_early, null);
            if (early == Offered)
            {
                Use();
            }
            else if (early.IsActiveAndEnabled && _host.Time.Now >= _wondersAt)
            {
                // He has run past it.
                _wondersAt = _host.Time.Now + BetweenWords;
                SayAloud("REACH_STEPS", NameOf(early));
            }
        }

        if (Offered is { } seen && _host.Time.Now - _soughtAt < TooEarly && Vector3.Distance(_soughtFrom, _stillAt) > WalksOn && (IsUnderKite(seen) || (seen.interactionType != InteractionType.TELEPORT && !seen.IsMeantOnSight)))
        {
            _soughtAt = double.NegativeInfinity;
            Use();
        }
    }

    /// <summary>Whether somebody wouldn't mean it here, near as it is.</summary>
    private bool IsPassedOver(Interactable place, bool isAtGoal) =>
        !place.HasHisEyes && ((isAtGoal && IsBesideGoal(place)) || CanWait(place) || GivesWay(place) || IsNeighbour(place) || !IsInPicture(place) || IsBehindSomebody(place) || IsHidden(place));

    /// <summary>
    /// Whether somebody else stands right before him: then he doesn't mean who is farther away, nor a door or a bed behind him that the
    /// kite hangs over, nor anything else of a quest that he doesn't look at.
    /// </summary>
    private bool IsBehindSomebody(Interactable place)
    {
        if (place.IsAwaited || !IsStillAhead(_ahead) || place.IsAbout(_ahead!))
        {
            return false;
        }

        Vector3 there = Maths.Level(place.MeantAt - Here), before = Maths.Level(_ahead!.Transform.Position - Here);
        float aside = Maths.Angle(Look, there), past = aside - Maths.Angle(Look, before);
        bool isKite = IsUnderKite(place), isGoal = isKite || place.ComesFirst || place.DoesStep, isDoor = place.interactionType == InteractionType.TELEPORT, canWait = isDoor || place.IsPastime;

        // Whoever has just got up from a bench has his back to it, and means it all the same.
        if (canWait && !isKite && place != _used && aside > Facing && before.Length() < ChestToChest)
        {
            return true;
        }

        // Nor does whoever has just been shown to whom he has to speak mean one in the queue before him, or whoever has just heard where to sit the one who said so.
        if (isKite && IsInFullView(place) && ((!canWait && before.Length() > ArmsLength) || HasJustAnswered(_ahead)))
        {
            return false;
        }

        return there.Length() > before.Length() + BehindHim
            && (!isGoal ? (isDoor || there.Length() > Company || (place is { IsPastime: true, HasFront: false } && before.Length() < ArmsLength)) && past > -InLine
                : canWait ? (there.Length() > AtGoal || (!isDoor && before.Length() < ArmsLength)) && past > -InLine
                : past > Straight && (there.Length() > AtGoal || before.Length() < ChestToChest));
    }

    /// <summary>Whether somebody else stands between him and the lens: his sign would hang over that one's head.</summary>
    private bool IsHidden(Interactable place)
    {
        if (!place.IsPerson || !place.IsAcross || IsUnderKite(place) || _host.Cameras.Main is not { } camera)
        {
            return false;
        }

        Vector3 eye = camera.View.Position, way = Maths.Level(place.LookedAt - eye), sight = Maths.Normalize(way);
        bool isHidden = false;
        for (int i = 0; i < _people.Count && !isHidden; i++)
        {
            isHidden = _people[i] is { IsDestroyed: false, IsActiveAndEnabled: true, Gone: < Faded } one && Maths.Level(one.Transform.Position - eye) is var there && Vector3.Dot(there, sight) is var before
                && before > 0f && before < way.Length() - BehindHim && (there - sight * before).Length() < HidesWithin && !place.IsAbout(one);
        }

        // Whoever walks past takes nobody's sign.
        if (place != Offered)
        {
            return isHidden;
        }

        _lastInView = isHidden ? _lastInView : _host.Time.Now;
        return _host.Time.Now - _lastInView > Notices;
    }

    private void WatchPeople()
    {
        if (_host.Time.Now < _looksAheadAt)
        {
            return;
        }

        _looksAheadAt = _host.Time.Now + LooksAhead;
        _people.Clear();
        _host.World.FindAll(_people);
        _people.RemoveAll(static one => one.Object.GetAbove<PlayerManager>(true) != null);
        PersonFigure? nearest = null;
        float least = Company;
        foreach (PersonFigure one in _people)
        {
            if (IsStillAhead(one) && Maths.Level(one.Transform.Position - Here).Length() is var away && away < least)
            {
                (nearest, least) = (one, away);
            }
        }

        (_ahead, _comes) = (nearest == _comes ? nearest : null, nearest);
    }

    private bool IsStillAhead(PersonFigure? one) => one is { IsDestroyed: false, IsActiveAndEnabled: true, Gone: < Faded } && Maths.Level(one.Transform.Position - Here) is var way && way.Length() is > 0.01f and < Company
        && MathF.Abs(one.Transform.Position.Y - Here.Y) < SameFloor && Maths.Angle(Look, way) < Straight;

    private bool IsAtGoal => _waypoint.ActiveGoal is { } goal && _players.PlayerManager is { } player && Maths.Level(goal - player.Transform.Position).Length() < (player.Speed > Runs ? RunningToGoal : AtGoal);

    private bool IsBeforeGoal => _waypoint.ActiveGoal is { } goal && Maths.Level(goal - Here) is var way && way.Length() < AtGoal && Maths.Angle(Look, way) < AtBack;

    /// <summary>Whoever has stopped at a counter and looks over it means that, though the way on is just beside it.</summary>
    private bool IsBesideGoal(Interactable place) => place is { IsPastime: true, ComesFirst: false } && !IsUnderKite(place) && !(IsStoodBefore(place) && IsGoalAside);

    private bool IsGoalAside => _waypoint.ActiveGoal is not { } goal || Maths.Angle(Look, Maths.Level(goal - Here)) > Facing;

    private bool IsStoodBefore(Interactable place) => place is { HasFront: true, IsStepAhead: false } && _players.PlayerManager is { Speed: < Stands } && Maths.Angle(Look, Maths.Level(place.MeantAt - Here)) < Straight;

    /// <summary>Whether it is a door, and he stands at something that he looks at rather than at the door.</summary>
    private bool GivesWay(Interactable place)
    {
        if (place.interactionType != InteractionType.TELEPORT || _places.Count == 1 || _players.PlayerTransform is not { } player)
        {
            return false;
        }

        // Whoever stands in a door looks into it, out of it or past it.
        Vector3 way = Maths.Level(place.MeantAt - player.Position), through = place.Transform.Forward;
        float past = way.Length() > Within ? Maths.Angle(Look, way) : MathF.Min(Maths.Angle(Look, through), Maths.Angle(Look, -through));
        for (int i = 0; i < _places.Count; i++)
        {
            if (_places[i] is { ComesBeforeDoors: true } other && Maths.Level(other.MeantAt - player.Position) is var there
                && (there.Length() < Within || (Maths.Angle(Look, there) is var aside && aside < Facing && aside < past)))
            {
                return true;
            }
        }

        return false;
    }

    private bool IsGoalOffered
    {
        get
        {
            for (int i = 0; i < _places.Count; i++)
            {
                if (IsUnderKite(_places[i]))
                {
                    return true;
                }
            }

            return false;
        }
    }

    private float AsideOf(Interactable place)
    {
        float away = 0f, turn = 0f;
        if (_players.PlayerTransform is { } player && Maths.Level(place.MeantAt - player.Position) is var way && way.Length() > Within)
        {
            (away, turn) = (way.Length(), Maths.Angle(Look, way));
        }

        // Whoever has almost come to what the kite hangs over doesn't mean those who stand before it, and nobody means what he can't see instead.
        bool isGoal = IsUnderKite(place), isStraight = isGoal && turn < Straight, isAhead = isStraight && away < AtGoal, isUnseen = away > Within && !IsVisible(place);

        // Whoever walks up to what the kite hangs over, and has its sign already, passes tables on his way.
        bool isOnWay = isGoal && place == Offered && turn < Facing && _players.PlayerManager is { Speed: > Stands };

        // Nor does whoever brings somebody at a table his plate mean who sits before him.
        bool isServed = isStraight && away > Within && place is { IsPerson: true, DoesStep: true };
        return turn + away * ForMetre - (isServed || (!place.IsAcross && ((place.IsAwaited && (turn < AtBack || !IsGoalOffered)) || (place.MayBeTried && turn < Facing))) ? Waiting : 0f) - (place.ComesFirst ? ForQuests : 0f) - (place.DoesStep ? ForPresent : 0f) - (isGoal ? ForKite : 0f)
            + (!place.ComesLast ? 0f : IsStoodBefore(place) ? ForSight : Waiting) + (isUnseen ? Unseen : 0f) + (place.IsStepAhead && !isAhead ? ForStep : 0f) + (place.IsAcross && !isAhead && !isOnWay ? ForView : 0f) - (place != Offered ? 0f : _host.Time.Now - _stillSince > Notices ? ForOfferedToWaiting : ForOffered);
    }

    /// <summary>The door that the kite leads to, where the quest goes on behind it: one goes there as one goes to somebody.</summary>
    private Vector3? DoorOnWay
    {
        get
        {
            for (int i = 0; i < _places.Count; i++)
            {
                if (_places[i].interactionType == InteractionType.TELEPORT && IsUnderKite(_places[i]))
                {
                    return _places[i].MeantAt;
                }
            }

            return null;
        }
    }

    /// <summary>Whether somebody only stands beside the way to what a quest wants next, or something lies there for another quest. Who wants to leave instead goes up to the door, and the kite right behind a friend's head isn't his.</summary>
    private bool CanWait(Interactable place)
    {
        // Whoever only comes along stands before him everywhere, also a step before the bus.
        if (place is { ComesAlong: true, IsAwaited: false, TakesPartInStep: false } && IsBeforeGoal && !IsUnderKite(place))
        {
            return true;
        }

        if (place is not { IsAwaited: false, TakesPartInStep: false } or not ({ WantsLook: true } or { ComesFirst: true }) || IsUnderKite(place) || (_waypoint.ActiveGoal ?? DoorOnWay) is not { } goal || _players.PlayerTransform is not { } player)
        {
            return false;
        }

        Vector3 way = Maths.Level(goal - player.Position), there = Maths.Level(place.MeantAt - player.Position);
        float left = way.Length(), toGoal = Maths.Angle(Look, way), aside = Maths.Angle(Look, there);

        // Whoever has stopped right at it, with his back to where he has to go, has come for it; and so has who is to go there.
        if (there.Length() < Within || Maths.Level(goal - place.MeantAt).Length() < Earshot * 0.5f || (there.Length() < AtElbow && toGoal > Facing && _players.PlayerManager is { Speed: < Stands }))
        {
            return false;
        }

        bool isFriendBefore = place is { WantsLook: true, IsPerson: true } && toGoal < Straight && there.Length() > AtElbow;
        return isFriendBefore ? left < RunningToGoal : left < BeforeGoal && (aside > Straight || aside > toGoal || place is { interactionType: InteractionType.TELEPORT, IsStepAhead: true });
    }

    /// <summary>Nobody speaks to somebody whom he doesn't see, whom he runs past, or on whom he turns his back without wanting anything from him.</summary>
    private bool IsInPicture(Interactable place)
    {
        if (!place.IsPerson || _players.PlayerManager is not { } player)
        {
            return true;
        }

        Vector3 way = Maths.Level(place.LookedAt - player.Transform.Position);
        if (IsUnderKite(place) || way.Length() < (place.TakesPartInStep ? WithinReach : AtElbow))
        {
            return IsSeen(place, PastRim);
        }

        return IsInFullView(place) && Maths.Angle(Look, way) is var aside && (place.IsAwaited || aside < AtBack) && (player.Speed < Runs || aside < RunsPast);
    }

    /// <summary>Whether the player has it before his eyes, wherever his feet point.</summary>
    internal bool IsInFullView(Interactable place) => IsSeen(place, -WithinRim);

    /// <summary>Whether he looks right at it, wherever his feet point.</summary>
    internal bool IsInMiddle(Interactable place) => IsSeen(place, -AsideOfMiddle);

    /// <summary>Whether any of it is in the picture. Whoever stands right before the lens has made way for it.</summary>
    private bool IsVisible(Interactable place) => _host.Cameras.Main is not { } camera || (place is not { IsPerson: true, IsFaded: true }
        && camera.WorldToShare(place.MeantAt + Vector3.UnitY) is { Z: > 0f } share && share.X > -PastRim && share.X < 1f + PastRim);

    private bool IsSeen(Interactable place, float pastRim) => IsSeen(place.LookedAt, pastRim);

    private bool IsSeen(Vector3 place, float pastRim) => _host.Cameras.Main is not { } camera
        || (camera.WorldToShare(place + Vector3.UnitY) is { Z: > BeforeLens } share && share.X > -pastRim && share.X < 1f + pastRim);

    internal bool IsUnderKite(Interactable place) => (_waypoint.ActiveTarget is { } target && (target == place.Transform || target == place.StandsFor || target.Parent == place.Transform || target == place.Transform.Parent))
        || (_waypoint.ActivePosition is { } way && Vector3.Distance(way, place.Transform.Position) < Within);

    /// <summary>Says again what the key does, for a place where that has changed.</summary>
    internal void Refresh(Interactable place)
    {
        if (place == Offered)
        {
            Show();
        }
    }

    /// <summary>One press does one thing.</summary>
    private void Use()
    {
        if (_players.PlayerManager is { IsMovingToPosition: true })
        {
            return;
        }

        if (_host.World.Find<DayTransitionUI>()?.PutAway() == true)
        {
            _game.TryClaimInteract();
            return;
        }

        if (IsLastOver || (_used is { IsPlayerInRange: false } && _host.Time.Now - _hammeredAt < StillMeans))
        {
            _hammeredAt = _host.Time.Now;
        }

        // Nobody wants to be outside because of a sign that has just gone.
        if (StillMeant is { } seen)
        {
            if (_game.TryClaimInteract())
            {
                Remember(seen);
                seen.Interact(null);
            }
        }
        else if (Offered is { } hidden && IsUnseen(hidden))
        {
            if (CanLookRound)
            {
                Wonder();
            }
        }
        else if (AreClosed && Offered == null)
        {
            AnswerInGame();
        }
        else if (Offered is { } next ? IsForLast(next) : _isRepeated && IsLastOver)
        {
            _game.TryClaimInteract();
        }
        else if (Offered is { IsAcross: true } far && !IsUnderKite(far) && !IsSpokenTo(far) && _host.Time.Now - _changedAt < Sees)
        {
            // He can't have seen that sign yet: once he has, it is meant.
            _early = _game.TryClaimInteract() ? far : null;
        }
        else if (Offered is { WayThere: null } place && place != _pointedOut && place != _brought)
        {
            if (_game.TryClaimInteract())
            {
                Remember(place);
                Vector3? speaker = place.AnswersFrom;
                if (place.Interact(null))
                {
                    LookAt(place, speaker);
                }
            }
        }
        else if (Offered is { } sought && CanGo)
        {
            if (_game.TryClaimInteract())
            {
                GoTo(sought);
            }
        }
        else if (Offered == null && CanLookRound)
        {
            Wonder();
        }
        else if (Offered == null && _fights.GetCurrentCombatState() == CombatModeState.InCombat && !_fights.IsCombatModeForced() && _game.TryClaimInteract())
        {
            // With his fists up he does nothing else, and nobody is there to hit.
            _fights.ExitCombat();
        }
    }

    /// <summary>He has to run now: whoever is before him has a word for him, and else he says so.</summary>
    private void AnswerInGame()
    {
        if (Somebody(Company, RunsPast) is { } person)
        {
            Speaks(person);
        }
        else if (_host.Time.Now >= _wondersAt)
        {
            _wondersAt = _host.Time.Now + BetweenWords;
            SayAloud("REACH_LATER");
        }
    }

    /// <summary>Whoever is spoken to is seen: between the player and the lens he would have made way, and behind the player he would be hidden. Of a thing he speaks himself, and only turns to it.</summary>
    private void LookAt(Interactable place, Vector3? answers)
    {
        if (answers == null && place.HasFront && _notices.Running == null)
        {
            _players.PlayerManager?.Animator?.Face(place.LookedAt);
        }

        if (answers is not { } speaker || _players.PlayerManager is not { } player || _host.Cameras.Main is not { } camera || _notices.Running != null)
        {
            return;
        }

        player.Animator?.Face(speaker);
        Vector3 way = Maths.Level(speaker - player.Transform.Position), eye = Maths.Level(speaker - camera.View.Position);
        Vector3 past = Maths.Level(player.Transform.Position - camera.View.Position), sight = Maths.Normalize(eye);
        bool isHidden = Vector3.Dot(way, camera.View.Forward) > 0f ? (past - sight * Vector3.Dot(past, sight)).Length() < HidesWithin : way.Length() < Company;
        if (isHidden || place.IsFaded || !IsSeen(speaker, -AtRim))
        {
            player.Show(speaker);
        }
    }

    /// <summary>Whether he runs, and can't know yet that there is something to sit on or to pick up.</summary>
    private bool IsUnseen(Interactable place) => place.IsMeantOnSight && !IsUnderKite(place) && _players.PlayerManager is { Speed: > Stands } && (place != Offered || _host.Time.Now - _changedAt < Sees);

    /// <summary>What had the sign until a moment ago: whoever presses now has read that one.</summary>
    private Interactable? StillMeant => Offered != null && _before.IsAlive() && _host.Time.Now - _changedAt < SeesSign && _before is { IsPlayerInRange: true, WayThere: null, interactionType: not InteractionType.TELEPORT } ? _before : null;

    /// <summary>Whether the key does what is offered already. Until then its sign isn't shown: it would promise something else.</summary>
    internal bool IsOfferedMeant => Offered is not { } place || (StillMeant == null && !IsUnseen(place));

    private void WatchStance()
    {
        if (_players.PlayerManager is { IsMovingToPosition: true })
        {
            // He only goes there for what he has pressed the key for.
            _usedFrom = Here;
        }

        if (_players.PlayerTransform is { } player && (Vector3.Distance(player.Position, _stillAt) > StandsStill || Maths.Angle(Look, _stillLook) > TurnsToIt))
        {
            (_stillSince, _stillAt, _stillLook) = (_host.Time.Now, player.Position, Look);
        }
    }

    /// <summary>Whoever presses again for the same thing so soon works at it, and presses once more when it is done.</summary>
    private void Remember(Interactable place) =>
        (_isRepeated, _isWorked, _used, _usedAt, _usedFrom) = (place == _used && _host.Time.Now - _usedAt < StillMeans, place == _used, place, _host.Time.Now, Here);

    /// <summary>Work is done that was going on by itself too: a press that comes now was still meant for it.</summary>
    internal void EndWork(Interactable place) => (_isRepeated, _used, _usedAt, _usedFrom) = (true, place, _host.Time.Now, Here);

    /// <summary>Whether he is still hammering the key for something that is over now.</summary>
    private bool IsForLast(Interactable place) => IsLastOver && _used != place && !place.DoesStep && !IsUnderKite(place)
        && _controls.Actions.IsHammeredSince(_host.Time.RealNow - (_host.Time.Now - _usedAt));

    private bool IsLastOver => _used is { IsPlayerInRange: false } && _host.Time.Now - _usedAt < StillMeans;

    /// <summary>Whether he only stands beside somebody who is just answering, or beside work that one hammers the key for.</summary>
    private bool IsNeighbour(Interactable place) => place is { interactionType: InteractionType.DIALOGUE, IsAwaited: false, IsHandedTo: false } && _used != null && _used != place
        && _stillSince <= _usedAt && _host.Time.Now - _usedAt < Listens && !IsUnderKite(place);

    /// <summary>Half as wide as the player's back.</summary>
    private const float HidesWithin = 0.3f;

    /// <summary>So many times as fast as to a chair he goes to what he has pressed the key for.</summary>
    private const float Haste = 3f;

    private void GoTo(Interactable place)
    {
        Remember(place);
        PlayerManager player = _players.PlayerManager!;
        if (place.WayThere is { } there)
        {
            place.Await();
            player.MoveToPosition(there, Ask, Haste);
        }
        else
        {
            Ask();
        }

        void Ask()
        {
            // It is still his press that is answered: nobody's words come first.
            _game.TryClaimInteract();
            Vector3? speaker = place.AnswersFrom;
            if (place.IsPerson && !place.IsReady)
            {
                // Meanwhile he has got something else to do.
                _ = place.Reply() || (Somebody(SpeaksTo, Facing) is { } person && Speaks(person));
            }
            else if (place.AnswerAtOnce())
            {
                LookAt(place, speaker);
            }
            else
            {
                // He has gone there for it: something has to come of that.
                SayAloud("REACH_LATER");
            }
        }
    }

    private bool CanLookRound => CanGo && !HasJustTalked(_host.Time.Now);

    /// <summary>What has a sign right after a talk has waited long enough.</summary>
    private bool CanGo => !IsKeyIdle && !_game.IsLoading && !_game.IsInteractionLocked && !_game.IsInMinigame && !_fights.IsCombatModeEnabled
        && _players.PlayerManager is { IsRiding: false, IsSitting: false, IsHeldByOthers: false };

    /// <summary>
    /// Without a sign he goes to what the kite hangs over and does it there; anything else that he sees before him gets its sign, and is
    /// meant by the next press. Where there is nothing that he could go to, whoever stands before him answers, else he says what is next.
    /// Nobody is taken through a door that he doesn't see.
    /// </summary>
    private void Wonder()
    {
        if (BeginsFight())
        {
            return;
        }

        if (TakesThere?.Invoke() == true)
        {
            _game.TryClaimInteract();
            return;
        }

        Interactable? aimed = Aimed(), next = aimed ?? AtHand() ?? Nearest();
        next = next is { interactionType: InteractionType.TELEPORT } && next != aimed && !IsUnderKite(next) && !IsInFullView(next) ? null : next;
        bool isAtHand = next != null && (next == aimed || IsBeside(next) || ((next.DoesStep || IsUnderKite(next)) && IsWithin(next, StepsThere) && IsOnFoot(Here, next)));
        if (Somebody(Company, RunsPast) is { } person && (!(isAtHand && IsRather(next!, person)) || (next is { IsPastime: true } && next.IsAbout(person))))
        {
            Speaks(person);
            return;
        }

        if (!isAtHand && IsAnsweredByThing)
        {
            return;
        }

        if (isAtHand)
        {
            if (_game.TryClaimInteract())
            {
                Answer(next!);
            }

            return;
        }

        if (Offered != null)
        {
            // Its sign has come up while he ran: it is meant as soon as he has seen that.
            _early = _game.TryClaimInteract() ? Offered : null;
            return;
        }

        if (next == null && AtElbowOf() is { } beside)
        {
            _game.TryClaimInteract();
            Answer(beside);
            return;
        }

        Sought?.Invoke();
        (_soughtAt, _soughtFrom) = (_host.Time.Now, Here);
        bool isNextFaced = next != null && Maths.Angle(Look, Maths.Level(next.MeantAt - Here)) <= Facing;
        // Where there is nothing else, he means whoever is beside him.
        PersonFigure? farther = Somebody(ArmsLength, Beside) ?? (isNextFaced && (next!.DoesStep || IsUnderKite(next)) ? null : Somebody(SpeaksTo, Straight)) ?? (next == null ? Somebody(Company, Beside) : null);
        if (farther != null ? Speaks(farther) : IsAnsweredByAnimal || _host.Time.Now < _wondersAt)
        {
            return;
        }

        _wondersAt = _host.Time.Now + BetweenWords;
        if (next != null)
        {
            SayAloud("REACH_STEPS", NameOf(next));
        }
        else if (_isInGame && IsAtErrand)
        {
            SayAloud("REACH_LATER");
        }
        else
        {
            SayAloud((_waypoint.ActiveGoal is { } goal && Maths.Level(goal - Here).Length() < FewSteps) || AllWithin(FewSteps).Any(place => place.IsSought && IsInFullView(place)) ? "REACH_NEARER" : "REACH_NOTHING");
        }
    }

    /// <summary>Whether he means what he could go to, and not whoever stands before him: because it is nearer, or a quest's and he looks straight at it.</summary>
    private bool IsRather(Interactable place, PersonFigure person)
    {
        Vector3 there = Maths.Level(place.MeantAt - Here), before = Maths.Level(person.Transform.Position - Here);
        return place.IsAbout(person) || there.Length() < before.Length() || (IsUnderKite(place) && HasJustAnswered(person))
            || ((place.ComesFirst || place.DoesStep || IsUnderKite(place)) && Maths.Angle(Look, there) is var aside && (IsCompanion(person) ? aside < Facing : aside < (IsUnderKite(place) && place.IsPerson ? Facing : Straight) && aside < Maths.Angle(Look, before)));
    }

    private bool HasJustAnswered(PersonFigure person) =>
        (_hasAnswered == person && _host.Time.Now - _answeredAt < HasSaid) || (_used is { IsDestroyed: false } asked && _host.Time.Now - _usedAt < HasSaid && asked.IsAbout(person));

    /// <summary>Whether he only comes along, and so stands before the player wherever that one goes.</summary>
    private bool IsCompanion(PersonFigure person) => FindCompanions().Exists(place => place.IsAbout(person));

    private List<Interactable> FindCompanions()
    {
        List<Interactable> companions = [];
        _host.World.FindAll(companions);
        companions.RemoveAll(static place => place is not { IsPerson: true, ComesLast: true });
        return companions;
    }

    /// <summary>Somebody answers his press at once: a seller sells, whoever has a word of his own says that, and the rest what one says to a stranger.</summary>
    private bool Speaks(PersonFigure person)
    {
        if (!_game.TryClaimInteract() || _host.Time.Now < _speaksAt)
        {
            return true;
        }

        _speaksAt = _host.Time.Now + BetweenAnswers;
        (_hasAnswered, _answeredAt) = (person, _host.Time.Now);
        List<Interactable> all = [];
        _host.World.FindAll(all);
        Interactable? his = all.Find(place => place.IsActiveAndEnabled && place.IsAbout(person));
        return (his is { IsPastime: true } && his.AnswerAtOnce()) || his?.Reply() == true || _host.World.Find<TownVoices>()?.Answer(person) == true;
    }

    /// <summary>Who is nearest before the player, and not behind a wall. Whoever only comes along is meant where nobody else is.</summary>
    private PersonFigure? Somebody(float within, float aside)
    {
        List<PersonFigure> people = [];
        _host.World.FindAll(people);
        Vector3 from = Here, look = Look;
        List<Interactable> companions = FindCompanions();
        people.RemoveAll(one => !(one.IsActiveAndEnabled && Maths.Level(one.Transform.Position - from).Length() is > 0.01f and var away && away < within && MathF.Abs(one.Transform.Position.Y - from.Y) < SameFloor
            && AsideOf(one) < (away < ArmsLength ? MathF.Max(aside, Beside) : aside) && one.Object.GetAbove<PlayerManager>(true) == null && !IsWalledOff(one)));

        // Nobody answers from behind a table for whoever is at his elbow, though that one stands a little farther aside.
        return people.Exists(one => AsideOf(one) < aside) ? people.MinBy(CostOf) : null;

        float CostOf(PersonFigure one) => Maths.Level(one.Transform.Position - from).Length() + AsideOf(one) / AsMetre + (companions.Exists(place => place.IsAbout(one)) ? ForCompanions : 0f);

        float AsideOf(PersonFigure one) => Maths.Angle(look, Maths.Level(one.Transform.Position - from));

        bool IsWalledOff(PersonFigure one) => Maths.Level(one.Transform.Position - from) is var way && way.Length() > ArmsLength && _host.Physics.Ray(from + Vector3.UnitY * Eyes, Maths.Normalize(way), way.Length(), Layers.Closed, out _);
    }

    /// <summary>What the player says to himself.</summary>
    private void SayAloud(string textKey, params object[] values)
    {
        _game.TryClaimInteract();
        _host.Services.Resolve<Talks>()?.CallOut(_players.PlayerManager?.character?.characterId ?? "", textKey, values);
    }

    /// <summary>Whether he stands at something that only waits for the end of a game.</summary>
    private bool IsAtErrand
    {
        get
        {
            List<Interactable> all = [];
            _host.World.FindAll(all);
            return all.Exists(place => place is { IsActiveAndEnabled: true, IsErrand: true } && IsWithin(place, Earshot));
        }
    }

    /// <summary>What he calls it. A prompt tells what one does there, and no thing is called that: "Look" is the window.</summary>
    private string NameOf(Interactable place) => place.interactionType switch
    {
        InteractionType.TELEPORT => _host.Texts.Get(place.objName, Places, fallback: place.objName),
        InteractionType.INTERACT => _host.Texts.Get("THING_OF_" + place.objName, fallback: place.objName.StartsWith(Taken, StringComparison.Ordinal) ? _host.Texts.Get(place.objName) : _host.Texts.Get("THING_OF")),
        _ => _host.Texts.Get(place.objName, fallback: place.objName),
    };

    /// <summary>Whoever presses the key before those whom he is to fight begins it.</summary>
    private bool BeginsFight()
    {
        List<QuestObject> fights = [];
        _host.World.FindAll(fights);
        return fights.Exists(static fight => fight.BeginAtOnce());
    }

    /// <summary>What stands before him and has no use now may say so itself.</summary>
    private bool IsAnsweredByThing
    {
        get
        {
            List<QuestThing> all = [];
            _host.World.FindAll(all);
            return all.Exists(place => place is { IsPerson: false, IsActiveAndEnabled: true } && IsWithin(place, Earshot) && Maths.Angle(Look, Maths.Level(place.MeantAt - Here)) < (IsWithin(place, ArmsLength) ? Beside : Facing) && place.Reply()) && _game.TryClaimInteract();
        }
    }

    /// <summary>A dog at his feet answers too, and a cat.</summary>
    private bool IsAnsweredByAnimal
    {
        get
        {
            Vector3 stands = Here;
            List<Dog> dogs = [];
            _host.World.FindAll(dogs);
            return dogs.Exists(dog => dog.Answer(stands)) || _host.World.Find<TownVoices>()?.IsAnsweredByAnimal(stands) == true;
        }
    }

    /// <summary>What he sees before him and can go to: what he looks straight at, and what the kite hangs over first.</summary>
    private Interactable? Aimed()
    {
        Vector3 from = _players.PlayerTransform!.Position;
        bool isNearGoal = _waypoint.ActiveGoal is { } goal && Maths.Level(goal - from).Length() < BeforeGoal;
        return AllWithin(GoesThere).Where(place => IsInFullView(place) && !IsPassedOver(place, isNearGoal) && !IsUnseen(place) && (IsUnderKite(place) || IsAhead(place)))
            .OrderBy(place => (IsUnderKite(place) ? 0 : place.IsMeantOnSight || place is { WantsLook: true, IsPerson: false } ? 3 : 1) + (AngleTo(place) < Straight ? 0 : 2)).ThenBy(AsideOf)
            .FirstOrDefault(place => place.IsInSight && IsOnFoot(from, place));

        float AngleTo(Interactable place) => Maths.Angle(Look, Maths.Level(place.MeantAt - from));

        // Nobody runs into a fight because of one press, nor into a shop that he only happens to have in the picture.
        bool IsAhead(Interactable place) => (place.IsPastime || place.interactionType == InteractionType.TELEPORT) is var canWait && AngleTo(place) < (canWait ? Straight : Facing)
            && place.interactionType != InteractionType.COMBAT && Maths.Level(place.MeantAt - from).Length() < (canWait ? Strolls : GoesThere);
    }

    private bool IsOnFoot(Vector3 from, Interactable place)
    {
        Vector3 there = place.WayThere ?? from;
        return there == from || (_host.Navigation.FindPath(from, there, _way) && _way.Status == PathStatus.Complete && _way.Length < Vector3.Distance(from, there) + WayRound);
    }

    /// <summary>Whether he needn't go anywhere for it: somebody or something at arm's length, on whichever side.</summary>
    private bool IsBeside(Interactable place) => IsWithin(place, WithinReach);

    private bool IsWithin(Interactable place, float metres) => Maths.Level(place.MeantAt - _players.PlayerTransform!.Position).Length() < metres;

    /// <summary>What a quest has right beside him answers, though he is on his way to something else.</summary>
    private Interactable? AtHand() => AllWithin(WithinReach).Where(place => place.ComesFirst && place.interactionType != InteractionType.COMBAT && IsInPicture(place) && place.IsInSight)
        .MinBy(place => Vector3.Distance(place.MeantAt, _players.PlayerTransform!.Position));

    /// <summary>A letter box or a counter that he stands at without looking at it: where nothing else answers it gets its sign.</summary>
    private Interactable? AtElbowOf() => AllWithin(ArmsLength).Where(place => place is { IsPastime: true, interactionType: InteractionType.INTERACT } && IsInFullView(place) && place.IsInSight)
        .MinBy(place => Vector3.Distance(place.MeantAt, Here));

    /// <summary>What would have a sign if he went there: what the kite hangs over, else the nearest that he sees. Beside him he has left lying what he doesn't mean.</summary>
    private Interactable? Nearest()
    {
        Vector3 from = _players.PlayerTransform!.Position;
        return AllWithin(FewSteps).Where(place => !place.IsMeantOnSight && (IsUnderKite(place) || (Maths.Level(place.MeantAt - from).Length() < GoesThere && IsInFullView(place) && Maths.Angle(Look, Maths.Level(place.MeantAt - from)) < AtBack))
                && (!IsBeside(place) || (!IsPassedOver(place, false) && (IsUnderKite(place) || place.interactionType != InteractionType.TELEPORT))))
            .OrderBy(place => IsUnderKite(place) ? 0 : 1).ThenBy(place => Vector3.Distance(place.MeantAt, from)).FirstOrDefault();
    }

    private IEnumerable<Interactable> AllWithin(float metres)
    {
        Vector3 from = _players.PlayerTransform!.Position;
        List<Interactable> all = [];
        _host.World.FindAll(all);
        return all.Where(place => place is { IsActiveAndEnabled: true, objName.Length: > 0 } && Maths.Level(place.MeantAt - from).Length() < metres && place.IsReady);
    }

    private void Show()
    {
        if (Offered is { } place)
        {
            _uiRegistry.SetInteractableUIText(place.IsHandedTo ? _host.Texts.Get("GIVE_TO", values: [place.objName]) : place.objName, place.interactionType);
        }
        else
        {
            _uiRegistry.DisableInteractionUI();
        }
    }
}
