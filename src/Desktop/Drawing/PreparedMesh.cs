using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <summary>A mesh in the form that the graphics card takes. It can be made on any thread.</summary>
public sealed class PreparedMesh
{
    public PreparedMesh(MeshData mesh)
    {
        Parts = mesh.Parts;
        Bounds = mesh.Bounds;
        Indices = mesh.Indices;
        Light = mesh.Light;
        if (LightLayers == MeshData.LightLayers)
        {
            // Every period sees the same share of the sky, so one layer tells it for all.
            uint[] lamps = Light[MeshData.Lamps], any = Light[MeshData.Morning];
            for (int i = 0; i < lamps.Length; i++)
            {
                lamps[i] = (lamps[i] & 0x00FF_FFFFu) | (any[i] & 0xFF00_0000u);
            }
        }

        Corners = mesh.Positions;
        Facing = Array.ConvertAll(mesh.Normals, static way => new Facing(way));
        Vertices = new SceneryVertex[Corners.Length];
        for (int i = 0; i < Vertices.Length; i++)
        {
            Vertices[i] = new SceneryVertex
            {
                Place = i < mesh.TexCoords.Length ? mesh.TexCoords[i] : Vector2.Zero,
                Color = i < mesh.Colors.Length ? mesh.Colors[i] : uint.MaxValue,
            };
        }

        PartBounds = Array.ConvertAll(Parts, part =>
        {
            Box box = Box.Empty;
            foreach (ushort index in Indices.AsSpan(part.FirstIndex, part.IndexCount))
            {
                box = box.Grown(Corners[index]);
            }

            return box;
        });
        foreach (MeshPart part in Parts)
        {
            if (part.Material.StartsWith("leaf/", StringComparison.Ordinal))
            {
                FewLeaves = SortLeaves(Indices.AsSpan(part.FirstIndex, part.IndexCount));
            }
        }
    }

    public MeshPart[] Parts { get; }

    public Box Bounds { get; }

    public Box[] PartBounds { get; }

    /// <summary>The indices of the leaves' part that make a thinner tree.</summary>
    internal int FewLeaves { get; }

    /// <summary>Where its vertices are.</summary>
    internal Vector3[] Corners { get; }

    internal Facing[] Facing { get; }

    internal SceneryVertex[] Vertices { get; }

    internal ushort[] Indices { get; }

    /// <summary>Of each layer one value for each vertex. In a street the lamps' also has the share of the sky that is seen.</summary>
    internal uint[][] Light { get; }

    internal int LightLayers => Light.Length;

    public static PreparedMesh Load(string file) => new(Read(file));

    internal static MeshData Read(string file)
    {
        using var reader = new BinaryReader(new BufferedStream(File.OpenRead(file), 1 << 14));
        return MeshData.Read(reader);
    }

    /// <summary>Brings what fills a crown to the front, then every other leaf, so that the first so many make a whole tree.</summary>
    private int SortLeaves(Span<ushort> indices)
    {
        const float SmallLeaf = 0.14f, OffTheSheet = 2f;
        ushort[] all = indices.ToArray();
        int to = 0, few = 0;
        for (int pass = 0; pass < 3; pass++)
        {
            for (int i = 0, leaf = 0; i < all.Length; i += 3)
            {
                Vector3 a = Corners[all[i]], b = Corners[all[i + 1]], c = Corners[all[i + 2]];
                bool isLeaf = Vertices[all[i]].Place.X > OffTheSheet || Vector3.Cross(b - a, c - a).Length() < SmallLeaf;
                int own = isLeaf ? 1 + (leaf++ / 2 & 1) : 0;
                if (own == pass)
                {
                    all.AsSpan(i, 3).CopyTo(indices[to..]);
                    to += 3;
                }
            }

            few = pass < 2 ? to : few;
        }

        return few;
    }
}
