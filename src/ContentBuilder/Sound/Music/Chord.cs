/*
 * Reads chord names into a root, a bass and tones counted in half tones above the root, and
 * answers which steps and pitches belong to the chord.
 */
namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>A chord by its name, such as Dm7 or C/E.</summary>
internal sealed record Chord(string Name, int Root, int Bass, int[] Tones)
{
    private static readonly Dictionary<string, int[]> s_kinds = new()
    {
        [""] = [0, 4, 7], ["m"] = [0, 3, 7], ["5"] = [0, 7], ["6"] = [0, 4, 7, 9], ["m6"] = [0, 3, 7, 9], ["7"] = [0, 4, 7, 10],
        ["maj7"] = [0, 4, 7, 11], ["m7"] = [0, 3, 7, 10], ["m9"] = [0, 3, 7, 10, 14], ["7sus4"] = [0, 5, 7, 10],
    };

    /// <summary>
    /// A chord of two tones has no third, so the minor one is used.
    /// </summary>
    public int Third => Tones.Length > 2 ? Tones[1] : 3;

    /// <summary>
    /// A sixth chord gives its 9 here; a plain triad falls back to 10.
    /// </summary>
    public int Seventh => Tones.FirstOrDefault(tone => tone is > 8 and < 12, 10);

    public static Chord Read(string name)
    {
        string[] halves = name.Split('/');
        int root = Pitches.Letter(halves[0], out int length);
        if (!s_kinds.TryGetValue(halves[0][length..], out int[]? tones) || halves.Length > 2)
        {
            throw new FormatException($"there is no chord '{name}'");
        }

        return new Chord(name, root, halves.Length > 1 ? Pitches.Letter(halves[1], out _) : root, tones);
    }

    /// <summary>
    /// The remainder is 0 for any whole number of octaves, up or down, so the octave of the pitch
    /// does not matter.
    /// </summary>
    public bool Contains(int pitch) => Array.Exists(Tones, tone => (Root + tone - pitch) % 12 == 0);
}
