/*
 * Checks how the player's settings reach the picture, how they outlast a restart, and when the
 * game may choose them itself. Each test starts a SavingGame on a temporary folder of its own; the
 * restart tests dispose of the first game before opening a second on the same folder, so whatever
 * the second knows must have come from disk. Values are compared both as stored in Settings and as
 * applied in Picture, since the two may differ.
 */
using Corvane.Engine.Graphics;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.Tests.Save;

public sealed class SettingsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-settings-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void Choices_act_at_once_and_survive_a_restart()
    {
        // The block ends the first game before the next one opens the folder; a plain using
        // declaration would keep both alive until the end of the test.
        using (var game = new SavingGame(_folder))
        {
            // The defaults on an empty folder: graphic 2 means no texture drop, and the changes
            // below differ from these values, so they can't pass by accident.
            Assert.Equal((20f, 2, 0, 60), (game.Settings.CameraSensitivity, game.Settings.Graphic, game.Picture.TextureDrop, game.Picture.FrameRate));
            game.Settings.ChangeLanguage(Language.INDONESIA);
            game.Settings.RenderScale = 1f;
            game.Settings.Graphic = 1;
            game.Settings.TargetFrameRate = 120;
            game.Settings.SSAO = false;
            // No frame passes between the setters and this check, so the setters themselves must
            // carry the values over to the picture.
            Assert.Equal((1f, 1, 120, false), (game.Picture.RenderScale, game.Picture.TextureDrop, game.Picture.FrameRate, game.Picture.AmbientOcclusion));
        }

        using var next = new SavingGame(_folder);
        Assert.Equal((1f, 1, 120, false), (next.Picture.RenderScale, next.Picture.TextureDrop, next.Picture.FrameRate, next.Picture.AmbientOcclusion));
        Assert.Equal((Language.INDONESIA, 1), (next.Settings.CurrentLanguage, next.Host.Texts.Language));
    }

    [Fact]
    public void Nonsense_is_kept_but_never_reaches_the_picture()
    {
        using var game = new SavingGame(_folder);
        game.Settings.RenderScale = 0f;
        game.Settings.TargetFrameRate = 0;
        game.Settings.Graphic = int.MinValue;
        Assert.Equal((0f, 0), (game.Settings.RenderScale, game.Settings.TargetFrameRate));
        // Settings still report the zeros, while the picture works with a scale above 0.2 and at
        // least 20 frames a second.
        Assert.True(game.Picture.Scale > 0.2f && game.Picture.FrameRate >= 20);
        // Graphic 1 gives a texture drop of 1, and int.MinValue ends there too instead of
        // overflowing into some huge drop.
        Assert.Equal(1, game.Picture.TextureDrop);
        // NaN fails every comparison, so a plain range check would let it through; it has to end
        // as a scale of 1, the same as a render scale of 0.7 gives.
        game.Settings.RenderScale = float.NaN;
        Assert.Equal(1f, game.Picture.Scale);
        game.Settings.ChangeLanguage((Language)7);
        // An unknown language is stored as 7, but the texts fall back to language 0.
        Assert.Equal((0, 7), (game.Host.Texts.Language, game.Host.Preferences.GetInt("LANGUAGE")));
    }

    /// <summary>
    /// Slower frames first cost render scale and only then graphic quality: 9 ms gives graphic 2 at
    /// 0.7, 18 ms lowers the scale to 0.5, and from there 21 ms and 80 ms lower the graphic to 1
    /// and 0.
    /// </summary>
    [Theory]
    [InlineData(4.0, 2, 1f)]
    [InlineData(7.0, 2, 0.85f)]
    [InlineData(9.0, 2, 0.7f)]
    [InlineData(18.0, 2, 0.5f)]
    [InlineData(21.0, 1, 0.5f)]
    [InlineData(80.0, 0, 0.5f)]
    public void The_game_chooses_what_a_computer_can_draw(double milliseconds, int graphic, float scale)
    {
        using (var game = new SavingGame(_folder))
        {
            Assert.True(game.Settings.WantsMeasure);
            game.Settings.ChooseFor(milliseconds);
            Assert.Equal((graphic, scale), (game.Picture.Graphic, game.Picture.RenderScale));
        }

        using var next = new SavingGame(_folder);
        Assert.Equal((graphic, scale), (next.Picture.Graphic, next.Picture.RenderScale));
        // The choice is kept as the game's own, and a measurement that was once taken isn't wanted
        // again after a restart.
        Assert.Equal((true, false), (next.Settings[SettingManager.Chosen], next.Settings.WantsMeasure));
    }

    /// <summary>With two pixels along each side for one that is shown, edges are smooth.</summary>
    [Theory]
    [InlineData(0.35f, 0.5f)]
    [InlineData(0.7f, 1f)]
    [InlineData(0.85f, 1.5f)]
    [InlineData(1f, 2f)]
    [InlineData(0f, 0.25f)]
    [InlineData(9f, 2f)]
    [InlineData(float.NaN, 1f)]
    public void A_render_scale_says_how_many_pixels_are_drawn_for_one(float scale, float pixels) =>
        Assert.Equal(pixels, new PictureSettings { RenderScale = scale }.Scale, 0.001f);

    [Fact]
    public void What_the_player_chose_himself_stays_until_he_leaves_it_to_the_game()
    {
        using (var game = new SavingGame(_folder))
        {
            game.Settings.Graphic = 1;
            Assert.False(game.Settings.WantsMeasure);
            // Setting Graphic by hand has switched Chosen off, so this slow measurement changes
            // nothing: graphic stays 1 and the scale keeps its default of 0.7.
            game.Settings.ChooseFor(80.0);
            Assert.Equal((1, 0.7f), (game.Picture.Graphic, game.Picture.RenderScale));
        }

        using var next = new SavingGame(_folder);
        Assert.Equal((1, false), (next.Picture.Graphic, next.Settings[SettingManager.Chosen]));
        // Handing the choice back applies graphic 0 at scale 0.5 at once, which is what 80 ms
        // calls for, and asks for a new measurement. The 9 ms below then answer that request.
        next.Settings[SettingManager.Chosen] = true;
        Assert.Equal((0, 0.5f, true), (next.Picture.Graphic, next.Picture.RenderScale, next.Settings.WantsMeasure));
        next.Settings.ChooseFor(9.0);
        Assert.Equal((2, 0.7f, false), (next.Picture.Graphic, next.Picture.RenderScale, next.Settings.WantsMeasure));
    }

    /// <summary>Whoever has played before the game chose anything keeps what he has.</summary>
    [Fact]
    public void Older_settings_are_nobody_elses_business()
    {
        // Written before the game starts, so that it finds settings but no entry for who chose
        // them. Such a file counts as chosen by the player.
        File.WriteAllText(Path.Combine(_folder, Engine.Storage.Preferences.FileName), """{ "TextureSampler": 2, "RENDER_SCALE": 0.7 }""");
        using var game = new SavingGame(_folder);
        Assert.Equal((false, false), (game.Settings[SettingManager.Chosen], game.Settings.WantsMeasure));
    }

    /// <summary>
    /// Switching music off sets the volume to 0, so the old volume has to be remembered elsewhere.
    /// A volume that was already 0 comes back as 0.5, or switching on would be silent.
    /// </summary>
    [Theory]
    [InlineData(0.8f, 0.8f)]
    [InlineData(0f, 0.5f)]
    public void Music_comes_back_as_loud_as_it_was(float volume, float expected)
    {
        using var game = new SavingGame(_folder);
        game.Settings.MusicVolume = volume;
        game.Settings.IsMusicOn = false;
        Assert.Equal(0f, game.Settings.MusicVolume);
        game.Settings.IsMusicOn = true;
        Assert.Equal(expected, game.Settings.MusicVolume);
    }
}
