using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// A mesh on the graphics card. Behind its corners lies its baked light, one layer after the other, and then its triangles.
/// </summary>
public sealed unsafe class SceneryMesh : IDisposable
{
    private const int Float = 0x1406, Byte = 0x1400, UnsignedByte = 0x1401, UnsignedShort = 0x1403;

    /// <summary>So many points of shadows are looked at for each part in a picture.</summary>
    private const int MostPoints = 40_000;

    private static int s_lastNumber;

    private readonly uint _array;
    private readonly MeshRoom _room;
    private readonly int _count, _facingAt, _shownAt, _firstLayer, _layer, _indicesAt;
    private readonly bool _isSearched;

    /// <summary>How many bytes each corner takes in a layer. Cards like four; without one three take less memory.</summary>
    private readonly int _lightStep;

    /// <summary>What is searched for every picture, where that can't be read from the card's room.</summary>
    private readonly Vector3[] _corners = [];
    private readonly Facing[] _facing = [];
    private readonly ushort[] _allIndices = [];
    private readonly TriangleKind[] _kinds;

    /// <summary>How much of each triangle lies in the sun, as far as somebody has looked.</summary>
    private readonly Sunlight[] _sunlight = [];
    private int _sunVersion;
    private uint _boundIndices;
    private int _boundFirst, _keepers = 1;
    private (int From, int To) _bound = (-1, -1);

    public SceneryMesh(PreparedMesh mesh)
    {
        Parts = mesh.Parts;
        SeenParts = new MeshPart[Parts.Length * SeenTriangles.Groups];
        _kinds = Array.ConvertAll(Parts, static part => part.Material.StartsWith("leaf/", StringComparison.Ordinal) ? TriangleKind.TwoSided
            : part.Material.StartsWith("wire/", StringComparison.Ordinal) ? TriangleKind.Wire : TriangleKind.OneSided);
        Bounds = mesh.Bounds;
        PartBounds = mesh.PartBounds;
        FewLeaves = mesh.FewLeaves;
        IsInRoom = mesh.LightLayers == MeshData.RoomLayers;
        IndexCount = mesh.Indices.Length;
        _isSearched = mesh.LightLayers > 0;
        _count = mesh.Vertices.Length;

        _facingAt = Math.Max(Card.ApartBytes, _count * sizeof(Vector3));
        _shownAt = _facingAt + Math.Max(Card.ApartBytes, _count * sizeof(Facing));
        _indicesAt = _shownAt + _count * sizeof(SceneryVertex);
        if (mesh.LightLayers > 0)
        {
            _firstLayer = _shownAt + Math.Max(Card.ApartBytes, _count * sizeof(SceneryVertex));
            _lightStep = IsInRoom || Card.Pictures > 1 ? sizeof(uint) : 3;
            _layer = Math.Max(Card.ApartBytes, (_count * _lightStep + sizeof(uint)) / sizeof(uint) * sizeof(uint));
            _indicesAt = _firstLayer + (mesh.LightLayers - 1) * _layer + _count * sizeof(uint);
        }

        _array = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(_array);
        _room = new MeshRoom(_indicesAt + IndexCount * sizeof(ushort));
        _room.Write<Vector3>(mesh.Corners, 0);
        _room.Write<Facing>(mesh.Facing, _facingAt);
        _room.Write<SceneryVertex>(mesh.Vertices, _shownAt);
        _room.Write<ushort>(mesh.Indices, _indicesAt);
        for (int i = 0; i < mesh.LightLayers; i++)
        {
            if (_lightStep < sizeof(uint) && i != MeshData.Lamps)
            {
                _room.WriteOpaque(mesh.Light[i], _firstLayer + i * _layer);
            }
            else
            {
                _room.Write<uint>(mesh.Light[i], _firstLayer + i * _layer);
            }
        }

        if (HasGroups && Card.Pictures == 1)
        {
            _sunlight = new Sunlight[IndexCount / 3];
        }

        if (!_room.CanRead)
        {
            _allIndices = mesh.Indices;
            (_corners, _facing) = _isSearched ? (mesh.Corners, mesh.Facing) : ([], []);
        }

        Rlgl.EnableVertexBuffer(_room.Buffer);
        Attribute(0, 3, Float, false, sizeof(Vector3), _room.Start);
        Attribute(1, 4, Byte, true, sizeof(Facing), _room.Start + _facingAt);
        Attribute(2, 2, Float, false, sizeof(SceneryVertex), _room.Start + _shownAt);
        Attribute(3, 4, UnsignedByte, true, sizeof(SceneryVertex), _room.Start + _shownAt + sizeof(Vector2));
        if (IsInRoom)
        {
            Attribute(4, 2, UnsignedShort, true, sizeof(uint), LayerAt(0));
            Attribute(5, 4, UnsignedByte, false, sizeof(uint), LayerAt(1));
        }
        else if (mesh.LightLayers > 0)
        {
            Attribute(6, 4, UnsignedByte, true, sizeof(uint), LayerAt(MeshData.Lamps));
        }

        Rlgl.DisableVertexArray();
        StandOpen();
    }

    public MeshPart[] Parts { get; }

    /// <summary>What of them may be seen, for <see cref="Use"/>: all parts of the first group of triangles, then of the next.</summary>
    internal MeshPart[] SeenParts { get; }

    /// <summary>The buffer in which those triangles lie.</summary>
    internal uint SeenIndices { get; set; }

    public int IndexCount { get; }

    /// <summary>Its light lies in the room's picture.</summary>
    public bool IsInRoom { get; }

    /// <summary>Whose lamps shine on it; nothing where all lamps always burn.</summary>
    public District? District { get; init; }

    /// <summary>Sorts equal meshes together.</summary>
    public int Number { get; } = ++s_lastNumber;

    public Box Bounds { get; }

    public Box[] PartBounds { get; }

    /// <summary>How many indices of its leaves make a thinner tree.</summary>
    public int FewLeaves { get; }

    /// <summary>Whether its triangles can be told apart by what light does to them.</summary>
    internal bool HasGroups => _isSearched && !IsInRoom;

    private ReadOnlySpan<Vector3> Corners => _room.CanRead ? _room.Read<Vector3>(0, _count) : _corners;

    private ReadOnlySpan<ushort> AllIndices => _room.CanRead ? _room.Read<ushort>(_indicesAt, IndexCount) : _allIndices;

    /// <summary>Copies the indices of all triangles of a part that may paint a pixel. On any thread.</summary>
    internal int FindSeen(int part, Vector3 eye, in PixelGrid pixels, Cover? houses, Span<ushort> seen)
    {
        ReadOnlySpan<ushort> indices = AllIndices.Slice(Parts[part].FirstIndex, Parts[part].IndexCount);
        if (_isSearched)
        {
            return pixels.FindSeen(eye, Corners, indices, _kinds[part], houses, seen);
        }

        indices.CopyTo(seen);
        return indices.Length;
    }

    /// <summary>Tells for each triangle which shader it needs. On any thread.</summary>
    /// <param name="dearest">The dearest that any of them may need.</param>
    internal void FindVariants(int part, SurfaceVariant dearest, LightReach reach, ReadOnlySpan<ushort> indices, Span<SurfaceVariant> variants)
    {
        bool isLeaf = _kinds[part] == TriangleKind.TwoSided;
        ReadOnlySpan<Vector3> corners = Corners;
        ReadOnlySpan<Facing> facing = _room.CanRead ? _room.Read<Facing>(_facingAt, _count) : _facing;
        SunnyPlaces? sunny = _sunlight.Length > 0 && Parts[part].Material.StartsWith("surface/", StringComparison.Ordinal) ? reach.Sunny : null;
        if (sunny != null && _sunVersion != sunny.Version)
        {
            _sunVersion = sunny.Version;
            Array.Clear(_sunlight);
        }

        ReadOnlySpan<ushort> all = AllIndices;
        int left = MostPoints, own = Parts[part].FirstIndex;
        for (int i = 0, triangle = 0; i < indices.Length; i += 3, triangle++)
        {
            (ushort a, ushort b, ushort c) = (indices[i], indices[i + 1], indices[i + 2]);
            SurfaceVariant variant = reach.Find(dearest, isLeaf, corners[a], corners[b], corners[c], facing[a].Way, facing[b].Way, facing[c].Way);
            if (sunny != null && variant is SurfaceVariant.Still or SurfaceVariant.Shaded)
            {
                // They are in the order of the mesh.
                while (all[own] != a || all[own + 1] != b || all[own + 2] != c)
                {
                    own += 3;
                }

                ref Sunlight sun = ref _sunlight[own / 3];
                sun = sun == Sunlight.Unknown ? sunny.Find(corners[a], corners[b], corners[c], ref left) : sun;
                variant = reach.Find(variant, sun, facing[a].Way, facing[b].Way, facing[c].Way);
            }

            variants[triangle] = variant;
        }
    }

    /// <summary>Makes the mesh the one that is drawn next, lit by the layers of two periods, which always have to be different ones.</summary>
    public void Use(int lightFrom, int lightTo)
    {
        Rlgl.EnableVertexArray(_array);
        Bind(SeenIndices, 0);
        if (_layer > 0 && !IsInRoom && _bound != (lightFrom, lightTo))
        {
            _bound = (lightFrom, lightTo);
            Rlgl.EnableVertexBuffer(_room.Buffer);
            Attribute(4, 3, UnsignedByte, true, _lightStep, LayerAt(lightFrom));
            Attribute(5, 3, UnsignedByte, true, _lightStep, LayerAt(lightTo));
        }
    }

    /// <summary>As above where only the shape counts, or where each copy brings its own light.</summary>
    public void UseShape()
    {
        Rlgl.EnableVertexArray(_array);
        Bind(_room.Buffer, (_room.Start + _indicesAt) / sizeof(ushort));
    }

    public void Draw(in MeshPart part) => Card.DrawIndexed(_boundFirst + part.FirstIndex, part.IndexCount);

    /// <summary>Draws a movable thing at several places.</summary>
    public void Draw(in MeshPart part, int count) => Card.DrawIndexed(_boundFirst + part.FirstIndex, part.IndexCount, count);

    /// <summary>Lets it live until <see cref="Release"/>, even where its place no longer needs it.</summary>
    internal void Keep() => _keepers++;

    internal void Release()
    {
        if (--_keepers == 0)
        {
            Rlgl.UnloadVertexArray(_array);
            _room.Dispose();
        }
    }

    public void Dispose() => Release();

    /// <summary>
    /// Whatever has no baked light stands in the open. That is said before anything is drawn: to a driver a value that was
    /// never given is one of another kind, for which it compiles the shader once more.
    /// </summary>
    private static void StandOpen()
    {
        var open = new Vector4(0f, 0f, 0f, 1f);
        for (int light = 4; light <= 6; light++)
        {
            Rlgl.SetVertexAttributeDefault(light, &open, (int)ShaderAttributeDataType.Vec4, 4);
        }
    }

    /// <summary>Where in the buffer the light of a period begins.</summary>
    private int LayerAt(int layer) => _room.Start + _firstLayer + layer * _layer;

    /// <param name="first">Which of them is the first one of this mesh.</param>
    private void Bind(uint indices, int first)
    {
        _boundFirst = first;
        if (_boundIndices != indices)
        {
            Rlgl.EnableVertexBufferElement(_boundIndices = indices);
        }
    }

    private static void Attribute(uint index, int size, int type, bool normalized, int stride, int offset)
    {
        Rlgl.SetVertexAttribute(index, size, type, normalized, stride, offset);
        Rlgl.EnableVertexAttribute(index);
    }
}
