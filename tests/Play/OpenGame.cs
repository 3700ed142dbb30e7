using System.Collections;
using System.Runtime.CompilerServices;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Storage;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Start;
using Corvane.Game.UI.Menus;

namespace Corvane.Play;

/// <summary>The real game with its real content, opened without a window and used by hand.</summary>
public class OpenGame : IDisposable
{
    private const double LongestWaitSeconds = 60.0;

    private readonly bool _isOwnFolder;
    private readonly double _frameSeconds;

    /// <param name="tellsStory">Whether quests begin with their first scenes, and keys are explained.</param>
    /// <param name="saves">Where another game has saved before; a new folder without it.</param>
    /// <param name="kept">A folder with a saved game, which it finds as a copy of its own.</param>
    /// <param name="picturesASecond">Half as many are enough for whoever only walks and reads, and take half the time.</param>
    /// <param name="missing">An object of the base scene that isn't there.</param>
    /// <param name="isDeterministic">Whether it waits for all that is loaded, so that every run is the same.</param>
    public OpenGame(bool tellsStory = false, string? saves = null, string? kept = null, bool isDeveloper = false, int picturesASecond = 60, string? missing = null, bool isDeterministic = true, ulong seed = 5)
    {
        _frameSeconds = 1.0 / picturesASecond;
        (Saves, _isOwnFolder) = (saves ?? Directory.CreateTempSubdirectory("corvane-open-").FullName, saves == null);
        if (kept != null)
        {
            CopySaves(kept, Saves);
        }

        Host = CorvaneGame.Create(Saves, isDeveloper, isDeterministic, seed);
        if (missing != null)
        {
            Host.World.SceneSources.Insert(0, new Without(missing, [.. Host.World.SceneSources]));
        }

        User = Service<UserInterface>();
        Screens = Service<UIRegistry>();
        Registry = Service<GameManager>();
        CorvaneGame.Start(Host, tellsStory);
    }

    public Host Host { get; }

    /// <summary>Where it saves.</summary>
    public string Saves { get; }

    public UserInterface User { get; }

    public UIRegistry Screens { get; }

    public GameManager Registry { get; }

    public string[] Errors => [.. Host.Log.Lines.Where(static line => line.Level == LogLevel.Error).Select(static line => line.Text)];

    public bool IsInMenu => Registry is { IsLoading: false, CurrentScene.IsMainMenu: true };

    /// <summary>Whether exactly one player stands there and can walk.</summary>
    public bool IsPlayable
    {
        get
        {
            var players = new List<PlayerManager>();
            Host.World.FindAll(players, true);
            return Registry is { IsLoading: false, IsInteractionLocked: false, CurrentScene.IsMainMenu: false } && players is [{ IsMovementEnabled: true }];
        }
    }

    public T Service<T>() where T : class => Host.Services.Resolve<T>()!;

    public T The<T>() where T : Component
    {
        var all = new List<T>();
        Host.World.FindAll(all, true);
        return all[0];
    }

    public SceneSO Place(string name) => Host.Assets.Get<SceneSO>(name)!;

    /// <summary>Waits for the title.</summary>
    public OpenGame InTheMenu()
    {
        Until(() => IsInMenu && Host.World.Find<MainMenuUI>() != null);
        return this;
    }

    /// <summary>Leaves the title for the street, with a new game in the first book.</summary>
    public OpenGame InTheStreet()
    {
        InTheMenu();
        Registry.StartGame();
        Until(() => Registry.GetPlayer() != null && !Registry.IsLoading);
        Seconds(0.5);
        return this;
    }

    /// <summary>As if the player had them behind him.</summary>
    public void CompleteQuests(params string[] ids)
    {
        QuestManager quests = Service<QuestManager>();
        Array.ForEach(ids, id => quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(quests.FindDefinition(id)!, Host.Texts), QuestStatus.Completed));
    }

    public virtual void Frame() => Host.Frame(_frameSeconds);

    public void Frames(int count = 1)
    {
        for (int i = 0; i < count; i++)
        {
            Frame();
        }
    }

    public void Seconds(double seconds)
    {
        for (double end = Host.Time.RealNow + seconds - 1e-6; Host.Time.RealNow < end;)
        {
            Frame();
        }
    }

    public void Until(Func<bool> holds, double seconds = LongestWaitSeconds, [CallerArgumentExpression(nameof(holds))] string awaited = "")
    {
        for (double end = Host.Time.RealNow + seconds; !holds();)
        {
            if (Host.Time.RealNow > end)
            {
                throw new TimeoutException($"After {seconds} seconds this still doesn't hold: {awaited}. {string.Join('\n', Errors)}");
            }

            Frame();
        }
    }

    public void Press(Key key)
    {
        Host.Devices.Set(key, true);
        Frame();
        Host.Devices.Set(key, false);
        Frame();
    }

    /// <summary>Leaves for the menu as the pause does it.</summary>
    public void Leave()
    {
        Until(() =>
        {
            // A journey or a screen that is on its way comes first.
            Registry.ReturnToMainMenu();
            return Registry is { IsLoading: true, CurrentScene.IsMainMenu: true } || Host.World.Find<MainMenuUI>() != null;
        });
        InTheMenu();
    }

    /// <summary>Goes on from what lies in the slot's file now, as after a crash.</summary>
    public void Crash()
    {
        SaveSystemManager saves = Service<SaveSystemManager>();
        string file = saves.GetSlotFilePath(saves.LiveSlot);
        byte[] written = File.ReadAllBytes(file);
        Leave();
        File.WriteAllBytes(file, written);
        InTheStreet();
    }

    /// <summary>Clicks a part of an object with the mouse, as far as the mouse reaches it.</summary>
    public void Click(Component top, string path)
    {
        var part = (Rectangle)top.Transform.Find(path)!;
        Host.Devices.Pointer = part.ScreenArea.Center;
        Frame();
        Host.Devices.Set(MouseButton.Left, true);
        Frame();
        Host.Devices.Set(MouseButton.Left, false);
        Frame();
    }

    public static void CopySaves(string from, string to)
    {
        Directory.CreateDirectory(to);
        foreach (string file in (string[])[.. Directory.GetFiles(from, "*" + SaveFiles.Ending), .. Directory.GetFiles(from, "*.key")])
        {
            File.Copy(file, Path.Combine(to, Path.GetFileName(file)), true);
        }
    }

    public void Dispose()
    {
        Host.Dispose();
        if (_isOwnFolder)
        {
            Directory.Delete(Saves, true);
        }

        GC.SuppressFinalize(this);
    }

    /// <summary>The base scene as authored, but for one object.</summary>
    private sealed class Without(string missing, ISceneSource[] sources) : ISceneSource
    {
        public bool Has(string name) => name == "BaseScene";

        public Func<Scene, IEnumerator> Read(string name)
        {
            Func<Scene, IEnumerator> build = sources.First(source => source.Has(name)).Read(name);
            return scene => Build(scene, build(scene));
        }

        private IEnumerator Build(Scene scene, IEnumerator whole)
        {
            while (whole.MoveNext())
            {
                yield return whole.Current;
            }

            scene.RootTransforms.Single(root => root.Object.Name == missing).Object.Destroy();
        }
    }
}
