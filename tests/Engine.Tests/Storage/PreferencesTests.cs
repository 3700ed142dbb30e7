/*
 * Checks that preferences outlast the game that set them and that trouble with their file is
 * logged without stopping the game. A TestGame supplies the folder, and a second Host opened on it
 * shows what was really stored. That host is declared later and so disposed first, before the
 * TestGame deletes the folder.
 */
using Corvane.Engine.Storage;

namespace Corvane.Engine.Tests.Storage;

public class PreferencesTests
{
    [Fact]
    public void Choices_survive_a_restart_without_being_asked_to()
    {
        using var game = new TestGame();
        game.Host.Preferences.SetFloat("MUSIC_VOLUME", 0.8f);
        game.Host.Preferences.SetInt("LANGUAGE", 1);
        game.Host.Preferences.SetText("NAME", "Ayu");
        game.Host.Preferences.SetFloat("BROKEN", float.NaN);
        // Five seconds of play without Flush or Quit; the first game is still open when the second
        // one reads, so the file must have been written along the way.
        game.Frames(5 * 60);
        using var next = new Host(new HostOptions { SavesFolder = game.Folder, ContentFolder = game.Folder });
        Preferences read = next.Preferences;
        // The NaN was stored as 0: had it been dropped, the fallback of 1 would come back.
        Assert.Equal((0.8f, 1, "Ayu", 0f), (read.GetFloat("MUSIC_VOLUME"), read.GetInt("LANGUAGE"), read.GetText("NAME"), read.GetFloat("BROKEN", 1f)));
        Assert.Equal((false, 30), (read.Has("FPS"), read.GetInt("FPS", 30)));
    }

    [Theory]
    [InlineData("{ \"LANGUAGE\": ")]
    [InlineData("[]")]
    [InlineData("\0\0\0\0")]
    public void A_damaged_file_is_set_aside_and_told(string damage)
    {
        using var game = new TestGame();
        File.WriteAllText(Path.Combine(game.Folder, Preferences.FileName), damage);
        using var next = new Host(new HostOptions { SavesFolder = game.Folder, ContentFolder = game.Folder, IsDeterministic = true });
        Assert.False(next.Preferences.Has("LANGUAGE"));
        Assert.Contains(Preferences.FileName, Assert.Single(next.Log.Lines).Text);
        // The damaged content must survive unchanged under the new name, so that it isn't lost
        // when preferences are written again.
        Assert.Equal(damage, File.ReadAllText(Assert.Single(Directory.GetFiles(game.Folder, "*.damaged"))));
    }

    [Fact]
    public void What_could_not_be_written_is_tried_again_at_the_end()
    {
        using var game = new TestGame();
        string path = Path.Combine(game.Folder, Preferences.FileName);
        // A folder standing at the file's path makes the write fail. The choice stays in memory,
        // so Quit can write it once the folder is gone.
        Directory.CreateDirectory(path);
        game.Host.Preferences.SetInt("LANGUAGE", 1);
        game.Host.Preferences.Flush();
        Assert.Contains("can't be written", Assert.Single(game.Errors));
        Directory.Delete(path);
        game.Host.Quit();
        Assert.Contains("LANGUAGE", File.ReadAllText(path));
    }

    [Fact]
    public void A_damaged_file_that_can_not_be_moved_keeps_nobody_from_playing()
    {
        using var game = new TestGame();

        // So deep that the file's own name still fits, while a longer one doesn't.
        const int longestPath = 4095;
        string folder = game.Folder;
        while (folder.Length < longestPath - 30)
        {
            // Combine adds a separator to each piece, so the folder ends at 4065 or 4066
            // characters and leaves 29 or 28 for a file name. Pieces of 200 stay below the usual
            // limit of 255 for one name.
            folder = Path.Combine(folder, new string('x', Math.Min(200, longestPath - 30 - folder.Length)));
        }

        Directory.CreateDirectory(folder);
        File.WriteAllText(Path.Combine(folder, Preferences.FileName), "{ \"LANGUAGE\": ");
        using var next = new Host(new HostOptions { SavesFolder = folder, ContentFolder = game.Folder, IsDeterministic = true });
        Assert.Contains(Preferences.FileName, Assert.Single(next.Log.Lines).Text);
        Assert.False(next.Preferences.Has("LANGUAGE"));
    }
}
