using System.Numerics;
using Corvane.Engine.Interface;

namespace Corvane.Game.Town;

/// <summary>The painted map of the town, and the land that it covers.</summary>
public static class TownMap
{
    /// <summary>Its file below the built content.</summary>
    public const string File = "town/world/map.png";

    /// <summary>The same with larger names.</summary>
    private const string LargeFile = "town/world/map-large.png";

    /// <summary>The land's south-western corner and its side, in metres, and the pixels of each metre.</summary>
    public const int Left = -256, Bottom = -208, Size = 512, Scale = 4;

    /// <summary>The map, or nothing where none was built.</summary>
    public static BakedMap? Open(string contentFolder)
    {
        string file = Path.Combine(contentFolder, File);
        return System.IO.File.Exists(file)
            ? new BakedMap(new Picture(file, Size * Scale, Size * Scale), new Vector2(Left + Size * 0.5f, Bottom + Size * 0.5f), Size * 0.5f, Size * 0.5f)
            {
                Large = System.IO.File.Exists(Path.Combine(contentFolder, LargeFile)) ? new Picture(Path.Combine(contentFolder, LargeFile), Size * Scale, Size * Scale) : null,
            }
            : null;
    }
}
