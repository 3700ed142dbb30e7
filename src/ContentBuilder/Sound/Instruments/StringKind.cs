namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>What makes one plucked string sound unlike another. The functions take its frequency and the strength of the stroke.</summary>
internal sealed record StringKind(
    Func<float, float> Decay,
    Func<float, float, float> Brightness,
    float PickPlace,
    float Noise,
    float WidthMilliseconds,
    Func<float, float> Tilt,
    (float Frequency, float Gain)[] Body,
    float Drive,
    float LowPass,
    float Release,
    (int Low, int High) Range);
