/*
 * Checks how labels set their text: which glyphs exist, where lines break, what tags do and how a
 * long name is cut. Most tests read the label's Layout, which holds a Letter for what was set,
 * with its place, size and glyph. Small local functions boil it down to something that can be
 * compared.
 */
using Corvane.Engine.Input;
using Corvane.Engine.Interface;

namespace Corvane.Engine.Tests.Interface;

public class TextTests
{
    private const string Sentence = "You ran after that motorcycle? On foot? You’re either very brave or very bad at maths.";

    [Fact]
    public void What_stands_on_a_key_can_be_read()
    {
        using var game = new ScreenGame();
        IEnumerable<object> buttons = [.. Enum.GetValues<Key>().Cast<object>(), .. Enum.GetValues<PadButton>().Cast<object>(), PadAxis.LeftTrigger, PadAxis.RightTrigger];
        // Glyph 0 is what a font gives for a character it lacks. A space needs no picture and is
        // left out.
        Assert.All(buttons.Select(KeyNames.Of), name => Assert.DoesNotContain(name, letter => letter != ' ' && game.User.Fonts.Find(TextFace.Bold, letter).Glyph == 0));
    }

    /// <summary>
    /// The whole sentence is set at the start and only VisibleLetters grows, so a word never jumps
    /// to the next line halfway through. Half a second in, 30 to 55 of its 86 characters show;
    /// Finish lifts the limit.
    /// </summary>
    [Fact]
    public void No_word_changes_its_line_while_a_sentence_is_typed()
    {
        using var game = new ScreenGame();
        Label label = game.Canvas().AddText(TextStyle.Speech, Tone.Ink, "").Put(0f, 0f, 620f, 200f);
        label.Size = 34f;
        label.Wraps = true;
        Tween typing = label.Type(Sentence, 1f);
        float[] places = Places(label);
        Assert.Equal(3, label.Layout.LineCount);
        for (int i = 0; i < 30; i++)
        {
            game.Frames();
            Assert.Equal(places, Places(label));
        }

        Assert.InRange(label.VisibleLetters, 30, 55);
        typing.Finish();
        Assert.Equal(int.MaxValue, label.VisibleLetters);

        static float[] Places(Label label)
        {
            var places = new List<float>();
            foreach (Letter letter in label.Layout.Letters)
            {
                // Place and line go into one number; a change of line shifts it by far more than
                // the label is wide.
                places.Add(letter.X + letter.Baseline * 10000f);
            }

            return [.. places];
        }
    }

    /// <summary>
    /// Spaces count as letters, and so does a sprite: "with " and the picture make 6. An unknown
    /// tag like &lt;what&gt; counts with its brackets, which gives 21.
    /// </summary>
    [Theory]
    [InlineData("a<b>b</b>c", 3)]
    [InlineData("an <i>open tag runs on", 19)]
    [InlineData("1 < 2 and <what> ever", 21)]
    [InlineData("<color=#FF0000>red</color> <size=50%>small</size>", 9)]
    [InlineData("with <sprite name=\"Money\">", 6)]
    public void Known_tags_vanish_and_others_are_shown_as_typed(string text, int letters)
    {
        using var game = new ScreenGame();
        Assert.Equal(letters, game.Canvas().AddText(TextStyle.Body, Tone.Paper, text).LetterCount);
    }

    [Fact]
    public void What_content_lacks_is_told_once()
    {
        using var game = new ScreenGame();
        for (int i = 0; i < 3; i++)
        {
            // Reading the Layout has the text set at once, so the missing character is noticed.
            game.Canvas().AddText(TextStyle.Body, Tone.Paper, "far \u4E16 away").Layout.ToString();
            game.Canvas().AddLabel(TextStyle.Body, Tone.Paper, "NO_SUCH_KEY");
            game.Canvas().AddPicture("no-such-thing");
            game.Frames(3);
        }

        string[] told = [.. game.Host.Log.Lines.Select(line => line.Text).Where(text => text.Contains("[Interface]"))];
        // Three kinds of lack in three rounds make three lines, not nine.
        Assert.Equal(3, told.Length);
        Assert.Contains(told, text => text.Contains("U+4E16"));
    }

    [Fact]
    public void A_name_too_long_ends_in_dots_and_comes_back_with_more_room()
    {
        using var game = new ScreenGame();
        Label label = game.Canvas().AddText(TextStyle.Name, Tone.Paper, "The Society of Retired Harbour Masters").Put(0f, 0f, 200f, 40f);
        label.Shortens = true;
        int shown = Shown(label);
        Assert.InRange(shown, 8, 20);
        Assert.True(label.Layout.Width <= 200f);

        // Also where the room ends between two words.
        int dots = Last(label);
        // At all widths from 80 to 299 the last glyph drawn has to be the dots, wherever the cut
        // falls.
        for (label.Rectangle.Width = 80f; label.Rectangle.Width < 300f; label.Rectangle.Width += 3f)
        {
            Assert.Equal(dots, Last(label));
        }

        label.Rectangle.Width = 2000f;
        // The label keeps its full text. Shown doesn't count the spaces, hence the name without
        // them.
        Assert.Equal("TheSocietyofRetiredHarbourMasters".Length, Shown(label));

        static int Last(Label label)
        {
            int glyph = -1;
            foreach (Letter letter in label.Layout.Letters)
            {
                // Letters without size or not drawn are passed over, so what remains is the last
                // one that can be seen, or -1 if there is none.
                glyph = letter is { Size: > 0f, IsDrawn: true } ? letter.Glyph : glyph;
            }

            return glyph;
        }

        static int Shown(Label label)
        {
            int count = 0;
            foreach (Letter letter in label.Layout.Letters)
            {
                count += letter is { Size: > 0f, IsDrawn: true } ? 1 : 0;
            }

            return count;
        }
    }
}
