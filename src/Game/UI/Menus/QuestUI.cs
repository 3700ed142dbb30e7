/*
 * Shows the quests of one kind as rows and the chosen one as a page with steps, rewards and a
 * button to follow it. RefreshUI is the centre: opening, a change of tab or language, and the
 * quest events all lead to it, and it rebuilds the rows and picks one. SelectQuest then marks the
 * row and has ShowQuestDetails fill the page. _shown carries the choice across rebuilds, and
 * OnFrame moves it along with the key focus. The last tab has no quests and is handed over to the
 * token exchange.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Town;
using Corvane.Game.UI.Display;

namespace Corvane.Game.UI.Menus;

/// <summary>All quests: a list for each kind, and the chosen one in an exercise book. The game stands still meanwhile.</summary>
public sealed partial class QuestUI : Component
{
    /// <summary>
    /// Text colours handed to StepText for the steps; the second also colours the line of a locked
    /// quest.
    /// </summary>
    private const string Done = "#196B36", Count = "#B3242F";

    private const int MostSteps = 5;

    /// <summary>
    /// The order is that of the tabs, as the index of a tab is used here directly. The index just
    /// past the end is the exchange, so a new kind moves that tab along by one.
    /// </summary>
    private static readonly QuestType[] s_kinds = [QuestType.Main, QuestType.Side, QuestType.Daily];

    public Button? backBtn;
    public Tabs? tabs;
    public Rectangle? rows;
    public AssetKey<Template> rowTemplate;
    public AssetKey<Template> rewardTemplate;
    public SceneObject? book;
    public Label? nameText;
    public Label? fromText;

    /// <summary>What the quest is about and its steps, as long as they are, and the sign that there is more below.</summary>
    public ScrollList? reader;
    public SceneObject? moreSign;
    public Label? descriptionText;
    public Label? stepsText;
    public Stamp? stamp;
    public SceneObject? rewardTitle;
    public Rectangle? rewardList;
    public Button? trackButton;
    public Label? trackButtonLabel;

    /// <summary>What stands in place of an empty list, and below today's quests.</summary>
    public Label? noteText;

    /// <summary>Stands on the board where there is nothing else.</summary>
    public Label? emptyText;

    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private StyleMasteryService _styles = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private TownScenes _town = null!;

    /// <summary>
    /// Rows in the order shown. Find gives a pair of nulls when nothing fits, so its result needs a
    /// null check wherever the quest may be missing.
    /// </summary>
    private readonly List<(RuntimeQuest Quest, Button Button)> _rows = [];
    private DailyQuestManager? _dailies;
    /// <summary>
    /// _shown is the chosen quest; _read is the one the reader was last set to the top for, so that
    /// a redraw can tell a new page from the same one.
    /// </summary>
    private RuntimeQuest? _shown, _read;
    /// <summary>
    /// Lets OnFrame react to a change of focus only, so a choice made by a click is not undone in
    /// the next frame.
    /// </summary>
    private Control? _lastFocus;

    /// <summary>
    /// Without tabs this is the first kind. The exchange tab, index 3, is clamped to 2 and would
    /// pass for Daily, which is why RefreshUI asks IsExchange first.
    /// </summary>
    private QuestType Kind => s_kinds[Math.Clamp(tabs?.Chosen ?? 0, 0, s_kinds.Length - 1)];

    public void SelectQuest(RuntimeQuest quest)
    {
        _shown = quest;
        foreach ((RuntimeQuest other, Button button) in _rows)
        {
            button.IsChosen = other == quest;
            // Written for all rows, not just the new one: the row that loses the choice gets its
            // warning colour back, and the chosen one gives it up.
            Write(button.Object, "Second", SecondLine(other, other == quest));
        }

        ShowQuestDetails(quest);
        MarkFollowed();
    }

    /// <summary>Builds the list again and keeps the chosen quest, where it still is in it.</summary>
    public void RefreshUI()
    {
        foreach ((_, Button button) in _rows)
        {
            button.Object.Destroy();
        }

        _rows.Clear();
        // Done before the tab is asked, because the board may still hold the offers of the
        // exchange the player has just left.
        ClearOffers();
        if (IsExchange)
        {
            ShowOffers();
            return;
        }

        foreach (RuntimeQuest quest in QuestsOf(Kind))
        {
            AddRow(quest);
        }

        book?.SetActive(_rows.Count > 0);
        WriteNote();
        if (_rows.Count > 0)
        {
            // Compared by id rather than by object, so the choice holds even if the quest is now
            // represented by another object. If it is not in this list, the first row is taken.
            SelectQuest(_rows.Find(row => row.Quest.questId == _shown?.questId).Quest ?? _rows[0].Quest);
            if (_interface.IsFocusSeen)
            {
                // The button that had the focus was destroyed above, so keys need a new place to
                // stand.
                _rows.Find(row => row.Quest == _shown).Button.Focus();
            }
        }
    }

    protected override void OnWake()
    {
        // May be null, in which case the Daily tab draws on the general quest lists and rerolls
        // and exchange are off.
        _dailies = World.Find<DailyQuestManager>();
        backBtn?.Clicked.Add(() => _screens.Close(Screens.Quests));
        trackButton?.Clicked.Add(() =>
        {
            // One button serves both uses, so the tab is asked at the press and not at the wiring.
            if (IsExchange)
            {
                Exchange();
            }
            else
            {
                Follow();
            }
        });
        rerollButton?.Clicked.Add(Reroll);
        tabs?.Changed.Add(_ =>
        {
            // Another list begins at its top, however far the last one was scrolled.
            rows?.Object.GetAbove<ScrollList>()?.Position = 1f;
            RefreshUI();
        });
    }

    protected override void OnEnable()
    {
        _game.SetPaused(true);
        Host.Texts.LanguageChanged += Translate;
        _quests.OnActiveQuestsReset += RefreshUI;
        if (_dailies != null)
        {
            _dailies.OnDailyQuestsRefreshed += RefreshUI;
        }

        // A quest id handed over with the screen goes first, then the quest being followed. _shown
        // is set before the tab and the refresh, since the refresh looks for it to choose the row.
        if ((_quests.GetQuest(_screens.PageOf<string>(Screens.Quests) ?? "") ?? _quests.GetPriorityActiveQuest()) is { } first)
        {
            _shown = first;
            tabs?.Choose(Array.IndexOf(s_kinds, first.questType));
        }

        RefreshUI();
    }

    protected override void OnDisable()
    {
        _game.SetPaused(false);
        Host.Texts.LanguageChanged -= Translate;
        _quests.OnActiveQuestsReset -= RefreshUI;
        // The daily manager may be gone before this screen is, so the handler is only taken off
        // one that is still alive.
        if (_dailies.IsAlive())
        {
            _dailies.OnDailyQuestsRefreshed -= RefreshUI;
        }
    }

    protected override void OnFrame()
    {
        // Position is 1 at the top and falls towards 0, so the sign goes out at the end of the
        // page, and also when no more than 1 is hidden.
        moreSign?.SetActive(reader is { Hidden: > 1f, Position: > 0.01f } && book is { IsActive: true });
        if (_interface.IsFocusSeen && _interface.Focused != _lastFocus)
        {
            // With keys one reads what one stands on.
            _lastFocus = _interface.Focused;
            // Focus on something that is no row gives a null quest here and falls through to the
            // offers, and from there to nothing. The test against _shown avoids drawing the same
            // page again.
            if (_rows.Find(row => row.Button == _lastFocus).Quest is { } quest && quest != _shown)
            {
                SelectQuest(quest);
            }
            else if (_offers.Find(offer => offer.Button == _lastFocus).Item is { } item && item != _offer)
            {
                ShowOffer(item);
            }
        }
    }

    private void Translate(int language) => RefreshUI();

    /// <summary>What can be done stands first, what is over last.</summary>
    private IEnumerable<RuntimeQuest> QuestsOf(QuestType kind)
    {
        // Failed quests stand before completed ones, and the completed are read from the back.
        IEnumerable<RuntimeQuest> over = _quests.GetFailedQuests().Concat(_quests.GetCompletedQuests().Reverse());
        // The daily list is taken from its manager as it stands. The other kinds, and Daily
        // without a manager, are strung together as active, appointments, available and over, then
        // filtered by kind.
        return kind == QuestType.Daily && _dailies != null ? _dailies.ActiveDailyQuests
            : _quests.GetActiveQuests().Concat(_quests.GetAppointments()).Concat(_quests.GetAvailableQuests()).Concat(over).Where(quest => quest.questType == kind);
    }

    private void AddRow(RuntimeQuest quest)
    {
        // Without a template no row is added, and RefreshUI then hides the book and writes the
        // text for an empty list.
        if (rows == null || Host.Assets.Get(rowTemplate) is not { } template)
        {
            return;
        }

        SceneObject row = World.Copy(template, rows, active: true);
        if (row.GetBelow<Portrait>() is { } portrait)
        {
            portrait.Person = FaceOf(quest, _talks);
        }

        Write(row, "Text", quest.title);
        Button button = row.Get<Button>()!;
        button.Clicked.Add(() =>
        {
            // Asked before SelectQuest changes _shown; the other way round the first click would
            // already follow the quest. With keys OnFrame has shown the focused quest, so a single
            // press follows it.
            if (_shown == quest)
            {
                Follow();
            }

            SelectQuest(quest);
        });
        _rows.Add((quest, button));
    }

    /// <summary>Who wants something, or who is in the way.</summary>
    internal static string FaceOf(RuntimeQuest quest, Talks talks) => quest.objectives.Select(static step => step.npcId)
        .Concat(quest.additionalSpawns.Select(static spawn => spawn.person))
        .Concat(quest.questType == QuestType.Daily ? talks.LinesOf(quest.TurnTalk, quest.WhenInTurn("ask")).Select(static line => line.Who) : [])
        .Concat(quest.additionalSpawns.SelectMany(static spawn => spawn.enemies.Select(static enemy => enemy.characterStats).Concat(spawn.dynamicEnemyTypes)).Select(static enemy => enemy?.characterId ?? ""))
        .Select(who => talks.People.GetValueOrDefault(who)?.Body ?? who).FirstOrDefault(static body => body.Length > 1) ?? "";

    /// <param name="isChosen">Then it stands on yellow, where a warning's colour can't be read.</param>
    private string SecondLine(RuntimeQuest quest, bool isChosen) => quest.status switch
    {
        QuestStatus.Completed => Host.Texts.Get("COMPLETED"),
        QuestStatus.Failed => Host.Texts.Get("QUESTS_FAILED"),
        _ => _quests.GetLockText(quest) is { } place ? Waiting("lock", place.Split('\n')[0], isChosen)
            : _quests.GetTimeRequirementGateText(quest) is { } gate ? Waiting("clock", gate, isChosen)
            : PlaceOf(quest),
    };

    private static string Waiting(string icon, string why, bool isChosen) =>
        isChosen ? $"<sprite name=\"{icon}\">  {why}" : $"<color=#F0B429><sprite name=\"{icon}\">  {why}</color>";

    /// <summary>
    /// Where no place name is found, a general hint is shown instead of an empty line.
    /// </summary>
    private string PlaceOf(RuntimeQuest quest) => PlaceNames.Of(quest, _time.CurrentTimeOfDay, _town.Places, Host.Texts) ?? Host.Texts.Get("QUEST_LOCATION_HINT_RELATIONSHIP");

    /// <summary>
    /// Fills the page from top to bottom for any status. Follow calls it again for the same quest,
    /// so it must not assume that the quest has changed.
    /// </summary>
    private void ShowQuestDetails(RuntimeQuest quest)
    {
        TimeOfDay now = _time.CurrentTimeOfDay;
        nameText?.Text = quest.title;
        fromText?.Text = quest.status == QuestStatus.Active ? PlaceOf(quest) : "";
        // The first line of the daily quest's talk, in which it is asked for; null for other kinds
        // and where no such line exists.
        TalkRow? asked = quest.questType == QuestType.Daily ? _talks.LinesOf(quest.TurnTalk, quest.WhenInTurn("ask")).FirstOrDefault() : null;
        // With such a line the description is followed by a blank line and then the speaker's name
        // and words. Otherwise the outcome from CameOf takes the place of the description, if
        // there is one.
        descriptionText?.Text = asked == null ? CameOf(quest) ?? quest.description : $"{quest.description}\n\n{_talks.NameOf(asked.Who)}: {PhoneFormat.TextOf(asked, Host.Texts)}";
        string steps = string.Join("\n", StepsToRead(quest).Select(step => StepText.Describe(quest, step, Host.Texts, now, Done, Count)));
        if (quest.status is QuestStatus.Active or QuestStatus.Available && _quests.GetLockText(quest) is { } place)
        {
            // Replaces the steps: while the quest is locked, only the reason and a hint on how to
            // open it are shown. An active quest without a lock keeps its steps and gets a hint
            // for the current one below them.
            steps = $"<color={Count}><sprite name=\"lock\">  {place}</color>\n<color=#6B5B4B>{_quests.GetLockHint(quest)}</color>";
        }
        else if (quest is { status: QuestStatus.Active, DisableHint: false } && quest.GetCurrentObjective(now) is { } current)
        {
            steps += $"\n<color=#6B5B4B>{ObjectiveSO.GetTypeHint(current.type, Host.Texts)}</color>";
        }

        stepsText?.Text = steps;
        // Only another quest sends the reader to the top; following the quest or a refresh leaves
        // the player where he was reading.
        if (reader != null && _read != quest)
        {
            (_read, reader.Position) = (quest, 1f);
        }

        ShowReroll(quest);
        if (stamp != null)
        {
            stamp.Object.SetActive(true);
            // The key is made from the name of the status, so Active asks for QUESTS_STAMP_ACTIVE;
            // a new status needs a text of its own.
            stamp.Word = Host.Texts.Get("QUESTS_STAMP_" + quest.status.ToString().ToUpperInvariant());
        }

        ShowRewards(quest);
        // Counts the entries ShowRewards has just made, so it has to come after that call.
        rewardTitle?.SetActive(rewardList is { ChildCount: > 0 });
        if (trackButton != null)
        {
            bool isFollowed = _quests.GetPriorityActiveQuest() == quest;
            // Three cases in order: already followed, available but not there now, and free to
            // follow. In the second, MayPromise picks between the text for a wrong time and the
            // one for too many quests.
            trackButton.LockReason = isFollowed ? Host.Texts.Get("QUESTS_FOLLOWED_NOW") : quest.status == QuestStatus.Available && !_quests.IsThere(quest) ? Host.Texts.Get(_quests.MayPromise ? "QUESTS_NOT_NOW" : "QUESTS_FULL") : null;
            trackButton.Object.SetActive(quest.status is QuestStatus.Active or QuestStatus.Available);
            NameTrackButton(isFollowed ? "QUESTS_FOLLOWED" : "QUESTS_FOLLOW");
            // The row is idle whenever a press on it could not follow the quest: the button is
            // hidden for one that is over, and locked for one that is followed or can't be taken.
            _rows.Find(row => row.Quest == quest).Button?.IsIdle = trackButton is not { Object.ActiveSelf: true, IsLocked: false };
        }
    }

    /// <summary>What came of a part of the story that is over: with that the next one begins. Whoever was away finds it there.</summary>
    private string? CameOf(RuntimeQuest quest) =>
        quest is { status: QuestStatus.Completed, questType: QuestType.Main } && _quests.FindDefinition(quest.questId)?.GetNextQuestId() is { Length: > 0 } next
        && Host.Texts.Get(next + "_BEFORE", "Quest", fallback: "").Split('\n')[0] is { Length: > 0 } before ? before : null;

    /// <summary>Long quests don't fit on the page: the last step that is done, and what follows. A task in several steps is read once.</summary>
    private static IEnumerable<QuestObjective> StepsToRead(RuntimeQuest quest)
    {
        // A step is kept only if the next has another description, so a run of equal ones shrinks
        // to its last. A, A, B becomes A, B, and that A counts as done only when the second is.
        // The final step is compared with null and stays.
        List<QuestObjective> steps = [.. quest.objectives.Where((step, place) => quest.objectives.ElementAtOrDefault(place + 1)?.description != step.description)];
        // With eight steps, last is 3. If the first open one has index 2, one step is skipped and
        // 1 to 5 are shown; with index 4, three are skipped and 3 to 7 are shown. If all are done,
        // next is -1 and the final five appear. Up to five steps give 0, so nothing is skipped.
        int next = steps.FindIndex(static step => !step.isCompleted), last = Math.Max(0, steps.Count - MostSteps);
        return steps.Skip(next < 0 ? last : Math.Clamp(next - 1, 0, last)).Take(MostSteps);
    }

    private void ShowRewards(RuntimeQuest? quest)
    {
        if (rewardList == null || Host.Assets.Get(rewardTemplate) is not { } template)
        {
            return;
        }

        // Counts on Destroy taking the child out of the list at once, since the loop ends only
        // when ChildCount reaches 0.
        while (rewardList.ChildCount > 0)
        {
            rewardList.Children[0].Object.Destroy();
        }

        // No quest, or one without a reward, gives an empty list, so the call then does nothing
        // but clear.
        foreach (QuestReward.Line line in quest?.reward?.Describe(Host.Texts, _styles) ?? [])
        {
            // A line with an amount is shown as picture and number, one without as its name.
            World.Copy(template, rewardList, active: true).Get<Label>()!.Text = line.Amount > 0 ? $"<sprite name=\"{line.Picture}\"> {_interface.Number(line.Amount)}" : line.Name;
        }
    }

    private void Follow()
    {
        // A quest that is over, or no quest at all, is passed over without a message.
        if (_shown is { status: QuestStatus.Active or QuestStatus.Available } quest)
        {
            _quests.SetTrackedQuest(quest.questId);
            // The followed quest has changed, so the page is drawn again to lock the button and
            // rename it.
            ShowQuestDetails(quest);
            MarkFollowed();
        }
    }

    /// <summary>The kite flies to it, and it flies in the list too.</summary>
    private void MarkFollowed()
    {
        // With nothing followed this is null, which equals no row's quest, and all the kites are
        // hidden.
        RuntimeQuest? followed = _quests.GetPriorityActiveQuest();
        foreach ((RuntimeQuest quest, Button button) in _rows)
        {
            button.Transform.Find("Kite")?.Object.SetActive(quest == followed);
        }
    }

    private void WriteNote()
    {
        bool isDaily = Kind == QuestType.Daily && _dailies != null;
        // An empty day has a text of its own; with rows on the board the text is blanked, as it
        // may be left from another tab.
        emptyText?.Text = _rows.Count > 0 ? "" : Host.Texts.Get(isDaily ? "QUESTS_DAY_NONE" : "QUESTS_NONE");
        if (!isDaily || _rows.Count == 0)
        {
            noteText?.Text = "";
            return;
        }

        // The day's completed quests, the number on the list and the tokens in hand, in the order
        // the text expects them.
        noteText?.Text = Host.Texts.Get("QUESTS_DAY", values:
            [_dailies!.DailyCompletionCount, _dailies.ActiveDailyQuests.Count, _dailies.DailyTokens]);
    }

    /// <summary>
    /// A template without this part, or a part without a label, is skipped silently, so rows may
    /// leave out lines they don't need.
    /// </summary>
    private static void Write(SceneObject row, string part, string text) => row.Transform.Find(part)?.Object.Get<Label>()?.Text = text;
}
