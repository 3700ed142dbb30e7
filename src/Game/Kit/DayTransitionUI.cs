using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Kit;

/// <summary>Sweeps a new weekday or a chapter's title over the picture. It never covers a talk: then it comes afterwards.</summary>
public sealed class DayTransitionUI : Component
{
    /// <summary>How long after the banner's appearance the time of day sets out.</summary>
    private const float TimeOfDayDelay = 0.08f;

    /// <summary>The seconds in which somebody reads two lines.</summary>
    private const double ReadsTwoLines = 4.5;

    /// <summary>A press so soon after its appearance was meant for the talk before it.</summary>
    private const double Sees = 0.6;

    public Group? canvasGroup;
    public Rectangle? dayTextRect;
    public Label? dayText;
    public Rectangle? todTextRect;
    public Label? todText;
    public Rectangle? accentBanner;

    /// <summary>How far from their places the parts set out and leave.</summary>
    public float sweepOffset = 1600f;
    public float fadeInDuration = 0.15f;
    public float sweepInDuration = 0.45f;
    public float displayDuration = 1.6f;

    /// <summary>What happened before, and how long it stays for each letter.</summary>
    public Group? story;
    public Label? storyText;
    public List<Portrait> faces = [];
    public float secondsPerLetter = 0.055f;
    public float sweepOutDuration = 0.3f;
    public string dayChangeSound = "ChapterStart";

    [Inject] private TimeManager _time = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private DialogueNotices _notices = null!;

    private Sequence? _sequence;
    private Vector2 _dayRest, _todRest, _bannerRest;
    private Func<StoryBanner>? _due, _shown;
    private double _shownAt;
    private bool _isLeaving;

    /// <summary>Whether it covers the picture.</summary>
    public bool IsShown => canvasGroup is { BlocksClicks: true };

    /// <summary>Whether there is something on it to read, and a key puts it away.</summary>
    public bool IsToBeRead => IsShown && !_isLeaving && story is { Object.ActiveSelf: true };

    /// <summary>Happens when it appears and when it has gone.</summary>
    public event Action? ShownChanged;

    /// <summary>Shows it as soon as nobody talks.</summary>
    public void Play(StoryBanner banner) => Announce(() => banner);

    private void Show(Func<StoryBanner> lines)
    {
        (_shown, _shownAt, _isLeaving) = (lines, Time.RealNow, false);
        StoryBanner banner = lines();
        dayText?.Text = banner.Title;
        todText?.Text = banner.Under;
        Tell(banner);
        _sequence?.Kill();
        Show(0f, true);
        var away = new Vector2(sweepOffset, 0f);
        Place(dayTextRect, _dayRest - away);
        Place(todTextRect, _todRest + away);
        Place(accentBanner, _bannerRest + away);

        Sequence sequence = Host.Tweens.Sequence(this);
        sequence.By(TweenClock.Unscaled);
        _sequence = sequence;
        sequence.Call(0f, () => PlaySound(dayChangeSound));
        float end = 0f;
        Add(canvasGroup?.FadeTo(1f, fadeInDuration), 0f, fadeInDuration);
        Add(accentBanner?.SlideTo(_bannerRest, sweepInDuration).WithEase(EaseKind.OutExpo), 0f, sweepInDuration);
        Add(dayTextRect?.SlideTo(_dayRest, sweepInDuration).WithEase(EaseKind.OutBack), 0f, sweepInDuration);
        Add(todTextRect?.SlideTo(_todRest, sweepInDuration).WithEase(EaseKind.OutCubic), fadeInDuration + TimeOfDayDelay, sweepInDuration);
        SweepOut(sequence, end + MathF.Max(displayDuration, banner.Story.Length * secondsPerLetter));

        void Add(Tween? part, float start, float length)
        {
            if (part != null)
            {
                sequence.Insert(start, part);
                end = MathF.Max(end, start + length);
            }
        }
    }

    /// <summary>Whoever has had time for two lines and walks on has read what he wants to read.</summary>
    public void PassBy()
    {
        if (IsShown && !_isLeaving && Time.RealNow - _shownAt > ReadsTwoLines)
        {
            Leave();
        }
    }

    /// <summary>Whoever presses a key while there is something to read means that, and nothing behind it.</summary>
    /// <returns>Whether there was.</returns>
    public bool PutAway()
    {
        if (!IsToBeRead)
        {
            return false;
        }

        if (Time.RealNow - _shownAt > Sees)
        {
            Leave();
        }

        return true;
    }

    private void Leave()
    {
        _sequence?.Kill();
        Sequence sequence = Host.Tweens.Sequence(this);
        sequence.By(TweenClock.Unscaled);
        _sequence = sequence;
        SweepOut(sequence, 0f);
    }

    private void SweepOut(Sequence sequence, float start)
    {
        var away = new Vector2(sweepOffset, 0f);
        sequence.Call(start, () => _isLeaving = true);
        Add(dayTextRect?.SlideTo(_dayRest + away, sweepOutDuration).WithEase(EaseKind.InBack));
        Add(accentBanner?.SlideTo(_bannerRest - away, sweepOutDuration).WithEase(EaseKind.InCubic));
        Add(canvasGroup?.FadeTo(0f, sweepOutDuration));
        sequence.Call(start + sweepOutDuration, () => Show(0f, false));

        void Add(Tween? part)
        {
            if (part != null)
            {
                sequence.Insert(start, part);
            }
        }
    }

    private void Tell(StoryBanner banner)
    {
        story?.Object.SetActive(banner.Story.Length > 0);
        storyText?.Text = banner.Story;
        for (int i = 0; i < faces.Count; i++)
        {
            faces[i].Person = i < banner.About?.Count ? banner.About[i] : "";
            faces[i].Object.SetActive(faces[i].Person.Length > 0);
        }
    }

    protected override void OnWake()
    {
        _dayRest = dayTextRect?.Offset ?? default;
        _todRest = todTextRect?.Offset ?? default;
        _bannerRest = accentBanner?.Offset ?? default;
        Show(0f, false);
    }

    protected override void OnStart()
    {
        _time.OnDayChanged += HandleDayChanged;
        _notices.Started += MakeWay;
        _notices.Paused += ShowDue;
        _notices.Finished += ShowDue;
    }

    protected override void OnDisable()
    {
        _sequence?.Kill();
        Show(0f, false);
    }

    protected override void OnDestroy()
    {
        _time.OnDayChanged -= HandleDayChanged;
        _notices.Started -= MakeWay;
        _notices.Paused -= ShowDue;
        _notices.Finished -= ShowDue;
    }

    private void HandleDayChanged(int newDay) =>
        Announce(() => new StoryBanner(Weekdays.GetDisplayLabel(Weekdays.FromDayNumber(_time.CurrentDay), Host.Texts)?.ToUpperInvariant() ?? "", TimeOfDayLabel()));

    private void Announce(Func<StoryBanner> lines)
    {
        _due = lines;
        if (_notices.Running == null)
        {
            ShowDue();
        }
    }

    private void MakeWay()
    {
        if (IsShown)
        {
            _due = _shown;
            _sequence?.Kill();
            Show(0f, false);
        }
    }

    private void ShowDue()
    {
        // Behind the title no day begins for anybody.
        if (_due != null && IsActiveAndEnabled && _game.CurrentScene is not { IsMainMenu: true })
        {
            Show(_due);
        }

        _due = null;
    }

    private string TimeOfDayLabel()
    {
        string key = "TIME_" + _time.CurrentTimeOfDay.ToString().ToUpperInvariant();
        string label = Host.Texts.Get(key);
        return Texts.IsMissing(label, key) ? _time.GetTimeOfDayString() : label;
    }

    private void PlaySound(string sound)
    {
        if (sound.Length > 0)
        {
            _audio.PlaySFX(sound);
        }
    }

    private void Show(float alpha, bool blocks)
    {
        if (canvasGroup != null)
        {
            bool changes = canvasGroup.BlocksClicks != blocks;
            canvasGroup.Alpha = alpha;
            canvasGroup.BlocksClicks = blocks;
            if (changes)
            {
                ShownChanged?.Invoke();
            }
        }
    }

    private static void Place(Rectangle? part, Vector2 offset)
    {
        if (part != null)
        {
            part.Offset = offset;
        }
    }
}
