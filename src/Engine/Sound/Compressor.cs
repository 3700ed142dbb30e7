namespace Corvane.Engine.Sound;

/// <summary>Holds a piece of music together: loud moments are turned down gently, both sides alike.</summary>
public sealed class Compressor(float ratio)
{
    private const float Threshold = -19f;

    private static readonly float s_attack = MathF.Exp(-1f / (0.025f * SoundFormat.Rate));
    private static readonly float s_release = MathF.Exp(-1f / (0.180f * SoundFormat.Rate));

    // Gains change slowly: one look at the level for some frames is enough.
    private const int Every = 16;

    private float _power;
    private float _gain = 1f;
    private float _goal = 1f;
    private int _next;

    /// <summary>The gain for the next frame.</summary>
    public float Next(float left, float right)
    {
        float power = (left * left + right * right) * 0.5f;
        float hold = power > _power ? s_attack : s_release;
        _power = power + (_power - power) * hold;
        if (_next-- == 0)
        {
            _next = Every - 1;
            float over = 10f * MathF.Log10(_power + 1e-10f) - Threshold;
            _goal = over > 0f ? MathF.Pow(10f, -over * (1f - 1f / ratio) / 20f) : 1f;
        }

        _gain += (_goal - _gain) * (1f / Every);
        return _gain;
    }
}
