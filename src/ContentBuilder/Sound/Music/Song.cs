namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>A piece of music as it is written: players, sections and their order.</summary>
internal sealed class Song(string name, SheetLine line)
{
    public string Name { get; } = name;

    public SheetLine Line { get; } = line;

    public float Tempo { get; set; } = 100f;

    /// <summary>The share of the first sixteenth of each pair.</summary>
    public float Swing { get; set; } = 0.5f;

    /// <summary>How far players miss the beat, in milliseconds.</summary>
    public float Human { get; set; }

    public float Loudness { get; set; } = -18f;

    /// <summary>How strongly the whole is held together.</summary>
    public float Glue { get; set; } = 2f;

    public (float Decay, float Size, float Damp) Room { get; set; } = (1.2f, 1f, 5000f);

    public bool EndsOnce { get; set; }

    public bool IsLayered { get; set; }

    public bool HasVersions { get; set; }

    public Dictionary<string, SongPart> Parts { get; } = [];

    public Dictionary<string, string[]> Patterns { get; } = [];

    /// <summary>What each drum does in a bar: one letter for each sixteenth.</summary>
    public Dictionary<string, Dictionary<string, string>> Beats { get; } = [];

    public Dictionary<string, Section> Sections { get; } = [];

    public List<(Section Section, HashSet<string> Without)> Order { get; } = [];

    public List<SongVariant> Variants { get; } = [];

    /// <summary>All its text, to see whether it changed.</summary>
    public string Text { get; set; } = "";

    public double BarSeconds => 240.0 / Tempo;

    public int BarCount => Order.Sum(entry => entry.Section.Chords.Count);

    public double Seconds => BarCount * BarSeconds;

    public Song Like(string name, SheetLine line)
    {
        var song = new Song(name, line)
        {
            Tempo = Tempo, Swing = Swing, Human = Human, Loudness = Loudness, Glue = Glue, Room = Room, EndsOnce = EndsOnce, IsLayered = IsLayered, Text = Text,
        };
        Copy(Parts, song.Parts);
        Copy(Patterns, song.Patterns);
        Copy(Beats, song.Beats);
        Copy(Sections, song.Sections);
        return song;
    }

    private static void Copy<T>(Dictionary<string, T> from, Dictionary<string, T> to)
    {
        foreach ((string key, T value) in from)
        {
            to[key] = value;
        }
    }
}
