using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.People;

/// <summary>A person in the form that the graphics card takes. He can be made on any thread.</summary>
public sealed class PreparedPerson
{
    /// <param name="isFromAfar">Whether half the picture is enough for now.</param>
    public PreparedPerson(PersonModel model, bool isFromAfar = false)
    {
        Model = model;
        Vertices = [.. model.Levels.Select(Pack)];
        Indices = [.. model.Levels.Select(level => level.Indices)];
        bool isSmall = isFromAfar && model.PictureSize == FaceCells.PictureSize;
        PictureSize = isSmall ? model.PictureSize / 2 : model.PictureSize;
        (Pixels, Sizes) = WithSmallerSizes(isSmall ? SmallPicture(model) : model.Picture, PictureSize);
    }

    /// <summary>Somebody from his file, with half his picture for now.</summary>
    /// <param name="isDistant">Whether a quarter is enough, and the body that is drawn from some steps away.</param>
    public static PreparedPerson Load(string file, bool isDistant = false)
    {
        PersonModel model = PersonModel.Load(file), measures = PersonModel.LoadMeasures(file);
        measures.PictureSize = model.PictureSize;

        // The meshes are kept packed, and the picture by the graphics card.
        var person = new PreparedPerson(model, isFromAfar: true) { Model = measures };
        if (isDistant && person.PictureSize < model.PictureSize)
        {
            person.Pixels = person.Pixels[(person.PictureSize * person.PictureSize * 4)..];
            person.PictureSize /= 2;
            person.Sizes--;
            (person.Vertices[PersonModel.Portrait], person.Indices[PersonModel.Portrait]) = (person.Vertices[PersonModel.Near], person.Indices[PersonModel.Near]);
        }

        return person;
    }

    public PersonModel Model { get; private init; }

    internal PersonVertex[][] Vertices { get; }

    internal ushort[][] Indices { get; }

    /// <summary>The picture and behind it each of its halved sizes, down to one pixel.</summary>
    internal byte[] Pixels { get; private set; }

    internal int Sizes { get; private set; }

    internal int PictureSize { get; private set; }

    private static byte[] SmallPicture(PersonModel model)
    {
        int size = model.PictureSize / 2;
        byte[] small = new byte[size * size * 4];
        Halve(model.Picture, small, size);
        FarEyes.Enlarge(small, size);
        return small;
    }

    private static PersonVertex[] Pack(MeshData mesh)
    {
        var vertices = new PersonVertex[mesh.Positions.Length];
        for (int i = 0; i < vertices.Length; i++)
        {
            Vector3 n = mesh.Normals[i] * 127f;
            int shade = (int)(mesh.Colors[i] >> 24) / 2;
            vertices[i] = new PersonVertex
            {
                Position = mesh.Positions[i],
                NormalX = (sbyte)n.X, NormalY = (sbyte)n.Y, NormalZ = (sbyte)n.Z,
                Shade = (sbyte)((mesh.Colors[i] & 255) == 0 ? -1 - shade : shade),
                PlaceX = (ushort)(Maths.Clamp01(mesh.TexCoords[i].X) * 65535f),
                PlaceY = (ushort)(Maths.Clamp01(mesh.TexCoords[i].Y) * 65535f),
                Bones = MemoryMarshal.Read<uint>(mesh.BoneIndices.AsSpan(i * 4)),
                Weights = MemoryMarshal.Read<uint>(mesh.BoneWeights.AsSpan(i * 4)),
            };
        }

        return vertices;
    }

    private static (byte[] Pixels, int Sizes) WithSmallerSizes(byte[] picture, int size)
    {
        int length = 0, sizes = 0;
        for (int s = size; s > 0; s /= 2)
        {
            length += s * s * 4;
            sizes++;
        }

        byte[] all = new byte[length];
        picture.CopyTo(all, 0);
        int from = 0;
        for (int s = size; s > 1; s /= 2)
        {
            int to = from + s * s * 4;
            Halve(all.AsSpan(from, s * s * 4), all.AsSpan(to), s / 2);
            from = to;
        }

        return (all, sizes);
    }

    /// <summary>Makes one pixel of each four.</summary>
    private static void Halve(ReadOnlySpan<byte> picture, Span<byte> half, int size)
    {
        int line = size * 2 * 4;
        for (int y = 0; y < size; y++)
        {
            for (int x = 0; x < size; x++)
            {
                int at = y * 2 * line + x * 8, target = (y * size + x) * 4;
                for (int part = 0; part < 4; part++)
                {
                    half[target + part] = (byte)((picture[at + part] + picture[at + part + 4] + picture[at + part + line] + picture[at + part + line + 4] + 2) / 4);
                }
            }
        }
    }
}
