/*
 * Turns the shapes of a draw list into quads for the card. The first Add walks through a canvas
 * and sends each shape to the method for its kind; that one works out the place in pixels with
 * PlaceOf or ToPixels and appends quads through the other Add overloads, which also open a new
 * batch when shader, clip or texture changes. Quads, batches, clips, unit and height are shared
 * with the rest of the class, so Begin has to run first. A height of 0 means a canvas in the
 * world, where nothing is rounded to whole pixels.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Desktop.Interface;

public sealed unsafe partial class InterfacePainter
{
    /// <summary>Boxes larger than this are painted in pieces, so that only their border costs more than a plain colour.</summary>
    private const float LargeBox = 48f;

    /// <summary>Letters larger than this come from the distance page: there would be no room for them as small pictures.</summary>
    private const float LargestSmallLetter = 72f;

    /// <summary>
    /// How far a glow spreads from a letter, in units of the canvas.
    /// </summary>
    private const float GlowReach = 14f;

    /// <summary>
    /// The members go to the paint shader as plain numbers in Third.X, so their order is part of
    /// what that shader relies on.
    /// </summary>
    private enum PaintKind
    {
        Shadow,
        Brush,
        Kerb,
        Ring,
        Dots,
        Batik,
        Paper,
    }

    /// <summary>A shape's place in pixels: its upper left corner, its steps, its size, and how large a unit is there.</summary>
    private readonly record struct Placed(Vector2 Origin, Vector2 Across, Vector2 Down, Vector2 Size, float Unit, bool IsUpright);

    /// <param name="covered">So many shapes of the list are hidden by later ones.</param>
    private void Add(DrawList list, CanvasRange canvas, int covered = 0)
    {
        // Skips what is hidden: with 12 covered, a canvas of 5 shapes that begins at 10 loses its
        // first two. The clamp leaves canvases above untouched and empties those wholly beneath.
        ReadOnlySpan<Shape> shapes = list.Shapes.Slice(canvas.FirstShape, canvas.ShapeCount)[Math.Clamp(covered - canvas.FirstShape, 0, canvas.ShapeCount)..];
        // The clips of the list are appended again for each canvas, so a shape's number counts
        // from here: after 3 earlier clips, clip 1 becomes 4. Below 0 means no clip.
        int clipBase = _clips.Count;
        foreach (ClipArea clip in list.Clips)
        {
            // Left, bottom, right and top in pixels counted from the lower edge, as the scissor
            // wants them, unlike the quads, which count from the upper edge. Rounded, so that
            // SetClip loses nothing when it cuts them to integers.
            _clips.Add(new Vector4(MathF.Round(clip.Area.Left * _unit), MathF.Round(clip.Area.Bottom * _unit), MathF.Round(clip.Area.Right * _unit), MathF.Round(clip.Area.Top * _unit)));
            _clipCorners.Add(clip.Corner * _unit);
        }

        foreach (ref readonly Shape shape in shapes)
        {
            int clip = shape.Clip < 0 ? -1 : clipBase + shape.Clip;
            switch (shape.Kind)
            {
                case ShapeKind.Box:
                    AddBox(shape, clip);
                    break;
                case ShapeKind.Picture:
                    AddPicture(shape, list.Pictures[shape.Reference], clip);
                    break;
                case ShapeKind.Text:
                    AddText(shape, list.Texts[shape.Reference], clip);
                    break;
                case ShapeKind.Glyph:
                    AddGlyph(shape, clip);
                    break;
                case ShapeKind.Shadow:
                    AddShadow(shape, clip);
                    break;
                case ShapeKind.Kerb:
                    AddKerb(shape, clip);
                    break;
                case ShapeKind.Triangles:
                    AddTriangles(shape, list, clip);
                    break;
                case ShapeKind.Backdrop:
                    AddBackdrop(shape, clip);
                    break;
                case ShapeKind.Held:
                    AddHeld(shape, clip);
                    break;
                default:
                    AddPaint(shape, clip);
                    break;
            }
        }
    }

    /// <summary>
    /// Appends an empty quad and opens a batch when the last one doesn't suit. Texture 0 means that
    /// the quad reads no picture of its own, so it fits a batch with any texture. Fill in the
    /// returned quad before adding another: growing the array moves the quads, and writes through
    /// an older reference would be lost.
    /// </summary>
    private ref Quad Add(QuadShaderKind shader, uint texture, int clip)
    {
        if (_batches.Count == 0 || _batches[^1] is var last && (last.Shader != shader || last.Clip != clip || (texture != 0 && last.Texture != texture)))
        {
            _batches.Add(new QuadBatch(shader, texture, clip, _quadCount));
        }

        if (_quadCount == _quads.Length)
        {
            Array.Resize(ref _quads, _quadCount * 2);
        }

        ref Quad quad = ref _quads[_quadCount++];
        // The array is reused from picture to picture, and callers set just the fields they need.
        quad = default;
        return ref quad;
    }

    /// <summary>
    /// The same for a shape with a place: copies position and colours. The range is the part of the
    /// shape to be painted, in pixels from its own corner, and may reach beyond its size.
    /// </summary>
    private ref Quad Add(QuadShaderKind shader, int clip, in Placed at, in Shape shape, Vector4 range, uint texture = 0)
    {
        ref Quad quad = ref Add(shader, texture, clip);
        quad.Origin = at.Origin;
        quad.Across = at.Across;
        quad.Down = at.Down;
        quad.Size = at.Size;
        quad.Range = range;
        quad.Top = shape.Top;
        quad.Bottom = shape.Bottom;
        quad.Line = shape.Line;
        quad.Behind = shape.Behind;
        return ref quad;
    }

    /// <summary>
    /// Canvases count upwards, pixels downwards: with a unit of 1.5 and a height of 720, (100, 80)
    /// becomes (150, 600). In the world the height is 0, so y is merely negated, and the matrix of
    /// DrawInWorld turns it back.
    /// </summary>
    private Vector2 ToPixels(Vector2 onCanvas) => new(onCanvas.X * _unit, _height - onCanvas.Y * _unit);

    /// <summary>
    /// Splits the shape's matrix into two directions of length 1 and their lengths, which go into
    /// the size. The smaller length decides the unit, by which callers scale radii and line widths.
    /// </summary>
    private Placed PlaceOf(in Shape shape, bool isSharp = true)
    {
        ref readonly Matrix3x2 place = ref shape.Place;
        var across = new Vector2(place.M11, -place.M12);
        var down = new Vector2(-place.M21, place.M22);
        float wide = across.Length();
        float high = down.Length();
        Vector2 corner = ToPixels(Vector2.Transform(new Vector2(shape.Area.Left, shape.Area.Top), place));
        var size = new Vector2(shape.Area.Width * wide, shape.Area.Height * high) * _unit;
        bool isUpright = place.M12 == 0f && place.M21 == 0f;
        if (isUpright && isSharp && _height > 0)
        {
            // On whole pixels, or thin lines are smeared over two.
            Vector2 end = corner + size;
            corner = new Vector2(MathF.Round(corner.X), MathF.Round(corner.Y));
            // Rounds both ends instead of the size, so that shapes with a common edge still meet:
            // from 10.4 to 15.7 becomes 10 to 16. What rounding would swallow keeps its own size
            // up to one pixel, and a size of 0 stays 0.
            size = Vector2.Max(new Vector2(MathF.Round(end.X), MathF.Round(end.Y)) - corner, Vector2.Min(size, Vector2.One));
        }

        // A side scaled to nothing has no direction; a plain axis avoids dividing by 0.
        return new Placed(corner, wide > 0f ? across / wide : Vector2.UnitX, high > 0f ? down / high : Vector2.UnitY, size, _unit * MathF.Min(wide, high), isUpright);
    }

    /// <summary>
    /// The range of a whole shape, widened on all sides by the margin to leave room for soft edges.
    /// </summary>
    private static Vector4 Whole(in Placed at, float margin = 0f) => new(-margin, -margin, at.Size.X + margin, at.Size.Y + margin);

    private static bool IsClear(uint color) => color >> 24 == 0;

    /// <summary>
    /// Chooses the cheapest way to paint a box: plain colour if it is upright without corners or
    /// line, one quad with edges if it is small, otherwise four strips of edge around a plain
    /// middle.
    /// </summary>
    private void AddBox(in Shape shape, int clip)
    {
        Placed at = PlaceOf(shape);
        if (at.Size.X <= 0f || at.Size.Y <= 0f)
        {
            return;
        }

        float largest = MathF.Max(MathF.Max(shape.Corners.X, shape.Corners.Y), MathF.Max(shape.Corners.Z, shape.Corners.W)) * at.Unit;
        float line = IsClear(shape.Line) ? 0f : shape.LineWidth * at.Unit;
        float across = shape.IsAcross ? 1f : 0f;
        if (largest <= 0f && line <= 0f && at.IsUpright)
        {
            Add(QuadShaderKind.Flat, clip, at, shape, Whole(at)).Third.X = across;
            return;
        }

        // No corner may be rounder than half the shorter side.
        float most = MathF.Min(at.Size.X, at.Size.Y) * 0.5f;
        var corners = Vector4.Min(shape.Corners * at.Unit, new Vector4(most));
        float border = MathF.Ceiling(MathF.Max(MathF.Min(largest, most) * 0.42f, line)) + 1.5f;
        float side = MathF.Max(MathF.Min(largest, most), line) + 1.5f;
        // Pieces pay only if a middle remains. A box of 200 by 100 pixels with corners of 10 and a
        // line of 2 has a border of 6.5 and a side of 11.5, so it is cut: strips 11.5 high above
        // and below, and 4 wide at the sides.
        if (MathF.Min(at.Size.X, at.Size.Y) < MathF.Max(LargeBox, 3f * border) || at.Size.Y < 2f * side)
        {
            AddEdge(shape, clip, at, Whole(at, 1f), corners, line, across);
            return;
        }

        // Corners need a square of their radius, sides only the line: the inside is plain colour.
        AddEdge(shape, clip, at, new Vector4(-1f, -1f, at.Size.X + 1f, side), corners, line, across);
        // All pieces keep the place and size of the whole box and differ in range alone, so
        // corners and gradient run on across the cuts.
        AddEdge(shape, clip, at, new Vector4(-1f, at.Size.Y - side, at.Size.X + 1f, at.Size.Y + 1f), corners, line, across);
        float thin = MathF.Ceiling(line + 1.5f);
        AddEdge(shape, clip, at, new Vector4(-1f, side, thin, at.Size.Y - side), corners, line, across);
        AddEdge(shape, clip, at, new Vector4(at.Size.X - thin, side, at.Size.X + 1f, at.Size.Y - side), corners, line, across);
        // A mere frame has nothing to fill.
        if (!IsClear(shape.Top) || !IsClear(shape.Bottom))
        {
            Add(QuadShaderKind.Flat, clip, at, shape, new Vector4(thin, side, at.Size.X - thin, at.Size.Y - side)).Third.X = across;
        }
    }

    /// <summary>
    /// Third.X stays 0 here, which tells a box from letters: those use the same shader with 1, 2 or
    /// 3.
    /// </summary>
    private void AddEdge(in Shape shape, int clip, in Placed at, Vector4 range, Vector4 corners, float line, float across)
    {
        ref Quad quad = ref Add(QuadShaderKind.Edge, clip, at, shape, range);
        quad.First = corners;
        quad.Second = new Vector4(line, 0f, 0f, across);
    }

    private void AddPicture(in Shape shape, Picture picture, int clip)
    {
        uint texture = _pictures.Find(picture);
        // Noted even when there is no texture yet, since a live picture keeps Draw from reusing
        // the resting one.
        _hasLivePicture |= picture is LivePicture;
        if (texture == 0)
        {
            return;
        }

        // Not rounded to whole pixels, unlike boxes.
        Placed at = PlaceOf(shape, false);
        ref Quad quad = ref Add(QuadShaderKind.Picture, clip, at, shape, Whole(at), texture);
        float most = MathF.Min(at.Size.X, at.Size.Y) * 0.5f;
        quad.First = Vector4.Min(shape.Corners * at.Unit, new Vector4(most));
        Vector4 part = picture.Part;
        // The shape shows a part of the picture's own part of the texture: if the picture begins
        // at 0.5 and is 0.5 wide, a shape that wants its right half reads from 0.75, 0.25 wide.
        quad.Second = new Vector4(part.X + shape.First.X * part.Z, part.Y + shape.First.Y * part.W, shape.First.Z * part.Z, shape.First.W * part.W);
        quad.Third = new Vector4(shape.Second.X, shape.Second.Y, 0f, 0f);
    }

    /// <summary>
    /// Shows the piece of the blurred picture that lies right beneath the shape, then lays the
    /// shape's own colours over it. The first quad is therefore white, and the second has to follow
    /// it.
    /// </summary>
    private void AddBackdrop(in Shape shape, int clip)
    {
        Placed at = PlaceOf(shape);
        ref Quad quad = ref Add(QuadShaderKind.Picture, clip, at, shape, Whole(at), _backdrop.Texture);
        quad.Top = quad.Bottom = Color.White.Packed;
        // The texture's place follows from the place in the window. It is read from bottom to top:
        // the window's upper edge is 1, its lower edge 0, hence the negative height.
        quad.Second = new Vector4(at.Origin.X / _width, 1f - at.Origin.Y / _height, at.Size.X / _width, -at.Size.Y / _height);
        Add(QuadShaderKind.Flat, clip, at, shape, Whole(at));
    }

    private void AddHeld(in Shape shape, int clip)
    {
        Placed at = PlaceOf(shape);
        ref Quad quad = ref Add(QuadShaderKind.Picture, clip, at, shape, Whole(at), _held.Texture);
        // The whole picture, read from bottom to top.
        quad.Second = new Vector4(0f, 1f, 1f, -1f);
    }

    private void AddShadow(in Shape shape, int clip)
    {
        Placed at = PlaceOf(shape);
        float blur = shape.First.X * at.Unit;
        // The quad reaches half the blur beyond the shape, or the soft edge would be cut off.
        ref Quad quad = ref Add(QuadShaderKind.Paint, clip, at, shape, Whole(at, blur * 0.5f));
        // The radius grows by a quarter of the blur, up to half the shorter side, and the blur is
        // at least one pixel.
        quad.First = new Vector4(MathF.Min(shape.Corners.X * at.Unit + blur * 0.25f, MathF.Min(at.Size.X, at.Size.Y) * 0.5f), MathF.Max(1f, blur), 0f, 0f);
        quad.Third = new Vector4((float)PaintKind.Shadow, 1f, 0f, 0f);
    }

    private void AddKerb(in Shape shape, int clip)
    {
        Placed at = PlaceOf(shape);
        float width = shape.First.X * at.Unit;
        float corner = MathF.Min(shape.Corners.X * at.Unit, MathF.Min(at.Size.X, at.Size.Y) * 0.5f);
        float stones = shape.First.Y;
        float side = MathF.Max(corner, width) + 1f;
        // Without separate stones a large kerb is cut into four strips and its empty middle isn't
        // painted at all. With a corner of 8 and a width of 3 pixels the side is 9, so this needs
        // a shorter side of at least 22.
        if (stones > 0f || MathF.Min(at.Size.X, at.Size.Y) < 2f * side + 4f)
        {
            Piece(shape, at, Whole(at, 1f));
            return;
        }

        float thin = width + 1.5f;
        Piece(shape, at, new Vector4(-1f, -1f, at.Size.X + 1f, side));
        Piece(shape, at, new Vector4(-1f, at.Size.Y - side, at.Size.X + 1f, at.Size.Y + 1f));
        Piece(shape, at, new Vector4(-1f, side, thin, at.Size.Y - side));
        Piece(shape, at, new Vector4(at.Size.X - thin, side, at.Size.X + 1f, at.Size.Y - side));

        void Piece(in Shape shape, in Placed at, Vector4 range)
        {
            ref Quad quad = ref Add(QuadShaderKind.Paint, clip, at, shape, range);
            quad.First = new Vector4(corner, width, shape.First.Z, stones);
            quad.Third = new Vector4((float)PaintKind.Kerb, at.Unit * 1.5f, 0f, 0f);
            // A kerb that moves is taken out again and kept for DrawWandering, which paints
            // without a clip; a clipped one has to stay in its place.
            if (shape.First.Z != 0f && clip < 0)
            {
                // Stones that wander would spoil the picture of everything that rests.
                _wandering.Add(quad);
                _quadCount--;
                // If the batch began with this very quad, it is empty now and has to go, or a
                // batch without quads would remain.
                if (_batches[^1].First == _quadCount)
                {
                    _batches.RemoveAt(_batches.Count - 1);
                }
            }
        }
    }

    private void AddPaint(in Shape shape, int clip)
    {
        Placed at = PlaceOf(shape, shape.Kind != ShapeKind.Ring);
        Vector4 range = Whole(at, shape.Kind == ShapeKind.Ring ? 1f : 0f);
        if (shape.Kind == ShapeKind.Brush && shape.First.W > 0f)
        {
            // Widens the range downwards by 90 units, beyond the shape's own size.
            range.W += 60f * at.Unit * 1.5f;
        }

        ref Quad quad = ref Add(QuadShaderKind.Paint, clip, at, shape, range);

        // A stroke is made of hairs as thick as in a window 720 pixels high, whatever the window.
        float grain = at.Unit * 1.5f;
        quad.First = shape.First;
        // First and Second hold different things for different kinds: the cases below replace them
        // or bring those parts that are lengths into pixels.
        quad.Second = shape.Corners * at.Unit;
        PaintKind kind;
        switch (shape.Kind)
        {
            case ShapeKind.Brush:
                kind = PaintKind.Brush;
                quad.Second = shape.Second;
                break;
            case ShapeKind.Ring:
                kind = PaintKind.Ring;
                quad.First.Z *= at.Unit;
                break;
            case ShapeKind.Dots:
                kind = PaintKind.Dots;
                quad.First.X *= at.Unit;
                break;
            case ShapeKind.Batik:
                kind = PaintKind.Batik;
                quad.First.X *= at.Unit;
                break;
            // Whatever kind Add doesn't name itself and isn't listed above is painted as paper.
            default:
                kind = PaintKind.Paper;
                quad.First = new Vector4(shape.First.X * at.Unit, shape.First.Y * at.Unit, shape.First.Z, shape.First.W * at.Unit);
                break;
        }

        quad.Third = new Vector4((float)kind, grain, 0f, 0f);
    }

    /// <summary>
    /// Takes the points three by three and leaves out an incomplete rest: 7 points make two
    /// triangles.
    /// </summary>
    private void AddTriangles(in Shape shape, DrawList list, int clip)
    {
        for (int i = 0; i + 2 < shape.Count; i += 3)
        {
            Point a = list.Points[shape.Reference + i];
            Point b = list.Points[shape.Reference + i + 1];
            Point c = list.Points[shape.Reference + i + 2];
            Vector2 origin = ToPixels(Vector2.Transform(a.Place, shape.Place));
            ref Quad quad = ref Add(QuadShaderKind.Flat, 0, clip);
            quad.Origin = origin;
            // The two sides that leave the first point take the place of the quad's directions,
            // with a size of 1, so the unit square spans the triangle.
            quad.Across = ToPixels(Vector2.Transform(b.Place, shape.Place)) - origin;
            quad.Down = ToPixels(Vector2.Transform(c.Place, shape.Place)) - origin;
            quad.Size = Vector2.One;
            quad.Range = new Vector4(0f, 0f, 1f, 1f);
            // Marks a triangle for the flat shader, where boxes have 0 or 1 for the direction of
            // their gradient. Its three corner colours travel in Top, Bottom and Line.
            quad.Third.X = 2f;
            quad.Top = a.Color;
            quad.Bottom = b.Color;
            quad.Line = c.Color;
        }
    }

    /// <summary>
    /// Draws a single sign around the middle of its area. First holds the face, the size and the
    /// width of a rim.
    /// </summary>
    private void AddGlyph(in Shape shape, int clip)
    {
        var face = (TextFace)(int)shape.First.X;
        float size = shape.First.Y;
        Vector2 middle = shape.Area.Center;
        var at = new Vector2(middle.X, middle.Y);
        if (face == TextFace.Icons)
        {
            FontFace font = _interface.Fonts[face];
            // A letter is placed by the beginning of its writing line, so an icon moves left by
            // half its advance and down by half the height of capitals to stand in the middle.
            at -= new Vector2(font.Advance(shape.Reference) * size * 0.5f, font.CapitalHeight * size * 0.5f);
        }

        // With a rim only what lies behind the sign is painted, not the sign itself. First is laid
        // out anew, as AddLetter expects it: glow, rim, depth.
        if (shape.First.Z > 0f)
        {
            Shape rim = shape;
            rim.First = new Vector4(0f, shape.First.Z, 0f, 0f);
            AddLetter(rim, face, shape.Reference, size, at, shape.Top, shape.Bottom, false, clip, false);
            return;
        }

        AddLetter(shape, face, shape.Reference, size, at, shape.Top, shape.Bottom, false, clip, true);
    }

    private void AddText(in Shape shape, TextLayout text, int clip)
    {
        int visible = (int)shape.Second.X;
        bool hasBehind = shape.First != Vector4.Zero;
        // All glows and rims come before all letters, so that none covers the letter beside it.
        // Without any of them the first pass is left out.
        for (int pass = hasBehind ? 0 : 1; pass < 2; pass++)
        {
            int count = 0;
            foreach (ref readonly Letter letter in text.Letters)
            {
                // Letters that don't count are drawn for free: with 3 visible, the loop ends at
                // the fourth that counts.
                if (letter.IsCounted && count++ >= visible)
                {
                    break;
                }

                if (letter.Size <= 0f || !letter.IsDrawn)
                {
                    continue;
                }

                uint top = shape.Top;
                uint bottom = shape.Bottom;
                // A letter's own colour replaces the gradient unless Second.Y forbids it, and
                // takes over the transparency of the text.
                if (letter.Color != 0 && shape.Second.Y == 0f)
                {
                    top = bottom = Fade(letter.Color, shape.Top);
                }

                var at = new Vector2(shape.Area.Left + letter.X, shape.Area.Bottom - letter.Baseline);
                AddLetter(shape, letter.Face, letter.Glyph, letter.Size, at, top, bottom, letter.IsSlanted, clip, pass == 1);
            }
        }
    }

    /// <summary>One letter with the beginning of its writing line at a place; either itself, or what lies behind it.</summary>
    private void AddLetter(in Shape shape, TextFace face, int glyph, float size, Vector2 at, uint top, uint bottom, bool isSlanted, int clip, bool isFront)
    {
        ref readonly Matrix3x2 place = ref shape.Place;
        float pixels = size * _unit;
        // Moving is allowed, but no turning, scaling or slanting: the small pictures fit the
        // pixels exactly and would blur.
        bool isStill = place is { M11: 1f, M12: 0f, M21: 0f, M22: 1f } && !isSlanted && _height > 0;
        if (isFront && isStill && face is not (TextFace.Lettering or TextFace.Signs) && pixels <= LargestSmallLetter)
        {
            AddSmallLetter(face, glyph, pixels, ToPixels(Vector2.Transform(at, place)), top, bottom, clip);
            return;
        }

        // The distance page serves whatever is turned, large or behind. A letter missing there is
        // enlarged from its small picture; its rim or glow is left out.
        if (!_letters.Find(face, glyph, out AtlasLetter letter))
        {
            if (isFront)
            {
                AddScaledLetter(shape, face, glyph, size, at, top, bottom, clip);
            }

            return;
        }

        var across = new Vector2(place.M11, -place.M12);
        var down = new Vector2(-place.M21, place.M22);
        if (isSlanted)
        {
            // Going down also leads left by a fifth, so the tops lean to the right.
            down -= across * 0.2f;
        }

        // The lower bound keeps the divisions below finite when a letter is scaled to nothing.
        float scale = MathF.Max(1e-4f, MathF.Min(across.Length(), down.Length()));
        // Texels for each pixel on the window: a letter stored at a scale of 64 and shown at 128
        // pixels has 0.5.
        float texels = letter.Scale / (pixels * scale);
        float unit = _unit * scale;
        Vector2 origin = ToPixels(Vector2.Transform(at, place));
        float glow = isFront ? 0f : shape.First.X;
        float rim = isFront ? 0f : shape.First.Y * unit;
        float depth = isFront ? 0f : shape.First.Z * unit;
        float reach = glow > 0f ? GlowReach * unit : 0f;
        float room = LetterAtlas.RoomOf(face) / texels;
        // The page leaves room around each letter; all of it that neither glow nor rim needs is
        // cut away, but for 1.5 pixels of soft edge.
        float margin = room - 1.5f - MathF.Max(reach, rim);
        ref Quad quad = ref Add(QuadShaderKind.Edge, 0, clip);
        quad.Across = across / scale;
        quad.Down = down / scale;
        quad.Origin = origin - quad.Across * (letter.OriginX / texels) - quad.Down * (letter.OriginY / texels);
        quad.Size = new Vector2(letter.Width, letter.Height) / texels;
        // The depth is added to the right and lower sides alone.
        quad.Range = new Vector4(margin, margin, quad.Size.X - margin + depth, quad.Size.Y - margin + depth);
        // Packs two numbers into one: rim in eighths of a pixel times 64, plus depth. A rim of 2.5
        // and a depth of 3 make 20 * 64 + 3 = 1283. Depth ends at 63, or it would spill into the
        // rim.
        quad.First = new Vector4(letter.Left, letter.Top, texels, MathF.Floor(rim * 8f) * 64f + MathF.Min(depth, 63f));
        // Half a texel inwards on each side, so that linear filtering doesn't reach into
        // neighbours.
        quad.Second = new Vector4(
            (letter.Left + 0.5f) / _letters.Width, (letter.Top + 0.5f) / _letters.Height,
            (letter.Left + letter.Width - 0.5f) / _letters.Width, (letter.Top + letter.Height - 0.5f) / _letters.Height);

        // A gradient runs from the upper edge of the capitals to the writing line; over signs from edge to edge.
        float capitals = face == TextFace.Signs ? quad.Size.Y - 2f * room : _interface.Fonts[face].CapitalHeight * pixels * scale;
        float start = face == TextFace.Signs ? room : letter.OriginY / texels - capitals;
        // 2 is the letter itself, 3 what lies behind it.
        quad.Third = new Vector4(isFront ? 2f : 3f, reach, start, capitals);
        quad.Top = top;
        quad.Bottom = bottom;
        quad.Line = shape.Line;
        quad.Behind = shape.Behind;
    }

    private void AddSmallLetter(TextFace face, int glyph, float size, Vector2 at, uint top, uint bottom, int clip)
    {
        GlyphPage.Slot slot = _glyphs.Find(face, glyph, size, at.X, out int pixel);
        // Either a blank or a letter without room; in the latter case Draw begins the page anew
        // and adds everything again.
        if (slot.Width == 0)
        {
            return;
        }

        ref Quad quad = ref Add(QuadShaderKind.Edge, 0, clip);
        // Sideways the letter keeps its quarter of a pixel, which is painted into the slot; the
        // writing line goes to a whole one.
        quad.Origin = new Vector2(pixel + slot.X, MathF.Round(at.Y) + slot.Y);
        quad.Across = Vector2.UnitX;
        quad.Down = Vector2.UnitY;
        quad.Size = new Vector2(slot.Width, slot.Height);
        quad.Range = new Vector4(0f, 0f, slot.Width, slot.Height);
        quad.Second = slot.Part;
        quad.Third = new Vector4(1f, 0f, 0f, slot.Height);
        quad.Top = top;
        quad.Bottom = bottom;
    }

    /// <summary>A letter that the distance page doesn't have: its small picture, enlarged.</summary>
    private void AddScaledLetter(in Shape shape, TextFace face, int glyph, float size, Vector2 at, uint top, uint bottom, int clip)
    {
        if (face is TextFace.Signs)
        {
            return;
        }

        // A letter of 144 pixels is painted at 72 and drawn twice as large; below the limit the
        // factor is 1 and just the shape's own matrix works on it.
        float painted = MathF.Min(size * _unit, LargestSmallLetter);
        GlyphPage.Slot slot = _glyphs.Find(face, glyph, painted, 0f, out _);
        ref readonly Matrix3x2 place = ref shape.Place;
        float grown = size * _unit / painted;
        ref Quad quad = ref Add(QuadShaderKind.Edge, 0, clip);
        quad.Across = new Vector2(place.M11, -place.M12) * grown;
        quad.Down = new Vector2(-place.M21, place.M22) * grown;
        quad.Origin = ToPixels(Vector2.Transform(at, place)) + quad.Across * slot.X + quad.Down * slot.Y;
        quad.Size = new Vector2(slot.Width, slot.Height);
        quad.Range = new Vector4(0f, 0f, slot.Width, slot.Height);
        quad.Second = slot.Part;
        quad.Third = new Vector4(1f, 0f, 0f, slot.Height);
        quad.Top = top;
        quad.Bottom = bottom;
    }

    /// <summary>A colour of its own, as visible as the text around it.</summary>
    private static uint Fade(uint color, uint like) => (color & 0xFFFFFF) | ((color >> 24) * (like >> 24) / 255 << 24);
}
