using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <summary>Neighbouring cells. From some way off they are drawn as one, which saves most of the draw calls of a street.</summary>
public sealed class SceneryBlock
{
    /// <summary>Metres along a side: of a block, and of the many blocks that are one thing at the far end of a street.</summary>
    public const float Size = 32f, LargeSize = 96f;

    public List<SceneryCell> Cells { get; } = [];

    /// <summary>The smaller blocks in a large one.</summary>
    public List<SceneryBlock> Parts { get; } = [];

    public Box Bounds { get; private set; } = Box.Empty;

    /// <summary>All its cells put together.</summary>
    public required SceneryCell Joined { get; init; }

    public void Add(SceneryCell cell, params ReadOnlySpan<int> levels)
    {
        Cells.Add(cell);
        Bounds = Bounds.Grown(cell.Bounds);
        Joined.Grow(cell.Bounds);
        foreach (int level in levels)
        {
            Joined.Files[level].AddRange(cell.Files[level]);
        }
    }

    public float DistanceTo(Vector3 place) => Vector3.Distance(place, Bounds.ClosestPoint(place));

    /// <summary>Puts the meshes of several files together; nothing where they don't fit. On any thread.</summary>
    internal static PreparedMesh? Join(List<string> files, in Box bounds)
    {
        List<MeshData> meshes = [];
        foreach (string file in files)
        {
            meshes.Add(PreparedMesh.Read(file));
        }

        int count = meshes.Sum(mesh => mesh.Positions.Length);
        if (meshes.Count < 2 || count > ushort.MaxValue || meshes.Exists(mesh => mesh.Light.Length != meshes[0].Light.Length))
        {
            return null;
        }

        var whole = new MeshData
        {
            Positions = Concat(meshes, static mesh => mesh.Positions),
            Normals = Concat(meshes, static mesh => mesh.Normals),
            TexCoords = Concat(meshes, static mesh => mesh.TexCoords),
            Colors = Concat(meshes, static mesh => mesh.Colors),
            Light = new uint[meshes[0].Light.Length][],
        };
        for (int layer = 0; layer < whole.Light.Length; layer++)
        {
            whole.Light[layer] = Concat(meshes, mesh => mesh.Light[layer]);
        }

        var indices = new List<ushort>(meshes.Sum(static mesh => mesh.Indices.Length));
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
        whole.Bounds = bounds;
        return new PreparedMesh(whole);
    }

    /// <summary>In one piece of the right size: the town is joined from hundreds of megabytes.</summary>
    private static T[] Concat<T>(List<MeshData> meshes, Func<MeshData, T[]> part)
    {
        var whole = new T[meshes.Sum(mesh => part(mesh).Length)];
        int to = 0;
        foreach (MeshData mesh in meshes)
        {
            part(mesh).CopyTo(whole, to);
            to += part(mesh).Length;
        }

        return whole;
    }
}
