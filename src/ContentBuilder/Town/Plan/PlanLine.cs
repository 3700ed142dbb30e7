/*
 * Splits lines of the town's text files into words and options and hands them out with checks.
 * Read yields a PlanLine for each line that has words, and callers then fetch words by place and
 * options by key. Option, which Value and Count go through, remembers each key it is asked for, so
 * CheckOptions may run only after all readers of the line are done. Fault puts file and line
 * number before a message.
 */
using System.Globalization;
using Corvane.ContentBuilder.Checking;
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Town.Plan;

/// <summary>One line of a text file of the town: words, "names in quotes" and options written as key=value.</summary>
public sealed class PlanLine
{
    private readonly HashSet<string> _asked = [];

    private PlanLine(string file, int number, List<string> words, Dictionary<string, string> options)
    {
        File = file;
        Number = number;
        Words = words;
        Options = options;
    }

    public string File { get; }

    public int Number { get; }

    public IReadOnlyList<string> Words { get; }

    public IReadOnlyDictionary<string, string> Options { get; }

    public string Keyword => Words[0];

    /// <summary>
    /// Lines are parsed as they are enumerated, so a second pass makes new objects that remember no
    /// keys. Numbers are given before empty lines drop out.
    /// </summary>
    public static IEnumerable<PlanLine> Read(string path) =>
        TextLines.Read(path).Select((text, i) => Parse(Path.GetFileName(path), i + 1, text)).OfType<PlanLine>();

    /// <summary>Nothing for a line that says nothing.</summary>
    public static PlanLine? Parse(string file, int number, string text)
    {
        var words = new List<string>();
        var options = new Dictionary<string, string>();
        int at = 0;
        // A # ends the line only where a new piece would begin; inside a word, as in a#b, it is
        // kept.
        while (at < text.Length && text[at] != '#')
        {
            if (char.IsWhiteSpace(text[at]))
            {
                at++;
            }
            else if (text[at] == '"')
            {
                int end = text.IndexOf('"', at + 1);
                if (end < 0)
                {
                    throw new InvalidDataException($"{file}:{number}: a name has no closing quote.");
                }

                // Empty quotes add an empty word, which keeps the later words in their places; a
                // sign without a small line is written so.
                words.Add(text[(at + 1)..end]);
                at = end + 1;
            }
            else
            {
                int end = at;
                while (end < text.Length && !char.IsWhiteSpace(text[end]))
                {
                    end++;
                }

                string word = text[at..end];
                int equals = word.IndexOf('=');
                if (equals > 0)
                {
                    // Splits at the first equals sign, so a=b=c gives b=c for a. A repeated key
                    // keeps its last value.
                    options[word[..equals]] = word[(equals + 1)..];
                }
                else
                {
                    words.Add(word);
                }

                at = end;
            }
        }

        // Guarantees a first word, on which Keyword and Sign.Read rely.
        return words.Count > 0 ? new PlanLine(file, number, words, options) : null;
    }

    public InvalidDataException Fault(string message) => new($"{File}:{Number}: {message}");

    public string Word(int index, string meaning) =>
        index < Words.Count ? Words[index] : throw Fault($"{meaning} is missing.");

    public string? Option(string key)
    {
        _asked.Add(key);
        return Options.GetValueOrDefault(key);
    }

    /// <summary>
    /// The fallback is only for a missing key; a value that is no number raises a fault.
    /// </summary>
    public float Value(string key, float otherwise) => Option(key) is string text ? Parse(text) : otherwise;

    /// <summary>Raises for an option that nobody has asked for after everything was built: it is misspelt, or belongs elsewhere.</summary>
    public void CheckOptions()
    {
        if (Options.Keys.FirstOrDefault(key => !_asked.Contains(key)) is string unknown)
        {
            throw Fault($"'{unknown}=' says nothing about '{Keyword}'{Suggestion.For(unknown, _asked)}.");
        }
    }

    /// <summary>
    /// Cuts off the fraction: 2.9 gives 2.
    /// </summary>
    public int Count(string key, int otherwise) => (int)Value(key, otherwise);

    public float Parse(ReadOnlySpan<char> text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float value) ? value : throw Fault($"'{text}' is no number.");

    public static bool IsNumber(string text) => float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out _);
}
