/*
 * Checks the player's numbers: experience and levels, stat points and saving, buffs and healing
 * over time, and the two plain rules for defence and for the side a blow comes from. The first two
 * tests work on the stats of a running FightCourse, because buffs need time to pass, while the
 * theories call static functions without a fight.
 */
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;

namespace Corvane.Game.Tests.Combat;

public sealed class StatsTests
{
    [Fact]
    public void Experience_becomes_levels_points_and_what_a_save_keeps()
    {
        using var fight = new FightCourse();
        PlayerStats stats = fight.Stats;
        var levels = new List<int>();
        stats.OnLevelUp += levels.Add;
        stats.GainXp(1000f);
        Assert.Equal([2, 3, 4, 5, 6, 7], levels);
        Assert.Equal(188.48f, stats.CurrentXP, 0.05f);
        Assert.Equal(197.38f, stats.XPToNextLevel, 0.05f);

        float health = stats.CurrentHealth, most = stats.MaxHealth;
        stats.TakeDamage(50, true);
        stats.UpgradeStat(StatType.Vitality);
        Assert.True(stats.MaxHealth > most);
        // More vitality raises the present health by as much as the maximum, so the 50 lost stay
        // lost.
        Assert.Equal(health - 50f + stats.MaxHealth - most, stats.CurrentHealth, 0.01f);
        // Saved while one of the six points is spent. Resetting gives six free points, and loading
        // brings back five and the larger maximum.
        Corvane.Game.Save.Records.CharacterStatsData saved = stats.ToSave();
        Assert.Equal(1, stats.ResetStatPoints());
        Assert.Equal((6, most), (stats.AvailableStatPoints, stats.MaxHealth));
        stats.UpdateStatsFromSave(saved);
        Assert.Equal((7, 5), (stats.CurrentLevel, stats.AvailableStatPoints));
        Assert.True(stats.MaxHealth > most);

        // However much is gained, levels end at 99, and there experience stays at 0.
        stats.GainXp(float.MaxValue);
        Assert.Equal((99, 0f), (stats.CurrentLevel, stats.CurrentXP));
        stats.GainXp(100f);
        Assert.Equal(0f, stats.CurrentXP);
    }

    [Fact]
    public void Buffs_add_up_and_end_one_by_one_and_blows_end_healing()
    {
        using var fight = new FightCourse();
        PlayerStats stats = fight.Stats;
        float strength = stats.Strength;
        stats.ApplyBuff(ItemEffectType.STRENGTH_BUFF, 5f, 1f, null);
        stats.ApplyBuff(ItemEffectType.STRENGTH_BUFF, 5f, 2f, null);
        Assert.Equal((strength + 10f, 2), (stats.Strength, stats.ActiveBuffs.Count));
        // After 1.5 seconds the buff of one second is gone and the one of two seconds still adds
        // its 5.
        fight.Wait(1.5f);
        Assert.Equal((strength + 5f, 1), (stats.Strength, stats.ActiveBuffs.Count));
        fight.Wait(1f);
        Assert.Equal((strength, 0), (stats.Strength, stats.ActiveBuffs.Count));

        stats.TakeDamage(80, true);
        stats.ApplyBuff(ItemEffectType.HEAL, 30f, 3f, null);
        // Healing 30 over 3 seconds is 10 a second. The blow of 0 afterwards does no harm but ends
        // the healing, so the next three seconds add nothing.
        fight.Wait(1.1f);
        Assert.Equal(30f, stats.CurrentHealth, 0.01f);
        stats.TakeDamage(0, true);
        fight.Wait(3f);
        Assert.Equal(30f, stats.CurrentHealth, 0.01f);
        Assert.Empty(stats.ActiveBuffs);
    }

    /// <summary>
    /// Defence 100 halves a blow of 50. Below zero it makes the blow worse, but only up to a
    /// hundredfold: -100 and -300 both give 5000.
    /// </summary>
    [Theory]
    [InlineData(0f, 50f)]
    [InlineData(100f, 25f)]
    [InlineData(-100f, 5000f)]
    [InlineData(-300f, 5000f)]
    public void Defence_takes_its_share_and_never_heals(float defense, float expected) => Assert.Equal(expected, FighterBody.AfterDefense(50f, defense), 0.01f);

    /// <summary>
    /// A quarter includes its lower edge and not its upper one: -45 is still in front, 45 is
    /// already right. An angle that is no number counts as front.
    /// </summary>
    [Theory]
    [InlineData(-45f, HitSide.Front)]
    [InlineData(44.9f, HitSide.Front)]
    [InlineData(45f, HitSide.Right)]
    [InlineData(135f, HitSide.Back)]
    [InlineData(-135f, HitSide.Left)]
    [InlineData(-136f, HitSide.Back)]
    [InlineData(float.NaN, HitSide.Front)]
    public void Sides_are_quarters_of_a_circle(float angle, HitSide expected) => Assert.Equal(expected, HitSides.Of(angle));
}
