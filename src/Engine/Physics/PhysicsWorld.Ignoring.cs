namespace Corvane.Engine.Physics;

public sealed partial class PhysicsWorld
{
    private readonly List<Collider> _below = [];

    /// <summary>
    /// Lets two colliders pass through each other, or stop each other again. Queries and volumes still see both.
    /// It lasts until it is taken back or one of them is destroyed.
    /// </summary>
    public void Ignore(Collider first, Collider second, bool ignored = true)
    {
        if (first.SetIgnored(second, ignored) | second.SetIgnored(first, ignored))
        {
            Wake(first.PlacedBounds);
        }
    }

    /// <summary>The same for one collider and all colliders of a tree, switched on or not.</summary>
    public void Ignore(Collider first, SceneObject tree, bool ignored = true)
    {
        _below.Clear();
        tree.GetAllBelow(_below, true);
        foreach (Collider second in _below)
        {
            if (second != first)
            {
                Ignore(first, second, ignored);
            }
        }

        _below.Clear();
    }
}
