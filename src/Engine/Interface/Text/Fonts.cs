using Corvane.Engine.Text;

namespace Corvane.Engine.Interface;

/// <summary>All typefaces of the game. What is measured here is what is drawn.</summary>
public sealed class Fonts
{
    private readonly FontFace[] _faces;
    private readonly Dictionary<string, int> _icons = [];
    private readonly Dictionary<string, int> _signs = [];

    /// <summary>Reads the built font files.</summary>
    public Fonts(string folder)
    {
        var regular = Read("Inter-Regular.ttf");
        var bold = Read("Inter-Bold.ttf");
        _faces =
        [
            new FontFace(TextFace.Regular, regular),
            new FontFace(TextFace.Medium, Read("Inter-Medium.ttf")),
            new FontFace(TextFace.SemiBold, Read("Inter-SemiBold.ttf")),
            new FontFace(TextFace.Bold, bold),
            new FontFace(TextFace.Lettering, bold, regular),
            new FontFace(TextFace.Icons, Read("icons.ttf")),
        ];

        ReadNumbers("icons.txt", _icons);
        ReadNumbers("signs.txt", _signs);

        void ReadNumbers(string file, Dictionary<string, int> into)
        {
            foreach (string line in File.ReadLines(Path.Combine(folder, file)))
            {
                int space = line.IndexOf(' ');
                into.Add(line[..space], int.Parse(line.AsSpan(space + 1)));
            }
        }

        TrueTypeFont Read(string file) => new(File.ReadAllBytes(Path.Combine(folder, file)));
    }

    /// <summary>Told of each character that no font can draw and each picture that is not there.</summary>
    public Action<string>? Missing { get; set; }

    public FontFace this[TextFace face] => _faces[(int)face];

    /// <summary>The glyph of an icon by its name in the icon font, 0 where there is none.</summary>
    public int Icon(string name) => _icons.GetValueOrDefault(name);

    public IReadOnlyDictionary<string, int> Icons => _icons;

    /// <summary>The number of a drawn sign, 0 where there is none.</summary>
    public int Sign(string name) => _signs.GetValueOrDefault(name);

    public IReadOnlyDictionary<string, int> Signs => _signs;

    /// <summary>Finds who can draw a character: the wanted face, else another one. Glyph 0 means nobody.</summary>
    public (TextFace Face, int Glyph) Find(TextFace wanted, int character)
    {
        int glyph = _faces[(int)wanted].Glyph(character);
        if (glyph != 0)
        {
            return (wanted, glyph);
        }

        TextFace other = wanted == TextFace.Icons ? TextFace.Bold : TextFace.Icons;
        return (other, _faces[(int)other].Glyph(character));
    }
}
