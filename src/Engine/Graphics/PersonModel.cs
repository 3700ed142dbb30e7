using System.IO.Compression;
using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Engine.Graphics;

/// <summary>
/// One person ready to be drawn. Everything is in metres at the skeleton's own height of 1.75 m;
/// <see cref="Height"/> says how tall he really is.
/// </summary>
/// <remarks>
/// The file: "CVP3", id, name, standing clip, skin, girth, height, head top, eye height; the joints; the hanging columns;
/// the picture, compressed; the meshes from fine to coarse, each as <see cref="MeshData"/> writes it.
/// </remarks>
public sealed class PersonModel
{
    /// <summary>The versions of a body: for portraits, for play, and from some steps away.</summary>
    public const int Portrait = 0, Near = 1, Far = 2, LevelCount = 3;

    /// <summary>
    /// What the picture's fourth part says a pixel shows. Skin goes up to that of the throat, by how much the chin keeps the light off,
    /// hair up to 255, by where each strand shines.
    /// </summary>
    public const byte Cloth = 0, Eye = 60, Skin = 100, Throat = 136, Hair = 200;

    private const uint Signature = 0x3350_5643; // "CVP3"

    private byte[]? _picture;
    private byte[] _packed = [];

    public string Id = "";
    public string Name = "";

    /// <summary>The clip in which he stands when nothing happens.</summary>
    public string Standing = "stand_rest";

    /// <summary>What colour his skin has in the picture.</summary>
    public Color SkinColor = Color.White;

    /// <summary>How far hanging hands must keep off a heavy body, in metres at the skeleton's height.</summary>
    public float Girth;

    /// <summary>In metres.</summary>
    public float Height = Skeleton.Height;

    /// <summary>The rest pose: one joint for each bone of the skeleton, then those of the columns.</summary>
    public Vector3[] Joints = [];

    public HangingColumn[] Columns = [];

    /// <summary>The top of hair or hat, at the skeleton's height.</summary>
    public float HeadTop;

    public float EyeHeight;

    public MeshData[] Levels = [];

    /// <summary>Red, green, blue, and what it is.</summary>
    public byte[] Picture
    {
        get => _picture ?? Unpack();
        set => _picture = value;
    }

    public int PictureSize;

    /// <summary>What all lengths are multiplied by to make him as tall as he is.</summary>
    public float Scale => Height / Skeleton.Height;

    public int BoneCount => Joints.Length;

    /// <summary>The matrices of all his bones in a pose. What hangs goes stiffly with the bone that holds it.</summary>
    /// <param name="body">The ground under him, with the way he faces.</param>
    /// <returns>How many there are.</returns>
    public int WriteBones(Pose pose, in Matrix4x4 body, Span<Matrix4x4> bones)
    {
        pose.WriteSkin(Joints, Scale, body, bones);
        foreach (HangingColumn column in Columns)
        {
            bones.Slice(column.FirstBone, column.BoneCount).Fill(bones[(int)column.Anchor]);
        }

        return BoneCount;
    }

    public void Write(BinaryWriter to)
    {
        to.Write(Signature);
        to.Write(Id);
        to.Write(Name);
        to.Write(Standing);
        to.Write(SkinColor.Packed);
        to.Write(Girth);
        to.Write(Height);
        to.Write(HeadTop);
        to.Write(EyeHeight);
        WritePoints(to, Joints);
        to.Write(Columns.Length);
        foreach (HangingColumn column in Columns)
        {
            to.Write((byte)column.Kind);
            to.Write((byte)column.Anchor);
            to.Write(column.FirstBone);
            WritePoints(to, column.Points);
        }

        WritePicture(to);
        to.Write(Levels.Length);
        foreach (MeshData level in Levels)
        {
            level.Write(to);
        }
    }

    public static PersonModel Read(BinaryReader from)
    {
        PersonModel model = ReadMeasures(from);
        model.ReadPicture(from);
        model.Levels = new MeshData[ReadCount(from, 16)];
        for (int i = 0; i < model.Levels.Length; i++)
        {
            model.Levels[i] = MeshData.Read(from);
        }

        return model;
    }

    public static PersonModel Load(string file)
    {
        using BinaryReader reader = Open(file);
        return Read(reader);
    }

    /// <summary>Only how he is built, without meshes and picture: enough to move him.</summary>
    public static PersonModel LoadMeasures(string file)
    {
        using BinaryReader reader = Open(file);
        return ReadMeasures(reader);
    }

    /// <summary>How he is built, and his picture, without meshes.</summary>
    public static PersonModel LoadPicture(string file)
    {
        using BinaryReader reader = Open(file);
        PersonModel model = ReadMeasures(reader);
        model.ReadPicture(reader);
        return model;
    }

    private static BinaryReader Open(string file)
    {
        ComingFiles.Await(file);
        return new BinaryReader(new BufferedStream(File.OpenRead(file), 1 << 16));
    }

    private static PersonModel ReadMeasures(BinaryReader from)
    {
        if (from.ReadUInt32() != Signature)
        {
            throw new InvalidDataException("This is no person, or one of another version.");
        }

        var model = new PersonModel
        {
            Id = from.ReadString(), Name = from.ReadString(), Standing = from.ReadString(), SkinColor = Color.FromPacked(from.ReadUInt32()), Girth = from.ReadSingle(), Height = from.ReadSingle(), HeadTop = from.ReadSingle(), EyeHeight = from.ReadSingle(),
            Joints = ReadPoints(from), Columns = new HangingColumn[ReadCount(from, 256)],
        };
        for (int i = 0; i < model.Columns.Length; i++)
        {
            model.Columns[i] = new HangingColumn((HangingKind)from.ReadByte(), (Bone)from.ReadByte(), from.ReadInt32(), ReadPoints(from));
        }

        return model;
    }

    private static int ReadCount(BinaryReader from, int most)
    {
        int count = from.ReadInt32();
        return count >= 0 && count <= most ? count : throw new InvalidDataException("The person's file is damaged.");
    }

    private static void WritePoints(BinaryWriter to, ReadOnlySpan<Vector3> points)
    {
        to.Write(points.Length);
        to.Write(MemoryMarshal.AsBytes(points));
    }

    private static Vector3[] ReadPoints(BinaryReader from)
    {
        var points = new Vector3[ReadCount(from, 1024)];
        from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(points.AsSpan()));
        return points;
    }

    private void WritePicture(BinaryWriter to)
    {
        using var packed = new MemoryStream();
        using (var deflate = new DeflateStream(packed, CompressionLevel.Optimal, leaveOpen: true))
        {
            deflate.Write(Picture);
        }

        to.Write(PictureSize);
        to.Write((int)packed.Length);
        to.Write(packed.GetBuffer().AsSpan(0, (int)packed.Length));
    }

    private void ReadPicture(BinaryReader from)
    {
        PictureSize = ReadCount(from, 4096);
        int length = ReadCount(from, 1 << 28);
        _packed = from.ReadBytes(length);
        if (_packed.Length < length)
        {
            throw new InvalidDataException("The person's file is damaged.");
        }
    }

    /// <summary>Writes the picture, or one of half its width and height, row by row: nobody has to hold all of it for that.</summary>
    public void CopyPicture(Span<byte> into, bool isHalf = false)
    {
        byte[] row = new byte[PictureSize * 4], above = new byte[row.Length];
        using DeflateStream? unpacked = _picture == null ? new DeflateStream(new MemoryStream(_packed), CompressionMode.Decompress) : null;
        for (int y = 0; y < PictureSize; y++)
        {
            if (unpacked == null)
            {
                _picture.AsSpan(y * row.Length, row.Length).CopyTo(row);
            }
            else
            {
                unpacked.ReadExactly(row);
            }

            if (!isHalf)
            {
                row.CopyTo(into[(y * row.Length)..]);
            }
            else if (y % 2 == 0)
            {
                row.CopyTo(above, 0);
            }
            else
            {
                Halve(above, row, into.Slice(y / 2 * (row.Length / 2), row.Length / 2));
            }
        }
    }

    /// <summary>Makes one pixel of each four.</summary>
    private static void Halve(ReadOnlySpan<byte> upper, ReadOnlySpan<byte> lower, Span<byte> into)
    {
        for (int i = 0; i < into.Length; i++)
        {
            int at = i / 4 * 8 + i % 4;
            into[i] = (byte)((upper[at] + upper[at + 4] + lower[at] + lower[at + 4] + 2) / 4);
        }
    }

    /// <summary>Most who ask for a person want his measures, so the picture stays packed until somebody draws it.</summary>
    private byte[] Unpack()
    {
        byte[] picture = new byte[PictureSize * PictureSize * 4];
        CopyPicture(picture);
        return picture;
    }
}
