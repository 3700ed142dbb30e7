/*
 * Answers a stereo sound with its reverberation, one frame per call. The constructor turns decay,
 * size and damping into delay lengths and gains; Answer then takes early echoes from a ring of
 * past input, smears the input through four Spread stages a side and feeds it to eight delay lines
 * that mix into each other. The counter _at addresses all these rings, so Answer must be called
 * once for each frame, in order.
 */
namespace Corvane.Engine.Sound;

/// <summary>A room around a sound: early echoes, then eight delays that feed each other.</summary>
public sealed class Reverb
{
    private static readonly int[] s_lengths = [1153, 1327, 1559, 1787, 2003, 2251, 2477, 2789];
    private static readonly int[] s_spreads = [142, 107, 379, 277];
    private static readonly float[] s_echoes = [0.004f, 0.009f, 0.0145f, 0.021f, 0.0295f, 0.039f];

    private const int LineSize = 16384;
    private const float Sway = 14f;

    private readonly float[][] _lines = new float[8][];
    private readonly float[] _lengths = new float[8];
    private readonly float[] _gains = new float[8];
    private readonly float[] _dull = new float[8];
    private readonly float[][] _spreadLeft = new float[4][];
    private readonly float[][] _spreadRight = new float[4][];
    private readonly float[] _before = new float[LineSize * 2];
    private readonly float[] _next = new float[8];
    private readonly int[] _echoes = new int[6];
    private readonly float _damping;
    private readonly float _level;
    private float _sway;
    private int _at;

    public Reverb(float decay, float size, float damp)
    {
        double energy = 0;
        for (int i = 0; i < 8; i++)
        {
            _lines[i] = new float[LineSize];
            // The clamp leaves room for the sway of 14 frames and the second sample of the
            // interpolation, so reads stay inside the ring and behind the write.
            _lengths[i] = Math.Clamp(s_lengths[i] * size, 60f, LineSize - 40f);
            // After decay seconds a thousandth is left (-60 dB): a line a tenth as long keeps
            // 10^-0.3, about half, at each pass.
            _gains[i] = MathF.Pow(10f, -3f * _lengths[i] / (decay * SoundFormat.Rate));
            energy += 1.0 / Math.Max(0.02, 1.0 - _gains[i] * _gains[i]);
        }

        for (int i = 0; i < 4; i++)
        {
            _spreadLeft[i] = new float[s_spreads[i]];
            _spreadRight[i] = new float[s_spreads[i] + 23];
        }

        for (int i = 0; i < 6; i++)
        {
            _echoes[i] = (int)(s_echoes[i] * SoundFormat.Rate * Math.Clamp(size, 0.4f, 2f));
        }

        _damping = 1f - MathF.Exp(-2f * MathF.PI * damp / SoundFormat.Rate);
        // A line that keeps repeating gathers 1 / (1 - gain²) of energy; dividing by the root of
        // the mean evens out long and short decays.
        _level = (float)(1.0 / Math.Sqrt(energy / 8));
    }

    /// <summary>What the room answers to the next frame; it is as loud as the sound itself when both go on for long.</summary>
    public (float Left, float Right) Answer(float left, float right)
    {
        const int mask = LineSize - 1;
        int place = _at & mask;
        _before[place * 2] = left;
        _before[place * 2 + 1] = right;
        float earlyLeft = 0f;
        float earlyRight = 0f;
        for (int i = 0; i < 6; i++)
        {
            int from = ((_at - _echoes[i]) & mask) * 2;
            float gain = 0.42f - i * 0.055f;
            // Odd echoes cross to the other side, which widens the room.
            earlyLeft += _before[from + (i & 1)] * gain;
            earlyRight += _before[from + 1 - (i & 1)] * gain;
        }

        for (int i = 0; i < 4; i++)
        {
            left = Spread(_spreadLeft[i], left);
            right = Spread(_spreadRight[i], right);
        }

        if ((_at & 15) == 0)
        {
            _sway = MathF.Sin((float)(_at * (0.37 * 2.0 * Math.PI / SoundFormat.Rate) % (2.0 * Math.PI))) * Sway;
        }

        Span<float> next = _next;
        float sum = 0f;
        for (int i = 0; i < 8; i++)
        {
            float back = _lengths[i] + ((i & 1) == 0 ? _sway : -_sway);
            int whole = (int)back;
            float share = back - whole;
            float[] line = _lines[i];
            float value = line[(_at - whole) & mask] * (1f - share) + line[(_at - whole - 1) & mask] * share;
            _dull[i] += (value - _dull[i]) * _damping;
            next[i] = _dull[i] * _gains[i];
            sum += next[i];
        }

        // A quarter of the sum, taken from each of eight lines, mixes them without changing their
        // energy: eight ones sum to 8, become 2, and each line gets -1.
        sum *= 0.25f;
        float outLeft = 0f;
        float outRight = 0f;
        for (int i = 0; i < 8; i++)
        {
            _lines[i][place] = next[i] - sum + ((i & 1) == 0 ? left : right) * ((i & 2) == 0 ? 1f : -1f);
            if ((i & 1) == 0)
            {
                outLeft += next[i];
            }
            else
            {
                outRight += next[i];
            }
        }

        _at++;
        return (outLeft * 0.5f * _level + earlyLeft, outRight * 0.5f * _level + earlyRight);
    }

    private float Spread(float[] line, float input)
    {
        // This cell was last written line.Length frames ago, so it is read before it is
        // overwritten.
        int at = _at % line.Length;
        float old = line[at];
        float into = input + old * 0.65f;
        line[at] = into;
        return old - into * 0.65f;
    }
}
