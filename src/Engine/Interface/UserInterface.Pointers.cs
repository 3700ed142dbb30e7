/*
 * Turns the mouse and the touches of a frame into hover, press, drag, click and wheel calls on the
 * interface. StepPointers keeps one PointerTrack per pointer; Move asks Hit what lies beneath it
 * and sends exits before enters. Press then looks upwards from that rectangle and fixes who
 * handles the press, and Release and LetGo use what it fixed. Move must therefore come before
 * Press, which reads the track's Over and Point. The focus and key code shares _pointedAt,
 * IsFocusSeen and Writing with these steps.
 */
using System.Numerics;
using Corvane.Engine.Input;

namespace Corvane.Engine.Interface;

public sealed partial class UserInterface
{
    /// <summary>Units a press may move before it scrolls the list it began in.</summary>
    private const float ScrollThreshold = 10f;
    /// <summary>
    /// Touch ids have to differ from this, or a finger would share the track of the mouse.
    /// </summary>
    private const int Mouse = -1;

    private readonly List<PointerTrack> _pointers = [];
    private readonly List<IPointerEnter> _entered = [];

    /// <summary>One pointer and whom it holds.</summary>
    private sealed class PointerTrack(int id)
    {
        public PointerEvent Event { get; } = new() { Id = id };
        public Rectangle? Over;
        public Rectangle? Pressed;
        /// <summary>
        /// Press chooses these handlers once, so a pointer that slides away still reports to the
        /// ones it began with until Release clears them.
        /// </summary>
        public IPointerDown? Down;
        public IPointerUp? Up;
        public IPointerClick? Click;
        public IPointerDrag? Drag;
        public ScrollList? List;
        public bool IsDown, IsScrolling;
    }

    /// <summary>Whether a pointer or Submit was pressed in this frame, whoever took it.</summary>
    public bool WasPressedAnywhere { get; private set; }

    /// <summary>The topmost thing that takes clicks at a point of the screen.</summary>
    public Rectangle? Hit(Vector2 point)
    {
        Sort();
        // Walked from the end, so the canvas sorted last wins.
        for (int i = _canvases.Count - 1; i >= 0; i--)
        {
            Canvas canvas = _canvases[i];
            if (!canvas.IsInWorld && canvas.IsActiveAndEnabled && IsOn(canvas) && Hit((Rectangle)canvas.Transform, point, BlocksAt((Rectangle)canvas.Transform), true) is { } hit)
            {
                return hit;
            }
        }

        return null;
    }

    /// <summary>Whether all canvases above a nested one are on.</summary>
    private static bool IsOn(Canvas canvas)
    {
        // Starts above the canvas, since Hit has already checked the canvas itself.
        for (Rectangle? at = ((Rectangle)canvas.Transform).Above; at != null; at = at.Above)
        {
            if (at.Canvas is { Enabled: false })
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>
    /// Works out for a nested canvas what the recursion in Hit would have handed down, as each
    /// canvas is searched on its own. Going upwards, the first enabled group that doesn't block
    /// decides for false, unless one that ignores those above it is met earlier and decides for
    /// true.
    /// </summary>
    private static bool BlocksAt(Rectangle canvas)
    {
        for (Rectangle? at = canvas.Above; at != null; at = at.Above)
        {
            if (at.Group is { Enabled: true } group)
            {
                if (!group.BlocksClicks)
                {
                    return false;
                }

                if (group.IgnoresAbove)
                {
                    return true;
                }
            }
        }

        return true;
    }

    private static Rectangle? Hit(Rectangle rectangle, Vector2 point, bool blocks, bool isTop = false)
    {
        // A nested canvas is skipped here because it has its own turn in the sorted list;
        // otherwise it would be hit in the order of its parent.
        if (!rectangle.Object.IsActive || (!isTop && rectangle.Canvas != null))
        {
            return null;
        }

        if (rectangle.Group is { Enabled: true } group)
        {
            blocks = group.BlocksClicks && (blocks || group.IgnoresAbove);
        }

        // Stands before the children, so what is clipped away can't be hit through them either.
        if (rectangle.Clip is { Enabled: true } && !rectangle.Covers(point))
        {
            return null;
        }

        // The last child is asked first, and children before the rectangle's own graphics.
        for (int i = rectangle.ChildCount - 1; i >= 0; i--)
        {
            if (rectangle.Children[i] is Rectangle child && Hit(child, point, blocks) is { } hit)
            {
                return hit;
            }
        }

        // Only checked after the children: a group further down that ignores those above may take
        // clicks although this rectangle doesn't.
        if (!blocks)
        {
            return null;
        }

        for (int i = 0; i < rectangle.Graphics.Count; i++)
        {
            Graphic graphic = rectangle.Graphics[i];
            if (graphic is { TakesClicks: true, IsActiveAndEnabled: true } && graphic.Covers(rectangle.FromScreen(point)))
            {
                return rectangle;
            }
        }

        return null;
    }

    private void StepPointers()
    {
        InputAction submit = Actions[Actions.Interface]["Submit"];
        // Set before the early return below, so presses count even while the cursor is captured.
        WasPressedAnywhere = submit.WasPressed || _devices.WasRawPressed(MouseButton.Left);
        foreach (Touch touch in _devices.Touches)
        {
            WasPressedAnywhere |= touch.HasBegun;
        }

        // Without a free cursor or the window's focus, every press ends without a click and every
        // hover is left. The loop runs backwards because it removes as it goes.
        if (!IsCursorFree || !_devices.HasFocus)
        {
            for (int i = _pointers.Count - 1; i >= 0; i--)
            {
                LetGo(_pointers[i]);
                _pointers.RemoveAt(i);
            }

            return;
        }

        PointerTrack mouse = Track(Mouse);
        bool isDown = _devices.IsRawDown(MouseButton.Left);
        // The press is placed where the button went down, not where the cursor has got to by the
        // end of the frame.
        if (_devices.WasRawPressed(MouseButton.Left))
        {
            Move(mouse, _devices.PressPoint(MouseButton.Left));
            Press(mouse);
        }

        Move(mouse, _devices.Pointer);
        // Compares the button with the track's own state, so a button pressed and let go within
        // one frame still gives down, up and click.
        if (!isDown && mouse.IsDown)
        {
            Release(mouse);
        }

        // Over nothing of the interface, the buttons are left for the game.
        if (mouse.Over != null)
        {
            TakeMouse();
        }

        if (_devices.Wheel != 0f && Handler<IPointerWheel>(mouse.Over) is { } wheeled)
        {
            mouse.Event.Wheel = _devices.Wheel;
            wheeled.OnPointerWheel(mouse.Event);
        }

        for (int i = 0; i < _devices.Touches.Count; i++)
        {
            Touch touch = _devices.Touches[i];
            PointerTrack finger = Track(touch.Id);
            Move(finger, touch.Point);
            if (touch.HasBegun)
            {
                Press(finger);
            }

            if (touch.IsLifted)
            {
                Release(finger);
                // Release has already clicked; this only adds the exits, and removing the track
                // lets a later touch with the same id start afresh.
                LetGo(finger);
                _pointers.Remove(finger);
            }
        }
    }

    /// <summary>Buttons that go down over the interface never reach the game.</summary>
    private void TakeMouse()
    {
        for (MouseButton button = MouseButton.Left; button <= MouseButton.Extra; button++)
        {
            if (_devices.WasRawPressed(button))
            {
                _devices.Take(button);
            }
        }
    }

    private PointerTrack Track(int id)
    {
        for (int i = 0; i < _pointers.Count; i++)
        {
            if (_pointers[i].Event.Id == id)
            {
                return _pointers[i];
            }
        }

        var track = new PointerTrack(id);
        // The mouse starts from the present cursor, so a new track doesn't report a jump from the
        // corner as movement.
        track.Event.Point = id == Mouse ? _devices.Pointer : default;
        _pointers.Add(track);
        return track;
    }

    /// <summary>What the pointer moved onto last; nothing once the focus has been moved by keys.</summary>
    private Control? _pointedAt;

    private void Move(PointerTrack pointer, Vector2 point)
    {
        PointerEvent news = pointer.Event;
        news.Movement = point - news.Point;
        news.Point = point;
        Rectangle? over = Hit(point);
        if (over != pointer.Over)
        {
            // Leave needs the old Over, which Enter replaces.
            Leave(pointer, over);
            Enter(pointer, over);
        }

        // Things may move beneath a resting pointer, which brings enters and exits, but only real
        // movement makes something the target that Submit prefers.
        if (news.Movement == Vector2.Zero)
        {
            return;
        }

        if (!pointer.IsDown)
        {
            _pointedAt = Handler<Control>(over);
            _pointedAt?.FollowPointer();
            return;
        }

        // A handler of its own for dragging keeps the press from turning into scrolling. Clearing
        // Click means that the later Release clicks nothing.
        if (!pointer.IsScrolling && pointer.List != null && pointer.Drag == null && IsAlong(pointer.List, point - news.PressPoint))
        {
            // From here on the press belongs to the list; the row only learns that it is let go.
            pointer.IsScrolling = true;
            pointer.Click = null;
            TellUp(pointer);
        }

        if (pointer.IsScrolling)
        {
            if (pointer.List is { IsDestroyed: false })
            {
                pointer.List.OnPointerDrag(news);
            }
        }
        else if (IsThere(pointer.Drag))
        {
            pointer.Drag!.OnPointerDrag(news);
        }
    }

    /// <summary>
    /// Only the way along the list counts: in an upright list, a press at y 100 that reaches 91 is
    /// still a click, and at 90 it scrolls, provided that some of the list is hidden.
    /// </summary>
    private static bool IsAlong(ScrollList list, Vector2 way) =>
        MathF.Abs(list.IsAcross ? way.X : way.Y) >= ScrollThreshold && list.Hidden > 0f;

    private void Press(PointerTrack pointer)
    {
        pointer.IsDown = true;
        pointer.IsScrolling = false;
        pointer.Event.PressPoint = pointer.Event.Point;
        pointer.Pressed = pointer.Over;
        pointer.Down = Handler<IPointerDown>(pointer.Over);
        // Whoever takes the press also hears its end if it can; else the nearest one that handles
        // "up" does.
        pointer.Up = pointer.Down as IPointerUp ?? Handler<IPointerUp>(pointer.Over);
        pointer.Click = Handler<IPointerClick>(pointer.Over);
        pointer.List = Handler<ScrollList>(pointer.Over);
        pointer.Drag = Handler<IPointerDrag>(pointer.Over);
        // A list is dragged through List, after the threshold, and not from the first movement.
        if (pointer.Drag is ScrollList)
        {
            pointer.Drag = null;
        }

        IsFocusSeen = false;
        if (Writing != null && !ReferenceEquals(pointer.Click, Writing))
        {
            StopWriting();
        }

        // Comes before OnPointerDown, so that if the handler opens a screen, the focus given there
        // isn't overwritten.
        if (pointer.Down is Control { CanFocus: true } control)
        {
            SetFocus(control);
        }

        pointer.Down?.OnPointerDown(pointer.Event);
    }

    private void Release(PointerTrack pointer)
    {
        if (!pointer.IsDown)
        {
            return;
        }

        IPointerClick? click = pointer.Click;
        // Sliding from a button onto its label still clicks, because the search upwards from the
        // label ends at the same button; sliding off it doesn't. This is settled before "up" is
        // told, which may change things.
        bool isSame = click != null && IsThere(click) && ReferenceEquals(Handler<IPointerClick>(pointer.Over), click);
        TellUp(pointer);
        pointer.IsDown = pointer.IsScrolling = false;
        pointer.Pressed = null;
        pointer.Down = null;
        pointer.Drag = null;
        pointer.List = null;
        pointer.Click = null;

        // The "up" may have switched it off.
        if (isSame && IsThere(click))
        {
            click!.OnPointerClick(pointer.Event);
        }
    }

    private static void TellUp(PointerTrack pointer)
    {
        IPointerUp? up = pointer.Up;
        // Cleared before the call, so a press that became a scroll isn't told "up" again by
        // Release.
        pointer.Up = null;
        if (up.IsAlive())
        {
            up.OnPointerUp(pointer.Event);
        }
    }

    /// <summary>Ends everything a pointer does, without a click.</summary>
    private void LetGo(PointerTrack pointer)
    {
        // Without it, Release would click whatever still lies under the pointer.
        pointer.Click = null;
        Release(pointer);
        Leave(pointer, null);
    }

    /// <summary>
    /// Tells exits from the old rectangle upwards and stops at the first one that also holds the
    /// next. Moving between two buttons of one panel, only the first button is left, not the panel.
    /// </summary>
    private static void Leave(PointerTrack pointer, Rectangle? next)
    {
        for (Rectangle? at = pointer.Over; at != null; at = at.Above)
        {
            if (next != null && IsWithin(next, at))
            {
                break;
            }

            foreach (Component component in at.Object.ComponentList)
            {
                // Disabled components are told as well; only destroyed ones are passed over.
                if (component is IPointerExit left and Component { IsDestroyed: false })
                {
                    left.OnPointerExit(pointer.Event);
                }
            }
        }
    }

    private void Enter(PointerTrack pointer, Rectangle? over)
    {
        Rectangle? before = pointer.Over;
        pointer.Over = over;
        _entered.Clear();
        // The counterpart of Leave: stops at the first rectangle that already held the pointer.
        // All receivers are gathered before any is told, so the walk is over when handlers run.
        for (Rectangle? at = over; at != null && (before == null || !IsWithin(before, at)); at = at.Above)
        {
            at.Object.GetAll(_entered);
        }

        foreach (IPointerEnter entered in _entered)
        {
            entered.OnPointerEnter(pointer.Event);
        }
    }

    /// <summary>
    /// A rectangle counts as within itself.
    /// </summary>
    private static bool IsWithin(Rectangle inner, Rectangle outer)
    {
        for (Rectangle? at = inner; at != null; at = at.Above)
        {
            if (at == outer)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>The nearest that handles something, from a rectangle upwards.</summary>
    private static T? Handler<T>(Rectangle? from) where T : class
    {
        for (Rectangle? at = from; at != null; at = at.Above)
        {
            foreach (Component component in at.Object.ComponentList)
            {
                // A disabled component is passed over and the search goes on upwards; on one
                // object, the first in its list wins.
                if (component is T handler && component.IsActiveAndEnabled)
                {
                    return handler;
                }
            }
        }

        return null;
    }

    /// <summary>
    /// False for null too, so callers may use the handler after it without another check.
    /// </summary>
    private static bool IsThere(object? handler) => handler is Component { IsDestroyed: false, IsActiveAndEnabled: true };
}
