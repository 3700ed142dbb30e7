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
        (Pixels, Sizes) = WithSmallerSizes(model.Picture, model.PictureSize);
        PictureSize = model.PictureSize;
        if (isFromAfar && Sizes > 1)
        {
            Pixels = Pixels[(PictureSize * PictureSize * 4)..];
            Sizes--;
            PictureSize /= 2;
        }
    }

    public PersonModel Model { get; }

    internal PersonVertex[][] Vertices { get; }

    /// <summary>The picture and behind it each of its halved sizes, down to one pixel.</summary>
    internal byte[] Pixels { get; }

    internal int Sizes { get; }

    internal int PictureSize { get; }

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
            int to = from + s * s * 4, half = s / 2;
            for (int y = 0; y < half; y++)
            {
                for (int x = 0; x < half; x++)
                {
                    int at = from + (y * 2 * s + x * 2) * 4, target = to + (y * half + x) * 4;
                    for (int part = 0; part < 4; part++)
                    {
                        all[target + part] = (byte)((all[at + part] + all[at + part + 4] + all[at + part + s * 4] + all[at + part + s * 4 + 4] + 2) / 4);
                    }
                }
            }

            from = to;
        }

        return (all, sizes);
    }
}
