using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Finds where somebody gets up who has lost the fight of a quest: at an arrival point close by, or before the door if it was in a
/// room. He can try again at once, or do something else first.
/// </summary>
public sealed class NextToFight(Host host, GameManager game, QuestManager quests, IPlayerService players, TownScenes town, QuestWorldSpawner things)
{
    /// <summary>How far from his opponents somebody may lie, and how far from where he lay he gets up: nobody waits for him there.</summary>
    private const float Lies = 40f, Apart = 15f;

    /// <summary>An arrival point of a place, and the part of the town that it lies in.</summary>
    public readonly record struct Arrival(SceneSO Place, int Point, string Part);

    /// <returns>Nothing for whoever was beaten by somebody else, or where the quest itself says where he gets up.</returns>
    public Arrival? Find()
    {
        if (players.PlayerTransform is not { } player || !quests.GetActiveQuests().Any(quest => quest.gameOverScene == null && IsFoughtAt(player.Position, quest.questId)))
        {
            return null;
        }

        if (town.IsInTown(player.Position))
        {
            return Nearest(player.Position, Apart);
        }

        return town.Places.doors.Find(door => door.scene == game.CurrentScene?.sceneName) is { } way ? Nearest(way.arrival, 0f) : null;
    }

    private bool IsFoughtAt(Vector3 place, string questId) =>
        things.ObjectsOf(questId).Any(thing => thing.Get<QuestObject>()?.Target is { } winner && Vector3.Distance(winner.Position, place) < Lies);

    private Arrival? Nearest(Vector3 place, float apart)
    {
        Arrival? nearest = null;
        float shortest = float.PositiveInfinity;
        foreach (SceneSO? scene in host.Assets.Get<SceneDatabaseSO>("SceneDatabase")?.allScenes ?? [])
        {
            for (int i = 0; i < scene?.spawnPos.Length; i++)
            {
                string name = scene.spawnPos[i].ToString();
                if (town.Places.spawns.Find(spawn => spawn.name == name) is { } spot && town.Places.chunks.Exists(chunk => chunk.name == spot.chunk && (!chunk.apart || new Box(chunk.min, chunk.max).ClosestPoint(place) == place))
                    && Vector3.Distance(spot.position, place) is var distance && distance >= apart && distance < shortest)
                {
                    (nearest, shortest) = (new Arrival(scene, i, spot.chunk), distance);
                }
            }
        }

        return nearest;
    }
}
