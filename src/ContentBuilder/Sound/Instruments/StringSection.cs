/*
 * Layers several detuned saws per note and sends them through one low-pass for each ear. Sound
 * spreads the players in pitch and across the stereo field, then runs a shared envelope that
 * drives both loudness and filter. Play lets the base class mix all notes before Chorus widens the
 * whole part. The pitch and place formulas divide by players - 1, so there must be at least two
 * players.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>Several players who bow the same note, none quite in tune. A soft pad is the same thing with a duller sound.</summary>
internal sealed class StringSection(int players, float cents, float lowest, float opening, float attack, float release) : Instrument
{
    public override (int Low, int High) Range => (36, 98);

    public override void Play(IReadOnlyList<Note> notes, Wave into, Dice dice)
    {
        base.Play(notes, into, dice);
        Chorus.Apply(into, 0.5f, 0.4f);
    }

    protected override void Sound(Note note, Wave into, Dice dice)
    {
        int start = note.StartFrame;
        int held = (int)(note.Length * Wave.Rate);
        int frames = Math.Min(into.Length - start, held + (int)(release * 2.5f * Wave.Rate));
        if (frames <= 0)
        {
            return;
        }

        Span<double> phases = stackalloc double[players];
        Span<double> steps = stackalloc double[players];
        for (int p = 0; p < players; p++)
        {
            phases[p] = dice.Next();

            // Within 13 cents, evenly spread and a little shaken.
            float apart = ((2f * p / (players - 1) - 1f) + dice.Swing() * 0.1f) * cents;
            // Cents become a step in cycles per frame. Seven players and 12 cents give -12, -8,
            // -4, 0, 4, 8 and 12 before the shake.
            steps[p] = note.Frequency * Math.Pow(2, apart / 1200) / Wave.Rate;
        }

        var left = default(StateFilter);
        var right = default(StateFilter);
        // The attack may take up no more than 40 percent of the note, so that short notes still
        // speak.
        float rise = MathF.Min(attack, (float)note.Length * 0.4f);
        float loud = 0f;
        float vibrato = 1f;
        float speed = 5.2f * dice.Around(0.05f);
        for (int i = 0; i < frames; i++)
        {
            float age = (float)i / Wave.Rate;
            float goal = i < held ? 1f : 0f;
            loud += (goal - loud) * (i < held ? 1f / (rise * 0.45f * Wave.Rate) : 1f / (release * 0.4f * Wave.Rate));
            // Vibrato and filter move slowly enough to be renewed every 16 frames. Frame 0 passes
            // this test too, so the filters are tuned before their first sample.
            if ((i & 15) == 0)
            {
                float depth = Math.Clamp((age - 0.3f) / 0.5f, 0f, 1f) * 0.0065f;
                vibrato = 1f + depth * MathF.Sin(2f * MathF.PI * speed * age);
                // The sound opens as it swells: with 2200 and 2600, a note of velocity 0.5 rises
                // from 2200 towards 3500.
                float cutoff = lowest + opening * note.Velocity * loud;
                left.Tune(cutoff, 0.65f);
                right.Tune(cutoff * 1.03f, 0.65f);
            }

            float sumLeft = 0f;
            float sumRight = 0f;
            for (int p = 0; p < players; p++)
            {
                double step = steps[p] * vibrato;
                double phase = phases[p] + step;
                phase = phase >= 1 ? phase - 1 : phase;
                phases[p] = phase;
                float value = Saw((float)phase, (float)step);
                // The first player is at full level on the left and 0.3 on the right, the last the
                // other way round.
                float place = (float)p / (players - 1);
                sumLeft += value * (1f - 0.7f * place);
                sumRight += value * (0.3f + 0.7f * place);
            }

            float gain = loud * note.Velocity * 0.16f;
            into.Left[start + i] += left.Low(sumLeft) * gain;
            into.Right[start + i] += right.Low(sumRight) * gain;
        }
    }

    /// <summary>A saw whose jump is rounded by as much as its pitch allows, so that it makes no false overtones.</summary>
    internal static float Saw(float phase, float step)
    {
        // Takes a phase from 0 to 1 and a step in cycles per frame; Choir uses it too. Within one
        // step on either side of the jump a parabola bends the line to meet at zero. With a step
        // of 0.01, phase 0.005 gives -0.74 instead of -0.99, and phase 0.995 gives 0.74.
        float value = 2f * phase - 1f;
        if (phase < step)
        {
            float t = phase / step;
            value -= t + t - t * t - 1f;
        }
        else if (phase > 1f - step)
        {
            float t = (phase - 1f) / step;
            value -= t * t + t + t + 1f;
        }

        return value;
    }
}
