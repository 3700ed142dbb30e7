/*
 * Turns a height field and an ordered list of layers into drawn ground, collision triangles and
 * answers about single spots. Visit walks a grid, clips each cell against the layers' edges in
 * turn and hands the pieces to a callback; both Build methods work through it, so equal steps give
 * equal cuts for eye and foot. The order of the layers decides: an earlier one takes its share
 * first and later ones divide what is left. At and HeightAt apply the same rule to one point.
 * Steep pieces go to Face, and Hem closes the rim of coarse rectangles.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.ContentBuilder.Town;

/// <summary>Cuts the ground into its kinds, with edges as smooth as the streets are drawn.</summary>
public sealed class GroundMesher(Field heights, IReadOnlyList<GroundLayer> layers)
{
    /// <summary>Covers a rectangle. Coarse ground hangs a little over its rim, so that no gap shows beside finer one.</summary>
    /// <param name="hang">Whether its neighbours may be finer or coarser.</param>
    public void Build(MeshBuilder mesh, int left, int bottom, int right, int top, int step, bool hang = true)
    {
        // Corners are shared within one layer only, because two layers that meet at a point may
        // differ in paint, height and normal there.
        var corners = new Dictionary<(int Layer, int X, int Z), int>();
        Visit(left, bottom, right, top, step, (layer, points) =>
        {
            GroundLayer kind = layers[layer];
            Paint paint = Cover(mesh, kind);
            // Face divides by the paint's span, so a paint without one must not get there; level
            // ground takes no slope from the height field and is left out too.
            if (paint.Span > 0f && kind.Level == null && Bank(points) is { } along)
            {
                Face(mesh, paint, kind, points, along);
                return;
            }

            Span<int> places = stackalloc int[points.Length];
            for (int i = 0; i < points.Length; i++)
            {
                Vector2 p = points[i];
                // Points are matched on a grid of 5 mm, since the same crossing reached from two
                // cells may differ in its last digits: 1.2345 becomes 247, and so does 1.2349.
                var key = (layer, (int)MathF.Round(p.X * 200f), (int)MathF.Round(p.Y * 200f));
                if (!corners.TryGetValue(key, out places[i]))
                {
                    float shade = 1f + 0.08f * Noise.Smooth(new Vector3(p.X, 0f, p.Y) * 0.23f);
                    if (kind.Wear != null && kind.Edge != null)
                    {
                        // The edge's value is negative inside the layer and falls towards its
                        // middle, so wear can depend on how far from the rim a corner lies.
                        shade *= kind.Wear(kind.Edge.Sample(p));
                    }

                    // The tint is taken at the corner, not per face, so that it runs on into the
                    // neighbouring pieces. Drawn ground sinks by Covered and Buried, collision by
                    // Buried alone.
                    corners[key] = places[i] = mesh.Corner(Grown(kind, paint, p), Place(kind, p) - new Vector3(0f, kind.Covered + kind.Buried, 0f), kind.Level != null ? Vector3.UnitY : heights.Normal(p.X, p.Y), shade);
                }
            }

            // A fan round the first point: five points give 0-1-2, 0-2-3 and 0-3-4.
            for (int i = 2; i < points.Length; i++)
            {
                mesh.Face(paint, places[0], places[i - 1], places[i]);
            }
        });

        // The finest step needs no hem of its own; a coarser neighbour hangs its rim beside it.
        if (hang && step > 1)
        {
            Hem(mesh, left, bottom, right, top, step);
        }
    }

    /// <summary>Along which axis a steep bank runs; nothing on ground that can be covered from above, which would draw a bank's stones out into planks.</summary>
    private Vector3? Bank(ReadOnlySpan<Vector2> points)
    {
        // The upward part of the normal: with a unit normal, 0.8 is a slope of about 37 degrees.
        const float Steep = 0.8f;
        Vector2 middle = Vector2.Zero;
        foreach (Vector2 point in points)
        {
            middle += point / points.Length;
        }

        Vector3 normal = heights.Normal(middle.X, middle.Y);
        // A bank that leans mostly along X runs along Z, and the other way round. Only these two
        // axes are given, so neighbouring pieces of a bank mostly agree on how their courses run.
        return normal.Y > Steep ? null : MathF.Abs(normal.X) > MathF.Abs(normal.Z) ? Vector3.UnitZ : Vector3.UnitX;
    }

    /// <summary>Covers a piece of a bank with level courses.</summary>
    private void Face(MeshBuilder mesh, Paint paint, GroundLayer kind, ReadOnlySpan<Vector2> points, Vector3 along)
    {
        // The points are already in their final place, so a pose left over from another thing must
        // not move them.
        mesh.Pose = Pose.None;
        for (int i = 2; i < points.Length; i++)
        {
            Vector3 a = Place(kind, points[0]), b = Place(kind, points[i - 1]), c = Place(kind, points[i]);
            // The third corner is given twice, which folds the quad into a triangle.
            mesh.Mapped(paint, a, b, c, c, Laid(a), Laid(b), Laid(c), Laid(c), 9f);
        }

        // Between stones that nobody climbs something grows.
        const float Overgrown = 0.3f;
        int x = (int)MathF.Floor(points[0].X), z = (int)MathF.Floor(points[0].Y);
        // The point half way round the piece stands for its far end; in an uncut cell that is the
        // opposite corner.
        float low = Place(kind, points[0]).Y, high = Place(kind, points[points.Length / 2]).Y;
        // One and a half tries per metre of height: 2 m give three, and less than about 0.67 m
        // gives none.
        int tufts = mesh.Near && kind.Ground != GroundKind.Grass ? (int)(MathF.Abs(high - low) * 1.5f) : 0;
        for (int i = 0; i < tufts; i++)
        {
            if (Noise.At(x, z, 7 + i) < Overgrown)
            {
                // Tries sit in the middle of equal parts of the diagonal, with three of them at
                // 1/6, 1/2 and 5/6. Noise and seed depend on the place alone, so building again
                // gives the same plants.
                Vector3 root = Place(kind, Vector2.Lerp(points[0], points[points.Length / 2], (i + 0.5f) / tufts));
                float wide = 0.3f + 0.3f * Noise.At(x, z, 70 + i);
                Foliage.Clump(mesh, root, new(wide, wide * 0.6f, wide), root - Vector3.UnitY, 26, 0.36f, Color.Parse("6F9C48"), new Random(x * 31 + z + i), false);
            }
        }

        // The second coordinate depends on height alone, which keeps the courses level however the
        // piece was cut. With a span of 2, one metre of height covers 0.6 of the picture.
        Vector2 Laid(Vector3 at) => new Vector2(Vector3.Dot(at, along), -at.Y * 1.2f) / paint.Span;
    }

    /// <summary>
    /// Layers with a fixed level add no triangles, so nothing collides with them here.
    /// </summary>
    public void Build(CollisionData collision, int left, int bottom, int right, int top, int step) =>
        Visit(left, bottom, right, top, step, (layer, points) =>
        {
            GroundLayer kind = layers[layer];
            if (kind.Level != null)
            {
                return;
            }

            // Visit hands over three points or more, so the first two can be read unchecked.
            Vector3 below = new(0f, kind.Buried, 0f), first = Place(kind, points[0]) - below, before = Place(kind, points[1]) - below;
            for (int i = 2; i < points.Length; i++)
            {
                Vector3 next = Place(kind, points[i]) - below;

                // Where edges meet in a corner of the grid, points fall together and nothing lies between them.
                if (Vector3.Cross(before - first, next - first).Length() > 1e-5f)
                {
                    collision.Triangles.Add(new CollisionTriangle(first, before, next, kind.Ground));
                }

                // Moves on even when a triangle was left out, or the next one would start from a
                // stale point.
                before = next;
            }
        });

    /// <summary>The first layer that claims a spot.</summary>
    public GroundLayer At(Vector2 p)
    {
        foreach (GroundLayer layer in layers)
        {
            if (layer.Edge == null || layer.Edge.Sample(p) < 0f)
            {
                return layer;
            }
        }

        // Stands in where no layer claims the spot; the list must therefore hold at least one.
        return layers[^1];
    }

    /// <summary>
    /// Includes the layer's lift but not Covered or Buried, so drawn ground may lie lower than
    /// this.
    /// </summary>
    public float HeightAt(Vector2 p) => Place(At(p), p).Y;

    /// <summary>
    /// Far away a plain distant paint in the layer's colour is enough; level layers keep their own.
    /// </summary>
    private static Paint Cover(MeshBuilder mesh, GroundLayer layer) => mesh.Far && layer.Level == null ? new Paint(Paint.Distant, layer.Paint.Color) : layer.Paint;

    /// <summary>Meadows lie in patches of dry and of fresh grass, dunes in paler ones.</summary>
    private static Paint Grown(GroundLayer layer, Paint paint, Vector2 p)
    {
        if (layer.Ground != GroundKind.Grass || layer.Level != null)
        {
            return paint;
        }

        // Two noises are laid over each other, one unit of the first spanning about 12 m and of
        // the second about 4 m. With both at zero, dry is 0.5 and grass gets the mean of the two
        // tints, 0.97 in red and 0.82 in blue.
        float dry = 0.5f + 0.55f * Noise.Smooth(new Vector3(p.X, 7f, p.Y) * 0.085f) + 0.3f * Noise.Smooth(new Vector3(p.X, 3f, p.Y) * 0.24f);
        // Sand is told from grass by the blue in its paint alone, so a bluer grass paint would be
        // tinted like a dune.
        bool isSand = paint.Color.B > 0.5f;
        Color fresh = isSand ? new Color(0.95f, 0.95f, 0.97f) : new Color(0.72f, 0.89f, 0.86f), withered = isSand ? new Color(1.03f, 1.02f, 0.99f) : new Color(1.22f, 1.08f, 0.78f);
        return paint with { Color = paint.Color * Color.Lerp(fresh, withered, Math.Clamp(dry, 0f, 1f)) };
    }

    /// <summary>
    /// A fixed level replaces the height field and the lift together.
    /// </summary>
    private Vector3 Place(GroundLayer layer, Vector2 p) => new(p.X, layer.Level ?? heights.Sample(p) + layer.Lift, p.Y);

    private delegate void Piece(int layer, ReadOnlySpan<Vector2> points);

    /// <summary>
    /// The span given to a piece looks into lists that the next cut overwrites, so a callback must
    /// use it at once and not keep it.
    /// </summary>
    private void Visit(int left, int bottom, int right, int top, int step, Piece piece)
    {
        var rest = new List<Vector2>(12);
        var inside = new List<Vector2>(12);
        var outside = new List<Vector2>(12);
        for (int z = bottom; z < top; z += step)
        {
            for (int x = left; x < right; x += step)
            {
                rest.Clear();
                // The last cell shrinks to fit: from 0 to 10 in steps of 4 the cells end at 4, 8
                // and 10.
                int x1 = Math.Min(right, x + step), z1 = Math.Min(top, z + step);
                rest.Add(new Vector2(x, z));
                rest.Add(new Vector2(x1, z));
                rest.Add(new Vector2(x1, z1));
                rest.Add(new Vector2(x, z1));
                // What is left goes from layer to layer until fewer than three points remain.
                for (int i = 0; i < layers.Count && rest.Count > 2; i++)
                {
                    if (layers[i].Edge is not Field edge)
                    {
                        // A layer without an edge takes the whole rest, so layers after it never
                        // get a piece.
                        piece(i, System.Runtime.InteropServices.CollectionsMarshal.AsSpan(rest));
                        break;
                    }

                    Cut(rest, edge, inside, outside);
                    if (inside.Count > 2)
                    {
                        piece(i, System.Runtime.InteropServices.CollectionsMarshal.AsSpan(inside));
                    }

                    (rest, outside) = (outside, rest);
                }
            }
        }
    }

    /// <summary>
    /// Parts a polygon where the edge field is zero: negative points go inside, zero and positive
    /// ones outside. The three lists must be different ones, as both results are cleared first.
    /// </summary>
    private static void Cut(List<Vector2> polygon, Field edge, List<Vector2> inside, List<Vector2> outside)
    {
        inside.Clear();
        outside.Clear();
        // Starting from the last point closes the ring, so the side from last to first is cut as
        // well.
        Vector2 before = polygon[^1];
        float valueBefore = edge.Sample(before);
        foreach (Vector2 point in polygon)
        {
            float value = edge.Sample(point);
            if (value < 0f != valueBefore < 0f)
            {
                // Signs differ here, so the divisor is not zero. From -0.3 to 0.1 the crossing
                // lies at 0.75 of the way. It goes to both sides, so that they meet without a gap.
                Vector2 crossing = Vector2.Lerp(before, point, valueBefore / (valueBefore - value));
                inside.Add(crossing);
                outside.Add(crossing);
            }

            (value < 0f ? inside : outside).Add(point);
            (before, valueBefore) = (point, value);
        }
    }

    /// <summary>Lets a rectangle's rim hang down, so that no gap shows beside ground of another fineness.</summary>
    public void Hem(MeshBuilder mesh, int left, int bottom, int right, int top, int step)
    {
        const float Hang = 0.5f;
        for (int x = left; x < right; x += step)
        {
            int next = Math.Min(right, x + step);
            // The four sides are walked in turned directions, so that each strip faces away from
            // the rectangle.
            Hanging(new(next, bottom), new(x, bottom));
            Hanging(new(x, top), new(next, top));
        }

        for (int z = bottom; z < top; z += step)
        {
            int next = Math.Min(top, z + step);
            Hanging(new(left, z), new(left, next));
            Hanging(new(right, next), new(right, z));
        }

        void Hanging(Vector2 from, Vector2 to)
        {
            // Seen from outside the rectangle, over lower ground.
            GroundLayer layer = At((from + to) / 2f);
            Vector3 a = Place(layer, from), b = Place(layer, to);
            Vector3 down = new(0f, -Hang, 0f);
            Paint paint = Cover(mesh, layer);
            // Normals point up although the strip is upright, so that it is lit like flat ground
            // and does not stand out as a wall.
            int i = mesh.Corner(paint, a, Vector3.UnitY), j = mesh.Corner(paint, b, Vector3.UnitY);
            int k = mesh.Corner(paint, b + down, Vector3.UnitY), l = mesh.Corner(paint, a + down, Vector3.UnitY);
            mesh.Face(paint, i, j, k);
            mesh.Face(paint, i, k, l);
        }
    }
}
