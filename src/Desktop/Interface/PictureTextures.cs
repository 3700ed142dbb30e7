using Corvane.Engine.Interface;
using Raylib_cs;
using Image = Raylib_cs.Image;

namespace Corvane.Desktop.Interface;

/// <summary>The pictures of the interface on the graphics card.</summary>
internal sealed unsafe class PictureTextures(string folder) : IDisposable
{
    private readonly Dictionary<Picture, Entry> _entries = [];

    private sealed record Entry(uint Texture, int Version);

    /// <summary>Answers for pictures that somebody else paints, such as photographs and live views; 0 while there is nothing to see yet.</summary>
    public Func<Picture, uint?>? Others { get; set; }

    public uint Find(Picture picture)
    {
        Picture page = picture.Page;
        if (_entries.TryGetValue(page, out Entry? entry) && entry.Version == page.Version)
        {
            return entry.Texture;
        }

        if (Others?.Invoke(page) is { } other)
        {
            return other;
        }

        if (entry != null)
        {
            Rlgl.UnloadTexture(entry.Texture);
        }

        entry = new Entry(Load(page), page.Version);
        _entries[page] = entry;
        return entry.Texture;
    }

    public void Dispose()
    {
        foreach (Entry entry in _entries.Values)
        {
            Rlgl.UnloadTexture(entry.Texture);
        }
    }

    private uint Load(Picture page)
    {
        if (page.Pixels is { } pixels)
        {
            return Upload(pixels, page.Width, page.Height, page.IsHard);
        }

        string file = Path.Combine(folder, page.Name);
        Image image = Raylib.LoadImage(file);
        if (image.Data == null)
        {
            throw new FileNotFoundException($"The picture '{file}' can't be read.");
        }

        Raylib.ImageFormat(ref image, PixelFormat.UncompressedR8G8B8A8);
        uint texture = Upload(new ReadOnlySpan<byte>(image.Data, image.Width * image.Height * 4), image.Width, image.Height, false);
        Raylib.UnloadImage(image);
        return texture;
    }

    private static uint Upload(ReadOnlySpan<byte> pixels, int width, int height, bool isHard)
    {
        // Colours are stored multiplied by their cover, so that soft edges mix without fringes.
        var multiplied = new byte[pixels.Length];
        for (int i = 0; i < pixels.Length; i += 4)
        {
            int cover = pixels[i + 3];
            multiplied[i] = (byte)(pixels[i] * cover / 255);
            multiplied[i + 1] = (byte)(pixels[i + 1] * cover / 255);
            multiplied[i + 2] = (byte)(pixels[i + 2] * cover / 255);
            multiplied[i + 3] = (byte)cover;
        }

        uint texture;
        fixed (byte* data = multiplied)
        {
            texture = Rlgl.LoadTexture(data, width, height, PixelFormat.UncompressedR8G8B8A8, 1);
        }

        int levels = 1;
        if (!isHard)
        {
            Rlgl.GenTextureMipmaps(texture, width, height, PixelFormat.UncompressedR8G8B8A8, &levels);
        }

        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_MIN_FILTER, isHard ? Rlgl.TEXTURE_FILTER_NEAREST : Rlgl.TEXTURE_FILTER_MIP_LINEAR);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_MAG_FILTER, isHard ? Rlgl.TEXTURE_FILTER_NEAREST : Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_WRAP_S, Rlgl.TEXTURE_WRAP_CLAMP);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_WRAP_T, Rlgl.TEXTURE_WRAP_CLAMP);
        return texture;
    }
}
