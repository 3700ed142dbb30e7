/*
 * Moves a mouse or fingers over buttons, lists, sliders and text fields and checks who gets the
 * press and what is told of it. A press belongs to the part on which it began, and what follows, a
 * drag, a release or the part's disappearance, decides whether it becomes a click. Positions are
 * set on Devices and work from the next frame on, so down, move and up need frames of their own.
 * Handlers count the clicks or gather the values.
 */
using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;

namespace Corvane.Engine.Tests.Interface;

public class PointerTests
{
    /// <summary>
    /// The panel lies on the higher canvas and covers the lower button, so it takes that click
    /// though it does nothing with it.
    /// </summary>
    [Fact]
    public void The_topmost_thing_gets_the_click_and_panels_swallow_it()
    {
        using var game = new ScreenGame();
        int lower = 0, upper = 0;
        Button below = game.Canvas().AddButton(Look.Plain, "BUTTON_NO").Put(100f, 100f, 300f, 80f);
        below.Clicked.Add(() => lower++);
        Rectangle dialog = game.Canvas(ScreenGame.High);
        Image panel = dialog.Add<Image>("Panel").Put(50f, 50f, 500f, 300f);
        Group group = panel.Object.Add<Group>();
        Button above = panel.Rectangle.AddButton(Look.Main, "BUTTON_YES").Put(300f, 200f, 150f, 60f);
        above.Clicked.Add(() => upper++);
        game.Click(below);
        game.Click(above);
        Assert.Equal((0, 1), (lower, upper));

        // Being invisible doesn't let clicks through; only BlocksClicks decides that.
        group.Alpha = 0f;
        game.Click(below);
        Assert.Equal(0, lower);
        group.BlocksClicks = false;
        game.Click(below);
        Assert.Equal(1, lower);
    }

    [Fact]
    public void A_click_needs_down_and_up_on_the_same_living_button()
    {
        using var game = new ScreenGame();
        Rectangle canvas = game.Canvas();
        Button button = canvas.AddButton(Look.Plain, "BUTTON_OK").Put(100f, 100f, 200f, 80f);
        int clicks = 0;
        button.Clicked.Add(() => clicks++);
        Vector2 on = button.Rectangle.ScreenArea.Center;
        game.Devices.Pointer = on;
        game.Devices.Set(MouseButton.Left, true);
        game.Frames();
        Assert.True(button is { IsPressed: true, IsHovered: true });
        // 500 to the right is well off a button 200 wide. Let go there, the press ends without a
        // click.
        game.Devices.Pointer = on + new Vector2(500f, 0f);
        game.Frames();
        game.Devices.Set(MouseButton.Left, false);
        game.Frames();
        Assert.True(button is { IsPressed: false, IsHovered: false });
        Assert.Equal(0, clicks);

        game.Devices.Pointer = on;
        game.Devices.Set(MouseButton.Left, true);
        game.Frames();
        // The button vanishes while it is held. The press is forgotten, so coming back doesn't
        // click it, and a whole new click works as usual.
        button.Object.SetActive(false);
        game.Devices.Set(MouseButton.Left, false);
        game.Frames();
        button.Object.SetActive(true);
        Assert.Equal(0, clicks);
        game.Click(button);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void A_press_that_moves_scrolls_the_list_and_clicks_no_row()
    {
        using var game = new ScreenGame();
        ScrollList list = game.Canvas().AddList("List").Put(100f, 100f, 400f, 300f);
        int clicks = 0;
        for (int i = 0; i < 20; i++)
        {
            Button row = list.Content!.AddRow("BUTTON_OK", "BUTTON_NO");
            row.Rectangle.Height = 80f;
            row.Clicked.Add(() => clicks++);
        }

        // Hidden is the height that doesn't fit: 20 rows of 80 and 19 gaps of 14 are 1866, less
        // the 300 in view leaves 1566.
        Assert.Equal(20f * 80f + 19f * 14f - 300f, list.Hidden, 1e-2f);
        Vector2 start = ((Rectangle)list.Transform).ScreenArea.Center;
        game.Devices.Pointer = start;
        game.Devices.Set(MouseButton.Left, true);
        game.Frames();
        // A shift of 8 is still within the tremble of a click and leaves the list at 1, its top.
        game.Devices.Pointer = start + new Vector2(0f, 8f);
        game.Frames();
        Assert.Equal(1f, list.Position);
        // A shift of 60 is a drag: the list moves by about 60 / 1566, to some 0.96, and the row
        // under the pointer loses its click.
        game.Devices.Pointer = start + new Vector2(0f, 60f);
        game.Frames();
        game.Devices.Set(MouseButton.Left, false);
        game.Frames();
        Assert.Equal(0, clicks);
        Assert.InRange(list.Position, 0.5f, 0.97f);
        // Far more than the list can turn, so it stops at its lower end, 0.
        game.Devices.TurnWheel(-100f);
        game.Frames();
        Assert.Equal(0f, list.Position);
        list.Position = 1f;
        game.Click(start);
        Assert.Equal(1, clicks);
    }

    /// <summary>
    /// Setting the value it already has tells nothing, nor does SetSilently, which still keeps to
    /// the range and makes 10 of 20. Set to -3 the slider stops at 0.1, and that is what it tells.
    /// The middle of the track is (0.1 + 10) / 2 = 5.05.
    /// </summary>
    [Fact]
    public void Sliders_and_switches_tell_only_real_changes()
    {
        using var game = new ScreenGame();
        Rectangle canvas = game.Canvas();
        Slider slider = canvas.AddSlider("Slider", 0.1f, 10f, 5f).Put(100f, 100f, 400f, 60f);
        Toggle toggle = canvas.AddSwitch("Switch").Put(100f, 300f, 92f, 46f);
        var told = new List<object>();
        slider.Changed.Add(value => told.Add(value));
        toggle.Changed.Add(value => told.Add(value));
        slider.Value = 5f;
        slider.SetSilently(20f);
        toggle.IsOn = false;
        toggle.SetSilently(true);
        Assert.Empty(told);
        Assert.Equal((10f, true), (slider.Value, toggle.IsOn));
        slider.Value = -3f;
        game.Click(toggle);
        Assert.Equal([0.1f, false], told);
        game.Click(slider.Rectangle.ScreenArea.Center);
        Assert.Equal(5.05f, slider.Value, 0.02f);
    }

    [Fact]
    public void Fingers_are_held_singly()
    {
        using var game = new ScreenGame();
        Rectangle canvas = game.Canvas();
        Slider left = canvas.AddSlider("Left", 0f, 1f, 0f).Put(100f, 100f, 400f, 60f);
        Button right = canvas.AddButton(Look.Plain, "BUTTON_OK").Put(900f, 100f, 200f, 60f);
        int clicks = 0;
        right.Clicked.Add(() => clicks++);
        Vector2 on = left.Rectangle.ScreenArea.Center;
        game.Devices.SetTouch(1, on, true);
        game.Frames();
        game.Devices.SetTouch(2, right.Rectangle.ScreenArea.Center, true);
        game.Frames();
        game.Devices.SetTouch(2, right.Rectangle.ScreenArea.Center, false);
        // The first finger keeps its slider though it is far beyond it, which pushes the value to
        // its end, while the second has clicked the button on its own.
        game.Devices.SetTouch(1, on + new Vector2(5000f, 0f), true);
        game.Frames(2);
        Assert.Equal((1f, 1, true), (left.Value, clicks, left.IsPressed));
        game.Devices.SetTouch(1, on, false);
        game.Frames(2);
        Assert.False(left.IsPressed);
    }

    [Fact]
    public void A_text_field_takes_letters_pastes_and_keeps_all_keys()
    {
        using var game = new ScreenGame();
        TextInput field = game.Canvas().AddField("Field", "Code").Put(100f, 100f, 300f, 60f);
        var submitted = new List<string>();
        field.Submitted.Add(submitted.Add);
        game.Click(field);
        Assert.True(field.IsWriting);
        foreach (char letter in "wArung")
        {
            game.Devices.Type(letter);
        }

        // While he writes, E belongs to the field and must not set off Interact. The letters
        // themselves come through Type, not from the keys.
        game.Devices.Set(Key.E, true);
        game.Frames();
        Assert.False(game.Player["Interact"].IsDown);
        game.Press(Key.Backspace);
        // The line break in the pasted text is dropped, so "wArun" becomes "wArun78".
        game.Devices.Clipboard = () => "7\n8";
        game.Devices.Set(Key.LeftControl, true);
        game.Press(Key.V);
        game.Devices.Set(Key.LeftControl, false);
        game.Press(Key.Enter);
        Assert.Equal(["wArun78"], submitted);
        Assert.False(field.IsWriting);

        // Held down, a key goes on erasing.
        game.Click(field);
        game.Devices.Set(Key.Backspace, true);
        // A third of a second erases a single letter, as the repeating starts only after a delay;
        // 40 frames more are enough for the other six.
        game.Frames(20);
        Assert.Equal("wArun7", field.Text);
        game.Frames(40);
        Assert.Equal("", field.Text);
    }

    [Fact]
    public void Only_a_pointer_that_moves_chooses_a_line_of_a_menu()
    {
        using var game = new ScreenGame();
        Rectangle canvas = game.Canvas(active: false);
        Button first = canvas.AddButton(Look.Lettering, "MENU_PLAY").Put(100f, 100f, 400f, 80f);
        Button second = canvas.AddButton(Look.Lettering, "MENU_EXIT").Put(100f, 300f, 400f, 80f);
        canvas.Object.Add<Screen>().First = first;
        // The pointer comes to rest while the menu is still closed. When it opens, the second line
        // is hovered but the focus stays on the first, until the pointer moves by a single unit.
        game.Devices.Pointer = second.Rectangle.ScreenArea.Center;
        game.Frames(2);
        canvas.Object.SetActive(true);
        game.Frames(3);
        Assert.True(first.IsFocused && second.IsHovered);
        game.Devices.Pointer += Vector2.UnitX;
        game.Frames();
        Assert.True(second.IsFocused);

        // Opened again, a menu begins at its beginning.
        canvas.Object.SetActive(false);
        canvas.Object.SetActive(true);
        game.Frames();
        Assert.True(first.IsFocused);
    }
}
