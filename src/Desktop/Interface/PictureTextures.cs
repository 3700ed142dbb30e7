using Corvane.Desktop.Drawing;
using Corvane.Engine.Interface;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>The pictures of the interface on the graphics card.</summary>
internal sealed class PictureTextures(string folder) : IDisposable
{
    /// <summary>A picture that the game painted itself, such as the map of a room, goes once it hasn't been seen for so long and another one comes.</summary>
    private const long LongMilliseconds = 10_000;

    /// <summary>Pages are painted for windows with so many pixels a unit. In one of half the size nobody sees their finest detail.</summary>
    private const float PaintedFor = 1.4f;

    private readonly Dictionary<Picture, Entry> _entries = [];

    /// <summary>The few pages are read as soon as the game starts.</summary>
    private readonly Dictionary<string, Task<PreparedTexture?>> _reading = !Directory.Exists(folder) ? []
        : Directory.EnumerateFiles(folder, "*.png").ToDictionary(file => Path.GetFileName(file), file => Task.Run(() => Read(file)));

    private int _drop;

    private sealed record Entry(uint Texture, int Version, int Drop)
    {
        public long LastSeen { get; set; } = Environment.TickCount64;
    }

    /// <summary>Answers for pictures that somebody else paints, such as photographs and live views; 0 while there is nothing to see yet.</summary>
    public Func<Picture, uint?>? Others { get; set; }

    /// <summary>Tells how large things are shown. In a window that has grown the pages are read anew.</summary>
    /// <param name="unit">Pixels for each unit of the interface.</param>
    public void Fit(float unit) => _drop = Math.Max(0, (int)MathF.Log2(PaintedFor / unit));

    /// <summary>Gets a picture ready that is wanted soon, without waiting for its file.</summary>
    public void Prepare(Picture picture)
    {
        Picture page = picture.Page;
        if (_entries.ContainsKey(page) || Others?.Invoke(page) != null)
        {
            return;
        }

        if (page.Pixels == null && !_reading.ContainsKey(page.Name))
        {
            _reading.Add(page.Name, Task.Run(() => Read(Path.Combine(folder, page.Name))));
        }

        if (page.Pixels != null || _reading[page.Name].IsCompleted)
        {
            Find(picture);
        }
    }

    public uint Find(Picture picture)
    {
        Picture page = picture.Page;
        if (_entries.TryGetValue(page, out Entry? entry) && entry.Version == page.Version && entry.Drop <= _drop)
        {
            entry.LastSeen = Environment.TickCount64;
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

        int drop = page.Pixels == null ? _drop : 0;
        entry = new Entry(Load(page, drop), page.Version, drop);
        _entries[page] = entry;
        if (page.Pixels != null)
        {
            LetGo();
        }

        return entry.Texture;
    }

    public void Dispose()
    {
        foreach (Entry entry in _entries.Values)
        {
            Rlgl.UnloadTexture(entry.Texture);
        }
    }

    private void LetGo()
    {
        long longAgo = Environment.TickCount64 - LongMilliseconds;
        foreach ((Picture page, Entry entry) in _entries)
        {
            if (page.Pixels != null && entry.LastSeen < longAgo)
            {
                Rlgl.UnloadTexture(entry.Texture);
                _entries.Remove(page);
            }
        }
    }

    private uint Load(Picture page, int drop)
    {
        PreparedTexture? texture = page.Pixels is { } pixels ? new PreparedTexture(pixels, page.Width, page.Height, PixelFormat.UncompressedR8G8B8A8, withSizes: !page.IsHard, isMultiplied: true)
            : _reading.Remove(page.Name, out Task<PreparedTexture?>? reading) ? reading.GetAwaiter().GetResult()
            : Read(Path.Combine(folder, page.Name));
        if (texture == null)
        {
            throw new FileNotFoundException($"The picture '{Path.Combine(folder, page.Name)}' can't be read.");
        }

        uint loaded = texture.Upload(page.Name, drop);
        Rlgl.TextureParameters(loaded, Rlgl.TEXTURE_MIN_FILTER, page.IsHard ? Rlgl.TEXTURE_FILTER_NEAREST : Rlgl.TEXTURE_FILTER_MIP_LINEAR);
        Rlgl.TextureParameters(loaded, Rlgl.TEXTURE_MAG_FILTER, page.IsHard ? Rlgl.TEXTURE_FILTER_NEAREST : Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(loaded, Rlgl.TEXTURE_WRAP_S, Rlgl.TEXTURE_WRAP_CLAMP);
        Rlgl.TextureParameters(loaded, Rlgl.TEXTURE_WRAP_T, Rlgl.TEXTURE_WRAP_CLAMP);
        return loaded;
    }

    private static PreparedTexture? Read(string file) => PreparedTexture.Read(file, withSizes: true, isMultiplied: true);
}
