/*
 * Places three enemies 1.5, 13 and 18 metres ahead, accepts the challenge of the first with a key
 * press, and checks who joins the fight and who can strike some seconds later.
 */
using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Interaction;
using Corvane.Game.Places;

namespace Corvane.Game.Tests.Fighters;

public sealed class ChallengeTests
{
    [Fact]
    public void WhoeverIsChallengedFightsWithThoseWhoStandNearThePlayer()
    {
        using var course = new EnemyCourse();
        EnemySpawner spawner = course.Host.Services.Resolve<EnemySpawner>()!;
        EnemyAI[] three = [.. new[] { 1.5f, 13f, 18f }.Select(ahead => spawner.Spawn(spawner.Database!.entries[0], new Vector3(0f, 0f, ahead), 180f)!)];
        EnemyInteractable offer = Interactable.Place<EnemyInteractable>(course.Host.World.Active, "Challenge", new Vector3(0f, 0f, 1f), 0f, made => made.enemyAI = three[0]);
        course.Wait(0.7f);
        // The player stands 1 m away, yet the offer isn't in range until canInteract is set.
        Assert.False(offer.IsPlayerInRange);
        offer.canInteract = true;
        course.Wait(0.1f);
        Assert.True(offer.IsPlayerInRange);
        course.Host.Devices.Set(Key.E, true);
        course.Wait(0.2f);
        // The one at 13 m is drawn in, the one at 18 m stays out of it.
        Assert.Equal([true, true, false], three.Select(enemy => enemy.CombatState != EnemyAI.EnemyCombatState.Normal));
        Assert.False(offer.IsPlayerInRange);
        course.Wait(8f);
        Assert.Equal([true, true, false], three.Select(enemy => enemy.CanPerformCombatActions()));
    }
}
