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

    private readonly List<QuadBatch> _batches = [];
    private readonly List<Vector4> _clips = [];
    private Quad[] _quads = [];
    private int _count = -1;
    private int _same;
    private Target? _target;
    private int _width, _height;

    public bool IsEmpty { get; private set; } = true;

    public uint Texture => _target?.Color ?? 0;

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
}
