namespace Corvane.Engine.Interface;

/// <summary>A placed letter: its glyph, its place from the upper left of the text (y of the baseline downwards), and how it looks.</summary>
public struct Letter
{
    public TextFace Face;
    public int Glyph;
    public float Size;
    public float X, Baseline;

    /// <summary>A colour of its own, packed; 0 takes the text's.</summary>
    public uint Color;
    public bool IsSlanted;

    internal float Advance, Kerning;
    internal LetterKind Kind;
    internal int Inline;
    internal bool IsStruck;
}
