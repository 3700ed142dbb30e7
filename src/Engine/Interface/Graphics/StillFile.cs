/*
 * Reads a list of photographs into words, one entry a line, and builds a StillPicture only when
 * Find is asked for a name. An exact name wins over a starred entry. Built pictures are not kept
 * here; Pictures stores them, so a second Find here would build another.
 */
using System.Globalization;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Interface;

/// <summary>Reads which photographs there are; a star in a name stands for everybody.</summary>
internal sealed class StillFile
{
    private const string Everybody = "-*";

    private readonly Dictionary<string, string[]> _lines = [];

    /// <summary>Those for everybody, by what stands before the dash.</summary>
    private readonly Dictionary<string, string[]> _shared = [];

    public StillFile(string file)
    {
        // A missing file counts as an empty list, so Find then gives null.
        foreach (string line in File.Exists(file) ? File.ReadLines(file) : [])
        {
            string[] words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (words.Length > 0 && words[0][0] != '#')
            {
                // Only the count is checked here; a number that can't be read throws later, in
                // Make.
                _lines[words[0]] = words.Length >= 9 ? words : throw new InvalidDataException($"interface/stills.txt: '{words[0]}' needs a person, a clip, a moment, a turn, two heights, width and height.");
                if (words[0].EndsWith(Everybody, StringComparison.Ordinal))
                {
                    _shared[words[0][..^Everybody.Length]] = words;
                }
            }
        }
    }

    public StillPicture? Find(string name)
    {
        if (_lines.TryGetValue(name, out string[]? words))
        {
            return Make(name, words, words[1]);
        }

        int dash = name.IndexOf('-');
        // With an entry "wave-*", "wave-tom-old" is cut at its first dash: "wave" finds the line
        // and "tom-old" becomes the person.
        return dash > 0 && _shared.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(name.AsSpan(0, dash), out words) ? Make(name, words, name[(dash + 1)..]) : null;
    }

    private static StillPicture Make(string name, string[] words, string person)
    {
        float Number(int at) => float.Parse(words[at], CultureInfo.InvariantCulture);
        // The words from the tenth on are optional but go by place, so a mouth needs eyes before
        // it.
        return new StillPicture(name, (int)Number(7), (int)Number(8))
        {
            Person = person,
            Clip = words[2],
            Moment = Number(3),
            Turn = Number(4),
            Bottom = Number(5),
            Top = Number(6),
            Eyes = words.Length > 9 ? Enum.Parse<Eyes>(words[9]) : Eyes.Rest,
            Mouth = words.Length > 10 ? Enum.Parse<Mouth>(words[10]) : Mouth.Rest,
            IsInEvening = words.Length > 11 && words[11] == "Evening",
        };
    }
}
