using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Navigation;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Town;
using Corvane.Game.UI.Display;
using Corvane.Game.Vehicles;

namespace Corvane.Game.UI.Map;

/// <summary>
/// Tells about the sign that is chosen on the large map: what it is, whether it is open, who is there, what the quest wants there,
/// and leads there where the story has been already.
/// </summary>
[StepOrder(Late = 30)]
public sealed class MapSlip : Component
{
    private const float SamePlaceMetres = 12f, QuestMetres = 25f, NearQuestMetres = 70f, BesideMetres = 25f, ChosenSize = 1.33f, StopSize = 40f, OntoWay = 4f;

    /// <summary>Whoever goes to his quest arrives so far before it, on the way there.</summary>
    private const float BeforeGoal = 12f;

    /// <summary>Where nothing lies near the goal, a journey is worth it that leaves at most this share of the way.</summary>
    private const float MuchNearer = 0.6f;
    private const int MostPeople = 3;
    private const string OpenColor = "#196B36", ClosedColor = "#B3242F", QuestSign = "marker", FriendSign = "comment", OwnSign = "arrow";

    /// <summary>The page's heading: the town's map, or the name of the room.</summary>
    public Label? titleText;
    public Label? keysText;
    public PhoneMapSO? places;
    public PhoneContactsSO? roster;
    public ScrollList? view;
    public Image? ground;
    public Label? iconText;
    public Label? nameText;

    /// <summary>What it is, where its name doesn't say so.</summary>
    public Label? kindText;
    public Label? hoursText;
    public Rectangle? people;
    public AssetKey<Template> personTemplate;
    public Label? questTitle;
    public Label? questText;
    public Button? goButton;
    public SceneObject? friendLegend;
    public SceneObject? questLegend;

    [Inject] private MiniMapManager _map = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private QuestDirectionIndicatorService _waypoint = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private NPCSpawner _friends = null!;
    [Inject] private Companions _companions = null!;
    [Inject] private GangHangoutManager _hangouts = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private QuestRoute _route = null!;
    [Inject] private QuestWorldSpawner _questWorld = null!;
    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private FreeSpots _spots = null!;

    private readonly HashSet<Button> _heard = [];
    private readonly NavigationPath _way = new();
    private readonly Dictionary<string, SceneObject> _stops = [];
    private MiniMapObject? _chosen;
    private TownPlaces.Ground? _goesTo;
    private bool _isNew;

    protected override void OnWake() => goButton?.Clicked.Add(Go);

    protected override void OnEnable()
    {
        Host.Texts.LanguageChanged += Translate;
        MarkStops();
        Choose(null);
        _isNew = true;
    }

    protected override void OnDisable()
    {
        Host.Texts.LanguageChanged -= Translate;
        Choose(null);
    }

    /// <summary>The next game's map marks them again.</summary>
    protected override void OnDestroy()
    {
        foreach (SceneObject stop in _stops.Values)
        {
            if (stop.IsAlive())
            {
                stop.Destroy();
            }
        }
    }

    protected override void OnLateFrame()
    {
        bool hasQuest = false, hasFriend = false;
        MiniMapObject? focused = null;
        foreach (MiniMapObject sign in _map.Signs)
        {
            if (sign.Sign is not { IsActiveAndEnabled: true } button)
            {
                continue;
            }

            if (_heard.Add(button))
            {
                button.Clicked.Add(() => Press(sign));
            }

            hasQuest |= sign.Icon == QuestSign;
            hasFriend |= sign.Icon == FriendSign;
            focused = button.IsFocused ? sign : focused;
        }

        if (_interface.Actions[Actions.Interface]["NextTab"].WasPressed || _interface.Actions[Actions.Interface]["PreviousTab"].WasPressed)
        {
            _map.TurnPage();
            return;
        }

        questLegend?.SetActive(hasQuest);
        friendLegend?.SetActive(hasFriend);
        if (_isNew)
        {
            // Everything has its place on the paper only now.
            _isNew = false;
            keysText?.Bind(_map.IsOfRoom ? "KEYS_MAP_ROOM" : _map.IsInRoom ? "KEYS_MAP_TOWN" : "KEYS_MAP");
            Choose(FindFirst());
            _chosen?.Sign!.Focus();
            ShowOnPaper();
        }
        else if (focused != null && focused != _chosen)
        {
            Choose(focused);
        }
    }

    /// <summary>What the player looks for first: what he has looked up, his quest, else whatever is nearest.</summary>
    private MiniMapObject? FindFirst()
    {
        TownPlaces.Ground? sought = World.Find<GangMarks>()?.Sought;
        Vector3 own = _map.IsOfRoom ? _playerRegistry.PlayerTransform?.Position ?? Vector3.Zero : OwnPlace;

        return _map.Signs.Where(static sign => sign.Sign is { IsActiveAndEnabled: true })
            .OrderBy(sign => sought == null || sign.Object.Get<GangMark>()?.Ground != sought).ThenBy(static sign => sign.Icon != QuestSign).ThenBy(sign => Vector3.DistanceSquared(sign.Transform.Position, own)).FirstOrDefault();
    }

    private void ShowOnPaper()
    {
        if ((_chosen?.Sign ?? FindOwn()) is { Transform: Rectangle icon })
        {
            view?.Show(icon, view.Object.Transform is Rectangle paper ? paper.Height * 0.35f : 0f);
        }
    }

    private Component? FindOwn() => _map.LargeMapIconContainer?.Children.LastOrDefault()?.Object.Get<Graphic>();

    /// <summary>With keys one stands on a sign and has read what it says; a click only looks.</summary>
    private void Press(MiniMapObject sign)
    {
        if (_interface.IsFocusSeen && sign == _chosen)
        {
            // What is locked there is locked from here too.
            goButton?.Click();
        }
        else
        {
            sign.Sign!.Focus();
            Choose(sign);
        }
    }

    private void Choose(MiniMapObject? sign)
    {
        if (_chosen?.Sign is { IsDestroyed: false } last)
        {
            last.Transform.LocalScale = Vector3.One;
        }

        _chosen = sign;
        if (sign?.Sign is { } button)
        {
            button.Transform.LocalScale = new Vector3(ChosenSize);
        }

        Write(sign);
    }

    private void Translate(int language) => Write(_chosen);

    private void Write(MiniMapObject? sign)
    {
        string here = _game.CurrentScene is { } scene ? PlaceNames.Of(scene.sceneName, Host.Texts) : "";
        titleText?.Text = _map.IsOfRoom && here.Length > 0 ? here : Host.Texts.Get("PHONE_MAP");
        TownPlaces.Door? door = sign == null ? null : DoorOf(sign);
        GangMark? gang = sign?.Object.Get<GangMark>();
        string name = sign == null ? here
            : sign.Icon == QuestSign ? Host.Texts.Get("MAP_QUEST")
            : sign.Object.Get<SocialNPC>() is { } friend ? _talks.NameOf(friend.NPCId)
            : sign.Title.Length > 0 ? PlaceNames.Of(sign.Title, Host.Texts)
            : "";
        iconText?.Text = $"<sprite name=\"{sign?.Icon ?? OwnSign}\">";
        ground?.Color = sign?.IconColor ?? Palette.Yellow;
        nameText?.Text = name;
        Show(kindText, gang != null ? gang.Gang.displayName : sign is { Title.Length: > 0 } ? Host.Texts.Get(sign.Title, "Place Kind", fallback: "") : "");
        Show(hoursText, gang != null ? HoursOf(gang.Ground) : door == null ? "" : HoursOf(door));
        WritePeople(sign, door);
        WriteQuest(sign);
        PhoneMapLocation? location = sign == null ? null : LocationOf(sign);
        if (goButton != null)
        {
            bool isInThisRoom = sign is { Icon: QuestSign } && !IsOutside && _waypoint.ActiveGoal != null;
            string? why = isInThisRoom ? "MAP_NEAR" : StreetGoalOf(sign) != null ? null : location != null ? !IsKnown(location) ? "PHONE_MAP_LOCKED" : IsOutside && LeftTo(ArrivalOf(location)!.position) < BesideMetres ? "MAP_NEAR" : null
                : sign is { Icon: QuestSign } ? LeftTo(GoalOf(sign)) < NearQuestMetres ? "MAP_NEAR" : CornerNear(GoalOf(sign)) == null ? "MAP_ON_FOOT" : null : null;
            goButton.Object.SetActive(location != null || why != null || sign is { Icon: QuestSign } || (gang != null && IsOutside));
            why = _fights.IsCombatModeEnabled ? "MAP_FIGHT" : IsWalkedTogether(sign) ? "MAP_WALK" : location != null && _ride.IsMounted && _questWorld.IsUnderWay ? "MAP_RIDE" : why;
            goButton.LockReason = why == null ? null : Host.Texts.Get(why);
            if (goButton.GetBelow<Label>() is { } goText)
            {
                (goText.Text, goText.Action) = goButton.IsLocked ? ($"<color=#F0B429>{goButton.LockReason}</color>", "") : (GoText(sign, location), "Submit");
            }
        }
    }

    /// <summary>Where the nearest stop is still some way off, it says so before he goes.</summary>
    private string GoText(MiniMapObject? sign, PhoneMapLocation? location) => sign is { Icon: QuestSign } && StreetGoalOf(sign) == null && location != null && ArrivalOf(location) is { } arrival && Vector3.Distance(arrival.position, GoalOf(sign)) > BesideMetres
        ? Host.Texts.Get("MAP_GO_PART", values: [NameOf(location, arrival.position)]) : Host.Texts.Get("MAP_GO");

    /// <summary>As its own sign is called: after the door there, or where there is none, by a name of its own.</summary>
    private string NameOf(PhoneMapLocation location, Vector3 arrival) =>
        PlaceNames.Of(location.displayName.Length > 0 ? location.displayName
            : _town.Places.doors.Where(door => Vector3.Distance(door.place, arrival) < SamePlaceMetres).MinBy(door => Vector3.Distance(door.place, arrival))?.scene ?? location.scene!.sceneName, Host.Texts);

    /// <summary>What says nothing takes no room.</summary>
    private static void Show(Label? label, string text)
    {
        label?.Text = text;
        label?.Object.SetActive(text.Length > 0);
    }

    private TownPlaces.Door? DoorOf(MiniMapObject sign) =>
        _town.Places.doors.Where(door => door.scene == sign.Title).MinBy(door => Vector3.DistanceSquared(door.place, sign.Transform.Position));

    private string HoursOf(TownPlaces.Door door)
    {
        var hours = new OpeningHours(door.opens, door.closes);
        bool isOpen = hours.IsOpenAt(_time.CurrentTime);
        string word = $"<color={(isOpen ? OpenColor : ClosedColor)}>{Host.Texts.Get(isOpen ? "MAP_OPEN" : "MAP_CLOSED")}</color>";
        return door.opens == door.closes ? word : $"{word}  {hours}";
    }

    /// <summary>Whoever was beaten there is away also in his hours.</summary>
    private string HoursOf(TownPlaces.Ground ground)
    {
        string hours = PhoneFormat.HoursOf(ground, _time.CurrentTimeOfDay, Host.Texts);
        return _hangouts.IsAnybodyAt(ground) ? hours : $"{hours}  <color={ClosedColor}>{Host.Texts.Get("PHONE_NOT_AROUND")}</color>";
    }

    private bool IsOutside => _playerRegistry.PlayerTransform is { } player && _town.IsInTown(player.Position);

    private void WritePeople(MiniMapObject? sign, TownPlaces.Door? door)
    {
        people?.Object.SetActive(false);
        while (people?.ChildCount > 0)
        {
            people.Children[0].Object.Destroy();
        }

        if (people == null || sign == null || roster == null || Host.Assets.Get(personTemplate) is not { } template)
        {
            return;
        }

        // Whom the quest leads to is meant, and not who happens to stand near him.
        string wanted = sign.Icon == QuestSign && _quests.GetPriorityActiveQuest()?.GetCurrentObjective(_time.CurrentTimeOfDay) is { npcId: { } who } && roster.socialContacts.Exists(friend => friend.npcId == who) ? who : "";
        foreach (NPCDataSO friend in roster.socialContacts.Where(friend => wanted.Length > 0 ? friend.npcId == wanted : friend.IsUnlockedByQuest(_quests) && !_playerRegistry.IsPlayed(friend.npcId) && IsThere(friend)).Take(MostPeople))
        {
            people.Object.SetActive(true);
            SceneObject face = World.Copy(template, people, active: true);
            face.GetBelow<Portrait>()?.Person = friend.relationShipData?.characterSprite ?? "";
            face.GetBelow<Label>()?.Text = _talks.NameOf(friend.npcId);
        }

        // Whoever comes along is beside the player, wherever the two have agreed to go.
        bool IsThere(NPCDataSO friend) => !_companions.Has(friend.npcId) && _friends.FindPlaceOf(friend.npcId) is { } spot
            && (spot.Scene == door?.scene || (_town.IsInTown(spot.Position) && Vector3.Distance(spot.Position, sign.Transform.Position) < SamePlaceMetres));
    }

    private void WriteQuest(MiniMapObject? sign)
    {
        bool isHere = sign != null && (sign.Icon == QuestSign || (_waypoint.ActiveGoal is { } goal && Vector3.Distance(goal, sign.Transform.Position) < QuestMetres));
        RuntimeQuest? promised = sign?.Object.Get<PromiseMark>()?.Quest, quest = promised ?? (isHere ? _quests.GetPriorityActiveQuest() : null);
        questTitle?.Object.SetActive(quest != null && promised == null);
        Show(questText, quest == null ? ""
            : quest.GetCurrentObjective(_time.CurrentTimeOfDay) is { } step ? $"{(promised == null ? quest.title + "\n" : "")}{StepText.Describe(quest, step, Host.Texts, _time.CurrentTimeOfDay, OpenColor, ClosedColor)}{WhyBed()}"
            : quest.title);

        // The kite stands over the bed then, and not where the step is done.
        string WhyBed() => promised == null && _quests.GetTimeRequirementGateText(quest) != null && !_quests.IsSoon(quest) ? "\n" + Host.Texts.Get("QUEST_TIME_BED") : "";
    }

    /// <summary>The place that the phone leads to, if it is this one. For a quest far away it is the nearest to that.</summary>
    private PhoneMapLocation? LocationOf(MiniMapObject sign) => sign.Icon == FriendSign || sign.Object.Get<GangMark>() != null ? null
        : sign.Icon == QuestSign ? NearestTo(GoalOf(sign))
        : places?.locations.Where(location => ArrivalOf(location) is { } arrival && Vector3.Distance(arrival.position, sign.Transform.Position) < SamePlaceMetres)
            .MinBy(location => Vector3.DistanceSquared(ArrivalOf(location)!.position, sign.Transform.Position));

    /// <summary>Where the quest itself goes on: its sign may only mark the next street or gate on the way there.</summary>
    private Vector3 GoalOf(MiniMapObject sign) => _waypoint.ActiveGoal != null || _route.Goal is not { } goal ? sign.Transform.Position
        : _town.IsInTown(goal.Position) ? goal.Position : _town.Places.doors.Find(door => door.scene == goal.Scene)?.place ?? sign.Transform.Position;

    /// <summary>Whoever is hardly any nearer afterwards has only lost his way.</summary>
    private PhoneMapLocation? NearestTo(Vector3 goal)
    {
        float left = LeftTo(goal);
        return left < NearQuestMetres ? null : Stops(MathF.Min(NearQuestMetres, left * 0.5f)).MinBy(WayFrom) ?? (CornerNear(goal) == null ? Stops(left * MuchNearer).MinBy(AwayFrom) : null);

        IEnumerable<PhoneMapLocation> Stops(float within) => places?.locations.Where(location => IsKnown(location) && AwayFrom(location) < within) ?? [];

        float AwayFrom(PhoneMapLocation location) => ArrivalOf(location) is { } arrival ? Vector3.Distance(arrival.position, goal) : float.PositiveInfinity;

        // Behind a row of houses even the nearest place may be a long way off.
        float WayFrom(PhoneMapLocation location) => Host.Navigation.Nearest(goal, OntoWay, out Vector3 end) && Host.Navigation.Nearest(ArrivalOf(location)!.position, OntoWay, out Vector3 start)
            && Host.Navigation.FindPath(start, end, _way) && _way.Status == PathStatus.Complete ? _way.Length : AwayFrom(location) + NearQuestMetres;
    }

    /// <summary>Where no stop is near, the map may still lead to a gang that is.</summary>
    private GangMark? CornerNear(Vector3 goal) => !IsOutside ? null : _map.Signs.Select(static sign => sign.Object.Get<GangMark>()).OfType<GangMark>()
        .Where(mark => Vector3.Distance(mark.Transform.Position, goal) < MathF.Min(NearQuestMetres, LeftTo(goal) * 0.5f)).MinBy(mark => Vector3.DistanceSquared(mark.Transform.Position, goal));

    /// <summary>Whether the way there is what the step is about: whoever walks it with him would be left behind.</summary>
    private bool IsWalkedTogether(MiniMapObject? sign) => sign != null && !_ride.IsMounted && _questWorld.IsUnderWay && _waypoint.ActiveGoal is { } goal
        && (sign.Icon == QuestSign || sign.Object.Get<GangMark>() != null) && Vector3.Distance(sign.Transform.Position, goal) < NearQuestMetres && LeftTo(goal) >= NearQuestMetres;

    /// <summary>Where he is in the town: in a room that is the door behind which it lies.</summary>
    private Vector3 OwnPlace => _playerRegistry.PlayerTransform?.Position is not { } place ? Vector3.Zero : _town.IsInTown(place) ? place : _town.DoorTo(_game.CurrentScene?.sceneName) ?? place;

    private float LeftTo(Vector3 goal) => Vector3.Distance(OwnPlace, goal);

    /// <summary>Where in the streets his quest goes on, if that is far, and one gets there on foot from any place that he knows.</summary>
    private Vector3? StreetGoalOf(MiniMapObject? sign) => sign is { Icon: QuestSign } && GoalOf(sign) is var goal && _town.IsInTown(goal) && LeftTo(goal) >= NearQuestMetres && Host.Navigation.Nearest(goal, OntoWay, out Vector3 ground)
        && places?.locations.Exists(location => IsKnown(location) && ArrivalOf(location) is { } arrival && Host.Navigation.CanReach(arrival.position, ground)) == true ? ground : null;

    private bool IsKnown(PhoneMapLocation location) => location.requiredQuestId.Length == 0 || _quests.IsQuestCompleted(location.requiredQuestId);

    /// <summary>It may lie in another part of the town than the one that its district is named after.</summary>
    private TownPlaces.Spawn? ArrivalOf(PhoneMapLocation location)
    {
        if (location.scene is not { spawnPos: { Length: > 0 } points })
        {
            return null;
        }

        string point = points[Math.Clamp(location.spawnIndex, 0, points.Length - 1)].ToString();
        return _town.Places.spawns.Find(spawn => spawn.name == point);
    }

    /// <summary>Places without a door have a sign as soon as one can be brought there.</summary>
    private void MarkStops()
    {
        foreach (PhoneMapLocation location in places?.locations ?? [])
        {
            if (ArrivalOf(location) is not { } arrival || _town.Places.doors.Exists(door => Vector3.Distance(door.place, arrival.position) < SamePlaceMetres))
            {
                continue;
            }

            if (!_stops.TryGetValue(location.displayName, out SceneObject? stop) || !stop.IsAlive())
            {
                stop = _stops[location.displayName] = World.Create(location.displayName, scene: World.Persistent);
                stop.Transform.Position = arrival.position;
                MiniMapObject sign = stop.Add<MiniMapObject>();
                (sign.Icon, sign.IconColor, sign.IconSize, sign.Title) = (location.icon, Palette.Sky, StopSize, location.displayName);
            }

            stop.SetActive(IsKnown(location));
        }
    }

    private void Go()
    {
        if (_chosen == null || _game.IsLoading || _fights.GetCurrentCombatState() != CombatModeState.Normal)
        {
            return;
        }

        if (StreetGoalOf(_chosen) is { } street && _spots.OnWayTo(street, BeforeGoal) is var (place, back) && PartAt(place) is { } part && _town.PlaceOf(part.area) is { } area)
        {
            _map.SetExpanded(false);
            _game.SwitchScene(area, 0, false, true, part.name, back, place);
            return;
        }

        if ((_chosen.Object.Get<GangMark>() ?? (_chosen.Icon == QuestSign && LocationOf(_chosen) == null ? CornerNear(GoalOf(_chosen)) : null)) is { } gang)
        {
            GoTo(gang.Ground);
            return;
        }

        if (LocationOf(_chosen) is not { scene: { } scene } location || !IsKnown(location))
        {
            return;
        }

        Vector3? goal = _chosen.Icon == QuestSign ? WayOn(ArrivalOf(location)!, GoalOf(_chosen)) : GoalOf(location, DoorOf(_chosen));
        _map.SetExpanded(false);
        _game.SwitchScene(scene, location.spawnIndex, false, true, ArrivalOf(location)?.chunk, goal);
    }

    private TownPlaces.Chunk? PartAt(Vector3 place) => _town.Places.chunks.Find(part => new Box(part.min, part.max).ClosestPoint(place) == place);

    /// <summary>Where the quest goes on from there, round the first corner. The gate that its sign marks may be behind him by then: he looks past it.</summary>
    private Vector3? WayOn(TownPlaces.Spawn arrival, Vector3 goal)
    {
        if (_town.Places.doors.Exists(door => door.inside == arrival.name && Vector3.Distance(door.place, goal) < SamePlaceMetres))
        {
            return null;
        }

        bool isOnFoot = Host.Navigation.Nearest(arrival.position, OntoWay, out Vector3 start) && Host.Navigation.Nearest(goal, OntoWay, out Vector3 end) && Host.Navigation.FindPath(start, end, _way) && _way.Status == PathStatus.Complete;
        return isOnFoot && _way.Corners.Skip(1).SkipLast(1).Where(corner => Vector3.Distance(corner, arrival.position) > OntoWay).ToArray() is [var corner, ..] ? corner : goal;
    }

    private void GoTo(TownPlaces.Ground ground)
    {
        if (IsOutside && _town.Places.chunks.Find(part => part.name == ground.chunk) is { } part && _town.PlaceOf(part.area) is { } scene)
        {
            _map.SetExpanded(false);
            _goesTo = ground;
            _game.OnLoadingComplete -= PointOut;
            _game.OnLoadingComplete += PointOut;
            _game.SwitchScene(scene, 0, false, true, ground.chunk, _hangouts.MiddleOf(ground), _hangouts.FindArrival(ground));
        }
    }

    /// <summary>Whoever has come for a gang sees it first, on whichever side of its ground it sits.</summary>
    private void PointOut()
    {
        _game.OnLoadingComplete -= PointOut;
        List<TerritoryHangoutSpawner> corners = [];
        World.FindAll(corners);
        if (corners.Find(corner => corner.Ground == _goesTo)?.Members.Select(static member => member.Body.Transform.Position).ToArray() is [_, ..] people)
        {
            _playerRegistry.PlayerManager?.Show(people.Aggregate(Vector3.Add) / people.Length);
        }
    }

    /// <summary>What somebody has come for, to be looked at on arrival: a door from its outer side, or a place without one.</summary>
    private Vector3? GoalOf(PhoneMapLocation location, TownPlaces.Door? door) => location.near.Length > 0
        ? _town.Places.questPlaces.Find(place => place.name == location.near)?.position
        : door != null && door.outside == ArrivalOf(location)?.name ? door.place : null;
}
