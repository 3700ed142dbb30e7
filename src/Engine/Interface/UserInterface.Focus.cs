using System.Numerics;
using Corvane.Engine.Input;

namespace Corvane.Engine.Interface;

public sealed partial class UserInterface
{
    /// <summary>A held direction repeats after the first time, then each second one.</summary>
    private const double FirstRepeat = 0.4;
    private const double NextRepeat = 0.1;
    private const float ScrollSpeed = 1400f;

    /// <summary>How many times farther aside than ahead something may lie.</summary>
    private const float FarthestAside = 2.5f;

    private readonly List<Screen> _screens = [];
    private readonly List<Control> _controls = [];
    private readonly List<ScrollList> _lists = [];
    private readonly PointerEvent _keyPress = new() { Id = int.MinValue, IsFromKey = true };
    private Control? _focused;
    private Control? _pressedByKey;
    private Vector2 _direction, _leftOver;
    private Screen? _directed;
    private double _repeatAt;
    private bool _wasFree = true;

    /// <summary>The control that keys act on.</summary>
    public Control? Focused => _focused is { IsDestroyed: false, CanFocus: true } ? _focused : null;

    /// <summary>Whether the frame around it shows: only keys and gamepads need it.</summary>
    public bool IsFocusSeen { get; private set; }

    /// <summary>When the focus came to where it is.</summary>
    public double FocusedAt { get; private set; }

    /// <summary>The field that takes all keys as letters.</summary>
    public TextInput? Writing { get; private set; }

    /// <summary>The open screen on top.</summary>
    public Screen? TopScreen => FindTop(null);

    private Screen? FindTop(Screen? below)
    {
        Screen? top = null;
        foreach (Screen screen in _screens)
        {
            if (screen != below && screen.IsOpen && (top == null || IsOver(screen, top)))
            {
                top = screen;
            }
        }

        return top;
    }

    /// <summary>Whether a screen is open over the game. The display is none, also while its key gives the mouse to its buttons.</summary>
    public bool IsGameCovered => TopScreen is { } screen && screen.Object.Get<HeldScreen>() == null;

    /// <summary>Whether there is a player's character, which alone captures the cursor.</summary>
    public bool HasPlayer { get; set; }

    /// <summary>Whether the game wants the cursor although no screen is open: there is nothing to steer just now.</summary>
    public bool IsCursorWanted { get; set; }

    /// <summary>Whether the cursor can be seen and moved; else the mouse turns the view and the interface gets nothing.</summary>
    public bool IsCursorFree { get; private set; } = true;

    public void SetFocus(Control? control)
    {
        if (control != null && TopScreen is { TakesFocus: true } top && !IsWithin(control.Rectangle, (Rectangle)top.Transform))
        {
            // What lies under a question has it once that is answered.
            control.Object.GetAbove<Screen>(true)?.Last = control;
            return;
        }

        if (control != _focused)
        {
            FocusedAt = _host.Time.UnscaledNow;
        }

        _focused = control;
        if (control != _pointedAt)
        {
            // Whoever opens something by a click is shown what comes next, though the mouse still lies where it was.
            _pointedAt = null;
        }

        if (control != null && TopScreen is { } screen && IsWithin(control.Rectangle, (Rectangle)screen.Transform))
        {
            screen.Last = control;
        }
    }

    /// <summary>Lets a field take the keyboard.</summary>
    public void Write(TextInput field) => Writing = field;

    public void StopWriting() => Writing = null;

    /// <summary>The field that takes the next key or button, whatever it is.</summary>
    internal KeyField? Asking { get; private set; }

    internal void Ask(KeyField field)
    {
        Asking = field;
        field.Write();
    }

    internal void Open(Screen screen)
    {
        _screens.Add(screen);
        Actions.WaitForNewPresses();
        Sound(InterfaceSound.ScreenOpened);
        Silence(screen);
        FocusTop();
        UpdateCursor();
    }

    internal void Close(Screen screen)
    {
        if (_screens.Remove(screen))
        {
            Actions.WaitForNewPresses();
            Sound(InterfaceSound.ScreenClosed);
        }

        Actions[Actions.Player].Release(screen);
        if (Writing is { IsActiveAndEnabled: false })
        {
            StopWriting();
        }

        FocusTop();
        UpdateCursor();
    }

    private void Silence(Screen screen)
    {
        if (screen.SilencesPlayer)
        {
            Actions[Actions.Player].Silence(screen, screen.LiveActions);
        }
    }

    private static bool IsOver(Screen screen, Screen other)
    {
        int order = screen.Canvas?.Order ?? 0;
        int otherOrder = other.Canvas?.Order ?? 0;
        return order != otherOrder ? order > otherOrder : screen.Opened > other.Opened;
    }

    private void FocusTop()
    {
        Screen? top = TopScreen;
        _focused = top == null ? null
            : top.Last is { IsDestroyed: false, CanFocus: true } last ? last
            : top.First is { IsDestroyed: false, CanFocus: true } first ? first
            : null;
    }

    private void UpdateCursor()
    {
        bool isFree = !HasPlayer || IsCursorWanted || !_devices.HasFocus || Actions.IsTouchForced;
        foreach (Screen screen in _screens)
        {
            if (screen.SilencesPlayer && screen.IsOpen != Actions[Actions.Player].IsSilencedBy(screen))
            {
                // Its canvas was switched on or off.
                if (screen.IsOpen)
                {
                    Silence(screen);
                }
                else
                {
                    Actions[Actions.Player].Release(screen);
                }
            }

            isFree |= screen is { FreesCursor: true, IsOpen: true };
        }

        IsCursorFree = isFree;
        if (_wasFree && !isFree)
        {
            Actions.DropNextMovement();
        }

        _wasFree = isFree;
    }

    private void StepWriting()
    {
        if (Writing is not { } field)
        {
            return;
        }

        if (!field.IsUsable || field.IsDestroyed || !field.Take(_devices))
        {
            StopWriting();
        }

        _devices.TakeKeyboard();
        foreach (InputAction action in Actions[Actions.Interface].Actions)
        {
            Actions.TakeButtons(action);
        }

        // The key that ends the writing is not also a press of the button it stands on.
        _hasWritten = true;
    }

    /// <returns>Whether everything that was pressed went to a field that asks for a key.</returns>
    private bool StepAsking()
    {
        if (Asking is not { } field)
        {
            return false;
        }

        if (field.IsDestroyed || !field.Take(_devices))
        {
            Asking = null;
            if (!field.IsDestroyed)
            {
                field.Write();
            }
        }

        _devices.TakeKeyboard();
        for (MouseButton button = MouseButton.Left; button <= MouseButton.Extra; button++)
        {
            _devices.Take(button);
        }

        Actions.WaitForNewPresses();
        return true;
    }

    private bool _hasWritten;

    private void StepNavigation()
    {
        if (_hasWritten)
        {
            _hasWritten = false;
            return;
        }

        ActionMap keys = Actions[Actions.Interface];
        Screen? top = TopScreen;
        StepSubmit(top, keys["Submit"]);
        if (top == null)
        {
            return;
        }

        // Where nothing leads back, the key is left to the actions that go on.
        if (keys["Cancel"] is { WasPressed: true } cancel && top is not { Back: null, LiveActions.Count: > 0 })
        {
            Actions.TakeButtons(cancel);
            Screen? spokenOf = top.IsRemark ? FindTop(top) : null;
            PressBack(top);
            if (spokenOf != null)
            {
                PressBack(spokenOf);
            }

            return;
        }

        if (!top.TakesFocus)
        {
            return;
        }

        if (Focused == null)
        {
            FocusTop();
            SetFocus(_focused ?? FirstControl(top));
        }

        StepTabs(top, keys);
        StepDirection(top, keys["Navigate"]);
        StepScrolling(keys["Scroll"]);
    }

    /// <summary>Presses the control in focus as a pointer would: down with the key, up and click when it comes up.</summary>
    private void StepSubmit(Screen? top, InputAction submit)
    {
        if (_pressedByKey is { } pressed && !submit.IsDown)
        {
            _pressedByKey = null;
            if (!pressed.IsDestroyed)
            {
                pressed.OnPointerUp(_keyPress);
                if (pressed.IsActiveAndEnabled && ReferenceEquals(pressed, Focused) && pressed is IPointerClick clicked)
                {
                    clicked.OnPointerClick(_keyPress);
                }
            }
        }

        if (!submit.WasPressed || top is not { TakesFocus: true })
        {
            return;
        }

        // Another key than the one that he came here with is meant for the page.
        bool isUnread = top.IsUnread && Actions.IsHeld(Actions[Actions.Player]["Interact"]);
        Actions.TakeButtons(submit);
        if (isUnread)
        {
            return;
        }

        if (FindMeant(top) is { } meant)
        {
            SetFocus(meant);
        }

        if (Focused is { } control)
        {
            IsFocusSeen = true;
            _pressedByKey = control;
            _keyPress.Point = _keyPress.PressPoint = control.Rectangle.ScreenArea.Center;
            control.OnPointerDown(_keyPress);
        }
    }

    /// <summary>
    /// What the key presses after the mouse: what it points at since its last click. Without a frame to be seen it is else the button
    /// that bears the key, or the row that is marked.
    /// </summary>
    private Control? FindMeant(Screen top)
    {
        if (_pointedAt is { IsDestroyed: false, IsHovered: true, CanFocus: true } lit && (IsFocusSeen || lit != Focused) && IsWithin(lit.Rectangle, (Rectangle)top.Transform))
        {
            return lit;
        }

        if (IsFocusSeen)
        {
            return null;
        }

        _labels.Clear();
        top.Object.GetAllBelow(_labels);
        if (_labels.Find(static label => label.Action == "Submit")?.Object.GetAbove<Button>() is { CanFocus: true } named)
        {
            return named;
        }

        _controls.Clear();
        top.Object.GetAllBelow(_controls);
        return _controls.Find(control => control is { IsChosen: true, CanFocus: true } && !IsTab(control) && (IsTab(Focused) || control.Transform.Parent == Focused?.Transform.Parent));
    }

    /// <summary>What the key would press on this screen now.</summary>
    internal Control? FindPressed(Screen screen) => screen.TakesFocus ? FindMeant(screen) ?? Focused : null;

    private static bool IsTab(Control? control) => control?.Rectangle.Plate is { Look: Look.Tab };

    private static void PressBack(Screen top)
    {
        if (top.Back is { IsUsable: true } back and IPointerClick clicked)
        {
            var press = new PointerEvent { IsFromKey = true, Point = back.Rectangle.ScreenArea.Center };
            back.OnPointerDown(press);
            back.OnPointerUp(press);
            clicked.OnPointerClick(press);
        }
    }

    private void StepTabs(Screen top, ActionMap keys)
    {
        int step = keys["NextTab"].WasPressed ? 1 : keys["PreviousTab"].WasPressed ? -1 : 0;
        if (step == 0 || top.Object.GetBelow<Tabs>() is not { } tabs)
        {
            return;
        }

        // Whoever came here with the mouse goes on with keys: the new page shows what they mean.
        IsFocusSeen = true;
        Actions.TakeButtons(keys["NextTab"]);
        tabs.Step(step);
    }

    private void StepDirection(Screen top, InputAction navigate)
    {
        if (!top.TakesDirections)
        {
            return;
        }

        Vector2 wanted = navigate.Value;
        wanted = wanted.Length() < 0.5f ? Vector2.Zero
            : MathF.Abs(wanted.X) > MathF.Abs(wanted.Y) ? new Vector2(MathF.Sign(wanted.X), 0f)
            : new Vector2(0f, MathF.Sign(wanted.Y));
        double now = _host.Time.RealNow;
        if (top != _directed)
        {
            // Whoever still walks when a page opens chooses nothing on it.
            (_directed, _leftOver) = (top, wanted);
        }

        _leftOver = wanted == _leftOver ? wanted : Vector2.Zero;
        if (wanted == Vector2.Zero)
        {
            _direction = Vector2.Zero;
            return;
        }

        Actions.TakeButtons(navigate);
        if (wanted == _leftOver || (wanted == _direction && now < _repeatAt))
        {
            return;
        }

        bool isHeld = wanted == _direction;
        _repeatAt = now + (isHeld ? NextRepeat : FirstRepeat);
        _direction = wanted;
        IsFocusSeen = top.HasChosen = true;
        _pointedAt = null;
        Control? from = Focused;
        if (from == null)
        {
            SetFocus(FirstControl(top));
        }
        else if (!from.TakeDirection(wanted))
        {
            Step(top, from, wanted, isHeld);
        }
    }

    /// <param name="isHeld">Whoever holds the key stops at the end of a list; whoever presses it anew there goes round.</param>
    private void Step(Screen top, Control from, Vector2 direction, bool isHeld)
    {
        Control? next = (direction.X > 0f ? from.ToRight : direction.X < 0f ? from.ToLeft : direction.Y > 0f ? from.Above : from.Below)
            ?? Nearest(top, from, direction) ?? (isHeld || direction.Y == 0f ? null : OtherEnd(from, direction.Y));
        if (next is not { IsDestroyed: false, CanFocus: true })
        {
            return;
        }

        // Several words of which one holds: one comes to that one, and the others are chosen on the way.
        bool isSameRow = next is Toggle { StaysOn: true } && from is Toggle { StaysOn: true } && next.Transform.Parent == from.Transform.Parent;
        if (!isSameRow && next is Toggle { StaysOn: true, IsOn: false } && HoldingBeside(next) is { } holding)
        {
            next = holding;
        }

        SetFocus(next);
        Sound(InterfaceSound.FocusMoved);
        if (isSameRow && direction.X != 0f)
        {
            ((Toggle)next).OnPointerClick(_keyPress);
        }

        for (Rectangle? at = next.Rectangle; at != null; at = at.Above)
        {
            at.Object.Get<ScrollList>()?.Show(next.Rectangle);
        }
    }

    /// <summary>The last line of the list that somebody leaves at its first one, or the other way round.</summary>
    private static Control? OtherEnd(Control from, float direction)
    {
        Control? end = null;
        float farthest = 1f;
        Vector2 start = from.Rectangle.ScreenArea.Center;
        foreach (Transform beside in from.Transform.Parent?.Children ?? [])
        {
            if (beside.Object.Get<Control>() is { CanFocus: true } line && line.Rectangle.ScreenArea.Center is var place && MathF.Abs(place.X - start.X) < 1f && (start.Y - place.Y) * direction > farthest)
            {
                (end, farthest) = (line, (start.Y - place.Y) * direction);
            }
        }

        return end;
    }

    private static Toggle? HoldingBeside(Control control)
    {
        foreach (Transform beside in control.Transform.Parent?.Children ?? [])
        {
            if (beside.Object.Get<Toggle>() is { StaysOn: true, IsOn: true, CanFocus: true } toggle)
            {
                return toggle;
            }
        }

        return null;
    }

    /// <summary>The nearest control in a direction; what lies straight ahead counts for more than what lies aside.</summary>
    private Control? Nearest(Screen top, Control from, Vector2 direction)
    {
        _controls.Clear();
        top.Object.GetAllBelow(_controls);
        Area start = from.Rectangle.ScreenArea;
        Control? nearest = null;
        float least = float.MaxValue;
        foreach (Control control in _controls)
        {
            if (control == from || !control.CanFocus || (control == top.Back && (!control.Object.IsActive || control.Object.Get<OverLastKey>() != null)))
            {
                continue;
            }

            Area area = control.Rectangle.ScreenArea;
            float ahead = direction.X != 0f
                ? (area.Center.X - start.Center.X) * direction.X
                : (area.Center.Y - start.Center.Y) * direction.Y;
            if (ahead <= 1f)
            {
                continue;
            }

            float gap = direction.X > 0f ? area.Left - start.Right : direction.X < 0f ? start.Left - area.Right
                : direction.Y > 0f ? area.Bottom - start.Top : start.Bottom - area.Top;
            float aside = direction.X != 0f
                ? MathF.Max(0f, MathF.Max(area.Bottom - start.Top, start.Bottom - area.Top))
                : MathF.Max(0f, MathF.Max(area.Left - start.Right, start.Left - area.Right));
            float offCenter = direction.X != 0f ? MathF.Abs(area.Center.Y - start.Center.Y) : MathF.Abs(area.Center.X - start.Center.X);
            if (aside > 0f && offCenter > ahead * FarthestAside)
            {
                // On a map what lies straight below isn't to the right.
                continue;
            }

            float distance = MathF.Max(0f, gap) + ahead * 0.1f + aside * 3f + offCenter * 0.15f;
            if (distance < least)
            {
                least = distance;
                nearest = control;
            }
        }

        return nearest;
    }

    /// <summary>The control that a reader meets first.</summary>
    private Control? FirstControl(Screen top)
    {
        if (top.First is { CanFocus: true } chosen)
        {
            return chosen;
        }

        _controls.Clear();
        top.Object.GetAllBelow(_controls);
        Control? first = null;
        float best = float.MaxValue;
        foreach (Control control in _controls)
        {
            Area area = control.Rectangle.ScreenArea;
            float place = area.Left * 0.25f - area.Top;
            if (control.CanFocus && control != top.Back && place < best && !IsTab(control))
            {
                best = place;
                first = control;
            }
        }

        return first is Toggle { StaysOn: true, IsOn: false } ? HoldingBeside(first) ?? first : first ?? (top.Back is { CanFocus: true } back ? back : null);
    }

    private void StepScrolling(InputAction scroll)
    {
        if (!scroll.IsDown)
        {
            return;
        }

        Rectangle? from = Focused?.Rectangle;
        if (Handler<IScrolledByStick>(from) is { } turned)
        {
            turned.OnStick(scroll.Value * _host.Time.UnscaledFrameTime);
        }
        else if ((Read() ?? Handler<ScrollList>(from) ?? TopScreen?.Object.GetBelow<ScrollList>()) is { } list)
        {
            list.Scroll((list.IsAcross ? scroll.Value.X : -scroll.Value.Y) * ScrollSpeed * _host.Time.UnscaledFrameTime);
        }
    }

    /// <summary>A text that is longer than its page is turned wherever the focus is.</summary>
    private ScrollList? Read()
    {
        _lists.Clear();
        TopScreen?.Object.GetAllBelow(_lists);
        foreach (ScrollList list in _lists)
        {
            if (list is { IsRead: true, IsActiveAndEnabled: true, Hidden: > 0f })
            {
                return list;
            }
        }

        return null;
    }
}
