using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Quests;

namespace Corvane.Game.Friends;

/// <summary>A friend: where he is at which hour, what he likes to talk about, and how far he goes along.</summary>
public sealed class NPCDataSO : Asset
{
    public string npcId = "";
    public string npcName = "";
    public List<NPCScheduleEntry> schedule = [];

    /// <summary>The quest after which he is there; empty for always.</summary>
    public string unlockQuestId = "";
    public CharacterRelationshipData? relationShipData;
    public NPCTopic[] preferredTopics = [];
    public NPCHobby[] hobbies = [];
    public NPCFavoritePlace[] favoritePlaces = [];

    /// <summary>From how well he must know the player to write to him, and after how many days without him.</summary>
    public int idleMinRelationship = 20;
    public int idleAbsenceDays = 2;
    public int inviteChancePercent = 25;
    public List<string> idleMessageLocKeys = [];
    public List<string> inviteMessageLocKeys = [];

    public bool canSpar;
    public CharacterBaseStats? sparringStats;
    public SparringTier sparringTier;
    public int sparringLeaderboardInitialRep;

    public bool canDate;

    public bool canRecruit;
    public CharacterBaseStats? recruitAllyCharacter;
    public int recruitRelationshipThreshold = 75;
    public int recruitBaseAcceptChancePercent = 50;
    public bool recruitInSocialMode;

    public NPCFavoritePlace InvitePlace => favoritePlaces.Length > 0 ? favoritePlaces[0] : NPCFavoritePlace.None;

    public bool IsUnlockedByQuest(QuestManager quests) => unlockQuestId.Length == 0 || quests.IsQuestCompleted(unlockQuestId);

    /// <summary>Whether a quest keeps him away from all his places.</summary>
    public bool IsKeptByQuest(QuestManager quests) => schedule.Count > 0 && schedule.TrueForAll(entry => entry.IsBlockedByActiveQuest(quests));

    /// <summary>Where he is in an area at that time; nothing if he is elsewhere, or busy with a quest.</summary>
    public NPCScheduleEntry? GetScheduleEntry(TimeOfDay time, SpawnArea area, int day, QuestManager quests) =>
        schedule.Find(entry => entry.timeOfDay == time && entry.location == area
            && Weekdays.Matches(entry.activeDays, Weekdays.FromDayNumber(day)) && !entry.IsBlockedByActiveQuest(quests));

    /// <summary>Where he is at that time, anywhere.</summary>
    public NPCScheduleEntry? GetScheduleEntry(TimeOfDay time, int day, QuestManager quests)
    {
        foreach (NPCScheduleEntry entry in schedule)
        {
            if (entry.timeOfDay == time && Weekdays.Matches(entry.activeDays, Weekdays.FromDayNumber(day)) && !entry.IsBlockedByActiveQuest(quests))
            {
                return entry;
            }
        }

        return null;
    }

    /// <summary>The better they know each other, the surer he comes along.</summary>
    public int GetRecruitAcceptChance(int percent)
    {
        int least = Math.Clamp(recruitBaseAcceptChancePercent, 0, 100);
        return percent >= 100 ? 100
            : percent <= recruitRelationshipThreshold ? least
            : Math.Clamp(Maths.Round(least + (100 - least) * (percent - recruitRelationshipThreshold) / (100f - recruitRelationshipThreshold)), 0, 100);
    }

    public EnemyRank ResolveSparringTier(EnemyRank fallback) => sparringTier is >= SparringTier.Basic and <= SparringTier.Boss ? (EnemyRank)(sparringTier - 1) : fallback;

    public enum SparringTier
    {
        Auto = 0,
        Basic = 1,
        Tough = 2,
        Elite = 3,
        Boss = 4,
    }
}

public enum NPCTopic
{
    None, School, Sports, Music, Gaming, Fashion, Food, Movies, Anime, Cars, Technology, Politics, Gossip, Romance, Fighting, Money, Family, Dreams, Secrets,
}

public enum NPCHobby
{
    None, ReadingBooks, PlayingGames, WatchingMovies, ListeningToMusic, Sports, Cooking, Shopping, Photography, Dancing, Drawing, WritingPoetry, WorkingOut,
    Meditation, Fishing, Gardening, CollectingItems,
}

public enum NPCFavoritePlace
{
    None, School, Cafeteria, Library, Gym, Park, Mall, Restaurant, Cinema, Arcade, Beach, Rooftop, StreetCourt, SecretSpot, Home, MusicStudio,
}
