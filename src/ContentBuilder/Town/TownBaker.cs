using System.Collections.Concurrent;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Light;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Engine.Storage;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Town;

/// <summary>Builds the whole town from its plan.</summary>
public sealed class TownBaker : Baker
{
    public override string Output => "town/world";

    public override IReadOnlyList<string> Inputs => ["town"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Town"];

    public override void Bake(BakeContext context)
    {
        var watch = System.Diagnostics.Stopwatch.StartNew();
        string folder = Path.Combine(context.Content, "town");
        TownPlan plan = TownPlan.Read(Path.Combine(folder, "plan.txt"));
        var layout = new TownLayout(plan, Sign.Read(Path.Combine(folder, "signs.txt")));
        foreach (string complaint in layout.Complaints)
        {
            context.Report(complaint);
        }

        context.Report($"{layout.Houses.Count} houses, {layout.Buildings.Count} buildings, {layout.Things.Count} things, {layout.Edges.Count} fences laid out after {watch.Elapsed.TotalSeconds:0.0} s");
        var scene = new TownScene(layout);
        scene.Build();
        CollisionData collision = scene.Collision();
        using (var file = new BinaryWriter(File.Create(Path.Combine(context.Output, "town.collision"))))
        {
            collision.Write(file);
        }

        TownPlaces places = new PlacesWriter(layout).Write(scene.Lamps);
        File.WriteAllText(Path.Combine(context.Output, Path.GetFileName(TownPlaces.File)), new Serializer().ToText(places, true));
        context.Report($"{scene.Cells.Sum(c => c.Near.TriangleCount)} / {scene.Cells.Sum(c => c.Mid.TriangleCount)} / {scene.Cells.Sum(c => c.Far.TriangleCount)} triangles, {collision.Boxes.Count} boxes and {collision.Triangles.Count} triangles to stand on after {watch.Elapsed.TotalSeconds:0.0} s");
        var meshes = new ConcurrentBag<(string File, MeshData Mesh)>();
        Parallel.ForEach(scene.Cells, cell =>
        {
            foreach ((string detail, MeshBuilder builder) in (ReadOnlySpan<(string, MeshBuilder)>)[("near", cell.Near), ("middle", cell.Mid), ("far", cell.Far)])
            {
                int number = 0;
                foreach (MeshData mesh in builder.Meshes())
                {
                    meshes.Add((Path.Combine(cell.Chunk.Name, detail, number++ == 0 ? cell.Name + ".mesh" : $"{cell.Name}-{number}.mesh"), mesh));
                }
            }
        });
        string near = Path.DirectorySeparatorChar + "near" + Path.DirectorySeparatorChar;
        if (Environment.GetEnvironmentVariable("GREY") == null)
        {
            var light = new LightBake(meshes.Where(m => m.File.Contains(near, StringComparison.Ordinal)).Select(m => m.Mesh), scene.Lamps);
            context.Report($"light ready after {watch.Elapsed.TotalSeconds:0.0} s");
            foreach ((string file, MeshData mesh) in meshes)
            {
                light.Light(mesh, file.Contains(near, StringComparison.Ordinal) ? 1 : 2);
            }
        }

        context.Report($"{meshes.Sum(m => m.Mesh.Positions.Length)} corners lit after {watch.Elapsed.TotalSeconds:0.0} s");
        foreach ((string file, MeshData mesh) in meshes)
        {
            string path = Path.Combine(context.Output, file);
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            using var writer = new BinaryWriter(File.Create(path));
            mesh.Write(writer);
        }
    }
}
