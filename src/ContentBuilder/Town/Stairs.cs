using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town;

/// <summary>Broad stone steps on a slope, with a handrail in their middle. One walks on the slope itself; the steps lie half a riser around it.</summary>
public static class Stairs
{
    private const float Tread = 0.62f, Flat = 0.03f;

    public static void Place(TownLayout layout, Street street, Action<Vector2, Action<MeshBuilder>> add)
    {
        float length = street.Line.Length, half = street.HalfLanes;
        int count = (int)(length / Tread);
        for (int i = 0; i < count; i++)
        {
            float from = length * i / count, to = length * (i + 1) / count;
            Vector2 a = street.Line.At(from), b = street.Line.At(to), right = street.Line.Right((from + to) / 2f) * half;
            float low = Height(a), high = Height(b), middle = (low + high) / 2f, before = i > 0 ? (Height(street.Line.At(length * (i - 1) / count)) + low) / 2f : low, after = i < count - 1 ? (Height(street.Line.At(length * (i + 2) / count)) + high) / 2f : high;
            if (MathF.Abs(high - low) < Flat || layout.Land.Road.Sample(a) < 0.2f || layout.Land.Pavement.Sample((a + b) / 2f) < 0f)
            {
                continue;
            }

            add((a + b) / 2f, mesh => Step(mesh, a, b, right, middle, before, after));
            if (i % 4 == 0 && i + 4 < count)
            {
                Vector2 end = street.Line.At(length * (i + 4) / count);
                Vector3 foot = new(a.X, low, a.Y), top = new(end.X, Height(end), end.Y);
                add(a, mesh =>
                {
                    mesh.Pose = Pose.None;
                    Railing.Build(mesh, Paint.Plain("4F7A78"), foot, top, 0.95f);
                });
            }
        }

        float Height(Vector2 p) => layout.Land.Heights.Sample(p) + Kerb.Height;
    }

    private static void Step(MeshBuilder mesh, Vector2 a, Vector2 b, Vector2 right, float height, float before, float after)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Pose = Pose.None;
        mesh.Ground = height - 5f;
        Paint top = Paint.Plain("CFC2AA"), riser = Paint.Plain("A0937E");
        Vector3 At(Vector2 p, float side, float y) => new(p.X + right.X * side, y, p.Y + right.Y * side);
        mesh.Quad(top, At(a, -1f, height), At(a, 1f, height), At(b, 1f, height), At(b, -1f, height), 2.6f);
        if (before < height)
        {
            mesh.Quad(riser, At(a, -1f, before), At(a, 1f, before), At(a, 1f, height), At(a, -1f, height), 2.6f);
        }

        if (after < height)
        {
            mesh.Quad(riser, At(b, 1f, after), At(b, -1f, after), At(b, -1f, height), At(b, 1f, height), 2.6f);
        }
    }
}
