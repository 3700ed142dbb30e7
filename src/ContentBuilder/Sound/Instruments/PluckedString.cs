/*
 * Models a string as a delay loop: a short burst goes in, and each round trip takes a little level
 * away, most from the high notes. Pluck makes the burst with MakePluck and feeds it to two
 * slightly detuned Lines, whose sum it adds to the part. Play does this for all notes, then
 * applies drive and body resonances to the mixed part, in that order. Pluck is static and takes
 * its StringKind as an argument, so ElectricGuitar can use the string without drive or body.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>A plucked string: a wave that runs round in a loop and loses its high notes first.</summary>
internal sealed class PluckedString(StringKind kind) : Instrument
{
    public static readonly StringKind Guitar = new(
        f => 3.8f * MathF.Pow(196f / f, 0.55f), (f, v) => 0.64f + 0.13f * MathF.Log2(f / 147f) + 0.16f * v, 0.21f, 0.18f, 0.4f,
        f => 1.8f * MathF.Sqrt(f / 147f), [(102, 1.5f), (204, 1.3f), (390, 0.8f), (620, 0.6f), (1250, 0.4f)], 0f, 0f, 0.12f, (40, 83));

    public static readonly StringKind Cuk = new(
        f => 1.25f * MathF.Sqrt(330f / f), (_, v) => 0.84f + 0.12f * v, 0.24f, 0.2f, 0.3f,
        _ => 3f, [(290, 1.5f), (520, 1f), (930, 0.7f), (1900, 0.5f)], 0f, 0f, 0.07f, (55, 84));

    public static readonly StringKind Cak = new(
        f => 0.75f * MathF.Sqrt(440f / f), (_, _) => 0.9f, 0.17f, 0.35f, 0.16f,
        _ => 4f, [(390, 1.4f), (640, 1.1f), (1150, 0.9f), (2300, 0.8f)], 0f, 0f, 0.05f, (57, 86));

    public static readonly StringKind Bass = new(
        f => 3.4f * MathF.Pow(55f / f, 0.4f), (_, _) => 0.74f, 0.19f, 0.16f, 1.1f, _ => 1.4f, [], 1.5f, 2600f, 0.07f, (28, 55));

    public static readonly StringKind PickedBass = new(
        f => 3.2f * MathF.Pow(55f / f, 0.4f), (_, _) => 0.86f, 0.12f, 0.35f, 0.5f, _ => 3f, [], 2.6f, 5200f, 0.05f, (28, 55));

    public override (int Low, int High) Range => kind.Range;

    public override void Play(IReadOnlyList<Note> notes, Wave into, Dice dice)
    {
        float[] part = new float[into.Length];
        foreach (Note note in notes)
        {
            Pluck(kind, note, part, dice);
        }

        // Drive bends the sum of all notes, and the low-pass then takes the edge off the overtones
        // this creates.
        if (kind.Drive > 0f)
        {
            for (int i = 0; i < part.Length; i++)
            {
                part[i] = MathF.Tanh(kind.Drive * part[i]);
            }

            Equaliser.LowPass(kind.LowPass).Apply(part);
        }

        if (kind.Body.Length > 0)
        {
            GiveBody(part);
        }

        into.Add(part, 0, 1f, 1f);
    }

    /// <summary>Adds one plucked note to a part.</summary>
    public static void Pluck(StringKind kind, Note note, Span<float> into, Dice dice)
    {
        float frequency = note.Frequency;
        float decay = note.IsMuted ? 0.28f : kind.Decay(frequency);
        float bright = Math.Clamp(note.IsMuted ? 0.62f : kind.Brightness(frequency, note.Velocity), 0f, 1f);
        int start = note.StartFrame;
        // A muted note is held for 90 ms at most, however long it is written.
        int held = (int)((note.IsMuted ? Math.Min(note.Length, 0.09) : note.Length) * Wave.Rate);
        // Stops at the end of the part, after the release or once the string has died away,
        // whichever comes first. The release tail lasts six time constants, which leaves about a
        // quarter of a percent.
        int frames = Math.Min(into.Length - start, Math.Min(held + (int)(kind.Release * 3f * Wave.Rate), (int)(decay * 1.3f * Wave.Rate)));
        if (frames <= 0)
        {
            return;
        }

        float[] pluck = MakePluck(kind, frequency, note.Velocity, dice);
        // The two lines lie 1.4 cents apart and beat slowly, about once in 2.8 s at 440 Hz. The
        // second dies 2.2 times as fast, so the note drops quickly at first and then lingers.
        var first = new Line(frequency * MathF.Pow(2f, -0.7f / 1200f), decay, bright);
        var second = new Line(frequency * MathF.Pow(2f, 0.7f / 1200f), decay / 2.2f, bright);
        float gain = note.Velocity;
        float end = 1f;
        float release = MathF.Exp(-1f / (kind.Release * 0.5f * Wave.Rate));
        for (int i = 0; i < frames; i++)
        {
            float push = i < pluck.Length ? pluck[i] : 0f;
            if (i >= held)
            {
                end *= release;
            }

            into[start + i] += (0.62f * first.Next(push) + 0.42f * second.Next(push)) * gain * end;
        }
    }

    private void GiveBody(float[] part)
    {
        float[] whole = new float[part.Length];
        for (int i = 0; i < kind.Body.Length; i++)
        {
            // Q goes evenly from 9 for the first resonance to 4 for the last: five entries give 9,
            // 7.75, 6.5, 5.25 and 4. The division needs at least two entries.
            float q = 9f - 5f * i / (kind.Body.Length - 1);
            Equaliser band = Equaliser.BandPass(kind.Body[i].Frequency, q);
            float gain = kind.Body[i].Gain * 0.8f;
            for (int n = 0; n < part.Length; n++)
            {
                whole[n] += band.Next(part[n]) * gain;
            }
        }

        for (int n = 0; n < part.Length; n++)
        {
            // The bands were fed from the untouched part, so it may only be overwritten now.
            part[n] = part[n] * 0.55f + whole[n];
        }
    }

    private static float[] MakePluck(StringKind kind, float frequency, float velocity, Dice dice)
    {
        float period = Wave.Rate / frequency;
        int width = Math.Max(2, (int)(kind.WidthMilliseconds * 0.001f * Wave.Rate));
        int later = Math.Max(1, (int)(kind.PickPlace * period));
        float[] push = new float[(int)period + width + 2];
        for (int i = 0; i < push.Length; i++)
        {
            // The stroke is one smooth hump as wide as the pick, with noise on top that fades out
            // over the first period.
            float hump = i < width ? 0.5f - 0.5f * MathF.Cos(2f * MathF.PI * (i + 0.5f) / width) : 0f;
            float noise = i < period ? dice.Swing() * kind.Noise * (1f - i / period) : 0f;
            push[i] = hump + noise;
        }

        // Harder strokes are brighter.
        float share = 1f - MathF.Exp(-2f * MathF.PI * frequency * kind.Tilt(frequency) * (0.6f + 0.8f * velocity) / Wave.Rate);
        // A one-pole low-pass whose cutoff is a multiple of the note's frequency. At velocity 0.5
        // the last factor is 1, so the multiple is just Tilt; at velocity 1 it is 1.4 times that.
        float soft = 0f;
        for (int i = 0; i < push.Length; i++)
        {
            soft += (push[i] - soft) * share;
            push[i] = soft;
        }

        float[] pluck = new float[push.Length + later];
        float energy = 0f;
        for (int i = 0; i < pluck.Length; i++)
        {
            // The stroke comes back inverted after PickPlace of a period. That weakens overtones
            // with a node near the pick: a place of 0.2 would thin every fifth one.
            pluck[i] = (i < push.Length ? push[i] : 0f) - (i >= later ? 0.92f * push[i - later] : 0f);
            energy += pluck[i] * pluck[i];
        }

        // Brings each burst to the same energy, so that width and tilt change the colour while
        // velocity sets the loudness. The small term keeps a silent burst from dividing by zero.
        float scale = 1f / MathF.Sqrt(energy + 1e-9f);
        for (int i = 0; i < pluck.Length; i++)
        {
            pluck[i] *= scale;
        }

        return pluck;
    }

    /// <summary>One round trip of the wave on the string.</summary>
    private struct Line
    {
        /// <summary>
        /// Slightly below 1, so the loop loses any constant offset instead of storing it up.
        /// </summary>
        private const float Rest = 0.9999f;

        private readonly float[] _line;
        private readonly int _mask;
        private readonly float _delay;
        private readonly float _gain;
        private readonly float _pole;
        private float _dull;
        private float _lastIn;
        private float _lastOut;
        private int _at;

        public Line(float frequency, float decay, float bright)
        {
            // Brightness 1 gives a pole of 0.04, which hardly dulls; 0 gives 0.62. Callers clamp
            // brightness to this range.
            _pole = 0.62f - 0.58f * bright;
            double angle = 2 * Math.PI * frequency / Wave.Rate;
            var turn = System.Numerics.Complex.Exp(new System.Numerics.Complex(0, -angle));
            // What both loop filters together do to the fundamental: its phase corrects the delay
            // and its magnitude the gain.
            System.Numerics.Complex answer = (1 - _pole) / (1 - _pole * turn) * ((1 - turn) / (1 - Rest * turn));

            // The filters take time too: without that the string would be flat.
            _delay = (float)(Wave.Rate / frequency + answer.Phase / angle);
            // In decay seconds the wave goes round frequency times decay times, and these trips
            // together must cost 60 dB. At 110 Hz and 2 s that is 220 trips of about 0.27 dB each.
            // Dividing by the magnitude makes up for what the filters already take from the
            // fundamental.
            _gain = (float)(Math.Pow(10, -3 / (frequency * decay)) / answer.Magnitude);
            // A power of two lets the mask wrap positions; the 8 extra places leave room for the
            // neighbours that interpolation reads.
            int size = 64;
            while (size < _delay + 8)
            {
                size *= 2;
            }

            _line = new float[size];
            _mask = size - 1;
        }

        public float Next(float push)
        {
            float back = _delay;
            int whole = (int)back;
            // Counts from b towards c: a delay without a fraction gives t = 1, which picks c
            // exactly.
            float t = 1f - (back - whole);
            float a = _line[(_at - whole - 2) & _mask];
            float b = _line[(_at - whole - 1) & _mask];
            float c = _line[(_at - whole) & _mask];
            float d = _line[(_at - whole + 1) & _mask];

            // Third-order interpolation keeps the overtones alive.
            float value = b * ((t + 1f) * (t - 1f) * (t - 2f) * 0.5f) - c * ((t + 1f) * t * (t - 2f) * 0.5f)
                - a * (t * (t - 1f) * (t - 2f) / 6f) + d * ((t + 1f) * t * (t - 1f) / 6f);
            _dull = value * (1f - _pole) + _dull * _pole;
            float high = _dull - _lastIn + Rest * _lastOut;
            _lastIn = _dull;
            _lastOut = high;
            float sum = push + high * _gain;
            _line[_at & _mask] = sum;
            _at++;
            return sum;
        }
    }
}
