using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Quests;

namespace Corvane.Game.UI.Tutorial;

/// <summary>Stands on a screen and says which of its controls a tutorial shows. A screen that closes takes its tutorial along.</summary>
public sealed class UITutorialTrigger : Component
{
    public UITutorialDataSO? tutorialData;

    /// <summary>One for each step.</summary>
    public List<Rectangle?> buttonTargets = [];

    /// <summary>Nothing is shown before this quest is done.</summary>
    public QuestSO? requiredQuest;

    /// <summary>Also for somebody who has seen it.</summary>
    public bool forceStart;

    /// <summary>Whether the game stands still meanwhile.</summary>
    public bool pauseGame = true;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private QuestManager _quests = null!;

    private UITutorialController? Controller => _uiRegistry.GetTutorialController();

    /// <summary>Shows it, unless this game has seen it.</summary>
    public void TriggerTutorial()
    {
        if (requiredQuest == null || _quests.IsQuestCompleted(requiredQuest.questId))
        {
            Controller?.StartTutorial(tutorialData, buttonTargets, forceStart, pauseGame);
        }
    }

    protected override void OnDisable()
    {
        if (Controller is { IsActive: true } controller && controller.CurrentTutorialId == tutorialData?.tutorialId)
        {
            controller.CancelTutorial();
        }
    }
}
