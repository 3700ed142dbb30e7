using System.IO.Compression;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Engine.Graphics;

/// <summary>
/// The light of one room, made by the content build. Every face of the room owns a rectangle in a picture for each period
/// of the day: red, green, blue = √(light / 4) without the sun, alpha = how much of the sun is seen.
/// </summary>
public sealed class RoomLight
{
    /// <summary>Its file in the room's own folder.</summary>
    public const string File = "room.light";

    /// <summary>Where the light of those rooms lies into which the story leads later, named after them.</summary>
    public const string LaterFolder = "light";

    public const int Periods = 4;

    /// <summary>People take their light from a grid with this step, at three heights.</summary>
    public const float ProbeStep = 0.5f;

    private const uint Signature = 0x314C_5643; // "CVL1"

    /// <summary>Metres above the floor: legs, trunk, head.</summary>
    public static readonly IReadOnlyList<float> ProbeHeights = [0.2f, 0.9f, 1.6f];

    /// <summary>The south-western corner of the floor, and the size inside the walls.</summary>
    public Vector3 Corner, Size;
    public RoomWindow[] Windows = [];
    public RoomLamp[] Lamps = [];

    /// <summary>Looking glasses on the walls.</summary>
    public RoomWindow[] Mirrors = [];

    /// <summary>How much the floor shines.</summary>
    public float Gloss;

    /// <summary>What the light of each period was multiplied by, so that no room burns out and none stays grey.</summary>
    public Vector4 Exposure;
    public int Width, Height;

    /// <summary>One picture for each period, four bytes a texel.</summary>
    public byte[][] Pictures = [];

    /// <summary>For each period, place (west to east, then north), height and axis (+x −x +y −y +z −z): light as in the pictures.</summary>
    public uint[] Probes = [];

    public int ProbesAcross => ProbesAlong(Size.X);

    public int ProbesDeep => ProbesAlong(Size.Z);

    public static int ProbesAlong(float length) => Math.Max(2, (int)MathF.Round(length / ProbeStep));

    /// <summary>Where a room's light lies: beside its meshes, or with those that are made later.</summary>
    /// <param name="room">The room's folder.</param>
    public static string FileOf(string room)
    {
        string beside = Path.Combine(room, File);
        return System.IO.File.Exists(beside) ? beside : Path.Combine(room, "..", "..", LaterFolder, Path.GetFileName(room) + ".light");
    }

    public static RoomLight Load(string file)
    {
        using var reader = new BinaryReader(new DeflateStream(System.IO.File.OpenRead(file), CompressionMode.Decompress));
        if (reader.ReadUInt32() != Signature)
        {
            throw new InvalidDataException("This is no room's light, or one of another version.");
        }

        Vector3[] box = Read<Vector3>(reader);
        int width = reader.ReadInt32(), height = reader.ReadInt32();
        var light = new RoomLight { Corner = box[0], Size = box[1], Exposure = new Vector4(box[2], box[3].X), Gloss = box[3].Y, Width = width, Height = height, Windows = Read<RoomWindow>(reader), Lamps = Read<RoomLamp>(reader), Mirrors = Read<RoomWindow>(reader), Pictures = new byte[Periods][] };
        for (int i = 0; i < Periods; i++)
        {
            light.Pictures[i] = Read<byte>(reader);
        }

        light.Probes = Read<uint>(reader);
        return light.Pictures.All(picture => picture.Length == width * height * 4) && light.Probes.Length == Periods * light.ProbesAcross * light.ProbesDeep * ProbeHeights.Count * 6
            ? light
            : throw new InvalidDataException("The room's light doesn't fit its own measures.");
    }

    public void Save(string file)
    {
        using var writer = new BinaryWriter(new DeflateStream(System.IO.File.Create(file), CompressionLevel.Optimal));
        writer.Write(Signature);
        Write<Vector3>(writer, [Corner, Size, new(Exposure.X, Exposure.Y, Exposure.Z), new(Exposure.W, Gloss, 0f)]);
        writer.Write(Width);
        writer.Write(Height);
        Write<RoomWindow>(writer, Windows);
        Write<RoomLamp>(writer, Lamps);
        Write<RoomWindow>(writer, Mirrors);
        foreach (byte[] picture in Pictures)
        {
            Write<byte>(writer, picture);
        }

        Write<uint>(writer, Probes);
    }

    private static void Write<T>(BinaryWriter to, ReadOnlySpan<T> items) where T : unmanaged
    {
        to.Write(items.Length);
        to.Write(MemoryMarshal.AsBytes(items));
    }

    private static T[] Read<T>(BinaryReader from) where T : unmanaged
    {
        const int Most = 1 << 26;
        int count = from.ReadInt32();
        if (count is < 0 or > Most)
        {
            throw new InvalidDataException("The room's light is damaged.");
        }

        var items = new T[count];
        from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(items.AsSpan()));
        return items;
    }
}
