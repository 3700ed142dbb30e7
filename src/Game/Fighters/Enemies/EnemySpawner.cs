using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Player;

namespace Corvane.Game.Fighters.Enemies;

/// <summary>Brings enemies into the town, for everybody who needs some.</summary>
public sealed class EnemySpawner(Host host, IPlayerService players, ICombatModeService fights, EnemyAIManager enemies)
{
    private const float FirstRow = 6f, RowStep = 1.4f, Spread = 27f;

    /// <summary>A single one would stand hidden behind the player.</summary>
    private const float Aside = 22f;
    private const float PatrolAway = 9f;
    private const int RowSize = 6;

    /// <summary>Nobody begins with his feet in the ground: he would fall through it.</summary>
    private const float AboveGround = 0.1f;

    public EnemyDatabase? Database => host.Assets.Get<EnemyDatabase>(EnemyDatabase.SharedKey);

    /// <summary>Puts somebody of the table somewhere. He stands there until there is a fight.</summary>
    /// <param name="questSourceId">The quest that brings him; only there he counts.</param>
    public EnemyAI? Spawn(EnemyEntry row, Vector3 place, float yaw, string questSourceId = "")
    {
        if (host.Assets.Get(row.prefabReference) is not { } template)
        {
            host.Log.Error($"[EnemySpawner] {row.DisplayName} has no body in the table of opponents.");
            return null;
        }

        place = host.Navigation.Nearest(place, 3f, out Vector3 ground) ? ground : place;
        SceneObject body = host.World.Copy(template, null, place + Vector3.UnitY * AboveGround, Maths.Turn(yaw), active: false);
        body.Name = row.DisplayName;
        EnemyAI? enemy = body.Get<EnemyAI>();
        if (enemy != null)
        {
            enemy.characterData = row.characterStats;
            enemy.questSourceId = questSourceId;
        }

        if (row.characterStats is { } character && body.GetBelow<PersonFigure>(true) is { } figure && host.Assets.Has<PersonModel>(character.characterId))
        {
            figure.Person = character.characterId;
        }

        body.SetActive(true);
        return enemy;
    }

    /// <summary>Begins a fight right here, against names or types of the table: <c>"codet, Tank, Tank, Medic"</c>.</summary>
    public int Challenge(string opponents)
    {
        if (players.PlayerTransform is not { } player || Database is not { } table)
        {
            return 0;
        }

        string[] wanted = opponents.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);
        float view = host.Cameras.Main?.Transform.Yaw ?? player.Yaw;
        var taken = new HashSet<EnemyEntry>();
        int count = 0;
        foreach (string name in wanted)
        {
            List<EnemyEntry> fitting = table.entries.FindAll(row => Is(row, name));
            if (fitting.Count == 0)
            {
                host.Log.Error($"[EnemySpawner] Nobody in the table of opponents is called '{name}' or is of that type.");
                continue;
            }

            EnemyEntry chosen = fitting.Find(row => !taken.Contains(row)) ?? fitting[count % fitting.Count];
            taken.Add(chosen);
            float side = (count % RowSize - (Math.Min(RowSize, wanted.Length) - 1f) * 0.5f) * Spread + Aside;
            Vector3 way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(view + side));
            Vector3 place = FindPlace(player.Position, way, FirstRow + RowStep * (count / RowSize));
            if (Spawn(chosen, place, Maths.Yaw(player.Position - place)) is { } enemy)
            {
                // Whoever loses him waits for him where he is.
                enemy.patrolEnabled = true;
                enemy.EnterCombatModeFunction(false);
                count++;
            }
        }

        if (count > 0)
        {
            fights.EnterCombatImmediate();
        }

        return count;
    }

    /// <summary>Somebody of the table walks about near here, and notices the player when he comes near.</summary>
    public EnemyAI? SendPatrol(string name)
    {
        if (players.PlayerTransform is not { } player || Database?.entries.Find(row => Is(row, name)) is not { } found)
        {
            host.Log.Error($"[EnemySpawner] Nobody in the table of opponents is called '{name}' or is of that type.");
            return null;
        }

        Vector3 place = FindPlace(player.Position, player.Forward, PatrolAway);
        EnemyAI? enemy = Spawn(found, place, Maths.Yaw(player.Position - place));
        if (enemy != null)
        {
            enemy.patrolEnabled = true;
        }

        return enemy;
    }

    /// <summary>Takes everybody away who fights or waits for a fight.</summary>
    public void Dismiss()
    {
        foreach (EnemyAI enemy in enemies.GetActiveEnemies().ToArray())
        {
            enemy.Object.Destroy();
        }

        fights.ExitCombat();
    }

    /// <summary>The place nearest to the wanted one from where there is a way to the player.</summary>
    public Vector3 FindPlace(Vector3 player, Vector3 way, float distance)
    {
        // Somebody on a car or a wall is met on the ground before it.
        Vector3 floor = host.Navigation.Nearest(player, 4f, out Vector3 beneath) ? beneath : player;
        foreach (float share in (ReadOnlySpan<float>)[1f, 0.8f, 0.6f, 0.4f])
        {
            foreach (float turn in (ReadOnlySpan<float>)[0f, 25f, -25f, 60f, -60f, 110f, -110f, 180f])
            {
                Vector3 wanted = floor + Vector3.Transform(way, Maths.Turn(turn)) * (distance * share);
                if (host.Navigation.Nearest(wanted, 1f, out Vector3 ground) && host.Navigation.CanReach(floor, ground) && !IsTaken(ground))
                {
                    return ground;
                }
            }
        }

        return floor + way;
    }

    private bool IsTaken(Vector3 place) => host.Physics.TouchesSphere(place + Vector3.UnitY, 0.45f, Layers.Fighters | Layers.Closed);

    private static bool Is(EnemyEntry row, string name) =>
        name.Equals(row.characterStats?.characterId, StringComparison.OrdinalIgnoreCase) || name.Equals(row.DisplayName, StringComparison.OrdinalIgnoreCase)
        || name.Equals(row.gang.ToString(), StringComparison.OrdinalIgnoreCase)
        || name.Equals(row.archetype?.Type.ToString(), StringComparison.OrdinalIgnoreCase) || name.Equals(row.archetype?.Key, StringComparison.OrdinalIgnoreCase);
}
