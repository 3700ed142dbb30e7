/*
 * Plays keys, mouse and gamepad by hand and checks which actions of the player and which clicks of
 * a screen come of it. A test builds its own ScreenGame, changes the state of Devices, and lets
 * frames pass; what was set takes effect only in the next frame, so the order of Set and Frames is
 * the thing tested. Results are read from IsDown and Value, or counted in handlers of Started,
 * Performed, Cancelled and Clicked. Press and Click cost two frames, one down and one up, and the
 * tests of rhythm subtract these from their pauses.
 */
using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;

namespace Corvane.Engine.Tests.Interface;

public class InputTests
{
    /// <summary>
    /// All four changes are set before a single frame runs. They are played out one a frame, down,
    /// up, down, up, so no tap is lost, and the fifth frame shows that nothing is left over.
    /// </summary>
    [Fact]
    public void A_tap_between_two_frames_arrives_in_two()
    {
        using var game = new ScreenGame();
        game.Frames();
        game.Devices.Set(Key.Space, true);
        game.Devices.Set(Key.Space, false);
        game.Devices.Set(Key.Space, true);
        game.Devices.Set(Key.Space, false);
        var seen = new List<bool>();
        for (int i = 0; i < 5; i++)
        {
            game.Frames();
            seen.Add(game.Player["Jump"].IsDown);
        }

        Assert.Equal([true, false, true, false, false], seen);
    }

    /// <summary>
    /// At a sensitivity of 20 a count is worth 0.1 degrees: 1000 counts across give 100, and 500
    /// along Y give -50, as that axis is turned round. The same way is covered in one frame or in a
    /// thousand, so the result mustn't depend on the frame rate.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(1000)]
    public void A_thousand_counts_of_the_mouse_turn_the_view_a_hundred_degrees(int frames)
    {
        using var game = new ScreenGame();
        game.User.Actions.CameraSensitivity = 20f;
        Vector2 turned = default;
        var said = new List<Vector2>();
        game.Player["Look"].Performed += look => turned += look.Value;
        game.Player["Look"].Cancelled += look => said.Add(look.Value);
        for (int i = 0; i < frames; i++)
        {
            game.Devices.MoveMouse(new Vector2(1000f / frames, 500f / frames));
            game.Frames();
        }

        // A frame without movement ends the look. Cancelled must come here once, with zero, and
        // not between the frames of a movement that goes on.
        game.Frames();
        Assert.Equal(100f, turned.X, 0.01f);
        Assert.Equal(-50f, turned.Y, 0.01f);
        Assert.Equal([Vector2.Zero], said);
    }

    [Fact]
    public void Moving_is_never_faster_askew_and_half_as_fast_with_control()
    {
        using var game = new ScreenGame();
        InputAction move = game.Player["Move"];
        game.Devices.Set(Key.W, true);
        game.Devices.Set(Key.D, true);
        game.Frames();
        // Two keys at right angles would add up to a length of 1.41; it is held at 1.
        Assert.Equal(1f, move.Value.Length(), 1e-4f);
        game.Devices.Set(Key.LeftControl, true);
        game.Frames();
        Assert.Equal(0.5f, move.Value.Length(), 1e-4f);

        // The keys must be up before the stick is tried, or they would still add to the value of
        // Move.
        game.Devices.Set(Key.W, false);
        game.Devices.Set(Key.D, false);
        game.Devices.Set(Key.LeftControl, false);
        game.Devices.SetPad(0, true);
        // Small deflections count as rest. The numbers fit a dead zone of 0.15 with the remainder
        // stretched to the full range: 0.14 gives nothing, and 0.575 gives (0.575 - 0.15) / 0.85 =
        // 0.5.
        game.Devices.Set(0, PadAxis.LeftX, 0.14f);
        game.Frames();
        Assert.Equal(Vector2.Zero, move.Value);
        game.Devices.Set(0, PadAxis.LeftX, 0.575f);
        game.Frames();
        Assert.Equal(0.5f, move.Value.X, 1e-3f);
        Assert.Equal(InputScheme.Gamepad, game.User.Actions.Scheme);
    }

    /// <summary>I is a hook in the ring and opens the backpack in the street: the last blows of a match open nothing, however long they go on.</summary>
    [Fact]
    public void Keys_of_a_game_that_is_over_do_nothing_until_he_stops()
    {
        using var game = new ScreenGame();
        int opened = 0;
        game.Player["Backpack"].Started += _ => opened++;
        game.User.Actions.Use("Boxing");
        Strike(5);
        game.User.Actions.Use(null);
        game.Devices.Set(Key.W, true);
        Strike(10);
        Assert.Equal((0, true), (opened, game.Player["Move"].IsDown));
        game.Frames(1, 0.9);
        game.Press(Key.I);
        Assert.Equal(1, opened);

        // From one press to the next it takes 0.25 seconds and the two frames of Press, about 0.28
        // in all.
        void Strike(int times)
        {
            for (int i = 0; i < times; i++)
            {
                game.Press(Key.I);
                game.Frames(1, 0.25);
            }
        }
    }

    /// <summary>
    /// E both opens the dialog and confirms its button. The press that opened it may click neither
    /// while it is held for thirty frames nor when it is let go; only a press begun on the open
    /// screen clicks.
    /// </summary>
    [Fact]
    public void A_screen_opened_by_a_key_waits_for_a_new_press()
    {
        using var game = new ScreenGame();
        (Screen screen, Button button) = game.Dialog();
        int clicks = 0;
        button.Clicked.Add(() => clicks++);
        game.Player["Interact"].Started += _ => screen.Object.SetActive(true);
        game.Frames();
        game.Devices.Set(Key.E, true);
        game.Frames(30);
        game.Devices.Set(Key.E, false);
        game.Frames(2);
        Assert.Equal(0, clicks);
        game.Press(Key.E);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void After_a_message_the_player_walks_on_with_the_guard_up_but_strikes_only_anew()
    {
        using var game = new ScreenGame();
        (Screen screen, _) = game.Dialog();
        game.Devices.Set(Key.Q, true);
        game.Devices.Set(Key.W, true);
        game.Devices.Set(Key.Space, true);
        game.Frames(2);
        screen.Object.SetActive(true);
        game.Frames(5);
        // The keys are still held down here; it is the open screen that makes the actions read as
        // up.
        Assert.Equal((false, false, false), Now(game));
        screen.Object.SetActive(false);
        game.Frames();
        // Move and Guard follow their held keys again as soon as the screen is gone. Jump is a
        // single deed, so a key held since before stays without effect until it has been let go
        // and pressed anew.
        Assert.Equal((true, true, false), Now(game));
        game.Devices.Set(Key.Space, false);
        game.Frames();
        game.Devices.Set(Key.Space, true);
        game.Frames();
        Assert.Equal((true, true, true), Now(game));

        // A press in the very next frame after a screen is new as well.
        game.Devices.Set(Key.Space, false);
        screen.Object.SetActive(true);
        game.Frames(2);
        screen.Object.SetActive(false);
        game.Devices.Set(Key.Space, true);
        game.Frames();
        Assert.True(game.Player["Jump"].IsDown);

        static (bool Move, bool Guard, bool Jump) Now(ScreenGame game) =>
            (game.Player["Move"].IsDown, game.Player["Guard"].IsDown, game.Player["Jump"].IsDown);
    }

    /// <summary>
    /// The button closes the screen when the mouse is let go, so the end of the click falls on the
    /// border between menu and game. Fire must not start from it, in any of the twenty rounds.
    /// </summary>
    [Fact]
    public void A_click_that_closes_the_menu_throws_no_punch()
    {
        using var game = new ScreenGame();
        game.User.HasPlayer = true;
        (Screen screen, Button resume) = game.Dialog();
        resume.Clicked.Add(() => screen.Object.SetActive(false));
        int punches = 0;
        game.Player["Fire"].Started += _ => punches++;
        for (int i = 0; i < 20; i++)
        {
            screen.Object.SetActive(true);
            game.Frames();
            game.Click(resume);
            Assert.False(screen.Object.IsActive);
        }

        Assert.Equal(0, punches);
        // A click in the open, with no screen left, does punch; so the zero above doesn't come
        // from a mouse that is dead altogether.
        game.Click(new Vector2(900f, 500f));
        Assert.Equal(1, punches);
    }

    /// <summary>
    /// With a player and no open Screen the mouse belongs to the game: fifty clicks right on the
    /// button are fifty punches and not one click.
    /// </summary>
    [Fact]
    public void In_play_clicks_never_reach_the_heads_up_display()
    {
        using var game = new ScreenGame();
        Button button = game.Canvas().AddButton(Look.Round, "BUTTON_OK").Put(100f, 100f, 60f, 60f);
        int clicks = 0, punches = 0;
        button.Clicked.Add(() => clicks++);
        game.Player["Fire"].Started += _ => punches++;
        game.User.HasPlayer = true;
        game.Frames();
        for (int i = 0; i < 50; i++)
        {
            game.Click(button);
        }

        Assert.Equal((0, 50), (clicks, punches));
    }

    [Fact]
    public void The_gamepads_A_talks_where_a_prompt_shows_and_jumps_elsewhere()
    {
        using var game = new ScreenGame();
        game.Devices.SetPad(0, true);
        var done = new List<string>();
        game.Player["Jump"].Started += _ => done.Add("jump");
        game.Player["Interact"].Started += _ => done.Add("talk");
        game.User.Actions.SetSituation(Actions.PromptSituation, true);
        game.Devices.Set(0, PadButton.A, true);
        game.Frames();
        // The prompt goes while A is still held. The press stays what it was when it began, so no
        // jump follows until A is let go and pressed again.
        game.User.Actions.SetSituation(Actions.PromptSituation, false);
        game.Frames(3);
        game.Devices.Set(0, PadButton.A, false);
        game.Frames();
        game.Devices.Set(0, PadButton.A, true);
        game.Frames();
        Assert.Equal(["talk", "jump"], done);
    }

    [Fact]
    public void Silencing_is_counted_by_owner_and_ends_with_him()
    {
        using var game = new ScreenGame();
        SceneObject owner = game.Host.World.Create("Player");
        InputAction move = game.Player["Move"];
        game.Devices.Set(Key.W, true);
        // Two owners silence the map. The second call for "shared" takes the place of its first,
        // and its list names what stays usable, so in the end only the scene object holds Move
        // down.
        game.Player.Silence(owner);
        game.Player.Silence("shared");
        game.Player.Silence("shared", ["Move"]);
        game.Frames();
        Assert.False(move.IsDown);
        // Nobody lifts the silence by hand; it ends with the destroyed object, and W, held all
        // along, moves him again.
        owner.Destroy();
        game.Frames();
        Assert.True(move.IsDown);
        // Without the window's focus a held key counts as up.
        game.Devices.HasFocus = false;
        game.Frames();
        Assert.False(move.IsDown);

        // The click that brings the window back is no blow.
        game.Devices.HasFocus = true;
        game.Devices.Set(MouseButton.Left, true);
        game.Frames(2);
        Assert.False(game.Player["Fire"].IsDown);
    }

    /// <summary>
    /// A gamepad that was only plugged in may go unnoticed. Once a button on it has been pressed it
    /// is the one in use, and pulling it out makes him away and the scheme that of the keyboard.
    /// Getting the focus back isn't enough to end it, a press is needed.
    /// </summary>
    [Fact]
    public void Whoever_loses_his_gamepad_or_looks_elsewhere_is_away_until_he_presses_something()
    {
        using var game = new ScreenGame();
        game.Devices.SetPad(0, true);
        game.Frames();
        game.Devices.SetPad(0, false);
        game.Frames();
        Assert.False(game.User.Actions.IsAway);
        game.Devices.SetPad(0, true);
        game.Devices.Set(0, PadButton.X, true);
        game.Frames();
        game.Devices.SetPad(0, false);
        game.Frames(2);
        Assert.Equal((true, InputScheme.KeyboardMouse), (game.User.Actions.IsAway, game.User.Actions.Scheme));
        Press();
        Assert.False(game.User.Actions.IsAway);

        game.Devices.HasFocus = false;
        game.Frames(2);
        Assert.True(game.User.Actions.IsAway);
        game.Devices.HasFocus = true;
        game.Frames(2);
        Assert.True(game.User.Actions.IsAway);
        Press();
        Assert.False(game.User.Actions.IsAway);

        void Press()
        {
            game.Devices.Set(Key.W, true);
            game.Frames();
            game.Devices.Set(Key.W, false);
            game.Frames();
        }
    }

    /// <summary>Whoever reads on with the key has pressed so long before it opened; then he presses once more, or chooses first.</summary>
    [Theory]
    [InlineData(Key.E, 2.0, 0.3, false, false)]
    [InlineData(Key.E, 2.0, 0.6, false, true)]
    [InlineData(Key.E, 0.7, 0.7, false, false)]
    [InlineData(Key.E, 0.7, 1.7, false, true)]
    [InlineData(Key.E, 0.7, 0.7, true, true)]
    [InlineData(Key.Enter, 0.7, 0.7, false, true)]
    public void A_page_opened_by_the_key_isnt_answered_by_one_press_too_many(Key key, double before, double after, bool chooses, bool counts)
    {
        // The first two presses of E lie "before" seconds apart, the second opens the page, and
        // the answer follows "after" seconds later; the 2 and 3 frames taken off are those already
        // spent. After a pause of 2.0 an answer at 0.6 counts. After one of 0.7 another E at 0.7
        // is taken for more of the same rhythm, unless he chose with Down first or answers with
        // Enter.
        using var game = new ScreenGame();
        (Screen screen, Button button) = game.Dialog();
        screen.OpensInPassing = true;
        int clicks = 0;
        button.Clicked.Add(() => clicks++);
        screen.Object.SetActive(false);
        game.Press(Key.E);
        game.Frames(1, before - 2.0 / 60.0);
        game.Press(Key.E);
        screen.Object.SetActive(true);
        game.Frames();
        if (chooses)
        {
            game.Press(Key.Down);
        }

        game.Frames(1, after - 3.0 / 60.0);
        game.Press(key);
        Assert.Equal(counts ? 1 : 0, clicks);
    }

    /// <summary>Whoever still hits somebody when a page opens hasn't read it, however long he goes on; a press after a moment's pause is meant for it.</summary>
    /// <summary>A fight is over, and the sheet that tells so names the key.</summary>
    [Theory]
    [InlineData(0.1, 0)]
    [InlineData(0.4, 1)]
    public void Whoever_has_hammered_with_the_mouse_means_the_sheet_with_Enter(double pause, int clicks)
    {
        using var game = new ScreenGame();
        (Screen screen, Button button) = game.Dialog();
        screen.OpensByItself = true;
        // The handler counts down from the expected number, so zero at the end means exactly that
        // many clicks.
        button.Clicked.Add(() => clicks--);
        for (int i = 0; i < 10; i++)
        {
            game.Click(System.Numerics.Vector2.Zero);
            game.Frames(1, 0.15);
        }

        screen.Object.SetActive(true);
        game.Frames(1, pause);
        game.Press(Key.Enter);
        Assert.Equal(0, clicks);
    }

    /// <summary>
    /// The values are the time between presses, how long he hammers on after the opening, and the
    /// pause before the press that is judged. At 0.15 even eight seconds of hammering don't wear
    /// the guard out, but a pause of 0.5 does. At 0.7 the answer depends on how long the screen has
    /// been open: it counts after 2.5 seconds, not after 0.9. Presses 1.2 apart are no burst at
    /// all.
    /// </summary>
    [Theory]
    [InlineData(0.15, 8.0, 0.15, false)]
    [InlineData(0.4, 8.0, 0.4, false)]
    [InlineData(0.15, 8.0, 0.5, true)]
    [InlineData(0.15, 0.4, 1.0, true)]
    [InlineData(0.7, 0.9, 0.7, false)]
    [InlineData(0.7, 2.5, 0.7, true)]
    [InlineData(1.2, 1.2, 1.2, true)]
    public void What_opens_by_itself_takes_no_press_of_a_burst_that_began_before(double gap, double burst, double pause, bool counts)
    {
        foreach (string device in (string[])["keys", "mouse", "gamepad"])
        {
            using var game = new ScreenGame();
            game.Devices.SetPad(0, true);
            (Screen screen, Button button) = game.Dialog();
            screen.OpensByItself = true;
            int clicks = 0;
            button.Clicked.Add(() => clicks++);
            Hammer(2.0);
            screen.Object.SetActive(true);
            Hammer(burst);
            // Presses during the hammering may have clicked already; only the last one is judged.
            clicks = 0;
            // Hammer has already waited one gap after its last press, so only the rest of the
            // pause is missing. Where both are equal a frame of no length passes.
            game.Frames(1, Math.Max(0.0, pause - gap));
            Press();
            Assert.True(counts == (clicks == 1), device);

            void Hammer(double seconds)
            {
                for (double passed = 0.0; passed < seconds; passed += gap)
                {
                    Press();
                    game.Frames(1, gap - 2.0 / 60.0);
                }
            }

            // Down and up take two frames with all three devices; Hammer relies on that when it
            // works out its wait.
            void Press()
            {
                switch (device)
                {
                    case "keys":
                        game.Press(Key.Enter);
                        break;
                    case "mouse":
                        game.Click(button);
                        break;
                    default:
                        game.Devices.Set(0, PadButton.A, true);
                        game.Frames();
                        game.Devices.Set(0, PadButton.A, false);
                        game.Frames();
                        break;
                }
            }
        }
    }
}
