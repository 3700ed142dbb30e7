/*
 * Builds a running game around a folder of saves, so that tests can save, load and look at the
 * managers directly. The constructor wires the host, puts the managers on one object, initializes
 * them and lets a first frame pass. A save is answered only as frames go by, so Save hands its
 * task to Finish, which supplies them; Load and StartNew select their slot and pass no frames. Two
 * instances, one after the other on the same folder, stand for a restart.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Save.Settings;
using Corvane.Game.Start;

namespace Corvane.Game.Tests.Save;

/// <summary>As much of the game as has something to save, without scenes or screens.</summary>
internal sealed class SavingGame : IDisposable
{
    public SavingGame(string folder, bool initialize = true)
    {
        Host = new Host(new HostOptions { SavesFolder = folder, ContentFolder = ContentFolder.Find(), IsDeterministic = true, Seed = 1, Assemblies = [typeof(CorvaneGame).Assembly] });
        new GameInstaller(Host).InstallBindings(Host.Services);
        Dialogs = new HeardDialogs(Host.Texts);
        Host.Services.Resolve<UIRegistry>()!.RegisterImplementation(Dialogs);
        // Stays inactive until all managers are added and the characters have their database, so
        // that they go active together and complete.
        SceneObject managers = Host.World.Create("Managers", scene: Host.World.Persistent, active: false);
        Clock = managers.Add<TimeManager>();
        Money = managers.Add<MoneyManager>();
        Settings = managers.Add<SettingManager>();
        Flow = managers.Add<GameManager>();
        Characters = managers.Add<CharacterManager>();
        Characters.database = new CharacterDatabase
        {
            entries = [.. new[] { "arga", "maya" }.Select(id => new CharacterEntry { characterStats = new CharacterBaseStats { characterId = id } })],
        };
        Characters.currentCharacter = Characters.database.entries[0].characterStats;
        Saves = managers.Add<SaveSystemManager>();
        managers.SetActive(true);
        Characters.Initialize();
        Settings.Initialize();
        // With false the save system is left uninitialized, while the other managers are ready and
        // the first frame still passes.
        if (initialize)
        {
            Saves.Initialize();
        }

        Frame();
    }

    public Host Host { get; }

    public SaveSystemManager Registry => Host.Services.Resolve<SaveSystemManager>()!;

    public QuestManager Quests => Host.Services.Resolve<QuestManager>()!;

    public PictureSettings Picture => Host.Picture.Settings;

    public HeardDialogs Dialogs { get; }

    public TimeManager Clock { get; }

    public MoneyManager Money { get; }

    public SettingManager Settings { get; }

    public GameManager Flow { get; }

    public CharacterManager Characters { get; }

    public SaveSystemManager Saves { get; }

    public SaveData Record => Saves.GetSaveData()!;

    public void Frame() => Host.Frame(1.0 / 60.0);

    /// <summary>Saves and waits until that is through.</summary>
    public SaveResult Save(int slot)
    {
        return Finish(Saves.SaveGameAsync(slot));
    }

    /// <summary>Lets frames pass until a save has its answer.</summary>
    public SaveResult Finish(Task<SaveResult> save)
    {
        // Ten frames at most, and none if the task is already complete. The assertion comes before
        // Result, so a save that hangs fails the test instead of blocking it.
        for (int frame = 0; frame < 10 && !save.IsCompleted; frame++)
        {
            Frame();
        }

        Assert.True(save.IsCompleted);
        return save.Result;
    }

    public bool Load(int slot)
    {
        // The slot must be selected first, because LoadGameAsync takes no slot of its own.
        Saves.SetSelectedSlot(slot);
        return Saves.LoadGameAsync(slot).Result;
    }

    public void StartNew(int slot)
    {
        Saves.SetSelectedSlot(slot);
        Saves.ResetForNewGame();
    }

    public void Dispose() => Host.Dispose();
}
