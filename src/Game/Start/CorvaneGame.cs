using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Quests;

namespace Corvane.Game.Start;

/// <summary>Puts the game together, for the window and for whoever plays it without one.</summary>
public static class CorvaneGame
{
    private const string FirstScene = "BaseScene";

    public static Host Create(string savesFolder, bool isDeveloper, bool isDeterministic = false, ulong? seed = null)
    {
        string content = ContentFolder.Find();
        ContentFolder.Check(content);
        var host = new Host(new HostOptions
        {
            SavesFolder = savesFolder,
            ContentFolder = content,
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
    /// <param name="tellsStory">Without it quests begin without their scenes, nobody explains a key, and the clock runs from the start: for whoever tests something else.</param>
    public static void Start(Host host, bool tellsStory = true)
    {
        if (host.World.LoadNow(FirstScene) == null)
        {
            throw new InvalidDataException("The game's first scene can't be loaded; the log tells why.");
        }

        if (!tellsStory)
        {
            host.Services.Resolve<QuestActionHandler>()!.PlaysOpenings = false;
            host.World.Find<UITutorialController>()?.IsSilent = true;
            if (host.World.Find<TimeManager>() is { } clock)
            {
                clock.requiredQuestId = "";
            }
        }
    }

    /// <summary>Does once beside the first frames what takes longest the first time.</summary>
    private static void Rehearse(Host host)
    {
        host.Effects.Has("");
        PoseSolver.Solve(new Stance(), new Pose());
    }
}
