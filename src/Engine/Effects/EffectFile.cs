/*
 * Turns a text of colours, pictures and effects into lookups that the rest can use. Read goes
 * through it once, line by line, and leaves the words of the current line in fields; the readers
 * share these and move through them with Word, so the order of their calls is the order of the
 * words. Colours and pictures are looked up at once and must stand above the lines that use them.
 * The targets of 'land' are looked up after the last line, and so may stand further down. Fault
 * adds the file and the current line to a message.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Effects;

/// <summary>Reads the pictures and recipes of all effects.</summary>
public sealed class EffectFile
{
    /// <summary>Pictures on one side of the map.</summary>
    public const int CellsAcross = 8;

    public const string Path = "effects/effects.txt";

    /// <summary>The picture that fills its whole cell: the sides of boxes.</summary>
    private const string Full = "block";

    /// <summary>
    /// A name that comes again replaces the colour for the lines below it; lines above have already
    /// taken their value.
    /// </summary>
    private readonly Dictionary<string, Color> _colors = [];
    /// <summary>
    /// Its count is also the number of the next picture, from 0 to 63, so nothing may be removed
    /// while reading.
    /// </summary>
    private readonly Dictionary<string, EffectShape> _shapes = [];
    /// <summary>
    /// What 'land' asked for, kept until the whole text is read. The line number goes along so that
    /// a fault can still point to the right place.
    /// </summary>
    private readonly List<(EffectRecipe Recipe, EffectLine Line, string Name, int Number)> _landings = [];
    private readonly string _file;
    private string[] _words = [];
    /// <summary>
    /// The line counts from 1. The other is the index of the word that Word hands out next.
    /// </summary>
    private int _line, _at;

    private EffectFile(string file) => _file = file;

    public IReadOnlyCollection<EffectShape> Shapes => _shapes.Values;

    public Dictionary<string, EffectRecipe> Effects { get; } = [];

    public static EffectFile Read(string path, string name = Path)
    {
        // The name appears in faults; the text itself is opened by its path.
        var file = new EffectFile(name);
        EffectRecipe? effect = null;
        foreach (string text in File.ReadLines(path))
        {
            file._line++;
            file._words = text.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
            // Word 0 has chosen the reader or names the picture, so reading goes on behind it.
            file._at = 1;
            // Empty entries are dropped, so a blank line has no words; that must be asked before
            // the first letter is looked at. A '#' starts a remark just at the beginning of a
            // line.
            if (file._words.Length == 0 || file._words[0][0] == '#')
            {
                continue;
            }

            switch (file._words[0])
            {
                case "colour":
                    file.ReadColors();
                    break;
                case "shape":
                    file.ReadShape();
                    break;
                case "effect":
                    effect = file.ReadEffect();
                    break;
                // Any other first word counts as a picture, and the line goes to the effect begun
                // last.
                default:
                    (effect ?? throw file.Fault("this line belongs to no effect")).Lines.Add(file.ReadLine(effect));
                    break;
            }
        }

        foreach ((EffectRecipe recipe, EffectLine line, string landing, int number) in file._landings)
        {
            // Set back, so that a fault names the line with the 'land' and not the end of the
            // text.
            file._line = number;
            // The search stays within the same effect and takes the first line of that name.
            line.LandsAs = recipe.Lines.Find(other => other.Name == landing) ?? throw file.Fault($"effect {recipe.Name} has no line named '{landing}'");
        }

        return file;
    }

    private bool HasMore => _at < _words.Length;

    private void ReadColors()
    {
        // Names and values take turns, so one line can hold several colours.
        while (HasMore)
        {
            string name = Word();
            _colors[name] = Color.TryParse(Word(), out Color color) ? color : throw Fault($"'{name}' has no colour like RRGGBB");
        }
    }

    private void ReadShape()
    {
        string name = Word();
        if (_shapes.Count == CellsAcross * CellsAcross)
        {
            throw Fault("the map of pictures is full");
        }

        // The radius is the word behind 'hollow', and 0 if there is none. The words from the third
        // on go to the picture unread, 'hollow' among them.
        int hollow = Array.IndexOf(_words, "hollow");
        float radius = hollow > 0 && hollow + 1 < _words.Length ? float.Parse(_words[hollow + 1], CultureInfo.InvariantCulture) : 0f;
        if (!_shapes.TryAdd(name, new EffectShape(name, _shapes.Count, _words[2..], _line, radius)))
        {
            throw Fault($"there are two pictures '{name}'");
        }
    }

    private EffectRecipe ReadEffect()
    {
        var effect = new EffectRecipe(Word());
        while (HasMore)
        {
            switch (Word())
            {
                case "loop":
                    effect.IsLoop = true;
                    break;
                case "on":
                    effect.IsOnHead = Word() == "head" ? true : throw Fault("effects can only hang 'on head'");
                    break;
                case "outline":
                    Color color = ReadColor();
                    // The strength of the outline is a word of its own behind the colour, and
                    // takes the place of the colour's alpha.
                    effect.Outline = color.WithAlpha(Number());
                    break;
                default:
                    // Word has already moved on, so the unknown word lies one back.
                    throw Fault($"'{_words[_at - 1]}' says nothing about an effect");
            }
        }

        return Effects.TryAdd(effect.Name, effect) ? effect : throw Fault($"there are two effects '{effect.Name}'");
    }

    private EffectLine ReadLine(EffectRecipe effect)
    {
        // A '-' stands for the full picture, which has to be among the shapes like any other.
        string picture = _words[0] == "-" ? Full : _words[0];
        EffectShape shape = _shapes.GetValueOrDefault(picture) ?? throw Fault($"there is no picture '{picture}'");
        var line = new EffectLine { Cell = shape.Cell, Hollow = shape.Hollow };

        while (HasMore)
        {
            string word = Word();
            if (word == "land")
            {
                // Just noted here, since the line it names may not have been read yet.
                _landings.Add((effect, line, Word(), _line));
                continue;
            }

            // The first reader that knows the word also takes the numbers behind it, and the
            // others aren't asked. A reader that returns false must not have taken a word, or the
            // next one would start at the wrong place.
            if (!ReadCount(line, word) && !ReadPlace(line, word) && !ReadMovement(line, word) && !ReadForm(line, word) && !ReadPaint(line, word))
            {
                throw Fault($"nobody knows the word '{word}'");
            }
        }

        return line;
    }

    /// <summary>
    /// These words carry their number in themselves: 'x12' sets a count of 12, '30/s' a stream by
    /// time, '2.5/m' one by distance. A count with a fraction is cut, so 'x2.7' gives 2.
    /// </summary>
    private bool ReadCount(EffectLine line, string word)
    {
        bool IsNumber(string text, out float value) => float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out value);
        if (word[0] == 'x' && IsNumber(word[1..], out float count))
        {
            line.Count = (int)count;
        }
        else if (word.EndsWith("/s", StringComparison.Ordinal) && IsNumber(word[..^2], out float second))
        {
            line.PerSecond = second;
        }
        else if (word.EndsWith("/m", StringComparison.Ordinal) && IsNumber(word[..^2], out float metre))
        {
            line.PerMetre = metre;
        }
        else
        {
            return false;
        }

        return true;
    }

    private bool ReadPlace(EffectLine line, string word)
    {
        switch (word)
        {
            case "real": line.IsReal = true; break;
            case "at": line.Start = Number(); break;
            case "for": line.Duration = Number(); break;
            case "life": line.Life = Value(); break;
            case "up": line.Up = Number(); break;
            case "off": line.Offset = Vector(); break;
            case "ground": line.IsOnGround = true; break;
            case "roof": line.StopsAtRoofs = true; break;
            case "stick": line.Sticks = true; break;
            case "near": line.Nearer = Number(); break;
            case "name": line.Name = Word(); break;
            case "from":
                string source = Word();
                line.Source = Enum.TryParse(source, true, out EffectSource known) ? known : throw Fault($"nothing comes from '{source}'");
                // The source decides how many numbers follow: three for a camera or box, two for a
                // column, one for a ring or disc, none for the rest.
                line.SourceSize = known switch
                {
                    EffectSource.Camera or EffectSource.Box => Vector(),
                    EffectSource.Column => new Vector3(Number(), Number(), 0f),
                    EffectSource.Ring or EffectSource.Disc => new Vector3(Number(), 0f, 0f),
                    _ => Vector3.Zero,
                };
                break;
            default: return false;
        }

        return true;
    }

    private bool ReadMovement(EffectLine line, string word)
    {
        switch (word)
        {
            case "go": line.Way = Vector(); break;
            case "cone": line.Cone = Number(); break;
            case "out": line.Outward = Number(); break;
            case "speed": line.Speed = Value(); break;
            case "world": line.IsInWorldAxes = true; break;
            case "fall": line.Fall = Number(); break;
            case "drag": line.Drag = Number(); break;
            // The first number is how far it swings, the second how often in a second; arguments
            // are read from left to right.
            case "sway": line.Sway = new Vector2(Number(), Number()); break;
            case "swirl": line.Swirl = Number(); break;
            case "bounce": line.Bounce = Number(); break;
            case "turn": line.Turn = Value(); break;
            case "spin": line.Spin = Value(); break;
            default: return false;
        }

        return true;
    }

    private bool ReadForm(EffectLine line, string word)
    {
        switch (word)
        {
            case "size": line.Size = Value(); break;
            case "long": line.Long = Value(); break;
            case "vary": line.Variety = Value(); break;
            case "pulse": line.Pulse = new Vector2(Number(), Number()); break;
            case "along": line.Facing = EffectFacing.Along; break;
            case "side": line.Facing = EffectFacing.Side; break;
            case "upright": line.Facing = EffectFacing.Upright; break;
            case "flat": line.Facing = EffectFacing.Flat; break;
            case "tumble": line.Facing = EffectFacing.Tumble; break;
            case "wall": (line.Facing, line.WallTurn) = (EffectFacing.Wall, Number()); break;
            case "solid": (line.Facing, line.Box) = (EffectFacing.Solid, Vector()); break;
            case "trail": line.Trail = Number(); break;
            case "streamer": line.Streamer = new Vector4(Number(), Number(), Number(), Number()); break;
            case "flare": line.Flare = Number(); break;
            default: return false;
        }

        return true;
    }

    private bool ReadPaint(EffectLine line, string word)
    {
        switch (word)
        {
            case "paint": line.Paint = ReadColor(); break;
            case "or": line.OtherPaint = ReadColor(); break;
            case "core": line.Core = ReadColor(); break;
            // The width may be left out, so the next word is looked at without being taken. If it
            // reads as a number it is the width; if it is a word such as 'fade' it stays for the
            // next round, and the width is 0.05.
            case "rim": (line.Rim, line.RimWidth) = (ReadColor(), HasMore && Course.TryParse(_words[_at], out _) ? Number() : 0.05f); break;
            case "join": (line.Join, line.JoinWidth) = (ReadColor(), Number()); break;
            case "gone": line.Gone = Value(); break;
            case "fade": line.Fade = Value(); break;
            case "glow": line.Glow = Number(); break;
            case "soft": line.Soft = Number(); break;
            case "blink": line.Blink = Number(); break;
            case "lit": line.IsLit = true; break;
            case "light": line.IsLight = true; break;
            default: return false;
        }

        return true;
    }

    /// <summary>
    /// Without a further word, the last one of the line is the one that lacks something, and the
    /// fault names it.
    /// </summary>
    private string Word() => HasMore ? _words[_at++] : throw Fault($"something is missing behind '{_words[^1]}'");

    private Course Value()
    {
        string word = Word();
        return Course.TryParse(word, out Course value) ? value : throw Fault($"'{word}' is no number");
    }

    /// <summary>
    /// Takes the same forms as Value but keeps the beginning: '2..5' gives 2 and '3&gt;1' gives 3.
    /// </summary>
    private float Number() => Value().At(0f, 0f);

    private Vector3 Vector() => new(Number(), Number(), Number());

    private Color ReadColor()
    {
        string word = Word();
        // 'tint' gives a marker that is swapped for the effect's own colour when it is drawn. A
        // name from the text goes before a colour code.
        return word == "tint" ? EffectLine.Tint
            : _colors.TryGetValue(word, out Color known) || Color.TryParse(word, out known) ? known
            : throw Fault($"there is no colour '{word}'");
    }

    /// <summary>
    /// Returns the exception instead of throwing it, so that 'throw' can stand inside an expression
    /// at the caller.
    /// </summary>
    private ContentException Fault(string text) => new(_file, _line, text);
}
