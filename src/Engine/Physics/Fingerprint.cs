using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>A number that tells different places apart. The same place has the same on every machine.</summary>
internal struct Fingerprint()
{
    /// <summary>Machines differ in the last digits of a sine, so turned things are compared roughly, away from round numbers.</summary>
    private const float Roughness = 64f;
    private const float Unround = 0.3183f;

    private ulong _value = 0x9E37_79B9_7F4A_7C15;

    public readonly ulong Value => _value;

    /// <summary>Of a shape as it was authored; the order of its pieces is part of it.</summary>
    public static ulong Of(CollisionData data)
    {
        var print = new Fingerprint();
        foreach (CollisionBox box in data.Boxes)
        {
            print.Add(box.Center);
            print.Add(box.HalfSize);
            print.Add(BitConverter.SingleToUInt32Bits(box.Yaw));
        }

        foreach (CollisionTriangle triangle in data.Triangles)
        {
            print.Add(triangle.A);
            print.Add(triangle.B);
            print.Add(triangle.C);
        }

        return print.Value;
    }

    /// <summary>Of a single piece where it stands.</summary>
    public static ulong Of(in Solid solid)
    {
        var print = new Fingerprint();
        print.Add((uint)solid.Kind);
        print.AddRoughly(solid.A);
        print.AddRoughly(solid.B);
        print.AddRoughly(solid.Bounds.Min);
        print.AddRoughly(solid.Bounds.Max);
        return print.Value;
    }

    public void AddRoughly(Vector3 part)
    {
        Add((uint)(int)MathF.Floor(part.X * Roughness + Unround));
        Add((uint)(int)MathF.Floor(part.Y * Roughness + Unround));
        Add((uint)(int)MathF.Floor(part.Z * Roughness + Unround));
    }

    private void Add(Vector3 part)
    {
        Add(BitConverter.SingleToUInt32Bits(part.X));
        Add(BitConverter.SingleToUInt32Bits(part.Y));
        Add(BitConverter.SingleToUInt32Bits(part.Z));
    }

    private void Add(uint part)
    {
        _value = (_value ^ part) * 0xFF51_AFD7_ED55_8CCD;
        _value ^= _value >> 32;
    }
}
