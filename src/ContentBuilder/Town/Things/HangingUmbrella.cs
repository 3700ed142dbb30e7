/*
 * Hangs an open umbrella from a line across an alley, with the walls at plus and minus size. Both
 * builders choose a height and pass it to Hang, which draws canopy, line and, when near, the
 * stick; BuildOnPoles then adds a pole at each end. Neither looks at how high the walls are, so
 * that choice is the caller's.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Open umbrellas hung over an alley, for shade and for joy.</summary>
public static class HangingUmbrella
{
    private static readonly string[] Colors = ["E0468A", "2FA8B5", "F0B429", "7A55C8", "D2453C", "4FAF6B"];

    /// <summary>Walls that are lower carry poles for the line.</summary>
    public const float LineHeight = 5.6f;

    /// <summary>
    /// The poles begin at this height, not on the ground.
    /// </summary>
    private const float PoleFoot = 2.3f;

    /// <param name="size">From the middle to the wall.</param>
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (!mesh.Far)
        {
            // Between 4.1 and 4.8. The line hangs 0.75 higher, at 5.55 at most, and so stays below
            // LineHeight; raising one means raising the other.
            Hang(mesh, random, size, 4.1f + 0.7f * random.NextSingle());
        }
    }

    /// <summary>Over an alley of low houses.</summary>
    public static void BuildOnPoles(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        float high = 3.4f + 0.5f * random.NextSingle();
        Hang(mesh, random, size, high);
        foreach (float x in (ReadOnlySpan<float>)[0.05f - size, size - 0.05f])
        {
            // Ends 0.85 above the umbrella's height, 0.1 over the line it holds.
            mesh.Tube(Paint.Plain("B9924F"), new(x, PoleFoot, 0f), new(x, high + 0.85f, 0f), 0.03f, 0.022f, mesh.Near ? 5 : 3);
        }
    }

    private static void Hang(MeshBuilder mesh, Random random, float size, float high)
    {
        float radius = 0.72f, tilt = (random.NextSingle() - 0.5f) * 0.3f;
        Color color = Color.Parse(Colors[random.Next(Colors.Length)]);
        Vector3 top = new(tilt * 0.4f, high + 0.36f, 0f);
        for (int i = 0; i < 8; i++)
        {
            Vector3 a = Rim(i), b = Rim(i + 1);
            Paint paint = Paint.Plain(color * (i % 2 == 0 ? 1f : 0.9f));
            // Eight panels, each drawn twice: once for the top, then 0.01 lower and in reverse
            // order for the underside, which would otherwise be missing from below.
            mesh.Triangle(paint, top, b, a);
            mesh.Triangle(paint.Shaded(0.95f), top - Vector3.UnitY * 0.01f, a - Vector3.UnitY * 0.01f, b - Vector3.UnitY * 0.01f);
        }

        mesh.Wire(new(-size, high + 0.75f, 0f), new(size, high + 0.75f, 0f), 0.3f, 0.007f);
        if (mesh.Near)
        {
            mesh.Tube(Paint.Plain("4A4A50"), top, new(0f, high - 0.35f, 0f), 0.012f, 0.012f, 4);
        }

        Vector3 Rim(int i)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 8f);
            // The tilt raises one side in x and lowers the other by at most 0.15.
            return new Vector3(sin * radius, high + sin * tilt, cos * radius);
        }
    }
}
