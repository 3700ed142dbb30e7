/*
 * Turns a list of recipe steps into one finished sound. Paint takes the steps in order: Change
 * handles those that filter or distort everything painted so far, and the others go through Layer,
 * Run and Draw, which repeat and place a layer before the method for its kind synthesises it. All
 * of them share _wave and _loop, which Paint sets first, so a painter can work on only one sound
 * at a time. A loop is painted longer than needed, and Close then folds the surplus over its
 * beginning.
 */
using Corvane.ContentBuilder.Sound.Instruments;

namespace Corvane.ContentBuilder.Sound;

/// <summary>Draws the layers of a recipe one over the other.</summary>
internal sealed partial class SoundPainter(DrumKit drums, Dice dice)
{
    /// <summary>
    /// The 16 in the formula for "steep" is four times this number, so the two must change
    /// together.
    /// </summary>
    private const int SteepStages = 4;

    private Wave _wave = new();
    private float _loop;

    /// <summary>All pitches are moved by this factor.</summary>
    public float Pitch { get; init; } = 1f;

    /// <summary>How hard a drum is struck; other sounds are always drawn in full.</summary>
    public float Velocity { get; init; } = 1f;

    /// <param name="loop">Seconds of a loop, or 0 for a sound that ends.</param>
    public Wave Paint(IEnumerable<RecipeStep> steps, float loop)
    {
        _wave = new Wave();
        _loop = loop;
        if (loop > 0f)
        {
            // The buffer holds the loop and the stretch that Close folds back: 10 seconds need
            // 11.2, and 30 need 33.
            _wave.Grow((int)((loop + LoopFade(loop)) * Wave.Rate));
        }

        foreach (RecipeStep step in steps)
        {
            // Order matters: a filter step between two layers changes the first and leaves the
            // second alone.
            if (!Change(step))
            {
                Layer(step);
            }
        }

        return loop > 0f ? Close(_wave, loop) : _wave;
    }

    /// <summary>How long the end of a loop lies over its beginning.</summary>
    private static float LoopFade(float loop) => Math.Min(3f, loop * 0.12f);

    /// <summary>
    /// At frame 0 only the sound that followed the last frame is heard, so the jump from end to
    /// beginning continues without a break. Over the fade it gives way to the real beginning.
    /// </summary>
    private static Wave Close(Wave wave, float loop)
    {
        int frames = (int)(loop * Wave.Rate);
        int fade = (int)(LoopFade(loop) * Wave.Rate);
        Wave closed = Wave.OfLength(frames);
        // The likeness decides the correction below. Unlike sounds need none; for equal ones,
        // halfway through the fade, both shares are 0.71 and their sum of 1.41 is scaled by 0.71
        // back to 1.
        float same = Likeness(wave, frames, fade);
        for (int i = 0; i < frames; i++)
        {
            float start = i < fade ? MathF.Sin(MathF.PI / 2f * i / fade) : 1f;
            float end = i < fade ? MathF.Cos(MathF.PI / 2f * i / fade) : 0f;

            // Noise adds up by power, but a motor's beats meet each other and would swell.
            float even = 1f / MathF.Sqrt(1f + 2f * same * start * end);
            closed.Left[i] = (wave.Left[i] * start + (i < fade ? wave.Left[frames + i] * end : 0f)) * even;
            closed.Right[i] = (wave.Right[i] * start + (i < fade ? wave.Right[frames + i] * end : 0f)) * even;
        }

        return closed;
    }

    /// <summary>How alike the beginning and what follows the end are, 0 to 1.</summary>
    private static float Likeness(Wave wave, int later, int frames)
    {
        double both = 0;
        // The tiny starting values keep silence from dividing zero by zero.
        double first = 1e-12;
        double second = 1e-12;
        for (int i = 0; i < frames; i++)
        {
            both += wave.Left[i] * wave.Left[later + i];
            first += wave.Left[i] * wave.Left[i];
            second += wave.Left[later + i] * wave.Left[later + i];
        }

        // A correlation of the left side only. Opposite signals count as 0, so the correction
        // never makes the sound louder.
        return (float)Math.Clamp(both / Math.Sqrt(first * second), 0, 1);
    }

    /// <summary>What is done to everything so far; false when the step is a layer.</summary>
    private bool Change(RecipeStep step)
    {
        // Read for layers too, where it is the start time, so every step needs at least one value.
        float first = step.Values[0].Least;
        switch (step.Kind)
        {
            case "drive":
                _wave.Drive(first);
                return true;
            case "high":
                Equaliser.HighPass(first).Apply(_wave);
                return true;
            case "low":
                Equaliser.LowPass(first).Apply(_wave);
                return true;
            case "shelf":
                Equaliser.HighShelf(first, step.Values[1].Least).Apply(_wave);
                return true;
            case "steep":
                // The four sharpness values come out near 0.51, 0.60, 0.90 and 2.56; together they
                // keep the level flat down to the edge.
                for (int i = 0; i < SteepStages; i++)
                {
                    // The four parts of one even, steep filter.
                    Equaliser.HighPass(first, 0.5 / Math.Cos(Math.PI * (2 * i + 1) / 16)).Apply(_wave);
                }

                return true;
            // The low-pass counterpart in two stages; its constants are what the same formula
            // gives with 8 in place of 16.
            case "dull":
                Equaliser.LowPass(first, 0.5412).Apply(_wave);
                Equaliser.LowPass(first, 1.3066).Apply(_wave);
                return true;
            case "room":
                Enter(first, step.Values[1].Least, step.Values[2].Least, step.Values[3].Least);
                return true;
            // Returning false hands the step to Layer, so a new kind belongs either here or in the
            // switch of Draw.
            default:
                return false;
        }
    }

    private void Enter(float decay, float size, float wet, float damp)
    {
        Wave answer = new Room(decay, size, damp).Answer(_wave, _loop > 0f ? 0f : decay * 1.1f);
        // The room is laid over the dry sound, which keeps its own level; wet scales only the
        // answer.
        _wave.Add(answer, 0, wet, wet);
    }

    /// <summary>Draws one layer as often and at as many places as it asks for.</summary>
    private void Layer(RecipeStep step)
    {
        int places = (int)step.Extra("scatter", 1f).Least;
        int rounds = (int)step.Extra("again", 1f).Least;
        float after = step.Extra("after").Least;
        float roundStart = 0f;
        for (int place = 0; place < places; place++)
        {
            // Scattered places cover the folded stretch as well, or the loop would be thinner
            // where it is closed. Without a loop the range is zero and all places start together.
            float from = step.Has("scatter") ? dice.Next() * (_loop + LoopFade(_loop)) : 0f;
            roundStart = from;
            for (int round = 0; round < rounds; round++)
            {
                Run(step, roundStart);
                // The pause between rounds varies by chance, so they do not fall into a strict
                // beat.
                roundStart += after * dice.Around(0.2f);
            }
        }
    }

    private void Run(RecipeStep step, float offset)
    {
        int times = (int)step.Extra("times", 1f).Least;
        float gap = step.Extra("every").Least;
        float shrink = step.Extra("shrink", 1f).Least;
        float fade = step.Extra("fade", 1f).Least;
        // Drawn once per run, so all its strokes come from the same place. A spread takes
        // precedence over a pan.
        float pan = step.Has("spread") ? dice.Swing() * step.Extra("spread").Least : step.Extra("pan").Draw(dice);
        float start = offset + step.Values[0].Draw(dice);
        float gain = 1f;
        for (int i = 0; i < times; i++)
        {
            Draw(step, start, gain, pan);
            // With every at 0.2 and shrink at 0.5 the strokes fall at 0, 0.2, 0.3 and 0.35, like
            // something bouncing to rest.
            start += gap;
            gap *= shrink;
            gain *= fade;
        }
    }

    private void Draw(RecipeStep step, float start, float gain, float pan)
    {
        int frame = (int)(start * Wave.Rate);
        (float left, float right) = Wave.Sides(pan);
        // Velocity scales the level of every layer here; thump, skin and drum also use it to shape
        // the stroke itself.
        gain *= Velocity;
        left *= gain;
        right *= gain;
        switch (step.Kind)
        {
            case "noise":
                Noise(step, frame, left, right);
                break;
            case "thump":
                Thump(step, frame, left, right);
                break;
            case "tone":
                Tone(step, frame, left, right);
                break;
            case "ping":
                Ping(step, frame, left, right);
                break;
            case "crumbs":
                // Crumbs also needs the pan, because it scatters its grains around that point.
                Crumbs(step, frame, left, right, pan);
                break;
            case "say":
                Say(step, frame, left, right);
                break;
            case "skin":
                Skin(step, frame, left, right);
                break;
            case "metal":
                Metal(step, frame, left, right);
                break;
            case "motor":
                Motor(step, frame, left, right);
                break;
            case "drum":
                // A copy is picked by chance, so repeated strokes need not sound the same.
                _wave.Add(drums.Stroke(step.Name, step.Values[1].Draw(dice) * Velocity, (int)(dice.Next() * DrumKit.Copies)), frame,
                    left * step.Values[2].Draw(dice), right * step.Values[2].Least);
                break;
            case "play":
                Play(step, frame, left, right);
                break;
        }
    }

    private void Play(RecipeStep step, int frame, float left, float right)
    {
        float length = step.Values[3].Draw(dice);
        // Two extra seconds let the note ring out after its length.
        Wave note = Wave.OfLength((int)((length + 2f) * Wave.Rate));
        // Pitch is a factor but notes count in semitones: 2 adds 12, and 1.5 adds about 7. The
        // name must be one that Find knows, as its result is used unchecked.
        Instrument.Find(step.Name)!.Play([new Note(0, length, step.Values[1].Least + 12f * MathF.Log2(Pitch), step.Values[2].Draw(dice))], note, dice);

        // Instruments differ in level; a recipe mixes them as if they were equally strong.
        float peak = note.Peak();
        // Dividing by the peak also removes the loudness that the strength gave, so Values[2] is
        // multiplied in again. The floor limits the gain for a nearly silent note.
        float gain = step.Values[4].Draw(dice) * step.Values[2].Least * 0.6f / Math.Max(peak, 1e-4f);
        // The threshold follows the note's own peak, about 70 decibels below it, so soft and loud
        // instruments are treated alike.
        note.Trim(peak * 0.0003f);
        _wave.Add(note, frame, left * gain, right * gain);
    }
}
