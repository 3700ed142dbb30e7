namespace Corvane.Engine.Sound;

/// <summary>Something that can be heard, from memory or from a file that is read while it plays.</summary>
public abstract class SoundClip(string name, int rate, int channels, long frames)
{
    public string Name { get; } = name;

    public int Rate { get; } = rate;

    public int Channels { get; } = channels;

    /// <summary>Its length in samples of one channel.</summary>
    public long Frames { get; private protected set; } = frames;

    /// <summary>Its length in seconds.</summary>
    public float Length => (float)((double)Frames / Rate);

    /// <summary>Counts up with each clip that is picked among others.</summary>
    internal long Picked { get; set; }

    public abstract SampleState State { get; }

    /// <summary>A streamed clip never has all its samples at hand.</summary>
    public abstract bool IsStreamed { get; }

    /// <summary>Fetches the samples if they aren't there yet. That takes a while, and any thread may do it.</summary>
    public abstract void Load();

    /// <summary>Copies interleaved samples from the clip's beginning. Streams can't: false, and nothing is written.</summary>
    public abstract bool GetSamples(Span<float> into);

    /// <summary>Opens the clip for one voice that starts at a frame.</summary>
    internal abstract IClipReader Open(long frame, bool loop);

    public override string ToString() => Name;
}
