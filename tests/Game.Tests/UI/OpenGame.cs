using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Start;
using Corvane.Game.UI.Menus;

namespace Corvane.Game.Tests.UI;

/// <summary>The real game, opened and used by hand.</summary>
internal sealed class OpenGame : IDisposable
{
    private readonly string _saves;
    private readonly bool _isOwnFolder;
    private readonly double _frameSeconds;

    /// <param name="saves">Where another game has saved before; a new folder without it.</param>
    /// <param name="picturesASecond">Half as many are enough for whoever only walks and reads, and take half the time.</param>
    public OpenGame(bool tellsStory = false, string? saves = null, bool isDeveloper = false, int picturesASecond = 60)
    {
        _frameSeconds = 1.0 / picturesASecond;
        (_saves, _isOwnFolder) = (saves ?? Directory.CreateTempSubdirectory("corvane-open-").FullName, saves == null);
        Host = CorvaneGame.Create(_saves, isDeveloper, true, 5);
        User = Service<UserInterface>();
        Screens = Service<UIRegistry>();
        Registry = Service<GameManager>();
        CorvaneGame.Start(Host, tellsStory);
        Until(() => Host.World.Find<MainMenuUI>() != null && !Registry.IsLoading);
    }

    public Host Host { get; }

    public UserInterface User { get; }

    public UIRegistry Screens { get; }

    public GameManager Registry { get; }

    public T Service<T>() where T : class => Host.Services.Resolve<T>()!;

    public T The<T>() where T : Component
    {
        var all = new List<T>();
        Host.World.FindAll(all, true);
        return all[0];
    }

    /// <summary>Leaves the title for the street, with a new game in the first book.</summary>
    public OpenGame InTheStreet()
    {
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

    public void Frames(int count = 1)
    {
        for (int i = 0; i < count; i++)
        {
            Host.Frame(_frameSeconds);
        }
    }

    public void Seconds(double seconds) => Frames((int)Math.Ceiling(seconds / _frameSeconds));

    public void Until(Func<bool> holds)
    {
        for (int i = 0; i < 3600 && !holds(); i++)
        {
            Frames();
        }

        Assert.True(holds());
    }

    public void Press(Key key)
    {
        Host.Devices.Set(key, true);
        Frames();
        Host.Devices.Set(key, false);
        Frames();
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
        Until(() => Host.World.Find<MainMenuUI>() != null && !Registry.IsLoading);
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
        Frames();
        Host.Devices.Set(MouseButton.Left, true);
        Frames();
        Host.Devices.Set(MouseButton.Left, false);
        Frames();
    }

    public void Dispose()
    {
        Host.Dispose();
        if (_isOwnFolder)
        {
            Directory.Delete(_saves, true);
        }
    }
}
