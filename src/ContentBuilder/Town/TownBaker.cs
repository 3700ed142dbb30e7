/*
 * Turns the town's plan into the files under town/world: maps, collision, places and lit meshes.
 * Bake reads the plan into a layout, paints the maps from it, builds the scene, writes collision
 * and places, and then has CellMeshes take the meshes out of the wanted cells side by side. Finish
 * names the light of each mesh by what it depends on, takes it from the cache or bakes it, and
 * writes the mesh. The order matters: lamps and cells come from the built scene, and Finish
 * empties the mesh lists it is given.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Text.Json;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Drawing;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Light;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.ContentBuilder.Town.Things;
using Corvane.ContentBuilder.Vehicles;
using Corvane.Engine.Graphics;
using Corvane.Engine.Storage;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Town;

/// <summary>Builds the whole town from its plan.</summary>
public sealed class TownBaker : Baker
{
    /// <summary>
    /// Cells whose middles are closer than this go into the name of a mesh's light. A change
    /// farther off leaves the name, and so the cached light, as it is.
    /// </summary>
    private const float NeighbourReach = 46f;

    public override string Output => "town/world";

    /// <summary>
    /// What Bake reads below context.Content: the town folder, the places for OpenScenes and the
    /// shapes of the parked vehicles.
    /// </summary>
    public override IReadOnlyList<string> Inputs => ["town", "places/places.json", "vehicles/shapes.txt"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Town", "ContentBuilder/Vehicles", "ContentBuilder/Rooms/PartBuilder.cs", "ContentBuilder/Rooms/PartBuilder.Shirt.cs", "ContentBuilder/Rooms/PartStyle.cs", "ContentBuilder/Rooms/RoomThings.cs", "Game/Town/TownPlaces.cs", "Engine/Graphics/MeshPacker.cs"];

    public override float Effort => 150f;

    public override int Megabytes => 1400;

    /// <summary>Until there is something to light, most of it is one step after the other.</summary>
    public override bool TakesAllCores => false;

    /// <summary>While somebody works on looks: west,south,east,north of the only part that gets meshes.</summary>
    public override string Excerpt => Environment.GetEnvironmentVariable("CORVANE_TOWN") ?? "";

    public override void Bake(BakeContext context)
    {
        var watch = Stopwatch.StartNew();
        string folder = Path.Combine(context.Content, "town");
        TownPlan plan = TownPlan.Read(Path.Combine(folder, "plan.txt"));
        var layout = new TownLayout(plan, Sign.Read(Path.Combine(folder, "signs.txt")), Trades.Read(folder), OpenScenes(Path.Combine(context.Content, "places", "places.json")));
        foreach (string complaint in layout.Complaints)
        {
            context.Report(complaint);
        }

        context.Report($"{layout.Houses.Count} houses, {layout.Buildings.Count} buildings, {layout.Things.Count} things, {layout.Edges.Count} fences laid out after {watch.Elapsed.TotalSeconds:0.0} s");
        var map = new MapPainter(layout);
        (Canvas small, Canvas large) = map.Paint();
        small.Save(Path.Combine(context.Output, "map.png"));
        large.Save(Path.Combine(context.Output, "map-large.png"));
        map.PaintRoads().Save(Path.Combine(context.Output, "roads.png"), true);

        var scene = new TownScene(layout, new ParkedVehicles(VehicleShape.ReadAll(Path.Combine(context.Content, "vehicles", "shapes.txt"))));
        scene.Build();
        // Bare walls are filled after the scene is built and before CellMeshes takes the meshes,
        // and only in wanted cells.
        context.Report($"{BareWalls.Fill(layout, [.. scene.Cells.Where(IsWanted)])} bare places on walls filled after {watch.Elapsed.TotalSeconds:0.0} s");

        // All that was looked at to find them would stay beside the finished meshes.
        GC.Collect();
        // Collision, veils and places come from the whole scene even when Excerpt is set; it
        // narrows the meshes and the bare walls, not these.
        Write(context, "town.collision", scene.Collision().Write);
        Write(context, "fences.collision", scene.Fences().Write);
        Write(context, "fronts.collision", scene.Fronts().Write);
        Write(context, "furniture.collision", scene.Furniture().Write);
        Write(context, "steps.collision", scene.Steps().Write);
        Write(context, "veils.boxes", scene.Veils().Write);
        TownPlaces places = new PlacesWriter(layout).Write(scene.Lamps);
        File.WriteAllText(Path.Combine(context.Output, Path.GetFileName(TownPlaces.File)), new Serializer().ToText(places, true));

        // Cells finish in any order, so they are sorted afterwards. Finish strings the marks of
        // neighbours together in this order, and a changing order would give the same light
        // another name.
        List<CellMeshes> cells = [.. scene.Cells.Where(IsWanted).AsParallel().Select(cell => new CellMeshes(cell)).OrderBy(cell => cell.Cell.Chunk.Name, StringComparer.Ordinal).ThenBy(cell => cell.Cell.Name, StringComparer.Ordinal)];
        context.Report($"{string.Join(" / ", cells.SelectMany(cell => cell.All).GroupBy(one => one.Care).OrderBy(level => level.Key).Select(level => level.Sum(one => one.Mesh.TriangleCount)))} triangles after {watch.Elapsed.TotalSeconds:0.0} s");
        // Counted now, because Finish clears the lists.
        int corners = cells.Sum(cell => cell.All.Sum(one => one.Mesh.Positions.Length));
        Finish(context, cells, scene, Excerpt.Length == 0);
        context.Report($"{corners} corners lit after {watch.Elapsed.TotalSeconds:0.0} s");
    }

    /// <summary>The names of all scenes that can be played in.</summary>
    private static HashSet<string> OpenScenes(string file)
    {
        using JsonDocument places = JsonDocument.Parse(File.ReadAllText(file), new JsonDocumentOptions { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true });
        // Entries without a sceneName are passed over and repeated names fall together. The root
        // has to be an array, or the enumeration throws.
        return [.. places.RootElement.EnumerateArray().Where(place => place.TryGetProperty("sceneName", out _)).Select(place => place.GetProperty("sceneName").GetString()!)];
    }

    /// <summary>Gives all meshes their light, writes them, and lets go of them.</summary>
    private static void Finish(BakeContext context, List<CellMeshes> cells, TownScene scene, bool isWhole)
    {
        // A hash over the light code itself, handed to the cache so that light from other code can
        // be told apart. The files are sorted because a directory may list them in any order;
        // subfolders aren't looked at.
        string code = Convert.ToHexString(SHA256.HashData([.. Directory.EnumerateFiles(Path.Combine(context.Repository, "src", "ContentBuilder", "Town", "Light"), "*.cs").Order(StringComparer.Ordinal).SelectMany(File.ReadAllBytes)]));
        var cache = new LightCache(Path.Combine(context.Repository, "artifacts", "cache", "light"), code);
        var all = new List<(string File, MeshData Mesh, int Care, string Light)>();
        foreach (CellMeshes cell in cells)
        {
            // The cell itself is among them, at distance 0. With an excerpt only wanted cells are
            // in the list, so those at its border have fewer neighbours than in a whole bake.
            List<byte[]> around = [.. cells.Where(other => (other.Cell.Middle - cell.Cell.Middle).Length() < NeighbourReach).Select(other => other.Mark)];
            // The name is made from the mesh before it is lit, its care and the marks around it,
            // so a moved wall or lamp next door asks for new light as well.
            all.AddRange(cell.All.Select(one => (one.File, one.Mesh, one.Care, cache.Name([LightCache.Mark(one.Mesh), [(byte)one.Care], .. around]))));
        }

        int dark = all.Count(one => !cache.Holds(one.Light, one.Mesh)), done = 0;
        LightBake? bake = null;
        if (dark > 0)
        {
            context.Report($"{dark} meshes need new light");
            // Made only if something is dark. This has to happen before the lists are cleared
            // below, since Solid is a query over All and would then give nothing.
            bake = new LightBake(cells.SelectMany(cell => cell.Solid), scene.Lamps);
        }

        // Side by side, the largest first: one alone doesn't keep all cores busy.
        var left = new Queue<(string File, MeshData Mesh, int Care, string Light)>(all.OrderByDescending(one => one.Mesh.Positions.Length));
        // From here on the queue holds the meshes in place of these lists, and Taken removes each
        // one as it hands it out, so that finished meshes needn't stay in memory.
        cells.ForEach(cell => cell.All.Clear());
        all.Clear();
        // Without buffering a worker takes one mesh at a time, which keeps the order of size. The
        // partitioner lets one worker at a time into the enumerator, so a plain Queue will do.
        Parallel.ForEach(Partitioner.Create(Taken(left), EnumerablePartitionerOptions.NoBuffering), one =>
        {
            if (!cache.TryRead(one.Light, one.Mesh))
            {
                // bake is there whenever dark was above 0. This relies on TryRead succeeding for
                // whatever Holds has said yes to.
                bake!.Light(one.Mesh, one.Care);
                cache.Write(one.Light, one.Mesh);
                // Counts only freshly lit meshes: 3 of 12 dark ones give 0.25. Interlocked,
                // because several workers get here at once.
                context.Advance((float)Interlocked.Increment(ref done) / dark);
            }

            Write(context, one.File, one.Mesh.Write);
        });
        // An excerpt has asked the cache for the names of its own cells only, so it doesn't clean
        // up.
        if (isWhole)
        {
            cache.Clean();
        }
    }

    private static IEnumerable<T> Taken<T>(Queue<T> from)
    {
        while (from.TryDequeue(out T? next))
        {
            yield return next;
        }
    }

    /// <summary>
    /// The bounds are cell numbers and belong to the part: "0,0,2,1" keeps X 0 to 2 and Z 0 to 1,
    /// six cells. Other than four numbers match no cell, and text that isn't a number throws.
    /// </summary>
    private bool IsWanted(TownCell cell) => Excerpt.Length == 0 || Excerpt.Split(',').Select(int.Parse).ToArray() is [var west, var south, var east, var north]
        && cell.X >= west && cell.X <= east && cell.Z >= south && cell.Z <= north;

    private static void Write(BakeContext context, string file, Action<BinaryWriter> write)
    {
        string path = Path.Combine(context.Output, file);
        // Mesh files lie in folders by chunk and level, which may not exist yet. A file that is
        // already there is overwritten.
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        using var writer = new BinaryWriter(File.Create(path));
        write(writer);
    }

    /// <summary>A cell's finished meshes in all levels of detail.</summary>
    private sealed class CellMeshes
    {
        private static readonly string[] Levels = ["near", "middle", "far"];

        /// <summary>
        /// Cell is set first because Solid asks it for IsHorizon. ForgetFaces comes last, when
        /// meshes and lamps have been read.
        /// </summary>
        public CellMeshes(TownCell cell)
        {
            Cell = cell;
            MeshBuilder[] builders = [cell.Near, cell.Mid, cell.Far];
            for (int level = 0; level < builders.Length; level++)
            {
                int number = 0;
                foreach (MeshData mesh in builders[level].Meshes())
                {
                    // The first mesh bears the cell's plain name, the next ones get -2, -3 and so
                    // on.
                    string name = number++ == 0 ? cell.Name : $"{cell.Name}-{number}";
                    // Care follows from the level: 1 near, 2 middle, 3 far. Solid picks its meshes
                    // by these numbers.
                    All.Add((Path.Combine(cell.Chunk.Name, Levels[level], name + ".mesh"), mesh, level + 1));
                }
            }

            using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
            // The mark stands for whatever the cell does to the light around it: its solid meshes
            // and the place and light of its near lamps. Finish compares cells through it alone.
            foreach (MeshData mesh in Solid)
            {
                hash.AppendData(LightCache.Mark(mesh));
            }

            hash.AppendData(MemoryMarshal.AsBytes<Vector3>(cell.Near.Lamps.SelectMany(lamp => new[] { lamp.Position, lamp.Light }).ToArray()));
            Mark = hash.GetHashAndReset();
            cell.ForgetFaces();
        }

        public TownCell Cell { get; }

        /// <summary>File, mesh and how coarsely its light may be measured.</summary>
        public List<(string File, MeshData Mesh, int Care)> All { get; } = [];

        /// <summary>What throws shade and light on the surroundings.</summary>
        public IEnumerable<MeshData> Solid => All.Where(m => m.Care == (Cell.IsHorizon ? 3 : 1)).Select(m => m.Mesh);

        public byte[] Mark { get; }
    }
}
