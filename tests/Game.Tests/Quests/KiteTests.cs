using System.Numerics;
using Corvane.Game.Quests;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Quests;

public sealed class KiteTests : IDisposable
{
    private readonly Wanderer _wanderer = new();

    public void Dispose() => _wanderer.Dispose();

    /// <summary>From the corners of the town and from a room, through streets, gates and halls.</summary>
    [Theory]
    [InlineData("THE_SHADOWS_HQ_OUTSIDE", "Classroom")]
    [InlineData("STRAYS_HQ_OUTSIDE", "Barber_Shop")]
    [InlineData("Classroom", "House")]
    public void Whoever_follows_the_kite_arrives(string from, string to)
    {
        TownPlaces town = _wanderer.Game.Service<TownScenes>().Places;
        if (town.spawns.Find(spawn => spawn.name == from) is { } start)
        {
            _wanderer.Player.Teleport(start.position, Quaternion.Identity);
            _wanderer.Game.Seconds(4.0);
        }
        else
        {
            _wanderer.Game.Registry.LoadScene(from);
            _wanderer.Game.Seconds(1.0);
            _wanderer.Game.Until(() => !_wanderer.Game.Registry.IsLoading);
        }

        var quest = RuntimeQuest.FromDefinition(new QuestSO
        {
            questId = "errand",
            questType = QuestType.Side,
            objectiveConfigs = [new ObjectiveConfig { template = new ObjectiveSO { objectiveId = "go", objectiveType = ObjectiveType.ReachLocation, locationName = to } }],
        }, _wanderer.Host.Texts);
        _wanderer.Quests.RegisterQuestFromSave(quest, QuestStatus.Active);
        _wanderer.Quests.SetTrackedQuest("errand");
        Assert.True(_wanderer.Go(() => _wanderer.Quests.IsQuestCompleted("errand"), 400.0),
            $"He stands at {_wanderer.Player.Transform.Position} in {_wanderer.Game.Registry.CurrentScene?.sceneName}; the kite is at {_wanderer.Kite.Next}, {_wanderer.Kite.Distance} m.");
        Assert.True(_wanderer.LongestStandstill < 12.0, $"For {_wanderer.LongestStandstill:0} s the way got no shorter.");
    }
}
