using System.Text;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Quests;

namespace Corvane.Game.UI;

/// <summary>The quest that the player follows: its name and at most three steps, or why it can't go on now.</summary>
public sealed class ActiveQuestDisplay : Component
{
    private const int MostSteps = 3;
    private const string Done = "#5FBF7A", Count = "#F6C344", Waiting = "#F0B429";

    public Label? questTitleText;
    public Label? questObjectiveText;
    public SceneObject? activeQuestPanel;

    [Inject] private QuestRegistry _questRegistry = null!;
    [Inject] private TimeRegistry _timeRegistry = null!;

    public void RefreshDisplay()
    {
        RuntimeQuest? quest = _questRegistry.GetPriorityActiveQuest();
        activeQuestPanel?.SetActive(quest != null);
        if (quest == null || questTitleText == null || questObjectiveText == null)
        {
            return;
        }

        questTitleText.Text = quest.title;
        questObjectiveText.Text = Describe(quest);
    }

    protected override void OnEnable()
    {
        _questRegistry.QuestStarted += Tell;
        _questRegistry.QuestCompleted += Tell;
        _questRegistry.QuestFailed += Tell;
        _questRegistry.OnObjectiveUpdated += Tell;
        _questRegistry.OnQuestsLoadedFromSave += RefreshDisplay;
        _questRegistry.OnActiveQuestsReset += RefreshDisplay;
        _questRegistry.OnTrackedQuestChanged += RefreshDisplay;

        _timeRegistry.OnTimeOfDayChanged += Refresh;

        RefreshDisplay();
    }

    protected override void OnDisable()
    {
        _questRegistry.QuestStarted -= Tell;
        _questRegistry.QuestCompleted -= Tell;
        _questRegistry.QuestFailed -= Tell;
        _questRegistry.OnObjectiveUpdated -= Tell;
        _questRegistry.OnQuestsLoadedFromSave -= RefreshDisplay;
        _questRegistry.OnActiveQuestsReset -= RefreshDisplay;
        _questRegistry.OnTrackedQuestChanged -= RefreshDisplay;

        _timeRegistry.OnTimeOfDayChanged -= Refresh;
    }

    private void Refresh(TimeOfDay period) => RefreshDisplay();

    private void Tell(string questId, string objectiveId) => Tell();

    private void Tell(RuntimeQuest quest) => Tell();

    private void Tell()
    {
        RefreshDisplay();
        activeQuestPanel?.Transform.Punch(new System.Numerics.Vector3(10f, 0f, 0f), 0.5f, 10f);
    }

    private string Describe(RuntimeQuest quest)
    {
        TimeOfDay now = _timeRegistry.CurrentTimeOfDay;
        if (_questRegistry.GetTimeRequirementGateText(quest) is { } gate)
        {
            return $"<color={Waiting}><sprite name=\"clock\">  {gate}\n{Host.Texts.Get("QUEST_TIME_BED")}</color>";
        }

        // The step before the next one stays, ticked, as long as there is room.
        int current = quest.objectives.ToList().FindIndex(step => step == quest.GetCurrentObjective(now));
        int first = Math.Clamp(current - 1, 0, Math.Max(0, quest.objectives.Count - MostSteps));
        var text = new StringBuilder();
        for (int i = first; i < Math.Min(quest.objectives.Count, first + MostSteps); i++)
        {
            text.Append(text.Length > 0 ? "\n" : "").Append(StepText.Describe(quest, quest.objectives[i], Host.Texts, now, Done, Count));
        }

        return text.ToString();
    }
}
