/*
 * Makes each note from one sine that bends its own phase, then lets Chorus and a swaying balance
 * work on the whole part. The base class calls Sound for each note, and these effects must wait
 * until all notes are mixed.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>Small hammers on tuned rods, warm when soft and barking when hard.</summary>
internal sealed class ElectricPiano : Instrument
{
    public override (int Low, int High) Range => (36, 96);

    public override void Play(IReadOnlyList<Note> notes, Wave into, Dice dice)
    {
        base.Play(notes, into, dice);
        Chorus.Apply(into, 0.7f, 0.35f);
        for (int i = 0; i < into.Length; i++)
        {
            // The sides sway in opposite directions by 14 percent, 4.6 times a second, so the
            // sound wanders between the ears.
            float sway = 0.14f * MathF.Sin(2f * MathF.PI * 4.6f * i / Wave.Rate);
            into.Left[i] *= 1f + sway;
            into.Right[i] *= 1f - sway;
        }
    }

    protected override void Sound(Note note, Wave into, Dice dice)
    {
        float frequency = note.Frequency * MathF.Pow(2f, dice.Swing() * 0.0008f);
        float decay = 3.6f * MathF.Pow(261f / frequency, 0.55f);
        int start = note.StartFrame;
        int held = (int)(note.Length * Wave.Rate);
        int frames = Math.Min(into.Length - start, held + Wave.Rate / 4);
        // Depth of the bend, and so the brightness: at pitch 60 it is 1.43 for velocity 1 but
        // about 0.65 for velocity 0.5. High keys get less, down to a quarter from pitch 73.5 on.
        float index = (0.7f + 1.9f * note.Velocity * note.Velocity) * Math.Max(0.25f, 1f + (60f - note.Pitch) / 18f) * 0.55f;
        double step = 2 * Math.PI * frequency / Wave.Rate;
        double phase = 0;
        float fall = MathF.Exp(-3.5f / (decay * Wave.Rate));
        float dull = MathF.Exp(-1f / (1.1f * Wave.Rate));
        float tine = MathF.Exp(-1f / (0.08f * Wave.Rate));
        float release = MathF.Exp(-1f / (0.035f * Wave.Rate));
        float loud = note.Velocity * 0.5f;
        float bright = 1f;
        float ring = 0.12f * note.Velocity;
        for (int i = 0; i < frames; i++)
        {
            float turn = (float)phase;
            float value = MathF.Sin(turn + index * (0.35f + 0.65f * bright) * MathF.Sin(turn) + ring * MathF.Sin(14f * turn));
            value *= loud * Math.Min(1f, i / 90f);
            into.Left[start + i] += value;
            into.Right[start + i] += value;
            phase += step;
            // Going back by a full turn is inaudible because the multiples of turn used above are
            // whole numbers.
            phase = phase > 2 * Math.PI ? phase - 2 * Math.PI : phase;
            loud *= fall;
            bright *= dull;
            ring *= tine;
            if (i > held)
            {
                loud *= release;
            }
        }
    }
}
