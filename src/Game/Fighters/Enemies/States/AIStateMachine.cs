/*
 * Passes an enemy's frame to the behaviour object of his current state.
 * EnemyAI.TransitionToEnemyState calls ChangeState and his OnFrame calls Update; the machine picks
 * no state itself. Behaviours are handed the enemy with each call and ask for the next change
 * through him.
 */
namespace Corvane.Game.Fighters.Enemies.States;

/// <summary>Runs what an enemy does by his own will. Blows are his body's business: then nothing runs here.</summary>
public sealed class AIStateMachine
{
    private readonly EnemyAI _enemy;
    private readonly Dictionary<EnemyAI.State, IEnemyState> _states;
    private IEnemyState? _current;

    public AIStateMachine(EnemyAI enemy)
    {
        _enemy = enemy;
        var attacking = new EnemyAttackingState();
        var empty = new EnemyEmptyState();
        // ChangeState looks up without a fallback, so a State without an entry here would throw.
        // Attacking and Throwing share one object; passing between them still runs its Exit and
        // Enter.
        _states = new Dictionary<EnemyAI.State, IEnemyState>
        {
            [EnemyAI.State.Idle] = new EnemyIdleState(),
            [EnemyAI.State.Patrol] = new EnemyPatrolState(),
            [EnemyAI.State.Circling] = new EnemyCirclingState(),
            [EnemyAI.State.RequestingAttack] = new EnemyRequestingAttackState(),
            [EnemyAI.State.Approaching] = new EnemyApproachingState(),
            [EnemyAI.State.Attacking] = attacking,
            [EnemyAI.State.Throwing] = attacking,
            [EnemyAI.State.Searching] = new EnemySearchingState(),
            [EnemyAI.State.HitStun] = empty,
            [EnemyAI.State.Knockdown] = empty,
            [EnemyAI.State.StandUp] = empty,
            [EnemyAI.State.Dead] = empty,
            [EnemyAI.State.Blocking] = empty,
            [EnemyAI.State.Dodging] = empty,
        };
    }

    public void ChangeState(EnemyAI.State next)
    {
        _current?.Exit(_enemy);
        // Set before Enter runs, so a behaviour that changes state inside Enter gets its own Exit.
        _current = _states[next];
        _current.Enter(_enemy);
    }

    public void Update() => _current?.Update(_enemy);
}

/// <summary>One thing that an enemy does.</summary>
public interface IEnemyState
{
    void Enter(EnemyAI enemy) { }

    void Update(EnemyAI enemy) { }

    void Exit(EnemyAI enemy) { }
}
