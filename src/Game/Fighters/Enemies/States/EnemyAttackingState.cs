namespace Corvane.Game.Fighters.Enemies.States;

/// <summary>Strikes or throws. Whatever becomes of the blow, he is among the others again afterwards.</summary>
internal sealed class EnemyAttackingState : IEnemyState
{
    public void Enter(EnemyAI enemy)
    {
        enemy.StandStill();
        enemy.ShowAlert();
        enemy.TellSwing();
        enemy.PerformAttack();
    }

    public void Update(EnemyAI enemy)
    {
        if (!enemy.IsBusyAttacking)
        {
            enemy.OnAttackFinished();
        }
    }
}
