using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>Movable things of one frame: vehicles, crates, furniture. Equal meshes are drawn in one call.</summary>
public sealed unsafe class PropBatch : IDisposable
{
    private const int Float = 0x1406, FirstAttribute = 6, Rows = 7;

    /// <summary>Whatever is smaller than so many pixels isn't drawn: a bottle at the other end of the town.</summary>
    private const float LeastPixels = 2f;

    private readonly List<Prop> _props = [];
    private Instance[] _instances = new Instance[256];
    private uint _buffer;
    private int _bufferSize, _shown;

    /// <summary>What a thing is there for. In this order equal ones that are seen stand side by side, and so do those that throw shadows.</summary>
    private enum Part
    {
        Shadow,
        Both,
        Body,
        Nothing,
    }

    public int Count => _props.Count;

    public void Clear() => _props.Clear();

    public void Add(SceneryMesh mesh, in Matrix4x4 m, in PropLook look) => _props.Add(new Prop(mesh, mesh.Bounds.Transformed(m), new Instance(
        new Vector4(MathF.Sqrt(look.Lamps.X / 4f), MathF.Sqrt(look.Lamps.Y / 4f), MathF.Sqrt(look.Lamps.Z / 4f), 0f),
        new Vector4(m.M11, m.M21, m.M31, m.M41), new Vector4(m.M12, m.M22, m.M32, m.M42), new Vector4(m.M13, m.M23, m.M33, m.M43),
        look.Tint, look.Edge, new Vector4(look.Emission, look.Gone)), Part.Both));

    /// <summary>Tells where things throw their shadows.</summary>
    /// <param name="toShadows">From the world into the map of moving shadows.</param>
    internal void AddCasters(in Matrix4x4 toShadows, LightReach reach)
    {
        foreach (ref readonly Prop prop in CollectionsMarshal.AsSpan(_props))
        {
            if (Frustum.Sees(toShadows, prop.Bounds))
            {
                reach.AddCaster(prop.Bounds);
            }
        }
    }

    /// <summary>Sorts equal meshes together and hands the places of those that are seen, or throw a shadow, to the graphics card.</summary>
    /// <param name="toPicture">From the world into the picture.</param>
    /// <param name="toShadows">The same for the map of their shadows, if there is one.</param>
    /// <param name="pixel">How many metres one pixel covers at a distance of one metre.</param>
    /// <param name="houses">What may hide them.</param>
    internal void Upload(in Matrix4x4 toPicture, in Matrix4x4? toShadows, Vector3 eye, float pixel, Cover? houses = null)
    {
        _shown = 0;
        foreach (ref Prop prop in CollectionsMarshal.AsSpan(_props))
        {
            bool isLarge = Vector3.Distance(prop.Bounds.Min, prop.Bounds.Max) > LeastPixels * pixel * Vector3.Distance(prop.Bounds.Center, eye);
            bool isSeen = isLarge && Frustum.Sees(toPicture, prop.Bounds) && houses?.Hides(prop.Bounds, Cover.DeepestNiche) != true, hasShadow = toShadows is { } map && Frustum.Sees(map, prop.Bounds);
            prop.Part = isSeen ? hasShadow ? Part.Both : Part.Body : hasShadow ? Part.Shadow : Part.Nothing;
            _shown += prop.Part == Part.Nothing ? 0 : 1;
        }

        if (_shown == 0)
        {
            return;
        }

        _props.Sort(static (a, b) => a.Order.CompareTo(b.Order));
        if (_instances.Length < _shown)
        {
            _instances = new Instance[_shown * 2];
        }

        for (int i = 0; i < _shown; i++)
        {
            _instances[i] = _props[i].Instance;
        }

        if (_bufferSize < _instances.Length)
        {
            if (_buffer != 0)
            {
                Rlgl.UnloadVertexBuffer(_buffer);
            }

            _bufferSize = _instances.Length;
            _buffer = Rlgl.LoadVertexBuffer(null, Card.ApartBytes + _bufferSize * sizeof(Instance), true);
        }

        Card.Write<Instance>(_buffer, _instances.AsSpan(0, _shown), Card.ApartBytes);
    }

    /// <summary>Calls back for each group of equal meshes with their number.</summary>
    /// <param name="isShadow">Whether their shadows are wanted.</param>
    internal void ForEachMesh(bool isShadow, Action<SceneryMesh, int> draw)
    {
        Part left = isShadow ? Part.Body : Part.Shadow;
        for (int first = 0, next; first < _shown; first = next)
        {
            if (_props[first].Part == left)
            {
                next = first + 1;
                continue;
            }

            for (next = first + 1; next < _shown && _props[next].Mesh == _props[first].Mesh && _props[next].Part != left;)
            {
                next++;
            }

            SceneryMesh mesh = _props[first].Mesh;
            Use(mesh, first);
            draw(mesh, next - first);
        }
    }

    /// <summary>Draws something in the places of others, one after the other: a mesh that changes its place so often may need its shader compiled once more.</summary>
    internal void Try(SceneryMesh mesh, Action<SceneryMesh, int> draw)
    {
        for (int i = 0; i < Card.ManyChanges && _buffer != 0; i++)
        {
            Use(mesh, i);
            draw(mesh, 1);
        }
    }

    public void Dispose()
    {
        if (_buffer != 0)
        {
            Rlgl.UnloadVertexBuffer(_buffer);
        }
    }

    /// <summary>Makes a mesh the one that is drawn next, with its places from the given one on.</summary>
    private void Use(SceneryMesh mesh, int first)
    {
        mesh.UseShape();
        Rlgl.EnableVertexBuffer(_buffer);
        for (int row = 0; row < Rows; row++)
        {
            uint attribute = (uint)(FirstAttribute + row);
            Rlgl.SetVertexAttribute(attribute, 4, Float, false, sizeof(Instance), Card.ApartBytes + first * sizeof(Instance) + row * sizeof(Vector4));
            Rlgl.EnableVertexAttribute(attribute);
            Rlgl.SetVertexAttributeDivisor(attribute, 1);
        }
    }

    private record struct Prop(SceneryMesh Mesh, Box Bounds, Instance Instance, Part Part)
    {
        public readonly int Order => Part == Part.Nothing ? int.MaxValue : Mesh.Number * (int)Part.Nothing + (int)Part;
    }

    /// <summary>The lamps' light in the place of the baked one (attribute 6), then everything else from 7 on.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private readonly record struct Instance(Vector4 Lamps, Vector4 RowX, Vector4 RowY, Vector4 RowZ, Vector4 Tint, Vector4 Edge, Vector4 Emission);
}
