using System.Numerics;
using Corvane.Game.Core;
using Corvane.Game.Quests;

namespace Corvane.Game.Friends;

/// <summary>Where a friend stands in one part of the day.</summary>
public sealed class NPCScheduleEntry
{
    public TimeOfDay timeOfDay;
    public DayFlags activeDays = DayFlags.AllDays;
    public SpawnArea location;

    /// <summary>While one of these quests is under way he isn't there.</summary>
    public List<string> blockingQuestIds = [];

    /// <summary>A place of the town or a room by name, and from there how far and which way he faces.</summary>
    public string near = "";
    public Vector3 at;
    public float yaw;

    /// <summary>What the phone calls it, where "near" has another name.</summary>
    public string placeName = "";

    /// <summary>What he does there, as clips.</summary>
    public string[] scheduleAnimations = [];

    /// <summary>What he has in his hands meanwhile.</summary>
    public string scheduleThing = "";

    /// <summary>Whoever is there anyway doesn't move for something else that he does there.</summary>
    public bool IsSamePlace(NPCScheduleEntry other) => near == other.near && at == other.at;

    public bool IsBlockedByActiveQuest(QuestManager quests)
    {
        foreach (string quest in blockingQuestIds)
        {
            if (quest.Length > 0 && quests.IsQuestActive(quest))
            {
                return true;
            }
        }

        return false;
    }
}
