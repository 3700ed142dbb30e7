using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Town;

namespace Corvane.Game.Gangs.Territories;

/// <summary>
/// Which gang sits at which corner just now. The plan of the town says when; whoever was beaten there stays away until the next part
/// of the day, and whoever has a fight in the story sits at no corner meanwhile.
/// </summary>
public sealed class GangHangoutManager(Host host, TownScenes town, FreeSpots spots, TimeManager time, SaveSystemManager saves, QuestManager quests, SparringServiceImpl matches)
{
    private const string Headquarters = "hq";

    /// <summary>So many of those without a corner ask him for a round in a day.</summary>
    private const int ChallengesPerDay = 2;

    /// <summary>Whoever comes for a gang first stands so far away from it, where he sees all of them.</summary>
    private const float Before = 10f;

    /// <summary>Every corner of the town asks for its own again and again.</summary>
    private readonly Dictionary<string, GangProfileSO?> _profiles = [];

    public TownPlaces.Ground? Find(string locationId) => locationId.Length > 0 ? town.Places.gangs.Find(ground => ground.id == locationId) : null;

    /// <summary>Where they are now; nothing when they are at none of their corners.</summary>
    public TownPlaces.Ground? WhereIs(string gang) => town.Places.gangs.Find(ground => ground.gang == gang && ground.id.Length > 0 && IsLocationActiveNow(ground));

    /// <summary>The nearest corner at which somebody sits now.</summary>
    public TownPlaces.Ground? NearestNow(Vector3 place) =>
        town.Places.gangs.Where(ground => ground.id.Length > 0 && IsLocationActiveNow(ground)).MinBy(ground => Vector3.DistanceSquared(ground.position, place));

    public static bool IsHeadquarters(TownPlaces.Ground ground) => ground.kind == Headquarters;

    /// <summary>Whether the story has come so far that they are to be found at all.</summary>
    public bool IsKnown(string gang)
    {
        if (!_profiles.TryGetValue(gang, out GangProfileSO? profile))
        {
            _profiles[gang] = profile = host.Assets.Get<GangProfileSO>("gangs/" + gang);
        }

        return profile != null && (profile.knownAfterQuestId.Length == 0 || quests.IsQuestCompleted(profile.knownAfterQuestId));
    }

    /// <summary>Whether the player finds somebody to fight there now: those who sit at their corner, or one who waits for him on their ground.</summary>
    public bool IsAnybodyAt(TownPlaces.Ground ground) => ground.id.Length > 0 ? IsLocationActiveNow(ground)
        : IsKnown(ground.gang) && !IsNeededElsewhere(ground.gang) && IsTheirHour(ground) && matches.CanAcceptChallenge
            && saves.GetSaveData()?.Daily is { } daily && (daily.challengeDay != time.CurrentDay || daily.challenges < ChallengesPerDay);

    /// <summary>The free ground beside them, from which everything here is reached.</summary>
    public Vector3 MiddleOf(TownPlaces.Ground ground) =>
        town.Places.spawns.Find(spawn => spawn.name.Equals("CORNER_" + ground.id, StringComparison.OrdinalIgnoreCase))?.position ?? ground.position;

    /// <summary>Where the player arrives who wants to go to them: on the way there, and not in their middle.</summary>
    public Vector3 FindArrival(TownPlaces.Ground ground) => spots.OnWayTo(MiddleOf(ground), Before)?.Place ?? MiddleOf(ground);

    public bool IsLocationActiveNow(TownPlaces.Ground ground)
    {
        if (!IsKnown(ground.gang))
        {
            return false;
        }

        if (GangPointsServiceImpl.Find(saves, ground.gang) is { } entry && entry.beatenDay == time.CurrentDay && entry.beatenPeriod == (int)time.CurrentTimeOfDay)
        {
            return false;
        }

        if (IsNeededElsewhere(ground.gang))
        {
            return false;
        }

        return IsTheirHour(ground);
    }

    /// <summary>After how many parts of the day they come there next; a whole day for those who have just gone.</summary>
    public int PeriodsUntil(TownPlaces.Ground ground)
    {
        const int Day = 4;
        return ground.when.Select(period => Enum.TryParse(period, true, out TimeOfDay hour) ? (hour - time.CurrentTimeOfDay + Day - 1) % Day + 1 : Day).DefaultIfEmpty(Day).Min();
    }

    private bool IsTheirHour(TownPlaces.Ground ground)
    {
        foreach (string period in ground.when)
        {
            if (Enum.TryParse(period, true, out TimeOfDay hour) && hour == time.CurrentTimeOfDay)
            {
                return true;
            }
        }

        return false;
    }

    private bool IsNeededElsewhere(string gang)
    {
        foreach (RuntimeQuest quest in quests.GetActiveQuests())
        {
            for (int i = 0; quest.questType == QuestType.Main && i < quest.objectives.Count; i++)
            {
                if (quest.objectives[i] is { type: ObjectiveType.KillEnemies, isCompleted: false } step && step.targetType == GangFactionMap.ToFaction(gang).ToString())
                {
                    return true;
                }
            }
        }

        return false;
    }

    /// <summary>Their corner is everybody's until the next part of the day.</summary>
    internal void DriveAway(TownPlaces.Ground ground)
    {
        if (GangPointsServiceImpl.Take(saves, ground.gang) is SaveModule_Gangs.GangEntry entry)
        {
            (entry.beatenDay, entry.beatenPeriod) = (time.CurrentDay, (int)time.CurrentTimeOfDay);
            saves.SaveSoon();
        }
    }
}
