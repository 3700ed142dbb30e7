/*
 * Checks how texts are filled with values and how they are looked up by key and language. The
 * lookup test writes small text files into a test game, reads them in the first language, then
 * switches and reads again.
 */
using Corvane.Engine.Localisation;

namespace Corvane.Engine.Tests.Localisation;

public class TextsTests
{
    /// <summary>
    /// The value 1500 is reached by number and Sari by name. What can't be matched stays as
    /// written, and an unknown number format falls back to the plain number.
    /// </summary>
    [Theory]
    [InlineData("Gold: {0}", "Gold: 1500")]
    [InlineData("Gold: {0:N0}", "Gold: 1,500")]
    [InlineData("{nameText} has {1}", "Sari has {1}")]
    [InlineData("{0:Q7}", "1500")]
    [InlineData("{", "{")]
    [InlineData("{} {0", "{} {0")]
    [InlineData("{9} {other}", "{9} {other}")]
    public void Formats_never_fail(string text, string expected) => Assert.Equal(expected, TextFormat.Fill(text, 1500, new TextValue("nameText", "Sari")));

    [Fact]
    public void Lookups_follow_the_language_and_tell_what_is_missing()
    {
        using var game = new TestGame();
        game.Author("texts/en/UI.json", """{ "PAY": "Pay {0}", "EMPTY": "" }""");
        game.Author("texts/id/UI/shop.json", """{ "PAY": "Bayar {0}" }""");
        game.Author("texts/id/UI/phone.json", """{ "CALL": "Telepon" }""");
        Texts texts = game.Host.Texts;
        Assert.Equal(("Pay {0}", "Pay 5"), (texts.Get("PAY"), texts.Get("PAY", values: [5])));
        string missing = texts.Get("CALL");
        Assert.StartsWith("No translation found", missing);
        Assert.Contains("Missing Entry", missing);
        Assert.True(Texts.IsMissing(missing, "CALL"));
        Assert.Equal("Call 5", texts.Get("CALL", values: [5], fallback: "Call {0}"));
        // An empty text counts as none, so the fallback is used.
        Assert.Equal("-", texts.Get("EMPTY", fallback: "-"));

        string? heard = null;
        texts.LanguageChanged += _ => heard = texts.Get("PAY", values: [5]);
        texts.SetLanguage(7);
        // There is no language 7, so nobody is told of a change.
        Assert.Null(heard);
        texts.SetLanguage(1);
        // The listener already got the new text, so the switch is done before it is told.
        Assert.Equal(("Bayar 5", "Telepon", false), (heard, texts.Get("CALL"), texts.Has("EMPTY")));
    }
}
