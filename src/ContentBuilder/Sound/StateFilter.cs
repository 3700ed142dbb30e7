/*
 * Splits a signal into low, band and high parts, one sample per call. Tune derives the
 * coefficients and leaves _first and _second alone, so retuning between samples keeps the running
 * signal. Band, Low and High each advance that shared state, so call just one of them per input
 * sample on an instance.
 */
namespace Corvane.ContentBuilder.Sound;

/// <summary>A two-pole filter whose pitch may change at every sample.</summary>
internal struct StateFilter
{
    private float _first;
    private float _second;
    private float _g;
    private float _k;
    private float _a1;

    public StateFilter(float frequency, float q) => Tune(frequency, q);

    public void Tune(float frequency, float q)
    {
        // The tangent runs off to infinity at half the sample rate, so the pitch is held below it,
        // at 0.46.
        _g = MathF.Tan(MathF.PI * Math.Clamp(frequency, 5f, Wave.Rate * 0.46f) / Wave.Rate);
        _k = 1f / q;
        _a1 = 1f / (1f + _g * (_g + _k));
    }

    /// <summary>The band around its pitch, which is q times as loud there.</summary>
    public float Band(float input)
    {
        float rest = input - _second;
        float band = _a1 * _first + _a1 * _g * rest;
        float low = _second + _g * band;
        _first = 2f * band - _first;
        _second = 2f * low - _second;
        return band;
    }

    public float Low(float input)
    {
        float rest = input - _second;
        float band = _a1 * _first + _a1 * _g * rest;
        float low = _second + _g * band;
        _first = 2f * band - _first;
        _second = 2f * low - _second;
        return low;
    }

    public float High(float input)
    {
        float rest = input - _second;
        float band = _a1 * _first + _a1 * _g * rest;
        float low = _second + _g * band;
        _first = 2f * band - _first;
        _second = 2f * low - _second;
        return input - _k * band - low;
    }
}
