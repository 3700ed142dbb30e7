namespace Corvane.Engine.Sound;

/// <summary>
/// Packs sound as coarsely as the ear allows: each band of pitches may be wrong by as much as what sounds beside it covers, and no
/// more before a sudden beginning, which would be heard coming.
/// </summary>
internal sealed class SoundPacker
{
    /// <summary>So many decibels below a noise what is wrong beside it isn't heard; below a clear tone it must lie deeper.</summary>
    private const double Covered = 14.0, DeeperBelowTones = 12.0;

    /// <summary>How even the pitches of a noise and of a tone are: their geometric mean in shares of the common one.</summary>
    private const double EvenNoise = 0.25, EvenTone = 0.05;

    /// <summary>Bands with fewer pitches don't tell noise from a tone.</summary>
    private const int Telling = 5;

    /// <summary>How quickly that ends towards higher and towards lower pitches, in decibels for each of the ear's own bands.</summary>
    private const double Upwards = 12.0, Downwards = 27.0;

    /// <summary>How loud full scale is at the loudest, in decibels.</summary>
    private const double Loudest = 95.0;

    /// <summary>Smaller than so many steps, a pitch is left out.</summary>
    private const float Rounds = 0.6f;

    /// <summary>Parts of a moment of which the quietest tells how suddenly something begins.</summary>
    private const int Parts = 8;

    private static readonly double[,] s_covers = FindCovers();
    private static readonly double[] s_quiet = FindQuiet();

    private readonly int _channels, _frames;
    private readonly Tones _tones = new();
    private readonly Moments[] _moments = [new(), new()];
    private readonly float[][] _sound, _pitches = [new float[Tones.Count], new float[Tones.Count]], _sides = [new float[Tones.Count], new float[Tones.Count]];
    private readonly double[][] _allowed = [new double[Moments.BandCount], new double[Moments.BandCount]];
    private readonly int[] _coarse = new int[Moments.BandCount], _steps = new int[Tones.Count];

    public SoundPacker(ReadOnlySpan<short> samples, int channels)
    {
        (_channels, _frames) = (channels, samples.Length / channels);
        _sound = new float[channels][];
        for (int side = 0; side < channels; side++)
        {
            // There is silence on both sides of it.
            float[] sound = _sound[side] = new float[(MomentCount + 1) * Tones.Count];
            for (int i = 0; i < _frames; i++)
            {
                sound[Tones.Count + i] = channels == 1 ? samples[i] : (samples[i * 2] + (side == 0 ? samples[i * 2 + 1] : -samples[i * 2 + 1])) * SoundBlock.Side;
            }
        }
    }

    private int BlockCount => (_frames + SoundBlock.Frames - 1) / SoundBlock.Frames;

    private int MomentCount => BlockCount * SoundBlock.MomentsInBlock + 1;

    public IEnumerable<byte[]> Blocks()
    {
        for (int block = 0; block < BlockCount; block++)
        {
            var choices = new ChoiceWriter();
            _moments[0].Begin();
            _moments[1].Begin();
            int first = block * SoundBlock.MomentsInBlock, count = block == BlockCount - 1 ? SoundBlock.MomentsInBlock + 1 : SoundBlock.MomentsInBlock;
            for (int moment = first; moment < first + count; moment++)
            {
                Write(ref choices, moment * Tones.Count);
            }

            yield return choices.ToArray();
        }
    }

    private void Write(ref ChoiceWriter choices, int at)
    {
        for (int side = 0; side < _channels; side++)
        {
            _tones.TakeApart(_sound[side].AsSpan(at, Tones.Count * 2), _pitches[side]);
        }

        FindAllowed();
        double calm = CalmBefore(at);
        for (int side = 0; side < _channels; side++)
        {
            for (int band = 0; band < Moments.BandCount; band++)
            {
                _coarse[band] = Moments.CoarseFor((float)Math.Sqrt(12.0 * _allowed[side][band] * calm));
                float step = Moments.StepOf(_coarse[band]);
                (int start, int length) = Moments.Band(band).GetOffsetAndLength(Tones.Count);
                for (int i = start; i < start + length; i++)
                {
                    float pitch = _pitches[side][i];
                    int steps = (int)(Math.Abs(pitch) / step + 1f - Rounds);
                    _steps[i] = pitch < 0f ? -steps : steps;
                }
            }

            _moments[side].Next(ref choices, _coarse, _steps);
        }
    }

    /// <summary>How much may be wrong in each band. What is wrong in the middle or the difference of two sides is heard on both.</summary>
    private void FindAllowed()
    {
        if (_channels == 1)
        {
            Cover(_pitches[0], _allowed[0]);
            return;
        }

        for (int i = 0; i < Tones.Count; i++)
        {
            _sides[0][i] = (_pitches[0][i] + _pitches[1][i]) * SoundBlock.Side;
            _sides[1][i] = (_pitches[0][i] - _pitches[1][i]) * SoundBlock.Side;
        }

        Cover(_sides[0], _allowed[0]);
        Cover(_sides[1], _allowed[1]);
        for (int band = 0; band < Moments.BandCount; band++)
        {
            (double left, double right) = (_allowed[0][band], _allowed[1][band]);
            _allowed[0][band] = _allowed[1][band] = Math.Max(Math.Min(left, right), Math.Max(left, right) * 0.05);
        }
    }

    private static void Cover(ReadOnlySpan<float> pitches, Span<double> allowed)
    {
        Span<double> powers = stackalloc double[Moments.BandCount], covering = stackalloc double[Moments.BandCount];
        for (int band = 0; band < powers.Length; band++)
        {
            ReadOnlySpan<float> own = pitches[Moments.Band(band)];
            double logarithms = 0.0;
            foreach (float pitch in own)
            {
                powers[band] += pitch * pitch;
                logarithms += Math.Log(pitch * pitch + 1e-6);
            }

            double even = own.Length < Telling ? 0.0 : Math.Exp(logarithms / own.Length) / (powers[band] / own.Length + 1e-6);
            covering[band] = powers[band] * Math.Pow(10.0, -DeeperBelowTones / 10.0 * Math.Clamp((EvenNoise - even) / (EvenNoise - EvenTone), 0.0, 1.0));
        }

        for (int band = 0; band < powers.Length; band++)
        {
            double covered = 0.0;
            for (int other = 0; other < powers.Length; other++)
            {
                covered += covering[other] * s_covers[band, other];
            }

            allowed[band] = Math.Max(covered, s_quiet[band]) / Moments.Band(band).GetOffsetAndLength(Tones.Count).Length;
        }
    }

    /// <summary>1 where a moment is alike all over, and less the more suddenly something begins in it.</summary>
    private double CalmBefore(int at)
    {
        const int length = Tones.Count * 2 / Parts;
        double least = double.MaxValue, sum = 0.0;
        for (int part = 0; part < Parts; part++)
        {
            double power = 1.0;
            foreach (float[] sound in _sound)
            {
                for (int i = Math.Max(1, at + part * length); i < at + (part + 1) * length; i++)
                {
                    double change = sound[i] - sound[i - 1];
                    power += change * change;
                }
            }

            sum += power;
            least = part < Parts - 1 ? Math.Min(least, power) : least;
        }

        return Math.Clamp(least * Parts * 4.0 / sum, 0.01, 1.0);
    }

    /// <summary>The ear's own bands, at the middle of ours.</summary>
    private static double EarOf(int band)
    {
        (int start, int length) = Moments.Band(band).GetOffsetAndLength(Tones.Count);
        double pitch = (start + length / 2.0) * SoundFormat.Rate / 2 / Tones.Count;
        return 13.0 * Math.Atan(0.00076 * pitch) + 3.5 * Math.Atan(Math.Pow(pitch / 7500.0, 2));
    }

    private static double[,] FindCovers()
    {
        double[,] covers = new double[Moments.BandCount, Moments.BandCount];
        for (int band = 0; band < Moments.BandCount; band++)
        {
            for (int other = 0; other < Moments.BandCount; other++)
            {
                double apart = EarOf(band) - EarOf(other);
                covers[band, other] = Math.Pow(10.0, -(Covered + (apart > 0.0 ? apart * Upwards : -apart * Downwards)) / 10.0);
            }
        }

        return covers;
    }

    /// <summary>What nobody hears in a silent room.</summary>
    private static double[] FindQuiet()
    {
        double[] quiet = new double[Moments.BandCount];
        for (int band = 0; band < quiet.Length; band++)
        {
            (int start, int length) = Moments.Band(band).GetOffsetAndLength(Tones.Count);
            double least = Enumerable.Range(start, length).Min(static pitch =>
            {
                double high = Math.Max(0.05, (pitch + 0.5) * SoundFormat.Rate / 2000.0 / Tones.Count);
                return 3.64 * Math.Pow(high, -0.8) - 6.5 * Math.Exp(-0.6 * Math.Pow(high - 3.3, 2)) + 1e-3 * Math.Pow(high, 4);
            });
            quiet[band] = Math.Pow(10.0, (Math.Max(least, -5.0) - Loudest) / 10.0) * short.MaxValue * short.MaxValue / 2.0;
        }

        return quiet;
    }
}
