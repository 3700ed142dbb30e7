/*
 * Checks how a cast file is read: what is said about broken lines, how a face is summed up, and
 * whether the real cast's clothes stand out from skin. The first two tests write short texts to a
 * temporary file, which Read parses with one known pose and one known mark. The last reads the
 * game's own data and compares colours by hue.
 */
using System.Numerics;
using Corvane.ContentBuilder.People;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Tests.People;

public sealed class CastFileTests : IDisposable
{
    private const string Arga = "person arga \"Arga\"\nbody man 1.75 skin CC8F62\n";

    private readonly string _file = Path.GetTempFileName();

    public void Dispose() => File.Delete(_file);

    private CastFile Read(string text)
    {
        File.WriteAllText(_file, text);
        // Only "rest" and "wing" are known here, which is what makes "dance" and "lion" mistakes.
        return new CastFile(_file, new HashSet<string> { "rest" }, new HashSet<string> { "wing" });
    }

    [Theory]
    [InlineData(Arga + "wear teee F1ECE4", 3, "teee")]
    [InlineData(Arga + "wear tee F1ECE4 | jacket loong", 3, "loong")]
    [InlineData(Arga + "wear tee F1ECE4 mark=lion", 3, "lion")]
    [InlineData(Arga + "wear tee F1ECE4 print=zebra", 3, "zebra")]
    [InlineData(Arga + "wear tee F1ECE4 pocket=2", 3, "pocket")]
    [InlineData(Arga + "hair mohawk 26202A", 3, "mohawk")]
    [InlineData(Arga + "face shape potato", 3, "potato")]
    [InlineData(Arga + "face beauty 1", 3, "beauty")]
    [InlineData(Arga + "face nose big", 3, "big")]
    [InlineData(Arga + "face nose", 3, "nose")]
    [InlineData(Arga + "pose dance", 3, "dance")]
    [InlineData(Arga + "wear gang nobody 1", 3, "nobody")]
    [InlineData("person arga\nbody man 1.75", 1, "name")]
    [InlineData("# nobody yet\nbody man 1.75", 2, "body")]
    [InlineData("gang x \"X\" C8323C wing\nwear tee\n" + Arga + "wear gang x 2", 5, "suit 2")]
    public void A_broken_line_is_named_with_its_number(string text, int line, string word)
    {
        string message = Assert.Throws<BrokenLineException>(() => Read(text)).Message;
        Assert.Contains($"({line}):", message);
        Assert.Contains(word, message);
    }

    [Fact]
    public void A_shape_and_the_sliders_behind_it_add_up()
    {
        Face face = Read(Arga + "face shape square jaw -.4 fold 2 look laugh").People[0].Face;
        // The square shape brings 1 to the jaw and the slider adds -0.4, which leaves 0.6. What
        // neither names stays 0.
        Assert.Equal(0.6f, face["jaw"], 0.001f);
        Assert.Equal(2f, face["fold"]);
        Assert.Equal(0f, face["nose"]);
        Assert.Equal(Expression.Laugh, face.Look);
    }

    [Fact]
    public void Nobody_of_the_town_looks_bare_in_what_he_wears()
    {
        // The cosine of about 5 degrees between two colours taken as directions.
        const float Alike = 0.996f;
        string content = Path.Combine(ContentFolder.Find(), "data");
        // "clip stand_" has 11 characters, so a line that starts with "clip stand_rest " yields
        // "rest".
        HashSet<string> poses = [.. File.ReadLines(Path.Combine(content, "clips", "standing.txt")).Where(line => line.StartsWith("clip stand_", StringComparison.Ordinal)).Select(line => line[11..].Split(' ')[0])];
        var cast = new CastFile(Path.Combine(content, "people", "cast.txt"), poses, Mark.ReadAll(Path.Combine(content, "people", "marks.txt")).Keys.ToHashSet());
        // Unit length takes the brightness out, so the dot product further down compares hue
        // alone.
        Vector3[] skins = [.. cast.Pools["skin"].Select(skin => Vector3.Normalize(Color.Parse(skin).Rgb))];

        // The same hue, only lighter or darker, is skin to whoever looks from across a shop. Pale cloth is cloth.
        string[] bare = [.. new[] { "bright", "mid" }.SelectMany(pool => cast.Pools[pool])
            .Where(color => Color.Parse(color) is var cloth && cloth.B < 0.7f * cloth.R && Array.Exists(skins, skin => Vector3.Dot(skin, Vector3.Normalize(cloth.Rgb)) > Alike))];
        Assert.Empty(bare);
    }
}
