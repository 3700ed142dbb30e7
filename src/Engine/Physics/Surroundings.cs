namespace Corvane.Engine.Physics;

/// <summary>All pieces within reach of one move, seen from where the character stands, so that every sweep of the move is short work.</summary>
internal sealed class Surroundings
{
    private Near[] _near = new Near[64];

    internal struct Near
    {
        public Solid Solid;
        public Box Bounds;

        /// <summary>What it is a piece of. Other falling bodies are pieces of nothing, and only falling bodies meet them.</summary>
        public Collider Collider;
    }

    public int Count { get; private set; }

    public ref readonly Near this[int index] => ref _near[index];

    public void Clear()
    {
        Array.Clear(_near, 0, Count);
        Count = 0;
    }

    public void Add(in Solid seen, Collider? collider)
    {
        if (Count == _near.Length)
        {
            Array.Resize(ref _near, Count * 2);
        }

        _near[Count++] = new Near { Solid = seen, Bounds = seen.Bounds, Collider = collider! };
    }
}
