using Corvane.ContentBuilder.Town.Layout;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Two stepped brick towers, as if one had been cut in half to let people through.</summary>
public static class SplitGate
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float outer = building.Size.X / 2f, deep = MathF.Min(1.3f, building.Size.Y / 2f), inner = MathF.Max(2.6f, outer * 0.4f), high = building.Height;
        bool school = building.Title.Contains("Sekolah", StringComparison.Ordinal);
        Paint brick = Building.Skin(mesh, Paint.Plaster(school ? "F1E7D4" : "B8623A")), band = Building.Skin(mesh, Paint.Plain(school ? "B9473A" : "E2C28C"));
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            const int Steps = 5;
            for (int i = 0; i < Steps; i++)
            {
                float low = high * i * i / 36f + high * i * 0.11f, top = i == Steps - 1 ? high : high * (i + 1) * (i + 1) / 36f + high * (i + 1) * 0.11f;
                float wide = (outer - inner) * (1f - i * 0.17f), z = deep * (1f - i * 0.13f);
                (float x0, float x1) = side < 0f ? (-inner - wide, -inner) : (inner, inner + wide);
                mesh.Box(brick, new(x0, i == 0 ? -0.4f : low, -z), new(x1, top, z), Sides.Standing, 0.03f);
                if (!mesh.Far)
                {
                    mesh.Box(band, new(x0 - 0.08f, top - 0.22f, -z - 0.08f), new(x1 + (side < 0f ? 0f : 0.08f), top, z + 0.08f), Sides.All, 0.03f);
                }
            }

            (float a, float b) = side < 0f ? (-outer, -inner) : (inner, outer);
            mesh.Solid(new(a, -0.4f, -deep), new(b, high, deep));
            mesh.Light(LampKind.Lantern, new((a + b) / 2f, 2.8f, -deep - 0.7f));
        }

        if (school && !mesh.Far)
        {
            // Its iron wings are shut: one goes through the gate by asking for it.
            Paint iron = Paint.Plain("35547F");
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
            mesh.Picture(name, Sheet.Banner(0), new(-inner - 0.1f, high * 0.72f + 0.1f, -0.16f), new(inner + 0.1f, high * 0.72f + 0.1f, -0.16f), new(inner + 0.1f, high * 0.72f + 0.85f, -0.16f), new(-inner - 0.1f, high * 0.72f + 0.85f, -0.16f));
        }
    }
}
