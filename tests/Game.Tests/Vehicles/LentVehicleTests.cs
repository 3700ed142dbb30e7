using System.Numerics;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Quests.Riding;
using Corvane.Game.Vehicles;
using Corvane.Play;

namespace Corvane.Game.Tests.Vehicles;

/// <summary>What a quest lends, all over the real town: there is never a second one, and none that nobody needs any more.</summary>
public sealed class LentVehicleTests : IDisposable
{
    private const string Quest = "D19";

    private readonly OpenGame _game = new OpenGame().InTheStreet();

    private PlayerManager Player => _game.Service<PlayerRegistry>().PlayerManager!;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void ItStandsWhereItWasLeftAndGoesWithItsQuest()
    {
        QuestVehicleInteractable lent = Lend();
        Vector3 first = lent.Transform.Position;
        Player.Teleport(first + Vector3.UnitX, Quaternion.Identity);
        _game.Seconds(1.0);
        Assert.True(lent.Interact(null));
        Player.Transform.Position = new Vector3(54f, 2f, 52f);
        _game.Seconds(4.0);
        _game.The<MotorcycleManager>().Dismount();
        _game.Seconds(1.0);
        Vector3 left = Assert.Single(All()).Transform.Position;
        Assert.InRange(Vector3.Distance(left, Player.Transform.Position), 0f, 3f);

        // That part of the town goes and comes again, and so does the one where the quest had put it.
        Player.Teleport(first + Vector3.UnitX, Quaternion.Identity);
        _game.Seconds(4.0);
        Assert.Equal(left, Assert.Single(All()).Transform.Position);
        Player.Teleport(left + Vector3.UnitX * 2f, Quaternion.Identity);
        _game.Seconds(4.0);
        Assert.Equal(left, Assert.Single(All()).Transform.Position);

        // It doesn't vanish before his eyes.
        _game.Service<QuestManager>().CompleteQuestById(Quest);
        _game.Seconds(1.0);
        Assert.Single(All());
        Player.Teleport(first, Quaternion.Identity);
        _game.Seconds(4.0);
        Assert.Empty(All());
    }

    [Fact]
    public void WhoeverLeavesInTheMiddleOfARideFindsOneWhenHeGoesOn()
    {
        QuestVehicleInteractable lent = Lend();
        Vector3 first = lent.Transform.Position;
        Player.Teleport(first + Vector3.UnitX, Quaternion.Identity);
        _game.Seconds(1.0);
        Assert.True(lent.Interact(null));
        _game.Seconds(1.0);
        _game.Leave();
        Assert.Empty(All());
        _game.InTheStreet();
        _game.Seconds(2.0);
        Assert.Equal(first, Assert.Single(All()).Transform.Position);
        Assert.False(_game.The<MotorcycleManager>().IsMounted);
    }

    private QuestVehicleInteractable Lend()
    {
        _game.The<TimeManager>().SetTimeAndDay(21f, 3);
        _game.The<DailyQuestManager>().Bring(Quest, 1);
        _game.Service<QuestManager>().SetObjectiveCompleted(Quest, "ask");
        _game.Until(() => All().Count == 1);
        return All()[0];
    }

    private List<QuestVehicleInteractable> All()
    {
        var all = new List<QuestVehicleInteractable>();
        _game.Host.World.FindAll(all);
        return all;
    }
}
