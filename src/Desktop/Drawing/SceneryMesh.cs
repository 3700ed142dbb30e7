using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>A mesh on the graphics card. Its baked light lies in a buffer of its own, one layer behind the other.</summary>
public sealed unsafe class SceneryMesh : IDisposable
{
    private const int Float = 0x1406, Byte = 0x1400, UnsignedByte = 0x1401, UnsignedShort = 0x1403;

    private static int s_lastNumber;
    private static ushort[] s_found = [];

    private readonly uint _array, _vertices, _light, _indices;
    private readonly int _count;
    private readonly FacingGroups? _facing;
    private readonly ushort[] _allIndices;
    private uint _seenIndices, _boundIndices;
    private ViewSides _seen;
    private (int From, int To) _bound = (-1, -1);

    public SceneryMesh(PreparedMesh mesh)
    {
        Parts = SeenParts = mesh.Parts;
        Bounds = mesh.Bounds;
        PartBounds = mesh.PartBounds;
        FewLeaves = FewSeenLeaves = mesh.FewLeaves;
        IsInRoom = mesh.LightLayers == MeshData.RoomLayers;
        _count = mesh.Vertices.Length;
        (_facing, _allIndices) = (mesh.Facing, mesh.Indices);
        _array = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(_array);
        fixed (SceneryVertex* data = mesh.Vertices)
        {
            _vertices = Rlgl.LoadVertexBuffer(data, _count * sizeof(SceneryVertex), false);
        }

        Attribute(0, 3, Float, false, sizeof(SceneryVertex), 0);
        Attribute(1, 4, Byte, true, sizeof(SceneryVertex), 12);
        Attribute(2, 2, Float, false, sizeof(SceneryVertex), 16);
        Attribute(3, 4, UnsignedByte, true, sizeof(SceneryVertex), 24);
        fixed (ushort* data = mesh.Indices)
        {
            _indices = _boundIndices = Rlgl.LoadVertexBufferElement(data, mesh.Indices.Length * sizeof(ushort), false);
        }

        if (mesh.LightLayers > 0)
        {
            fixed (uint* data = mesh.Light)
            {
                _light = Rlgl.LoadVertexBuffer(data, mesh.Light.Length * sizeof(uint), false);
            }

            if (IsInRoom)
            {
                Attribute(4, 2, UnsignedShort, true, sizeof(uint), 0);
                Attribute(5, 4, UnsignedByte, false, sizeof(uint), _count * sizeof(uint));
            }
            else
            {
                Attribute(6, 4, UnsignedByte, true, sizeof(uint), MeshData.Lamps * _count * sizeof(uint));
            }
        }

        Rlgl.DisableVertexArray();
    }

    public MeshPart[] Parts { get; }

    /// <summary>The same without triangles that look away from the eye, for <see cref="Use"/>.</summary>
    public MeshPart[] SeenParts { get; private set; }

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

    /// <summary>The same for <see cref="SeenParts"/>.</summary>
    public int FewSeenLeaves { get; private set; }

    /// <summary>Finds what may be seen; anew only after a step or a turn.</summary>
    /// <param name="distance">How near the eye is to it.</param>
    internal void Look(in ViewSides view, float distance)
    {
        const float Step = 0.4f, StepFarAway = 0.02f;
        float around = MathF.Max(Step, distance * StepFarAway);
        if (_facing == null || (_seenIndices != 0 && Vector3.Distance(view.Eye, _seen.Eye) < around && _seen.Covers(view)))
        {
            return;
        }

        if (_seenIndices == 0)
        {
            SeenParts = [.. Parts];
        }

        if (s_found.Length < _allIndices.Length)
        {
            s_found = new ushort[_allIndices.Length * 2];
        }

        _seen = view;
        int count = _facing.Find(view, around, _allIndices, Parts, s_found, SeenParts, out int fewLeaves);
        FewSeenLeaves = fewLeaves;
        Rlgl.EnableVertexArray(_array);
        if (_seenIndices == 0)
        {
            _seenIndices = _boundIndices = Rlgl.LoadVertexBufferElement(null, _allIndices.Length * sizeof(ushort), true);
        }

        Bind(_seenIndices);
        fixed (ushort* found = s_found)
        {
            Rlgl.UpdateVertexBufferElements(_seenIndices, found, count * sizeof(ushort), 0);
        }
    }

    /// <summary>Makes the mesh the one that is drawn next, lit by the layers of two periods.</summary>
    public void Use(int lightFrom, int lightTo)
    {
        Rlgl.EnableVertexArray(_array);
        Bind(_seenIndices != 0 ? _seenIndices : _indices);
        if (_light == 0)
        {
            var open = new Vector4(0f, 0f, 0f, 1f);
            Rlgl.SetVertexAttributeDefault(4, &open, (int)ShaderAttributeDataType.Vec4, 4);
            Rlgl.SetVertexAttributeDefault(5, &open, (int)ShaderAttributeDataType.Vec4, 4);
            Rlgl.SetVertexAttributeDefault(6, &open, (int)ShaderAttributeDataType.Vec4, 4);
        }
        else if (!IsInRoom && _bound != (lightFrom, lightTo))
        {
            _bound = (lightFrom, lightTo);
            Rlgl.EnableVertexBuffer(_light);
            Attribute(4, 4, UnsignedByte, true, sizeof(uint), lightFrom * _count * sizeof(uint));
            Attribute(5, 4, UnsignedByte, true, sizeof(uint), lightTo * _count * sizeof(uint));
        }
    }

    /// <summary>As above where only the shape counts, or where each copy brings its own light.</summary>
    public void UseShape()
    {
        Rlgl.EnableVertexArray(_array);
        Bind(_indices);
    }

    public void Draw(in MeshPart part) => Card.DrawIndexed(part.FirstIndex, part.IndexCount);

    /// <summary>Draws a movable thing at several places.</summary>
    public void Draw(in MeshPart part, int count) => Card.DrawIndexed(part.FirstIndex, part.IndexCount, count);

    public void Dispose()
    {
        Rlgl.UnloadVertexArray(_array);
        Rlgl.UnloadVertexBuffer(_vertices);
        Rlgl.UnloadVertexBuffer(_indices);
        if (_light != 0)
        {
            Rlgl.UnloadVertexBuffer(_light);
        }

        if (_seenIndices != 0)
        {
            Rlgl.UnloadVertexBuffer(_seenIndices);
        }
    }

    private void Bind(uint indices)
    {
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
