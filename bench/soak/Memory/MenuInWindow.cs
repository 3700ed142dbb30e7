using Corvane.Desktop;
using Corvane.Engine;
using Corvane.Game.Start;
using Corvane.Play;

namespace Corvane.Soak.Memory;

/// <summary>Leaves the main menu open in a window, and tells how much memory it takes once everything has been read.</summary>
internal static class MenuInWindow
{
    private const double Most = 650.0;

    public static int Run(double seconds)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-soak-").FullName;
        HeldMemory held;
        using (Host host = CorvaneGame.Create(saves, false))
        {
            CorvaneGame.Prepare(host);
            using var window = new GameWindow(host, host.Devices);
            CorvaneGame.Start(host);
            window.Run(seconds);
            held = HeldMemory.Now();
        }

        Directory.Delete(saves, true);
        Console.WriteLine($"menu: {held}");
        return held.All <= Most ? 0 : 1;
    }
}
