/*
 * Holds the talks by id, together with the people and places that are read from plain text. There
 * each line is one entry, and empty lines and those that begin with # are passed over. An entry
 * that can't be used is told through the callback with its line, counted from 1, and the reading
 * goes on, so one mistake doesn't cost the others.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Game.Talk.Files;

/// <summary>All talks and the people in them, by id.</summary>
internal sealed class TalkLibrary
{
    private const string Dressed = "dressed", Many = "many";

    public Dictionary<string, TalkScript> Talks { get; } = [];

    public Dictionary<string, TalkPerson> People { get; } = [];

    public List<TalkPlace> Places { get; } = [];

    public void Add(IEnumerable<TalkScript> talks, Action<ContentProblem> tell)
    {
        foreach (TalkScript talk in talks)
        {
            // The first talk with an id stays; the later one is only told, along with the place of
            // the first.
            if (!Talks.TryAdd(talk.Id, talk))
            {
                tell(new ContentProblem(talk.File, talk.Line, $"the talk '{talk.Id}' stands already in {Talks[talk.Id].File}({Talks[talk.Id].Line})"));
            }
        }
    }

    /// <summary>
    /// Lines such as: wulan tantewulan Aunt Wulan = Tante Wulan. A - has no body. Below them: dressed joko jokobatik until_M14,
    /// for whoever looks different while that holds.
    /// </summary>
    public void ReadPeople(string text, string file, Action<ContentProblem> tell)
    {
        int number = 0;
        // Once a line says many, it holds for all people below, up to the end of the text.
        bool areMany = false;
        foreach (string line in text.Split('\n'))
        {
            number++;
            // The test for an empty line must come first, as line[0] would fail on it.
            if (line.Trim() is "" or Many || line[0] == '#')
            {
                areMany |= line.Trim() == Many;
                continue;
            }

            // At most three parts, so that blanks within the names survive: the third is Aunt
            // Wulan = Tante Wulan, which is split into two names below.
            string[] parts = line.Split(' ', 3, StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
            if (parts[0] == Dressed)
            {
                string[] words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
                // The example has four words: jokobatik is the body, and the conditions begin with
                // the fourth. The person must be known by now, so his own line has to stand above.
                if (words.Length > 3 && People.TryGetValue(words[1], out TalkPerson? person))
                {
                    person.Occasions.Add((words[2], words[3..]));
                }
                else
                {
                    tell(new ContentProblem(file, number, "an occasion is: dressed ID BODY CONDITION..., below the line of that person"));
                }
            }
            else if (parts.Length < 3)
            {
                tell(new ContentProblem(file, number, "a person is: ID BODY English name = Indonesian name"));
            }
            else if (!People.TryAdd(parts[0], new TalkPerson(parts[0], parts[1] == "-" ? "" : parts[1], parts[2].Split(" = "), areMany)))
            {
                tell(new ContentProblem(file, number, $"'{parts[0]}' stands here twice"));
            }
        }
    }

    /// <summary>Lines such as: "Halte Pelajar" City -57 61.</summary>
    public void ReadPlaces(string text, string file, Action<ContentProblem> tell)
    {
        int number = 0;
        foreach (string line in text.Split('\n'))
        {
            number++;
            int end = line.LastIndexOf('"');
            if (line.Trim().Length == 0 || line[0] == '#')
            {
                continue;
            }

            // Without a closing quote there are no parts, and the test below tells it. In the
            // example end is 14: the words are line[1..14], and the rest splits into City, -57 and
            // 61.
            string[] parts = end > 0 ? line[(end + 1)..].Split(' ', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries) : [];
            float x = 0f, z = 0f;
            // One part is a scene alone, which gets no position; three are a scene with x and z,
            // where a dot is the decimal sign whatever the machine's language.
            if (parts.Length is not (1 or 3) || (parts.Length == 3 && !(float.TryParse(parts[1], CultureInfo.InvariantCulture, out x) & float.TryParse(parts[2], CultureInfo.InvariantCulture, out z))))
            {
                tell(new ContentProblem(file, number, "a place is: \"how it begins\" SCENE, and for the town its x and z"));
                continue;
            }

            Places.Add(new TalkPlace(line[1..end], parts[0], parts.Length == 3 ? new Vector2(x, z) : null));
        }
    }
}
