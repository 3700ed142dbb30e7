/*
 * Builds round wall pictures from flat triangles, each picked by a mark that is an index into
 * Known. Build makes one Brush, lays the ground, paints the shapes of the chosen picture and ends
 * with the worn spots. The brush works in picture units, where 1 is half the picture's size, and
 * turns them into metres only as it hands points to the mesh. It also counts layers, so a later
 * shape lies in front of an earlier one and the order of calls decides what covers what. Wobble
 * and wear come from Noise, so the same mark, size and detail give the same picture.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A picture painted on a wall: gangs mark their ground with them, and children the rest. Made of brush strokes, so it stays sharp at any size.</summary>
public static class Mural
{
    /// <summary>
    /// The place in this array is the mark itself, and Build picks the ground's colour by the same
    /// numbers. New names belong at the end: moving one would give the marks after it another
    /// picture and another ground. A name without a case in Build gets the default picture, as
    /// "mask" does.
    /// </summary>
    private static readonly string[] Known = ["wing", "kris", "fish", "crown", "umbrella", "book", "cat", "flower", "frog", "wave", "tooth", "line", "coin", "mask"];

    public static IReadOnlyList<string> Names => Known;

    private static readonly Color Sun = Color.Parse("F0BE5A"), Red = Color.Parse("C8323C"), Dark = Color.Parse("3A2E45"), Cream = Color.Parse("F6EEDC"),
        Teal = Color.Parse("2F8FA0"), Green = Color.Parse("5F9A4E"), Pink = Color.Parse("E0708F"), Brown = Color.Parse("8A5A35");

    /// <summary>The number of a mark; −1 if nobody knows it.</summary>
    public static int Find(string name) => Array.IndexOf(Known, name);

    /// <summary>On both long sides of what points its nose to −Z.</summary>
    /// <param name="aside">How far they are from its middle.</param>
    public static void OnSides(MeshBuilder mesh, int mark, float aside, float height, float size)
    {
        // The mesh keeps one pose for whatever is built next, so the old one is held here and put
        // back after the loop. Both sides start from it, so the second isn't placed relative to
        // the first.
        Pose before = mesh.Pose;
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            // Side −1 stands at −aside with a turn of 90, side 1 at +aside with −90, so the two
            // face away from each other. Mark and size are the same for both, and so is their
            // wear.
            mesh.Pose = before.Then(new Vector3(side * aside, 0f, 0f), side * -90f);
            Build(mesh, mark, 0f, height, size, 0f);
        }

        mesh.Pose = before;
    }

    /// <param name="middle">Where the middle lies along the wall.</param>
    /// <param name="size">Its height and width in metres.</param>
    public static void Build(MeshBuilder mesh, int mark, float middle, float height, float size, float front)
    {
        // The first layer starts a centimetre in front of the wall, towards −Z. Half the size is
        // the scale: for a picture of 2 m it is 1, and a ground of radius 0.92 becomes 1.84 m
        // across.
        var brush = new Brush(mesh, new Vector3(middle, height, front - 0.01f), size / 2f);
        // These numbers are places in Known: 0, 1 and 3 are wing, kris and crown, while 11 and 13,
        // line and mask, get the dark ground. The ground must come before every other shape,
        // because it takes the lowest layer and sets the colour that Wear mixes with.
        brush.Ground(0.92f, mark is 0 or 1 or 3 ? Sun : mark is 9 or 2 ? Color.Parse("F2D9A0") : mark is 11 or 13 ? Color.Parse("2B2745") : mark is 5 or 10 ? Color.Parse("D9774F") : Color.Parse("F4E2B8"));
        // The mark has to be from 0 to 13. The −1 that Find gives for an unknown name throws here,
        // so a caller must check for it first.
        switch (Names[mark])
        {
            case "wing":
                // Long feathers lie on top of short ones, all rooted along the arm.
                for (int i = 0; i < 10; i++)
                {
                    // From the first feather to the last the angle climbs from −0.32 to 0.66
                    // radians and the length doubles from 0.62 to 1.24.
                    float t = i / 9f, turn = -0.32f + 0.98f * t, length = 0.62f + 0.62f * t;
                    (float sin, float cos) = MathF.SinCos(turn);
                    Vector2 root = Vector2.Lerp(new(-0.66f, -0.36f), new(-0.34f, 0.06f), t), tip = root + new Vector2(cos, sin) * length;
                    // The bend sits a little past halfway and 0.1 to the left of the feather's
                    // direction, which bows it upwards. Every other feather is darker, or the
                    // overlapping strokes would run together into one red patch.
                    brush.Stroke(root, Vector2.Lerp(root, tip, 0.55f) + new Vector2(-sin, cos) * 0.1f, tip, 0.17f, 0.1f, i % 2 == 0 ? Red : Red * 0.84f);
                }

                brush.Stroke(new(-0.74f, -0.44f), new(-0.56f, 0.02f), new(-0.2f, 0.14f), 0.2f, 0.12f, Red * 0.78f);
                for (int i = 0; i < 4; i++)
                {
                    // Four thin runs hang below the arm, ending between −0.56 and −0.70. Noise
                    // sees only the stroke's number, so they are alike in every wing.
                    float x = -0.6f + i * 0.2f;
                    brush.Stroke(new(x, -0.42f), new(x, -0.5f), new(x, -0.56f - 0.14f * Noise.At(i, 3)), 0.03f, 0.02f, Red);
                }

                break;
            case "kris":
                brush.Stroke(new(-0.42f, -0.55f), new(-0.1f, -0.05f), new(0.02f, 0.1f), 0.15f, 0.13f, Brown);
                // It starts at the very point where the stroke before it ends, and the next one
                // does the same; move one end and its partner has to follow.
                brush.Stroke(new(0.02f, 0.1f), new(0.34f, 0.18f), new(0.26f, 0.42f), 0.17f, 0.13f, Cream);
                brush.Stroke(new(0.26f, 0.42f), new(0.22f, 0.62f), new(0.55f, 0.72f), 0.13f, 0.02f, Cream);
                brush.Stroke(new(-0.2f, 0.22f), new(0.02f, 0.08f), new(0.2f, -0.12f), 0.1f, 0.1f, Red);
                break;
            case "fish":
                brush.Stroke(new(-0.5f, 0f), new(0f, 0.02f), new(0.5f, 0f), 0.12f, 0.1f, Teal);
                brush.Ellipse(-0.08f, 0f, 0.46f, 0.27f, Teal);
                // The tail has a notch at (0.6, 0), so it isn't convex. It fills properly because
                // it starts at (0.3, 0), from where all other corners can be seen; starting at a
                // tip would fill the notch.
                brush.Polygon([new(0.3f, 0f), new(0.72f, 0.3f), new(0.6f, 0f), new(0.72f, -0.3f)], Teal * 0.85f);
                brush.Disc(-0.34f, 0.07f, 0.05f, Cream);
                brush.Stroke(new(-0.14f, 0.16f), new(-0.04f, 0f), new(-0.14f, -0.16f), 0.035f, 0.035f, Cream);
                break;
            case "crown":
                brush.Polygon([new(-0.55f, -0.32f), new(0.55f, -0.32f), new(0.5f, 0f), new(-0.5f, 0f)], Red);
                // The points begin at −0.02, a little below the band's upper edge at 0, so that no
                // ground shows between them.
                brush.Polygon([new(-0.5f, -0.02f), new(-0.2f, -0.02f), new(-0.58f, 0.42f)], Red);
                brush.Polygon([new(-0.3f, -0.02f), new(0.3f, -0.02f), new(0f, 0.56f)], Red);
                brush.Polygon([new(0.2f, -0.02f), new(0.5f, -0.02f), new(0.58f, 0.42f)], Red);
                for (int i = -1; i < 2; i++)
                {
                    brush.Disc(i * 0.58f, i == 0 ? 0.6f : 0.46f, 0.07f, Cream);
                    brush.Disc(i * 0.3f, -0.18f, 0.06f, Cream);
                }

                break;
            case "umbrella":
                brush.Polygon([new(-0.66f, 0.02f), new(0.66f, 0.02f), new(0.46f, 0.4f), new(0f, 0.56f), new(-0.46f, 0.4f)], Pink);
                brush.Polygon([new(-0.22f, 0.02f), new(0.22f, 0.02f), new(0f, 0.56f)], Cream);
                brush.Stroke(new(0f, 0.02f), new(0f, -0.3f), new(0f, -0.5f), 0.05f, 0.05f, Dark);
                brush.Stroke(new(0f, -0.5f), new(0.1f, -0.68f), new(0.2f, -0.5f), 0.05f, 0.05f, Dark);
                break;
            case "book":
                brush.Polygon([new(-0.64f, -0.3f), new(0f, -0.42f), new(0f, 0.3f), new(-0.64f, 0.42f)], Cream);
                brush.Polygon([new(0f, -0.42f), new(0.64f, -0.3f), new(0.64f, 0.42f), new(0f, 0.3f)], Cream * 0.9f);
                for (int i = 0; i < 4; i++)
                {
                    // The lines fall by 0.08 over 0.42, nearly the slope of the page's edges, and
                    // those on the right page rise to match.
                    brush.Stroke(new(-0.52f, 0.27f - i * 0.14f), new(-0.3f, 0.23f - i * 0.14f), new(-0.1f, 0.19f - i * 0.14f), 0.035f, 0.035f, Teal);
                    brush.Stroke(new(0.1f, 0.19f - i * 0.14f), new(0.3f, 0.23f - i * 0.14f), new(0.5f, 0.27f - i * 0.14f), 0.035f, 0.035f, Red);
                }

                break;
            case "cat":
                brush.Ellipse(0f, -0.3f, 0.34f, 0.4f, Dark);
                brush.Disc(0f, 0.2f, 0.28f, Dark);
                brush.Polygon([new(-0.27f, 0.28f), new(-0.05f, 0.42f), new(-0.26f, 0.62f)], Dark);
                brush.Polygon([new(0.05f, 0.42f), new(0.27f, 0.28f), new(0.26f, 0.62f)], Dark);
                brush.Stroke(new(0.26f, -0.52f), new(0.7f, -0.5f), new(0.58f, -0.05f), 0.1f, 0.06f, Dark);
                brush.Disc(-0.1f, 0.22f, 0.05f, Sun);
                brush.Disc(0.1f, 0.22f, 0.05f, Sun);
                break;
            case "flower":
                brush.Stroke(new(0f, -0.7f), new(0.08f, -0.4f), new(0f, 0.1f), 0.06f, 0.05f, Green);
                brush.Stroke(new(0.02f, -0.4f), new(0.2f, -0.35f), new(0.42f, -0.18f), 0.14f, 0.02f, Green);
                for (int i = 0; i < 6; i++)
                {
                    (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 6f);
                    // Petal centres lie 0.26 apart and their radius is 0.17, so neighbours
                    // overlap. They leave a hole of about 0.09 in the middle, which the disc of
                    // 0.15 painted afterwards covers.
                    brush.Disc(cos * 0.26f, 0.2f + sin * 0.26f, 0.17f, Pink);
                }

                brush.Disc(0f, 0.2f, 0.15f, Sun);
                break;
            case "frog":
                brush.Ellipse(0f, -0.12f, 0.5f, 0.36f, Green);
                brush.Disc(-0.26f, 0.26f, 0.17f, Green);
                brush.Disc(0.26f, 0.26f, 0.17f, Green);
                brush.Disc(-0.26f, 0.29f, 0.09f, Cream);
                brush.Disc(0.26f, 0.29f, 0.09f, Cream);
                // Both pupils sit 0.02 to the right of their eyes, so the frog looks to one side.
                brush.Disc(-0.24f, 0.29f, 0.045f, Dark);
                brush.Disc(0.28f, 0.29f, 0.045f, Dark);
                brush.Stroke(new(-0.28f, -0.1f), new(0f, -0.3f), new(0.28f, -0.1f), 0.04f, 0.04f, Dark);
                break;
            case "wave":
                for (int i = 0; i < 3; i++)
                {
                    float y = -0.42f + i * 0.26f;
                    // A stroke only leans towards its middle point: with that 0.34 up, the crest
                    // rises 0.17. The rows go from bottom to top, each over the one below.
                    brush.Stroke(new(-0.68f, y), new(-0.34f, y + 0.34f), new(0f, y), 0.12f, 0.12f, i == 1 ? Teal * 1.25f : Teal);
                    brush.Stroke(new(0f, y), new(0.34f, y + 0.34f), new(0.68f, y), 0.12f, 0.08f, i == 1 ? Teal * 1.25f : Teal);
                }

                brush.Disc(0.32f, 0.52f, 0.14f, Red);
                break;
            case "tooth":
                brush.Polygon([new(-0.36f, 0.42f), new(0.36f, 0.42f), new(0.42f, 0.1f), new(0f, -0.02f), new(-0.42f, 0.1f)], Cream);
                brush.Polygon([new(-0.42f, 0.12f), new(-0.02f, -0.02f), new(-0.2f, -0.6f)], Cream);
                brush.Polygon([new(0.02f, -0.02f), new(0.42f, 0.12f), new(0.2f, -0.6f)], Cream);
                brush.Stroke(new(-0.3f, 0.3f), new(0f, 0.22f), new(0.3f, 0.3f), 0.05f, 0.05f, Green);
                break;
            case "line":
                // Two who come from both sides and stop at the border.
                for (int i = 0; i < 6; i++)
                {
                    // A dash climbs 0.165 and the next starts 0.27 higher, which leaves the gaps
                    // between them.
                    Vector2 low = new(-0.3f + 0.13f * i, -0.78f + 0.27f * i);
                    brush.Stroke(low, low + new Vector2(0.04f, 0.08f), low + new Vector2(0.08f, 0.165f), 0.075f, 0.075f, Cream);
                }

                for (int i = 0; i < 3; i++)
                {
                    // Starts move inwards by 0.2 each time but tips by only 0.1, so the left
                    // strokes reach 0.66, 0.56 and 0.46 across, while the colour fades to 0.88 and
                    // 0.76.
                    float apart = 0.2f * i;
                    brush.Stroke(new(-0.78f + apart, 0.28f - apart), new(-0.42f + apart, 0.3f - apart), new(-0.12f + 0.5f * apart, 0.1f - apart), 0.13f, 0.1f, Color.Parse("2FD8E0") * (1f - 0.12f * i));
                    brush.Stroke(new(0.78f - apart, -0.28f + apart), new(0.42f - apart, -0.3f + apart), new(0.2f - 0.5f * apart, -0.08f + apart), 0.13f, 0.1f, Pink * (1f - 0.12f * i));
                }

                break;
            case "coin":
                brush.Disc(0f, 0f, 0.58f, Color.Parse("2F7D4F"));
                brush.Disc(0f, 0f, 0.46f, Sun);
                // The outer colour again, laid over the yellow disc, leaves a ring from 0.38 to
                // 0.46.
                brush.Disc(0f, 0f, 0.38f, Color.Parse("2F7D4F"));
                brush.Stroke(new(-0.14f, -0.2f), new(-0.14f, 0f), new(-0.14f, 0.22f), 0.08f, 0.08f, Sun);
                brush.Stroke(new(-0.14f, 0f), new(0.04f, 0.06f), new(0.16f, 0.22f), 0.07f, 0.07f, Sun);
                brush.Stroke(new(-0.14f, 0f), new(0.04f, -0.06f), new(0.16f, -0.2f), 0.07f, 0.07f, Sun);
                break;
            default:
                // The halves stop 0.02 short of the middle on either side, and the ground shows
                // through as a seam.
                brush.Polygon([new(-0.02f, -0.62f), new(-0.02f, 0.6f), new(-0.36f, 0.5f), new(-0.5f, 0.1f), new(-0.34f, -0.36f)], Cream);
                brush.Polygon([new(0.02f, 0.6f), new(0.02f, -0.62f), new(0.34f, -0.36f), new(0.5f, 0.1f), new(0.36f, 0.5f)], Color.Parse("7A5AA0"));
                brush.Ellipse(-0.22f, 0.12f, 0.11f, 0.06f, Dark);
                brush.Ellipse(0.22f, 0.12f, 0.11f, 0.06f, Sun);
                brush.Stroke(new(-0.2f, -0.26f), new(0f, -0.36f), new(0.2f, -0.22f), 0.04f, 0.04f, Dark);
                break;
        }

        // Comes last, so that the spots lie over the picture as well as the ground. The seed joins
        // mark and size: mark 12 at 2 m gives 372 + 20 = 392.
        brush.Wear(mark * 31 + (int)(size * 10f));
    }

    /// <summary>Paints shapes on top of each other, each a hair nearer to the viewer.</summary>
    private sealed class Brush(MeshBuilder mesh, Vector3 middle, float scale)
    {
        private const int Corners = 48, FewCorners = 32;

        private static readonly Color Bare = Color.Parse("D6CAB6");

        /// <summary>Paint is thin; from afar it has to be thicker, or its layers mix.</summary>
        private readonly float _thick = mesh.Near ? 0.0022f : 0.006f;
        /// <summary>
        /// Depth reached so far, in metres; each shape is painted at this depth and then adds one
        /// thickness.
        /// </summary>
        private float _layer;
        private Color _ground;

        /// <summary>The round ground of the picture, painted by hand and without a ruler.</summary>
        public void Ground(float radius, Color color)
        {
            var points = new Vector2[mesh.Near ? Corners : FewCorners];
            for (int i = 0; i < points.Length; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / points.Length);
                // Close up the radius wavers by 1.5 percent either way, 0.906 to 0.934 for a
                // ground of 0.92; otherwise it is a true circle.
                points[i] = new Vector2(cos, sin) * (radius * (mesh.Near ? 0.985f + 0.03f * Noise.At(i, 7) : 1f));
            }

            _ground = color;
            Round(points, default, color);
        }

        /// <summary>Where the paint has come off the plaster shows through, most of it near the edge.</summary>
        public void Wear(int seed)
        {
            const int Spots = 9, SpotCorners = 6;
            const float Worn = 0.35f;
            // One buffer serves all spots, since Polygon has turned the points into triangles
            // before the next spot overwrites them.
            Span<Vector2> points = stackalloc Vector2[SpotCorners];
            for (int i = 0; mesh.Near && i < Spots; i++)
            {
                (float sin, float cos) = MathF.SinCos(MathF.Tau * Noise.At(i, seed));
                // Multiplying two chances favours small numbers, a quarter on average, so spots
                // gather near 0.88 and none comes closer to the middle than 0.38. This middle is
                // in picture units and hides the brush's own, which At uses.
                Vector2 middle = new Vector2(cos, sin) * (0.88f - 0.5f * Noise.At(i, seed, 1) * Noise.At(i, seed, 2));
                float size = 0.018f + 0.05f * Noise.At(i, seed, 3);
                for (int corner = 0; corner < SpotCorners; corner++)
                {
                    (float up, float across) = MathF.SinCos(corner * MathF.Tau / SpotCorners);
                    points[corner] = middle + new Vector2(across * 0.7f, up * 1.3f) * (size * (0.5f + Noise.At(corner, i, seed)));
                }

                Polygon(points, Color.Lerp(_ground, Bare, Worn));
            }
        }

        public void Disc(float x, float y, float radius, Color color) => Ellipse(x, y, radius, radius, color);

        public void Ellipse(float x, float y, float radiusX, float radiusY, Color color)
        {
            // Counts follow the radius in picture units, not metres: a coin's discs get 48
            // corners, a cat's eyes 32.
            int count = !mesh.Near ? 18 : MathF.Max(radiusX, radiusY) > 0.25f ? Corners : FewCorners;
            var points = new Vector2[count];
            for (int i = 0; i < count; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / count);
                points[i] = new Vector2(x + cos * radiusX, y + sin * radiusY);
            }

            Round(points, new(x, y), color);
        }

        /// <summary>Filled from its middle: shade that lies on its edge doesn't run across it in streaks.</summary>
        private void Round(Vector2[] points, Vector2 centre, Color color)
        {
            Paint paint = Paint.Plain(color);
            for (int i = 0; i < points.Length; i++)
            {
                // The remainder joins the last point to the first. Unlike Polygon, this doesn't
                // check which way the points run, so callers must give them anticlockwise.
                mesh.Triangle(paint, At(centre), At(points[i]), At(points[(i + 1) % points.Length]));
            }

            _layer += _thick;
        }

        /// <summary>Fills a convex shape, or one whose first corner sees all others.</summary>
        public void Polygon(ReadOnlySpan<Vector2> points, Color color)
        {
            Paint paint = Paint.Plain(color);
            // The sum is twice the signed area: above zero the corners run anticlockwise. The
            // fish's tail gives −0.18, so its corners are swapped below and its triangles face the
            // same way as the rest.
            float turn = 0f;
            for (int i = 0; i < points.Length; i++)
            {
                Vector2 a = points[i], b = points[(i + 1) % points.Length];
                turn += a.X * b.Y - b.X * a.Y;
            }

            for (int i = 2; i < points.Length; i++)
            {
                (Vector2 b, Vector2 c) = turn > 0f ? (points[i - 1], points[i]) : (points[i], points[i - 1]);
                mesh.Triangle(paint, At(points[0]), At(b), At(c));
            }

            _layer += _thick;
        }

        public void Stroke(Vector2 from, Vector2 over, Vector2 to, float width, float widthTo, Color color)
        {
            Paint paint = Paint.Plain(color);
            int steps = mesh.Near ? 7 : 4;
            Vector2 before = default, beforeSide = default;
            for (int i = 0; i <= steps; i++)
            {
                float t = i / (float)steps;
                // Mixing twice gives a quadratic curve that starts at the first point and ends at
                // the last, and is only drawn towards the middle one.
                Vector2 at = Vector2.Lerp(Vector2.Lerp(from, over, t), Vector2.Lerp(over, to, t), t);
                Vector2 along = Maths.Normalize(Vector2.Lerp(over - from, to - over, t));
                // Half the width at this step, at right angles to the curve and to its left.
                Vector2 side = new Vector2(-along.Y, along.X) * ((width + (widthTo - width) * t) / 2f);
                if (i > 0)
                {
                    // The first step has nothing behind it and only stores its edge, so seven
                    // steps give seven pieces. Sharing that edge keeps the pieces joined around a
                    // bend.
                    mesh.Quad(paint, At(before - beforeSide), At(at - side), At(at + side), At(before + beforeSide), 9f);
                }

                (before, beforeSide) = (at, side);
            }

            _layer += _thick;
        }

        /// <summary>
        /// The layer is taken away because the viewer stands towards −Z. It isn't scaled, so small
        /// pictures keep the same distance between layers as large ones.
        /// </summary>
        private Vector3 At(Vector2 p) => middle + new Vector3(p.X * scale, p.Y * scale, -_layer);
    }
}
