/*
 * Brings the player to places in different ways and checks what the action key is for when he gets
 * there. The first test goes to each arrival point of each scene but the main menu; the second
 * lets the map carry him to the followed quest from two starting points for twenty moments of the
 * story. Both use Arrive to wait until loading is over and the offers have settled, and only then
 * ask PlacesInReach what is offered. Faults are gathered as text, so a failing run lists all of
 * them.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Tests.Quests;
using Corvane.Game.Town;
using Corvane.Game.UI.Map;

namespace Corvane.Game.Tests.Town;

/// <summary>Whoever comes somewhere, by a door, a bus or the map, sees the place and not the way out, and the key doesn't send him back.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class ArrivalTests
{
    /// <summary>
    /// Degrees to either side of his view within which the way may go on.
    /// </summary>
    private const float Ahead = 60f;

    [Fact]
    public void Nobody_arrives_face_to_face_with_the_way_out()
    {
        using var player = new FollowedKite(picturesASecond: 30);
        StoryMoment.Begin(player, StoryMoment.After);
        TimeManager clock = player.Game.The<TimeManager>();
        clock.SetTime(15f);
        // With the clock stopped all arrivals happen at the same time of day, however long the
        // round takes.
        clock.SetTimePaused("test", true);
        TownScenes town = player.Game.Service<TownScenes>();
        List<string> wrong = [];
        // OfType also leaves out empty entries, so the filter after it can read each scene.
        foreach (SceneSO scene in player.Host.Assets.Get<SceneDatabaseSO>("SceneDatabase")!.AllScenes.OfType<SceneSO>().Where(static scene => !scene.IsMainMenu))
        {
            for (int i = 0; i < scene.spawnPos.Length; i++)
            {
                string point = scene.spawnPos[i].ToString();
                // The part of the town is looked up by the arrival point's name. For a point that
                // isn't listed there, null is passed.
                player.Game.Registry.SwitchScene(scene, i, true, false, town.Places.spawns.Find(spawn => spawn.name == point)?.chunk);
                Arrive(player);
                // Other offers are fine here; only a door would send him back at the next press.
                if (player.Game.Service<PlacesInReach>().Offered is Teleport door)
                {
                    wrong.Add($"{scene.sceneName}, {point}: {door.objName}");
                }
            }
        }

        Assert.True(wrong.Count == 0, string.Join("\n", wrong));
    }

    /// <summary>The map leads to the followed quest: he sees how it goes on from there, and is offered no door but the one behind which it does.</summary>
    [Fact]
    public void The_map_brings_him_to_a_quest_looking_its_way()
    {
        using var player = new FollowedKite(picturesASecond: 30);
        TownScenes town = player.Game.Service<TownScenes>();
        PlacesInReach reach = player.Game.Service<PlacesInReach>();
        List<string> wrong = [];
        int journeys = 0;
        for (int number = 1; number <= 20; number++)
        {
            string id = $"M{number:00}";
            StoryMoment.Begin(player, id);
            foreach (SpawnPosition from in (SpawnPosition[])[SpawnPosition.TUTORIAL, SpawnPosition.RACE_TRACK_OUTSIDE])
            {
                TownPlaces.Spawn start = town.Places.spawns.Find(spawn => spawn.name == from.ToString())!;
                // A start in the part called City belongs to the scene of that name, any other to
                // City_Central. The index passed on is the point's position in that scene's own
                // list.
                SceneSO scene = player.Game.Place(start.chunk == "City" ? "City" : "City_Central");
                player.Game.Registry.SwitchScene(scene, Array.IndexOf(scene.spawnPos, from), true, false, start.chunk);
                Arrive(player);
                player.Game.Press(Key.M);
                player.Game.Seconds(0.5);
                MapSlip slip = player.Game.The<MapSlip>();
                // Not every moment has a journey to offer. Then the map is closed again with the
                // same key, so that the next press opens it.
                if (!slip.goButton!.Object.IsActive || slip.goButton.IsLocked)
                {
                    player.Game.Press(Key.M);
                    player.Game.Seconds(0.5);
                    continue;
                }

                // A blank right before the comma shows that the name of the place is empty.
                if (slip.goButton.GetBelow<Label>()!.Text.Contains(" ,", StringComparison.Ordinal))
                {
                    wrong.Add($"{id} from {from}: the map doesn't say where it leads");
                }

                slip.goButton.Click();
                Arrive(player);
                journeys++;
                Vector3 way = Maths.Level(player.Kite.Next - player.Player.Transform.Position);
                // Two separate faults: the key is for a door that the kite doesn't hang over, or
                // the next point of the way lies more than 60 degrees aside. Both directions are
                // compared on the level, so stairs and slopes don't count.
                if ((reach.Offered is Teleport door && !reach.IsUnderKite(door)) || Maths.Angle(player.Player.Transform.Forward, way) > Ahead)
                {
                    wrong.Add($"{id} from {from}: the key is for {reach.Offered?.objName}, and the way goes on {Maths.Angle(player.Player.Transform.Forward, way):0} degrees aside");
                }
            }
        }

        // Twenty moments from two starts make at most 40 journeys. More than half must take place,
        // or an empty list of faults would prove little.
        Assert.True(journeys > 20, $"the map led to a quest {journeys} times only");
        Assert.True(wrong.Count == 0, string.Join("\n", wrong));
    }

    private static void Arrive(FollowedKite player)
    {
        // Loading needs a moment to begin; without this wait the next line could find it not yet
        // started and go on at once.
        player.Game.Seconds(0.3);
        player.Game.Until(() => !player.Game.Registry.IsLoading);
        player.Game.Seconds(1.2);
    }
}
