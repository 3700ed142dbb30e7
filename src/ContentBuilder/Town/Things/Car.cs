using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A small parked car, nose to −Z.</summary>
public static class Car
{
    private static readonly string[] Colors = ["C8443A", "E8E4DA", "3F6FA0", "4F8A7A", "E0B040", "5A5E66"];

    public static void Build(MeshBuilder mesh, Random random, float size) => Build(mesh, Color.Parse(Colors[random.Next(Colors.Length)]), 2f, 0.84f, 0.72f, 1.38f, -0.55f, 1.35f);

    /// <param name="half">Half its length.</param>
    /// <param name="cabinFrom">Where the windscreen begins, and where the rear window ends.</param>
    public static void Build(MeshBuilder mesh, Color color, float half, float wide, float belt, float roof, float cabinFrom, float cabinTo)
    {
        if (mesh.Far)
        {
            return;
        }

        Paint paint = Paint.Gloss(color), glass = new(Paint.Shiny, Color.Parse("3E5560")), dark = Paint.Plain("202024");
        mesh.Box(paint, new(-wide, 0.3f, -half), new(wide, belt + 0.12f, half), Sides.All, 0.06f);
        float slope = (roof - belt) * 0.55f, inset = 0.1f, low = belt + 0.12f;
        Vector3 a = new(-wide + 0.03f, low, cabinFrom), b = new(wide - 0.03f, low, cabinFrom), c = new(wide - 0.03f, low, cabinTo), d = new(-wide + 0.03f, low, cabinTo);
        Vector3 e = new(-wide + inset, roof, cabinFrom + slope), f = new(wide - inset, roof, cabinFrom + slope), g = new(wide - inset, roof, cabinTo - slope * 0.5f), h = new(-wide + inset, roof, cabinTo - slope * 0.5f);
        mesh.Quad(glass, a, b, f, e, 9f);
        mesh.Quad(glass, c, d, h, g, 9f);
        mesh.Quad(glass, b, c, g, f, 9f);
        mesh.Quad(glass, d, a, e, h, 9f);
        mesh.Quad(paint, e, f, g, h, 9f);
        foreach (float x in (ReadOnlySpan<float>)[-wide - 0.01f, wide - 0.17f])
        {
            foreach (float z in (ReadOnlySpan<float>)[-half * 0.62f, half * 0.62f])
            {
                Vector3 at = new(x, 0.31f, z), end = at + new Vector3(0.18f, 0f, 0f);
                mesh.Tube(dark, at, end, 0.31f, 0.31f, 12, true);
                mesh.Disc(dark, at, -Vector3.UnitX, 0.31f, 12);
                mesh.Disc(Paint.Plain("C9C9C4"), x < 0f ? at - new Vector3(0.005f, 0f, 0f) : end + new Vector3(0.005f, 0f, 0f), x < 0f ? -Vector3.UnitX : Vector3.UnitX, 0.17f, 10);
            }
        }

        if (!mesh.Near)
        {
            return;
        }

        foreach (float x in (ReadOnlySpan<float>)[-wide + 0.12f, wide - 0.36f])
        {
            mesh.Box(Paint.Plain("F4EFD8"), new(x, 0.52f, -half - 0.015f), new(x + 0.24f, 0.66f, -half + 0.02f));
            mesh.Box(Paint.Plain("B8282E"), new(x, 0.52f, half - 0.02f), new(x + 0.24f, 0.64f, half + 0.015f));
        }

        mesh.Box(Paint.Plain("3A3A40"), new(-wide + 0.05f, 0.3f, -half - 0.05f), new(wide - 0.05f, 0.42f, -half + 0.05f), Sides.All, 0.03f);
        mesh.Box(Paint.Plain("3A3A40"), new(-wide + 0.05f, 0.3f, half - 0.05f), new(wide - 0.05f, 0.42f, half + 0.05f), Sides.All, 0.03f);
        mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Plate, new(0.24f, 0.45f, half + 0.01f), new(-0.24f, 0.45f, half + 0.01f), new(-0.24f, 0.57f, half + 0.01f), new(0.24f, 0.57f, half + 0.01f), 9f);
    }
}
