/*
 * Keeps a boxing match's display up to date. Names, score, time and announcements are pushed in by
 * calls, while OnFrame reads health and stamina from the two fighters that ShowFighters has
 * stored. The bubble and the stamina warning each carry a deadline in Time.Now, and OnFrame hides
 * them once it has passed. The widgets may be null, and a missing one is skipped.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Minigames.Ring;

/// <summary>What is told about a match: both boxers, the clock, the rounds, and a word in the middle.</summary>
public sealed class BoxingHud : Component
{
    private const float ShoutSeconds = 1.1f, WarnSeconds = 1f;

    /// <summary>A round won, and one still to win.</summary>
    private static readonly Color s_dotLit = new(1f, 0.82f, 0.25f), s_dotDim = new(1f, 1f, 1f, 0.22f);

    public Bar? playerHpFill;
    public Bar? enemyHpFill;
    public Bar? playerStaminaFill;
    public Bar? enemyStaminaFill;
    public Label? playerNameText;
    public Label? enemyNameText;
    public Portrait? playerPortrait;
    public Portrait? enemyPortrait;
    public Label? timerText;
    public Label? scoreText;
    public Label? resultText;
    public Label? staminaWarnText;
    public List<Image> playerWinDots = [];
    public List<Image> enemyWinDots = [];
    public SceneObject? keys;
    public SceneObject? bubble;
    public Label? bubbleText;

    private static readonly Color s_rival = Color.Parse("3E86C8");

    private BoxingFighter? _player, _enemy;
    private double _shoutUntil, _warnUntil;
    /// <summary>
    /// No clock value is below 0, so -1 makes the first ShowTime write its text, even at 0:00.
    /// </summary>
    private int _seconds = -1;

    public void ShowFighters(BoxingFighter player, BoxingFighter enemy)
    {
        (_player, _enemy) = (player, enemy);
        playerNameText?.Text = player.fighterName;
        enemyNameText?.Text = enemy.fighterName;
        playerPortrait?.Person = player.portrait;
        enemyPortrait?.Person = enemy.portrait;
        playerHpFill?.SetSilently(1f);
        enemyHpFill?.SetSilently(1f);
    }

    /// <param name="needed">So many rounds win the match; one alone needs no number.</param>
    public void ShowScore(int round, int playerWins, int enemyWins, int needed)
    {
        // The scene object of the label is hidden for a single round, and Light hides its dots by
        // the same test.
        scoreText?.Object.SetActive(needed > 1);
        scoreText?.Bind("BOXING_ROUND", "UI", Math.Max(1, round));
        Light(playerWinDots, playerWins, needed);
        Light(enemyWinDots, enemyWins, needed);
    }

    public void ShowTime(float left)
    {
        // Rounding up keeps 0:01 on show until no time is left; 61.3 becomes 62 and reads 1:02.
        // The text is rebuilt only when the whole second changes, though the call may come more
        // often.
        int seconds = (int)MathF.Ceiling(MathF.Max(0f, left));
        if (seconds != _seconds)
        {
            _seconds = seconds;
            timerText?.Text = string.Create(CultureInfo.InvariantCulture, $"{seconds / 60}:{seconds % 60:00}");
        }
    }

    /// <summary>A word in the middle; nothing takes it away.</summary>
    public void Announce(string key, params object?[] values)
    {
        // An empty key hides the label and leaves its last text unbound; any other key shows it
        // and shrinks it from 1.6 to its normal size.
        resultText?.Object.SetActive(key.Length > 0);
        if (key.Length > 0 && resultText != null)
        {
            resultText.Bind(key, "UI", values);
            resultText.Transform.ScaleTo(1f, 0.25f).From(new Vector3(1.6f)).WithEase(EaseKind.OutBack);
        }
    }

    public void ShowKeys(bool show) => keys?.SetActive(show);

    public void WarnStamina()
    {
        // Calling again while the warning shows moves the deadline on, so it stays a full second
        // after the last call.
        _warnUntil = Time.Now + WarnSeconds;
        staminaWarnText?.Object.SetActive(true);
    }

    /// <summary>Somebody in the first row can't keep still.</summary>
    public void Shout(string words)
    {
        _shoutUntil = Time.Now + ShoutSeconds;
        bubbleText?.Text = words;
        bubble?.SetActive(true);
    }

    protected override void OnWake() => enemyHpFill?.Paint = s_rival;

    protected override void OnFrame()
    {
        // Before ShowFighters, or once either fighter is no longer alive, all four bars keep their
        // last values.
        if (_player is { } player && _enemy is { } enemy && player.IsAlive() && enemy.IsAlive())
        {
            playerHpFill?.Value = player.Hp / player.maxHp;
            enemyHpFill?.Value = enemy.Hp / enemy.maxHp;
            playerStaminaFill?.SetSilently(player.Stamina / player.maxStamina);
            enemyStaminaFill?.SetSilently(enemy.Stamina / enemy.maxStamina);
        }

        if (bubble is { ActiveSelf: true } && Time.Now > _shoutUntil)
        {
            bubble.SetActive(false);
        }

        if (staminaWarnText is { Object.ActiveSelf: true } && Time.Now > _warnUntil)
        {
            staminaWarnText.Object.SetActive(false);
        }
    }

    private static void Light(List<Image> dots, int wins, int needed)
    {
        for (int i = 0; i < dots.Count; i++)
        {
            // With needed 2 and wins 1, dots 0 and 1 show and only dot 0 is lit; dots from index 2
            // on are hidden.
            dots[i].Object.SetActive(needed > 1 && i < needed);
            dots[i].Color = i < wins ? s_dotLit : s_dotDim;
        }
    }
}
