/*
 * Shows the daily rewards and hands out today's, keeping the game paused while it is enabled.
 * DailyLoginRewardManager holds the day, the claims and the rewards; UpdateUI reads them afresh on
 * opening, after a claim and when the language changes, and passes them to the day items. A
 * successful Take starts the flight to the purse, redraws and then calls for an advertisement.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy.Advertising;
using Corvane.Game.Kiosk;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.UI.Goods;

/// <summary>The open fridge: seven days on its shelves, and one button for today's.</summary>
public sealed class DailyLoginPanel : Component
{
    /// <summary>Aunt Wulan's notes, one after each quest of the story.</summary>
    private const string Notes = "wulan_fridge";

    private const int Flying = 5;

    private const float FlightSeconds = 0.4f, BetweenFlights = 0.04f, FlightSize = 64f, FlickerSeconds = 0.07f;

    /// <summary>Where in the purse the gems stand: so many widths right of its middle.</summary>
    private const float GemsAt = 0.38f;

    public List<DailyLoginDayItem> dayItems = [];

    /// <summary>Flickers once when the door opens.</summary>
    public Graphic? lamp;

    /// <summary>Where presents fly to.</summary>
    public Rectangle? purse;
    public Button? closeButton;
    public Button? takeButton;
    public Label? takeText;
    public Label? noteText;
    public Label? keysText;

    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private DailyLoginRewardManager _presents = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private AdsManager _ads = null!;

    protected override void OnWake()
    {
        closeButton?.Clicked.Add(() => _screens.Close(Screens.Fridge));
        takeButton?.Clicked.Add(Take);
        // Whichever day is clicked, Take claims the current one; Setup leaves a day's button
        // interactable only while that day is available.
        dayItems.ForEach(item => item.claimButton?.Clicked.Add(Take));
    }

    protected override void OnEnable()
    {
        _game.SetPaused(true);
        Host.Texts.LanguageChanged += Translate;
        _audio.PlaySFX("DoorOpen");
        lamp?.FadeTo(1f, FlickerSeconds).From(0.2f).Repeat(3);
        _presents.UpdateDailyLoginStatus();
        UpdateUI();
    }

    protected override void OnDisable()
    {
        _game.SetPaused(false);
        Host.Texts.LanguageChanged -= Translate;
    }

    private void Translate(int language) => UpdateUI();

    private void Take()
    {
        // GetCurrentDay counts from 1, the rewards and dayItems from 0: day 3 is index 2.
        int day = _presents.GetCurrentDay() - 1;
        if (_presents.ClaimReward(day))
        {
            // Has to come before UpdateUI, which puts the plate in place of the picture that Fly
            // copies.
            Fly(dayItems[day]);
            _audio.PlaySFX("Coin");
            UpdateUI();
            _ads.LoadAndShowAd();
        }
    }

    private void Fly(DailyLoginDayItem from)
    {
        if (purse == null || from.rewardIconImage is not { PictureName.Length: > 0 } present)
        {
            return;
        }

        for (int i = 0; i < Flying; i++)
        {
            Image one = purse.AddPicture(present.PictureName).Put(Pin.Center, 0f, 0f, FlightSize, FlightSize);
            one.Transform.Position = present.Transform.Position;
            // The slide starts from the offset that the line above gave by placing the copy over
            // the present. In a purse 200 wide it ends 76 right of the middle; the fifth copy
            // waits 0.16 seconds and lands after 0.56.
            one.Rectangle.SlideTo(new Vector2(purse.Width * GemsAt, 0f), FlightSeconds).From(one.Rectangle.Offset).After(i * BetweenFlights).Finally(one.Object.Destroy);
        }
    }

    private void UpdateUI()
    {
        // Ends at the first day without a reward; items from there on keep the look they had.
        for (int day = 0; day < dayItems.Count && _presents.GetRewardForDay(day) is { } reward; day++)
        {
            dayItems[day].Setup(day, reward, _presents.GetDailyLoginConfig()!.rewardIconConfig, _presents.GetClaimedDays()[day], _presents.CanClaimReward(day));
        }

        bool isOpen = _presents.CanClaimReward(_presents.GetCurrentDay() - 1);
        takeButton?.LockReason = isOpen ? null : Host.Texts.Get("FRIDGE_TOMORROW");
        takeText?.Action = isOpen ? "Submit" : "";
        takeText?.Text = takeButton?.LockReason ?? Host.Texts.Get("FRIDGE_TAKE");
        keysText?.Bind(isOpen ? "KEYS_FRIDGE" : "KEYS_FRIDGE_EATEN");
        noteText?.Text = GetNote() ?? Host.Texts.Get(isOpen ? "FRIDGE_NOTE" : "FRIDGE_NOTE_EATEN");
    }

    /// <summary>On the first day of a week she explains the shelves instead.</summary>
    private string? GetNote()
    {
        // The last finished quest in the order of the rows wins, whenever it was completed; a Who
        // of fridge_x asks for quest x. Day 1, a missing talk or no finished quest gives null, and
        // UpdateUI falls back to a general note.
        TalkRow? note = _presents.GetCurrentDay() == 1 ? null
            : _talks.Find(Notes)?.Rows.FindLast(row => row.Kind == TalkRowKind.Text && _quests.IsQuestCompleted(row.Who.Replace("fridge_", "")));
        // A language beyond the row's texts gets the last of them: language 5 with 3 texts reads
        // index 2.
        return note?.Texts[Math.Min(Host.Texts.Language, note.Texts.Length - 1)].Text;
    }
}
