/*
 * Follows thrown things from the single bottle to the enemy who throws them. One test launches a
 * bottle by hand on a PlayerCourse, two let the enemy robi act by himself on an EnemyCourse, and
 * the last checks the directions of a ring by plain arithmetic. Hits are read from the player's
 * health, so the tests need him unhurt or his health noted beforehand.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Tests.Player;

namespace Corvane.Game.Tests.Fighters;

public sealed class ThrowingTests
{
    [Theory]
    [InlineData(60, false)]
    [InlineData(20, false)]
    [InlineData(20, true)]
    public void A_bottle_meets_whom_it_is_meant_for_unless_a_wall_is_in_the_way(int framesPerSecond, bool hasWall)
    {
        // At 20 frames a second the bottle goes three times as far in a frame as at 60, which
        // makes it easier to skip a body or a thin wall.
        using var course = new PlayerCourse(framesPerSecond);
        PlayerStats stats = course.Player.Get<PlayerStats>()!;
        ThrowProjectileConfig config = course.Host.Assets.Get<ThrowProjectileConfig>("thrown/bottle")!;
        if (hasWall)
        {
            // The wall is 0.1 m thick at z = 3, and the bottle starts at z = 7.
            course.Box(new Vector3(0f, 1.5f, 3f), new Vector3(4f, 3f, 0.1f), layer: Layers.Obstacle);
            course.Frame();
        }

        float health = stats.CurrentHealth;
        ThrowProjectile bottle = course.Host.World.Copy(config.ProjectilePrefab!, null, new Vector3(0f, 1.6f, 7f), Quaternion.Identity).Get<ThrowProjectile>()!;
        var hit = new HitData { DamageAmount = 20f, IsUnblockable = true, HitDirection = Vector3.UnitZ, OverrideHitSound = "", OverrideHitVFX = "" };
        bottle.Initialize(config, hit, Layers.Fighters, Layers.Closed, bottle.Transform.Position, course.Body.Position + Vector3.UnitY, 0f, false);
        course.Wait(2f);
        // The bottle has to be gone after two seconds either way; the player's health tells which
        // of the two it met.
        Assert.True(bottle.IsDestroyed);
        Assert.Equal(hasWall, stats.CurrentHealth == health);
    }

    [Fact]
    public void Nobody_throws_before_one_has_looked_round()
    {
        using var field = new EnemyCourse();
        field.Challenge("robi");
        // Both waits add up: no harm in the first three seconds, some by the end of the eighth.
        field.Wait(3f);
        Assert.Equal(field.Stats.MaxHealth, field.Stats.CurrentHealth);
        field.Wait(5f);
        Assert.True(field.Stats.CurrentHealth < field.Stats.MaxHealth, "he never threw anything");
    }

    /// <summary>No bottle meets anybody who stands that near: he needs something else.</summary>
    [Fact]
    public void Whoever_stays_right_before_a_thrower_is_kicked_away()
    {
        using var field = new EnemyCourse();
        EnemyAI robi = field.Meet("robi", 1f);
        for (int i = 0; i < 60 * 10 && field.Stats.CurrentHealth >= field.Stats.MaxHealth; i++)
        {
            // He is put back 0.9 m before robi in each frame, so backing away wins robi no room
            // for a throw.
            field.Player.Position = robi.Transform.Position + Maths.Level(robi.Transform.Forward) * 0.9f;
            field.Frame();
        }

        Assert.True(field.Stats.CurrentHealth < field.Stats.MaxHealth, "he only backed away");
        // The loop ends on the frame that costs health, so the attack named here is still the one
        // that struck.
        Assert.Equal("street/push", robi.CurrentAttackId);
    }

    /// <summary>
    /// The ring is shared out evenly from straight ahead: with four, each index turns 90 degrees,
    /// so 1 points to +X and 3, at 270 degrees, to -X. An index equal to the count is refused.
    /// </summary>
    [Theory]
    [InlineData(4, 0, 0f, 1f)]
    [InlineData(4, 1, 1f, 0f)]
    [InlineData(4, 3, -1f, 0f)]
    public void A_ring_is_thrown_clockwise(int count, int index, float x, float z)
    {
        Assert.True(CharacterCombat.TryGetRadialProjectileDirection(Vector3.UnitZ, count, index, out Vector3 way));
        Assert.True(Vector3.Distance(new Vector3(x, 0f, z), way) < 0.001f);
        Assert.False(CharacterCombat.TryGetRadialProjectileDirection(Vector3.UnitZ, count, count, out _));
    }
}
