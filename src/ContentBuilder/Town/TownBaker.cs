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
    private const float NeighbourReach = 46f;

    public override string Output => "town/world";

    public override IReadOnlyList<string> Inputs => ["town", "places/places.json", "vehicles/shapes.txt"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Town", "ContentBuilder/Vehicles", "ContentBuilder/Rooms/PartBuilder.cs", "ContentBuilder/Rooms/PartStyle.cs", "ContentBuilder/Rooms/RoomThings.cs", "Game/Town/TownPlaces.cs", "Engine/Graphics/MeshPacker.cs"];

    public override float Effort => 150f;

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
        context.Report($"{BareWalls.Fill(layout, [.. scene.Cells.Where(IsWanted)])} bare places on walls filled after {watch.Elapsed.TotalSeconds:0.0} s");
        Write(context, "town.collision", scene.Collision().Write);
        Write(context, "fences.collision", scene.Fences().Write);
        Write(context, "fronts.collision", scene.Fronts().Write);
        Write(context, "furniture.collision", scene.Furniture().Write);
        Write(context, "steps.collision", scene.Steps().Write);
        Write(context, "veils.boxes", scene.Veils().Write);
        TownPlaces places = new PlacesWriter(layout).Write(scene.Lamps);
        File.WriteAllText(Path.Combine(context.Output, Path.GetFileName(TownPlaces.File)), new Serializer().ToText(places, true));

        List<CellMeshes> cells = [.. scene.Cells.Where(IsWanted).AsParallel().Select(cell => new CellMeshes(cell)).OrderBy(cell => cell.Cell.Chunk.Name, StringComparer.Ordinal).ThenBy(cell => cell.Cell.Name, StringComparer.Ordinal)];
        context.Report($"{string.Join(" / ", cells.SelectMany(cell => cell.All).GroupBy(one => one.Care).OrderBy(level => level.Key).Select(level => level.Sum(one => one.Mesh.TriangleCount)))} triangles after {watch.Elapsed.TotalSeconds:0.0} s");
        Light(context, cells, scene, Excerpt.Length == 0);
        context.Report($"{cells.Sum(c => c.All.Sum(m => m.Mesh.Positions.Length))} corners lit after {watch.Elapsed.TotalSeconds:0.0} s");
        Parallel.ForEach(cells, cell =>
        {
            foreach ((string file, MeshData mesh, int _) in cell.All)
            {
                Write(context, file, mesh.Write);
            }
        });
    }

    /// <summary>The names of all scenes that can be played in.</summary>
    private static HashSet<string> OpenScenes(string file)
    {
        using JsonDocument places = JsonDocument.Parse(File.ReadAllText(file), new JsonDocumentOptions { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true });
        return [.. places.RootElement.EnumerateArray().Where(place => place.TryGetProperty("sceneName", out _)).Select(place => place.GetProperty("sceneName").GetString()!)];
    }

    private static void Light(BakeContext context, List<CellMeshes> cells, TownScene scene, bool isWhole)
    {
        string code = Convert.ToHexString(SHA256.HashData([.. Directory.EnumerateFiles(Path.Combine(context.Repository, "src", "ContentBuilder", "Town", "Light"), "*.cs").Order(StringComparer.Ordinal).SelectMany(File.ReadAllBytes)]));
        var cache = new LightCache(Path.Combine(context.Repository, "artifacts", "cache", "light"), code);
        var dark = new List<(string Name, MeshData Mesh, int Care)>();
        foreach (CellMeshes cell in cells)
        {
            List<byte[]> around = [.. cells.Where(other => (other.Cell.Middle - cell.Cell.Middle).Length() < NeighbourReach).Select(other => other.Mark)];
            foreach ((string _, MeshData mesh, int care) in cell.All)
            {
                string name = cache.Name([LightCache.Mark(mesh), .. around]);
                if (!cache.TryRead(name, mesh))
                {
                    dark.Add((name, mesh, care));
                }
            }
        }

        if (dark.Count > 0)
        {
            context.Report($"{dark.Count} meshes need new light");
            var bake = new LightBake(cells.SelectMany(cell => cell.Solid), scene.Lamps);

            // Side by side, the largest first: one alone doesn't keep all cores busy.
            int done = 0;
            Parallel.ForEach(Partitioner.Create(dark.OrderByDescending(one => one.Mesh.Positions.Length), EnumerablePartitionerOptions.NoBuffering), one =>
            {
                bake.Light(one.Mesh, one.Care);
                cache.Write(one.Name, one.Mesh);
                context.Advance((float)Interlocked.Increment(ref done) / dark.Count);
            });
        }

        if (isWhole)
        {
            cache.Clean();
        }
    }

    private bool IsWanted(TownCell cell) => Excerpt.Length == 0 || Excerpt.Split(',').Select(int.Parse).ToArray() is [var west, var south, var east, var north]
        && cell.X >= west && cell.X <= east && cell.Z >= south && cell.Z <= north;

    private static void Write(BakeContext context, string file, Action<BinaryWriter> write)
    {
        string path = Path.Combine(context.Output, file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        using var writer = new BinaryWriter(File.Create(path));
        write(writer);
    }

    /// <summary>A cell's finished meshes in all levels of detail.</summary>
    private sealed class CellMeshes
    {
        private static readonly string[] Levels = ["near", "middle", "far"];

        public CellMeshes(TownCell cell)
        {
            Cell = cell;
            MeshBuilder[] builders = [cell.Near, cell.Mid, cell.Far];
            for (int level = 0; level < builders.Length; level++)
            {
                int number = 0;
                foreach (MeshData mesh in builders[level].Meshes())
                {
                    string name = number++ == 0 ? cell.Name : $"{cell.Name}-{number}";
                    All.Add((Path.Combine(cell.Chunk.Name, Levels[level], name + ".mesh"), mesh, level + 1));
                }
            }

            using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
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
