/*
 * Builds a shaken note from single knocks, each made of three partials and a short burst of noise,
 * which fall to the left and right in turn until the note is over.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>Shaken bamboo tubes, an octave apart.</summary>
internal sealed class Angklung : Instrument
{
    public override (int Low, int High) Range => (53, 96);

    protected override void Sound(Note note, Wave into, Dice dice)
    {
        float frequency = note.Frequency;
        float side = dice.Swing() * 0.25f;
        // About 9.2 knocks a second, each gap varied by up to 13 percent. The lower limit of 0.02
        // gives even the shortest note one knock.
        for (double time = 0; time < Math.Max(note.Length - 0.04, 0.02); time += 1 / 9.2 * dice.Around(0.13f))
        {
            int start = (int)((note.Start + time) * Wave.Rate);
            int frames = Math.Min(into.Length - start, (int)(0.3f * Wave.Rate));
            // Starts only move forward, so once one lies past the end no later knock can fit.
            if (frames <= 0)
            {
                return;
            }

            float[] knock = new float[frames];
            float gain = note.Velocity * (0.72f + 0.28f * dice.Next());
            Partials.Add(knock, 0, frequency, gain, 0.24f, 0.0012f, 0f);
            Partials.Add(knock, 0, frequency * 2f * dice.Around(0.002f), gain * 0.62f, 0.17f, 0.0008f, 0f);
            Partials.Add(knock, 0, frequency * 3.1f, gain * 0.12f, 0.05f, 0f, 0f);
            for (int i = 0; i < Math.Min(frames, 300); i++)
            {
                knock[i] += dice.Swing() * gain * 0.16f * MathF.Exp(-i / 45f);
            }

            (float left, float right) = Wave.Sides(side);
            into.Add(knock, start, left, right);
            side = -side;
        }
    }
}
