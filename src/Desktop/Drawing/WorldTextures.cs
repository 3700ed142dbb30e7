using System.Collections.Concurrent;
using Corvane.Engine.Localisation;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>The world's textures. A missing one shows as a loud chequered pattern and is reported once.</summary>
public sealed unsafe class WorldTextures(string content, Action<string> report) : IDisposable
{
    public const string EffectShapes = "effects/shapes.png";

    /// <summary>The pictures of all rooms, larger than all others together.</summary>
    internal const string Rooms = "rooms", Things = "props";

    private const string Surfaces = "town/textures/", Plain = "plain", Clouds = "sky/clouds.png";

    private readonly ConcurrentDictionary<string, Lazy<PreparedTexture?>> _read = new();
    private readonly Dictionary<string, uint> _textures = [];
    private RoomPictures? _room;
    private int _drop, _language;

    /// <summary>Changes when textures that were handed out are gone.</summary>
    public int Version { get; private set; }

    /// <summary>How often every surface is halved, but for photographs, letters and signs: one reads those from close by. Changing it loads them anew.</summary>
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

    /// <summary>The language of what is written on things; its place among <see cref="Texts.Languages"/>. Changing it loads only them anew.</summary>
    public int Language
    {
        get => _language;
        set
        {
            if (_language == value)
            {
                return;
            }

            foreach (string name in _read.Keys.Select(file => Path.GetFileNameWithoutExtension(file)).Concat(_textures.Keys).Distinct().ToList())
            {
                string before = FileOf(name, _language), now = FileOf(name, value);
                if (before == now)
                {
                    continue;
                }

                _read.TryRemove(before, out _);
                Task.Run(() => Read(now).Value);
                if (_textures.Remove(name, out uint texture))
                {
                    Rlgl.UnloadTexture(texture);
                    Version++;
                }
            }

            _language = value;
        }
    }

    /// <summary>The pictures of the room that is shown; nothing outdoors.</summary>
    internal RoomPictures? Room
    {
        get => _room;
        set
        {
            if (_room != value && _textures.Remove(Rooms, out uint texture))
            {
                Rlgl.UnloadTexture(texture);
                Version++;
            }

            if (_room != value)
            {
                // Read for a room that nobody entered.
                _read.TryRemove(FileOf(Rooms, _language), out _);
            }

            _room = value;
        }
    }

    /// <summary>The surface of a name; "plain" has none, which is neutral grey.</summary>
    public uint this[string name]
    {
        get
        {
            if (!_textures.TryGetValue(name, out uint texture))
            {
                _textures[name] = texture = name == Plain ? Grey() : Load(FileOf(name, _language), name is Things or Rooms ? 0 : _drop);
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
        Version++;
    }

    /// <summary>Gets the pictures of a room ready for somebody who is about to enter. To be asked until he is there.</summary>
    internal void Expect(RoomPictures room)
    {
        Room = room;
        string file = FileOf(Rooms, _language);
        if (_textures.ContainsKey(Rooms))
        {
            return;
        }

        if (!_read.TryGetValue(file, out Lazy<PreparedTexture?>? pictures))
        {
            pictures = Read(file);
            Task.Run(() => pictures.Value);
        }
        else if (pictures.IsValueCreated)
        {
            _ = this[Rooms];
        }
    }

    /// <summary>Reads what the street needs, so that nobody waits for it later. On any thread, without a window.</summary>
    public void ReadStreet()
    {
        string folder = Path.Combine(content, Surfaces);
        IEnumerable<string> surfaces = Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*.png").Select(file => Path.GetFileName(file)) : [];
        foreach (string file in surfaces.Where(static file => file != Rooms + ".png" && !Texts.Languages.Any(language => file.EndsWith($"-{language}.png", StringComparison.Ordinal))).Select(file => Surfaces + file).Prepend(Clouds).Prepend(EffectShapes))
        {
            _ = Read(file).Value;
        }
    }

    /// <summary>Gives the ring of clouds to the graphics card, without the clear sky above them: that would be almost half of it.</summary>
    /// <param name="height">How much of the ring's height that is.</param>
    public uint LoadClouds(out float height)
    {
        height = Read(Clouds).Value?.CutClearTop() ?? 1f;
        return Load(Clouds);
    }

    /// <summary>Gives a picture to the graphics card.</summary>
    public uint Load(string file, int drop = 0)
    {
        PreparedTexture? texture = Read(file).Value;
        _read.TryRemove(file, out _);
        if (texture != null)
        {
            return texture.Upload(file, drop);
        }

        report($"There is no texture '{Path.GetFileName(file)}'.");
        return PreparedTexture.Missing().Upload(file);
    }

    /// <summary>Smaller sizes keep distant surfaces calm.</summary>
    private Lazy<PreparedTexture?> Read(string file) => _read.GetOrAdd(file, name => new Lazy<PreparedTexture?>(() =>
        _room != null && name.StartsWith(Surfaces + Rooms, StringComparison.Ordinal) ? PreparedTexture.Read(Path.Combine(content, name), _room) : PreparedTexture.Read(Path.Combine(content, name), withSizes: name.StartsWith(Surfaces, StringComparison.Ordinal))));

    private string FileOf(string name, int language)
    {
        string translated = $"{Surfaces}{name}-{Texts.Languages[language]}.png";
        return File.Exists(Path.Combine(content, translated)) ? translated : $"{Surfaces}{name}.png";
    }

    private static uint Grey()
    {
        byte neutral = 191;
        return Rlgl.LoadTexture(&neutral, 1, 1, PixelFormat.UncompressedGrayscale, 1);
    }
}
