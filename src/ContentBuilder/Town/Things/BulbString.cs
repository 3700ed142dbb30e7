/*
 * Hangs a sagging wire with nine coloured bulbs between two randomly chosen heights, and sets one
 * lamp for all of them. The lamp is placed before the far check, so it remains when wire and bulbs
 * are left out.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A string of bulbs from wall to wall over an alley: at night it is where people stand.</summary>
public static class BulbString
{
    private const float Half = 2.7f, Sag = 0.55f;
    private const int Bulbs = 9;
    private static readonly string[] Colors = ["FFE2A0", "FFE2A0", "FF9A5A", "FFE2A0", "7FE0D0", "FFE2A0", "FF8FB0"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        float left = 4f + 0.5f * random.NextSingle(), right = 4f + 0.5f * random.NextSingle();
        // With ends at 4 and 4.4 the middle bulb hangs at 3.55 and the lamp at 3.35, just beneath
        // it.
        mesh.Light(LampKind.Stall, new(0f, (left + right) / 2f - Sag - 0.3f, 0f));
        if (mesh.Far)
        {
            return;
        }

        mesh.Wire(new(-Half, left, 0f), new(Half, right, 0f), Sag, 0.01f);
        int first = random.Next(Colors.Length);
        for (int i = 0; i < Bulbs; i++)
        {
            float t = (i + 0.5f) / Bulbs;
            // The parabola is zero at the walls and reaches the full Sag at t = 0.5. It has to use
            // the same ends and Sag as the wire, or the bulbs would leave it; the last 0.1 is the
            // bulb's drop.
            Vector3 at = new(Maths.Lerp(-Half, Half, t), Maths.Lerp(left, right, t) - 4f * Sag * t * (1f - t) - 0.1f, 0f);
            if (mesh.Near)
            {
                mesh.Tube(Paint.Plain("35333A"), at + new Vector3(0f, 0.04f, 0f), at + new Vector3(0f, 0.11f, 0f), 0.025f, 0.02f, 4);
            }

            mesh.Ball(Paint.Plain(Color.Parse(Colors[(first + i) % Colors.Length]), 1f), at, new Vector3(0.06f, 0.075f, 0.06f), mesh.Near ? 6 : 4);
        }
    }
}
