/*
 * Lists the quests of one kind, which the chosen tab decides, and raises Chosen when a line is
 * picked. The list is rebuilt through Refresh whenever the tab changes or, while the screen is
 * enabled, a quest starts, ends or fails. WriteDay keeps the line about the daily quests; Fill
 * calls it on each rebuild and OnFrame as the countdown runs.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Talk;
using Corvane.Game.UI.Menus;

namespace Corvane.Game.Phone.Screens;

/// <summary>What there is to do, in short and by kind. A line opens the quest's own page in the exercise book.</summary>
public sealed class PhoneQuestsUI : PhoneApp
{
    private const float TitleWidth = 320f;

    /// <summary>
    /// The number of a tab is the position in here, so the order has to match that of the tabs.
    /// </summary>
    private static readonly QuestType[] s_kinds = [QuestType.Main, QuestType.Side, QuestType.Daily];

    public Tabs? tabs;

    /// <summary>How much of today's is done, and until when it counts.</summary>
    public Label? dayText;

    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private Talks _talks = null!;

    private DailyQuestManager? _dailies;
    /// <summary>
    /// The seconds last written. A countdown shows 0 to 59, so -1 makes the first check write.
    /// </summary>
    private int _second = -1;

    /// <summary>Somebody wants to read all of it.</summary>
    public event Action<RuntimeQuest>? Chosen;

    /// <summary>
    /// Without tabs, or with a number out of range, it still gives a kind: no tabs means Main.
    /// </summary>
    private QuestType Kind => s_kinds[Math.Clamp(tabs?.Chosen ?? 0, 0, s_kinds.Length - 1)];

    protected override void OnWake()
    {
        _dailies = World.Find<DailyQuestManager>();
        tabs?.Changed.Add(_ => Refresh());
    }

    protected override void OnEnable()
    {
        _quests.OnActiveQuestsReset += Refresh;
        _quests.QuestStarted += ShowChange;
        _quests.QuestCompleted += ShowChange;
        _quests.QuestFailed += ShowChange;
        // Opens on the tab of the quest that has priority, if there is one.
        if (_quests.GetPriorityActiveQuest() is { } followed)
        {
            tabs?.Choose(Array.IndexOf(s_kinds, followed.questType));
        }
    }

    protected override void OnDisable()
    {
        _quests.OnActiveQuestsReset -= Refresh;
        _quests.QuestStarted -= ShowChange;
        _quests.QuestCompleted -= ShowChange;
        _quests.QuestFailed -= ShowChange;
    }

    protected override void OnFrame()
    {
        // Compares only the seconds, so a running countdown is written once a second and not on
        // every frame.
        if (Kind == QuestType.Daily && _dailies != null && _dailies.TimeUntilReset.Seconds != _second)
        {
            WriteDay();
        }
    }

    protected override void Fill()
    {
        // Comes before the list because it also hides the line on the other tabs, where OnFrame
        // doesn't call it.
        WriteDay();
        foreach (RuntimeQuest quest in _quests.GetActiveQuests().Concat(_quests.GetAppointments()).Concat(_quests.GetAvailableQuests()))
        {
            // The kind is checked first, because Add would already lay down a line for a quest of
            // another tab.
            if (quest.questType == Kind && Add(() => Chosen?.Invoke(quest)) is { } entry)
            {
                Write(entry, "Name", quest.title);
                // The first text that exists wins: the first line of the lock text, then the time
                // gate, which appointments skip, then the current objective, else nothing.
                Write(entry, "Second", _quests.GetLockText(quest) is { } place ? place.Split('\n')[0]
                    : (quest.IsAppointment ? null : _quests.GetTimeRequirementGateText(quest)) ?? quest.GetCurrentObjective(_time.CurrentTimeOfDay)?.description ?? "");
                Draw(entry, QuestUI.FaceOf(quest, _talks), 0f);
                entry.Transform.Find("Bond")?.Object.SetActive(false);
                if (entry.Transform.Find("Name")?.Object.Get<Label>()?.Rectangle is { } title)
                {
                    // It has the whole line to itself.
                    title.Extent = title.Extent with { X = TitleWidth };
                }
            }
        }
    }

    /// <summary>
    /// A method with a name, so that OnDisable can take off the same handler that OnEnable put on.
    /// </summary>
    private void ShowChange(RuntimeQuest quest) => Refresh();

    private void WriteDay()
    {
        bool isShown = Kind == QuestType.Daily && _dailies is { ActiveDailyQuests.Count: > 0 };
        dayText?.Object.SetActive(isShown);
        if (dayText == null || !isShown)
        {
            return;
        }

        TimeSpan left = _dailies!.TimeUntilReset;
        _second = left.Seconds;
        dayText.Text = Host.Texts.Get("QUESTS_DAY", values: [_dailies.DailyCompletionCount, _dailies.ActiveDailyQuests.Count, _dailies.DailyTokens, $"{left.Hours:00}:{left.Minutes:00}:{left.Seconds:00}"]);
    }
}
