using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests;

namespace Corvane.Game.Tests.Quests;

/// <summary>A fight of a quest that is left, or lost.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class BeatenTests
{
    [Fact]
    public void Whoever_has_fallen_stays_down_after_leaving_and_pays_once_whatever_comes()
    {
        using var wanderer = new FollowedKite();
        wanderer.Game.Service<TestSwitches>().OneHitKill = true;
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M02");
        foreach (string step in (string[])["girl", "bondan", "proofs", "total"])
        {
            wanderer.Quests.SetObjectiveCompleted("M02", step);
        }

        int paid = 0;
        Watch();
        Assert.True(wanderer.Go(() => Fight().current == 1, 200.0), "nobody falls");
        Assert.Equal(1, paid);
        wanderer.Game.Leave();
        wanderer.Game.InTheStreet();
        Assert.True(wanderer.Go(() => Standing() > 0, 100.0));
        Assert.Equal((2, 1), (Standing(), Fight().current));

        // After a defeat all three stand there again, and only the two are worth anything.
        wanderer.Quests.ResetAllActiveQuestProgress();
        wanderer.Game.Frames(2);
        Assert.Equal((3, 0), (Standing(), Fight().current));
        Watch();
        paid = 0;
        Assert.True(wanderer.Go(() => Fight().isCompleted, 200.0), "the fight doesn't end");
        Assert.Equal(2, paid);

        QuestObjective Fight() => wanderer.Quests.GetQuest("M02")!.GetObjective("guards")!;

        int Standing()
        {
            var all = new List<EnemyAI>();
            wanderer.Host.World.FindAll(all);
            return all.Count(static enemy => enemy.CurrentState != EnemyAI.State.Dead);
        }

        void Watch() => wanderer.Player.Get<PlayerStats>()!.OnXpGained += (_, _) => paid++;
    }
}
