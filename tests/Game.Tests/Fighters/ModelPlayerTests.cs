/*
 * Plays complete fights in a FightField under fixed manners of play and judges the FightRecords
 * that come back. A test opens a field, calls Grow and then Play with an opponent or group, a
 * manner and a seed, so Grow has to come before the fights it should bear on. The broader
 * comparisons average health, seconds or a cost over seeds 1, 2 and 3, while the narrower ones
 * rest on seed 1. The thresholds are limits of balance: a change to fighters or blows can break
 * them without any error in the code.
 */
using Corvane.Play.Fights;

namespace Corvane.Game.Tests.Fighters;

/// <summary>Whole fights in the street, played by somebody who always fights in the same manner: whoever looks has to do better.</summary>
public sealed class ModelPlayerTests
{
    [Theory]
    [InlineData(1)]
    [InlineData(10)]
    public void Against_three_looking_wins_and_one_button_does_not(int level)
    {
        using var field = new FightField();
        field.Grow(level);
        string three = FightField.GroupAt(level, 3);
        // Each call of Play gives three fights and rolling joins two manners, so 18 fights are
        // over before the first assertion.
        FightRecord[] careful = Play(PlayManner.Careful), hammering = Play(PlayManner.Hammer), special = Play(PlayManner.SpecialHammer), blind = Play(PlayManner.GuardedRhythm), rolling = [.. Play(PlayManner.BlindRoller), .. Play(PlayManner.SpecialRoller)];
        Assert.All(careful, fight => Assert.True(fight.IsWon, $"{fight}"));
        Assert.True(careful.Average(fight => fight.Health) > 0.6f);
        Assert.True(hammering.Average(fight => fight.Health) < 0.35f);
        Assert.True(blind.Average(fight => fight.Health) < 0.35f, "the same string again and again");
        Assert.True(rolling.Average(fight => fight.Health) < 0.2f, "one roll after the other, and a blow in between");
        // The gap is absolute: if careful play keeps 0.70 on average, hammering the special has to
        // end below 0.55.
        Assert.True(special.Average(fight => fight.Health) < careful.Average(fight => fight.Health) - 0.15f);
        FightRecord[] all = [.. careful, .. hammering, .. special];
        // These limits hold for each of the nine fights singly, so one bad fight can't hide in an
        // average. The blind and rolling manners are not held to them.
        Assert.All(all, fight => Assert.True(fight is { InARow: <= 2, Unseen: <= 1, View: { Widest: < 45f, Turning: < 30f } }, $"{fight}"));

        // One fight leads round a lamp post; most of them don't.
        Assert.True(all.Average(fight => fight.View.Turning) < 15f, string.Join(", ", all.Select(fight => fight.View.Turning)));
        Assert.Empty(field.Errors);

        // The spread fills the array at once, and all manners meet the same three seeds, which
        // keeps their averages comparable.
        FightRecord[] Play(PlayManner manner) => [.. new ulong[] { 1, 2, 3 }.Select(seed => field.Play(three, manner, seed))];
    }

    /// <summary>What he has become since is felt by those who were hard for him once.</summary>
    [Fact]
    public void Outgrown_opponents_fall_in_half_the_time()
    {
        using var field = new FightField();
        string first = FightField.GroupAt(1, 3);
        field.Grow(4);
        // Has to be taken between the two calls of Grow, since Seconds plays its fights on the
        // field as it stands at that moment. The opponents stay those picked for level 1; with 30
        // seconds here, the later average has to be under 18.
        double then = Seconds();
        field.Grow(22);
        Assert.True(Seconds() < then * 0.6);

        double Seconds() => new ulong[] { 1, 2, 3 }.Average(seed => field.Play(first, PlayManner.Careful, seed).Seconds);
    }

    [Theory]
    [InlineData("hendra", PlayManner.SpecialHammer)]
    [InlineData("tasya", PlayManner.Knowing)]
    [InlineData("wening", PlayManner.Knowing)]
    public void Each_type_asks_for_another_answer(string name, PlayManner right)
    {
        using var field = new FightField();
        field.Grow(10);
        FightRecord answered = field.Play(name, right, 1, limit: 60f), hammered = field.Play(name, PlayManner.Hammer, 1, limit: 60f);
        Assert.True(answered is { IsWon: true, Health: > 0.8f }, $"{answered}");
        Assert.True(hammered.Health < 0.5f, $"{hammered}");
    }

    /// <summary>Guard, step aside, be quicker, or throw: no single answer to a blow is the best one against everybody.</summary>
    [Theory]
    [InlineData("wening", PlayManner.Guarding)]
    [InlineData("banu", PlayManner.Stepping)]
    [InlineData("udin", PlayManner.Beginning)]
    [InlineData("gembul", PlayManner.Throwing)]
    public void One_blow_has_another_best_answer_for_each_type(string name, PlayManner best)
    {
        using var field = new FightField();
        field.Grow(8);
        // The cost turns lost health into seconds: a fight of 20 seconds that ends at 0.6 health
        // costs 20 + 0.4 * 25 = 30, as much as 30 seconds without a scratch. The lowest average of
        // three fights is the best answer.
        PlayManner[] manners = [PlayManner.Guarding, PlayManner.Stepping, PlayManner.Beginning, PlayManner.Throwing];

        // Whoever loses all his health might as well have fought 25 seconds longer.
        Dictionary<PlayManner, double> costs = manners.ToDictionary(static manner => manner, manner => new ulong[] { 1, 2, 3 }
            .Select(seed => field.Play(name, manner, seed, limit: 60f)).Average(static fight => fight.Seconds + (1f - fight.Health) * 25.0));
        Assert.True(costs.MinBy(static pair => pair.Value).Key == best, string.Join(", ", costs));
    }

    [Fact]
    public void Bondan_falls_to_no_single_button()
    {
        using var field = new FightField();
        field.Grow(3);
        // Growth and seed are the same in all three fights; the manner is what is varied.
        Assert.False(field.Play("bondan", PlayManner.SpecialHammer, 1).IsWon);
        Assert.False(field.Play("bondan", PlayManner.Hammer, 1).IsWon);
        Assert.True(field.Play("bondan", PlayManner.Careful, 1).IsWon);
    }
}
