/*
 * Pins down how a CharacterBody moves against walls, corners, ledges, ceilings, platforms and
 * other characters, and what it reports about it. Tests build a Course, then either call Move
 * directly for one exact step or let course.Walk run many frames, with an optional check after
 * each. Expected places follow from a capsule of radius 0.3 and height 1.8 whose position is at
 * its feet. Contacts reach the tests through the Touched event, during the move itself.
 */
using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Tests.Physics;

public class CharacterContactTests
{
    [Fact]
    public void Lunges_pass_no_wall_however_thin()
    {
        using var course = new Course();
        course.Floor();
        // The near face is at z = 1.29, so a capsule of radius 0.3 has to stop at about 0.99.
        BoxCollider wall = course.Box(new Vector3(0f, 1.5f, 1.3f), new Vector3(40f, 3f, 0.02f), layer: 12, name: "wall");
        CharacterBody fighter = course.Walker(Vector3.Zero);
        var touched = new List<CharacterContact>();
        fighter.Touched += touched.Add;
        var chance = new Random(7);
        for (int i = 0; i < 1000; i++)
        {
            fighter.Transform.Position = Vector3.Zero;
            course.Game.Frames(1);
            // Cleared after the frame, so that only contacts of the following move are counted.
            touched.Clear();
            Vector3 way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(chance.NextSingle() * 120f - 60f));
            // Even at 60 degrees, 3.7 metres lead 1.85 forward, so each lunge would end behind the
            // wall if it were not stopped.
            fighter.Move(way * 3.7f + new Vector3(0f, -0.03f, 0f));
            Assert.InRange(fighter.Transform.Position.Z, 0.9f, 1f);
            Assert.True(fighter.TouchedSide);
            // One move reports the wall once, even if sliding meets it again. The direction is the
            // way asked for without its small downward part, and the normal points back at the
            // fighter.
            CharacterContact contact = Assert.Single(touched, contact => contact.Collider == wall);
            Assert.True((contact.Direction - way).Length() < 1e-4f);
            Assert.True((contact.Normal + Vector3.UnitZ).Length() < 1e-3f);
        }
    }

    [Theory]
    [InlineData(89f)]
    [InlineData(60f)]
    [InlineData(30f)]
    [InlineData(5f)]
    public void Sliding_along_a_wall_keeps_the_speed_along_it(float angle)
    {
        using var course = new Course();
        course.Floor();
        course.Box(new Vector3(0f, 1.5f, 1f), new Vector3(100f, 3f, 0.5f), layer: 12);
        // The wall's face is at z = 0.75, so contact comes at 0.45, just ahead of this start. The
        // angle is measured from straight at the wall: 89 runs almost along it, 5 almost into it.
        CharacterBody walker = course.Walker(new Vector3(-10f, 0f, 0.4f));
        (float sine, float cosine) = MathF.SinCos(angle * Maths.DegreesToRadians);
        float start = float.NaN;
        course.Walk(walker, new Vector3(sine, 0f, cosine) * 5f, 3f, 60, () =>
        {
            // Taken after the first step, so of 180 steps 179 are measured. At 30 degrees that is
            // 0.5 * 5 * 179 / 60, about 7.46 metres.
            start = float.IsNaN(start) ? walker.Transform.Position.X : start;
            Assert.InRange(walker.Transform.Position.Z, 0.39f, 0.4525f);
            Assert.Equal(0f, walker.Transform.Position.Y, 0.001f);
        });
        Assert.Equal(sine * 5f * 179f / 60f, walker.Transform.Position.X - start, 0.02f);
    }

    [Fact]
    public void Corners_hold_without_trembling()
    {
        using var course = new Course();
        course.Floor();
        course.Box(new Vector3(0f, 1.5f, 2f), new Vector3(10f, 3f, 0.5f), 20f);
        course.Box(new Vector3(2f, 1.5f, 0f), new Vector3(0.5f, 3f, 10f), -20f);
        CharacterBody walker = course.Walker(Vector3.Zero);
        course.Walk(walker, new Vector3(4f, 0f, 4f), 2f);
        Vector3 held = walker.Transform.Position;
        // After two seconds to settle, each frame is compared with the same held place, so slow
        // creeping is caught as well as trembling.
        course.Walk(walker, new Vector3(4f, 0f, 4f), 1f, 60, () => Assert.True((walker.Transform.Position - held).Length() < 0.002f));
        Assert.True(walker.TouchedSide);
        // Velocity has to tell the movement achieved, not the 5.7 metres per second asked for.
        Assert.True(walker.Velocity.Length() < 0.1f);
    }

    [Fact]
    public void A_grown_capsule_leaves_scenery_at_once_and_characters_gently()
    {
        using var course = new Course();
        course.Floor();
        course.Box(new Vector3(0.9f, 1.5f, 0f), new Vector3(1f, 3f, 10f));
        CharacterBody rider = course.Walker(Vector3.Zero);
        // The box's face is at x = 0.4. The old radius fitted, the new one overlaps by 0.2, and a
        // single frame must push the rider out to -0.2.
        rider.Radius = 0.6f;
        course.Walk(rider, Vector3.Zero, 1f / 60f);
        Assert.Equal(-0.2f, rider.Transform.Position.X, 0.002f);

        CharacterBody other = course.Walker(new Vector3(-0.5f, 0f, 0f), "other");
        Vector3 before = other.Transform.Position;
        course.Walk(other, Vector3.Zero, 0.1f, 60, () =>
        {
            float way = (other.Transform.Position - before).Length();
            // Characters part at no more than 2 metres per second, yet have to get further in each
            // frame. They start 0.3 apart and need 0.9, the sum of both radii.
            Assert.InRange(way, 0.001f, 2f / 60f + 0.001f);
            before = other.Transform.Position;
        });
        course.Walk(other, Vector3.Zero, 1f);
        Assert.Equal(0.9f, (other.Transform.Position - rider.Transform.Position).Length(), 0.005f);
    }

    [Fact]
    public void Nobody_stands_on_heads()
    {
        using var course = new Course();
        course.Floor();
        course.Walker(Vector3.Zero, "below");
        // The small offset gives the jumper a side to slide down to; exactly above the other there
        // would be none.
        CharacterBody jumper = course.Walker(new Vector3(0.05f, 2.5f, 0f), "jumper");
        float speed = 0f;
        for (int i = 0; i < 180; i++)
        {
            course.Game.Frames(1);
            // On the ground a steady 2 keeps the capsule pressed down; in the air the speed grows
            // by gravity each frame.
            speed = jumper.IsGrounded ? 2f : speed + 9.81f / 60f;
            jumper.Move(new Vector3(0f, -speed / 60f, 0f));
        }

        Assert.True(jumper.IsGrounded);
        Assert.Equal(0f, jumper.Transform.Position.Y, 0.01f);
        // Beside the other one means at least two radii away, 0.6 less a small tolerance.
        Assert.InRange(jumper.Transform.Position.X, 0.59f, 1.5f);
    }

    [Fact]
    public void Who_is_stuck_in_a_ditch_stands_and_can_climb_out()
    {
        using var course = new Course();
        var ditch = new CollisionData();
        float steep = MathF.Tan(60f * Maths.DegreesToRadians);
        // Two slopes of 60 degrees meet in a line along z. Their corners are listed in opposite
        // directions, so that by the right-hand rule both normals point up into the ditch.
        Course.Quad(ditch, new(0f, 0f, -9f), new(0f, 0f, 9f), new(0.6f, 0.6f * steep, 9f), new(0.6f, 0.6f * steep, -9f));
        Course.Quad(ditch, new(0f, 0f, 9f), new(0f, 0f, -9f), new(-0.6f, 0.6f * steep, -9f), new(-0.6f, 0.6f * steep, 9f));
        course.Mesh(ditch);
        CharacterBody walker = course.Walker(new Vector3(0.1f, 2f, 0f));
        course.Walk(walker, Vector3.Zero, 3f);
        Assert.True(walker.IsGrounded);
        // A sphere of radius 0.3 between such slopes has its centre at 0.3 / cos 60° = 0.6, which
        // leaves the feet at 0.3. Neither slope alone need carry; the two together must count as
        // ground.
        Assert.Equal(0.3f, walker.Transform.Position.Y, 0.02f);
        Vector3 held = walker.Transform.Position;
        course.Walk(walker, Vector3.Zero, 1f);
        Assert.True((walker.Transform.Position - held).Length() < 0.005f);
        course.Walk(walker, new Vector3(0f, 0f, 2f), 1f);
        Assert.Equal(2f, walker.Transform.Position.Z, 0.05f);
    }

    [Fact]
    public void Ledges_let_go_and_kerbs_carry()
    {
        using var course = new Course();
        // Its top is at 0 and ends at z = 0, while the box below has its top at -9.5.
        course.Box(new Vector3(0f, -5f, -5f), new Vector3(20f, 10f, 10f));
        course.Box(new Vector3(0f, -10f, 0f), new Vector3(100f, 1f, 100f));
        CharacterBody walker = course.Walker(new Vector3(0f, 0f, -1f));
        // Ends 0.1 past the edge, where the round foot of the capsule still rests on the ledge;
        // 0.2 further it must let go and fall.
        course.Walk(walker, new Vector3(0f, 0f, 1f), 1.1f);
        Assert.True(walker.IsGrounded);
        course.Walk(walker, new Vector3(0f, 0f, 1f), 0.2f);
        course.Walk(walker, Vector3.Zero, 6f);
        Assert.Equal(-9.5f, walker.Transform.Position.Y, 0.01f);
        Assert.InRange(walker.Transform.Position.Z, 0.29f, 0.5f);
    }

    [Fact]
    public void Jumps_end_at_ceilings_and_lift_off_the_ground()
    {
        using var course = new Course();
        course.Floor();
        course.Box(new Vector3(0f, 3f, 0f), new Vector3(10f, 1f, 10f));
        CharacterBody jumper = course.Walker(Vector3.Zero);
        var touched = new List<Vector3>();
        jumper.Touched += contact => touched.Add(contact.Direction);
        course.Game.Frames(1);
        // Even a small rise has to leave the ground at once, without being pulled back to the
        // floor.
        jumper.Move(new Vector3(0.1f, 0.1f, 0f));
        Assert.False(jumper.IsGrounded);
        Assert.Equal(0.1f, jumper.Transform.Position.Y, 4);
        jumper.Move(new Vector3(0f, 5f, 0f));
        // The ceiling's underside is at 2.5, which leaves 0.7 below the feet for a height of 1.8.
        Assert.Equal(0.7f, jumper.Transform.Position.Y, 3);
        Assert.Equal([Vector3.UnitY], touched);
        jumper.Move(new Vector3(0f, -5f, 0f));
        Assert.True(jumper.IsGrounded);
        Assert.Equal(0f, jumper.Transform.Position.Y, 4);
    }

    [Fact]
    public void Nothing_changes_while_time_stands_still_or_the_capsule_is_off()
    {
        using var course = new Course();
        course.Floor();
        CharacterBody walker = course.Walker(Vector3.Zero);
        course.Walk(walker, new Vector3(0f, 0f, 3f), 0.5f);
        Vector3 place = walker.Transform.Position;
        Vector3 velocity = walker.Velocity;
        course.Game.Host.Time.TakeHold("menu");
        course.Game.Frames(2);
        // While time is held a move must do nothing at all: place, velocity and ground contact
        // stay as they were.
        walker.Move(new Vector3(1f, 0f, 0f));
        Assert.Equal(place, walker.Transform.Position);
        Assert.Equal(velocity, walker.Velocity);
        Assert.True(walker.IsGrounded);
        course.Game.Host.Time.ReleaseHold("menu");
        course.Game.Frames(2);
        walker.Enabled = false;
        walker.Move(new Vector3(1f, 0f, 0f));
        Assert.Equal(place, walker.Transform.Position);
        // The ray runs level at chest height through the walker's place, so only a capsule still
        // in the physics world could stop it.
        Assert.False(course.Physics.Ray(place + new Vector3(-2f, 1f, 0f), Vector3.UnitX, 5f, -1, out _));
        walker.Enabled = true;
        Assert.Equal(Vector3.Zero, walker.Velocity);
        Assert.True(walker.IsGrounded);
        // A NaN that got into the position would spread to every later sum, so such a move has to
        // be ignored whole.
        walker.Move(new Vector3(float.NaN, 0f, 0f));
        Assert.Equal(place, walker.Transform.Position);
    }

    [Fact]
    public void Listeners_may_destroy_anything_that_was_touched()
    {
        using var course = new Course();
        course.Floor();
        CharacterBody walker = course.Walker(Vector3.Zero);
        for (int i = 0; i < 3; i++)
        {
            course.Box(new Vector3(i - 1f, 1f, 1f), new Vector3(1f, 2f, 0.2f), name: "pane");
        }

        var broken = new List<string>();
        walker.Touched += contact =>
        {
            if (contact.Collider.Name == "pane")
            {
                broken.Add(contact.Collider.Name);
                // Destroys the collider just reported and then moves again from inside the move
                // that is still running, so the body must cope with both its contacts and its own
                // position changing under it.
                contact.Collider.Object.Destroy();
                walker.Move(new Vector3(0f, 0f, 0.01f));
            }
        };
        course.Walk(walker, new Vector3(0.2f, 0f, 3f), 1f);
        Assert.NotEmpty(broken);
        // The panes stand at z = 1, so getting this far shows that they really stopped blocking.
        Assert.True(walker.Transform.Position.Z > 1.5f);
        Assert.DoesNotContain(course.Game.Host.Log.Lines, line => line.Level == LogLevel.Error);
    }

    [Fact]
    public void A_platform_takes_along_who_stands_on_it_as_far_as_there_is_room()
    {
        using var course = new Course();
        BoxCollider platform = course.Box(new Vector3(0f, -0.1f, 0f), new Vector3(3f, 0.2f, 3f));
        CharacterBody walker = course.Walker(new Vector3(0f, 0f, 1f));
        for (int i = 0; i < 240; i++)
        {
            // The platform rises to 2 and sinks back every 120 frames, while it turns half a
            // degree and drifts 0.03 per frame.
            float height = 1f - MathF.Cos(i / 60f * MathF.PI), yaw = i * 0.5f;
            platform.Transform.Place(new Vector3(i * 0.03f, height - 0.1f, 0f), Maths.Turn(yaw));
            course.Walk(walker, Vector3.Zero, 1f / 60f);
            // The walker stands one metre from the centre, so turning moves it too; this is the
            // same spot of the platform, followed through the motion.
            Vector3 feet = platform.Transform.Position + Vector3.Transform(new Vector3(0f, 0.1f, 1f), Maths.Turn(yaw));
            Assert.True(walker.IsGrounded);
            Assert.True(Vector3.Distance(feet, walker.Transform.Position) < 0.02f, $"{walker.Transform.Position} instead of {feet}");
            // Being carried does not count as walking, so the level velocity stays at zero.
            Assert.Equal(0f, Maths.Level(walker.Velocity).Length(), 0.001f);
        }

        Vector3 last = walker.Transform.Position;
        // The wall's near face is 0.4 away, which leaves 0.1 for a radius of 0.3. Of the
        // platform's jump of 0.6 the walker may take only that much.
        course.Box(last + new Vector3(0.5f, 1f, 0f), new Vector3(0.2f, 2f, 4f));
        platform.Transform.Position += new Vector3(0.6f, 0f, 0f);
        course.Walk(walker, Vector3.Zero, 1f / 60f);
        Assert.InRange(walker.Transform.Position.X - last.X, 0.05f, 0.11f);
    }
}
