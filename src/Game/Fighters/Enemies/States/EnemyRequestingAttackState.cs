namespace Corvane.Game.Fighters.Enemies.States;

/// <summary>Asks the director for a turn: yes or no, in the same moment.</summary>
internal sealed class EnemyRequestingAttackState : IEnemyState
{
    public void Enter(EnemyAI enemy)
    {
        enemy.HasAttackToken = enemy.Archetype is not { IgnoreAttackToken: true } && enemy.AskForTurn();
        if (enemy.HasAttackToken || enemy.Archetype is { IgnoreAttackToken: true })
        {
            enemy.ChooseAttack();
            enemy.TransitionToEnemyState(EnemyAI.State.Approaching);
            return;
        }

        enemy.TransitionToEnemyState(EnemyAI.State.Circling);
        enemy.AskAgainLater();
    }
}
