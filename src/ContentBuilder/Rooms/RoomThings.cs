/*
 * Reads a text file of furniture into things, each a name with options, flags and a list of parts,
 * and turns those parts into geometry. The file is read once, when the object is made. Find then
 * picks the thing that suits a plan line best, and Build sends its parts through PlaceAll, which
 * works out where each one stands and hands it to a PartBuilder. Whether a part has enough numbers
 * shows only when somebody asks for them by index, so a line that is too short fails at building,
 * with its file and line in the message.
 */
using System.Globalization;
using System.Numerics;
using Corvane.ContentBuilder.Checking;
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>
/// Furniture, read from its text file and built from boxes, tubes and cushions. In the file a thing's front looks towards
/// +z; in the world, as everywhere in the town, towards −Z.
/// </summary>
public sealed class RoomThings(string file, RoomPictures pictures, bool isHeld = false)
{
    /// <summary>
    /// Find leaves these options out when it counts what a thing and a line have in common.
    /// </summary>
    private static readonly string[] Measures = ["depth", "y", "col"];

    private readonly List<Thing> _things = Read(file, isHeld);

    public IReadOnlyList<Thing> All => _things;

    public bool Has(string name) => _things.Exists(thing => thing.Name == name);

    /// <summary>The thing of this name whose own options are those of the line.</summary>
    public Thing Find(PlanLine line)
    {
        Thing? best = null;
        // A thing needs a score of 0 or more to be chosen. Between equal scores the earlier one in
        // the file wins, because only a higher score replaces it.
        int most = -1;
        foreach (Thing thing in _things.Where(t => t.Name == line.Keyword))
        {
            // An option that agrees counts one, and one that differs or is missing from the line
            // costs nothing. A flag counts one if the line has it and takes one away if not: with
            // one option that agrees and one flag missing, the score is 1 - 1 = 0.
            int same = thing.Options.Count(option => !Measures.Contains(option.Key) && Same(option.Value, line.Option(option.Key)));
            same += thing.Flags.Count(flag => line.Words.Contains(flag)) - thing.Flags.Count(flag => !line.Words.Contains(flag));
            if (same > most)
            {
                (best, most) = (thing, same);
            }
        }

        return best ?? throw line.Fault($"there is no thing '{line.Keyword}'.");
    }

    /// <summary>Builds each thing once, whether somebody uses it or not.</summary>
    internal void Check() => _things.ForEach(thing => Build(new MeshBuilder(Detail.Near), thing, thing.Color));

    public void Build(MeshBuilder mesh, Thing thing, Color color) => Build(mesh, thing.Parts, new PartStyle(pictures, color), Matrix4x4.Identity);

    public static void Build(MeshBuilder mesh, IEnumerable<Part> parts, PartStyle style, Matrix4x4 place) =>
        PlaceAll(parts, place, (part, at) => new PartBuilder(mesh, style, part, at).Build());

    /// <summary>Tells of each part, as often as it is repeated, where it belongs.</summary>
    public static void PlaceAll(IEnumerable<Part> parts, Matrix4x4 place, Action<Part, Matrix4x4> build)
    {
        var stack = new Stack<Matrix4x4>();
        foreach (Part part in parts)
        {
            part.Return();
            switch (part.Word)
            {
                case "at":
                    stack.Push(place);
                    // Vectors are rows here, so the leftmost matrix acts first: a part is turned,
                    // then moved, then put into the place around it. The numbers are x, y, z, then
                    // yaw, pitch and roll in degrees; "at 1 0 2 90" moves by (1, 0, 2) and turns
                    // by 90 degrees of yaw.
                    place = Matrix4x4.CreateFromYawPitchRoll(part.Or(3, 0f) * Maths.DegreesToRadians, part.Or(4, 0f) * Maths.DegreesToRadians, part.Or(5, 0f) * Maths.DegreesToRadians) * Matrix4x4.CreateTranslation(part.Or(0, 0f), part.Or(1, 0f), part.Or(2, 0f)) * place;
                    break;
                case "hold":
                    // Nothing is pushed for this word, so it takes no "end" of its own.
                    break;
                case "scale":
                    stack.Push(place);
                    // The number is required here. The scale also stretches the offsets of any
                    // "at" nested inside it.
                    place = Matrix4x4.CreateScale(part[0]) * place;
                    break;
                case "end":
                    // Brings back the place that the latest open "at" or "scale" saved. Pop throws
                    // if none is open; one that is never closed lasts until the last part.
                    place = stack.Pop();
                    break;
                default:
                    for (int i = 0; i < part.Repeat; i++)
                    {
                        // The step is taken before the place is applied, so a turn or scale acts
                        // on the row of copies as well. With x3=0.5,0,0 the copies stand at 0, 0.5
                        // and 1 along the local x axis.
                        build(part, Matrix4x4.CreateTranslation(part.Step * i) * place);
                    }

                    break;
            }
        }
    }

    /// <summary>
    /// Options are kept as text, so numbers are compared by value too: "0.5" agrees with "0.50". An
    /// option that the line lacks is null and agrees with nothing.
    /// </summary>
    private static bool Same(string a, string? b) =>
        a == b || (b != null && float.TryParse(a, NumberStyles.Float, CultureInfo.InvariantCulture, out float x) && float.TryParse(b, NumberStyles.Float, CultureInfo.InvariantCulture, out float y) && MathF.Abs(x - y) < 0.001f);

    private static List<Thing> Read(string file, bool isHeld)
    {
        var things = new List<Thing>();
        int number = 0;
        foreach (string text in TextLines.Read(file))
        {
            // Counted before blank lines and comments are skipped, so that messages name the right
            // line.
            number++;
            string[] words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (words.Length == 0 || words[0].StartsWith('#'))
            {
                continue;
            }

            if (words[0] == "thing")
            {
                var thing = new Thing(words[1]);
                foreach (string word in words.Skip(2))
                {
                    int equals = word.IndexOf('=');
                    // A word that starts with the equals sign has no key and becomes a flag. If a
                    // key comes twice, the later value stays.
                    if (equals > 0)
                    {
                        thing.Options[word[..equals]] = word[(equals + 1)..];
                    }
                    else
                    {
                        thing.Flags.Add(word);
                    }
                }

                things.Add(thing);
                continue;
            }

            if (things.Count == 0)
            {
                throw new InvalidDataException($"{Path.GetFileName(file)}:{number}: a part belongs below a thing.");
            }

            // Parts go to the thing opened last, which is why one must exist by now.
            things[^1].Parts.Add(new Part(words, Path.GetFileName(file), number) { IsHeld = isHeld });
        }

        return things;
    }

    public sealed record Thing(string Name)
    {
        public Dictionary<string, string> Options { get; } = [];

        public List<string> Flags { get; } = [];

        public List<Part> Parts { get; } = [];

        public float Depth => Value("depth", 0.4f);

        public float Height => Value("y", 0f);

        public Color Color => Options.TryGetValue("col", out string? color) ? Color.Parse(color) : Color.White;

        /// <summary>
        /// Parsed at each call, so text that is no number throws when the value is asked for, not
        /// while the file is read.
        /// </summary>
        private float Value(string key, float otherwise) => Options.TryGetValue(key, out string? text) ? float.Parse(text, CultureInfo.InvariantCulture) : otherwise;
    }

    /// <summary>One line of a thing: a word, its numbers, a colour and what else was said.</summary>
    public sealed class Part
    {
        private readonly float[] _numbers;
        private readonly string _place;
        private readonly (string File, int Number) _line;

        /// <summary>
        /// Sorts the words by their form, and the order of the tests matters: number, colour,
        /// repeat, option, and whatever is left is a name. "box 1 $a 0.5 x3=0.4,0,0 b=2 c" gives
        /// the numbers 1 and 0.5, the tone $a, three copies, the option b and the name c. Numbers
        /// are indexed among themselves, whatever stands between them.
        /// </summary>
        public Part(string[] words, string file, int line)
        {
            _place = $"{file}:{line}";
            _line = (file, line);
            Word = words[0];
            var numbers = new List<float>();
            foreach (string word in words.Skip(1))
            {
                if (float.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out float value))
                {
                    numbers.Add(value);
                }
                else if (word[0] is '#' or '$')
                {
                    Tone = word;
                }
                else if (word[0] == 'x' && word.IndexOf('=') is var equals and > 0 && int.TryParse(word.AsSpan(1, equals - 1), out int repeat))
                {
                    // Three numbers must follow the equals sign. A word such as x=3 or xa=3 has no
                    // whole number before the sign, fails the test above and becomes an option.
                    float[] step = [.. word[(equals + 1)..].Split(',').Select(text => float.Parse(text, CultureInfo.InvariantCulture))];
                    (Repeat, Step) = (repeat, new Vector3(step[0], step[1], step[2]));
                }
                else if (word.IndexOf('=') is var at and > 0)
                {
                    Options[word[..at]] = word[(at + 1)..];
                }
                else
                {
                    Names.Add(word);
                }
            }

            _numbers = [.. numbers];
        }

        public string Word { get; }

        /// <summary>Whether it belongs to a thing for hands, which is seen from all sides.</summary>
        public bool IsHeld { get; init; }

        public string Tone { get; } = "#FFFFFF";

        public int Repeat { get; } = 1;

        public Vector3 Step { get; }

        public Dictionary<string, string> Options { get; } = [];

        public List<string> Names { get; } = [];

        public int Count => _numbers.Length;

        public float this[int index] => index < _numbers.Length ? _numbers[index] : throw new InvalidDataException($"{_place}: '{Word}' has too few numbers.");

        /// <summary>A number that may be left out.</summary>
        public float Or(int index, float otherwise) => index < _numbers.Length ? _numbers[index] : otherwise;

        public float Option(string key, float otherwise) => Options.TryGetValue(key, out string? text) ? float.Parse(text, CultureInfo.InvariantCulture) : otherwise;

        /// <summary>
        /// PlaceAll calls this before it does anything else with a part.
        /// </summary>
        internal void Return() => TextLines.Return(_line.File, _line.Number);

        public InvalidDataException Fault(string message) => new($"{_place}: {message}");
    }
}
