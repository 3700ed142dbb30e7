using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <summary>Neighbouring cells, drawn as one where they are all far away.</summary>
public sealed class SceneryBlock
{
    /// <summary>Metres along a side.</summary>
    public const float Size = 32f;

    public List<SceneryCell> Cells { get; } = [];

    public Box Bounds { get; private set; } = Box.Empty;

    /// <summary>The coarsest level of all cells in one mesh; nothing where they don't fit together.</summary>
    public SceneryMesh? Whole { get; set; }

    public void Add(SceneryCell cell)
    {
        Cells.Add(cell);
        Bounds = Bounds.Grown(cell.Bounds);
    }

    public float DistanceTo(Vector3 place) => Vector3.Distance(place, Bounds.ClosestPoint(place));

    /// <summary>Reads the coarsest level of all cells and puts it together. On any thread.</summary>
    internal PreparedMesh? Prepare()
    {
        List<MeshData> meshes = [];
        foreach (string file in Cells.SelectMany(cell => cell.Files[SceneryCell.Far]))
        {
            using var reader = new BinaryReader(new MemoryStream(File.ReadAllBytes(file)));
            meshes.Add(MeshData.Read(reader));
        }

        int count = meshes.Sum(mesh => mesh.Positions.Length);
        if (meshes.Count < 2 || count > ushort.MaxValue || meshes.Exists(mesh => mesh.Light.Length != meshes[0].Light.Length))
        {
            return null;
        }

        var whole = new MeshData
        {
            Positions = [.. meshes.SelectMany(mesh => mesh.Positions)],
            Normals = [.. meshes.SelectMany(mesh => mesh.Normals)],
            TexCoords = [.. meshes.SelectMany(mesh => mesh.TexCoords)],
            Colors = [.. meshes.SelectMany(mesh => mesh.Colors)],
            Light = new uint[meshes[0].Light.Length][],
        };
        for (int layer = 0; layer < whole.Light.Length; layer++)
        {
            whole.Light[layer] = [.. meshes.SelectMany(mesh => mesh.Light[layer])];
        }

        var indices = new List<ushort>();
        var parts = new List<MeshPart>();
        foreach (string material in meshes.SelectMany(mesh => mesh.Parts).Select(part => part.Material).Distinct())
        {
            int first = indices.Count, start = 0;
            foreach (MeshData mesh in meshes)
            {
                foreach (MeshPart part in mesh.Parts.Where(part => part.Material == material))
                {
                    foreach (ushort index in mesh.Indices.AsSpan(part.FirstIndex, part.IndexCount))
                    {
                        indices.Add((ushort)(start + index));
                    }
                }

                start += mesh.Positions.Length;
            }

            parts.Add(new MeshPart(material, first, indices.Count - first));
        }

        whole.Indices = [.. indices];
        whole.Parts = [.. parts];
        whole.Bounds = Bounds;
        return new PreparedMesh(whole);
    }
}
