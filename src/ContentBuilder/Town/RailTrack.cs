/*
 * Lays a railway along the points of a plan line, cut into short straight pieces. Place takes the
 * ground heights and works out the ends, then hands add a middle point and an action for the
 * piece. That action calls Build, which draws rails and sleepers as finely as the mesh asks.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town;

/// <summary>Rails on wooden sleepers.</summary>
public static class RailTrack
{
    private const float Gauge = 1.07f, SleeperStep = 0.75f, Piece = 3f;

    public static void Place(TownLayout layout, PlanLine line, Action<Vector2, Action<MeshBuilder>> add)
    {
        var route = new Route(line.Words.Skip(1).Select(text => TownPlan.Point(text, line)), false);
        // Rounded so that the pieces share the length evenly: 10 m gives 3 pieces of 3.33 m. The 1
        // keeps a very short track from vanishing.
        int pieces = Math.Max(1, (int)MathF.Round(route.Length / Piece));
        for (int i = 0; i < pieces; i++)
        {
            float from = route.Length * i / pieces, to = route.Length * (i + 1) / pieces;
            Vector2 a = route.At(from), b = route.At(to), right = route.Right((from + to) / 2f);
            float lowA = layout.Land.At(a), lowB = layout.Land.At(b);
            // Over water, where a sample is below zero, the piece lies level on the higher end and
            // at least at 1.1: ends of 0.4 and 1.3 both become 1.3.
            if (layout.Land.Water.Sample(a) < 0f || layout.Land.Water.Sample(b) < 0f)
            {
                lowA = lowB = MathF.Max(1.1f, MathF.Max(lowA, lowB));
            }

            add((a + b) / 2f, mesh => Build(mesh, a, b, right, lowA, lowB));
        }
    }

    private static void Build(MeshBuilder mesh, Vector2 a, Vector2 b, Vector2 right, float lowA, float lowB)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Pose = Pose.None;
        Paint steel = Paint.Plain("8F8A88"), wood = Paint.Plain("6E543E");
        Vector3 At(Vector2 p, float side, float low, float high) => new(p.X + right.X * side, low + high, p.Y + right.Y * side);
        foreach (float side in (ReadOnlySpan<float>)[-Gauge / 2f, Gauge / 2f])
        {
            const float Half = 0.035f, High = 0.2f;
            mesh.Quad(steel.Shaded(1.15f), At(a, side - Half, lowA, High), At(a, side + Half, lowA, High), At(b, side + Half, lowB, High), At(b, side - Half, lowB, High), 9f);
            if (mesh.Near)
            {
                // The sides start at 0.06, just under the sleepers' tops at 0.08, so no gap shows
                // on a sleeper.
                mesh.Quad(steel.Shaded(0.6f), At(b, side - Half, lowB, 0.06f), At(a, side - Half, lowA, 0.06f), At(a, side - Half, lowA, High), At(b, side - Half, lowB, High), 9f);
                mesh.Quad(steel.Shaded(0.6f), At(a, side + Half, lowA, 0.06f), At(b, side + Half, lowB, 0.06f), At(b, side + Half, lowB, High), At(a, side + Half, lowA, High), 9f);
            }
        }

        float length = (b - a).Length();
        float step = mesh.Near ? SleeperStep : SleeperStep * 2f;
        Vector2 along = (b - a) / length * 0.12f;
        // Half a step at either end keeps the spacing across the joint: a 3 m piece has sleepers
        // at 0.375, 1.125, 1.875 and 2.625 when near.
        for (float at = step / 2f; at < length; at += step)
        {
            Vector2 middle = Vector2.Lerp(a, b, at / length);
            float low = lowA + (lowB - lowA) * at / length;
            mesh.Quad(wood, At(middle - along, -1f, low, 0.08f), At(middle - along, 1f, low, 0.08f), At(middle + along, 1f, low, 0.08f), At(middle + along, -1f, low, 0.08f), 9f);
            if (mesh.Near)
            {
                mesh.Quad(wood.Shaded(0.8f), At(middle - along, -1f, low, 0f), At(middle - along, 1f, low, 0f), At(middle - along, 1f, low, 0.08f), At(middle - along, -1f, low, 0.08f), 9f);
                mesh.Quad(wood.Shaded(0.8f), At(middle + along, 1f, low, 0f), At(middle + along, -1f, low, 0f), At(middle + along, -1f, low, 0.08f), At(middle + along, 1f, low, 0.08f), 9f);
            }
        }
    }
}
