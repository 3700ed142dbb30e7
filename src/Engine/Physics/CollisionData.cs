/*
 * Holds the solid shape of a place as boxes and triangles and carries it through a binary stream.
 * Write puts down a signature, then the boxes, then the triangles, each list led by its count;
 * Read takes everything back in that same order, since nothing in the stream names its fields.
 * Read refuses a wrong signature, a negative count or an unknown ground, but not odd sizes or
 * places, which CollisionMesh sorts out.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>The solid shape of a place: boxes for everything upright, triangles for ground that slopes.</summary>
public sealed class CollisionData
{
    /// <summary>
    /// BinaryWriter puts the low byte first, so the stream begins with the letters in reading
    /// order.
    /// </summary>
    private const uint Signature = 0x3143_5643; // "CVC1"

    public List<CollisionBox> Boxes { get; } = [];

    public List<CollisionTriangle> Triangles { get; } = [];

    public void Write(BinaryWriter to)
    {
        to.Write(Signature);
        to.Write(Boxes.Count);
        foreach (CollisionBox box in Boxes)
        {
            Write(to, box.Center);
            Write(to, box.HalfSize);
            to.Write(box.Yaw);
            to.Write((byte)box.Ground);
        }

        to.Write(Triangles.Count);
        foreach (CollisionTriangle triangle in Triangles)
        {
            Write(to, triangle.A);
            Write(to, triangle.B);
            Write(to, triangle.C);
            to.Write((byte)triangle.Ground);
        }
    }

    public static CollisionData Read(BinaryReader from)
    {
        if (from.ReadUInt32() != Signature)
        {
            throw new InvalidDataException("This is no collision scene, or one of another version.");
        }

        var data = new CollisionData();
        int boxes = Count(from);
        for (int i = 0; i < boxes; i++)
        {
            // Arguments are evaluated from left to right, which makes this the order in which
            // Write put them down.
            data.Boxes.Add(new CollisionBox(Point(from), Point(from), from.ReadSingle(), Ground(from)));
        }

        int triangles = Count(from);
        for (int i = 0; i < triangles; i++)
        {
            data.Triangles.Add(new CollisionTriangle(Point(from), Point(from), Point(from), Ground(from)));
        }

        return data;
    }

    private static void Write(BinaryWriter to, Vector3 point)
    {
        to.Write(point.X);
        to.Write(point.Y);
        to.Write(point.Z);
    }

    private static int Count(BinaryReader from)
    {
        int count = from.ReadInt32();
        // A negative count would merely skip the loop, and the bytes after it would be taken for
        // something else.
        return count >= 0 ? count : throw new InvalidDataException("The collision scene is damaged.");
    }

    private static Vector3 Point(BinaryReader from) => new(from.ReadSingle(), from.ReadSingle(), from.ReadSingle());

    private static GroundKind Ground(BinaryReader from)
    {
        byte kind = from.ReadByte();
        // Metal is the highest value let through; a kind numbered above it could be written but
        // not read back.
        return kind <= (byte)GroundKind.Metal ? (GroundKind)kind : throw new InvalidDataException($"The collision scene names an unknown ground ({kind}).");
    }
}
