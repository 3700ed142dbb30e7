/*
 * Runs the testers' panel: opening and closing it, filling its pages and keeping its heading
 * fresh. OnWake ties the buttons and toggles to their handlers once. OnFrame then listens for the
 * key and rewrites the heading a few times a second, in the developer's game only. Refresh builds
 * the lists of quests, places and things from the game's present state, and each entry carries the
 * action that its click runs. Refresh and WriteTitle both do nothing while the panel is hidden, so
 * it has to be shown before it is filled.
 */
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Testers;

/// <summary>
/// For testers: every quest, place, hour, thing and rank in two clicks, while the game goes on beside it. F2 opens it, in the
/// developer's game alone.
/// </summary>
public sealed partial class TesterCheatPanel : Component
{
    /// <summary>
    /// Measured in real time, so the heading keeps its pace whatever the game's clock does.
    /// </summary>
    private const double SecondsBetweenTitles = 0.25;
    private const int LogLines = 3;

    /// <summary>
    /// Its ActiveSelf is the only record of whether the panel is open; no separate flag has to be
    /// kept in step with it.
    /// </summary>
    public SceneObject? panel;
    public Button? closeButton;
    public Label? title;
    public Label? log;
    public TestPages? quests;
    public TestPages? places;
    public TestPages? things;
    public Button? morningButton;
    public Button? afternoonButton;
    public Button? eveningButton;
    public Button? nightButton;
    public Button? individualRankUpButton;
    public Button? gangRankUpButton;
    public Button? resetRewardClaimButton;
    public Button? unlockAllCombatStylesButton;
    public Button? allClothesButton;
    public Button? styleSpButton;
    public Button? statPointsButton;
    public Button? addGoldButton;
    public Button? addDiamondButton;
    public Toggle? oneHitKillToggle;
    public Toggle? unlimitedHealthToggle;
    /// <summary>
    /// The most that one click asks for; the style service may give less.
    /// </summary>
    public int styleSpGrant = 100;
    public int statPointsGrant = 100;
    public int currencyGrant = 100_000;

    [Inject] private QuestManager _quests = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private StyleMasteryService _styles = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private IInventoryService _inventory = null!;
    [Inject] private SkinManager _wardrobe = null!;
    [Inject] private LeaderboardServiceImpl _fighterBoard = null!;
    [Inject] private GangLeaderboardServiceImpl _gangBoard = null!;
    [Inject] private GangPointsServiceImpl _points = null!;
    /// <summary>
    /// Refresh reads the toggles' state from here, and the toggles' handlers write to it or to its
    /// Config.
    /// </summary>
    [Inject] private TestSwitches _switches = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private QuestPlaces _places = null!;
    [Inject] private QuestActionHandler _story = null!;

    /// <summary>
    /// Pairs each button with its part of the day, for wiring in OnWake and for painting in
    /// WriteTitle. It is empty until OnWake has run, and a button in it may be null.
    /// </summary>
    private (Button? Button, TimeOfDay Period)[] _hours = [];
    /// <summary>
    /// The real time at which the heading was last written. It stands still while the panel is
    /// hidden, because WriteTitle returns before setting it.
    /// </summary>
    private double _titled;

    public void OnToggle()
    {
        if (panel is { } shown)
        {
            shown.SetActive(!shown.ActiveSelf);
            // Comes after the switch because Refresh looks at whether the panel is shown: on
            // opening it fills the pages, on closing it returns at once.
            Refresh();
        }
    }

    /// <summary>
    /// The pages keep their old entries while hidden; OnToggle fills them anew at the next opening.
    /// </summary>
    public void OnClose() => panel?.SetActive(false);

    protected override void OnWake()
    {
        closeButton?.Clicked.Add(OnClose);
        _hours = [(morningButton, TimeOfDay.Morning), (afternoonButton, TimeOfDay.Afternoon), (eveningButton, TimeOfDay.Evening), (nightButton, TimeOfDay.Night)];
        foreach ((Button? button, TimeOfDay period) in _hours)
        {
            // Each turn of the loop has its own period, so each button keeps the hour of its own
            // part of the day.
            button?.Clicked.Add(() => OnSetTime(TimeManager.GetRepresentativeHour(period)));
        }

        individualRankUpButton?.Clicked.Add(OnIndividualRankUp);
        gangRankUpButton?.Clicked.Add(OnGangRankUp);
        resetRewardClaimButton?.Clicked.Add(OnResetRewardClaims);
        unlockAllCombatStylesButton?.Clicked.Add(OnUnlockAllCombatStyles);
        allClothesButton?.Clicked.Add(OnGrantClothes);
        styleSpButton?.Clicked.Add(OnGrantStylePoints);
        statPointsButton?.Clicked.Add(OnGrantStatPoints);
        addGoldButton?.Clicked.Add(() => OnGrantCurrency(CurrencyType.Gold));
        addDiamondButton?.Clicked.Add(() => OnGrantCurrency(CurrencyType.Diamond));
        oneHitKillToggle?.Changed.Add(OnOneHitKillChanged);
        unlimitedHealthToggle?.Changed.Add(OnUnlimitedHealthChanged);
    }

    protected override void OnFrame()
    {
        // Holds back the key and the timed heading alike outside the developer's game.
        if (!Host.Options.IsDeveloper)
        {
            return;
        }

        // An open panel can be closed at any time, but opening it needs a player who is ready and
        // no scene being loaded, since its entries act on both.
        if (Host.Devices.WasPressed(Key.F2) && (panel is { ActiveSelf: true } || (_players.IsPlayerReady && !_game.IsLoading)))
        {
            OnToggle();
        }

        if (Time.RealNow - _titled > SecondsBetweenTitles)
        {
            WriteTitle();
        }
    }

    private void Refresh()
    {
        // Spares the work of building every list for a panel that nobody sees.
        if (panel is not { ActiveSelf: true })
        {
            return;
        }

        // The toggles show what the switches hold now, which need not be what was last clicked
        // here.
        oneHitKillToggle?.SetSilently(_switches.IsOneHitKillOn);
        unlimitedHealthToggle?.SetSilently(_switches.IsHealthUnlimited);
        // A quest that is active is painted as current even if it also counts as done. Fill turns
        // to the page of the current entry; with 40 to a page, an active quest at index 45 brings
        // up page index 1, shown as 2. If several are active, the last one decides.
        quests?.Fill([.. AllQuests.Select(quest => new TestPages.Choice(quest.questId, () => ApplyQuestProgress(quest), _quests.IsQuestCompleted(quest.questId), _quests.IsQuestActive(quest.questId)))]);
        // Scenes come first, without the main menu, then the spots of the town's plan. Only a
        // scene can be current, so the page opens where the player's scene is listed.
        places?.Fill([
            .. _game.sceneDatabase?.AllScenes.OfType<SceneSO>().Where(static scene => !scene.IsMainMenu)
                .Select(scene => new TestPages.Choice(scene.sceneName.Replace('_', ' '), () => OnTeleport(scene), IsCurrent: SceneSO.IsSame(scene, _game.CurrentScene))) ?? [],
            .. _town.Places.questPlaces.Select(place => new TestPages.Choice(place.title, () => OnTeleport(place.name)))]);
        // Sorted by key, not by the translated name, so the order is the same in every language.
        // Costumes are left out because they go to the wardrobe through OnGrantClothes, not into
        // the inventory.
        things?.Fill([.. Host.Assets.KeysOf<ItemSO>().Order(StringComparer.Ordinal).Select(key => Host.Assets.Get<ItemSO>(key)).OfType<ItemSO>().Where(static item => item is not CostumeSO)
            .Select(item => new TestPages.Choice(item.GetDisplayName(Host.Texts), () => OnGrantThing(item)))]);
        WriteTitle();
    }

    /// <summary>The story in its order, then what is offered on the way, then what days bring.</summary>
    private IEnumerable<QuestSO> AllQuests =>
    [
        .. _quests.questDatabase?.AllQuests.OfType<QuestSO>() ?? [], .. _quests.sideQuestDatabase?.AllQuests.OfType<QuestSO>() ?? [],
        .. World.Find<DailyQuestManager>()?.dailyQuestPool?.entries.Select(static entry => entry.quest).OfType<QuestSO>() ?? [],
    ];

    private void WriteTitle()
    {
        if (panel is not { ActiveSelf: true })
        {
            return;
        }

        // Set on every write, also on those from Tell and Refresh, so the next timed one comes a
        // full interval later.
        _titled = Time.RealNow;
        title?.Text = $"{_quests.GetPriorityActiveQuest()?.questId ?? "no quest"}  ·  {_players.PlayerManager?.Name} {_players.GetComponent<PlayerStats>()?.CurrentLevel}  ·  day {_time.CurrentDay}, {_time.GetFormattedTime()}";
        // Only the first line of each entry is kept, so a message with a long stack trace still
        // takes a single row of the three.
        log?.Text = string.Join("\n", Host.Log.Lines.TakeLast(LogLines).Select(static line => line.Text.Split('\n')[0]));
        foreach ((Button? button, TimeOfDay period) in _hours)
        {
            if (button != null)
            {
                // A part of the day is never done, only current or not, so the button is either
                // yellow or off.
                TestPages.Paint(button.Object, false, period == _time.CurrentTimeOfDay);
            }
        }
    }
}
