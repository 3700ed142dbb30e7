namespace Corvane.Game.Fighters.Enemies.States;

/// <summary>Stands where he was put until there is a fight.</summary>
internal sealed class EnemyIdleState : IEnemyState
{
    public void Enter(EnemyAI enemy) => enemy.StandStill();

    public void Update(EnemyAI enemy)
    {
        if (enemy.CanPerformCombatActions())
        {
            enemy.TransitionToEnemyState(EnemyAI.State.Circling);
            return;
        }

        enemy.StandAside();
    }
}
