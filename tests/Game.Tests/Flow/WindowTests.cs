/*
 * Runs the play program in a process of its own, has it act out first-walk.play with a window, and
 * judges the PNG files it leaves in a temporary folder by the colours sampled from them.
 */
using System.Diagnostics;
using Corvane.Play;
using Raylib_cs;

namespace Corvane.Game.Tests.Flow;

[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class WindowTests : IDisposable
{
    private const int Columns = 64, Rows = 36;

    private readonly string _pictures = Directory.CreateTempSubdirectory("corvane-pictures-").FullName;

    public void Dispose() => Directory.Delete(_pictures, true);

    [WindowFact]
    public void The_first_walk_can_be_seen()
    {
        string[] command = [.. WindowFactAttribute.Screen, "dotnet", "exec", typeof(PlayScript).Assembly.Location, Path.Combine(AppContext.BaseDirectory, "Scripts", "first-walk.play"), "--window", "--pictures", _pictures];
        using Process play = Process.Start(new ProcessStartInfo(command[0], command[1..]) { RedirectStandardOutput = true })!;
        // Read to the end before waiting: a child whose redirected pipe is full blocks, and
        // WaitForExit would then never return.
        string told = play.StandardOutput.ReadToEnd();
        play.WaitForExit();
        Assert.True(play.ExitCode == 0, told);

        string[] shown = [.. new[] { "menu", "street", "house", "street-again" }.Select(name => Path.Combine(_pictures, name + ".png"))];
        HashSet<int>[] colors = [.. shown.Select(ColorsOf)];
        Assert.All(colors, seen => Assert.True(seen.Count > 150, $"One picture has only {seen.Count} colours."));
        Assert.False(colors[1].SetEquals(colors[2]), "The house looks like the street.");
    }

    /// <summary>The colours at points spread over the whole picture.</summary>
    private static HashSet<int> ColorsOf(string file)
    {
        Image picture = Raylib.LoadImage(file);
        Assert.True(picture is { Width: >= 1280, Height: >= 720 }, $"{Path.GetFileName(file)} is missing or too small.");
        var colors = new HashSet<int>();
        for (int i = 0; i < Columns * Rows; i++)
        {
            // Multiplying before dividing keeps the points evenly spread and inside the picture.
            // At 1280 x 720 point 65 is column 1, row 1 and lies at (20, 20); the last one lies at
            // (1260, 700).
            Color color = Raylib.GetImageColor(picture, i % Columns * picture.Width / Columns, i / Columns * picture.Height / Rows);
            colors.Add((color.R << 16) | (color.G << 8) | color.B);
        }

        Raylib.UnloadImage(picture);
        return colors;
    }
}
