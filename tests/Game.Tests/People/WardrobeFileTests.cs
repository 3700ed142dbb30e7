/*
 * Checks how a wardrobe text is read against a small fixed cast. Read writes both texts to the two
 * temporary files and builds the reader from them; the tests then look at the items it made or at
 * the message of the exception it threw. The test framework makes a new instance for each case, so
 * no case sees another's files, and Dispose deletes the pair afterwards.
 */
using Corvane.ContentBuilder.People;

namespace Corvane.Game.Tests.People;

public sealed class WardrobeFileTests : IDisposable
{
    private readonly string _cast = Path.GetTempFileName(), _wardrobe = Path.GetTempFileName();

    public void Dispose()
    {
        File.Delete(_cast);
        File.Delete(_wardrobe);
    }

    private WardrobeFile Read(string text)
    {
        File.WriteAllText(_cast, """
            person sinta "Sinta"
            gang strays "The Strays" 6C8B4E tooth
            wear tee 4A4A44 | jeans 5A6478 | boots 5A3A22
            wear tank 6C8B4E | shorts 5A5648 | headband 3A3A30 | sandals 5A3A22
            """);
        File.WriteAllText(_wardrobe, text);
        return new WardrobeFile(_wardrobe, new CastFile(_cast, new HashSet<string> { "rest" }, new HashSet<string> { "tooth" }));
    }

    [Fact]
    public void Suits_of_a_gang_come_apart_for_men_and_for_women()
    {
        WardrobeFile wardrobe = Read("leaders sinta\ngangs strays\nset strays strays strays strays strays");
        // Of the two wear lines in the cast the first dresses the men and the second the women.
        // The first has no headband, so its names join to nothing and two blanks stand after
        // "Hair:".
        Assert.Equal(
            ["Hair:  / headband", "Top: tee / tank", "Bottom: jeans / shorts", "Shoes: boots / sandals"],
            wardrobe.Items.Select(item => $"{item.Part}: {Names(item.Wear)} / {Names(item.WomensWear)}"));
        Assert.All(wardrobe.Items, item => Assert.Equal("strays", item.Id));

        static string Names(List<Garment> wear) => string.Join(' ', wear.Select(garment => garment.Name));
    }

    [Theory]
    [InlineData("gangs nobody", 1, "nobody")]
    [InlineData("leaders joko", 1, "joko")]
    [InlineData("top red tee C8323C\nset a own red own blue", 2, "shoes 'blue'")]
    [InlineData("hair quiff mohawk 26202A", 1, "style")]
    [InlineData("top red teee C8323C", 1, "teee")]
    public void A_broken_line_is_named_with_its_number(string text, int line, string word)
    {
        string message = Assert.Throws<BrokenLineException>(() => Read(text)).Message;
        Assert.Contains($"({line}):", message);
        Assert.Contains(word, message);
    }
}
