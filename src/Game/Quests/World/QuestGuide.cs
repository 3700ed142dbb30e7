using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Player;
using Corvane.Game.Quests.Riding;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Talk;
using Corvane.Game.Town;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.World;

/// <summary>Answers "where next?": claims the kite for the next step of the quest that the player follows, or leaves him alone to find it himself.</summary>
internal sealed class QuestGuide(QuestWorldSpawner world, Host host, QuestManager quests, GameManager game, TimeManager time, QuestPlaces places, QuestRoute route, QuestDirectionIndicatorService waypoint, Hands hands, MotorcycleManager ride)
{
    private const string Bed = "/bed";

    /// <summary>So long the kite leaves somebody alone who has heard everything that helps him to find a thing himself; halfway, somebody calls from there.</summary>
    private const double Thinks = 20.0, CallsAfter = 10.0;

    /// <summary>The same for whoever looks for something where it lies, each time he has found one of them.</summary>
    private const double Searches = 30.0;

    /// <summary>Where many lie in a row he begins to look once he stands before one of them: from a few metres off nobody knows what to look at.</summary>
    private const float StandsBefore = 2f;

    private (TownPlaces.Door Door, QuestPlaces.Spot Bed)[]? _beds;
    private QuestObjective? _thinksAbout;
    private double _thinksSince;
    private bool _hasCalled;
    private int _found;
    private bool _hasBegun;
    private RuntimeQuest? _earlier;

    private Talks? Talks => host.Services.Resolve<Talks>();

    /// <summary>Claims the way to the next step of the quest that the player follows.</summary>
    public void Lead()
    {
        route.Forget();
        RuntimeQuest? quest = quests.GetPriorityActiveQuest();
        QuestObjective? step = quest?.GetCurrentObjective(time.CurrentTimeOfDay);
        if (quest != null && step != null)
        {
            quests.Reword(step, TaskOf(quest, step));
        }

        RuntimeQuest? earlier = quest == null ? null : world.FindEarlier(quest);
        if (earlier != _earlier)
        {
            _earlier = earlier;
            quests.TellWaiting();
        }

        if (quest != null && (earlier != null || !quests.AreLeaderboardRankRequirementsMet(quest) || Thinking(quest, step)))
        {
            waypoint.Release(this);
        }
        else if (quest != null && quests.IsSoon(quest) && TryLead(quest, step, out Vector3 soon))
        {
            waypoint.ClaimPosition(this, quest.questId, null, soon, QuestDirectionIndicatorService.WorldProxy);
        }
        else if (quest != null && quests.GetTimeRequirementGateText(quest) != null && FindLiftHome() is { } driver)
        {
            // He is only the way there: on the map the bed is the goal.
            _ = FindBed() is { } there && route.TryLead(there, out _);
            waypoint.Claim(this, quest.questId, null, driver, QuestDirectionIndicatorService.Portal);
        }
        else if (quest != null && quests.GetTimeRequirementGateText(quest) != null && FindBed() is { } bed && route.TryLead(bed, out Vector3 home))
        {
            // Whoever comes at the wrong hour is shown how the right one comes.
            waypoint.ClaimPosition(this, quest.questId, null, home, QuestDirectionIndicatorService.WorldProxy);
        }
        else if (quest != null && step != null && VehicleFor(quest, step) is { } vehicle)
        {
            if (!route.IsWalkable(vehicle.Position) && route.TryLead(vehicle.Position, out Vector3 way))
            {
                waypoint.ClaimPosition(this, quest.questId, step.objectiveId, way, QuestDirectionIndicatorService.WorldProxy);
            }
            else
            {
                waypoint.Claim(this, quest.questId, step.objectiveId, vehicle, QuestDirectionIndicatorService.Local);
            }
        }
        else if (world.Things.Exists(static placed => placed.IsInHand) || (quest != null && world.IsSomebodyGettingUp(quest.questId)))
        {
            waypoint.Release(this);
        }
        else if (quest != null && step != null && GoalOf(quest, step) is { searchWithin: > 0f } hidden && IsSearching(quest, step))
        {
            waypoint.ClaimSecret(this, quest.questId, step.objectiveId, places.Find(hidden.near, hidden.at)!.Value.Position);
        }
        else if (quest != null && TargetOf(quest, step) is { } target)
        {
            waypoint.Claim(this, quest.questId, step?.objectiveId, target, QuestDirectionIndicatorService.Local);
        }
        else if (quest != null && TryLead(quest, step, out Vector3 next))
        {
            waypoint.ClaimPosition(this, quest.questId, step?.objectiveId, next, QuestDirectionIndicatorService.WorldProxy);
        }
        else
        {
            waypoint.Release(this);
        }
    }

    /// <summary>What is to be done for a step just now: what is played there says so itself, then the next clue, or what has to be fetched.</summary>
    private string TaskOf(RuntimeQuest quest, QuestObjective step)
    {
        if (quest is { status: QuestStatus.Available, questObject: { person: "", talk: "" } })
        {
            return "READ_NOTE";
        }

        foreach (PlacedThing placed in world.Things)
        {
            if (placed.QuestId == quest.questId && placed.Spawn.tiedToObjectiveId == step.objectiveId && placed.Object.IsAlive() && placed.Task is { Length: > 0 } task)
            {
                return task;
            }
        }

        return (ClueOf(quest, step) ?? (HasClues(quest, step) ? quest.GetSpawnOf(step.objectiveId) : hands.GoalOf(quest, step, AwayFrom)))?.task ?? "";
    }

    /// <summary>Whoever stands near and would drive the player home, if he hasn't done so yet.</summary>
    private Transform? FindLiftHome()
    {
        const float Near = 14f;
        foreach (PlacedThing placed in world.Things)
        {
            if (placed.Spawn.drivesHome && placed.Object.IsAlive() && AwayFrom(placed.Spawn) < Near && Talks is { } talks && talks.MayPlay(placed.Spawn.talk) && !talks.WasHeard(placed.Spawn.talk))
            {
                return placed.Object.Transform;
            }
        }

        return null;
    }

    /// <summary>The one in the room where he is, or else behind the nearest door that lets him in.</summary>
    private QuestPlaces.Spot? FindBed()
    {
        _beds ??= [.. host.Services.Resolve<TownScenes>()!.Places.doors.Select(door => (door, places.Find(door.scene + Bed))).Where(static bed => bed.Item2 != null).Select(static bed => (bed.door, bed.Item2!.Value))];
        string here = game.CurrentScene?.sceneName ?? "";
        Vector3 from = host.Services.Resolve<TownScenes>()!.Places.doors.Find(door => door.scene == here)?.place ?? host.Services.Resolve<IPlayerService>()?.PlayerTransform?.Position ?? default;
        QuestPlaces.Spot? nearest = null;
        float least = float.PositiveInfinity;
        foreach ((TownPlaces.Door door, QuestPlaces.Spot bed) in _beds)
        {
            float away = Vector3.Distance(door.place, from);
            if (door.scene == here || (away < least && (door.quest.Length == 0 || quests.IsQuestCompleted(door.quest))))
            {
                (nearest, least) = (bed, door.scene == here ? 0f : away);
            }
        }

        return nearest;
    }

    /// <summary>What he has to get on first: what the quest lends, else his own motorcycle.</summary>
    private Transform? VehicleFor(RuntimeQuest quest, QuestObjective step)
    {
        if (step.requiredVehicleKind == VehicleKind.None || ride.MountedVehicleKind == step.requiredVehicleKind)
        {
            return null;
        }

        foreach (PlacedThing placed in world.Things)
        {
            if (placed.QuestId == quest.questId && placed.Object.IsAlive() && placed.Object.Get<QuestVehicleInteractable>()?.Kind == step.requiredVehicleKind)
            {
                return placed.Object.Transform;
            }
        }

        return step.requiredVehicleKind == VehicleKind.Motorcycle ? ride.Parked : null;
    }

    /// <summary>Whether somebody has heard every clue to a step, and may find its goal himself for a while.</summary>
    private bool Thinking(RuntimeQuest quest, QuestObjective? step)
    {
        if (step != null && hands.IsRemembering(quest, step, AwayFrom))
        {
            return true;
        }

        if (step == null || !HasClues(quest, step))
        {
            return false;
        }

        if (_thinksAbout != step || ClueOf(quest, step) != null)
        {
            (_thinksAbout, _thinksSince, _hasCalled) = (step, host.Time.Now, false);
        }

        if (!_hasCalled && host.Time.Now - _thinksSince > CallsAfter)
        {
            _hasCalled = true;
            CallFrom(quest.GetSpawnOf(step.objectiveId));
        }

        return ClueOf(quest, step) == null && host.Time.Now - _thinksSince < Thinks;
    }

    /// <summary>Whether he has come where it lies, and hasn't looked for it long.</summary>
    private bool IsSearching(RuntimeQuest quest, QuestObjective step)
    {
        _hasBegun &= _thinksAbout == step;
        _hasBegun = quest.additionalSpawns.Exists(spawn => spawn.tiedToObjectiveId == step.objectiveId && AwayFrom(spawn) < (spawn.isOneOfMany && !_hasBegun ? MathF.Min(StandsBefore, spawn.searchWithin) : spawn.searchWithin));
        if (!_hasBegun)
        {
            return false;
        }

        if (_thinksAbout != step || _found != step.current)
        {
            (_thinksAbout, _found, _thinksSince) = (step, step.current, host.Time.Now);
        }

        return host.Time.Now - _thinksSince < Searches;
    }

    /// <summary>Lets the player hear where something is that he looks for.</summary>
    private void CallFrom(AdditionalQuestSpawn? goal)
    {
        if (goal?.call.Split('/') is [var block, var moment] && Talks?.LinesOf(block, moment).FirstOrDefault() is { } line && places.Find(goal.near, goal.at) is { } spot)
        {
            Talks.Say(line, spot.Position, isSought: true);
        }
    }

    /// <summary>The first thing that helps with a step and hasn't been heard yet.</summary>
    private AdditionalQuestSpawn? ClueOf(RuntimeQuest quest, QuestObjective step)
    {
        foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns)
        {
            if (IsClueTo(spawn, step) && Talks is { } talks && talks.MayPlay(spawn.talk) && !talks.WasHeard(spawn.talk))
            {
                return spawn;
            }
        }

        return null;
    }

    private static bool IsClueTo(AdditionalQuestSpawn spawn, QuestObjective step) => spawn.isClue && spawn.tiedToObjectiveId == step.objectiveId;

    private static bool HasClues(RuntimeQuest quest, QuestObjective step)
    {
        foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns)
        {
            if (IsClueTo(spawn, step))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Who or what comes next: as long as the quest is only offered, whoever offers it.</summary>
    public AdditionalQuestSpawn? GoalOf(RuntimeQuest quest, QuestObjective? step) =>
        quest.status == QuestStatus.Available ? quest.questObject : step == null ? null : ClueOf(quest, step) ?? hands.GoalOf(quest, step, AwayFrom) ?? OneOfMany(quest, step) ?? quest.GetSpawnOf(step.objectiveId);

    private float AwayFrom(AdditionalQuestSpawn spawn) => host.Services.Resolve<IPlayerService>()?.PlayerTransform is { } player && places.Find(spawn.near, spawn.at) is { } spot
        ? Vector3.Distance(player.Position, spot.Position) : float.MaxValue;

    /// <summary>One after the other as they lie there, also what only looks like them: finding out which of them count is left to the player.</summary>
    private AdditionalQuestSpawn? OneOfMany(RuntimeQuest quest, QuestObjective step)
    {
        foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns)
        {
            if (spawn.isOneOfMany && spawn.tiedToObjectiveId == step.objectiveId && !hands.WasCounted(quest.questId, spawn))
            {
                return spawn;
            }
        }

        return null;
    }

    private Transform? TargetOf(RuntimeQuest quest, QuestObjective? step)
    {
        AdditionalQuestSpawn? spawn = GoalOf(quest, step);
        foreach (PlacedThing placed in world.Things)
        {
            if (placed.Spawn == spawn && placed.QuestId == quest.questId && placed.Object.IsAlive() && route.IsWalkable(placed.Object.Transform.Position))
            {
                return placed.Target;
            }
        }

        return null;
    }

    private bool TryLead(RuntimeQuest quest, QuestObjective? step, out Vector3 next)
    {
        AdditionalQuestSpawn? spawn = GoalOf(quest, step);
        if (spawn != null && quest.questType != QuestType.Main && world.IsPromised(quest, spawn) && world.FindFriend?.Invoke(QuestWorldSpawner.WhoIsAt(quest, spawn)) is { } waits)
        {
            return route.TryLead(waits, out next);
        }

        if (spawn != null && places.Find(spawn.near, spawn.at) is { } spot)
        {
            return route.TryLead(spot, out next);
        }

        if (step is { IsAboutFriend: true } || quest.IsAppointment)
        {
            // Who is nowhere at this hour is waited for.
            next = default;
            return world.FindFriend?.Invoke(step!.npcId) is { } friend && route.TryLead(friend, out next);
        }

        if (step is { type: ObjectiveType.WinSparring } && quest.questType == QuestType.Daily)
        {
            next = default;
            return world.FindRival?.Invoke() is { } rival && route.TryLead(rival, out next);
        }

        if (step is { type: ObjectiveType.WinGangFight } && host.Services.Resolve<IPlayerService>()?.PlayerTransform is { } player
            && host.Services.Resolve<GangHangoutManager>()?.NearestNow(player.Position) is { } ground
            && places.Find("CORNER_" + ground.id.ToUpperInvariant()) is { } corner)
        {
            // They sit at the edge of their ground; from its middle nobody can upset them.
            return route.TryLead(corner, out next);
        }

        SpawnArea area = game.GetSceneData(step?.locationName ?? "")?.sceneArea ?? quest.GetRoutingLocation(game.CurrentScene!.sceneArea);
        return route.TryLead(area, out next);
    }
}
