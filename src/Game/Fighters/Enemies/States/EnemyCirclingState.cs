using System.Numerics;

namespace Corvane.Game.Fighters.Enemies.States;

/// <summary>Waits among the others where he is seen, and asks for his turn when he has had enough of it.</summary>
internal sealed class EnemyCirclingState : IEnemyState
{
    /// <summary>Farther off he looks where he goes.</summary>
    private const float FacingDistance = 9f;

    public void Enter(EnemyAI enemy)
    {
        enemy.DrawPatience();
        if (enemy.Archetype is { SkipCircling: true })
        {
            enemy.AttackRequestTimer = 0f;
        }
    }

    public void Update(EnemyAI enemy)
    {
        if (enemy.Target is not { } target)
        {
            return;
        }

        if (enemy.RunsAway())
        {
            return;
        }

        float frame = enemy.Time.FrameTime;
        Vector3 way = target.Position - enemy.Transform.Position;
        bool isRunningUp = way.Length() > FacingDistance && enemy.PlanarVelocity.LengthSquared() > 1f;
        enemy.TurnTo(isRunningUp ? enemy.PlanarVelocity : way);
        if (enemy.IsShruggingOff)
        {
            // Whoever only taps him doesn't keep him from striking.
            RequestWhenDue(enemy, frame);
            return;
        }

        if (enemy.IsGesturing || enemy.ShowWhatIsDue())
        {
            enemy.CountAttackTimers(frame);
            return;
        }

        if (enemy.IsInCourtesyPause)
        {
            enemy.StandStill();
            enemy.CountAttackTimers(frame);
            return;
        }

        if (enemy.LeavesCorner())
        {
            return;
        }

        enemy.KeepPlace();
        RequestWhenDue(enemy, frame);
    }

    private static void RequestWhenDue(EnemyAI enemy, float frame)
    {
        if (enemy.WantsToAttack(frame))
        {
            enemy.TransitionToEnemyState(enemy.Throws ? EnemyAI.State.Throwing : EnemyAI.State.RequestingAttack);
        }
    }
}
