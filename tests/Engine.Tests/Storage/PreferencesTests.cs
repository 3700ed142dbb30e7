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
        game.Frames(5 * 60);
        using var next = new Host(new HostOptions { SavesFolder = game.Folder, ContentFolder = game.Folder });
        Preferences read = next.Preferences;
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
        Assert.Equal(damage, File.ReadAllText(Assert.Single(Directory.GetFiles(game.Folder, "*.damaged"))));
    }
}
