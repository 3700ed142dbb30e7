using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Engine.Graphics;

/// <summary>
/// Triangles as plain arrays, for scenery and for people. Front faces run counter-clockwise on the screen.
/// Colours are stored (sRGB) tints; alpha is 1 − glow for scenery and the occlusion of creases for people.
/// </summary>
public sealed class MeshData
{
    /// <summary>Baked light comes in these layers: one for each period of the day, and the lamps alone.</summary>
    public const int Morning = 0, Afternoon = 1, Evening = 2, Night = 3, Lamps = 4, LightLayers = 5;

    public const int RoomLayers = 2;

    private const uint Signature = 0x314D_5643; // "CVM1"

    public Vector3[] Positions = [];
    public Vector3[] Normals = [];
    public Vector2[] TexCoords = [];
    public uint[] Colors = [];
    public ushort[] Indices = [];
    public MeshPart[] Parts = [];

    /// <summary>Four bones a vertex, or nothing for meshes that don't bend.</summary>
    public byte[] BoneIndices = [];

    /// <summary>Four weights a vertex that add up to 255.</summary>
    public byte[] BoneWeights = [];

    /// <summary>Light[layer][vertex]: red, green, blue = √(bounced light / 4), alpha = share of the sky that is seen.
    /// Rooms have two layers: the vertex's place in the room's light map, 16 bits for each axis, and the number of its wall,
    /// behind which come those without which alone it is seen, 8 bits each.</summary>
    public uint[][] Light = [];

    public Box Bounds = Box.Empty;

    public int TriangleCount => Indices.Length / 3;

    public void RecalculateBounds() => Bounds = Box.Of(Positions);

    public void Write(BinaryWriter to)
    {
        to.Write(Signature);
        WriteArray(to, Positions);
        WriteArray(to, Normals);
        WriteArray(to, TexCoords);
        WriteArray(to, Colors);
        WriteArray(to, Indices);
        WriteArray(to, BoneIndices);
        WriteArray(to, BoneWeights);
        to.Write(Light.Length);
        foreach (uint[] layer in Light)
        {
            WriteArray(to, layer);
        }

        to.Write(Parts.Length);
        foreach (MeshPart part in Parts)
        {
            to.Write(part.Material);
            to.Write(part.FirstIndex);
            to.Write(part.IndexCount);
        }

        WriteArray(to, [Bounds.Min, Bounds.Max]);
    }

    public static MeshData Read(BinaryReader from)
    {
        if (from.ReadUInt32() != Signature)
        {
            throw new InvalidDataException("This is no mesh, or one of another version.");
        }

        var mesh = new MeshData
        {
            Positions = ReadArray<Vector3>(from),
            Normals = ReadArray<Vector3>(from),
            TexCoords = ReadArray<Vector2>(from),
            Colors = ReadArray<uint>(from),
            Indices = ReadArray<ushort>(from),
            BoneIndices = ReadArray<byte>(from),
            BoneWeights = ReadArray<byte>(from),
            Light = new uint[from.ReadInt32()][],
        };
        for (int i = 0; i < mesh.Light.Length; i++)
        {
            mesh.Light[i] = ReadArray<uint>(from);
        }

        mesh.Parts = new MeshPart[from.ReadInt32()];
        for (int i = 0; i < mesh.Parts.Length; i++)
        {
            mesh.Parts[i] = new MeshPart(from.ReadString(), from.ReadInt32(), from.ReadInt32());
        }

        Vector3[] bounds = ReadArray<Vector3>(from);
        mesh.Bounds = new Box(bounds[0], bounds[1]);
        return mesh;
    }

    /// <summary>The bounds alone, which stand at the end of a mesh's file.</summary>
    public static Box ReadBounds(string file)
    {
        using FileStream stream = File.OpenRead(file);
        Span<Vector3> corners = stackalloc Vector3[2];
        Span<byte> bytes = MemoryMarshal.AsBytes(corners);
        if (stream.Length >= bytes.Length)
        {
            stream.Seek(-bytes.Length, SeekOrigin.End);
            stream.ReadExactly(bytes);
        }

        // Any other number there is part of the mesh, not the start of its bounds.
        var bounds = new Box(corners[0], corners[1]);
        return stream.Length >= bytes.Length && (bounds == Box.Empty || IsPlace(bounds.Max - bounds.Min))
            ? bounds
            : throw new InvalidDataException($"The mesh '{Path.GetFileName(file)}' ends in the middle.");

        static bool IsPlace(Vector3 size) => size is { X: >= 0f and < 1e6f, Y: >= 0f and < 1e6f, Z: >= 0f and < 1e6f };
    }

    private static void WriteArray<T>(BinaryWriter to, ReadOnlySpan<T> items) where T : unmanaged
    {
        to.Write(items.Length);
        to.Write(MemoryMarshal.AsBytes(items));
    }

    private static T[] ReadArray<T>(BinaryReader from) where T : unmanaged
    {
        int count = from.ReadInt32();
        if (count < 0 || (from.BaseStream.CanSeek && (long)count * Marshal.SizeOf<T>() > from.BaseStream.Length - from.BaseStream.Position))
        {
            throw new InvalidDataException("The mesh ends in the middle.");
        }

        var items = new T[count];
        from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(items.AsSpan()));
        return items;
    }
}
