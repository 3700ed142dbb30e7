/*
 * Computes square textures, mostly grey, with no picture read from disk. Each public method fills
 * a new canvas from a function of u and v, which run from 0 to 1 across it; many then draw single
 * things over that, from a Random with a fixed seed, so that the same cracks and spots come out
 * each time. Layers supplies soft noise, and Everywhere repeats drawn shapes beyond the borders;
 * Crack and Tuft go through it. No state is kept between calls, so the methods can run in any
 * order.
 */
using System.Numerics;
using Corvane.ContentBuilder.Drawing;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Painting;

/// <summary>The grey textures that repeat over walls, roofs and streets. 0.75 leaves a colour as it is.</summary>
public static class GroundPainter
{
    private const float Neutral = 0.75f;

    /// <summary>Lime of many coats: where it flaked off, where rain runs down, where somebody painted over something, and fine cracks.</summary>
    public static Canvas Plaster()
    {
        const int Size = 1024;
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) =>
        {
            // coats is used below with both signs: above 0.16 the wall is lighter, under -0.18
            // darker, and between -0.14 and 0.12 it stays as it was.
            float blotches = Layers(u, v, 8, 8, 4, 1), coats = Layers(u, v, 5, 5, 3, 22) + 0.05f * Noise.Repeating(u * 30f, v * 200f, 200, 23);
            float streaks = Noise.Repeating(u * 96f, v * 6f, 96, 20) * Maths.SmoothStep(-0.2f, 0.7f, Noise.Repeating(u * 10f, v * 4f, 10, 21));

            // Where the paint has come off, the lime under it shows, light and with a ragged edge.
            float peeled = Layers(u, v, 14, 14, 4, 31), flaked = Maths.SmoothStep(0.555f, 0.57f, peeled), edge = Maths.SmoothStep(0.535f, 0.55f, peeled) - flaked;
            float grain = Noise.At((int)(u * Size), (int)(v * Size), 3) - 0.5f;
            // Where peeled is 0.55, edge is 1 and flaked 0, which darkens by 0.09; from 0.57 on it
            // is the other way round, lighter by 0.07. So a thin dark rim lies around each pale
            // spot.
            return new Vector3(Neutral + 0.05f * blotches + 0.035f * Maths.SmoothStep(0.12f, 0.16f, coats) - 0.035f * Maths.SmoothStep(0.14f, 0.18f, -coats) - 0.085f * MathF.Max(0f, streaks) + 0.07f * flaked - 0.09f * edge + 0.016f * grain);
        });
        var random = new Random(24);
        for (int i = 0; i < 6; i++)
        {
            // A quarter or three quarters of a turn: cracks start out straight down or straight
            // up. The last 0 keeps weeds out of the wall.
            Crack(canvas, Size, random, Somewhere(random, Size), (random.Next(2) == 0 ? 0.25f : 0.75f) * MathF.Tau, 20, 2.2f, 0.52f, 0f);
        }

        return canvas;
    }

    /// <summary>Walls of rooms: the brush has left broad strokes, and nothing ever rained on them.</summary>
    public static Canvas Distemper() => Indoors(static (_, _) => 0f);

    /// <summary>The same, with flowers that somebody rolled over it in a second tone, and a dot between each four.</summary>
    public static Canvas Rolled() => Indoors(static (u, v) =>
    {
        const int Flowers = 24;
        // Odd rows are moved by half a flower; 24 is even, so the last row and the first fit when
        // the texture repeats. x and y are then measured from the flower's middle, -0.5 to 0.5.
        float row = MathF.Floor(v * Flowers), x = (u * Flowers + row % 2f * 0.5f) % 1f - 0.5f, y = v * Flowers - row - 0.5f;
        // The cosine of twice the angle is largest four times a turn: petals reach 0.30 at 0, 90,
        // 180 and 270 degrees and shrink to 0.10 between. dot is the distance to the nearer side
        // of the cell at half its height, the gap between two flowers of this row and those above
        // and below.
        float away = MathF.Sqrt(x * x + y * y), petal = 0.10f + 0.20f * MathF.Abs(MathF.Cos(2f * MathF.Atan2(y, x))), dot = MathF.Sqrt((0.5f - MathF.Abs(x)) * (0.5f - MathF.Abs(x)) + y * y);
        // Bounds given larger first make a step that falls: 1 inside, 0 outside. Taking the second
        // step off the first leaves the flower's heart as plain as the wall.
        return 0.05f * (Maths.SmoothStep(petal + 0.03f, petal - 0.03f, away) - Maths.SmoothStep(0.08f, 0.05f, away) + Maths.SmoothStep(0.07f, 0.04f, dot));
    });

    /// <summary>The lower part of a room's walls, from the floor up: paler where hands and backs have rubbed it, scraped where chairs stood, dark above the floor.</summary>
    public static Canvas Dado() => Dado(false);

    /// <summary>The same in a hall, with the prints of all balls that ever missed.</summary>
    public static Canvas HallDado() => Dado(true);

    private static Canvas Dado(bool isHall)
    {
        const float Metres = 5f;
        const int Balls = 17, Scrapes = 26;
        // Marks are placed by Apart, the shorter way round a wall of 5 metres: from 0.1 to 4.9 it
        // gives (4.8 + 7.5) % 5 - 2.5 = -0.2, not 4.8. A scrape across the border therefore shows
        // on both sides.
        return Indoors((u, v) =>
        {
            // From here on in metres: the texture stands for 5 each way, and as v runs downward,
            // the floor lies at v = 1.
            float along = u * Metres, height = (1f - v) * Metres;
            float patches = Maths.SmoothStep(0.05f, 0.5f, Layers(u, v, 10, 10, 2, 95));
            // A rising step times a falling one makes a band: nothing below 0.55, full from 0.8 to
            // 0.95, nothing above 1.25.
            float rubbed = (isHall ? 0.13f : 0.07f) * patches * Maths.SmoothStep(0.55f, 0.8f, height) * Maths.SmoothStep(1.25f, 0.95f, height);
            float kicked = -0.1f * Maths.SmoothStep(0.34f, 0.1f, height + 0.1f * Noise.Repeating(u * 60f, v * 60f, 60, 96));
            float marks = 0f;
            // This runs for each pixel, and a mark must be the same for all of them. So its place,
            // slope and length come from Noise.At with i, not from a Random, which would give
            // every pixel another mark.
            for (int i = 0; i < Scrapes; i++)
            {
                // Backs of chairs, all about as high.
                float x = Apart(along, Metres * Noise.At(i, 31)), y = height - 0.72f - 0.14f * Noise.At(i, 32) - 0.04f * x * (Noise.At(i, 33) - 0.5f), half = 0.05f + 0.16f * Noise.At(i, 34);
                marks += (i % 3 == 0 ? -0.12f : 0.18f) * Maths.SmoothStep(half, half * 0.6f, MathF.Abs(x)) * Maths.SmoothStep(0.009f, 0.003f, MathF.Abs(y));
            }

            for (int i = 0; isHall && i < Balls; i++)
            {
                float x = Apart(along, Metres * Noise.At(i, 41)), y = height - 0.3f - 0.85f * Noise.At(i, 42), away = MathF.Sqrt(x * x + y * y);
                float print = Maths.SmoothStep(0.105f, 0.09f, away) * (0.45f + 0.55f * Maths.SmoothStep(0.05f, 0.085f, away));
                marks += 0.17f * print * Maths.SmoothStep(-0.5f, 0.3f, Noise.Repeating(u * 90f, v * 90f, 90, 97));
            }

            return rubbed + kicked + marks;
        });

        // On a wall that begins again after so many metres.
        static float Apart(float a, float b) => (a - b + 1.5f * Metres) % Metres - 0.5f * Metres;
    }

    /// <summary>
    /// Common ground for walls indoors: pattern gets u and v and returns what is added to the
    /// brightness, so 0 leaves the bare strokes.
    /// </summary>
    private static Canvas Indoors(Func<float, float, float> pattern)
    {
        const int Size = 1024;
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) =>
        {
            // Where one stroke went up and down, its neighbour went across.
            float across = Noise.Repeating(u * 14f, v * 150f, 150, 91), up = Noise.Repeating(u * 150f, v * 14f, 150, 92);
            float strokes = Maths.Lerp(across, up, Maths.SmoothStep(-0.25f, 0.25f, Layers(u, v, 9, 9, 2, 93)));
            return new Vector3(Neutral + 0.014f * strokes + 0.022f * Layers(u, v, 4, 4, 2, 94) + pattern(u, v));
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
            // Odd rows start half a tile in, so x runs up to 6.5 there. The remainder taken for
            // own makes that last half the same tile as the first, and the even number of rows
            // lets the shift go on above and below.
            float x = u * Columns + (row % 2f) * 0.5f, column = MathF.Floor(x), across = x - column - 0.5f, down = y - row;

            // A tile's lower edge is round and lies in front of the next row.
            float edge = 0.80f + 0.20f * MathF.Sqrt(MathF.Max(0f, 1f - 4f * across * across * 0.95f));
            float hump = MathF.Cos(across * MathF.PI) * 0.10f;
            float own = Noise.At((int)column % Columns, (int)row, 8) - 0.5f;
            // edge is 1 in the tile's middle and about 0.84 at its sides; what lies below it is
            // the dark gap, and the 0.07 above it becomes a light rim.
            float shade = down > edge ? 0.42f : 0.66f + hump + 0.10f * down + 0.10f * own;
            if (down > edge - 0.07f && down <= edge)
            {
                shade += 0.06f;
            }

            return new Vector3(shade + 0.03f * Layers(u, v, 8, 8, 2, 3));
        });
        return canvas;
    }

    /// <summary>Tar of many years: mended fields with a dark seam, worn and oily spots, cracks with weeds in them.</summary>
    public static Canvas Asphalt()
    {
        const int Size = 1024;
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) =>
        {
            float grain = Noise.At((int)(u * Size), (int)(v * Size), 5) - 0.5f, gravel = Layers(u, v, 128, 128, 2, 7), spots = Layers(u, v, 9, 9, 4, 9), wear = Layers(u, v, 7, 7, 4, 12);

            // Two painted tones with an edge, as a brush leaves them.
            float stains = Maths.SmoothStep(0.24f, 0.30f, spots), worn = Maths.SmoothStep(0.16f, 0.21f, wear) + 0.6f * Maths.SmoothStep(0.36f, 0.40f, wear);
            return new Vector3(Neutral + 0.07f * Layers(u, v, 6, 6, 4, 6) + 0.045f * gravel + 0.045f * grain - 0.085f * stains + 0.05f * worn);
        });
        var random = new Random(4);
        for (int i = 0; i < 7; i++)
        {
            // Somebody dug here and filled it again, a little askew.
            Vector2 middle = Somewhere(random, Size), half = new(40f + random.Next(90), 28f + random.Next(50));
            half = random.Next(2) == 0 ? half : new Vector2(half.Y, half.X);
            // Made into an array at once: left as a query it would draw new offsets from random
            // for each of the nine copies, and a field's halves would not meet at the border.
            Vector2[] corners = [.. ((ReadOnlySpan<Vector2>)[new(-1f, -1f), new(1f, -1f), new(1f, 1f), new(-1f, 1f)]).ToArray().Select(corner => middle + corner * half + new Vector2(random.Next(-6, 7), random.Next(-6, 7)))];
            float shade = i % 3 == 0 ? 0.86f : 0.58f;
            Everywhere(Size, shift =>
            {
                Vector2[] moved = [.. corners.Select(corner => corner + shift)];
                canvas.Fill([moved], Grey(shade, 0.30f));
                for (int side = 0; side < moved.Length; side++)
                {
                    canvas.Line(moved[side], moved[(side + 1) % moved.Length], 4f, Grey(0.40f, 0.75f));
                }
            });
        }

        for (int i = 0; i < 11; i++)
        {
            Crack(canvas, Size, random, Somewhere(random, Size), random.NextSingle() * MathF.Tau, 34, 3.2f, 0.40f);
        }

        return canvas;
    }

    /// <summary>Stones in rows, each cut and worn by itself; some are broken, and grass grows between others.</summary>
    public static Canvas Paving()
    {
        const int Size = 512, Rows = 16, Columns = 8;
        const float High = Size / (float)Rows, Wide = Size / (float)Columns;
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) =>
        {
            float y = v * Rows, row = MathF.Floor(y), x = u * Columns + row % 2f * 0.5f, column = MathF.Floor(x);

            // No two joints are alike.
            float own = Noise.At((int)column % Columns, (int)row, 12) - 0.5f, joint = 0.05f + 0.025f * Noise.At((int)column % Columns, (int)row, 13);
            // Measured in row heights: a stone is 64 pixels wide and 32 high, so the distance
            // sideways counts double and joints come out equally broad both ways; 0.05 is 1.6
            // pixels. The noise makes the edges uneven.
            float toEdge = MathF.Min(MathF.Min(x - column, column + 1f - x) * 2f, MathF.Min(y - row, row + 1f - y)) + 0.014f * Noise.Repeating(u * 64f, v * 64f, 64, 17);
            float shade = toEdge < joint ? 0.52f : toEdge < joint + 0.06f ? 0.80f : 0.755f, spots = Layers(u, v, 7, 7, 4, 14);
            // own times its own size keeps the sign but flattens small values: 0.5 adds 0.085, 0.1
            // only 0.0034. So a few stones stand out and the rest look nearly alike.
            return new Vector3(shade + 0.17f * own * MathF.Abs(own) * 2f + 0.05f * own + 0.05f * spots - 0.06f * Maths.SmoothStep(0.26f, 0.31f, spots));
        });
        var random = new Random(18);
        for (int i = 0; i < 13; i++)
        {
            int row = random.Next(Rows);
            // A stone's corner in pixels, with the half-stone shift of the rows taken off again:
            // row 3, column 2 lies at (96, 96). Column 0 of an odd row begins at -32, which
            // Everywhere brings in at the right.
            Vector2 corner = new((random.Next(Columns) - row % 2 * 0.5f) * Wide, row * High);
            switch (i % 3)
            {
                case 0:
                    Vector2 from = corner + new Vector2(Wide * (0.25f + 0.5f * random.NextSingle()), 2f), to = corner + new Vector2(Wide * (0.25f + 0.5f * random.NextSingle()), High - 1f), between = (from + to) / 2f + new Vector2(random.Next(-7, 8), 0f);
                    Everywhere(Size, shift =>
                    {
                        canvas.Line(from + shift, between + shift, 2f, Grey(0.46f, 0.85f));
                        canvas.Line(between + shift, to + shift, 1.6f, Grey(0.46f, 0.85f));
                    });
                    break;
                case 1:
                    float chip = 7f + random.Next(8);
                    Everywhere(Size, shift => canvas.Fill([[corner + shift, corner + shift + new Vector2(chip, 1f), corner + shift + new Vector2(chip * 0.4f, chip * 0.5f), corner + shift + new Vector2(1f, chip * 0.9f)]], Grey(0.50f, 0.9f)));
                    break;
                default:
                    Tuft(canvas, Size, random, corner + new Vector2(Wide * random.NextSingle(), 2f), 0.42f, 11f, 2.2f, 0.75f);
                    break;
            }
        }

        return canvas;
    }

    public static Canvas Planks()
    {
        var canvas = new Canvas(256, 256);
        canvas.Paint(0, 0, 256, 256, (u, v) =>
        {
            const int Boards = 8;
            // Each board's end is moved by 0.37 of the width against its neighbour's, so the ends
            // do not stand in line. The bounds below, 0.06 of a board and 0.008 of the width, both
            // come to about two pixels.
            float y = v * Boards, board = MathF.Floor(y), x = u + 0.37f * board, joint = x % 1f;
            float toEdge = MathF.Min(y - board, board + 1f - y), own = Noise.At((int)board, 0, 15) - 0.5f;
            float grain = Noise.Repeating(u * 6f, v * 64f, 64, 16) * 0.035f;
            return new Vector3((toEdge < 0.06f || joint < 0.008f ? 0.48f : 0.75f) + 0.12f * own + grain);
        });
        return canvas;
    }

    /// <summary>A lawn in three tones whose edges are blades, with tufts, clover, flowers and what trees drop.</summary>
    public static Canvas Grass()
    {
        const int Size = 1024;
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) =>
        {
            // blades is fine noise, upright and narrow. Being added before the thresholds below,
            // it frays the border of each tone into blades of grass.
            float blades = 0.13f * Noise.Repeating(u * 200f, v * 60f, 200, 44) + 0.07f * Noise.Repeating(u * 420f, v * 130f, 420, 46), tall = Layers(u, v, 7, 7, 3, 40) + blades, dry = Layers(u, v, 9, 9, 3, 48) + blades;
            return new Vector3(Neutral - 0.02f + 0.05f * Layers(u, v, 5, 5, 2, 47) - 0.13f * Maths.SmoothStep(0.12f, 0.16f, tall) - 0.08f * Maths.SmoothStep(0.32f, 0.36f, tall) + 0.09f * Maths.SmoothStep(0.16f, 0.20f, dry) + 0.12f * blades);
        });
        var random = new Random(45);
        for (int i = 0; i < 1500; i++)
        {
            Tuft(canvas, Size, random, Somewhere(random, Size), i % 2 == 0 ? 0.95f : 0.50f, i % 7 == 0 ? 28f : 14f, i % 7 == 0 ? 4.6f : 3f, 0.6f);
        }

        ReadOnlySpan<Color> petals = [new(1f, 1f, 1f), new(1f, 0.98f, 0.42f), new(1f, 0.66f, 0.80f), new(1f, 1f, 1f)];
        for (int i = 0; i < 24; i++)
        {
            Vector2 middle = Somewhere(random, Size);
            // Taken out of the span first, as a lambda cannot capture a ReadOnlySpan.
            Color petal = petals[i % petals.Length];
            for (int flower = 0; flower < 5 + i % 6; flower++)
            {
                (float sin, float cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
                // An even spread of distances, not of areas, crowds the flowers towards the middle
                // of their patch.
                Vector2 at = middle + new Vector2(cos, sin) * (74f * random.NextSingle());
                float size = 4.6f + 2.4f * random.NextSingle();
                Everywhere(Size, shift =>
                {
                    canvas.Disc(at.X + shift.X + 1f, at.Y + shift.Y + 3f, size + 1f, Grey(0.44f, 0.7f));
                    canvas.Disc(at.X + shift.X, at.Y + shift.Y, size, petal);
                });
            }
        }

        for (int i = 0; i < 46; i++)
        {
            Vector2 at = Somewhere(random, Size);
            (float sin, float cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
            Vector2 along = new Vector2(cos, sin) * (6f + random.Next(4)), side = new Vector2(-sin, cos) * 3.4f;
            Color leaf = i % 3 == 0 ? new(1f, 0.62f, 0.30f) : new(1f, 0.86f, 0.40f);
            Everywhere(Size, shift => canvas.Fill([[at + shift - along, at + shift + side, at + shift + along, at + shift - side]], leaf));
        }

        return canvas;
    }

    /// <summary>Rippled by the wind, with shells and dark grains.</summary>
    public static Canvas Sand()
    {
        const int Size = 512;
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) =>
        {
            // Fourteen waves down the texture, a whole number, so the last runs into the first;
            // bend shifts them and makes them wander. calm goes from 0 to 1 and wipes them out in
            // places.
            float bend = 0.7f * Layers(u, v, 4, 4, 3, 60), ripple = MathF.Sin((v * 14f + bend) * MathF.Tau), calm = Maths.SmoothStep(-0.05f, 0.25f, Layers(u, v, 5, 5, 2, 61));
            return new Vector3(Neutral + 0.03f * Layers(u, v, 6, 6, 3, 62) + calm * (0.035f * Maths.SmoothStep(0.2f, 0.5f, ripple) - 0.05f * Maths.SmoothStep(0.62f, 0.85f, -ripple)) + 0.03f * (Noise.At((int)(u * Size), (int)(v * Size), 63) - 0.5f));
        });
        var random = new Random(64);
        for (int i = 0; i < 90; i++)
        {
            Vector2 at = Somewhere(random, Size);
            float size = i % 6 == 0 ? 4.5f : 1.2f + random.NextSingle();
            Everywhere(Size, shift =>
            {
                canvas.Ellipse(at.X + shift.X + 1f, at.Y + shift.Y + size * 0.5f, size, size * 0.8f, Grey(0.50f, 0.7f));
                canvas.Ellipse(at.X + shift.X, at.Y + shift.Y, size, size * 0.7f, Grey(i % 6 == 0 ? 0.95f : 0.58f, 1f));
            });
        }

        return canvas;
    }

    /// <summary>Cement tiles as every old house here has them: four together make a flower, and now and then one is of another box.</summary>
    public static Canvas FloorTiles()
    {
        const int Size = 768, Tiles = 6;
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) =>
        {
            int column = (int)(u * Tiles), row = (int)(v * Tiles);
            float x = u * Tiles % 1f, y = v * Tiles % 1f, toEdge = MathF.Min(MathF.Min(x, 1f - x), MathF.Min(y, 1f - y));
            float own = Noise.At(column, row, 50);

            // The flower's middle lies where four tiles meet, its petals reach along their diagonals.
            float out1 = column % 2 == 0 ? 1f - x : x, out2 = row % 2 == 0 ? 1f - y : y, away = MathF.Sqrt(out1 * out1 + out2 * out2), turn = MathF.Atan2(out2, out1);
            // out1 and out2 are measured from the shared corner, so turn goes from 0 to 90 degrees
            // on each tile. The sine of twice that is largest at 45, where a petal reaches 0.60,
            // and 0 along the edges, where it is 0.20. Six tiles make three whole flowers each
            // way.
            float petal = 0.20f + 0.40f * MathF.Pow(MathF.Abs(MathF.Sin(2f * turn)), 0.8f), ring = MathF.Abs(away - 0.86f);
            float pattern = own > 0.94f ? 0f : 0.115f * Maths.SmoothStep(petal + 0.012f, petal - 0.012f, away) - 0.07f * Maths.SmoothStep(0.13f, 0.11f, away) + 0.07f * Maths.SmoothStep(0.045f, 0.03f, ring);
            float worn = Maths.SmoothStep(0.1f, 0.35f, Layers(u, v, 5, 5, 3, 54));
            return new Vector3((toEdge < 0.018f ? 0.58f : 0.78f) + 0.05f * (own - 0.5f) - pattern * (1f - 0.55f * worn) + 0.02f * Layers(u, v, 12, 12, 3, 51));
        });
        return canvas;
    }

    /// <summary>Black and white, with scratches and chipped corners.</summary>
    public static Canvas Checker()
    {
        const int Size = 512;
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) =>
        {
            int x = (int)(u * 4f), y = (int)(v * 4f);
            float across = u * 4f % 1f, down = v * 4f % 1f, toEdge = MathF.Min(MathF.Min(across, 1f - across), MathF.Min(down, 1f - down));
            // Noise is near 0 only along narrow lines where it changes its sign; the absolute
            // value picks these out, and the step below turns them into veins.
            float own = Noise.At(x, y, 55) - 0.5f, veins = MathF.Abs(Layers(u, v, 6, 6, 4, 56));
            bool isLight = (x + y) % 2 == 0;

            // Marble: thin veins, light ones in the dark stone.
            float vein = (isLight ? -0.09f : 0.10f) * Maths.SmoothStep(0.035f, 0.010f, veins);
            return new Vector3((isLight ? 0.80f : 0.34f) + 0.05f * own + vein - (toEdge < 0.016f ? 0.08f : 0f) + 0.025f * Layers(u, v, 6, 6, 3, 52));
        });
        return canvas;
    }

    /// <summary>Poured stone with strips of brass between its fields.</summary>
    public static Canvas Terrazzo()
    {
        const int Size = 768;
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) => new Vector3(0.75f + 0.035f * (Noise.At((int)(u * 2f), (int)(v * 2f), 57) - 0.5f) + 0.02f * Layers(u, v, 5, 5, 3, 53)));
        var random = new Random(9);
        for (int i = 0; i < 2600; i++)
        {
            float shade = random.Next(3) switch { 0 => 0.50f, 1 => 0.93f, _ => 0.66f };
            canvas.Ellipse(random.Next(Size), random.Next(Size), 2f + random.NextSingle() * 5f, 1.5f + random.NextSingle() * 4f, Grey(shade, 0.75f));
        }

        // Last and with full cover, so the strips lie over the border, where chips are cut off.
        // Those at 0 and 768 keep three of their six pixels on the canvas and make one strip
        // together when the texture repeats.
        for (int i = 0; i <= 2; i++)
        {
            float at = i * Size / 2f;
            canvas.Rectangle(at - 3f, 0f, 6f, Size, Grey(0.52f, 1f));
            canvas.Rectangle(0f, at - 3f, Size, 6f, Grey(0.52f, 1f));
        }

        return canvas;
    }

    /// <summary>A floor on which people work: poured in fields, cracked at their corners, with oil, tyre marks and what a broom left.</summary>
    public static Canvas Concrete()
    {
        const int Size = 1024;
        var canvas = new Canvas(Size, Size);
        canvas.Paint(0, 0, Size, Size, (u, v) =>
        {
            float spots = Layers(u, v, 6, 6, 4, 70), swept = Noise.Repeating(u * 6f, v * 90f, 90, 71) * Maths.SmoothStep(0f, 0.4f, Layers(u, v, 4, 4, 2, 72));
            float field = Noise.At((int)(u * 2f), (int)(v * 2f), 73) - 0.5f;
            return new Vector3(Neutral - 0.02f + 0.09f * field + 0.05f * Layers(u, v, 5, 5, 4, 74) + 0.02f * swept - 0.11f * Maths.SmoothStep(0.20f, 0.25f, spots) - 0.13f * Maths.SmoothStep(0.38f, 0.42f, spots) + 0.045f * Maths.SmoothStep(0.18f, 0.23f, -spots));
        });
        var random = new Random(75);
        for (int i = 0; i < 3; i++)
        {
            // Somebody turned a motorcycle on the spot.
            Vector2 middle = Somewhere(random, Size);
            float radius = 110f + random.Next(120), from = random.NextSingle() * MathF.Tau;
            for (int piece = 0; piece < 26; piece++)
            {
                (float sin0, float cos0) = MathF.SinCos(from + piece * 0.07f);
                (float sin1, float cos1) = MathF.SinCos(from + (piece + 1) * 0.07f);
                Everywhere(Size, shift => canvas.Line(middle + shift + new Vector2(cos0, sin0) * radius, middle + shift + new Vector2(cos1, sin1) * radius, 11f, Grey(0.50f, 0.28f)));
            }
        }

        for (int i = 0; i < 9; i++)
        {
            // The nine starts are the crossings of the joints, each moved by up to 60 pixels. As 0
            // and 1024 are one place on a repeating texture, four of the nine begin near its
            // corner and a single one near its middle.
            Crack(canvas, Size, random, new Vector2(i % 3 * Size / 2f, i / 3 * Size / 2f) + Somewhere(random, 60), random.NextSingle() * MathF.Tau, 16, 3f, 0.46f, 0f);
        }

        // Drawn over cracks and marks. At i = 2 the light lines fall outside the canvas, and those
        // of i = 0 take their place when the texture repeats.
        for (int i = 0; i <= 2; i++)
        {
            float at = i * Size / 2f;
            canvas.Rectangle(at - 3f, 0f, 6f, Size, Grey(0.46f, 0.9f));
            canvas.Rectangle(at + 3f, 0f, 3f, Size, Grey(0.86f, 0.7f));
            canvas.Rectangle(0f, at - 3f, Size, 6f, Grey(0.46f, 0.9f));
            canvas.Rectangle(0f, at + 3f, Size, 3f, Grey(0.86f, 0.7f));
        }

        return canvas;
    }

    /// <summary>Noise in several sizes, −1 to 1.</summary>
    private static float Layers(float u, float v, int across, int down, int layers, int seed)
    {
        // Each layer is twice as fine as the last and weighs 0.55 of it: 0.55, 0.3025 and so on.
        // Layer i uses seed + i, so a call with four layers from 31 takes up 31 to 34.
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

    private static Color Grey(float shade, float cover) => new(shade, shade, shade, cover);

    private static Vector2 Somewhere(Random random, int size) => new(random.NextSingle() * size, random.NextSingle() * size);

    /// <summary>Draws in all neighbouring squares, too, so that everything runs on where the texture repeats.</summary>
    private static void Everywhere(int size, Action<Vector2> draw)
    {
        // Shifts go from -1 to 1 sizes each way, and tile 4 is the square itself. draw runs nine
        // times, so callers take their random numbers beforehand; inside it each copy would
        // differ. It helps only for what reaches less than one size beyond the border: a crack of
        // 34 pieces, each at most 16 pixels, strays no more than 544 of 1024.
        for (int tile = 0; tile < 9; tile++)
        {
            draw(new Vector2(tile % 3 - 1, tile / 3 - 1) * size);
        }
    }

    /// <summary>Wanders on and gets thinner; now and then another one leaves it.</summary>
    private static void Crack(Canvas canvas, int size, Random random, Vector2 at, float turn, int pieces, float width, float shade, float weeds = 10f)
    {
        for (int piece = 0; piece < pieces; piece++)
        {
            turn += (random.NextSingle() - 0.5f) * 1.3f;
            (float sin, float cos) = MathF.SinCos(turn);
            Vector2 from = at, to = at + new Vector2(cos, sin) * (7f + random.Next(10));
            // Does not reach 0: the four extra leave the last of 20 pieces 5/24 of the width.
            float thin = width * (1f - piece / (pieces + 4f));
            Everywhere(size, shift => canvas.Line(from + shift, to + shift, thin, Grey(shade, 0.85f)));
            // Of 34 pieces, 7, 19 and 31 send out a branch of 34 / 3 = 11. That is not over 12, so
            // it has no branches of its own, which ends the recursion. A branch draws from the
            // same random before the main crack goes on.
            if (piece % 12 == 7 && pieces > 12)
            {
                Crack(canvas, size, random, to, turn + (random.Next(2) == 0 ? 1.1f : -1.1f), pieces / 3, thin * 0.8f, shade, weeds);
            }
            else if (piece % 12 == 2 && weeds > 0f)
            {
                // Pieces 2, 14 and 26 get weeds. The parameter is both switch and height: 0 means
                // none.
                Tuft(canvas, size, random, to, 0.46f, weeds, 2.4f, 0.7f);
            }

            at = to;
        }
    }

    /// <summary>Three blades as a brush leaves them.</summary>
    private static void Tuft(Canvas canvas, int size, Random random, Vector2 foot, float shade, float high, float width, float cover)
    {
        float lean = random.NextSingle() - 0.5f;
        for (int blade = -1; blade <= 1; blade++)
        {
            // y grows downward, so a blade rises by a negative step, 0.7 to 1.4 times high: with
            // 11, that is 7.7 to 15.4. lean is drawn once for all three, and blade * 0.35 fans the
            // outer two apart.
            Vector2 from = foot + new Vector2(blade * high * 0.3f, 0f), to = from + new Vector2((lean + blade * 0.35f) * high * 1.2f, -high * (0.7f + 0.7f * random.NextSingle()));
            Everywhere(size, shift => canvas.Line(from + shift, to + shift, width, Grey(shade, cover)));
        }
    }
}
