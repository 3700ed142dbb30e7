using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Bounds = Corvane.Engine.Box;

namespace Corvane.ContentBuilder.Town;

/// <summary>
/// Collects faces, sorted by material, and cuts them into pieces small enough to carry baked light in their corners.
/// Corners are given counter-clockwise as the viewer sees them, in the space of <see cref="Pose"/>.
/// </summary>
public sealed class MeshBuilder(Detail detail = Detail.Near)
{
    private const int LargestMesh = 65000;

    private readonly Dictionary<string, Batch> _batches = [];
    private bool _isInVeil;

    public Detail Detail { get; } = detail;

    public bool Near => Detail == Detail.Near;

    public bool Far => Detail == Detail.Far;

    public Pose Pose { get; set; } = Pose.None;

    /// <summary>Height of the ground at the thing being built: walls are darker towards it.</summary>
    public float Ground { get; set; }

    /// <summary>The longest edge of a face; longer ones are cut.</summary>
    public float Step { get; set; } = detail == Detail.Near ? 1.1f : detail == Detail.Middle ? 2.8f : 30f;

    /// <summary>The lamps that belong to what was built, in the world's own space.</summary>
    public List<Lamp> Lamps { get; } = [];

    /// <summary>Colours and dims the lamps that belong to the street.</summary>
    public Vector3 StreetLight { get; init; } = Vector3.One;

    public void Light(LampKind kind, Vector3 local) => Lamps.Add(new Lamp(kind, Pose.Point(local), StreetLight));

    /// <summary>A lamp with a colour of its own.</summary>
    public void Light(LampKind kind, Vector3 local, Vector3 tint) => Lamps.Add(new Lamp(kind, Pose.Point(local), tint));

    /// <summary>What stops people and things, where the shape of the ground plan alone won't do.</summary>
    public List<CollisionBox> Solids { get; } = [];

    public void Solid(Vector3 min, Vector3 max, GroundKind ground = GroundKind.Tiles)
    {
        if (Near)
        {
            (_isInVeil ? Furniture : Solids).Add(new CollisionBox(Pose.Point((min + max) / 2f), (max - min) / 2f, Pose.Yaw, ground));
        }
    }

    /// <summary>What stops people and things, but not the camera, since it may vanish: see <see cref="Veil"/>.</summary>
    public List<CollisionBox> Furniture { get; } = [];

    /// <summary>What stops people only, since they look over it.</summary>
    public List<CollisionBox> Fences { get; } = [];

    public void Fence(Vector3 min, Vector3 max)
    {
        if (Near)
        {
            Fences.Add(new CollisionBox(Pose.Point((min + max) / 2f), (max - min) / 2f, Pose.Yaw, GroundKind.Metal));
        }
    }

    /// <summary>Open shop fronts: one sees through them, but neither people nor the camera go in.</summary>
    public List<CollisionBox> Fronts { get; } = [];

    public void Front(Vector3 min, Vector3 max)
    {
        if (Near)
        {
            Fronts.Add(new CollisionBox(Pose.Point((min + max) / 2f), (max - min) / 2f, Pose.Yaw, GroundKind.Tiles));
        }
    }

    /// <summary>What the picture leaves out as a whole where it would hide the player. In pairs: all of the thing, then a part that hides.</summary>
    public List<CollisionBox> Veils { get; } = [];

    /// <summary>Builds something that may come between the camera and the player.</summary>
    /// <param name="slim">What is nearer than this to the middle counts as a post of its own: one sees past it, under a crown or a parasol.</param>
    /// <param name="before">Free space that belongs to it before its front: whatever ends there is its own, and no wall that has to stay.</param>
    /// <param name="ground">Grass for what grows: a crown may reach into a house, which stays whole.</param>
    public void Veil(Action build, float slim = 0f, float before = 0f, GroundKind ground = GroundKind.Tiles)
    {
        if (!Near || _isInVeil)
        {
            build();
            return;
        }

        _isInVeil = true;
        Pose pose = Pose;
        Dictionary<string, int> counts = _batches.ToDictionary(b => b.Key, b => b.Value.Vertices.Count);
        build();
        _isInVeil = false;
        Bounds whole = Bounds.Empty, wide = Bounds.Empty, post = Bounds.Empty;
        foreach ((string material, Batch batch) in _batches)
        {
            for (int i = counts.GetValueOrDefault(material); i < batch.Vertices.Count; i++)
            {
                Vector3 at = pose.Local(batch.Vertices[i].Position);
                whole = whole.Grown(at);
                if (Maths.Level(at).Length() < slim)
                {
                    post = post.Grown(at);
                }
                else
                {
                    wide = wide.Grown(at);
                }
            }
        }

        if (!post.IsEmpty && !wide.IsEmpty)
        {
            // A trunk has corners at its ends only, and its upper end belongs to the crown.
            post = post.Min.Y < wide.Min.Y ? post with { Max = post.Max with { Y = wide.Min.Y } } : Bounds.Empty;
        }

        // What stands in the ground leaves the ground where it is.
        whole = whole with { Min = whole.Min with { Y = MathF.Max(whole.Min.Y, 0f), Z = whole.Min.Z - before } };
        foreach (Bounds hiding in (ReadOnlySpan<Bounds>)[wide, post])
        {
            if (!hiding.IsEmpty)
            {
                Veils.Add(new CollisionBox(pose.Point(whole.Center), whole.Size / 2f, pose.Yaw, ground));
                Veils.Add(new CollisionBox(pose.Point(hiding.Center), hiding.Size / 2f, pose.Yaw, GroundKind.Tiles));
            }
        }
    }

    /// <summary>Wares that stand before a shop leave the picture as a whole, with whatever else stands on that piece of pavement.</summary>
    /// <param name="min">Of all that vanishes.</param>
    /// <param name="from">Of what stops people, but not the camera.</param>
    public void VeilWares(Vector3 min, Vector3 max, Vector3 from, Vector3 to)
    {
        if (Near)
        {
            var wares = new CollisionBox(Pose.Point((min + max) / 2f), (max - min) / 2f, Pose.Yaw, GroundKind.Tiles);
            Veils.AddRange([wares, wares]);
            Furniture.Add(new CollisionBox(Pose.Point((from + to) / 2f), (to - from) / 2f, Pose.Yaw, GroundKind.Wood));
        }
    }

    /// <summary>A roof over open ground, through which no rain falls. It never leaves the picture: what would hide the player lies far below.</summary>
    public void Roof(Vector3 min, Vector3 max)
    {
        const float Below = -900f;
        if (Near)
        {
            Veils.Add(new CollisionBox(Pose.Point((min + max) / 2f), (max - min) / 2f, Pose.Yaw, GroundKind.Tiles));
            Veils.Add(new CollisionBox(Pose.Point(new Vector3(0f, Below, 0f)), Vector3.Zero, Pose.Yaw, GroundKind.Tiles));
        }
    }

    /// <summary>Builds something that also vanishes with another, given by its place in <see cref="Veils"/>: no post stays without its roof.</summary>
    public void VeilWith(int other, Action build)
    {
        int first = Veils.Count;
        Veil(build);
        if (Veils.Count > first)
        {
            Veils.Add(Veils[first]);
            Veils.Add(Veils[other]);
        }
    }

    /// <summary>Builds something that hides nobody by itself, but would hang in the air without the other.</summary>
    public void HangFrom(int other, Action build)
    {
        int first = Veils.Count;
        Veil(build);
        if (Veils.Count > first)
        {
            Veils[first + 1] = Veils[other];
        }
    }

    public int TriangleCount => _batches.Values.Sum(b => b.Indices.Count / 3);

    public bool IsEmpty => _batches.Count == 0;

    /// <summary>A flat face whose texture lies on it by the metre.</summary>
    public void Quad(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d, float step = 0f)
    {
        Vector3 normal = Normal(a, b, d);
        if (normal == Vector3.Zero)
        {
            normal = Normal(b, c, d);
        }

        if (paint.Span <= 0f)
        {
            Fill(paint, a, b, c, d, normal, Sheet.Plain, Sheet.Plain, Sheet.Plain, Sheet.Plain, step);
            return;
        }

        Fill(paint, a, b, c, d, normal, Laid(a, normal, paint.Span), Laid(b, normal, paint.Span), Laid(c, normal, paint.Span), Laid(d, normal, paint.Span), step);
    }

    /// <summary>A flat face that shows a cell of the sheet, upright: a is its lower left corner.</summary>
    public void Picture(Paint paint, SheetCell cell, Vector3 a, Vector3 b, Vector3 c, Vector3 d, float step = 0f, float from = 0f, float to = 1f) =>
        Fill(paint, a, b, c, d, Normal(a, b, d), cell.At(from, 1f), cell.At(to, 1f), cell.At(to, 0f), cell.At(from, 0f), step);

    /// <summary>A piece of a round surface, with a shading direction for each corner.</summary>
    public void Smooth(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 normalA, Vector3 normalB, Vector3 normalC, Vector3 normalD)
    {
        Batch batch = BatchOf(paint.Material);
        int first = batch.Vertices.Count;
        batch.Add(Vertex(paint, a, normalA, Sheet.Plain));
        batch.Add(Vertex(paint, b, normalB, Sheet.Plain));
        batch.Add(Vertex(paint, c, normalC, Sheet.Plain));
        batch.Add(Vertex(paint, d, normalD, Sheet.Plain));
        batch.Face(first, first + 1, first + 2);
        batch.Face(first, first + 2, first + 3);
    }

    /// <summary>A face with texture coordinates of its own for each corner.</summary>
    public void Mapped(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector2 uvA, Vector2 uvB, Vector2 uvC, Vector2 uvD, float step = 0f) =>
        Fill(paint, a, b, c, d, Normal(a, b, d), uvA, uvB, uvC, uvD, step);

    /// <summary>
    /// A roller shutter that is open by day. Each corner's glow tells how far it lies below the upper edge, from 0 to 1:
    /// so the shader lets the shutter down from above.
    /// </summary>
    /// <param name="from">How high this part of it begins, and where it ends, both as shares of the whole.</param>
    public void Shutter(Color color, SheetCell cell, Vector3 low, Vector3 high, float from = 0f, float to = 1f)
    {
        var paint = new Paint(Paint.Closing, color);
        Batch batch = BatchOf(paint.Material);
        int first = batch.Vertices.Count;
        batch.Add(Vertex(paint.Lit(1f - from), low, -Vector3.UnitZ, cell.At(0f, 1f)));
        batch.Add(Vertex(paint.Lit(1f - from), high with { Y = low.Y }, -Vector3.UnitZ, cell.At(1f, 1f)));
        batch.Add(Vertex(paint.Lit(1f - to), high, -Vector3.UnitZ, cell.At(1f, 0f)));
        batch.Add(Vertex(paint.Lit(1f - to), low with { Y = high.Y }, -Vector3.UnitZ, cell.At(0f, 0f)));
        batch.Face(first, first + 1, first + 2);
        batch.Face(first, first + 2, first + 3);
    }

    /// <summary>Only the disc of a square picture, which looks along −Z: its corners would show.</summary>
    public void Dial(Paint paint, SheetCell cell, Vector3 middle, float radius)
    {
        // Its rim may lie in the shade of a frame, which must not reach to the middle.
        const int Parts = 20;
        const float Inner = 0.84f, Cut = 0.48f;
        Batch batch = BatchOf(paint.Material);
        int first = batch.Vertices.Count;
        batch.Add(Vertex(paint, middle, -Vector3.UnitZ, cell.At(0.5f, 0.5f)));
        for (int i = 0; i < Parts; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / Parts);
            foreach (float share in (ReadOnlySpan<float>)[Inner, 1f])
            {
                batch.Add(Vertex(paint, middle + new Vector3(sin, cos, 0f) * radius * share, -Vector3.UnitZ, cell.At(0.5f + Cut * share * sin, 0.5f - Cut * share * cos)));
            }

            int near = first + 1 + i * 2, next = first + 1 + (i + 1) % Parts * 2;
            batch.Face(first, next, near);
            batch.Face(near, next, next + 1);
            batch.Face(near, next + 1, near + 1);
        }
    }

    public void Triangle(Paint paint, Vector3 a, Vector3 b, Vector3 c)
    {
        Vector3 normal = Normal(a, b, c);
        Batch batch = BatchOf(paint.Material);
        bool laid = paint.Span > 0f;
        int first = batch.Vertices.Count;
        batch.Add(Vertex(paint, a, normal, laid ? Laid(a, normal, paint.Span) : Sheet.Plain));
        batch.Add(Vertex(paint, b, normal, laid ? Laid(b, normal, paint.Span) : Sheet.Plain));
        batch.Add(Vertex(paint, c, normal, laid ? Laid(c, normal, paint.Span) : Sheet.Plain));
        batch.Face(first, first + 1, first + 2);
    }

    /// <summary>A small face with a shading direction and a brightness of its own.</summary>
    public void Leaf(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 shading, float shade, LeafShape shape = LeafShape.Whole)
    {
        // Places far off the sheet tell the shader where on a twig or blossom it is.
        Vector2 middle = new((float)shape);
        (Vector2 start, Vector2 left, Vector2 tip, Vector2 right) = shape == LeafShape.Whole ? (Sheet.Plain, Sheet.Plain, Sheet.Plain, Sheet.Plain)
            : (middle + new Vector2(-1f, -1f), middle + new Vector2(-1f, 1f), middle + new Vector2(1f, 1f), middle + new Vector2(1f, -1f));
        Batch batch = BatchOf(paint.Material);
        int first = batch.Vertices.Count;
        Paint shaded = paint.Shaded(shade);
        batch.Add(Vertex(shaded, a, shading, start));
        batch.Add(Vertex(shaded, b, shading, left));
        batch.Add(Vertex(shaded, c, shading, tip));
        batch.Add(Vertex(shaded, d, shading, right));
        batch.Face(first, first + 1, first + 2);
        batch.Face(first, first + 2, first + 3);
    }

    /// <summary>Cloth and other thin things: seen from both sides, the second one a little darker.</summary>
    public void Cloth(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d, float step = 50f)
    {
        Quad(paint, a, b, c, d, step);
        if (!Far)
        {
            Vector3 behind = Normal(a, b, d) * -0.008f;
            Quad(paint.Shaded(0.85f), b + behind, a + behind, d + behind, c + behind, step);
        }
    }

    /// <summary>A box along the axes of the pose. A bevel turns its outer edges into narrow, lighter faces.</summary>
    public void Box(Paint paint, Vector3 min, Vector3 max, Sides sides = Sides.All, float bevel = 0f)
    {
        if (!Near || bevel < 0.016f)
        {
            bevel = 0f;
        }

        bool onWall = (sides & Sides.Back) == 0;
        float left = min.X, right = max.X, low = min.Y, high = max.Y, front = min.Z, back = max.Z;
        float x0 = left + ((sides & Sides.Left) != 0 ? bevel : 0f);
        float x1 = right - ((sides & Sides.Right) != 0 ? bevel : 0f);
        float y0 = low + (onWall && (sides & Sides.Bottom) != 0 ? bevel : 0f);
        float y1 = high - ((sides & Sides.Top) != 0 ? bevel : 0f);
        float z0 = front + ((sides & Sides.Front) != 0 ? bevel : 0f);
        float z1 = back - (onWall ? 0f : bevel);
        if ((sides & Sides.Front) != 0)
        {
            Quad(paint, new(x0, y0, front), new(x1, y0, front), new(x1, y1, front), new(x0, y1, front));
        }

        if ((sides & Sides.Back) != 0)
        {
            Quad(paint, new(x1, y0, back), new(x0, y0, back), new(x0, y1, back), new(x1, y1, back));
        }

        if ((sides & Sides.Left) != 0)
        {
            Quad(paint, new(left, y0, z1), new(left, y0, z0), new(left, y1, z0), new(left, y1, z1));
        }

        if ((sides & Sides.Right) != 0)
        {
            Quad(paint, new(right, y0, z0), new(right, y0, z1), new(right, y1, z1), new(right, y1, z0));
        }

        if ((sides & Sides.Top) != 0)
        {
            Quad(paint, new(x0, high, z0), new(x1, high, z0), new(x1, high, z1), new(x0, high, z1));
        }

        if ((sides & Sides.Bottom) != 0)
        {
            Quad(paint, new(x0, low, z1), new(x1, low, z1), new(x1, low, z0), new(x0, low, z0));
        }

        if (bevel > 0f)
        {
            Paint edge = paint.Shaded(1.1f);
            Quad(edge, new(x0, y1, front), new(x1, y1, front), new(x1, high, z0), new(x0, high, z0), 50f);
            Quad(edge, new(left, y0, z0), new(x0, y0, front), new(x0, y1, front), new(left, y1, z0), 50f);
            Quad(edge, new(x1, y0, front), new(right, y0, z0), new(right, y1, z0), new(x1, y1, front), 50f);
            if (onWall)
            {
                return;
            }

            Quad(edge, new(right, y0, z1), new(x1, y0, back), new(x1, y1, back), new(right, y1, z1), 50f);
            Quad(edge, new(x0, y0, back), new(left, y0, z1), new(left, y1, z1), new(x0, y1, back), 50f);
            Quad(edge, new(x1, y1, back), new(x0, y1, back), new(x0, high, z1), new(x1, high, z1), 50f);
            Quad(edge, new(left, y1, z1), new(left, y1, z0), new(x0, high, z0), new(x0, high, z1), 50f);
            Quad(edge, new(right, y1, z0), new(right, y1, z1), new(x1, high, z1), new(x1, high, z0), 50f);
        }
    }

    /// <summary>
    /// A round bar, smoothly shaded; its ends stay open unless caps are asked for. Whoever looks into a pot sees its
    /// <paramref name="inside"/>.
    /// </summary>
    public void Tube(Paint paint, Vector3 from, Vector3 to, float radius, float radiusTo, int sides = 8, bool cap = false, bool inside = false)
    {
        // Nobody sees from below what stands lower than his eyes.
        const float Eyes = 1.5f, Upright = 0.9f;
        if (!Near)
        {
            sides = Math.Max(3, sides / 2);
        }

        Vector3 axis = Maths.Normalize(to - from);
        Vector3 side = Maths.Normalize(Vector3.Cross(MathF.Abs(axis.Y) > 0.9f ? Vector3.UnitX : Vector3.UnitY, axis));
        Vector3 up = Vector3.Cross(axis, side);
        Batch batch = BatchOf(paint.Material);
        float length = (to - from).Length();
        int rings = Math.Clamp((int)MathF.Ceiling(length / (Step * 1.6f)), 1, 40);
        int first = batch.Vertices.Count;
        Vector2 slope = Vector2.Normalize(new Vector2(length, radius - radiusTo)) * (inside ? -1f : 1f);
        for (int ring = 0; ring <= rings; ring++)
        {
            float t = ring / (float)rings;
            Vector3 middle = Vector3.Lerp(from, to, t);
            float r = radius + (radiusTo - radius) * t;
            for (int i = 0; i <= sides; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / sides);
                Vector3 out1 = side * cos + up * sin;
                Vector2 uv = paint.Span > 0f ? new Vector2(i / (float)sides * MathF.Max(1f, MathF.Round(MathF.Tau * radius / paint.Span)), t * length / paint.Span) : Sheet.Plain;
                batch.Add(Vertex(paint, middle + out1 * r, out1 * slope.X + axis * slope.Y, uv));
            }
        }

        int row = sides + 1;
        for (int ring = 0; ring < rings; ring++)
        {
            for (int i = 0; i < sides; i++)
            {
                int a = first + ring * row + i, next = inside ? a + row : a + 1, above = inside ? a + 1 : a + row;
                batch.Face(a, above, a + row + 1);
                batch.Face(a, a + row + 1, next);
            }
        }

        if (cap)
        {
            Disc(paint, to, axis, radiusTo, sides);
            if (Near && (axis.Y < Upright || from.Y > Eyes))
            {
                Disc(paint, from, -axis, radius, sides);
            }
        }
    }

    /// <summary>A tube with a bend in it, grown in one piece: two would show a joint there.</summary>
    public void Trunk(Paint paint, (Vector3 At, float Radius) foot, (Vector3 At, float Radius) bend, (Vector3 At, float Radius) top, int sides)
    {
        sides = Near ? sides : Math.Max(3, sides / 2);
        Vector3 axis = Maths.Normalize(top.At - foot.At), side = Maths.Normalize(Vector3.Cross(Vector3.UnitX, axis)), up = Vector3.Cross(axis, side);
        int half = Math.Clamp((int)MathF.Ceiling((bend.At - foot.At).Length() / (Step * 1.6f)), 2, 20), row = sides + 1;
        Batch batch = BatchOf(paint.Material);
        int first = batch.Vertices.Count;
        for (int ring = 0; ring <= half * 2; ring++)
        {
            // A curve through the bend.
            float t = ring / (half * 2f);
            float ofFoot = (1f - t) * (1f - 2f * t), ofBend = 4f * t * (1f - t), ofTop = t * (2f * t - 1f);
            Vector3 middle = foot.At * ofFoot + bend.At * ofBend + top.At * ofTop;
            float radius = foot.Radius * ofFoot + bend.Radius * ofBend + top.Radius * ofTop;
            for (int i = 0; i <= sides; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / sides);
                Vector3 outward = side * cos + up * sin;
                batch.Add(Vertex(paint, middle + outward * radius, outward, Sheet.Plain));
                if (ring > 0 && i > 0)
                {
                    int a = first + (ring - 1) * row + i - 1;
                    batch.Face(a, a + row, a + row + 1);
                    batch.Face(a, a + row + 1, a + 1);
                }
            }
        }
    }

    public void Disc(Paint paint, Vector3 middle, Vector3 normal, float radius, int sides = 10)
    {
        Vector3 side = Maths.Normalize(Vector3.Cross(MathF.Abs(normal.Y) > 0.9f ? Vector3.UnitX : Vector3.UnitY, normal));
        Vector3 up = Vector3.Cross(normal, side);
        Batch batch = BatchOf(paint.Material);
        int first = batch.Vertices.Count;
        batch.Add(Vertex(paint, middle, normal, Sheet.Plain));
        for (int i = 0; i < sides; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / sides);
            batch.Add(Vertex(paint, middle + (side * cos + up * sin) * radius, normal, Sheet.Plain));
        }

        for (int i = 0; i < sides; i++)
        {
            batch.Face(first, first + 1 + (i + 1) % sides, first + 1 + i);
        }
    }

    /// <summary>A ball, or an egg when the radii differ.</summary>
    public void Ball(Paint paint, Vector3 middle, Vector3 radii, int sides = 8, float fromLatitude = -90f, float toLatitude = 90f)
    {
        if (!Near)
        {
            sides = Math.Max(4, sides * 2 / 3);
        }

        int rows = Math.Max(2, sides / 2);
        Batch batch = BatchOf(paint.Material);
        int first = batch.Vertices.Count;
        for (int row = 0; row <= rows; row++)
        {
            float latitude = (fromLatitude + (toLatitude - fromLatitude) * row / rows) * Maths.DegreesToRadians;
            (float height, float width) = MathF.SinCos(latitude);
            for (int i = 0; i <= sides; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / sides);
                Vector3 unit = new(width * cos, height, width * sin);
                batch.Add(Vertex(paint, middle + unit * radii, Maths.Normalize(unit / radii), Sheet.Plain));
            }
        }

        for (int row = 0; row < rows; row++)
        {
            for (int i = 0; i < sides; i++)
            {
                int a = first + row * (sides + 1) + i;
                int above = a + sides + 1;
                batch.Face(a, a + 1, above + 1);
                batch.Face(a, above + 1, above);
            }
        }
    }

    /// <summary>A hanging cable: two crossed ribbons; the shader widens them with distance along their normals.</summary>
    public void Wire(Vector3 from, Vector3 to, float sag, float radius = 0.012f)
    {
        if (Far)
        {
            return;
        }

        int steps = sag <= 0f ? 1 : Near ? 6 : 4;
        var paint = new Paint(Paint.Cable, new Color(0.12f, 0.11f, 0.13f));
        Batch batch = BatchOf(paint.Material);
        Vector3 along = Maths.Normalize(to - from);
        Vector3 side = Maths.Normalize(Vector3.Cross(MathF.Abs(along.Y) > 0.99f ? Vector3.UnitX : Vector3.UnitY, along));
        Vector3 up = Vector3.Cross(along, side);
        int first = batch.Vertices.Count;
        for (int i = 0; i <= steps; i++)
        {
            float t = i / (float)steps;
            Vector3 at = Vector3.Lerp(from, to, t) - Vector3.UnitY * (4f * sag * t * (1f - t));
            for (int corner = 0; corner < 3; corner++)
            {
                (float sin, float cos) = MathF.SinCos(corner * MathF.Tau / 3f);
                Vector3 normal = side * cos + up * sin;
                batch.Add(Vertex(paint, at + normal * radius, normal, Sheet.Plain));
            }
        }

        for (int i = 0; i < steps; i++)
        {
            for (int corner = 0; corner < 3; corner++)
            {
                int a = first + i * 3 + corner, b = first + i * 3 + (corner + 1) % 3;
                batch.Face(a, a + 3, b + 3);
                batch.Face(a, b + 3, b);
            }
        }
    }

    /// <summary>Adds a single corner in the world's own space and returns its number within the paint's material.</summary>
    public int Corner(Paint paint, Vector3 at, Vector3 normal, float shade = 1f)
    {
        Batch batch = BatchOf(paint.Material);
        Vector2 uv = paint.Span > 0f ? new Vector2(at.X, at.Z) / paint.Span : Sheet.Plain;
        batch.Add(new BuiltCorner(at, normal, uv, (paint.Color * shade).WithAlpha(1f - paint.Glow).Packed));
        return batch.Vertices.Count - 1;
    }

    public void Face(Paint paint, int a, int b, int c) => BatchOf(paint.Material).Face(a, b, c);

    /// <summary>Everything collected so far, in the order in which meshes hold it.</summary>
    internal IEnumerable<Batch> Batches => _batches.Values.OrderBy(batch => batch.Material, StringComparer.Ordinal);

    /// <summary>Everything collected, in as few meshes as their 16-bit indices allow.</summary>
    public List<MeshData> Meshes()
    {
        var meshes = new List<MeshData>();
        var corners = new List<BuiltCorner>();
        var indices = new List<ushort>();
        var parts = new List<MeshPart>();
        foreach (Batch batch in Batches)
        {
            int from = 0;
            while (from < batch.Indices.Count)
            {
                if (corners.Count + Math.Min(batch.Vertices.Count, LargestMesh / 4) > LargestMesh)
                {
                    Finish();
                }

                var places = new Dictionary<int, ushort>();
                int start = indices.Count;
                while (from < batch.Indices.Count && corners.Count < LargestMesh)
                {
                    for (int i = 0; i < 3; i++)
                    {
                        int index = batch.Indices[from + i];
                        if (!places.TryGetValue(index, out ushort place))
                        {
                            place = (ushort)corners.Count;
                            places[index] = place;
                            corners.Add(batch.Vertices[index]);
                        }

                        indices.Add(place);
                    }

                    from += 3;
                }

                parts.Add(new MeshPart(batch.Material, start, indices.Count - start));
                if (from < batch.Indices.Count)
                {
                    Finish();
                }
            }
        }

        Finish();
        return meshes;

        void Finish()
        {
            if (indices.Count == 0)
            {
                return;
            }

            var mesh = new MeshData
            {
                Positions = [.. corners.Select(c => c.Position)],
                Normals = [.. corners.Select(c => c.Normal)],
                TexCoords = [.. corners.Select(c => c.TexCoord)],
                Colors = [.. corners.Select(c => c.Color)],
                Indices = [.. indices],
                Parts = [.. parts],
            };
            mesh.RecalculateBounds();
            meshes.Add(mesh);
            corners.Clear();
            indices.Clear();
            parts.Clear();
        }
    }

    private void Fill(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 normal, Vector2 uvA, Vector2 uvB, Vector2 uvC, Vector2 uvD, float step)
    {
        if (step <= 0f)
        {
            step = Step;
        }

        float across = MathF.Max((b - a).Length(), (c - d).Length());
        float up = MathF.Max((d - a).Length(), (c - b).Length());

        // Narrow strips show no gradient across, so a few cuts along them are enough.
        float stepAcross = up < 0.3f ? MathF.Max(step, 3f) : step;
        float stepUp = across < 0.3f ? MathF.Max(step, 3f) : step;
        int columns = Math.Clamp((int)MathF.Ceiling(across / stepAcross - 0.25f), 1, 64);
        int rows = Math.Clamp((int)MathF.Ceiling(up / stepUp - 0.25f), 1, 64);
        Batch batch = BatchOf(paint.Material);
        int first = batch.Vertices.Count;
        for (int row = 0; row <= rows; row++)
        {
            float v = row / (float)rows;
            for (int column = 0; column <= columns; column++)
            {
                float u = column / (float)columns;
                Vector3 at = Vector3.Lerp(Vector3.Lerp(a, b, u), Vector3.Lerp(d, c, u), v);
                Vector2 uv = Vector2.Lerp(Vector2.Lerp(uvA, uvB, u), Vector2.Lerp(uvD, uvC, u), v);
                batch.Add(Vertex(paint, at, normal, uv));
            }
        }

        for (int row = 0; row < rows; row++)
        {
            for (int column = 0; column < columns; column++)
            {
                int at = first + row * (columns + 1) + column;
                batch.Face(at, at + 1, at + columns + 2);
                batch.Face(at, at + columns + 2, at + columns + 1);
            }
        }
    }

    private BuiltCorner Vertex(Paint paint, Vector3 local, Vector3 normal, Vector2 uv)
    {
        Vector3 at = Pose.Point(local);
        float shade = 1f;
        if (paint.Span > 0f)
        {
            shade = 1f + 0.08f * Noise.Smooth(at * 0.35f);
            if (MathF.Abs(normal.Y) < 0.5f)
            {
                shade *= 1f - 0.22f * (1f - Maths.SmoothStep(0f, 1.6f, at.Y - Ground));
            }
        }

        return new BuiltCorner(at, Pose.Direction(normal), uv, (paint.Color * shade).WithAlpha(1f - paint.Glow).Packed);
    }

    private Batch BatchOf(string material)
    {
        if (!_batches.TryGetValue(material, out Batch? batch))
        {
            batch = new Batch(material);
            _batches[material] = batch;
        }

        return batch;
    }

    private static Vector3 Normal(Vector3 a, Vector3 b, Vector3 c) => Maths.Normalize(Vector3.Cross(c - a, b - a));

    private static Vector2 Laid(Vector3 at, Vector3 normal, float span)
    {
        Vector3 size = Vector3.Abs(normal);
        if (size.Y > 0.95f)
        {
            return new Vector2(at.X, at.Z) / span;
        }

        // Slopes and walls: along the level direction, and down their own steepest line.
        Vector3 level = Maths.Normalize(Vector3.Cross(Vector3.UnitY, normal));
        Vector3 steep = Vector3.Cross(normal, level);
        return new Vector2(Vector3.Dot(at, level), -Vector3.Dot(at, steep)) / span;
    }

    internal readonly record struct BuiltCorner(Vector3 Position, Vector3 Normal, Vector2 TexCoord, uint Color);

    /// <summary>All faces of one material.</summary>
    internal sealed class Batch(string material)
    {
        public readonly List<BuiltCorner> Vertices = [];

        /// <summary>Three for each face.</summary>
        public readonly List<int> Indices = [];

        public string Material => material;

        public BuiltCorner this[int index] => Vertices[Indices[index]];

        public void Add(BuiltCorner corner) => Vertices.Add(corner);

        public void Face(int a, int b, int c)
        {
            Indices.Add(a);
            Indices.Add(b);
            Indices.Add(c);
        }
    }
}
