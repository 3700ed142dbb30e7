using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Talk;

namespace Corvane.Game.Fighters;

/// <summary>Somebody in the street who likes to train. He falls when he has had enough, and gets up for another round.</summary>
public sealed partial class SparringPartner : CharacterCombat, IFighter, ICombatStateProvider, IGuarding, ICombatEventListener
{
    private const float ReachMetres = 2.2f, GuardMetres = 4f, AttentionMetres = 8f;
    private const float LyingSeconds = 2.5f, TurnDegreesPerSecond = 260f, FallMetresPerSecondSquared = 9.81f;

    public SparringRole role = SparringRole.Stand;

    /// <summary>Seconds from blow to blow.</summary>
    public float beat = 2f;
    public float maxHealth = 300f;

    /// <summary>What the player learns from knocking him out.</summary>
    public float experience = 25f;
    public HitReactions? reactions;
    public ClipTransition? guardIdle;
    public ClipTransition? guardHit;
    public ClipTransition? knockedOut;
    public EnemyHealthBar? healthBar;

    /// <summary>The talk with what he says when a round starts, when the player wins or loses it, and when it ends.</summary>
    public string talk = "";

    [Inject] private Player.IPlayerService _players = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private Talks _talks = null!;

    private Routine? _block;
    private float _beatTimer;
    private float _fall;
    private bool _isProvoked;

    /// <summary>Whether a round has started and the player hasn't lowered his fists since.</summary>
    private bool _isTraining;

    [NotAuthored]
    public float CurrentHealth { get; private set; }

    public bool IsKnockedDown => Body.IsDown;

    public bool IsStunned => Body.State == FighterState.Stunned;

    public bool IsDead => CurrentHealth <= 0f;

    public Vector3 RagdollCenterPosition =>
        IsKnockedDown && _animationPlayer != null ? _animationPlayer.SocketOf(Bone.Hips).Transform.Position with { Y = Transform.Position.Y } : Transform.Position;

    public bool IsGuarding => Body.State == FighterState.Guarding;

    HitReactions? IFighter.Reactions => reactions;

    float IFighter.HealthShare => CurrentHealth / maxHealth;

    bool IFighter.IsUntouchable => IsDead || Body.State == FighterState.Rising;

    /// <summary>Whoever has real enemies, is about to meet them, or has just seen the last one fall, doesn't want to train.</summary>
    private bool IsPlayerFighting => _fights is { IsCombatModeEnabled: true, IsInCombatIntro: false } && !_fights.IsCombatModeForced() && !_enemies.IsFightOn && !_enemies.HasJustEnded;

    public bool TakeDamage(HitData hit) => Body.Take(hit);

    float IFighter.Guard(HitData hit)
    {
        Vector3 place = hit.HitPoint == default ? Transform.Position + Vector3.UnitY * 1.3f : hit.HitPoint;
        _effects.Spawn("BlockEffect", place, Maths.Look(-hit.HitDirection), _audio);
        _feel.Shake(Transform, 0f, place, false, HitPower.Light, hit.Attacker);
        _blocked++;
        _alertUntil = Time.Now < _alertUntil ? Time.Now + AlertSeconds : _alertUntil;
        _block?.Stop();
        _block = Run(Block());
        return 0f;
    }

    bool IFighter.Suffer(float damage)
    {
        if (damage > 0f)
        {
            CurrentHealth = MathF.Max(0f, CurrentHealth - damage);
            healthBar?.UpdateHealth(CurrentHealth);
            _isProvoked = true;
        }

        return !IsDead;
    }

    /// <summary>He has had enough. Who fights in earnest is asked for another round; the others just get up.</summary>
    void IFighter.Die(HitData hit)
    {
        Teach();
        Say("won");
        World.Find<CombatModeManager>()?.Announce("FIGHT_WON");
        if (!IsKnockedDown)
        {
            Body.GetUpAfter(Body.Fall(hit, knockedOut), LyingSeconds, hit.HitDirection, reactions?.Knockdown.StandUpFront);
        }

        if (role == SparringRole.FightBack)
        {
            EndTraining();
            _fights.ExitCombat();
        }
    }

    public void TakeHit(HitData hit)
    {
        if (Shrugs(hit))
        {
            return;
        }

        Body.Reel(hit);
        if (Host.ShowChance.Happens(0.4f))
        {
            _audio.PlaySFXAtPosition("EnemyGrunt", Transform.Position);
        }
    }

    public void ApplyKnockdown(HitData hit, bool isKnockdownAttack, float knockdownDuration)
    {
        if (isKnockdownAttack && !IsKnockedDown)
        {
            Body.GetUpAfter(Body.Fall(hit), knockdownDuration, hit.HitDirection);
        }
    }

    public void ApplyStun(float duration) => Body.Stun(duration);

    public void ReleaseStun() => Body.EndStun();

    protected override void OnWake()
    {
        base.OnWake();
        Body.Dizzy = Host.Animation.ClipOf("dizzy");
        Body.StoodUp += GetFresh;
    }

    protected override void OnStart()
    {
        base.OnStart();
        CurrentHealth = maxHealth;
        healthBar?.SetMaxHealth(maxHealth);
        (_home, _homeYaw) = (Transform.Position, Transform.Yaw);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        float frame = Time.FrameTime;
        _fall = _characterController is { IsGrounded: true } ? 1f : MathF.Min(30f, _fall + FallMetresPerSecondSquared * frame);
        _characterController?.Move(-Vector3.UnitY * (_fall * frame));

        // His clock runs on while he is hit: who is hammered on strikes as soon as he can.
        _beatTimer += frame;
        GoOn();
        if (!Body.IsFree && !IsGuarding)
        {
            return;
        }

        Transform? player = _players.PlayerTransform;
        Vector3 way = player == null ? Vector3.Zero : Maths.Level(player.Position - Transform.Position);
        if (player == null || !IsPlayerFighting || way.Length() > AttentionMetres)
        {
            Body.End(FighterState.Guarding);
            _isProvoked = false;
            if (_isTraining && !IsPlayerFighting)
            {
                EndTraining();
                Say("end");
            }

            if (player == null || !_enemies.IsFightOn || !StandsAside(way))
            {
                Rest();
            }

            return;
        }

        if (!_isTraining)
        {
            BeginTraining();
            Say("start");
        }

        if (HasPlayerLost())
        {
            return;
        }

        if (WantsGuard)
        {
            Body.Begin(FighterState.Guarding);
        }
        else
        {
            Body.End(FighterState.Guarding);
        }

        TurnTo(Maths.Yaw(way));
        if (KeepDistance(player.Position, way.Length()))
        {
            return;
        }

        if ((IsGuarding && way.Length() < GuardMetres ? guardIdle?.Motion : null) is { } guard)
        {
            _animationPlayer?.Play(guard, 0.12f);
        }
        else if (CurrentStance?.IdleCombatAnimation is { } stance)
        {
            _animationPlayer?.Play(stance, 0.2f);
        }

        if (way.Length() < ReachMetres && Time.Now >= _guardsUntil && WantsToStrike())
        {
            StartSpecificAttack(CurrentStance?.GetRandomEnemyAttack(Host.Chance), player, null);
        }
    }

    private bool WantsToStrike()
    {
        if (_beatTimer < beat || !(role == SparringRole.Beat || (role == SparringRole.FightBack && _isProvoked)))
        {
            return false;
        }

        _beatTimer = MathF.Min(_beatTimer - beat, beat * 0.5f);
        return true;
    }

    private IEnumerator Block()
    {
        if (_animationPlayer != null && guardHit?.Motion is { } clip)
        {
            ClipState state = _animationPlayer.Play(clip, 0.03f, fromStart: true);
            CarryBy(state);
            yield return Wait.Seconds(state.Length);
        }
    }

    private void Say(string when)
    {
        if (talk.Length > 0)
        {
            _talks.Say(talk, when);
        }
    }

    /// <summary>A new round begins when the player strikes.</summary>
    private void GetFresh()
    {
        if (IsDead)
        {
            (CurrentHealth, _isProvoked) = (maxHealth, false);
            healthBar?.SetMaxHealth(maxHealth);
        }
    }
}

/// <summary>What a sparring partner does when somebody wants to fight him.</summary>
public enum SparringRole
{
    Stand,
    Guard,

    /// <summary>Strikes again and again, at the same beat.</summary>
    Beat,

    /// <summary>Fights in earnest once he is hit: guards, strikes in chains, and breaks out when blows rain on him.</summary>
    FightBack,
}
