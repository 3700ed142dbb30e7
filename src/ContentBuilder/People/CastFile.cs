/*
 * Reads the whole cast in the constructor, in one pass from top to bottom, and fills the public
 * lists as it goes. A line that opens a person, member or gang decides to whom the lines below it
 * belong. The current line number is shared state, so each helper can name the line when it throws
 * through Wrong. Order matters in the file: a gang and its suits must stand above whoever wears
 * them.
 */
using System.Globalization;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>Reads cast.txt. Whatever it can't understand ends the bake with the file and the line.</summary>
internal sealed class CastFile
{
    private static readonly string[] s_fields = ["body", "face", "hair", "wear", "pose"];

    private readonly string _file;
    private readonly IReadOnlySet<string> _poses;
    private readonly IReadOnlySet<string> _marks;
    private int _line;

    /// <param name="poses">The names that a pose may have.</param>
    /// <param name="marks">The names that a mark on clothes may have.</param>
    public CastFile(string file, IReadOnlySet<string> poses, IReadOnlySet<string> marks)
    {
        _file = file;
        _poses = poses;
        _marks = marks;
        // Comes last because reading needs the three fields above. A broken line throws out of the
        // constructor, so nobody gets a half-read cast.
        Read(File.ReadAllLines(file));
    }

    public List<Person> People { get; } = [];

    /// <summary>Bodies that all gangs share, from the lowest rank to the highest.</summary>
    public List<Person> Members { get; } = [];

    public List<Gang> Gangs { get; } = [];

    public Dictionary<string, string[]> Pools { get; } = [];

    /// <summary>Hair styles by sex and age.</summary>
    public List<(bool Woman, int From, int To, string[] Styles)> Heads { get; } = [];

    public List<(string Name, bool Woman, int From, int To, string Clothes)> Jobs { get; } = [];

    /// <summary>Clothes as a line lists them, parted by |.</summary>
    public List<Garment> ReadWear(string text)
    {
        var worn = new List<Garment>();
        foreach (string piece in text.Split('|', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            // The pieces are trimmed and empty ones dropped, so there is a first word in each.
            string[] words = piece.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (!Tailor.Knows(words[0]))
            {
                throw Wrong($"there is no garment '{words[0]}'");
            }

            var colors = new List<Color>();
            var options = new Dictionary<string, string>();
            foreach (string word in words.AsSpan(1))
            {
                int equals = word.IndexOf('=');
                if (equals > 0)
                {
                    // An option given twice keeps its last value, while colours pile up in the
                    // order they are written.
                    options[word[..equals]] = CheckOption(word[..equals], word[(equals + 1)..]);
                }
                else if (Color.TryParse(word, out Color color))
                {
                    // Colours are tried before bare options, so a word that could be both counts
                    // as a colour.
                    colors.Add(color);
                }
                else if (Tailor.Options.Contains(word))
                {
                    options[word] = "";
                }
                else
                {
                    throw Wrong($"'{word}' is neither a colour nor an option of '{words[0]}'");
                }
            }

            worn.Add(new Garment(words[0], colors, options));
        }

        return worn;
    }

    private void Read(string[] lines)
    {
        Person? person = null;
        Gang? gang = null;
        for (_line = 1; _line <= lines.Length; _line++)
        {
            string line = lines[_line - 1].Trim();
            // A # makes a comment only at the start of a line; further in, it is part of a word.
            if (line.Length == 0 || line[0] == '#')
            {
                continue;
            }

            string[] words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            string rest = line[words[0].Length..].Trim();
            switch (words[0])
            {
                case "person" or "member":
                    (string id, string name) = IdAndName(rest);
                    person = new Person { Id = id, Name = name };
                    // Only one of person and gang is set at a time. That is how a 'wear' line
                    // finds its owner: with a gang open it adds a suit, otherwise it falls through
                    // to the person's fields. Pools, heads and jobs leave both as they are.
                    gang = null;
                    (words[0] == "person" ? People : Members).Add(person);
                    break;
                case "gang":
                    (id, name) = IdAndName(rest);
                    if (words.Length < 5)
                    {
                        throw Wrong("a gang needs a name, a colour and a mark");
                    }

                    // The name may hold spaces and so take up several words, which is why colour
                    // and mark are counted from the end of the line.
                    gang = new Gang(id, name, ReadColor(words[^2]), words[^1], []);
                    Gangs.Add(gang);
                    person = null;
                    break;
                case "wear" when gang != null:
                    // The result is dropped; the call only checks the suit, so that a mistake is
                    // reported at the gang's line and not at the person who wears it. The text
                    // itself is kept because a person's line may add to it.
                    ReadWear(rest);
                    gang.Suits.Add(rest);
                    break;
                case "pool":
                    // Word runs first and makes sure there is a name, so the slice behind it can
                    // be empty but not out of range. A second pool of the same name replaces the
                    // first.
                    Pools[Word(words, 1)] = words[2..];
                    break;
                case "heads":
                    Heads.Add((Sex(Word(words, 1)), (int)Number(Word(words, 2)), (int)Number(Word(words, 3)), words[4..]));
                    foreach (string style in words.AsSpan(4))
                    {
                        CheckHair(style);
                    }

                    break;
                case "job":
                    // Cuts the clothes out of the text behind the two ages. In 'cook man 20 60 a |
                    // b' the 20 ends at 11, the search for 60 starts there and ends at 14, and 'a
                    // | b' is left. Starting behind the first number keeps two equal ages apart.
                    string clothes = rest[(rest.IndexOf(Word(words, 4), rest.IndexOf(Word(words, 3), StringComparison.Ordinal) + words[3].Length, StringComparison.Ordinal) + words[4].Length)..].Trim();
                    Jobs.Add((Word(words, 1), Sex(Word(words, 2)), (int)Number(words[3]), (int)Number(words[4]), clothes));
                    break;
                default:
                    if (person == null || !s_fields.Contains(words[0]))
                    {
                        throw Wrong($"'{words[0]}' means nothing here");
                    }

                    // Source gathers the lines that describe the person, trimmed, in the order of
                    // the file.
                    person.Source += line + "\n";
                    ReadField(person, words, rest);
                    break;
            }
        }
    }

    private void ReadField(Person person, string[] words, string rest)
    {
        switch (words[0])
        {
            case "body":
                person.Woman = Sex(Word(words, 1));
                person.Height = Number(Word(words, 2));
                // Sex and height have fixed places; the rest comes in pairs of name and value. A
                // name without a value fails in Word.
                for (int i = 3; i < words.Length; i += 2)
                {
                    string value = Word(words, i + 1);
                    switch (words[i])
                    {
                        case "heavy": person.Heavy = Number(value); break;
                        case "strong": person.Strong = Number(value); break;
                        case "age": person.Age = (int)Number(value); break;
                        case "bent": person.Bent = Number(value); break;
                        case "skin": person.Skin = ReadColor(value); break;
                        default: throw Wrong($"a body has no '{words[i]}'");
                    }
                }

                // Checked after the pairs, because the age may stand anywhere among them. It works
                // both ways: a boy who is no child by IsChild ends the bake, and so does a man who
                // is one.
                if (words[1] is "boy" or "girl" != person.IsChild)
                {
                    throw Wrong($"a boy or girl is {Growth.FirstYear} to {Growth.LastYear} years old, and says so with 'age'");
                }

                break;
            case "face":
                for (int i = 1; i < words.Length; i += 2)
                {
                    string value = Word(words, i + 1);
                    if (words[i] == "shape")
                    {
                        // SetShape looks the name up without a check of its own, so an unknown one
                        // has to be caught here to be reported with its line.
                        if (!Face.Shapes.ContainsKey(value))
                        {
                            throw Wrong($"there is no face shape '{value}'");
                        }

                        // A shape adds to the sliders instead of setting them, so it may stand
                        // before or after them: 'shape round wide 0.2' gives wide 0.7 + 0.2 = 0.9
                        // either way.
                        person.Face.SetShape(value);
                    }
                    else if (words[i] == "look")
                    {
                        person.Face.Look = Expression.Named.TryGetValue(value, out Expression look) ? look : throw Wrong($"there is no look '{value}'");
                    }
                    else if (words[i] == "iris")
                    {
                        person.Face.Iris = ReadColor(value);
                    }
                    else if (words[i] == "brows")
                    {
                        person.Face.Brows = ReadColor(value);
                    }
                    else if (Face.Knows(words[i]))
                    {
                        // The fold is a kind, not a slider.
                        person.Face.Add(words[i], Number(value));
                    }
                    else
                    {
                        throw Wrong($"a face has no '{words[i]}'");
                    }
                }

                break;
            case "hair":
                person.HairStyle = CheckHair(Word(words, 1));
                // The colour may be left out, and the person then keeps the one already there.
                if (words.Length > 2)
                {
                    person.HairColor = ReadColor(words[2]);
                }

                break;
            case "wear":
                // Puts a gang's suit in place of its number. Suits count from 1, and whatever
                // follows the first | is added: 'gang x 2 | y' becomes the text of the second suit
                // followed by '| y'. The text starts with 'gang', so a | is never at 0.
                if (Word(words, 1) == "gang")
                {
                    Gang gang = Gangs.Find(g => g.Id == Word(words, 2)) ?? throw Wrong($"there is no gang '{words[2]}' above this line");
                    int suit = (int)Number(Word(words, 3));
                    int more = rest.IndexOf('|');
                    rest = (suit >= 1 && suit <= gang.Suits.Count ? gang.Suits[suit - 1] : throw Wrong($"'{gang.Id}' has no suit {suit}")) + (more > 0 ? rest[more..] : "");
                    // The line added to Source names the suit only by number. With its text added
                    // too, Source changes when the gang's suit does.
                    person.Source += rest;
                }

                person.Wear = ReadWear(rest);
                break;
            default:
                person.Pose = _poses.Contains(Word(words, 1)) ? words[1] : throw Wrong($"there is no clip 'stand_{words[1]}' in clips/standing.txt");
                break;
        }
    }

    /// <summary>
    /// The first arms throw for bad values, so what reaches the arm that returns has passed its
    /// check; 'no' takes any value. A new option must be named in that arm too, or it ends in the
    /// last one.
    /// </summary>
    private string CheckOption(string name, string value) => name switch
    {
        "mark" or "back" when !_marks.Contains(value) => throw Wrong($"there is no mark '{value}' in marks.txt"),
        "print" when !Tailor.Prints.Contains(value) => throw Wrong($"there is no print '{value}'"),
        "ink" or "bands" or "arms" or "stripe" when !Color.TryParse(value, out _) => throw Wrong($"'{value}' is no colour"),
        "mark" or "back" or "print" or "ink" or "bands" or "arms" or "stripe" or "no" => value,
        _ => throw Wrong($"clothes have no '{name}'"),
    };

    private (string Id, string Name) IdAndName(string rest)
    {
        int open = rest.IndexOf('"'), close = rest.LastIndexOf('"');
        // The quote must be at 2 or later, which leaves room for an id and a space, and at least
        // one character must stand between the quotes. With a single quote both searches find the
        // same place, and that fails too.
        if (open < 2 || close <= open + 1)
        {
            throw Wrong("an id and a name in quotes belong here");
        }

        return (rest[..open].Trim(), rest[(open + 1)..close]);
    }

    /// <summary>
    /// Guards places in a line that may be missing; callers rely on it before they use the same
    /// index directly.
    /// </summary>
    private string Word(string[] words, int at) => at < words.Length ? words[at] : throw Wrong($"something is missing behind '{words[^1]}'");

    private bool Sex(string word) => word is "woman" or "girl" || (word is "man" or "boy" ? false : throw Wrong($"'{word}' is neither man, woman, boy nor girl"));

    /// <summary>
    /// The invariant culture makes 0.5 read the same on every machine.
    /// </summary>
    private float Number(string word) =>
        float.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : throw Wrong($"'{word}' is no number");

    private Color ReadColor(string word) => Color.TryParse(word, out Color color) ? color : throw Wrong($"'{word}' is no colour");

    private string CheckHair(string style) => Hair.Styles.Contains(style) ? style : throw Wrong($"there is no hair style '{style}'");

    /// <summary>
    /// Returns the exception instead of throwing it, so that callers can write 'throw' inside an
    /// expression.
    /// </summary>
    private BrokenLineException Wrong(string what) => new(_file, _line, what);
}
