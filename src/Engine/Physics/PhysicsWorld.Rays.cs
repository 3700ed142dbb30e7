/*
 * Finds the nearest collider on a straight line. Ray checks its input, settles moved colliders and
 * sends a RaySearch through the tree; each hit shortens the shared Way, so what lies behind it no
 * longer counts. The line is noted on the host's blueprint, up to the hit or over its full length.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

public sealed partial class PhysicsWorld
{
    /// <summary>The ground at a place, no farther above or below it than that; where there is none, the place itself.</summary>
    public Vector3 OnGround(Vector3 place, float within, int mask) =>
        Ray(place + Vector3.UnitY * within, -Vector3.UnitY, 2f * within, mask, out Hit ground) ? ground.Point : place;

    /// <summary>The nearest thing on a straight line, leaving out what the start lies in or on.</summary>
    /// <param name="mask">The layers that count, one bit each.</param>
    /// <param name="volumes">Whether volumes count as well.</param>
    public bool Ray(Vector3 from, Vector3 direction, float length, int mask, out Hit hit, bool volumes = false)
    {
        hit = default;
        // With a unit direction, length and hit distances are in world units, however long the
        // given vector was.
        direction = Maths.Normalize(direction);
        if (direction == Vector3.Zero || !(length > 0f) || !Maths.IsFinite(from))
        {
            return false;
        }

        Settle();
        var way = new Way(from, direction, length, Vector3.Zero);
        var search = new RaySearch { From = from, Direction = direction, Mask = mask, Volumes = volumes };
        _tree.Visit(ref way, ref search);
        hit = search.Best;
        _host.Blueprint.Note(from, from + direction * way.Length, hit.Collider != null);
        return hit.Collider != null;
    }

    private struct RaySearch : IColliderVisitor, ISolidVisitor
    {
        public Vector3 From;
        public Vector3 Direction;
        public int Mask;
        public bool Volumes;
        /// <summary>
        /// Lets the ray pass through character bodies and colliders that have a Body; Ray leaves it
        /// off.
        /// </summary>
        public bool SceneryOnly;
        public Hit Best;
        /// <summary>
        /// The collider whose pieces are being tested, since a mesh passes on only the solid and
        /// its index.
        /// </summary>
        private Collider _current;

        public void Visit(Collider collider, ref Way way)
        {
            if (!Counts(collider, Mask, Volumes) || (SceneryOnly && (collider is CharacterBody || collider.Body != null)))
            {
                return;
            }

            _current = collider;
            if (collider.PlacedMesh is { } mesh)
            {
                mesh.Visit(ref way, ref this);
            }
            else
            {
                Visit(collider.Solid, 0, ref way);
            }
        }

        public void Visit(in Solid solid, int index, ref Way way)
        {
            // At equal distances the lower Id wins, so the answer does not depend on the order in
            // which the tree is walked.
            if (solid.SeenFrom(From).Ray(Direction, way.Length, out float distance, out Vector3 normal)
                && (Best.Collider == null || distance < Best.Distance || (distance == Best.Distance && _current.Id < Best.Collider.Id)))
            {
                way.Length = distance;
                Best = new Hit(distance, From + Direction * distance, normal, _current.GroundOf(solid), _current);
            }
        }
    }

    /// <summary>
    /// The mask is tested by the bit of the object's layer: layer 3 needs bit value 8, and a mask
    /// of -1 lets all layers through.
    /// </summary>
    private static bool Counts(Collider collider, int mask, bool volumes) =>
        (mask & (1 << collider.Object.Layer)) != 0 && (volumes || !collider.IsVolume);
}
