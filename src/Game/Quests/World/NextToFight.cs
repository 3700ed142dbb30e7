using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests.Riding;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Town;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Finds where somebody gets up who has lost: a few steps from the fight, looking back along the way to it, or before the door if it
/// was in a room. He can try again at once, or do something else first. Whoever was too slow on a ride keeps what he sits on, in the
/// middle of the road.
/// </summary>
public sealed class NextToFight(Host host, GameManager game, QuestManager quests, IPlayerService players, TownScenes town, FreeSpots spots, QuestWorldSpawner things, QuestDirectionIndicatorService waypoint)
{
    /// <summary>How far from a fight somebody may lie, and how far from its place he gets up: nobody waits for him there.</summary>
    private const float Lies = 40f, Apart = 16f;

    /// <summary>The same where he has lost to people in the street, who may still stand there.</summary>
    private const float FromStrangers = 25f;

    /// <summary>How far he stands beside what he gets in again.</summary>
    private const float BesideVehicle = 2.2f;

    /// <summary>
    /// An arrival point of a place, and the part of the town that it lies in; or where else he stands there. And what he sees from there.
    /// </summary>
    public readonly record struct Arrival(SceneSO Place, int Point, string Part, Vector3? Stands, Vector3? Sees);

    /// <param name="isStreetFight">Whether he has lost to people in the street.</param>
    /// <returns>Nothing for whoever has lost far from all quests.</returns>
    public Arrival? Find(bool isStreetFight)
    {
        if (players.PlayerTransform is not { } player)
        {
            return null;
        }

        if (players.PlayerManager is { IsRiding: true } && town.IsInTown(player.Position))
        {
            return OnRoad(player.Position, null) ?? Nearest(player.Position);
        }

        foreach (RuntimeQuest quest in quests.GetActiveQuests())
        {
            if (quests.NextStepOf(quest) is { type: ObjectiveType.ReachWithTimeLimit } ride && VehicleFor(ride, quest.questId) is { } vehicle)
            {
                return OnRoad(vehicle.Position, vehicle);
            }

            if (FightNear(player.Position, quest.questId) is not { } fight)
            {
                continue;
            }

            return !town.IsInTown(player.Position) ? town.Places.doors.Find(door => door.scene == game.CurrentScene?.sceneName) is { } way ? Nearest(way.arrival) : null
                : spots.OnWayTo(fight, Apart) is var (stands, back) ? At(stands, back) : Nearest(fight);
        }

        return isStreetFight && town.IsInTown(player.Position) && spots.OnWayTo(player.Position, FromStrangers) is var (away, behind) ? At(away, behind) : null;
    }

    /// <summary>What he got off: it was lent to him for that, or is his own.</summary>
    private Transform? VehicleFor(QuestObjective ride, string questId) =>
        things.ObjectsOf(questId).Select(static thing => thing.Get<QuestVehicleInteractable>()).FirstOrDefault(static thing => thing != null)?.Transform
        ?? (ride.requiredVehicleKind == VehicleKind.Motorcycle ? host.Services.Resolve<MotorcycleManager>()?.Parked : null);

    private Vector3? FightNear(Vector3 place, string questId) =>
        things.ObjectsOf(questId).Select(static thing => thing.Get<QuestObject>()).FirstOrDefault(fight => fight?.Target is { } winner && Vector3.Distance(winner.Position, place) < Lies)?.Transform.Position;

    /// <param name="vehicle">What waits for him there, if he doesn't sit on it.</param>
    private Arrival? OnRoad(Vector3 place, Transform? vehicle)
    {
        if (spots.OnRoad(place) is not var (middle, along))
        {
            return null;
        }

        along = waypoint.ActiveTarget is { } next && Vector3.Dot(next.Position - middle, along) < 0f ? -along : along;
        if (vehicle != null)
        {
            vehicle.Place(middle, Maths.Turn(Maths.Yaw(along)));
            middle += Vector3.Cross(Vector3.UnitY, along) * BesideVehicle;
        }

        return At(middle, middle + along);
    }

    private Arrival? At(Vector3 stands, Vector3 sees) => town.Places.chunks.Find(chunk => new Box(chunk.min, chunk.max).ClosestPoint(stands) == stands) is { } part && town.PlaceOf(part.area) is { } place
        ? new Arrival(place, 0, part.name, stands, sees) : null;

    private Arrival? Nearest(Vector3 place)
    {
        Arrival? nearest = null;
        float shortest = float.PositiveInfinity;
        foreach (SceneSO? scene in host.Assets.Get<SceneDatabaseSO>("SceneDatabase")?.allScenes ?? [])
        {
            for (int i = 0; i < scene?.spawnPos.Length; i++)
            {
                string name = scene.spawnPos[i].ToString();
                if (town.Places.spawns.Find(spawn => spawn.name == name) is { } spot && town.Places.chunks.Exists(chunk => chunk.name == spot.chunk && (!chunk.apart || new Box(chunk.min, chunk.max).ClosestPoint(place) == place))
                    && Vector3.Distance(spot.position, place) is var distance && distance < shortest)
                {
                    (nearest, shortest) = (new Arrival(scene, i, spot.chunk, null, null), distance);
                }
            }
        }

        return nearest;
    }
}
