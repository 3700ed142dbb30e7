using System.Numerics;

namespace Corvane.Engine.Input;

/// <summary>
/// Keyboard, mouse, gamepads and fingers as plain data. A window or a script fills it, as often as it likes between two
/// frames; the game reads it from the next input step on. A button that goes down and up between two frames goes down in one
/// frame and up in the next, so no press is lost. Points are in interface units, the origin lower left.
/// </summary>
public sealed class Devices
{
    private const int MostPads = 8;

    private static readonly int s_keys = Enum.GetValues<Key>().Length;
    private static readonly int s_mouseButtons = Enum.GetValues<MouseButton>().Length;
    private static readonly int s_padButtons = Enum.GetValues<PadButton>().Length;
    private static readonly int s_axes = Enum.GetValues<PadAxis>().Length;

    private readonly ButtonRow _keyboard = new(s_keys);
    private readonly ButtonRow _mouse = new(s_mouseButtons);
    private readonly ButtonRow _padButtons = new(MostPads * s_padButtons);
    private readonly float[] _axes = new float[MostPads * s_axes];
    private readonly bool[] _pads = new bool[MostPads];
    private readonly Vector2[] _pressPoints = new Vector2[s_mouseButtons];
    private readonly List<Finger> _fingers = [];
    private readonly List<Touch> _touches = [];
    private readonly List<char> _newText = [];
    private readonly List<char> _text = [];
    private Vector2 _newMovement;
    private float _newWheel;

    private struct Finger
    {
        public int Id;
        public Vector2 Point;
        public bool IsSeen;
        public bool IsLifted;
    }

    // ---- filled from outside ----

    public void Set(Key key, bool isDown) => _keyboard.Report((int)key, isDown);

    /// <summary>Set <see cref="Pointer"/> before, so that a click counts where it was made.</summary>
    public void Set(MouseButton button, bool isDown)
    {
        if (_mouse.Report((int)button, isDown) && isDown)
        {
            _pressPoints[(int)button] = Pointer;
        }
    }

    public void Set(int pad, PadButton button, bool isDown)
    {
        if (HasPad(pad))
        {
            _padButtons.Report(pad * s_padButtons + (int)button, isDown);
        }
    }

    public void Set(int pad, PadAxis axis, float value)
    {
        if (HasPad(pad))
        {
            _axes[pad * s_axes + (int)axis] = float.IsFinite(value) ? Math.Clamp(value, -1f, 1f) : 0f;
        }
    }

    /// <summary>Tells that a gamepad came or went; what it held down is released.</summary>
    public void SetPad(int pad, bool isThere)
    {
        if ((uint)pad >= MostPads || _pads[pad] == isThere)
        {
            return;
        }

        _pads[pad] = isThere;
        for (int i = 0; i < s_padButtons; i++)
        {
            _padButtons.Report(pad * s_padButtons + i, false);
        }

        Array.Clear(_axes, pad * s_axes, s_axes);
    }

    /// <summary>Where the pointer is.</summary>
    public Vector2 Pointer { get; set; }

    /// <summary>Adds what the mouse moved, in its own counts; y grows upwards.</summary>
    public void MoveMouse(Vector2 counts) => _newMovement += counts;

    /// <summary>Adds notches of the wheel; above 0 is away from the player.</summary>
    public void TurnWheel(float notches) => _newWheel += notches;

    /// <summary>Adds a typed character as the keyboard's layout gives it.</summary>
    public void Type(char letter) => _newText.Add(letter);

    public void SetTouch(int id, Vector2 point, bool isDown)
    {
        int at = _fingers.FindIndex(finger => finger.Id == id && !finger.IsLifted);
        if (at < 0)
        {
            if (isDown)
            {
                _fingers.Add(new Finger { Id = id, Point = point });
            }

            return;
        }

        _fingers[at] = _fingers[at] with { Point = point, IsLifted = !isDown };
    }

    /// <summary>Whether the window has the player's attention. Without it everything counts as released.</summary>
    public bool HasFocus { get; set; } = true;

    /// <summary>Reads the system's clipboard for text fields.</summary>
    public Func<string?> Clipboard { get; set; } = static () => null;

    /// <summary>Lets the gamepads tremble; nothing happens where the system has no such thing.</summary>
    public event Action<Rumble>? Trembling;

    /// <summary>Whether the player wants that.</summary>
    public bool MayTremble { get; set; } = true;

    public void Tremble(Rumble rumble)
    {
        if (MayTremble)
        {
            Trembling?.Invoke(rumble);
        }
    }

    // ---- read by the game, the same for a whole frame ----

    public bool IsDown(Key key) => _keyboard.IsDown((int)key);

    public bool WasPressed(Key key) => _keyboard.WasPressed((int)key);

    public bool WasReleased(Key key) => _keyboard.WasReleased((int)key);

    public bool IsDown(MouseButton button) => _mouse.IsDown((int)button);

    public bool WasPressed(MouseButton button) => _mouse.WasPressed((int)button);

    public bool WasReleased(MouseButton button) => _mouse.WasReleased((int)button);

    /// <summary>Keeps a key from the game until it goes down anew, because the interface used it.</summary>
    internal void Take(Key key) => _keyboard.Take((int)key);

    internal void Take(MouseButton button) => _mouse.Take((int)button);

    internal void Take(PadButton button)
    {
        for (int pad = 0; pad < MostPads; pad++)
        {
            _padButtons.Take(pad * s_padButtons + (int)button);
        }
    }

    internal void TakeKeyboard()
    {
        for (int key = 0; key < s_keys; key++)
        {
            _keyboard.Take(key);
        }
    }

    /// <summary>What the player really does, also with what the interface took.</summary>
    internal bool IsRawDown(Key key) => _keyboard.IsRawDown((int)key);

    internal bool WasRawPressed(Key key) => _keyboard.WasRawPressed((int)key);

    /// <summary>Whether any key of the keyboard or button of a gamepad went down in this frame.</summary>
    public bool WasKeyPressed => _keyboard.WasAnyRawPressed || _padButtons.WasAnyRawPressed;

    /// <summary>Whether any key or mouse button went down in this frame.</summary>
    internal bool WasAnyRawPressed => _keyboard.WasAnyRawPressed || _mouse.WasAnyRawPressed;

    internal bool IsRawDown(MouseButton button) => _mouse.IsRawDown((int)button);

    internal bool WasRawPressed(MouseButton button) => _mouse.WasRawPressed((int)button);

    internal bool IsRawDown(PadButton button)
    {
        for (int pad = 0; pad < MostPads; pad++)
        {
            if (_padButtons.IsRawDown(pad * s_padButtons + (int)button))
            {
                return true;
            }
        }

        return false;
    }

    internal bool WasRawPressed(PadButton button)
    {
        for (int pad = 0; pad < MostPads; pad++)
        {
            if (_padButtons.WasRawPressed(pad * s_padButtons + (int)button))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Where the pointer was when this button last went down.</summary>
    public Vector2 PressPoint(MouseButton button) => _pressPoints[(int)button];

    /// <summary>Whether the button is down on any gamepad.</summary>
    public bool IsDown(PadButton button)
    {
        for (int pad = 0; pad < MostPads; pad++)
        {
            if (_padButtons.IsDown(pad * s_padButtons + (int)button))
            {
                return true;
            }
        }

        return false;
    }

    public bool WasPressed(PadButton button)
    {
        for (int pad = 0; pad < MostPads; pad++)
        {
            if (_padButtons.WasPressed(pad * s_padButtons + (int)button))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>The strongest value of all gamepads.</summary>
    public float Value(PadAxis axis)
    {
        float strongest = 0f;
        for (int pad = 0; pad < MostPads; pad++)
        {
            float value = _axes[pad * s_axes + (int)axis];
            strongest = MathF.Abs(value) > MathF.Abs(strongest) ? value : strongest;
        }

        return strongest;
    }

    public bool HasPad(int pad) => (uint)pad < MostPads && _pads[pad];

    public int PadCount => _pads.Count(static isThere => isThere);

    /// <summary>What the mouse moved since the last frame, in counts.</summary>
    public Vector2 Movement { get; private set; }

    public float Wheel { get; private set; }

    public List<Touch> Touches => _touches;

    public List<char> Text => _text;

    /// <summary>Makes everything reported since the last call the state of this frame.</summary>
    internal void BeginFrame()
    {
        if (!HasFocus)
        {
            _keyboard.ReleaseAll();
            _mouse.ReleaseAll();
            _padButtons.ReleaseAll();
        }

        _keyboard.Advance();
        _mouse.Advance();
        _padButtons.Advance();
        Movement = _newMovement;
        Wheel = _newWheel;
        _newMovement = Vector2.Zero;
        _newWheel = 0f;
        _text.Clear();
        _text.AddRange(_newText);
        _newText.Clear();
        _touches.Clear();
        for (int i = 0; i < _fingers.Count; i++)
        {
            Finger finger = _fingers[i];
            bool isLifted = finger is { IsLifted: true, IsSeen: true };
            _touches.Add(new Touch(finger.Id, finger.Point, !finger.IsSeen, isLifted));
            finger.IsSeen = true;
            _fingers[i] = finger;
            if (isLifted)
            {
                _fingers.RemoveAt(i--);
            }
        }
    }
}
