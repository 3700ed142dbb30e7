/*
 * Covers the doors of the town, from opening hours, quest locks and the need to face a door to the
 * graph that leads from area to area. Tests of real doors go through StandAt, which gets the
 * door's chunk loaded and sets the player before it; they then wait a little so that the door can
 * notice a change. The town is shared by the whole class, so these tests set the clock themselves.
 * The tests of routes only query the graph and leave the player alone.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

public sealed class DoorTests(WalkingTown town) : IClassFixture<WalkingTown>
{
    /// <summary>
    /// The opening hour is included and the closing hour is not: 8 to 21 is open at 8 and shut at
    /// 21. Closing before opening means past midnight, so 18 to 2 is open at 1, and equal hours
    /// mean open even at 4.
    /// </summary>
    [Theory]
    [InlineData(8, 21, 8f, true)]
    [InlineData(8, 21, 21f, false)]
    [InlineData(8, 21, 3f, false)]
    [InlineData(14, 24, 23.9f, true)]
    [InlineData(18, 2, 1f, true)]
    [InlineData(18, 2, 12f, false)]
    [InlineData(0, 0, 4f, true)]
    public void ShopsKeepTheirHours(int opens, int closes, float hour, bool isOpen) =>
        Assert.Equal(isOpen, new OpeningHours(opens, closes).IsOpenAt(hour));

    [Fact]
    public void TheBarberIsShutAtNight()
    {
        town.Clock.SetTimeAndDay(12f, 1);
        Teleport door = StandAt("Barber_Shop");
        Assert.True(door.IsInteractionAvailable);

        town.Clock.SetTimeAndDay(23f, 1);
        // The player stays where he is, so the hour alone shuts the door, once it has had frames
        // to look at the clock.
        town.Wait(0.1);
        Assert.False(door.IsInteractionAvailable);
    }

    [Fact]
    public void WhatTheStoryKeepsShutOpensWithItsQuest()
    {
        QuestManager quests = town.Host.World.Find<QuestManager>()!;
        town.Clock.SetTimeAndDay(12f, 1);
        Teleport door = StandAt("Money_Maker_Hq");
        // A quest that is merely running must keep both marker and interaction away; the marker
        // returns on completion.
        door.questToUnlock = "S08";
        quests.StartQuest("S08");
        town.Wait(0.1);
        Assert.False(door.marker!.ActiveSelf || door.IsInteractionAvailable);

        quests.CompleteQuestById("S08");
        town.Wait(0.1);
        Assert.True(door.marker.ActiveSelf);
    }

    [Fact]
    public void ADoorAtOnesBackIsNoneUntilOneTurnsRound()
    {
        town.Clock.SetTimeAndDay(12f, 1);
        Teleport street = StandAt("Barber_Shop");
        Vector3 place = street.Transform.Position + new Vector3(30f, 0f, 0f);
        // Stands 30 m from the barber's door, out of its way, and borrows its scene and target.
        Teleport door = Teleport.Place(street.Object.Scene!, "Door", place, 0f, new Vector3(2f, 3f, 2f), street.TargetScene!, "");
        door.needsLook = true;
        // At 85 degrees the door still counts as faced, at 180 it does not. Coming last, 85 also
        // shows that a refused door is offered again.
        foreach ((float yaw, bool isThere) in ((float, bool)[])[(0f, true), (180f, false), (85f, true)])
        {
            town.Player.Teleport(place - Vector3.UnitY, Maths.Turn(yaw));
            town.Wait(0.8);
            Assert.Equal(isThere, door.IsInteractionAvailable);
        }

        // Other tests use the same town and must not meet this door.
        door.Object.Destroy();
    }

    /// <summary>Brings the player before the door to a place.</summary>
    private Teleport StandAt(string scene)
    {
        TownPlaces.Door plan = town.Places.doors.Find(door => door.scene == scene)!;
        Vector3 outward = Vector3.Transform(Vector3.UnitZ, Maths.Turn(plan.yaw));
        // The first jump only makes the chunk stream in; its doors can't be found before its scene
        // exists.
        town.Player.Teleport(plan.arrival + outward * 2.5f, Quaternion.Identity);
        town.Until(() => town.Host.World.GetScene(plan.chunk) != null);
        town.Wait(2.0);
        var doors = new List<Teleport>();
        town.Host.World.FindAll(doors);
        // Now close enough to use the door, 0.7 m out on the side it faces.
        town.Player.Teleport(plan.place + outward * 0.7f, Quaternion.Identity);
        town.Wait(0.2);
        return doors.Find(found => found.TargetScene?.sceneName == scene)!;
    }

    [Theory]
    [InlineData(SpawnArea.HOUSE, SpawnArea.CLASSROOM, SpawnArea.CENTRAL_CITY)]
    [InlineData(SpawnArea.CENTRAL_CITY, SpawnArea.CLASSROOM, SpawnArea.CITY)]
    [InlineData(SpawnArea.HOUSE, SpawnArea.RACE_TRACK, SpawnArea.CENTRAL_CITY)]
    [InlineData(SpawnArea.CITY, SpawnArea.CLASSROOM, SpawnArea.FRONT_SCHOOL)]
    [InlineData(SpawnArea.CLASSROOM, SpawnArea.BARBER_SHOP, SpawnArea.SCHOOL)]
    public void TheWayIsKnownFromAreaToArea(SpawnArea from, SpawnArea to, SpawnArea first)
    {
        // Only the next step is given, so a walker asks again in each area: for the classroom,
        // HOUSE gives CENTRAL_CITY, that gives CITY, and that gives FRONT_SCHOOL.
        Assert.True(Graph.TryGetFirstHop(from, to, out SpawnArea hop));
        Assert.Equal(first, hop);
    }

    [Fact]
    public void EveryWayLeadsBackAndEveryRoomHasItsDoorInTown()
    {
        Assert.All(Graph.edges, edge => Assert.All(edge.to!, to => Assert.Contains(Graph.edges, back => back.from == to && back.to!.Contains(edge.from))));
        // The counts agree only if no area has two entries.
        Assert.Equal(Graph.edges.Count, Graph.edges.Select(edge => edge.from).Distinct().Count());
        // The classroom lies several steps inside, yet its door is given as a spot in the town's
        // own chunk.
        Assert.True(Graph.TryGetDoors(SpawnArea.CLASSROOM, out List<string>? chunks, out List<Vector3>? places));
        Assert.Equal("City", Assert.Single(chunks));
        Assert.True(Vector3.Distance(new Vector3(-62f, 15f, 199f), Assert.Single(places)) < 3f);
    }

    [Fact]
    public void NoWayLeadsThroughAPlaceThatIsntThere()
    {
        // The premise comes first: this scene can't be loaded, so the route has to go round
        // through the city.
        Assert.False(town.Host.World.CanLoad("Back_School"));
        Assert.True(Graph.TryGetFirstHop(SpawnArea.CORVANE_HQ, SpawnArea.FRONT_SCHOOL, out SpawnArea first));
        Assert.Equal(SpawnArea.CENTRAL_CITY, first);
    }

    private SceneGraphSO Graph => town.Routes;
}
