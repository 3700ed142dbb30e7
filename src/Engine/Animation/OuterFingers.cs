namespace Corvane.Engine.Animation;

/// <summary>How much farther the forefinger and the little finger of a hand are bent than the two between them, at the knuckle and before the tip, in degrees.</summary>
public readonly record struct OuterFingers(float Forefinger, float ForefingerTip, float LittleFinger, float LittleFingerTip)
{
    /// <summary>Nobody holds all four alike: of a loose hand the forefinger is the straightest, and the little one bends the most. In a fist they lie in a row.</summary>
    /// <param name="grip">As <see cref="HandStance.Grip"/> has it.</param>
    /// <param name="bend">How far those between them are bent.</param>
    internal static OuterFingers Of(float grip, float bend, float tips)
    {
        float points = Maths.Clamp01(grip - 1f), loose = 1f - Maths.SmoothStep(0.5f, 0.9f, grip);
        return new OuterFingers(
            Maths.Lerp(-0.45f * loose * bend, 4f - bend, points), Maths.Lerp(-0.4f * loose * tips, 6f - tips, points), (3f + 0.3f * bend) * loose, 9f * loose);
    }
}
