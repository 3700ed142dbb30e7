/*
 * Keeps two sets of registered fighters that last independently of any director, and passes each
 * change on to the current one. When a director connects, the sets are replayed into it, so
 * fighters may register before it exists. Questions about turns, targets and candidates are not
 * answered here but handed to the director. Without one they yield false, 0 or null, so callers
 * must take these as ordinary answers.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Director;

/// <summary>
/// Stands before the director. Fighters come and go with their parts of the town, so it remembers who is there
/// and tells a director who comes later. Without one nobody gets a turn or a place.
/// </summary>
public sealed class EnemyAIRegistry : ManagerRegistry<EnemyAIManager>
{
    private readonly HashSet<EnemyAI> _enemies = [];
    private readonly HashSet<BaseCharacterAI> _allies = [];

    public bool HasManager => IsValid;

    /// <summary>Whether anybody fights against the player.</summary>
    public bool IsFightOn => Instance is { IsFightOn: true };

    protected override void Connect(EnemyAIManager manager)
    {
        foreach (EnemyAI enemy in _enemies)
        {
            // Entries stay until they are unregistered, so one that is no longer alive can still
            // be in the set and is skipped here.
            if (enemy.IsAlive())
            {
                manager.RegisterEnemy(enemy);
            }
        }

        foreach (BaseCharacterAI ally in _allies)
        {
            if (ally.IsAlive())
            {
                manager.RegisterAlly(ally);
            }
        }
    }

    public void RegisterEnemy(EnemyAI? enemy)
    {
        // Add returns false for somebody already known, so a second registration doesn't reach the
        // director.
        if (enemy.IsAlive() && _enemies.Add(enemy))
        {
            Instance?.RegisterEnemy(enemy);
        }
    }

    public void UnregisterEnemy(EnemyAI? enemy)
    {
        if (enemy != null)
        {
            // There is no check for being alive, because whoever is already gone must still be
            // taken out; the director then also frees his turn and his target.
            _enemies.Remove(enemy);
            Instance?.UnregisterEnemy(enemy);
        }
    }

    public void RegisterAlly(BaseCharacterAI? ally)
    {
        if (ally.IsAlive() && _allies.Add(ally))
        {
            Instance?.RegisterAlly(ally);
        }
    }

    public void UnregisterAlly(BaseCharacterAI? ally)
    {
        if (ally != null)
        {
            _allies.Remove(ally);
            Instance?.UnregisterAlly(ally);
        }
    }

    /// <summary>
    /// This is the director's own list, not a copy: registering or unregistering inside a foreach
    /// over it breaks the loop.
    /// </summary>
    public IReadOnlyList<EnemyAI>? GetActiveEnemies() => Instance?.GetActiveEnemies();

    public bool RequestAttackToken(EnemyAI? requester) => Instance?.RequestAttackToken(requester) ?? false;

    public void ReleaseAttackToken(EnemyAI? enemy) => Instance?.ReleaseAttackToken(enemy);

    public void ReleaseCombatClaims(EnemyAI? enemy) => Instance?.ReleaseCombatClaims(enemy);

    public int CountAttackCandidates(Transform? target, EnemyAI? exclude) => Instance?.CountAttackCandidates(target, exclude) ?? 0;

    public Transform? GetOrAssignTarget(EnemyAI? enemy) => Instance?.GetOrAssignTarget(enemy);

    public bool ForceAssignTarget(EnemyAI? enemy, Transform? newTarget) => Instance?.ForceAssignTarget(enemy, newTarget) ?? false;

    /// <summary>
    /// Distance is compared squared, height included, and the edge counts: with radius 5, somebody
    /// at exactly 5 gives 25 &lt;= 25 and is in. The list is new, so callers may change the roster
    /// while walking it.
    /// </summary>
    public List<EnemyAI> GetEnemiesWithinRadius(Vector3 center, float radius)
    {
        var near = new List<EnemyAI>();
        foreach (EnemyAI enemy in GetActiveEnemies() ?? [])
        {
            if (enemy.IsAlive() && Vector3.DistanceSquared(enemy.Transform.Position, center) <= radius * radius)
            {
                near.Add(enemy);
            }
        }

        return near;
    }
}
