using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Desktop.Drawing;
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
        for (int level = 0; level < PersonModel.Far && level < Vertices.Length; level++)
        {
            SingleFingers.Part(model, model.Levels[level], Vertices[level]);
        }

        Indices = [.. model.Levels.Select(static level => (ushort[])level.Indices.Clone())];
        Heads = [.. Indices.Select((indices, level) => SortHead(Vertices[level], indices))];
        bool isSmall = isFromAfar && model.PictureSize == FaceCells.PictureSize;
        PictureSize = isSmall ? model.PictureSize / 2 : model.PictureSize;
        Picture = PreparedTexture.Paint(PictureSize, PictureSize, true, pixels =>
        {
            model.CopyPicture(pixels, isSmall);
            if (isSmall)
            {
                FarEyes.Enlarge(pixels, PictureSize);
            }
        });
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
            person.PictureSize /= 2;
            person.Picture = person.Picture.Smaller();
            (person.Vertices[PersonModel.Portrait], person.Indices[PersonModel.Portrait], person.Heads[PersonModel.Portrait]) = (person.Vertices[PersonModel.Near], person.Indices[PersonModel.Near], person.Heads[PersonModel.Near]);
        }

        return person;
    }

    public PersonModel Model { get; private init; }

    internal PersonVertex[][] Vertices { get; }

    internal ushort[][] Indices { get; }

    /// <summary>Where in the indices of each level the triangles begin that show eyes, mouth or neck: all others are painted with less work.</summary>
    internal int[] Heads { get; }

    internal PreparedTexture Picture { get; private set; }

    internal int PictureSize { get; private set; }

    /// <summary>Brings the triangles of eyes, mouth and neck to the end.</summary>
    /// <returns>Where they begin.</returns>
    private static int SortHead(PersonVertex[] vertices, ushort[] indices)
    {
        const float Scale = FaceCells.PictureSize / (float)ushort.MaxValue;
        ushort[] all = (ushort[])indices.Clone();
        int to = 0, head = 0;
        for (int pass = 0; pass < 2; pass++)
        {
            for (int i = 0; i + 2 < all.Length; i += 3)
            {
                PersonVertex a = vertices[all[i]], b = vertices[all[i + 1]], c = vertices[all[i + 2]];
                Vector2 least = new(Math.Min(a.PlaceX, Math.Min(b.PlaceX, c.PlaceX)), Math.Min(a.PlaceY, Math.Min(b.PlaceY, c.PlaceY)));
                Vector2 most = new(Math.Max(a.PlaceX, Math.Max(b.PlaceX, c.PlaceX)), Math.Max(a.PlaceY, Math.Max(b.PlaceY, c.PlaceY)));
                if (IsOnHead(least * Scale, most * Scale) == (pass == 1))
                {
                    all.AsSpan(i, 3).CopyTo(indices.AsSpan(to));
                    to += 3;
                }
            }

            head = pass == 0 ? to : head;
        }

        return head;
    }

    /// <param name="least">The corners of what a triangle shows of the picture.</param>
    private static bool IsOnHead(Vector2 least, Vector2 most) =>
        (least.X < FaceCells.Face.Width && least.Y < FaceCells.Face.Height) || (most.X > FaceCells.Neck.X && most.Y > FaceCells.Neck.Y)
        || (least.X > FaceCells.Jaw.X && most.Y > FaceCells.Jaw.Y && least.Y < FaceCells.Jaw.Y + FaceCells.Jaw.Height);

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
                NormalX = (sbyte)MathF.Round(n.X), NormalY = (sbyte)MathF.Round(n.Y), NormalZ = (sbyte)MathF.Round(n.Z),
                Shade = (sbyte)((mesh.Colors[i] & 255) == 0 ? -1 - shade : shade),
                PlaceX = (ushort)(Maths.Clamp01(mesh.TexCoords[i].X) * 65535f),
                PlaceY = (ushort)(Maths.Clamp01(mesh.TexCoords[i].Y) * 65535f),
                Bones = MemoryMarshal.Read<uint>(mesh.BoneIndices.AsSpan(i * 4)),
                Weights = MemoryMarshal.Read<uint>(mesh.BoneWeights.AsSpan(i * 4)),
            };
        }

        return vertices;
    }
}
