/*
 * Receives colliders that a search of the tree comes upon.
 */
namespace Corvane.Engine.Physics;

internal interface IColliderVisitor
{
    void Visit(Collider collider, ref Way way);
}
