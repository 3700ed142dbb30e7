/*
 * Opens towns from a temporary folder, which each test gets anew and deletes with all its content.
 * One test mixes damaged files with whole ones and reads what is reported; the other follows what
 * Stream answers as the expected place changes.
 */
using System.Numerics;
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

        // The writer is closed by now, so all its bytes have arrived; ToArray still works on a
        // closed stream.
        byte[] whole = bytes.ToArray();
        string far = Directory.CreateDirectory(Path.Combine(_folder, "Harbour", "far")).FullName;
        File.WriteAllBytes(Path.Combine(far, "whole.mesh"), whole);
        File.WriteAllBytes(Path.Combine(far, "other.mesh"), whole);
        File.WriteAllBytes(Path.Combine(far, "cut.mesh"), whole[..(whole.Length / 2)]);
        File.WriteAllBytes(Path.Combine(far, "short.mesh"), whole[..10]);
        // Only the first four bytes are changed, so the length gives nothing away.
        File.WriteAllBytes(Path.Combine(far, "strange.mesh"), [1, 2, 3, 4, .. whole[4..]]);
        File.WriteAllBytes(Path.Combine(_folder, "veils.boxes"), [5, 0, 0]);
        File.WriteAllBytes(Path.Combine(_folder, "town.collision"), []);
        var told = new List<string>();
        using var scenery = new Scenery(line =>
        {
            // The lock lets reports come from several threads at once.
            lock (told)
            {
                // Takes the name between the first two quotation marks of the line.
                told.Add(line.Split('\'')[1]);
            }
        });
        scenery.Open(_folder);
        // Sorted, since the order of the reports doesn't matter; a file that is named twice would
        // still make the lists differ.
        Assert.Equal(["cut.mesh", "short.mesh", "strange.mesh", "town.collision", "veils.boxes"], told.Order(StringComparer.Ordinal));
        Assert.Equal(3, Assert.Single(scenery.Blocks).Cells.Count);
    }

    [Fact]
    public void Whoever_comes_out_of_the_door_he_went_in_by_finds_the_whole_street_at_once()
    {
        Vector3 door = new(100f, 2f, 0f), aside = new(101f, 2f, 0f);
        using var scenery = new Scenery();
        scenery.Open(_folder);
        // The left call runs first: Stream says true at the first place and false one metre on.
        Assert.Equal((true, false), (scenery.Stream(door), scenery.Stream(aside)));
        scenery.Expect(aside);
        // Expecting a place so near to the last one starts nothing over.
        Assert.False(scenery.Stream(door));

        // While he is loaded the eye is somewhere else, and the street by the door is let go of.
        scenery.Expect(Vector3.Zero);
        // After the detour of a hundred metres the same place counts as new, so the next Stream
        // says true, once.
        scenery.Expect(aside);
        Assert.Equal((true, false), (scenery.Stream(aside), scenery.Stream(door)));
    }
}
