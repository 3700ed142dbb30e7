/*
 * Writes made-up meshes to memory with MeshData.Write, reads them back with MeshData.Read and
 * compares the two. Positions, normals and texture coordinates may come back slightly off, all
 * else must be equal. Damaged bytes must end in an InvalidDataException.
 */
using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Tests.Graphics;

public class MeshFileTests
{
    /// <summary>
    /// The first case is a mesh without corners, layers or indices, whose arrays must come back
    /// empty; its loop over the corners below doesn't run.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(2000, MeshData.LightLayers)]
    [InlineData(300, MeshData.RoomLayers)]
    public void A_mesh_comes_back_from_its_file(int corners, int layers)
    {
        MeshData mesh = Make(corners, layers);
        MeshData read = MeshData.Read(new BinaryReader(new MemoryStream(FileOf(mesh))));
        Assert.Equal(mesh.Indices, read.Indices);
        Assert.Equal(mesh.Colors, read.Colors);
        Assert.Equal(mesh.BoneIndices, read.BoneIndices);
        Assert.Equal(mesh.BoneWeights, read.BoneWeights);
        Assert.Equal(mesh.Light, read.Light);
        Assert.Equal(mesh.Parts, read.Parts);
        Assert.Equal(mesh.Bounds, read.Bounds);
        for (int i = 0; i < corners; i++)
        {
            // The tolerance is absolute and must hold for corners up to 1000 from the middle along
            // X and Z, not just for those near it.
            Assert.InRange(Vector3.Distance(mesh.Positions[i], read.Positions[i]), 0f, 0.00015f);
            Assert.InRange(Vector3.Distance(mesh.Normals[i], read.Normals[i]), 0f, 0.01f);
            Assert.InRange(Vector2.Distance(mesh.TexCoords[i], read.TexCoords[i]), 0f, 0.0001f);
        }
    }

    [Fact]
    public void A_damaged_mesh_is_refused()
    {
        // The spread makes a second array, so changing its first byte leaves the other one whole
        // for the test with half its length.
        byte[] file = FileOf(Make(500, MeshData.LightLayers)), other = [.. file];
        other[0]++;
        Assert.Throws<InvalidDataException>(() => MeshData.Read(new BinaryReader(new MemoryStream(file[..(file.Length / 2)]))));
        Assert.Throws<InvalidDataException>(() => MeshData.Read(new BinaryReader(new MemoryStream(other))));
    }

    /// <summary>
    /// ToArray gives the whole stream wherever its position stands, so nothing has to be rewound
    /// before the bytes are read.
    /// </summary>
    private static byte[] FileOf(MeshData mesh)
    {
        var file = new MemoryStream();
        mesh.Write(new BinaryWriter(file));
        return file.ToArray();
    }

    /// <summary>Corners on both sides of the town's middle, as far away as its horizon.</summary>
    private static MeshData Make(int corners, int layers)
    {
        // The fixed seed makes each run draw the same numbers. All arrays draw from this one
        // generator in turn, so a change to one of them changes those after it.
        var chance = new Random(5);
        var mesh = new MeshData
        {
            Positions = [.. Enumerable.Range(0, corners).Select(_ => new Vector3(chance.NextSingle() - 0.5f, chance.NextSingle() * 0.1f, chance.NextSingle() - 0.5f) * 2000f)],
            Normals = [.. Enumerable.Range(0, corners).Select(_ => Vector3.Normalize(new Vector3(chance.NextSingle() - 0.5f, 0.1f, chance.NextSingle() - 0.5f)))],
            TexCoords = [.. Enumerable.Range(0, corners).Select(_ => new Vector2(chance.NextSingle() * 200f - 50f, chance.NextSingle()))],
            Colors = [.. Enumerable.Range(0, corners).Select(_ => (uint)chance.NextInt64(uint.MaxValue))],
            Indices = [.. Enumerable.Range(0, corners * 3).Select(_ => (ushort)chance.Next(corners))],
            BoneIndices = [.. Enumerable.Range(0, corners * 4).Select(_ => (byte)chance.Next(256))],
            BoneWeights = [.. Enumerable.Range(0, corners * 4).Select(_ => (byte)chance.Next(256))],
            Light = [.. Enumerable.Range(0, layers).Select(_ => Enumerable.Range(0, corners).Select(_ => (uint)chance.NextInt64(uint.MaxValue)).ToArray())],
            Parts = [new MeshPart("wall/plaster", 0, corners * 3)],
        };
        // Has to come after the positions are set, since the bounds are taken from them. The test
        // compares the bounds exactly, though the positions may be rounded.
        mesh.RecalculateBounds();
        return mesh;
    }
}
