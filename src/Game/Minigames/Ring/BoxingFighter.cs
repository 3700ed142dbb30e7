using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Minigames.Ring;

/// <summary>
/// Somebody in the ring: his strength, his breath, and the one thing that he does just now. What he wants to do next waits for a
/// moment until he is free. Who decides for him stands beside it.
/// </summary>
public sealed partial class BoxingFighter : Component
{
    /// <summary>What lies behind somebody who is knocked out while he rises is not hit again.</summary>
    private const float DodgeShare = 0.8f;

    public string fighterName = "Fighter";

    /// <summary>The id of the person whose face the display shows.</summary>
    public string portrait = "";

    public float maxHp = 100f;

    /// <summary>Who has waited for one long round boxes that, so many seconds, and nobody loses it. 0 for a match like all others.</summary>
    public float onlyRound;
    public float maxStamina = 100f;
    public float staminaRegen = 24f;
    public float regenDelay = 0.6f;
    public float dodgeStamina = 10f;

    /// <summary>What comes back with each blow that he has slipped: whoever looks gets farther than whoever hammers.</summary>
    public float secondWind;

    /// <summary>What the guard costs in a second, and for each blow on it.</summary>
    public float blockDrain = 16f;
    public float blockHitStamina = 10f;
    public float hitStun = 0.36f;

    /// <summary>So long a wish waits until he is free.</summary>
    public float inputBuffer = 0.5f;

    public MotionClip? idleClip, blockClip, dodgeLClip, dodgeRClip, hitClip, koClip, getUpClip;

    private (BoxingMove Move, int Side, double At)? _wish;
    private double _now, _lastSpend = double.NegativeInfinity;
    private float _left, _fallen;

    public enum State
    {
        Idle = 0,
        Attacking = 1,
        Blocking = 2,
        Dodging = 3,
        Hit = 4,
        KO = 5,
        Celebrate = 6,
        GetUp = 7,
    }

    /// <summary>Raised when his strength is gone.</summary>
    public event Action<BoxingFighter>? OnKO;

    /// <summary>He wanted to do something, and had no breath for it.</summary>
    public event Action? OnStaminaFail;

    public float Hp { get; private set; }

    public float Stamina { get; private set; }

    public State CurrentState { get; private set; }

    public bool IsDown => CurrentState == State.KO;

    public bool Busy => CurrentState is State.Attacking or State.Dodging or State.Hit or State.KO or State.GetUp;

    public BoxingFighter? Opponent { get; set; }

    private bool IsFree => CurrentState is State.Idle or State.Celebrate;

    private ClipPlayer? Player => Get<ClipPlayer>();

    /// <param name="side">0 is his left.</param>
    public void Dodge(int side)
    {
        if (!IsDown && !Buffer(BoxingMove.Dodge, side) && IsFree && Spend(dodgeStamina))
        {
            MotionClip? clip = side == 0 ? dodgeLClip : dodgeRClip;
            Enter(State.Dodging, clip, 0.05f, (clip?.Length ?? 0.45f) * DodgeShare);
        }
    }

    /// <summary>Only who stands still can raise his guard.</summary>
    public void SetBlock(bool on)
    {
        if (!on)
        {
            if (CurrentState == State.Blocking)
            {
                ToIdle();
            }
        }
        else if (IsFree)
        {
            if (Stamina > 0f)
            {
                Enter(State.Blocking, blockClip, 0.1f);
            }
            else
            {
                OnStaminaFail?.Invoke();
            }
        }
    }

    /// <summary>A new round: everything is back, and whoever lay there gets up.</summary>
    public void ResetFighter()
    {
        bool wasDown = IsDown;
        (Hp, Stamina, _lastSpend, _wish) = (maxHp, maxStamina, double.NegativeInfinity, null);
        if (wasDown && getUpClip != null)
        {
            Enter(State.GetUp, getUpClip, 0.1f, getUpClip.Length);
        }
        else
        {
            ToIdle();
        }
    }

    /// <summary>It is over for him: whoever lay there gets up, and he takes his hands down.</summary>
    public void Retire(MotionClip? standing)
    {
        (idleClip, _wish) = (standing ?? idleClip, null);
        if (IsDown && getUpClip != null)
        {
            Enter(State.GetUp, getUpClip, 0.1f, getUpClip.Length);
        }
        else
        {
            ToIdle();
        }
    }

    /// <summary>Drops everything and stands.</summary>
    public void ForceIdle()
    {
        _wish = null;
        ToIdle();
    }

    public void Celebrate(MotionClip? clip)
    {
        _wish = null;
        Enter(State.Celebrate, clip, 0.15f);
    }

    /// <summary>Goes on for so many seconds.</summary>
    public void Advance(float seconds)
    {
        _now += seconds;
        KeepApart();
        if (IsDown)
        {
            FallBack(seconds);
            return;
        }

        Breathe(seconds);
        if (CurrentState == State.Attacking)
        {
            AdvanceBlow(seconds);
        }
        else if (CurrentState is State.Dodging or State.Hit or State.GetUp && (_left -= seconds) <= 0f)
        {
            ToIdle();
        }
    }

    /// <summary>Away from the other one's feet, as far as the fall goes.</summary>
    private void FallBack(float seconds)
    {
        if (koClip is { Length: > 0f } fall && _fallen < 1f)
        {
            float next = MathF.Min(1f, _fallen + seconds / fall.Length);
            Transform.Position += Vector3.Transform(fall.Move(_fallen, next, false).Move, Transform.Rotation);
            _fallen = next;
        }
    }

    protected override void OnWake() => (Hp, Stamina) = (maxHp, maxStamina);

    protected override void OnEnable() => ForceIdle();

    protected override void OnFrame() => Advance(Time.FrameTime);

    private bool Spend(float cost)
    {
        if (Stamina < cost)
        {
            OnStaminaFail?.Invoke();
            return false;
        }

        Stamina -= cost;
        _lastSpend = _now;
        return true;
    }

    private void Breathe(float seconds)
    {
        if (CurrentState == State.Blocking)
        {
            _lastSpend = _now;
            Stamina -= blockDrain * seconds;
            BreakGuardIfSpent();
        }
        else if (_now - _lastSpend >= regenDelay)
        {
            Stamina = MathF.Min(maxStamina, Stamina + staminaRegen * seconds);
        }
    }

    private void BreakGuardIfSpent()
    {
        if (Stamina <= 0f)
        {
            Stamina = 0f;
            Stagger();
        }
    }

    private void Stagger() => Enter(State.Hit, hitClip, 0.08f, hitStun);

    /// <returns>Whether he is busy, so that it waits.</returns>
    private bool Buffer(BoxingMove move, int side)
    {
        if (Busy)
        {
            _wish = (move, side, _now);
        }

        return Busy;
    }

    private void ToIdle()
    {
        Enter(State.Idle, idleClip, 0.15f, isNew: false);
        _walking = null;
        if (_wish is { } wish)
        {
            _wish = null;
            if (_now - wish.At <= inputBuffer)
            {
                Do(wish.Move, wish.Side);
            }
        }
    }

    private void Do(BoxingMove move, int side)
    {
        if (move == BoxingMove.Dodge)
        {
            Dodge(side);
        }
        else
        {
            Punch(move, side);
        }
    }

    private void Enter(State state, MotionClip? clip, float fade, float seconds = 0f, bool isNew = true)
    {
        (CurrentState, _left, _fallen) = (state, seconds, 0f);
        ShowGlove(null);
        if (clip != null)
        {
            Player?.Play(clip, fade, fromStart: isNew);
        }
    }
}

/// <summary>What a boxer can wish to do.</summary>
public enum BoxingMove
{
    Jab = 1,
    Hook = 2,
    Dodge = 3,
    Uppercut = 4,
}

/// <summary>What became of a blow.</summary>
public enum BoxingOutcome
{
    Landed,
    Blocked,
    Dodged,
    Missed,
}
