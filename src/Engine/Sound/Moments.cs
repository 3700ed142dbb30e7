using System.Numerics;

namespace Corvane.Engine.Sound;

/// <summary>
/// How the moments of one side follow each other in a file: for each band of pitches how coarse it is, and each pitch in so many steps.
/// Neighbours are alike, and within a block it learns how much, so that what is likely takes hardly any room.
/// </summary>
internal sealed class Moments
{
    /// <summary>Counted one by one up to here; what is larger is rare.</summary>
    private const int Counted = 14;

    /// <summary>How loud the neighbours are, in so many classes.</summary>
    private const int Classes = 12;

    private const int Coarsenesses = 24, Even = 1 << ChoiceReader.Precision - 1;

    /// <summary>The pitches at which bands begin: narrow ones below, as ears have them.</summary>
    private static readonly int[] s_bands = [0, 2, 4, 6, 8, 10, 12, 15, 18, 22, 26, 31, 37, 44, 53, 64, 78, 95, 116, 142, 174, 213, 262, 330, 420, Tones.Count];

    private readonly ushort[] _sizes = new ushort[Classes * (Counted + 1)], _changes = new ushort[Coarsenesses * 2];
    private readonly int[] _last = new int[Tones.Count + 2], _lastCoarse = new int[BandCount];
    private bool _isFirst;

    public static int BandCount => s_bands.Length - 1;

    public static Range Band(int number) => s_bands[number]..s_bands[number + 1];

    /// <summary>One step of a pitch where its band is so coarse: 2 dB more each time.</summary>
    public static float StepOf(int coarse) => 0.25f * MathF.Pow(10f, coarse * 0.1f);

    public static int CoarseFor(float step) => Math.Clamp((int)MathF.Floor(10f * MathF.Log10(step / 0.25f)), 0, 60);

    /// <summary>Begins a block, which can be read without the one before it.</summary>
    public void Begin()
    {
        for (int i = 0; i < _sizes.Length; i++)
        {
            (int near, int size) = Math.DivRem(i, Counted + 1);
            _sizes[i] = (ushort)(Even * 2 * (size == 0 ? Math.Clamp(0.97f - 0.11f * near, 0.05f, 0.97f) : Math.Clamp(0.9f - 0.07f * near, 0.2f, 0.9f)));
        }

        Array.Fill(_changes, (ushort)Even);
        Array.Clear(_last);
        Array.Clear(_lastCoarse);
        _isFirst = true;
    }

    /// <summary>Writes the next moment, or reads it.</summary>
    /// <param name="coarse">How coarse each band is.</param>
    /// <param name="steps">Each pitch in steps of its band.</param>
    public void Next<T>(ref T choices, Span<int> coarse, Span<int> steps) where T : struct, IChoices, allows ref struct
    {
        int bands = BandCount, heard = steps.LastIndexOfAnyExcept(0);
        while (bands > 0 && s_bands[bands - 1] > heard)
        {
            bands--;
        }

        bands = (int)choices.Plain((uint)bands, 5);
        for (int band = 0; band < bands; band++)
        {
            int expected = _isFirst && band > 0 ? coarse[band - 1] : _lastCoarse[band];
            coarse[band] = _lastCoarse[band] = expected + Change(ref choices, coarse[band] - expected, _changes.AsSpan(_isFirst ? 0 : Coarsenesses, Coarsenesses));
        }

        int end = s_bands[bands], near = 0, before = 0, here = _last[1];
        for (int i = 0; i < end; i++)
        {
            int last = _last[i] + here * 2 + _last[i + 2], around = near * 2 + before;
            int size = Size(ref choices, Math.Abs(steps[i]), ClassOf(_isFirst ? around * 2 : around + last));
            steps[i] = size != 0 && choices.Plain(steps[i] < 0 ? 1u : 0u, 1) != 0 ? -size : size;
            (before, near, here) = (near, size, _last[i + 2]);
        }

        steps[end..].Clear();
        for (int i = 0; i < steps.Length; i++)
        {
            _last[i + 1] = Math.Abs(steps[i]);
        }

        _isFirst = false;
    }

    private static int ClassOf(int around) => around switch { < 6 => around, < 8 => 6, < 11 => 7, < 15 => 8, < 22 => 9, < 40 => 10, _ => 11 };

    private int Size<T>(ref T choices, int size, int near) where T : struct, IChoices, allows ref struct
    {
        Span<ushort> counts = _sizes.AsSpan(near * (Counted + 1), Counted + 1);
        int counted = 0;
        while (counted <= Counted && choices.Next(ref counts[counted], size > counted))
        {
            counted++;
        }

        if (counted <= Counted)
        {
            return counted;
        }

        // How many digits the rest has, and then these.
        uint rest = (uint)(Math.Max(0, size - counted) + 1);
        int digits = 0, all = BitOperations.Log2(rest);
        while (digits < 30 && choices.Plain(digits < all ? 1u : 0u, 1) != 0)
        {
            digits++;
        }

        return counted + (int)(1u << digits | choices.Plain(rest & (1u << digits) - 1, digits)) - 1;
    }

    private static int Change<T>(ref T choices, int change, Span<ushort> sizes) where T : struct, IChoices, allows ref struct
    {
        if (!choices.Next(ref sizes[0], change != 0))
        {
            return 0;
        }

        bool isLess = choices.Next(ref sizes[1], change < 0);
        int size = 1;
        while (size < 128 && choices.Next(ref sizes[Math.Min(size + 1, sizes.Length - 1)], Math.Abs(change) > size))
        {
            size++;
        }

        return isLess ? -size : size;
    }
}
