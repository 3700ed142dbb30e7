using System.Numerics;
using Corvane.ContentBuilder.Drawing;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Painting;

/// <summary>The grey textures that repeat over walls, roofs and streets. 0.75 leaves a colour as it is.</summary>
public static class GroundPainter
{
    private const float Neutral = 0.75f;

    public static Canvas Plaster()
    {
        var canvas = new Canvas(512, 512);
        canvas.Paint(0, 0, 512, 512, (u, v) =>
        {
            float blotches = Layers(u, v, 4, 4, 4, 1);
            float streaks = Noise.Repeating(u * 48f, v * 3f, 48, 20) * Maths.SmoothStep(-0.2f, 0.7f, Noise.Repeating(u * 5f, v * 2f, 5, 21));
            float flaked = Maths.SmoothStep(0.50f, 0.56f, Layers(u, v, 6, 6, 4, 31));
            float edge = Maths.SmoothStep(0.44f, 0.50f, Layers(u, v, 6, 6, 4, 31)) - flaked;
            float grain = Noise.At((int)(u * 512f), (int)(v * 512f), 3) - 0.5f;
            return new Vector3(Neutral + 0.08f * blotches - 0.085f * MathF.Max(0f, streaks) - 0.055f * flaked + 0.03f * edge + 0.016f * grain);
        });
        return canvas;
    }

    public static Canvas Tiles()
    {
        var canvas = new Canvas(256, 256);
        canvas.Paint(0, 0, 256, 256, (u, v) =>
        {
            const int Rows = 4, Columns = 6;
            float y = v * Rows, row = MathF.Floor(y);
            float x = u * Columns + (row % 2f) * 0.5f, column = MathF.Floor(x), across = x - column - 0.5f, down = y - row;

            // A tile's lower edge is round and lies in front of the next row.
            float edge = 0.80f + 0.20f * MathF.Sqrt(MathF.Max(0f, 1f - 4f * across * across * 0.95f));
            float hump = MathF.Cos(across * MathF.PI) * 0.10f;
            float own = Noise.At((int)column % Columns, (int)row, 8) - 0.5f;
            float shade = down > edge ? 0.42f : 0.66f + hump + 0.10f * down + 0.10f * own;
            if (down > edge - 0.07f && down <= edge)
            {
                shade += 0.06f;
            }

            return new Vector3(shade + 0.03f * Layers(u, v, 8, 8, 2, 3));
        });
        return canvas;
    }

    public static Canvas Asphalt()
    {
        var canvas = new Canvas(512, 512);
        canvas.Paint(0, 0, 512, 512, (u, v) =>
        {
            float grain = Noise.At((int)(u * 512f), (int)(v * 512f), 5) - 0.5f, gravel = Layers(u, v, 64, 64, 2, 7);
            float stains = Maths.SmoothStep(0.20f, 0.50f, Layers(u, v, 8, 8, 4, 9)), worn = Maths.SmoothStep(0.15f, 0.45f, Layers(u, v, 6, 6, 4, 12));
            return new Vector3(Neutral + 0.085f * Layers(u, v, 5, 5, 4, 6) + 0.05f * gravel + 0.05f * grain - 0.085f * stains + 0.05f * worn);
        });
        var random = new Random(4);
        for (int i = 0; i < 5; i++)
        {
            var at = new Vector2(random.Next(512), random.Next(512));
            float turn = random.NextSingle() * MathF.Tau;
            for (int piece = 0; piece < 26; piece++)
            {
                turn += (random.NextSingle() - 0.5f) * 1.3f;
                (float sin, float cos) = MathF.SinCos(turn);
                Vector2 next = at + new Vector2(cos, sin) * (6f + random.Next(8));
                float width = 1.9f * (1f - piece / 30f);
                for (int shift = 0; shift < 4; shift++)
                {
                    // Drawn in all four neighbouring squares, so that cracks run on where the texture repeats.
                    Vector2 wrap = new(shift % 2 * -512f * MathF.Sign(next.X - 256f), shift / 2 * -512f * MathF.Sign(next.Y - 256f));
                    canvas.Line(at + wrap, next + wrap, width, new Color(0.46f, 0.46f, 0.46f, 0.75f));
                }

                at = next;
            }
        }

        return canvas;
    }

    public static Canvas Paving()
    {
        var canvas = new Canvas(256, 256);
        canvas.Paint(0, 0, 256, 256, (u, v) =>
        {
            const int Rows = 8, Columns = 4;
            float y = v * Rows, row = MathF.Floor(y), x = u * Columns + row % 2f * 0.5f, column = MathF.Floor(x);
            float toEdge = MathF.Min(MathF.Min(x - column, column + 1f - x) * 2f, MathF.Min(y - row, row + 1f - y));
            float own = Noise.At((int)column % Columns, (int)row, 12) - 0.5f;
            float shade = toEdge < 0.055f ? 0.56f : toEdge < 0.12f ? 0.80f : 0.755f;
            return new Vector3(shade + 0.15f * own + 0.05f * Layers(u, v, 6, 6, 3, 14));
        });
        return canvas;
    }

    public static Canvas Planks()
    {
        var canvas = new Canvas(256, 256);
        canvas.Paint(0, 0, 256, 256, (u, v) =>
        {
            const int Boards = 8;
            float y = v * Boards, board = MathF.Floor(y), x = u + 0.37f * board, joint = x % 1f;
            float toEdge = MathF.Min(y - board, board + 1f - y), own = Noise.At((int)board, 0, 15) - 0.5f;
            float grain = Noise.Repeating(u * 6f, v * 64f, 64, 16) * 0.035f;
            return new Vector3((toEdge < 0.06f || joint < 0.008f ? 0.48f : 0.75f) + 0.12f * own + grain);
        });
        return canvas;
    }

    public static Canvas Grass()
    {
        var canvas = new Canvas(512, 512);
        canvas.Paint(0, 0, 512, 512, (u, v) =>
            new Vector3(Neutral + 0.08f * Layers(u, v, 5, 5, 4, 40) + 0.04f * Noise.Repeating(u * 120f, v * 60f, 120, 44)));

        // Tufts as a brush leaves them: some blades in the light, some in the shade, over the picture's edges too.
        var random = new Random(45);
        for (int i = 0; i < 620; i++)
        {
            Vector2 foot = new(random.NextSingle() * 512f, random.NextSingle() * 512f);
            float shade = i % 2 == 0 ? 0.94f : 0.54f, lean = random.NextSingle() - 0.5f;
            for (int blade = -1; blade <= 1; blade++)
            {
                Vector2 from = foot + new Vector2(blade * 4f, 0f), to = from + new Vector2((lean + blade * 0.35f) * 16f, -9f - 9f * random.NextSingle());
                for (int tile = 0; tile < 9; tile++)
                {
                    Vector2 shift = new Vector2(tile % 3 - 1, tile / 3 - 1) * 512f;
                    canvas.Line(from + shift, to + shift, 2.6f, new Color(shade, shade, shade, 0.42f));
                }
            }
        }

        return canvas;
    }

    public static Canvas FloorTiles()
    {
        var canvas = new Canvas(256, 256);
        canvas.Paint(0, 0, 256, 256, (u, v) =>
        {
            float x = u * 3f, y = v * 3f, toEdge = MathF.Min(MathF.Min(x % 1f, 1f - x % 1f), MathF.Min(y % 1f, 1f - y % 1f));
            return new Vector3((toEdge < 0.022f ? 0.58f : 0.75f) + 0.05f * (Noise.At((int)x, (int)y, 50) - 0.5f) + 0.02f * Layers(u, v, 6, 6, 3, 51));
        });
        return canvas;
    }

    public static Canvas Checker()
    {
        var canvas = new Canvas(256, 256);
        canvas.Paint(0, 0, 256, 256, (u, v) =>
        {
            int x = (int)(u * 4f), y = (int)(v * 4f);
            float toEdge = MathF.Min(MathF.Min(u * 4f % 1f, 1f - u * 4f % 1f), MathF.Min(v * 4f % 1f, 1f - v * 4f % 1f));
            return new Vector3(((x + y) % 2 == 0 ? 0.80f : 0.34f) - (toEdge < 0.02f ? 0.08f : 0f) + 0.025f * Layers(u, v, 6, 6, 3, 52));
        });
        return canvas;
    }

    public static Canvas Terrazzo()
    {
        var canvas = new Canvas(512, 512);
        canvas.Paint(0, 0, 512, 512, (u, v) => new Vector3(0.75f + 0.02f * Layers(u, v, 5, 5, 3, 53)));
        var random = new Random(9);
        for (int i = 0; i < 1500; i++)
        {
            float shade = random.Next(3) switch { 0 => 0.55f, 1 => 0.90f, _ => 0.68f };
            canvas.Ellipse(random.Next(512), random.Next(512), 2f + random.NextSingle() * 4f, 1.5f + random.NextSingle() * 3f, new Color(shade, shade, shade, 0.7f));
        }

        return canvas;
    }

    /// <summary>Noise in several sizes, −1 to 1.</summary>
    private static float Layers(float u, float v, int across, int down, int layers, int seed)
    {
        float sum = 0f, strength = 0.55f;
        for (int i = 0; i < layers; i++)
        {
            // Square cells only, so one period fits both ways.
            int period = Math.Max(across, down) << i;
            sum += strength * Noise.Repeating(u * period, v * period, period, seed + i);
            strength *= 0.55f;
        }

        return sum;
    }
}
