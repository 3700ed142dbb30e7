namespace Corvane.Engine.Physics;

/// <summary>Everything solid in all loaded scenes, and the questions one can ask about it.</summary>
public sealed partial class PhysicsWorld
{
    private readonly Host _host;
    private readonly BoxTree _tree = new();
    private readonly List<Collider> _moved = [];

    internal PhysicsWorld(Host host)
    {
        _host = host;
    }

    /// <summary>The layers whose colliders stop walkers, one bit each.</summary>
    public int WalkerMask { get; set; } = -1;

    internal void MarkMoved(Collider collider) => _moved.Add(collider);

    /// <summary>Brings every collider that moved to where its object stands.</summary>
    internal void Settle()
    {
        for (int i = 0; i < _moved.Count; i++)
        {
            Collider collider = _moved[i];
            collider.IsMoved = false;
            if (!collider.IsOn)
            {
                continue;
            }

            bool isSound = collider.Settle();
            if (!isSound)
            {
                Remove(collider);
            }
            else if (collider.Leaf < 0)
            {
                collider.Leaf = _tree.Add(collider, collider.PlacedBounds);
            }
            else
            {
                _tree.Move(collider.Leaf, collider.PlacedBounds);
            }
        }

        _moved.Clear();
    }

    internal void Remove(Collider collider)
    {
        if (collider.Leaf >= 0)
        {
            _tree.Remove(collider.Leaf);
            collider.Leaf = -1;
        }
    }
}
