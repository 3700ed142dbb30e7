using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Economy.Advertising;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;

namespace Corvane.Game.UI.Goods;

/// <summary>Asks how long to sleep. Who has slept feels well again, and is saved.</summary>
public sealed class BedUI : Component
{
    private const float FallingAsleep = 1f;

    public Button? morningBtn;
    public Button? afternoonBtn;
    public Button? eveningBtn;
    public Button? nightBtn;
    public Button? cancelBtn;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private AdsManager _ads = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private QuestManager _quests = null!;

    private Routine? _sleep;

    public void ShowPanel() => Object.SetActive(true);

    public void ClosePanel() => Object.SetActive(false);

    private bool IsFallingAsleep => _sleep is { IsRunning: true };

    /// <summary>Whoever falls asleep already changes his mind no more.</summary>
    public void OnTimeSelected(float hour)
    {
        if (!IsFallingAsleep)
        {
            _ads.LoadAndShowAd();
            _sleep = Run(TimeSkipRoutine(hour));
        }
    }

    protected override void OnWake()
    {
        morningBtn?.Clicked.Add(() => OnTimeSelected(8f));
        afternoonBtn?.Clicked.Add(() => OnTimeSelected(13f));
        eveningBtn?.Clicked.Add(() => OnTimeSelected(17f));
        nightBtn?.Clicked.Add(() => OnTimeSelected(21f));
        cancelBtn?.Clicked.Add(GetUp);
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        Host.Routines.After(this, 0f, ChooseAwaited);
    }

    /// <summary>Whoever sleeps because the story waits for an hour needs only one key, and sees which.</summary>
    private void ChooseAwaited()
    {
        QuestObjective? step = _quests.GetPriorityActiveQuest()?.GetCurrentObjective(_time.CurrentTimeOfDay);
        Button? awaited = step == null || RuntimeQuest.IsObjectiveTimeRequirementMet(step, _time.CurrentTimeOfDay) ? morningBtn : step.timeRequirement switch
        {
            QuestSO.QuestTimeRequirement.Afternoon => afternoonBtn,
            QuestSO.QuestTimeRequirement.Evening => eveningBtn,
            QuestSO.QuestTimeRequirement.Night => nightBtn,
            _ => morningBtn,
        };
        foreach (Button? button in (ReadOnlySpan<Button?>)[morningBtn, afternoonBtn, eveningBtn, nightBtn])
        {
            button?.Get<Plate>()?.Look = button == awaited ? Look.Main : Look.Plain;
        }

        awaited?.Focus();
    }

    private void GetUp()
    {
        if (!IsFallingAsleep)
        {
            ClosePanel();
        }
    }

    private IEnumerator TimeSkipRoutine(float hour)
    {
        _uiRegistry.TriggerFadeUI("", FallingAsleep, Color.Clear, Color.White, null);
        yield return Wait.Seconds(FallingAsleep);
        _time.SetTime(hour);
        _players.GetComponent<PlayerStats>()?.Recover();
        _saves.SaveGame();
        ClosePanel();
    }
}
