using System.Numerics;
using Corvane.Game.Core;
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
public sealed class GangHangoutManager(TownScenes town, TimeManager time, SaveSystemManager saves, QuestManager quests)
{
    private const string Headquarters = "hq";

    public TownPlaces.Ground? Find(string locationId) => locationId.Length > 0 ? town.Places.gangs.Find(ground => ground.id == locationId) : null;

    /// <summary>Where they are now; nothing when they are at none of their corners.</summary>
    public TownPlaces.Ground? WhereIs(string gang) => town.Places.gangs.Find(ground => ground.gang == gang && ground.id.Length > 0 && IsLocationActiveNow(ground));

    /// <summary>The nearest corner at which somebody sits now.</summary>
    public TownPlaces.Ground? NearestNow(Vector3 place) =>
        town.Places.gangs.Where(ground => ground.id.Length > 0 && IsLocationActiveNow(ground)).MinBy(ground => Vector3.DistanceSquared(ground.position, place));

    public static bool IsHeadquarters(TownPlaces.Ground ground) => ground.kind == Headquarters;

    public bool IsLocationActiveNow(TownPlaces.Ground ground)
    {
        if (GangPointsServiceImpl.Find(saves, ground.gang) is { } entry && entry.beatenDay == time.CurrentDay && entry.beatenPeriod == (int)time.CurrentTimeOfDay)
        {
            return false;
        }

        if (IsNeededElsewhere(ground.gang))
        {
            return false;
        }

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
