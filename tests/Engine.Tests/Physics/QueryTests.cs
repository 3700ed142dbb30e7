/*
 * Checks rays, sweeps, overlaps and nearest points against distances that can be worked out by
 * hand or by a second, slower way. Most tests build a course, change its colliders and query at
 * once, because queries must see the present state without a frame in between. The rest compare a
 * large mesh with a search through its pieces, and the two distance routines with each other on
 * random shapes. Random input has fixed seeds, so a failing case comes back.
 */
using System.Numerics;
using Corvane.Engine.Physics;
using Corvane.Engine.Tests.Navigation;

namespace Corvane.Engine.Tests.Physics;

public class QueryTests
{
    /// <summary>
    /// All bits of -1 are set, so the mask lets every layer through.
    /// </summary>
    private const int All = -1;

    /// <summary>
    /// Changes the parent's place, the size, the layer and Enabled one after the other, and queries
    /// after each change without running a frame. A cached shape that is not renewed by one of
    /// these changes fails here.
    /// </summary>
    [Fact]
    public void Colliders_stand_where_their_objects_stand_now()
    {
        using var course = new Course();
        BoxCollider box = course.Box(new Vector3(0f, 0f, 5f), Vector3.One);
        Transform parent = course.Game.World.Create("cart").Transform;
        box.Transform.SetParent(parent);
        Assert.True(course.Physics.Ray(Vector3.Zero, Vector3.UnitZ, 10f, All, out Hit hit));
        // The centre is at 5 and half the depth is 0.5, so the near face is at 4.5.
        Assert.Equal(4.5f, hit.Distance, 4);
        Assert.Equal(-Vector3.UnitZ, hit.Normal);
        parent.Position = new Vector3(0f, 0f, 2f);
        Assert.True(course.Physics.Ray(Vector3.Zero, Vector3.UnitZ, 10f, All, out hit));
        // The box follows its parent by 2, from 4.5 to 6.5.
        Assert.Equal(6.5f, hit.Distance, 4);
        box.Size = new Vector3(1f, 1f, 3f);
        Assert.True(course.Physics.Ray(Vector3.Zero, Vector3.UnitZ, 10f, All, out hit));
        // The centre is now at 7, and half of the new depth of 3 brings the near face to 5.5.
        Assert.Equal(5.5f, hit.Distance, 4);
        box.Object.Layer = 12;
        // Mask 1 holds layer 0 only, and the box has just gone to layer 12.
        Assert.False(course.Physics.Ray(Vector3.Zero, Vector3.UnitZ, 10f, 1, out _));
        Assert.True(course.Physics.Ray(Vector3.Zero, Vector3.UnitZ, 10f, 1 << 12, out _));
        box.Enabled = false;
        Assert.False(course.Physics.Ray(Vector3.Zero, Vector3.UnitZ, 10f, All, out _));
    }

    /// <summary>
    /// Every shape is built so that its near side touches the origin of its own object and the rest
    /// lies behind it along +Z. With the object placed 4 m along the way, one set of expected
    /// distances then serves all shapes.
    /// </summary>
    [Fact]
    public void Every_probe_finds_every_shape_at_the_true_distance()
    {
        using var course = new Course();
        var triangle = new CollisionData();
        // The origin is inside the triangle and not on an edge, so the probes meet its face.
        triangle.Triangles.Add(new CollisionTriangle(new(-1f, -1f, 0f), new(3f, -1f, 0f), new(-1f, 3f, 0f), GroundKind.Metal));
        var box = new CollisionData();
        // The second vector holds half sizes: 0.5 around a centre at 0.5 puts the near face at 0.
        box.Boxes.Add(new CollisionBox(new(0f, 0f, 0.5f), new(1f, 1f, 0.5f), 0f, GroundKind.Metal));
        Action<SceneObject>[] shapes =
        [
            thing => thing.Add<BoxCollider>().Center = new(0f, 0f, 0.5f),
            thing => thing.Add<SphereCollider>().Center = new(0f, 0f, 0.5f),
            thing => { CapsuleCollider capsule = thing.Add<CapsuleCollider>(); capsule.Radius = 0.4f; capsule.Center = new(0f, 0f, 0.4f); },
            thing => thing.Add<HullCollider>().Points = [new(-1f, -1f, 0f), new(1f, -1f, 0f), new(0f, 1f, 0f), new(0f, 0f, 2f)],
            thing => thing.Add<MeshCollider>().Data = triangle,
            thing => thing.Add<MeshCollider>().Data = box,
        ];
        foreach (Vector3 way in new[] { Vector3.UnitZ, -Vector3.UnitX, Vector3.Normalize(new Vector3(1f, 0f, 2f)) })
        {
            foreach (Action<SceneObject> shape in shapes)
            {
                SceneObject thing = course.Game.World.Create("shape", active: false);
                // Stands hundreds of metres from the world's origin, where floats are coarser, so
                // precision lost in world coordinates would show in the distances.
                thing.Transform.Place(new Vector3(700f, 5f, -300f) + way * 4f, Maths.Look(way));
                shape(thing);
                thing.SetActive(true);
                var start = new Vector3(700f, 5f, -300f);
                Quaternion turn = Maths.Look(way);
                Assert.True(course.Physics.Ray(start, way, 9f, All, out Hit ray));
                Assert.True(course.Physics.SweepSphere(start, 0.25f, way, 9f, All, out Hit sphere));
                // The box is turned with the way, so its half depth of 0.5 points ahead and it
                // travels 4 - 0.5 = 3.5.
                Assert.True(course.Physics.SweepBox(start, new Vector3(0.3f, 0.2f, 0.5f), turn, way, 9f, All, out Hit turnedBox));
                Assert.Equal(4f, ray.Distance, 2e-3f);
                // A sweep's distance is how far the centre travels: 4 less the radius of 0.25.
                Assert.Equal(3.75f, sphere.Distance, 2e-3f);
                Assert.Equal(3.5f, turnedBox.Distance, 2e-3f);
                foreach (Hit hit in new[] { ray, sphere, turnedBox })
                {
                    Assert.True(Vector3.Dot(hit.Normal, way) < -0.999f, $"{thing.Components[0]}: {hit.Normal}");
                    // The point lies on the surface that was hit, not at the probe's centre, so it
                    // is 4 m along for all three probes.
                    Assert.Equal(4f, Vector3.Dot(hit.Point - start, way), 2e-3f);
                }

                // Just short of the 3.75 that is needed, so the sweep must end without a hit.
                Assert.False(course.Physics.SweepSphere(start, 0.25f, way, 3.7f, All, out _));
                Assert.False(course.Physics.SweepSphere(start, 0.25f, -way, 9f, All, out _));
                // Removes the shape, as the next one is put in the same place.
                thing.Destroy();
            }
        }
    }

    /// <summary>
    /// The expected distance comes from trying every piece in turn, so whatever the world does to
    /// skip pieces must not lose the nearest one.
    /// </summary>
    [Fact]
    public void A_place_of_thousands_of_pieces_is_hit_where_the_nearest_of_them_is()
    {
        // A second mesh from the same builder serves as the reference, and only the other one is
        // in the world.
        var place = new CollisionMesh(Quarter.Build());
        using var course = new Course();
        course.Mesh(Quarter.Build());
        var chance = new Random(11);
        int hits = 0;
        for (int i = 0; i < 3000; i++)
        {
            // Every third ray goes along an axis.
            var from = new Vector3(Either() * 24f, 1f + chance.NextSingle() * 5f, Either() * 24f);
            // Of the rays along an axis, those with an even i go along +X and the others straight
            // down: i = 0 gives +X, i = 3 gives -Y. Zero components in a direction are a special
            // case for ray tests against boxes.
            Vector3 way = i % 3 == 0 ? (i % 2 == 0 ? Vector3.UnitX : -Vector3.UnitY) : Vector3.Normalize(new Vector3(Either(), Either() * 0.3f, Either()));
            float length = 1f + chance.NextSingle() * 30f, nearest = float.PositiveInfinity;
            for (int piece = 0; piece < place.Count; piece++)
            {
                // This Ray takes no start, so the piece is first expressed relative to the ray's
                // own start.
                if (place[piece].SeenFrom(from).Ray(way, length, out float distance, out _))
                {
                    nearest = MathF.Min(nearest, distance);
                }
            }

            bool isHit = course.Physics.Ray(from, way, length, All, out Hit hit);
            // A miss counts as infinity on both sides, so a hit found by only one of the two ways
            // fails as well.
            Assert.Equal(nearest, isHit ? hit.Distance : float.PositiveInfinity, 1e-4f);
            hits += isHit ? 1 : 0;
        }

        // Makes sure that the rays had a fair share of both hits and misses, or the comparison
        // would prove little.
        Assert.InRange(hits, 500, 2900);

        float Either() => chance.NextSingle() * 2f - 1f;
    }

    /// <summary>
    /// A probe ignores what it already touches at its start. In a mesh this goes piece by piece, so
    /// the ground under a sphere is left out while a wall in the same mesh is still found.
    /// </summary>
    [Fact]
    public void Probes_leave_out_what_they_start_in_but_not_the_rest_of_a_mesh()
    {
        using var course = new Course();
        var town = new CollisionData();
        // Ten strips of 1 m make up the ground, so the sphere crosses several seams and touches
        // pieces it did not start in.
        for (int x = -5; x < 5; x++)
        {
            Course.Quad(town, new(x, 0f, -5f), new(x + 1f, 0f, -5f), new(x + 1f, 0f, 5f), new(x, 0f, 5f));
        }

        town.Boxes.Add(new CollisionBox(new(4f, 1f, 0f), new(0.1f, 1f, 5f), 0f, GroundKind.Wood));
        MeshCollider mesh = course.Mesh(town);
        // With a radius of 0.3 the sphere first just touches the ground and then sits 0.05 deep in
        // it.
        foreach (float height in new[] { 0.3f, 0.25f })
        {
            Assert.True(course.Physics.SweepSphere(new Vector3(0.5f, height, 0f), 0.3f, Vector3.UnitX, 9f, All, out Hit wall));
            // The wall's near face is at 3.9. From 0.5, with the radius of 0.3 taken off, that
            // leaves 3.1.
            Assert.Equal(3.1f, wall.Distance, 3);
            Assert.Equal(GroundKind.Wood, wall.Ground);
            Assert.Same(mesh, wall.Collider);
        }

        BoxCollider crate = course.Box(new Vector3(0f, 5f, 0f), Vector3.One);
        Assert.False(course.Physics.Ray(new Vector3(0f, 5f, 0f), Vector3.UnitX, 9f, All, out _));
        // The sphere reaches from 0.4 to 0.8 and the crate's face is at 0.5, so they overlap at
        // the start and even a sweep into the crate leaves it out.
        Assert.False(course.Physics.SweepSphere(new Vector3(0.6f, 5f, 0f), 0.2f, -Vector3.UnitX, 9f, All, out _));
        Assert.True(course.Physics.SweepSphere(new Vector3(0.6f, 5f, 0f), 0.2f, -Vector3.UnitY, 9f, All, out Hit floor));
        // The ground below is still found: from 5 down to 0, less the radius of 0.2.
        Assert.Equal(4.8f, floor.Distance, 3);
        // The crate is in reach of a sweep along -X, but a direction of zero or a length of 0 must
        // give no hit instead of a division by zero.
        Assert.False(course.Physics.SweepSphere(new Vector3(3f, 5f, 0f), 0.2f, Vector3.Zero, 9f, All, out _));
        Assert.False(course.Physics.SweepSphere(new Vector3(3f, 5f, 0f), 0.2f, -Vector3.UnitX, 0f, All, out _));
        // A point inside the box is its own nearest point; one outside is moved to the closest
        // face.
        Assert.Equal(new Vector3(0.2f, 5.1f, 0f), crate.NearestPoint(new Vector3(0.2f, 5.1f, 0f)));
        Assert.Equal(new Vector3(0.5f, 5f, 0.1f), crate.NearestPoint(new Vector3(3f, 5f, 0.1f)));
    }

    /// <summary>
    /// A buffer smaller than the number of hits must hold the nearest ones in order, not the first
    /// ones that were come across. Where distances are equal, the older collider comes first, which
    /// keeps results repeatable.
    /// </summary>
    [Fact]
    public void Full_buffers_keep_the_nearest_and_ties_go_by_age()
    {
        using var course = new Course();
        BoxCollider[] boxes = new BoxCollider[12];
        for (int i = 0; i < boxes.Length; i++)
        {
            // 5 and 12 have no common factor, so each place is filled once but out of order: 0, 5,
            // 10, 3 and so on. Order by age and order by distance therefore differ.
            int place = (i * 5) % boxes.Length;
            boxes[place] = course.Box(new Vector3(0f, 0f, 2f + place), new Vector3(1f, 1f, 0.5f));
        }

        var hits = new Hit[4];
        Assert.Equal(4, course.Physics.SweepSphere(Vector3.Zero, 0.2f, Vector3.UnitZ, 50f, All, hits));
        var found = new Collider[4];
        Assert.Equal(4, course.Physics.OverlapSphere(Vector3.Zero, 30f, All, found));
        for (int i = 0; i < 4; i++)
        {
            Assert.Same(boxes[i], hits[i].Collider);
            Assert.Same(boxes[i], found[i]);
        }

        BoxCollider left = course.Box(new Vector3(-2f, 40f, 0f), Vector3.One);
        BoxCollider right = course.Box(new Vector3(2f, 40f, 0f), Vector3.One);
        // Both boxes have their near face 1.5 m from the capsule's middle line, within its radius
        // of 1.6, so only age can decide.
        Assert.Equal(2, course.Physics.OverlapCapsule(new Vector3(0f, 40f, 0f), new Vector3(0f, 42f, 0f), 1.6f, All, found));
        Assert.Same(left, found[0]);
        Assert.Same(right, found[1]);
        // Overlaps leave volumes out unless they are asked for, so the same sphere finds one
        // collider and then two.
        left.IsVolume = true;
        Assert.Equal(1, course.Physics.OverlapSphere(new Vector3(0f, 40f, 0f), 2f, All, found));
        Assert.Equal(2, course.Physics.OverlapSphere(new Vector3(0f, 40f, 0f), 2f, All, found, volumes: true));
        // The box's top is at 40.5, 0.5 below the sphere's centre: 0.6 reaches it and 0.4 does
        // not.
        Assert.True(course.Physics.TouchesSphere(new Vector3(2f, 41f, 0f), 0.6f, All));
        Assert.False(course.Physics.TouchesSphere(new Vector3(2f, 41f, 0f), 0.4f, All));
    }

    /// <summary>
    /// A collider without a usable shape must neither stop a query nor be hit, and its error may be
    /// logged only once, however many frames and queries follow.
    /// </summary>
    [Fact]
    public void Faulty_colliders_are_left_out_and_told_once()
    {
        using var course = new Course();
        BoxCollider flat = course.Box(new Vector3(0f, 0f, 2f), new Vector3(1f, 0f, 1f), name: "flat box");
        BoxCollider lost = course.Box(new Vector3(0f, 0f, 4f), Vector3.One, name: "lost box");
        // One coordinate that is not a number makes the distance to the box meaningless.
        lost.Transform.Position = new Vector3(float.NaN, 0f, 0f);
        var data = new CollisionData();
        // Three points on one line have no area. The sound wall at 6 is in the same mesh, so only
        // this triangle may drop out and not the whole collider.
        data.Triangles.Add(new CollisionTriangle(Vector3.Zero, Vector3.UnitZ, Vector3.UnitZ * 2f, default));
        Course.Quad(data, new(-1f, -1f, 6f), new(1f, -1f, 6f), new(1f, 1f, 6f), new(-1f, 1f, 6f));
        course.Mesh(data);
        for (int i = 0; i < 5; i++)
        {
            course.Game.Frames(3);
            // Moving the flat box changes it in each round, and even that must not bring its error
            // up again.
            flat.Transform.Position += Vector3.UnitX * 0.01f;
            Assert.True(course.Physics.Ray(Vector3.Zero, Vector3.UnitZ, 10f, All, out Hit hit));
            Assert.Equal(6f, hit.Distance, 4);
        }

        string[] told = [.. course.Game.Host.Log.Lines.Where(line => line.Level == LogLevel.Error).Select(line => line.Text)];
        Assert.Equal(3, told.Length);
        Assert.Contains(told, line => line.Contains("flat box"));
        Assert.Contains(told, line => line.Contains("lost box"));
        Assert.Contains(told, line => line.Contains("'mesh'"));
        // Once its place is a number again, the box takes part at once and is hit at 4 - 0.5 =
        // 3.5.
        lost.Transform.Position = new Vector3(0f, 0f, 4f);
        Assert.True(course.Physics.Ray(Vector3.Zero, Vector3.UnitZ, 10f, All, out Hit back));
        Assert.Equal(3.5f, back.Distance, 4);
    }

    /// <summary>Distances are worked out shape by shape for what moves all the time, and in one general way for boxes: both must say the same.</summary>
    [Fact]
    public void Two_ways_of_measuring_agree()
    {
        var chance = new Random(1);
        Vector3 Anywhere(float size) => new((chance.NextSingle() - 0.5f) * size, (chance.NextSingle() - 0.5f) * size, (chance.NextSingle() - 0.5f) * size);
        Quaternion Turned() => Maths.Turn(chance.Next(360), chance.Next(90), chance.Next(90));
        for (int i = 0; i < 40_000; i++)
        {
            // Takes the four kinds of solid in turn, 10,000 times each. The 0.05 added to the
            // box's size keeps it from being flat.
            Solid solid = (i % 4) switch
            {
                0 => Solid.Triangle(Anywhere(4f), Anywhere(4f), Anywhere(4f), default),
                1 => Solid.Box(Anywhere(2f), Vector3.Abs(Anywhere(3f)) + new Vector3(0.05f), Turned(), default),
                2 => Solid.Capsule(Anywhere(4f), Anywhere(4f), 0.2f, default),
                _ => Solid.Of(Hull.Around([Anywhere(3f), Anywhere(3f), Anywhere(3f), Anywhere(3f), Anywhere(3f)])!, Anywhere(2f), Turned(), default),
            };
            Vector3 from = Anywhere(8f);
            // About half of the probes are single points and the rest are line segments.
            Vector3 to = chance.Next(2) == 0 ? from : Anywhere(8f);
            // Gap stops at the solid's rounded surface, while the general way measures to its
            // core, so the radius is added to make both comparable.
            float gap = solid.Gap(from, to, out _, out Vector3 normal) + solid.Radius;
            // Pairs that overlap or nearly touch are left out, since the direction between them is
            // not well defined there.
            if (gap > 0.05f)
            {
                float general = ConvexGap.Between(Solid.Capsule(from, to, 0f, default), Vector3.Zero, solid, out _, out Vector3 direction);
                Assert.Equal(gap, general, 1e-4f);
                // A dot product of 0.999 allows the two directions to differ by about 2.5°.
                Assert.True(Vector3.Dot(normal, direction) > 0.999f);
            }
        }
    }
}
