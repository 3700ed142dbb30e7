/*
 * Drives knockdowns and deaths through a simulated field and checks where the bodies end up. Apart
 * from the first test, which calls ImpulseOf alone, each one opens its own EnemyCourse and has
 * Meet bring a fighter into it. But for the leader in the corner, he is then struck through
 * ApplyKnockdown or TakeDamage, and Wait or Frame moves time on. The length of those waits decides
 * which state is looked at: thrown, lying, rising or free. Ragdoll tells of the fallen body as a
 * whole, ClipPlayer of single bones.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Tests.Fighters;

/// <summary>What becomes of fighters who are knocked down.</summary>
public sealed class FallTests
{
    /// <summary>
    /// Only the level part of the direction steers the throw: (0, 3, -2) points steeply up, yet the
    /// impulse has to be (0, up, -along). Strength 10 gives 28 along and 12 up, strength 2 gives 8
    /// and 3.2. A strength of 0.05 is no feeble throw but gives 20 and 8, and a forward of 15 with
    /// an upward of 5 takes the place of what strength 10 would give.
    /// </summary>
    [Theory]
    [InlineData(10f, 0f, 0f, 28f, 12f)]
    [InlineData(2f, 0f, 0f, 8f, 3.2f)]
    [InlineData(0.05f, 0f, 0f, 20f, 8f)]
    [InlineData(10f, 15f, 5f, 15f, 5f)]
    public void A_blow_throws_as_hard_as_it_is(float strength, float forward, float upward, float along, float up)
    {
        Vector3 impulse = FighterBody.ImpulseOf(new Vector3(0f, 3f, -2f), strength, forward, upward);
        Assert.Equal(new Vector3(0f, up, -along), impulse, new Near(0.001f));
    }

    /// <summary>
    /// The things stand on the side of positive z, which is where the force points when from is 0,
    /// so he comes down on them or against them.
    /// </summary>
    [Theory]
    [InlineData("open ground", 0f)]
    [InlineData("open ground", 90f)]
    [InlineData("open ground", 180f)]
    [InlineData("wall", 0f)]
    [InlineData("bench", 0f)]
    [InlineData("table", 0f)]
    public void Whoever_is_knocked_down_stands_again_where_he_can_walk(string things, float from)
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("ipul", 5f);
        Vector3 place = enemy.Transform.Position;
        enemy.Transform.Rotation = Maths.Turn(180f);
        (Vector3 center, Vector3 size) = things switch
        {
            "wall" => (new Vector3(0f, 1f, 0.8f), new Vector3(4f, 2f, 0.2f)),
            "bench" => (new Vector3(0f, 0.22f, 0.9f), new Vector3(1.6f, 0.44f, 0.4f)),
            "table" => (new Vector3(0f, 0.38f, 1.2f), new Vector3(1.4f, 0.76f, 1.2f)),
            _ => (new Vector3(0f, -2f, 0f), Vector3.One),
        };
        // Created inactive, so that it has its place and size by the time it becomes active. Open
        // ground gets a box too, which keeps one path for all cases; its top lies at -2 + 0.5 =
        // -1.5, well below the floor at 0.
        SceneObject thing = field.Host.World.Create(things, active: false);
        thing.Transform.Position = place + center;
        thing.Add<BoxCollider>().Size = size;
        thing.SetActive(true);
        Vector3 direction = Vector3.Transform(-Vector3.UnitZ, Maths.Turn(from));
        // The force runs against the hit direction: from 0 gives a direction of (0, 0, -1) and so
        // a force of (0, 0, 2).
        HitData hit = field.Blow(1f, HitPower.Strong) with { HitDirection = direction, KnockbackForce = direction * -2f };
        enemy.ApplyKnockdown(hit, true, 0.9f);
        float lying = 0f, highest = 0f;
        // Someone who never comes free leaves lying at about 10, and someone who never fell leaves
        // it at 0, so either misses the range below.
        for (; lying < 10f && enemy.Body.State != FighterState.Free; lying += 0.1f)
        {
            field.Wait(0.1f);
            highest = MathF.Max(highest, enemy.Transform.Position.Y);
        }

        // As long as the clips took, and not much longer where he has to disentangle himself.
        Assert.InRange(lying, 2.6f, things == "open ground" ? 3.4f : 5f);
        // His root may come as high as the top of the table, 0.38 + 0.38 = 0.76, but hardly
        // higher.
        Assert.InRange(highest, -0.01f, 0.8f);
        field.Wait(0.6f);
        Assert.False(enemy.Get<Ragdoll>()!.HasBody);
        Assert.Equal(0f, enemy.Transform.Position.Y, 0.05f);
        Assert.True(Vector3.Distance(place, enemy.Transform.Position) < 4f);
        Assert.True(field.Host.Navigation.Nearest(enemy.Transform.Position, 0.5f, out _), "he stands on ground that is known");
        // The sphere reaches from 0.8 to 1.2 m above his feet, so the floor he stands on does not
        // count as a touch.
        Assert.False(field.Host.Physics.TouchesSphere(enemy.Transform.Position + Vector3.UnitY, 0.2f, 1), "he stands in something");
    }

    /// <summary>
    /// With 60 as the last argument he would lie far longer than the test runs, so only the hits
    /// can bring him to his feet early. The second half knocks him down anew and kills him while he
    /// is down.
    /// </summary>
    [Fact]
    public void Kicked_on_the_ground_he_gets_up_sooner_and_killed_there_never()
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("gembul");
        enemy.ApplyKnockdown(field.Blow(1f), true, 60f);
        field.Wait(2.5f);
        Ragdoll body = enemy.Get<Ragdoll>()!;
        Assert.True(body.IsAsleep, "he lies still");
        // Each round needs him still lying before the hit, which proves that no hit but the last
        // of maxKnockdownHits ends his rest. Every hit also has to wake the sleeping ragdoll.
        for (int i = 0; i < enemy.maxKnockdownHits; i++)
        {
            Assert.Equal(FighterState.Lying, enemy.Body.State);
            Assert.True(enemy.TakeDamage(field.Blow(1f) with { HitPoint = body.Hips }));
            Assert.False(body.IsAsleep, "he feels it");
            field.Wait(0.1f);
        }

        field.Wait(1.8f);
        Assert.Equal(FighterState.Free, enemy.Body.State);
        enemy.ApplyKnockdown(field.Blow(1f), true, 1f);
        field.Wait(1.5f);
        enemy.TakeDamage(field.Blow(1e6f));
        // As long as the wait after which he was free above. Dead, he has to keep both his state
        // and his ragdoll, which someone who gets up gives back.
        field.Wait(1.8f);
        Assert.Equal((FighterState.Dead, true), (enemy.Body.State, body.HasBody));
    }

    /// <summary>Whoever hammers on the quick button waits for him to get up; only the slow one is meant for somebody who lies there.</summary>
    [Theory]
    [InlineData(MouseButton.Left, false), InlineData(MouseButton.Right, true)]
    public void Only_whoever_means_it_strikes_somebody_who_lies_there(MouseButton button, bool strikes)
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("gembul", 1.5f);
        enemy.ApplyKnockdown(field.Blow(1f), true, 60f);
        field.Wait(2.5f);
        // Read only after the knockdown, so that its own damage does not pass for a strike by the
        // player.
        int health = enemy.CurrentHealth;
        for (int i = 0; i < 12; i++)
        {
            // Down on even rounds and up on odd ones, which makes six separate clicks in three
            // seconds.
            field.Host.Devices.Set(button, i % 2 == 0);
            field.Wait(0.25f);
        }

        Assert.Equal(strikes, enemy.CurrentHealth < health);
    }

    /// <summary>
    /// The two signs of aside put the player on either side of the body's long axis, so the shove
    /// must work both ways. The third case leaves the enemy alive, and then it is the player who
    /// has to give way.
    /// </summary>
    [Theory]
    [InlineData(0.1f, true)]
    [InlineData(-0.1f, true)]
    [InlineData(0.1f, false)]
    public void Who_is_beaten_is_shoved_from_under_the_players_feet_and_off_somebody_who_will_get_up_he_steps(float aside, bool isDead)
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("ipul", 5f);
        enemy.ApplyKnockdown(field.Blow(1f), true, 60f);
        field.Wait(2.5f);
        if (isDead)
        {
            enemy.TakeDamage(field.Blow(1e6f));
            field.Wait(1.5f);
        }

        Ragdoll body = enemy.Get<Ragdoll>()!;
        // The vector (along.Z, 0, -along.X) is at right angles to along. With 0.2 along the body
        // and 0.1 aside, the feet start about 0.22 m from the hips, seen from above.
        Vector3 along = Maths.Normalize(Maths.Level(body.Along)), feet = Maths.Level(body.Hips + along * 0.2f + new Vector3(along.Z, 0f, -along.X) * aside);
        Vector3 lay = body.Hips;
        field.Player.Position = feet;
        field.Wait(3f);
        Vector3 lies = body.Hips;
        // A dead body has to have moved by more than 0.1 m, a living one must not have. The
        // distance checked next holds for both, whoever of the two made room.
        Assert.Equal(isDead, Vector3.Distance(lay, lies) > 0.1f);
        Assert.InRange(body.LevelDistanceTo(field.Player.Position), 0.25f, 0.8f);
        field.Wait(1f);
        Assert.True(body.IsAsleep, "he lies still");
        // The shoving has to come to an end: a second later the hips are still within 5 cm of
        // where they were.
        Assert.Equal(lies, body.Hips, new Near(0.05f));
    }

    [Fact]
    public void Two_who_are_beaten_dont_lie_in_each_other()
    {
        using var field = new EnemyCourse();
        EnemyAI one = field.Meet("ipul", 5f), other = field.Meet("wawan", 5.4f);
        one.TakeDamage(field.Blow(1e6f));
        other.TakeDamage(field.Blow(1e6f));
        field.Wait(5f);
        // The lower bound keeps the two apart, the upper one keeps them from being flung across
        // the field while they are separated.
        Assert.InRange(one.Get<Ragdoll>()!.LevelDistanceTo(other.Get<Ragdoll>()!.Hips), 0.4f, 3f);
    }

    /// <summary>At a wall, in the corner of two, and with somebody's counter on the third side.</summary>
    [Theory]
    [InlineData("ipul", 1), InlineData("kevin", 1), InlineData("kevin", 2), InlineData("kevin", 3)]
    public void Whoever_falls_for_good_beside_a_wall_stays_in_the_room(string name, int walls)
    {
        // Distance from where he stands to the near face of each of the first two walls. They are
        // 0.4 thick, so their centers lie 0.2 further out, at 0.65.
        const float ToWall = 0.45f;
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet(name, 5f);
        Vector3 place = enemy.Transform.Position;
        (Vector3 Center, Vector3 Size)[] things = [(new(0f, 1f, ToWall + 0.2f), new(8f, 2f, 0.4f)), (new(ToWall + 0.2f, 1f, 0f), new(0.4f, 2f, 8f)), (new(-1.2f, 0.5f, 0f), new(0.6f, 1f, 8f))];
        // The array is in the order of the cases: one wall behind him, a second that makes the
        // corner, then the counter, which fills x from -1.5 to -0.9 and is 1 m high.
        foreach ((Vector3 center, Vector3 size) in things.Take(walls))
        {
            SceneObject thing = field.Host.World.Create("Wall", active: false);
            thing.Transform.Position = place + center;
            thing.Add<BoxCollider>().Size = size;
            thing.SetActive(true);
        }

        enemy.TakeDamage(field.Blow(1e6f));
        ClipPlayer body = enemy.Get<ClipPlayer>()!;
        // Looked at in every frame, since a bone that passes through the wall and comes back would
        // not show at the end.
        for (int i = 0; i < 120; i++)
        {
            field.Frame();
            foreach (Bone bone in (ReadOnlySpan<Bone>)[Bone.Head, Bone.Chest, Bone.Hips])
            {
                Vector3 at = body.SocketOf(bone).Transform.Position - place;
                // Positions are relative to where he stood. Each wall counts only in the cases
                // that build it, and above 1 m a bone may well be over the counter.
                Assert.False(at.Z > ToWall || (walls > 1 && at.X > ToWall) || (walls > 2 && at.X < -0.9f && at.Y < 1f), $"{bone} at {at}, frame {i}");
            }
        }
    }

    /// <summary>He falls over it, or beside it, and never lies in it.</summary>
    [Theory]
    [InlineData("fajar", 0f, 1.3f, 0f)]
    [InlineData("fajar", 0.75f, 0f, 90f)]
    [InlineData("fajar", -0.75f, 0.2f, 270f)]
    [InlineData("fajar", 0.3f, 1.1f, 0f)]
    [InlineData("ipul", 0.6f, 0.3f, 60f)]
    [InlineData("ipul", 0f, 1.4f, 0f)]
    public void Nobody_lies_in_a_parked_scooter(string name, float x, float z, float pushed)
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet(name, 5f);
        enemy.Transform.Rotation = Maths.Turn(180f);
        SceneObject scooter = field.Host.World.Create("Scooter", active: false);
        scooter.Layer = Layers.Prop;
        // Its half sizes are 0.35, 0.5 and 0.95. At z 1.3 its near end is thus 0.35 m from him,
        // and at x 0.75 its near side is 0.4 m away.
        scooter.Transform.Place(enemy.Transform.Position + new Vector3(x, 0.5f, z), Maths.Turn(0f));
        scooter.Add<BoxCollider>().Size = new Vector3(0.7f, 1f, 1.9f);
        scooter.SetActive(true);
        Vector3 way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(pushed));
        enemy.TakeDamage(field.Blow(1e6f, HitPower.Strong) with { HitDirection = way, KnockbackForce = way * 3f });
        for (int tenth = 0; tenth < 50; tenth++)
        {
            field.Wait(0.1f);
            foreach (Bone bone in (ReadOnlySpan<Bone>)[Bone.Head, Bone.Chest, Bone.Hips])
            {
                Vector3 at = scooter.Transform.PointToLocal(enemy.Get<ClipPlayer>()!.SocketOf(bone).Transform.Position);
                // Measured in the scooter's own space and a little inside its box: 0.05 m at the
                // sides and ends, 0.1 m below the top. A bone that rests on the seat at 0.5 or
                // leans against the side passes.
                Assert.False(MathF.Abs(at.X) < 0.3f && MathF.Abs(at.Z) < 0.9f && at.Y < 0.4f, $"{bone} at {at} after {tenth} tenths of a second");
            }
        }
    }

    /// <summary>However hard he is thrown against it, and wherever he stands.</summary>
    [Theory]
    [InlineData(0.35f, 0f, 3f)]
    [InlineData(0.35f, 0f, 14f)]
    [InlineData(0.35f, 180f, 3f)]
    [InlineData(0.35f, 90f, 8f)]
    [InlineData(0.7f, 30f, 20f)]
    [InlineData(1.4f, 0f, 20f)]
    [InlineData(1.2f, 180f, 8f)]
    public void Nobody_lies_in_the_wall_of_a_house(float away, float turned, float push)
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("ipul", 5f);
        enemy.Transform.Rotation = Maths.Turn(turned);
        SceneObject house = field.Host.World.Create("House", active: false);
        // The house is 4 m deep, so a center at away + 2 puts its face exactly away metres from
        // him.
        house.Transform.Position = enemy.Transform.Position + new Vector3(0f, 1.5f, away + 2f);
        house.Add<BoxCollider>().Size = new Vector3(8f, 3f, 4f);
        house.SetActive(true);
        enemy.TakeDamage(field.Blow(1e6f, HitPower.Strong) with { HitDirection = Vector3.UnitZ, KnockbackForce = Vector3.UnitZ * push });
        float deepest = float.MinValue;
        string where = "";
        for (int tenth = 0; tenth < 50; tenth++)
        {
            field.Wait(0.1f);
            foreach (Bone bone in (ReadOnlySpan<Bone>)[Bone.Head, Bone.Chest, Bone.Hips])
            {
                // Depth behind the face of the house, negative while the bone is still in front of
                // it. The worst value is kept with its description, so that a failure names the
                // bone and the moment.
                float deep = enemy.Get<ClipPlayer>()!.SocketOf(bone).Transform.Position.Z - (house.Transform.Position.Z - 2f);
                (deepest, where) = deep > deepest ? (deep, $"{bone} {deep:0.00} deep after {tenth} tenths of a second") : (deepest, where);
            }
        }

        Assert.True(deepest < 0.05f, where);
    }

    /// <summary>In a corner one would see nothing of the fight but walls.</summary>
    [Fact]
    public void A_leader_who_has_been_driven_into_a_corner_gets_out_past_the_player()
    {
        using var field = new EnemyCourse();
        EnemyAI leader = field.Meet("kevin", 5f);
        Vector3 corner = leader.Transform.Position + new Vector3(0.5f, 0f, 0.5f);
        foreach ((Vector3 center, Vector3 size) in ((Vector3, Vector3)[])[(new(0f, 1f, 0.2f), new(8f, 2f, 0.4f)), (new(0.2f, 1f, 0f), new(0.4f, 2f, 8f))])
        {
            SceneObject wall = field.Host.World.Create("Wall", active: false);
            wall.Transform.Position = corner + center;
            wall.Add<BoxCollider>().Size = size;
            wall.SetActive(true);
        }

        // The player stands on the diagonal, about 2.26 m from the corner, and the leader starts
        // about 0.71 m from it. To come 2.5 m away he has to get further out than the player is.
        field.Player.Position = corner - new Vector3(1.6f, 0f, 1.6f);
        float farthest = 0f;
        for (int i = 0; i < 10 * 60 && farthest < 2.5f; i++)
        {
            // Healed in every frame, or the leader's blows could end the fight before he has had
            // his ten seconds.
            field.Stats.Heal(9999f, false);
            field.Frame();
            farthest = MathF.Max(farthest, Maths.Level(leader.Transform.Position - corner).Length());
        }

        Assert.True(farthest >= 2.5f, $"he only came {farthest} m out of it");
    }

    [Fact]
    public void Nobody_gets_up_through_somebody_else()
    {
        using var field = new EnemyCourse();
        EnemyAI enemy = field.Meet("ipul", 5f);
        enemy.ApplyKnockdown(field.Blow(1f), true, 3f);
        field.Wait(2f);
        field.Player.Position = Maths.Level(enemy.Get<Ragdoll>()!.Hips);
        float nearest = float.MaxValue;
        // Only frames in which he is rising count. If there were none, nearest would keep its huge
        // starting value and miss the upper bound.
        for (int i = 0; i < 300 && enemy.Body.IsDown; i++)
        {
            field.Frame();
            nearest = enemy.Body.State == FighterState.Rising ? MathF.Min(nearest, enemy.Body.WayOff(field.Player.Position).Length()) : nearest;
        }

        Assert.InRange(nearest, 0.4f, 2f);
    }

    /// <summary>Vectors that are as good as equal.</summary>
    private sealed class Near(float tolerance) : IEqualityComparer<Vector3>
    {
        public bool Equals(Vector3 a, Vector3 b) => Vector3.Distance(a, b) < tolerance;

        /// <summary>
        /// Vectors within the tolerance are equal but could have different hashes of their own, so
        /// all of them share one.
        /// </summary>
        public int GetHashCode(Vector3 vector) => 0;
    }
}
