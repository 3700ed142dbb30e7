using Corvane.Engine.Input;

namespace Corvane.Engine.Interface;

/// <summary>A line that the player writes.</summary>
public sealed class TextInput : Control, IPointerClick
{
    private const double FirstRepeat = 0.4, NextRepeat = 0.04;

    private string _text = "";
    private int _cursor;
    private Key _held;
    private double _repeatAt;

    public TextInput()
    {
        Changed = new ValueListeners<string>(this);
        Submitted = new ValueListeners<string>(this);
    }

    public ValueListeners<string> Changed { get; }

    /// <summary>Told when Enter ends the writing.</summary>
    public ValueListeners<string> Submitted { get; }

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

        return !devices.WasRawPressed(Key.Escape) && !devices.WasRawPressed(Key.Tab);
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
