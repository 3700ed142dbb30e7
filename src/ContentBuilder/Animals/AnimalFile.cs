/*
 * Parses animals.txt line by line into Animal objects, all within the constructor. An "animal"
 * line begins a new one through Begin, and the lines below it go to ReadLine until the next such
 * line, so order in the text matters. Shapes are read by ReadShape, and words and numbers pass
 * through small helpers that throw with the file and the current line. Colours are checked at the
 * end, once all lines are known.
 */
using System.Globalization;
using System.Numerics;
using Corvane.ContentBuilder.People;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Animals;

/// <summary>Reads animals.txt, whose head explains the words.</summary>
internal sealed class AnimalFile
{
    /// <summary>
    /// Limbs are named once, without a side; AnimalRig mirrors them for the left.
    /// </summary>
    private static readonly string[] s_joints = ["hips", "chest", "neck", "head", "jaw", "tail", "tip", "fore1", "fore2", "fore3", "hind1", "hind2", "hind3", "toe"];

    private readonly string _file;
    private int _line;

    public AnimalFile(string file)
    {
        _file = file;
        Animal? animal = null;
        foreach (string text in File.ReadLines(file))
        {
            // Counted before blank lines and remarks are skipped, so that the numbers match those
            // an editor shows.
            _line++;
            string line = text.Trim();
            string[] words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (words.Length == 0 || line[0] == '#')
            {
                continue;
            }

            if (words[0] == "animal")
            {
                Animals.Add(animal = Begin(line, words));
            }
            else
            {
                ReadLine(animal ?? throw Wrong("this belongs to an animal"), words);
                // Adds the trimmed line to the text kept for the cache. The "animal" line itself
                // is not in it, but a copy begins with the text of the animal it copies.
                animal.Source += line + "\n";
            }
        }

        // Waits for the end of the file, since a color line may stand below the shapes that use
        // it.
        foreach (Animal one in Animals)
        {
            CheckColors(one);
        }
    }

    public List<Animal> Animals { get; } = [];

    private Animal Begin(string line, string[] words)
    {
        int open = line.IndexOf('"'), close = line.LastIndexOf('"');
        // Refuses a missing quote, a single one and an empty name: for "" the closing quote stands
        // at open + 1.
        if (words.Length < 3 || open < 0 || close <= open + 1)
        {
            throw Wrong("an animal is written: animal ID \"Name\"");
        }

        string name = line[(open + 1)..close];
        string[] rest = line[(close + 1)..].Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (Animals.Exists(known => known.Id == words[1]))
        {
            throw Wrong($"there are two animals '{words[1]}'");
        }

        // "like" finds only animals further up, whose lines are complete by then. The copy takes
        // their joints, shapes, paints, colours, words and stretches, while Size starts at 1
        // again.
        return rest is ["like", string other]
            ? (Animals.Find(known => known.Id == other) ?? throw Wrong($"there is no animal '{other}' above")).Copy(words[1], name)
            : new Animal { Id = words[1], Name = name };
    }

    private void ReadLine(Animal animal, string[] words)
    {
        switch (words[0])
        {
            case "joint":
                animal.Joints[Joint(Word(words, 1))] = new Vector3(Number(words, 2), Number(words, 3), Number(words, 4));
                break;
            case "color":
                for (int i = 1; i < words.Length; i += 2)
                {
                    animal.Colors[words[i]] = Color.TryParse(Word(words, i + 1), out Color color) ? color : throw Wrong($"'{words[i + 1]}' is no colour");
                }

                break;
            case "with":
                // Replaces the whole set, so a copied animal loses the words it took over, and
                // "with" alone leaves none. Joints, colours and stretches are replaced one by one
                // instead, and shapes and paints only add up.
                animal.Words = [.. words[1..]];
                break;
            case "stretch":
                // Reads groups of three: part, along, across. "legs 1.2 1 neck 1.1 0.9" gives two
                // stretches, and an incomplete group throws.
                for (int i = 1; i < words.Length; i += 3)
                {
                    string part = words[i] is "legs" or "body" ? words[i] : Joint(words[i]);
                    animal.Stretches[part] = (Number(words, i + 1), Number(words, i + 2));
                }

                break;
            case "size":
                animal.Size = Number(words, 1);
                break;
            case "paint":
                animal.Paints.Add(ReadShape("", words));
                break;
            default:
                animal.Lines.Add(ReadShape(Joint(words[0]), words));
                break;
        }
    }

    private AnimalShape ReadShape(string joint, string[] words)
    {
        string kind = Word(words, 1);
        // How many numbers follow the kind. Only paints come with an empty joint, so a band can
        // colour the surface but never be a part of the body.
        int count = kind switch
        {
            "ball" => 6,
            "tube" => 8,
            "band" when joint.Length == 0 => 7,
            _ => throw Wrong($"'{kind}' is neither ball nor tube"),
        };
        float[] numbers = [.. Enumerable.Range(2, count).Select(at => Number(words, at))];
        // For a ball the numbers stand at 2 to 7, the colour at 8 and the extras from 9 on. The
        // Min keeps the slice valid when the colour is missing, so that Word below can report it.
        string[] rest = words[Math.Min(words.Length, count + 3)..];
        float blend = 12f;
        string condition = "";
        foreach (string word in rest)
        {
            if (word.StartsWith("if=", StringComparison.Ordinal))
            {
                condition = word[3..];
            }
            else if (word is not ("loose" or "eye"))
            {
                // What is neither a condition nor a flag must be the blend; the last one given
                // wins, and it is raised to at least 0.5.
                blend = Parse(word);
            }
        }

        return new AnimalShape(joint, kind, numbers, Word(words, count + 2), MathF.Max(0.5f, blend), rest.Contains("loose"), rest.Contains("eye"), condition);
    }

    private void CheckColors(Animal animal)
    {
        // Tries the animal's own names and then a written colour, as Animal.ColorOf does, so that
        // painting cannot fail on one. Shapes whose condition is off are checked too.
        if (animal.Lines.Concat(animal.Paints).FirstOrDefault(shape => !animal.Colors.ContainsKey(shape.Color) && !Color.TryParse(shape.Color, out _)) is { } shape)
        {
            throw Wrong($"'{animal.Id}' has no colour '{shape.Color}'");
        }
    }

    private string Joint(string word) => s_joints.Contains(word) ? word : throw Wrong($"'{word}' means nothing here");

    private string Word(string[] words, int at) => at < words.Length ? words[at] : throw Wrong($"something is missing behind '{words[^1]}'");

    private float Number(string[] words, int at) => Parse(Word(words, at));

    /// <summary>
    /// The invariant culture reads "1.5" alike on every machine; "1,5" is refused.
    /// </summary>
    private float Parse(string word) => float.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : throw Wrong($"'{word}' is no number");

    private BrokenLineException Wrong(string what) => new(_file, _line, what);
}
