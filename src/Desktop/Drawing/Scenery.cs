using System.Numerics;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;

namespace Corvane.Desktop.Drawing;

/// <summary>Everything that stands still: the town's cells in their levels of detail.</summary>
public sealed class Scenery : IDisposable
{
    private readonly Dictionary<string, SceneryCell> _cells = [];

    /// <summary>Changes whenever something comes or goes, so that still shadows are drawn anew.</summary>
    public int Version { get; private set; }

    public IEnumerable<SceneryCell> Cells => _cells.Values;

    /// <summary>Its houses, which hide what lies behind them.</summary>
    public Cover Cover { get; } = new();

    /// <summary>Loads all meshes below a folder. Folders named near, middle and far hold the levels of detail of equally named files.</summary>
    public void Load(string folder)
    {
        string[] files = Directory.GetFiles(folder, "*.mesh", SearchOption.AllDirectories);
        var meshes = new MeshData[files.Length];
        Parallel.For(0, files.Length, i =>
        {
            using var reader = new BinaryReader(new MemoryStream(File.ReadAllBytes(files[i])));
            meshes[i] = MeshData.Read(reader);
        });
        for (int i = 0; i < files.Length; i++)
        {
            string place = Path.GetDirectoryName(files[i])!;
            int level = Array.IndexOf(["near", "middle", "far"], Path.GetFileName(place));
            string cell = level < 0 ? files[i] : Path.Combine(Path.GetDirectoryName(place)!, Path.GetFileName(files[i]));
            Add(cell, Math.Max(0, level), new SceneryMesh(meshes[i]));
        }

        foreach (string solid in Directory.EnumerateFiles(folder, "*.collision", SearchOption.AllDirectories))
        {
            using var reader = new BinaryReader(new MemoryStream(File.ReadAllBytes(solid)));
            Cover.Add(CollisionData.Read(reader));
        }
    }

    public void Add(string cell, int level, SceneryMesh mesh)
    {
        if (!_cells.TryGetValue(cell, out SceneryCell? found))
        {
            _cells[cell] = found = new SceneryCell();
        }

        found.Add(level, mesh);
        Version++;
    }

    /// <summary>Whatever may throw a shadow into a circle around a place, in the level that the eye sees there.</summary>
    public void FindCasters(Vector3 middle, float reach, List<SceneryMesh> found)
    {
        foreach (SceneryCell cell in _cells.Values)
        {
            float distance = cell.DistanceTo(middle);
            if (distance < reach)
            {
                found.AddRange(cell.At(distance));
            }
        }
    }

    public void Dispose()
    {
        foreach (SceneryMesh mesh in _cells.Values.SelectMany(cell => cell.Levels).SelectMany(level => level))
        {
            mesh.Dispose();
        }

        _cells.Clear();
    }
}
