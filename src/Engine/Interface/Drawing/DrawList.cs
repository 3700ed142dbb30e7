/*
 * Gathers shapes in an array that Clear keeps for reuse, beside lists that shapes point into by
 * index, so all are emptied together.
 */
namespace Corvane.Engine.Interface;

/// <summary>Everything that the interface shows in a frame, back to front, as plain data.</summary>
public sealed class DrawList
{
    private Shape[] _shapes = new Shape[1024];
    private int _count;

    public ReadOnlySpan<Shape> Shapes => _shapes.AsSpan(0, _count);

    public List<CanvasRange> Canvases { get; } = [];

    public List<ClipArea> Clips { get; } = [];

    public List<Picture> Pictures { get; } = [];

    public List<TextLayout> Texts { get; } = [];

    public List<Point> Points { get; } = [];

    public void Clear()
    {
        _count = 0;
        Canvases.Clear();
        Clips.Clear();
        Pictures.Clear();
        Texts.Clear();
        Points.Clear();
    }

    public ref Shape Add()
    {
        if (_count == _shapes.Length)
        {
            // Growing moves the shapes to a new array, so a reference returned earlier no longer
            // reaches the list.
            Array.Resize(ref _shapes, _count * 2);
        }

        ref Shape shape = ref _shapes[_count++];
        // A reused slot still holds its former shape.
        shape = default;
        return ref shape;
    }

    public int Count => _count;
}
