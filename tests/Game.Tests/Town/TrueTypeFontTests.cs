/*
 * Checks the font reader on the bold Inter font: outlines, advances, kerning and the refusal of
 * broken data. The parsed font is shared by the tests, which only read from it.
 */
using System.Numerics;
using Corvane.ContentBuilder.Fonts;
using Corvane.Engine.Text;

namespace Corvane.Game.Tests.Town;

public sealed class TrueTypeFontTests
{
    private static readonly TrueTypeFont s_font = InterFont.Load("Bold");

    [Theory]
    [InlineData('I', 1)]
    [InlineData('O', 2)]
    [InlineData('B', 3)]
    [InlineData('é', 2)]
    [InlineData(' ', 0)]
    public void Letters_have_the_lines_that_one_sees(char letter, int lines)
    {
        int glyph = s_font.Glyph(letter);

        // Glyph 0 is what a TrueType font shows for a missing character, so even the space needs
        // another one, though it has no outline.
        Assert.NotEqual(0, glyph);
        // Holes count as lines too: B has its outer edge and two holes, which makes 3.
        Assert.Equal(lines, s_font.Outline(glyph).Count);
        Assert.All(s_font.Outline(glyph).SelectMany(line => line), (Vector2 p) => Assert.True(p.X > -0.1f && p.X < s_font.Advance(glyph) + 0.1f && p.Y > -0.3f && p.Y < 1.1f));
    }

    [Fact]
    public void Letters_move_together_where_their_shapes_allow_it()
    {
        Assert.True(s_font.Kerning(s_font.Glyph('A'), s_font.Glyph('V')) < -0.01f);
        Assert.Equal(0f, s_font.Kerning(s_font.Glyph('H'), s_font.Glyph('H')));
        // The right side adds up single letters and so has no kerning, while AVAVA has four pairs
        // to tighten.
        Assert.True(s_font.Measure("AVAVA") < s_font.Measure("A") * 3 + s_font.Measure("V") * 2);
    }

    [Fact]
    public void What_is_no_font_or_ends_early_is_refused()
    {
        Assert.Throws<InvalidDataException>(() => new TrueTypeFont([1, 2, 3]));
        byte[] whole = InterFont.Read("Bold");
        Assert.Throws<InvalidDataException>(() => new TrueTypeFont(whole[..2000]));
    }
}
