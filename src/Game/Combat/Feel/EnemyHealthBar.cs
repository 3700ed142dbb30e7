using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;

namespace Corvane.Game.Combat.Feel;

/// <summary>The health over a fighter's head: it comes with a blow, shakes, and goes when nothing happens for a while.</summary>
public sealed class EnemyHealthBar : Component
{
    [MustBeSet] public Bar? immediateHealthBar;
    [MustBeSet] public Group? group;
    public Label? nameText;
    public float maxHealth = 100f;
    public float shakeStrength = 0.03f;
    public float shakeDuration = 0.3f;
    public float hideAfterSeconds = 5f;
    public float fadeDuration = 0.3f;
    public Color healFlashColor = new(0f, 1f, 0f, 1f);
    public float healFlashDuration = 0.6f;

    /// <summary>An empty one is seen, and doesn't hang in the air above somebody who lies there.</summary>
    private const float EmptyFor = 0.8f;

    private float _health;
    private Alarm? _autoHide;
    private Alarm? _flash;
    private Tween? _showing, _hiding, _shaking;
    private Color? _barColor;

    public bool IsVisible => group == null ? Object.IsActive : group.Alpha > 0f;

    public void SetMaxHealth(float maxHp)
    {
        maxHealth = _health = maxHp;
        immediateHealthBar?.SetSilently(1f);
    }

    public void UpdateHealth(float currentHealth)
    {
        ShowHealthBar();
        float before = _health;
        _health = Math.Clamp(currentHealth, 0f, maxHealth);
        if (immediateHealthBar != null)
        {
            immediateHealthBar.Value = maxHealth > 0f ? _health / maxHealth : 0f;
        }

        if (_health < before)
        {
            Play(ref _shaking, static bar => bar.Transform.Shake(bar.shakeStrength, bar.shakeDuration, 10f));
        }

        (_autoHide ??= new Alarm(this, HideHealthBar)).Set(_health > 0f ? hideAfterSeconds : MathF.Min(EmptyFor, hideAfterSeconds));
    }

    public void ShowHealthBar()
    {
        if (group is { Alpha: < 1f } && _showing is not { IsRunning: true })
        {
            _hiding?.Kill();
            Play(ref _showing, static bar => bar.group!.FadeTo(1f, bar.fadeDuration));
        }
    }

    public void HideHealthBar()
    {
        if (group != null)
        {
            _showing?.Kill();
            Play(ref _hiding, static bar => bar.group!.FadeTo(0f, bar.fadeDuration));
        }
    }

    public void SetHealthBarVisibility(bool visible)
    {
        if (group != null)
        {
            Host.Tweens.Kill(group);
            group.Alpha = visible ? 1f : 0f;
        }
    }

    public void FlashHeal()
    {
        ShowHealthBar();
        Paint(healFlashColor);
        (_flash ??= new Alarm(this, () => Paint(_barColor))).Set(healFlashDuration);
    }

    /// <summary>Gives the bar a colour of its own, or takes it away.</summary>
    public void SetBarColor(Color? color)
    {
        _barColor = color;
        if (_flash is not { IsSet: true })
        {
            Paint(color);
        }
    }

    public void SetName(string name)
    {
        if (nameText != null)
        {
            nameText.Text = name;
            nameText.Object.SetActive(name.Length > 0);
        }
    }

    protected override void OnWake() => SetHealthBarVisibility(false);

    private void Paint(Color? color)
    {
        if (immediateHealthBar != null)
        {
            immediateHealthBar.Paint = color;
        }
    }

    /// <summary>Blows hail: each movement is made once and played again.</summary>
    private void Play(ref Tween? movement, Func<EnemyHealthBar, Tween> make)
    {
        if (movement == null)
        {
            movement = make(this);
        }
        else
        {
            movement.Again();
        }
    }
}
