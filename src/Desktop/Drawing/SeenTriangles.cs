using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Finds for every picture, on all cores, which triangles of the scenery paint anything: most look away from the eye, lie
/// beside the picture or between its pixels, or stand behind houses. A driver that draws without a graphics card would find
/// that out on a single core, which takes longer than the painting.
/// </summary>
/// <remarks>It also sorts them by what light and people can do to them: the fewer shadows are looked up, the better.</remarks>
internal sealed unsafe class SeenTriangles : IDisposable
{
    /// <summary>Into so many: one for each variant of the world's shader for what never moves.</summary>
    public const int Groups = 5;

    private readonly OpenBuffer?[] _buffers = new OpenBuffer?[Card.Pictures];
    private readonly List<(SceneryMesh Mesh, SurfaceVariant Dearest, int First, int Count)> _meshes = [];
    private readonly ManyHands _hands;
    private ushort[] _found = new ushort[1 << 18], _sorted = new ushort[1 << 18];
    private SurfaceVariant[] _variants = new SurfaceVariant[(1 << 18) / 3 + 1];
    private LightReach _reach = new();
    private int _next;
    private PixelGrid _pixels;
    private Vector3 _eye;
    private Cover? _houses;
    private Matrix4x4 _toCube;

    public SeenTriangles() => _hands = new ManyHands(Find);

    /// <summary>Lets the other cores begin to search.</summary>
    /// <param name="meshes">Each with the dearest variant that one of its triangles may need.</param>
    public void Begin(List<(float Distance, SceneryMesh Mesh, SurfaceVariant Dearest)> meshes, LightReach reach, Vector3 eye, in Matrix4x4 toCube, int width, int height, Cover houses)
    {
        (_reach, _eye, _toCube, _pixels, _houses) = (reach, eye, toCube, new PixelGrid(toCube, width, height), houses);
        _meshes.Clear();
        int room = 0;
        foreach ((float _, SceneryMesh mesh, SurfaceVariant dearest) in meshes)
        {
            _meshes.Add((mesh, dearest, room, 0));
            room += mesh.IndexCount;
        }

        if (room > _found.Length)
        {
            int size = room * 3 / 2;
            (_found, _sorted, _variants) = (new ushort[size], new ushort[size], new SurfaceVariant[size / 3 + 1]);
        }

        _hands.Begin(_meshes.Count);
    }

    /// <summary>Waits for them.</summary>
    public void Wait() => _hands.Finish();

    /// <summary>Waits for them, and hands what they found to the graphics card.</summary>
    public void Finish()
    {
        if (_meshes.Count == 0)
        {
            return;
        }

        Wait();
        _next = (_next + 1) % Card.Pictures;
        ref OpenBuffer? buffer = ref _buffers[_next];
        if (buffer == null || buffer.Length < _found.Length * sizeof(ushort))
        {
            buffer?.Dispose();
            buffer = new OpenBuffer(_found.Length * sizeof(ushort), true);
        }

        buffer.Refill();
        foreach ((SceneryMesh mesh, SurfaceVariant _, int first, int count) in _meshes)
        {
            mesh.SeenIndices = buffer.Id;
            if (count > 0)
            {
                buffer.Write<ushort>(_sorted.AsSpan(first, count), first * sizeof(ushort));
            }
        }
    }

    /// <summary>Between two pictures: holds on to no mesh.</summary>
    public void Forget() => _meshes.Clear();

    public void Dispose() => Array.ForEach(_buffers, static buffer => buffer?.Dispose());

    private void Find(int number)
    {
        (SceneryMesh mesh, SurfaceVariant dearest, int first, int count) = _meshes[number];
        for (int i = 0; i < mesh.Parts.Length; i++)
        {
            MeshPart part = mesh.Parts[i];
            int start = first + count;
            if (mesh.Parts.Length == 1 || (Frustum.Sees(_toCube, mesh.PartBounds[i]) && !_houses!.Hides(mesh.PartBounds[i], Cover.DeepestNiche)))
            {
                count += mesh.FindSeen(i, _eye, _pixels, _houses, _found.AsSpan(start));
            }

            Sort(mesh, i, dearest, start, first + count - start);
        }

        _meshes[number] = (mesh, dearest, first, count);
    }

    /// <summary>Puts triangles of the same variant side by side, in the order in which they were.</summary>
    private void Sort(SceneryMesh mesh, int part, SurfaceVariant dearest, int start, int count)
    {
        ReadOnlySpan<ushort> found = _found.AsSpan(start, count);
        Span<SurfaceVariant> variants = _variants.AsSpan(start / 3, count / 3);
        if (mesh.HasGroups)
        {
            mesh.FindVariants(part, dearest, _reach, found, variants);
        }
        else
        {
            variants.Fill(dearest);
        }

        int to = start;
        for (int group = 0; group < Groups; group++)
        {
            int from = to;
            for (int triangle = 0; triangle < variants.Length; triangle++)
            {
                if ((int)variants[triangle] == group)
                {
                    found.Slice(triangle * 3, 3).CopyTo(_sorted.AsSpan(to));
                    to += 3;
                }
            }

            mesh.SeenParts[group * mesh.Parts.Length + part] = mesh.Parts[part] with { FirstIndex = from, IndexCount = to - from };
        }
    }
}
