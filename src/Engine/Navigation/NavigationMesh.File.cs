/*
 * Saves a mesh to a stream and builds one again from it. Write puts the signature and the ground
 * hash first, unpacked, and then packs corners, triangles, neighbours and heights with Brotli.
 * Read takes the same pieces in the same order, so the two must change together.
 */
using System.IO.Compression;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Engine.Navigation;

public sealed partial class NavigationMesh
{
    private const uint Signature = 0x314E_5643; // "CVN1"
    private const int MostTriangles = 10_000_000;

    public void Write(Stream to)
    {
        // Disposing this writer flushes it but leaves the stream open, so the header is out before
        // the packed part starts.
        using (var head = new BinaryWriter(to, System.Text.Encoding.UTF8, true))
        {
            head.Write(Signature);
            head.Write(GroundHash);
        }

        using var packed = new BinaryWriter(new BrotliStream(to, CompressionLevel.Fastest, true));
        packed.Write(_corners.Length);
        packed.Write(MemoryMarshal.AsBytes(_corners.AsSpan()));
        packed.Write(_triangles.Length);
        packed.Write(MemoryMarshal.AsBytes(_triangles.AsSpan()));
        // No count goes ahead of the neighbours: there is one entry for each triangle, and Read
        // uses the triangle count for both.
        packed.Write(MemoryMarshal.AsBytes(_neighbours.AsSpan()));
        _heights.Write(packed);
    }

    /// <exception cref="InvalidDataException">It is no navigation mesh, or a damaged one.</exception>
    public static NavigationMesh Read(Stream from)
    {
        using var head = new BinaryReader(from, System.Text.Encoding.UTF8, true);
        try
        {
            if (head.ReadUInt32() != Signature)
            {
                throw new InvalidDataException("This is no navigation mesh, or one of another version.");
            }

            ulong hash = head.ReadUInt64();
            using var packed = new BinaryReader(new BrotliStream(from, CompressionMode.Decompress, true));
            Vector3[] corners = ReadArray<Vector3>(packed, packed.ReadInt32());
            int count = packed.ReadInt32();
            (int A, int B, int C)[] triangles = ReadArray<(int, int, int)>(packed, count);
            (int A, int B, int C)[] neighbours = ReadArray<(int, int, int)>(packed, count);
            // These numbers index arrays later on, so corners must lie in 0 to corners.Length - 1
            // and neighbours in -1 to count - 1, where -1 is a side without a neighbour.
            if (!Array.TrueForAll(triangles, t => AreWithin(t, 0, corners.Length)) || !Array.TrueForAll(neighbours, n => AreWithin(n, -1, count))
                || !Array.TrueForAll(corners, Maths.IsFinite))
            {
                throw new InvalidDataException("The navigation mesh is damaged.");
            }

            return new NavigationMesh(hash, corners, triangles, neighbours, GroundHeights.Read(packed));
        }
        catch (Exception failure) when (failure is EndOfStreamException or InvalidOperationException)
        {
            throw new InvalidDataException("The navigation mesh is damaged.", failure);
        }
    }

    private static bool AreWithin((int A, int B, int C) three, int least, int end) =>
        three.A >= least && three.B >= least && three.C >= least && three.A < end && three.B < end && three.C < end;

    private static T[] ReadArray<T>(BinaryReader from, int count) where T : unmanaged
    {
        // Checked before memory is taken: corners and index triples need 12 bytes each, so one
        // array stays within 120 MB. A stream that ends early makes ReadExactly throw, which Read
        // turns into InvalidDataException.
        if (count is < 0 or > MostTriangles)
        {
            throw new InvalidDataException("The navigation mesh is damaged.");
        }

        var items = new T[count];
        from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(items.AsSpan()));
        return items;
    }
}
