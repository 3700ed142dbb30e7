using System.Numerics;

namespace Corvane.Game.Fighters.Enemies.States;

/// <summary>Has lost him: goes where there last was a way, looks round, and takes up the chase again or gives up.</summary>
internal sealed class EnemySearchingState : IEnemyState
{
    private const float LookInterval = 1.2f, LookRate = 60f, Arrived = 0.3f;

    private float _searchTimer;
    private float _checkTimer;

    public void Enter(EnemyAI enemy)
    {
        enemy.ReleaseCurrentAttackToken();
        enemy.RemoveAlert();
        _searchTimer = enemy.PathfindingConfig.SearchDuration;
        _checkTimer = enemy.PathfindingConfig.ReplanInterval;
        enemy.GoTo(enemy.LastReachablePlayerPos, enemy.patrolSpeed);
    }

    public void Update(EnemyAI enemy)
    {
        if (enemy.IsLeaping)
        {
            return;
        }

        float frame = enemy.Time.FrameTime;
        _searchTimer -= frame;
        _checkTimer -= frame;
        if (_checkTimer <= 0f)
        {
            _checkTimer = enemy.PathfindingConfig.ReplanInterval;
            if (enemy.Target is { } target && Vector3.Distance(target.Position, enemy.Transform.Position) <= MathF.Max(enemy.PathfindingConfig.HearingRadius, enemy.detectionRange))
            {
                if (enemy.CanReach(target.Position))
                {
                    enemy.ForceReplan();
                    enemy.TransitionToEnemyState(EnemyAI.State.Circling);
                    return;
                }

                enemy.LeapDownTo(target.Position);
            }
        }

        if (enemy.WayLeft > Arrived)
        {
            enemy.TurnTo(enemy.PlanarVelocity, 240f);
        }
        else
        {
            enemy.StandStill();
            bool isLeft = (int)(_searchTimer / LookInterval) % 2 == 0;
            enemy.Transform.Yaw += (isLeft ? -LookRate : LookRate) * frame;
        }

        if (_searchTimer <= 0f)
        {
            enemy.LoseTrack();
        }
    }
}
