namespace Corvane.Engine.Sound;

/// <summary>
/// Keeps the sum below full scale. It looks a little ahead and turns down in straight lines, so that peaks are lowered
/// before they come instead of being cut off.
/// </summary>
internal sealed class Limiter
{
    /// <summary>How many frames it looks ahead; the mixer runs early by as much.</summary>
    public const int Ahead = 64;

    private const float Ceiling = 0.94f;

    // Full volume is back after a fifth of a second.
    private const float Recovery = Ahead / (0.2f * SoundFormat.Rate);

    private readonly float[] _line = new float[(Ahead + SoundFormat.Block) * 2];
    private float _gain = 1f;
    private float _next = 1f;

    /// <summary>The lowest gain so far, for measuring.</summary>
    public float Lowest { get; private set; } = 1f;

    /// <summary>Takes the first frames in, which come out with the next block.</summary>
    public void Prime(ReadOnlySpan<float> stereo)
    {
        stereo[..(Ahead * 2)].CopyTo(_line);
        _gain = _next = Needed(0);
    }

    /// <summary>Replaces a block by the one that is due.</summary>
    public void Process(Span<float> stereo)
    {
        stereo.CopyTo(_line.AsSpan(Ahead * 2));
        for (int part = 0; part < stereo.Length / (Ahead * 2); part++)
        {
            float now = _next;
            _next = Needed(part + 1);

            // A border may be no louder than either side of it allows.
            float from = _gain;
            float to = Math.Min(Math.Min(now, _next), from + Recovery);
            _gain = to;
            Lowest = Math.Min(Lowest, to);
            int start = part * Ahead * 2;
            float step = (to - from) / Ahead;
            for (int i = 0; i < Ahead; i++)
            {
                float gain = from + step * (i + 1);
                stereo[start + i * 2] = Math.Clamp(_line[start + i * 2] * gain, -1f, 1f);
                stereo[start + i * 2 + 1] = Math.Clamp(_line[start + i * 2 + 1] * gain, -1f, 1f);
            }
        }

        _line.AsSpan(stereo.Length, Ahead * 2).CopyTo(_line);
    }

    private float Needed(int part)
    {
        float peak = 0f;
        foreach (float value in _line.AsSpan(part * Ahead * 2, Ahead * 2))
        {
            peak = Math.Max(peak, Math.Abs(value));
        }

        return peak > Ceiling ? Ceiling / peak : 1f;
    }
}
