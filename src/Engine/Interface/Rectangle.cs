using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Interface;

/// <summary>
/// The place of a widget: a rectangle that keeps to its parent's by anchors, or that the parent's layout arranges.
/// It is worked out when somebody reads it, so it is never late. Its own space has the pivot as origin, y upwards.
/// </summary>
public sealed class Rectangle : Transform
{
    private Vector2 _anchorMin = new(0.5f, 0.5f);
    private Vector2 _anchorMax = new(0.5f, 0.5f);
    private Vector2 _pivot = new(0.5f, 0.5f);
    private Vector2 _offset;
    private Vector2 _extent = new(100f, 100f);
    private bool _fitsWidth, _fitsHeight, _isFree;
    private float _grow;
    private Pin _pin;
    private Vector4 _at = new(0f, 0f, 100f, 100f);
    private Vector4 _margins;
    private bool _isWidthStale = true, _isHeightStale = true;
    private bool _isAllStale = true;
    private float _width, _height;
    private float _arrangedLeft, _arrangedBottom;

    /// <summary>The lower left corner of what it keeps to, as shares of the parent.</summary>
    public Vector2 AnchorMin
    {
        get => _anchorMin;
        set => SetShape(ref _anchorMin, value);
    }

    public Vector2 AnchorMax
    {
        get => _anchorMax;
        set => SetShape(ref _anchorMax, value);
    }

    /// <summary>Its origin, as shares of its own size: it turns and grows around it.</summary>
    public Vector2 Pivot
    {
        get => _pivot;
        set => SetShape(ref _pivot, value);
    }

    /// <summary>How far the pivot lies from its place between the anchors.</summary>
    public Vector2 Offset
    {
        get => _offset;
        set
        {
            if (_offset != value)
            {
                _offset = value;
                MarkStale();
            }
        }
    }

    /// <summary>The size in units; where the anchors lie apart, what it has beyond them.</summary>
    public Vector2 Extent
    {
        get => _extent;
        set => SetShape(ref _extent, value);
    }

    /// <summary>Whether it is as wide as its content: a text, or what its layout arranges.</summary>
    public bool FitsWidth
    {
        get => _fitsWidth;
        set => SetShape(ref _fitsWidth, value);
    }

    public bool FitsHeight
    {
        get => _fitsHeight;
        set => SetShape(ref _fitsHeight, value);
    }

    /// <summary>Its share of the room that a layout has left; 0 keeps its own size.</summary>
    public float Grow
    {
        get => _grow;
        set => SetShape(ref _grow, value);
    }

    /// <summary>Whether the parent's layout leaves it alone.</summary>
    public bool IsFree
    {
        get => _isFree;
        set => SetShape(ref _isFree, value);
    }

    [Shorthand]
    public float Width
    {
        get
        {
            if (_isWidthStale)
            {
                ResolveWidth();
            }

            return _width;
        }

        set => Extent = _extent with { X = _extent.X + value - Width };
    }

    [Shorthand]
    public float Height
    {
        get
        {
            if (_isHeightStale)
            {
                ResolveHeight();
            }

            return _height;
        }

        set => Extent = _extent with { Y = _extent.Y + value - Height };
    }

    [Shorthand]
    public Vector2 Size
    {
        get => new(Width, Height);
        set => Extent += value - Size;
    }

    /// <summary>The rectangle in its own space.</summary>
    public Area Area
    {
        get
        {
            Vector2 size = Size;
            return new Area(-_pivot.X * size.X, -_pivot.Y * size.Y, size.X, size.Y);
        }
    }

    /// <summary>The upright rectangle around it on the screen.</summary>
    public Area ScreenArea
    {
        get
        {
            Span<Vector2> corners = stackalloc Vector2[4];
            Corners(corners);
            Vector2 least = Vector2.Min(Vector2.Min(corners[0], corners[1]), Vector2.Min(corners[2], corners[3]));
            Vector2 most = Vector2.Max(Vector2.Max(corners[0], corners[1]), Vector2.Max(corners[2], corners[3]));
            return Area.Between(least, most);
        }
    }

    /// <summary>The corners on the screen: lower left, upper left, upper right, lower right.</summary>
    public void Corners(Span<Vector2> corners)
    {
        Area area = Area;
        corners[0] = ToScreen(new Vector2(area.Left, area.Bottom));
        corners[1] = ToScreen(new Vector2(area.Left, area.Top));
        corners[2] = ToScreen(new Vector2(area.Right, area.Top));
        corners[3] = ToScreen(new Vector2(area.Right, area.Bottom));
    }

    public Vector2 ToScreen(Vector2 own)
    {
        Vector3 point = PointToWorld(new Vector3(own, 0f));
        return new Vector2(point.X, point.Y);
    }

    /// <summary>A point of the screen in this rectangle's own space, however it is turned and scaled.</summary>
    public Vector2 FromScreen(Vector2 point)
    {
        Vector3 own = PointToLocal(new Vector3(point, ToWorld.M43));
        return new Vector2(own.X, own.Y);
    }

    public bool Covers(Vector2 screenPoint) => Area.Contains(FromScreen(screenPoint));

    public Rectangle? Above => Parent as Rectangle;

    /// <summary>The canvas on this object.</summary>
    public Canvas? Canvas { get; internal set; }

    internal Layout? Layout { get; set; }

    internal IMeasured? Content { get; set; }

    internal Group? Group { get; set; }

    internal Clip? Clip { get; set; }

    internal Plate? Plate { get; set; }

    internal List<Graphic> Graphics { get; } = new(1);

    /// <summary>For content files: the point of the parent it keeps to.</summary>
    [Shorthand]
    public Pin Pin
    {
        get => _pin;
        set
        {
            _pin = value;
            Put(value, _at.X, _at.Y, _at.Z, _at.W);
        }
    }

    /// <summary>For content files: the distances from that point, then width and height.</summary>
    [Shorthand]
    public Vector4 At
    {
        get => _at;
        set
        {
            _at = value;
            Put(_pin, value.X, value.Y, value.Z, value.W);
        }
    }

    /// <summary>For content files: fills the parent but for these distances from left, top, right and bottom.</summary>
    [Shorthand]
    public Vector4 Margins
    {
        get => _margins;
        set
        {
            _margins = value;
            Fill(new Edges(value.X, value.Y, value.Z, value.W));
        }
    }

    /// <summary>Keeps to a point of the parent with a distance inwards from it; at the middle, rightwards and upwards.</summary>
    public Rectangle Put(Pin pin, float x, float y, float width, float height)
    {
        Vector2 share = pin.Share();
        AnchorMin = AnchorMax = Pivot = share;
        Offset = new Vector2(share.X == 1f ? -x : x, share.Y == 1f ? -y : y);
        Extent = new Vector2(width, height);
        return this;
    }

    /// <summary>Places it as a plan with the origin in the upper left corner says.</summary>
    public Rectangle Put(float left, float top, float width, float height) => Put(Pin.TopLeft, left, top, width, height);

    /// <summary>Fills the parent but for these distances.</summary>
    public Rectangle Fill(Edges edges = default)
    {
        AnchorMin = Vector2.Zero;
        AnchorMax = Vector2.One;
        Extent = new Vector2(-edges.Across, -edges.Upright);
        Offset = new Vector2(
            Maths.Lerp(edges.Left, -edges.Right, _pivot.X),
            Maths.Lerp(edges.Bottom, -edges.Top, _pivot.Y));
        return this;
    }

    [Shorthand]
    public override Vector3 LocalPosition
    {
        get => new(Place(), base.LocalPosition.Z);
        set
        {
            if (FixedPlace is null)
            {
                base.LocalPosition = value;
                return;
            }

            base.LocalPosition = new Vector3(0f, 0f, value.Z);
            Offset += new Vector2(value.X, value.Y) - Place();
        }
    }

    protected override Matrix4x4 LocalMatrix
    {
        get
        {
            Vector3 place = LocalPosition;
            Vector3 scale = LocalScale * (Canvas is { IsInWorld: true } ? Canvas.UnitInWorld : 1f);
            return Matrix4x4.CreateScale(scale) * Matrix4x4.CreateFromQuaternion(LocalRotation) * Matrix4x4.CreateTranslation(place);
        }
    }

    protected override void OnChildrenChanged()
    {
        // Whoever came may bring sizes from another place.
        RememberSome();
        Reshape();
    }

    protected internal override void OnSwitched()
    {
        if (Above is { } above && (above.Layout != null || above.FitsWidth || above.FitsHeight))
        {
            above.Reshape();
        }
    }

    /// <summary>Forgets the sizes that hang on this rectangle's; they are worked out again when they are read.</summary>
    public void Reshape()
    {
        Rectangle top = this;
        while (top.Above is { } above && (above.Layout != null || above._fitsWidth || above._fitsHeight))
        {
            top = above;
        }

        top.ForgetSize();
        top.MarkStale();
    }

    /// <summary>How wide it wants to be before anybody arranges it.</summary>
    internal float WishedWidth => _fitsWidth && Measured is { } content ? content.ContentWidth : _extent.X;

    internal float WishedHeight => _fitsHeight && Measured is { } content ? content.ContentHeight(Width) : _extent.Y;

    internal void ArrangeAcross(float left, float width)
    {
        RememberSome();
        _arrangedLeft = left;
        _width = width;
        _isWidthStale = false;
    }

    internal void ArrangeUpright(float bottom, float height)
    {
        RememberSome();
        _arrangedBottom = bottom;
        _height = height;
        _isHeightStale = false;
    }

    /// <summary>Whether the parent's layout decides its place.</summary>
    private bool IsArranged => !_isFree && Parent is Rectangle { Layout: not null };

    private IMeasured? Measured => Content ?? Layout;

    /// <summary>Where the pivot stands by anchors or layout alone; nothing for what has no rectangle above it.</summary>
    private Vector2? FixedPlace
    {
        get
        {
            if (Parent is not Rectangle above)
            {
                return Canvas is { IsInWorld: false } ? _pivot * Size : null;
            }

            Area area = above.Area;
            Vector2 corner = new(area.Left, area.Bottom);
            if (IsArranged)
            {
                Vector2 size = Size;
                return corner + new Vector2(_arrangedLeft, _arrangedBottom) + _pivot * size;
            }

            return corner + area.Size * (_anchorMin + (_anchorMax - _anchorMin) * _pivot);
        }
    }

    private Vector2 Place() => FixedPlace is { } place ? place + _offset : new Vector2(base.LocalPosition.X, base.LocalPosition.Y);

    private void ResolveWidth()
    {
        RememberSome();
        Rectangle? above = Above;
        if (above != null && IsArranged)
        {
            above.Layout!.ArrangeAcross(above);
        }

        if (_isWidthStale)
        {
            _width = above == null && Canvas is { IsInWorld: false } canvas ? canvas.ScreenSize.X
                : _fitsWidth && Measured is { } content ? content.ContentWidth
                : (above?.Width ?? 0f) * (_anchorMax.X - _anchorMin.X) + _extent.X;
            _isWidthStale = false;
        }
    }

    private void ResolveHeight()
    {
        RememberSome();
        Rectangle? above = Above;
        if (above != null && IsArranged)
        {
            above.Layout!.ArrangeUpright(above);
        }

        if (_isHeightStale)
        {
            _height = above == null && Canvas is { IsInWorld: false } canvas ? canvas.ScreenSize.Y
                : _fitsHeight && Measured is { } content ? content.ContentHeight(Width)
                : (above?.Height ?? 0f) * (_anchorMax.Y - _anchorMin.Y) + _extent.Y;
            _isHeightStale = false;
        }
    }

    /// <summary>Notes that below this rectangle and all above it some size is known.</summary>
    private void RememberSome()
    {
        for (Rectangle? at = this; at is { _isAllStale: true }; at = at.Above)
        {
            at._isAllStale = false;
        }
    }

    private void ForgetSize()
    {
        if (_isAllStale)
        {
            return;
        }

        _isWidthStale = _isHeightStale = _isAllStale = true;
        foreach (Transform child in Children)
        {
            (child as Rectangle)?.ForgetSize();
        }
    }

    private void SetShape<T>(ref T field, T value) where T : struct, IEquatable<T>
    {
        if (!field.Equals(value))
        {
            field = value;
            Reshape();
        }
    }
}
