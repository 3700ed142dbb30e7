using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;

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

    /// <summary>In a crowd it leaves the picture so soon to the one who is meant.</summary>
    private const float AmongOthersFor = 0.5f;

    /// <summary>It hangs so high above the head, wherever that is, and follows it this fast.</summary>
    private const float AboveHead = 0.42f, FollowRate = 12f;

    /// <summary>Whoever stands nearer to the view than this has no wider bar for it.</summary>
    private const float Nearest = 3f;

    /// <summary>It leaves its place to the ring of a coming blow, and whoever lies needs none; it goes and comes back in so many seconds.</summary>
    private const float MakesWayIn = 0.1f;

    /// <summary>Half its size in metres.</summary>
    private static readonly Vector2 s_half = new(0.4f, 0.05f);

    [Inject] private UserInterface _interface = null!;
    [Inject] private HeadsInView _heads = null!;
    [Inject] private DialogueNotices _notices = null!;

    private float _health;
    private HeadsInView.Detour _detour;
    private bool _isMarked;
    private bool _isInCrowd;
    private ClipPlayer? _body;
    private CharacterCombat? _fighter;
    private float _shown = 1f;
    private Alarm? _autoHide;
    private Alarm? _flash;
    private Tween? _showing, _hiding, _shaking;
    private Color? _barColor;
    private Vector3 _size;

    public bool IsVisible => group == null ? Object.IsActive : group.Alpha > 0f;

    public void SetMaxHealth(float maxHp)
    {
        maxHealth = _health = maxHp;
        immediateHealthBar?.SetSilently(1f);
    }

    public void UpdateHealth(float currentHealth)
    {
        float before = _health;
        _health = Math.Clamp(currentHealth, 0f, maxHealth);
        if (_health <= 0f)
        {
            // An empty one tells nothing that his fall doesn't.
            _autoHide?.Clear();
            SetHealthBarVisibility(false);
            return;
        }

        ShowHealthBar();
        if (immediateHealthBar != null)
        {
            immediateHealthBar.Value = maxHealth > 0f ? _health / maxHealth : 0f;
        }

        if (_health < before)
        {
            Play(ref _shaking, static bar => bar.Transform.Shake(bar.shakeStrength, bar.shakeDuration, 10f));
        }

        if (!_isMarked)
        {
            HideLater();
        }
    }

    /// <summary>Among several opponents only one keeps his bar: whom the player means.</summary>
    public void StandFor(bool isCrowd, bool isMarked)
    {
        (bool was, _isInCrowd, _isMarked) = (_isMarked, isCrowd, isCrowd && isMarked);
        if (_isMarked && !was)
        {
            _autoHide?.Clear();
            ShowHealthBar();
        }
        else if (was && !_isMarked)
        {
            HideLater();
        }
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

    protected override void OnWake()
    {
        _size = Transform.LocalScale;
        SetHealthBarVisibility(false);
    }

    /// <summary>A scene has the picture to itself.</summary>
    protected override void OnEnable() => _notices.Started += Vanish;

    protected override void OnDisable() => _notices.Started -= Vanish;

    private void Vanish() => SetHealthBarVisibility(false);

    /// <summary>Goes with the head, also of somebody who crouches or lies there: above several it is clear whose it is.</summary>
    protected override void OnLateFrame()
    {
        if (!IsVisible || (_body ??= GetAbove<ClipPlayer>()) is not { } body)
        {
            return;
        }

        _fighter ??= body.Get<CharacterCombat>();
        _shown = Maths.MoveToward(_shown, _fighter is { HasRing: true } or { Body.IsDown: true } ? 0f : 1f, Time.FrameTime / MakesWayIn);
        Vector3 aside = _fighter?.Body.ShownAside ?? Vector3.Zero;
        Vector3 place = PassHeads(body.SocketOf(Bone.Head).Transform.Position + aside + Vector3.UnitY * AboveHead), now = Transform.Position;
        Transform.Position = Vector3.DistanceSquared(now, place) > 1f ? place : Maths.Lerp(now, place, 1f - MathF.Exp(-FollowRate * Time.FrameTime));
        if (Host.Cameras.Main is { } camera)
        {
            Transform.LocalScale = _size * MathF.Max(_shown, 0.01f) * MathF.Min(1f, Vector3.Distance(camera.View.Position, Transform.Position) / Nearest);
        }
    }

    /// <summary>Who ducks behind another one has his bar above both.</summary>
    private Vector3 PassHeads(Vector3 place)
    {
        Vector3 at = _interface.ToScreen(place);
        if (at.Z <= 0f)
        {
            return place;
        }

        Vector2 half = new Vector2(_interface.ToScreen(place + Vector3.UnitY).Y - at.Y) * s_half;
        at.Y += _heads.PassBy(new Vector2(at.X, at.Y), half, _interface.ScreenSize.Y, ref _detour);
        return _interface.ToWorld(new Vector2(at.X, at.Y), at.Z);
    }

    private void HideLater() =>
        (_autoHide ??= new Alarm(this, HideHealthBar)).Set(MathF.Min(_isInCrowd ? AmongOthersFor : hideAfterSeconds, hideAfterSeconds));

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
