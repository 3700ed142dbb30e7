/*
 * Checks whom the player means in a crowd, which enemies get a coloured line, and when the
 * director lets them dare more. The first two tests place a near and a far enemy and read the
 * choice of PlayerCombat and the line of each figure. The last one raises the player's level and
 * then hurts him, to see the daring rise and fall back to zero.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.Tests.Fighters;

/// <summary>What a crowd shows and dares.</summary>
public sealed class CrowdPressureTests
{
    /// <summary>Also while he walks on towards the others, unless the stick turns from him.</summary>
    [Theory]
    [InlineData(0f, 0f, true)]
    [InlineData(0f, 1f, true)]
    [InlineData(-1f, -0.2f, false)]
    public void Whoever_stands_before_the_player_is_meant_and_not_somebody_far_behind(float across, float ahead, bool isNear)
    {
        using var field = new EnemyCourse();
        // The near one stands about 1.7 m away to the side, the far one at least 5 m. Without the
        // stick or with it straight ahead the near one is meant; pushed to the other side, it
        // picks the far one.
        EnemyAI near = field.Meet("gembul", 1.2f, aside: 1.2f), far = field.Meet("hendra", 5f, aside: isNear ? 0f : -3f);
        PlayerCombat player = field.Player.Object.Get<PlayerCombat>()!;
        // An interval of zero takes away the pause between target updates before the question is
        // asked.
        player.targetUpdateInterval = 0f;
        field.Wait(0.1f);
        field.Player.Object.Get<PlayerInputs>()!.move = new Vector2(across, ahead);
        Assert.Same(isNear ? near : far, player.FindIntendedTarget()?.Object.GetAbove<EnemyAI>());
    }

    [Fact]
    public void In_a_crowd_one_sees_whom_one_hits_and_who_strikes_next()
    {
        using var field = new EnemyCourse();
        EnemyAI near = field.Meet("gembul", 2f), far = field.Meet("hendra", 5f, aside: 2f);
        PlayerCombat player = field.Player.Object.Get<PlayerCombat>()!;
        bool isMeantSeen = false, isNextSeen = false;
        for (int i = 0; i < 60 * 12; i++)
        {
            field.Frame();
            foreach (EnemyAI enemy in (EnemyAI[])[near, far])
            {
                bool hasLine = Line(enemy).A > 0f, strikes = enemy.SecondsToContact > 0f;
                // Holds for each frame: whoever is coming with a blow under way needs a line. The
                // two flags below just have to become true once in the 12 * 60 frames.
                Assert.True(hasLine || !strikes || !enemy.IsComing, "his blow comes out of nothing");
                isNextSeen |= hasLine && strikes;
                isMeantSeen |= hasLine && !strikes && player.Marked == enemy;
            }
        }

        Assert.True(isMeantSeen && isNextSeen);
        far.TakeDamage(field.Blow(9999f));
        field.Wait(0.2f);
        // With one of the two beaten there is no crowd left, so the survivor loses his line too.
        Assert.Equal(Color.Clear, Line(far));
        Assert.Equal(Color.Clear, Line(near));

        static Color Line(EnemyAI enemy) => enemy.GetBelow<PersonFigure>(true)!.Line;
    }

    [Fact]
    public void Four_dare_more_against_somebody_whom_nobody_has_hurt()
    {
        using var field = new EnemyCourse();
        field.Challenge("udin, mince, bolot, codet");
        field.Wait(4.5f);
        Assert.Equal(0f, field.Director.Daring);
        while (field.Stats.CurrentLevel < 8)
        {
            field.Stats.LevelUp(false);
        }

        field.Stats.Heal(field.Stats.MaxHealth, false);
        float most = 0f;
        for (int i = 0; i < 60 * 20 && most <= 0f; i++)
        {
            field.Stats.Heal(field.Stats.MaxHealth, false);
            field.Frame();
            most = field.Director.Daring;
        }

        Assert.True(most > 0f);
        // Blow names the player as attacker, so an enemy is put in his place here. One unblockable
        // hit has to end the daring.
        field.Stats.TakeDamage(field.Blow(5f) with { Attacker = field.Director.GetActiveEnemies()[0].Transform, IsUnblockable = true });
        field.Wait(0.05f);
        Assert.Equal(0f, field.Director.Daring);
    }
}
