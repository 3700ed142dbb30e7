/*
 * Shows two ranking boards and plays out what has changed since the player last looked. OnEnable
 * loads the values and ranks he last saw into _seen and opens the asked board; Show reads the
 * board afresh, fills chalk rows or planks, then the envelopes with the rewards, and sets the
 * focus last, because that goes by the state of their buttons. The first Show of a board in one
 * opening animates from _seen, later ones draw the end state at once. OnDisable writes the present
 * standing back for the boards that were shown.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.UI.Menus;

/// <summary>
/// The town's two boards: the gangs in chalk, the fighters on painted planks. What has changed since the player last looked happens
/// before his eyes: his number counts up, and who has risen is hung higher. The world stands still meanwhile.
/// </summary>
public sealed class LeaderboardScreen : Component
{
    /// <summary>
    /// Seconds. On the planks the old number stands for 0.45 and counts for 0.6; only then, after
    /// 1.05, do they slide for 0.35.
    /// </summary>
    private const float GangCount = 1.2f, FighterCount = 0.6f, Swap = 0.35f, BeforeCount = 0.45f;

    /// <summary>The own plank hangs further out.</summary>
    private const float OwnAside = 24f;

    /// <summary>Of a long list the head is shown, and whoever stands around the player.</summary>
    private const int Head = 3, Below = 1;

    private const string OwnPlank = "#F6C344", Chalk = "#EEF0E4", Ink = "#15181F", Others = "#4E7F95", Own = "#D8434A";

    public Button? backBtn;
    public Tabs? tabs;
    public Label? weekText;
    public Label? keysText;
    public Rectangle? lines;
    public Rectangle? planks;
    public List<SceneObject> envelopes = [];

    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private GangLeaderboardServiceImpl _gangBoard = null!;
    [Inject] private LeaderboardServiceImpl _fighterBoard = null!;
    [Inject] private WeeklyLeaderboardServiceImpl _weeks = null!;
    [Inject] private LeaderboardRewards _rewards = null!;

    /// <summary>
    /// One dictionary for both boards, keyed by Line.Id. Nothing changes it between OnEnable and
    /// closing, so the comparison holds while he goes from tab to tab.
    /// </summary>
    private readonly Dictionary<string, (int Value, int Rank)> _seen = [];
    private readonly HashSet<LeaderboardKind> _counted = [];
    /// <summary>
    /// Place and colour of each plank as laid out, taken before anything slides or is painted, so
    /// that ShowPlanks has a fixed point to return to.
    /// </summary>
    private (Vector2 Place, Color Color)[] _hooks = [];

    /// <summary>What both boards say of somebody.</summary>
    private sealed record Line(string Id, string Name, int Value, int Rank, bool IsOwn, string Picture, Color Color);

    /// <summary>
    /// The tab's index is cast straight to the enum, so the order of the tabs has to match its
    /// values; without tabs it is 0.
    /// </summary>
    private LeaderboardKind Board => (LeaderboardKind)Math.Clamp(tabs?.Chosen ?? 0, 0, 1);

    protected override void OnWake()
    {
        _hooks = [.. (planks?.Children ?? []).Select(static plank => (((Rectangle)plank).Offset, plank.Object.Get<Image>()!.Color))];
        backBtn?.Clicked.Add(() => _screens.Close(Screens.Boards));
        tabs?.Changed.Add(_ => Show());
        for (int i = 0; i < envelopes.Count; i++)
        {
            int place = i + 1;
            ButtonOf(place)?.Clicked.Add(() => Claim(place));
        }
    }

    protected override void OnEnable()
    {
        _weeks.SyncWeek();
        _game.SetPaused(true);
        Host.Texts.LanguageChanged += Translate;
        foreach (SaveModule_Gangs.SeenEntry entry in _saves.GetSaveData()?.Gangs.seen ?? [])
        {
            _seen[entry.id] = (entry.value, entry.rank);
        }

        // Only the own line is added, and only if nothing was known of it: value 0 and the last
        // rank. On a board of 10 where the player is now 7th, he counts up from 0 and is shown as
        // climbed by 3. Each board needs a line of his own for this.
        foreach (List<Line> board in new[] { LeaderboardKind.Individual, LeaderboardKind.Gang }.Select(board => Read(board).ToList()))
        {
            // Whoever looks for the first time has come from nothing.
            _seen.TryAdd(board.Find(static line => line.IsOwn)!.Id, (0, board.Count));
        }

        _counted.Clear();
        LeaderboardKind asked = _screens.PageOf<LeaderboardKind>(Screens.Boards);
        if (Board == asked)
        {
            Show();
        }
        else
        {
            tabs?.Choose((int)asked);
        }

        _audio.PlaySFX("ui_open");
    }

    protected override void OnDisable()
    {
        _game.SetPaused(false);
        Host.Texts.LanguageChanged -= Translate;
        if (_saves.GetSaveData()?.Gangs.seen is { } seen)
        {
            // A board that he hasn't looked at keeps its news.
            foreach (Line line in _counted.SelectMany(Read))
            {
                // The old entry goes first, so that the save holds a single one for each id.
                seen.RemoveAll(entry => entry.id == line.Id);
                seen.Add(new SaveModule_Gangs.SeenEntry { id = line.Id, value = line.Value, rank = line.Rank });
            }
        }
    }

    private void Translate(int language) => Show();

    private void Show()
    {
        // True only the first time a board is shown in this opening; a claim, a new language or a
        // return to the tab draws it again without the animation.
        bool isNew = _counted.Add(Board);
        List<Line> all = [.. Read(Board)];
        string week = "BOARD_WEEK_" + Board.ToString().ToUpperInvariant();
        weekText?.Text = $"{(_weeks.DaysLeft > 1 ? Host.Texts.Get(week, values: [_weeks.DaysLeft]) : Host.Texts.Get(week + "_LAST"))}\n{Host.Texts.Get("BOARD_WHERE_" + Board.ToString().ToUpperInvariant())}";
        if (Board == LeaderboardKind.Gang)
        {
            ShowChalk(all, isNew);
        }
        else
        {
            ShowPlanks(all, isNew);
        }

        // Envelope 1 takes the first line, and so on, so the board must have at least as many
        // lines as there are envelopes.
        for (int place = 1; place <= envelopes.Count; place++)
        {
            ShowEnvelope(place, all[place - 1]);
        }

        FocusEnvelope();
    }

    private IEnumerable<Line> Read(LeaderboardKind board)
    {
        if (board == LeaderboardKind.Gang)
        {
            GangProfileSO[] profiles = [.. Host.Assets.KeysOf<GangProfileSO>().Select(key => Host.Assets.Get<GangProfileSO>(key)!)];
            return _gangBoard.GetGangLeaderboard().Select(row => new Line(row.Gang.BoardId, row.Gang.DisplayName, row.Gp, row.CurrentRank, row.IsPlayerGang, row.Gang.Faction.ToString(),
                Array.Find(profiles, profile => profile.emblemSprite == row.Gang.Faction.ToString())?.factionColor ?? Color.Parse(Others)));
        }

        // The player's line has a fixed id, so that his last standing is found again whatever
        // row.Id is; row.Id still looks up the picture.
        return _fighterBoard.GetLeaderboard().Select(row => new Line(row.IsPlayer ? "player" : row.Id, row.DisplayName, row.RepTotal, row.CurrentRank, row.IsPlayer,
            Host.Assets.Get<CharacterBaseStats>(row.Id)?.characterSprite ?? row.Id, Color.Parse(row.IsPlayer ? Own : Others)));
    }

    private void ShowChalk(List<Line> all, bool isNew)
    {
        for (int i = 0; i < lines?.ChildCount; i++)
        {
            SceneObject row = lines.Children[i].Object;
            Line line = all[i];
            row.Transform.Find("Own")?.Object.SetActive(line.IsOwn);
            Color color = Color.Parse(line.IsOwn ? Ink : Chalk);
            Write(row, "Rank", line.Rank.ToString(), color);
            Write(row, "Name", line.Name, color);
            Write(row, "Move", MoveOf(line), color);

            // The old number can still be read where it was wiped.
            bool hasChanged = _seen.TryGetValue(line.Id, out (int Value, int Rank) before) && before.Value != line.Value && before.Value > 0;
            // An old value of 0 counts as unchanged here, so whoever looks for the first time sees
            // no struck-out number.
            Write(row, "Old", hasChanged ? $"<s>{_interface.Number(before.Value)}</s>" : "", color.WithAlpha(line.IsOwn ? 0.5f : 0.33f));
            Write(row, "Value", _interface.Number(line.Value), color);
            if (row.GetBelow<Emblem>(true) is { } mark)
            {
                (mark.Sign, mark.Color) = (line.Picture, line.IsOwn ? Color.Parse("#A3202C") : color);
            }

            // After Write, which stops tweens and sets the final number; the other way round the
            // count would be stopped as it starts.
            if (isNew && line.IsOwn)
            {
                CountUp(row, line, GangCount);
            }
        }
    }

    private void ShowPlanks(List<Line> all, bool isNew)
    {
        List<Line> shown = Around(all, _hooks.Length);

        // Before anybody moves they hang as they did when he last looked.
        List<Line> before = [.. shown.OrderBy(line => _seen.TryGetValue(line.Id, out (int Value, int Rank) seen) ? seen.Rank : line.Rank)];
        for (int i = 0; i < _hooks.Length; i++)
        {
            var plank = (Rectangle)planks!.Children[i];
            plank.Object.SetActive(i < shown.Count);
            if (i >= shown.Count)
            {
                continue;
            }

            Line line = shown[i];
            SceneObject row = plank.Object;
            // The others get their hook's colour back, as this plank may have been the player's at
            // the last Show.
            row.Get<Image>()!.Color = line.IsOwn ? Color.Parse(OwnPlank) : _hooks[i].Color;
            Portrait portrait = row.GetBelow<Portrait>(true)!;
            (portrait.Person, portrait.Backing) = (line.Picture, line.Color);
            Write(row, "Rank", line.Rank.ToString());
            Write(row, "Name", line.Name);
            Write(row, "Move", MoveOf(line));
            Write(row, "Value", _interface.Number(line.Value));
            Vector2 aside = new(line.IsOwn ? -OwnAside : 0f, 0f), place = _hooks[i].Place + aside;
            // Where the line stood among those shown. If the player was fifth and is third now,
            // old is 4 and i is 2: his plank starts at the fifth hook and slides up to the third.
            int old = before.IndexOf(line);
            // A slide still running would overwrite the offset set next.
            plank.KillTweens();
            plank.Offset = isNew ? _hooks[old].Place + aside : place;
            if (isNew && old != i)
            {
                plank.SlideTo(place, Swap).After(BeforeCount + FighterCount);
            }

            if (isNew && line.IsOwn)
            {
                CountUp(row, line, FighterCount);
            }
        }
    }

    /// <summary>The first of them, or the first three and those around the player.</summary>
    private static List<Line> Around(List<Line> all, int room)
    {
        int own = all.FindIndex(static line => line.IsOwn);
        if (own < room || all.Count <= room)
        {
            return [.. all.Take(room)];
        }

        // With 20 lines, room for 6 and the player 12th, own is 11 and last is 13: the first 3 are
        // followed by the 11th, 12th and 13th. If he stands last, the two above him come before
        // him. As own is at least room here, nobody is listed twice.
        int last = Math.Min(all.Count, own + 1 + Below);
        return [.. all.Take(Head), .. all.Skip(last - (room - Head)).Take(room - Head)];
    }

    private string MoveOf(Line line)
    {
        // A smaller rank is better, so from 8 to 5 is 3 up and from 5 to 8 is 3 down; a line not
        // seen before gives an empty text.
        int climbed = _seen.TryGetValue(line.Id, out (int Value, int Rank) before) ? before.Rank - line.Rank : 0;
        return climbed == 0 ? "" : $"<sprite name=\"caret-{(climbed > 0 ? "up" : "down")}\"> {Math.Abs(climbed)}";
    }

    private void CountUp(SceneObject row, Line line, float seconds)
    {
        if (!_seen.TryGetValue(line.Id, out (int Value, int Rank) before) || before.Value == line.Value || row.Transform.Find("Value")?.Object.Get<Label>() is not { } label)
        {
            return;
        }

        float shown = before.Value;
        // Write has already put the new number there, so the old one is set back at once and
        // stands through the wait before the count.
        label.Text = _interface.Number(before.Value);
        Host.Tweens.Value(label, "count", () => shown, value =>
        {
            shown = value;
            label.Text = _interface.Number((long)MathF.Round(value));
        }, line.Value, seconds).WithEase(EaseKind.OutCubic).After(BeforeCount);
        Host.Tweens.Call(label, BeforeCount, () => _audio.PlaySFX("ScoreCount"));
    }

    private void ShowEnvelope(int place, Line holder)
    {
        SceneObject envelope = envelopes[place - 1];
        Write(envelope, "Name", holder.Name);
        // Without a reward for this place, text and picture stay as they were. A costume gives its
        // own name and icon; otherwise the amount is written, say +500, with a coin for gold and a
        // gem for anything else.
        if (_rewards.GetReward(place) is { } reward)
        {
            CostumeSO? costume = _rewards.CostumeOf(reward);
            Write(envelope, "Reward", costume?.GetDisplayName(Host.Texts) ?? $"+{_interface.Number(reward.amount)}");
            envelope.Transform.Find("Gem")!.Object.Get<Image>()!.PictureName = costume?.itemIcon?.Name ?? (reward.type == CurrencyType.Gold ? "coin" : "gem");
        }

        foreach (string part in (ReadOnlySpan<string>)["Seal", "Flap"])
        {
            envelope.Transform.Find(part)!.Object.Get<Image>()!.Color = holder.Color;
        }

        Emblem mark = envelope.GetBelow<Emblem>(true)!;
        Portrait portrait = envelope.GetBelow<Portrait>(true)!;
        bool isGang = Board == LeaderboardKind.Gang;
        mark.Object.SetActive(isGang);
        portrait.Object.SetActive(!isGang);
        if (isGang)
        {
            mark.Sign = holder.Picture;
        }
        else
        {
            (portrait.Person, portrait.Backing) = (holder.Picture, holder.Color);
        }

        bool isTaken = _rewards.IsClaimed(Board, place);
        Button button = ButtonOf(place)!;
        button.Interactable = !isTaken;
        // A reward opens to its place or a better rank: at rank 3 envelope 3 is open, while 1 and
        // 2 are locked. A locked one stays interactable, a taken one doesn't, and FocusEnvelope
        // relies on the difference.
        button.LockReason = !isTaken && place < _rewards.RankOn(Board) ? Host.Texts.Get("BOARD_ONLY", values: [place]) : null;
        Label caption = button.Object.GetBelow<Label>()!;
        caption.Text = button.LockReason != null ? "<sprite name=\"lock\"> " + button.LockReason : Host.Texts.Get(isTaken ? "BOARD_TAKEN" : "BOARD_CLAIM");
        caption.Tone = button.LockReason != null ? Tone.Warning : isTaken ? Tone.Mute : Tone.OnPlate;
    }

    private void Claim(int place)
    {
        if (_rewards.Claim(Board, place) != null)
        {
            _audio.PlaySFX("Coin");
            Show();
        }
    }

    /// <summary>The first one that he may open, else the first.</summary>
    private void FocusEnvelope()
    {
        Button[] buttons = [.. Enumerable.Range(1, envelopes.Count).Select(place => ButtonOf(place)!)];
        // An open reward comes first, then a locked one that isn't taken, and the back button when
        // all are taken.
        Button? first = Array.Find(buttons, static button => button is { Interactable: true, IsLocked: false }) ?? Array.Find(buttons, static button => button.Interactable) ?? backBtn;
        Get<Screen>()!.First = first;
        keysText?.Bind(first is { IsLocked: false } && first != backBtn ? "KEYS_BOARD" : "KEYS_BOARD_SHUT");
        if (_interface.IsFocusSeen)
        {
            first?.Focus();
        }
    }

    private Button? ButtonOf(int place) => envelopes[place - 1].Transform.Find("Claim")?.Object.Get<Button>();

    private static void Write(SceneObject row, string part, string text, Color? color = null)
    {
        if (row.Transform.Find(part)?.Object.Get<Label>() is { } label)
        {
            // Stops a count still running on this label, which would write over the new text.
            label.KillTweens();
            label.Text = text;
            label.Color = color ?? label.Color;
        }
    }
}
