using System.IO.Compression;
using System.Runtime.InteropServices;

namespace Corvane.Engine.Interface;

/// <summary>
/// Letters, icons and signs as distances to their border, so that they stay sharp at any size and can have rims and shadows.
/// </summary>
public sealed class LetterAtlas
{
    /// <summary>What stands between the shapes: far outside of all.</summary>
    public const float Far = -99f;

    /// <summary>Texels around each shape, as far as rims and shadows can reach.</summary>
    public static int RoomOf(TextFace face) => face is TextFace.Lettering or TextFace.Signs ? 26 : 14;

    private readonly Dictionary<(TextFace Face, int Glyph), AtlasLetter> _letters = [];

    public LetterAtlas(int width, int height, Half[] distances)
    {
        Width = width;
        Height = height;
        Distances = distances;
    }

    public int Width { get; }

    public int Height { get; }

    /// <summary>In texels, above 0 inside; the upper row first. Nothing once they have been taken.</summary>
    public Half[] Distances { get; private set; }

    public int Count => _letters.Count;

    /// <summary>Hands over the distances: they are large, and needed only until the graphics card has them.</summary>
    public Half[] TakeDistances()
    {
        Half[] taken = Distances;
        Distances = [];
        return taken;
    }

    public void Add(TextFace face, int glyph, AtlasLetter letter) => _letters[(face, glyph)] = letter;

    public bool Find(TextFace face, int glyph, out AtlasLetter letter) => _letters.TryGetValue((face, glyph), out letter);

    public void Save(string file)
    {
        using var packed = new BrotliStream(File.Create(file), CompressionLevel.Fastest);
        using var writer = new BinaryWriter(packed);
        writer.Write(Width);
        writer.Write(Height);
        writer.Write(_letters.Count);
        foreach (((TextFace face, int glyph), AtlasLetter letter) in _letters)
        {
            writer.Write((int)face);
            writer.Write(glyph);
            writer.Write(letter.Left);
            writer.Write(letter.Top);
            writer.Write(letter.Width);
            writer.Write(letter.Height);
            writer.Write(letter.OriginX);
            writer.Write(letter.OriginY);
            writer.Write(letter.Scale);
        }

        writer.Write(MemoryMarshal.AsBytes(Distances.AsSpan()));
    }

    public static LetterAtlas Load(string file)
    {
        using var packed = new BrotliStream(File.OpenRead(file), CompressionMode.Decompress);
        using var reader = new BinaryReader(packed);
        int width = reader.ReadInt32();
        int height = reader.ReadInt32();
        int count = reader.ReadInt32();
        var atlas = new LetterAtlas(width, height, new Half[width * height]);
        for (int i = 0; i < count; i++)
        {
            atlas.Add((TextFace)reader.ReadInt32(), reader.ReadInt32(), new AtlasLetter(
                reader.ReadInt16(), reader.ReadInt16(), reader.ReadInt16(), reader.ReadInt16(), reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle()));
        }

        packed.ReadExactly(MemoryMarshal.AsBytes(atlas.Distances.AsSpan()));
        return atlas;
    }
}
