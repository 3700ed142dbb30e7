using Corvane.Engine.Content;
using Corvane.Game.Quests;

namespace Corvane.Game.Core;

/// <summary>Switches for testers, read through <see cref="TestSwitches"/>.</summary>
public sealed class GameDebugConfig : Asset
{
    public bool forceMobileUI = true;
    public bool adsTestMode = true;

    /// <summary>Something can be bought for real money, which costs nothing.</summary>
    public bool sandboxStore;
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

    protected override bool KeepsChanges => true;
}
