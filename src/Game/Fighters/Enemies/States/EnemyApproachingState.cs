/*
 * Brings an enemy from his announcement to striking distance, then hands over to Attacking. Each
 * Update turns him and waits out the gesture; after that he strikes or paces if he is near with a
 * clear line, and chases otherwise. A failed turn ends in Circling when the target is gone or
 * still reachable, in Searching when no way leads there.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Fighters.Enemies.States;

/// <summary>It is his turn: he says so, comes, and strikes as soon as he is near enough.</summary>
internal sealed class EnemyApproachingState : IEnemyState
{
    private const float RunFromMetres = 6f, OwnGaitMetres = 0.6f, LongWayRoundMetres = 9f;
    private const float FastestRunMetresPerSecond = 5.3f;
    private const float AnnounceSeconds = 0.35f, BlockedSeconds = 2f, LongestTurnSeconds = 9f;

    private float _elapsed;
    private float _blockedFor;
    private bool _isThere;

    public void Enter(EnemyAI enemy)
    {
        // The machine keeps one object for all his turns, so the last turn's values must go.
        _elapsed = _blockedFor = 0f;
        _isThere = false;
        enemy.ForceReplan();
        enemy.ForgetView();
        enemy.ShowAlert();
        if (!enemy.IsCountering)
        {
            enemy.AnnounceTurn();
        }
    }

    public void Update(EnemyAI enemy)
    {
        if (enemy.Target is not { } target)
        {
            GiveUp(enemy);
            return;
        }

        Vector3 way = target.Position - enemy.Transform.Position;
        float distance = Maths.Level(way).Length(), start = enemy.AttackStartDistance;
        // Far off and faster than 1 m/s he looks where he runs, which may be round a corner;
        // otherwise at the target.
        enemy.TurnTo(distance > RunFromMetres && enemy.PlanarVelocity.LengthSquared() > 1f ? enemy.PlanarVelocity : way, 540f);
        _elapsed += enemy.Time.FrameTime;
        if (enemy.IsGesturing)
        {
            if (_elapsed < AnnounceSeconds)
            {
                return;
            }

            enemy.EndGesture();
        }

        bool isNear = distance <= start && MathF.Abs(way.Y) < enemy.MaxTargetHeightDifference * 0.5f;
        if (isNear && enemy.HasClearAttackLine(target))
        {
            if (enemy.StepsIntoView(target))
            {
                return;
            }

            if (!_isThere)
            {
                _isThere = true;
                enemy.StandStill();
            }

            if (enemy.MayStrike())
            {
                enemy.TransitionToEnemyState(EnemyAI.State.Attacking);
            }
            else
            {
                enemy.PaceAround(target);
            }

            return;
        }

        _isThere = false;

        // With a MoveSpeed of 3.5 and a multiplier of 2 he runs at 5.3 instead of 7, walks at 3.5
        // from 6 m, and does at least 1.4 on the last 0.6 m.
        float speed = distance > RunFromMetres ? MathF.Min(FastestRunMetresPerSecond, enemy.MoveSpeed * (enemy.Archetype?.RunSpeedMultiplier ?? 2f))
            : distance > start + OwnGaitMetres ? enemy.MoveSpeed : MathF.Max(enemy.OwnGaitSpeed, enemy.MoveSpeed * 0.4f);
        if (!enemy.Chase(isNear ? enemy.SpotWithClearLine(target) : target.Position, speed))
        {
            enemy.TransitionToEnemyState(EnemyAI.State.Searching);
            return;
        }

        if (enemy.HasAttackToken && enemy.WayLeft > LongWayRoundMetres && enemy.WayLeft > distance * 2f)
        {
            // A rail or a fence is between them: he comes all the same, but nobody waits for him.
            enemy.ReleaseCurrentAttackToken();
        }

        // Being near without a clear line counts as blocked even while he moves; farther off, only
        // less than 0.2 m/s does.
        _blockedFor = isNear || enemy.PlanarVelocity.LengthSquared() < 0.04f ? _blockedFor + enemy.Time.FrameTime : 0f;
        if (_blockedFor >= BlockedSeconds || _elapsed > LongestTurnSeconds)
        {
            if (enemy.CanReach(target.Position))
            {
                GiveUp(enemy);
            }
            else
            {
                enemy.TransitionToEnemyState(EnemyAI.State.Searching);
            }
        }
    }

    public void Exit(EnemyAI enemy)
    {
        // TransitionToEnemyState sets CurrentState before this runs, so it is already the next
        // state: the alert stays on only into the blow.
        if (enemy.CurrentState != EnemyAI.State.Attacking)
        {
            enemy.RemoveAlert();
        }
    }

    private static void GiveUp(EnemyAI enemy)
    {
        enemy.ReleaseCurrentAttackToken();
        enemy.TransitionToEnemyState(EnemyAI.State.Circling);
        enemy.AskAgainLater();
    }
}
