namespace Corvane.Game.Tests.Flow;

/// <summary>A test that needs a screen to draw on, real or virtual.</summary>
public sealed class WindowFactAttribute : FactAttribute
{
    public WindowFactAttribute()
    {
        if (!HasScreen && VirtualScreen == null)
        {
            Skip = "There is no screen, and no virtual one to start: xvfb-run is missing.";
        }
    }

    public static bool HasScreen => !OperatingSystem.IsLinux()
        || Environment.GetEnvironmentVariable("DISPLAY") != null || Environment.GetEnvironmentVariable("WAYLAND_DISPLAY") != null;

    /// <summary>The program that runs another on a screen that nobody sees.</summary>
    public static string? VirtualScreen => (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator)
        .Select(folder => Path.Combine(folder, "xvfb-run")).FirstOrDefault(File.Exists);
}
