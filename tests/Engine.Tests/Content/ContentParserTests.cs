/*
 * Parses short texts with ContentParser.Parse and checks the values, the line each one remembers,
 * and the ContentProblem carried by the exception when a text is wrong. The good text mixes every
 * leniency in one go, while the bad ones hold one mistake each.
 */
using Corvane.Engine.Content;

namespace Corvane.Engine.Tests.Content;

public class ContentParserTests
{
    [Fact]
    public void Comments_and_last_commas_are_fine_and_lines_are_kept()
    {
        ContentValue value = ContentParser.Parse("""
            // the harbour
            { "name": "Kran\u0041 \"tua\"\n", /* two
              lines */ "at": [1, -2.5e1, 3,],
              "on": true, "off": null, }
            """, "harbour.json");
        Assert.Equal("KranA \"tua\"\n", value.TextOf("name"));
        Assert.Equal([1.0, -25.0, 3.0], value["at"]!.Items.Select(item => item.Number));
        Assert.Equal((2, 3, 4), (value.Line, value["at"]!.Line, value["off"]!.Line));
    }

    [Theory]
    [InlineData("{ \"a\": 1,\n \"a\": 2 }", 2, "given twice")]
    [InlineData("{ \"a\": 1\n \"b\": 2 }", 2, "','")]
    [InlineData("{ \"a\" 1 }", 1, "':'")]
    [InlineData("[1, 2", 1, "','")]
    [InlineData("[\n\n\"open", 3, "closing quote")]
    [InlineData("[1] x", 1, "after the end")]
    [InlineData("{ \"a\": yes }", 1, "'yes' is no value")]
    [InlineData("{ \"a\": 1.2.3 }", 1, "no number")]
    [InlineData("/* ", 1, "comment")]
    [InlineData("\"\\q\"", 1, "means nothing")]
    [InlineData("", 1, "ends")]
    public void A_mistake_is_told_with_its_line(string text, int line, string about)
    {
        ContentProblem problem = Assert.Throws<ContentException>(() => ContentParser.Parse(text, "bad.json")).Problem;
        Assert.Equal(("bad.json", line), (problem.File, problem.Line));
        Assert.Contains(about, problem.Text);
    }

    /// <summary>
    /// A stack overflow can't be caught in .NET and would end the whole test run, so the parser has
    /// to give up at some depth by itself.
    /// </summary>
    [Fact]
    public void Endless_nesting_is_a_mistake_and_no_crash() =>
        Assert.Throws<ContentException>(() => ContentParser.Parse(new string('[', 100_000), "deep.json"));
}
