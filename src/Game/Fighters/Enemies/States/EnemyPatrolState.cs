using System.Numerics;

namespace Corvane.Game.Fighters.Enemies.States;

/// <summary>Strolls about his corner, and starts a fight with whoever comes too near.</summary>
internal sealed class EnemyPatrolState : IEnemyState
{
    private const int Tries = 10;
    private const float LeastWay = 1.5f, Arrived = 0.3f;

    private float _waitTimer;
    private bool _isWaiting;

    public static bool ShouldEngage(bool huntPlayer, float distanceToPlayer, float detectionRange) => huntPlayer || distanceToPlayer <= detectionRange;

    public void Enter(EnemyAI enemy)
    {
        _isWaiting = false;
        GoOn(enemy);
    }

    public void Update(EnemyAI enemy)
    {
        if (enemy.CanPerformCombatActions())
        {
            enemy.TransitionToEnemyState(EnemyAI.State.Circling);
            return;
        }

        if (enemy.Target is { } target && ShouldEngage(enemy.huntPlayer, Vector3.Distance(target.Position, enemy.Transform.Position), enemy.detectionRange))
        {
            enemy.StartFight();
            return;
        }

        enemy.TurnTo(enemy.PlanarVelocity, 240f);
        if (_isWaiting)
        {
            _waitTimer -= enemy.Time.FrameTime;
            if (_waitTimer <= 0f)
            {
                _isWaiting = false;
                GoOn(enemy);
            }
        }
        else if (enemy.WayLeft <= Arrived)
        {
            _isWaiting = true;
            _waitTimer = enemy.patrolWaitTime;
            enemy.StandStill();
        }
    }

    private static void GoOn(EnemyAI enemy)
    {
        Vector3 goal = enemy.PatrolOrigin - enemy.Transform.Forward * (enemy.patrolRadius * 0.5f);
        for (int i = 0; i < Tries; i++)
        {
            Vector2 spot = enemy.Host.Chance.InDisc() * enemy.patrolRadius;
            if (enemy.Host.Navigation.Nearest(enemy.PatrolOrigin + new Vector3(spot.X, 0f, spot.Y), 2f, out Vector3 place)
                && Vector3.Distance(place, enemy.Transform.Position) > LeastWay && enemy.Host.Navigation.CanReach(enemy.Transform.Position, place))
            {
                goal = place;
                break;
            }
        }

        enemy.GoTo(goal, enemy.patrolSpeed);
    }
}
