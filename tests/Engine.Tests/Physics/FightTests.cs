/*
 * Puts the physics through long or crowded play instead of single queries. One test runs a whole
 * fight twice and compares the places bit by bit, one asks the sweeps and rays a fighter needs
 * beside walls, and one drives a wide body through a town for thousands of coarse steps. They
 * share no state: each builds its own game or course, and random numbers come from fixed seeds, so
 * a failure can be repeated.
 */
using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Tests.Physics;

public class FightTests
{
    /// <summary>
    /// Play builds a new game with the same seed on each call, so the two runs share nothing but
    /// their input. The allocation check sits inside Play and therefore holds for both runs.
    /// </summary>
    [Fact]
    public void A_minute_in_the_alley_allocates_nothing_and_can_be_repeated_to_the_bit()
    {
        Vector3[] Play()
        {
            using var game = new TestGame();
            var fight = new AlleyFight(game.Host, 42);
            // These frames are not measured, so that pools can fill and code can be loaded before
            // the count begins. With the 3,300 measured ones they make 3,600.
            for (int i = 0; i < 300; i++)
            {
                fight.Frame();
            }

            long before = GC.GetAllocatedBytesForCurrentThread();
            for (int i = 0; i < 3300; i++)
            {
                fight.Frame();
            }

            // A pool that grows once or code that is loaded is no garbage; 24 bytes in each frame would be 79,200.
            Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 30_000);
            Assert.DoesNotContain(game.Host.Log.Lines, line => line.Level == LogLevel.Error);
            return [.. fight.Places];
        }

        Vector3[] first = Play();
        Assert.All(first, place =>
        {
            Assert.InRange(place.X, -1.3f, 1.3f);
            Assert.InRange(place.Z, -19.8f, 19.8f);
            Assert.InRange(place.Y, -0.01f, 2f);
        });
        // Compares without a tolerance: a difference in the last bit of one coordinate fails.
        Assert.Equal(first, Play());
    }

    [Fact]
    public void Fighters_know_corners_and_walls_from_themselves()
    {
        using var course = new Course();
        course.Floor();
        CharacterBody fighter = course.Walker(new Vector3(0f, 0f, 0f), "fighter", 8);
        // Layer 8 is the fighter's own, so the 0 expected in the open also shows that sweeps from
        // his place do not count himself.
        const int enemyAndScenery = 1 | (1 << 8) | (1 << 12);
        int Blocked()
        {
            float radius = fighter.Radius * 0.8f;
            Vector3 origin = fighter.Transform.Position + new Vector3(0f, radius + 0.2f, 0f);
            int blocked = 0;
            for (int i = 0; i < 8; i++)
            {
                // Eight ways, 45° apart, each 1.2 m long.
                blocked += course.Physics.SweepSphere(origin, radius, Vector3.Transform(Vector3.UnitZ, Maths.Turn(i * 45f)), 1.2f, enemyAndScenery, out _) ? 1 : 0;
            }

            return blocked;
        }

        Assert.Equal(0, Blocked());
        course.Box(new Vector3(0f, 1f, 0.8f), new Vector3(4f, 2f, 0.2f), layer: 12);
        BoxCollider side = course.Box(new Vector3(0.8f, 1f, 0f), new Vector3(0.2f, 2f, 4f), layer: 12);
        // The walls stand on +Z and +X with their near faces 0.7 m away. The two straight ways,
        // the diagonal between them and the diagonal on either outer side meet a wall, which makes
        // 5.
        Assert.InRange(Blocked(), 5, 6);

        Vector3 chest = fighter.Transform.Position + Vector3.UnitY;
        CharacterBody target = course.Walker(new Vector3(2f, 0f, 0f), "target", 6);
        // The line is clear if nothing is hit or if the nearest hit belongs to the target, whose
        // layer 6 is added to the mask for this.
        bool IsLineClear() => !course.Physics.Ray(chest, Vector3.UnitX, 2f, enemyAndScenery | (1 << 6), out Hit hit) || hit.Root == target.Object;
        Assert.False(IsLineClear());
        // No frame runs in between: a destroyed wall must be gone for the very next ray.
        side.Object.Destroy();
        Assert.True(IsLineClear());
    }

    [Fact]
    public void Riding_at_full_speed_in_slow_frames_breaks_nothing()
    {
        using var course = new Course();
        CollisionData quarter = Navigation.Quarter.Build();
        course.Mesh(quarter);
        // Baked from the same data as the mesh, so walkable ground and colliders agree.
        course.Game.Host.Navigation.Add(Engine.Navigation.NavigationWorld.Bake(quarter, [Navigation.Quarter.Square]));
        CharacterBody rider = course.Walker(Navigation.Quarter.Square, "rider", 6);
        rider.Radius = 0.55f;
        var chance = new Random(9);
        var found = new Collider[16];
        float yaw = 0f;
        float fall = 0f;
        int free = 0;
        // 6,000 steps of 0.05 s are 300 s of riding, at up to 1.5 m a step.
        for (int i = 0; i < 20 * 300; i++)
        {
            course.Game.Frames(1, 0.05);
            // Wanders by up to 15° a step and turns a further 70° after touching a side, so the
            // rider does not stay stuck against one wall.
            yaw += (chance.NextSingle() - 0.5f) * 30f + (rider.TouchedSide ? 70f : 0f);
            // On the ground a steady 2 m/s presses him down; in the air the speed grows by 0.75
            // m/s a step.
            fall = rider.IsGrounded ? 2f : fall + 15f * 0.05f;
            rider.Move(Vector3.Transform(new Vector3(0f, 0f, 30f), Maths.Turn(yaw)) * 0.05f - new Vector3(0f, fall * 0.05f, 0f));
            Vector3 place = rider.Transform.Position;
            Assert.InRange(place.X, -Navigation.Quarter.Half + 1f, Navigation.Quarter.Half - 1f);
            Assert.InRange(place.Z, -Navigation.Quarter.Half + 1f, Navigation.Quarter.Half - 1f);
            Assert.InRange(place.Y, Navigation.Quarter.HeightAt(place.X, place.Z) - 0.05f, 8f);
            Vector3 middle = place + new Vector3(0f, 0.9f, 0f);
            // The radius is a little less than the rider's 0.55, so leaning against a wall passes
            // and being inside it fails.
            Assert.False(course.Physics.TouchesSphere(middle, 0.5f, 1), $"inside something at {place}");
            if (i % 100 == 0)
            {
                // Getting off: to the left, to the right or behind, wherever a body has room on the ground.
                foreach (float side in new[] { -90f, 90f, 180f })
                {
                    Vector3 spot = place + Vector3.Transform(new Vector3(0f, 0f, 1f), Maths.Turn(yaw + side));
                    // Nearest writes the ground it found back into spot, and the capsule is tested
                    // there. It reaches from 0.35 to 1.8 m above that ground, so low kerbs do not
                    // count.
                    if (course.Game.Host.Navigation.Nearest(spot, 0.8f, out spot)
                        && course.Physics.OverlapCapsule(spot + new Vector3(0f, 0.65f, 0f), spot + new Vector3(0f, 1.5f, 0f), 0.3f, 1, found) == 0)
                    {
                        free++;
                        break;
                    }
                }
            }
        }

        // There are 60 tries, one in every 100 steps, and the break lets each count once at most.
        Assert.InRange(free, 55, 60);
    }
}
