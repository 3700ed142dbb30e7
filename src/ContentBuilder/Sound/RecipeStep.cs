/*
 * Reads one indented recipe line into a kind, its fixed values, its tones and its named extras.
 * The constructor goes through the words once from left to right with a single index, so the
 * groups must be written in that order. Whatever doesn't fit throws a FormatException, which
 * Recipe.Read catches to drop the whole recipe.
 */
using System.Globalization;
using Corvane.ContentBuilder.Sound.Instruments;

namespace Corvane.ContentBuilder.Sound;

/// <summary>One line of a recipe: a layer that is drawn, or something done to all that is there so far.</summary>
internal sealed class RecipeStep
{
    /// <summary>
    /// How many words must follow each kind. For "play", "drum" and "say" the name counts as one of
    /// them.
    /// </summary>
    private static readonly Dictionary<string, int> s_numbers = new()
    {
        ["noise"] = 7, ["thump"] = 7, ["tone"] = 6, ["ping"] = 2, ["crumbs"] = 8, ["play"] = 6, ["drum"] = 4, ["say"] = 10,
        ["skin"] = 6, ["metal"] = 8, ["motor"] = 6, ["drive"] = 1, ["high"] = 1, ["low"] = 1, ["shelf"] = 2, ["steep"] = 1, ["dull"] = 1, ["room"] = 4,
    };

    private static readonly HashSet<string> s_extras =
        ["pan", "times", "every", "shrink", "fade", "again", "after", "scatter", "spread", "hold", "rough", "wide", "trill", "deep", "shake", "rich", "soft"];

    private readonly Dictionary<string, Amount> _extras = [];

    public RecipeStep(string[] words)
    {
        Kind = words[0];
        if (!s_numbers.TryGetValue(Kind, out int count))
        {
            throw new FormatException($"there is no layer '{Kind}'");
        }

        // The kind itself is a word too: "shelf" with 2 values needs at least 3 words.
        if (words.Length <= count)
        {
            throw new FormatException($"'{Kind}' needs {count} values");
        }

        int at = 1;
        // The name stands second and doesn't go into Values: "play" has 6 words after it but 5
        // values, and word 3 is Values[1].
        int nameAt = Kind is "play" or "drum" or "say" ? 2 : -1;
        for (; at <= count; at++)
        {
            if (at == nameAt)
            {
                Name = words[at];
            }
            else
            {
                Values.Add(Amount.Read(words[at]));
            }
        }

        // Drum names can't be checked here, as the kit isn't known yet; SoundBaker looks for
        // missing ones in effects.
        if (Kind == "play" && Instrument.Find(Name) == null)
        {
            throw new FormatException($"there is no instrument '{Name}'");
        }

        // Takes as many frequency:gain:decay words as follow each other; the first word without a
        // colon begins the extras.
        for (; at < words.Length && words[at].Contains(':'); at++)
        {
            string[] parts = words[at].Split(':');
            if (parts.Length != 3)
            {
                throw new FormatException($"'{words[at]}' is not frequency:gain:decay");
            }

            Tones.Add((Amount.Read(parts[0]), Amount.Read(parts[1]), Amount.Read(parts[2])));
        }

        if (Kind is "ping" or "skin" && Tones.Count == 0)
        {
            throw new FormatException($"'{Kind}' has no frequencies");
        }

        for (; at < words.Length; at += 2)
        {
            // The list of extras is the same for all kinds. A name without a value at the end of
            // the line is refused with the same message.
            if (!s_extras.Contains(words[at]) || at + 1 == words.Length)
            {
                throw new FormatException($"'{words[at]}' is nothing that '{Kind}' knows");
            }

            // An extra written twice keeps the later value.
            _extras[words[at]] = Amount.Read(words[at + 1]);
        }
    }

    public string Kind { get; }

    /// <summary>The instrument, the drum, or the vowels of a voice.</summary>
    public string Name { get; } = "";

    public List<Amount> Values { get; } = [];

    public List<(Amount Frequency, Amount Gain, Amount Decay)> Tones { get; } = [];

    public bool Has(string extra) => _extras.ContainsKey(extra);

    /// <summary>
    /// Gives a fixed amount when the extra isn't written; Has tells the two cases apart.
    /// </summary>
    public Amount Extra(string extra, float otherwise = 0f) => _extras.GetValueOrDefault(extra, new Amount(otherwise, 0f));

    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{Kind} {Name}");
}
