using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Navigation;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Props;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.Fighters;

/// <summary>
/// Everybody who fights by himself: he finds his way, keeps off the others, and knows when a blow is coming. Whom he fights
/// and when he strikes is what friends and enemies differ in.
/// </summary>
public abstract partial class BaseCharacterAI : CharacterCombat, ICombatStateProvider, ICombatEventListener, IGuarding
{
    private const float BroadcastRadius = 5f;

    /// <summary>How he takes blows, falls and gets up.</summary>
    public HitReactions? reactions;
    public EnemyHealthBar? healthBar;

    /// <summary>How far off he waits, strikes, and stands still before a blow.</summary>
    public float circlingDistance = 5f;
    public float attackRange = 1.5f;
    public float attackStopDistance = 0.9f;

    /// <summary>Seconds between two wishes to strike, from and to.</summary>
    public Vector2 attackRequestInterval = new(2f, 4f);

    [Inject] private protected IPlayerService _players = null!;
    [Inject] private protected EnemyAIManager _enemies = null!;
    [Inject] private protected GameDifficultyManager _difficulty = null!;

    private protected NavigationAgent? _agent;
    private protected float _attackRequestTimer;
    private protected float _attackCooldownTimer;

    [NotAuthored]
    public int CurrentHealth { get; private protected set; }

    /// <summary>Whether it is his turn to strike.</summary>
    [NotAuthored]
    public bool HasAttackToken { get; set; }

    public virtual bool IsDead => Body.State == FighterState.Dead;

    public bool IsKnockedDown => Body.IsDown;

    public virtual bool IsGuarding => Body.State == FighterState.Guarding;

    public bool IsStunned => Body.State == FighterState.Stunned;

    public Vector3 RagdollCenterPosition =>
        Body.IsDown && _animationPlayer != null ? _animationPlayer.SocketOf(Bone.Hips).Transform.Position with { Y = Transform.Position.Y } : Transform.Position;

    private protected DifficultySettings? Difficulty => _difficulty.GetCurrentDifficulty();

    /// <summary>Whom he fights.</summary>
    public abstract Transform? GetCurrentTarget();

    public abstract bool TakeDamage(HitData hit);

    public abstract void TakeHit(HitData hit);

    public abstract void OnCombatAction(CombatAction action);

    protected override void OnWake()
    {
        base.OnWake();
        _agent = Get<NavigationAgent>();
        _firmPlace = Transform.Position;
        _tempo = Host.ShowChance.Between(0.86f, 1.14f);
        Body.Dizzy = Host.Animation.ClipOf("dizzy");
        Body.StateChanged += OnBodyStateChanged;
        Body.MetWall += ShowWallHit;
        if (_characterController != null)
        {
            _characterController.Touched += contact => LooseThings.GiveWay(contact, _audio);
        }

        if (_agent != null)
        {
            _agent.MovesObject = false;
            _agent.Priority = Host.Chance.WholeThrough(30, 69);
        }

        if (_animationPlayer?.SocketOf(Bone.Hips) is { } hips)
        {
            // Some strike with the whole body.
            Hitbox trunk = hips.Get<Hitbox>() ?? hips.Add<Hitbox>();
            AllHitboxes.Add(trunk);
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        Move();
        GlowWhileRising();
    }

    /// <summary>Something else than his own will took hold of the body, or let go of it.</summary>
    private protected virtual void OnBodyStateChanged(FighterState before, FighterState now)
    {
        if (before is FighterState.Guarding or FighterState.Dodging)
        {
            BreakDefence();
        }

        if (now is not (FighterState.Free or FighterState.Attacking))
        {
            EndPose();
            StandStill();
        }
    }

    private void ShowWallHit(Vector3 place)
    {
        _effects.Spawn("HitEffectStrong", place, Quaternion.Identity, null);
        _audio.PlaySFXAtPosition("Drop", place);
        _feel.Shake(Transform, 0f, place, false, HitPower.Strong);
    }

    /// <summary>Tells everybody near that he strikes, so that they can guard or step aside.</summary>
    private protected void BroadcastCombatAction(CombatActionType type, Transform? target)
    {
        var action = new CombatAction { Type = type, Attacker = Transform, Target = target, Position = Transform.Position, Direction = Transform.Forward, Strength = 1f };
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            Tell(enemies[i], action);
        }

        IReadOnlyList<BaseCharacterAI> allies = _enemies.GetActiveAllies();
        for (int i = 0; i < allies.Count; i++)
        {
            Tell(allies[i], action);
        }
    }

    private void Tell(BaseCharacterAI listener, in CombatAction action)
    {
        if (listener != this && Vector3.DistanceSquared(listener.Transform.Position, action.Position) <= BroadcastRadius * BroadcastRadius)
        {
            listener.OnCombatAction(action);
        }
    }
}
