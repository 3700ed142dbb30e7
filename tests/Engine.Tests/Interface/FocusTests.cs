/*
 * Plays the user interface by keys and mouse through a ScreenGame and checks where the focus goes,
 * which button acts and who gets the input. Pages are mostly built on an inactive canvas and
 * opened by activating it; frames then run so that the screen can take the focus. Press sends a
 * single key press, while Devices.Set holds a key down until it is set back.
 */
using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;

namespace Corvane.Engine.Tests.Interface;

public class FocusTests
{
    [Fact]
    public void Arrows_alone_reach_each_control_and_the_list_follows()
    {
        using var game = new ScreenGame();
        Rectangle canvas = game.Canvas(active: false);
        canvas.Object.Add<Screen>();
        var all = new HashSet<Control>();
        for (int i = 0; i < 12; i++)
        {
            // Four columns and three rows, 180 apart and 162 wide, so 18 stay free between
            // neighbours. Slot 5 has column 1 and row 1 and lies at 280, 280.
            all.Add(canvas.AddSlot("jamu").Put(100f + i % 4 * 180f, 100f + i / 4 * 180f, 162f, 162f));
        }

        ScrollList list = canvas.AddList("List").Put(1200f, 100f, 400f, 300f);
        for (int i = 0; i < 10; i++)
        {
            Button row = list.Content!.AddRow("BUTTON_OK", "BUTTON_NO");
            // Ten rows of 80 are far higher than the list's 300, so most start out of sight and
            // the list has to scroll to show them.
            row.Rectangle.Height = 80f;
            all.Add(row);
        }

        canvas.Object.SetActive(true);
        game.Frames();
        var reached = new HashSet<Control>();
        // A breadth-first search from whatever the screen focused at first: each control found is
        // queued once, and all four arrows are tried from it.
        var open = new Queue<Control>([game.User.Focused!]);
        while (open.TryDequeue(out Control? from))
        {
            foreach (Key key in (Key[])[Key.Up, Key.Down, Key.Left, Key.Right])
            {
                // The press before may have moved the focus, so it is put back for each arrow.
                from.Focus();
                game.Press(key);
                Control next = game.User.Focused!;
                // A focused row must lie in the visible part of the list, with one unit to spare
                // for rounding. Controls outside the list, and presses that move nothing, are let
                // through.
                Assert.True(next == from || ((Rectangle)list.Transform).ScreenArea.Grow(1f).Overlaps(next.Rectangle.ScreenArea) || !IsIn(next, list));
                if (reached.Add(next))
                {
                    open.Enqueue(next);
                }
            }
        }

        Assert.Empty(all.Except(reached));

        // Rows hang directly below the list's content, so comparing the parent is enough.
        static bool IsIn(Control control, ScrollList list) => control.Transform.Parent == list.Content;
    }

    /// <summary>The mouse has lit or marked a row, then the hand is back on the keys: no other row may act.</summary>
    /// <summary>Whoever presses the key anew at the end of a list goes on at its other end; whoever holds it stops there.</summary>
    [Fact]
    public void A_list_goes_round_for_whoever_presses_again()
    {
        using var game = new ScreenGame();
        Rectangle canvas = game.Canvas(active: false);
        canvas.Object.Add<Screen>();
        ScrollList list = canvas.AddList("List").Put(100f, 100f, 400f, 900f);
        Button[] rows = [.. Enumerable.Range(0, 4).Select(_ => list.Content!.AddRow("BUTTON_OK", "BUTTON_NO"))];
        canvas.Object.SetActive(true);
        game.Frames();
        rows[0].Focus();
        game.Press(Key.Up);
        Assert.Equal(rows[3], game.User.Focused);
        game.Press(Key.Down);
        Assert.Equal(rows[0], game.User.Focused);
        // The key stays down for 300 frames. The focus runs from the first row to the last and
        // must stop there instead of starting over.
        game.Host.Devices.Set(Key.Down, true);
        game.Frames(300);
        Assert.Equal(rows[3], game.User.Focused);
    }

    [Fact]
    public void The_key_presses_what_the_mouse_has_lit()
    {
        using var game = new ScreenGame();
        (Rectangle canvas, Button first, Button second) = TwoSlots(game);
        // Keeps the order of the presses, so a press too many shows as well as a missing one.
        var pressed = new List<Button>();
        first.Clicked.Add(() => pressed.Add(first));
        second.Clicked.Add(() => pressed.Add(second));
        canvas.Object.SetActive(true);
        game.Frames();
        game.Press(Key.Enter);
        game.Press(Key.Down);
        // Down and up lead back to the first button, so the next Enter can reach the second only
        // through the pointer.
        game.Press(Key.Up);
        Assert.Equal(first, game.User.Focused);
        game.Host.Devices.Pointer = second.Rectangle.ScreenArea.Center;
        game.Frames();
        game.Press(Key.Enter);
        Assert.Equal([first, second], pressed);

        // After a click beside all of them it means the one that is marked, and rather the button that bears it.
        first.IsChosen = true;
        // Hits no button and so adds nothing to the list; the Enter after it presses the chosen
        // first one.
        game.Click(canvas.ScreenArea.Center);
        game.Press(Key.Enter);
        Button named = canvas.AddButton(Look.Main, "BUTTON_OK").Put(Pin.Bottom, 0f, 0f, 300f, 80f);
        // The label's action ties this button to the submit key. It wins although the second
        // button was clicked just before and the first is still marked.
        named.Object.GetBelow<Label>()!.Action = "Submit";
        named.Clicked.Add(() => pressed.Add(named));
        game.Click(second);
        game.Press(Key.Enter);
        Assert.Equal([first, second, first, second, named], pressed);
    }

    [Fact]
    public void Back_presses_only_the_top_screen_and_the_cursor_is_free_until_the_last_closes()
    {
        using var game = new ScreenGame();
        // With a player and no open screen the cursor is held; any open screen sets it free.
        game.User.HasPlayer = true;
        game.Frames();
        Assert.False(game.User.IsCursorFree);
        (Screen lower, Button first) = game.Dialog(ScreenGame.Low);
        (Screen upper, Button second) = game.Dialog(ScreenGame.High);
        int pauses = 0;
        game.Player["Pause"].Started += _ => pauses++;
        first.Clicked.Add(() => lower.Object.SetActive(false));
        second.Clicked.Add(() => upper.Object.SetActive(false));
        lower.Object.SetActive(true);
        game.Frames();
        Assert.Equal(first, game.User.Focused);
        upper.Object.SetActive(true);
        // The top screen's button can't be pressed now, and Escape must not fall through to the
        // lower screen: both stay open.
        second.Interactable = false;
        game.Press(Key.Escape);
        Assert.True(lower.IsOpen && upper.IsOpen && game.User.IsCursorFree);
        second.Interactable = true;
        game.Press(Key.Escape);
        Assert.True(lower.IsOpen && !upper.IsOpen && game.User.IsCursorFree);
        Assert.Equal(first, game.User.Focused);
        game.Press(Key.Escape);
        Assert.False(lower.IsOpen || game.User.IsCursorFree);
        // The Escape that closed the last screen must not reach the player's Pause as well. Only
        // the next one does, when no screen is left to take it.
        Assert.Equal(0, pauses);
        game.Press(Key.Escape);
        Assert.Equal(1, pauses);
    }

    /// <summary>Whoever still walks when a page opens has chosen nothing on it.</summary>
    [Fact]
    public void A_key_that_was_held_before_counts_when_it_is_pressed_again()
    {
        using var game = new ScreenGame();
        (Rectangle canvas, Button first, Button second) = TwoSlots(game);
        // Held down before the page opens, so even 120 frames with it down must not move the
        // focus. It has to be released for a frame before a press counts.
        game.Host.Devices.Set(Key.S, true);
        game.Frames();
        canvas.Object.SetActive(true);
        game.Frames(120);
        Assert.Equal(first, game.User.Focused);
        game.Host.Devices.Set(Key.S, false);
        game.Frames();
        game.Press(Key.S);
        Assert.Equal(second, game.User.Focused);
    }

    [Fact]
    public void A_held_arrow_waits_then_repeats_and_moves_sliders_by_tenths()
    {
        using var game = new ScreenGame();
        Rectangle canvas = game.Canvas(active: false);
        Slider slider = canvas.AddSlider("Slider", 0f, 1f, 0f).Put(100f, 100f, 400f, 60f);
        // Names the slider as the control that gets the focus when the screen opens, so the arrow
        // acts on it without a click.
        canvas.Object.Add<Screen>().First = slider;
        canvas.Object.SetActive(true);
        game.Frames();
        game.Devices.Set(Key.Right, true);
        // Within 23 frames only the first step of 0.1 has happened. The 20 frames after it bring
        // three or four more, so the value ends near 0.4 or 0.5: the wait is longer than the pause
        // between repeats.
        game.Frames(23);
        Assert.Equal(0.1f, slider.Value, 1e-4f);
        game.Frames(20);
        Assert.InRange(slider.Value, 0.39f, 0.51f);
    }

    [Fact]
    public void A_destroyed_scene_takes_its_screens_along()
    {
        using var game = new ScreenGame();
        game.User.HasPlayer = true;
        (Screen screen, Button button) = game.Dialog();
        screen.Object.SetActive(true);
        // Leaves as much as possible under way when the screen is destroyed: a slide, a pointer on
        // the button and a mouse button held down. None may keep the focus, the cursor or a tween
        // alive.
        button.Rectangle.SlideTo(new Vector2(100f, 0f), 10f);
        game.Devices.Pointer = button.Rectangle.ScreenArea.Center;
        game.Devices.Set(MouseButton.Left, true);
        game.Frames(2);
        screen.Object.Destroy();
        game.Frames(2);
        Assert.Null(game.User.Focused);
        Assert.Null(game.User.TopScreen);
        Assert.False(game.User.IsCursorFree);
        Assert.Equal(0, game.Host.Tweens.Count);
        game.Devices.Set(Key.W, true);
        game.Frames();
        // The player's own actions must work again once the screen is gone.
        Assert.True(game.Player["Move"].IsDown);
    }
    /// <summary>A page that isn't open yet, with one slot above the other.</summary>
    private static (Rectangle Canvas, Button First, Button Second) TwoSlots(ScreenGame game)
    {
        // Stays inactive so that the caller can add handlers or hold keys before the page opens.
        Rectangle canvas = game.Canvas(active: false);
        canvas.Object.Add<Screen>();
        // Both share the same X and lie 300 apart, so Down leads from the first to the second and
        // Up leads back.
        return (canvas, canvas.AddSlot("jamu").Put(100f, 100f, 162f, 162f), canvas.AddSlot("jamu").Put(100f, 400f, 162f, 162f));
    }
}
