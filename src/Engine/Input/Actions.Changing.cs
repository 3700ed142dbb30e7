/*
 * Lets the player move actions to other keys and buttons, and keeps those changes as a text.
 * Change, Restore and ReadChanges replace the Binding of the player's actions and leave
 * FirstBinding alone, which serves as the default to compare with and to go back to. Each of them
 * ends in TellChanged, which first works out anew the maps whose actions follow the player's and
 * only then raises Changed, so listeners find all bindings settled. Keyboard and mouse form one
 * side of a binding and the gamepad the other; a change touches one side only.
 */
using System.Text;
using Corvane.Engine.Interface;

namespace Corvane.Engine.Input;

/// <summary>The player's own keys and buttons.</summary>
public sealed partial class Actions
{
    /// <summary>
    /// An action's Directions must be empty or at least this long, since Change reads this many
    /// places of it.
    /// </summary>
    private const int Ways = 4;
    /// <summary>
    /// Stands in the texts that WriteChanges makes, so another word here would leave kept changes
    /// unread.
    /// </summary>
    private const string Pad = "pad";

    /// <summary>Something hangs on another key or button now.</summary>
    public event Action? Changed;

    /// <summary>What stands on the key, or on the gamepad's button, of an action.</summary>
    public string NameOf(InputAction action, bool isPad, int direction = 0) =>
        isPad && action.Binding.IsRightStick is { } isRight ? isRight ? "RS" : "LS"
        : Held(action, isPad, direction) is { } button ? KeyNames.Of(button) is var name && isPad ? name[(name.IndexOf(' ') + 1)..] : name
        : "–";

    /// <summary>Hangs an action on another key or button. Whatever hung there takes the old one, so nothing is ever lost.</summary>
    /// <param name="button">A key, a mouse button, or a gamepad's button or trigger.</param>
    /// <param name="direction">Which of the four ways, for an action that is a direction.</param>
    public void Change(InputAction action, object button, int direction = 0)
    {
        bool isPad = button is PadButton or PadAxis;
        object? old = Held(action, isPad, direction);
        if (!button.Equals(old))
        {
            foreach (InputAction other in action.Map.Actions)
            {
                // On the gamepad, and for an action without direction keys, there is one place to
                // look at; otherwise there are four.
                for (int way = 0; way < (isPad || other.Binding.Directions.Length == 0 ? 1 : Ways); way++)
                {
                    object? held = Held(other, isPad, way);
                    // With Jump on Space and Use on E, changing Jump to E gives Jump the E here,
                    // and Use, which held E, gets Space below. Each place is visited once, so
                    // nothing is exchanged back.
                    bool isMeant = other == action && way == (other.Binding.Directions.Length == 0 ? 0 : direction);

                    // What shares a gamepad's button by the situation moves with it.
                    if (isMeant || (isPad && old != null && old.Equals(held) && other.Binding.Situation.Length > 0 && other.Binding.Situation == action.Binding.Situation))
                    {
                        Hang(other, isPad, way, button);
                    }
                    else if (button.Equals(held))
                    {
                        // When the action had nothing before, old is null and this place becomes
                        // empty.
                        Hang(other, isPad, way, old);
                    }
                }

                if (button is Key key && other.Binding.Slow == key)
                {
                    // Slow can only be a key: if the action gave up a mouse button or nothing, it
                    // becomes Key.None.
                    other.Binding = other.Binding.Copy(slow: old as Key? ?? Key.None);
                }
            }

            TellChanged();
        }
    }

    /// <summary>Everything hangs where it did at first.</summary>
    public void Restore()
    {
        // Only the player's actions are put back here; maps that follow them are derived again by
        // TellChanged.
        foreach (InputAction action in this[Player].Actions)
        {
            action.Binding = action.FirstBinding;
        }

        TellChanged();
    }

    /// <summary>What the player has changed, as a text to keep: "Jump=Space Jump.pad=B Move.0=Z".</summary>
    public string WriteChanges()
    {
        var text = new StringBuilder();
        foreach (InputAction action in this[Player].Actions)
        {
            ActionBinding now = action.Binding, first = action.FirstBinding;
            for (int way = 0; way < now.Directions.Length; way++)
            {
                Add($"{action.Name}.{way}", now.Directions[way], first.Directions[way]);
            }

            // An action with direction keys is told by its ways alone, as its place on the
            // keyboard is never FirstButton.
            if (now.Directions.Length == 0)
            {
                Add(action.Name, now.FirstButton, first.FirstButton);
            }

            Add($"{action.Name}.{Pad}", now.FirstPadButton, first.FirstPadButton);
            Add($"{action.Name}.slow", now.Slow, first.Slow);
        }

        return text.ToString();

        void Add(string name, object? button, object? before)
        {
            // Boxed values are equal only if type and value agree, so a key and a mouse button of
            // the same number still count as a change.
            if (!Equals(button, before))
            {
                // An action left without a button gives "Jump=", which ReadChanges takes as an
                // empty place. "Mouse" tells mouse buttons from keys of the same name.
                text.Append(text.Length > 0 ? " " : "").Append(name).Append('=').Append(button is MouseButton ? "Mouse" : "").Append(button);
            }
        }
    }

    /// <summary>Takes up what <see cref="WriteChanges"/> wrote; what it doesn't understand stays as it is.</summary>
    public void ReadChanges(string text)
    {
        foreach (string change in text.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            // Spaces, equals signs and dots separate the parts, so an action whose name contains
            // one does not come back.
            if (change.Split('=') is not [var name, var button] || name.Split('.') is not [var action, ..] parts || this[Player].Find(action) is not { } found)
            {
                continue;
            }

            string part = parts.Length > 1 ? parts[1] : "";
            if (part == "slow")
            {
                found.Binding = found.Binding.Copy(slow: Enum.TryParse(button, out Key slow) ? slow : Key.None);
            }
            else if (int.TryParse(part, out int way) ? way >= 0 && way < found.Binding.Directions.Length && Read(button, false) is Key : part is "" or Pad)
            {
                // Hung without the exchange that Change makes, because the text names both ends of
                // it. For "" and "pad" the failed TryParse has left way at 0.
                Hang(found, part == Pad, way, Read(button, part == Pad));
            }
        }

        TellChanged();

        static object? Read(string name, bool isPad) =>
            name.Length == 0 || char.IsAsciiDigit(name[0]) ? null
            : isPad ? Enum.TryParse(name, out PadButton pad) ? pad : Enum.TryParse(name, out PadAxis trigger) ? trigger : null
            : name.StartsWith("Mouse", StringComparison.Ordinal) && Enum.TryParse(name[5..], out MouseButton mouse) ? mouse
            : Enum.TryParse(name, out Key key) ? key
            : null;
    }

    private static object? Held(InputAction action, bool isPad, int direction) => HeldBy(action.Binding, isPad, direction);

    /// <summary>
    /// Only the first button of a side counts. The direction matters for direction keys alone and
    /// must lie within them.
    /// </summary>
    private static object? HeldBy(ActionBinding binding, bool isPad, int direction) =>
        isPad ? binding.FirstPadButton
        : binding.Directions.Length > 0 ? binding.Directions[direction]
        : binding.FirstButton;

    /// <summary>
    /// Leaves at most one button in the place: other keys and mouse buttons, or other pad buttons
    /// and triggers, of that side are dropped. Null empties it.
    /// </summary>
    private static void Hang(InputAction action, bool isPad, int direction, object? button)
    {
        ActionBinding binding = action.Binding;
        if (!isPad && binding.Directions.Length > 0)
        {
            // Copies of a binding share this array with FirstBinding, so writing into it directly
            // would change the defaults as well.
            Key[] ways = [.. binding.Directions];
            ways[direction] = button as Key? ?? Key.None;
            action.Binding = binding.Copy(directions: ways);
        }
        else if (isPad)
        {
            action.Binding = binding.Copy(padButtons: button is PadButton pad ? [pad] : [], triggers: button is PadAxis trigger ? [trigger] : []);
        }
        else
        {
            action.Binding = binding.Copy(keys: button is Key key ? [key] : [], mouseButtons: button is MouseButton mouse ? [mouse] : []);
        }

        // What is held just now was meant for something else.
        action.NeedsNewPress = true;
    }

    private void TellChanged()
    {
        foreach (ActionMap map in _maps.Values)
        {
            if (map.Actions.Exists(static action => action.FirstBinding.Follows.Length > 0))
            {
                Follow(map);
            }
        }

        Changed?.Invoke();
    }

    /// <summary>A minigame's keys that are also the player's go where he has hung those. Whatever hung there takes the old one.</summary>
    private void Follow(ActionMap map)
    {
        // Starting from the first bindings each time makes the result depend only on where the
        // player's actions hang now, not on earlier changes.
        object[][] buttons = [.. map.Actions.Select(static action => action.FirstBinding.AllButtons())];
        for (int i = 0; i < buttons.Length; i++)
        {
            ActionBinding own = map.Actions[i].FirstBinding;
            if (own.Follows.Length == 0)
            {
                continue;
            }

            // Raises KeyNotFoundException when the player's map has no action of that name.
            InputAction leader = this[Player][own.Follows];
            for (int way = 0; way < Math.Max(1, leader.Binding.Directions.Length); way++)
            {
                for (int pad = 0; pad < 2; pad++)
                {
                    // Searches the first buttons, not the row, which earlier exchanges may have
                    // altered; positions are the same in both. It is -1 where the two actions
                    // share nothing.
                    int at = Array.IndexOf(own.AllButtons(), HeldBy(leader.FirstBinding, pad > 0, way));
                    if (at >= 0 && HeldBy(leader.Binding, pad > 0, way) is { } now)
                    {
                        // Must come before the assignment, which overwrites the old button. If
                        // Jump went from Space to E, a follower on Space takes E and whatever held
                        // E here gets Space.
                        Swap(buttons, buttons[i][at], now);
                        buttons[i][at] = now;
                    }
                }
            }
        }

        for (int i = 0; i < buttons.Length; i++)
        {
            // Actions that follow nobody are written too, since an exchange may have reached them.
            map.Actions[i].Binding = map.Actions[i].FirstBinding.Copy(buttons[i]);
        }
    }

    /// <summary>
    /// Works one way: places that hold the old button keep it, and the caller sets the follower's
    /// own.
    /// </summary>
    private static void Swap(object[][] buttons, object old, object now)
    {
        foreach (object[] row in buttons)
        {
            for (int i = 0; i < row.Length; i++)
            {
                row[i] = row[i].Equals(now) ? old : row[i];
            }
        }
    }
}
