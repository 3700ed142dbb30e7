using System.Numerics;

namespace Corvane.Engine.Graphics;

/// <summary>
/// Where eyes and mouth lie in a person's picture, and where their other states are kept.
/// Blinking and talking only move the place that is read, so they cost nothing.
/// </summary>
public static class FaceCells
{
    public const int PictureSize = 1024;

    /// <summary>Pixels for each millimetre of the average head.</summary>
    public const float Scale = 2.045f;

    public static readonly PictureArea Face = new(0, 0, 360, 430);
    public static readonly PictureArea RestingEyes = new(57, 90, 246, 110);
    public static readonly PictureArea RestingMouth = new(114, 249, 132, 98);

    /// <summary>The neck, all the way round.</summary>
    public static readonly PictureArea Neck = new(714, 944, 310, 80);

    /// <summary>Under the jaw, and what lies beside it.</summary>
    public static readonly PictureArea Jaw = new(700, 600, 270, 100);

    /// <summary>How far from the middle, in millimetres, the irises stand for a gaze in degrees.</summary>
    public static Vector2 IrisAt(Vector2 gaze, Eyes eyes = Eyes.Rest)
    {
        // Under a half-closed lid an eye that looks down would be all white.
        const float UnderLid = 0.3f;
        float down = gaze.Y < 0f && eyes is (Eyes.Half or Eyes.Sad) ? UnderLid : 1f;
        return new Vector2(MathF.Sin(gaze.X * Maths.DegreesToRadians) * 11f, MathF.Sin(gaze.Y * Maths.DegreesToRadians) * 8f * down);
    }

    public static PictureArea Of(Eyes eyes) =>
        eyes == Eyes.Rest ? RestingEyes : RestingEyes with { X = 360 + ((int)eyes - 1) % 2 * 246, Y = ((int)eyes - 1) / 2 * 110 };

    public static PictureArea Of(Mouth mouth) =>
        mouth == Mouth.Rest ? RestingMouth
        : (int)mouth <= 4 ? RestingMouth with { X = 852, Y = ((int)mouth - 1) * 98 }
        : RestingMouth with { X = 360 + ((int)mouth - 5) * 132, Y = 330 };
}
