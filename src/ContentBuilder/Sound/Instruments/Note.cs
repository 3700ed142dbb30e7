namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>One note of a part, in seconds and half tones (69 = A4).</summary>
internal readonly record struct Note(double Start, double Length, float Pitch, float Velocity, bool IsSlid = false, bool IsMuted = false)
{
    public float Frequency => 440f * MathF.Pow(2f, (Pitch - 69f) / 12f);

    public int StartFrame => (int)(Start * Wave.Rate);
}
