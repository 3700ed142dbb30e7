/*
 * Collects the triangles of a vehicle in one list and turns them so that they look outward. The
 * shape methods pass their corners to Triangle, which stamps each facet with the Group and Paint
 * of that moment, so both must be set before a shape is added. The facets from _start on form the
 * open solid: Close turns them as one and moves _start on, Leave only moves it on. Skin leaves its
 * solid open for the caller to close, while Tube, Disc, Ball, Box and Plate end their own. Mirror
 * copies facets that already look the right way.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>
/// Turns the solids of the shapes into triangles. Each solid is closed, or at least bent round its middle, so that
/// its faces can be turned outward afterwards: nobody has to mind their order.
/// </summary>
public sealed class SolidBuilder
{
    /// <summary>
    /// Grows only at its end, so a count taken earlier remains the start of a range. Callers of
    /// Mirror depend on that.
    /// </summary>
    private readonly List<Facet> _facets = [];
    /// <summary>
    /// Index of the first facet of the open solid. It is also the number stamped on the facets of
    /// that solid.
    /// </summary>
    private int _start;

    /// <summary>
    /// A live view, not a copy: it grows while shapes are added, and its Count marks where a later
    /// Mirror starts.
    /// </summary>
    public IReadOnlyList<Facet> Facets => _facets;

    public VehicleGroup Group { get; set; }

    public VehiclePaint Paint { get; set; }

    /// <summary>A triangle as it stands in the vehicle, with its number of the solid it belongs to.</summary>
    public readonly record struct Facet(Vector3 A, Vector3 B, Vector3 C, VehicleGroup Group, VehiclePaint Paint, int Solid)
    {
        /// <summary>
        /// With A at the origin, B at (1, 0, 0) and C at (0, 1, 0) this is (0, 0, -1). Swapping B
        /// and C turns it round, which is how Close and Mirror change the side a facet looks to.
        /// </summary>
        public Vector3 Normal => Maths.Normalize(Vector3.Cross(C - A, B - A));

        public float Area => Vector3.Cross(C - A, B - A).Length() * 0.5f;
    }

    public void Triangle(Vector3 a, Vector3 b, Vector3 c)
    {
        // Drops triangles without a surface, those under about 5e-8 in area. The shapes rely on
        // it: where two corners of a quad coincide, as at the tip of a disc, one of its two
        // triangles vanishes here.
        if (Vector3.Cross(c - a, b - a).LengthSquared() > 1e-14f)
        {
            _facets.Add(new Facet(a, b, c, Group, Paint, _start));
        }
    }

    public void Quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        // Cut along the line from a to c, so the corners must follow each other round the edge, in
        // either direction.
        Triangle(a, b, c);
        Triangle(a, c, d);
    }

    /// <summary>Ends a solid: all its faces look away from its middle, or towards it.</summary>
    public void Close(Vector3? middle = null, bool isHollow = false)
    {
        // Nothing was added since the last solid, and the average below would divide by zero.
        if (_start == _facets.Count)
        {
            return;
        }

        // Without a given middle, the average of all corners serves. For a flat sheet that point
        // lies in the sheet itself and decides nothing, so such a caller has to pass one.
        Vector3 inside = middle ?? _facets.Skip(_start).Aggregate(Vector3.Zero, static (sum, facet) => sum + facet.A + facet.B + facet.C) / (3f * (_facets.Count - _start));
        float outward = 0f;
        for (int i = _start; i < _facets.Count; i++)
        {
            // Each term is three times the signed volume between the facet and the inner point. A
            // positive sum means that the faces look outward on the whole, even if single ones in
            // a hollow look back at the middle.
            outward += Vector3.Dot(_facets[i].A - inside, _facets[i].Normal) * _facets[i].Area;
        }

        // Flips all facets or none, when they look inward and should not, or outward though the
        // solid is hollow. The faces must therefore agree among themselves beforehand; a single
        // one that is wound the other way stays so.
        for (int i = _start; i < _facets.Count && outward < 0f != isHollow; i++)
        {
            _facets[i] = _facets[i] with { B = _facets[i].C, C = _facets[i].B };
        }

        _start = _facets.Count;
    }

    /// <summary>Ends something flat, whose faces look where they were told to.</summary>
    public void Leave() => _start = _facets.Count;

    /// <summary>Adds everything since a number of facets once more on the other side.</summary>
    public void Mirror(int from)
    {
        // The end is taken before the loop, as the list grows within it and the copies would be
        // copied in turn.
        for (int i = from, end = _facets.Count; i < end; i++)
        {
            Facet facet = _facets[i];
            // Negating X turns a facet inside out, so B and C change places to make up for it.
            // Adding the end to the number keeps a copy apart from its original, while facets of
            // one solid still share a number.
            _facets.Add(facet with { A = Other(facet.A), B = Other(facet.C), C = Other(facet.B), Solid = facet.Solid + end });
        }

        _start = _facets.Count;

        static Vector3 Other(Vector3 p) => p with { X = -p.X };
    }

    /// <summary>A skin over rings with equally many points, closed at both ends.</summary>
    public void Skin(IReadOnlyList<Vector3[]> rings, Vector3 first, Vector3 last)
    {
        // The first ring sets the number of points for all. There has to be at least one ring.
        int sides = rings[0].Length;
        for (int side = 0; side < sides; side++)
        {
            int next = (side + 1) % sides;
            for (int ring = 0; ring + 1 < rings.Count; ring++)
            {
                Quad(rings[ring][side], rings[ring + 1][side], rings[ring + 1][next], rings[ring][next]);
            }

            // Both caps run along their shared edge against the direction of the quads. So the
            // whole skin has one winding, and Close can judge it by a single sum.
            Triangle(first, rings[0][side], rings[0][next]);
            Triangle(last, rings[^1][next], rings[^1][side]);
        }
    }

    public void Tube(IReadOnlyList<Vector3> line, float from, float to, int sides)
    {
        var rings = new List<Vector3[]>();
        Vector3 across = Vector3.Zero;
        for (int i = 0; i < line.Count; i++)
        {
            // The direction at a point is taken from its two neighbours, or from itself and one
            // neighbour at the ends, so that a bend is cut half way between both legs.
            Vector3 along = Maths.Normalize(line[Math.Min(i + 1, line.Count - 1)] - line[Math.Max(i - 1, 0)]);
            // The first ring takes any direction square to the line, avoiding an axis nearly
            // parallel to it. Later rings carry the last direction on and only remove what points
            // along the line, so that the tube does not twist between them.
            across = across == Vector3.Zero ? Vector3.Cross(along, MathF.Abs(along.Y) > 0.9f ? Vector3.UnitX : Vector3.UnitY) : across - along * Vector3.Dot(across, along);
            across = Maths.Normalize(across);
            Vector3 up = Vector3.Cross(along, across);
            // Runs evenly over the points, not over the length: of three points the second has the
            // mean radius. The line needs at least two, or this divides by zero.
            float radius = float.Lerp(from, to, i / (line.Count - 1f));
            rings.Add([.. Enumerable.Range(0, sides).Select(side => line[i] + (across * MathF.Cos(side * MathF.Tau / sides) + up * MathF.Sin(side * MathF.Tau / sides)) * radius)]);
        }

        Skin(rings, line[0], line[^1]);
        Close();
    }

    /// <summary>A profile of radius and offset, turned about an axis.</summary>
    /// <param name="isHollow">Whether it is a ring that one sees from within.</param>
    public void Disc(Vector3 middle, Vector3 axis, IReadOnlyList<Vector2> profile, int sides, bool isHollow = false)
    {
        // The axis is expected to have length one, because up takes over its length and the
        // offsets are measured in it.
        Vector3 across = Maths.Normalize(Vector3.Cross(axis, MathF.Abs(axis.Y) > 0.9f ? Vector3.UnitZ : Vector3.UnitY)), up = Vector3.Cross(axis, across);
        for (int side = 0; side < sides; side++)
        {
            for (int i = 0; i + 1 < profile.Count; i++)
            {
                Quad(At(side, profile[i]), At(side, profile[i + 1]), At(side + 1, profile[i + 1]), At(side + 1, profile[i]));
            }
        }

        // The point lies a little behind the middle, so that even a flat profile at offset zero
        // has a front: it then looks along the axis.
        Close(middle - axis * 0.001f, isHollow);

        Vector3 At(int side, Vector2 point)
        {
            (float sine, float cosine) = MathF.SinCos(side * MathF.Tau / sides);
            return middle + axis * point.Y + (across * cosine + up * sine) * point.X;
        }
    }

    public void Ball(Vector3 middle, Vector3 half, int sides)
    {
        // Eight sides give four rows, thus three rings at 45, 90 and 135 degrees between the two
        // poles. At least three rows keep two rings, without which it would be a double cone.
        int rows = Math.Max(3, sides / 2);
        var rings = new List<Vector3[]>();
        for (int row = 1; row < rows; row++)
        {
            (float radius, float height) = MathF.SinCos(row * MathF.PI / rows);
            rings.Add([.. Enumerable.Range(0, sides).Select(side => middle + new Vector3(MathF.Cos(side * MathF.Tau / sides) * radius, height, MathF.Sin(side * MathF.Tau / sides) * radius) * half)]);
        }

        Skin(rings, middle + Vector3.UnitY * half.Y, middle - Vector3.UnitY * half.Y);
        Close();
    }

    /// <summary>A box whose edges are broken; without a bevel it has twelve triangles.</summary>
    public void Box(Vector3 middle, Vector3 size, float bevel, Quaternion turn)
    {
        Vector3 half = size * 0.5f;
        // At most 0.7 of the smallest half size, so that each face keeps some width between its
        // broken edges.
        bevel = MathF.Min(bevel, MathF.Min(half.X, MathF.Min(half.Y, half.Z)) * 0.7f);
        foreach (int axis in (ReadOnlySpan<int>)[0, 1, 2])
        {
            int second = (axis + 1) % 3, third = (axis + 2) % 3;
            foreach (int side in (ReadOnlySpan<int>)[-1, 1])
            {
                // The six faces make twelve triangles. With a bevel, twelve strips add 24 and the
                // eight corners one each, 44 in all.
                Oriented(Corner(axis, side, -1, -1), Corner(axis, side, 1, -1), Corner(axis, side, 1, 1), Corner(axis, side, -1, 1));
                if (bevel > 0f)
                {
                    // The strip to the next face, and with it a third of all edges.
                    foreach (int other in (ReadOnlySpan<int>)[-1, 1])
                    {
                        Oriented(Corner(axis, side, other, -1), Corner(axis, side, other, 1), Turned(second, other, 1, side), Turned(second, other, -1, side));
                    }
                }
            }

            Vector3 Corner(int on, int side, int a, int b) => Place(on, side, second, a, third, b);

            Vector3 Turned(int on, int side, int b, int a) => Place(on, side, axis, a, third, b);
        }

        for (int corner = 0; corner < 8 && bevel > 0f; corner++)
        {
            // The three bits of the number choose the sides: 5 is 101 in binary and gives x = 1, y
            // = -1, z = 1.
            int x = (corner & 1) * 2 - 1, y = (corner & 2) - 1, z = (corner >> 2) * 2 - 1;
            Oriented(Place(0, x, 1, y, 2, z), Place(1, y, 0, x, 2, z), Place(2, z, 0, x, 1, y), null);
        }

        Close(middle);

        // On one face, a bevel away from both others.
        Vector3 Place(int on, int side, int a, int aSide, int b, int bSide)
        {
            Vector3 at = default;
            at[on] = side * half[on];
            at[a] = aSide * (half[a] - bevel);
            at[b] = bSide * (half[b] - bevel);
            return middle + Vector3.Transform(at, turn);
        }

        void Oriented(Vector3 a, Vector3 b, Vector3 c, Vector3? d)
        {
            // Compares the normal with the way from the middle to the piece. A box bulges
            // everywhere, so each piece can be turned by itself, and Close finds nothing left to
            // flip.
            bool isOut = Vector3.Dot(Vector3.Cross(c - a, b - a), a + b + c - middle * 3f) > 0f;
            (b, c) = d == null && !isOut ? (c, b) : (b, c);
            if (d is not { } last)
            {
                Triangle(a, b, c);
            }
            else if (isOut)
            {
                Quad(a, b, c, last);
            }
            else
            {
                Quad(a, last, c, b);
            }
        }
    }

    /// <summary>A flat piece with broken edges, cut along an outline in the side view.</summary>
    public void Plate(IReadOnlyList<Vector2> outline, float x, float half, float bevel, float bulge)
    {
        int count = outline.Count;
        float area = 0f;
        for (int i = 0; i < count; i++)
        {
            (Vector2 a, Vector2 b) = (outline[i], outline[(i + 1) % count]);
            // Twice the signed area. Its sign tells which way the outline runs.
            area += a.X * b.Y - b.X * a.Y;
        }

        // From here on the outline runs counterclockwise, so that the left of each edge is inside.
        // Both the inset and the outward direction of the rim depend on it.
        Vector2[] line = area < 0f ? [.. outline.Reverse()] : [.. outline];
        var inner = new Vector2[count];
        Vector2 middle = Vector2.Zero;
        for (int i = 0; i < count; i++)
        {
            Vector2 before = Maths.Normalize(line[i] - line[(i + count - 1) % count]), after = Maths.Normalize(line[(i + 1) % count] - line[i]);
            Vector2 inward = new Vector2(-before.Y, before.X) + new Vector2(-after.Y, after.X);
            // Places the inner edge 0.7 of the bevel inside the outline. On a straight run the two
            // normals add up to length 2, and 2 / 4 * 1.4 is 0.7; at a right corner they give (1,
            // 1), and 1 / 2 * 1.4 is 0.7 again. The floor of 0.6 keeps the point of a very sharp
            // corner from shooting far inward.
            inner[i] = line[i] + inward * (bevel / MathF.Max(0.6f, inward.LengthSquared()) * 1.4f);
            middle += line[i] / count;
        }

        foreach (int side in (ReadOnlySpan<int>)[-1, 1])
        {
            float face = x + side * half, edge = x + side * MathF.Max(0f, half - bevel);
            for (int i = 0; i < count; i++)
            {
                int next = (i + 1) % count;
                // Without a bevel both edges coincide, and these triangles have no surface and are
                // dropped.
                Facing(At(edge, line[i]), At(edge, line[next]), At(face, inner[next]), side);
                Facing(At(edge, line[i]), At(face, inner[next]), At(face, inner[i]), side);
            }

            if (bulge > 0f)
            {
                for (int i = 0; i < count; i++)
                {
                    // A fan to one raised point, the average of the corners, so the outline must
                    // be visible from there without crossing itself. The flat face is filled by
                    // Outlines.Fill instead.
                    Facing(At(face, inner[i]), At(face, inner[(i + 1) % count]), At(face + side * bulge, middle), side);
                }
            }
            else
            {
                foreach ((int a, int b, int c) in Outlines.Fill(inner))
                {
                    Facing(At(face, inner[a]), At(face, inner[b]), At(face, inner[c]), side);
                }
            }
        }

        for (int i = 0; i < count; i++)
        {
            int next = (i + 1) % count;
            float left = x - MathF.Max(0f, half - bevel), right = x + MathF.Max(0f, half - bevel);
            Vector2 along = line[next] - line[i];
            // The outline holds Z in its X and height in its Y. For an edge that runs ahead along
            // the bottom, (1, 0), this gives (0, -1, 0), which is down and so outward.
            var outward = new Vector3(0f, -along.X, along.Y);
            (Vector3 a, Vector3 b, Vector3 c, Vector3 d) = (At(left, line[i]), At(right, line[i]), At(right, line[next]), At(left, line[next]));
            if (Vector3.Dot(Vector3.Cross(c - a, b - a), outward) > 0f)
            {
                Quad(a, b, c, d);
            }
            else
            {
                Quad(a, d, c, b);
            }
        }

        // Each facet has been turned on its own already, so the plate ends without Close.
        _start = _facets.Count;

        static Vector3 At(float x, Vector2 p) => new(x, p.Y, p.X);

        void Facing(Vector3 a, Vector3 b, Vector3 c, int side)
        {
            if (Vector3.Cross(c - a, b - a).X * side > 0f)
            {
                Triangle(a, b, c);
            }
            else
            {
                Triangle(a, c, b);
            }
        }
    }
}

/// <summary>What a solid is covered with.</summary>
public readonly record struct VehiclePaint(Color Color, bool IsShiny, float Glow)
{
    public Paint ToPaint() => (IsShiny ? Town.Paint.Gloss(Color) : Town.Paint.Plain(Color)).Lit(Glow);
}
