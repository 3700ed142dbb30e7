using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Desktop.Drawing;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>Keeps an interface that doesn't change as one picture: much cheaper than painting all of it again.</summary>
internal sealed class StillLayer : IDisposable
{
    /// <summary>So many pictures have to be the same before it is worth keeping one.</summary>
    private const int SameBefore = 2;

    /// <summary>A side of the squares into which the window is divided to find out where anything is painted, in pixels.</summary>
    private const int Square = 32;

    private readonly List<QuadBatch> _batches = [];
    private readonly List<Vector4> _clips = [];
    private readonly List<Vector4> _painted = [];
    private Quad[] _quads = new Quad[2048];
    private bool[] _squares = [];
    private int _count = -1;
    private int _same;
    private Target? _target;
    private int _width, _height;

    public bool IsEmpty { get; private set; } = true;

    public uint Texture => _target?.Color ?? 0;

    /// <summary>Where anything is painted: left, top, right and bottom of each part, in pixels. Elsewhere there is nothing to lay over the world.</summary>
    public ReadOnlySpan<Vector4> Painted => CollectionsMarshal.AsSpan(_painted);

    /// <summary>Lets it be painted anew.</summary>
    public void Forget() => _count = -1;

    /// <summary>Whether the quads have been the same for some time.</summary>
    public bool IsSame(ReadOnlySpan<Quad> quads, List<QuadBatch> batches, List<Vector4> clips, int width, int height)
    {
        bool isSame = _count == quads.Length && (_width, _height) == (width, height)
            && MemoryMarshal.AsBytes(quads).SequenceEqual(MemoryMarshal.AsBytes(_quads.AsSpan(0, _count)))
            && CollectionsMarshal.AsSpan(batches).SequenceEqual(CollectionsMarshal.AsSpan(_batches))
            && CollectionsMarshal.AsSpan(clips).SequenceEqual(CollectionsMarshal.AsSpan(_clips));
        if (isSame)
        {
            return ++_same >= SameBefore;
        }

        _same = 0;
        IsEmpty = true;
        (_width, _height) = (width, height);
        _count = quads.Length;
        if (_quads.Length < _count)
        {
            _quads = new Quad[Math.Max(_count, _quads.Length * 2)];
        }

        quads.CopyTo(_quads);
        _batches.Clear();
        _batches.AddRange(batches);
        _clips.Clear();
        _clips.AddRange(clips);
        return false;
    }

    /// <summary>Lets everything that is drawn go into the kept picture; gives back where it went before.</summary>
    public uint Begin()
    {
        uint screen = Rlgl.GetActiveFramebuffer();
        if (_target?.Width != _width || _target.Height != _height)
        {
            _target?.Dispose();
            _target = Target.OfColor(_width, _height, false);
        }

        FindPainted();
        _target.Use();
        Rlgl.ClearColor(0, 0, 0, 0);
        Rlgl.ClearScreenBuffers();
        return screen;
    }

    public void End(uint screen)
    {
        Rlgl.EnableFramebuffer(screen);
        Rlgl.Viewport(0, 0, _width, _height);
        IsEmpty = false;
    }

    public void Dispose() => _target?.Dispose();

    private void FindPainted()
    {
        int wide = (_width + Square - 1) / Square, high = (_height + Square - 1) / Square;
        if (_squares.Length != wide * high)
        {
            _squares = new bool[wide * high];
        }

        bool[] squares = _squares;
        Array.Clear(squares);
        foreach (ref readonly Quad quad in _quads.AsSpan(0, _count))
        {
            Vector2 a = At(quad, quad.Range.X, quad.Range.Y), b = At(quad, quad.Range.Z, quad.Range.Y), c = At(quad, quad.Range.X, quad.Range.W), d = At(quad, quad.Range.Z, quad.Range.W);
            Vector2 least = (Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d)) - Vector2.One) / Square, most = (Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d)) + Vector2.One) / Square;
            for (int y = Math.Max(0, (int)least.Y); y < high && y <= most.Y; y++)
            {
                for (int x = Math.Max(0, (int)least.X); x < wide && x <= most.X; x++)
                {
                    squares[y * wide + x] = true;
                }
            }
        }

        _painted.Clear();
        for (int y = 0; y < high; y++)
        {
            for (int x = 0; x < wide; x++)
            {
                int from = x;
                while (x < wide && squares[y * wide + x])
                {
                    x++;
                }

                if (x > from)
                {
                    _painted.Add(new Vector4(from * Square, y * Square, Math.Min(_width, x * Square), Math.Min(_height, (y + 1) * Square)));
                }
            }
        }

        static Vector2 At(in Quad quad, float x, float y) => quad.Origin + quad.Across * x + quad.Down * y;
    }
}
