/*
 * Dresses one window near the street with iron bars and then with either a cat or some flower
 * pots. Build takes a single number from the caller's generator and makes every later choice from
 * a private one, so callers can pass the same generator on from window to window. Bars draws the
 * uprights and crossbars, then one of three patterns through its local helpers Rod and Ring.
 * Everything is set out in the house's own coordinates, with smaller Z towards the street.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Things;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>Whoever lives at arm's length from the pavement has bars before his window, and on the sill what likes the sun.</summary>
public static class SillThings
{
    private const float Bar = 0.011f, Between = 0.13f;

    /// <param name="top">The window's upper edge; its sill lies at <paramref name="sill"/>.</param>
    public static void Build(MeshBuilder mesh, House house, float left, float right, float sill, float top, Random random)
    {
        // Whatever this window gets, the next one has the same luck at every distance.
        var luck = new Random(random.Next());
        if (!mesh.Near)
        {
            return;
        }

        Bars(mesh, Paint.Plain(luck.Next(3) == 0 ? Color.Parse("F4ECDC") : house.Accent * 0.8f), left, right, sill, top, luck.Next(3));
        float middle = (left + right) / 2f;
        // One kind in five is the cat. Kind 1 sets pots at -1 and 1, kinds 2 and 3 at -1, 0 and 1,
        // and kind 4 at 0 and 1.
        int kind = luck.Next(5);
        if (kind == 0)
        {
            Pose before = mesh.Pose;
            mesh.Pose = before.Then(new Vector3(middle - 0.1f, sill, -0.07f), luck.Next(2) == 0 ? 75f : -75f);
            Cat.Build(mesh, luck, 1f);
            mesh.Pose = before;
            return;
        }

        for (int i = kind < 4 ? -1 : 0; i <= 1; i += kind == 1 ? 2 : 1)
        {
            FlowerPot.Build(mesh, new(middle + i * 0.3f + 0.05f * luck.NextSingle(), sill, -0.08f), 0.26f + 0.1f * luck.NextSingle(), luck);
        }
    }

    /// <summary>Upright bars with a pattern that the smith made his name with: a row of rings, a lozenge, or an arch of rays.</summary>
    private static void Bars(MeshBuilder mesh, Paint iron, float left, float right, float low, float high, int pattern)
    {
        const float Z = 0.03f;
        // Rounding fits whole gaps into the width: 1.3 gives ten gaps and nine bars, as the
        // window's edges get none. The width must be at least about half of Between, or the count
        // is zero and the step is no usable number.
        int count = (int)MathF.Round((right - left) / Between);
        float step = (right - left) / count, band = low + (high - low) * 0.62f, wide = right - left;
        for (int i = 1; i < count; i++)
        {
            float x = left + i * step;
            // Under the rays of pattern 0 the uprights stop at the band, which leaves the field
            // above free.
            mesh.Box(iron, new(x - Bar, low, Z), new(x + Bar, pattern == 0 ? band : high, Z + Bar), Sides.Front | Sides.Left | Sides.Right);
        }

        foreach (float y in (ReadOnlySpan<float>)[low + 0.14f, band, high - 0.08f])
        {
            mesh.Box(iron, new(left, y - Bar, Z - 0.006f), new(right, y + Bar, Z), Sides.Front | Sides.Top | Sides.Bottom);
        }

        Vector2 middle = new((left + right) / 2f, low + 0.14f + (band - low - 0.14f) / 2f);
        switch (pattern)
        {
            case 0:
                // The sun behind the clouds.
                for (int i = 1; i < 8; i++)
                {
                    (float up, float along) = MathF.SinCos(i * MathF.PI / 8f);
                    // A ray ends at whichever it meets first, the side of the window or the top
                    // crossbar. With half the width 0.6 and 0.4 of height, the upright ray stops
                    // at 0.4 and the lowest at 0.6 / 0.924, about 0.65. The 0.01 keeps the upright
                    // one from dividing by nearly nothing.
                    float reach = MathF.Min(wide / 2f / MathF.Max(0.01f, MathF.Abs(along)), (high - band - 0.08f) / up);
                    Rod(new(middle.X + along * 0.1f, band + up * 0.1f), new(middle.X + along * reach, band + up * reach));
                }

                break;
            case 1:
                Vector2 half = new(wide * 0.36f, (band - low - 0.2f) * 0.46f);
                Rod(middle - half with { X = 0f }, middle + half with { Y = 0f });
                Rod(middle + half with { Y = 0f }, middle + half with { X = 0f });
                Rod(middle + half with { X = 0f }, middle - half with { Y = 0f });
                Rod(middle - half with { Y = 0f }, middle - half with { X = 0f });
                break;
            default:
                for (int i = 0; i < count; i++)
                {
                    // One ring stands over each gap, and 0.44 of the step leaves a little air
                    // between neighbours.
                    Ring(new(left + (i + 0.5f) * step, band + step / 2f), step * 0.44f);
                }

                break;
        }

        void Ring(Vector2 hub, float radius)
        {
            const int Corners = 8;
            for (int i = 0; i < Corners; i++)
            {
                Rod(hub + radius * Way(i), hub + radius * Way(i + 1));
            }

            static Vector2 Way(int corner)
            {
                (float sin, float cos) = MathF.SinCos(corner * MathF.Tau / Corners);
                return new Vector2(cos, sin);
            }
        }

        // Flat iron, seen from the street only.
        void Rod(Vector2 from, Vector2 to)
        {
            // The two ends must differ, since a way of no length cannot be normalized.
            Vector2 way = Vector2.Normalize(to - from), side = new Vector2(-way.Y, way.X) * Bar;
            mesh.Quad(iron, At(from - side), At(to - side), At(to + side), At(from + side), 9f);
        }

        static Vector3 At(Vector2 p) => new(p, Z - 0.01f);
    }
}
