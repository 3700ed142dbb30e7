/*
 * Lays out and paints the picture that covers an animal's skin. Choose picks the view for a place
 * on the body, and Place turns that place into a pixel. Paint goes the other way: Fill finds the
 * line of sight for each pixel, FindNear gathers the shapes close to it, Look follows it to the
 * body, and ColorAt colours the point found. Fill measures its scale through Place, so both agree
 * only while Place stays linear within a view. Shapes and paints are taken from the animal once,
 * in the constructor.
 */
using System.Numerics;
using Corvane.ContentBuilder.People;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Animals;

/// <summary>
/// What an animal looks like from its right side, its head from the front, and its eyes in all their states. Both halves
/// share it. The eyes lie where those of people do, so that blinking costs nothing.
/// </summary>
internal sealed class AnimalPicture
{
    public enum View
    {
        Side, Front, EyeFront, EyeSide, Mouth,
    }

    private const float Margin = 6f, Pixel = 1.4f, EyeRoom = 2.1f;

    private static readonly PictureArea s_side = new(0, 432, 780, 592), s_front = new(784, 432, 240, 560), s_mouth = new(784, 996, 240, 28);
    private static readonly Color s_tongue = Color.Parse("C0585C"), s_line = Color.Parse("2A2024");

    private readonly Animal _animal;
    private readonly AnimalShape[] _shapes;
    private readonly AnimalShape[] _paints;
    private readonly AnimalShape? _eye;
    private readonly Box _body, _head;

    public AnimalPicture(Animal animal)
    {
        _animal = animal;
        _shapes = [.. animal.Shapes];
        _paints = [.. animal.Painted];
        // The first shape marked as an eye, or null; without one, Choose gives no eye view and
        // Paint skips the eye cells.
        _eye = Array.Find(_shapes, shape => shape.IsEye);
        _body = BoxOf(_shapes);
        _head = BoxOf([.. _shapes.Where(shape => shape.Joint is "head" or "jaw")]);
    }

    public View Choose(Vector3 middle, Vector3 normal, bool isHead, bool isJaw)
    {
        Vector3 p = middle with { X = MathF.Abs(middle.X) };
        // Asked first, so that an upward part of the jaw shows the mouth even when it also faces
        // forward or lies near the eye.
        if (isJaw && normal.Y > 0.35f)
        {
            return View.Mouth;
        }

        bool isFront = normal.Z > 0.55f;
        // The eye's cell reaches 2.1 times its largest measure from the middle, but only places
        // within 1.6 times are sent there. For an eye of 10 that is 16 out of 21, which leaves
        // room for corners that lie further out than the middle.
        if (_eye is { } eye && Vector3.Abs(p - eye.Middle) is var off && MathF.Max(off.X, MathF.Max(off.Y, off.Z)) < eye.Largest * (EyeRoom - 0.5f))
        {
            return isFront ? View.EyeFront : View.EyeSide;
        }

        return isHead && isFront ? View.Front : View.Side;
    }

    /// <summary>The place in the picture, in pixels.</summary>
    public Vector2 Place(View view, Vector3 p)
    {
        // Folds the left half onto the right, so both get the same pixels.
        p.X = MathF.Abs(p.X);
        switch (view)
        {
            case View.Side:
                return Fit(s_side, new Vector2(p.Z, p.Y), new Vector2(_body.Min.Z, _body.Min.Y), new Vector2(_body.Max.Z, _body.Max.Y));
            case View.Front:
                // Starts at 0 because x is folded: half a head fills the area.
                return Fit(s_front, new Vector2(p.X, p.Y), new Vector2(0f, _head.Min.Y), new Vector2(_head.Max.X, _head.Max.Y));
            case View.Mouth:
                // One point serves all places, as the mouth has a single colour.
                return new Vector2(s_mouth.X + s_mouth.Width / 2f, s_mouth.Y + s_mouth.Height / 2f);
            default:
                // Needs an eye, which holds for the views that Choose returns. The place is given
                // in the cell of the resting eyes.
                float room = _eye!.Largest * EyeRoom;
                Vector3 off = p - _eye.Middle;
                return Fit(EyeArea(Eyes.Rest, view), new Vector2(view == View.EyeFront ? off.X : off.Z, off.Y), new Vector2(-room), new Vector2(room));
        }
    }

    public byte[] Paint()
    {
        byte[] pixels = new byte[FaceCells.PictureSize * FaceCells.PictureSize * 4];
        Fill(pixels, s_side, View.Side, Eyes.Rest);
        Fill(pixels, s_front, View.Front, Eyes.Rest);
        Fill(pixels, s_mouth, View.Mouth, Eyes.Rest);
        // Each state of the eyes gets its own pair of pictures, while the rest of the animal is
        // painted once.
        foreach (Eyes eyes in _eye == null ? [] : Enum.GetValues<Eyes>())
        {
            Fill(pixels, EyeArea(eyes, View.EyeFront), View.EyeFront, eyes);
            Fill(pixels, EyeArea(eyes, View.EyeSide), View.EyeSide, eyes);
        }

        return pixels;
    }

    private static PictureArea EyeArea(Eyes eyes, View view)
    {
        PictureArea cell = FaceCells.LidsOf(FaceCells.Of(eyes));
        // The front view takes the left half of the cell, the side view the right half.
        return cell with { X = cell.X + (view == View.EyeFront ? 0 : cell.Width / 2), Width = cell.Width / 2 };
    }

    private static Box BoxOf(AnimalShape[] shapes)
    {
        Box box = Box.Empty;
        foreach (AnimalShape shape in shapes)
        {
            box = box.Grown(Box.Around(shape.Middle, shape.Reach * 2f));
        }

        return box;
    }

    /// <summary>As large as it fits, y up.</summary>
    private static Vector2 Fit(PictureArea area, Vector2 at, Vector2 min, Vector2 max)
    {
        // The smaller of the two scales wins, so nothing is distorted or cut. A body 1200 long and
        // 800 high in the side area has 768 by 580 pixels of room: 0.64 against 0.725, so 0.64 is
        // used, and a point 100 above the centre lands 64 pixels above the area's middle.
        Vector2 room = new Vector2(area.Width, area.Height) - new Vector2(2f * Margin), size = max - min;
        float scale = MathF.Min(room.X / size.X, room.Y / size.Y);
        Vector2 off = (at - (min + max) / 2f) * scale;
        return new Vector2(area.X + area.Width / 2f + off.X, area.Y + area.Height / 2f - off.Y);
    }

    private void Fill(byte[] pixels, PictureArea area, View view, Eyes eyes)
    {
        // What a pixel shows follows from where two known points lie.
        Vector3 from = view is View.EyeFront or View.EyeSide ? _eye!.Middle : _body.Center;
        // Seen from the front, x runs to the right of the picture and the look goes backwards;
        // from the side, z runs to the right and the look goes towards the middle of the body.
        Vector3 right = view is View.Front or View.EyeFront ? Vector3.UnitX : Vector3.UnitZ, inward = view is View.Front or View.EyeFront ? -Vector3.UnitZ : -Vector3.UnitX;
        // Keeps both measured points at positive x, where the folding in Place leaves them alone.
        from.X = MathF.Max(from.X, 200f);
        // The pixels that 10 mm take, with y negative because pictures count downwards. At a scale
        // of 0.64 the step is (6.4, -6.4), so a pixel 64 right of the origin and 32 below it shows
        // a point 100 mm to the right and 50 mm down.
        Vector2 origin = Place(view, from), step = Place(view, from + right * 10f + Vector3.UnitY * 10f) - origin;
        if (view is View.EyeFront or View.EyeSide)
        {
            PictureArea rest = EyeArea(Eyes.Rest, view);
            // Place knows only the resting cell, so the origin moves by the distance to the cell
            // being filled.
            origin += new Vector2(area.X - rest.X, area.Y - rest.Y);
        }

        var near = new List<AnimalShape>();
        for (int y = 0; y < area.Height; y++)
        {
            for (int x = 0; x < area.Width; x++)
            {
                // Pixels whose look passes no shape keep the colour of the first one, so an animal
                // needs at least one shape.
                Color color = view == View.Mouth ? s_tongue : _animal.ColorOf(_shapes[0]);
                if (view != View.Mouth)
                {
                    Vector2 off = new Vector2(area.X + x + 0.5f, area.Y + y + 0.5f) - origin;
                    Vector3 p = from + right * (off.X / step.X * 10f) + Vector3.UnitY * (off.Y / step.Y * 10f);
                    FindNear(p, inward, near);
                    if (near.Count > 0)
                    {
                        // The look starts at x 600 for the side views and at z 900 for the front
                        // ones, whatever depth the point had.
                        color = ColorAt(Look(p with { X = right.X > 0f ? MathF.Abs(p.X) : 600f, Z = right.X > 0f ? 900f : p.Z }, inward, near), near, eyes);
                    }
                }

                int at = ((area.Y + y) * FaceCells.PictureSize + area.X + x) * 4;
                (pixels[at], pixels[at + 1], pixels[at + 2], pixels[at + 3]) = (Byte(color.R), Byte(color.G), Byte(color.B), PersonModel.Cloth);
            }
        }

        // Adding a half rounds to the nearest step: 0.5 becomes 128, and 1 stays at 255.
        static byte Byte(float part) => (byte)(Math.Clamp(part, 0f, 1f) * 255f + 0.5f);
    }

    /// <summary>What a straight look may meet, or pass so close that the edge of a triangle still shows it.</summary>
    private void FindNear(Vector3 p, Vector3 way, List<AnimalShape> near)
    {
        const float Edge = 16f;
        near.Clear();
        foreach (AnimalShape shape in _shapes)
        {
            // Negative means within reach on that axis. A shape that reaches 50 is kept at 60 away
            // (60 - 50 - 16 = -6) and dropped at 70. Depth along the look is left out, as the look
            // passes through all of it.
            Vector3 off = Vector3.Abs(p - shape.Middle) - shape.Reach - new Vector3(Edge);
            if (off.Y < 0f && (way.X != 0f ? off.Z : off.X) < 0f)
            {
                near.Add(shape);
            }
        }
    }

    /// <summary>The first point of the body that a straight look meets, or the one that it passes closest.</summary>
    private static Vector3 Look(Vector3 from, Vector3 way, List<AnimalShape> near)
    {
        Vector3 p = from, closest = from;
        float least = float.MaxValue;
        // Steps as far as the nearest surface is away. It ends at a hit within 0.3 mm, beyond 1800
        // mm or after 40 steps, and the closest point so far is the answer in each case.
        for (int i = 0; i < 40; i++)
        {
            float d = float.MaxValue;
            foreach (AnimalShape shape in near)
            {
                d = MathF.Min(d, shape.Distance(p));
            }

            if (d < least)
            {
                (closest, least) = (p, d);
            }

            if (d < 0.3f || Vector3.Dot(p - from, way) > 1800f)
            {
                break;
            }

            // The least step keeps the walk moving where the distance is tiny or negative.
            p += way * MathF.Max(0.3f, d);
        }

        return closest;
    }

    private Color ColorAt(Vector3 p, List<AnimalShape> near, Eyes eyes)
    {
        AnimalShape nearest = Nearest(p, near, true);
        var brush = new Brush(Pixel) { Color = _animal.ColorOf(nearest) };
        // Painted in the order of the file, so a later paint covers an earlier one.
        foreach (AnimalShape paint in _paints)
        {
            brush.Fill(paint.Distance(p), _animal.ColorOf(paint));
        }

        // The lid is drawn only on the eye itself; resting and surprised eyes stay fully open.
        if (_eye is { } eye && eye.Distance(p) < 2f && nearest.IsEye && eyes is not (Eyes.Rest or Eyes.Surprise))
        {
            // The lid comes down over the eye, with a dark edge.
            float height = (p.Y - eye.Middle.Y) / eye.HalfHeight, edge = eyes is Eyes.Blink or Eyes.Happy ? -0.55f : 0.15f;
            // Eyes are left out here, so the lid takes the colour of the fur around it. Heights
            // count in half heights of the eye: with 10 mm and an edge of -0.55, a point 2 mm
            // above the middle gives (-0.55 - 0.2) * 10 = -7.5, which lies inside the lid.
            Color fur = _animal.ColorOf(Nearest(p, near, false));
            brush.Fill((edge - height) * eye.HalfHeight, new Color(fur.R * 0.88f, fur.G * 0.88f, fur.B * 0.88f));
            brush.Line((height - edge) * eye.HalfHeight, eye.HalfHeight * 0.3f, s_line);
        }

        return brush.Color;
    }

    private static AnimalShape Nearest(Vector3 p, List<AnimalShape> near, bool withEyes)
    {
        // The list must not be empty. If it holds only eyes and those are not wanted, its first
        // shape is returned.
        AnimalShape nearest = near[0];
        float least = float.MaxValue;
        foreach (AnimalShape shape in near)
        {
            if ((withEyes || !shape.IsEye) && shape.Distance(p) is var d && d < least)
            {
                (nearest, least) = (shape, d);
            }
        }

        return nearest;
    }
}
