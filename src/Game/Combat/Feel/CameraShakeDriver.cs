using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Player;

namespace Corvane.Game.Combat.Feel;

/// <summary>Makes a blow felt: time stands still, the picture jolts, the victim trembles and flashes, the damage rises.</summary>
public sealed class CameraShakeDriver : Component
{
    private const string FreezeHold = "hit";
    private const float JoltSwings = 11f;

    /// <summary>At most so many bodies tremble at once.</summary>
    private const int MostStruck = 8;

    private static readonly Color s_critical = Color.Parse("FFEB04");

    [MustBeSet] public HitFeel? light;
    [MustBeSet] public HitFeel? medium;
    [MustBeSet] public HitFeel? strong;
    public CombatCenteredCamera? combatCamera;

    /// <summary>What shows numbers and words in the fight.</summary>
    [MustBeSet] public Template? textTemplate;

    [Inject] private IPlayerService _players = null!;

    private readonly List<Struck> _struck = [];
    private readonly Queue<CombatText> _texts = [];
    private readonly List<CombatText> _words = [];
    private readonly Action<CombatText> _takeBack;
    private HitFeel? _narrowed;
    private double _narrowedAt;
    private bool _isHigh;

    private readonly record struct Struck(Renderer Body, HitFeel Feel, Vector3 Side, double Start);

    public CameraShakeDriver() => _takeBack = text =>
    {
        _words.Remove(text);
        _texts.Enqueue(text);
    };

    public CombatCenteredCamera? CombatCamera => combatCamera;

    /// <summary>How many texts were ever made: fights reuse them.</summary>
    public int TextCount { get; private set; }

    public HitFeel? FeelOf(HitPower power) => power switch
    {
        HitPower.Strong => strong ?? medium,
        HitPower.Medium => medium,
        _ => light,
    };

    /// <summary>Time stands still, and the picture moves, only for the player's own blows and those that he takes.</summary>
    /// <param name="damageAmount">At 0 or below no number shows.</param>
    /// <param name="attacker">Whose blow it is; the player's without one.</param>
    public void Shake(Transform? target, float damageAmount, Vector3 hitPosition, bool isCritical, HitPower power, Transform? attacker = null)
    {
        if (FeelOf(power) is not { } feel)
        {
            return;
        }

        Transform? own = _players.PlayerTransform;
        if (attacker != null && own != null && attacker.Root != own.Root && target?.Root != own.Root)
        {
            Tremble(target, feel, Maths.Normalize(Maths.Level((target ?? attacker).Position - attacker.Position)));
            return;
        }

        Time.Freeze(FreezeHold, feel.FreezeSeconds);
        Host.Devices.Tremble(power == HitPower.Light ? Rumble.Light : Rumble.Medium);
        Vector3 way = target == null || own is not { } player ? Vector3.UnitZ
            : Maths.Normalize(Maths.Level(target == player ? player.Position - hitPosition : target.Position - player.Position));
        if (Host.Cameras.Main is { } camera)
        {
            Host.Cameras.Shake(camera.Transform.DirectionToLocal(way) * feel.CameraPush, feel.CameraSeconds, JoltSwings);
        }

        (_narrowed, _narrowedAt) = (feel, Time.UnscaledNow);
        Tremble(target, feel, way);
        if (damageAmount > 0f)
        {
            if (target?.Object.GetAbove<EnemyAI>() is { } met)
            {
                // Why the last blow did nothing is of no interest any more.
                MakeRoom(met, false);
            }

            string number = Maths.Round(damageAmount).ToString(CultureInfo.InvariantCulture);
            ShowText(isCritical ? $"<sprite name=\"Critical\">{number}" : number, Beside(target?.Object.Get<CharacterCombat>() is { } struck ? CharacterCombat.HeadOf(struck) : hitPosition, way), isCritical ? s_critical : Color.White, feel.NumberSize, true);
        }
    }

    private void Tremble(Transform? target, HitFeel feel, Vector3 way)
    {
        if (target?.Object.GetBelow<PersonFigure>() is { } body)
        {
            Forget(body);
            if (_struck.Count < MostStruck)
            {
                _struck.Add(new Struck(body, feel, Vector3.Cross(Vector3.UnitY, way), Time.UnscaledNow));
            }
        }
    }

    /// <summary>Words that rise from a place and fade.</summary>
    /// <param name="isDamage">It is what a blow has cost.</param>
    /// <param name="over">Over whose head they stand: there is room for one word at a time.</param>
    /// <param name="isAdvice">They tell what helps, and aren't covered by what hasn't.</param>
    public void ShowText(string text, Vector3 place, Color color, float size = 1f, bool isDamage = false, EnemyAI? over = null, bool isAdvice = false)
    {
        if (textTemplate == null || (over != null && !MakeRoom(over, isAdvice)))
        {
            return;
        }

        if (!_texts.TryDequeue(out CombatText? shown))
        {
            shown = World.Copy(textTemplate, Transform, Vector3.Zero, Quaternion.Identity).Get<CombatText>();
            TextCount++;
        }

        if (over != null && shown != null)
        {
            (shown.Over, shown.IsAdvice) = (over, isAdvice);
            _words.Add(shown);
        }

        shown?.Show(text, place, color, size, isDamage, _takeBack);
    }

    private bool MakeRoom(EnemyAI over, bool isAdvice)
    {
        for (int i = _words.Count - 1; i >= 0; i--)
        {
            if (_words[i].Over == over)
            {
                if (_words[i].IsAdvice && !isAdvice)
                {
                    return false;
                }

                _words[i].End();
            }
        }

        return true;
    }

    /// <summary>Behind the victim's head as the picture shows him, past the end of his bar and as far as he reels: neither of the two has it in his face. Of two quick blows each has its own height.</summary>
    private Vector3 Beside(Vector3 head, Vector3 way)
    {
        const float Aside = 0.75f, Up = 0.2f, Next = 0.24f;
        Vector3 right = Host.Cameras.Main?.Transform.Right ?? Vector3.UnitX;
        return head + right * (Vector3.Dot(right, way) < 0f ? -Aside : Aside) + Vector3.UnitY * ((_isHigh = !_isHigh) ? Up + Next : Up);
    }

    protected override void OnEnable() => Host.Cameras.Updated += Narrow;

    protected override void OnDisable()
    {
        Host.Cameras.Updated -= Narrow;
        for (int i = _struck.Count - 1; i >= 0; i--)
        {
            Calm(_struck[i].Body);
        }

        _struck.Clear();
    }

    protected override void OnLateFrame()
    {
        double now = Time.UnscaledNow;
        for (int i = _struck.Count - 1; i >= 0; i--)
        {
            (Renderer body, HitFeel feel, Vector3 side, double start) = _struck[i];
            float age = (float)(now - start);
            if (body.IsDestroyed || age >= MathF.Max(feel.TrembleSeconds, feel.FlashSeconds))
            {
                Calm(body);
                _struck.RemoveAt(i);
                continue;
            }

            float left = Maths.Clamp01(1f - age / feel.TrembleSeconds);
            float swing = MathF.Cos(age * feel.TremblesPerSecond * MathF.Tau) * feel.Tremble * left;
            Vector3 push = side * swing;
            body.Transform.Sway = new Sway(body.Transform.Parent?.DirectionToLocal(push) ?? push, default, default);
            body.Veil = age < feel.FlashSeconds ? feel.Flash : Color.Clear;
        }
    }

    private static void Calm(Renderer body)
    {
        if (!body.IsDestroyed)
        {
            body.Transform.Sway = null;
            body.Veil = Color.Clear;
        }
    }

    private void Forget(Renderer body)
    {
        for (int i = _struck.Count - 1; i >= 0; i--)
        {
            if (_struck[i].Body == body)
            {
                _struck.RemoveAt(i);
            }
        }
    }

    private void Narrow(CameraBrain brain)
    {
        float age = (float)(Time.UnscaledNow - _narrowedAt);
        if (_narrowed is { } feel && age < feel.CameraSeconds && !brain.IsResting && brain.Get<SceneCamera>() is { } camera)
        {
            float left = 1f - age / feel.CameraSeconds;
            camera.FieldOfView -= feel.CameraNarrowing * left * left;
        }
    }
}
