using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Engine.Navigation;
using Corvane.Game.Cameras;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Town;
using Corvane.Game.UI.Map;
using Corvane.Game.Vehicles;

namespace Corvane.Game.UI.Display;

/// <summary>
/// The red kite that flies ahead to where the quest goes on. It follows the streets: it hangs over the farthest corner that
/// can be walked to in a straight line, over the goal as soon as one sees it and only has to walk round a thing or two. While
/// that isn't in sight it keeps to the rim of the picture, and an arrow beside it tells to which side to turn.
/// </summary>
public sealed class QuestKite : Component
{
    /// <summary>How high it flies over the way, and over small things.</summary>
    private const float HeightOverWay = 2.6f, HeightOverThings = 0.45f, HeadHeight = 1.6f;

    /// <summary>How near a corner is as good as reached, on foot and riding.</summary>
    private const float ReachedMetres = 1.6f, ReachedRidingMetres = 4.5f;
    private const float GroundSearch = 4f, LeastStep = 0.4f;

    /// <summary>Over furniture, bikes and people's shoulders one sees at this height, past posts so far beside them, and goes so much farther round what stands there.</summary>
    private const float SeenAt = 1.9f, BesidePosts = 0.35f, WayRound = 2.5f;

    /// <summary>A door is seen, though its foot stands in the wall.</summary>
    private const float InWall = 0.6f;

    /// <summary>Flatter than this one looks along a wall, and not at a door in it: metres away from it for each metre along it.</summary>
    private const float AlongWall = 0.3f;

    /// <summary>Whoever would run against a half-high wall is led round it: where the way begins so many degrees aside, and is so much longer.</summary>
    private const float BeginsAside = 25f, Longer = 0.25f;

    /// <summary>Where two ways round are about as long, nobody is sent back who has set out on one: the other has to be so many metres shorter, or by such a share of it.</summary>
    private const float SendsBack = 8f, ShareBack = 0.25f, Back = 90f;

    /// <summary>So near a goal that he sees the kite stays over it, whatever flower bed lies in between.</summary>
    private const float PlainView = 14f;

    /// <summary>So far past a corner at which somebody stands it flies.</summary>
    private const float PastCornerMetres = 2.5f;

    /// <summary>The way is looked for again so often; the kite glides there.</summary>
    private const float SecondsBetween = 0.4f, GlideSeconds = 0.25f;

    /// <summary>A goal that moves no farther than this from one picture to the next is still the same one.</summary>
    private const float FollowedMetres = 1.5f;

    /// <summary>In interface units: how far it keeps from the rim.</summary>
    private const float RimSide = 90f, RimTop = 110f, RimBottom = 150f;

    /// <summary>And from the clock of a quest in the middle of the upper rim, half as wide.</summary>
    private const float ClockWidth = 270f, ClockHeight = 205f;

    /// <summary>And from what is to be read before a quest, below which it comes down in so many seconds.</summary>
    private const float StoryWidth = 700f, StoryHeight = 510f, StorySeconds = 0.3f;

    /// <summary>Half of what it takes with the number below it, and how far under its own middle that lies.</summary>
    private const float HalfWidth = 38f, HalfHeight = 54f, UnderMiddle = 18f, OverMiddle = 36f;

    /// <summary>Where somebody's head or a panel keeps it so far from its place, an arrow points there: whatever it hangs over isn't meant. It goes once it is nearer than the second.</summary>
    private const float Strays = 120f, IsBack = 80f;

    /// <summary>How far from the prompt it hangs that speaks of the same, and how soon it is there.</summary>
    private const float OverPrompt = 10f, JoinSeconds = 0.15f;
    private const float CardsWidth = 480f, CardsHeight = 205f;

    /// <summary>Half of its arrow.</summary>
    private const float HalfArrow = 23f;

    /// <summary>So far behind the player it begins to come down, and is down at twice that.</summary>
    private const float AtHisBack = 0.4f;

    /// <summary>So near the lens a head, and a thing, is no longer seen as one.</summary>
    private const float HeadAtLens = 1.5f, ThingAtLens = 0.8f;

    /// <summary>So many metres before the goal what the key does for the step is the goal.</summary>
    private const float AtHand = 6f;

    /// <summary>And only if it lies so near it: a guest who has ordered isn't the one who still waits.</summary>
    private const float SamePlace = 2.5f;

    /// <summary>Right before the goal its prompt says more than a number.</summary>
    private const int LeastMetres = 2;

    /// <summary>Where the arrow stands around it and how it is turned, in degrees from straight up: for what lies beside the picture, and for what lies behind the player.</summary>
    private const float SideArrowDegrees = 90f, BackArrowDegrees = 128f, ArrowOff = 62f;

    private const float BeckonSize = 1.8f, BeckonSeconds = 0.45f;

    /// <summary>The part that flies, with its number.</summary>
    public Rectangle? kite;

    /// <summary>Shown only while the place is out of the picture.</summary>
    public Rectangle? arrow;
    public Label? distanceText;

    /// <summary>The prompt of the key, which may speak of somebody else.</summary>
    public Rectangle? prompt;

    private BrawlController? _clock;
    private DayTransitionUI? _story;
    private RoomForSigns? _room;
    private float _underStory;
    private readonly NavigationPath _path = new(), _otherPath = new();

    [Inject] private QuestDirectionIndicatorService _waypoint = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private PlacesInReach _placesInReach = null!;
    [Inject] private HeadsInView _heads = null!;
    [Inject] private MiniMapManager _map = null!;
    [Inject] private QuestRoute _route = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private GameManager _game = null!;

    private SceneObject? _onMap;
    private Vector3 _goal, _next, _hangs, _over, _shown, _speed;

    /// <summary>Where one stands at the goal.</summary>
    private Vector3 _before;
    private double _looked = double.NegativeInfinity;
    private int _metres = int.MinValue;
    private float _joined;
    private bool _isTalking, _isLeading, _isOverGoal, _isToRight, _strays;
    private Transform? _thing;
    private float _height = HeightOverWay;
    private HeadsInView.Detour _detour;
    private float _aside;
    private PersonFigure? _person;

    /// <summary>The next corner on the way.</summary>
    public Vector3 Next => _next;

    /// <summary>The spot over which it flies.</summary>
    public Vector3 Ahead => _hangs;

    /// <summary>The corners of the way there; nothing where there is none, or nowhere to go.</summary>
    public IReadOnlyList<Vector3> Way => _isLeading && _path.Status == PathStatus.Complete ? _path.Corners : [];

    /// <summary>How far it still is to walk, to the goal or to the door that leads on.</summary>
    public float Distance { get; private set; }

    public bool IsFlying => kite is { Object.ActiveSelf: true };

    protected override void OnEnable()
    {
        _notices.Started += HideForTalk;
        _notices.Finished += ShowAfterTalk;
        _placesInReach.Sought += Beckon;
    }

    protected override void OnDisable()
    {
        _notices.Started -= HideForTalk;
        _notices.Finished -= ShowAfterTalk;
        _placesInReach.Sought -= Beckon;

        Show(false);
    }

    protected override void OnLateFrame()
    {
        if (_isTalking || _notices.IsSilenceKept || kite == null || _players.PlayerTransform is not { } body || Host.Cameras.Main is not { } camera
            || !_waypoint.TryGetTarget(out Vector3 goal))
        {
            _isLeading = false;
            Show(false);
            return;
        }

        _isLeading = true;

        bool isNew = !IsFlying || (goal - _goal).LengthSquared() > 25f;
        if (isNew || Time.Now - _looked > SecondsBetween)
        {
            FindWay(body.Position, goal, isNew || _isOverGoal ? null : _hangs);
            _looked = Time.Now;
        }

        _goal = goal;
        _hangs = _isOverGoal && _waypoint.ActiveTarget != null ? goal : _hangs;
        Vector3 over = _hangs + Vector3.UnitY * (_isOverGoal ? HeightOver(_waypoint.ActiveTarget) : HeightOverWay);
        if (_isOverGoal && Vector3.Distance(over, _over) < FollowedMetres)
        {
            // It glides from one corner to the next, but keeps up with whoever rides away under it.
            _shown += over - _over;
        }

        _over = over;
        _shown = isNew ? over : Maths.SmoothDamp(_shown, over, ref _speed, GlideSeconds, Time.FrameTime);
        Show(true);
        if (isNew)
        {
            // The view stays in the player's hand: what is new may lie behind him, so it waves.
            Beckon();
        }

        Fly(camera.View, body.Position);
        WriteDistance((int)MathF.Ceiling(_isOverGoal ? Maths.Level(_hangs - body.Position).Length() : Distance));
        _onMap!.Transform.Position = OnMap(goal);
    }

    /// <summary>In a room it shows the door. On the town's map, opened there, it stands where the quest goes on, or at the door behind which it does.</summary>
    private Vector3 OnMap(Vector3 goal)
    {
        QuestPlaces.Spot? spot = _waypoint.ActiveGoal == null ? _route.Goal : null;
        if (!_map.IsExpanded || _map.IsOfRoom || (spot == null && _town.IsInTown(goal)))
        {
            return goal;
        }

        return spot is { } there && _town.IsInTown(there.Position) ? there.Position : _town.DoorTo(spot?.Scene ?? _game.CurrentScene?.sceneName) ?? goal;
    }

    /// <summary>It hangs right over what lies on the ground, and over people's heads.</summary>
    private float HeightOver(Transform? target)
    {
        if (target == _thing)
        {
            return _height;
        }

        (_thing, _height, _person) = (target, HeightOverWay, target?.Object.GetBelow<PersonFigure>());
        if (target != null && _person == null && target.Object.GetBelow<MeshRenderer>() is { } mesh)
        {
            _height = Math.Clamp(mesh.Bounds.Max.Y - target.Position.Y + HeightOverThings, HeightOverThings, HeightOverWay);
        }

        return _height;
    }

    /// <param name="ledTo">The corner to which he has been on his way.</param>
    private void FindWay(Vector3 from, Vector3 goal, Vector3? ledTo)
    {
        _next = _hangs = goal;
        _isOverGoal = true;
        (Distance, _before) = ((goal - from).Length(), goal);
        if (!FindStart(from, out Vector3 start) || !Host.Navigation.Nearest(goal, GroundSearch, out Vector3 end)
            || !Host.Navigation.FindPath(start, end, _path) || _path.Status != PathStatus.Complete)
        {
            return;
        }

        (Distance, _before) = (_path.Length, end);

        // A door's place is its middle: from there the kite would fly over the ceiling.
        goal = _waypoint.ActiveTarget == null ? goal with { Y = end.Y } : goal;
        if (IsWalledOff(from, _path.Corners[Math.Min(1, _path.Corners.Count - 1)]) && Maths.Level(start - from).Length() > LeastStep)
        {
            _next = _hangs = start;
            _isOverGoal = false;
            return;
        }

        _hangs = FindFarthest(from, goal);
        _isOverGoal = _hangs == goal;
        if (!_isOverGoal && ledTo is { } corner && Maths.Level(corner - from) is var ahead && ahead.Length() > ReachedMetres && Maths.Angle(ahead, Maths.Level(_hangs - from)) > Back
            && LengthOf(corner, end) is var rest && rest < Distance && LengthOf(start, corner) + rest is var length && length < Distance + MathF.Min(SendsBack, Distance * ShareBack))
        {
            (_next, _hangs, Distance) = (corner, corner, length);
            return;
        }

        float reached = _ride.IsMounted ? ReachedRidingMetres : ReachedMetres;
        for (int i = 1; i < _path.Corners.Count - 1; i++)
        {
            if (Maths.Level(_path.Corners[i] - from).Length() > reached)
            {
                _next = _path.Corners[i];
                return;
            }
        }
    }

    private float LengthOf(Vector3 from, Vector3 to) =>
        Host.Navigation.FindPath(from, to, _otherPath) && _otherPath.Status == PathStatus.Complete ? _otherPath.Length : float.PositiveInfinity;

    /// <summary>Right at his feet it would tell nothing: it flies as far ahead as one can see and go.</summary>
    private Vector3 FindFarthest(Vector3 from, Vector3 goal)
    {
        if (World.Find<CombatCenteredCamera>() is { IsInRoom: true } && Sees(from, goal))
        {
            // Everybody finds his way round a chair: over its other side the kite would show him a wall.
            return goal;
        }

        float away = Maths.Level(goal - from).Length(), round = Distance - away;
        if (!IsWalledOff(from, goal) || (round < WayRound && Sees(from, goal) && !(away > PlainView && round > Longer && Maths.Angle(Maths.Level(_path.Corners[1] - from), Maths.Level(goal - from)) > BeginsAside)))
        {
            return goal;
        }

        int farthest = _path.Corners.Count - 2;
        while (farthest > 1 && IsWalledOff(from, _path.Corners[farthest]))
        {
            farthest--;
        }

        // A rider is past a corner before he has seen it.
        farthest += _ride.IsMounted && farthest > 0 && farthest < _path.Corners.Count - 2 && Maths.Level(_path.Corners[farthest] - from).Length() < ReachedRidingMetres ? 1 : 0;

        return farthest > 0 ? PastCorner(from, farthest, goal) : goal;
    }

    /// <summary>Over his own head it would hang ahead of him wherever he looked: at a corner it flies on to where the way goes from there.</summary>
    private Vector3 PastCorner(Vector3 from, int at, Vector3 goal)
    {
        Vector3 corner = _path.Corners[at], on = _path.Corners[at + 1] - corner;
        return Maths.Level(corner - from).Length() > ReachedMetres ? corner
            : on.Length() > PastCornerMetres ? corner + Maths.Normalize(on) * PastCornerMetres
            : at + 2 == _path.Corners.Count ? goal
            : corner + on;
    }

    /// <summary>Whoever stands in a nook must come out of it first: the nearest way may lie behind a wall.</summary>
    private bool FindStart(Vector3 from, out Vector3 start)
    {
        if (!Host.Navigation.Nearest(from, GroundSearch, out start))
        {
            return false;
        }

        if (!IsWalledOff(from, start))
        {
            return true;
        }

        Vector3 nearest = start;
        foreach (float distance in (ReadOnlySpan<float>)[0.8f, 1.6f, 3f])
        {
            for (int yaw = 0; yaw < 360; yaw += 30)
            {
                if (Host.Navigation.Nearest(from + Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw)) * distance, 0.4f, out start) && !IsWalledOff(from, start))
                {
                    return true;
                }
            }
        }

        start = nearest;
        return true;
    }

    private bool IsWalledOff(Vector3 from, Vector3 to)
    {
        Vector3 way = Maths.Level(to - from);
        return way.Length() > 0.1f && Host.Physics.Ray(from + Vector3.UnitY, Vector3.Normalize(way), way.Length(), Layers.Closed, out _);
    }

    private bool Sees(Vector3 from, Vector3 goal)
    {
        Vector3 way = Maths.Level(goal - from), beside = Vector3.Cross(Vector3.UnitY, Vector3.Normalize(way)) * BesidePosts;
        Vector3 eye = from + Vector3.UnitY * SeenAt, sight = goal - from;
        float length = MathF.Max(0f, sight.Length() - InWall);
        return !Host.Physics.Ray(eye + beside, sight, length, Layers.Closed, out _) || !Host.Physics.Ray(eye - beside, sight, length, Layers.Closed, out _);
    }

    private void Fly(CameraView view, Vector3 from)
    {
        Vector2 window = kite!.Above!.Size;
        bool isSeen = _isOverGoal && (_person == null ? _thing != null && _height < HeightOverWay && IsSeen(view.ToShare(_hangs + Vector3.UnitY * (_height - HeightOverThings), window.X / window.Y), ThingAtLens)
            : _person is { IsDestroyed: false, Gone: < 0.5f } && IsSeen(view.ToShare(_hangs + Vector3.UnitY * HeadHeight, window.X / window.Y), HeadAtLens));
        Vector3 share = view.ToShare(isSeen ? _shown : ComeDown(view, from), window.X / window.Y);
        var place = new Vector2((share.X - 0.5f) * window.X, (share.Y - 0.5f) * window.Y);
        Vector2 most = window * 0.5f - new Vector2(RimSide, RimTop), least = -window * 0.5f + new Vector2(RimSide, RimBottom);
        Vector3 way = Maths.Level(_hangs - from);
        float ahead = Vector3.Dot(Maths.Level(view.Forward), way);
        bool isBehind = share.Z < 0f || (!isSeen && ((place.Y < least.Y && ahead < -AtHisBack) || IsDoorUnseen(view, ahead)));
        if (isBehind)
        {
            // Below the picture it would seem to lie at his feet, or ahead. It keeps to the side to turn to, and stays there while he turns past it.
            float aside = Vector3.Dot(Vector3.Cross(Vector3.UnitY, Maths.Level(view.Forward)), way);
            _isToRight = MathF.Abs(aside) < AtHisBack ? _isToRight : aside > 0f;
            place = new Vector2(_isToRight ? most.X : least.X, 0f);
        }

        float turn = isBehind ? BackArrowDegrees * MathF.Sign(place.X) : MathF.Abs(place.X) <= window.X * 0.5f ? 0f : SideArrowDegrees * MathF.Sign(place.X);
        place = Vector2.Clamp(place, least, most);
        Vector2 meant = place;
        _clock = _clock.IsAlive() ? _clock : World.Find<BrawlController>();
        _story ??= World.Find<DayTransitionUI>();
        _underStory = Maths.MoveToward(_underStory, _story is { IsToBeRead: true } && MathF.Abs(place.X) < StoryWidth ? 1f : 0f, Time.FrameTime / StorySeconds);
        place.Y = MathF.Min(place.Y, HighestAt(place.X, window, most.Y));
        place.Y = MathF.Max(place.Y, LowestAt(place.X, window, least));
        place = JoinPrompt(place, window, most, isSeen || !isBehind);
        Vector2 middle = place + window * 0.5f - new Vector2(0f, UnderMiddle);

        // The prompt is measured from the middle of the lower rim.
        Area sign = prompt is { Object.IsActive: true } ? new Area(window.X * 0.5f + prompt.Offset.X - prompt.Width * 0.5f, prompt.Offset.Y - prompt.Height * 0.5f, prompt.Width, prompt.Height) : default;
        Vector2 half = new(HalfWidth, HalfHeight);
        float highest = window.Y * 0.5f + HighestAt(place.X, window, most.Y) - UnderMiddle;
        middle.X += _heads.StepAside(middle, half, highest, ref _aside, sign);
        float passes = _heads.PassBy(middle, half, highest, ref _detour, sign);
        place = new Vector2(Math.Clamp(place.X + _aside, least.X, most.X), place.Y + passes);
        turn = _joined > 0f ? 0f : turn != 0f ? turn : TurnTo(meant - place);

        // Whoever stands before its place may have sent it under the map, or its arrow onto what is to be read.
        float arrowTop = turn == 0f ? 0f : MathF.Max(0f, MathF.Cos(turn * Maths.DegreesToRadians) * ArrowOff + HalfArrow - OverMiddle);
        kite.Offset = place with { Y = MathF.Min(place.Y, HighestAt(place.X, window, most.Y) - arrowTop) };
        ShowArrow(turn);
    }

    /// <summary>In a room the wall with the door makes way for the view where the lens stands behind it or close along it: the kite would hang over whatever is seen through it.</summary>
    private bool IsDoorUnseen(CameraView view, float ahead)
    {
        Vector3 into = Maths.Level(_before - _hangs), lens = Maths.Level(view.Position - _hangs);
        return _isOverGoal && _waypoint.ActiveTarget == null && ahead < AtHisBack && into.Length() > InWall * 0.5f && World.Find<CombatCenteredCamera>() is { IsInRoom: true }
            && Vector3.Dot(Vector3.Normalize(into), lens) < MathF.Max(InWall, lens.Length() * AlongWall);
    }

    /// <summary>To where it should hang, in degrees; over that it is still understood.</summary>
    private float TurnTo(Vector2 way)
    {
        _strays = MathF.Max(MathF.Abs(way.X), way.Y) > (_strays ? IsBack : Strays);
        return !_strays ? 0f : MathF.Atan2(way.X, way.Y) / Maths.DegreesToRadians is var turn && turn != 0f ? turn : 360f;
    }

    /// <summary>What it may rise to there: corners, a clock and what is to be read lie above.</summary>
    private float HighestAt(float x, Vector2 window, float top)
    {
        _room = _room.IsAlive() ? _room : World.Find<RoomForSigns>();
        float highest = _room?.Below(x, HalfWidth) is > 0f and var corner ? MathF.Min(top, window.Y * 0.5f - corner - OverMiddle)
            : MathF.Abs(x) < ClockWidth && _clock is { IsClockShown: true } ? window.Y * 0.5f - ClockHeight : top;
        return float.Lerp(highest, MathF.Min(highest, window.Y * 0.5f - StoryHeight), _underStory);
    }

    /// <summary>How far it may come down there: at the lower rim lie cards on the left and buttons on the right.</summary>
    private float LowestAt(float x, Vector2 window, Vector2 least) => x < least.X + CardsWidth ? least.Y + CardsHeight
        : _room?.Above(x, HalfWidth) is > 0f and var buttons ? MathF.Max(least.Y, buttons + HalfHeight + UnderMiddle - window.Y * 0.5f) : least.Y;

    /// <summary>
    /// Over the head or the door that the prompt speaks of hang both: the kite on top of the prompt, and where that is too high below it, on
    /// the door or beside the face. Also where that is behind him: then the prompt says to which side.
    /// </summary>
    private Vector2 JoinPrompt(Vector2 place, Vector2 window, Vector2 most, bool isInPicture)
    {
        Interactable? offered = prompt is { Object.IsActive: true } ? _placesInReach.Offered : null;
        bool joins = offered != null && (isInPicture || offered.interactionType != InteractionType.TELEPORT) && (_placesInReach.IsUnderKite(offered) || (offered.IsGoalItself && _isOverGoal && Distance < AtHand && Maths.Level(offered.MeantAt - _hangs).Length() < SamePlace));
        _joined = Maths.MoveToward(_joined, joins ? 1f : 0f, Time.FrameTime / JoinSeconds);
        if (_joined <= 0f || prompt == null)
        {
            return place;
        }

        float x = prompt.Offset.X, y = prompt.Offset.Y - window.Y * 0.5f + UnderMiddle, off = prompt.Height * 0.5f + HalfHeight + OverPrompt;
        var meant = new Vector2(Math.Clamp(x, -most.X, most.X), y + off);
        if (meant.Y > HighestAt(x, window, most.Y))
        {
            meant = new Vector2(isInPicture ? Math.Clamp(place.X, x - prompt.Width * 0.5f, x + prompt.Width * 0.5f) : meant.X, y - off);
        }

        return Vector2.Lerp(place, meant, _joined);
    }

    /// <summary>Whoever stands between camera and player, and doesn't hide him, is in the picture all the same: there it hangs over his head.</summary>
    private static bool IsSeen(Vector3 head, float atLens)
    {
        const float Rim = 0.1f, Foot = 0.04f;
        return head.Z > atLens && head.X is > Rim and < 1f - Rim && head.Y is > Foot and < 1f;
    }

    /// <param name="turn">Degrees to the right; 0 where there is nothing to turn to.</param>
    private void ShowArrow(float turn)
    {
        if (arrow == null)
        {
            return;
        }

        arrow.Object.SetActive(turn != 0f);
        arrow.Offset = new Vector2(MathF.Sin(turn * Maths.DegreesToRadians), MathF.Cos(turn * Maths.DegreesToRadians)) * ArrowOff;
        arrow.LocalRotation = Maths.Turn(0f, 0f, -turn);
    }

    /// <summary>Overhead between camera and player it would hang on the horizon, like something far ahead: at his back it comes down to the ground.</summary>
    private Vector3 ComeDown(CameraView view, Vector3 from)
    {
        float back = -Vector3.Dot(Maths.Level(view.Forward), Maths.Level(_hangs - from));
        return _shown with { Y = float.Lerp(_shown.Y, MathF.Min(_hangs.Y, from.Y) + HeightOverThings, Math.Clamp((back - AtHisBack) / AtHisBack, 0f, 1f)) };
    }

    /// <summary>Over a corner stands the whole way that is left: "1 m" would promise somebody who isn't there, and grow behind it.</summary>
    private void WriteDistance(int metres)
    {
        if (metres != _metres && distanceText != null)
        {
            _metres = metres;
            distanceText.Text = metres < LeastMetres ? "" : $"{metres} m";
        }
    }

    private void Show(bool shown)
    {
        if (kite.IsAlive() && kite.Object.ActiveSelf != shown)
        {
            kite.Object.SetActive(shown);
        }

        if (shown && !_onMap.IsAlive())
        {
            _onMap = World.Create("Quest", scene: World.Persistent);
            MiniMapObject icon = _onMap.Add<MiniMapObject>();
            (icon.Icon, icon.IconColor, icon.IconSize) = ("marker", Palette.Sticker, 44f);
            icon.StandsAbove = true;
        }

        if (_onMap.IsAlive() && _onMap.ActiveSelf != shown)
        {
            _onMap.SetActive(shown);
        }
    }

    /// <summary>Whoever asks for the way with the key sees where it is.</summary>
    private void Beckon()
    {
        if (IsFlying)
        {
            kite!.ScaleTo(1f, BeckonSeconds).From(new Vector3(BeckonSize)).WithEase(EaseKind.OutBack);
        }
    }

    private void HideForTalk() => _isTalking = true;

    private void ShowAfterTalk() => _isTalking = false;
}
