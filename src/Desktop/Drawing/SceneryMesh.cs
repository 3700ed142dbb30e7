using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>A scenery mesh on the graphics card. Its baked light lies in a buffer of its own, one layer behind the other.</summary>
public sealed unsafe class SceneryMesh : IDisposable
{
    private const int Float = 0x1406, Byte = 0x1400, UnsignedByte = 0x1401;

    private readonly uint _array, _vertices, _light, _indices;
    private readonly int _count, _layers;
    private (int From, int To) _bound = (-1, -1);

    public SceneryMesh(MeshData mesh)
    {
        Parts = mesh.Parts;
        Bounds = mesh.Bounds;
        _count = mesh.Positions.Length;
        _layers = mesh.Light.Length;
        var vertices = new Vertex[_count];
        for (int i = 0; i < vertices.Length; i++)
        {
            Vector3 n = mesh.Normals[i] * 127f;
            vertices[i] = new Vertex
            {
                Position = mesh.Positions[i],
                NormalX = (sbyte)MathF.Round(n.X),
                NormalY = (sbyte)MathF.Round(n.Y),
                NormalZ = (sbyte)MathF.Round(n.Z),
                Place = i < mesh.TexCoords.Length ? mesh.TexCoords[i] : Vector2.Zero,
                Color = mesh.Colors[i],
            };
        }

        _array = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(_array);
        fixed (Vertex* data = vertices)
        {
            _vertices = Rlgl.LoadVertexBuffer(data, vertices.Length * sizeof(Vertex), false);
        }

        Attribute(0, 3, Float, false, sizeof(Vertex), 0);
        Attribute(1, 4, Byte, true, sizeof(Vertex), 12);
        Attribute(2, 2, Float, false, sizeof(Vertex), 16);
        Attribute(3, 4, UnsignedByte, true, sizeof(Vertex), 24);
        fixed (ushort* data = mesh.Indices)
        {
            _indices = Rlgl.LoadVertexBufferElement(data, mesh.Indices.Length * sizeof(ushort), false);
        }

        if (_layers > 0)
        {
            var light = new uint[_layers * _count];
            for (int layer = 0; layer < _layers; layer++)
            {
                mesh.Light[layer].CopyTo(light, layer * _count);
            }

            fixed (uint* data = light)
            {
                _light = Rlgl.LoadVertexBuffer(data, light.Length * sizeof(uint), false);
            }

            Attribute(6, 4, UnsignedByte, true, sizeof(uint), MeshData.Lamps * _count * sizeof(uint));
        }

        Rlgl.DisableVertexArray();
    }

    public MeshPart[] Parts { get; }

    public Box Bounds { get; }

    /// <summary>Makes the mesh the one that is drawn next, lit by the layers of two periods.</summary>
    public void Use(int lightFrom, int lightTo)
    {
        Rlgl.EnableVertexArray(_array);
        if (_layers == 0)
        {
            var open = new Vector4(0f, 0f, 0f, 1f);
            Rlgl.SetVertexAttributeDefault(4, &open, (int)ShaderAttributeDataType.Vec4, 4);
            Rlgl.SetVertexAttributeDefault(5, &open, (int)ShaderAttributeDataType.Vec4, 4);
            Rlgl.SetVertexAttributeDefault(6, &open, (int)ShaderAttributeDataType.Vec4, 4);
        }
        else if (_bound != (lightFrom, lightTo))
        {
            _bound = (lightFrom, lightTo);
            Rlgl.EnableVertexBuffer(_light);
            Attribute(4, 4, UnsignedByte, true, sizeof(uint), lightFrom * _count * sizeof(uint));
            Attribute(5, 4, UnsignedByte, true, sizeof(uint), lightTo * _count * sizeof(uint));
        }
    }

    /// <summary>As above where only the shape counts.</summary>
    public void UseForDepth() => Rlgl.EnableVertexArray(_array);

    public void Draw(in MeshPart part) => Rlgl.DrawVertexArrayElements(part.FirstIndex, part.IndexCount, null);

    public void Dispose()
    {
        Rlgl.UnloadVertexArray(_array);
        Rlgl.UnloadVertexBuffer(_vertices);
        Rlgl.UnloadVertexBuffer(_indices);
        if (_light != 0)
        {
            Rlgl.UnloadVertexBuffer(_light);
        }
    }

    private static void Attribute(uint index, int size, int type, bool normalized, int stride, int offset)
    {
        Rlgl.SetVertexAttribute(index, size, type, normalized, stride, offset);
        Rlgl.EnableVertexAttribute(index);
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    private struct Vertex
    {
        public Vector3 Position;
        public sbyte NormalX, NormalY, NormalZ, Spare;
        public Vector2 Place;
        public uint Color;
    }
}
