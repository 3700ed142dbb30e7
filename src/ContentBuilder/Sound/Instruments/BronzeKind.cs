namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>A family of bronze bars or gongs.</summary>
/// <param name="Beat">How many Hz the two bars of a pair lie apart.</param>
/// <param name="Swell">How long a gong takes to speak, in seconds.</param>
internal sealed record BronzeKind(float Decay, float Beat, float Hardness, float Swell, (int Low, int High) Range, (float Ratio, float Gain, float Share)[] Tones);
