using System.Numerics;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Props;

/// <summary>
/// Parts of things that are held before a face or a lens: whatever is round is round from near by too, closed on all sides and
/// without a joint. Everything else is built as in the rooms.
/// </summary>
internal sealed class NearParts(MeshBuilder mesh, PartStyle style)
{
    /// <summary>How far a straight edge may cut into a round one, in metres, and the most sides for it.</summary>
    private const float Cut = 0.0004f;
    private const int MostSides = 28;

    /// <summary>Two faces that meet more bluntly than this are one soft surface.</summary>
    private const float Soft = 0.65f;

    /// <summary>How thick the wall of a cup is, and how round the edge of a lid.</summary>
    private const float Wall = 0.0022f, Edge = 0.0014f;

    /// <summary>A line that ends nearer to its axis is closed there.</summary>
    private const float Closed = 0.0025f;

    /// <summary>A thing of more parts, or one that reaches farther, is a set that is seen from afar.</summary>
    private const int Many = 60;
    private const float Far = 1.7f;

    public static bool IsNear(RoomThings.Thing thing) => thing.Parts.Sum(static part => part.Repeat) <= Many && !thing.Parts.Exists(static part => part.Word != "hold" && IsFar(part));

    /// <summary>The numbers of a part begin with a place, and behind it bars have another one, and boxes and balls their size.</summary>
    private static bool IsFar(RoomThings.Part part)
    {
        int lengths = part.Word is "box" or "tube" or "ball" or "cushion" ? 6 : 3;
        for (int i = 0; i < lengths && i < part.Count; i++)
        {
            if (MathF.Abs(part[i]) > Far)
            {
                return true;
            }
        }

        return false;
    }

    public void Build(IEnumerable<RoomThings.Part> parts) => RoomThings.PlaceAll(parts, Matrix4x4.Identity, Build);

    private void Build(RoomThings.Part part, Matrix4x4 place)
    {
        switch (part.Word)
        {
            case "tube" when !part.Names.Contains("open") && !IsPost(part):
                Bar(part, place);
                break;
            case "turn" when part.Option("n", 12f) > 4f:
                Turned(part, place);
                break;
            case "box":
                Box(part, place);
                break;
            case "ring":
                Ring(part, place);
                break;
            case "dial":
                Dial(part, place);
                break;
            case "scrawl":
                Scrawl(part, place);
                break;
            case "sheet":
                new SoftPicture(mesh, style.Pictures, part).Paper(place);
                break;
            case "hanging":
                new SoftPicture(mesh, style.Pictures, part).Cloth(place);
                break;
            default:
                if (part.Word is "ball" or "cushion" or "tube" && !IsPost(part))
                {
                    float radius = part.Word == "tube" ? MathF.Max(part[6], part[7]) : MathF.Max(part[3], part[5]) / (part.Word == "ball" ? 1f : 2f);
                    part.Options["n"] = FormattableString.Invariant($"{Sides(radius, part.Option("n", 12f))}");
                }

                new PartBuilder(mesh, style, part, place).Build();
                break;
        }
    }

    /// <summary>A thick bar of up to five sides is meant to have them.</summary>
    private static bool IsPost(RoomThings.Part part) => part.Word == "tube" && part.Option("n", 10f) <= 5f && MathF.Max(part[6], part[7]) > 0.01f;

    private static int Sides(float radius, float asked) =>
        (int)MathF.Max(asked, Math.Clamp(MathF.PI / MathF.Acos(1f - MathF.Min(0.5f, Cut / MathF.Max(radius, 0.0001f))), 6f, MostSides));

    private Paint PaintOf(RoomThings.Part part) => Paint.Plain(PartBuilder.Tone(part.Tone, style.Color), part.Option("glow", part.Names.Contains("glow") ? 1f : 0f));

    private void Bar(RoomThings.Part part, Matrix4x4 place)
    {
        Vector3 from = new(part[0], part[1], part[2]), way = new Vector3(part[3], part[4], part[5]) - from;
        float length = way.Length(), r = part[6], rTo = part[7], edge = MathF.Min(Edge, MathF.Min(length * 0.25f, MathF.Min(r, rTo) * 0.3f));
        if (length < 0.0005f)
        {
            new PartBuilder(mesh, style, part, place).Build();
            return;
        }

        Lathe(PaintOf(part), [new(0f, 0f), new(r - edge, 0f), new(r, edge), new(rTo, length - edge), new(rTo - edge, length), new(0f, length)], from, way / length, Sides(MathF.Max(r, rTo), part.Option("n", 10f)), place);
    }

    /// <summary>A box whose edges and corners are round: each shares the corners of the faces that it joins.</summary>
    private void Box(RoomThings.Part part, Matrix4x4 place)
    {
        Vector3 half = new Vector3(part[3], part[4], part[5]) / 2f, middle = new(part[0], part[1] + half.Y, part[2] + half.Z);
        float least = MathF.Min(half.X, MathF.Min(half.Y, half.Z)) * 2f, edge = MathF.Min(least * 0.14f, part.Names.Contains("sharp") ? 0.003f : 0.008f);
        Paint paint = PaintOf(part);
        var corners = new Solid(mesh, paint, 24);

        // One corner for each face that meets there: the number's bits tell the side in x, y and z.
        for (int i = 0; i < 24; i++)
        {
            Vector3 side = new((i & 1) * 2f - 1f, ((i >> 1) & 1) * 2f - 1f, ((i >> 2) & 1) * 2f - 1f), face = (i >> 3) switch { 0 => Vector3.UnitX, 1 => Vector3.UnitY, _ => Vector3.UnitZ };
            corners.Add(Placed(middle + side * (half - (Vector3.One - face) * edge), place), Turned(side * face, place));
        }

        for (int axis = 0; axis < 3; axis++)
        {
            int one = 1 << ((axis + 1) % 3), other = 1 << ((axis + 2) % 3), own = 1 << axis, next = (axis + 1) % 3 * 8, last = (axis + 2) % 3 * 8;
            corners.Quad(axis * 8, axis * 8 + one, axis * 8 + one + other, axis * 8 + other);
            corners.Quad(axis * 8 + own, axis * 8 + own + one, axis * 8 + own + one + other, axis * 8 + own + other);

            // The four edges along this axis lie between its two neighbours.
            foreach (int at in (ReadOnlySpan<int>)[0, one, other, one + other])
            {
                corners.Quad(next + at, next + at + own, last + at + own, last + at);
            }
        }

        for (int i = 0; i < 8; i++)
        {
            corners.Face(i, i + 8, i + 16);
        }
    }

    private void Turned(RoomThings.Part part, Matrix4x4 place)
    {
        var line = new List<Vector2>();
        float widest = 0f;
        for (int i = 3; i + 1 < part.Count; i += 2)
        {
            line.Add(new(part[i], part[i + 1]));
            widest = MathF.Max(widest, part[i]);
        }

        if (part.Names.Contains("round"))
        {
            line = Rounded(line);
        }

        // What is open at an end has an inside.
        if (line[^1].X > Closed)
        {
            float wall = MathF.Min(Wall, widest * 0.08f);
            for (int i = line.Count - 1; i >= 0; i--)
            {
                line.Add(new(MathF.Max(0f, line[i].X - wall), line[i].Y <= line[0].Y + wall ? line[i].Y + wall : line[i].Y));
            }

            line.Add(new(0f, line[^1].Y));
        }

        if (line[0].X > Closed)
        {
            line.Insert(0, new(0f, line[0].Y));
        }

        Lathe(PaintOf(part), line, new(part[0], part[1], part[2]), Vector3.UnitY, Sides(widest, part.Option("n", 12f)), place);
    }

    /// <summary>Turns a line of radii and heights about an axis.</summary>
    private void Lathe(Paint paint, List<Vector2> line, Vector3 foot, Vector3 axis, int sides, Matrix4x4 place)
    {
        line = [.. line.Where((at, i) => i == 0 || Vector2.Distance(at, line[i - 1]) > 0.00005f)];
        Vector3 side = Maths.Normalize(Vector3.Cross(MathF.Abs(axis.Y) > 0.9f ? Vector3.UnitX : Vector3.UnitY, axis)), up = Vector3.Cross(axis, side);
        var ways = new Vector2[line.Count - 1];
        float inside = 0f;
        for (int i = 0; i < ways.Length; i++)
        {
            Vector2 way = Vector2.Normalize(line[i + 1] - line[i]);
            ways[i] = new(way.Y, -way.X);
            inside += (line[i + 1].Y - line[i].Y) * (line[i].X + line[i + 1].X) * (line[i].X + line[i + 1].X);
        }

        float outwards = inside < 0f ? -1f : 1f;
        for (int i = 0; i < ways.Length; i++)
        {
            Vector2 before = i > 0 && Vector2.Dot(ways[i - 1], ways[i]) > Soft ? ways[i - 1] : ways[i], after = i + 1 < ways.Length && Vector2.Dot(ways[i + 1], ways[i]) > Soft ? ways[i + 1] : ways[i];
            Band(paint, sides, place, (step, isEnd) =>
            {
                (float sin, float cos) = MathF.SinCos(step * MathF.Tau / sides);
                Vector3 out1 = side * cos + up * sin;
                Vector2 at = isEnd ? line[i + 1] : line[i], normal = (ways[i] + (isEnd ? after : before)) * outwards;
                return (foot + out1 * at.X + axis * at.Y, out1 * normal.X + axis * normal.Y);
            });
        }
    }

    /// <summary>Bends a line between its soft corners, and over the axis, until no straight piece of it shows.</summary>
    private static List<Vector2> Rounded(List<Vector2> line)
    {
        const int MostPieces = 5;
        var round = new List<Vector2> { line[0] };
        for (int i = 0; i + 1 < line.Count; i++)
        {
            Vector2 from = line[i], to = line[i + 1], way = to - from, over = new(way.X, -way.Y);
            Vector2 first = Through(i > 0 ? from - line[i - 1] : from.X < Closed ? over : way), last = Through(i + 2 < line.Count ? line[i + 2] - to : to.X < Closed ? over : way);
            float bulge = MathF.Max(Vector2.Distance(first, way), Vector2.Distance(last, way)) / 4f;
            int pieces = Math.Clamp((int)MathF.Ceiling(MathF.Sqrt(bulge / Cut)), 1, MostPieces);
            for (int piece = 1; piece < pieces; piece++)
            {
                float t = piece / (float)pieces, rest = 1f - t;
                Vector2 at = from * (rest * rest * (1f + 2f * t)) + to * (t * t * (3f - 2f * t)) + (first * rest - last * t) * (t * rest);
                round.Add(new(MathF.Max(0f, at.X), at.Y));
            }

            round.Add(to);

            Vector2 Through(Vector2 next) =>
                Vector2.Dot(Vector2.Normalize(way), Vector2.Normalize(next)) > Soft ? Vector2.Normalize(way + next) * way.Length() : way;
        }

        return round;
    }

    private void Ring(RoomThings.Part part, Matrix4x4 place)
    {
        Vector3 hub = new(part[0], part[1], part[2]);
        float radius = part[3], thick = part[4], from = part.Or(5, 0f) * Maths.DegreesToRadians, to = part.Or(6, 360f) * Maths.DegreesToRadians;
        int pieces = Math.Max(2, (int)MathF.Ceiling(Sides(radius + thick, part.Option("n", 12f)) * (to - from) / MathF.Tau)), around = Math.Min(12, Sides(thick, 6f));
        for (int i = 0; i < pieces; i++)
        {
            Band(PaintOf(part), around, place, (step, isEnd) =>
            {
                (float sin, float cos) = MathF.SinCos(from + (to - from) * (isEnd ? i + 1 : i) / pieces);
                (float high, float wide) = MathF.SinCos(step * MathF.Tau / around);
                Vector3 out1 = new(cos, sin, 0f), normal = out1 * wide + Vector3.UnitZ * high;
                return (hub + out1 * radius + normal * thick, normal);
            });
        }
    }

    /// <summary>A round picture, seen from both sides.</summary>
    private void Dial(RoomThings.Part part, Matrix4x4 place)
    {
        const int Strips = 14;
        string picture = part.Names[0];
        var paint = new Paint(style.Pictures.Material, PartBuilder.Tone(part.Tone, style.Color) * 0.75f);
        float r = part[3];
        for (int i = 0; i < Strips; i++)
        {
            (float high, float wide) = MathF.SinCos((i / (float)Strips - 0.5f) * MathF.PI);
            (float higher, float wider) = MathF.SinCos(((i + 1f) / Strips - 0.5f) * MathF.PI);
            Strip(high, wide, higher, wider, 1f);
            Strip(high, wide, higher, wider, -1f);
        }

        void Strip(float high, float wide, float higher, float wider, float way) =>
            mesh.Mapped(paint, At(-wide * way, high), At(wide * way, high), At(wider * way, higher), At(-wider * way, higher), Uv(-wide, high), Uv(wide, high), Uv(wider, higher), Uv(-wider, higher));

        Vector3 At(float x, float y) => Placed(new Vector3(part[0] + x * r, part[1] + y * r, part[2]), place);

        Vector2 Uv(float x, float y) => style.Pictures.At(picture, 0.5f + 0.5f * x, 0.5f - 0.5f * y);
    }

    /// <summary>A line of handwriting that nobody has to read, on both sides of a sheet: words of thin strokes up and down.</summary>
    private void Scrawl(RoomThings.Part part, Matrix4x4 place)
    {
        const float Step = 0.42f, Thin = 0.1f, Lean = 0.3f, Gap = 1.5f;
        float left = part[0] - part[3] / 2f, high = part[4];
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            float z = side < 0f ? part[2] : part[2] + part[5];
            var ink = new Solid(mesh, PaintOf(part), 256);
            var chance = new Random((int)(part[1] * 10000f));
            int inWord = 0, count = 0;
            Vector2 from = new(0f, 0f);
            for (float x = 0f; x < part[3] - high;)
            {
                bool isUp = inWord % 2 == 0;
                x += Step * high * (0.8f + 0.4f * chance.NextSingle());
                float y = high * (isUp ? chance.NextSingle() > 0.72f ? 1.25f : 0.75f : chance.NextSingle() > 0.88f ? -0.4f : 0f);
                Vector2 to = new(x + Lean * y, y), across = Vector2.Normalize(new Vector2(from.Y - to.Y, to.X - from.X)) * (Thin * high);
                foreach (Vector2 corner in (ReadOnlySpan<Vector2>)[from - across, from + across, to + across, to - across])
                {
                    ink.Add(Placed(new Vector3(left + corner.X, part[1] + corner.Y, z), place), Turned(Vector3.UnitZ * side, place));
                }

                ink.Quad(count, count + 1, count + 2, count + 3);
                (from, count, inWord) = (to, count + 4, inWord + 1);
                if (inWord > 5 && !isUp && chance.NextSingle() > 0.55f)
                {
                    (x, inWord) = (x + Gap * Step * high, 0);
                    from = new(x, 0f);
                }
            }
        }
    }

    /// <summary>Faces all the way round, between two rings of corners.</summary>
    private void Band(Paint paint, int sides, Matrix4x4 place, Func<int, bool, (Vector3 Place, Vector3 Normal)> at)
    {
        var corners = new Solid(mesh, paint, (sides + 1) * 2);
        for (int i = 0; i < (sides + 1) * 2; i++)
        {
            (Vector3 corner, Vector3 normal) = at(i / 2, i % 2 == 1);
            corners.Add(Placed(corner, place), Turned(normal, place));
        }

        for (int i = 0; i < sides * 2; i += 2)
        {
            corners.Quad(i, i + 1, i + 3, i + 2);
        }
    }

    private static Vector3 Turned(Vector3 normal, Matrix4x4 place) => Maths.Normalize(Vector3.TransformNormal(normal, place) * new Vector3(1f, 1f, -1f));

    /// <summary>From the file's space, whose front looks towards +z, to the town's.</summary>
    private static Vector3 Placed(Vector3 at, Matrix4x4 place) => Vector3.Transform(at, place) * new Vector3(1f, 1f, -1f);

    /// <summary>Corners whose faces look to where their normals point, in whatever order they are named.</summary>
    private sealed class Solid(MeshBuilder mesh, Paint paint, int count)
    {
        private const float Nothing = 1e-16f;

        private readonly List<(int Number, Vector3 Place, Vector3 Normal)> _corners = new(count);

        public void Add(Vector3 place, Vector3 normal) => _corners.Add((mesh.Corner(paint, place, normal), place, normal));

        public void Quad(int a, int b, int c, int d)
        {
            Face(a, b, c);
            Face(a, c, d);
        }

        public void Face(int a, int b, int c)
        {
            Vector3 normal = Vector3.Cross(_corners[c].Place - _corners[a].Place, _corners[b].Place - _corners[a].Place);
            if (normal.LengthSquared() > Nothing)
            {
                (b, c) = Vector3.Dot(normal, _corners[a].Normal + _corners[b].Normal + _corners[c].Normal) < 0f ? (c, b) : (b, c);
                mesh.Face(paint, _corners[a].Number, _corners[b].Number, _corners[c].Number);
            }
        }
    }
}
