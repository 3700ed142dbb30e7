using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Minigames.Till;

/// <summary>
/// A shift at the till: everybody pays with odd money, and gets back what he has given too much. It lasts until the player has
/// had enough; a hundredth of the takings is his, as long as there is something in the purse for wages.
/// </summary>
public sealed class CashierMiniGameUI : Component
{
    /// <summary>Time for the last word of whoever has been served, and for that of whoever has got wrong change.</summary>
    private const float BetweenCustomers = 1.25f, Complains = 3f;

    /// <summary>So many see the change on the receipt; afterwards one has to lift the flap.</summary>
    private const int OpenFlaps = 3;

    /// <summary>Fewer are no shift, whoever asks for one.</summary>
    private const int LeastCustomers = 3;

    /// <summary>Whoever has done a shift has earned something, however he reckons: his noodles if somebody has sent him for it.</summary>
    private const int LeastWage = 100, LeastForSent = 300;

    private const int Waiting = 2;

    /// <summary>Each customer takes so much of the day.</summary>
    private const double Hours = 1.0 / 3.0;

    /// <summary>Where he looks from behind the till, as a share of the customer's height, and how long he takes to bend down.</summary>
    private const float Eyes = 0.88f, BendSeconds = 0.5f;
    private static readonly string[] s_noteKeys = ["Answer1", "Answer2", "Answer3", "Answer4", "Answer5"];
    private const string Keeper = "kokohalim", Goods = "goods", Remarks = "till_remarks", Purse = "till_purse", Overtime = "till_overtime";

    public Rectangle? panel;
    public Rectangle? receipt;
    public Label? goodsText;
    public Label? receivedText;
    public Label? totalText;
    public Label? changeText;
    public Label? giveText;
    public Label? dailyRevenueText;
    public Label? customerCountText;
    public Label? hourText;
    public Label? remarkText;
    public Label? soldText;

    /// <summary>The buttons of the notes and coins, from the smallest.</summary>
    public List<Button> noteButtons = [];
    public Button? resetButton;
    public Button? okButton;
    public Button? endGameButton;

    /// <summary>Lies over the change; it shows it while it is held.</summary>
    public Button? flap;
    public SceneObject? flapCover;
    public MoneyDish? dish;

    public Rectangle? bubble;
    public Label? bubbleText;

    /// <summary>What the shop's owner whispers, quite loudly.</summary>
    public SceneObject? whisper;
    public Label? whisperText;

    public SceneObject? miniGameCamera;
    public TillQueue? line;
    public float animationDuration = 0.4f;

    [Inject] private UserInterface _interface = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private Purses _purses = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly Queue<TillCustomer> _waiting = [];
    private Queue<TillCustomer> _others = [];
    private List<TalkRow> _goods = [];
    private TalkScript? _questWords;
    private TillCustomer? _customer;
    private TalkRow? _bought;
    private TalkRow? _said, _whispered;
    private ActionMap _keys = null!;
    private Screen? _screen;
    private bool _isOver, _isFlapUp, _isPad;

    /// <summary>Whether a quest has sent him, and goes on once that shift is done.</summary>
    private bool _isSent;
    private long _openedIn;
    private int _lastNote;

    /// <summary>Where words about the money come to rest, also when the next begin before.</summary>
    private Vector2? _flownTo;

    /// <summary>The day on which the shift began, and what the purse held for it.</summary>
    private int _day, _purse;

    public CashierShift? Shift { get; private set; }

    /// <summary>What the player takes home.</summary>
    public int Wage => Math.Min(IsOutOfKindness ? Least : Shift?.Wage ?? 0, _purse);

    private int Least => _isSent ? LeastForSent : LeastWage;

    private bool IsOutOfKindness => Shift is { Served: >= LeastCustomers } shift && shift.Wage < Least;

    public double ClosedAt { get; private set; } = double.NegativeInfinity;

    /// <summary>Whether the change can be read: nobody needs to reckon.</summary>
    public bool IsFlapUp => Shift is { Customers: <= OpenFlaps } || flap is { IsPressed: true } || _keys["Peek"].IsDown;

    /// <summary>Begins a shift. While one runs nothing happens.</summary>
    public void Open()
    {
        if (Object.IsActive)
        {
            return;
        }

        Object.SetActive(true);
        _uiRegistry.ShowPlayerHUD(false);
        miniGameCamera?.SetActive(true);
        _isOver = false;
        _openedIn = Time.FrameNumber;
        _questWords = FindQuestWords();
        _isSent = _quests.OpenObjectives(ObjectiveType.CompleteJob, _time.CurrentTimeOfDay).Any();
        _goods = _talks.Find(Goods)?.Rows ?? [];
        panel?.ScaleTo(1f, animationDuration).From(new Vector3(0.9f)).WithEase(EaseKind.OutBack);
        StartNewGame();
    }

    public void StartNewGame()
    {
        Shift = new CashierShift(Host.Chance);
        (_day, _purse) = (_time.CurrentDay, _purses.WageLeft);
        line?.Clear();
        _waiting.Clear();
        while (_waiting.Count < Waiting)
        {
            Fetch();
        }

        CallNext();
    }

    public void AddChange(int amount)
    {
        if (Shift?.Add(amount) != true)
        {
            return;
        }

        _lastNote = Math.Max(0, noteButtons.IndexOf(GetButtonForAmount(amount)!));
        _audio.PlaySFX("Coin");
        GetButtonForAmount(amount)?.Transform.PunchScale(0.1f, 0.2f, 5f, 0.5f);
        ShowGiven();
    }

    public void ResetChange()
    {
        if (Shift is { IsServing: true, Given: > 0 } shift)
        {
            shift.TakeBack();
            giveText?.Transform.Shake(10f, 0.3f);
            ShowGiven();
        }
    }

    public void SubmitChange()
    {
        if (Shift is { IsServing: true, Given: 0, Change: > 0 })
        {
            // Nobody holds out an empty dish: that was one press too many.
            _audio.PlaySFX("Wrong");
            giveText?.Transform.Shake(10f, 0.3f);
            FlyUp(Host.Texts.Get("TILL_NOTHING"), Tone.WorseOnSheet);
            return;
        }

        if (_isOver || Shift?.Submit() is not { } isRight)
        {
            return;
        }

        if (isRight)
        {
            _audio.PlaySFX("TillOpen");
            okButton?.Transform.PunchScale(0.2f, 0.3f, 5f, 0.5f);
            FlyUp("+" + Rupiah(Shift.Price), Tone.BetterOnSheet);
        }
        else
        {
            _audio.PlaySFX("Wrong");
            receipt?.Shake(15f, 0.3f);
            int missing = Shift.Change - Shift.Given;
            FlyUp(Host.Texts.Get(missing > 0 ? "TILL_SHORT" : "TILL_TOO_MUCH", values: [_interface.Number(Math.Abs(missing))]), Tone.WorseOnSheet);
        }

        SetUsable(false);
        ShowTakings();
        _time.Spend(Hours);
        _money.Owed = Wage;
        _purses.NoteWage(_day, Purses.DailyWage - _purse + Wage);
        _saves.SaveSoon();
        Let(_customer, isRight ? _customer?.IsPleased : _customer?.IsCheated);
        Run(GoOn(isRight ? BetweenCustomers : Complains));
    }

    /// <summary>Pays the wage and closes the till, once.</summary>
    public void EndGame()
    {
        if (_isOver || Shift is not { } shift)
        {
            return;
        }

        _isOver = true;
        SetUsable(false);
        _money.Owed = 0;
        _money.AddCurrency(CurrencyType.Gold, Wage);
        bool isShift = shift.Served >= LeastCustomers;
        _uiRegistry.ShowMessageDialog(Host.Texts.Get(!isShift ? "TILL_TOO_SHORT" : Wage < shift.Wage ? "TILL_LAST" : IsOutOfKindness ? shift.Lost > 0 ? "TILL_LEAST_LOST" : "TILL_LEAST" : shift.Lost > 0 ? "TILL_OVER_LOST" : "TILL_OVER",
            values: [_interface.Number(shift.Revenue), _interface.Number(Wage), LeastCustomers, _interface.Number(shift.Lost)]), null);
        if (isShift)
        {
            _quests.OnCashierShiftWon();
        }

        _saves.SaveSoon();
        Run(Close());
    }

    public Button? GetButtonForAmount(int amount)
    {
        for (int i = 0; i < noteButtons.Count; i++)
        {
            if (CashierShift.Notes[i] == amount)
            {
                return noteButtons[i];
            }
        }

        return null;
    }

    protected override void OnWake()
    {
        _keys = _interface.Actions[Actions.Interface];
        _screen = Get<Screen>();
        for (int i = 0; i < noteButtons.Count; i++)
        {
            int note = CashierShift.Notes[i];
            noteButtons[i].Clicked.Add(() => AddChange(note));
        }

        resetButton?.Clicked.Add(ResetChange);
        okButton?.Clicked.Add(SubmitChange);
        endGameButton?.Clicked.Add(EndGame);
    }

    protected override void OnEnable() => Host.Texts.LanguageChanged += Translate;

    /// <summary>However it ends, nobody stays at a till that is gone, and nobody works for nothing.</summary>
    protected override void OnDisable()
    {
        Host.Texts.LanguageChanged -= Translate;
        if (!_isOver && Wage > 0)
        {
            _money.Owed = 0;
            _money.AddCurrency(CurrencyType.Gold, Wage);
        }

        _isOver = true;
        ClosedAt = Time.Now;
        Shift = null;
        line?.Clear();
        if (miniGameCamera.IsAlive())
        {
            miniGameCamera.SetActive(false);
        }

        _uiRegistry.ShowPlayerHUD(true);
    }

    protected override void OnFrame()
    {
        if (Shift == null || _isOver)
        {
            return;
        }

        TakeUp(_interface.Actions.Scheme == InputScheme.Gamepad);

        // The press that took over the till is not also the first change.
        if (_interface.TopScreen == _screen && Time.FrameNumber > _openedIn + 1)
        {
            for (int i = 0; i < noteButtons.Count; i++)
            {
                Press(s_noteKeys[i], noteButtons[i]);
            }

            Press("Give", okButton);
            Press("TakeBack", resetButton);
        }

        if (IsFlapUp != _isFlapUp)
        {
            _isFlapUp = !_isFlapUp;
            ShowGiven();
        }
    }

    /// <summary>Keys have a note each, so only a gamepad needs something to point with, and only while somebody waits for his change.</summary>
    private void TakeUp(bool isPad)
    {
        if (isPad != _isPad)
        {
            _isPad = isPad;
            noteButtons.ForEach(note => note.Transform.Find("Key")?.Object.SetActive(!isPad));
        }

        bool points = isPad && Shift!.IsServing;
        if (_screen != null && _screen.TakesFocus != points)
        {
            _screen.TakesFocus = points;
            _interface.SetFocus(points ? noteButtons[_lastNote] : null);
        }
    }

    private void Press(string action, Button? button)
    {
        if (_keys[action].WasPressed)
        {
            button?.Click();
        }
    }

    /// <summary>The quest that wants a shift may have words of its own for its first customers: when=customer1 in any of its calls.</summary>
    private TalkScript? FindQuestWords()
    {
        foreach ((RuntimeQuest quest, _) in _quests.OpenObjectives(ObjectiveType.CompleteJob, _time.CurrentTimeOfDay))
        {
            if (_talks.All.FirstOrDefault(talk => talk.Quest == quest.questId && talk.Rows.Exists(static row => row.When == "customer1")) is { } words)
            {
                return words;
            }
        }

        return null;
    }

    private IEnumerator GoOn(float after)
    {
        yield return Wait.Seconds(after);
        if (_isSent && Shift is { Served: >= LeastCustomers })
        {
            EndGame();
        }
        else if (!_isOver)
        {
            CallNext();
        }
    }

    private IEnumerator Close()
    {
        bubble?.Object.SetActive(false);
        whisper?.SetActive(false);
        line?.Dismiss();
        panel?.ScaleTo(0.9f, animationDuration).WithEase(EaseKind.InBack);
        yield return Wait.UnscaledSeconds(animationDuration);
        Object.SetActive(false);
    }

    /// <summary>Whoever joins the line. A quest may send somebody of its own, who then pays with its words.</summary>
    private void Fetch()
    {
        int number = Shift!.Customers + _waiting.Count + 1;
        if (_questWords?.Rows.Find(row => row.When == $"customer{number}" && row.Who != Keeper) is { } own)
        {
            _waiting.Enqueue(new TillCustomer(own.Who, own, null, _questWords.Rows.Find(row => row.When == $"customer{number}_no")));
        }
        else
        {
            if (_others.Count == 0)
            {
                _others = TillCustomer.Gather(_talks, Host.Chance);
            }

            if (!_others.TryDequeue(out TillCustomer? next))
            {
                next = new TillCustomer("", null, null, null);
            }

            _waiting.Enqueue(next);
        }

        if (_talks.People.GetValueOrDefault(_waiting.Last().Who) is { } person)
        {
            line?.Join(person.Body);
        }
    }

    private void CallNext()
    {
        line?.Dismiss();
        Fetch();
        _customer = _waiting.Dequeue();
        line?.Call();
        LookAtFace();
        TalkRow? before = _bought;
        _bought = FindOwnGoods(Shift!.Customers + 1, out int least, out int most);
        Shift.Call(least, most);
        _audio.PlaySFX("TillBeep");
        _bought ??= FindGoods(Shift.Price, before);
        SetUsable(true);
        _isFlapUp = IsFlapUp;
        ShowCustomer();
        Let(_customer, _customer.Pays);
        Whisper(_questWords?.Rows.Find(row => row.Who == Keeper && row.When == $"customer{Shift.Customers}") ?? (Wage == _purse ? WhyEmpty() : Shift.Customers == LeastCustomers + 1 ? TellOvertime() : null));
    }

    /// <summary>Whoever has done his shift may go; nobody stays because he doesn't know it.</summary>
    private TalkRow? TellOvertime()
    {
        endGameButton?.Transform.PunchScale(0.2f, 0.5f, 5f, 0.5f);
        return _talks.Find(Overtime)?.Rows.FirstOrDefault();
    }

    /// <summary>Nobody works for nothing without knowing it.</summary>
    private TalkRow? WhyEmpty() => _talks.Find(Purse)?.Rows.Find(row => row.When == (_purses.HasPaidDays ? "date" : "today"));

    /// <summary>Short people have faces, too.</summary>
    private void LookAtFace()
    {
        if (miniGameCamera != null && line?.First?.Object.Get<ClipPlayer>() is { } body)
        {
            Vector3 place = miniGameCamera.Transform.Position;
            miniGameCamera.Transform.MoveTo(place with { Y = line.Transform.Position.Y + body.Height * Eyes }, BendSeconds).WithEase(EaseKind.OutCubic);
        }
    }

    /// <summary>What the quest says that this one buys, and between which prices that lies.</summary>
    private TalkRow? FindOwnGoods(int customer, out int least, out int most)
    {
        (least, most) = (CashierShift.LeastPrice, CashierShift.MostPrice);
        string who = $"customer{customer}";
        TalkRow? own = _questWords?.Rows.Find(row => row.Kind == TalkRowKind.Text && row.Who.Split(' ')[0] == who);
        if (own?.Who.Split(' ') is [_, var from, var to])
        {
            (least, most) = (int.Parse(from), int.Parse(to));
        }

        return own;
    }

    /// <param name="before">What the last one has bought: two in a row don't want the same.</param>
    private TalkRow? FindGoods(int price, TalkRow? before)
    {
        List<TalkRow> fitting = _goods.FindAll(row => row.Who.Split(' ') is [var least, var most] && price >= int.Parse(least) && price <= int.Parse(most));
        if (fitting.Count > 1 && before != null)
        {
            fitting.Remove(before);
        }

        return fitting.Count > 0 ? Host.Chance.Pick(fitting) : null;
    }

    private void Let(TillCustomer? customer, TalkRow? line)
    {
        _said = line;
        bubble?.Object.SetActive(customer != null && line != null);
        bubbleText?.Text = Read(line);
        if (customer != null && line != null)
        {
            _audio.PlaySFX("ButtonPop");
        }
    }

    private void Whisper(TalkRow? line)
    {
        _whispered = line;
        whisper?.SetActive(line != null);
        whisperText?.Text = Read(line);
    }

    private void Translate(int language)
    {
        if (Shift != null)
        {
            ShowCustomer();
            bubbleText?.Text = Read(_said);
            whisperText?.Text = Read(_whispered);
        }
    }

    private void ShowCustomer()
    {
        goodsText?.Text = Read(_bought);
        receivedText?.Text = Rupiah(Shift!.Payment);
        totalText?.Text = Rupiah(Shift!.Price);
        customerCountText?.Text = Host.Texts.Get(Shift!.Customers > LeastCustomers ? "TILL_OVERTIME" : "TILL_CUSTOMER", values: [Shift.Customers, LeastCustomers]);
        hourText?.Text = _time.GetFormattedTime();
        ShowTakings();
        ShowGiven();
    }

    private void ShowTakings()
    {
        dailyRevenueText?.Text = Rupiah(Shift!.Revenue);
        int rights = Shift!.Rights;
        remarkText?.Text = Read(_talks.Find(Remarks)?.Rows.FindLast(row => int.Parse(row.When) <= rights));
    }

    private void ShowGiven()
    {
        flapCover?.SetActive(!_isFlapUp);
        changeText?.Text = _isFlapUp ? Rupiah(Shift!.Change) : Host.Texts.Get("TILL_PEEK");
        giveText?.Text = Rupiah(Shift!.Given);
        giveText?.Tone = _isFlapUp && Shift!.Given == Shift.Change ? Tone.BetterOnSheet : Tone.Ink;
        dish?.Show(Shift!.Given);
    }

    /// <summary>What has come in rises from the dish, or what was wrong with the change.</summary>
    private void FlyUp(string words, Tone tone)
    {
        if (soldText != null)
        {
            (soldText.Text, soldText.Tone) = (words, tone);
            soldText.Object.SetActive(true);
            Vector2 above = _flownTo ??= soldText.Rectangle.Offset;
            soldText.Rectangle.SlideTo(above, 0.9f).From(above - new Vector2(0f, 90f)).WithEase(EaseKind.OutCubic);
            soldText.FadeTo(0f, tone == Tone.WorseOnSheet ? Complains : BetweenCustomers).From(1f).WithEase(EaseKind.InCubic);
        }
    }

    private void SetUsable(bool usable)
    {
        foreach (Button note in noteButtons)
        {
            note.Interactable = usable;
        }

        resetButton?.Interactable = usable;
        okButton?.Interactable = usable;
    }

    private string Read(TalkRow? row) => row == null || row.Texts.Length == 0 ? "" : row.Texts[Math.Min(Host.Texts.Language, row.Texts.Length - 1)].Text;

    private string Rupiah(int amount) => "Rp " + _interface.Number(amount);
}
