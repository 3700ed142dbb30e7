namespace Corvane.Game.Save.Records;

/// <summary>How the town's gangs and fighters stand, and what the player's places have paid this week.</summary>
public sealed class SaveModule_Gangs
{
    /// <summary>What the player's gang has won since the board was wiped.</summary>
    public int weeklyGpTotal;

    /// <summary>How often the board was wiped in this game; the rivals' points follow from it.</summary>
    public int gangLeaderboardWeekNum;

    /// <summary>The calendar's week that stands on the board; 0 until somebody has looked.</summary>
    public int lastResetWeekIndex;

    /// <summary>The latest of all weeks that ever stood there: only a later one pays.</summary>
    public int latestWeekIndex;
    public bool crownWasInTopNAtWeekStart;

    /// <summary>The place of the player's gang on the board in the street; 0 until somebody has written it.</summary>
    public int writtenGangRank;
    public List<GangEntry> gangs = [];

    /// <summary>The player's own name among the fighters.</summary>
    public int repTotal;
    public List<FighterEntry> fighters = [];

    /// <summary>The places whose reward was taken this week.</summary>
    public List<int> claimedGangPlaces = [];
    public List<int> claimedFighterPlaces = [];

    /// <summary>The last day on which something happened to the player in the street, and where it happened in the last week.</summary>
    public int encounterDay;
    public List<EncounterEntry> encounters = [];

    /// <summary>What an ambush costs that he hasn't seen to its end.</summary>
    public int owedGp;

    /// <summary>What stood on the boards when the player last looked.</summary>
    public List<SeenEntry> seen = [];

    public sealed class GangEntry
    {
        public string gangId = "";

        /// <summary>What luck has given or taken this week.</summary>
        public int gpDelta;

        /// <summary>A number of FactionState.</summary>
        public int factionState = 2;
        public int streetBrawlWins;

        /// <summary>The day and the part of it in which they were last driven from their corner; 0 for never.</summary>
        public int beatenDay;
        public int beatenPeriod;
    }

    public sealed class EncounterEntry
    {
        public string zone = "";
        public int day;
    }

    public sealed class SeenEntry
    {
        public string id = "";
        public int value;
        public int rank;
    }

    public sealed class FighterEntry
    {
        public string characterId = "";
        public int reputation;
    }
}
