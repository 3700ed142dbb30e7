namespace Corvane.Engine.Sound;

/// <summary>Reads the blocks of a packed sound, each by itself: its moments, and the first of the next block, which still belongs to it.</summary>
internal sealed class SoundBlock
{
    public const int Frames = Tones.Count * MomentsInBlock, MomentsInBlock = 8;

    /// <summary>A block of two sides holds their middle and their difference, which has less to tell.</summary>
    public const float Side = 0.70710678f;

    private readonly Tones _tones = new();
    private readonly Moments[] _moments = [new(), new()];
    private readonly int[] _coarse = new int[Moments.BandCount], _steps = new int[Tones.Count];
    private readonly float[] _pitches = new float[Tones.Count];
    private readonly float[][] _sound = [new float[Frames + Tones.Count * 2], new float[Frames + Tones.Count * 2]];

    /// <param name="next">The block behind it; the last block brings one moment more instead.</param>
    /// <param name="samples">As many interleaved frames as the block has.</param>
    public void Read(ReadOnlySpan<byte> block, ReadOnlySpan<byte> next, int channels, Span<short> samples)
    {
        for (int side = 0; side < channels; side++)
        {
            Array.Clear(_sound[side]);
        }

        ReadMoments(block, next.IsEmpty ? MomentsInBlock + 1 : MomentsInBlock, 0, channels);
        if (!next.IsEmpty)
        {
            ReadMoments(next, 1, MomentsInBlock, channels);
        }

        ReadOnlySpan<float> middle = _sound[0].AsSpan(Tones.Count), difference = _sound[1].AsSpan(Tones.Count);
        for (int i = 0; i < samples.Length / channels; i++)
        {
            if (channels == 1)
            {
                samples[i] = Whole(middle[i]);
            }
            else
            {
                samples[i * 2] = Whole((middle[i] + difference[i]) * Side);
                samples[i * 2 + 1] = Whole((middle[i] - difference[i]) * Side);
            }
        }
    }

    private static short Whole(float value) => (short)Math.Clamp(MathF.Round(value), short.MinValue, short.MaxValue);

    private void ReadMoments(ReadOnlySpan<byte> bytes, int count, int first, int channels)
    {
        var choices = new ChoiceReader(bytes);
        _moments[0].Begin();
        _moments[1].Begin();
        for (int moment = first; moment < first + count; moment++)
        {
            for (int side = 0; side < channels; side++)
            {
                _moments[side].Next(ref choices, _coarse, _steps);
                for (int band = 0; band < Moments.BandCount; band++)
                {
                    float step = Moments.StepOf(_coarse[band]);
                    (int start, int length) = Moments.Band(band).GetOffsetAndLength(Tones.Count);
                    for (int i = start; i < start + length; i++)
                    {
                        _pitches[i] = _steps[i] * step;
                    }
                }

                _tones.PutTogether(_pitches, _sound[side].AsSpan(moment * Tones.Count, Tones.Count * 2));
            }
        }
    }
}
