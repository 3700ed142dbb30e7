using System.Diagnostics;
using Corvane.Desktop;

namespace Corvane.Game.Tests.Flow;

/// <summary>The program as players start it.</summary>
public sealed class ProgramTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-program-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void Without_a_screen_it_says_so_in_one_line()
    {
        (int code, string told) = Start([], "--saves", _folder);
        Assert.Equal(2, code);
        Assert.Contains("no display", Assert.Single(told.Split('\n', StringSplitOptions.RemoveEmptyEntries)));
    }

    [WindowFact]
    public void A_game_that_breaks_off_tells_why_and_still_ends_in_order()
    {
        // The last picture has no place to go, which nobody in the game expects.
        string file = Path.Combine(_folder, "file");
        File.WriteAllText(file, "");
        (int code, string told) = Start(WindowFactAttribute.Screen, "--saves", _folder, "--seconds", "1", "--picture", Path.Combine(file, "last.png"));

        // A virtual screen that ends badly puts a number of its own in place of the program's.
        Assert.True(code != 0, told);
        Assert.Contains("broke off", File.ReadAllText(Assert.Single(Directory.GetFiles(Path.Combine(_folder, "logs")))));
        Assert.DoesNotContain("Unhandled", told);
    }

    private static (int Code, string Told) Start(IReadOnlyList<string> screen, params string[] options)
    {
        string[] command = [.. screen, "dotnet", "exec", typeof(DesktopGame).Assembly.Location, .. options];
        var start = new ProcessStartInfo(command[0], command[1..]) { RedirectStandardError = true };
        if (screen.Count == 0)
        {
            // Somebody who runs this at his desk has one.
            start.Environment.Remove("DISPLAY");
            start.Environment.Remove("WAYLAND_DISPLAY");
        }

        using Process program = Process.Start(start)!;
        string told = program.StandardError.ReadToEnd();
        program.WaitForExit();
        return (program.ExitCode, told);
    }
}
