/*
 * Keeps glyph numbers, advances and kerning of one TrueType font, so that the font is asked only
 * once for each character, glyph or pair. Measures are shares of the em size, and the caller
 * multiplies them by it. Where a lighter font is given, advances and kerning are those of a
 * heavier, narrower lettering instead of the font's own. The dictionaries fill while being read,
 * without a lock, so a look-up can also write.
 */
using Corvane.Engine.Text;

namespace Corvane.Engine.Interface;

/// <summary>The measures of one typeface, in shares of its size, ready for quick reading.</summary>
public sealed class FontFace
{
    /// <summary>How far lettering goes beyond the bold weight, and how narrow it is then.</summary>
    public const float LetteringWeight = 0.95f;
    public const float LetteringWidth = 0.80f;

    private const int QuickCharacters = 0x250;

    private readonly TrueTypeFont _font;
    private readonly TrueTypeFont? _lighter;
    private readonly int[] _quickGlyphs = new int[QuickCharacters];
    private readonly Dictionary<int, int> _glyphs = [];
    private readonly Dictionary<int, float> _advances = [];
    private readonly Dictionary<long, float> _kerning = [];

    internal FontFace(TextFace kind, TrueTypeFont font, TrueTypeFont? lighter = null)
    {
        Kind = kind;
        _font = font;
        _lighter = lighter;
        // Icons take a fixed share; other faces take the font's own height of capitals.
        CapitalHeight = kind == TextFace.Icons ? 0.727f : font.CapHeight;
        for (int i = 0; i < QuickCharacters; i++)
        {
            _quickGlyphs[i] = font.Glyph(i);
        }
    }

    public TextFace Kind { get; }

    public TrueTypeFont Font => _font;

    /// <summary>The weight that lettering pushes off from.</summary>
    public TrueTypeFont? Lighter => _lighter;

    public float CapitalHeight { get; }

    /// <summary>The glyph of a character, 0 where there is none.</summary>
    public int Glyph(int character)
    {
        // As uint a negative number becomes huge, so one comparison keeps both ends of the table.
        if ((uint)character < QuickCharacters)
        {
            return _quickGlyphs[character];
        }

        if (!_glyphs.TryGetValue(character, out int glyph))
        {
            glyph = _font.Glyph(character);
            _glyphs.Add(character, glyph);
        }

        return glyph;
    }

    public float Advance(int glyph)
    {
        if (!_advances.TryGetValue(glyph, out float advance))
        {
            advance = _font.Advance(glyph);
            if (_lighter != null)
            {
                // The step from the lighter to the bold advance is carried on by 0.95 of itself,
                // then narrowed: 0.60 bold and 0.55 regular give (0.60 + 0.95 * 0.05) * 0.80 =
                // 0.518.
                advance = (advance + LetteringWeight * (advance - _lighter.Advance(glyph))) * LetteringWidth;
            }

            _advances.Add(glyph, advance);
        }

        return advance;
    }

    public float Kerning(int left, int right)
    {
        if (Kind == TextFace.Icons)
        {
            return 0f;
        }

        // Left fills the upper 32 bits and right the lower; the cast to uint keeps a sign from
        // spilling into the left half.
        long pair = ((long)left << 32) | (uint)right;
        if (!_kerning.TryGetValue(pair, out float kerning))
        {
            kerning = _font.Kerning(left, right) * (_lighter != null ? LetteringWidth : 1f);
            _kerning.Add(pair, kerning);
        }

        return kerning;
    }
}
