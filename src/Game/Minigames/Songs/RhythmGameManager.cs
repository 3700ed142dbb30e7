/*
 * Runs one round of the music game, from the choice of a song to its result. SelectSong or
 * RetryGame leads to Begin, whose routine has the notes searched on a worker thread, then fixes
 * StartsAt on the sound clock and sets IsPlaying. From there SongTime drives OnFrame, which
 * spawns, moves and misses notes until the clip's length is reached and FinishSong pays out.
 * _chart holds the notes found, _next the first one not yet spawned, _active those under way.
 * Clear breaks a round off at whatever stage it stands.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Engine.Sound;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Talk.Voices;

namespace Corvane.Game.Minigames.Songs;

/// <summary>
/// Playing along with a song: its drum strokes roll towards the player as notes. Everything keeps to the clock of what is heard,
/// so that a slow computer never plays beside the beat. Whoever finishes a song opens the next one.
/// </summary>
public sealed partial class RhythmGameManager : Component
{
    /// <summary>The screen's scene.</summary>
    private const string UnlockedKey = "music_songs_unlocked", PauseSource = "Music";

    /// <summary>Silence before the song begins.</summary>
    private const double LeadSeconds = 0.25;

    private const float DuckSeconds = 0.25f, RiseSeconds = 0.15f;

    /// <summary>At which share of the song the dangdut truck is heard, and after how many notes the neighbours say what they think.</summary>
    private const float TruckPasses = 0.62f;
    private const int GoingWell = 20, GoingBadly = 6;

    /// <summary>
    /// Must run from the highest share down, because GetGrade takes the first entry that is
    /// reached.
    /// </summary>
    private static readonly (float From, string Grade)[] s_grades = [(0.95f, "S"), (0.85f, "A"), (0.7f, "B"), (0.5f, "C"), (0f, "D")];

    /// <summary>In the order in which they open.</summary>
    public List<RhythmGameSO> songs = [];

    [MustBeSet] public RhythmGameUI? ui;
    [MustBeSet] public SoundSource? audioSource;
    [MustBeSet] public RhythmLaneInput? keys;
    public string hitSfx = "RhythmHit";
    public string missSfx = "RhythmMiss";
    public string comboFullSfx = "Clap";
    public float missDuckMultiplier = 0.6f;

    /// <summary>What a finished song is worth, in per cent of a level.</summary>
    public float xpPercentPerSong = 2f;

    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private MinigameHold _hold = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private GameCalls _calls = null!;

    /// <summary>
    /// MoveNotes walks this from the back, so that it can remove entries as it goes.
    /// </summary>
    private readonly List<RhythmNote> _active = [];
    private List<RhythmNoteData> _chart = [];
    private Routine? _setUp;
    /// <summary>
    /// An index of -1 means that no song is chosen yet, and Config is null for so long.
    /// </summary>
    private int _index = -1, _next, _misses;
    private double _duckedUntil;
    /// <summary>
    /// Ducking is always reckoned from this volume, so that one dip never builds on another.
    /// </summary>
    private float _baseVolume;
    /// <summary>
    /// _isWished lets a locked song through and keeps its finish from opening others. _isReported
    /// outlasts Clear, so a retry does not tell the quests again.
    /// </summary>
    private bool _isWished, _isReported, _isTruckPast;

    /// <summary>The song of the moment.</summary>
    public RhythmGameSO? Config => _index >= 0 ? songs[_index] : null;

    /// <summary>All its strokes.</summary>
    public IReadOnlyList<RhythmNoteData> Chart => _chart;

    public bool IsPlaying { get; private set; }

    /// <summary>How many songs may be chosen, from the top of the list.</summary>
    public int UnlockedCount => Math.Clamp(_saves.GetIntValue(UnlockedKey, 1), 1, Math.Max(1, songs.Count));

    /// <summary>When the sound clock shows the song's beginning.</summary>
    public double StartsAt { get; private set; }

    /// <summary>How far the song is heard, in seconds.</summary>
    public float SongTime => (float)(Host.Sound.Clock - StartsAt);

    /// <summary>
    /// 0.86 fails at 0.95 and passes at 0.85, which gives "A". Below zero nothing matches, Find
    /// returns an empty pair with a null grade, and "D" steps in.
    /// </summary>
    public static string GetGrade(float accuracy) => Array.Find(s_grades, grade => accuracy >= grade.From).Grade ?? "D";

    public void SelectSong(int index)
    {
        // An index outside the list or a locked song changes nothing, unless the song was wished
        // for.
        if (index < 0 || index >= songs.Count || (!_isWished && index >= UnlockedCount))
        {
            return;
        }

        _index = index;
        Begin();
    }

    public void RetryGame()
    {
        // Clear keeps _index, so Begin plays the same song again.
        Clear();
        Begin();
    }

    /// <summary>Back to the list; whoever came for a single song leaves.</summary>
    public void BackToSongSelect()
    {
        Clear();
        if (_isWished)
        {
            ExitGame();
        }
        else
        {
            ShowSongSelect();
        }
    }

    public void ExitGame()
    {
        Clear();
        _screens.Close(Screens.Songs);
    }

    protected override void OnWake()
    {
        // Read before OnFrame first writes the volume, while it is still the full one.
        _baseVolume = audioSource!.Volume;
        ui!.manager = this;
        ui.SongExitButton?.Clicked.Add(ExitGame);
        ui.BackButton?.Clicked.Add(BackToSongSelect);
        ui.RetryButton?.Clicked.Add(RetryGame);
        ui.StopButton?.Clicked.Add(BackToSongSelect);
        keys!.OnLanePressed += Strike;
        keys.OnLaneReleased += LetGo;
    }

    protected override void OnEnable()
    {
        // Taken under the same owner and source with which OnDisable gives it back.
        _hold.Take(this, PauseSource);
        _audio.StopMusic();
    }

    /// <summary>However it ends, everything that was taken is given back.</summary>
    protected override void OnDisable()
    {
        Clear();
        _hold.GiveBack(this, PauseSource);
        _audio.PlayMusic(_game.CurrentScene?.sceneBGM);
    }

    protected override void OnStart()
    {
        string wish = _screens.PageOf<string>(Screens.Songs) ?? "";
        // Without a wish the search is skipped and the result is -1, as for a name that no song
        // bears; only the latter is worth the warning below.
        int wished = wish.Length == 0 ? -1 : songs.FindIndex(song => song.displayName == wish || song.SongId == wish);
        if (wished >= 0)
        {
            // Has to be set first, since SelectSong reads it to pass over the lock.
            _isWished = true;
            SelectSong(wished);
            return;
        }

        if (wish.Length > 0)
        {
            Log.Warning($"[RhythmGameManager] Quest song '{wish}' not found in songs list — falling back to picker.");
        }

        ShowSongSelect();
    }

    protected override void OnFrame()
    {
        // Stands before the check of IsPlaying, so the volume also recovers when no song runs.
        // With a multiplier of 0.6 and half of RiseSeconds gone, it is back at 0.8 of the base.
        audioSource!.Volume = _baseVolume * (Time.RealNow < _duckedUntil ? missDuckMultiplier
            : Maths.Lerp(missDuckMultiplier, 1f, Maths.Clamp01((float)(Time.RealNow - _duckedUntil) / RiseSeconds)));
        if (!IsPlaying)
        {
            return;
        }

        float now = SongTime;
        // During the lead the time is negative and nothing rolls. A note due at 0.5 s with an
        // approach of 1.6 s therefore first appears at about 0.69 of its way.
        if (now >= 0f)
        {
            // Spawning comes before moving, so that a new note gets its place in the frame in
            // which it appears.
            SpawnNotes(now);
            WatchForTruck(now);
            MoveNotes(now);
        }

        // The clock decides the end, not the state of the sound source. The pause key breaks off a
        // song only while no other screen is on top.
        if (now >= Config!.song!.Length)
        {
            FinishSong();
        }
        else if (_interface.TopScreen == null && _interface.Actions[RhythmLaneInput.Controls]["Pause"].WasPressed)
        {
            BackToSongSelect();
        }
    }

    /// <summary>It comes past the studio in every song, once.</summary>
    private void WatchForTruck(float now)
    {
        // In a song of 200 seconds this is passed after 124.
        if (!_isTruckPast && now > Config!.song!.Length * TruckPasses)
        {
            _isTruckPast = true;
            _calls.Say("truck_passes");
        }
    }

    private void ShowSongSelect()
    {
        ui!.HideResult();
        // The rows must exist before the list is shown, because showing it puts the focus on one
        // of them.
        ui.BuildSongList(songs, UnlockedCount, SelectSong);
        ui.ShowSongSelect(true);
    }

    private void Begin()
    {
        ui!.ShowSongSelect(false);
        ui.HideResult();
        // Kept so that Clear can stop the routine while it still waits for the search.
        _setUp = Run(SetupAndPlay(Config!));
    }

    private IEnumerator SetupAndPlay(RhythmGameSO song)
    {
        ui!.ShowLoading(true);
        ResetScoring();
        Task<List<RhythmNoteData>> search = Task.Run(() => RhythmBeatmapGenerator.Generate(song.song, song, Log));
        // Waiting on the spot keeps the length of the search from deciding in which frame the song
        // begins.
        if (Host.IsDeterministic)
        {
            search.Wait();
        }

        yield return search;
        ui.ShowLoading(false);
        if (song.song is not { IsStreamed: false, State: SampleState.Loaded })
        {
            // Nobody wins by listening to silence.
            Log.Error($"[RhythmGameManager] '{song.displayName}' has no sound that can be read.");
            // The wish is dropped, so that the player gets the ordinary list, locks included, and
            // is not sent out by the back button.
            _isWished = false;
            ShowSongSelect();
            yield break;
        }

        _chart = search.Result;
        _next = 0;
        audioSource!.Clip = song.song;
        // The same moment goes to PlayAt, so SongTime is zero just when the clip is due to sound.
        StartsAt = Host.Sound.Clock + LeadSeconds;
        audioSource.PlayAt(StartsAt);
        _interface.Actions.Use(RhythmLaneInput.Controls);
        ui.ShowSong(song);
        // Comes after chart, clip and StartsAt, all of which OnFrame uses as soon as this is true.
        IsPlaying = true;
        (_misses, _isTruckPast) = (0, false);
        _calls.Begin(ObjectiveType.WinMusic);
    }

    private void SpawnNotes(float now)
    {
        // Relies on a chart sorted by time, since it stops at the first note that is not yet due.
        // A note at 10 s with an approach of 1.6 s comes at 8.4 s; after a slow frame the loop
        // catches up on several.
        for (; _next < _chart.Count && _chart[_next].time <= now + Config!.approachTime; _next++)
        {
            RhythmNoteData data = _chart[_next];
            // A note on a lane that is not there is passed over, but _next still moves on.
            // laneColors needs an entry for each lane up to LaneCount.
            if (data.lane >= 0 && data.lane < LaneCount)
            {
                RhythmNote note = GetNote();
                note.Init(data, laneColors[data.lane], OnNoteTapped, OnNoteReleased);
                _active.Add(note);
            }
        }
    }

    private void FinishSong()
    {
        // Set first, so that the next frame does not finish the song again.
        IsPlaying = false;
        _interface.Actions.Use(null);

        // Whoever only listened has played nothing.
        PlayerStats? stats = _hits > 0 ? _players.GetComponent<PlayerStats>() : null;
        float experience = stats?.XpShare(xpPercentPerSong) ?? 0f;
        // Shown before the return below, so that a mere listener also sees a result, though
        // without reward.
        ui!.ShowResult(Score, MaxCombo, Accuracy, GetGrade(Accuracy), _hits > 0, (int)MathF.Round(experience), _isWished);
        if (_hits == 0)
        {
            return;
        }

        stats?.GainXp(experience);

        // A count, not an index: finishing the first song, index 0, gives 2. The length of the
        // list caps it, and the comparison below keeps a replay of an early song from locking
        // later ones.
        int unlocked = Math.Min(songs.Count, _index + 2);
        if (!_isWished && UnlockedCount < unlocked)
        {
            _saves.SetIntValue(UnlockedKey, unlocked);
        }

        if (!_isReported)
        {
            _isReported = true;
            _quests.OnMusicWon();
        }

        _saves.SaveSoon();
    }

    /// <summary>Ends whatever sounds and rolls.</summary>
    private void Clear()
    {
        // Stopped first, or a search that ends later would still start its song.
        _setUp?.Stop();
        IsPlaying = false;
        _next = 0;
        // Clear also runs from OnDisable, when the source may already be destroyed; the interface
        // below is checked for the same reason.
        if (audioSource.IsAlive())
        {
            audioSource.Stop();
        }

        foreach (RhythmNote note in _active)
        {
            if (note.IsAlive())
            {
                note.Despawn();
            }
        }

        _active.Clear();
        _interface.Actions.Use(null);
        if (ui.IsAlive())
        {
            ui.ShowSong(null);
            ui.ShowLoading(false);
        }
    }
}
