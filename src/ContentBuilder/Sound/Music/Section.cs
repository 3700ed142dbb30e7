namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>Some bars of a song that come back, with what everybody plays in them.</summary>
internal sealed class Section(string name, SheetLine line)
{
    public string Name { get; } = name;

    public SheetLine Line { get; } = line;

    /// <summary>The chords of each bar, which share it evenly.</summary>
    public List<Chord[]> Chords { get; private set; } = [];

    public Dictionary<string, List<Bar>> Parts { get; private set; } = [];

    public float LoudAtStart { get; set; } = 1f;

    public float LoudAtEnd { get; set; } = 1f;

    /// <summary>Lines that were written here and not taken over from another section.</summary>
    public HashSet<string> OwnLines { get; } = [];

    public Section Copy(string name, SheetLine line) => new(name, line)
    {
        Chords = [.. Chords],
        Parts = Parts.ToDictionary(part => part.Key, part => part.Value),
        LoudAtStart = LoudAtStart,
        LoudAtEnd = LoudAtEnd,
    };
}
