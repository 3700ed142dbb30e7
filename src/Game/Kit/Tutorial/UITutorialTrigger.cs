using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Quests;
using Corvane.Game.Save;

namespace Corvane.Game.Kit.Tutorial;

/// <summary>Stands on a screen and says which of its controls a tutorial shows. A screen that closes takes its tutorial along.</summary>
public sealed class UITutorialTrigger : Component
{
    /// <summary>So long a screen's pages glide in.</summary>
    private const double Entrance = 0.4;

    public UITutorialDataSO? tutorialData;

    /// <summary>One for each step.</summary>
    public List<Rectangle?> buttonTargets = [];

    /// <summary>Nothing is shown before this quest is done.</summary>
    public QuestSO? requiredQuest;

    /// <summary>Also for somebody who has seen it.</summary>
    public bool forceStart;

    /// <summary>Whether the game stands still meanwhile.</summary>
    public bool pauseGame = true;

    /// <summary>Whether it begins by itself whenever the screen opens, as soon as everything lies in its place.</summary>
    public bool whenShown;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private SaveSystemManager _saves = null!;

    private double _beginsAt = double.PositiveInfinity;

    private UITutorialController? Controller => _uiRegistry.GetTutorialController();

    /// <summary>Shows it, unless this game has seen it.</summary>
    public void TriggerTutorial()
    {
        if (requiredQuest == null || _quests.IsQuestCompleted(requiredQuest.questId))
        {
            Controller?.StartTutorial(tutorialData, buttonTargets, forceStart, pauseGame);
        }
    }

    /// <summary>Whoever has found it by himself isn't shown it any more.</summary>
    public void Learn()
    {
        if (tutorialData != null)
        {
            _saves.SetTutorialCompleted(tutorialData.tutorialId);
        }
    }

    protected override void OnEnable() => _beginsAt = whenShown ? Time.RealNow + Entrance : double.PositiveInfinity;

    protected override void OnFrame()
    {
        if (Time.RealNow >= _beginsAt)
        {
            _beginsAt = double.PositiveInfinity;
            TriggerTutorial();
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
