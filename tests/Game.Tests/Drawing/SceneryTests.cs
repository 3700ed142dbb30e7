using Corvane.Desktop.Drawing;

namespace Corvane.Game.Tests.Drawing;

public sealed class SceneryTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-scenery-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void Damaged_files_are_named_once_and_the_rest_of_the_town_still_stands()
    {
        var bytes = new MemoryStream();
        using (var writer = new BinaryWriter(bytes))
        {
            StandIn.Make().Write(writer);
        }

        byte[] whole = bytes.ToArray();
        string far = Directory.CreateDirectory(Path.Combine(_folder, "Harbour", "far")).FullName;
        File.WriteAllBytes(Path.Combine(far, "whole.mesh"), whole);
        File.WriteAllBytes(Path.Combine(far, "other.mesh"), whole);
        File.WriteAllBytes(Path.Combine(far, "cut.mesh"), whole[..(whole.Length / 2)]);
        File.WriteAllBytes(Path.Combine(far, "short.mesh"), whole[..10]);
        File.WriteAllBytes(Path.Combine(far, "strange.mesh"), [1, 2, 3, 4, .. whole[4..]]);
        File.WriteAllBytes(Path.Combine(_folder, "veils.boxes"), [5, 0, 0]);
        File.WriteAllBytes(Path.Combine(_folder, "town.collision"), []);
        var told = new List<string>();
        using var scenery = new Scenery(line =>
        {
            lock (told)
            {
                told.Add(line.Split('\'')[1]);
            }
        });
        scenery.Open(_folder);
        Assert.Equal(["cut.mesh", "short.mesh", "strange.mesh", "town.collision", "veils.boxes"], told.Order(StringComparer.Ordinal));
        Assert.Equal(3, Assert.Single(scenery.Blocks).Cells.Count);
    }
}
