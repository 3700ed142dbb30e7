/*
 * Runs loose bodies in a Jitter world of their own and feeds it contacts with everything else. In
 * each step StepBodies prepares the bodies, Touch searches the collider tree around awake ones and
 * registers contacts, the Jitter world steps, and Hold checks fast bodies for what they passed
 * through. ShowBodies then places them between two steps. Add, Remove and Disturb keep the list of
 * bodies and wake sleepers whose support may have changed.
 */
using System.Numerics;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Corvane.Engine.Physics;

/// <summary>Loose bodies. Scenery and characters are no bodies: what a body touches of them is found here, each step anew.</summary>
public sealed partial class PhysicsWorld : IBroadPhaseFilter
{
    /// <summary>A character gives way this much before a body feels it, so that standing on a crate doesn't press it down.</summary>
    private const float Softness = 0.03f;

    private readonly Jitter2.World _bodyWorld = new()
    {
        Gravity = new JVector(0f, -9.81f, 0f),
        SolveMode = Jitter2.SolveMode.Deterministic,
        SubstepCount = 2,
    };

    /// <summary>
    /// Sorted by Id, which Add keeps up, so that loops over it don't depend on the order in which
    /// bodies came.
    /// </summary>
    private readonly List<Body> _bodies = [];

    /// <summary>
    /// True lets a pair through; only two bodies of which one ignores the other are held back.
    /// </summary>
    bool IBroadPhaseFilter.Filter(IDynamicTreeProxy proxyA, IDynamicTreeProxy proxyB) =>
        proxyA is not RigidBodyShape a || proxyB is not RigidBodyShape b || !Ignore(a.RigidBody, b.RigidBody);

    /// <summary>
    /// Lets a heap of boxes fall where nobody sees it. The runtime compiles part of that only when it first happens, and in
    /// a fight the first thing that somebody knocks over would cost a picture.
    /// </summary>
    public static void Rehearse()
    {
        const int Boxes = 24, Steps = 4;
        const float StepTime = 0.02f;
        using var world = new Jitter2.World { SolveMode = Jitter2.SolveMode.Deterministic, SubstepCount = 2 };
        for (int i = 0; i < Boxes; i++)
        {
            RigidBody box = world.CreateRigidBody();
            box.AddShape(new BoxShape(1f));
            // Boxes of size 1 stand 0.9 apart, four to a row, so neighbours overlap and touch from
            // the first step. Box 5 stands at (0.9, 0.9, 0).
            box.Position = new JVector(i % 4 * 0.9f, i / 4 * 0.9f, 0f);
        }

        Solid[] ground = [Solid.Triangle(new Vector3(-9f, 0f, -9f), new Vector3(0f, 0f, 9f), new Vector3(9f, 0f, -9f), Vector3.UnitY, default), Solid.Capsule(Vector3.Zero, Vector3.UnitY, 0.3f, default)];
        for (int i = 0; i < Steps; i++)
        {
            foreach (RigidBody box in world.RigidBodies)
            {
                // The world's null body is listed too but has no shape to read.
                for (int part = 0; part < ground.Length && box != world.NullBody; part++)
                {
                    Touch(world, box.Shapes[0], ground[part], box.Position, Softness, (ulong)part + 1UL);
                }
            }

            world.Step(StepTime, false);
        }
    }

    internal RigidBody Add(Body body)
    {
        // A body goes before the first one with a larger Id: 3 lands between 2 and 5.
        int at = _bodies.FindIndex(other => other.Id > body.Id);
        _bodies.Insert(at < 0 ? _bodies.Count : at, body);
        return _bodyWorld.CreateRigidBody();
    }

    internal void Remove(Body body, RigidBody rigid)
    {
        _bodies.Remove(body);
        // The room it filled must be read before the rigid body is removed. What lay on it is
        // woken afterwards, with a margin for bodies that only just touch.
        JBoundingBox bounds = JBoundingBox.SmallBox;
        foreach (RigidBodyShape shape in rigid.Shapes)
        {
            JBoundingBox.CreateMerged(bounds, shape.WorldBoundingBox, out bounds);
        }

        _bodyWorld.Remove(rigid);
        Wake(new Box(bounds.Min, bounds.Max).Grown(Softness));
    }

    /// <summary>Bodies beside something that comes, goes or moves may have lost or gained what they lie on.</summary>
    private void Disturb(Collider collider)
    {
        if (_ragdolls.Count > 0 && !collider.IsVolume && collider is not CharacterBody)
        {
            WakeRagdolls(collider.PlacedBounds);
        }

        // Colliders of bodies are left out here, unlike for ragdolls, since bodies meet each other
        // within the Jitter world.
        if (_bodies.Count > 0 && !collider.IsVolume && collider is not CharacterBody && collider.Body == null)
        {
            Wake(collider.PlacedBounds);
        }
    }

    private void Wake(Box room)
    {
        foreach (Body body in _bodies)
        {
            if (body.IsAsleep && body.Bounds.Overlaps(room))
            {
                body.Wake();
            }
        }
    }

    private void StepBodies()
    {
        float time = _host.Time.FixedStepTime;
        Settle();
        bool isAnyAwake = false;
        foreach (Body body in _bodies)
        {
            body.Prepare(time);
            isAnyAwake |= !body.IsAsleep;
        }

        // With everyone asleep, neither the contact search nor the step is paid for.
        if (!isAnyAwake)
        {
            return;
        }

        // Contacts count for the step that follows, so they must be registered before it.
        foreach (Body body in _bodies)
        {
            if (!body.IsKinematic && !body.IsAsleep)
            {
                Touch(body);
            }
        }

        _bodyWorld.Step(time, false);
        foreach (Body body in _bodies)
        {
            if (!body.IsKinematic && !body.IsAsleep)
            {
                // Runs before Take, so that a body is already stopped when its new state is taken.
                Hold(body);
            }

            body.Take();
        }
    }

    private void ShowBodies()
    {
        float share = _host.Time.FixedShare;
        foreach (Body body in _bodies)
        {
            body.Show(share);
        }
    }

    private static bool Ignore(RigidBody a, RigidBody b)
    {
        if (a.Tag is Body first && b.Tag is Body second)
        {
            foreach (Collider collider in second.Colliders)
            {
                // One ignored collider is enough to drop the whole pair.
                if (first.Ignores(collider))
                {
                    return true;
                }
            }
        }

        return false;
    }

    private void Touch(Body body)
    {
        foreach (RigidBodyShape shape in body.Rigid!.Shapes)
        {
            JBoundingBox bounds = shape.WorldBoundingBox;
            var room = new Box(bounds.Min, bounds.Max);
            var way = new Way(room);
            var search = new ContactSearch { World = this, Body = body, Shape = shape, Origin = room.Center };
            _tree.Visit(ref way, ref search);
        }
    }

    /// <summary>Tells a world of bodies where one of them meets a piece of scenery.</summary>
    /// <param name="origin">A place near both, so that the numbers stay small.</param>
    private static void Touch(Jitter2.World world, RigidBodyShape shape, in Solid solid, Vector3 origin, float softness, ulong id)
    {
        RigidBody rigid = shape.RigidBody;
        // Both shapes are moved by the origin, and the contact points are moved back when
        // registered: near an origin at 1000, a body at 1000.5 is computed at 0.5.
        JVector position = (Vector3)rigid.Position - origin;
        JQuaternion orientation = rigid.Orientation;
        var scenery = new SceneryShape(solid.SeenFrom(origin), position, softness);
        if (!NarrowPhase.MprEpa(scenery, shape, JQuaternion.Identity, orientation, JVector.Zero, position,
            out JVector onScenery, out JVector onBody, out JVector normal, out _))
        {
            return;
        }

        CollisionManifold manifold = default;
        manifold.BuildManifold(scenery, shape, JQuaternion.Identity, orientation, JVector.Zero, position, onScenery, onBody, normal);
        for (int i = 0; i < manifold.Count; i++)
        {
            // The null body stands in for scenery, so only the loose body is pushed.
            world.RegisterContact(id, shape.ShapeId, world.NullBody, rigid, manifold.ManifoldA[i] + (JVector)origin, manifold.ManifoldB[i] + (JVector)origin, normal);
        }
    }

    /// <summary>Keeps a fast body from passing through something thin within one step.</summary>
    private void Hold(Body body)
    {
        Vector3 start = body.CenterBefore;
        Vector3 way = (Vector3)body.Rigid!.Position - start;
        JBoundingBox bounds = body.Rigid.Shapes.Count > 0 ? body.Rigid.Shapes[0].WorldBoundingBox : default;
        Vector3 size = (Vector3)bounds.Max - (Vector3)bounds.Min;
        // Half the smallest side of the first shape's box. Moves up to half of that are let
        // through unchecked: a smallest side of 0.4 gives 0.2, so checks begin beyond 0.1. A body
        // without shapes gives 0, and one that hasn't moved still returns before the division.
        float thickness = MathF.Min(size.X, MathF.Min(size.Y, size.Z)) * 0.5f;
        float length = way.Length();
        if (length <= thickness * 0.5f)
        {
            return;
        }

        Vector3 direction = way / length;
        var path = new Way(start, direction, length, Vector3.Zero);
        var search = new RaySearch { From = start, Direction = direction, Mask = WalkerMask, SceneryOnly = true };
        _tree.Visit(ref path, ref search);
        if (search.Best.Collider != null)
        {
            // Stops the centre a little before the hit but not behind its start: a hit at 0.5 with
            // a thickness of 0.2 stops it at 0.4.
            body.StopAt(start + direction * MathF.Max(0f, search.Best.Distance - thickness * 0.5f), search.Best.Normal);
        }
    }

    /// <summary>
    /// Finds what one shape of a body touches. The visit of a collider sets _current, which the
    /// visits of its solids read for softness and id, so the mesh must be given this very struct by
    /// reference.
    /// </summary>
    private struct ContactSearch : IColliderVisitor, ISolidVisitor
    {
        public PhysicsWorld World;
        public Body Body;
        public RigidBodyShape Shape;
        public Vector3 Origin;
        private Collider _current;

        public void Visit(Collider collider, ref Way way)
        {
            // Other bodies are skipped, as the Jitter world finds those contacts itself.
            if (!Counts(collider, World.WalkerMask, false) || !way.Meets(collider.PlacedBounds) || collider.Body != null || Body.Ignores(collider))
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

        public readonly void Visit(in Solid solid, int index, ref Way way)
        {
            // The id stays the same for the same collider and solid, so that Jitter can recognise
            // a contact from step to step. The index fills the lower 24 bits and must stay below
            // 16777216 to keep out of the collider's Id: collider 3 and solid 5 give 50331653
            // below the marker bit.
            Touch(World._bodyWorld, Shape, solid, Origin, _current is CharacterBody ? Softness : 0f, (1UL << 62) | ((ulong)_current.Id << 24) | (uint)index);
        }
    }
}
