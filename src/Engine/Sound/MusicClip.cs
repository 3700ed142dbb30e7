namespace Corvane.Engine.Sound;

/// <summary>
/// Music that is read from its files while it plays. A piece may have several recordings of the same length: layers that
/// join as a fight grows, or versions for the times of the day. One that is still being made has no length, and is silent.
/// </summary>
public sealed class MusicClip : SoundClip
{
    private volatile int _shown = 1;

    private MusicClip(string name, MusicScore score, string[] files, (int Rate, int Channels, long Frames) shape) : base(name, shape.Rate, shape.Channels, shape.Frames)
    {
        Score = score;
        Files = files;
        Shown = score.AreLayers ? files.Length : 1;
    }

    /// <summary>A piece whose files are on their way.</summary>
    internal MusicClip(string name) : this(name, new MusicScore(false, SoundFormat.Rate, 1f, 1f, 1f, []), [""], (SoundFormat.Rate, 2, 0)) { }

    public override SampleState State => SampleState.Loaded;

    public override bool IsStreamed => true;

    /// <summary>How many layers are heard, or which version, counted from 1; at first all layers or the first version. A change comes with the next bar.</summary>
    public int Shown
    {
        get => _shown;
        set => _shown = Math.Clamp(value, 1, Files.Length);
    }

    /// <summary>How many layers or versions there are.</summary>
    public int Count => Files.Length;

    /// <summary>Whether its recordings are versions, of which one is heard, and no layers.</summary>
    public bool HasVersions => !Score.AreLayers && Files.Length > 1;

    internal MusicScore Score { get; private set; }

    internal string[] Files { get; private set; }

    /// <summary>Opens a recording, or a score with several of them.</summary>
    /// <exception cref="InvalidDataException">The recordings don't fit together.</exception>
    public static MusicClip Open(string name, string path)
    {
        MusicScore score = path.EndsWith(MusicScore.Ending, StringComparison.Ordinal)
            ? MusicScore.Read(path)
            : new MusicScore(false, SoundFormat.Rate, 1f, 1f, 1f, [Path.GetFileName(path)]);
        string[] files = [.. score.Tracks.Select(track => Path.Combine(Path.GetDirectoryName(path)!, track))];
        (int Rate, int Channels, long Frames) shape = ShapeOf(files[0]);
        foreach (string file in files)
        {
            if (ShapeOf(file) != shape || shape is not { Channels: 2, Frames: > 0 })
            {
                throw new InvalidDataException($"{file} doesn't go with {files[0]}.");
            }
        }

        return new MusicClip(name, score, files, shape);
    }

    /// <summary>Where the next bar begins; after the last one comes the first.</summary>
    public double NextBar(double frame)
    {
        double next = Math.Ceiling(frame / Score.BarFrames) * Score.BarFrames;
        return next < Frames - 1 ? next : 0.0;
    }

    /// <summary>Its files have come.</summary>
    internal void Arrive(string path)
    {
        MusicClip made = Open(Name, path);
        (Score, Files, Shown, Frames) = (made.Score, made.Files, made.Shown, made.Frames);
    }

    public override void Load() { }

    public override bool GetSamples(Span<float> into) => false;

    internal override IClipReader Open(long frame, bool loop)
    {
        var reader = new MusicReader(this, frame, loop);
        reader.ReadAhead(MusicReader.FirstFrames);
        return reader;
    }

    private static (int Rate, int Channels, long Frames) ShapeOf(string path)
    {
        using var file = new SoundFile(path);
        return (file.Rate, file.Channels, file.Frames);
    }
}
