using Corvane.Game.Core;
using Corvane.Game.Minigames.Clapping;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Tests.Quests;

/// <summary>What there is to play before the fight at four.</summary>
public sealed class AfternoonTests
{
    private static readonly string[] s_wall = ["guard", "guard2", "bondan", "bimo", "joko", "arga"];

    /// <summary>Whoever listens wins against everybody; whoever always claps, or never, is soon out.</summary>
    [Theory]
    [InlineData(null, true)]
    [InlineData(true, false)]
    [InlineData(false, false)]
    public void The_clapping_game_is_won_by_listening(bool? claps, bool wins)
    {
        var row = new ClapRow(s_wall, "arga", "bondan");
        int beats = 0;
        while (!row.IsOver)
        {
            Assert.True(++beats < 120, "nobody wins");
            if (row.IsRight(row.IsPlayersTurn ? claps ?? !row.IsForbidden : row.Claps))
            {
                row.GoOn();
            }
            else
            {
                row.Restart(isOut: true);
            }
        }

        Assert.Equal(wins, row.HasWon);
    }

    /// <summary>Whoever rolls away from each whistle hears five; whoever stands there has paid for the month after his fifth ticket.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void No_parking_ends_for_those_who_listen_and_for_those_who_pay(bool listens)
    {
        using var wanderer = new FollowedKite();
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M04");
        wanderer.Game.The<TimeManager>().SetTimeAndDay(12f, 1);
        wanderer.Quests.SetObjectiveCompleted("M04", "joko");
        Assert.True(wanderer.Go(() => wanderer.Host.World.Find<Practice>() is { IsPlaying: true }, 120.0));
        Practice game = wanderer.Host.World.Find<Practice>()!;
        if (listens)
        {
            wanderer.Go(() => !game.IsPlaying, 120.0);
        }
        else
        {
            wanderer.Game.Until(() => !game.IsPlaying);
        }

        Assert.Equal((false, 5), (game.IsPlaying, game.Signs));
        Assert.True(wanderer.Go(() => wanderer.Quests.GetQuest("M04")!.GetObjective("parking")!.isCompleted, 60.0));
    }
}
