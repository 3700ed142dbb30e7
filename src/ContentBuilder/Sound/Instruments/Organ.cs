/*
 * Builds each note from seven steady sines, adds a short click of noise and mixes it equally to
 * both sides. Play then runs a fast Chorus over the finished part, which gives the turning effect.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>A small electric organ with a turning loudspeaker.</summary>
internal sealed class Organ : Instrument
{
    private static readonly (float Ratio, float Gain)[] s_pipes = [(0.5f, 0.5f), (1f, 1f), (1.5f, 0.55f), (2f, 0.6f), (3f, 0.3f), (4f, 0.28f), (6f, 0.14f)];

    public override (int Low, int High) Range => (36, 96);

    public override void Play(IReadOnlyList<Note> notes, Wave into, Dice dice)
    {
        base.Play(notes, into, dice);
        Chorus.Apply(into, 6f, 0.22f);
    }

    protected override void Sound(Note note, Wave into, Dice dice)
    {
        int start = note.StartFrame;
        int held = (int)(note.Length * Wave.Rate);
        int frames = Math.Min(into.Length - start, held + Wave.Rate / 20);
        if (frames <= 0)
        {
            return;
        }

        float[] tone = new float[frames];
        foreach ((float ratio, float gain) in s_pipes)
        {
            // A decay of 4000 s keeps the sines practically level, so the envelope below alone
            // shapes the note. Random phases keep the pipes from peaking together.
            Partials.Add(tone, 0, note.Frequency * ratio, gain * 0.22f, 4000f, 0f, dice.Next() * 6f);
        }

        float click = 0.05f * note.Velocity;
        for (int i = 0; i < frames; i++)
        {
            // Rises over 240 frames; after release it falls by a factor of e every 500 frames.
            float shape = Math.Min(1f, i / 240f) * (i < held ? 1f : MathF.Exp(-(i - held) / 500f));
            float value = (tone[i] + (i < 200 ? dice.Swing() * click : 0f)) * shape * note.Velocity;
            into.Left[start + i] += value;
            into.Right[start + i] += value;
        }
    }
}
