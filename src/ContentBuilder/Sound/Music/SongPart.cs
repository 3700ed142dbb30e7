namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>One player of a song and the place in the mix.</summary>
internal sealed record SongPart(string Name, string Instrument)
{
    public int Transpose { get; init; }

    /// <summary>How loud it is while it plays, in LUFS.</summary>
    public float Level { get; init; } = -24f;

    public float Pan { get; init; }

    /// <summary>How much of it goes into the room, in percent.</summary>
    public float Verb { get; init; }

    public int Layer { get; init; } = 1;

    public int Low { get; init; } = 48;

    public int High { get; init; } = 72;

    /// <summary>More or less above 3500 Hz, in dB.</summary>
    public float Tone { get; init; }

    /// <summary>How far it plays behind the beat, in milliseconds.</summary>
    public float Late { get; init; }

    public bool IsDrums => Instrument is "drums" or "kendang";
}
