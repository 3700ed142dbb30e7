/*
 * Checks that people whom quests bring into the town have room to stand. One test loads the
 * scenes, finds the spot of each spawn that is on its feet, and gathers complaints about those who
 * touch something or crowd somebody present at the same time. The other asks Elbowroom for a place
 * next to a figure. Both work in a WalkingTown that is made for the test and disposed of after it.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Tests.Town;

namespace Corvane.Game.Tests.Quests;

/// <summary>Nobody stands in anybody or anything.</summary>
public sealed class StandingTests : IDisposable
{
    /// <summary>Those who are on their feet; others sit, lean or lie where something is.</summary>
    private static readonly string[] s_onFeet = ["quests/world/person", "quests/world/guest", "quests/world/bystander", "quests/world/brickbearer", "quests/world/walksalong", "quests/world/walksleft"];

    /// <summary>
    /// Metres. The sphere at chest height reaches down to 0.98 m, so anything lower than that
    /// doesn't count as standing in something. Apart is measured between the feet of two people.
    /// </summary>
    private const float Chest = 1.1f, Inside = 0.12f, Apart = 0.5f;

    private readonly WalkingTown _town = new();

    public void Dispose() => _town.Dispose();

    [Fact]
    public void Whomever_a_quest_brings_stands_free()
    {
        Host host = _town.Host;
        foreach (SceneSO? place in host.Assets.Get<SceneDatabaseSO>("SceneDatabase")!.allScenes.Where(static place => !place!.IsMainMenu))
        {
            // The scenes are loaded together, because the spawns of a single quest may lie in
            // different ones.
            host.World.LoadNow(place!.sceneName);
        }

        _town.Frame();
        QuestManager quests = host.Services.Resolve<QuestManager>()!;
        QuestPlaces places = host.Services.Resolve<QuestPlaces>()!;
        var complaints = new List<string>();
        foreach (QuestSO quest in quests.questDatabase!.AllQuests.Concat(quests.sideQuestDatabase!.AllQuests).OfType<QuestSO>())
        {
            // Kept for each quest, so people of different quests are not compared.
            var there = new List<(AdditionalQuestSpawn Spawn, Vector3 Feet)>();
            foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns.Where(static spawn => s_onFeet.Contains(spawn.questObject.Key)))
            {
                // A spawn whose spot can't be found is passed over without a complaint.
                if (places.Find(spawn.near, spawn.at) is not { } spot)
                {
                    continue;
                }

                Vector3 feet = GroundAt(spot.Position);
                if (host.Physics.TouchesSphere(feet + Vector3.UnitY * Chest, Inside, Layers.Closed))
                {
                    complaints.Add($"{quest.questId}: {spawn.person} near {spawn.near} at {spawn.at} stands in something");
                }

                // Two people clash only if neither has needs of its own, they are different
                // persons and their steps are neighbours: steps 2 and 3 are compared, 2 and 4 are
                // not. An id that isn't found gives -1, which lies next to the first step.
                complaints.AddRange(there.Where(other => IsThereWith(quest, other.Spawn, spawn) && other.Spawn.needs.Length + spawn.needs.Length == 0 && other.Spawn.person != spawn.person && Vector3.Distance(other.Feet, feet) < Apart)
                    .Select(other => $"{quest.questId}: {spawn.person} near {spawn.near} at {spawn.at} stands in {other.Spawn.person} of '{other.Spawn.tiedToObjectiveId}'"));
                there.Add((spawn, feet));
            }
        }

        // All complaints are told together, so one run shows each place that has to be moved.
        Assert.True(complaints.Count == 0, string.Join('\n', complaints));
    }

    /// <summary>Whoever has done his part goes once nobody sees him: those of the next step find him still there.</summary>
    private static bool IsThereWith(QuestSO quest, AdditionalQuestSpawn one, AdditionalQuestSpawn other) =>
        Math.Abs(quest.objectiveConfigs.FindIndex(step => step.GetEffectiveObjectiveId() == one.tiedToObjectiveId) - quest.objectiveConfigs.FindIndex(step => step.GetEffectiveObjectiveId() == other.tiedToObjectiveId)) <= 1;

    /// <summary>Streets climb.</summary>
    private Vector3 GroundAt(Vector3 place)
    {
        // Searches from the given height up to 18 m above it in steps of 2 m and takes the first
        // ground found, so the lowest wins.
        for (float step = 0f; step < 20f; step += 2f)
        {
            if (_town.Host.Navigation.Nearest(place + Vector3.UnitY * step, 2f, out Vector3 ground))
            {
                return ground;
            }
        }

        return place;
    }

    [Fact]
    public void Whoever_is_put_where_somebody_stands_finds_room_beside_him()
    {
        Transform player = _town.Player.Transform;
        Elbowroom room = _town.Host.Services.Resolve<Elbowroom>()!;
        // Asked before the other figure exists: alone, the player gets back exactly the place he
        // asked for, so he isn't in his own way.
        Vector3 alone = room.Near(player.Position, player);
        PersonFigure other = _town.Host.World.Create("Other").Add<PersonFigure>();
        // About 0.22 m away, much closer than two people can stand.
        other.Transform.Position = player.Position + new Vector3(0.1f, 0f, 0.2f);

        Vector3 beside = room.Near(player.Position, player);
        Assert.Equal(player.Position, alone);
        Assert.InRange(Vector3.Distance(beside, other.Transform.Position), 0.6f, 1.5f);
    }
}
