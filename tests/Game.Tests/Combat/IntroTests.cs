/*
 * Checks the pictures shown when a patrol spots the player: who may act meanwhile, how they are
 * skipped or broken off, and where everybody stands. Spot sends the patrol and runs frames until
 * the intro has begun, so a test starts counting from its first moments. AssertFree is the common
 * check that intro and locks are gone and the player can move again.
 */
using System.Numerics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Tests.Fighters;

namespace Corvane.Game.Tests.Combat;

public sealed class IntroTests
{
    /// <summary>Longer than all pictures.</summary>
    private const float Whole = 7f;

    /// <summary>
    /// A negative time means that there is no such press. In the first case fire is set 0.05
    /// seconds after the start, must not skip anything, and the intro is still running two seconds
    /// later. In the others a press at 0.6 or 2.6 seconds ends it.
    /// </summary>
    [Theory]
    [InlineData(-1f, 0.2f)] // Watched to the end; what was pressed in the dark skips nothing.
    [InlineData(0.6f, -1f)]
    [InlineData(2.6f, -1f)]
    public void Whoever_is_spotted_by_a_patrol_fights_after_the_pictures_or_after_one_press(float pressAt, float pressBefore)
    {
        using var course = new EnemyCourse();
        EnemyAI enemy = Spot(course);
        PlayerInputs hands = course.Player.Object.Get<PlayerInputs>()!;
        PlayerManager player = course.Player.Object.Get<PlayerManager>()!;
        if (pressBefore > 0f)
        {
            course.Wait(pressBefore - 0.15f);
            hands.fire = true;
        }

        course.Wait(pressAt > 0f ? pressAt : 2f);
        Assert.True(course.Mode.IsInCombatIntro);
        Assert.False(player.IsMovementEnabled || course.Mode.CanPerformCombatActions() || enemy.CanPerformCombatActions());
        // The two are set face to face for the pictures, wherever the patrol spotted him.
        Assert.InRange(Vector3.Distance(course.Player.Position, enemy.Transform.Position), 2f, 3f);
        if (pressAt > 0f)
        {
            hands.fire = true;
            // A tenth of a second must be enough for the press to end the intro.
            course.Wait(0.1f);
        }
        else
        {
            course.Wait(Whole);
        }

        AssertFree(course);
        Assert.True(enemy.CanPerformCombatActions());
        // Freedom to move and strike comes at once, but the state may take up to 1.5 seconds more
        // to reach InCombat.
        course.Wait(1.5f);
        Assert.Equal(CombatModeState.InCombat, course.Mode.GetCurrentCombatState());
    }

    /// <summary>
    /// The enemy vanishes right at the start, in the middle and late in the intro, as it may be
    /// waiting on him at different points.
    /// </summary>
    [Theory]
    [InlineData(0.02f)]
    [InlineData(1f)]
    [InlineData(3f)]
    public void When_the_one_who_spotted_him_is_gone_the_player_is_free_within_two_seconds(float after)
    {
        using var course = new EnemyCourse();
        EnemyAI enemy = Spot(course);
        course.Wait(after);
        enemy.Object.Destroy();
        course.Wait(2f);
        AssertFree(course);
        Assert.False(course.Mode.IsCombatModeEnabled);
    }

    [Fact]
    public void Friends_stand_behind_the_player_and_nobody_stands_before_the_lens()
    {
        using var course = new EnemyCourse();
        AllyAI[] friends = [AllyTests.Bring(course, "joko", new Vector3(2f, 0f, 1f)), AllyTests.Bring(course, "bimo", new Vector3(-2f, 0f, 1f))];
        EnemyAI enemy = Spot(course);
        EnemySpawner spawner = course.Host.Services.Resolve<EnemySpawner>()!;
        EnemyAI[] company = [spawner.SendPatrol("wawan")!, spawner.SendPatrol("gembul")!];
        // One is put on either side of the player, so whichever side the camera takes, one of them
        // has to be moved out of its view.
        Array.ForEach(company, other => other.PutAt(course.Player.Position + new Vector3(other == company[0] ? 2f : -2f, 0f, 1.5f), 0f));
        course.Wait(1f);
        Assert.True(course.Mode.IsInCombatIntro);
        Vector3 line = enemy.Transform.Position - course.Player.Position, camera = course.Host.Cameras.Main!.View.Position - course.Player.Position;
        foreach (AllyAI friend in friends)
        {
            Vector3 place = friend.Transform.Position - course.Player.Position;
            // A negative dot product means that the friend is on the far side of the player from
            // the enemy.
            Assert.True(Vector3.Dot(place, line) < 0f);
            // The sign of Y tells the side of the line. With the line (0, 0, 1), a camera at x = 3
            // gives 3 and a friend at x = -1 gives -1; the negative product shows that they are on
            // opposite sides.
            Assert.True(Vector3.Cross(line, place).Y * Vector3.Cross(line, camera).Y < 0f);
        }

        Assert.All(company, other => Assert.True(Vector3.Cross(line, other.Transform.Position - course.Player.Position).Y * Vector3.Cross(line, camera).Y < 0f));
    }

    [Fact]
    public void Another_game_begins_in_peace()
    {
        using var course = new EnemyCourse();
        course.Mode.SetForceCombatMode(true, "quest");
        course.Wait(1f);
        // The reset must leave combat mode able to start again, which Spot proves by waiting for
        // the next intro.
        course.Mode.ResetCombat();
        EnemyAI enemy = Spot(course);
        course.Wait(1.5f);
        course.Mode.SetForceCombatMode(true, "quest");
        // This reset falls in the middle of the intro, and no frame runs before the checks, so it
        // has to free the player and calm the enemy at once.
        course.Mode.ResetCombat();
        AssertFree(course);
        Assert.False(course.Mode.IsCombatModeForced() || course.Mode.IsCombatModeEnabled);
        Assert.Equal(EnemyAI.EnemyCombatState.Normal, enemy.CombatState);
    }

    private static EnemyAI Spot(EnemyCourse course)
    {
        EnemyAI enemy = course.Host.Services.Resolve<EnemySpawner>()!.SendPatrol("ipul")!;
        // Stops as soon as the intro begins, or after 60 frames, when the assertion below reports
        // that nobody was spotted.
        for (int i = 0; i < 60 && !course.Mode.IsInCombatIntro; i++)
        {
            course.Frame();
        }

        Assert.True(course.Mode.IsInCombatIntro);
        return enemy;
    }

    private static void AssertFree(EnemyCourse course)
    {
        // The intro flag and the interaction lock are kept in different places, so one could be
        // cleared and the other forgotten.
        Assert.False(course.Mode.IsInCombatIntro || course.Host.Services.Resolve<GameManager>()!.IsInteractionLocked);
        Assert.True(course.Player.Object.Get<PlayerManager>()!.IsMovementEnabled);
    }
}
