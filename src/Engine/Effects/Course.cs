/*
 * Reads a short text as a number that is fixed, lies in a range or follows keys, and gives its
 * value for one moment of one piece. TryParse looks for '..' first and splits at '>' after that.
 * At goes by chance where there are no keys, and by life where there are. A default course has no
 * keys and both ends 0, so it yields 0.
 */
using System.Globalization;

namespace Corvane.Engine.Effects;

/// <summary>A number of an effect: fixed, different for each piece (<c>a..b</c>), or changing over its life (<c>a>b@.2>c</c>).</summary>
public readonly struct Course
{
    private readonly (float At, float Value)[]? _keys;
    private readonly float _low, _high;

    public Course(float value) => _low = _high = Largest = value;

    private Course(float low, float high) => (_low, _high, Largest) = (low, high, MathF.Max(low, high));

    private Course((float At, float Value)[] keys) => (_keys, Largest) = (keys, keys.Max(static key => key.Value));

    /// <summary>Found once: every piece of an effect asks for it with every picture.</summary>
    public float Largest { get; }

    public static bool TryParse(string text, out Course course)
    {
        course = default;
        int dots = text.IndexOf("..", StringComparison.Ordinal);
        if (dots > 0)
        {
            // The single & reads the second end even when the first has failed, so that both are
            // set for the next line.
            bool isRange = TryNumber(text.AsSpan(0, dots), out float low) & TryNumber(text.AsSpan(dots + 2), out float high);
            course = new Course(low, high);
            return isRange;
        }

        string[] parts = text.Split('>');
        if (parts.Length == 1)
        {
            bool isNumber = TryNumber(text, out float value);
            course = new Course(value);
            return isNumber;
        }

        var keys = new (float, float)[parts.Length];
        for (int i = 0; i < parts.Length; i++)
        {
            string[] pair = parts[i].Split('@');
            // Without an '@' the first key stands at 0 and a later one at 1: '0>1@.2>0' gives the
            // times 0, 0.2 and 1.
            float at = i == 0 ? 0f : 1f;
            if (!TryNumber(pair[0], out float value) || pair.Length > 2 || (pair.Length == 2 && !TryNumber(pair[1], out at)))
            {
                return false;
            }

            keys[i] = (at, value);
        }

        course = new Course(keys);
        return true;
    }

    /// <param name="life">How much of the life is over, 0 to 1.</param>
    /// <param name="chance">The piece's own luck, 0 to 1.</param>
    public float At(float life, float chance)
    {
        if (_keys == null)
        {
            return _low + (_high - _low) * chance;
        }

        for (int i = 1; i < _keys.Length; i++)
        {
            if (life < _keys[i].At)
            {
                (float from, float value) = _keys[i - 1];
                // The square makes the change quick at first and slow at the end: halfway from 0
                // to 1 the value is 1 - 0.25 = 0.75. The divisor is kept above zero.
                float left = 1f - (life - from) / MathF.Max(1e-5f, _keys[i].At - from);
                return value + (_keys[i].Value - value) * (1f - left * left);
            }
        }

        return _keys[^1].Value;
    }

    private static bool TryNumber(ReadOnlySpan<char> text, out float value) => float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out value);
}
