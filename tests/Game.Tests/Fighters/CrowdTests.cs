/*
 * Checks that a struck enemy carries his friends along and that the last of a group either flees
 * or stays. Both tests place three people with Meet, strike by TakeDamage, and compare health or
 * distance before and after some time has passed.
 */
using System.Numerics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Tests.Fighters;

/// <summary>What a group does that one alone doesn't.</summary>
public sealed class CrowdTests
{
    [Theory]
    [InlineData(false, 0.5f)]
    [InlineData(true, 0.5f)]
    [InlineData(false, 1e5f)]
    public void Whoever_is_sent_into_his_friends_takes_them_along_but_beats_nobody(bool isThrown, float share)
    {
        using var field = new EnemyCourse();
        // The friend stands 1.2 m behind the first, in the line of the push; the third is 4 m to
        // the side and must lose nothing.
        EnemyAI first = field.Meet("ipul", 2f), friend = field.Meet("wawan", 3.2f, aside: 0.5f), beside = field.Meet("gembul", 2f, aside: -4f);
        field.Wait(0.2f);
        (int whole, int other) = (friend.CurrentHealth, beside.CurrentHealth);
        // With a tenth of his health left the collision could finish him, but it has to stop at 1,
        // even when the first one is struck with 1e5 times his own health.
        friend.BeginWith(0.1f);
        int before = friend.CurrentHealth;
        HitData hit = field.Blow(first.MaxEffectiveHealth * share, HitPower.Strong) with { KnockbackForce = Vector3.UnitZ * 9f, KnockbackDuration = 0.4f };
        first.TakeDamage(hit);
        if (isThrown)
        {
            first.ApplyKnockdown(hit with { KnockdownForwardForce = 24f, KnockdownUpwardForce = 1.5f }, true, 0.9f);
        }

        bool hasStumbled = false;
        for (int i = 0; i < 60; i++)
        {
            field.Frame();
            hasStumbled |= friend.Body.State is FighterState.Hit or FighterState.Falling;
        }

        Assert.True(hasStumbled && before < whole);
        Assert.Equal((1, other), (friend.CurrentHealth, beside.CurrentHealth));
    }

    [Theory]
    [InlineData("mince", false)]
    [InlineData("gembul", true)]
    public void The_last_one_runs_or_takes_heart(string last, bool isBrave)
    {
        using var field = new EnemyCourse();
        EnemyAI one = field.Meet(last, 4f);
        EnemyAI[] others = [field.Meet("ipul", 5f, aside: 2f), field.Meet("udin", 5f, aside: -2f)];
        field.Wait(0.5f);
        // Measured before the others fall, so that the 2 m gained later come from the flight.
        float distance = Vector3.Distance(one.Transform.Position, field.Player.Position);
        foreach (EnemyAI other in others)
        {
            other.TakeDamage(field.Blow(1e6f));
        }

        field.Wait(0.2f);
        Assert.Equal(!isBrave, one.IsFleeing);
        field.Wait(2f);
        Assert.Equal(!isBrave, Vector3.Distance(one.Transform.Position, field.Player.Position) > distance + 2f);
        field.Wait(3f);
        Assert.False(one.IsFleeing);
    }
}
