/*
 * Checks that ContentCheck finds mistakes in content and tells them with file and line. The
 * constructor writes a small world to a temporary folder: a scene, a prop, a record of goods and
 * texts in two languages. Mooring and ShipGoods are the classes which that content names, and
 * their attributes and Check method set the rules that the tests break. Check runs the whole check
 * and gives the problems as text.
 */
using Corvane.ContentBuilder.Checking;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Tests.Content;

public sealed class ContentCheckTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-check-").FullName;

    public ContentCheckTests()
    {
        Write("scenes/Pier.json", """
            { "objects": [
              { "name": "Boat", "components": [
                { "is": "Mooring",
                  "rope": "goods/rope" } ] },
              { "from": "props/buoy", "set": { "Mooring.rope": "goods/rope" } } ] }
            """);
        // Mooring lacks its rope here on purpose. The scene sets one for its own buoy, but the
        // prop itself is still told, and that is the one problem the untouched folder has.
        Write("props/buoy.json", """{ "name": "Buoy", "components": [ { "is": "Mooring" } ], "children": [ { "name": "Bell" } ] }""");
        Write("goods/rope.json", """{ "is": "ShipGoods", "id": "rope", "title": "ROPE" }""");
        Write("texts/en/UI.json", "{\n\"ROPE\": \"Rope, {0} m\",\n\"SOLD_rope\": \"Sold\" }");
        Write("texts/id/UI.json", "{\n\"ROPE\": \"Tali, {0} m\",\n\"SOLD_rope\": \"Terjual\" }");
    }

    internal sealed class Mooring : Component
    {
        [MustBeSet] public ShipGoods? rope;
    }

    internal sealed class ShipGoods : Asset, IChecked
    {
        [MustBeSet, Unique] public string id = "";
        [TextKey("UI")] public string title = "";
        public int price = 1;

        public void Check(IContentCheck check)
        {
            check.NeedText("SOLD_" + id);
            if (price < 0)
            {
                check.Mistake("nobody pays people to take it");
            }
        }
    }

    public void Dispose() => Directory.Delete(_folder, true);

    private void Write(string file, string text)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(_folder, file))!);
        File.WriteAllText(Path.Combine(_folder, file), text);
    }

    /// <summary>
    /// Passes the test assembly, because the classes named in the content are declared in this
    /// class.
    /// </summary>
    private string[] Check() => [.. ContentCheck.Run(_folder, _folder, typeof(ContentCheckTests).Assembly).Select(problem => problem.ToString())];

    /// <summary>
    /// In each row: the file, a piece of it that is right, what replaces it, and the problems that
    /// have to follow. The piece is replaced wherever it occurs, so it carries enough quotes and
    /// brackets to fit one place: "Mooring" with both quotes doesn't touch "Mooring.rope".
    /// </summary>
    [Theory]
    [InlineData("scenes/Pier.json", "\"rope\":", "\"roppe\":", "scenes/Pier.json(4): Mooring has no field 'roppe'; is 'rope' meant?", "scenes/Pier.json(3): Mooring needs 'rope'")]
    [InlineData("scenes/Pier.json", "\"Mooring\"", "\"Moring\"", "scenes/Pier.json(3): there is no class 'Moring'; is 'Mooring' meant?")]
    [InlineData("scenes/Pier.json", "\"goods/rope\" } ]", "\"goods/roap\" } ]", "scenes/Pier.json(4): there is no ShipGoods 'goods/roap'; is 'goods/rope' meant?")]
    [InlineData("scenes/Pier.json", "Boat\",", "Boat\"", "scenes/Pier.json(2): ',' or '}' is missing")]
    [InlineData("goods/rope.json", "\"ShipGoods\"", "\"ShipGood\"", "goods/rope.json(1): there is no class 'ShipGood'; is 'ShipGoods' meant?")]
    [InlineData("goods/rope.json", "\"title\"", "\"price\": -1, \"title\"", "goods/rope.json(1): nobody pays people to take it")]
    [InlineData("goods/rope.json", "\"ROPE\"", "\"ROPES\"", "goods/rope.json(1): there is no text 'ROPES' in table 'UI'")]
    [InlineData("texts/id/UI.json", "\"SOLD_rope\": \"Terjual\"", "", "texts/en/UI.json(3): 'SOLD_rope' is missing in texts/id, table 'UI'")]
    [InlineData("texts/id/UI.json", "{0} m", "{1} m", "texts/id/UI.json(2): 'ROPE' has other placeholders than texts/en/UI.json(2)")]
    [InlineData("texts/en/UI.json", "\"Sold\"", "\" \"", "texts/en/UI.json(3): 'SOLD_rope' is empty")]
    public void Each_mistake_is_told_at_its_place(string file, string sound, string wrong, params string[] expected)
    {
        // First the known problem alone, then none once the buoy has its rope, so that whatever is
        // found later comes from the replacement.
        Assert.Equal(["props/buoy.json(1): Mooring needs 'rope'"], Check());
        Write("props/buoy.json", """{ "name": "Buoy", "components": [ { "is": "Mooring", "rope": "goods/rope" } ] }""");
        Assert.Empty(Check());
        string text = File.ReadAllText(Path.Combine(_folder, file));
        // Without this, a piece that is no longer in the file would replace nothing, and the
        // failure would point at the check instead of the row.
        Assert.Contains(sound, text);
        Write(file, text.Replace(sound, wrong));
        string[] found = Check();
        Assert.All(expected, problem => Assert.Contains(problem, found));

        // Whoever refers to the broken record is told too, and nothing else.
        Assert.All(found, problem => Assert.True(expected.Contains(problem) || problem.Contains("'goods/rope'"), problem));
    }

    [Fact]
    public void Doubled_ids_and_keys_name_both_places()
    {
        // The first record takes the id of goods/rope.json and the second takes its key. Both are
        // told at rope.json, with line.json as the one that came first. The buoy's problem is
        // there as well, so the test asks only for these two.
        Write("goods/line.json", """
            [ { "is": "ShipGoods", "key": "goods/line", "id": "rope", "title": "ROPE" },
              { "is": "ShipGoods", "key": "goods/rope", "id": "other", "title": "ROPE" } ]
            """);
        string[] found = Check();
        Assert.Contains("goods/rope.json(1): ShipGoods 'rope' stands already in goods/line.json(1)", found);
        Assert.Contains("goods/rope.json(1): the key 'goods/rope' is taken by goods/line.json", found);
    }
}
