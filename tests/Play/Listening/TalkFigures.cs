using Corvane.Engine.Sound;

namespace Corvane.Play.Listening;

/// <summary>How far what is said stands above everything else, and whether there is anything to hear at all.</summary>
internal sealed class TalkFigures
{
    /// <summary>What is quieter, in LUFS, nobody hears beside a computer.</summary>
    private const float Nothing = -55f;

    private const int Window = SoundFormat.Rate * 2 / 5;

    private readonly float[] _talkLeft = new float[Window], _talkRight = new float[Window], _left = new float[Window], _right = new float[Window];
    private readonly List<(float Talk, float Others)> _said = [];
    private int _filled, _quiet;
    private double _silence;

    public double LongestSilence { get; private set; }

    /// <summary>Over everything that was said, in dB.</summary>
    public double Above => _said.Count == 0 ? 0.0 : Level(_said.Select(static one => one.Talk)) - Level(_said.Select(static one => one.Others));

    /// <summary>Seconds of talk, how far they stand above the rest, and how far the tenth that is hardest to hear.</summary>
    public override string ToString() => _said.Count == 0 ? "nobody talked"
        : $"{_said.Count * Window / SoundFormat.Rate} s of talk at {Level(_said.Select(static one => one.Talk)):0.0} LUFS, {Above:0.0} dB above everything else, its worst tenth {_said.Select(static one => one.Talk - one.Others).Order().ElementAt(_said.Count / 10):0.0} dB";

    public void Add(ReadOnlySpan<float> talk, ReadOnlySpan<float> others)
    {
        for (int i = 0; i < talk.Length; i += 2)
        {
            if (talk[i] == 0f && talk[i + 1] == 0f)
            {
                _quiet++;
            }
            else
            {
                // What was heard before the first syllable doesn't cover it.
                _filled = _quiet >= Window ? 0 : _filled;
                _quiet = 0;
            }

            (_talkLeft[_filled], _talkRight[_filled], _left[_filled], _right[_filled]) = (talk[i], talk[i + 1], others[i], others[i + 1]);
            if (++_filled == Window)
            {
                _filled = 0;
                Measure();
            }
        }
    }

    private static double Level(IEnumerable<float> levels) => 10.0 * Math.Log10(levels.Average(static level => Math.Pow(10.0, level / 10.0)));

    private void Measure()
    {
        float talk = Loudness.Loudest(_talkLeft, _talkRight), others = Loudness.Loudest(_left, _right);
        _silence = Math.Max(talk, others) < Nothing ? _silence + (double)Window / SoundFormat.Rate : 0.0;
        LongestSilence = Math.Max(LongestSilence, _silence);
        if (talk > Nothing)
        {
            _said.Add((talk, others));
        }
    }
}
