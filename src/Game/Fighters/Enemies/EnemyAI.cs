using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Enemies.States;

namespace Corvane.Game.Fighters.Enemies;

/// <summary>
/// Somebody who fights against the player. He waits among the others until the director gives him a turn, comes, strikes and
/// goes back. What he does at the moment is his state; what blows do to him is his body's business.
/// </summary>
public partial class EnemyAI : BaseCharacterAI, IFighter
{
    private const string DatabaseWarning = "[EnemyAI] {0}: '{1}' not found in EnemyDatabase ({2} entries). Using prefab defaults.";

    /// <summary>Who he is; his row in the table of opponents is found by the name.</summary>
    public CharacterBaseStats? characterData;

    /// <summary>For somebody who stands in no table.</summary>
    [Authored] private EnemyArchetype? _archetype = null;
    [Authored] private EnemyPathfindingConfig? _pathfindingConfig = null;
    public int maxHealth = 100;
    public EnemyRank rank;

    /// <summary>The name that quests count.</summary>
    public string enemyType = EnemyEntry.AnyType;

    /// <summary>The quest that brought him; only there he counts.</summary>
    public string questSourceId = "";
    public float xpReward = 10f;

    /// <summary>Whether the player has learnt already what there is to learn from beating him.</summary>
    [NotAuthored]
    public bool HasPaid { get; set; }

    /// <summary>Whether the story waits for this fight: then nobody dares more than he must.</summary>
    [NotAuthored]
    public bool IsInStory { get; set; }

    public int maxKnockdownHits = 3;
    public string attackGruntSFX = "";

    private readonly AIStateMachine _machine;

    public EnemyAI() => _machine = new AIStateMachine(this);

    /// <summary>What somebody does, in the order in which it is stored.</summary>
    public enum State
    {
        Idle = 0,
        Circling = 1,
        RequestingAttack = 2,
        Approaching = 3,
        Attacking = 4,
        HitStun = 5,
        Knockdown = 6,
        StandUp = 7,
        Dead = 8,
        Blocking = 9,
        Dodging = 10,
        Throwing = 11,
        Patrol = 12,
        Searching = 13,
    }

    /// <summary>Whether he takes part in a fight.</summary>
    public enum EnemyCombatState
    {
        Normal = 0,
        Interacting = 1,
        EnteringCombat = 2,
        InCombat = 3,
        ExitingCombat = 4,
        IntroSequence = 5,
    }

    [NotAuthored]
    public State CurrentState { get; private set; }

    public EnemyArchetype? Archetype => _archetype;

    public EnemyPathfindingConfig PathfindingConfig => _pathfindingConfig ??= new EnemyPathfindingConfig();

    private State RestState => patrolEnabled ? State.Patrol : State.Idle;

    /// <summary>The one way into another state. Nobody comes back from the last one.</summary>
    public void TransitionToEnemyState(State next)
    {
        if (CurrentState == State.Dead)
        {
            return;
        }

        if (IsOutOfFight && next is State.RequestingAttack or State.Approaching or State.Attacking or State.Throwing)
        {
            ReleaseCurrentAttackToken();
            next = State.Circling;
        }

        if (CurrentState is State.Attacking or State.Throwing && next != CurrentState)
        {
            _isGrabAttack = false;
        }

        if (next is State.Knockdown or State.Dead)
        {
            RemoveAlert();
        }

        CurrentState = next;
        _machine.ChangeState(next);
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        _enemies.RegisterEnemy(this);
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        RemoveAlert();
        EndAura();
        _enemies.UnregisterEnemy(this);
        RemoveFromDamageableCache(_characterController);
        RemoveFromCombatStateCache(Transform);
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        _traps?.Clear();
    }

    protected override void OnStart()
    {
        base.OnStart();
        ApplyDatabaseConfig();
        TakeBearing();
        TakeThings();
        Body.PushResistance = _archetype?.KnockbackResistMultiplier ?? 1f;
        InitializeEnemyHealth();
        _patrolOrigin = Transform.Position;
        PrepareChase();
        TransitionToEnemyState(RestState);
        if (IsInCombat)
        {
            // He was sent into the fight before he knew who he is.
            StartTypeHabits();
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        CryOut();
        Sweep();
        ShowMarks();
        float frame = Time.FrameTime;
        if (CurrentState == State.Dead || frame <= 0f)
        {
            return;
        }

        CountDown(frame);
        WatchOwnBlow();
        if (CombatState == EnemyCombatState.IntroSequence)
        {
            TakeGait(true);
            return;
        }

        TakeGait(IsInCombat);
        if (IsInCombat)
        {
            FindTarget();
            if (_currentFoe == null)
            {
                ReleaseCurrentAttackToken();
                StandStill();
                return;
            }
        }
        else if (IsAtRest && CurrentState != RestState)
        {
            TransitionToEnemyState(RestState);
        }
        else if (!IsLookingOn && WatchesFight && Body.IsFree && !IsPosing && WayLeft <= 0f)
        {
            TurnTo(_players.PlayerTransform!.Position - Transform.Position);
        }

        _machine.Update();
    }

    /// <summary>Whether the state is one that a fight's end may change.</summary>
    private bool IsAtRest => CurrentState is not (State.Attacking or State.Throwing or State.HitStun or State.Knockdown or State.StandUp or State.Dead or State.Blocking or State.Dodging);

    private void ApplyDatabaseConfig()
    {
        EnemyDatabase? database = Host.Assets.Get<EnemyDatabase>(EnemyDatabase.SharedKey);
        if (characterData == null || database == null)
        {
            Log.Warning(database == null
                ? $"[EnemyAI] {Name}: _enemyDatabase is NULL. DI injection failed — using prefab defaults."
                : $"[EnemyAI] {Name}: characterData is NULL. Cannot lookup database entry.");
            return;
        }

        if (database.GetByCharacterStats(characterData) is not { } row)
        {
            Log.Warning(string.Format(System.Globalization.CultureInfo.InvariantCulture, DatabaseWarning, Name, characterData.characterName, database.entries.Count));
            return;
        }

        _archetype = row.archetype ?? _archetype;
        CurrentStance = row.combatStance ?? CurrentStance;
        rank = row.rank;
        enemyType = row.enemyType is "" or EnemyEntry.AnyType ? enemyType : row.enemyType;
        maxHealth = row.baseMaxHealth > 0 ? row.baseMaxHealth : maxHealth;
        xpReward = row.xpReward > 0f ? row.xpReward : xpReward;
        maxKnockdownHits = row.maxKnockdownHits > 0 ? row.maxKnockdownHits : maxKnockdownHits;
        attackRequestInterval = row.attackIntervalOverride.X >= 0f ? row.attackIntervalOverride : attackRequestInterval;
        circlingDistance = row.circlingDistanceOverride >= 0f ? row.circlingDistanceOverride : circlingDistance;
    }

    private void CountDown(float frame)
    {
        _courtesyPauseTimer = MathF.Max(0f, _courtesyPauseTimer - frame);
        _targetFocusTimer = MathF.Max(0f, _targetFocusTimer - frame);
        _grabCooldownTimer = MathF.Max(0f, _grabCooldownTimer - frame);
        _debuffCooldownTimer = MathF.Max(0f, _debuffCooldownTimer - frame);
        MendArmor(frame);
    }
}
