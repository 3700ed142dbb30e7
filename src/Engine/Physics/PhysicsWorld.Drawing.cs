/*
 * Draws what the tree finds in a room onto a blueprint, after settling, so that colliders show
 * where their objects stand; a mesh is drawn piece by piece, another collider as its one solid.
 */
using Corvane.Engine.Blueprints;

namespace Corvane.Engine.Physics;

public sealed partial class PhysicsWorld
{
    internal void Draw(Blueprint onto, Box room)
    {
        Settle();
        var way = new Way(room);
        var search = new DrawSearch { Onto = onto };
        _tree.Visit(ref way, ref search);
    }

    private struct DrawSearch : IColliderVisitor, ISolidVisitor
    {
        public Blueprint Onto;
        /// <summary>
        /// A mesh hands over bare solids, so their collider's colour waits here.
        /// </summary>
        private Color _color;

        public void Visit(Collider collider, ref Way way)
        {
            _color = Blueprint.ColorOf(collider);
            if (collider.PlacedMesh is { } mesh)
            {
                mesh.Visit(ref way, ref this);
            }
            else
            {
                Onto.Draw(collider.Solid, _color);
            }
        }

        public readonly void Visit(in Solid solid, int index, ref Way way) => Onto.Draw(solid, _color);
    }
}
