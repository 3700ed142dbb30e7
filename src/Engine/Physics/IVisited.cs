namespace Corvane.Engine.Physics;

/// <summary>
/// A component beside a volume that wants to know who comes and goes. It hears of it even while it is switched off itself.
/// </summary>
public interface IVisited
{
    void OnVisitorEntered(Collider visitor);

    /// <summary>Also called while a visitor is being destroyed, when it can still be read.</summary>
    void OnVisitorLeft(Collider visitor);
}
