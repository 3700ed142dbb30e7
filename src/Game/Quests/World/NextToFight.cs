using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Finds where somebody gets up who has lost the fight of a quest: at an arrival point close by, or before the door if it was in a
/// room. He can try again at once, or do something else first. Whoever was too slow on a ride keeps what he sits on.
/// </summary>
public sealed class NextToFight(Host host, GameManager game, QuestManager quests, IPlayerService players, TownScenes town, QuestWorldSpawner things)
{
    /// <summary>How far from his opponents somebody may lie, and how far from where he lay he gets up: nobody waits for him there.</summary>
    private const float Lies = 40f, Apart = 15f;

    /// <summary>Where the quest says in which place he gets up, it may be nearer: its people wait for him anyway.</summary>
    private const float ApartInPlace = 10f;

    /// <summary>An arrival point of a place, the part of the town that it lies in, and who has won: he is seen from there.</summary>
    public readonly record struct Arrival(SceneSO Place, int Point, string Part, Vector3? Winner);

    /// <returns>Nothing for whoever was beaten by somebody else.</returns>
    public Arrival? Find()
    {
        if (players.PlayerTransform is not { } player)
        {
            return null;
        }

        if (players.PlayerManager is { IsRiding: true } && town.IsInTown(player.Position))
        {
            return Nearest(player.Position, 0f, null);
        }

        foreach (RuntimeQuest quest in quests.GetActiveQuests())
        {
            if (WinnerAt(player.Position, quest.questId) is not { } winner)
            {
                continue;
            }

            if (town.IsInTown(player.Position))
            {
                return Nearest(player.Position, quest.gameOverScene == null ? Apart : ApartInPlace, quest.gameOverScene) is { } near ? near with { Winner = winner } : null;
            }

            if (quest.gameOverScene == null)
            {
                return town.Places.doors.Find(door => door.scene == game.CurrentScene?.sceneName) is { } way ? Nearest(way.arrival, 0f, null) : null;
            }
        }

        return null;
    }

    private Vector3? WinnerAt(Vector3 place, string questId) =>
        things.ObjectsOf(questId).Select(static thing => thing.Get<QuestObject>()?.Target?.Position).FirstOrDefault(winner => winner is { } at && Vector3.Distance(at, place) < Lies);

    private Arrival? Nearest(Vector3 place, float apart, SceneSO? within)
    {
        Arrival? nearest = null;
        float shortest = float.PositiveInfinity;
        foreach (SceneSO? scene in within != null ? [within] : host.Assets.Get<SceneDatabaseSO>("SceneDatabase")?.allScenes ?? [])
        {
            for (int i = 0; i < scene?.spawnPos.Length; i++)
            {
                string name = scene.spawnPos[i].ToString();
                if (town.Places.spawns.Find(spawn => spawn.name == name) is { } spot && town.Places.chunks.Exists(chunk => chunk.name == spot.chunk && (!chunk.apart || new Box(chunk.min, chunk.max).ClosestPoint(place) == place))
                    && Vector3.Distance(spot.position, place) is var distance && distance >= apart && distance < shortest)
                {
                    (nearest, shortest) = (new Arrival(scene, i, spot.chunk, null), distance);
                }
            }
        }

        return nearest;
    }
}
