/*
 * Opens, works, leaves and checks the game's screens for the steps "open", "choose", "turn",
 * "back", "proofread" and "try". The step "by" sets _hand, and from then on the first four go by
 * keys, gamepad or mouse. The methods work mostly through Do and Click, so that the game gets its
 * input and its frames as from other steps. What can't be done is thrown, and Play notes it as a
 * failure of the step.
 */
using Corvane.Engine.Interface;

namespace Corvane.Play;

/// <summary>Steps that work screens with one thing in the hands alone, so that a script can be played with each of them.</summary>
public sealed partial class PlayScript
{
    /// <summary>
    /// MostSteps bounds the arrows in Reach. The others belong to TryPress: controls tried, presses
    /// of back after each, and looks after a press.
    /// </summary>
    private const int MostSteps = 80, MostTried = 30, MostBack = 4, Looks = 7;

    /// <summary>The keys that move the focus and press what has it, leave, and turn to the next page.</summary>
    private static readonly Dictionary<string, (string Up, string Left, string Down, string Right, string Press, string Back, string NextPage)> s_hands = new()
    {
        ["keys"] = ("Up", "Left", "Down", "Right", "Enter", "Esc", "Tab"),
        ["gamepad"] = ("PadUp", "PadLeft", "PadDown", "PadRight", "PadA", "PadB", "PadRightShoulder"),
    };

    /// <summary>What opens a screen in the street. The mouse has the display while its key is held; only the break has no button there.</summary>
    private static readonly Dictionary<string, (string Key, string Pad, string Button)> s_doors = new()
    {
        ["Map"] = ("M", "PadUp", "MapButton"),
        ["Phone"] = ("P", "PadLeft", "PhoneButton"),
        ["Backpack"] = ("I", "PadRight", "BackpackButton"),
        ["Pause"] = ("Esc", "PadStart", ""),
    };

    /// <summary>
    /// One of keys, gamepad and mouse. The mouse has no entry in s_hands, so HasMouse has to be
    /// asked before _hand is looked up there.
    /// </summary>
    private string _hand = "keys";

    private bool HasMouse => _hand == "mouse";

    private UserInterface User => _host.Services.Resolve<UserInterface>()!;

    private void Open(string screen)
    {
        (string key, string pad, string button) = s_doors[screen];
        // Pause has an empty button name, so even with the mouse it takes the other branch and is
        // opened by Esc.
        if (HasMouse && button.Length > 0)
        {
            Do("hold F");
            Do("wait 0.2s");
            Click(button);
            Do("release F");
        }
        else
        {
            Do("press " + (_hand == "gamepad" ? pad : key));
        }

        Do("wait 0.8s");
    }

    /// <summary>Goes to a control and presses it.</summary>
    private void Choose(string name)
    {
        if (HasMouse)
        {
            Click(name);
        }
        else
        {
            // The press goes to whatever has the focus, so the focus has to arrive first.
            Reach(ControlName.FindControl(_host, name));
            Do("press " + s_hands[_hand].Press);
        }

        Do("wait 0.8s");
    }

    private void LeaveScreen()
    {
        if (HasMouse)
        {
            Control back = User.TopScreen?.Back ?? throw new InvalidOperationException("there is no way back to click");
            Click(back.Rectangle.ScreenArea.Center);
        }
        else
        {
            Do("press " + s_hands[_hand].Back);
        }

        Do("wait 0.7s");
    }

    private void TurnPage()
    {
        if (!HasMouse)
        {
            Do("press " + s_hands[_hand].NextPage);
        }
        else if (User.TopScreen?.Object.GetBelow<Tabs>() is { } tabs)
        {
            // After the last page comes the first: with three pages and the third chosen, (2 + 1)
            // % 3 is 0. A screen without pages gets no click, only the wait.
            Click(tabs.Buttons[(tabs.Chosen + 1) % tabs.Buttons.Count].Rectangle.ScreenArea.Center);
        }

        Do("wait 0.5s");
    }

    /// <summary>By arrows alone, as somebody goes who looks at the screen: towards it, and another way where that leads no nearer.</summary>
    private void Reach(Control wanted)
    {
        // An arrow is tried once from each control that has the focus. This keeps the way from
        // going in circles, and once all four are used up at one control, the search fails.
        var tried = new HashSet<(Control?, string)>();
        var (up, left, down, right, _, _, _) = s_hands[_hand];
        for (int i = 0; i < MostSteps && User.Focused != wanted; i++)
        {
            Area from = User.Focused?.Rectangle.ScreenArea ?? default, to = wanted.Rectangle.ScreenArea;
            float x = to.Center.X - from.Center.X, y = to.Center.Y - from.Center.Y;
            string across = x > 0f ? right : left, upright = y > 0f ? up : down;
            // Whether the two stand in one row, which is when their heights overlap: 100 to 140
            // and 120 to 160 do, as 120 < 140 and 100 < 160. Then the way across is tried first,
            // otherwise the way up or down.
            bool isFarAcross = to.Bottom < from.Top && from.Bottom < to.Top;
            string[] ways = isFarAcross ? [across, upright, up, down, left, right] : [upright, across, left, right, up, down];
            // Add is false for a pair that is already known, so this takes the first untried arrow
            // and marks it in one go; arrows that stand twice in the list do no harm.
            string way = ways.FirstOrDefault(way => tried.Add((User.Focused, way))) ?? throw new InvalidOperationException($"no arrow leads to '{wanted.Name}'");
            Do("press " + way);
            Do("wait 3 frames");
        }
    }

    private void Proofread()
    {
        List<string> faults = Proofreader.Read(_host, !HasMouse);
        if (faults.Count > 0)
        {
            throw new InvalidOperationException(string.Join("; ", faults));
        }
    }

    /// <summary>Stands on one thing after the other, and presses the key wherever the screen names it: something has to come of it.</summary>
    private void TryPress()
    {
        Screen screen = User.TopScreen ?? throw new InvalidOperationException("no screen is open");
        var idle = new List<string>();
        for (int i = 0; i < MostTried; i++)
        {
            // Gathered anew each round, since a press may have changed what the screen holds; i
            // counts on in the new list.
            var controls = new List<Control>();
            screen.Object.GetAllBelow(controls);
            // Out go controls that can't take the focus, the way back, and those of a row of pages
            // that aren't chosen.
            controls.RemoveAll(control => !control.CanFocus || control == screen.Back || (control.Transform.Parent?.Object.Get<Tabs>() != null && !control.IsChosen));
            if (i >= controls.Count)
            {
                break;
            }

            string name = $"{controls[i].Transform.Parent?.Object.Name}/{controls[i].Name} {i}";
            controls[i].Focus();
            Do("wait 0.2s");
            // Passed over where the screen names no press or the focus went elsewhere, as a press
            // would then prove nothing about this control.
            if (!NamesPress(screen) || User.Focused != controls[i])
            {
                continue;
            }

            string before = ScreenAsRead();
            Do("press " + s_hands["keys"].Press);
            bool hasChanged = false;
            // The looks go on after a change was seen, so that at least 0.7 s have passed before
            // it is decided whether a way back is needed.
            for (int look = 0; look < Looks; look++)
            {
                Do("wait 0.1s");
                hasChanged |= ScreenAsRead() != before;
            }

            if (!hasChanged)
            {
                idle.Add(name);
            }

            for (int back = 0; back < MostBack && User.TopScreen?.Name != screen.Name; back++)
            {
                Do("press " + s_hands["keys"].Back);
                Do("wait 1s");
            }

            // The screen may have been opened afresh, so it is taken again and known by its name,
            // not by its object.
            screen = User.TopScreen?.Name == screen.Name ? User.TopScreen : throw new InvalidOperationException($"'{name}' leads away for good");
        }

        if (idle.Count > 0)
        {
            throw new InvalidOperationException($"a key is named that does nothing at {string.Join(", ", idle)}");
        }
    }

    private static bool NamesPress(Screen screen)
    {
        var labels = new List<Label>();
        screen.Object.GetAllBelow(labels);
        // The hint counts only while its label is active, and is known by the quoted name Submit
        // in the laid-out text.
        return labels.Exists(static label => label.IsActiveAndEnabled && label.Object.Get<KeyHint>() != null && label.Layout.Text.Contains("\"Submit\""));
    }

    /// <summary>All that a press could change there.</summary>
    private string ScreenAsRead()
    {
        // One long string that is only compared with another of its kind. Places and widths are in
        // it, so that a picture that moved counts as a change too.
        var read = new System.Text.StringBuilder();
        var labels = new List<Label>();
        _host.World.FindAll(labels);
        labels.ForEach(label => read.Append(label.Text).Append(label.Rectangle.ScreenArea.Width).Append('\n'));
        var controls = new List<Control>();
        _host.World.FindAll(controls);
        controls.ForEach(control => read.Append(control.IsChosen).Append(control is Toggle { IsOn: true }).Append((control as Slider)?.Value));
        var pictures = new List<Image>();
        _host.World.FindAll(pictures);
        pictures.ForEach(picture => read.Append(picture.PictureName).Append(picture.Rectangle.ScreenArea.Center));
        return read.Append(User.TopScreen?.Name).Append(User.Focused?.Rectangle.ScreenArea).ToString();
    }
}
