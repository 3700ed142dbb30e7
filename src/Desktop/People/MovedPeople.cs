using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.People;

/// <summary>
/// Moves people's skins with their bones, on all cores, and leaves out what looks away from the eye or falls between two
/// pixels. A driver that draws without a graphics card would do all that on a single one.
/// </summary>
internal sealed unsafe class MovedPeople : IDisposable
{
    private const int Float = 0x1406, Short = 0x1402, UnsignedShort = 0x1403;

    private readonly OpenBuffer?[] _vertexBuffers = new OpenBuffer?[Card.Pictures], _indexBuffers = new OpenBuffer?[Card.Pictures];
    private readonly List<Body> _bodies = [];
    private readonly ManyHands _hands;
    private readonly uint _array = Rlgl.LoadVertexArray();
    private Matrix4x4[] _bones = new Matrix4x4[8 * PersonRenderer.MostBones];
    private MovedVertex[] _vertices;
    private Vector2[] _places;
    private ushort[] _indices;
    private int _boneCount, _vertexCount, _indexCount, _picture;

    /// <param name="corners">Room for so many. More make it grow, which holds up a picture.</param>
    public MovedPeople(int corners)
    {
        const int IndicesOfCorner = 8;
        _hands = new ManyHands(Move);
        (_vertices, _places, _indices) = (new MovedVertex[corners], new Vector2[corners], new ushort[corners * IndicesOfCorner]);
    }

    public int Count => _bodies.Count;

    /// <summary>Where the people are looked at from, and how many metres one pixel covers at a distance of one metre.</summary>
    public Vector4 Eye { get; set; }

    /// <summary>The picture they are drawn into; where it isn't known, small triangles stay.</summary>
    public PixelGrid? Pixels { get; set; }

    /// <summary>Whether only their shape is wanted, as the sun sees it: the eye then says where the sun is.</summary>
    public bool IsShadow { get; init; }

    /// <param name="line">Pixels of outline.</param>
    public void Add(PersonShape shape, int level, ReadOnlySpan<Matrix4x4> bones, in PersonLook look, float line)
    {
        int vertices = shape.VerticesOf(level).Length, indices = shape.IndicesOf(level).Length * (line > 0f ? 2 : 1);
        int boneCount = bones.Length + (level < PersonModel.Far ? SingleFingers.BoneCount : 0);
        Reserve(ref _bones, _boneCount + boneCount);
        Reserve(ref _vertices, _vertexCount + vertices);
        Reserve(ref _places, _vertexCount + vertices);
        Reserve(ref _indices, _indexCount + indices);
        bones.CopyTo(_bones.AsSpan(_boneCount));
        if (level < PersonModel.Far)
        {
            SingleFingers.Write(shape.Model, look, _bones.AsSpan(_boneCount, boneCount));
        }

        _bodies.Add(new Body { Shape = shape, Level = level, Look = look, Line = line, FirstBone = _boneCount, FirstVertex = _vertexCount, FirstIndex = _indexCount });
        _boneCount += boneCount;
        _vertexCount += vertices;
        _indexCount += indices;
    }

    /// <summary>Lets the other cores move everybody who was added.</summary>
    public void BeginMove() => _hands.Begin(Count);

    /// <summary>Waits for them, and hands everybody to the graphics card.</summary>
    public void FinishMove()
    {
        if (Count == 0)
        {
            return;
        }

        _hands.Finish();
        _picture = (_picture + 1) % Card.Pictures;
        OpenBuffer vertices = Refill(ref _vertexBuffers[_picture], Card.ApartBytes + _vertices.Length * sizeof(MovedVertex));
        vertices.Write<MovedVertex>(_vertices.AsSpan(0, _vertexCount), Card.ApartBytes);
        OpenBuffer indices = Refill(ref _indexBuffers[_picture], _indices.Length * sizeof(ushort));
        foreach (ref readonly Body body in CollectionsMarshal.AsSpan(_bodies))
        {
            indices.Write<ushort>(_indices.AsSpan(body.FirstIndex, body.Seen + body.SeenInk), body.FirstIndex * sizeof(ushort));
        }
    }

    /// <summary>Makes somebody the one who is drawn next.</summary>
    /// <param name="later">Lets him begin so many corners later, only to try a shader with other places.</param>
    public ref readonly Body Use(int number, int later = 0)
    {
        ref readonly Body body = ref CollectionsMarshal.AsSpan(_bodies)[number];
        Rlgl.EnableVertexArray(_array);
        Rlgl.EnableVertexBuffer(_vertexBuffers[_picture]!.Id);
        Rlgl.EnableVertexBufferElement(_indexBuffers[_picture]!.Id);
        int first = Card.ApartBytes + (body.FirstVertex + later) * sizeof(MovedVertex);
        Attribute(0, 3, Float, false, first);
        Attribute(1, 3, Float, false, first + 12);
        Attribute(2, 4, Short, true, first + 24);
        Attribute(3, 2, UnsignedShort, true, first + 32);
        Attribute(4, 2, Float, false, first + 36);
        return ref body;
    }

    public void Clear()
    {
        _bodies.Clear();
        _boneCount = _vertexCount = _indexCount = 0;
    }

    public void Dispose()
    {
        Rlgl.UnloadVertexArray(_array);
        Array.ForEach(_vertexBuffers, static buffer => buffer?.Dispose());
        Array.ForEach(_indexBuffers, static buffer => buffer?.Dispose());
    }

    /// <summary>Gets a buffer ready for so many bytes.</summary>
    private static OpenBuffer Refill(ref OpenBuffer? buffer, int length)
    {
        if (buffer == null || buffer.Length < length)
        {
            buffer?.Dispose();
            buffer = new OpenBuffer(length, true);
        }

        buffer.Refill();
        return buffer;
    }

    private static void Reserve<T>(ref T[] items, int count)
    {
        if (count > items.Length)
        {
            Array.Resize(ref items, Math.Max(count, items.Length * 2));
        }
    }

    private static void Attribute(uint index, int size, int type, bool normalized, int offset)
    {
        Rlgl.SetVertexAttribute(index, size, type, normalized, sizeof(MovedVertex), offset);
        Rlgl.EnableVertexAttribute(index);
    }

    private void Move(int number)
    {
        ref Body body = ref CollectionsMarshal.AsSpan(_bodies)[number];
        ReadOnlySpan<ushort> indices = body.Shape.IndicesOf(body.Level);
        ReadOnlySpan<PersonVertex> resting = body.Shape.VerticesOf(body.Level);
        Span<MovedVertex> moved = _vertices.AsSpan(body.FirstVertex, resting.Length);
        MoveSkin(resting, moved, MemoryMarshal.Cast<Matrix4x4, Vector4>(_bones.AsSpan(body.FirstBone)), body.Look.Overlay);
        Span<Vector2> places = _places.AsSpan(body.FirstVertex, resting.Length);
        PixelGrid pixels = Pixels.GetValueOrDefault();
        bool isCounted = Pixels != null;
        for (int i = 0; isCounted && i < moved.Length; i++)
        {
            places[i] = pixels.Find(moved[i].World);
        }

        Span<ushort> seen = _indices.AsSpan(body.FirstIndex);
        Vector3 eye = Eye.AsVector3();
        int head = body.Shape.HeadOf(body.Level);
        for (int i = 0; i + 2 < indices.Length; i += 3)
        {
            Vector3 a = moved[indices[i]].World;
            if (Vector3.Dot(Vector3.Cross(moved[indices[i + 1]].World - a, moved[indices[i + 2]].World - a), IsShadow ? eye : eye - a) <= 0f
                && !(isCounted && pixels.Misses(places[indices[i]], places[indices[i + 1]], places[indices[i + 2]])))
            {
                Keep(indices, i, seen, ref body.Seen);
                body.SeenBelow = i < head ? body.Seen : body.SeenBelow;
            }
        }

        if (body.Line > 0f)
        {
            MoveInk(moved, places, body.Line, body.Look.Outline.A);
            seen = seen[body.Seen..];
            for (int i = 0; i + 2 < indices.Length; i += 3)
            {
                // Fine wires are lines themselves.
                Vector3 a = moved[indices[i]].Ink;
                if (resting[indices[i]].Shade >= 0 && Vector3.Dot(Vector3.Cross(moved[indices[i + 1]].Ink - a, moved[indices[i + 2]].Ink - a), eye - a) >= 0f
                    && !(isCounted && pixels.Misses(places[indices[i]], places[indices[i + 1]], places[indices[i + 2]])))
                {
                    Keep(indices, i, seen, ref body.SeenInk);
                }
            }
        }

        static void Keep(ReadOnlySpan<ushort> indices, int triangle, Span<ushort> seen, ref int count)
        {
            seen[count] = indices[triangle];
            seen[count + 1] = indices[triangle + 1];
            seen[count + 2] = indices[triangle + 2];
            count += 3;
        }
    }

    /// <param name="rows">Four for each bone.</param>
    private static void MoveSkin(ReadOnlySpan<PersonVertex> resting, Span<MovedVertex> moved, ReadOnlySpan<Vector4> rows, in OverlayLook overlay)
    {
        for (int i = 0; i < resting.Length; i++)
        {
            ref readonly PersonVertex from = ref resting[i];
            Vector4 x = Vector4.Zero, y = Vector4.Zero, z = Vector4.Zero, place = Vector4.Zero;
            for (uint bones = from.Bones, weights = from.Weights; weights != 0; bones >>= 8, weights >>= 8)
            {
                float weight = (weights & 255) / 255f;
                ReadOnlySpan<Vector4> bone = rows.Slice((int)(bones & 255) * 4, 4);
                x += bone[0] * weight;
                y += bone[1] * weight;
                z += bone[2] * weight;
                place += bone[3] * weight;
            }

            Vector3 normal = Vector3.Normalize((x * from.NormalX + y * from.NormalY + z * from.NormalZ).AsVector3()) * short.MaxValue;
            ref MovedVertex to = ref moved[i];
            to.World = (x * from.Position.X + y * from.Position.Y + z * from.Position.Z + place).AsVector3();
            (to.NormalX, to.NormalY, to.NormalZ) = ((short)normal.X, (short)normal.Y, (short)normal.Z);
            to.Shade = (short)(MathF.Min(MathF.Abs(from.Shade / 127f), 1f) * short.MaxValue);
            to.Place = Unsafe.BitCast<(ushort, ushort), uint>((from.PlaceX, from.PlaceY));
            if (overlay.Light.W > 0f)
            {
                var at = new Vector4(from.Position, 1f);
                to.OnBody = new Vector2(Vector4.Dot(overlay.Fade, at), Vector4.Dot(overlay.Flow, at));
            }
        }
    }

    /// <summary>Pushes the outline out of the body.</summary>
    /// <param name="coloured">How much of the ink a colour replaces; such a line is wider.</param>
    private void MoveInk(Span<MovedVertex> moved, Span<Vector2> places, float line, float coloured)
    {
        const float Thinnest = 0.0006f, Widest = 0.006f;

        // Deeper than hair on a forehead, a collar on a neck or a nose is thick: less, and it would break through there in spots.
        const float Behind = 0.024f;
        Vector3 eye = Eye.AsVector3();
        for (int i = 0; i < moved.Length; i++)
        {
            ref MovedVertex vertex = ref moved[i];
            Vector3 away = vertex.World - eye, normal = new Vector3(vertex.NormalX, vertex.NormalY, vertex.NormalZ) / short.MaxValue;
            float distance = away.Length();
            float ink = Math.Clamp(line * Eye.W * distance, Thinnest, Widest + Thinnest * distance);
            vertex.Ink = vertex.World + normal * MathF.Max(ink, 0.018f * coloured) + away / distance * Behind;
            places[i] = Pixels?.Find(vertex.Ink) ?? default;
        }
    }

    /// <summary>Somebody who is drawn, and which part of the indices shows him and his outline.</summary>
    internal struct Body
    {
        public PersonShape Shape;
        public int Level;
        public PersonLook Look;
        public float Line;
        public int FirstBone, FirstVertex, FirstIndex, Seen, SeenInk;

        /// <summary>How many of the seen indices come before those of eyes, mouth and neck.</summary>
        public int SeenBelow;
    }
}
