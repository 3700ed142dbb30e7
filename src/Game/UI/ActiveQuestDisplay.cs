using System.Text;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Quests;

namespace Corvane.Game.UI;

/// <summary>
/// The quest that the player follows: its name and at most three steps, or why it can't go on now. Opponents stand where it
/// hangs, so it goes while he fights; if the fight is the quest's own, its present step stays. A title that sweeps over the
/// picture has the place to itself.
/// </summary>
public sealed class ActiveQuestDisplay : Component
{
    private const int MostSteps = 3;
    private const string Done = "#5FBF7A", Count = "#F6C344", Waiting = "#F0B429";

    /// <summary>Units that each step below the first takes.</summary>
    private const float StepHeight = 38.5f;

    /// <summary>How long the board stays as it was in the fight: the last man is still falling where it hangs.</summary>
    private const float LastFall = 2.5f;

    public Label? questTitleText;
    public Label? questObjectiveText;
    public SceneObject? activeQuestPanel;

    /// <summary>What the steps are written on.</summary>
    public Rectangle? questBoard;

    public DayTransitionUI? banner;

    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private ICombatModeService _combatModeService = null!;

    private float _boardHeight;
    private bool _isLastManFalling;
    private bool _isOwnFight;

    public void RefreshDisplay()
    {
        _isLastManFalling &= !_combatModeService.IsCombatModeEnabled;
        bool isFighting = _combatModeService.IsCombatModeEnabled || _isLastManFalling;
        if (!_isLastManFalling)
        {
            _isOwnFight = _combatModeService.IsCombatModeForced();
        }

        RuntimeQuest? quest = isFighting && !_isOwnFight ? null : _quests.GetPriorityActiveQuest();
        activeQuestPanel?.SetActive(quest != null && banner is not { IsShown: true });
        if (quest == null || questTitleText == null || questObjectiveText == null)
        {
            return;
        }

        int steps = isFighting ? 1 : MostSteps;
        questTitleText.Text = quest.title;
        questObjectiveText.Text = Describe(quest, steps);
        if (questBoard != null)
        {
            questBoard.Height = _boardHeight - StepHeight * (MostSteps - steps);
        }
    }

    protected override void OnWake() => _boardHeight = questBoard?.Height ?? 0f;

    protected override void OnEnable()
    {
        _quests.QuestStarted += Tell;
        _quests.QuestCompleted += Tell;
        _quests.QuestFailed += Tell;
        _quests.OnObjectiveUpdated += Tell;
        _quests.OnQuestsLoadedFromSave += RefreshDisplay;
        _quests.OnActiveQuestsReset += RefreshDisplay;
        _quests.OnTrackedQuestChanged += RefreshDisplay;

        _time.OnTimeOfDayChanged += Refresh;
        _combatModeService.OnCombatEnabled += RefreshDisplay;
        _combatModeService.OnCombatDisabled += LetTheLastOneFall;
        if (banner != null)
        {
            banner.ShownChanged += RefreshDisplay;
        }

        RefreshDisplay();
    }

    protected override void OnDisable()
    {
        _isLastManFalling = false;
        _quests.QuestStarted -= Tell;
        _quests.QuestCompleted -= Tell;
        _quests.QuestFailed -= Tell;
        _quests.OnObjectiveUpdated -= Tell;
        _quests.OnQuestsLoadedFromSave -= RefreshDisplay;
        _quests.OnActiveQuestsReset -= RefreshDisplay;
        _quests.OnTrackedQuestChanged -= RefreshDisplay;

        _time.OnTimeOfDayChanged -= Refresh;
        _combatModeService.OnCombatEnabled -= RefreshDisplay;
        _combatModeService.OnCombatDisabled -= LetTheLastOneFall;
        if (banner != null)
        {
            banner.ShownChanged -= RefreshDisplay;
        }
    }

    private void LetTheLastOneFall()
    {
        _isLastManFalling = true;
        Host.Routines.After(this, LastFall, StandAgain);
    }

    private void StandAgain()
    {
        _isLastManFalling = false;
        RefreshDisplay();
    }

    private void Refresh(TimeOfDay period) => RefreshDisplay();

    private void Tell(string questId, string objectiveId) => Tell();

    private void Tell(RuntimeQuest quest) => Tell();

    private void Tell()
    {
        RefreshDisplay();
        activeQuestPanel?.Transform.Punch(new System.Numerics.Vector3(10f, 0f, 0f), 0.5f, 10f);
    }

    private string Describe(RuntimeQuest quest, int steps)
    {
        TimeOfDay now = _time.CurrentTimeOfDay;
        if (_quests.GetTimeRequirementGateText(quest) is { } gate)
        {
            return $"<color={Waiting}><sprite name=\"clock\">  {gate}\n{Host.Texts.Get("QUEST_TIME_BED")}</color>";
        }

        // The step before the next one stays, ticked, as long as there is room.
        int current = quest.objectives.ToList().FindIndex(step => step == quest.GetCurrentObjective(now));
        int first = Math.Clamp(steps == 1 ? current : current - 1, 0, Math.Max(0, quest.objectives.Count - steps));
        var text = new StringBuilder();
        for (int i = first; i < Math.Min(quest.objectives.Count, first + steps); i++)
        {
            text.Append(text.Length > 0 ? "\n" : "").Append(StepText.Describe(quest, quest.objectives[i], Host.Texts, now, Done, Count));
        }

        return text.ToString();
    }
}
