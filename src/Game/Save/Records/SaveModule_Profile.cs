namespace Corvane.Game.Save.Records;

/// <summary>Who plays, where and when.</summary>
public sealed class SaveModule_Profile
{
    public string? playerID = Guid.NewGuid().ToString();
    public string? playerName = "Player";
    public int playerLevel = 1;
    public float playerExperience;
    public int playerMoney;
    public int playerGems;
    public string? currentScene = "MainMenu";

    /// <summary>Where in there he stands, as x, y and z, and the way he looks; nothing for where one arrives.</summary>
    public float[] place = [];
    public bool adsRemoved;
    public string? currentCharacterId = "";
    public List<CharacterStatsData> characterStats = [];
    public int currentChapter = 1;
    public string? lastLoginDate;
    public string? lastSaveDate;
    public int currentDay;
    public bool[] claimedDays = new bool[7];
    public string? weekStartDate;
    public float gameTimeHour = 8f;
    public int gameTimeDay = 1;

    /// <summary>How long this game was played; the clock in it can be set forward.</summary>
    public double playedSeconds;
}
