using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Player;

namespace Corvane.Game.Quests.World;

/// <summary>
/// The time that runs out and the border that nobody may cross. There is one of each; brawls and quests borrow them. Both wait while
/// the player listens to somebody or travels.
/// </summary>
public sealed class BrawlController : Component
{
    /// <summary>Before the first look whether somebody stands outside, and between two looks.</summary>
    private const float Grace = 1f, BetweenLooks = 0.25f;

    /// <summary>Whoever has been driven over the border has so many seconds to come back. Meanwhile nobody's time runs.</summary>
    private const float MayStayOutside = 8f;

    /// <summary>The last seconds are red.</summary>
    private const float Hurry = 10f;
    private const string Red = "#E8473F", Yellow = "#F6C344";
    private const float BetweenMarks = 1.7f;
    private const int MostMarks = 64;

    public SceneObject? brawlUIPanel;
    public Label? timerText;
    public Bar? timerBar;

    /// <summary>What the time is for, and whoever stands outside is called back.</summary>
    public SceneObject? wordsPanel;
    public Label? wordsText;

    /// <summary>What stands along the border.</summary>
    public AssetKey<Template> areaMark;

    [Inject] private IPlayerService _players = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private BrawlManager _brawls = null!;

    private object? _questTimerOwner;
    private Action? _timeOver;
    private float _timeRemaining, _duration;
    private bool _isSurvivalTimer, _isHidden;
    private int _shownSecond = -1;

    private object? _areaBoundaryOwner;
    private Action? _left;
    private Vector3 _areaCenter;
    private float _areaRadius, _nextLook, _outside;
    private bool _waitsForEntry, _isOutside;

    /// <summary>What is written there now: the seconds that are left outside, 0 for what the time is for, or nothing.</summary>
    private int _word = Silent;
    private const int Silent = -1;
    private SceneObject? _areaCircle;

    public bool IsSurvivalTimerActive => _isSurvivalTimer;

    public bool IsAreaBoundaryActive => _areaBoundaryOwner != null;

    /// <summary>The seconds that are left of whatever runs.</summary>
    public float TimeRemaining => _timeRemaining;

    /// <summary>Counts down what the running brawl allows, instead of whatever ran before.</summary>
    public void InitializeBrawl()
    {
        if (_brawls.GetCurrentBrawlConfig() is { timeLimit: > 0f } brawl)
        {
            Begin(brawl.timeLimit, _brawls.OnTimeOver, _brawls);
            _isHidden = !brawl.showTimeRemaining;
        }
    }

    /// <summary>The brawl is decided. What was left stays to be read.</summary>
    public void StopTimer() => StopQuestTimer(_brawls);

    /// <summary>Runs instead of whatever ran before; who falls meanwhile has not survived.</summary>
    /// <param name="areaRadius">0 for no border.</param>
    public void StartSurvivalTimer(float durationSeconds, Action onTimerComplete, float areaRadius, Vector3 areaCenter, Action? onPlayerLeftArea)
    {
        StopSurvivalTimer();
        Begin(durationSeconds, onTimerComplete, this);
        _isSurvivalTimer = true;
        if (areaRadius > 0f && onPlayerLeftArea != null)
        {
            StartAreaBoundary(areaCenter, areaRadius, onPlayerLeftArea, this, false);
        }
    }

    public void StopSurvivalTimer()
    {
        if (_isSurvivalTimer)
        {
            StopQuestTimer(this);
        }
    }

    /// <returns>False while the time belongs to somebody else.</returns>
    public bool StartTimedLocationTimer(float durationSeconds, Action onTimerExpired, object owner)
    {
        if (_questTimerOwner != null && _questTimerOwner != owner)
        {
            return false;
        }

        Begin(durationSeconds, onTimerExpired, owner);
        return true;
    }

    public void StopTimedLocationTimer(object owner) => StopQuestTimer(owner);

    /// <param name="waitForInitialEntry">Who is still outside may take his time.</param>
    /// <returns>False while the border belongs to somebody else.</returns>
    public bool StartAreaBoundary(Vector3 center, float radius, Action onPlayerLeftArea, object owner, bool waitForInitialEntry)
    {
        if (_areaBoundaryOwner != null && _areaBoundaryOwner != owner)
        {
            return false;
        }

        StopAreaBoundary(owner);
        (_areaCenter, _areaRadius, _left, _areaBoundaryOwner, _waitsForEntry, _nextLook) = (center, radius, onPlayerLeftArea, owner, waitForInitialEntry, Grace);
        (_isOutside, _outside) = (false, 0f);
        CreateAreaCircle();
        return true;
    }

    /// <summary>Nothing happens while the border belongs to somebody else.</summary>
    public void StopAreaBoundary(object owner)
    {
        if (_areaBoundaryOwner == owner)
        {
            (_areaBoundaryOwner, _left, _isOutside) = (null, null, false);
            _areaCircle?.Destroy();
            _areaCircle = null;
        }
    }

    /// <summary>Whether the time that is left stands in the picture.</summary>
    public bool IsClockShown => brawlUIPanel is { IsActive: true };

    protected override void OnWake()
    {
        brawlUIPanel?.SetActive(false);
        wordsPanel?.SetActive(false);
    }

    protected override void OnFrame()
    {
        bool isPlaying = _notices.Running == null && !_game.IsLoading;
        if (_questTimerOwner != null)
        {
            brawlUIPanel?.SetActive(isPlaying && !_isHidden);
        }

        ShowWords(!isPlaying ? Silent : _isOutside ? (int)MathF.Ceiling(MayStayOutside - _outside) : _isSurvivalTimer ? 0 : Silent);
        if (!isPlaying || Time.FrameTime <= 0f)
        {
            return;
        }

        if (_areaBoundaryOwner != null)
        {
            LookForPlayer();
        }

        if (_questTimerOwner != null)
        {
            CountDown();
        }
    }

    protected override void OnDisable()
    {
        if (_questTimerOwner != null)
        {
            StopQuestTimer(_questTimerOwner);
        }

        if (_areaBoundaryOwner != null)
        {
            StopAreaBoundary(_areaBoundaryOwner);
        }
    }

    private void Begin(float seconds, Action onOver, object owner)
    {
        (_timeRemaining, _duration, _timeOver, _questTimerOwner, _isSurvivalTimer, _isHidden, _shownSecond) = (seconds, seconds, onOver, owner, false, false, -1);
        ShowTime();
    }

    private void StopQuestTimer(object owner)
    {
        if (_questTimerOwner == owner)
        {
            (_questTimerOwner, _timeOver, _isSurvivalTimer) = (null, null, false);
            brawlUIPanel?.SetActive(false);
            StopAreaBoundary(owner);
        }
    }

    private void CountDown()
    {
        if (_isSurvivalTimer && _players.PlayerManager is { Stats.CurrentHealth: <= 0f })
        {
            StopSurvivalTimer();
            return;
        }

        if (_isSurvivalTimer && _isOutside)
        {
            return;
        }

        _timeRemaining -= Time.FrameTime;
        ShowTime();
        if (_timeRemaining <= 0f)
        {
            // Whoever is called may borrow it again at once.
            Action? over = _timeOver;
            StopQuestTimer(_questTimerOwner!);
            over?.Invoke();
        }
    }

    private void ShowTime()
    {
        if (timerBar != null && _duration > 0f)
        {
            timerBar.SetSilently(Maths.Clamp01(_timeRemaining / _duration));
        }

        int second = Math.Max(0, (int)MathF.Ceiling(_timeRemaining));
        if (second != _shownSecond && timerText != null)
        {
            _shownSecond = second;
            string time = $"{second / 60:00}:{second % 60:00}";
            timerText.Text = second <= Hurry ? $"<color={Red}>{time}</color>" : time;
        }
    }

    private void ShowWords(int word)
    {
        if (word == _word)
        {
            return;
        }

        _word = word;
        wordsPanel?.SetActive(word != Silent);
        if (word != Silent)
        {
            wordsText?.Text = word == 0 ? Host.Texts.Get("CLOCK_HOLD_OUT") : $"<color={Yellow}>{Host.Texts.Get("CLOCK_COME_BACK", values: [word])}</color>";
        }
    }

    /// <summary>Height doesn't count: whoever jumps or climbs is still inside.</summary>
    private void LookForPlayer()
    {
        _nextLook -= Time.FrameTime;
        if (_nextLook <= 0f && _players.PlayerTransform is { } player)
        {
            _nextLook = BetweenLooks;
            _isOutside = Maths.Level(player.Position - _areaCenter).LengthSquared() > _areaRadius * _areaRadius;
            _waitsForEntry &= _isOutside;
            _isOutside &= !_waitsForEntry;
        }

        _outside = _isOutside ? _outside + Time.FrameTime : 0f;
        if (_outside >= MayStayOutside)
        {
            Action? left = _left;
            StopAreaBoundary(_areaBoundaryOwner!);
            left?.Invoke();
        }
    }

    private void CreateAreaCircle()
    {
        if (Host.Assets.Get(areaMark) is not { } mark)
        {
            return;
        }

        _areaCircle = World.Create("SurvivalAreaCircle", scene: Object.Scene);
        int count = Math.Clamp((int)(MathF.Tau * _areaRadius / BetweenMarks), 8, MostMarks);
        for (int i = 0; i < count; i++)
        {
            Vector3 place = _areaCenter + Vector3.Transform(Vector3.UnitZ * _areaRadius, Maths.Turn(360f * i / count));
            if (Host.Navigation.Nearest(place, 1f, out Vector3 ground))
            {
                World.Copy(mark, _areaCircle.Transform, ground, Quaternion.Identity);
            }
        }
    }
}
