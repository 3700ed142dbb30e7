/*
 * Checks how talk files are read, from text to finished objects. The mistakes are fed in as short
 * rows behind a correct header, and the problems the reader reports are searched for text, line
 * and file. The other two tests read correct scenes with a reporter that fails at once, and
 * compare the parsed marks, views and texts piece by piece.
 */
using Corvane.Engine.Content;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Tests.Talk;

public sealed class TalkFileTests
{
    /// <summary>
    /// The only words the reader knows here, so that near misses such as "jokko" have something to
    /// be close to. The flag of a gesture says whether it can stay: "point" can't be held with ^^,
    /// "fold" could.
    /// </summary>
    private static readonly TalkWords s_words = new(
        new Dictionary<string, TalkPerson> { ["arga"] = new("arga", "arga", ["Arga"]), ["joko"] = new("joko", "joko", ["Joko"]) },
        new Dictionary<string, bool> { ["point"] = false, ["fold"] = true }, new HashSet<string> { "box", "letter" });

    [Theory]
    [InlineData(2, "nobody is called 'jokko'; is 'joko' meant", "jokko: Hi.\n= Hai.")]
    [InlineData(2, "the translation is missing", "arga: Hi.\njoko: Hi.\n= Hai.")]
    [InlineData(3, "the translation is missing", "arga: Hi.\n= Hai.\n>1: Hi.", 4)]
    [InlineData(2, "114 letters are too long; 110 fit", "arga: aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa\n= Hai.")]
    [InlineData(2, "there is no gesture 'pint'; is 'point' meant", "arga ^pint: *Hi*.\n= *Hai*.")]
    [InlineData(2, "there is no thing for hands 'lettr'; is 'letter' meant", "arga @lettr: Hi.\n= Hai.")]
    [InlineData(2, "there is no thing for hands 'boxx'", ". arga:calm^fold@boxx: He holds it.")]
    [InlineData(2, "needs a *stressed* word", "arga ^point: Hi.\n= Hai.")]
    [InlineData(2, "'point' passes and can't stay", "arga ^^point: *Hi*.\n= *Hai*.")]
    [InlineData(2, "there is no shot 'far'", "arga #far: Hi.\n= Hai.")]
    [InlineData(2, "a view is", "view far 1,2 3,4,5 40")]
    [InlineData(2, "a set is", "set stages/bus 1,2,3")]
    [InlineData(2, "elsewhere is", "afar stages/home")]
    [InlineData(3, "only one of the languages has a *stressed* word", "arga: *Hi*.\n= Hai.")]
    [InlineData(2, "a * has no partner", "arga: *Hi.\n= *Hai*.")]
    [InlineData(2, "'jack +3' is no effect", ">1 jack +3: Hi.\n= Hai.")]
    [InlineData(3, "this translates nothing", "wide all of them\n= Hai.")]
    [InlineData(2, "texts stand in quotes", "do CallAction \"a\": b")]
    public void Mistakes_are_told_with_their_line(int line, string expected, string rows, int secondLine = 0)
    {
        var told = new List<ContentProblem>();
        new TalkReader(s_words, told.Add).Read("scene a M01 \"here\" morning\n" + rows, "talks/a.txt");
        // One fitting problem is enough, as a single mistake may lead to others being reported
        // too.
        Assert.Contains(told, problem => problem.Text.Contains(expected) && (problem.Line == line || problem.Line == secondLine) && problem.File == "talks/a.txt");
    }

    [Fact]
    public void A_line_keeps_its_marks_and_its_pace()
    {
        TalkScript talk = Assert.Single(new TalkReader(s_words, problem => Assert.Fail(problem.ToString())).Read(
            """
            # after M04
            # flag !late
            # a remark for people
            scene a M01 "here, at the gate" morning
            view far 1,2,3 4,5.5,6 40 7,8,9 2 without=joko,arga
            afar stages/home 1,2,3 90
            people joko~:worry@box _ arga:calm
            2 joko stern ^point @letter >arga.chest arga:surprise^fold ! + #far: No. | You *again?* || Well.
            = Nggak. | Lo *lagi?* || Ya udah.
            """, "a.txt"));
        // The exclamation mark isn't part of the flag's name but sets the last value to true. The
        // plain remark between the header lines leaves no condition.
        Assert.Equal([new TalkCondition(TalkConditionKind.After, "M04"), new TalkCondition(TalkConditionKind.Flag, "late", true)], talk.Conditions);
        // The tilde becomes the true after the name, and the underscore keeps an empty place as
        // null, so the people after it don't move up.
        Assert.Equal([new PersonMark("joko", true, "worry", "", "box"), null, new PersonMark("arga", Face: "calm")], talk.People);
        Assert.Equal(new TalkView(new(1f, 2f, 3f), new(4f, 5.5f, 6f), 40f, new(7f, 8f, 9f), 2f, "joko,arga"), talk.Views["far"]);
        // Only "afar" is written in the scene, so the set stays null.
        Assert.Equal((null, new TalkSet("stages/home", new(1f, 2f, 3f), 90f)), (talk.Set, talk.Afar));
        TalkRow row = Assert.Single(talk.Rows);
        // The leading 2, the "!", the "+" and the "#far" of the row, in this order.
        Assert.Equal((2, true, true, "far"), (row.Only, row.IsTurn, row.KeepsShot, row.Shot));
        Assert.Equal(new PersonMark("joko", false, "stern", "point", "letter", "arga.chest"), row.Speaker);
        Assert.Equal(new PersonMark("arga", false, "surprise", "fold"), Assert.Single(row.Others));
        Assert.Equal("No. You again? Well.", row.Texts[0].Text);
        Assert.Equal("again?", row.Texts[0].Text[row.Texts[0].Stresses[0]]);
        // Positions count in the text without its marks: "No. " has four letters, so the first bar
        // falls at 4, and "You again? " has eleven more, so the double bar falls at 15. It counts
        // as a thought and also gives the cut.
        Assert.Equal([4, 15], row.Texts[0].Thoughts);
        Assert.Equal(15, row.Texts[0].Cut);
        // A slash with spaces round it breaks the line, while the one inside "and/or" stays.
        Assert.Equal("Tea is hot,\nand/or new.", SpokenText.Read("Tea is hot, / and/or new.").Text);
    }

    [Fact]
    public void What_is_read_in_the_picture_may_need_no_words_and_may_show_a_face_meanwhile()
    {
        // The colon in "joko:worry" has no space after it and doesn't end the head of the row. The
        // one after "#close" does, and the later one in "CLOSED: TODAY" belongs to the text.
        TalkScript talk = Assert.Single(new TalkReader(s_words, problem => Assert.Fail(problem.ToString())).Read(
            "scene a M01 \"here\" morning\ntext board left joko:worry>box #close: CLOSED: TODAY\n= TUTUP\ntext agenda", "a.txt"));
        // Without a colon there is nothing to say, so the row has no texts and needs no
        // translation.
        Assert.Equal(("agenda", TalkRowKind.Text, 0), (talk.Rows[1].Who, talk.Rows[1].Kind, talk.Rows[1].Texts.Length));
        TalkRow row = talk.Rows[0];
        Assert.Equal(("board left", "close", "CLOSED: TODAY"), (row.Who, row.Shot, row.Texts[0].Text));
        Assert.Equal(new PersonMark("joko", false, "worry", Look: "box"), Assert.Single(row.Others));
    }
}
