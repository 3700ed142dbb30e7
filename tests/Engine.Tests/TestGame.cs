namespace Corvane.Engine.Tests;

/// <summary>An engine without content or window.</summary>
internal sealed class TestGame : IDisposable
{
    /// <param name="contentFolder">The built content, for what can't do without; else an empty folder.</param>
    public TestGame(ulong seed = 1, string? contentFolder = null, bool isDeveloper = false)
    {
        Folder = Directory.CreateTempSubdirectory("corvane-test-").FullName;
        Host = new Host(new HostOptions { IsDeterministic = true, IsDeveloper = isDeveloper, Seed = seed, SavesFolder = Folder, ContentFolder = contentFolder ?? Folder, Assemblies = [typeof(TestGame).Assembly] });
    }

    /// <summary>Puts a file into the content, before the game looks for any.</summary>
    public void Author(string file, string text)
    {
        string path = Path.Combine(Folder, "data", file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }

    public string[] Errors => [.. Host.Log.Lines.Where(line => line.Level == LogLevel.Error).Select(line => line.Text)];

    public Host Host { get; }

    public World World => Host.World;

    public string Folder { get; }

    public void Frames(int count, double seconds = 1.0 / 60.0)
    {
        for (int i = 0; i < count; i++)
        {
            Host.Frame(seconds);
        }
    }

    public void Dispose()
    {
        Host.Dispose();
        Directory.Delete(Folder, true);
    }
}
