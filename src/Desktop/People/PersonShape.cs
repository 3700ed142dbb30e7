using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.People;

/// <summary>A person's meshes and picture on the graphics card.</summary>
public sealed unsafe class PersonShape : IDisposable
{
    private const int MinFilter = 0x2801, MagFilter = 0x2800, Linear = 0x2601, LinearOfNearestSize = 0x2701;

    private const int Strips = 8;

    private readonly uint[] _arrays;
    private readonly uint[] _buffers;
    private readonly int[] _counts;
    private readonly uint _picture;
    private uint _fine;
    private int _refined;

    public PersonShape(PersonModel model)
        : this(new PreparedPerson(model))
    {
    }

    public PersonShape(PreparedPerson person)
    {
        Model = person.Model;
        _arrays = new uint[person.Vertices.Length];
        _buffers = new uint[person.Vertices.Length * 2];
        _counts = new int[person.Vertices.Length];
        for (int i = 0; i < person.Vertices.Length; i++)
        {
            Load(i, person.Vertices[i], person.Indices[i]);
        }

        fixed (byte* pixels = person.Pixels)
        {
            _picture = Rlgl.LoadTexture(pixels, person.PictureSize, person.PictureSize, PixelFormat.UncompressedR8G8B8A8, person.Sizes);
        }

        Rlgl.TextureParameters(_picture, MinFilter, LinearOfNearestSize);
        Rlgl.TextureParameters(_picture, MagFilter, Linear);
        IsFine = person.PictureSize == Model.PictureSize;
    }

    public PersonModel Model { get; }

    /// <summary>Whether he is so close that the next pictures need his whole one.</summary>
    public bool IsClose { get; set; }

    /// <summary>Whether the whole picture is there.</summary>
    public bool IsFine { get; private set; }

    internal uint Picture => IsClose && IsFine && _fine != 0 ? _fine : _picture;

    /// <summary>Brings a strip of the whole picture to the graphics card; all at once would hold up a frame.</summary>
    /// <param name="pixels">The model's picture.</param>
    public void Refine(byte[] pixels)
    {
        int size = Model.PictureSize, height = Math.Max(1, size / Strips);
        if (_refined == 0)
        {
            _fine = Rlgl.LoadTexture(null, size, size, PixelFormat.UncompressedR8G8B8A8, 1);
            Rlgl.TextureParameters(_fine, MinFilter, Linear);
            Rlgl.TextureParameters(_fine, MagFilter, Linear);
        }

        fixed (byte* strip = &pixels[_refined * size * 4])
        {
            Rlgl.UpdateTexture(_fine, 0, _refined, size, height, PixelFormat.UncompressedR8G8B8A8, strip);
        }

        _refined += height;
        IsFine = _refined >= size;
    }

    /// <summary>Lets go of the whole picture where there is a smaller one.</summary>
    public void Coarsen()
    {
        if (_fine != 0)
        {
            Rlgl.UnloadTexture(_fine);
            (_fine, _refined, IsFine) = (0, 0, false);
        }
    }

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

        Rlgl.UnloadTexture(_picture);
        if (_fine != 0)
        {
            Rlgl.UnloadTexture(_fine);
        }
    }

    private void Load(int level, PersonVertex[] vertices, ushort[] indices)
    {
        _arrays[level] = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(_arrays[level]);
        fixed (PersonVertex* data = vertices)
        {
            _buffers[level * 2] = Rlgl.LoadVertexBuffer(data, vertices.Length * sizeof(PersonVertex), false);
        }

        const int Float = 0x1406, Byte = 0x1400, UnsignedByte = 0x1401, UnsignedShort = 0x1403;
        Attribute(0, 3, Float, false, 0);
        Attribute(1, 4, Byte, true, 12);
        Attribute(2, 2, UnsignedShort, true, 16);
        Attribute(3, 4, UnsignedByte, false, 20);
        Attribute(4, 4, UnsignedByte, true, 24);
        fixed (ushort* data = indices)
        {
            _buffers[level * 2 + 1] = Rlgl.LoadVertexBufferElement(data, indices.Length * sizeof(ushort), false);
        }

        Rlgl.DisableVertexArray();
        _counts[level] = indices.Length;
    }

    private static void Attribute(uint index, int size, int type, bool normalized, int offset)
    {
        Rlgl.SetVertexAttribute(index, size, type, normalized, sizeof(PersonVertex), offset);
        Rlgl.EnableVertexAttribute(index);
    }
}
