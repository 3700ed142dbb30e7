/*
 * Picks who among the waiting enemies makes a gesture, and when. Step runs on a shared clock and
 * gives the gesture to whoever is longest overdue by his own due time, as long as few enough are
 * gesturing already. SendOff and Mourn answer events at once and go round both clocks. Forget must
 * be called when somebody leaves the roster, or his due time stays behind.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Director;

/// <summary>Keeps those who wait alive without making them restless: one gesture at a time, two in a crowd.</summary>
public sealed class Gestures(Host host)
{
    private const float ShortestPauseSeconds = 5f, LongestPauseSeconds = 10f, SecondsBetweenTwo = 0.7f;
    private const float NeighbourMetres = 2.2f, MourningMetres = 8f;
    private const int Crowd = 5;

    /// <summary>
    /// The due time of each enemy. It is kept while he is not circling, so he may be overdue as
    /// soon as he waits again.
    /// </summary>
    private readonly Dictionary<EnemyAI, double> _nextOf = [];
    private double _nextAt;

    public void Step(IReadOnlyList<EnemyAI> enemies)
    {
        double now = host.Time.Now;
        if (now < _nextAt)
        {
            return;
        }

        // Set before anybody is chosen, so a pass without a gesture also costs the full 0.7
        // seconds.
        _nextAt = now + SecondsBetweenTwo;
        int shown = 0, waiting = 0;
        EnemyAI? chosen = null;
        double longest = 0.0;
        for (int i = 0; i < enemies.Count; i++)
        {
            EnemyAI enemy = enemies[i];
            if (enemy.CurrentState != EnemyAI.State.Circling)
            {
                continue;
            }

            waiting++;
            shown += enemy.IsGesturing ? 1 : 0;
            if (!_nextOf.TryGetValue(enemy, out double next))
            {
                // A newcomer is due 1 to 10 seconds from now, which keeps a group that arrives
                // together from gesturing in step; he can't be chosen in this pass.
                _nextOf.Add(enemy, next = now + host.Chance.Between(1f, LongestPauseSeconds));
            }

            // Starting from 0, only those past their due time count: of two overdue by 1 and 3
            // seconds, the second wins.
            if (now - next > longest && enemy.IsStandingWell)
            {
                (chosen, longest) = (enemy, now - next);
            }
        }

        // With 4 waiting one gesture may run, with 5 two. If the limit is reached, the chosen one
        // keeps his due time and goes on gaining precedence.
        if (chosen != null && shown < (waiting >= Crowd ? 2 : 1))
        {
            _nextOf[chosen] = now + host.Chance.Between(ShortestPauseSeconds, LongestPauseSeconds);
            chosen.Taunt();
        }
    }

    /// <summary>It is somebody's turn: the leader sends him, and who stands beside him makes room.</summary>
    public void SendOff(EnemyAI sent, IReadOnlyList<EnemyAI> enemies)
    {
        // The limit shrinks with each find: neighbours at 2.0, 1.4 and 1.8 metres leave the one at
        // 1.4. A commander gives the order at any distance and is never the one who makes room.
        EnemyAI? neighbour = null;
        float least = NeighbourMetres;
        for (int i = 0; i < enemies.Count; i++)
        {
            EnemyAI other = enemies[i];
            if (other == sent || !other.IsStandingWell)
            {
                continue;
            }

            if (other.IsCommander)
            {
                other.ShowGesture("order_send");
            }
            else if (Vector3.Distance(other.Transform.Position, sent.Transform.Position) is var distance && distance < least)
            {
                (neighbour, least) = (other, distance);
            }
        }

        neighbour?.ShowGesture("make_room");
    }

    /// <summary>One of them has fallen: the nearest shows what his gang thinks of it.</summary>
    public void Mourn(EnemyAI fallen, IReadOnlyList<EnemyAI> enemies)
    {
        // The fallen may still be in the list, so the loop skips him too; otherwise he would be
        // nearest to himself at distance 0.
        _nextOf.Remove(fallen);
        EnemyAI? nearest = null;
        float least = MourningMetres;
        for (int i = 0; i < enemies.Count; i++)
        {
            if (enemies[i] != fallen && enemies[i].IsStandingWell && Vector3.Distance(enemies[i].Transform.Position, fallen.Transform.Position) is var distance && distance < least)
            {
                (nearest, least) = (enemies[i], distance);
            }
        }

        nearest?.Mourn();
    }

    public void Forget(EnemyAI enemy) => _nextOf.Remove(enemy);
}
