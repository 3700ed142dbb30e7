/*
 * Writes a small set of collision data to memory, reads it back for comparison, then alters bytes
 * to see the reader refuse them.
 */
using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Tests.Physics;

public sealed class CollisionDataTests
{
    [Fact]
    public void What_is_written_comes_back_and_damage_is_noticed()
    {
        var data = new CollisionData();
        data.Boxes.Add(new CollisionBox(new Vector3(1f, 2f, 3f), new Vector3(4f, 5f, 6f), 30f, GroundKind.Wood));
        data.Triangles.Add(new CollisionTriangle(Vector3.Zero, Vector3.UnitX, Vector3.UnitZ, GroundKind.Metal));
        var stream = new MemoryStream();
        data.Write(new BinaryWriter(stream));
        byte[] bytes = stream.ToArray();

        CollisionData read = CollisionData.Read(new BinaryReader(new MemoryStream(bytes)));

        Assert.Equal(data.Boxes, read.Boxes);
        Assert.Equal(data.Triangles, read.Triangles);
        // The length stays the same, so the reader has to notice the content itself. Assert.Throws
        // accepts only the exact exception type, so merely running out of data would not pass.
        bytes[^1] = 99;
        Assert.Throws<InvalidDataException>(() => CollisionData.Read(new BinaryReader(new MemoryStream(bytes))));
        bytes[0]++;
        Assert.Throws<InvalidDataException>(() => CollisionData.Read(new BinaryReader(new MemoryStream(bytes))));
    }
}
