using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Gangs;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Friends;

/// <summary>
/// Keeps every friend where his hours want him. Whoever would be seen comes in through the nearest door and leaves by one;
/// a quest that needs him goes first, and in a fight nobody stands about.
/// </summary>
public sealed class NPCSpawner : IDisposable
{
    private const string Roster = "PhoneContacts", PersonTemplate = "people/friend", TalkTemplate = "people/friend-talk";
    private const float SecondsBetween = 0.5f, GroundSearch = 2f;

    /// <summary>Farther away nobody is noticed when he comes or goes.</summary>
    private const float OutOfSight = 80f;

    /// <summary>How far somebody walks for a door, or to be round a corner.</summary>
    private const float FarthestDoor = 30f, NearestCorner = 8f;
    private const int Ways = 12;

    private readonly Host _host;
    private readonly TimeManager _time;
    private readonly GameManager _game;
    private readonly QuestManager _quests;
    private readonly QuestWorldSpawner _questWorld;
    private readonly Companions _companions;
    private readonly Meetings _meetings;
    private readonly QuestPlaces _places;
    private readonly EnemyAIManager _enemies;
    private readonly DialogueNotices _notices;
    private readonly Sight _sight;
    private readonly TalkDays _days;
    private readonly Rivals _rivals;
    private readonly IPlayerService _players;
    private readonly MotorcycleManager _ride;
    private readonly Dictionary<string, Placed> _spawnedNPCs = [];
    private readonly Dictionary<NPCScheduleEntry, QuestPlaces.Spot?> _spots = [];
    private readonly List<Teleport> _doors = [];

    /// <summary>Nowhere of his own: beside the player.</summary>
    private readonly NPCScheduleEntry _beside = new();
    private readonly List<RoomPeople> _rooms = [];
    private readonly Routine _watch;
    private List<NPCDataSO>? _friends;

    private sealed record Placed(NPCScheduleEntry Entry, SceneObject Object, SocialNPC Person);

    public NPCSpawner(Host host, TimeManager time, GameManager game, QuestManager quests, QuestWorldSpawner questPeople, Companions companions, Meetings meetings, QuestPlaces places, EnemyAIManager fighters, DialogueNotices notices, Sight sight, TalkDays days, Rivals rivals, IPlayerService player, MotorcycleManager ride)
    {
        (_host, _time, _game, _quests, _questWorld, _companions, _meetings, _places, _enemies, _notices, _sight, _days, _rivals, _players, _ride) = (host, time, game, quests, questPeople, companions, meetings, places, fighters, notices, sight, days, rivals, player, ride);
        _watch = host.Routines.Run(null, Watch());
        game.OnLoadingComplete += RefreshNPCs;
        questPeople.FindFriend = FindPlaceOf;
        questPeople.FindRival = FindRival;
        questPeople.FindWhoKeeps = FindWhoKeeps;
        quests.TellHoursOf = TellHoursOf;
        questPeople.IsWaiting = who => _meetings.WhereWaits(who) != null;
        meetings.IsNeeded = questPeople.IsInStory;
        questPeople.StoryChanged += meetings.Look;
        companions.TakeOver = TakeAway;
        companions.HasTime = HasTime;
        companions.HasLeft = who => Friends.Exists(friend => friend.npcId == who && friend.IsKeptByQuest(quests));
        companions.Answer = Answer;
        companions.SeeOff = SeeOff;
        questPeople.Came += DespawnNPC;
        questPeople.IsBusy = who => _spawnedNPCs.TryGetValue(who, out Placed? placed) && placed.Object.IsAlive() && placed.Person.IsInteracting;
    }

    private List<NPCDataSO> Friends => _friends ??= _host.Assets.Get<PhoneContactsSO>(Roster)?.socialContacts ?? [];

    internal NPCDataSO? Find(string npcId) => Friends.Find(friend => friend.npcId == npcId);

    /// <summary>Puts everybody straight to his place, while the picture isn't there yet.</summary>
    public void RefreshNPCs() => Refresh(true);

    public bool IsNPCSpawned(string npcId) => GetSpawnedNPC(npcId) != null;

    public SceneObject? GetSpawnedNPC(string npcId) => _spawnedNPCs.TryGetValue(npcId, out Placed? placed) && placed.Object.IsAlive() ? placed.Object : null;

    /// <summary>Takes somebody away at once.</summary>
    private (Vector3 Place, float Yaw)? TakeAway(string npcId)
    {
        if (!_spawnedNPCs.TryGetValue(npcId, out Placed? placed) || !placed.Object.IsAlive() || placed.Person.IsInteracting)
        {
            return null;
        }

        (Vector3, float) place = (placed.Person.Body.Position, placed.Person.Body.Yaw);
        DespawnNPC(npcId);
        return place;
    }

    private bool HasTime(string npcId) => Friends.Exists(friend => friend.npcId == npcId)
        && (_days.HasTimeToday(npcId) || _quests.AskForPresent(npcId, _time.CurrentTimeOfDay) || _quests.AskForMatch(_time.CurrentTimeOfDay));

    /// <summary>Whoever walks beside the player turns to him.</summary>
    private Func<bool>? Answer(string npcId, Vector3 place, float yaw)
    {
        if (PutBeside(npcId, place, yaw) is not { } person)
        {
            return null;
        }

        person.Answer();
        return () => person.IsAlive() && person.IsInteracting;
    }

    /// <summary>Nobody vanishes before the player's eyes because he was sent home: he walks there.</summary>
    private void SeeOff(string npcId, Vector3 place, float yaw)
    {
        if (!IsTaken(npcId) && IsSeen(place))
        {
            PutBeside(npcId, place, yaw);
        }
    }

    private SocialNPC? PutBeside(string npcId, Vector3 place, float yaw)
    {
        if (Friends.Find(friend => friend.npcId == npcId) is not { } friend || _host.Assets.Get<Template>(PersonTemplate) is not { } template)
        {
            return null;
        }

        DespawnNPC(npcId);
        SceneObject body = _host.World.Copy(template, null, place, Maths.Turn(yaw), false);
        body.Name = npcId;
        _host.World.MoveToScene(body, _host.World.Persistent);
        return Place(friend, _beside, body);
    }

    public void DespawnNPC(string npcId)
    {
        if (_spawnedNPCs.Remove(npcId, out Placed? placed) && placed.Object.IsAlive())
        {
            placed.Object.Destroy();
        }
    }

    /// <summary>Where somebody is now; nothing while he is nowhere, behind a shut door, played, or not known yet.</summary>
    public NPCScheduleEntry? WhereIs(NPCDataSO friend) =>
        friend.IsUnlockedByQuest(_quests) && !IsPlayed(friend.npcId) && _questWorld.FindFarAway(friend.npcId) == null && (_meetings.WhereWaits(friend.npcId) ?? friend.GetScheduleEntry(_time.CurrentTimeOfDay, _time.CurrentDay, _quests)) is { } entry
            && !(SpotOf(entry) is { } spot && _places.IsShut(spot.Scene, _time.CurrentTime)) ? entry : null;

    /// <summary>
    /// Whom a quest has is where it wants him, who came along is here unless the two have to be somewhere, and who works in a room may
    /// stand a few steps aside.
    /// </summary>
    public QuestPlaces.Spot? FindPlaceOf(string npcId)
    {
        // Whoever has done his part there goes on as soon as nobody looks.
        Transform? body = (_questWorld.FindReleased(npcId) == null ? _questWorld.Find(npcId)?.Transform : null) ?? (_meetings.WhereWaits(npcId) == null ? _companions.Find(npcId) : null)
            ?? (_spawnedNPCs.TryGetValue(npcId, out Placed? placed) && placed.Object.IsAlive() && !placed.Person.IsWalking ? placed.Person.Body : null);
        return body != null ? new QuestPlaces.Spot(body.Object.Scene.Name, body.Position, body.Yaw)
            : _questWorld.FindFarAway(npcId) ?? (Friends.Find(friend => friend.npcId == npcId) is { } friend && WhereIs(friend) is { } entry ? SpotOf(entry) : null);
    }

    /// <summary>When somebody can be met who is nowhere now; nothing while he can, and for whom a quest keeps from everywhere.</summary>
    private string? TellHoursOf(string npcId)
    {
        if (FindPlaceOf(npcId) != null || Friends.Find(friend => friend.npcId == npcId) is not { } friend)
        {
            return null;
        }

        return EntryAt(_time.CurrentTimeOfDay) is { } now && SpotOf(now) is { } spot && _places.IsShut(spot.Scene, _time.CurrentTime) ? _places.HoursOf(spot.Scene).ToString()
            : string.Join(", ", Enum.GetValues<TimeOfDay>().Where(time => EntryAt(time) != null).Select(time => PhoneFormat.Time(time, _host.Texts))) is { Length: > 0 } hours ? hours : null;

        NPCScheduleEntry? EntryAt(TimeOfDay time) => friend.GetScheduleEntry(time, _time.CurrentDay, _quests);
    }

    private string? FindWhoKeeps(string npcId) =>
        FindPlaceOf(npcId) != null || TellHoursOf(npcId) != null || Friends.Find(friend => friend.npcId == npcId) is not { } friend ? null
            : friend.schedule.SelectMany(static entry => entry.blockingQuestIds).FirstOrDefault(_quests.IsQuestActive);

    /// <summary>Somebody who is about at this hour; nobody whom a quest needs or who walks along already.</summary>
    internal NPCDataSO? FindFree(Predicate<NPCDataSO> fits) => Friends.Find(friend => fits(friend) && !IsTaken(friend.npcId) && WhereIs(friend) != null);

    /// <summary>Where the nearest friend is who would fight a friendly match; whoever has time today goes first.</summary>
    private QuestPlaces.Spot? FindRival()
    {
        if (_players.PlayerTransform is not { } player)
        {
            return null;
        }

        return Friends.Where(friend => WhereIs(friend) is { } entry && _rivals.Would(friend, entry.location)).OrderBy(friend => !_days.HasTimeToday(friend.npcId))
            .Select(friend => FindPlaceOf(friend.npcId)).Where(static spot => spot != null).MinBy(spot => Vector3.DistanceSquared(spot!.Value.Position, player.Position));
    }

    /// <summary>Whether a quest or the player himself has him, so that he can't be where his hours want him.</summary>
    private bool IsTaken(string npcId) => _questWorld.IsInQuest(npcId) || _companions.Has(npcId) || IsPlayed(npcId);

    /// <summary>Nobody meets himself, but for an errand that nobody else can help with.</summary>
    private bool IsPlayed(string npcId) => _players.IsPlayed(npcId) && !_quests.AskForPresent(npcId, _time.CurrentTimeOfDay);

    public void Dispose()
    {
        _watch.Stop();
        _questWorld.Came -= DespawnNPC;
        _questWorld.StoryChanged -= _meetings.Look;
        _game.OnLoadingComplete -= RefreshNPCs;
    }

    private IEnumerator Watch()
    {
        var pause = Wait.UnscaledSeconds(SecondsBetween);
        while (true)
        {
            yield return pause;
            Refresh(_game.IsLoading);
        }
    }

    private void Refresh(bool isUnseen)
    {
        if (_game.CurrentScene is not { IsMainMenu: false } || _notices.Running != null)
        {
            return;
        }

        // Raised fists alone drive nobody away, nor does a fight that he has left behind.
        if (_enemies.IsFightOn)
        {
            MakeRoom();
            return;
        }

        foreach (NPCDataSO friend in Friends)
        {
            if (_questWorld.FindIdle(friend.npcId) is { } idle && friend.IsUnlockedByQuest(_quests) && !IsPlayed(friend.npcId))
            {
                TalkTo(friend, idle);
                continue;
            }

            NPCScheduleEntry? entry = WhereIs(friend);
            Vector3? arrived = entry == null ? null : ArriveTogether(friend.npcId, entry);
            if (!_spawnedNPCs.TryGetValue(friend.npcId, out Placed? placed) || !placed.Object.IsAlive())
            {
                if (entry != null && SpotOf(entry) is { } spot && _host.World.GetScene(spot.Scene) is { } scene && !_companions.Has(friend.npcId))
                {
                    // Whoever was needed until now goes on from there.
                    Vector3? from = _questWorld.FindReleased(friend.npcId) is { } done && Vector3.Distance(done.Transform.Position, spot.Position) < FarthestDoor ? done.Transform.Position : null;
                    from ??= arrived;
                    if (from != null || !_questWorld.IsInQuest(friend.npcId))
                    {
                        Spawn(friend, entry, spot, scene, isUnseen, from);
                    }
                }
            }
            else if (!placed.Person.IsInteracting)
            {
                if (IsTaken(friend.npcId))
                {
                    DespawnNPC(friend.npcId);
                }
                else if (entry == null || SpotOf(entry) != SpotOf(placed.Entry))
                {
                    Leave(friend.npcId, placed, isUnseen);
                }
            }
        }
    }

    /// <summary>Whoever stands there for a quest and has nothing to do in it has time, too.</summary>
    private void TalkTo(NPCDataSO friend, SceneObject body)
    {
        if (GetSpawnedNPC(friend.npcId)?.Transform.Parent != body.Transform && _host.Assets.Get<Template>(TalkTemplate) is { } template)
        {
            DespawnNPC(friend.npcId);
            Place(friend, _beside, _host.World.Copy(template, body.Transform, body.Transform.Position, body.Transform.Rotation, false));
        }
    }

    /// <summary>Who came along to the place where they wanted to go is there, and has time.</summary>
    private Vector3? ArriveTogether(string friend, NPCScheduleEntry entry)
    {
        if (_companions.Find(friend) is not { } body || _meetings.WhereWaits(friend) != entry || SpotOf(entry) is not { } spot || Vector3.Distance(body.Position, spot.Position) > NearestCorner)
        {
            return null;
        }

        Vector3 place = body.Position;
        _companions.LetStay(friend);
        return place;
    }

    /// <summary>Nobody vanishes before a raised fist: whoever is seen walks away.</summary>
    private void MakeRoom()
    {
        foreach (NPCDataSO friend in Friends)
        {
            if (_spawnedNPCs.TryGetValue(friend.npcId, out Placed? placed) && placed.Object.IsAlive() && !placed.Person.IsInteracting)
            {
                Leave(friend.npcId, placed, false);
            }
        }
    }

    private QuestPlaces.Spot? SpotOf(NPCScheduleEntry entry)
    {
        if (!_spots.TryGetValue(entry, out QuestPlaces.Spot? spot))
        {
            spot = _places.Find(entry.near, entry.at, entry.yaw);
            spot = spot is { } found && _host.World.CanLoad(found.Scene) ? spot : null;
            _spots.Add(entry, spot);
        }

        return spot;
    }

    /// <summary>Who works in a room is there already; the friend in him only has to be spoken to.</summary>
    private bool IsResident(NPCDataSO friend, NPCScheduleEntry entry, Scene scene)
    {
        _rooms.Clear();
        _host.World.FindAll(_rooms);
        foreach (RoomPeople room in _rooms)
        {
            if (room.Object.Scene == scene && room.Has(friend.npcId))
            {
                if (room.Find(friend.npcId) is { } body && _host.Assets.Get<Template>(TalkTemplate) is { } template)
                {
                    Place(friend, entry, _host.World.Copy(template, body.Transform, body.Transform.Position, body.Transform.Rotation, false));
                }

                return true;
            }
        }

        return false;
    }

    private SocialNPC Place(NPCDataSO friend, NPCScheduleEntry entry, SceneObject thing)
    {
        SocialNPC person = thing.GetBelow<SocialNPC>(true)!;
        person.Bind(friend, entry);
        thing.SetActive(true);
        _spawnedNPCs[friend.npcId] = new Placed(entry, thing, person);
        return person;
    }

    /// <param name="stands">Where he is already, for a quest that no longer needs him.</param>
    private void Spawn(NPCDataSO friend, NPCScheduleEntry entry, QuestPlaces.Spot spot, Scene scene, bool isUnseen, Vector3? stands)
    {
        if (IsResident(friend, entry, scene) || !_host.Navigation.Nearest(_ride.BesideParked(spot.Position), GroundSearch, out Vector3 place) || _host.Assets.Get<Template>(PersonTemplate) is not { } template)
        {
            return;
        }

        // In sight he comes on foot; where he can't, he waits until nobody looks.
        Vector3 from = place;
        if (stands is { } there)
        {
            if (!_host.Navigation.Nearest(there, GroundSearch, out from) || !_host.Navigation.CanReach(from, place))
            {
                return;
            }

            _questWorld.Release(friend.npcId);
        }
        else if (!isUnseen && IsSeen(place) && !TryFindWayOut(scene, place, out from))
        {
            return;
        }

        SceneObject body = _host.World.Copy(template, null, from, Maths.Turn(from == place ? spot.Yaw : Maths.Yaw(place - from)), false);
        body.Name = friend.npcId;
        _host.World.MoveToScene(body, scene);
        SocialNPC person = Place(friend, entry, body);
        if (from != place && !person.WalkInTo(place, spot.Yaw))
        {
            DespawnNPC(friend.npcId);
        }
    }

    private void Leave(string npcId, Placed placed, bool isUnseen)
    {
        Vector3 place = placed.Object.Transform.Position;
        if (isUnseen || placed.Person.agent == null || !IsSeen(place))
        {
            DespawnNPC(npcId);
        }
        else if (!placed.Person.IsWalking && TryFindWayOut(placed.Object.Scene, place, out Vector3 door))
        {
            placed.Person.WalkToExitAndDespawn(door, () => DespawnNPC(npcId));
        }
    }

    private bool IsSeen(Vector3 place) =>
        _host.Cameras.Main is { } camera && Vector3.DistanceSquared(camera.Transform.Position, place) < OutOfSight * OutOfSight && _sight.Sees(place);

    /// <summary>Where somebody could come from or go to: the nearest door, else round the next corner.</summary>
    private bool TryFindWayOut(Scene scene, Vector3 place, out Vector3 ground)
    {
        ground = place;
        float nearest = FarthestDoor * FarthestDoor;
        _doors.Clear();
        _host.World.FindAll(_doors);
        foreach (Teleport door in _doors)
        {
            float distance = Vector3.DistanceSquared(door.Transform.Position, place);
            if (door.Object.Scene == scene && distance < nearest && IsReachable(door.Transform.Position, place, out Vector3 step))
            {
                (ground, nearest) = (step, distance);
            }
        }

        for (float radius = NearestCorner; ground == place && radius <= FarthestDoor; radius *= 1.4f)
        {
            for (int way = 0; way < Ways && ground == place; way++)
            {
                Vector3 corner = place + Vector3.Transform(Vector3.UnitZ * radius, Maths.Turn(360f * way / Ways));
                if (IsReachable(corner, place, out Vector3 step) && !_sight.Sees(step))
                {
                    ground = step;
                }
            }
        }

        return ground != place;
    }

    private bool IsReachable(Vector3 from, Vector3 place, out Vector3 step) => _host.Navigation.Nearest(from, GroundSearch, out step) && _host.Navigation.CanReach(step, place);
}
