namespace Corvane.Play;

/// <summary>How a script is played.</summary>
public sealed record PlayOptions
{
    public bool HasWindow { get; init; }

    /// <summary>Whether nothing is drawn but the pictures that a script asks for.</summary>
    public bool DrawsOnlyPictures { get; init; }

    /// <summary>Where pictures go.</summary>
    public string PicturesFolder { get; init; } = "pictures";

    /// <summary>Where a recording goes, and what was heard when; nothing is recorded without it.</summary>
    public string? SoundsFolder { get; init; }

    /// <summary>Where saved games lie; by default a folder that goes when the script has ended.</summary>
    public string? SavesFolder { get; init; }

    /// <summary>Where it is noted what of the game has happened; what an earlier run has met there counts as well.</summary>
    public string? MetFile { get; init; }

    /// <summary>The day on which he plays; by default it is always the same.</summary>
    public DateTimeOffset? Today { get; init; }

    public ulong Seed { get; init; } = 1;

    /// <summary>Draws every frame into the window and notes what each picture took.</summary>
    public bool TimesPictures { get; init; }

    /// <summary>How long a frame is in game time.</summary>
    public double FrameSeconds { get; init; } = 1.0 / 60.0;
}
