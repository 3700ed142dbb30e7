using System.Numerics;
using Corvane.Engine.Sound;

namespace Corvane.ContentBuilder.Sound;

/// <summary>Stereo samples that grow while something is drawn into them.</summary>
internal sealed class Wave(int capacity = 4800)
{
    public const int Rate = SoundFormat.Rate;

    private const int WorthKeeping = 20 * Rate;

    private static readonly List<(float[] Left, float[] Right)> s_free = [];

    public float[] Left { get; private set; } = new float[capacity];

    public float[] Right { get; private set; } = new float[capacity];

    public int Length { get; private set; }

    /// <summary>A silent one. A piece of music needs dozens of them, so it takes the room of one that was let go, if there is any.</summary>
    public static Wave OfLength(int frames)
    {
        (float[] left, float[] right) = frames >= WorthKeeping ? TakeRoom(frames) : (new float[frames], new float[frames]);
        var wave = new Wave(0) { Left = left, Right = right };
        wave.Grow(frames);
        return wave;
    }

    /// <summary>Nobody needs it any more.</summary>
    public void LetGo()
    {
        if (Left.Length >= WorthKeeping)
        {
            lock (s_free)
            {
                s_free.Add((Left, Right));
            }
        }

        (Left, Right, Length) = ([], [], 0);
    }

    /// <summary>The next piece has another length: gives all room back.</summary>
    public static void ForgetRoom()
    {
        lock (s_free)
        {
            s_free.Clear();
        }

        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, true, true);
    }

    private static (float[] Left, float[] Right) TakeRoom(int frames)
    {
        (float[] Left, float[] Right) room;
        lock (s_free)
        {
            int found = s_free.FindIndex(free => free.Left.Length >= frames);
            if (found < 0)
            {
                return (new float[frames], new float[frames]);
            }

            room = s_free[found];
            s_free.RemoveAt(found);
        }

        room.Left.AsSpan().Clear();
        room.Right.AsSpan().Clear();
        return room;
    }

    public void Grow(int frames)
    {
        if (frames > Left.Length)
        {
            float[] left = new float[Math.Max(frames, Left.Length * 2)];
            float[] right = new float[left.Length];
            Left.AsSpan(0, Length).CopyTo(left);
            Right.AsSpan(0, Length).CopyTo(right);
            Left = left;
            Right = right;
        }

        Length = Math.Max(Length, frames);
    }

    /// <summary>Adds a sound from one place; what lies before the beginning is left out.</summary>
    public void Add(ReadOnlySpan<float> mono, int start, float left, float right)
    {
        int skip = Math.Max(0, -start);
        if (skip >= mono.Length)
        {
            return;
        }

        start += skip;
        mono = mono[skip..];
        Grow(start + mono.Length);
        Add(mono, Left.AsSpan(start, mono.Length), left);
        Add(mono, Right.AsSpan(start, mono.Length), right);
    }

    public void Add(Wave other, int start, float left, float right)
    {
        int skip = Math.Max(0, -start);
        int count = other.Length - skip;
        if (count <= 0)
        {
            return;
        }

        start += skip;
        Grow(start + count);
        Add(other.Left.AsSpan(skip, count), Left.AsSpan(start, count), left);
        Add(other.Right.AsSpan(skip, count), Right.AsSpan(start, count), right);
    }

    /// <summary>A song is mixed out of hundreds of millions of samples, so they are added eight at a time.</summary>
    private static void Add(ReadOnlySpan<float> samples, Span<float> into, float gain)
    {
        int at = 0;
        for (; at <= samples.Length - Vector<float>.Count; at += Vector<float>.Count)
        {
            (new Vector<float>(into[at..]) + new Vector<float>(samples[at..]) * gain).CopyTo(into[at..]);
        }

        for (; at < samples.Length; at++)
        {
            into[at] += samples[at] * gain;
        }
    }

    public void Scale(float gain)
    {
        for (int i = 0; i < Length; i++)
        {
            Left[i] *= gain;
            Right[i] *= gain;
        }
    }

    public void Drive(float drive)
    {
        float full = 1f / MathF.Tanh(drive);
        for (int i = 0; i < Length; i++)
        {
            Left[i] = MathF.Tanh(drive * Left[i]) * full;
            Right[i] = MathF.Tanh(drive * Right[i]) * full;
        }
    }

    public float Peak()
    {
        float peak = 0f;
        for (int i = 0; i < Length; i++)
        {
            peak = Math.Max(peak, Math.Max(Math.Abs(Left[i]), Math.Abs(Right[i])));
        }

        return peak;
    }

    /// <summary>Cuts the end where it is too quiet to be heard, with a short fade.</summary>
    public void Trim(float quietest)
    {
        int end = Length;
        while (end > 0 && Math.Abs(Left[end - 1]) < quietest && Math.Abs(Right[end - 1]) < quietest)
        {
            end--;
        }

        Cut(end);
        int fade = Math.Min(end, Rate / 100);
        for (int i = 0; i < fade; i++)
        {
            float gain = (float)i / fade;
            Left[end - 1 - i] *= gain;
            Right[end - 1 - i] *= gain;
        }
    }

    public void Cut(int frames)
    {
        Left.AsSpan(frames, Length - frames).Clear();
        Right.AsSpan(frames, Length - frames).Clear();
        Length = frames;
    }

    /// <summary>Its loudness in LUFS, without its pauses.</summary>
    public float Loud() => Loudness.Whole(Left.AsSpan(0, Length), Right.AsSpan(0, Length));

    public void Save(string path)
    {
        short[] samples = new short[Length * 2];
        for (int i = 0; i < Length; i++)
        {
            samples[i * 2] = (short)MathF.Round(Math.Clamp(Left[i], -1f, 1f) * 32767f);
            samples[i * 2 + 1] = (short)MathF.Round(Math.Clamp(Right[i], -1f, 1f) * 32767f);
        }

        SoundFile.Write(path, Rate, 2, samples);
    }

    /// <summary>Where a sound from a side, -1 to 1, stands between two loudspeakers, at constant power and 1 in the middle.</summary>
    public static (float Left, float Right) Sides(float pan)
    {
        float angle = (Math.Clamp(pan, -1f, 1f) + 1f) * MathF.PI / 4f;
        return (MathF.Cos(angle) * MathF.Sqrt(2f), MathF.Sin(angle) * MathF.Sqrt(2f));
    }
}
