/*
 * Cuts a sloping street into treads and gives them to two users: Place hands drawing callbacks for
 * steps and handrails to the caller, and AddTreads puts the same treads into the collision data.
 * Both read Treads, so what is seen and what is felt agree as long as the rules stay in that one
 * method. Points are in the town's coordinates, which is why the callbacks reset the mesh's pose
 * before they draw.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.ContentBuilder.Town;

/// <summary>Broad stone steps on a slope, with a handrail in their middle. One walks on the slope itself; the steps lie half a riser around it, and only feet feel them.</summary>
public static class Stairs
{
    private const float TreadLength = 0.62f, Flat = 0.03f, Crooked = 0.12f;

    /// <summary>The neighbours have painted them two by two; feet have left this share of it on the treads.</summary>
    private const float Trodden = 0.42f;

    private static readonly Color s_stone = Color.Parse("CFC2AA");
    private static readonly Color[] s_painted = [.. new[] { "C8604E", "DE9A4A", "E3C56A", "7DA56A", "5A93A0", "8A76A6" }.Select(static color => Color.Parse(color))];

    /// <summary>One tread between two points of the street's middle, with its height and those of its neighbours.</summary>
    private readonly record struct Tread(int Number, Vector2 From, Vector2 To, Vector2 Right, float Height, float Before, float After);

    public static void Place(TownLayout layout, Street street, Action<Vector2, Action<MeshBuilder>> add)
    {
        int count = CountOf(street);
        foreach (Tread step in Treads(layout, street))
        {
            add((step.From + step.To) / 2f, mesh => Step(mesh, step));
            // A rail spans four treads and ends where the next one starts. With 16 treads rails
            // begin at 0, 4 and 8, but not at 12, because 12 + 4 is not below 16. A tread that
            // Treads has skipped starts no rail either.
            if (step.Number % 4 == 0 && step.Number + 4 < count)
            {
                Vector2 end = street.Line.At(street.Line.Length * (step.Number + 4) / count);
                Vector3 foot = new(step.From.X, Height(layout, step.From), step.From.Y), top = new(end.X, Height(layout, end), end.Y);
                add(step.From, mesh =>
                {
                    mesh.Pose = Pose.None;
                    Railing.Build(mesh, Paint.Plain("4F7A78"), foot, top, 0.95f);
                });
            }
        }
    }

    /// <summary>The treads as feet feel them.</summary>
    public static void AddTreads(TownLayout layout, Street street, CollisionData collision)
    {
        foreach (Tread step in Treads(layout, street))
        {
            // Just the level top goes in, as two triangles that share the diagonal from a to c;
            // risers are left out.
            Vector3 a = At(step, step.From, -1f, step.Height), b = At(step, step.From, 1f, step.Height);
            Vector3 c = At(step, step.To, 1f, step.Height), d = At(step, step.To, -1f, step.Height);
            collision.Triangles.Add(new CollisionTriangle(a, b, c, GroundKind.Tiles));
            collision.Triangles.Add(new CollisionTriangle(a, c, d, GroundKind.Tiles));
        }
    }

    private static IEnumerable<Tread> Treads(TownLayout layout, Street street)
    {
        float length = street.Line.Length, half = street.HalfLanes;
        int count = CountOf(street);
        for (int i = 0; i < count; i++)
        {
            float from = length * i / count, to = length * (i + 1) / count;
            Vector2 a = street.Line.At(from), b = street.Line.At(to);
            float low = Height(layout, a), high = Height(layout, b), middle = (low + high) / 2f;
            // No step where the ground rises less than Flat over the tread, or where the road or
            // pavement samples fall below their limits. Numbers are not closed up afterwards, so
            // colours and rails keep their places along the street.
            if (MathF.Abs(high - low) < Flat || layout.Land.Road.Sample(a) < 0.2f || layout.Land.Pavement.Sample((a + b) / 2f) < 0f)
            {
                continue;
            }

            // Where the ground leans to a side, as at the turn into a road, steps would stick out of it.
            Vector2 right = street.Line.Right((from + to) / 2f) * half, centre = (a + b) / 2f;
            if (MathF.Max(MathF.Abs(Height(layout, centre + right) - middle), MathF.Abs(Height(layout, centre - right) - middle)) > Crooked)
            {
                continue;
            }

            // The neighbour's height is worked out from the ground, even if that neighbour is
            // skipped. With ground at 0.9, 1.0 and 1.1 this tread lies at 1.05 and the one before
            // at 0.95. At either end of the street the ground itself stands in, which gives half a
            // riser.
            float before = i > 0 ? (Height(layout, street.Line.At(length * (i - 1) / count)) + low) / 2f : low;
            float after = i < count - 1 ? (Height(layout, street.Line.At(length * (i + 2) / count)) + high) / 2f : high;
            yield return new Tread(i, a, b, right, middle, before, after);
        }
    }

    /// <summary>
    /// Rounding down makes treads at least TreadLength long: 10 m give 16 of 0.625 m. A street
    /// shorter than one tread gets none.
    /// </summary>
    private static int CountOf(Street street) => (int)(street.Line.Length / TreadLength);

    private static float Height(TownLayout layout, Vector2 p) => layout.Land.Heights.Sample(p) + Kerb.Height;

    /// <summary>
    /// Right already reaches from the middle to the edge, so a side of -1 or 1 lands on the edge.
    /// The plan's Y becomes Z.
    /// </summary>
    private static Vector3 At(in Tread step, Vector2 p, float side, float y) => new(p.X + step.Right.X * side, y, p.Y + step.Right.Y * side);

    private static void Step(MeshBuilder mesh, Tread step)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Pose = Pose.None;
        mesh.Ground = step.Height - 5f;
        // Whole-number division pairs the treads: 0 and 1 share the first colour, 2 and 3 the
        // second, and tread 12 begins again.
        Color paint = s_painted[step.Number / 2 % s_painted.Length];
        Paint top = Paint.Plain(Color.Lerp(s_stone, paint, Trodden)), riser = Paint.Plain(paint);
        mesh.Quad(top, At(step, step.From, -1f, step.Height), At(step, step.From, 1f, step.Height), At(step, step.To, 1f, step.Height), At(step, step.To, -1f, step.Height), 2.6f);
        // The higher of two neighbours draws the riser between them, so it is drawn once whether
        // the street climbs or falls.
        if (step.Before < step.Height)
        {
            mesh.Quad(riser, At(step, step.From, -1f, step.Before), At(step, step.From, 1f, step.Before), At(step, step.From, 1f, step.Height), At(step, step.From, -1f, step.Height), 2.6f);
        }

        if (step.After < step.Height)
        {
            mesh.Quad(riser, At(step, step.To, 1f, step.After), At(step, step.To, -1f, step.After), At(step, step.To, -1f, step.Height), At(step, step.To, 1f, step.Height), 2.6f);
        }
    }
}
