/*
 * Checks who gets leave to attack, when, and how rank and number change the pressure. The first
 * three tests run on an EnemyCourse and watch the attack token, the state or the view of the
 * camera; the last two call the rules directly with plain numbers.
 */
using Corvane.Engine;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Tests.Fighters;

public sealed class DirectorTests
{
    /// <summary>In a corner the only one who fights may stand behind the lens, and his helpers before it.</summary>
    [Fact]
    public void Helpers_in_the_picture_keep_nobody_from_striking()
    {
        using var field = new EnemyCourse();
        EnemyAI commander = field.Meet("tarno", 5f), fighter = field.Meet("gembul", -5f);
        int turns = 0;
        for (int i = 0; i < 60 * 20; i++)
        {
            // He stays where the player doesn't see him until it is his turn.
            if (!fighter.HasAttackToken && fighter.IsVisibleToCamera(field.Host.Cameras.Main))
            {
                // Without a token he is put 9 m behind the camera whenever he comes into view, so
                // he can't earn his turn by being seen first.
                fighter.PutAt(field.Player.Position - Maths.Level(field.Host.Cameras.Main!.View.Forward) * 9f, 0f);
            }

            bool had = fighter.HasAttackToken;
            field.Frame();
            // Counts the frame in which the token arrives, and that only while the helper is in
            // the picture.
            turns += !had && fighter.HasAttackToken && commander.IsVisibleToCamera(field.Host.Cameras.Main) ? 1 : 0;
        }

        Assert.True(turns > 0);
    }

    [Fact]
    public void One_after_the_other_with_a_breath_between()
    {
        using var field = new EnemyCourse();
        EnemyAI first = field.Meet("gembul", 5f), second = field.Meet("hendra", 5f, "", 1.5f);
        EnemyAIManager director = field.Director;
        Assert.True(director.RequestAttackToken(first));
        Assert.False(director.RequestAttackToken(second));
        director.ReleaseAttackToken(first);
        // Giving the token back isn't enough for the second one: he is refused again, because no
        // time has passed since the release.
        Assert.False(director.RequestAttackToken(second));
    }

    [Fact]
    public void Nobody_strikes_from_behind_the_lens()
    {
        using var field = new EnemyCourse();
        EnemyAI behind = field.Meet("jerri", -5f);
        for (int i = 0; i < 1200 && behind.CurrentState != EnemyAI.State.Attacking; i++)
        {
            field.Frame();
        }

        Assert.Equal(EnemyAI.State.Attacking, behind.CurrentState);
        Assert.True(behind.IsVisibleToCamera(field.Host.Cameras.Main));
    }

    [Theory]
    [InlineData(5, 5, 1)]
    [InlineData(8, 2, 3)]
    [InlineData(2, 8, 0)]
    [InlineData(4, 3, 1)]
    public void A_gang_above_the_players_own_fights_harder(int player, int opponent, int tier)
    {
        // The tier rises with player minus opponent: -6 gives 0, both 0 and 1 give 1, and 6 gives
        // 3. A map without tiers answers null.
        DifficultySettings[] tiers = [new(), new(), new(), new()];
        Assert.Same(tiers[tier], new GangRankDifficultyMap { tiersEasyToHard = tiers }.ResolveByDelta(player, opponent));
        Assert.Null(new GangRankDifficultyMap().ResolveByDelta(player, opponent));
    }

    /// <summary>
    /// The expected values climb evenly from 0.6 for one candidate to 1 for four, so two give 0.6 +
    /// 0.4 / 3 = 0.7333, and more than four stay at 1.
    /// </summary>
    [Theory]
    [InlineData(1, 0.6f)]
    [InlineData(2, 0.7333f)]
    [InlineData(4, 1f)]
    [InlineData(9, 1f)]
    public void A_lone_opponent_has_less_patience(int candidates, float expected) => Assert.Equal(expected, EnemyAI.CrowdPacingMultiplier(candidates, 0.6f), 0.001f);
}
