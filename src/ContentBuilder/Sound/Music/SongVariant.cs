namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>The same piece with some players silent, exchanged, louder or softer.</summary>
internal sealed record SongVariant(string Name)
{
    public HashSet<string> Off { get; } = [];

    public Dictionary<string, (string Instrument, int Transpose)> Swap { get; } = [];

    public Dictionary<string, float> Gain { get; } = [];

    /// <summary>The player of a part in this variant, or nobody.</summary>
    public SongPart? Play(SongPart part)
    {
        if (Off.Contains(part.Name))
        {
            return null;
        }

        if (Swap.TryGetValue(part.Name, out (string Instrument, int Transpose) other))
        {
            part = part with { Instrument = other.Instrument, Transpose = other.Transpose };
        }

        return part with { Level = part.Level + Gain.GetValueOrDefault(part.Name) };
    }
}
