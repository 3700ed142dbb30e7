/*
 * Builds two mirrored towers of five steps with an open passage between them, and carved stone on
 * near meshes. A school's gate gets other colours and, unless the mesh is far, a shut iron fence
 * with a name board on top. Build works out each step and hands its front, left and right to
 * Carve, which decorates both faces and sets a flame on the step's outer corner.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Two stepped brick towers, as if one had been cut in half to let people through.</summary>
public static class SplitGate
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        // The passage is at least 5.2 wide, so the plot must be wider than that to leave anything
        // for the towers. A width of 20 gives an inner edge at 4 and towers 6 wide.
        float outer = building.Size.X / 2f, deep = MathF.Min(1.3f, building.Size.Y / 2f), inner = MathF.Max(2.6f, outer * 0.4f), high = building.Height;
        // The title decides, capital letter included, and with it whether the passage is open or
        // shut.
        bool school = building.Title.Contains("Sekolah", StringComparison.Ordinal);
        Paint brick = Building.Skin(mesh, Paint.Plaster(school ? "F6DA98" : "B8623A")), band = Building.Skin(mesh, Paint.Plain(school ? "B9473A" : "E2C28C"));
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            const int Steps = 5;
            for (int i = 0; i < Steps; i++)
            {
                // Each top is the next step's low, so no gap opens. The tops lie at about 0.14,
                // 0.33, 0.58 and 0.88 of the height; the formula would put the fifth at 1.24, so
                // that one is set to the height itself.
                float low = high * i * i / 36f + high * i * 0.11f, top = i == Steps - 1 ? high : high * (i + 1) * (i + 1) / 36f + high * (i + 1) * 0.11f;
                // Steps lose width at the outside while the inner edge stays put, which keeps the
                // passage walls straight.
                float wide = (outer - inner) * (1f - i * 0.17f), z = deep * (1f - i * 0.13f);
                (float x0, float x1) = side < 0f ? (-inner - wide, -inner) : (inner, inner + wide);
                mesh.Box(brick, new(x0, i == 0 ? -0.4f : low, -z), new(x1, top, z), Sides.Standing, 0.03f);
                if (!mesh.Far)
                {
                    Carve(mesh, band, x0, x1, i == 0 ? 0.25f : low, top - 0.3f, -z, side, i);
                    mesh.Box(band, new(x0 - 0.08f, top - 0.22f, -z - 0.08f), new(x1 + (side < 0f ? 0f : 0.08f), top, z + 0.08f), Sides.All, 0.03f);
                }
            }

            (float a, float b) = side < 0f ? (-outer, -inner) : (inner, outer);
            // The solid is a plain box around the whole tower and ignores the steps.
            mesh.Solid(new(a, -0.4f, -deep), new(b, high, deep));
            mesh.Light(LampKind.Lantern, new((a + b) / 2f, 2.8f, -deep - 0.7f));
        }

        if (school && !mesh.Far)
        {
            // Its iron wings are shut: one goes through the gate by asking for it.
            Paint iron = Paint.Plain("35547F");
            // Bars stand three times as far apart when the mesh isn't near, to save boxes.
            for (float x = -inner + 0.1f; x < inner; x += mesh.Near ? 0.2f : 0.6f)
            {
                mesh.Box(iron, new(x, 0.1f, -0.03f), new(x + 0.045f, 2.5f, 0.02f), Sides.Standing);
            }

            foreach (float y in (ReadOnlySpan<float>)[0.2f, 1.2f, 2.3f])
            {
                mesh.Box(iron, new(-inner, y, -0.05f), new(inner, y + 0.07f, 0.04f), Sides.All);
            }

            mesh.Solid(new(-inner, 0f, -0.15f), new(inner, 3f, 0.15f), Engine.Physics.GroundKind.Metal);
            Paint name = new(Paint.Surface, new Engine.Color(0.75f, 0.75f, 0.75f), 0f, 0.4f);
            mesh.Box(Paint.Plain("B9473A"), new(-inner - 0.3f, high * 0.72f, -0.14f), new(inner + 0.3f, high * 0.72f + 0.95f, 0.14f), Sides.All, 0.03f);
            // One name for each side. Turning the sign of both x and z lets it read from left to
            // right from either side.
            foreach (float way in (ReadOnlySpan<float>)[1f, -1f])
            {
                float end = (inner + 0.1f) * way, low = high * 0.72f + 0.1f, z = -0.16f * way;
                mesh.Picture(name, Sheet.Banner(0), new(-end, low, z), new(end, low, z), new(end, low + 0.75f, z), new(-end, low + 0.75f, z));
            }
        }
    }

    /// <summary>What the stonemasons cut into each step: a row of lozenges in a frame, and a flame on the outer corner.</summary>
    private static void Carve(MeshBuilder mesh, Paint stone, float left, float right, float low, float high, float front, float side, int step)
    {
        float wide = right - left, tall = high - low;
        // Small steps would have no room between the two frame lines, so they stay plain and get
        // no flame either.
        if (!mesh.Near || wide < 0.5f || tall < 0.4f)
        {
            return;
        }

        float inset = 0.14f;
        foreach (float face in (ReadOnlySpan<float>)[front, -front])
        {
            float way = MathF.Sign(face), z = face + way * 0.03f;
            foreach (float y in (ReadOnlySpan<float>)[low + 0.06f, high - 0.12f])
            {
                // On the front face z is the smaller of the two, on the back face the larger; Min
                // and Max keep the box's corners in order.
                mesh.Box(stone, new(left + inset, y, MathF.Min(face, z)), new(right - inset, y + 0.06f, MathF.Max(face, z)), Sides.All);
            }

            // About one lozenge for each 0.6, and at least one: a width of 2 gives three.
            int count = Math.Max(1, (int)(wide / 0.6f));
            for (int i = 0; i < count; i++)
            {
                Vector3 middle = new(left + wide * (i + 0.5f) / count, (low + high) / 2f, z + way * 0.01f);
                float size = MathF.Min(wide / count, tall) * 0.34f;
                // A disc of four pieces is a lozenge. The darker disc and the ball come slightly
                // further out so that they aren't hidden in it.
                mesh.Disc(stone, middle, Vector3.UnitZ * way, size, 4);
                mesh.Disc(stone.Shaded(0.72f), middle + Vector3.UnitZ * (way * 0.012f), Vector3.UnitZ * way, size * 0.6f, 8);
                mesh.Ball(stone, middle + Vector3.UnitZ * (way * 0.012f), new Vector3(size * 0.3f), 6);
            }
        }

        float corner = side < 0f ? left + 0.16f : right - 0.16f;
        // Build passes a high that is 0.3 below the step's top, so this starts on the top itself.
        // Flames shrink from 0.65 on the first step to 0.33 on the last.
        mesh.Tube(stone, new(corner, high + 0.3f, 0f), new(corner + side * 0.16f, high + 0.95f - 0.08f * step, 0f), 0.17f, 0.02f, 4);
    }
}
