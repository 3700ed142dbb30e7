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

    public void Write(BinaryWriter to) => MeshPacker.Write(to, this);

    public static MeshData Read(BinaryReader from) => MeshPacker.Read(from);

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
}
