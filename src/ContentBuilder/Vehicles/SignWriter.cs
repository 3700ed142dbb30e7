using System.Numerics;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>Writes on vehicles as their owners do: with a broad brush, a little aslant, and a shadow under each letter.</summary>
internal static class SignWriter
{
    private const float Gap = 0.24f, Lean = 0.16f;

    /// <summary>Each letter as strokes through points, given as two digits: across from 0 to 4, up from 0 to 6. A letter is as wide as its farthest point.</summary>
    private static readonly Dictionary<char, string> s_letters = new()
    {
        ['A'] = "002640 1232", ['B'] = "000626352303 23312000", ['C'] = "361605011030", ['D'] = "00062635312000", ['E'] = "36060030 0323", ['F'] = "360600 0323", ['G'] = "3616050110303323",
        ['H'] = "0006 3036 0333", ['I'] = "0006", ['J'] = "3631201001", ['K'] = "0006 3603 1430", ['L'] = "060030", ['M'] = "0006224640", ['N'] = "00063036", ['O'] = "160501102031352616",
        ['P'] = "00062635342303", ['R'] = "00062635342303 1330", ['S'] = "3616051323312000", ['T'] = "0646 2620", ['U'] = "060110203136", ['V'] = "062046", ['W'] = "0610243046", ['Y'] = "062346 2320",
        ['Z'] = "06360030", ['0'] = "160501102031352616", ['1'] = "051610", ['2'] = "051626350030", ['4'] = "20260232", ['5'] = "36060424312000", ['8'] = "03063630000333", ['7'] = "063610", ['-'] = "1333", ['.'] = "0001", [','] = "0001", ['!'] = "0602 0001",
    };

    /// <summary>Writes in the middle of a painted side.</summary>
    /// <param name="y">How high the letters stand.</param>
    /// <param name="high">How high they are.</param>
    public static void Write(PaintedSide side, int layer, string text, float y, float high, string color, string shadow = "")
    {
        float unit = high / 6f, thick = unit * 1.25f, at = -Width(text) * unit / 2f;
        foreach (char letter in text)
        {
            foreach (string stroke in StrokesOf(letter).Split(' '))
            {
                for (int i = 0; i + 3 < stroke.Length; i += 2)
                {
                    Vector2 from = Point(stroke, i), to = Point(stroke, i + 2), more = Vector2.Normalize(to - from) * (thick * 0.5f);
                    if (shadow.Length > 0)
                    {
                        Vector2 below = new Vector2(0.7f, -0.7f) * unit;
                        side.Stroke(layer, shadow, from - more + below, to + more + below, thick);
                    }

                    side.Stroke(layer + 1, color, from - more, to + more, thick);
                }
            }

            at += WidthOf(letter) * unit;
        }

        Vector2 Point(string stroke, int i)
        {
            float up = stroke[i + 1] - '0';
            return new Vector2(at + (stroke[i] - '0' + up * Lean) * unit, y + up * unit);
        }
    }

    private static float Width(string text) => text.Sum(WidthOf) - Gap * 6f;

    private static float WidthOf(char letter) => (letter == ' ' ? 1.5f : StrokesOf(letter).Where(static sign => sign != ' ').Where(static (_, i) => i % 2 == 0).Max() - '0') + Gap * 6f;

    private static string StrokesOf(char letter) => letter == ' ' ? "" : s_letters.TryGetValue(letter, out string? strokes) ? strokes : throw new InvalidDataException($"Nobody has learned to write '{letter}' on a vehicle.");
}
