using Corvane.Desktop.Drawing;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.People;

/// <summary>A person's meshes, and his picture on the graphics card.</summary>
public sealed unsafe class PersonShape : IDisposable
{
    private const int MinFilter = 0x2801, MagFilter = 0x2800, Linear = 0x2601;

    private const int Strips = 8;

    private readonly PersonVertex[][] _vertices;
    private readonly ushort[][] _indices;
    private readonly int[] _heads;
    private readonly CardTexture.Kind _kind;
    private readonly uint _picture;
    private Box[]? _limbs;
    private uint _fine;
    private int _refined;

    public PersonShape(PersonModel model)
        : this(new PreparedPerson(model))
    {
    }

    /// <param name="known">His measures, where somebody already follows them.</param>
    public PersonShape(PreparedPerson person, PersonModel? known = null)
    {
        Model = known ?? person.Model;
        (_vertices, _indices, _heads) = (person.Vertices, person.Indices, person.Heads);
        _kind = person.Picture.Kind;
        _picture = person.Picture.Upload("person", isPacked: true);
        IsFine = person.PictureSize == Model.PictureSize;
        IsRough = person.PictureSize < Model.PictureSize / 2;
    }

    public PersonModel Model { get; }

    /// <summary>Whether he is so close that the next pictures need his whole one.</summary>
    public bool IsClose { get; set; }

    /// <summary>Whether he is only good enough for some steps away.</summary>
    public bool IsRough { get; }

    /// <summary>Whether the whole picture is there.</summary>
    public bool IsFine { get; private set; }

    /// <summary>Whether more than the small picture, or a part of it, lies on the graphics card.</summary>
    public bool HasWhole => _fine != 0;

    internal uint Picture => IsClose && IsFine && _fine != 0 ? _fine : _picture;

    /// <summary>Brings a strip of the whole picture to the graphics card; all at once would hold up a frame.</summary>
    /// <param name="pixels">The model's picture.</param>
    internal void Refine(PreparedTexture pixels)
    {
        int size = Model.PictureSize, height = Math.Max(1, size / Strips);
        if (_refined == 0)
        {
            _fine = CardTexture.Make(WholeKind);
            CardContents.Name(_fine, "person near by");
            Rlgl.TextureParameters(_fine, MinFilter, Linear);
            Rlgl.TextureParameters(_fine, MagFilter, Linear);
        }

        pixels.Copy(_fine, _refined, height);
        _refined += height;
        IsFine = _refined >= size;
    }

    /// <summary>Lets go of the whole picture where there is a smaller one.</summary>
    public void Coarsen()
    {
        if (_fine != 0)
        {
            CardTexture.GiveBack(_fine, WholeKind);
            (_fine, _refined, IsFine) = (0, 0, false);
        }
    }

    /// <summary>What each bone moves of the resting body. Wherever the bones are, nothing of him lies outside of these boxes.</summary>
    internal ReadOnlySpan<Box> Limbs => _limbs ??= FindLimbs(_vertices[PersonModel.Far], Model.BoneCount);

    internal PersonVertex[] VerticesOf(int level) => _vertices[level];

    internal ushort[] IndicesOf(int level) => _indices[level];

    /// <summary>Where in them the triangles of eyes, mouth and neck begin.</summary>
    internal int HeadOf(int level) => _heads[level];

    public void Dispose()
    {
        CardTexture.GiveBack(_picture, _kind);
        Coarsen();
    }

    /// <summary>Gets room for the whole pictures of so many who come near: four megabytes, which would hold up the game then.</summary>
    internal static void Reserve(int count) => CardTexture.Reserve(WholeOf(FaceCells.PictureSize), count);

    /// <summary>Whether his whole picture finds room at once.</summary>
    internal bool HasRoom => _fine != 0 || CardTexture.HasSpare(WholeKind);

    /// <summary>A texture like that of somebody near by, only to try a shader with it.</summary>
    internal static uint FindSample()
    {
        CardTexture.Kind kind = WholeOf(FaceCells.PictureSize);
        uint sample = CardTexture.Make(kind);
        Rlgl.TextureParameters(sample, MinFilter, Linear);
        Rlgl.TextureParameters(sample, MagFilter, Linear);
        CardTexture.GiveBack(sample, kind);
        return sample;
    }

    private static Box[] FindLimbs(PersonVertex[] vertices, int bones)
    {
        var limbs = new Box[bones];
        Array.Fill(limbs, Box.Empty);
        foreach (ref readonly PersonVertex vertex in vertices.AsSpan())
        {
            for (uint bone = vertex.Bones, weights = vertex.Weights; weights != 0; bone >>= 8, weights >>= 8)
            {
                ref Box limb = ref limbs[(int)(bone & 255)];
                limb = (weights & 255) == 0 ? limb : limb.Grown(vertex.Position);
            }
        }

        return limbs;
    }

    private CardTexture.Kind WholeKind => WholeOf(Model.PictureSize);

    private static CardTexture.Kind WholeOf(int size) => new(size, size, PixelFormat.UncompressedR8G8B8A8, 1);
}
