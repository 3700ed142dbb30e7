using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Player;

namespace Corvane.Game.Fighters.Enemies;

/// <summary>Brings enemies into the town, for everybody who needs some.</summary>
public sealed class EnemySpawner(Host host, IPlayerService players, ICombatModeService fights)
{
    private const float FirstRow = 6f, RowStep = 1.4f, Spread = 27f;
    private const int RowSize = 6;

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
        SceneObject body = host.World.Copy(template, null, place, Maths.Turn(yaw), active: false);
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
            float side = (count % RowSize - (Math.Min(RowSize, wanted.Length) - 1f) * 0.5f) * Spread;
            Vector3 way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(view + side));
            EnemyAI? enemy = Spawn(chosen, player.Position + way * (FirstRow + RowStep * (count / RowSize)), view + side + 180f);
            enemy?.EnterCombatModeFunction(false);
            count += enemy == null ? 0 : 1;
        }

        if (count > 0)
        {
            fights.EnterCombatImmediate();
        }

        return count;
    }

    private static bool Is(EnemyEntry row, string name) =>
        name.Equals(row.characterStats?.characterId, StringComparison.OrdinalIgnoreCase) || name.Equals(row.gang.ToString(), StringComparison.OrdinalIgnoreCase)
        || name.Equals(row.archetype?.Type.ToString(), StringComparison.OrdinalIgnoreCase) || name.Equals(row.archetype?.Key, StringComparison.OrdinalIgnoreCase);
}
