/*
 * Builds all scenes of the game without waking them, then bakes a navigation mesh for each one
 * that has a navigation surface. There are two passes, because every mesh is given the marked
 * places of all scenes, so these must be known before the first bake. Scenes come from authored
 * content and, if the town has been built, from its ground, chunks and rooms. The meshes go into
 * the built folder, and a report tells their size and the time they took.
 */
using System.Collections;
using System.Diagnostics;
using System.Numerics;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Start;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Navigation;

/// <summary>Bakes the walkable ground of every scene that has a navigation surface.</summary>
internal sealed class NavigationBaker : Baker
{
    public override string Output => "navigation";

    public override IReadOnlyList<string> Inputs => ["scenes", "town", "rooms"];

    public override IReadOnlyList<string> Sources => ["Engine/Navigation", "Engine/Physics", "ContentBuilder/Navigation", "ContentBuilder/Town", "ContentBuilder/Rooms", "Game/Town", "Game/Core/Layers.cs"];

    /// <summary>
    /// The host reads its content from the built folder, so what these bakers put there has to be
    /// in place first.
    /// </summary>
    public override IReadOnlyList<Type> After => [typeof(CopyBaker), typeof(TownBaker), typeof(RoomBaker)];

    public override bool TakesAllCores => false;

    public override void Bake(BakeContext context)
    {
        using var host = new Host(new HostOptions
        {
            DataFolder = context.Content,
            ContentFolder = context.Built,
            SavesFolder = Path.Combine(context.Output, "no-saves"),
            Assemblies = [typeof(CorvaneGame).Assembly],
            IsDeterministic = true,
            Seed = 1,
        });

        // Mistakes in content are the content check's to tell; here a scene is taken as far as it can be read.
        host.Assets.Problems = static _ => { };
        var marks = new List<Vector3>();
        var surfaces = new List<Scene>();
        foreach ((string name, ISceneSource source) in Scenes(host))
        {
            Scene scene = Build(host, name, source);
            // Marks are taken from scenes without a surface too. The search goes by interface,
            // hence the cast to reach the position.
            marks.AddRange(In<IMarkedPlace>(scene).Select(mark => ((Component)mark).Transform.Position));
            if (In<NavigationSurface>(scene).Any())
            {
                surfaces.Add(scene);
            }
        }

        foreach (Scene scene in surfaces)
        {
            var watch = Stopwatch.StartNew();
            // Scenery that names a collision file gets its collider by hand. This must come before
            // the colliders are gathered below, or the mesh would be baked without it.
            foreach (Scenery scenery in In<Scenery>(scene).Where(scenery => scenery.collision.Length > 0).ToList())
            {
                using var file = new BinaryReader(File.OpenRead(Path.Combine(scenery.Folder, scenery.collision)));
                scenery.Object.Add<MeshCollider>().Data = CollisionData.Read(file);
            }

            // Only colliders that stand still shape the ground, so whatever can move is left out
            // of the mesh.
            NavigationMesh mesh = NavigationWorld.Bake([.. In<Collider>(scene).Where(collider => NavigationWorld.StandsStill(collider, Layers.Closed))], marks);
            string path = Path.Combine(context.Built, NavigationSurface.FileOf(scene.Name));
            using (FileStream output = File.Create(path))
            {
                mesh.Write(output);
            }

            context.Report($"{scene.Name}: {mesh.TriangleCount} triangles on {mesh.IslandCount} islands in {watch.Elapsed.TotalSeconds:0.0} s, {new FileInfo(path).Length / 1024} kB");
        }
    }

    /// <summary>
    /// Names are sorted by ordinal, so the order of the authored scenes, and with it that of the
    /// marks, doesn't hang on the dictionary or the machine's language.
    /// </summary>
    private static IEnumerable<(string Name, ISceneSource Source)> Scenes(Host host)
    {
        var authored = new ContentScenes(host.Assets);
        foreach (string name in host.Assets.Index.Scenes.Keys.Order(StringComparer.Ordinal))
        {
            yield return (name, authored);
        }

        // Without the town's file there are neither chunks nor rooms to read, and the authored
        // scenes are all there is.
        if (!File.Exists(Path.Combine(host.Options.ContentFolder, TownPlaces.File)))
        {
            yield break;
        }

        var town = new TownScenes(host);
        yield return (TownScenes.Ground, town);
        // Chunks for which the town has no scene are passed over.
        foreach (TownPlaces.Chunk chunk in town.Places.chunks.Where(chunk => town.Has(chunk.name)))
        {
            yield return (chunk.name, town);
        }

        var rooms = new RoomScenes(host, town);
        foreach (string name in rooms.Names)
        {
            yield return (name, rooms);
        }
    }

    /// <summary>A scene that never wakes, so that no game code runs.</summary>
    private static Scene Build(Host host, string name, ISceneSource source)
    {
        var scene = new Scene(host.World, name, host.Services);
        try
        {
            IEnumerator steps = source.Read(name)(scene);
            // Reading is spread over steps; here they all run at once, and what they yield is
            // ignored.
            while (steps.MoveNext())
            {
            }
        }
        catch (ContentException)
        {
            // Told by the content check.
        }

        return scene;
    }

    /// <summary>
    /// Gathers from all roots into a list of its own, so callers may add components to the scene
    /// while they go through the result.
    /// </summary>
    private static IEnumerable<T> In<T>(Scene scene) where T : class
    {
        var found = new List<T>();
        foreach (Transform root in scene.RootTransforms)
        {
            root.Object.GetAllBelow(found, true);
        }

        return found;
    }
}
