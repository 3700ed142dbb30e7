namespace Corvane.Desktop.Drawing;

/// <summary>What a piece of scenery needs from the world shader beside its kind, by where it stands.</summary>
internal enum SurfaceVariant
{
    /// <summary>May touch the lens, and opens up there.</summary>
    Close,

    /// <summary>People may throw their shadows on it.</summary>
    Shaded,

    /// <summary>Nobody does.</summary>
    Still,

    /// <summary>Turned from the sun, or wholly in the shade, so that no shadow changes it.</summary>
    Dark,

    /// <summary>Lies wholly in the sun.</summary>
    Sunny,

    /// <summary>Moves itself.</summary>
    Moved,

    /// <summary>Stands in a room, whose light lies in a picture.</summary>
    Room,

    /// <summary>The same where people throw their shadows on it.</summary>
    ShadedRoom,
}
