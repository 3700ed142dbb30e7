/*
 * Shows the music game and decides nothing in it: RhythmGameManager hands in songs, scores and
 * results, and hangs its own methods on the buttons. OnFrame only winds the cassette and follows
 * the focus, so that the remark suits the song under it. Both remark labels are filled by Remark,
 * which keeps the last key in _remark so that Translate can look it up again in another language.
 * The words over the drums come from a small ring of labels that are used again and again.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Talk;

namespace Corvane.Game.Minigames.Songs;

/// <summary>What is seen of the music game: the list of songs, the carpet with its counters, and the mark. Maya speaks before and after.</summary>
public sealed class RhythmGameUI : Component
{
    private const string Remarks = "songs", NobodyPlayed = "none";
    private const int MostPopups = 8;
    private const float PopupRise = 70f, PopupWay = 90f, PunchSeconds = 0.22f;

    /// <summary>The carpet as a rule, and after a long row of hits.</summary>
    private static readonly Color s_playFieldNormal = new(1f, 1f, 1f, 0.922f), s_playFieldComboFull = new(1f, 0f, 0f, 0.922f);

    public SceneObject? playPanel;
    public RhythmRug? playFieldImage;
    public Cassette? cassette;
    public Label? cassetteText;
    public Label? scoreText;
    public SceneObject? comboPanel;
    public Label? comboText;
    public Label? accuracyText;
    public Image? comboBarFill;
    public int comboBarMax = 30;
    public Rectangle? popupLayer;
    public Template? judgmentPopupTemplate;
    public Button? stopButton;

    public SceneObject? loadingPanel;

    public SceneObject? songSelectPanel;
    public Rectangle? songListContainer;
    public Template? songButtonTemplate;
    public Button? songExitButton;
    public Label? songRemark;

    public SceneObject? resultPanel;
    public Label? resultScore;
    public Label? resultCombo;
    public Label? resultAccuracy;
    public Stamp? resultGrade;
    public Label? resultReward;
    public Label? resultRemark;
    public Button? backButton;
    public Button? retryButton;

    /// <summary>
    /// Set by the manager when it wakes.
    /// </summary>
    internal RhythmGameManager? manager;

    [Inject] private Talks _talks = null!;
    [Inject] private UserInterface _interface = null!;

    /// <summary>
    /// Ties each row's button to its song's id, by which OnFrame finds the remark for the focused
    /// row.
    /// </summary>
    private readonly List<(Button Button, string Song)> _songs = [];
    /// <summary>
    /// Filled one by one as words are first needed, then kept.
    /// </summary>
    private readonly Label[] _popups = new Label[MostPopups];
    /// <summary>
    /// The counters start at -1, which no score or combo should equal, so that even a first 0 is
    /// written out.
    /// </summary>
    private int _popup, _lastScore = -1, _lastCombo = -1;
    private Control? _lastFocus;
    private string _remark = "";

    public int ComboBarMax => comboBarMax;

    public Button? SongExitButton => songExitButton;

    public Button? BackButton => backButton;

    public Button? RetryButton => retryButton;

    /// <summary>Ends a song that runs.</summary>
    public Button? StopButton => stopButton;

    /// <summary>Lays out the songs; those that are still shut say how to open them.</summary>
    public void BuildSongList(IReadOnlyList<RhythmGameSO> songs, int unlocked, Action<int> select)
    {
        // Rows are built anew each time, so a song that has just opened gets its length and a
        // working button.
        foreach ((Button old, _) in _songs)
        {
            old.Object.Destroy();
        }

        _songs.Clear();
        for (int i = 0; i < songs.Count; i++)
        {
            // A copy for the click below. The loop variable is shared by all rounds, so with it
            // each button would select songs.Count.
            int index = i;
            SceneObject row = World.Copy(songButtonTemplate!, songListContainer, active: true);
            row.Transform.Find("Text")!.Object.Get<Label>()!.Text = songs[i].Title;
            // A locked row keeps the hint that its template carries.
            if (i < unlocked)
            {
                // Fractions are cut off: 200.7 seconds become 200 and read 3:20. A song without a
                // clip reads 0:00.
                int seconds = (int)(songs[i].song?.Length ?? 0f);
                row.Transform.Find("Hint")!.Object.Get<Label>()!.Text = $"{seconds / 60}:{seconds % 60:00}";
            }

            Button button = row.Get<Button>()!;
            button.Interactable = i < unlocked;
            button.Clicked.Add(() => select(index));
            _songs.Add((button, songs[i].SongId));
        }

        // Speaks of the last open song, the same one that ShowSongSelect focuses: with 3 songs and
        // 2 open, index 1.
        Remark(songRemark, songs[Math.Min(unlocked, songs.Count) - 1].SongId);
    }

    public void ShowSongSelect(bool show)
    {
        songSelectPanel?.SetActive(show);
        if (show)
        {
            // If no row can be chosen, FindLast gives an empty pair, its button is null and the
            // focus stays where it is.
            _songs.FindLast(static song => song.Button.Interactable).Button?.Focus();
        }
    }

    public void ShowLoading(bool show) => loadingPanel?.SetActive(show);

    /// <summary>Shows what one plays on, or puts it away.</summary>
    public void ShowSong(RhythmGameSO? song)
    {
        playPanel?.SetActive(song != null);
        cassetteText?.Text = song?.Title ?? "";
    }

    public void HideResult() => resultPanel?.SetActive(false);

    /// <param name="isLast">Whether one came for this song alone, and leaves after it.</param>
    public void ShowResult(int score, int maxCombo, float accuracy, string grade, bool hasPlayed, int experience, bool isLast)
    {
        resultPanel?.SetActive(true);
        resultScore?.Text = _interface.Number(score);
        resultCombo?.Text = $"x{maxCombo}";
        resultAccuracy?.Text = Percent(accuracy);
        // A reward of zero leaves the line blank.
        resultReward?.Text = experience > 0 ? $"<sprite name=\"star\"> +{_interface.Number(experience)}" : "";
        backButton?.Object.GetBelow<Label>()?.Bind(isLast ? "RHYTHM_LEAVE" : "RHYTHM_BACK");
        // Whoever hit nothing gets a remark of his own in place of the one for the grade.
        Remark(resultRemark, hasPlayed ? grade : NobodyPlayed);
        if (resultGrade != null)
        {
            // The word goes in before the stamp falls with it.
            resultGrade.Word = grade;
            resultGrade.Fall();
        }
    }

    public void SetScore(int score)
    {
        // Only a change is drawn, so repeated calls with one score do not restart the punch.
        if (score != _lastScore)
        {
            _lastScore = score;
            scoreText?.Text = _interface.Number(score);
            Punch(scoreText, 0.15f);
        }
    }

    public void SetCombo(int combo)
    {
        if (combo != _lastCombo)
        {
            // A single hit is not yet a row, so the panel appears from 2.
            comboPanel?.SetActive(combo > 1);
            comboText?.Text = $"x{combo}";
            // With a maximum of 30, a combo of 15 fills half and anything above 30 stays at full.
            // A maximum of 0 leaves the bar empty and avoids the division.
            comboBarFill?.Filled = comboBarMax > 0 ? Maths.Clamp01((float)combo / comboBarMax) : 0f;
            // Only a growing combo punches, and the comparison needs the old value, so _lastCombo
            // is written last.
            if (combo > _lastCombo && combo > 0)
            {
                Punch(comboText, 0.4f);
            }

            _lastCombo = combo;
        }
    }

    public void SetAccuracy(float accuracy) => accuracyText?.Text = Percent(accuracy);

    public void SetPlayFieldComboFull(bool full) => playFieldImage?.ColorTo(full ? s_playFieldComboFull : s_playFieldNormal, 0.25f);

    public void Burst(int lane) => playFieldImage?.Burst(lane);

    /// <summary>A word over the drum that was struck, or wasn't.</summary>
    public void SpawnJudgment(string word, Color color, Vector2 place)
    {
        // Goes round the ring: after slot 7 comes slot 0, and a ninth word takes over the label of
        // the first even if that is still fading.
        _popup = (_popup + 1) % MostPopups;
        Label popup = _popups[_popup] ??= World.Copy(judgmentPopupTemplate!, popupLayer, active: true).Get<Label>()!;
        Group group = popup.Object.Get<Group>()!;
        // Tweens left from the label's last word would go on pulling at its opacity, place and
        // size, so they end before these are set again.
        group.KillTweens();
        popup.Transform.KillTweens();
        group.Alpha = 1f;
        (popup.Text, popup.Color) = (word, color);
        Rectangle at = popup.Rectangle;
        at.Pivot = new Vector2(0.5f);
        // Anchored at the middle of the lower edge, from which PerspPoint also measures its
        // places.
        at.AnchorMin = at.AnchorMax = new Vector2(0.5f, 0f);
        at.Offset = place + new Vector2(0f, PopupRise);
        at.ScaleTo(1f, 0.16f).From(new Vector3(1.4f)).WithEase(EaseKind.OutBack);
        at.SlideTo(at.Offset + new Vector2(0f, PopupWay), 0.6f).WithEase(EaseKind.OutCubic);
        // The fade begins at 0.3 s and ends at 0.7 s, shortly after the slide has come to rest at
        // 0.6 s.
        group.FadeTo(0f, 0.4f).After(0.3f);
    }

    /// <summary>
    /// Passes on what the field holds at this moment; a manager set later does not reach the carpet
    /// from here.
    /// </summary>
    protected override void OnWake() => playFieldImage?.Manager = manager;

    protected override void OnEnable() => Host.Texts.LanguageChanged += Translate;

    /// <summary>
    /// Must mirror OnEnable, or the texts would go on calling a component that is switched off.
    /// </summary>
    protected override void OnDisable() => Host.Texts.LanguageChanged -= Translate;

    protected override void OnFrame()
    {
        if (manager is { IsPlaying: true, Config.song: { } song } && cassette != null)
        {
            (cassette.Played, cassette.IsRunning) = (Maths.Clamp01(manager.SongTime / song.Length), true);
        }

        // The remark is looked up only when the focus moves, not in each frame.
        if (_interface.Focused != _lastFocus)
        {
            _lastFocus = _interface.Focused;
            // Focus on anything but a song row, such as the exit button, leaves the last remark
            // standing. Find returns an empty pair then, which is why the button is tested for
            // null.
            if (_songs.Find(song => song.Button == _lastFocus) is { Button: not null } chosen)
            {
                Remark(songRemark, chosen.Song);
            }
        }
    }

    private string Percent(float share) => _interface.Number(share * 100f, "0.0") + "%";

    private static void Punch(Label? label, float strength)
    {
        if (label != null)
        {
            label.Transform.KillTweens();
            // A punch that was cut short leaves the label at some odd size; without this reset the
            // next one would start from there.
            label.Transform.LocalScale = Vector3.One;
            label.Transform.PunchScale(strength, PunchSeconds, 8f, 0.8f);
        }
    }

    private void Remark(Label? label, string when)
    {
        // Kept even if no label or row is found, since Translate asks for this key again.
        _remark = when;
        // A language beyond the row's texts takes the last one: with 2 texts, language 3 reads
        // index 1. Without a matching row the label is emptied.
        label?.Text = _talks.Find(Remarks)?.Rows.Find(row => row.When == when) is { } row ? row.Texts[Math.Min(Host.Texts.Language, row.Texts.Length - 1)].Text : "";
    }

    /// <summary>
    /// One key serves two labels, so an open result panel decides which of them is written anew.
    /// </summary>
    private void Translate(int language) => Remark(resultPanel is { ActiveSelf: true } ? resultRemark : songRemark, _remark);
}
