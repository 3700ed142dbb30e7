/*
 * Tests the light that is worked out when the town is built: the cache that stores it, the tree
 * that finds what a ray hits, and the bake itself. No game runs here; each test makes its own
 * small geometry. What is expected comes from plain facts, such as a wall that hides a lamp, or
 * from a slower second calculation, never from stored results.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Light;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Tests.Town;

public sealed class LightTests
{
    /// <summary>Equal meshes in equal places share a name.</summary>
    [Fact]
    public void Light_of_equal_meshes_can_be_kept_by_many_cores_at_once()
    {
        string folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            var cache = new LightCache(folder, "1");
            // Layer n holds the number n throughout, so layers that were mixed up would show.
            var lit = new MeshData { Positions = new Vector3[20_000], Light = [.. Enumerable.Range(0, MeshData.LightLayers).Select(layer => Enumerable.Repeat((uint)layer, 20_000).ToArray())] };
            Parallel.For(0, 64, _ => cache.Write("same", lit));

            // Has the same corners but no light, which the cache must fill in.
            var dark = new MeshData { Positions = lit.Positions };
            Assert.True(cache.TryRead("same", dark));
            Assert.Equal(lit.Light, dark.Light);
            // One file for 64 writers: nothing half written may stay behind.
            Assert.Single(Directory.GetFiles(folder));
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    [Fact]
    public void The_tree_finds_the_same_triangle_as_a_search_through_all()
    {
        var random = new Random(5);
        Vector3[] corners = [.. Enumerable.Range(0, 900).SelectMany(_ =>
        {
            Vector3 middle = Point(10f);
            return new[] { middle + Point(1f), middle + Point(1f), middle + Point(1f) };
        })];
        var tree = new TriangleTree(corners);
        int hits = 0;
        for (int i = 0; i < 400; i++)
        {
            Vector3 from = Point(12f), direction = Vector3.Normalize(Point(1f));
            // Both start at the longest range allowed. The tree shortens found through the ref
            // when it hits; on a miss the index stays -1 and both remain 30.
            float nearest = 30f, found = 30f;
            int expected = -1;
            for (int t = 0; t < corners.Length; t += 3)
            {
                float distance = Distance(from, direction, corners[t], corners[t + 1], corners[t + 2]);
                if (distance < nearest)
                {
                    (nearest, expected) = (distance, t / 3);
                }
            }

            Assert.Equal(expected, tree.Nearest(from, direction, ref found));
            Assert.Equal(nearest, found, 0.001f);
            Assert.Equal(expected >= 0, tree.Blocked(from, direction, 30f));
            hits += expected >= 0 ? 1 : 0;
        }

        // Without enough hits and some misses among the 400 rays, the comparison would prove
        // little.
        Assert.InRange(hits, 50, 390);

        Vector3 Point(float size) => new Vector3(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f, random.NextSingle() - 0.5f) * 2f * size;
    }

    [Fact]
    public void A_roof_takes_the_sky_and_a_wall_the_lamp()
    {
        var mesh = new MeshBuilder();
        mesh.Quad(Paint.Plain("FFFFFF"), new(-30f, 0f, -30f), new(30f, 0f, -30f), new(30f, 0f, 30f), new(-30f, 0f, 30f), 4f);
        mesh.Box(Paint.Plain("FFFFFF"), new(10f, 2.5f, -3f), new(16f, 2.7f, 3f));
        mesh.Box(Paint.Plain("FFFFFF"), new(-2f, 0f, -5f), new(-1.8f, 4f, 5f));
        // The lamp hangs at x -5, 5 m up, and the wall stands near x -2, 4 m high. A ray from x 0
        // to the lamp passes the wall at a height of about 1.8 m and is stopped, while x 13 lies
        // under the middle of the roof.
        var bake = new LightBake(mesh.Meshes(), [new Lamp(LampKind.Street, new Vector3(-5f, 5f, 0f), Vector3.One)]);

        (float openSky, float lit) = At(-5f);
        (float shadedSky, _) = At(13f);
        (_, float behindWall) = At(0f);

        Assert.True(openSky > 0.75f && shadedSky < 0.45f, $"{openSky} under the sky, {shadedSky} under the roof");
        Assert.True(lit > 0.5f && behindWall == 0f, $"{lit} under the lamp, {behindWall} behind the wall");

        (float Sky, float Lamp) At(float x)
        {
            Span<uint> light = stackalloc uint[MeshData.LightLayers];
            bake.At(new Vector3(x, 0f, 0f), Vector3.UnitY, light);
            // A mood's layer carries the open sky in its alpha; the red of the lamps' layer tells
            // how much lamplight arrives.
            return (Color.FromPacked(light[MeshData.Morning]).A, Color.FromPacked(light[MeshData.Lamps]).R);
        }
    }

    [Fact]
    public void A_corner_that_is_nowhere_stops_the_bake_instead_of_taking_all_shade()
    {
        var mesh = new MeshBuilder();
        mesh.Triangle(Paint.Plain("FFFFFF"), Vector3.Zero, Vector3.UnitX, new Vector3(0f, 0f, float.NaN));

        Assert.Throws<InvalidDataException>(() => new LightBake(mesh.Meshes(), []));
    }

    /// <summary>Solves for the crossing with the plane, then compares areas: another way than the tree's.</summary>
    private static float Distance(Vector3 from, Vector3 direction, Vector3 a, Vector3 b, Vector3 c)
    {
        Vector3 normal = Vector3.Cross(b - a, c - a);
        float t = Vector3.Dot(a - from, normal) / Vector3.Dot(direction, normal);
        Vector3 p = from + direction * t;
        // Inside the triangle the three partial areas add up to the whole, outside to more. With
        // corners (0,0), (1,0) and (0,1) the whole is 1: the point (0.25,0.25) gives 1, (1,1)
        // gives 3. The small factor below allows for rounding, and a ray along the plane fails the
        // comparison and counts as a miss.
        float parts = Vector3.Cross(b - a, p - a).Length() + Vector3.Cross(c - b, p - b).Length() + Vector3.Cross(a - c, p - c).Length();
        return t > 0f && parts < normal.Length() * 1.00002f ? t : float.MaxValue;
    }
}
