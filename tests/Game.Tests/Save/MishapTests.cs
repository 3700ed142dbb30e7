/*
 * Puts a folder of saved games through mishaps and checks what is left of it. Nothing_is_lost
 * fills slot 1 with 10 gold and slot 2 with 20, runs one mishap, then reads both amounts back
 * through fresh games on the same folder, so a mishap that changes an amount has to restore it
 * before it returns. Refused writes are checked by their reason keys, by the recorded messages and
 * by the bytes on disk.
 */
using Corvane.Engine.Storage;
using Corvane.Game.Economy;
using Corvane.Game.Save;

namespace Corvane.Game.Tests.Save;

/// <summary>What happens around a saved game while it is played. Whatever it is, no game is lost and nothing untrue is said.</summary>
public sealed class MishapTests : IDisposable
{
    /// <summary>
    /// xUnit builds a new instance for each case, so no mishap works on a folder that another has
    /// used.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-mishaps-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    public static TheoryData<string, Action<MishapTests>> Mishaps => new()
    {
        { "another program holds a slot at the start", test => test.AnotherProgramHoldsASlot() },
        { "the key is deleted during play", test => test.TheKeyIsDeleted() },
        { "the whole folder is deleted during play", test => test.TheWholeFolderIsDeleted() },
        { "two games run on one folder", test => test.TwoGamesRunOnOneFolder() },
        { "the disk is full at the end", test => test.TheDiskIsFullAtTheEnd() },
        { "nulls stand where none belong", test => test.NullsStandWhereNoneBelong() },
    };

    [Theory]
    [MemberData(nameof(Mishaps))]
    public void Nothing_is_lost(string what, Action<MishapTests> happen)
    {
        Play(1, 10);
        Play(2, 20);
        happen(this);
        // A comparison inside True, unlike Equal, lets the failure carry the name of the mishap.
        Assert.True((10, 20) == (GoldIn(1), GoldIn(2)), what);
    }

    private string PathOf(int slot) => Path.Combine(_folder, SaveSystemManager.GetFileNameForSlot(slot));

    private void Play(int slot, int gold)
    {
        using var game = new SavingGame(_folder);
        game.StartNew(slot);
        game.Money.SetCurrency(CurrencyType.Gold, gold);
        Assert.True(game.Save(slot).IsSaved);
    }

    private int GoldIn(int slot)
    {
        using var game = new SavingGame(_folder);
        Assert.True(game.Load(slot));
        return game.Money.Gold;
    }

    private FileStream Hold(string path) => new(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None);

    private void AnotherProgramHoldsASlot()
    {
        // FileShare.None keeps others from opening the file, and it is taken before the game
        // starts so that the start itself meets it.
        FileStream held = Hold(PathOf(1));
        using var game = new SavingGame(_folder);
        Assert.Contains(SaveTexts.Busy, Assert.Single(game.Dialogs.Messages));
        Assert.Equal((SlotState.Busy, SlotState.Filled), (game.Saves.GetSlotState(1), game.Saves.GetSlotState(2)));
        game.Saves.DeleteSave(1);
        Assert.True(File.Exists(PathOf(1)));
        Assert.False(game.Load(1));
        Assert.True(game.Load(2) && game.Save(2).IsSaved);
        game.Saves.LeaveGame();
        held.Dispose();
        // Slot 1 was found busy at the start, so it is read again once the file is released, and
        // its 10 gold is still there.
        game.Saves.Read(1);
        Assert.Equal(10, game.Saves.GetSaveData(1)!.Profile.playerMoney);
        Assert.True(game.Load(1) && game.Save(1).IsSaved);
    }

    private void TheKeyIsDeleted()
    {
        using var game = new SavingGame(_folder);
        Assert.True(game.Load(1));
        File.Delete(Path.Combine(_folder, "save.key"));
        // The caller completes this check: a fresh game has to read what is written here although
        // the old key file is gone.
        Assert.True(game.Save(1).IsSaved);
    }

    private void TheWholeFolderIsDeleted()
    {
        using (var game = new SavingGame(_folder))
        {
            Assert.True(game.Load(1));
            Directory.Delete(_folder, true);
            Assert.True(game.Save(1).IsSaved);
        }

        // Saving brought slot 1 back from memory, but slot 2 went with the folder, so it is played
        // again to meet the caller's check for 20.
        Play(2, 20);
    }

    /// <summary>Where a file stands in its way there can be no folder, whoever asks.</summary>
    [Fact]
    public void Whoever_cannot_save_is_asked_before_he_plays()
    {
        string file = Path.GetTempFileName();
        using var game = new SavingGame(Path.Combine(file, "saves"));
        Assert.Contains(SaveTexts.ReadOnly, Assert.Single(game.Dialogs.Messages));
        game.Dialogs.Answer(true);
        game.StartNew(1);
        Assert.Equal((true, SaveTexts.ReadOnlyReason), (game.Registry.IsSavingDisabled, game.Save(1).ReasonKey));
        File.Delete(file);
    }

    private void TwoGamesRunOnOneFolder()
    {
        using var first = new SavingGame(_folder);
        using var second = new SavingGame(_folder);
        Assert.Contains(SaveTexts.InUse, Assert.Single(second.Dialogs.Messages));
        Assert.Empty(first.Dialogs.Messages);
        // These bytes prove later that neither Save nor DeleteSave of the second game touches the
        // slot.
        byte[] before = File.ReadAllBytes(PathOf(1));
        Assert.True(second.Load(1));
        Assert.Equal((true, SaveTexts.InUseReason), (second.Registry.IsSavingDisabled, second.Save(1).ReasonKey));
        second.Saves.DeleteSave(1);
        Assert.Equal(before, File.ReadAllBytes(PathOf(1)));
        second.Dialogs.Answer(false);
        second.Frame();
        Assert.True(second.Host.HasQuit);
        Assert.True(first.Load(1) && first.Save(1).IsSaved);
    }

    private void TheDiskIsFullAtTheEnd()
    {
        using var game = new SavingGame(_folder);
        Assert.True(game.Load(1));
        // 11 differs from the 10 on disk, so the load further down shows whether the unsaved state
        // was kept.
        game.Money.SetCurrency(CurrencyType.Gold, 11);

        // Where the side file should go nothing can be written.
        Directory.CreateDirectory(PathOf(1) + ".writing");
        Assert.False(game.Save(1).IsSaved);
        game.Saves.LeaveGame();
        game.Frame();
        Assert.True(game.Load(1));
        Assert.Equal(11, game.Money.Gold);
        // Quitting with the path still blocked ends in a question instead of a closed game. Once
        // the directory is gone, the answer yes lets the save succeed and the game close.
        game.Host.Quit();
        game.Frame();
        game.Frame();
        Assert.Contains(SaveTexts.FailedAtTheEnd, game.Dialogs.Messages[^1]);
        Assert.False(game.Host.HasQuit);
        Directory.Delete(PathOf(1) + ".writing");
        game.Dialogs.Answer(true);
        game.Frame();
        game.Frame();
        Assert.True(game.Host.HasQuit);
        // Closed early so that GoldIn opens the folder alone; the using declaration disposes the
        // game a second time at the end.
        game.Dispose();
        Assert.Equal(11, GoldIn(1));
        Play(1, 10);
    }

    private void NullsStandWhereNoneBelong()
    {
        using var game = new SavingGame(_folder);
        string content = System.Text.Encoding.UTF8.GetString(game.Host.Saves.LoadBytes("SaveFile.save", SaveMode.Encrypted));
        foreach ((string whole, string holed) in ((string, string)[])
        [
            ("\"gameFlagsSerialized\":{\"items\":[]}", "\"gameFlagsSerialized\":{\"items\":[null,{\"key\":null,\"value\":true}]}"),
            ("\"allyLevelsSerialized\":{\"items\":[]}", "\"allyLevelsSerialized\":null"),
            ("\"characterStats\":[]", "\"characterStats\":[null]"),
        ])
        {
            // Without this check a changed format would make Replace do nothing, and the case
            // would pass without any nulls in the file.
            Assert.Contains(whole, content);
            content = content.Replace(whole, holed);
        }

        game.Host.Saves.SaveBytes("SaveFile.save", System.Text.Encoding.UTF8.GetBytes(content), SaveMode.Encrypted);
        // No backup may remain, or the slot could be restored from it instead of being read with
        // its nulls.
        File.Delete(PathOf(1) + ".bak");
    }
}
