/*
 * Gives the parts of the game one spelling for each key, either as a constant or built from an
 * index or a gang id. A key is the only link to a stored value, so changing a literal or a pattern
 * leaves values saved under the old text unread.
 */
namespace Corvane.Game.Save;

/// <summary>The keys under which several parts of the game keep typed values and flags in a slot.</summary>
public static class SaveKeys
{
    public const string MotorcycleSelectedIndex = "motorcycle_selected_index";
    public const string RepTotal = "rep_total";
    public const string IndividualRank = "individual_rank";
    public const string WeeklyGpTotal = "weekly_gp_total";
    public const string LastWeeklyResetTimestamp = "last_weekly_reset_timestamp";
    public const string GangLeaderboardWeekNum = "gang_leaderboard_week_num";
    public const string LastResetWeekIndex = "last_reset_week_index";
    public const string CrownWasInTopNAtWeekStart = "crown_was_in_top_N_at_week_start";
    public const string EncounterLastDay = "encounter_last_day";
    /// <summary>
    /// The GangId constants are not keys by themselves: they are the middle piece that the gang
    /// methods below put into their patterns.
    /// </summary>
    public const string GangIdHeritage = "heritage";
    public const string GangIdStrays = "strays";
    public const string GangIdBorderline = "borderline";
    public const string GangIdCrown = "crown";
    public const string GangIdShadows = "shadows";
    public const string GangIdBaraSakti = "bara_sakti";
    public const string GangIdNusaPerkasa = "nusa_perkasa";
    public const string GangIdGarudaJaya = "garuda_jaya";
    public const string GangIdMoneyMaker = "money_maker";
    public const string SparringChallengesUsedToday = "sparring_challenges_used_today";
    public const string LastSparringResetDate = "last_sparring_reset_date";
    public const string PendingSparringResultCommit = "pending_sparring_result_commit";
    public const string MusicSongsUnlocked = "music_songs_unlocked";

    /// <summary>
    /// Index 3 gives "motorcycle_owned_3". The index is not checked against any range.
    /// </summary>
    public static string MotorcycleOwnedKey(int index) => $"motorcycle_owned_{index}";

    /// <summary>
    /// "crown" gives "gang_crown_faction_state". The endings keep the three values of one gang
    /// apart, and an id is used exactly as given, so a different spelling or case makes a different
    /// key.
    /// </summary>
    public static string FactionStateKey(string gangId) => $"gang_{gangId}_faction_state";

    public static string StreetBrawlWinsKey(string gangId) => $"gang_{gangId}_street_brawl_wins";

    public static string NpcGpDeltaKey(string gangId) => $"gang_{gangId}_gp_delta";
}
