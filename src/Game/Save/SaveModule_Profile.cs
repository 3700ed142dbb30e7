namespace Corvane.Game.Save;

/// <summary>The parts of a slot file. Their names, fields and empty values are the files' format.</summary>
public sealed class SaveModule_Profile
{
    public string? playerID;
    public string? playerName;
    public int playerLevel;
    public float playerExperience;
    public int playerMoney;
    public int playerGems;
    public string? currentScene;
    public bool adsRemoved;
    public string? currentCharacterId;
    public List<CharacterStatsData>? characterStats = [];
    public int currentChapter;
    public string? lastLoginDate;
    public string? lastSaveDate;
    public int currentDay;
    public bool[]? claimedDays = new bool[7];
    public string? weekStartDate;
    public float gameTimeHour;
    public int gameTimeDay;
}
