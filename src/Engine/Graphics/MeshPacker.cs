/*
 * Packs a MeshData into a stream and builds it again from one. Write lays the arrays into one
 * plain buffer and deflates it; Read inflates that buffer, and Unpack fills new arrays from it.
 * Nothing in the buffer marks where an array starts: both sides derive the lengths from the same
 * eight sizes and cut it from front to back with Columns. So a change to the order, width or
 * folding of an array has to be made on the writing and the reading side together, with a new
 * Signature, or files already written would be misread.
 */
using System.Buffers;
using System.IO.Compression;
using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Engine.Graphics;

/// <summary>
/// The form of meshes in files, a fifth of what they take in memory. Places are rounded to an eighth of a millimetre, and
/// normals to what the graphics card reads; everything else comes back as it was.
/// </summary>
/// <remarks>
/// "CVM2", the sizes of the arrays, how long they are together, the packed arrays and their length, the parts, and at the
/// very end the bounds, which can be read without the rest. Neighbouring corners are alike, so the arrays hold differences,
/// and their low bytes lie apart from the high ones: of these hardly anything is left when they are packed.
/// </remarks>
internal static class MeshPacker
{
    private const uint Signature = 0x324D_5643; // "CVM2"
    /// <summary>
    /// MostCorners limits each size that a file states, whatever it counts: 67,108,864.
    /// </summary>
    private const int SizeCount = 8, MostCorners = 1 << 26;
    /// <summary>
    /// Powers of two have an exact inverse as floats, so Unpack can multiply by 1 / steps. 127 has
    /// none; normals are divided instead, and a full 127 comes back as exactly 1.
    /// </summary>
    private const float PlaceSteps = 8192f, TextureSteps = 65536f, NormalSteps = sbyte.MaxValue;

    public static void Write(BinaryWriter to, MeshData mesh)
    {
        int lit = mesh.Light.Length > 0 ? mesh.Light[0].Length : 0;
        // The order is part of the format, as PlainLength and Unpack pick sizes by position.
        // Weights have no size of their own, and the corners of a light layer are told once for
        // all layers; the check below makes sure that this is enough.
        int[] sizes = [mesh.Positions.Length, mesh.Normals.Length, mesh.TexCoords.Length, mesh.Colors.Length, mesh.Indices.Length, mesh.BoneIndices.Length, mesh.Light.Length, lit];
        if (mesh.BoneWeights.Length != mesh.BoneIndices.Length || Array.Exists(mesh.Light, layer => layer.Length != lit))
        {
            throw new ArgumentException("Each bone has a weight, and each layer of light as many corners as the others.", nameof(mesh));
        }

        byte[] plain = new byte[PlainLength(sizes)];
        var columns = new Columns(plain);
        for (int axis = 0; axis < 3; axis++)
        {
            columns.Write(mesh.Positions.Length, i => Round(mesh.Positions[i][axis], PlaceSteps));
        }

        Span<byte> normals = columns.Take(mesh.Normals.Length * 3);
        for (int i = 0; i < normals.Length; i++)
        {
            // Without the clamp a component a little beyond 1 would turn round: 1.01 gives 128,
            // which as a signed byte is −128.
            normals[i] = (byte)(sbyte)Math.Clamp(Round(mesh.Normals[i / 3][i % 3], NormalSteps), -sbyte.MaxValue, sbyte.MaxValue);
        }

        for (int axis = 0; axis < 2; axis++)
        {
            columns.Write(mesh.TexCoords.Length, i => Round(mesh.TexCoords[i][axis], TextureSteps));
        }

        MemoryMarshal.AsBytes(mesh.Colors.AsSpan()).CopyTo(columns.Take(mesh.Colors.Length * sizeof(uint)));
        WriteIndices(columns.Take(mesh.Indices.Length * sizeof(ushort)), mesh.Indices);
        mesh.BoneIndices.CopyTo(columns.Take(mesh.BoneIndices.Length));
        mesh.BoneWeights.CopyTo(columns.Take(mesh.BoneWeights.Length));
        WriteLight(columns.Take(lit * mesh.Light.Length * sizeof(uint)), mesh.Light, lit);

        using var packed = new MemoryStream();
        // Deflate holds bytes back until it is closed, so this block has to end before the length
        // of packed is read.
        using (var deflate = new DeflateStream(packed, CompressionLevel.Optimal, leaveOpen: true))
        {
            deflate.Write(plain);
        }

        to.Write(Signature);
        to.Write(MemoryMarshal.AsBytes(sizes.AsSpan()));
        to.Write((int)packed.Length);
        // The stream's buffer can be longer than what was written to it, hence the cut.
        to.Write(packed.GetBuffer().AsSpan(0, (int)packed.Length));
        to.Write(mesh.Parts.Length);
        foreach (MeshPart part in mesh.Parts)
        {
            to.Write(part.Material);
            to.Write(part.FirstIndex);
            to.Write(part.IndexCount);
        }

        // These 24 bytes have to stay the last: MeshData.ReadBounds finds them by counting back
        // from the end of the file. They aren't rounded, so a corner read back may lie up to 0.06
        // mm outside them.
        Span<Vector3> bounds = [mesh.Bounds.Min, mesh.Bounds.Max];
        to.Write(MemoryMarshal.AsBytes(bounds));
    }

    public static MeshData Read(BinaryReader from)
    {
        if (from.ReadUInt32() != Signature)
        {
            throw new InvalidDataException("This is no mesh, or one of another version.");
        }

        Span<int> sizes = stackalloc int[SizeCount];
        // BinaryReader takes no more than the four bytes of the signature, so the stream beneath
        // it stands right at the sizes.
        from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(sizes));
        foreach (int size in sizes)
        {
            Check(size is >= 0 and <= MostCorners);
        }

        // Kept as a long, since sizes that each pass the check can together still ask for more
        // than an array holds.
        long length = PlainLength(sizes);
        int packedLength = from.ReadInt32();
        // A stated length is held against what is left of the stream before memory is taken for
        // it. A stream that can't seek doesn't tell, and there ReadExactly throws if it ends too
        // early.
        Check(length <= int.MaxValue && packedLength >= 0 && (!from.BaseStream.CanSeek || packedLength <= from.BaseStream.Length - from.BaseStream.Position));
        // Rented arrays may be longer than asked for and hold old bytes, so everything below goes
        // by packedLength and length, not by the arrays' own lengths.
        byte[] packed = ArrayPool<byte>.Shared.Rent(packedLength), plain = ArrayPool<byte>.Shared.Rent((int)length);
        try
        {
            from.BaseStream.ReadExactly(packed, 0, packedLength);
            // Inflating from a copy in memory keeps DeflateStream, which reads in blocks, from
            // swallowing the parts and bounds behind the packed bytes.
            using (var deflate = new DeflateStream(new MemoryStream(packed, 0, packedLength), CompressionMode.Decompress))
            {
                // Too little data gives a smaller count here rather than an exception, so that
                // Check reports it as a damaged mesh.
                Check(deflate.ReadAtLeast(plain.AsSpan(0, (int)length), (int)length, throwOnEndOfStream: false) == length);
            }

            MeshData mesh = Unpack(plain, sizes);
            mesh.Parts = new MeshPart[from.ReadInt32()];
            for (int i = 0; i < mesh.Parts.Length; i++)
            {
                mesh.Parts[i] = new MeshPart(from.ReadString(), from.ReadInt32(), from.ReadInt32());
            }

            Span<Vector3> bounds = stackalloc Vector3[2];
            from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(bounds));
            mesh.Bounds = new Box(bounds[0], bounds[1]);
            return mesh;
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(packed);
            ArrayPool<byte>.Shared.Return(plain);
        }
    }

    private static MeshData Unpack(byte[] plain, ReadOnlySpan<int> sizes)
    {
        var mesh = new MeshData
        {
            Positions = new Vector3[sizes[0]], Normals = new Vector3[sizes[1]], TexCoords = new Vector2[sizes[2]], Colors = new uint[sizes[3]],
            Indices = new ushort[sizes[4]], BoneIndices = new byte[sizes[5]], BoneWeights = new byte[sizes[5]], Light = new uint[sizes[6]][],
        };
        var columns = new Columns(plain);
        // Seen as a row of floats, x, y, z, x and so on, so that each axis can be filled from its
        // own column with a stride of 3.
        Span<float> places = MemoryMarshal.Cast<Vector3, float>(mesh.Positions.AsSpan());
        for (int axis = 0; axis < 3; axis++)
        {
            columns.Read(places, axis, 3, 1f / PlaceSteps);
        }

        Span<float> normals = MemoryMarshal.Cast<Vector3, float>(mesh.Normals.AsSpan());
        ReadOnlySpan<sbyte> ways = MemoryMarshal.Cast<byte, sbyte>(columns.Take(normals.Length));
        for (int i = 0; i < ways.Length; i++)
        {
            normals[i] = ways[i] / NormalSteps;
        }

        Span<float> texture = MemoryMarshal.Cast<Vector2, float>(mesh.TexCoords.AsSpan());
        for (int axis = 0; axis < 2; axis++)
        {
            columns.Read(texture, axis, 2, 1f / TextureSteps);
        }

        columns.Take(sizes[3] * sizeof(uint)).CopyTo(MemoryMarshal.AsBytes(mesh.Colors.AsSpan()));
        ReadIndices(columns.Take(sizes[4] * sizeof(ushort)), mesh.Indices);
        columns.Take(sizes[5]).CopyTo(mesh.BoneIndices);
        columns.Take(sizes[5]).CopyTo(mesh.BoneWeights);
        // The product fits an int, because Read has already refused a total length beyond
        // int.MaxValue.
        ReadLight(columns.Take(sizes[6] * sizes[7] * sizeof(uint)), mesh.Light, sizes[7]);
        return mesh;
    }

    /// <summary>
    /// Bytes of the plain buffer; bones count twice, for index and weight. Four corners with place,
    /// normal, texture and colour and six indices take 48 + 12 + 32 + 16 + 12 = 120.
    /// </summary>
    private static long PlainLength(ReadOnlySpan<int> sizes) =>
        sizes[0] * 12L + sizes[1] * 3L + sizes[2] * 8L + sizes[3] * 4L + sizes[4] * 2L + sizes[5] * 2L + (long)sizes[6] * sizes[7] * sizeof(uint);

    private static void Check(bool isWhole)
    {
        if (!isWhole)
        {
            throw new InvalidDataException("The mesh ends in the middle, or is damaged.");
        }
    }

    private static int Round(float value, float steps) => (int)Math.Round((double)value * steps);

    /// <summary>Most triangles use the newest corners, so each index is told by how far it lies behind the next new one.</summary>
    private static void WriteIndices(Span<byte> to, ushort[] indices)
    {
        // One more than the highest index so far. The indices 0, 1, 2, 2, 1, 3 lie 0, 0, 0, 1, 2,
        // 0 behind it and are stored folded as 0, 0, 0, 2, 4, 0.
        int next = 0;
        for (int i = 0; i < indices.Length; i++)
        {
            int back = next - indices[i];
            next = Math.Max(next, indices[i] + 1);
            ushort folded = (ushort)((back << 1) ^ (back >> 31));
            (to[i], to[indices.Length + i]) = ((byte)folded, (byte)(folded >> 8));
        }
    }

    private static void ReadIndices(ReadOnlySpan<byte> from, ushort[] indices)
    {
        // Has to move exactly as in WriteIndices, since each index is told relative to it.
        int next = 0;
        ReadOnlySpan<byte> high = from[indices.Length..];
        for (int i = 0; i < indices.Length; i++)
        {
            int folded = from[i] | high[i] << 8;
            indices[i] = (ushort)(next - ((folded >> 1) ^ -(folded & 1)));
            next = Math.Max(next, indices[i] + 1);
        }
    }

    /// <summary>In the street a corner's layers are alike, and all of them see the same share of the sky. A room's layers are no light of their own.</summary>
    private static void WriteLight(Span<byte> to, uint[][] light, int corners)
    {
        if (light.Length != MeshData.LightLayers)
        {
            for (int layer = 0; layer < light.Length; layer++)
            {
                MemoryMarshal.AsBytes(light[layer].AsSpan()).CopyTo(to[(layer * corners * sizeof(uint))..]);
            }

            return;
        }

        // The colours come first, three bytes for each layer, corner by corner; behind them the
        // sky shares, layer by layer.
        Span<byte> sky = to[(corners * light.Length * 3)..];
        for (int i = 0, at = 0; i < corners; i++)
        {
            for (int layer = 0; layer < light.Length; layer++)
            {
                uint value = light[layer][i];
                (to[at++], to[at++], to[at++]) = ((byte)value, (byte)(value >> 8), (byte)(value >> 16));
                // Later layers keep only what differs from the first, so an equal share becomes 0.
                // The shift drops the colour bits, which the XOR has mixed as well.
                sky[layer * corners + i] = (byte)((value ^ (layer > 0 ? light[0][i] : 0)) >> 24);
            }
        }
    }

    private static void ReadLight(ReadOnlySpan<byte> from, uint[][] light, int corners)
    {
        ReadOnlySpan<byte> sky = from[Math.Min(from.Length, corners * light.Length * 3)..];
        // The first layer has to be complete before the others, which take their sky share from
        // it.
        for (int layer = 0; layer < light.Length; layer++)
        {
            uint[] values = light[layer] = new uint[corners];
            if (light.Length != MeshData.LightLayers)
            {
                from.Slice(layer * corners * sizeof(uint), corners * sizeof(uint)).CopyTo(MemoryMarshal.AsBytes(values.AsSpan()));
                continue;
            }

            // With five layers a corner takes 15 bytes of colour: corner 2 of layer 1 starts at 3
            // + 2 * 15 = 33.
            for (int i = 0, at = layer * 3; i < corners; i++, at += light.Length * 3)
            {
                uint own = (uint)sky[layer * corners + i] << 24;
                values[i] = from[at] | (uint)from[at + 1] << 8 | (uint)from[at + 2] << 16 | (layer > 0 ? own ^ (light[0][i] & 0xFF00_0000u) : own);
            }
        }
    }

    /// <summary>Rows of numbers one after the other, each number as its difference from the last, byte by byte.</summary>
    private ref struct Columns(Span<byte> bytes)
    {
        /// <summary>
        /// What nobody has taken yet. A copy of this struct would hand out the same bytes again, so
        /// one instance has to serve the whole buffer.
        /// </summary>
        private Span<byte> _rest = bytes;

        public Span<byte> Take(int length)
        {
            Span<byte> taken = _rest[..length];
            _rest = _rest[length..];
            return taken;
        }

        public void Write(int count, Func<int, int> value)
        {
            Span<byte> low = Take(count), second = Take(count), third = Take(count), high = Take(count);
            int last = 0;
            for (int i = 0; i < count; i++)
            {
                int now = value(i), step = now - last;
                // Folding puts the sign into the lowest bit, so small steps either way leave the
                // upper bytes 0. From 1 m to 1.001 m is 8192 to 8200, a step of 8, stored as 16;
                // the way back, −8, is stored as 15.
                uint folded = (uint)((step << 1) ^ (step >> 31));
                (low[i], second[i], third[i], high[i]) = ((byte)folded, (byte)(folded >> 8), (byte)(folded >> 16), (byte)(folded >> 24));
                last = now;
            }
        }

        public void Read(Span<float> values, int first, int stride, float scale)
        {
            int count = values.Length / stride;
            Span<byte> low = Take(count), second = Take(count), third = Take(count), high = Take(count);
            // Summed as a whole number and scaled only on output, so that no rounding error builds
            // up along the column.
            int value = 0;
            for (int i = 0; i < count; i++)
            {
                int folded = low[i] | second[i] << 8 | third[i] << 16 | high[i] << 24;
                // The shift has to be unsigned: a step of 2^30 folds to a number with the top bit
                // set, which a signed shift would make negative.
                value += (folded >>> 1) ^ -(folded & 1);
                values[first + i * stride] = value * scale;
            }
        }
    }
}
