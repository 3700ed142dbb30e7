using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Engine.Storage;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Town;

/// <summary>
/// The parts of the town as scenes, made from what the content build found in the town's plan. Who moves a shop changes
/// a line there, and its door, its sign and its arrival point follow.
/// </summary>
public sealed class TownScenes : ISceneSource
{
    /// <summary>The scene of everything solid in town, which is always loaded.</summary>
    public const string Ground = "World_Collision";

    private const string GroundPlace = "town/world", GroundCollision = "town.collision", FencesCollision = "fences.collision", StepsCollision = "steps.collision", FurnitureCollision = "furniture.collision", FrontsCollision = "fronts.collision";

    /// <summary>From the middle of a thing to a corner that one walks round.</summary>
    private const float LeastWay = 1.3f;

    private const float DoorWidth = 2.8f, FrontWidth = 4.4f, GateWidth = 5.4f, BesideDoor = 0.3f, DoorDepth = 2.2f;
    private const float DoorHeight = 2.6f;

    /// <summary>Whoever comes to a door stands before the wall, not in it; who has just come out stands farther away.</summary>
    private const float BeforeDoor = 0.25f;

    /// <summary>The sign hangs before the awnings, which would hide it.</summary>
    private const float MarkerHeight = 2.6f, MarkerBeforeDoor = 1.6f;

    private readonly Host _host;
    private readonly Task<TownPlaces> _places;

    public TownScenes(Host host)
    {
        _host = host;
        _places = Task.Run(Read);
    }

    public TownPlaces Places => _places.GetAwaiter().GetResult();

    /// <summary>The parts of the town with the place that each belongs to.</summary>
    public WorldStreamController.Chunk[] Chunks() => [.. Places.chunks.Where(chunk => !chunk.apart).Select(chunk => new WorldStreamController.Chunk
    {
        scene = PlaceOf(chunk.area),
        sceneName = chunk.name,
        bounds = new Box(chunk.min, chunk.max),
    })];

    /// <summary>Where in the street the door to a room is.</summary>
    public Vector3? DoorTo(string? scene) => Places.doors.Find(door => door.scene == scene)?.place;

    /// <summary>Whether a place lies under the town's sky; rooms lie far away from it.</summary>
    public bool IsInTown(Vector3 place) => Places.chunks.Exists(chunk => new Box(chunk.min, chunk.max).ClosestPoint(place) == place);

    public bool Has(string name) => name == Ground || Places.chunks.Exists(chunk => chunk.name == name);

    public Func<Scene, IEnumerator> Read(string name)
    {
        if (name != Ground)
        {
            // This is no frame's time: whoever stands there asks for all that as soon as he wakes.
            _host.Assets.Get<EnemyDatabase>(EnemyDatabase.SharedKey);
            if (!_host.IsDeterministic)
            {
                Task.WaitAll([.. GuestsOf(name).Select(guest => _host.Assets.Prepare(guest.Guest.template!))]);
            }

            return scene => BuildChunk(scene, name);
        }

        CollisionMesh solid = Scenery.ReadSolid(_host, GroundPlace, GroundCollision);
        CollisionMesh fences = Scenery.ReadSolid(_host, GroundPlace, FencesCollision);
        CollisionMesh furniture = Scenery.ReadSolid(_host, GroundPlace, FurnitureCollision);
        CollisionMesh fronts = Scenery.ReadSolid(_host, GroundPlace, FrontsCollision);
        CollisionMesh treads = Scenery.ReadSolid(_host, GroundPlace, StepsCollision);
        NavigationMesh? walkable = NavigationSurface.Read(_host, name);
        return scene => BuildGround(scene, solid, fences, furniture, fronts, treads, walkable);
    }

    private static IEnumerator BuildGround(Scene scene, CollisionMesh solid, CollisionMesh fences, CollisionMesh furniture, CollisionMesh fronts, CollisionMesh treads, NavigationMesh? walkable)
    {
        AddSolid(scene, "Ground", Layers.Default, GroundCollision, solid).Add<NavigationSurface>().Ready = walkable;
        AddSolid(scene, "Fences", Layers.Fence, FencesCollision, fences);
        AddSolid(scene, "Furniture", Layers.Furniture, FurnitureCollision, furniture);
        AddSolid(scene, "Fronts", Layers.Front, FrontsCollision, fronts);
        AddSolid(scene, "Steps", Layers.Steps, StepsCollision, treads);
        yield return 1f;
    }

    private static SceneObject AddSolid(Scene scene, string name, int layer, string file, CollisionMesh solid)
    {
        SceneObject part = scene.World.Create(name, scene: scene, active: false);
        part.Layer = layer;
        Scenery scenery = part.Add<Scenery>();
        scenery.place = GroundPlace;
        scenery.collision = file;
        scenery.Solid = solid;
        scenery.isDistant = true;
        part.SetActive(true);
        return part;
    }

    private IEnumerator BuildChunk(Scene scene, string name)
    {
        scene.World.Create("Houses", scene: scene).Add<Scenery>().place = $"town/world/{name}";
        foreach (TownPlaces.Spawn spawn in Places.spawns.Where(spawn => spawn.chunk == name))
        {
            if (Enum.TryParse(spawn.name, out SpawnPosition position))
            {
                AddSpawn(scene, position, spawn.position, spawn.yaw);
            }
        }

        yield return 0.5f;
        foreach (TownPlaces.Door door in Places.doors.Where(door => door.chunk == name))
        {
            AddDoor(scene, door);
            yield return null;
        }

        foreach (TownPlaces.Seat seat in Places.seats.Where(seat => seat.chunk == name))
        {
            Seat.Place(scene, seat.position, seat.yaw);
        }

        foreach ((TownGuests.Guest guest, TownPlaces.Spawn spot) in GuestsOf(name))
        {
            SceneObject person = scene.World.Copy(guest.template!, null, PlaceOf(guest, spot), Maths.Turn(spot.yaw) * Maths.Turn(guest.yaw));
            scene.World.MoveToScene(person, scene);
            yield return null;
        }

        IEnumerable?[] rest = [AddBreakables(scene), CrowdPlaces.Add(scene, Places), _host.Assets.Get<StreetAnimals>("places/animals")?.Add(scene, Places)];
        foreach (object? _ in rest.OfType<IEnumerable>().SelectMany(static steps => steps.Cast<object?>()))
        {
            yield return null;
        }
    }

    /// <summary>Who stands in a part of the town, and at which of its arrival points.</summary>
    private IEnumerable<(TownGuests.Guest Guest, TownPlaces.Spawn Spot)> GuestsOf(string part)
    {
        foreach (TownGuests.Guest guest in _host.Assets.Get<TownGuests>("places/guests")?.guests ?? [])
        {
            if (guest.template != null && Places.spawns.Find(spawn => spawn.chunk == part && spawn.name == guest.near) is { } spot)
            {
                yield return (guest, spot);
            }
        }
    }

    /// <summary>Where somebody or something stands that belongs to an arrival point, also while that part of the town isn't loaded.</summary>
    public Vector3? FindGuest(Template template)
    {
        foreach (TownPlaces.Chunk part in Places.chunks)
        {
            foreach ((TownGuests.Guest guest, TownPlaces.Spawn spot) in GuestsOf(part.name))
            {
                if (guest.template == template)
                {
                    return PlaceOf(guest, spot);
                }
            }
        }

        return null;
    }

    private static Vector3 PlaceOf(TownGuests.Guest guest, TownPlaces.Spawn spot) => spot.position + Vector3.Transform(guest.at, Maths.Turn(spot.yaw));

    /// <summary>The place that all parts of an area belong to.</summary>
    public SceneSO? PlaceOf(string area) =>
        _host.Assets.Get<SceneDatabaseSO>("SceneDatabase")?.allScenes.Find(scene => scene?.sceneArea.ToString() == area);

    /// <summary>Where a door leads. What nobody has built yet stays shut: no volume, no prompt.</summary>
    public SceneSO? TargetOf(TownPlaces.Door door) =>
        Places.chunks.Find(chunk => chunk.name == door.scene) is { apart: false } part ? PlaceOf(part.area)
        : _host.Assets.Has<SceneSO>(door.scene) && _host.Assets.Get<SceneSO>(door.scene) is { } target && _host.World.CanLoad(target.sceneName) ? target : null;

    /// <summary>What stands about where people fight, as far as it is light enough to fly.</summary>
    private IEnumerable AddBreakables(Scene scene)
    {
        foreach (TownPlaces.Thing thing in Places.arenas.Where(arena => arena.chunk == scene.Name).SelectMany(arena => arena.things))
        {
            string key = "breakables/" + thing.kind;
            if (_host.Assets.Has<Template>(key) && !BlocksCorner(thing.position))
            {
                scene.World.MoveToScene(scene.World.Copy(_host.Assets.Get<Template>(key)!, null, thing.position, Maths.Turn(thing.yaw)), scene);
                yield return null;
            }
        }
    }

    /// <summary>Whether something here would stand at a corner that everybody cuts. Along a wall it is in nobody's way.</summary>
    private bool BlocksCorner(Vector3 place)
    {
        if (!_host.Navigation.NearestEdge(place, LeastWay, out _, out Vector3 edge, out _))
        {
            return false;
        }

        Vector3 outward = Maths.Normalize(Maths.Level(edge - place)), behind = edge + outward * LeastWay / 3f, along = Vector3.Cross(Vector3.UnitY, outward) * LeastWay;
        return IsGround(behind + along) || IsGround(behind - along);

        bool IsGround(Vector3 at) => _host.Navigation.Nearest(at, 0.1f, out _);
    }

    private void AddDoor(Scene scene, TownPlaces.Door door)
    {
        if (TargetOf(door) is not { } target)
        {
            return;
        }

        // Whoever comes back elsewhere has taken the bus. A gate between streets is as wide as it looks, and an open shop answers along its whole front.
        bool isStreet = Places.chunks.Exists(chunk => chunk.name == door.scene);
        bool isBus = Places.spawns.Find(spawn => spawn.name == door.outside) is { } back && Vector3.Distance(back.position, door.arrival) >= DoorWidth;
        float width = (isBus ? DoorWidth : isStreet ? GateWidth : FrontWidth) + 2f * BesideDoor;
        Teleport teleport = Teleport.Place(
            scene, $"Door to {door.scene}", door.place + Vector3.UnitY * DoorHeight * 0.5f, door.yaw, new Vector3(width, DoorHeight, DoorDepth), target, door.inside, BeforeDoor);
        teleport.physicalDestinationSceneName = isStreet ? door.scene : "";
        teleport.questToUnlock = door.quest;
        teleport.hasBoard = !isBus;
        teleport.hours = new OpeningHours(door.opens, door.closes);
        teleport.AddMarker(MarkerHeight - DoorHeight * 0.5f, MarkerBeforeDoor);
    }

    private static void AddSpawn(Scene scene, SpawnPosition position, Vector3 place, float yaw)
    {
        SceneObject spot = scene.World.Create(position.ToString(), scene: scene);
        spot.Transform.Place(place, Maths.Turn(yaw));
        spot.Add<SpawnPos>().spawnPosition = position;
    }

    private TownPlaces Read()
    {
        string file = Path.Combine(_host.Options.ContentFolder, TownPlaces.File);
        return new Serializer(_host.Log).FromText<TownPlaces>(File.ReadAllText(file)) ?? new TownPlaces();
    }
}
