using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Player;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Talk;
using Corvane.Game.Town.Crowd;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Puts into the world what the quests want there at this moment, and takes away what they no longer want. It compares the
/// two whenever something has changed, so no order of events can leave anything over.
/// </summary>
public sealed class QuestWorldSpawner : IDisposable
{
    /// <summary>The way is looked for again so often, since the player moves.</summary>
    private const float SecondsBetween = 0.5f;

    private const float SamePlace = 12f, SameSpot = 2f, GroundSearch = 2f, HighestStreet = 20f;

    /// <summary>So near to each other two fights would become one, and so near to somebody a fight begins before anybody has talked to him.</summary>
    private const float SameFight = 40f, SameTalk = 16f;

    /// <summary>Whoever takes part in what the player does stays while he is so near.</summary>
    private const float AtIt = 40f;

    private readonly Host _host;
    private readonly QuestManager _quests;
    private readonly GameManager _game;
    private readonly TimeManager _time;
    private readonly QuestPlaces _places;
    private readonly Hands _hands;
    private readonly MotorcycleManager _ride;
    private readonly QuestGuide _guide;
    private readonly Sight _sight;
    private readonly List<PlacedThing> _placed = [];

    /// <summary>Tables and chairs that nobody needs any more, until nobody looks at them.</summary>
    private readonly List<SceneObject> _left = [];
    private readonly List<BossAI> _leaders = [];
    private readonly List<(string QuestId, AdditionalQuestSpawn Spawn)> _wanted = [];
    private readonly Routine _watch;
    private readonly Dictionary<string, QuestPlaces.Spot> _farAway = [];
    private HashSet<string> _inStory = [], _inStoryBefore = [];
    private bool _hasChanged, _isOver, _arrives;

    /// <summary>The quest in which somebody has lost a fight, and will be talked to where he lies.</summary>
    private string? _gettingUp;

    public QuestWorldSpawner(Host host, QuestManager quests, GameManager game, TimeManager time, QuestPlaces places, QuestRoute route, QuestDirectionIndicatorService waypoint, Hands hands, MotorcycleManager ride)
    {
        (_host, _quests, _game, _time, _places, _hands, _ride) = (host, quests, game, time, places, hands, ride);
        _sight = host.Services.Resolve<Sight>()!;
        _guide = new QuestGuide(this, host, quests, game, time, places, route, waypoint, hands, ride);
        _watch = host.Routines.Run(null, Watch());
        game.OnLoadingComplete += Arrive;
        quests.OnProgressReset += Renew;
        quests.OnObjectiveUpdated += NoticeStep;
        quests.QuestStarted += NoticeQuest;
        quests.FindEarlier = FindEarlier;
    }

    internal List<PlacedThing> Things => _placed;

    /// <summary>Whether the player follows, rides or hides for a quest just now.</summary>
    public bool IsUnderWay => _placed.Exists(static placed => placed.IsUnderWay);

    /// <summary>Whether the player carries something for a quest with both hands.</summary>
    internal bool HasHisHands => _placed.Exists(static placed => placed.HasHisHands);

    /// <summary>Whether somebody sits behind the player for another quest than this one.</summary>
    internal bool HasGuestBeside(string questId) => _placed.Exists(placed => placed.QuestId != questId && placed.RidesAlong);

    /// <summary>Whether a quest's game has the player here: what somebody waits for is in his hands, or some have got theirs and others near still wait.</summary>
    internal bool IsInGame(Vector3 player)
    {
        if (_quests.GetPriorityActiveQuest() is not { status: QuestStatus.Active } quest)
        {
            return false;
        }

        if (_hands.IsWantedIn(quest, _time.CurrentTimeOfDay))
        {
            return true;
        }

        foreach (PlacedThing placed in _placed)
        {
            if (placed.QuestId == quest.questId && placed.Object.IsAlive() && Vector3.DistanceSquared(placed.Object.Transform.Position, player) < AtIt * AtIt
                && (placed.IsInHand || placed.IsUnderWay || (placed.Spawn.wants.Length > 0 && quest.GetObjective(placed.Spawn.tiedToObjectiveId) is { isCompleted: false, current: > 0 })))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Whether somebody has lost a fight of this quest, and can't be talked to yet where he lies.</summary>
    internal bool IsSomebodyGettingUp(string questId) => _gettingUp == questId;

    /// <summary>Knows where friends are at this hour, for steps that are done with one of them.</summary>
    public Func<string, QuestPlaces.Spot?>? FindFriend { get; set; }

    /// <summary>Knows the quest on whose account a friend is nowhere at any hour.</summary>
    public Func<string, string?>? FindWhoKeeps { get; set; }

    /// <summary>Knows who would fight a friendly match, and where he is.</summary>
    public Func<QuestPlaces.Spot?>? FindRival { get; set; }

    /// <summary>Tells who has asked the player to come somewhere else at this hour.</summary>
    public Predicate<string>? IsWaiting { get; set; }

    /// <summary>Whom the story needs has changed.</summary>
    public event Action? StoryChanged;

    /// <summary>Takes the place of somebody who walks with the player already, and tells where that was.</summary>
    public Func<string, (Vector3 Place, float Yaw)?>? TakeOver { get; set; }

    /// <summary>Tells who can't come just now, because he stands somewhere else and talks.</summary>
    public Predicate<string>? IsBusy { get; set; }

    /// <summary>Somebody has come for a quest. Wherever else he was, he isn't there any more.</summary>
    public event Action<string>? Came;

    /// <summary>Everything that stands in the world for a quest.</summary>
    public IEnumerable<SceneObject> ObjectsOf(string questId) => _placed.Where(placed => placed.QuestId == questId && placed.Object.IsAlive()).Select(placed => placed.Object);

    /// <summary>Who fights a friendly match now; empty for nobody.</summary>
    public string Fighting { get; set; } = "";

    /// <summary>Whether a quest or a match has somebody at its own place, so that he can't be seen anywhere else.</summary>
    public bool Holds(string person) => person == Fighting || IsInQuest(person) || _placed.Exists(placed => Fights(placed.Spawn, person));

    public bool IsInQuest(string person) => IndexOf(person) >= 0;

    /// <summary>Whether a running quest has somebody somewhere, near or far, or wants the player alone: then he can't walk along.</summary>
    public bool IsNeeded(string person) => _quests.IsAlone || IsInQuest(person) || _wanted.Exists(wanted => wanted.Spawn.person == person && _quests.IsQuestActive(wanted.QuestId));

    /// <summary>Whether the story has somebody somewhere at this hour. Everything else can wait, and does.</summary>
    public bool IsInStory(string person) => _inStoryBefore.Contains(person);

    /// <summary>Where somebody is to whom a quest sends the player, while that part of the town isn't there. He is nowhere else meanwhile.</summary>
    public QuestPlaces.Spot? FindFarAway(string person) => _farAway.TryGetValue(person, out QuestPlaces.Spot spot) ? spot : null;

    /// <summary>Whether somebody who stands somewhere for a quest looks like this: then no passer-by may.</summary>
    public bool Shows(string body)
    {
        foreach (PlacedThing placed in _placed)
        {
            if (placed.Body == body && placed.Object.IsAlive())
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Whether somebody of a quest stands so near to a place, or a table from which something is to be taken.</summary>
    public bool IsSomebodyNear(Vector3 place, float metres)
    {
        foreach (PlacedThing placed in _placed)
        {
            if ((placed.Spawn.person.Length > 0 || placed.IsTable) && placed.Object.IsAlive() && Vector3.DistanceSquared(placed.Object.Transform.Position, place) < metres * metres)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Whoever stands somewhere for a quest.</summary>
    public SceneObject? Find(string person) => IndexOf(person) is var index and >= 0 ? _placed[index].Object : null;

    /// <summary>Whoever has done his part and is still here only because somebody looks. He may go on as himself.</summary>
    public SceneObject? FindReleased(string person) =>
        IndexOf(person) is var index and >= 0 && _placed[index] is var placed && IsOver(placed) && placed.Object.GetBelow<QuestPerson>(true) is { IsTalking: false } ? placed.Object : null;

    /// <summary>Whoever stands somewhere for a quest and only calls something out. He can be spoken to as himself.</summary>
    public SceneObject? FindIdle(string person) => IndexOf(person) is var index and >= 0 && _placed[index] is { Spawn.IsIdle: true } placed && !IsOver(placed) ? placed.Object : null;

    /// <summary>Takes somebody away at once; whoever asks for it puts him there again.</summary>
    public void Release(string person)
    {
        if (IndexOf(person) is var index and >= 0)
        {
            _placed[index].Object.Destroy();
            _placed.RemoveAt(index);
        }
    }

    public void Dispose()
    {
        _isOver = true;
        _watch.Stop();
        _game.OnLoadingComplete -= Arrive;
        _quests.OnProgressReset -= Renew;
        _quests.OnObjectiveUpdated -= NoticeStep;
        _quests.QuestStarted -= NoticeQuest;
    }

    private void NoticeStep(string quest, string step) => Notice();

    private void NoticeQuest(RuntimeQuest quest) => Notice();

    private void Notice()
    {
        if (!_hasChanged)
        {
            _hasChanged = true;
            _host.MainThread.Post(_ => GoOn(), null);
        }
    }

    /// <summary>What somebody has taken or got stands there again when the steps begin anew.</summary>
    private void Renew()
    {
        foreach (PlacedThing placed in _placed)
        {
            if (placed.Spawn.IsToTake || placed.Spawn.isOneOfMany || placed.Spawn.wants.Length > 0)
            {
                placed.Object.Destroy();
            }
        }
    }

    private IEnumerator Watch()
    {
        var pause = Wait.UnscaledSeconds(SecondsBetween);
        while (true)
        {
            yield return pause;
            Look();
        }
    }

    /// <summary>What a scene leaves behind stands there as soon as the player sees the street again, and the next talk begins at once for whoever stands where it is.</summary>
    private void GoOn()
    {
        _hasChanged = false;
        if (_isOver)
        {
            return;
        }

        Look();
        for (int i = 0; i < _placed.Count; i++)
        {
            if (_placed[i].Object.IsAlive() && _placed[i].Parts is [QuestSpot spot])
            {
                spot.GoOn();
            }
        }
    }

    /// <summary>At that moment too: the way that led through the door would lead whoever came in straight out again.</summary>
    private void Arrive()
    {
        _arrives = true;
        Look();
        _arrives = false;
    }

    private void Look()
    {
        if (_game.CurrentScene is { IsMainMenu: false } && !_game.IsLoading)
        {
            FindWanted();
            Remove();
            Place();
            _guide.Lead();
        }
    }

    private void FindWanted()
    {
        _wanted.Clear();
        _inStory.Clear();
        _farAway.Clear();
        WantActive(static type => type == QuestType.Main);
        if (_quests.GetPriorityActiveQuest() is { status: QuestStatus.Active, questType: not QuestType.Main } followed)
        {
            WantAll(followed);
        }

        WantActive(static type => type is not (QuestType.Main or QuestType.Daily));
        WantActive(static type => type == QuestType.Daily);
        IReadOnlyList<RuntimeQuest> available = _quests.GetAvailableQuests(), completed = _quests.GetCompletedQuests();
        for (int i = 0; i < available.Count; i++)
        {
            if (_quests.IsThere(available[i]))
            {
                Want(available[i], available[i].questObject);
            }
        }

        // Whom several have left behind stands where the latest wants him.
        for (int i = completed.Count - 1; i >= 0; i--)
        {
            foreach (AdditionalQuestSpawn spawn in completed[i].leavesBehind)
            {
                if (!IsTaken(completed[i].questId, spawn.person) && Holds(spawn) && !IsPlayed(spawn) && !IsPromised(spawn))
                {
                    _wanted.Add((completed[i].questId, spawn));
                }
            }
        }

        (_inStory, _inStoryBefore) = (_inStoryBefore, _inStory);
        if (!_inStory.SetEquals(_inStoryBefore))
        {
            StoryChanged?.Invoke();
        }
    }

    /// <summary>Whoever would drive him home has no passenger by day: then the way leads elsewhere.</summary>
    private bool Holds(AdditionalQuestSpawn spawn) => (spawn.needs.Length == 0 || Talks?.Holds(spawn.needs) != false) && (!spawn.drivesHome || Talks?.Holds("at_dark") != false);

    /// <summary>Whoever would only call something out isn't there while the player is him.</summary>
    private bool IsPlayed(AdditionalQuestSpawn spawn) => spawn.IsPasserBy && _host.Services.Resolve<IPlayerService>()?.IsPlayed(spawn.person) == true;

    private void WantActive(Predicate<QuestType> isTheirTurn)
    {
        IReadOnlyList<RuntimeQuest> active = _quests.GetActiveQuests();
        for (int i = 0; i < active.Count; i++)
        {
            if (isTheirTurn(active[i].questType) && (active[i].questType == QuestType.Main || active[i] != _quests.GetPriorityActiveQuest()))
            {
                WantAll(active[i]);
            }
        }
    }

    private void WantAll(RuntimeQuest quest)
    {
        foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns)
        {
            Want(quest, spawn);
        }
    }

    /// <summary>
    /// Whom several quests want goes to the first: the story before everything else, then what the player follows, and errands of the
    /// day last.
    /// </summary>
    private bool IsTaken(string questId, string person) => TakerOf(questId, person) != null;

    private string? TakerOf(string questId, string person)
    {
        foreach ((string other, AdditionalQuestSpawn spawn) in _wanted)
        {
            if (person.Length > 0 && spawn.person == person && other != questId)
            {
                return other;
            }
        }

        return null;
    }

    /// <summary>The same for who stands somewhere: of those who have no name there is another one, as long as nobody sees both.</summary>
    private string? TakerOf(string questId, AdditionalQuestSpawn wanted)
    {
        if (!IsOneOfMany(wanted.person))
        {
            return TakerOf(questId, wanted.person);
        }

        foreach ((string other, AdditionalQuestSpawn spawn) in _wanted)
        {
            if (spawn.person == wanted.person && other != questId && _places.Find(spawn.near, spawn.at) is { } there && _places.Find(wanted.near, wanted.at) is { } here
                && there.Scene == here.Scene && Vector3.Distance(there.Position, here.Position) < SamePlace)
            {
                return other;
            }
        }

        return null;
    }

    private bool IsOneOfMany(string person) => person.Length > 0 && Talks?.People.GetValueOrDefault(person) is { IsOneOfMany: true };

    /// <summary>Where a quest goes on, if that is any place in particular.</summary>
    internal QuestPlaces.Spot? PlaceOf(RuntimeQuest quest)
    {
        QuestObjective? step = quest.GetCurrentObjective(_time.CurrentTimeOfDay);
        return _guide.GoalOf(quest, step) is { } goal ? _places.Find(goal.near, goal.at) : step is { IsAboutFriend: true } ? FindFriend?.Invoke(step.npcId) : null;
    }

    /// <summary>The quest that has whom this one needs next, or fights where it would: until that is over nothing comes of it.</summary>
    internal RuntimeQuest? FindEarlier(RuntimeQuest quest)
    {
        if (quest.questType == QuestType.Main || quest.IsAppointment || _quests.IsWaiting(quest))
        {
            return null;
        }

        QuestObjective? step = quest.GetCurrentObjective(_time.CurrentTimeOfDay);
        AdditionalQuestSpawn? goal = _guide.GoalOf(quest, step);
        string? other = goal == null ? step is { IsAboutFriend: true } ? TakerOf(quest.questId, step.npcId) ?? FindWhoKeeps?.Invoke(step.npcId) : null
            : _wanted.Contains((quest.questId, goal)) ? null
            : TakerOf(quest.questId, goal) ?? (goal.IsFight ? InTheWayOf(quest, goal) : null);

        // Whoever only stands there since a quest is over comes as soon as he is wanted.
        return other != null && _quests.GetQuest(other) is { status: not QuestStatus.Completed } earlier ? earlier : null;
    }

    /// <summary>
    /// The quest that comes first and needs the place: nobody takes on a leader and an errand's people at once, nor fights his way
    /// through an errand to whoever the story sends him to.
    /// </summary>
    private string? InTheWayOf(RuntimeQuest quest, AdditionalQuestSpawn fight)
    {
        foreach ((string other, AdditionalQuestSpawn spawn) in _wanted)
        {
            float apart = spawn.IsFight ? SameFight : quest.questType == QuestType.Daily && spawn.IsGoal && spawn.person.Length > 0 ? SameTalk : 0f;
            if (apart > 0f && other != quest.questId && _places.Find(spawn.near, spawn.at) is { } there && _places.Find(fight.near, fight.at) is { } here
                && there.Scene == here.Scene && Vector3.Distance(there.Position, here.Position) < apart)
            {
                return other;
            }
        }

        return null;
    }

    private void Want(RuntimeQuest quest, AdditionalQuestSpawn? spawn)
    {
        if (spawn == null || !_quests.AreLeaderboardRankRequirementsMet(quest) || TakerOf(quest.questId, spawn) != null || !Weekdays.Matches(quest.dayRequirement, Weekdays.FromDayNumber(_time.CurrentDay)))
        {
            return;
        }

        // Whom a story is about is there for it, whatever he has promised: somebody has to hold the paint.
        bool isStory = quest.questType == QuestType.Main && (!spawn.IsIdle || quest.about.Contains(spawn.person));
        if (!isStory && IsPromised(quest, spawn) && !IsAtIt(quest, spawn))
        {
            // What he offers, wants, helps with or calls out waits until the two have met.
            return;
        }

        if (IsPlayed(spawn) || (spawn.isOnTheWay && !Holds(spawn)) || (spawn.IsFight && InTheWayOf(quest, spawn) != null))
        {
            return;
        }

        // Whoever has told what he knows stays; a thing has done its part.
        if (spawn.isClue && Talks is { } talks && (!talks.MayPlay(spawn.talk) || (spawn.person.Length == 0 && talks.WasHeard(spawn.talk))))
        {
            return;
        }

        QuestObjective? step = quest.GetObjective(spawn.tiedToObjectiveId);
        if (IsItsTime(quest, step, spawn) && (step is not { type: ObjectiveType.CollectItems } || !spawn.IsGoal || spawn.IsToTake || spawn.wants.Length > 0
            || (spawn.isOneOfMany ? spawn.IsBrought || !_hands.WasCounted(quest.questId, spawn) : spawn == quest.GetSpawnOf(step.objectiveId))))
        {
            _wanted.Add((quest.questId, spawn));
            if (isStory && spawn.person.Length > 0)
            {
                _inStory.Add(spawn.person);
            }

            if (quest.status == QuestStatus.Active && spawn.person.Length > 0 && (spawn.IsGoal || (isStory && spawn.comesEarly)) && _places.Find(spawn.near, spawn.at, spawn.yaw) is { } spot && _host.World.GetScene(spot.Scene) == null)
            {
                _farAway[spawn.person] = spot;
            }
        }
    }

    private bool IsItsTime(RuntimeQuest quest, QuestObjective? step, AdditionalQuestSpawn spawn) => step switch
    {
        null => spawn.comesEarly || QuestSO.IsTimeIn(quest.timeRequirement, _time.CurrentTimeOfDay),
        { isCompleted: true } => quest.GetObjective(spawn.staysUntil) is { isCompleted: false },
        _ => spawn.comesEarly || quest.IsObjectiveActionable(step, _time.CurrentTimeOfDay),
    };

    /// <summary>Whether somebody waits elsewhere for the player at this hour.</summary>
    private bool IsPromised(AdditionalQuestSpawn spawn) => IsWaiting?.Invoke(spawn.person) == true;

    /// <summary>Whether somebody who takes part in a talk waits at this hour for the player to come to him.</summary>
    internal bool IsAnybodyAwaited(string talk) => Talks?.Find(talk)?.People.Exists(mark => mark != null && IsWaiting?.Invoke(mark.Person) == true) == true;

    internal bool IsPromised(RuntimeQuest quest, AdditionalQuestSpawn spawn) => WhoIsAt(quest, spawn) is { Length: > 0 } person && IsWaiting?.Invoke(person) == true;

    /// <summary>Whoever stands there. To come to a place where somebody asks for something means to come to him.</summary>
    internal static string WhoIsAt(RuntimeQuest quest, AdditionalQuestSpawn spawn) =>
        spawn.person.Length > 0 || quest.GetObjective(spawn.tiedToObjectiveId) is not { type: ObjectiveType.ReachLocation } ? spawn.person
        : quest.additionalSpawns.Find(other => other.person.Length > 0 && other.near == spawn.near && other.at == spawn.at)?.person ?? "";

    /// <summary>Whether the player is doing it right now with him: nobody leaves in the middle of a step.</summary>
    private bool IsAtIt(RuntimeQuest quest, AdditionalQuestSpawn spawn) => quest.status == QuestStatus.Active && quest.GetObjective(spawn.tiedToObjectiveId) is { isCompleted: false } && IsPlaced(quest.questId, spawn)
        && _host.Services.Resolve<IPlayerService>()?.PlayerTransform is { } player && _places.Find(spawn.near, spawn.at) is { } spot && Vector3.Distance(player.Position, spot.Position) < AtIt;

    private void Remove()
    {
        for (int i = _placed.Count - 1; i >= 0; i--)
        {
            PlacedThing placed = _placed[i];
            if (!placed.Object.IsAlive())
            {
                _placed.RemoveAt(i);
            }
            else if (IsOver(placed) && (placed.MayLeave || IsRelieved(placed)) && IsBusy?.Invoke(placed.Spawn.person) != true)
            {
                _placed.RemoveAt(i);
                if (placed.IsFurniture && _sight.Sees(placed.Object.Transform.Position))
                {
                    placed.BecomeFurniture();
                    _left.Add(placed.Object);
                }
                else
                {
                    placed.Object.Destroy();
                }
            }
        }

        for (int i = _left.Count - 1; i >= 0; i--)
        {
            if (!_left[i].IsAlive() || !_sight.Sees(_left[i].Transform.Position))
            {
                ClearAway(i);
            }
        }
    }

    private void ClearAway(int index)
    {
        _left[index].Destroy();
        _left.RemoveAt(index);
    }

    /// <summary>What a table made room for stands there instead of it.</summary>
    private void MakeRoom(Vector3 place)
    {
        for (int i = _left.Count - 1; i >= 0; i--)
        {
            if (!_left[i].IsAlive() || Vector3.Distance(_left[i].Transform.Position, place) < SameSpot)
            {
                ClearAway(i);
            }
        }
    }

    /// <summary>Takes away somebody who has done his part and is only there because he is seen: from now on he is part of something else.</summary>
    /// <returns>Where he stood.</returns>
    internal Vector3? Relieve(string body, Vector3 near, float within)
    {
        int index = _placed.FindIndex(placed => placed.Body == body && placed.Object.IsAlive() && IsOver(placed) && Vector3.Distance(placed.Object.Transform.Position, near) < within);
        if (index < 0)
        {
            return null;
        }

        Vector3 stood = _placed[index].Object.Transform.Position;
        _placed[index].Object.Destroy();
        _placed.RemoveAt(index);
        return stood;
    }

    private bool IsOver(PlacedThing placed) => !_wanted.Contains((placed.QuestId, placed.Spawn)) && !Stays(placed);

    private bool IsRelieved(PlacedThing placed) => placed.Parts is [{ IsRelievedByNext: true }] && _wanted.Exists(next => next.QuestId == placed.QuestId && next.Spawn.person.Length == 0
        && next.Spawn.near == placed.Spawn.near && next.Spawn.at == placed.Spawn.at);

    private bool Stays(PlacedThing placed) => !placed.Spawn.destroyOnComplete && _quests.GetQuest(placed.QuestId) is { status: QuestStatus.Completed or QuestStatus.Failed };

    private void Place()
    {
        _gettingUp = null;
        foreach ((string questId, AdditionalQuestSpawn spawn) in _wanted)
        {
            if (IsPlaced(questId, spawn) || _places.Find(spawn.near, spawn.at, spawn.yaw) is not { } spot
                || _host.World.GetScene(spot.Scene) is not { } scene || _host.Assets.Get(spawn.questObject) is not { } template
                || IsBusy?.Invoke(spawn.person) == true || IsGettingUp(questId, spawn, ref spot) || IsElsewhere(questId, spawn, ref spot) || GoesOn(questId, spawn, spot))
            {
                continue;
            }

            Vector3 foot = FindGround(spot.Position - Vector3.UnitY * spawn.at.Y);
            foot = spawn.person.Length > 0 ? _ride.BesideParked(foot) : foot;
            MakeRoom(foot);
            SceneObject thing = _host.World.Copy(template, null, foot, Maths.Turn(spot.Yaw), false);
            _host.World.MoveToScene(thing, scene);
            List<IQuestThing> parts = [];
            thing.GetAllBelow(parts, true);
            parts.ForEach(part => part.Bind(new QuestStep(_host, questId, spawn)));
            if (spawn.IsToTake)
            {
                parts.OfType<QuestThing>().FirstOrDefault()?.Stand(spot.Position with { Y = foot.Y + spawn.at.Y });
            }

            if (parts.TrueForAll(static part => part is QuestPerson { isOutOfReach: true }))
            {
                // Nobody has to reach what only changes the picture: it stands on the ground exactly where it is written.
                thing.Transform.Position = spot.Position with { Y = foot.Y + spawn.at.Y };
            }

            if (thing.Get<QuestAlly>() != null)
            {
                if (TakeOver?.Invoke(spawn.person) is { } along)
                {
                    thing.Transform.Place(along.Place, Maths.Turn(along.Yaw));
                }
                else if (_arrives)
                {
                    thing.Get<AllyAI>()?.ArriveBeside();
                }
            }

            thing.SetActive(true);
            _placed.Add(new PlacedThing(questId, spawn, thing, parts) { Body = Talks?.BodyOf(spawn.person) ?? "" });
            if (spawn.person.Length > 0)
            {
                Came?.Invoke(spawn.person);
            }

            foreach (QuestEnemySpawnEntry enemy in spawn.enemies)
            {
                Came?.Invoke(enemy.characterStats?.characterId ?? "");
            }
        }
    }

    /// <summary>A leader doesn't keep his counter while he fights before it.</summary>
    private static bool Fights(AdditionalQuestSpawn spawn, string person) => spawn.enemies.Exists(enemy => enemy.characterStats?.characterId == person);

    /// <summary>Streets climb: what stands further up its street stands higher than the spot it is measured from.</summary>
    private Vector3 FindGround(Vector3 place)
    {
        for (float step = 0f; step < HighestStreet; step += GroundSearch)
        {
            if (_host.Navigation.Nearest(place + Vector3.UnitY * step, GroundSearch, out Vector3 ground))
            {
                return ground;
            }
        }

        return place;
    }

    /// <summary>
    /// Whoever has just been beaten isn't there twice: he goes on from where he sits; or is taken away once nobody looks, where the
    /// story has him wait somewhere else.
    /// </summary>
    private bool IsGettingUp(string questId, AdditionalQuestSpawn spawn, ref QuestPlaces.Spot spot)
    {
        _leaders.Clear();
        if (spawn.person.Length > 0)
        {
            _host.World.FindAll(_leaders);
        }

        if (_leaders.Find(leader => leader.IsBeaten(spawn.person)) is not { } beaten)
        {
            return false;
        }

        Transform body = beaten.Transform;
        bool stays = spawn.staysWhereHeFell && Vector3.Distance(body.Position, spot.Position) < SameFight;
        if (!beaten.HasSatUp || (!stays && _sight.Sees(body.Position)))
        {
            _gettingUp = stays ? questId : _gettingUp;
            return true;
        }

        spot = stays ? spot with { Position = body.Position + Vector3.UnitY * spawn.at.Y, Yaw = body.Yaw } : spot;
        beaten.Object.Destroy();
        return false;
    }

    /// <summary>Nobody is in two places. Who stands near enough takes the new part right there; who is somewhere else has to leave first.</summary>
    private bool IsElsewhere(string questId, AdditionalQuestSpawn spawn, ref QuestPlaces.Spot spot)
    {
        int index = spawn.person.Length == 0 ? -1 : IsOneOfMany(spawn.person) ? IndexOfSame(questId, spawn.person, spot.Position) : IndexOf(spawn.person);
        if (index < 0)
        {
            return false;
        }

        PlacedThing there = _placed[index];
        Transform body = there.Object.Transform;
        if (there.QuestId == questId && there.Spawn.questObject == spawn.questObject && there.Object.Get<QuestAlly>() != null && !_wanted.Contains((questId, there.Spawn)))
        {
            // Whoever came along fights on as he is.
            there.Parts.ForEach(part => part.Bind(new QuestStep(_host, questId, spawn)));
            _placed[index] = there with { Spawn = spawn };
            return true;
        }

        if (_wanted.Contains((there.QuestId, there.Spawn)) || there.Object.GetBelow<QuestPerson>(true) is { IsTalking: true } || ((body.Position - spot.Position).Length() >= SamePlace && !there.RidesAlong))
        {
            return true;
        }

        if (there.Spawn.questObject == spawn.questObject && there.Object.GetBelow<QuestPerson>(true) is { } person)
        {
            person.Object.SetActive(false);
            there.Parts.ForEach(part => part.Bind(new QuestStep(_host, questId, spawn)));
            person.Object.SetActive(true);
            _placed[index] = there with { QuestId = questId, Spawn = spawn };
            return true;
        }

        spot = spot with { Position = body.Position, Yaw = body.Yaw };
        there.Object.Destroy();
        _placed.RemoveAt(index);
        return false;
    }

    /// <summary>An animal that has come along does what is next where it stands: there is only one of it.</summary>
    private bool GoesOn(string questId, AdditionalQuestSpawn spawn, in QuestPlaces.Spot spot)
    {
        if (spawn.person.Length > 0 || _wanted.Exists(other => other.QuestId == questId && other.Spawn != spawn && other.Spawn.questObject == spawn.questObject))
        {
            return false;
        }

        Vector3 next = spot.Position;
        int index = _placed.FindIndex(placed => placed.QuestId == questId && placed.Spawn.questObject == spawn.questObject && placed.Parts is [{ IsRelievedByNext: true }] && placed.Object.IsAlive() && IsOver(placed)
            && Vector3.Distance(placed.Object.Transform.Position, next) < SamePlace);
        if (index < 0)
        {
            return false;
        }

        _placed[index].Parts.ForEach(part => part.Bind(new QuestStep(_host, questId, spawn)));
        _placed[index] = _placed[index] with { Spawn = spawn };
        return true;
    }

    /// <summary>Of whom there are many, the one who is there for this quest or in this place.</summary>
    private int IndexOfSame(string questId, string person, Vector3 place)
    {
        for (int i = 0; i < _placed.Count; i++)
        {
            if (_placed[i].Spawn.person == person && _placed[i].Object.IsAlive()
                && (_placed[i].QuestId == questId || Vector3.Distance(_placed[i].Object.Transform.Position, place) < SamePlace))
            {
                return i;
            }
        }

        return -1;
    }

    private int IndexOf(string person)
    {
        for (int i = 0; i < _placed.Count; i++)
        {
            if (_placed[i].Spawn.person == person && _placed[i].Object.IsAlive())
            {
                return i;
            }
        }

        return -1;
    }

    private bool IsPlaced(string questId, AdditionalQuestSpawn spawn)
    {
        foreach (PlacedThing placed in _placed)
        {
            if (placed.Spawn == spawn && placed.QuestId == questId)
            {
                return true;
            }
        }

        return false;
    }

    private Talks? Talks => _host.Services.Resolve<Talks>();
}
