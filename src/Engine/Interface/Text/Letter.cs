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

    /// <summary>Whether typing counts it: letters, spaces and pictures do, line ends don't.</summary>
    public readonly bool IsCounted => Kind != LetterKind.LineEnd;

    /// <summary>Whether there is a glyph to be seen.</summary>
    public readonly bool IsDrawn => Kind == LetterKind.Shown;

    internal float Advance, Kerning;
    internal LetterKind Kind;
    internal int Inline;
    internal bool IsStruck;
}
