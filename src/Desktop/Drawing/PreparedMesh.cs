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
        LightLayers = mesh.Light.Length;
        Vertices = new SceneryVertex[mesh.Positions.Length];
        for (int i = 0; i < Vertices.Length; i++)
        {
            Vector3 n = mesh.Normals[i] * 127f;
            Vertices[i] = new SceneryVertex
            {
                Position = mesh.Positions[i],
                NormalX = (sbyte)MathF.Round(n.X),
                NormalY = (sbyte)MathF.Round(n.Y),
                NormalZ = (sbyte)MathF.Round(n.Z),
                Place = i < mesh.TexCoords.Length ? mesh.TexCoords[i] : Vector2.Zero,
                Color = i < mesh.Colors.Length ? mesh.Colors[i] : uint.MaxValue,
            };
        }

        Light = new uint[LightLayers * Vertices.Length];
        for (int layer = 0; layer < LightLayers; layer++)
        {
            mesh.Light[layer].CopyTo(Light, layer * Vertices.Length);
        }
    }

    public MeshPart[] Parts { get; }

    public Box Bounds { get; }

    internal SceneryVertex[] Vertices { get; }

    internal ushort[] Indices { get; }

    /// <summary>One layer behind the other.</summary>
    internal uint[] Light { get; }

    internal int LightLayers { get; }

    public static PreparedMesh Load(string file)
    {
        using var reader = new BinaryReader(new MemoryStream(File.ReadAllBytes(file)));
        return new PreparedMesh(MeshData.Read(reader));
    }
}
