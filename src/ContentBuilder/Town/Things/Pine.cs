using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A narrow tree that leaves the view along a street free: long leaves hang down its sides like tiles on a roof.</summary>
public static class Pine
{
    /// <summary>People walk under it: the leaves at its foot hang down to somebody's hair.</summary>
    private const float Lowest = 2.15f;

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        Color green = Color.Lerp(Color.Parse("3F7A4A"), Color.Parse("6F9C48"), random.NextSingle());
        float height = 4.3f * size, radius = 0.74f * size;
        Vector3 middle = new(0f, Lowest + height / 2f, 0f);
        if (mesh.Far)
        {
            mesh.Tube(new Paint(Paint.Distant, Color.Parse("6E5340")), Vector3.Zero, new(0f, Lowest + 0.3f, 0f), 0.12f, 0.09f, 3);
            mesh.Ball(new Paint(Paint.Distant, green), middle, new Vector3(radius * 0.9f, height / 2f, radius * 0.9f), 5);
            return;
        }

        mesh.Tube(Paint.Plain("6E5340"), new(0f, -0.1f, 0f), new(0f, Lowest + 0.6f, 0f), 0.12f, 0.08f, 6);
        Paint inside = Paint.Leaf(green * 0.5f);
        float[] steps = [0.04f, 0.2f, 0.6f, 0.98f];
        for (int i = 1; i < steps.Length; i++)
        {
            mesh.Tube(inside, At(steps[i - 1]), At(steps[i]), Wide(steps[i - 1]) * 0.62f, Wide(steps[i]) * 0.62f, mesh.Near ? 7 : 5, i == 1);
        }

        // From below upwards, each row over the one before it.
        int leaves = mesh.Near ? 250 : 34;
        float length = (mesh.Near ? 0.52f : 1.3f) * size;
        Paint leaf = Paint.Leaf(green);
        for (int i = 0; i < leaves; i++)
        {
            float up = MathF.Pow((i + random.NextSingle()) / leaves, 1.15f);
            (float sin, float cos) = MathF.SinCos(i * 2.4f + random.NextSingle() * 0.8f);
            Vector3 away = new(sin, 0f, cos), across = new(cos, 0f, -sin);
            Vector3 along = Maths.Normalize(away * (0.3f + 0.35f * random.NextSingle()) - Vector3.UnitY + across * (random.NextSingle() - 0.5f) * 0.7f);
            Vector3 at = At(up) + away * (Wide(up) * (0.72f + 0.2f * random.NextSingle()) + 0.04f), reach = along * length * (0.8f + 0.4f * random.NextSingle()) / 2f;
            Vector3 side = Maths.Normalize(Vector3.Cross(along, away)) * reach.Length() * 0.72f;
            mesh.Leaf(leaf, at - reach - side, at - reach + side, at + reach + side, at + reach - side, Maths.Normalize(away + Vector3.UnitY * 0.35f), 0.74f + 0.2f * up + 0.16f * random.NextSingle(), LeafShape.Twig);
        }

        Vector3 At(float up) => new(0f, Lowest + height * up, 0f);

        // Widest a fifth of the way up, and pointed.
        float Wide(float up) => radius * MathF.Min(0.55f + 2.25f * up, 1.06f * MathF.Pow(1f - up, 0.7f) + 0.06f);
    }
}
