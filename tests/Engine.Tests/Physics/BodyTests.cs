/*
 * Checks how rigid bodies fall, stack, sleep, hit walls, get pushed and ignore each other. Each
 * test sets up a Course, usually with a floor, drops or places boxes through Crate, runs the game
 * for a number of frames and compares positions with values worked out from sizes and speeds.
 * Characters from course.Walker join in where a body is shoved, stood on or passed through.
 */
using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Tests.Physics;

public class BodyTests
{
    private static Body Crate(Course course, Vector3 place, float size = 0.8f)
    {
        BoxCollider box = course.Box(place, new Vector3(size), layer: 10, name: "crate");
        return box.Object.Add<Body>();
    }

    [Fact]
    public void Crates_fall_stack_and_sleep()
    {
        using var course = new Course();
        course.Floor();
        // Dropped with gaps and slightly off centre, so the stack has to settle by itself.
        Body[] stack = [Crate(course, new(0f, 0.5f, 0f)), Crate(course, new(0.1f, 1.6f, 0f)), Crate(course, new(0f, 2.7f, 0.1f))];
        course.Game.Frames(60 * 6);
        for (int i = 0; i < stack.Length; i++)
        {
            // A centre rests half a crate above the floor plus one full crate for each below it:
            // 0.4, 1.2 and 2.0.
            Assert.Equal(0.4f + 0.8f * i, stack[i].Transform.Position.Y, 0.02f);
            Assert.True(stack[i].IsAsleep, $"crate {i} moves at {stack[i].Velocity}");
        }

        // The two upper crates are asleep by now; losing their support must wake them, so that the
        // second comes down to the floor.
        stack[0].Object.Destroy();
        course.Game.Frames(60 * 3);
        Assert.Equal(0.4f, stack[1].Transform.Position.Y, 0.02f);
    }

    [Fact]
    public void A_fall_takes_as_long_as_on_earth_and_goes_smoothly()
    {
        using var course = new Course();
        Body stone = Crate(course, new(0f, 100f, 0f));
        var heights = new List<float>();
        for (int i = 0; i < 240; i++)
        {
            course.Game.Frames(1, 1.0 / 240.0);
            heights.Add(stone.Transform.Position.Y);
        }

        // Reckons with 0.97 seconds of fall, about 4.6 metres, for the full second simulated; the
        // tolerance is 0.15.
        Assert.Equal(100f - 0.5f * 9.81f * 0.97f * 0.97f, heights[^1], 0.15f);
        // The first 24 frames are skipped because the stone is still slow. After that each frame
        // must lower it a little, without standstill or jump; at one second it falls about 0.04
        // per frame.
        for (int i = 24; i < heights.Count; i++)
        {
            Assert.InRange(heights[i - 1] - heights[i], 1e-4f, 0.06f);
        }
    }

    [Fact]
    public void A_thrown_thing_passes_no_thin_wall()
    {
        using var course = new Course();
        course.Floor();
        course.Box(new(0f, 2f, 6f), new(20f, 4f, 0.02f));
        for (int i = 0; i < 10; i++)
        {
            Body bottle = Crate(course, new(i - 5f, 1f, 0f), 0.15f);
            // Speeds run from 15 to 60 metres per second. The fastest covers a metre in a sixtieth
            // of a second, fifty times the thickness of the wall.
            bottle.Velocity = new Vector3(0f, 1f, 15f + i * 5f);
        }

        course.Game.Frames(180);
        var crates = new List<Body>();
        course.Game.World.FindAll(crates);
        Assert.All(crates, crate => Assert.InRange(crate.Transform.Position.Z, -10f, 6f));
        // The lower bound catches falling through the floor, the upper one flying over the wall,
        // whose top is at 4.
        Assert.All(crates, crate => Assert.InRange(crate.Transform.Position.Y, 0.05f, 4f));
    }

    [Fact]
    public void Walking_into_a_crate_sends_it_off_and_standing_on_it_does_not()
    {
        using var course = new Course();
        course.Floor();
        Body crate = Crate(course, new(0f, 0.4f, 2f));
        CharacterBody walker = course.Walker(Vector3.Zero);
        var directions = new List<Vector3>();
        walker.Touched += contact =>
        {
            directions.Add(contact.Direction);
            // Only contacts that do not point clearly downwards push, which is what the second
            // half of the test relies on when the walker stands on the crate.
            if (contact.Collider.Body is { IsKinematic: false } body && contact.Direction.Y >= -0.3f)
            {
                body.Velocity = new Vector3(contact.Direction.X, 0f, contact.Direction.Z) * 2f;
            }
        };
        float fastest = 0f;
        course.Walk(walker, new Vector3(0f, 0f, 1.5f), 2f, 60, () => fastest = MathF.Max(fastest, crate.Velocity.Z));
        Assert.Equal(2f, fastest, 0.05f);
        Assert.True(crate.Transform.Position.Z > 2.6f);
        Assert.Contains(Vector3.UnitZ, directions);
        course.Game.Frames(120);
        // Puts the feet at about 1.0, some 0.2 above the top of the crate, so the walker drops
        // onto it and ends at 0.8.
        walker.Transform.Position = crate.Transform.Position + new Vector3(0f, 0.6f, 0f);
        Vector3 place = crate.Transform.Position;
        course.Walk(walker, Vector3.Zero, 2f);
        Assert.True(walker.IsGrounded);
        Assert.Equal(0.8f, walker.Transform.Position.Y, 0.01f);
        Assert.True((crate.Transform.Position - place).Length() < 0.005f);

        crate.IsKinematic = true;
        crate.Transform.Place(new(0f, 0.4f, 2f), Quaternion.Identity);
        course.Game.Frames(60);
        Assert.Equal(new Vector3(0f, 0.4f, 2f), crate.Transform.Position);
    }

    [Fact]
    public void What_is_loosened_lies_until_it_is_pushed_or_struck()
    {
        using var course = new Course();
        course.Floor();
        Body[] crates = [Crate(course, new(0f, 0.4f, 0f)), Crate(course, new(0f, 0.4f, 2f)), Crate(course, new(5f, 0.4f, 0f))];
        Array.ForEach(crates, static crate => crate.IsKinematic = true);
        course.Game.Frames(90);
        Array.ForEach(crates, static crate => crate.Loosen());
        course.Game.Frames(3);
        // Loosened crates are dynamic again but must not start moving of their own accord.
        Assert.All(crates, static crate => Assert.True(crate.IsAsleep && !crate.IsKinematic));

        crates[0].Push(new Vector3(0f, 0f, crates[0].Mass * 8f));
        course.Game.Frames(60);
        Assert.True(crates[0].Transform.Position.Z > 0.5f);
        // The pushed crate has a gap of 1.2 to cross before it strikes this one, which moves only
        // through that blow. The third lies five metres aside and must stay put.
        Assert.True(crates[1].Transform.Position.Z > 2.05f);
        Assert.True((crates[2].Transform.Position - new Vector3(5f, 0.4f, 0f)).Length() < 0.001f);
    }

    [Fact]
    public void Ignored_pairs_pass_through_each_other_until_taken_back()
    {
        using var course = new Course();
        course.Floor();
        CharacterBody walker = course.Walker(Vector3.Zero);
        CharacterBody other = course.Walker(new Vector3(0f, 0f, 1.5f), "other");
        course.Physics.Ignore(walker, other.Object);
        // Switching the capsule off and on must not make the physics forget the ignored pair.
        other.Enabled = false;
        other.Enabled = true;
        course.Walk(walker, new Vector3(0f, 0f, 3f), 1f);
        Assert.Equal(3f, walker.Transform.Position.Z, 3);
        // Ignoring concerns the pair alone; a ray still hits the other character.
        Assert.True(course.Physics.Ray(new Vector3(0f, 1f, 0f), Vector3.UnitZ, 2f, -1, out _));
        course.Physics.Ignore(walker, other, false);
        course.Walk(walker, new Vector3(0f, 0f, -3f), 1f);
        // Coming back from z = 3, the walker stops two radii of 0.3 short of the other one at 1.5.
        Assert.Equal(2.1f, walker.Transform.Position.Z, 2);
    }
}
