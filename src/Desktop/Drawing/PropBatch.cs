using System.Numerics;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>Movable things of one frame: vehicles, crates, furniture. Equal meshes are drawn in one call.</summary>
public sealed unsafe class PropBatch : IDisposable
{
    private const int Float = 0x1406, FirstAttribute = 6, Rows = 7;

    private readonly List<(SceneryMesh Mesh, Instance Instance)> _props = [];
    private Instance[] _instances = new Instance[256];
    private uint _buffer;
    private int _bufferSize;

    public int Count => _props.Count;

    public void Clear() => _props.Clear();

    public void Add(SceneryMesh mesh, in Matrix4x4 m, in PropLook look) => _props.Add((mesh, new Instance(
        new Vector4(MathF.Sqrt(look.Lamps.X / 4f), MathF.Sqrt(look.Lamps.Y / 4f), MathF.Sqrt(look.Lamps.Z / 4f), 0f),
        new Vector4(m.M11, m.M21, m.M31, m.M41), new Vector4(m.M12, m.M22, m.M32, m.M42), new Vector4(m.M13, m.M23, m.M33, m.M43),
        look.Tint, look.Edge, new Vector4(look.Emission, 0f))));

    /// <summary>Sorts equal meshes together and hands their places to the graphics card.</summary>
    internal void Upload()
    {
        if (_props.Count == 0)
        {
            return;
        }

        _props.Sort(static (a, b) => a.Mesh.Number.CompareTo(b.Mesh.Number));
        if (_instances.Length < _props.Count)
        {
            _instances = new Instance[_props.Count * 2];
        }

        for (int i = 0; i < _props.Count; i++)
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
            _buffer = Rlgl.LoadVertexBuffer(null, _bufferSize * sizeof(Instance), true);
        }

        fixed (Instance* data = _instances)
        {
            Rlgl.UpdateVertexBuffer(_buffer, data, _props.Count * sizeof(Instance), 0);
        }
    }

    /// <summary>Calls back for each group of equal meshes with its first place and their number.</summary>
    internal void ForEachMesh(Action<SceneryMesh, int> draw)
    {
        for (int first = 0; first < _props.Count;)
        {
            int next = first + 1;
            while (next < _props.Count && _props[next].Mesh == _props[first].Mesh)
            {
                next++;
            }

            SceneryMesh mesh = _props[first].Mesh;
            mesh.UseShape();
            Rlgl.EnableVertexBuffer(_buffer);
            for (int row = 0; row < Rows; row++)
            {
                uint attribute = (uint)(FirstAttribute + row);
                Rlgl.SetVertexAttribute(attribute, 4, Float, false, sizeof(Instance), first * sizeof(Instance) + row * sizeof(Vector4));
                Rlgl.EnableVertexAttribute(attribute);
                Rlgl.SetVertexAttributeDivisor(attribute, 1);
            }

            draw(mesh, next - first);
            first = next;
        }
    }

    public void Dispose()
    {
        if (_buffer != 0)
        {
            Rlgl.UnloadVertexBuffer(_buffer);
        }
    }

    /// <summary>The lamps' light in the place of the baked one (attribute 6), then everything else from 7 on.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private readonly record struct Instance(Vector4 Lamps, Vector4 RowX, Vector4 RowY, Vector4 RowZ, Vector4 Tint, Vector4 Edge, Vector4 Emission);
}
