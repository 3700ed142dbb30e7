/*
 * Makes one cloud out of random balls and paints it into pixels of four bytes. The constructor
 * does all the drawing of random numbers, so one draw more or less there changes every later cloud
 * that shares the generator. Paint only reads the fields, which lets CloudBaker call it for many
 * rows at once. Each call lays its cloud over what earlier ones left in the pixel, so the order of
 * the clouds matters.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Sky;

/// <summary>One cloud: balls heaped on a flat base, big ones below, small ones on top. All lengths are degrees in the sky.</summary>
internal sealed class CloudHeap
{
    private const float Soft = 0.16f, Edge = 0.09f;

    private readonly float _yaw, _base, _wide, _high, _seed;
    private readonly Vector4[] _balls;

    public CloudHeap(Random random, float yaw, float low, float halfWidth, float height)
    {
        (_yaw, _base, _wide, _high, _seed) = (yaw, low, halfWidth, height, random.NextSingle() * 100f);
        _balls = new Vector4[60 + random.Next(40)];
        float lean = random.NextSingle() * 0.8f - 0.4f, second = random.NextSingle() * 1.2f - 0.6f;
        for (int i = 0; i < _balls.Length; i++)
        {
            float size = MathF.Pow(1f - i / (float)_balls.Length, 1.6f);
            // The sum of two random numbers gathers the balls around the middle; the ends at ±0.92
            // are rare.
            float across = (random.NextSingle() + random.NextSingle() - 1f) * 0.92f;

            // Two towers of different height make an outline that isn't a hill.
            float crest = MathF.Max(MathF.Exp(-Square((across - lean) / 0.34f)), 0.66f * MathF.Exp(-Square((across - second) / 0.26f))) * 0.86f + 0.10f;
            float radius = height * (0.10f + 0.25f * size) * (0.55f + 0.45f * crest);
            // Big balls, about the first third, stay within the lower 0.45 of the crest, and small
            // ones fill it from 0.35 up to its top.
            float up = height * crest * (size > 0.5f ? 0.45f * random.NextSingle() : 0.35f + 0.65f * random.NextSingle());
            _balls[i] = new Vector4(across * halfWidth, up, (random.NextSingle() - 0.5f) * height * 0.5f * (1f - 0.6f * across * across), radius);
        }
    }

    /// <summary>Lays this cloud over what a pixel holds: facing right and up, openness, cover.</summary>
    public void Paint(float yaw, float elevation, Span<byte> pixel)
    {
        float x = Maths.DeltaAngle(_yaw, yaw) * MathF.Cos(elevation * Maths.DegreesToRadians), y = elevation - _base;
        // Skips the loop over the balls. Upwards no ball reaches beyond about 1.3 heights, and
        // downwards the base has dissolved at 0.06 of the height, so the limits leave room for the
        // bending below.
        if (MathF.Abs(x) > _wide * 1.3f || y < -_high * 0.25f || y > _high * 1.5f)
        {
            return;
        }

        float bend = _high * 0.022f;
        x += bend * (MathF.Sin(y * 2.1f / _high * 5f + _seed) + 0.6f * MathF.Sin(y * 4.7f / _high * 5f + x * 3f / _high + _seed * 2f));
        y += bend * (MathF.Sin(x * 2.3f / _high * 5f + _seed * 3f) + 0.6f * MathF.Sin(x * 5.3f / _high * 5f + _seed));

        float cover = float.MinValue, first = float.MinValue, second = float.MinValue, sum = 0f, soft = Soft * _high * 0.4f;
        Vector3 facing = Vector3.Zero;
        foreach (Vector4 ball in _balls)
        {
            float dx = x - ball.X, dy = y - ball.Y, squared = dx * dx + dy * dy, radius = ball.W;
            if (squared > Square(radius + Edge * 2f))
            {
                continue;
            }

            cover = MathF.Max(cover, radius - MathF.Sqrt(squared));
            float toward = MathF.Sqrt(MathF.Max(0f, radius * radius - squared)), depth = ball.Z + toward;
            if (depth > first)
            {
                // Weights are relative to the frontmost surface so far. When a nearer one turns
                // up, the older sums shrink to match, so no weight exceeds 1 and the exponential
                // can't overflow. A surface lying one soft further back counts 0.37.
                float fade = MathF.Exp((first - depth) / soft);
                (facing, sum) = (facing * fade, sum * fade);
                (second, first) = (first, depth);
            }
            else
            {
                second = MathF.Max(second, depth);
            }

            float weight = MathF.Exp((depth - first) / soft);
            facing += new Vector3(dx, dy, toward) * (weight / radius);
            sum += weight;
        }

        // The base is flat and dissolves a little.
        float alpha = Maths.Clamp01(cover / Edge + 0.5f) * Maths.SmoothStep(-0.06f * _high, 0.05f * _high, y);
        // A pixel that no ball reaches leaves here as well, because its cover is still the least
        // float. On the rim of a ball cover is 0, which gives half the alpha.
        if (alpha <= 0f)
        {
            return;
        }

        Vector3 n = Maths.Normalize(facing / MathF.Max(sum, 1e-6f));

        // Towards the base the whole cloud turns away from the sky.
        n.Y -= 0.55f * (1f - Maths.SmoothStep(0f, 0.42f * _high, y));
        // Two surfaces at nearly the same depth mean a crease, which counts as closed; a gap of a
        // tenth of the height, or a single ball, counts as open.
        float open = second == float.MinValue ? 1f : Maths.SmoothStep(0f, _high * 0.10f, first - second);
        Mix(ref pixel[0], n.X * 0.5f + 0.5f, alpha);
        Mix(ref pixel[1], n.Y * 0.5f + 0.5f, alpha);
        Mix(ref pixel[2], open, alpha);
        // Covers join as layers do: two halves make 0.75.
        pixel[3] = (byte)(255f * (1f - (1f - pixel[3] / 255f) * (1f - alpha)) + 0.5f);
    }

    /// <summary>
    /// A part that is still 0 takes the whole value whatever the alpha, so that the thin rim of a
    /// first cloud isn't mixed with black. At alpha 0.2, a value of 0.5 turns 0 into 128.
    /// </summary>
    private static void Mix(ref byte part, float value, float alpha) => part = (byte)(part + (Maths.Clamp01(value) * 255f - part) * MathF.Max(alpha, part == 0 ? 1f : 0f) + 0.5f);

    private static float Square(float value) => value * value;
}
