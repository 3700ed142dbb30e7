using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Finds for every picture, on all cores, which triangles of the scenery paint anything: most look away from the eye, lie
/// beside the picture or between its pixels, or stand behind houses. A driver that draws without a graphics card would find
/// that out on a single core, which takes longer than the painting.
/// </summary>
internal sealed unsafe class SeenTriangles : IDisposable
{
    private readonly uint[] _buffers = new uint[Card.Pictures];
    private readonly int[] _rooms = new int[Card.Pictures];
    private readonly uint _array = Rlgl.LoadVertexArray();
    private readonly List<(SceneryMesh Mesh, int First, int Count)> _meshes = [];
    private readonly ManyHands _hands;
    private ushort[] _found = new ushort[1 << 18];
    private int _next;
    private PixelGrid _pixels;
    private Vector3 _eye;
    private Cover? _houses;
    private Matrix4x4 _toCube;
    private bool _hasAllLeaves;

    public SeenTriangles() => _hands = new ManyHands(Find);

    /// <summary>Lets the other cores begin to search.</summary>
    public void Begin(List<(float Distance, SceneryMesh Mesh)> meshes, Vector3 eye, in Matrix4x4 toCube, int width, int height, Cover houses, bool hasAllLeaves)
    {
        (_eye, _toCube, _pixels, _houses, _hasAllLeaves) = (eye, toCube, new PixelGrid(toCube, width, height), houses, hasAllLeaves);
        _meshes.Clear();
        int room = 0;
        foreach ((float _, SceneryMesh mesh) in meshes)
        {
            _meshes.Add((mesh, room, 0));
            room += mesh.IndexCount;
        }

        if (room > _found.Length)
        {
            _found = new ushort[room * 3 / 2];
        }

        _hands.Begin(_meshes.Count);
    }

    /// <summary>Waits for them, and hands what they found to the graphics card.</summary>
    public void Finish()
    {
        if (_meshes.Count == 0)
        {
            return;
        }

        _hands.Finish();
        _next = (_next + 1) % Card.Pictures;
        Rlgl.EnableVertexArray(_array);
        ref uint buffer = ref _buffers[_next];
        if (_rooms[_next] < _found.Length)
        {
            Free(buffer);
            buffer = Rlgl.LoadVertexBufferElement(null, (_rooms[_next] = _found.Length) * sizeof(ushort), true);
        }

        fixed (ushort* found = _found)
        {
            foreach ((SceneryMesh mesh, int first, int count) in _meshes)
            {
                mesh.SeenIndices = buffer;
                if (count > 0)
                {
                    Rlgl.UpdateVertexBufferElements(buffer, found + first, count * sizeof(ushort), first * sizeof(ushort));
                }
            }
        }
    }

    public void Dispose()
    {
        Rlgl.UnloadVertexArray(_array);
        Array.ForEach(_buffers, Free);
    }

    private static void Free(uint buffer)
    {
        if (buffer != 0)
        {
            Rlgl.UnloadVertexBuffer(buffer);
        }
    }

    private void Find(int number)
    {
        (SceneryMesh mesh, int first, int count) = _meshes[number];
        for (int i = 0; i < mesh.Parts.Length; i++)
        {
            MeshPart part = mesh.Parts[i];
            int start = first + count;
            if (mesh.Parts.Length == 1 || (Frustum.Sees(_toCube, mesh.PartBounds[i]) && !_houses!.Hides(mesh.PartBounds[i], Cover.DeepestNiche)))
            {
                count += mesh.FindSeen(i, _eye, _pixels, _houses, _hasAllLeaves, _found.AsSpan(start));
            }

            mesh.SeenParts[i] = part with { FirstIndex = start, IndexCount = first + count - start };
        }

        _meshes[number] = (mesh, first, count);
    }
}
