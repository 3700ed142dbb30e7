/*
 * Builds a van or bus out of boxes, quads, tubes and discs from a few measures. Build lays the
 * body box, derives the cabin's eight corners from Belt, Roof, Screen and Rear, fills the four
 * walls through Panes, then adds Top and Wheels, and Details when the mesh is near. Half against
 * Long decides between a small and a long vehicle for wheels, mirrors and headlamps. Stripe is a
 * separate call for whoever builds the vehicle. Thin layers stand a few millimetres apart, since
 * surfaces in one plane would flicker.
 */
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
    /// <summary>
    /// Sill is the height of the body's underside and Out how far the glass stands off the wall. A
    /// Half above Long makes a long vehicle; exactly 3 still counts as small.
    /// </summary>
    private const float Sill = 0.28f, Out = 0.012f, Long = 3f;

    private static readonly Paint Dark = Paint.Plain("202024"), Glass = new(Paint.Shiny, Color.Parse("5F7F8C")), Steel = Paint.Plain("C9C9C4"), Black = Paint.Plain("2C2C32");

    private Paint Body => Paint.Gloss(Color);

    /// <summary>How far behind the middle its wheels stand, front and rear.</summary>
    public (float Front, float Rear) Axles { get; init; } = (-Half * 0.62f, Half * 0.62f);

    private float WheelRadius => Half > Long ? 0.41f : 0.31f;

    /// <summary>
    /// How far the windscreen leans back on its way up: 0.41 for a belt at 1.02 and a roof at 1.84.
    /// </summary>
    private float Lean => (Roof - Belt) * 0.5f;

    /// <param name="windows">On each side.</param>
    public void Build(MeshBuilder mesh, int windows)
    {
        mesh.Box(Body, new(-Wide, Sill, -Half), new(Wide, Belt, Half), Sides.All, 0.06f);
        // The roof is shorter than the belt line at both ends. With Screen at -1.8, Rear at 1.93
        // and a Lean of 0.41 it reaches from -1.39 to about 1.75.
        float inset = 0.11f, front = Screen + Lean, back = Rear - Lean * 0.45f;
        // a to d go round the cabin at the belt, e to h above them at the roof: -X front, +X
        // front, +X rear, -X rear. The walls and Top rely on this order.
        Vector3 a = new(-Wide + 0.03f, Belt, Screen), b = new(Wide - 0.03f, Belt, Screen), c = new(Wide - 0.03f, Belt, Rear), d = new(-Wide + 0.03f, Belt, Rear);
        Vector3 e = new(-Wide + inset, Roof, front), f = new(Wide - inset, Roof, front), g = new(Wide - inset, Roof, back), h = new(-Wide + inset, Roof, back);
        // A wall is given as its lower edge, then its upper edge backwards, which makes the cross
        // product in Panes point outwards. Front and rear have one pane with a fixed guest; the
        // sides take the number asked for.
        foreach ((Vector3 p, Vector3 q, Vector3 r, Vector3 s, int panes, BusWindow.Guest first) in (ReadOnlySpan<(Vector3, Vector3, Vector3, Vector3, int, BusWindow.Guest)>)
            [(a, b, f, e, 1, BusWindow.Guest.Driver), (c, d, h, g, 1, BusWindow.Guest.LastRow), (b, c, g, f, windows, BusWindow.Guest.Soles), (d, a, e, h, windows, BusWindow.Guest.Sleeper)])
        {
            mesh.Quad(Body, p, q, r, s, 9f);
            Panes(mesh, p, q, r, s, panes, first);
        }

        Top(mesh, e, f, g, h);
        Wheels(mesh);
        if (mesh.Near)
        {
            Details(mesh);
        }
    }

    public void Stripe(MeshBuilder mesh, Color color, float low, float high)
    {
        // Half of Out off the body, so the stripe lies over the paint but under the wheel arches,
        // which stand 0.014 out.
        Side(mesh, Paint.Plain(color), 1, Wide + Out / 2f, -Half + 0.07f, Half - 0.07f, low, high);
        Side(mesh, Paint.Plain(color), -1, -Wide - Out / 2f, -Half + 0.07f, Half - 0.07f, low, high);
    }

    /// <summary>
    /// The ends change places on the -X side, so that the quad faces outwards there too.
    /// </summary>
    private static void Side(MeshBuilder mesh, Paint paint, int side, float x, float from, float to, float low, float high)
    {
        (float left, float right) = side > 0 ? (from, to) : (to, from);
        mesh.Quad(paint, new(x, low, left), new(x, low, right), new(x, high, right), new(x, high, left), 9f);
    }

    /// <summary>Glass a little before the wall, so that the body shows between the panes.</summary>
    /// <param name="first">Who sits at the leftmost one; those who travel follow each other.</param>
    private static void Panes(MeshBuilder mesh, Vector3 a, Vector3 b, Vector3 c, Vector3 d, int count, BusWindow.Guest first)
    {
        // Rows wrap round after Nobody, so the guests numbered 0 to Nobody take turns. A single
        // pane takes its guest as given, without wrapping.
        const int Travellers = (int)BusWindow.Guest.Nobody + 1;
        // d - a goes up the wall and b - a along it. On the front wall that is +Y by +X, giving
        // -Z, out of the cabin; corners in the opposite order would put the glass inside.
        Vector3 away = Vector3.Normalize(Vector3.Cross(d - a, b - a)) * Out;
        for (int i = 0; i < count; i++)
        {
            // Leaves 0.06 of a pane's share free at either end as pillar: of three panes the first
            // goes from 0.02 to about 0.31 of the wall, and the second begins at about 0.35.
            float from = (i + 0.06f) / count, to = (i + 0.94f) / count;
            if (mesh.Near)
            {
                new BusWindow(mesh, P(from, 0.08f), P(to, 0.08f), P(to, 0.88f), P(from, 0.88f)).Fill(count == 1 ? first : (BusWindow.Guest)(((int)first + i) % Travellers));
            }
            else
            {
                mesh.Quad(Glass, P(from, 0.08f), P(to, 0.08f), P(to, 0.88f), P(from, 0.88f), 9f);
            }
        }

        // u runs along the lower and the upper edge, v between them, so the panes follow walls
        // that lean or narrow towards the roof.
        Vector3 P(float u, float v) => Vector3.Lerp(Vector3.Lerp(a, b, u), Vector3.Lerp(d, c, u), v) + away;
    }

    /// <summary>The roof is a little domed, so that rain runs off and light catches its edges.</summary>
    private void Top(MeshBuilder mesh, Vector3 e, Vector3 f, Vector3 g, Vector3 h)
    {
        const float Rise = 0.07f, In = 0.16f;
        Paint roof = Body.Shaded(1.05f);
        if (!mesh.Near)
        {
            mesh.Quad(roof, e, f, g, h, 9f);
            return;
        }

        // The raised inner panel; the four strips below slope from it down to the roof's corners.
        Vector3 a = e + new Vector3(In, Rise, In), b = f + new Vector3(-In, Rise, In), c = g + new Vector3(-In, Rise, -In), d = h + new Vector3(In, Rise, -In);
        mesh.Quad(roof, a, b, c, d, 9f);
        mesh.Quad(roof, e, f, b, a, 9f);
        mesh.Quad(roof, f, g, c, b, 9f);
        mesh.Quad(roof, g, h, d, c, 9f);
        mesh.Quad(roof, h, e, a, d, 9f);
    }

    private void Wheels(MeshBuilder mesh)
    {
        const int Holes = 8;
        bool isRich = mesh.Near && Half > Long;
        int round = isRich ? 26 : mesh.Near ? 16 : 12;
        float radius = WheelRadius;
        foreach (int side in (ReadOnlySpan<int>)[-1, 1])
        {
            // Axles are worked out when the record is made, at about ±1.21 for a Half of 1.95,
            // unless set. A copy by "with" that changes Half keeps the old ones.
            foreach (float z in (ReadOnlySpan<float>)[Axles.Front, Axles.Rear])
            {
                // The axle is as high as the radius, so the wheel touches the ground at 0. Rim,
                // plate and holes lie one, two and three times "away" outside the wheel's face, to
                // keep them out of each other's plane.
                Vector3 at = new(side * (Wide - 0.14f), radius, z), end = at with { X = side * (Wide + 0.02f) }, away = Vector3.UnitX * (side * 0.004f);
                mesh.Tube(Dark, at, end, radius, radius, round, true);
                mesh.Disc(Steel, end + away, Vector3.UnitX * side, radius * 0.62f, isRich ? 20 : mesh.Near ? 12 : 8);
                if (!isRich)
                {
                    continue;
                }

                Arch(mesh, side, z, radius * 1.2f);
                mesh.Disc(Paint.Plain("8E949C"), end + away * 2f, Vector3.UnitX * side, radius * 0.53f, 20);
                for (int i = 0; i < Holes; i++)
                {
                    (float sin, float cos) = MathF.SinCos((i + 0.5f) * MathF.Tau / Holes);
                    mesh.Disc(Black, end + away * 3f + new Vector3(0f, sin, cos) * (radius * 0.4f), Vector3.UnitX * side, radius * 0.075f, 7);
                }

                mesh.Tube(Steel, end, end + Vector3.UnitX * (side * 0.05f), radius * 0.24f, radius * 0.19f, 12, true);
            }
        }
    }

    /// <summary>The dark under the mudguard, as high as the wheel may spring.</summary>
    private void Arch(MeshBuilder mesh, int side, float z, float radius)
    {
        const int Parts = 14;
        // Between the body's side and the wheel's face at 0.02, so the dark covers paint and
        // stripe but not the wheel.
        float x = side * (Wide + 0.014f);
        for (int i = 0; i < Parts; i++)
        {
            Vector3 from = On(i), to = On(i + 1), middle = new(x, WheelRadius, z);
            // A fan over the upper half circle, from behind the wheel to before it. The order is
            // swapped by side to keep it facing outwards.
            mesh.Triangle(Dark, middle, side > 0 ? from : to, side > 0 ? to : from);
        }

        Vector3 On(int i)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.PI / Parts);
            return new Vector3(x, WheelRadius + sin * radius, z + cos * radius);
        }
    }

    /// <summary>Brake, turn and reverse, one above the other in a black housing.</summary>
    private void Lamps(MeshBuilder mesh, float x)
    {
        const float Radius = 0.075f, Apart = 0.17f, Low = 0.5f;
        ReadOnlySpan<string> glasses = ["F4EFD8", "F0952E", "D62F2F"];
        mesh.Box(Black, new(x - 0.1f, Low, Half - 0.02f), new(x + 0.1f, Low + Apart * 3f + 0.03f, Half + 0.035f), Sides.Around, 0.02f);
        for (int i = 0; i < glasses.Length; i++)
        {
            // From the bottom up pale, orange and red, at 0.60, 0.77 and 0.94 in a housing from
            // 0.5 to 1.04. Rim, glass and glint stand 3, 8 and 13 mm off the housing's back.
            Vector3 at = new(x, Low + 0.1f + Apart * i, Half + 0.038f);
            mesh.Disc(Steel, at, Vector3.UnitZ, Radius + 0.012f, 14);
            mesh.Disc(Paint.Plain(Color.Parse(glasses[i]), 0.35f), at + Vector3.UnitZ * 0.005f, Vector3.UnitZ, Radius, 14);
            mesh.Disc(Paint.Plain(Color.Lerp(Color.Parse(glasses[i]), Color.White, 0.4f), 0.35f), at + new Vector3(-0.02f, 0.025f, 0.01f), Vector3.UnitZ, 0.02f, 7);
        }
    }

    private void Details(MeshBuilder mesh)
    {
        foreach (int side in (ReadOnlySpan<int>)[-1, 1])
        {
            float x = side * (Wide - 0.24f);
            if (Half <= Long)
            {
                mesh.Box(Paint.Plain("F4EFD8"), new(x - 0.13f, Belt - 0.32f, -Half - 0.015f), new(x + 0.13f, Belt - 0.18f, -Half + 0.02f), Sides.Around);
            }

            Lamps(mesh, side * (Wide - 0.14f));
            float high = Half > Long ? 0.3f : 0.13f, mirror = side * (Wide + 0.1f);
            mesh.Box(Black, new(mirror - 0.08f, Belt + 0.04f, Screen + 0.16f), new(mirror + 0.08f, Belt + 0.04f + high, Screen + 0.23f), Sides.All, 0.02f);
            // The glass sits on the +Z face of the housing, so it looks backwards, with a margin
            // of 0.02 around it.
            mesh.Box(Paint.Plain("B7DCE4"), new(mirror - 0.06f, Belt + 0.06f, Screen + 0.23f), new(mirror + 0.06f, Belt + 0.02f + high, Screen + 0.235f), Sides.All);
        }

        foreach (float z in (ReadOnlySpan<float>)[-Half, Half])
        {
            mesh.Box(Black, new(-Wide + 0.05f, 0.28f, z - 0.05f), new(Wide - 0.05f, 0.42f, z + 0.05f), Sides.All, 0.03f);
        }

        if (Half <= Long)
        {
            mesh.Box(Black, new(-0.34f, Belt - 0.31f, -Half - 0.012f), new(0.34f, Belt - 0.2f, -Half), Sides.Front);
        }

        // At the rear only, and 5 mm beyond the bumper's outer face. The corners start at +X, as
        // those of the rear wall do.
        mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Plate, new(0.24f, 0.45f, Half + 0.055f), new(-0.24f, 0.45f, Half + 0.055f), new(-0.24f, 0.57f, Half + 0.055f), new(0.24f, 0.57f, Half + 0.055f), 9f);
    }
}
