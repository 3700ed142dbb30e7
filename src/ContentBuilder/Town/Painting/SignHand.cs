/*
 * Letters one line of text onto a canvas in the hand of a given sign writer. Write first works out
 * how wide the line will be and where its middle lies, then the hand picks the case. Slanted,
 * Arched and Wobbly also give Canvas.Text a function that shifts points of the lettering by where
 * they stand. Y grows downward, so a smaller Y lies higher.
 */
using System.Numerics;
using Corvane.ContentBuilder.Drawing;
using Corvane.Engine;
using Corvane.Engine.Text;

namespace Corvane.ContentBuilder.Town.Painting;

/// <summary>The sign writers of the town, each known by his letters.</summary>
public enum SignHand
{
    /// <summary>
    /// Used when a sign's line has no hand option. Sign.Read matches the option against these names
    /// in any case, so renaming a member changes what the text file may say.
    /// </summary>
    Plain,
    Narrow,
    Slanted,
    Arched,

    /// <summary>With a hard shadow.</summary>
    Shadow,

    /// <summary>By the owner himself, on a Sunday.</summary>
    Wobbly,
}

/// <summary>One line of lettering in somebody's hand.</summary>
public static class SignLettering
{
    /// <param name="most">How wide it may get.</param>
    public static void Write(Canvas canvas, TrueTypeFont font, SignHand hand, string text, float x, float baseline, float height, Color color, Color ground, float anchor, float bolder, float most, float slant)
    {
        float width = MathF.Min(most, font.Measure(text) * height), left = x - width * anchor, middle = left + width / 2f;
        switch (hand)
        {
            case SignHand.Narrow:
                // Tall letters that leave room at both ends.
                const float Narrow = 0.66f, Taller = 1.16f;
                // 1.16 × 0.66 ≈ 0.77, so the line gets at most about 77 % of its usual width
                // although the letters are taller.
                canvas.Text(font, text, x, baseline + height * 0.04f, height * Taller, color, anchor, bolder * 0.6f, MathF.Min(most, font.Measure(text) * height * Taller * Narrow), 0f, slant);
                break;
            case SignHand.Slanted:
                canvas.Text(font, text, x, baseline, height * 0.94f, color, anchor, bolder * 0.7f, most * 0.94f, 0f, 0.26f, 0f,
                    p => p + new Vector2(0f, (middle - p.X) * 0.055f));
                // Climbs 0.045 of the width over 0.83 of it, about 0.054, to stay parallel to the
                // letters, which climb by 0.055.
                canvas.Line(new(left + width * 0.12f, baseline + height * 0.12f + width * 0.02f), new(left + width * 0.95f, baseline + height * 0.12f - width * 0.025f), height * 0.045f, color);
                break;
            case SignHand.Arched:
                canvas.Text(font, text, x, baseline, height, color, anchor, bolder, most, 0f, slant, 0f, p =>
                {
                    // The upper edge stays, the lower one rises in the middle.
                    float side = (p.X - middle) / (width / 2f), up = (baseline - p.Y) / (height * 0.73f);
                    // In the middle the baseline rises by 0.2 − 0.03 = 0.17 of the height; at both
                    // ends it sinks by 0.03.
                    return p with { Y = p.Y - height * 0.2f * (1f - side * side) * (1f - up) + height * 0.03f };
                });
                break;
            case SignHand.Shadow:
                const int Deep = 5;
                for (int i = Deep; i > 0; i--)
                {
                    canvas.Text(font, text, x + i * 1.1f, baseline + i * 1.1f, height, ground * 0.45f, anchor, bolder, most, 0f, slant);
                }

                // The face comes last, or the darker copies would cover it.
                canvas.Text(font, text, x, baseline, height, color, anchor, bolder, most, 0f, slant);
                break;
            case SignHand.Wobbly:
                canvas.Text(font, text, x, baseline, height, color, anchor, bolder * 1.2f, most, 0f, slant, 0f, p =>
                    p + new Vector2(Waver(p, 0.07f, 1f), Waver(p, 0.07f, 2f)) * (height * 0.028f) + new Vector2(0f, Waver(p with { Y = 0f }, 0.024f, 3f) * height * 0.075f));
                break;
            default:
                canvas.Text(font, text, x, baseline, height, color, anchor, bolder, most, 0f, slant);
                break;
        }

        static float Waver(Vector2 p, float often, float seed) => Noise.Smooth(new Vector3(p * often, seed));
    }
}
