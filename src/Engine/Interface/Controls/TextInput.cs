/*
 * Edits one line of text from typed letters, editing keys or a gamepad. A click hands the control
 * to the interface, and Take then reads the devices and returns false once the writing should end.
 * Under the gamepad scheme Take goes on to TakePad, which changes the end of the line through
 * Turn. Text from any of these ways passes through Clean or comes from PadLetters, and both the
 * held key and the held direction time their repeats with the same field.
 */
using System.Numerics;
using Corvane.Engine.Input;

namespace Corvane.Engine.Interface;

/// <summary>
/// A line that the player writes. With a gamepad he turns the last letter up and down, and goes on to the next or back to the one before.
/// </summary>
public sealed class TextInput : Control, IPointerClick
{
    private const double FirstRepeat = 0.4, NextRepeat = 0.04, NextTurn = 0.12;
    private const string PadLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

    private string _text = "";
    /// <summary>
    /// Stays between 0 and the length of the text; Insert and Remove rely on that.
    /// </summary>
    private int _cursor;
    private Key _held;
    private double _repeatAt;
    private Vector2 _turned;

    public TextInput()
    {
        Changed = new ValueListeners<string>(this);
        Submitted = new ValueListeners<string>(this);
    }

    public ValueListeners<string> Changed { get; }

    /// <summary>Told when Enter ends the writing.</summary>
    public ValueListeners<string> Submitted { get; }

    /// <summary>
    /// Applied when text is set or inserted; lowering it leaves the present text as it is.
    /// </summary>
    public int MostLetters { get; set; } = 40;

    /// <summary>Whether everything becomes a capital.</summary>
    public bool HasCapitals { get; set; }

    /// <summary>What stands there while it is empty.</summary>
    public string Placeholder { get; set; } = "";

    public string Text
    {
        get => _text;
        set
        {
            string before = _text;
            // The comparison comes after cleaning, so with capitals on, setting "ab" over "AB"
            // tells nobody.
            SetSilently(value);
            if (_text != before)
            {
                Changed.Tell(_text);
            }
        }
    }

    /// <summary>Before which letter the next one comes.</summary>
    public int Cursor => _cursor;

    /// <summary>Whether keys write into it now.</summary>
    public bool IsWriting => Interface?.Writing == this;

    public void SetSilently(string? text)
    {
        _text = Clean(text ?? "");
        _cursor = _text.Length;
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        if (IsUsable)
        {
            Interface?.Write(this);
        }
    }

    /// <summary>Takes what was typed and the keys that move in the line; true while the writing goes on.</summary>
    internal bool Take(Devices devices)
    {
        foreach (char letter in devices.Text)
        {
            Insert(letter.ToString());
        }

        bool isControl = devices.IsRawDown(Key.LeftControl) || devices.IsRawDown(Key.RightControl) || devices.IsRawDown(Key.LeftSuper);
        if (isControl && devices.WasRawPressed(Key.V))
        {
            Insert(devices.Clipboard() ?? "");
        }

        // Stepping back first makes Remove take the letter before the cursor: "abc" at 2 becomes
        // "ac" at 1.
        if (Acts(devices, Key.Backspace) && _cursor > 0)
        {
            _cursor--;
            Remove();
        }
        else if (Acts(devices, Key.Delete) && _cursor < _text.Length)
        {
            Remove();
        }

        _cursor = devices.WasRawPressed(Key.Home) ? 0
            : devices.WasRawPressed(Key.End) ? _text.Length
            : Math.Clamp(_cursor + (Acts(devices, Key.Right) ? 1 : 0) - (Acts(devices, Key.Left) ? 1 : 0), 0, _text.Length);
        if (devices.WasRawPressed(Key.Enter) || devices.WasRawPressed(Key.KpEnter))
        {
            Submitted.Tell(_text);
            return false;
        }

        // Escape or Tab ends the writing before the gamepad is looked at.
        return !devices.WasRawPressed(Key.Escape) && !devices.WasRawPressed(Key.Tab) && (Interface is not { Actions.Scheme: InputScheme.Gamepad } user || TakePad(user.Actions[Actions.Interface]));
    }

    private bool TakePad(ActionMap keys)
    {
        if (keys["Submit"].WasPressed)
        {
            Submitted.Tell(_text);
            return false;
        }

        Vector2 wanted = keys["Navigate"].Value;
        // Less than half a push counts as none; otherwise the stronger axis wins and a tie goes to
        // the vertical, so (0.6, 0.6) becomes (0, 1).
        wanted = wanted.Length() < 0.5f ? Vector2.Zero : MathF.Abs(wanted.X) > MathF.Abs(wanted.Y) ? new Vector2(MathF.Sign(wanted.X), 0f) : new Vector2(0f, MathF.Sign(wanted.Y));
        double now = Time.RealNow;
        if (wanted != Vector2.Zero && (wanted != _turned || now >= _repeatAt))
        {
            // Needs the direction from the previous call, so _turned is updated afterwards. A new
            // direction acts at once, then waits 0.4 seconds, then 0.12 between turns.
            _repeatAt = now + (wanted == _turned ? NextTurn : FirstRepeat);
            Turn(wanted);
        }

        _turned = wanted;
        return !keys["Cancel"].WasPressed;
    }

    private void Turn(Vector2 way)
    {
        // Gives -1 for an empty line or a letter outside PadLetters; turning then counts from A.
        int last = _text.Length == 0 ? -1 : PadLetters.IndexOf(char.ToUpperInvariant(_text[^1]), StringComparison.Ordinal);
        if (way.X < 0f)
        {
            Text = _text.Length == 0 ? "" : _text[..^1];
        }
        else if (way.X > 0f || _text.Length == 0)
        {
            Text = _text.Length < MostLetters ? _text + PadLetters[0] : _text;
        }
        else
        {
            // Up goes backwards and wraps: from A, (0 - 1 + 36) % 36 = 35, which is 9. Adding the
            // length keeps the index from going negative.
            Text = _text[..^1] + PadLetters[(Math.Max(last, 0) - (int)way.Y + PadLetters.Length) % PadLetters.Length];
        }
    }

    /// <summary>Whether a key works now: when it goes down, and again and again while it is held.</summary>
    private bool Acts(Devices devices, Key key)
    {
        double now = Time.RealNow;
        if (devices.WasRawPressed(key))
        {
            (_held, _repeatAt) = (key, now + FirstRepeat);
            return true;
        }

        // A later press replaces _held, so a key held since before it stops repeating.
        if (_held != key || !devices.IsRawDown(key) || now < _repeatAt)
        {
            return false;
        }

        _repeatAt = now + NextRepeat;
        return true;
    }

    private void Insert(string added)
    {
        int cursor = _cursor;
        added = Clean(added);
        // Cuts to the room left: with 38 of 40 letters, five pasted ones give two. The inner Max
        // covers a text already longer than the limit.
        added = added[..Math.Min(added.Length, Math.Max(0, MostLetters - _text.Length))];
        if (added.Length > 0)
        {
            _text = _text.Insert(cursor, added);
            _cursor = cursor + added.Length;
            Changed.Tell(_text);
        }
    }

    private void Remove()
    {
        // Callers make sure a letter stands at the cursor; at the end of the text this would
        // throw.
        _text = _text.Remove(_cursor, 1);
        Changed.Tell(_text);
    }

    /// <summary>One line, without what can't be seen.</summary>
    private string Clean(string text)
    {
        string clean = string.Concat(text.Where(letter => !char.IsControl(letter)));
        clean = clean.Length > MostLetters ? clean[..MostLetters] : clean;
        return HasCapitals ? clean.ToUpperInvariant() : clean;
    }
}
