using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Game.Core;

/// <summary>Puts the game together, for the window and for whoever plays it without one.</summary>
public static class CorvaneGame
{
    private const string FirstScene = "BaseScene";

    public static Host Create(string savesFolder, bool isDeveloper, bool isDeterministic = false, ulong? seed = null)
    {
        PrepareSaves(savesFolder);
        var host = new Host(new HostOptions
        {
            SavesFolder = savesFolder,
            ContentFolder = ContentFolder.Find(),
            IsDeveloper = isDeveloper,
            IsDeterministic = isDeterministic,
            Seed = seed ?? (ulong)Environment.TickCount64,
            Assemblies = [typeof(CorvaneGame).Assembly],
        });
        host.Physics.WalkerMask = Layers.Walkable;
        host.Navigation.GroundMask = Layers.Closed;
        new GameInstaller(host).InstallBindings(host.Services);
        host.Services.Check(typeof(CorvaneGame).Assembly);
        Task.Run(() => Rehearse(host));
        return host;
    }

    /// <summary>Reads the first scene while something else is done, such as opening a window.</summary>
    public static void Prepare(Host host) => host.World.Load(FirstScene);

    /// <summary>Wakes the first scene; everything else follows from it.</summary>
    public static void Start(Host host)
    {
        if (host.World.LoadNow(FirstScene) == null)
        {
            throw new InvalidDataException("The game's first scene can't be loaded; the log tells why.");
        }
    }

    /// <summary>Does once beside the first frames what takes longest the first time.</summary>
    private static void Rehearse(Host host)
    {
        host.Effects.Has("");
        PoseSolver.Solve(new Stance(), new Pose());
    }

    /// <summary>Better no game than one that loses everything at its end.</summary>
    private static void PrepareSaves(string folder)
    {
        try
        {
            Directory.CreateDirectory(folder);
            File.Create(Path.Combine(folder, "writable"), 1, FileOptions.DeleteOnClose).Dispose();
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            throw new IOException($"Saved games can't be kept in '{folder}': {failure.Message} Choose another folder with --saves FOLDER.", failure);
        }
    }
}
