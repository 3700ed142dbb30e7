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
    /// <summary>Up to where brows rise when somebody is surprised.</summary>
    public static readonly PictureArea RestingEyes = new(57, 78, 246, 122);
    public static readonly PictureArea RestingMouth = new(106, 249, 148, 98);

    /// <summary>So much lower is what a blink changes: brows stay where they are.</summary>
    private const int AboveLids = 36;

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

    /// <summary>The part of the resting face whose place a state of the eyes takes.</summary>
    public static PictureArea RestingPartOf(Eyes eyes) =>
        eyes is Eyes.Blink or Eyes.Half ? LidsOf(RestingEyes) : RestingEyes;

    public static PictureArea Of(Eyes eyes)
    {
        if (eyes == Eyes.Rest)
        {
            return RestingEyes;
        }

        PictureArea part = RestingPartOf(eyes);
        int row = ((int)eyes - 1) / 2;
        return part with { X = 360 + ((int)eyes - 1) % 2 * part.Width, Y = row == 0 ? 0 : RestingEyes.Height * row - AboveLids };
    }

    /// <summary>The lower part of a state of the eyes, which all of them have.</summary>
    public static PictureArea LidsOf(PictureArea eyes) => eyes with { Y = eyes.Y + eyes.Height - (RestingEyes.Height - AboveLids), Height = RestingEyes.Height - AboveLids };

    public static PictureArea Of(Mouth mouth) =>
        mouth == Mouth.Rest ? RestingMouth
        : (int)mouth <= 4 ? RestingMouth with { X = 852, Y = ((int)mouth - 1) * RestingMouth.Height }
        : RestingMouth with { X = 360 + ((int)mouth - 5) * RestingMouth.Width, Y = 330 };
}
