using System.Numerics;

namespace Corvane.Engine.Input;

/// <summary>All that the player can do, by maps. There is one for the whole program; players, screens and minigames come and go.</summary>
public sealed partial class Actions
{
    public const string Player = "Player";
    public const string Interface = "Interface";

    /// <summary>While it holds, the gamepad's A talks and takes instead of jumping.</summary>
    public const string PromptSituation = "Prompt";

    /// <summary>Degrees for each count of the mouse and step of sensitivity, and a second at full tilt of a stick.</summary>
    private const float MouseDegrees = 0.02f;
    private const float StickDegrees = 150f;
    private const float DeadZone = 0.15f;
    private const float TriggerPoint = 0.5f;

    /// <summary>Nobody sees what opens and answers it sooner.</summary>
    private const double FirstLook = 0.8;

    /// <summary>Presses that follow each other faster than this are made in one go, without looking.</summary>
    private const double InOneGo = 1.0;

    /// <summary>Nobody goes on like that for longer without meaning it.</summary>
    private const double LongestGo = 1.5;

    /// <summary>
    /// Presses that follow each other faster than this are hammered: nobody reads between them, however long it lasts. Blows come
    /// more slowly, since each waits for the one before.
    /// </summary>
    private const double Hammered = 0.45, InBlows = 0.8;

    /// <summary>By then everybody has noticed that a fight is over, and whoever still presses so quickly reads quickly.</summary>
    private const double LongestFight = 4.0;

    /// <summary>So long after a minigame its keys mean nothing else yet.</summary>
    private const double AfterGame = 0.8;

    /// <summary>A press so long after the one before it is made by somebody who looks; and nobody notices sooner that something has changed.</summary>
    private const double Calm = 0.5, Noticed = 0.25;

    /// <summary>Whoever was in the middle of a fight strikes on until he has stopped for so long, but not for ever.</summary>
    private const double Stops = 1.0, LongestStorm = 6.0;

    /// <summary>What the mouse has to move before it counts as the device in use.</summary>
    private const float NoticedMovement = 4f;

    private readonly Host _host;
    private readonly Devices _devices;
    private readonly Dictionary<string, ActionMap> _maps = [];
    private readonly HashSet<string> _situations = [];
    private float _cameraSensitivity = 5f;
    private bool _dropsMovement, _hadFocus, _isCalm, _hasStopped, _isAnswer;
    private InputScheme _scheme;
    private int _pads;
    private double _endedAt = double.NegativeInfinity, _pressedAt = double.NegativeInfinity, _enteredAt = double.NegativeInfinity, _hurriesSince = double.PositiveInfinity, _hammersSince = double.PositiveInfinity, _strikesSince = double.PositiveInfinity;

    public Actions(Host host)
    {
        _host = host;
        _devices = host.Devices;
        foreach (ActionMap map in ActionFile.ReadAll(Path.Combine(host.Assets.Folder, "input")))
        {
            _maps.Add(map.Name, map);
            map.IsInUse = map.Name is Player or Interface;
        }
    }

    public ActionMap this[string map] => _maps.TryGetValue(map, out ActionMap? found) ? found
        : throw new KeyNotFoundException($"There are no controls '{map}'. There are: {string.Join(", ", _maps.Keys)}.");

    /// <summary>The device the player used last.</summary>
    public InputScheme Scheme => IsTouchForced ? InputScheme.Gamepad : _scheme;

    public event Action<InputScheme>? SchemeChanged;

    /// <summary>Whether the player can't play on: another window has his attention, or his gamepad was pulled out. It lasts until he presses something.</summary>
    public bool IsAway { get; private set; }

    /// <summary>Whether the on-screen controls are used with the mouse as the finger.</summary>
    public bool IsTouchForced
    {
        get;
        set
        {
            if (field != value)
            {
                field = value;
                SchemeChanged?.Invoke(Scheme);
            }
        }
    }

    /// <summary>How quickly the mouse turns the view, 1 to 10. The untouched 20 of the phone counts as 5.</summary>
    public float CameraSensitivity
    {
        get => _cameraSensitivity;
        set => _cameraSensitivity = value == 20f ? 5f : Math.Clamp(value, 1f, 10f);
    }

    /// <summary>Whether forwards looks down.</summary>
    public bool IsLookInverted { get; set; }

    /// <summary>
    /// Whether what is pressed now can't be meant for something that has opened: there was no time to see it, or the press
    /// belongs to a row that began before, and whoever still hammers keys isn't looking. The one press that opened it is no such row.
    /// </summary>
    /// <param name="opened">When it opened, in real time.</param>
    /// <param name="seen">When there was something to see, if that was later.</param>
    /// <param name="isAskedFor">Whether the player opened it, and so looks already.</param>
    public bool IsUnseen(double opened, double? seen = null, bool isAskedFor = false)
    {
        double since = _host.Time.RealNow - (seen ?? opened);
        return (since < FirstLook && !isAskedFor) || (since < LongestGo && _hurriesSince <= opened);
    }

    /// <summary>Whether what is pressed now only follows the press that opened something, or the row that it was the last of.</summary>
    public bool IsOneTooMany(double opened) => _host.Time.RealNow - opened < Hammered || IsUnseen(opened, isAskedFor: true);

    /// <summary>
    /// Whether the last press belongs to an unbroken burst that began before then, like the blows of a fight that is over.
    /// Whoever stops for a moment and presses again means what he sees.
    /// </summary>
    /// <param name="wasFighting">Whether he was in a fight then, and may not have noticed its end.</param>
    public bool IsHammeredSince(double then, bool wasFighting = false) =>
        _pressedAt > then && (_hammersSince <= then || (wasFighting && _strikesSince <= then && _host.Time.RealNow - then < LongestFight));

    /// <summary>Whether the last press is still one of the blows that he struck when he was knocked out: he hasn't stopped since to see what is shown.</summary>
    public bool IsBlowSince(double knockedOut) => _pressedAt > knockedOut && !IsAnswerTo(knockedOut)
        && (IsHammeredSince(knockedOut) || (_host.Time.RealNow - knockedOut < LongestStorm && !(_hasStopped && _pressedAt - knockedOut > FirstLook)));

    /// <summary>Whether the last press came by itself, after a moment without any, and after there was time to notice what was shown then.</summary>
    public bool IsCalmSince(double shown) => _isCalm && _pressedAt - shown > Noticed;

    /// <summary>Whether he has taken his hand from what he was hammering and pressed Enter, for which nothing else asks, after there was time to notice what was shown then.</summary>
    public bool IsAnswerTo(double shown) => _isAnswer && _pressedAt - shown > Noticed;

    /// <summary>Whether he has stopped to look since then: his last press came after a real pause, was an answer, or there was none.</summary>
    public bool HasLookedSince(double shown) => _pressedAt <= shown || _hasStopped || IsAnswerTo(shown);

    /// <summary>Says whether a situation holds that decides between actions on one button.</summary>
    public void SetSituation(string name, bool holds)
    {
        if (holds)
        {
            _situations.Add(name);
        }
        else
        {
            _situations.Remove(name);
        }
    }

    /// <summary>Gives the player a minigame's controls instead of the usual ones; nothing gives those back.</summary>
    public void Use(string? minigame)
    {
        _endedAt = minigame == null && !this[Player].IsInUse ? _host.Time.RealNow : _endedAt;
        foreach (ActionMap map in _maps.Values)
        {
            map.IsInUse = map.Name == Interface || map.Name == (minigame ?? Player);
        }
    }

    /// <summary>Forgets the mouse's next movement, which comes from capturing the cursor and not from the player.</summary>
    public void DropNextMovement() => _dropsMovement = true;

    /// <summary>The key or button of an action on the device in use, for pictures of it; nothing when it has none.</summary>
    public object? ButtonOf(InputAction action) => Scheme == InputScheme.Gamepad ? action.Binding.FirstPadButton : action.Binding.FirstButton;

    /// <summary>Finds an action by its name alone, the maps in use first.</summary>
    public InputAction? Find(string name)
    {
        InputAction? found = null;
        foreach (ActionMap map in _maps.Values)
        {
            InputAction? action = map.Find(name);
            if (action != null && (found == null || (map.IsInUse && !found.Map.IsInUse)))
            {
                found = action;
            }
        }

        return found;
    }

    /// <summary>Before the interface takes its part: who plays with what.</summary>
    internal void Watch()
    {
        if (_devices.WasKeyPressed || _devices.WasAnyRawPressed)
        {
            double now = _host.Time.RealNow;
            _hurriesSince = now - _pressedAt < InOneGo ? Math.Min(_hurriesSince, now) : double.PositiveInfinity;
            _hammersSince = now - _pressedAt < Hammered ? _hammersSince : now;
            _strikesSince = now - _pressedAt < InBlows ? _strikesSince : now;
            _isCalm = now - _pressedAt >= Calm;
            _hasStopped = now - _pressedAt >= Stops;
            _pressedAt = now;
            _isAnswer = _devices.WasRawPressed(Key.Enter) && now - _enteredAt > LongestGo;
            _enteredAt = _devices.WasRawPressed(Key.Enter) ? now : _enteredAt;
        }

        InputScheme scheme = _scheme;
        if (IsPadUsed())
        {
            scheme = InputScheme.Gamepad;
        }
        else if (_devices.WasAnyRawPressed || _devices.Movement.Length() > NoticedMovement)
        {
            scheme = InputScheme.KeyboardMouse;
        }

        int pads = _devices.PadCount;
        bool isLost = pads < _pads && _scheme == InputScheme.Gamepad;
        _pads = pads;
        if (isLost && pads == 0)
        {
            scheme = InputScheme.KeyboardMouse;
        }

        if (scheme != _scheme)
        {
            _scheme = scheme;
            SchemeChanged?.Invoke(Scheme);
        }

        bool isFocusLost = _hadFocus && !_devices.HasFocus;
        _hadFocus = _devices.HasFocus;
        IsAway = isLost || isFocusLost || (IsAway && !(_devices.HasFocus && (_devices.WasKeyPressed || _devices.WasAnyRawPressed)));
    }

    /// <summary>After the interface: everything it left goes to the game.</summary>
    internal void Update()
    {
        Vector2 movement = _dropsMovement ? Vector2.Zero : _devices.Movement;
        _dropsMovement &= _devices.Movement == Vector2.Zero;
        bool isJustOver = _host.Time.RealNow - _endedAt < AfterGame || IsHammeredSince(_endedAt);
        foreach (ActionMap map in _maps.Values)
        {
            map.ForgetTheGone();
            if (map.Name == Interface)
            {
                continue;
            }

            foreach (InputAction action in map.Actions)
            {
                Vector2 value = Read(action.Binding, movement, false);
                if (!_devices.HasFocus || !map.IsOn(action) || (isJustOver && map.Name == Player && action.Binding is { IsDirection: false, IsLook: false, GoesOn: false }))
                {
                    // What is held already has to be pressed anew, and the click that brings the window to the front does nothing else.
                    action.NeedsNewPress = (value != Vector2.Zero || !_devices.HasFocus) && !action.Binding.GoesOn && !action.Binding.IsDirection && !action.Binding.IsLook;
                    value = Vector2.Zero;
                }
                else if (action.NeedsNewPress)
                {
                    action.NeedsNewPress = value != Vector2.Zero;
                    value = Vector2.Zero;
                }

                action.Take(value, _host.Log);
                action.NeedsNewPress |= action.Binding.PadWhile.Length > 0 && !Holds(action.Binding) && IsAnyDown(action.Binding.PadButtons);
            }
        }
    }

    /// <summary>The interface's own actions, which also see what is taken from the game.</summary>
    internal void UpdateInterface()
    {
        foreach (InputAction action in this[Interface].Actions)
        {
            Vector2 value = _devices.HasFocus ? Read(action.Binding, Vector2.Zero, true) : Vector2.Zero;
            action.NeedsNewPress &= value != Vector2.Zero;
            action.Take(action.NeedsNewPress ? Vector2.Zero : value, _host.Log);
        }
    }

    /// <summary>What is held down now belongs to whoever was there before; a screen that opens waits for new presses.</summary>
    internal void WaitForNewPresses()
    {
        foreach (InputAction action in this[Interface].Actions)
        {
            action.NeedsNewPress = true;
        }
    }

    /// <summary>Whether what an action hangs on is held down, whoever hears of it.</summary>
    internal bool IsHeld(InputAction action) => IsDown(action.Binding, true);

    /// <summary>Keeps what an action hangs on from the game until it is pressed anew.</summary>
    internal void TakeButtons(InputAction action)
    {
        foreach (Key key in action.Binding.Keys)
        {
            _devices.Take(key);
        }

        foreach (Key key in action.Binding.Directions)
        {
            _devices.Take(key);
        }

        foreach (PadButton button in action.Binding.PadButtons)
        {
            _devices.Take(button);
        }

        if (action.Binding.HasPadDirections)
        {
            for (PadButton button = PadButton.Up; button <= PadButton.Right; button++)
            {
                _devices.Take(button);
            }
        }
    }

    private Vector2 Read(ActionBinding binding, Vector2 movement, bool isRaw)
    {
        if (binding.IsLook)
        {
            // The mouse says up, the view's angle grows downwards.
            var turn = new Vector2(1f, IsLookInverted ? 1f : -1f);
            Vector2 byMouse = movement * turn * MouseDegrees * _cameraSensitivity;
            return byMouse != Vector2.Zero ? byMouse : Stick(binding) * turn * StickDegrees;
        }

        if (binding.IsDirection)
        {
            return Direction(binding, isRaw);
        }

        return IsDown(binding, isRaw) ? Vector2.UnitX : Vector2.Zero;
    }

    private Vector2 Direction(ActionBinding binding, bool isRaw)
    {
        Vector2 sum = Vector2.Zero;
        for (int i = 0; i < binding.Directions.Length; i++)
        {
            if (IsDown(binding.Directions[i], isRaw))
            {
                sum += (i % 4) switch { 0 => Vector2.UnitY, 1 => -Vector2.UnitX, 2 => -Vector2.UnitY, _ => Vector2.UnitX };
            }
        }

        if (binding.HasPadDirections)
        {
            sum += new Vector2(
                (IsDown(PadButton.Right, isRaw) ? 1f : 0f) - (IsDown(PadButton.Left, isRaw) ? 1f : 0f),
                (IsDown(PadButton.Up, isRaw) ? 1f : 0f) - (IsDown(PadButton.Down, isRaw) ? 1f : 0f));
        }

        sum = Vector2.Clamp(sum, -Vector2.One, Vector2.One);
        if (binding.Slow != Key.None && _devices.IsDown(binding.Slow))
        {
            sum = Limit(sum) * 0.5f;
        }

        return Limit(sum + Stick(binding));
    }

    private Vector2 Stick(ActionBinding binding)
    {
        if (binding.IsRightStick is not { } isRight)
        {
            return Vector2.Zero;
        }

        var tilt = new Vector2(_devices.Value(isRight ? PadAxis.RightX : PadAxis.LeftX), _devices.Value(isRight ? PadAxis.RightY : PadAxis.LeftY));
        float length = tilt.Length();
        return length <= DeadZone ? Vector2.Zero : tilt / length * MathF.Min(1f, (length - DeadZone) / (1f - DeadZone));
    }

    private bool IsDown(ActionBinding binding, bool isRaw)
    {
        if (binding.With.Length > 0)
        {
            bool isShift = _devices.IsRawDown(Key.LeftShift) || _devices.IsRawDown(Key.RightShift);
            if (isShift == (binding.With[0] == '!') && !IsPadDown(binding, isRaw))
            {
                return false;
            }
        }

        foreach (Key key in binding.Keys)
        {
            if (IsDown(key, isRaw))
            {
                return true;
            }
        }

        foreach (MouseButton button in binding.MouseButtons)
        {
            if (isRaw ? _devices.IsRawDown(button) : _devices.IsDown(button))
            {
                return true;
            }
        }

        return IsPadDown(binding, isRaw);
    }

    private bool IsPadDown(ActionBinding binding, bool isRaw)
    {
        if (!Holds(binding))
        {
            return false;
        }

        foreach (PadButton button in binding.PadButtons)
        {
            if (IsDown(button, isRaw))
            {
                return true;
            }
        }

        foreach (PadAxis trigger in binding.Triggers)
        {
            if (_devices.Value(trigger) >= TriggerPoint)
            {
                return true;
            }
        }

        return false;
    }

    private bool Holds(ActionBinding binding) =>
        binding.PadWhile.Length == 0 || _situations.Contains(binding.Situation) != (binding.PadWhile[0] == '!');

    private bool IsAnyDown(PadButton[] buttons)
    {
        for (int i = 0; i < buttons.Length; i++)
        {
            if (_devices.IsRawDown(buttons[i]))
            {
                return true;
            }
        }

        return false;
    }

    private bool IsDown(Key key, bool isRaw) => isRaw ? _devices.IsRawDown(key) : _devices.IsDown(key);

    private bool IsDown(PadButton button, bool isRaw) => isRaw ? _devices.IsRawDown(button) : _devices.IsDown(button);

    private bool IsPadUsed()
    {
        for (PadButton button = PadButton.A; button <= PadButton.Home; button++)
        {
            if (_devices.WasRawPressed(button))
            {
                return true;
            }
        }

        for (PadAxis axis = PadAxis.LeftX; axis <= PadAxis.RightTrigger; axis++)
        {
            if (MathF.Abs(_devices.Value(axis)) > 0.35f)
            {
                return true;
            }
        }

        return false;
    }

    private static Vector2 Limit(Vector2 value)
    {
        float length = value.Length();
        return length > 1f ? value / length : value;
    }
}
