using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Cameras;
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

    /// <summary>The line under an hour's button.</summary>
    private const string Reason = "Reason";
    private const int MostReasons = 2;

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

    [Inject] private SleepingView _view = null!;

    private Routine? _sleep;
    private Vector3? _bed;
    private float _bedYaw;

    /// <param name="bed">Where he will lie, if one sees him there, and towards which side his head is.</param>
    public void ShowPanel(Vector3? bed, float yaw)
    {
        (_bed, _bedYaw) = (bed, yaw);
        Object.SetActive(true);
    }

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
        foreach ((Button? button, float hour, QuestSO.QuestTimeRequirement _) in Hours)
        {
            button?.Clicked.Add(() => OnTimeSelected(hour));
        }

        cancelBtn?.Clicked.Add(GetUp);
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        Get<Group>()?.Alpha = 1f;
        Host.Routines.After(this, 0f, ChooseAwaited);
    }

    /// <summary>When he gets up by each button, and which part of the day begins then.</summary>
    private (Button? Button, float Hour, QuestSO.QuestTimeRequirement Window)[] Hours =>
        [(morningBtn, 8f, QuestSO.QuestTimeRequirement.Morning), (afternoonBtn, 13f, QuestSO.QuestTimeRequirement.Afternoon), (eveningBtn, 17f, QuestSO.QuestTimeRequirement.Evening), (nightBtn, 21f, QuestSO.QuestTimeRequirement.Night)];

    /// <summary>
    /// Whoever sleeps because somebody waits for an hour needs only one key: it is the hour of the quest that he follows, else the first at
    /// which a friend wants to meet him. Under each hour stands for whom or what it is.
    /// </summary>
    private void ChooseAwaited()
    {
        Button? awaited = null;
        float soonest = float.PositiveInfinity;
        RuntimeQuest? followed = _quests.GetPriorityActiveQuest();
        foreach ((Button? button, float hour, QuestSO.QuestTimeRequirement window) in Hours)
        {
            bool isToday = hour > _time.CurrentTime, isFollowed = followed != null && Waits(followed, window);
            float wait = isFollowed ? 0f : isToday ? hour - _time.CurrentTime : hour + 24f - _time.CurrentTime;
            RuntimeQuest? friend = _quests.GetAppointments().FirstOrDefault(friend => Weekdays.Matches(friend.dayRequirement, Weekdays.FromDayNumber(_time.CurrentDay + (isToday ? 0 : 1))) && Waits(friend, window));
            RuntimeQuest? other = _quests.GetActiveQuests().FirstOrDefault(quest => quest != followed && quest != friend && Waits(quest, window));
            string reason = string.Join("  ·  ", new[] { isFollowed ? followed!.title : "", friend != null && friend != followed ? friend.title : "", other?.title ?? "" }.Where(static title => title.Length > 0).Take(MostReasons));
            button?.Transform.Find(Reason)?.Object.Get<Label>()?.Text = reason;
            if (wait < soonest && (isFollowed || friend != null))
            {
                (awaited, soonest) = (button, wait);
            }
        }

        (awaited ?? morningBtn)?.Focus();
        ShowChosen();
    }

    private bool Waits(RuntimeQuest quest, QuestSO.QuestTimeRequirement window) => quest.GetCurrentObjective(_time.CurrentTimeOfDay)?.timeRequirement == window && !QuestSO.IsTimeIn(window, _time.CurrentTimeOfDay);

    protected override void OnFrame() => ShowChosen();

    /// <summary>One of them looks chosen: the one that the key takes.</summary>
    private void ShowChosen()
    {
        ReadOnlySpan<Button?> all = [morningBtn, afternoonBtn, eveningBtn, nightBtn];
        bool isAny = false;
        foreach (Button? button in all)
        {
            isAny |= button is { IsFocused: true };
        }

        foreach (Button? button in all)
        {
            if (isAny && button?.Get<Plate>() is { } plate && (plate.Look == Look.Main) != button.IsFocused)
            {
                plate.Look = button.IsFocused ? Look.Main : Look.Plain;
            }
        }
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
        // What he has chosen doesn't hang over his sleep.
        Get<Group>()?.Alpha = 0f;
        if (_bed is { } bed)
        {
            _view.Show(bed, _bedYaw);
        }

        _uiRegistry.TriggerFadeUI("", FallingAsleep, Color.Clear, Color.White, null);
        yield return Wait.Seconds(FallingAsleep);
        _time.SetTime(hour);
        if (_bed != null)
        {
            _view.GetUp(_bedYaw);
        }

        _players.GetComponent<PlayerStats>()?.Recover();
        _saves.SaveGame();
        ClosePanel();
    }
}
