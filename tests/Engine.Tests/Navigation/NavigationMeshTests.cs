/*
 * Checks the baked mesh and the path search on it against the physics of the same ground. The
 * quarter and its mesh are built once and shared, and Open adds both to a fresh course. Many tests
 * draw points with Anywhere from a Random with a fixed seed, so a failure comes back the same way
 * on the next run. Follow goes furthest, as it sends a real body along a found path to see that it
 * can be walked.
 */
using System.Numerics;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Engine.Tests.Physics;

namespace Corvane.Engine.Tests.Navigation;

public class NavigationMeshTests
{
    private static readonly CollisionData s_quarter = Quarter.Build();
    /// <summary>
    /// This has to stay below s_quarter, which it is baked from. With Square given, the tests
    /// expect one island and no roofs, whereas a mesh baked with an empty list may have several
    /// islands.
    /// </summary>
    private static readonly NavigationMesh s_mesh = NavigationWorld.Bake(s_quarter, [Quarter.Square]);

    private static Course Open()
    {
        var course = new Course();
        course.Mesh(s_quarter);
        course.Game.Host.Navigation.Add(s_mesh);
        return course;
    }

    /// <summary>
    /// A triangle is drawn by its number and not by its size, so small ones come up as often as
    /// large ones.
    /// </summary>
    private static Vector3 Anywhere(Random chance)
    {
        (Vector3 a, Vector3 b, Vector3 c, _) = s_mesh[chance.Next(s_mesh.TriangleCount)];
        float u = chance.NextSingle();
        // Scaling by 1 - u keeps u + v below 1 and the point inside the triangle. With u at 0.6, v
        // stays under 0.4.
        float v = chance.NextSingle() * (1f - u);
        return a + (b - a) * u + (c - a) * v;
    }

    [Fact]
    public void Points_lie_on_the_real_ground_and_clear_of_walls()
    {
        using Course course = Open();
        var chance = new Random(3);
        int good = 0;
        for (int i = 0; i < 2000; i++)
        {
            Assert.True(course.Game.Host.Navigation.Nearest(Anywhere(chance), 0.5f, out Vector3 point));
            // The ray starts half a metre above the point and goes one metre down, so it finds
            // ground up to half a metre off either way.
            Assert.True(course.Physics.Ray(point + new Vector3(0f, 0.5f, 0f), -Vector3.UnitY, 1f, -1, out Hit floor));
            good += MathF.Abs(floor.Point.Y - point.Y) <= 0.05f ? 1 : 0;
            // The sphere hangs a metre above the point, clear of kerbs and steps, so that it meets
            // only what stands in the way.
            Assert.False(course.Physics.TouchesSphere(point + new Vector3(0f, 1f, 0f), 0.2f, -1), $"in a wall at {point}");
        }

        // Stairs and kerbs are steps to the feet and slopes to the mesh; everything else is exact.
        Assert.InRange(good, 1800, 2000);
    }

    [Fact]
    public void Whoever_stands_beside_the_ground_belongs_to_the_nearest_of_it()
    {
        var chance = new Random(5);
        int beside = 0;
        for (int i = 0; i < 5000; i++)
        {
            // The point is moved by up to 0.9 along X and Z, which often puts it beside the mesh.
            Vector3 point = Anywhere(chance) + new Vector3(chance.NextSingle() - 0.5f, 0f, chance.NextSingle() - 0.5f) * 1.8f;
            MeshPlace near = s_mesh.Nearest(point, 0.9f);
            // Only answers from 2 below to 0.5 above the point are compared, the same bounds as
            // Beneath is given.
            if (near.IsReal && near.Position.Y - point.Y is <= 0.5f and >= -2f)
            {
                MeshPlace beneath = s_mesh.Beneath(point, 1f, 2f, 0.5f);
                Assert.True(beneath.IsReal && Cost(beneath) <= Cost(near) + 1e-4f, $"from {point} to {beneath.Position} instead of {near.Position}");
                // Counts answers that lie more than 0.1 to the side. The demand for at least 200
                // below keeps the test from passing on points with ground right under them.
                beside += Maths.Level(beneath.Position - point).Length() > 0.1f ? 1 : 0;
            }

            // A metre to the side weighs as much as four in height. A place 0.2 aside and 0.3
            // higher costs 0.8 + 0.3 = 1.1.
            float Cost(MeshPlace place) => 4f * Maths.Level(place.Position - point).Length() + MathF.Abs(place.Position.Y - point.Y);
        }

        Assert.InRange(beside, 200, 5000);
    }

    [Fact]
    public void Floors_above_each_other_are_reached_by_the_stairs()
    {
        using Course course = Open();
        NavigationWorld navigation = course.Game.Host.Navigation;
        Assert.Equal(1, s_mesh.IslandCount);
        Assert.True(navigation.CanReach(Quarter.Square, Quarter.OnBridge));
        Assert.False(navigation.Nearest(Quarter.OnRoof, 3f, out _));
        Assert.False(navigation.CanReach(Quarter.Square, Quarter.OnRoof));
        var path = new NavigationPath();
        Assert.True(navigation.FindPath(Quarter.BelowBridge, Quarter.OnBridge, path));
        Assert.Equal(PathStatus.Complete, path.Status);
        // From below the bridge it is about 10.4 out to the foot of the stairs, 6.2 up them and 5
        // back along the deck. Going round the side of the stairs adds the rest.
        Assert.InRange(path.Length, 24f, 28f);
        Assert.Equal(3f, path.Corners[^1].Y, 0.05f);
        Assert.True(navigation.IsStraight(new Vector3(10f, 0f, 0f), new Vector3(18f, 0f, 0f), out _));
        // The deck ends at x 15.5, so the line stops a little before that, though the ground below
        // goes on.
        Assert.False(navigation.IsStraight(Quarter.OnBridge, new Vector3(18f, 3f, 0f), out Vector3 end));
        Assert.InRange(end.X, 15f, 15.6f);
        Assert.True(navigation.NearestEdge(Quarter.OnBridge + Vector3.UnitX, 3f, out float distance, out _, out Vector3 normal));
        Assert.InRange(distance, 0.1f, 0.6f);
        // The 2 is a number of decimals here, not a tolerance. The normal points from the edge
        // back onto the deck.
        Assert.Equal(-1f, normal.X, 2);
    }

    [Fact]
    public void Same_island_means_complete_path_and_bodies_can_walk_them()
    {
        using Course course = Open();
        NavigationWorld navigation = course.Game.Host.Navigation;
        var chance = new Random(11);
        var path = new NavigationPath();
        var lost = new List<string>();
        int walked = 0;
        for (int i = 0; i < 10_000; i++)
        {
            Vector3 from = Anywhere(chance);
            Vector3 to = Anywhere(chance);
            Assert.True(navigation.FindPath(from, to, path), $"no path from {from} to {to}");
            // CanReach and the path search have to agree for every pair, whichever way the answer
            // goes.
            Assert.Equal(navigation.CanReach(from, to), path.Status == PathStatus.Complete);
            // Walking is slow beside searching, so one path in 20 is walked, which makes the 500
            // asked for below.
            if (i % 20 == 0)
            {
                walked++;
                if (!Follow(course, path, out Vector3 stuck))
                {
                    lost.Add($"from {path.Corners[0]} to {path.Corners[^1]}: stuck at {stuck}");
                }
            }
        }

        Assert.Equal(500, walked);
        Assert.True(lost.Count <= 2, string.Join("\n", lost));
    }

    /// <summary>Walks a body as fighters do: an agent plans, the body goes after it and writes back how far it came.</summary>
    private static bool Follow(Course course, NavigationPath path, out Vector3 at)
    {
        CharacterBody walker = course.Walker(path.Corners[0]);
        NavigationAgent agent = walker.Object.Add<NavigationAgent>();
        agent.MovesObject = false;
        agent.Speed = 4f;
        Assert.True(agent.SetPath(path));
        // Allows the time at 4 metres a second, a fifth more, and 90 frames for starting and
        // stopping. A path of 20 metres gets 360 + 90 = 450 frames.
        int frames = (int)(path.Length / 4f * 60f * 1.2f) + 90;
        for (int i = 0; i < frames && agent.RemainingDistance > 0.1f; i++)
        {
            course.Game.Frames(1);
            // The level difference has no height in it, so the small push down is what takes the
            // body down slopes and stairs.
            walker.Move(Maths.Level(agent.NextPosition - walker.Transform.Position) + new Vector3(0f, -0.03f, 0f));
            // Without writing the place back, the agent would run ahead of a body that is held up
            // by a wall.
            agent.NextPosition = walker.Transform.Position;
        }

        at = walker.Transform.Position;
        bool isThere = (at - path.Corners[^1]).Length() < 0.4f;
        // The course is shared by 500 walks, and bodies left standing would block the later ones.
        walker.Object.Destroy();
        return isThere;
    }

    [Fact]
    public void Gliding_from_corner_to_corner_follows_the_ground()
    {
        using Course course = Open();
        var chance = new Random(5);
        var path = new NavigationPath();
        for (int i = 0; i < 300; i++)
        {
            course.Game.Host.Navigation.FindPath(Anywhere(chance), Anywhere(chance), path);
            // A path that was not found has no corners, so this loop is then passed over.
            for (int corner = 1; corner < path.Corners.Count; corner++)
            {
                for (float share = 0f; share < 1f; share += 0.1f)
                {
                    Vector3 point = Vector3.Lerp(path.Corners[corner - 1], path.Corners[corner], share);
                    // The ray starts 0.6 above the line, so it also finds ground that rises a
                    // little over it.
                    Assert.True(course.Physics.Ray(point + new Vector3(0f, 0.6f, 0f), -Vector3.UnitY, 2f, -1, out Hit ground));
                    Assert.InRange(point.Y - ground.Point.Y, -0.2f, 0.2f);
                }
            }
        }
    }

    [Fact]
    public void Targets_in_the_air_and_on_benches_stay_reachable()
    {
        using Course course = Open();
        NavigationWorld navigation = course.Game.Host.Navigation;
        var path = new NavigationPath();
        Vector3 jumping = new(5f, Quarter.HeightAt(5f, 0f) + 1.5f, 0f);
        Assert.True(navigation.FindPath(Quarter.Square, jumping, path));
        Assert.Equal(PathStatus.Complete, path.Status);
        Assert.False(navigation.FindPath(Quarter.Square, new Vector3(5f, 6f, 0f), path));
        Assert.Equal(PathStatus.Invalid, path.Status);
        // The same path object held a complete path before, so a failed search has to empty it.
        Assert.Empty(path.Corners);
        Assert.False(navigation.FindPath(Quarter.Square, new Vector3(float.NaN), path));
    }

    [Fact]
    public void A_path_to_another_island_ends_where_it_comes_nearest()
    {
        var data = new CollisionData();
        data.Boxes.Add(new CollisionBox(new(0f, -0.5f, 0f), new(10f, 0.5f, 10f), 0f, GroundKind.Asphalt));
        // This ground begins at x 11 and the first ends at 10, and the gap of one metre makes two
        // islands.
        data.Boxes.Add(new CollisionBox(new(14f, -0.5f, 0f), new(3f, 0.5f, 10f), 0f, GroundKind.Asphalt));
        using var game = new TestGame();
        NavigationMesh mesh = NavigationWorld.Bake(data, []);
        game.Host.Navigation.Add(mesh);
        Assert.Equal(2, mesh.IslandCount);
        var path = new NavigationPath();
        Assert.True(game.Host.Navigation.FindPath(new(-8f, 0f, -8f), new(14f, 0f, 5f), path));
        Assert.Equal(PathStatus.Partial, path.Status);
        // The path stops at the edge of the first ground, level with the goal in Z.
        Assert.Equal(9.9f, path.Corners[^1].X, 0.15f);
        Assert.Equal(5f, path.Corners[^1].Z, 0.2f);
    }

    [Fact]
    public void Files_keep_the_mesh_and_damaged_ones_are_refused()
    {
        using var stream = new MemoryStream();
        s_mesh.Write(stream);
        // Reading starts at the stream's position, which writing has left at the end.
        stream.Position = 0;
        NavigationMesh read = NavigationMesh.Read(stream);
        Assert.Equal(s_mesh.GroundHash, read.GroundHash);
        Assert.Equal(s_mesh.TriangleCount, read.TriangleCount);
        Assert.Equal(s_mesh[7], read[7]);
        byte[] bytes = stream.ToArray();
        Assert.Throws<InvalidDataException>(() => NavigationMesh.Read(new MemoryStream(bytes[..(bytes.Length / 2)])));
        // One changed bit is enough for the file to be refused.
        bytes[1] ^= 1;
        Assert.Throws<InvalidDataException>(() => NavigationMesh.Read(new MemoryStream(bytes)));
    }
}
