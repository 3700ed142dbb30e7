/*
 * Receives solids during a search; a lone one has index 0.
 */
namespace Corvane.Engine.Physics;

internal interface ISolidVisitor
{
    void Visit(in Solid solid, int index, ref Way way);
}
