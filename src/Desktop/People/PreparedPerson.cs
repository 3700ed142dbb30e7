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
        Indices = [.. model.Levels.Select(level => level.Indices)];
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
            (person.Vertices[PersonModel.Portrait], person.Indices[PersonModel.Portrait]) = (person.Vertices[PersonModel.Near], person.Indices[PersonModel.Near]);
        }

        return person;
    }

    public PersonModel Model { get; private init; }

    internal PersonVertex[][] Vertices { get; }

    internal ushort[][] Indices { get; }

    internal PreparedTexture Picture { get; private set; }

    internal int PictureSize { get; private set; }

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
