namespace Corvane.Game.Tests.Flow;

/// <summary>A test that needs a screen to draw on, real or virtual.</summary>
public sealed class WindowFactAttribute : FactAttribute
{
    /// <summary>The program that runs another on a screen that nobody sees.</summary>
    private static readonly string? s_virtualScreen = (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator)
        .Select(folder => Path.Combine(folder, "xvfb-run")).FirstOrDefault(File.Exists);

    public WindowFactAttribute()
    {
        if (!HasScreen && s_virtualScreen == null)
        {
            Skip = "There is no screen, and no virtual one to start: xvfb-run is missing.";
        }
    }

    /// <summary>What stands before a program's own command, so that it finds a screen.</summary>
    public static IReadOnlyList<string> Screen => HasScreen ? [] : [s_virtualScreen!, "-a", "-s", "-screen 0 1280x720x24"];

    private static bool HasScreen => !OperatingSystem.IsLinux()
        || Environment.GetEnvironmentVariable("DISPLAY") != null || Environment.GetEnvironmentVariable("WAYLAND_DISPLAY") != null;
}
