namespace Corvane.Engine.Sound;

/// <summary>What the mixer works with: stereo at one rate.</summary>
public static class SoundFormat
{
    public const int Rate = 48000;

    /// <summary>The mixer works in blocks of so many frames; a start or stop without a time of its own falls on their borders.</summary>
    public const int Block = 256;
}
