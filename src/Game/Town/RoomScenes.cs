/*
 * Serves interiors from folders of built content, where a plan file says what stands in a room.
 * Names and Has look only at the disk; Read loads the plan, the solid shape and the walkable mesh,
 * then returns a function that starts Build with them. Build makes the scenery and the arrival
 * points before its yield, and uses, doors, airs and residents after it. For doors AddExit also
 * asks the town's plan, which knows where in the street one comes out.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Engine.Storage;
using Corvane.Game.Core;
using Corvane.Game.Places;

namespace Corvane.Game.Town;

/// <summary>Interiors as scenes, made from what the content build found in their plans.</summary>
public sealed class RoomScenes(Host host, TownScenes town) : ISceneSource
{
    private const string Collision = "room.collision", ResidentTemplate = "places/resident";
    private const float DoorDepth = 1.9f, DoorHeight = 2.4f;

    /// <summary>One may stand so much beside a door, and more of its volume lies in the room than behind the wall.</summary>
    private const float BesideDoor = 0.8f, MoreInRoom = 0.45f;

    /// <summary>Who has just come in stands before the door's volume, not in it.</summary>
    private const float DoorBehindWall = 0.12f;

    /// <summary>The sign over a door turns to the lens: nearer to the wall half of it would be in there.</summary>
    private const float MarkerOffWall = 0.5f;

    /// <summary>Every room that was built.</summary>
    public IEnumerable<string> Names
    {
        get
        {
            string folder = Path.Combine(host.Options.ContentFolder, RoomPlaces.Folder);
            // Ordinal order keeps the list the same under any culture. A folder counts even
            // without a plan file, which only Has tests; without the parent folder the list is
            // empty.
            return Directory.Exists(folder) ? Directory.GetDirectories(folder).Select(path => Path.GetFileName(path)).Order(StringComparer.Ordinal) : [];
        }
    }

    public bool Has(string name) => File.Exists(PlacesFile(name));

    /// <summary>
    /// Plan, shape and walkable mesh are read here, before there is a scene, so Build finds them
    /// ready in its closure.
    /// </summary>
    public Func<Scene, IEnumerator> Read(string name)
    {
        RoomPlaces places = ReadPlaces(name);
        ComingFiles.Await(RoomLight.FileOf(Path.Combine(host.Options.ContentFolder, RoomPlaces.Folder, name)));
        CollisionMesh solid = Scenery.ReadSolid(host, PlaceOf(places), Collision);
        NavigationMesh? walkable = NavigationSurface.Read(host, name);
        return scene => Build(scene, places, solid, walkable);
    }

    /// <summary>What is a place in a room, also while nobody is there.</summary>
    public RoomPlaces ReadPlaces(string name) => new Serializer(host.Log).FromText<RoomPlaces>(File.ReadAllText(PlacesFile(name))) ?? new RoomPlaces();

    private string PlacesFile(string name) => Path.Combine(host.Options.ContentFolder, RoomPlaces.Folder, name, RoomPlaces.File);

    /// <summary>
    /// The folder comes from the plan's own scene field, while plan, light and navigation go by the
    /// name given to Read. Both must agree, or the meshes come from another room.
    /// </summary>
    private static string PlaceOf(RoomPlaces places) => $"{RoomPlaces.Folder}/{places.scene}";

    private IEnumerator Build(Scene scene, RoomPlaces places, CollisionMesh solid, NavigationMesh? walkable)
    {
        SceneObject room = scene.World.Create("Room", scene: scene);
        Scenery scenery = room.Add<Scenery>();
        scenery.place = PlaceOf(places);
        scenery.collision = Collision;
        scenery.Solid = solid;
        scenery.hasOpenWalls = true;
        room.Add<NavigationSurface>().Ready = walkable;
        foreach (RoomPlaces.Spot spawn in places.spawns)
        {
            // A spawn whose name is no SpawnPosition is skipped without a word; the match is
            // case-sensitive.
            if (Enum.TryParse(spawn.name, out SpawnPosition position))
            {
                SceneObject spot = scene.World.Create(spawn.name, scene: scene);
                spot.Transform.Place(spawn.position, Maths.Turn(spawn.yaw));
                spot.Add<SpawnPos>().spawnPosition = position;
            }
        }

        yield return 0.5f;
        RoomUses.Add(scene, places);
        foreach (RoomPlaces.Exit exit in places.exits)
        {
            AddExit(scene, places, exit);
        }

        foreach (RoomPlaces.Spot air in places.airs)
        {
            // Made inactive so that the emitter has its effect before it is switched on.
            SceneObject source = scene.World.Create(air.name, scene: scene, active: false);
            source.Transform.Place(air.position, Maths.Turn(air.yaw));
            source.Add<EffectEmitter>().Effect = air.name;
            source.SetActive(true);
        }

        if (places.residents.Count > 0)
        {
            SceneObject home = scene.World.Create("People", scene: scene);
            RoomPeople people = home.Add<RoomPeople>();
            people.template = host.Assets.Get<Template>(ResidentTemplate);
            places.residents.ForEach(resident => people.Add(resident, places.title));
        }
    }

    private void AddExit(Scene scene, RoomPlaces places, RoomPlaces.Exit exit)
    {
        // A door into the town leads to the place before it, in the part of the town where that lies.
        TownPlaces.Door? street = town.Places.doors.Find(door => door.scene == places.scene);
        TownPlaces.Chunk? chunk = town.Places.chunks.Find(c => c.name == exit.to);
        // A part of the town that isn't apart leads to the place of its area. For an apart one, or
        // a name that is no part, an asset called like the exit serves; without one there is no
        // target, and the exit gets no door at all.
        SceneSO? target = chunk is { apart: false } ? town.PlaceOf(chunk.area) : host.Assets.Has<SceneSO>(exit.to) ? host.Assets.Get<SceneSO>(exit.to) : null;
        if (target == null || !host.World.CanLoad(exit.to))
        {
            return;
        }

        // Into a part of the town one arrives at the street door's outside point, or at an empty
        // name if no street door leads here. Elsewhere the name is made from this room:
        // Mini_Market gives MINI_MARKET_OUTSIDE.
        string arrival = chunk != null ? street?.outside ?? "" : places.scene.ToUpperInvariant() + "_OUTSIDE";
        // The exit's position is at the floor, so the volume's middle goes up by half its height,
        // 1.2, and 0.12 along the way the exit faces. A door 1 wide gets a volume 1 + 2 × 0.8 =
        // 2.6 wide.
        Vector3 middle = exit.position + new Vector3(0f, DoorHeight * 0.5f, 0f) + Vector3.Transform(Vector3.UnitZ, Maths.Turn(exit.yaw)) * DoorBehindWall;
        Teleport teleport = Teleport.Place(scene, $"Door to {exit.to}", middle, exit.yaw, new Vector3(exit.width + 2f * BesideDoor, DoorHeight, DoorDepth), target, arrival, -MoreInRoom);
        teleport.needsLook = true;
        teleport.AddMarker(DoorHeight * 0.5f, -MarkerOffWall);
        if (chunk is { apart: false } && street != null)
        {
            TownPlaces.Street? outside = null;
            teleport.physicalDestinationSceneName = street.chunk;
            // The door is named after the street at the arrival point; if that spawn isn't in the
            // plan the door's own arrival position is used, and where no street is found, the name
            // of the part.
            teleport.objName = PlaceNames.StreetAt(town.Places.spawns.Find(spawn => spawn.name == street.outside)?.position ?? street.arrival, town.Places, ref outside) ?? street.chunk;
        }
    }
}
