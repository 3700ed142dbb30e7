using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.People;

/// <summary>A person's meshes and picture on the graphics card.</summary>
public sealed unsafe class PersonShape : IDisposable
{
    private readonly uint[] _arrays;
    private readonly uint[] _buffers;
    private readonly int[] _counts;

    public PersonShape(PersonModel model)
    {
        Model = model;
        _arrays = new uint[model.Levels.Length];
        _buffers = new uint[model.Levels.Length * 2];
        _counts = new int[model.Levels.Length];
        for (int i = 0; i < model.Levels.Length; i++)
        {
            Load(i, model.Levels[i]);
        }

        fixed (byte* pixels = model.Picture)
        {
            Picture = Rlgl.LoadTexture(pixels, model.PictureSize, model.PictureSize, PixelFormat.UncompressedR8G8B8A8, 1);
        }

        const int MinFilter = 0x2801, MagFilter = 0x2800, Linear = 0x2601, LinearOfNearestSize = 0x2701;
        int sizes = 0;
        Rlgl.GenTextureMipmaps(Picture, model.PictureSize, model.PictureSize, PixelFormat.UncompressedR8G8B8A8, &sizes);
        Rlgl.TextureParameters(Picture, MinFilter, LinearOfNearestSize);
        Rlgl.TextureParameters(Picture, MagFilter, Linear);
    }

    public PersonModel Model { get; }

    internal uint Picture { get; }

    internal int CountOf(int level) => _counts[level];

    internal uint ArrayOf(int level) => _arrays[level];

    public void Dispose()
    {
        foreach (uint array in _arrays)
        {
            Rlgl.UnloadVertexArray(array);
        }

        foreach (uint buffer in _buffers)
        {
            Rlgl.UnloadVertexBuffer(buffer);
        }

        Rlgl.UnloadTexture(Picture);
    }

    private void Load(int level, MeshData mesh)
    {
        var vertices = new Vertex[mesh.Positions.Length];
        for (int i = 0; i < vertices.Length; i++)
        {
            Vector3 n = mesh.Normals[i] * 127f;
            ref Vertex vertex = ref vertices[i];
            vertex.Position = mesh.Positions[i];
            (vertex.NormalX, vertex.NormalY, vertex.NormalZ) = ((sbyte)n.X, (sbyte)n.Y, (sbyte)n.Z);
            int shade = (int)(mesh.Colors[i] >> 24) / 2;
            vertex.Shade = (sbyte)((mesh.Colors[i] & 255) == 0 ? -1 - shade : shade);
            vertex.PlaceX = (ushort)(Maths.Clamp01(mesh.TexCoords[i].X) * 65535f);
            vertex.PlaceY = (ushort)(Maths.Clamp01(mesh.TexCoords[i].Y) * 65535f);
            vertex.Bones = MemoryMarshal.Read<uint>(mesh.BoneIndices.AsSpan(i * 4));
            vertex.Weights = MemoryMarshal.Read<uint>(mesh.BoneWeights.AsSpan(i * 4));
        }

        _arrays[level] = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(_arrays[level]);
        fixed (Vertex* data = vertices)
        {
            _buffers[level * 2] = Rlgl.LoadVertexBuffer(data, vertices.Length * sizeof(Vertex), false);
        }

        const int Float = 0x1406, Byte = 0x1400, UnsignedByte = 0x1401, UnsignedShort = 0x1403;
        Attribute(0, 3, Float, false, 0);
        Attribute(1, 4, Byte, true, 12);
        Attribute(2, 2, UnsignedShort, true, 16);
        Attribute(3, 4, UnsignedByte, false, 20);
        Attribute(4, 4, UnsignedByte, true, 24);
        fixed (ushort* data = mesh.Indices)
        {
            _buffers[level * 2 + 1] = Rlgl.LoadVertexBufferElement(data, mesh.Indices.Length * sizeof(ushort), false);
        }

        Rlgl.DisableVertexArray();
        _counts[level] = mesh.Indices.Length;
    }

    private static void Attribute(uint index, int size, int type, bool normalized, int offset)
    {
        Rlgl.SetVertexAttribute(index, size, type, normalized, sizeof(Vertex), offset);
        Rlgl.EnableVertexAttribute(index);
    }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    private struct Vertex
    {
        public Vector3 Position;
        public sbyte NormalX, NormalY, NormalZ, Shade;
        public ushort PlaceX, PlaceY;
        public uint Bones;
        public uint Weights;
    }
}
