using System.Text;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Friends;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;

namespace Corvane.Game.UI.Display;

/// <summary>
/// The quest that the player follows: its name and at most three steps, or why it can't go on now. Opponents stand where it
/// hangs, so it goes while he fights; if the fight is the quest's own, its present step stays. When the story waits it names what
/// else there is. A title that sweeps over the
/// picture has the place to itself, except where it tells a story: what comes next stands beside that. Once it has been read it folds to the present step, until something changes.
/// </summary>
public sealed class ActiveQuestDisplay : Component
{
    private const int MostSteps = 3;
    private const string Done = "#5FBF7A", Count = "#F6C344", Waiting = "#F0B429";

    /// <summary>Units that each step below the first takes.</summary>
    private const float StepHeight = 38.5f;

    /// <summary>From the beginning of the board to that of the steps, and to its title.</summary>
    private const float StepsLeft = 76f, TitleLeft = 125f;

    /// <summary>Folded it is as wide as its step, within these.</summary>
    private const float LeastFolded = 330f, MostFolded = 750f, BehindStep = 100f;

    /// <summary>How long the board stays as it was in the fight: the last man is still falling where it hangs.</summary>
    private const float LastFall = 2.5f;

    /// <summary>Whoever has walked for so many seconds wants to see where: a title makes way for him.</summary>
    private const float Walks = 1f, WalksOn = 2f;

    public Label? questTitleText;
    public Label? questObjectiveText;
    public SceneObject? activeQuestPanel;

    /// <summary>All that is seen only while it is unfolded.</summary>
    public List<SceneObject> whole = [];

    /// <summary>What is left of it.</summary>
    public Rectangle? folded;
    public Label? foldedText;

    /// <summary>Seconds until everybody has read it.</summary>
    public float foldsAfter = 4.5f;

    /// <summary>What the steps are written on.</summary>
    public Rectangle? questBoard;

    public DayTransitionUI? banner;

    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private ICombatModeService _fights = null!;

    [Inject] private Wishes _wishes = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private Meetings _meetings = null!;
    [Inject] private BrawlManager _brawls = null!;

    private readonly List<QuestObjective> _steps = [];
    private string _news = "";
    private float _walksFor, _boardHeight, _read;
    private bool _isFolded;
    private bool _isLastManFalling;
    private bool _isOwnFight;

    public void RefreshDisplay()
    {
        _isLastManFalling &= !_fights.IsCombatModeEnabled;
        bool isFighting = _fights.IsCombatModeEnabled || _isLastManFalling;
        if (!_isLastManFalling)
        {
            _isOwnFight = _fights.IsCombatModeForced();
        }

        if (_brawls.IsBrawlActive)
        {
            ShowBrawl();
            return;
        }

        RuntimeQuest? quest = isFighting && !_isOwnFight ? null : _quests.GetPriorityActiveQuest();
        bool isWaiting = _quests.GetTimeRequirementGateText(quest) != null;
        List<string> wishes = isFighting ? [] : _wishes.Tell(quest, isWaiting, isWaiting ? MostSteps - 1 : MostSteps);
        activeQuestPanel?.SetActive((quest != null || wishes.Count > 0) && banner is not { IsShown: true, IsToBeRead: false });
        if ((quest == null && wishes.Count == 0) || questTitleText == null || questObjectiveText == null)
        {
            return;
        }

        int steps = isFighting ? 1 : MostSteps;
        questTitleText.Text = quest?.title ?? Host.Texts.Get("WISHES_TITLE");
        string text = "";
        if (quest != null)
        {
            text = Describe(quest, ref steps) + "\n";
            wishes = wishes[..Math.Min(wishes.Count, MostSteps - steps)];
        }
        else
        {
            steps = 0;
        }

        text = (text + string.Join("\n", wishes)).TrimEnd('\n');
        steps += wishes.Count;
        // How far a work has got is no news of its own.
        string news = quest != null && StepOf(quest) is { } work && (work.HasShare || work is { type: ObjectiveType.FindHiddenObject, required: > 1 }) ? text.Replace(work.GetProgressText(Host.Texts), "", StringComparison.Ordinal) : text;
        questObjectiveText.Text = text;
        if (_news != news)
        {
            _news = news;
            Fold(false);
        }

        if (foldedText != null)
        {
            // What there is to do stays, not why something else has to wait.
            foldedText.Text = _quests.GetLockText(quest) is { } place ? $"<color={Waiting}><sprite name=\"lock\">  {place}</color>"
                : quest == null ? wishes[0]
                : isWaiting ? $"<color={Waiting}><sprite name=\"clock\">  {HowToWait(quest)}</color>" : StepOf(quest) is { } step ? (quest.IsAppointment ? quest.title + ": " : "") + StepText.WithCount(step, Host.Texts, Count) : quest.title;
            if (folded != null)
            {
                folded.Width = Math.Clamp(foldedText.Rectangle.Margins.X + foldedText.ContentWidth + BehindStep, LeastFolded, MostFolded);
            }
        }

        FitBoard(steps);
    }

    private void FitBoard(int steps)
    {
        if (questBoard != null && questTitleText != null && questObjectiveText != null)
        {
            // The brush runs dry at its end: nothing is written there.
            questBoard.Width = MathF.Max(TitleLeft + questTitleText.ContentWidth, StepsLeft + questObjectiveText.ContentWidth) + BehindStep;
            questBoard.Height = _boardHeight - StepHeight * (MostSteps - steps);
        }
    }

    /// <summary>In a brawl it counts those who are left.</summary>
    private void ShowBrawl()
    {
        activeQuestPanel?.SetActive(true);
        int left = _brawls.GetRemainingEnemyCount();
        questTitleText?.Text = Host.Texts.Get("BRAWL_MODE");
        questObjectiveText?.Text = left > 0 ? Host.Texts.Get("BRAWL_LEFT", values: [left]) : Host.Texts.Get("BRAWL_ALL");
        Fold(false);
        FitBoard(1);
    }

    protected override void OnWake()
    {
        _boardHeight = questBoard?.Height ?? 0f;
        Fold(false);
    }

    /// <summary>It is read only while it is seen: a talk takes it away.</summary>
    protected override void OnFrame()
    {
        _walksFor = _players.PlayerManager is { Speed: > Walks } ? _walksFor + Time.FrameTime : 0f;
        if (_walksFor > WalksOn)
        {
            banner?.PassBy();
        }

        if (_isFolded || activeQuestPanel is not { IsActive: true } || activeQuestPanel.Get<Group>() is { Alpha: < 1f })
        {
            return;
        }

        _read += Time.FrameTime;
        if (_read > foldsAfter && !_brawls.IsBrawlActive)
        {
            Fold(true);
        }
    }

    private void Fold(bool folds)
    {
        (_isFolded, _read) = (folds && folded != null, 0f);
        folded?.Object.SetActive(_isFolded);
        whole.ForEach(part => part.SetActive(!_isFolded));
    }

    protected override void OnEnable()
    {
        _quests.QuestStarted += Tell;
        _quests.QuestCompleted += Tell;
        _quests.QuestFailed += Tell;
        _quests.OnObjectiveUpdated += Tell;
        _quests.StepReworded += Tell;
        _quests.OnQuestsLoadedFromSave += RefreshDisplay;
        _quests.OnActiveQuestsReset += RefreshDisplay;
        _quests.OnTrackedQuestChanged += RefreshDisplay;

        _quests.QuestAvailable += Tell;
        _meetings.Changed += RefreshDisplay;
        _time.OnTimeOfDayChanged += Refresh;
        _brawls.BrawlStarted += RefreshDisplay;
        _brawls.BrawlEnded += RefreshDisplay;
        _brawls.EnemyDefeated += RefreshDisplay;
        _fights.OnCombatEnabled += RefreshDisplay;
        _fights.OnCombatDisabled += LetTheLastOneFall;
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
        _quests.StepReworded -= Tell;
        _quests.OnQuestsLoadedFromSave -= RefreshDisplay;
        _quests.OnActiveQuestsReset -= RefreshDisplay;
        _quests.OnTrackedQuestChanged -= RefreshDisplay;

        _quests.QuestAvailable -= Tell;
        _meetings.Changed -= RefreshDisplay;
        _time.OnTimeOfDayChanged -= Refresh;
        _brawls.BrawlStarted -= RefreshDisplay;
        _brawls.BrawlEnded -= RefreshDisplay;
        _brawls.EnemyDefeated -= RefreshDisplay;
        _fights.OnCombatEnabled -= RefreshDisplay;
        _fights.OnCombatDisabled -= LetTheLastOneFall;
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

    private string HowToWait(RuntimeQuest quest) => _quests.IsSoon(quest)
        ? Host.Texts.Get("QUEST_TIME_SOON", values: [TimeManager.Format(Math.Round(_time.CurrentTime + _time.HoursLeft) % 24.0)]) : Host.Texts.Get("QUEST_TIME_BED");

    private QuestObjective? StepOf(RuntimeQuest quest) => quest.GetCurrentObjective(_time.CurrentTimeOfDay);

    /// <param name="steps">How many there is room for; afterwards, how many there are.</param>
    private string Describe(RuntimeQuest quest, ref int steps)
    {
        TimeOfDay now = _time.CurrentTimeOfDay;
        if (_quests.GetLockText(quest) is { } place)
        {
            return $"<color={Waiting}><sprite name=\"lock\">  {place}\n{_quests.GetLockHint(quest)}</color>";
        }

        if (_quests.GetTimeRequirementGateText(quest) is { } gate)
        {
            // There may be something else to do, but the kite leads to the bed, and most want to know why.
            steps = 2;
            return $"<color={Waiting}><sprite name=\"clock\">  {gate}\n{HowToWait(quest)}</color>";
        }

        // Nobody reads of a step before he can know of it. The one before the present one stays, ticked, as long as there is room.
        _steps.Clear();
        QuestObjective? current = quest.GetCurrentObjective(now);
        for (int i = 0; i < quest.objectives.Count; i++)
        {
            QuestObjective step = quest.objectives[i];
            if (step == current || step.isCompleted || quest.IsObjectiveActive(step))
            {
                if (_steps is [.., { isCompleted: true } last] && last.description == step.description)
                {
                    // What is interrupted and goes on is one task.
                    _steps.RemoveAt(_steps.Count - 1);
                }

                _steps.Add(step);
            }
        }

        int at = current == null ? _steps.Count - 1 : _steps.IndexOf(current);
        int first = Math.Clamp(steps == 1 ? at : at - 1, 0, Math.Max(0, _steps.Count - steps));
        steps = Math.Clamp(_steps.Count - first, 1, steps);
        var text = new StringBuilder();
        for (int i = first; i < Math.Min(_steps.Count, first + steps); i++)
        {
            text.Append(text.Length > 0 ? "\n" : "").Append(StepText.Describe(quest, _steps[i], Host.Texts, now, Done, Count));
        }

        return text.ToString();
    }
}
