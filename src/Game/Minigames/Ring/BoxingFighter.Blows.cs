using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Effects;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;

namespace Corvane.Game.Minigames.Ring;

/// <summary>His blows, and those that he takes.</summary>
public sealed partial class BoxingFighter
{
    /// <summary>What gets through a guard.</summary>
    private const float ThroughGuard = 0.15f;

    /// <summary>How fast he goes into his own blow, and how near.</summary>
    private const float StepIn = 1.6f, NearEnough = 1.04f;

    private const string Glow = "GloveGlow";

    /// <summary>A blow reaches so far when it lands.</summary>
    public float reach = 1.35f;

    /// <summary>When a blow lands and when it is over, as shares of its clip.</summary>
    public float impactFraction = 0.36f;
    public float punchHold = 0.85f;
    public float punchFade = 0.1f;
    public float attackSpeed = 1f;

    public float jabDamage = 5f, hookDamage = 12f, uppercutDamage = 20f;
    public float jabStamina = 12f, hookStamina = 20f, uppercutStamina = 30f;
    public MotionClip? jabLClip, jabRClip, hookLClip, hookRClip, uppercutLClip, uppercutRClip;

    /// <summary>Whether the glove that comes shines: one sees it before it strikes.</summary>
    public bool showsGlove;

    /// <summary>What is heard as he begins a jab, a hook and an uppercut: one can learn him by ear.</summary>
    public List<string> signSfx = ["BoxingSwing", "BoxingSwing", "BoxingSwing"];

    [Inject] private TestSwitches _switches = null!;

    private readonly EffectEmitter?[] _gloves = new EffectEmitter?[2];
    private MotionClip? _blowClip;
    private float _blowAt;
    private bool _hasLanded;

    /// <summary>He begins a blow.</summary>
    public event Action<BoxingFighter, BoxingMove>? OnPunch;

    /// <summary>His blow came to this: who was hit, with what, and how it ended.</summary>
    public event Action<BoxingFighter, BoxingMove, BoxingOutcome>? OnPunched;

    /// <summary>The blow that is under way.</summary>
    public BoxingMove CurrentBlow { get; private set; }

    /// <summary>Seconds until it lands; below 0 afterwards.</summary>
    public float TimeToImpact => CurrentState == State.Attacking && _blowClip != null ? (impactFraction - _blowAt) * _blowClip.Length / attackSpeed : float.NegativeInfinity;

    public string SignOf(BoxingMove blow) => signSfx[blow == BoxingMove.Jab ? 0 : blow == BoxingMove.Hook ? 1 : 2];

    public void Jab(int side) => Punch(BoxingMove.Jab, side);

    public void Hook(int side) => Punch(BoxingMove.Hook, side);

    public void Uppercut(int side) => Punch(BoxingMove.Uppercut, side);

    public static HitPower PowerOf(BoxingMove blow) => blow == BoxingMove.Jab ? HitPower.Light : blow == BoxingMove.Hook ? HitPower.Medium : HitPower.Strong;

    public BoxingOutcome ReceiveAttack(float damage)
    {
        if (CurrentState == State.Dodging)
        {
            Stamina = MathF.Min(maxStamina, Stamina + secondWind);
            return BoxingOutcome.Dodged;
        }

        bool isBlocked = CurrentState == State.Blocking;
        if (isBlocked)
        {
            Stamina -= blockHitStamina;
            _lastSpend = _now;
            damage *= ThroughGuard;
        }

        if (_switches.IsOneHitKillOn && Get<BoxingEnemyAI>() != null)
        {
            damage = Hp;
        }

        Hp = MathF.Max(0f, Hp - damage);
        if (Hp <= 0f)
        {
            _wish = null;
            Enter(State.KO, koClip, 0.05f);
            OnKO?.Invoke(this);
        }
        else if (isBlocked)
        {
            BreakGuardIfSpent();
        }
        else
        {
            Stagger();
        }

        return isBlocked ? BoxingOutcome.Blocked : BoxingOutcome.Landed;
    }

    /// <summary>The clip's own hand says which glove it is; where a boxer has one clip for both, the side makes no difference.</summary>
    private MotionClip? ClipOf(BoxingMove blow, int side) => (blow, side) switch
    {
        (BoxingMove.Jab, 0) => jabLClip,
        (BoxingMove.Jab, _) => jabRClip ?? jabLClip,
        (BoxingMove.Hook, 0) => hookLClip ?? hookRClip,
        (BoxingMove.Hook, _) => hookRClip ?? hookLClip,
        (_, 0) => uppercutLClip,
        _ => uppercutRClip ?? uppercutLClip,
    };

    private (float Damage, float Stamina) ValueOf(BoxingMove blow) => blow switch
    {
        BoxingMove.Jab => (jabDamage, jabStamina),
        BoxingMove.Hook => (hookDamage, hookStamina),
        _ => (uppercutDamage, uppercutStamina),
    };

    private void Punch(BoxingMove blow, int side)
    {
        if (IsDown || ClipOf(blow, side) is not { } clip || Buffer(blow, side) || !IsFree || !Spend(ValueOf(blow).Stamina))
        {
            return;
        }

        Enter(State.Attacking, clip, punchFade);
        if (Player?.Current is { } playing)
        {
            playing.Speed = attackSpeed;
        }

        (CurrentBlow, _blowClip, _blowAt, _hasLanded) = (blow, clip, 0f, false);
        ShowGlove(clip == hookRClip || clip == jabRClip || clip == uppercutRClip ? 1 : 0);
        OnPunch?.Invoke(this, blow);
    }

    private void AdvanceBlow(float seconds)
    {
        _blowAt += seconds * attackSpeed / _blowClip!.Length;
        if (!_hasLanded && Opponent is { IsDown: false } other)
        {
            Vector3 way = Maths.Level(other.Transform.Position - Transform.Position);
            if (way.Length() > NearEnough)
            {
                Transform.Position += Maths.Normalize(way) * (StepIn * seconds);
            }
        }

        if (!_hasLanded && _blowAt >= impactFraction)
        {
            _hasLanded = true;
            ShowGlove(null);
            Land();
        }

        if (CurrentState == State.Attacking && (_blowAt >= punchHold || (_hasLanded && _wish != null)))
        {
            ToIdle();
        }
    }

    private void Land()
    {
        if (Opponent is not { IsDown: false } other)
        {
            return;
        }

        bool isNear = Vector3.Distance(Transform.Position, other.Transform.Position) <= reach;
        BoxingOutcome outcome = isNear ? other.ReceiveAttack(ValueOf(CurrentBlow).Damage) : BoxingOutcome.Missed;
        OnPunched?.Invoke(other, CurrentBlow, outcome);
    }

    /// <summary>Lets one glove shine, or none.</summary>
    private void ShowGlove(int? side)
    {
        if (!showsGlove || Player is not { } body)
        {
            return;
        }

        for (int i = 0; i < _gloves.Length; i++)
        {
            if (i == side)
            {
                _gloves[i] ??= MakeGlow(body.SocketOf(i == 0 ? Bone.LeftHand : Bone.RightHand));
                _gloves[i]!.Play();
            }
            else
            {
                _gloves[i]?.Stop(true);
            }
        }
    }

    private EffectEmitter MakeGlow(SceneObject hand)
    {
        SceneObject glow = World.Create(Glow, hand.Transform, active: false);
        EffectEmitter emitter = glow.Add<EffectEmitter>();
        (emitter.Effect, emitter.PlaysAtOnce) = (Glow, false);
        glow.SetActive(true);
        return emitter;
    }
}
