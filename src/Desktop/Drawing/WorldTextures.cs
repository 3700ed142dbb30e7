using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>The town's textures by name. A missing one shows as a loud chequered pattern and is reported once.</summary>
public sealed unsafe class WorldTextures(string folder, Action<string> report) : IDisposable
{
    private const int MinFilter = 0x2801, MagFilter = 0x2800, Linear = 0x2601, LinearOfNearestSize = 0x2701;

    private readonly Dictionary<string, uint> _textures = [];
    private int _drop;

    /// <summary>How often every texture is halved. Changing it loads them anew.</summary>
    public int Drop
    {
        get => _drop;
        set
        {
            if (_drop != value)
            {
                Dispose();
                _drop = value;
            }
        }
    }

    /// <summary>The texture of a name; "plain" has none, which is neutral grey.</summary>
    public uint this[string name]
    {
        get
        {
            if (!_textures.TryGetValue(name, out uint texture))
            {
                _textures[name] = texture = Load(name);
            }

            return texture;
        }
    }

    public void Dispose()
    {
        foreach (uint texture in _textures.Values)
        {
            Rlgl.UnloadTexture(texture);
        }

        _textures.Clear();
    }

    /// <param name="withSizes">Smaller sizes keep distant surfaces calm.</param>
    public static uint Load(string file, bool withSizes, Action<string> report, int drop = 0)
    {
        Image image = File.Exists(file) ? Raylib.LoadImage(file) : default;
        if (image.Data == null)
        {
            report($"There is no texture '{Path.GetFileName(file)}'.");
            image = Raylib.GenImageChecked(64, 64, 8, 8, Raylib_cs.Color.Magenta, Raylib_cs.Color.Black);
        }

        if (drop > 0)
        {
            Raylib.ImageResize(ref image, Math.Max(1, image.Width >> drop), Math.Max(1, image.Height >> drop));
        }

        uint texture = Rlgl.LoadTexture(image.Data, image.Width, image.Height, image.Format, 1);
        Rlgl.TextureParameters(texture, MagFilter, Linear);
        Rlgl.TextureParameters(texture, MinFilter, Linear);
        if (withSizes)
        {
            int sizes = 0;
            Rlgl.GenTextureMipmaps(texture, image.Width, image.Height, image.Format, &sizes);
            Rlgl.TextureParameters(texture, MinFilter, LinearOfNearestSize);
        }

        Raylib.UnloadImage(image);
        return texture;
    }

    private uint Load(string name)
    {
        if (name == "plain")
        {
            byte neutral = 191;
            return Rlgl.LoadTexture(&neutral, 1, 1, PixelFormat.UncompressedGrayscale, 1);
        }

        return Load(Path.Combine(folder, name + ".png"), true, report, _drop);
    }
}
