using System.Reflection;

namespace Corvane.Engine;

/// <summary>What a game is started with.</summary>
public sealed class HostOptions
{
    /// <summary>Turns on what only makers need.</summary>
    public bool IsDeveloper { get; init; }

    /// <summary>Waits for background work each frame and has a calendar of its own, so that the same steps give the same game. Set without a window.</summary>
    public bool IsDeterministic { get; init; }

    public ulong Seed { get; init; } = (ulong)Environment.TickCount64;

    /// <summary>Where saved games lie.</summary>
    public required string SavesFolder { get; init; }

    public required string ContentFolder { get; init; }

    /// <summary>Where records, scenes and texts lie; by default the folder "data" of the content.</summary>
    public string? DataFolder { get; init; }

    /// <summary>The assemblies whose component and asset classes content may name.</summary>
    public IReadOnlyList<Assembly> Assemblies { get; init; } = [];
}
