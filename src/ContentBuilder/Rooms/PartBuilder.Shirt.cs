/*
 * Models a garment on a hanger from where it hangs (part[0] to part[2]), its turn in degrees
 * (part[3]) and its width (part[4]). Shirt stretches a shell between the ovals of s_cut, closes
 * neck and hem, then adds sleeves, a finish and the hook. Points start as across, down and out;
 * the At inside Shirt brings them into the file's space, and the class's own At, applied by Quad,
 * Tube and Rounded, takes them on to the town.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Rooms;

/// <content>Clothes on hangers: round where somebody would be in them, in folds below, each finished in its own manner.</content>
internal sealed partial class PartBuilder
{
    /// <summary>From the neck down: how far, how wide against its width, and how thick.</summary>
    private static readonly Vector3[] s_cut = [new(0f, 0.34f, 0.022f), new(0.075f, 0.92f, 0.034f), new(0.25f, 1f, 0.04f), new(0.36f, 0.97f, 0.036f), new(0.62f, 1.06f, 0.032f)];

    private void Shirt()
    {
        // Both are rows of s_cut and must move with that table: the stripe fills the piece between
        // rows 2 and 3, and only rows after 3 are folded.
        const int Chest = 2, Belly = 3;
        (float sin, float cos) = MathF.SinCos(part[3] * Maths.DegreesToRadians);
        float half = part[4] / 2f, neck = part[1] - 0.08f;
        // The finish follows from place and turn, so a part keeps it from build to build: part[0]
        // = 1.2 and part[3] = 15 give 12 + 15 = 27, and 27 % 3 = 0 means a stripe.
        int around = !mesh.Near ? 4 : style.IsSimple ? 8 : 12, finish = (int)MathF.Abs(MathF.Round(part[0] * 10f) + MathF.Round(part[3])) % 3;
        Color trim = _paint.Color.R + _paint.Color.G + _paint.Color.B > 1.5f ? _paint.Color * 0.55f : Color.Lerp(_paint.Color, Color.White, 0.7f);
        Paint trimmed = _paint with { Color = trim }, inside = _paint with { Color = _paint.Color * 0.45f };
        for (int row = 0; row + 1 < s_cut.Length; row++)
        {
            // A broad stripe across the chest, or none.
            Paint paint = finish == 0 && row == Chest ? trimmed : _paint;
            for (int i = 0; i < around; i++)
            {
                Rounded(paint, Body(row + 1, i), Body(row + 1, i + 1), Body(row, i + 1), Body(row, i), Out(i), Out(i + 1));
            }
        }

        // Point i in front and point around - i behind lie equally far across, so strips between
        // them fill the oval; the first and last shrink to triangles. The hem's corners run the
        // other way round, since it looks the opposite way.
        for (int i = 0; i < around / 2; i++)
        {
            Quad(inside, Body(0, i), Body(0, i + 1), Body(0, around - i - 1), Body(0, around - i));
            Quad(inside, Body(s_cut.Length - 1, around - i), Body(s_cut.Length - 1, around - i - 1), Body(s_cut.Length - 1, i + 1), Body(s_cut.Length - 1, i));
        }

        // For a sleeve, side means left or right; for what Strip lays on, it means back or front.
        for (int side = -1; side <= 1; side += 2)
        {
            Sleeve(side);
            if (finish == 1 && mesh.Near)
            {
                // Buttoned, with a collar.
                Strip(trimmed, side, new(-0.012f, 0.61f), new(0.012f, 0.61f), new(0.012f, 0.03f), new(-0.012f, 0.03f));
                Strip(trimmed, side, new(-0.075f, 0.075f), new(-0.012f, 0.1f), new(-0.006f, 0.005f), new(-0.06f, -0.012f));
                Strip(trimmed, side, new(0.012f, 0.1f), new(0.075f, 0.075f), new(0.06f, -0.012f), new(0.006f, 0.005f));
            }
            else if (finish == 2 && mesh.Near)
            {
                // A pocket of the same cloth: only its hem has the other colour.
                Strip(_paint with { Color = _paint.Color * 0.86f }, side, new(0.03f, 0.29f), new(0.11f, 0.29f), new(0.11f, 0.21f), new(0.03f, 0.21f));
                Strip(trimmed, side, new(0.03f, 0.212f), new(0.11f, 0.212f), new(0.11f, 0.2f), new(0.03f, 0.2f));
            }
        }

        Tube(new(part[0], neck - 0.02f, part[2]), new(part[0], part[1], part[2]), 0.006f, 0.006f, 4, false);

        Vector3 At(float across, float down, float out1) => new(part[0] + across * cos - out1 * sin, neck - down, part[2] + across * sin + out1 * cos);

        Vector3 Body(int row, int i)
        {
            // With 12 points, angle * 4 moves on by 120 degrees a step, so the hem's thickness is
            // multiplied by 1.5, 0.75, 0.75 and so on.
            float angle = i * MathF.Tau / around, folds = row > Belly ? 1f + 0.5f * MathF.Cos(angle * 4f) : 1f;
            (float up, float along) = MathF.SinCos(angle);
            return At(along * half * s_cut[row].Y, s_cut[row].X, up * s_cut[row].Z * folds);
        }

        // The share across is cut to 0.35 because the body is far flatter than it is wide. The
        // length does not matter, as Rounded normalizes it.
        Vector3 Out(int i)
        {
            (float up, float along) = MathF.SinCos(i * MathF.Tau / around);
            return new Vector3(along * 0.35f * cos - up * sin, 0f, along * 0.35f * sin + up * cos);
        }

        // Half a centimetre before the cloth, on its front or its back.
        void Strip(Paint paint, int side, Vector2 a, Vector2 b, Vector2 c, Vector2 d)
        {
            Quad(paint, On(a), On(b), On(c), On(d));

            // Takes the thickness from the two rows around this depth: 0.29 lies between rows 2
            // and 3 and gives about 0.0385. Collar points above the neck have a negative depth and
            // are clamped to row 0. Since side turns both across and out, a strip on the back
            // still faces outwards.
            Vector3 On(Vector2 p)
            {
                int row = 0;
                while (row + 2 < s_cut.Length && s_cut[row + 1].X < p.Y)
                {
                    row++;
                }

                float thick = float.Lerp(s_cut[row].Z, s_cut[row + 1].Z, Maths.Clamp01((p.Y - s_cut[row].X) / (s_cut[row + 1].X - s_cut[row].X)));
                return At(p.X * side, p.Y, side * (thick + 0.005f));
            }
        }

        void Sleeve(int side)
        {
            ReadOnlySpan<Vector3> shoulder = [new(0.86f * half, 0.06f, 0f), new(0.9f * half, 0.17f, 0.036f), new(0.94f * half, 0.31f, 0f), new(0.9f * half, 0.17f, -0.036f)];
            ReadOnlySpan<Vector3> cuff = [new(half + 0.13f, 0.26f, 0f), new(half + 0.08f, 0.29f, 0.034f), new(half + 0.03f, 0.33f, 0f), new(half + 0.08f, 0.29f, -0.034f)];
            for (int i = 0; i < 4; i++)
            {
                int next = (i + 1) % 4;
                Vector3 a = On(shoulder[i]), b = On(cuff[i]), c = On(cuff[next]), d = On(shoulder[next]);
                // On mirrors the sleeve of side -1, which would turn its faces inside out, so the
                // corners change places there.
                Quad(_paint, side > 0 ? d : a, side > 0 ? c : b, side > 0 ? b : c, side > 0 ? a : d);
            }

            Vector3 top = On(cuff[0]), front = On(cuff[1]), low = On(cuff[2]), back = On(cuff[3]);
            Quad(inside, side > 0 ? low : top, front, side > 0 ? top : low, back);

            Vector3 On(Vector3 p) => At(p.X * side, p.Y, p.Z);
        }
    }

    /// <summary>A face of something round, seen from outside, whose left and right edges look these ways.</summary>
    private void Rounded(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 left, Vector3 right)
    {
        // The corners run opposite to Quad's, so here it is the unmirrored place that needs the
        // swap, and the normals must swap with them.
        Vector3 outLeft = Turned(left), outRight = Turned(right);
        if (_isMirrored)
        {
            mesh.Smooth(paint, At(a), At(b), At(c), At(d), outLeft, outRight, outRight, outLeft);
        }
        else
        {
            mesh.Smooth(paint, At(b), At(a), At(d), At(c), outRight, outLeft, outLeft, outRight);
        }

        Vector3 Turned(Vector3 way)
        {
            Vector3 turned = Vector3.TransformNormal(way, place);
            return Maths.Normalize(turned with { Z = -turned.Z });
        }
    }
}
