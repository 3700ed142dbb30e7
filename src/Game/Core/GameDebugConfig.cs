using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Quests;

namespace Corvane.Game.Core;

/// <summary>Switches for testers. The first one loaded is in force.</summary>
public sealed class GameDebugConfig : Asset
{
    public bool forceMobileUI = true;
    public bool adsTestMode = true;
    public bool disableBrawlDailyLimit;
    public bool disableTutorial;
    public bool disableEncounter;
    public bool debugTesting;
    public SceneSO? testScene;

    /// <summary>The story begins with it, as if everything before it were done.</summary>
    public QuestSO? testQuest;

    /// <summary>Small quests that show one thing each; they begin only when somebody calls them by name.</summary>
    public List<QuestSO?> testQuests = [];
    public bool oneHitKill;
    public bool unlimitedHealth;
    public bool debugTime;
    public TimeOfDay debugTimeOfDay;

    public static GameDebugConfig? Active { get; set; }

    /// <summary>Every hit on an enemy takes all its health.</summary>
    public static bool OneHitKill { get; set; }

    public static bool OneHitKillActive => OneHitKill || Active is { debugTesting: true, oneHitKill: true };

    public static bool UnlimitedHealth => Active is { unlimitedHealth: true };

    public static bool EncountersDisabled => Active is { disableEncounter: true };

    protected override bool KeepsChanges => true;

    protected override void OnLoaded() => Active ??= this;

    [ResetAtStart]
    private static void Reset()
    {
        Active = null;
        OneHitKill = false;
    }
}
