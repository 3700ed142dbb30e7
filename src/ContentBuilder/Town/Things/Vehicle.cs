using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>What a bus is made of: a body on wheels, a cabin of glass between pillars. The nose points to −Z, the kerb lies to its left, at +X.</summary>
/// <param name="Half">Half its length.</param>
/// <param name="Wide">Half its width.</param>
/// <param name="Belt">Where the windows begin.</param>
/// <param name="Screen">Where the windscreen stands on the body, and where the rear window does.</param>
public sealed record Vehicle(Color Color, float Half, float Wide, float Belt, float Roof, float Screen, float Rear)
{
    private const float Sill = 0.28f, Out = 0.012f, WheelRadius = 0.31f;

    private static readonly Paint Dark = Paint.Plain("202024"), Glass = new(Paint.Shiny, Color.Parse("5F7F8C")), Steel = Paint.Plain("C9C9C4"), Black = Paint.Plain("2C2C32");

    private Paint Body => Paint.Gloss(Color);

    private float Lean => (Roof - Belt) * 0.5f;

    /// <param name="windows">On each side.</param>
    public void Build(MeshBuilder mesh, int windows)
    {
        mesh.Box(Body, new(-Wide, Sill, -Half), new(Wide, Belt, Half), Sides.All, 0.06f);
        float inset = 0.11f, front = Screen + Lean, back = Rear - Lean * 0.45f;
        Vector3 a = new(-Wide + 0.03f, Belt, Screen), b = new(Wide - 0.03f, Belt, Screen), c = new(Wide - 0.03f, Belt, Rear), d = new(-Wide + 0.03f, Belt, Rear);
        Vector3 e = new(-Wide + inset, Roof, front), f = new(Wide - inset, Roof, front), g = new(Wide - inset, Roof, back), h = new(-Wide + inset, Roof, back);
        foreach ((Vector3 p, Vector3 q, Vector3 r, Vector3 s, int panes) in (ReadOnlySpan<(Vector3, Vector3, Vector3, Vector3, int)>)[(a, b, f, e, 1), (c, d, h, g, 1), (b, c, g, f, windows), (d, a, e, h, windows)])
        {
            mesh.Quad(Body, p, q, r, s, 9f);
            Panes(mesh, p, q, r, s, panes);
        }

        mesh.Quad(Body.Shaded(1.05f), e, f, g, h, 9f);
        Wheels(mesh);
        if (mesh.Near)
        {
            Details(mesh);
        }
    }

    public void Stripe(MeshBuilder mesh, Color color, float low, float high)
    {
        Side(mesh, Paint.Plain(color), 1, Wide + Out / 2f, -Half + 0.07f, Half - 0.07f, low, high);
        Side(mesh, Paint.Plain(color), -1, -Wide - Out / 2f, -Half + 0.07f, Half - 0.07f, low, high);
    }

    private static void Side(MeshBuilder mesh, Paint paint, int side, float x, float from, float to, float low, float high)
    {
        (float left, float right) = side > 0 ? (from, to) : (to, from);
        mesh.Quad(paint, new(x, low, left), new(x, low, right), new(x, high, right), new(x, high, left), 9f);
    }

    /// <summary>Glass a little before the wall, so that the body shows between the panes.</summary>
    private static void Panes(MeshBuilder mesh, Vector3 a, Vector3 b, Vector3 c, Vector3 d, int count)
    {
        Vector3 away = Vector3.Normalize(Vector3.Cross(d - a, b - a)) * Out;
        for (int i = 0; i < count; i++)
        {
            float from = (i + 0.06f) / count, to = (i + 0.94f) / count;
            mesh.Quad(Glass, P(from, 0.08f), P(to, 0.08f), P(to, 0.88f), P(from, 0.88f), 9f);
            if (mesh.Near)
            {
                // The street opposite lies in the glass: dark below, and a bright band of sky aslant.
                float width = to - from, lean = MathF.Min(0.25f * width, 0.06f);
                Band(Glass.Shaded(0.62f), from, to, 0.08f, 0.3f + 0.05f * (i % 3), 0f, 1.5f);
                Band(Glass.Shaded(1.35f), from + 0.2f * width, from + 0.42f * width, 0.08f, 0.88f, lean, 2f);
                Band(Glass.Shaded(1.22f), from + 0.5f * width, from + 0.57f * width, 0.08f, 0.88f, lean, 2f);
            }
        }

        void Band(Paint paint, float left, float right, float low, float high, float lean, float layers) =>
            mesh.Quad(paint, P(left, low, layers), P(right, low, layers), P(right + lean, high, layers), P(left + lean, high, layers), 9f);

        Vector3 P(float u, float v, float layers = 1f) => Vector3.Lerp(Vector3.Lerp(a, b, u), Vector3.Lerp(d, c, u), v) + away * layers;
    }

    private void Wheels(MeshBuilder mesh)
    {
        foreach (int side in (ReadOnlySpan<int>)[-1, 1])
        {
            foreach (float z in (ReadOnlySpan<float>)[-Half * 0.62f, Half * 0.62f])
            {
                Vector3 at = new(side * (Wide - 0.14f), WheelRadius, z), end = at with { X = side * (Wide + 0.015f) };
                mesh.Tube(Dark, at, end, WheelRadius, WheelRadius, 12, true);
                mesh.Disc(Steel, end with { X = side * (Wide + 0.02f) }, Vector3.UnitX * side, 0.17f, 8);
            }
        }
    }

    private void Details(MeshBuilder mesh)
    {
        foreach (int side in (ReadOnlySpan<int>)[-1, 1])
        {
            float x = side * (Wide - 0.24f);
            mesh.Box(Paint.Plain("F4EFD8"), new(x - 0.13f, Belt - 0.32f, -Half - 0.015f), new(x + 0.13f, Belt - 0.18f, -Half + 0.02f), Sides.Around);
            mesh.Box(Paint.Plain("B8282E"), new(x - 0.1f, Belt - 0.34f, Half - 0.02f), new(x + 0.1f, Belt - 0.14f, Half + 0.015f), Sides.Around);
            mesh.Box(Body.Shaded(0.9f), new(side * (Wide + 0.1f) - 0.07f, Belt + 0.04f, Screen + 0.16f), new(side * (Wide + 0.1f) + 0.07f, Belt + 0.17f, Screen + 0.24f), Sides.All);
        }

        foreach (float z in (ReadOnlySpan<float>)[-Half, Half])
        {
            mesh.Box(Black, new(-Wide + 0.05f, 0.28f, z - 0.05f), new(Wide - 0.05f, 0.42f, z + 0.05f), Sides.All, 0.03f);
        }

        mesh.Box(Black, new(-0.34f, Belt - 0.31f, -Half - 0.012f), new(0.34f, Belt - 0.2f, -Half), Sides.Front);
        mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Plate, new(0.24f, 0.45f, Half + 0.055f), new(-0.24f, 0.45f, Half + 0.055f), new(-0.24f, 0.57f, Half + 0.055f), new(0.24f, 0.57f, Half + 0.055f), 9f);
    }
}
