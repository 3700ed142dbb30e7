namespace Corvane.Engine.Interface;

/// <summary>Shows a part of something longer. A press that moves turns into scrolling; the wheel scrolls what is under it.</summary>
public sealed class ScrollList : Component, IPointerDrag, IPointerWheel
{
    private const float WheelStep = 140f;
    private const float Slowing = 6f;

    private Rectangle? _content;
    private float _speed;
    private bool _isHeld;

    /// <summary>What is scrolled: a rectangle below this one, as high as its content. By default the first child.</summary>
    public Rectangle? Content
    {
        get => _content ?? (Transform.ChildCount > 0 ? Transform.Children[0] as Rectangle : null);
        set => _content = value;
    }

    /// <summary>Whether it holds a text to read: the stick and the page keys turn it from anywhere on its screen.</summary>
    public bool IsRead { get; set; }

    /// <summary>Whether it scrolls sideways.</summary>
    public bool IsAcross { get; set; }

    /// <summary>Where the view stands: 1 at the top or the left, 0 at the end.</summary>
    public float Position
    {
        get => Hidden > 0f ? 1f - Maths.Clamp01(Scrolled / Hidden) : 1f;
        set
        {
            _speed = 0f;
            Scrolled = (1f - Maths.Clamp01(value)) * Hidden;
        }
    }

    /// <summary>How much of the content doesn't fit.</summary>
    public float Hidden => Content is not { } content ? 0f
        : MathF.Max(0f, IsAcross ? content.Width - View.Width : content.Height - View.Height);

    /// <summary>Moves the view so that a rectangle of the content is seen, with some room around it.</summary>
    public void Show(Rectangle part, float room = 24f)
    {
        Area view = View.ScreenArea;
        Area area = part.ScreenArea.Grow(room);
        float scale = MathF.Max(1e-4f, IsAcross ? view.Width / MathF.Max(1f, View.Width) : view.Height / MathF.Max(1f, View.Height));
        float before = IsAcross ? area.Left - view.Left : view.Top - area.Top;
        float after = IsAcross ? area.Right - view.Right : view.Bottom - area.Bottom;
        if (before < 0f)
        {
            Scrolled += before / scale;
        }
        else if (after > 0f)
        {
            Scrolled += MathF.Min(after, before) / scale;
        }
    }

    /// <summary>Scrolls by units, forwards above 0.</summary>
    public void Scroll(float units)
    {
        _speed = 0f;
        Scrolled += units;
    }

    public void OnPointerWheel(PointerEvent pointer) => Scroll(-pointer.Wheel * WheelStep);

    public void OnPointerDrag(PointerEvent pointer)
    {
        float moved = IsAcross ? -pointer.Movement.X : pointer.Movement.Y;
        Scrolled += moved;
        _isHeld = true;
        float frame = MathF.Max(0.001f, Time.UnscaledFrameTime);
        _speed = Maths.Lerp(_speed, moved / frame, 0.5f);
    }

    protected internal override void OnFrame()
    {
        if (_isHeld || _speed == 0f)
        {
            _isHeld = false;
            return;
        }

        Scrolled += _speed * Time.UnscaledFrameTime;
        _speed = MathF.Abs(_speed) < 20f || Position is 0f or 1f ? 0f : _speed * MathF.Exp(-Slowing * Time.UnscaledFrameTime);
    }

    private Rectangle View => (Rectangle)Transform;

    /// <summary>How far the content moved, 0 at its beginning.</summary>
    private float Scrolled
    {
        get => Content is not { } content ? 0f : IsAcross ? -content.Offset.X : content.Offset.Y;
        set
        {
            if (Content is { } content)
            {
                value = Math.Clamp(value, 0f, Hidden);
                content.Offset = IsAcross ? content.Offset with { X = -value } : content.Offset with { Y = value };
            }
        }
    }
}
