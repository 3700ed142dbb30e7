/*
 * Drives the settings screen and the key bindings in a running game and compares the controls on
 * the screen with the values they stand for. Open brings up the screen and waits until it can be
 * read; the tests then set toggles, sliders and key fields and look at SettingManager, the picture
 * settings, the texts or the input actions. Where a value has to be kept, LoadPreference is called
 * before it is read again. The tests of the bindings alone work on the actions without opening the
 * screen.
 */
using System.Text.RegularExpressions;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Corvane.Game.Save.Settings;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Menus;
using Corvane.Play;

namespace Corvane.Game.Tests.UI;

public sealed class SettingsScreenTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance for each test case, so each row of a theory starts with a fresh
    /// game and changes no settings of another.
    /// </summary>
    private readonly OpenGame _game = new OpenGame().InTheMenu();

    public void Dispose() => _game.Dispose();

    private SettingManager Settings => _game.Service<SettingManager>();

    /// <summary>
    /// Waits for the screen to exist and two frames more before handing it out. Values set before
    /// this call are what the screen is filled from.
    /// </summary>
    private SettingsUI Open()
    {
        _game.Service<Screens>().Open(Screens.Settings);
        _game.Until(() => _game.Host.World.Find<SettingsUI>() != null);
        _game.Frames(2);
        return _game.The<SettingsUI>();
    }

    [Fact]
    public void Looking_at_the_settings_changes_none()
    {
        Settings.MusicVolume = 0.8f;
        Settings.IsMusicOn = false;
        // This is the next float above 0.7f. The middle toggle has to be on all the same, so the
        // match can't be an exact one with 0.7f.
        Settings.RenderScale = 0.70000005f;
        // Neither of the two toggles stands for 144, so both stay off and the value must survive.
        Settings.TargetFrameRate = 144;
        Settings.CensorDialogue = true;
        SettingsUI screen = Open();
        Assert.Equal([false, true, false], screen.renderScaleToggles.Select(toggle => toggle.IsOn));
        Assert.Equal([false, false], screen.fpsToggles.Select(toggle => toggle.IsOn));
        // The slider stands at 5 while the setting is still 20: what a control can show must not
        // be written back just by opening the screen.
        Assert.Equal(5f, screen.cameraSensitivitySlider!.Value);
        Assert.Equal((20f, 144), (Settings.CameraSensitivity, Settings.TargetFrameRate));
        Assert.False(_game.The<MessageDialogUI>().IsActiveAndEnabled);

        // The volume was kept while the music was off, so switching it on brings back 0.8 and not
        // 0 or a default.
        screen.musicToggle!.IsOn = true;
        Assert.Equal((0.8f, 0.8f), (Settings.MusicVolume, screen.musicVolumeSlider!.Value));
    }

    [Fact]
    public void Every_control_acts_at_once()
    {
        SettingsUI screen = Open();
        screen.graphicToggles[0].IsOn = true;
        screen.renderScaleToggles[2].IsOn = true;
        screen.fpsToggles[0].IsOn = true;
        screen.languageToggles[1].IsOn = true;
        screen.ridingHelpToggles[0].IsOn = true;
        screen.ssaoToggle!.IsOn = false;
        screen.postProcessingToggle!.IsOn = false;
        screen.pedestrianToggle!.IsOn = false;
        screen.cameraSensitivitySlider!.Value = 8f;
        screen.sfxVolumeSlider!.Value = 0.3f;
        // A volume of 0 also switches the music toggle off, which is checked below.
        screen.musicVolumeSlider!.Value = 0f;
        screen.censorDialogueToggle!.IsOn = true;
        Engine.Graphics.PictureSettings picture = _game.Host.Picture.Settings;
        Assert.Equal((0, 1f, 30, false, false), (picture.Graphic, picture.RenderScale, picture.TargetFrameRate, picture.AmbientOcclusion, picture.PostProcessing));
        Assert.Equal((1, 8f, 0.3f, false, RidingHelp.Off), (_game.Host.Texts.Language, _game.User.Actions.CameraSensitivity, Settings.SfxVolume, Settings.AmbientPedestrians, Settings.RidingHelp));
        Assert.False(screen.musicToggle!.IsOn);
        // Only the first was switched on by hand; the others of its group have to be off.
        Assert.Equal([true, false, false], screen.graphicToggles.Select(toggle => toggle.IsOn));
        Assert.Equal("Pengaturan", screen.Transform.Find("Page/Heading/Text")!.Object.Get<Label>()!.Text);
        Assert.True(_game.The<MessageDialogUI>().IsActiveAndEnabled);
    }

    [Fact]
    public void The_sheet_never_tells_of_a_setting_on_another_page()
    {
        SettingsUI screen = Open();
        Label title = screen.Transform.Find("Page/Sheet/Words/Title")!.Object.Get<Label>()!;
        Assert.Equal("Language", title.Text);
        screen.SwitchTab(3);
        _game.Frames(2);
        Assert.Equal("Camera sensitivity", title.Text);
        screen.SwitchTab(2);
        _game.Frames(2);
        Assert.Equal("Overall volume", title.Text);
    }

    [Fact]
    public void The_line_about_the_games_own_choice_changes_with_the_others()
    {
        // Has the game choose for itself first, so that the screen opens with the switch for its
        // own choice on and graphic level 0.
        Settings.ChooseFor(80.0);
        SettingsUI screen = Open();
        Toggle chosen = screen.switches[screen.switchNames.IndexOf(SettingManager.Chosen)];
        Assert.Equal((true, true, true), (chosen.IsOn, screen.graphicToggles[0].IsOn, screen.renderScaleToggles[0].IsOn));
        // A choice by hand takes the switch off and stores level 2. Switching it on again brings
        // back level 0.
        screen.graphicToggles[2].IsOn = true;
        Assert.Equal((false, 2), (chosen.IsOn, Settings.Graphic));
        chosen.IsOn = true;
        Assert.Equal((true, 0), (screen.graphicToggles[0].IsOn, Settings.Graphic));
    }

    [Theory]
    [InlineData("FULL_SCREEN", false)]
    [InlineData("CHOSEN_PICTURE", true)]
    [InlineData("SYNC", false)]
    [InlineData("INVERTED", false)]
    [InlineData("LARGE_TEXT", false)]
    [InlineData("FLASHES", true)]
    [InlineData("HOLD", false)]
    [InlineData("VIBRATION", true)]
    public void Each_switch_has_its_line_and_is_kept(string name, bool begins)
    {
        SettingsUI screen = Open();
        // The two lists run in parallel: the place of a name in switchNames is the place of its
        // toggle in switches.
        Toggle line = screen.switches[screen.switchNames.IndexOf(name)];
        Assert.Equal((begins, begins), (line.IsOn, Settings[name]));
        line.IsOn = !begins;
        Assert.Equal(!begins, Settings[name]);
        // Loads the preferences again, so that a value that was only set in memory would not pass.
        Settings.LoadPreference();
        Assert.Equal(!begins, Settings[name]);
    }

    /// <summary>By keys alone: the field takes what is pressed, whoever had it gets the old one, and all hints follow.</summary>
    [Fact]
    public void Changed_keys_swap_are_kept_and_come_back()
    {
        SettingsUI screen = Open();
        screen.SwitchTab(3);
        _game.Frames(2);
        KeyField jump = screen.Transform.Find("Page/Controls/Rows/Jump/Keyboard")!.Object.Get<KeyField>()!;
        jump.Focus();
        _game.Press(Key.Enter);
        _game.Frames(2);
        Assert.True(jump.IsAsking);
        _game.Press(Key.M);
        // Jump had Space and Map had M. After the change Jump has M, Map gets Space, and the label
        // of the field shows the new key.
        Assert.Equal(("M", "Space", "M"), (_game.User.KeyName("Jump"), _game.User.KeyName("Map"), jump.Label!.Text));

        // A click starts the asking as Enter does, but Escape ends it without becoming the new
        // key.
        jump.OnPointerClick(new PointerEvent());
        _game.Press(Key.Escape);
        Assert.Equal((false, "M"), (jump.IsAsking, _game.User.KeyName("Jump")));

        _game.User.Actions.Restore();
        Assert.Equal("Space", _game.User.KeyName("Jump"));
        // Without a direction the change goes to the first of the four, so Move reads Z A S D.
        _game.User.Actions.Change(_game.User.Actions[Actions.Player]["Move"], Key.Z);
        Settings.LoadPreference();
        Assert.Equal("Z A S D", _game.User.KeyName("Move"));
        // Loading after the click shows that the restored keys were kept too, and not only Z taken
        // off for the moment.
        screen.restoreKeysButton!.Click();
        Settings.LoadPreference();
        Assert.Equal("W A S D", _game.User.KeyName("Move"));
    }

    /// <summary>The gamepad's A talks where there is somebody and jumps elsewhere: both go together.</summary>
    [Theory]
    [InlineData("Interact", PadButton.X, "Pad X", "Pad X", "Pad A")]
    [InlineData("Fire", PadButton.A, "Pad X", "Pad X", "Pad A")]
    [InlineData("Dodge", PadButton.Y, "Pad A", "Pad A", "Pad X")]
    public void Buttons_that_two_share_move_together(string action, PadButton button, string talk, string jump, string hit)
    {
        Actions actions = _game.User.Actions;
        // Interact and Jump begin on A, Fire on X. Moving Interact to X takes Jump along and gives
        // A to Fire; moving Fire to A has the same outcome from the other side. Dodge on Y touches
        // none of the three.
        actions.Change(actions[Actions.Player][action], button);
        Assert.Equal((talk, jump, hit), (NameOf("Interact"), NameOf("Jump"), NameOf("Fire")));

        string NameOf(string name) => "Pad " + actions.NameOf(actions[Actions.Player][name], true);
    }

    /// <summary>The ring shares its feet, guard, dodge and hits with the street. Its own keys make room and are never lost.</summary>
    [Theory]
    [InlineData("Guard=H", "Guard", "H")]
    [InlineData("Guard=U", "HookLeft", "Q")]
    [InlineData("Fire=T", "JabLeft", "T")]
    [InlineData("Dodge=E", "DodgeRight", "Shift")]
    [InlineData("Move.0=Z Move.1=Q Guard=A", "Move", "Z Q S D")]
    [InlineData("Move.0=Z Move.1=Q Guard=A", "Guard", "A")]
    [InlineData("Move.1=Q Guard=E Interact=A", "Guard", "E")]
    [InlineData("Fire.pad=Y SpecialAttack.pad=X", "JabLeft", "Pad Y")]
    public void The_ring_follows_the_street(string changes, string action, string name)
    {
        Actions actions = _game.User.Actions;
        // The action is fetched once, before the change, and read again after it, so the changes
        // have to reach this same object.
        InputAction inRing = actions["Boxing"][action];
        bool isPad = name.StartsWith("Pad ", StringComparison.Ordinal);
        string before = NameInRing();
        // Changes are parted by spaces, each an action, an equals sign and a key. A number after
        // the dot picks a direction, "pad" the gamepad: "Move.0=Z Move.1=Q" turns W A S D into Z Q
        // S D.
        actions.ReadChanges(changes);
        Assert.Equal(name, NameInRing());
        actions.Restore();
        Assert.Equal(before, NameInRing());

        // Move has four directions, whose names are joined by spaces; any other action is read by
        // its first key.
        string NameInRing() => isPad ? "Pad " + actions.NameOf(inRing, true)
            : string.Join(' ', Enumerable.Range(0, action == "Move" ? 4 : 1).Select(way => actions.NameOf(inRing, false, way)));
    }

    /// <summary>On a French keyboard, and with every key that can be changed hung somewhere else: nothing that is read names an old one.</summary>
    [Fact]
    public void With_all_keys_changed_every_hint_names_the_new_ones()
    {
        Dictionary<Key, string> french = new() { [Key.Q] = "A", [Key.W] = "Z", [Key.A] = "Q", [Key.Z] = "W", [Key.Semicolon] = "M", [Key.M] = "," };
        SettingsUI screen = Open();
        screen.SwitchTab(3);
        _game.Frames(2);
        // The names of the keys are static and shared with other tests, so they have to be put
        // back even when an assertion fails.
        try
        {
            foreach ((Key key, string name) in french)
            {
                KeyNames.Rename(key, name);
            }

            var fields = new List<KeyField>();
            screen.Transform.Find("Page/Controls/Rows")!.Object.GetAllBelow(fields);
            fields.RemoveAll(static field => field.IsPad);
            // Takes one key for each keyboard field, counting up from Kp0. The check below fails
            // if the fields outnumber the keys defined from there on.
            Key[] others = [.. Enumerable.Range((int)Key.Kp0, fields.Count).Select(static key => (Key)key)];
            Assert.True(others.All(Enum.IsDefined));
            for (int i = 0; i < fields.Count; i++)
            {
                _game.User.Actions.Change(_game.User.Actions[Actions.Player][fields[i].Action], others[i], fields[i].Direction);
            }

            // What the texts name as an action is drawn as its key; no text may name a key by itself.
            var wrong = new List<string>();
            foreach (((string, string Key) at, ContentValue text) in Texts.Languages.SelectMany(language => TextTable.Read(_game.Host.Assets.Folder, language, static _ => { }).Entries))
            {
                foreach (Match sign in Regex.Matches(text.Text, "<sprite name=\"(\\w+)\">"))
                {
                    // A sign counts only if a field has its action. Its key name is split at the
                    // spaces, as Move has four keys, and each part must belong to one of the new
                    // keys.
                    if (fields.Find(field => field.Action == sign.Groups[1].Value) is { } field && _game.User.KeyName(field.Action) is var name && !name!.Split(' ').All(part => others.Any(key => KeyNames.Of(key) == part)))
                    {
                        wrong.Add($"{at.Key}: {field.Action} is still {name}");
                    }
                }

                // Finds keys written out in the text. The verbs match in either case but the
                // letter must be a single capital: "Press E" is found, "press a button" is not.
                // Alt+Enter is taken out first, so it may be named.
                if (Regex.IsMatch(text.Text.Replace("Alt+Enter", ""), @"\b(Ctrl|Tab|Esc|WASD)\b|(?i:press|hold|tekan|tahan) [A-Z]\b"))
                {
                    wrong.Add($"{at.Key}: {text.Text}");
                }
            }

            // Everything wrong is gathered first, so one failure lists all texts at once.
            Assert.Empty(wrong);
            Assert.Equal(KeyNames.Of(others[fields.FindIndex(static field => field.Action == "Phone")]), fields.Find(static field => field.Action == "Phone")!.Label!.Text);
        }
        finally
        {
            foreach (Key key in french.Keys)
            {
                // Each of these keys goes by its enum name, apart from the semicolon, which goes
                // by its sign.
                KeyNames.Rename(key, key is Key.Semicolon ? ";" : key.ToString());
            }
        }
    }
}
