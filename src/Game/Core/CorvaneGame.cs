using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Core;

/// <summary>Puts the game together, for the window and for whoever plays it without one.</summary>
public static class CorvaneGame
{
    public static Host Create(string savesFolder, bool isDeveloper, bool isDeterministic = false, ulong? seed = null)
    {
        Directory.CreateDirectory(savesFolder);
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
        return host;
    }

    /// <summary>Wakes the first scene; everything else follows from it.</summary>
    public static void Start(Host host)
    {
        if (host.World.LoadNow("BaseScene") == null)
        {
            throw new InvalidDataException("The game's first scene can't be loaded; the log tells why.");
        }
    }
}
