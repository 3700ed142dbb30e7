namespace Corvane.Engine.Sound;

/// <summary>Turns everything else down, as far as it must be, while somebody talks: each word is heard in rain and beside a fight.</summary>
internal sealed class TalkBalance
{
    /// <summary>Syllables stand 14 dB above everything else: with the gaps between them that makes a good 6 dB.</summary>
    private const float Above = 5f;

    /// <summary>Nothing is turned down further than this.</summary>
    private const float Least = 0.2f;

    /// <summary>How long it takes to know how loud something is, to turn down, and to come back; and how long a talk may pause.</summary>
    private const float LevelSeconds = 0.3f, DownSeconds = 0.04f, BackSeconds = 1.2f, PauseSeconds = 0.8f;

    /// <summary>Ears hardly hear what lies below so many hertz.</summary>
    private const float Deep = 200f;

    private const float Silent = 1e-9f;

    private static readonly float s_deep = 1f - MathF.Exp(-2f * MathF.PI * Deep / SoundFormat.Rate);

    private float _talk, _others, _lowTalk, _lowOthers, _pause = PauseSeconds;
    private float _gain = 1f;

    /// <summary>Turns a block of everything else down where it covers what is said.</summary>
    public void MakeRoom(ReadOnlySpan<float> talk, Span<float> others)
    {
        float seconds = talk.Length / 2f / SoundFormat.Rate, now = Power(talk, ref _lowTalk);
        _others += (Power(others, ref _lowOthers) - _others) * MathF.Min(1f, seconds / LevelSeconds);
        if (now > Silent)
        {
            // The first syllable counts at once.
            _talk = _pause >= PauseSeconds ? now : _talk + (now - _talk) * MathF.Min(1f, seconds / LevelSeconds);
            _pause = 0f;
        }
        else
        {
            _pause += seconds;
        }

        float from = _gain, goal = _pause < PauseSeconds ? Math.Clamp(MathF.Sqrt(_talk / MathF.Max(_others, Silent)) / Above, Least, 1f) : 1f;
        _gain = goal < from ? MathF.Max(goal, from - seconds / DownSeconds) : MathF.Min(goal, from + seconds / BackSeconds);
        if (from == 1f && _gain == 1f)
        {
            return;
        }

        float step = (_gain - from) * 2f / others.Length;
        for (int i = 0; i < others.Length; i += 2)
        {
            from += step;
            others[i] *= from;
            others[i + 1] *= from;
        }
    }

    private static float Power(ReadOnlySpan<float> stereo, ref float low)
    {
        float sum = 0f;
        for (int i = 0; i < stereo.Length; i += 2)
        {
            float middle = (stereo[i] + stereo[i + 1]) * 0.5f;
            low += (middle - low) * s_deep;
            sum += (middle - low) * (middle - low);
        }

        return sum * 2f / stereo.Length;
    }
}
