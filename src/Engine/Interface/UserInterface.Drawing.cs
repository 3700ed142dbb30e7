/*
 * Builds the draw list of the interface. Draw sorts the canvases and walks through the rectangles
 * of each one that is seen, letting graphics paint before the children that lie on them; the focus
 * frame comes last on canvases outside the world. Before each walk _isInWorld and _toCanvas are
 * set, and PlaceOf relies on them. Alpha is handed down through the calls, while _shift and the
 * clip are changed on the way down and put back on the way up.
 */
using System.Numerics;

namespace Corvane.Engine.Interface;

public sealed partial class UserInterface
{
    private readonly Painter _painter = new();
    /// <summary>
    /// From the world to the present canvas; identity for canvases on the screen.
    /// </summary>
    private Matrix4x4 _toCanvas;
    private bool _isInWorld;
    /// <summary>
    /// How far pressed plates further up move what is drawn now, in units of the canvas.
    /// </summary>
    private Vector2 _shift;

    /// <summary>Another number has the picture behind menus taken anew: the game has changed beneath them.</summary>
    public int BackdropMoment { get; set; }

    /// <summary>How many pictures of the game were made to stand still until now.</summary>
    public int PicturesHeld { get; internal set; }

    /// <summary>Whether some canvas stands in the world now.</summary>
    public bool HasCanvasInWorld
    {
        get
        {
            foreach (Canvas canvas in _canvases)
            {
                if (canvas is { IsInWorld: true, IsActiveAndEnabled: true })
                {
                    return true;
                }
            }

            return false;
        }
    }

    /// <summary>Makes the list of everything that is seen now, or only of what stands in the world. It stays the same object and is valid until the next call.</summary>
    public DrawList Draw(bool onlyInWorld = false)
    {
        DrawList list = _painter.List;
        list.Clear();
        // Starting over each hour keeps the float fine: just below 3600 its steps are about
        // 0.00024 seconds.
        _painter.Time = (float)(_host.Time.UnscaledNow % 3600.0);
        Sort();
        for (int i = 0; i < _canvases.Count; i++)
        {
            Canvas canvas = _canvases[i];
            if (!canvas.IsActiveAndEnabled || (onlyInWorld && !canvas.IsInWorld) || !IsOn(canvas) || IsTurnedAway(canvas))
            {
                continue;
            }

            var root = (Rectangle)canvas.Transform;
            int first = list.Count;
            _isInWorld = canvas.IsInWorld;
            // In the world, places are taken relative to the canvas, and its own matrix goes along
            // in the CanvasRange. A matrix without an inverse, as with a scale of 0, leaves the
            // identity.
            _toCanvas = _isInWorld && Matrix4x4.Invert(root.ToWorld, out Matrix4x4 inverse) ? inverse : Matrix4x4.Identity;
            Draw(root, AlphaAbove(root), true);
            if (!_isInWorld)
            {
                DrawFocus(canvas);
            }

            // A canvas that drew nothing gets no range.
            if (list.Count > first)
            {
                list.Canvases.Add(new CanvasRange(canvas.Id, first, list.Count - first, _isInWorld, root.ToWorld));
            }
        }

        return list;
    }

    /// <summary>A board in the world has nothing on its back, least of all mirrored letters.</summary>
    private bool IsTurnedAway(Canvas canvas) =>
        canvas is { IsInWorld: true, FacesCamera: false } && _host.Cameras.Main is { } camera
        && Vector3.Dot(camera.View.Position - canvas.Transform.Position, canvas.Transform.Forward) > 0f;

    /// <summary>
    /// Paints a rectangle and then everything below it; alpha is what the groups above have left.
    /// </summary>
    private void Draw(Rectangle rectangle, float alpha, bool isTop = false)
    {
        // A canvas within a canvas has its own turn in the loop over all canvases, and is passed
        // over here unless it is the root of this walk.
        if (!rectangle.Object.IsActive || (!isTop && rectangle.Canvas != null))
        {
            return;
        }

        if (rectangle.Group is { Enabled: true } group)
        {
            // A group of 0.5 below 0.8 gives 0.4, or 0.5 when it ignores what is above.
            alpha = group.Alpha * (group.IgnoresAbove ? 1f : alpha);
        }

        // Ends the whole branch, also for groups further down that ignore what is above.
        if (alpha <= 0.001f)
        {
            return;
        }

        Matrix3x2 place = PlaceOf(rectangle);
        List<Graphic> graphics = rectangle.Graphics;
        for (int i = 0; i < graphics.Count; i++)
        {
            if (graphics[i].IsActiveAndEnabled)
            {
                _painter.Place = place;
                _painter.Alpha = alpha;
                graphics[i].Draw(_painter);
            }
        }

        // What lies on a button goes down with it.
        Vector2 shiftBefore = _shift;
        if (rectangle.Plate is { IsActiveAndEnabled: true } plate && plate.Painted.ContentShift is var shift and not 0f)
        {
            // The shift follows the rectangle's own y axis, scale included: 3 at a scale of 2
            // moves the content by 6. The plate itself has been painted already and isn't moved by
            // it.
            _shift += new Vector2(place.M21, place.M22) * shift;
        }

        int clipBefore = 0;
        Clip? clip = rectangle.Clip is { Enabled: true } ? rectangle.Clip : null;
        if (clip != null)
        {
            Area area = rectangle.Area.Inside(new Edges(-clip.Margin.Left, -clip.Margin.Top, -clip.Margin.Right, -clip.Margin.Bottom));
            // Two opposite corners are brought onto the canvas. Since place was made before the
            // shift, the clip stays where it is while the content moves.
            Area onCanvas = Area.Between(Vector2.Transform(new Vector2(area.Left, area.Bottom), place), Vector2.Transform(new Vector2(area.Right, area.Top), place));
            clipBefore = _painter.EnterClip(onCanvas, clip.Corner);
        }

        int count = rectangle.ChildCount;
        for (int i = 0; i < count; i++)
        {
            if (rectangle.Children[i] is Rectangle child)
            {
                Draw(child, alpha);
            }
        }

        // The siblings that come next must not move along.
        _shift = shiftBefore;
        if (clip != null)
        {
            _painter.LeaveClip(clipBefore);
        }
    }

    private Matrix3x2 PlaceOf(Rectangle rectangle)
    {
        Matrix4x4 place = _isInWorld ? rectangle.ToWorld * _toCanvas : rectangle.ToWorld;
        // Vectors are rows here, so the fourth row holds the offset; depth is dropped.
        return new Matrix3x2(place.M11, place.M12, place.M21, place.M22, place.M41 + _shift.X, place.M42 + _shift.Y);
    }

    /// <summary>The kerb around the control that the keys act on, over everything else of its canvas.</summary>
    private void DrawFocus(Canvas canvas)
    {
        if (!IsFocusSeen || Focused is not { } control || CanvasOf(control.Rectangle) != canvas || control.Rectangle.Plate is { HasOwnFocus: true })
        {
            return;
        }

        Rectangle rectangle = control.Rectangle;
        _painter.Place = PlaceOf(rectangle);
        _painter.Alpha = AlphaAbove(rectangle);
        // Stands for no clip entered, so LeaveClip is called only after an EnterClip.
        int before = -2;
        for (Rectangle? at = rectangle.Above; at != null; at = at.Above)
        {
            if (at.Clip is { Enabled: true } clip)
            {
                // Only the nearest clip above counts, widened so that the frame of a control at
                // its edge isn't cut off.
                before = _painter.EnterClip(at.ScreenArea.Grow(InterfaceStyle.Current.FocusReach), clip.Corner);
                break;
            }
        }

        Area area = rectangle.Area;
        float corner = InterfaceStyle.Current.Corner;
        if (rectangle.Plate is { } plate)
        {
            (area, corner) = plate.Painted.FocusArea;
        }

        InterfaceStyle.Current.DrawFocus(_painter, area, corner);
        if (before != -2)
        {
            _painter.LeaveClip(before);
        }

    }

    private static Canvas? CanvasOf(Rectangle rectangle)
    {
        // Begins with the rectangle itself, so the root of a canvas belongs to that canvas.
        for (Rectangle? at = rectangle; at != null; at = at.Above)
        {
            if (at.Canvas != null)
            {
                return at.Canvas;
            }
        }

        return null;
    }

    /// <summary>
    /// Follows the same rule as the walk, but upwards and without the rectangle's own group. With
    /// 0.5, then 0.8 that ignores what is above, then 0.2, the result is 0.4.
    /// </summary>
    private static float AlphaAbove(Rectangle rectangle)
    {
        float alpha = 1f;
        for (Rectangle? at = rectangle.Above; at != null; at = at.Above)
        {
            if (at.Group is { Enabled: true } group)
            {
                alpha *= group.Alpha;
                if (group.IgnoresAbove)
                {
                    break;
                }
            }
        }

        return alpha;
    }
}
