/*
 * Drives a CharacterBody across small built courses and checks where it ends up and what it
 * reports about ground and sides. A test makes its own Course, adds solid shapes, places a walker
 * and then calls Walk with a wanted velocity and a duration, so the expected end is start plus
 * velocity times time. Where a check is passed to Walk, a fault during the walk fails the test,
 * even if the end position would be right.
 */
using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Tests.Physics;

public class WalkingTests
{
    [Theory]
    [InlineData(30)]
    [InlineData(60)]
    [InlineData(144)]
    public void A_floor_of_many_triangles_feels_like_one(int framesASecond)
    {
        using var course = new Course();
        var floor = new CollisionData();
        for (int x = 0; x < 50; x++)
        {
            for (int z = 0; z < 200; z++)
            {
                // The squares cover x from -13.7 to 13.8 and z from -3.3 to 106.7, so a run from 0
                // to 100 stays on the floor and crosses a seam every 0.55.
                Vector3 corner = new(x * 0.55f - 13.7f, 0f, z * 0.55f - 3.3f);
                Course.Quad(floor, corner, corner + new Vector3(0.55f, 0f, 0f), corner + new Vector3(0.55f, 0f, 0.55f), corner + new Vector3(0f, 0f, 0.55f));
            }
        }

        course.Mesh(floor);
        Assert.Equal(20_000, floor.Triangles.Count);
        CharacterBody runner = course.Walker(Vector3.Zero);
        course.Walk(runner, new Vector3(0f, 0f, 10f), 10f, framesASecond, () =>
        {
            Assert.InRange(runner.Transform.Position.Y, -0.002f, 0.002f);
            Assert.True(runner.IsGrounded);
            Assert.False(runner.TouchedSide);
        });
        Assert.InRange(runner.Transform.Position.Z, 99.99f, 100.01f);
    }

    [Fact]
    public void Stairs_are_run_up_and_down_at_full_speed()
    {
        using var course = new Course();
        course.Floor();
        for (int step = 0; step < 20; step++)
        {
            // Ten steps rise from 0.17 to 1.7 and ten fall again: steps 9 and 10 both have their
            // top at 1.7, and step 19 is back at 0.17.
            float top = 0.17f * (step < 10 ? step + 1 : 20 - step);
            course.Box(new Vector3(0f, top * 0.5f, 2f + step * 0.3f), new Vector3(4f, top, 0.3f));
        }

        CharacterBody runner = course.Walker(Vector3.Zero);
        float highest = 0f;
        // Twelve units are covered; the stairs end at z 7.85, so the run finishes on the flat
        // floor again.
        course.Walk(runner, new Vector3(0f, 0f, 6f), 2f, 60, () =>
        {
            Assert.True(runner.IsGrounded, $"left the ground at {runner.Transform.Position}");
            Assert.False(runner.TouchedSide, $"touched a side at {runner.Transform.Position}");
            // Two percent either side of 6: climbing and descending must not cost or add level
            // speed.
            Assert.InRange(Maths.Level(runner.Velocity).Length(), 5.88f, 6.12f);
            highest = MathF.Max(highest, runner.Transform.Position.Y);
        });
        Assert.InRange(highest, 1.69f, 1.71f);
        Assert.InRange(runner.Transform.Position.Y, -0.001f, 0.001f);
    }

    [Theory]
    [InlineData(20f, true)]
    [InlineData(40f, true)]
    [InlineData(50f, false)]
    public void Ramps_are_walked_up_to_the_slope_limit(float angle, bool isWalkable)
    {
        using var course = new Course();
        course.Floor();
        course.Ramp(angle, 2f, 10f);
        CharacterBody walker = course.Walker(Vector3.Zero);
        course.Walk(walker, new Vector3(0f, 0f, 3f), 2f, 60, () => Assert.True(walker.IsGrounded, $"left the ground at {walker.Transform.Position}"));
        if (isWalkable)
        {
            // Starting at 0 with 3 a second for 2 seconds gives z 6 at 20 and at 40 degrees alike,
            // so the slope does not shorten level progress.
            Assert.InRange(walker.Transform.Position.Z, 5.99f, 6.01f);
            Vector3 place = walker.Transform.Position;
            // With no wanted velocity he must hold his place on the slope and not slide down.
            course.Walk(walker, Vector3.Zero, 1f);
            Assert.Equal(place.Y, walker.Transform.Position.Y, 3);
            Assert.Equal(place.Z, walker.Transform.Position.Z, 3);
            course.Walk(walker, new Vector3(0f, 0f, -3f), 1f, 60, () => Assert.True(walker.IsGrounded));
            Assert.InRange(walker.Transform.Position.Z, 2.99f, 3.01f);
        }
        else
        {
            // Too steep a ramp stops him near its foot, and counts as a touched side while he
            // stays grounded.
            Assert.InRange(walker.Transform.Position.Z, 1.5f, 2.1f);
            Assert.True(walker.TouchedSide);
        }
    }

    [Theory]
    [InlineData(0.28f, 3f, true)]
    [InlineData(0.28f, 0.4f, true)]
    [InlineData(0.35f, 3f, false)]
    [InlineData(0.35f, 0.4f, false)]
    public void Kerbs_are_climbed_up_to_the_step_height(float height, float speed, bool isClimbed)
    {
        using var course = new Course();
        course.Floor();
        course.Box(new Vector3(0f, height * 0.5f, 2f), new Vector3(4f, height, 2f));
        CharacterBody walker = course.Walker(new Vector3(0f, 0f, 0.5f));
        // The duration is derived from the speed, so fast and slow walkers both aim for 1.2 units:
        // from z 0.5 to 1.7, well past the kerb's front face at z 1.
        course.Walk(walker, new Vector3(0f, 0f, speed), 1.2f / speed);
        Assert.Equal(isClimbed ? height : 0f, walker.Transform.Position.Y, 2);
        Assert.Equal(!isClimbed, walker.TouchedSide);
        Assert.True(walker.IsGrounded);
    }

    /// <summary>Somebody has been put where he stands, and behind him is a corner.</summary>
    [Theory]
    [InlineData(1f, 0f)]
    [InlineData(0f, 1f)]
    [InlineData(0.7f, 0.7f)]
    public void Nobody_is_locked_in_between_a_wall_and_somebody_who_stands_in_him(float x, float z)
    {
        using var course = new Course();
        course.Floor();
        // The two boxes have their faces at x -0.32 and z -0.32, which leaves only the positive
        // directions open, and the other walker overlaps him on just that side.
        course.Box(new Vector3(-0.82f, 1f, 0f), new Vector3(1f, 2f, 8f));
        course.Box(new Vector3(0f, 1f, -0.82f), new Vector3(8f, 2f, 1f));
        CharacterBody walker = course.Walker(Vector3.Zero);
        course.Walker(new Vector3(0.08f, 0f, 0.05f), "other");
        course.Walk(walker, new Vector3(x, 0f, z) * 3f, 1f);
        Assert.True(walker.Transform.Position.Length() > 1f, $"he has only come to {walker.Transform.Position}");
    }
}
