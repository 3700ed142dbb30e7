/*
 * Mirrors one PlayerStats object on screen and draws two effects at the picture's edge.
 * ConnectToPlayerStats subscribes to health, experience and level events and copies the present
 * values once; from then on the events drive bars and texts. OnFrame does what needs time: it
 * polls for blindness, holds back the news of a level until it can be read, and pulses the low
 * health rim with its sound. Both rims are pictures computed in OnWake, and later only their alpha
 * changes.
 */
using System.Globalization;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;

namespace Corvane.Game.UI.Display;

/// <summary>The corner with the player's portrait, health, level and experience, and the red rim that warns of a defeat.</summary>
public sealed class PlayerStatsUI : Component
{
    /// <summary>So much of the warning is there as soon as health falls below the threshold.</summary>
    private const float LeastSeverity = 0.4f;
    private const float SeveritySpeed = 2f;
    private const float SandFrom = 0.9f, SandFull = 1.5f, SandAlpha = 0.85f, SandFade = 1.3f;

    public Portrait? portrait;
    public Bar? health;
    public Label? healthText;
    public Bar? experience;
    public Label? level;
    public Image? lowHealthVignette;

    /// <summary>Sand in the eyes: dust at the picture's edge, which soon settles.</summary>
    public Image? sand;

    /// <summary>The share of health from which on the warning pulses.</summary>
    public float lowHealthThreshold = 0.25f;
    public float lowHealthMaxAlpha = 0.55f;
    public string lowHealthSfxName = "";

    [Inject] private AudioManager _audio = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private UIRegistry _uiRegistry = null!;

    private PlayerStats? _playerStats;
    private float _maxHealth = 100f;
    private float _currentHealth = 100f;
    /// <summary>
    /// The pair of numbers last written; -1 matches no real health, so the first write goes
    /// through.
    /// </summary>
    private (int Now, int Most) _written = (-1, -1);
    private float _lowHealthSeverity;
    private float _sandAlpha;
    private bool _isBlinded;
    private int _level;
    private bool _hasNewLevel;
    private double _nextHeartbeatTime;

    /// <summary>
    /// Without a Group the object's active state decides, and SetStatsUIVisibility then changes
    /// nothing.
    /// </summary>
    public bool IsVisible => Get<Group>() is { } group ? group.Alpha > 0f : Object.IsActive;

    public void SetStatsUIVisibility(bool visible)
    {
        if (Get<Group>() is { } group)
        {
            group.Alpha = visible ? 1f : 0f;
            group.Interactable = group.BlocksClicks = visible;
        }
    }

    public void UpdatePortrait(string person)
    {
        if (portrait != null && person.Length > 0)
        {
            portrait.Person = person;
        }
    }

    /// <summary>From now on it shows this player.</summary>
    public void ConnectToPlayerStats(PlayerStats? stats)
    {
        // The former player's handlers go first, or his events would still write here. With null
        // the last values stay on display.
        Disconnect();
        _playerStats = stats;
        if (stats == null)
        {
            return;
        }

        stats.OnHealthChanged += OnPlayerHealthChanged;
        stats.OnXpGained += UpdateExpBar;
        stats.OnLevelUp += UpdateLevelText;
        health?.Object.SetActive(true);
        healthText?.Object.SetActive(true);
        experience?.Object.SetActive(true);
        level?.Transform.Parent?.Object.SetActive(true);
        SetMaxHealth(stats.MaxHealth);
        // Must follow SetMaxHealth, which fills the current health up to the maximum.
        _currentHealth = Math.Clamp(stats.CurrentHealth, 0f, _maxHealth);
        ForceUpdate();
        UpdateExpBar(stats.CurrentXP, stats.XPToNextLevel);
        UpdateLevelText(stats.CurrentLevel);
    }

    public void SetMaxHealth(float maxHp)
    {
        // Current health is set to full as well, so a caller who knows the real value has to pass
        // it on afterwards.
        _maxHealth = _currentHealth = maxHp;
        ForceUpdate();
    }

    public void UpdateHealth(float currentHealth)
    {
        _currentHealth = Math.Clamp(currentHealth, 0f, _maxHealth);
        if (health != null)
        {
            health.Value = HealthShare;
        }

        WriteHealth();
    }

    /// <summary>Puts the bar where it belongs without a movement.</summary>
    public void ForceUpdate()
    {
        health?.SetSilently(HealthShare);
        WriteHealth();
    }

    /// <summary>
    /// A maximum of zero gives an empty bar instead of a division by zero.
    /// </summary>
    public void UpdateExpBar(float currentXp, float maxXp) => experience?.SetSilently(maxXp > 0f ? Maths.Clamp01(currentXp / maxXp) : 0f);

    public void UpdateLevelText(int value)
    {
        // Only a step of exactly one level with a point to spend is news: 3 to 4 counts, 3 to 6
        // doesn't. The |= keeps news that is still waiting.
        _hasNewLevel |= value == _level + 1 && _playerStats is { AvailableStatPoints: > 0 } && !_game.IsLoading;
        _level = value;
        level?.Text = value.ToString(CultureInfo.InvariantCulture);
    }

    protected override void OnWake()
    {
        if (lowHealthVignette != null)
        {
            lowHealthVignette.Picture = MakeRim(0.7f, 1.4f);
            lowHealthVignette.Enabled = false;
        }

        if (sand != null)
        {
            sand.Picture = MakeRim(SandFrom, SandFull);
            sand.Enabled = false;
        }
    }

    protected override void OnFrame()
    {
        // These two come before the check for the vignette, so they also run where there is none.
        TellNewLevel();
        ShowSand();
        if (lowHealthVignette == null)
        {
            return;
        }

        float share = _maxHealth > 0f ? HealthShare : 1f;
        // A share of zero isn't low: the warning fades once health is gone.
        bool isLow = lowHealthThreshold > 0f && share > 0f && share <= lowHealthThreshold && IsVisible;
        // With a threshold of 0.25, a share of 0.25 gives 0.4, and 0.125 gives 0.4 + 0.6 * 0.5 =
        // 0.7.
        float target = isLow ? LeastSeverity + (1f - LeastSeverity) * Maths.Clamp01(1f - share / lowHealthThreshold) : 0f;
        float step = SeveritySpeed * Time.UnscaledFrameTime;
        // Moves by at most 2 a second, so the rim needs half a second from nothing to full and
        // never jumps.
        _lowHealthSeverity += Math.Clamp(target - _lowHealthSeverity, -step, step);
        if (_lowHealthSeverity <= 0.01f)
        {
            ShowRim(0f);
            return;
        }

        // Beats per second: 1.26 at severity 0.4, 1.8 at 1. Rim and sound share this rate, and
        // both run on unscaled time.
        double rate = 0.9 + 0.9 * _lowHealthSeverity;
        double now = Time.UnscaledNow;
        // The sine swings the factor between 0.1 and 1, so the rim never quite vanishes between
        // beats.
        ShowRim(_lowHealthSeverity * lowHealthMaxAlpha * (0.55f + 0.45f * (float)Math.Sin(Math.Tau * rate * now)));
        if (lowHealthSfxName.Length > 0 && now >= _nextHeartbeatTime)
        {
            _nextHeartbeatTime = now + 1.0 / rate;
            _audio.PlaySFX(lowHealthSfxName);
        }
    }

    protected override void OnDestroy() => Disconnect();

    private float HealthShare => _maxHealth > 0f ? _currentHealth / _maxHealth : 0f;

    /// <summary>Clear in the middle, full towards the corners.</summary>
    private static Picture MakeRim(float from, float full)
    {
        const int width = 64, height = 36;
        var pixels = new byte[width * height * 4];
        for (int i = 0; i < width * height; i++)
        {
            // Pixel centres are mapped to -1 to 1 on both axes, so the distance is near 1 at the
            // middle of an edge and about 1.38 in the corner pixels. A rim that is full at 1.5
            // therefore stays slightly transparent even there.
            float x = (i % width + 0.5f) / width * 2f - 1f, y = (i / width + 0.5f) / height * 2f - 1f;
            pixels.AsSpan(i * 4, 3).Fill(255);
            pixels[i * 4 + 3] = (byte)(255f * Maths.SmoothStep(from, full, MathF.Sqrt(x * x + y * y)));
        }

        return new Picture("low health", width, height, pixels);
    }

    private void ShowSand()
    {
        bool wasBlinded = _isBlinded;
        _isBlinded = _playerStats is { IsBlinded: true };
        if (sand == null || (_sandAlpha <= 0f && _isBlinded == wasBlinded))
        {
            return;
        }

        // Jumps to 0.85 in the frame in which blindness begins, then falls to zero within 1.3
        // seconds of scaled time, even if the blindness lasts longer.
        _sandAlpha = _isBlinded && !wasBlinded ? SandAlpha : MathF.Max(0f, _sandAlpha - SandAlpha / SandFade * Time.FrameTime);
        sand.Enabled = _sandAlpha > 0f;
        sand.Color = sand.Color.WithAlpha(_sandAlpha);
    }

    private void ShowRim(float alpha)
    {
        lowHealthVignette!.Enabled = alpha > 0.001f;
        lowHealthVignette.Color = lowHealthVignette.Color.WithAlpha(alpha);
    }

    private void OnPlayerHealthChanged(float current, float most)
    {
        // The maximum has to come first, because UpdateHealth clamps to it: at a rise from 100 to
        // 120, a current 110 would be cut to 100.
        if (MathF.Abs(most - _maxHealth) > 0.1f)
        {
            SetMaxHealth(most);
        }

        UpdateHealth(current);
    }

    /// <summary>Says that there is a point to spend, once somebody has time to read it.</summary>
    private void TellNewLevel()
    {
        // The flag stays set until all conditions hold in the same frame, so the toast is delayed
        // and not lost.
        if (_hasNewLevel && IsVisible && Time.Scale > 0f && !_fights.IsCombatModeEnabled && !_game.IsInteractionLocked)
        {
            _hasNewLevel = false;
            _uiRegistry.ShowLeaderboardToast(Host.Texts.Get("LEVEL_NEWS", values: [_level]));
        }
    }

    /// <summary>
    /// Rounds up, so 0.3 health reads 1 and not 0. The text is built anew only when a rounded
    /// number changes.
    /// </summary>
    private void WriteHealth()
    {
        (int, int) now = ((int)MathF.Ceiling(_currentHealth), (int)MathF.Ceiling(_maxHealth));
        if (healthText != null && _written != now)
        {
            _written = now;
            healthText.Text = string.Create(CultureInfo.InvariantCulture, $"<b>{now.Item1}</b> / {now.Item2}");
        }
    }

    /// <summary>
    /// Has to mirror the subscriptions in ConnectToPlayerStats: a handler added only there would
    /// outlive this component's use of the player.
    /// </summary>
    private void Disconnect()
    {
        if (_playerStats != null)
        {
            _playerStats.OnHealthChanged -= OnPlayerHealthChanged;
            _playerStats.OnXpGained -= UpdateExpBar;
            _playerStats.OnLevelUp -= UpdateLevelText;
        }
    }
}
