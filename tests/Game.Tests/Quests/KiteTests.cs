/*
 * Checks that the kite leads to the right place and is seen there, in the streets and in rooms.
 * Most tests place the wanderer, give him an errand through SendTo, let some seconds pass and then
 * read the kite or the waypoint service behind it; others let Go follow the kite to the end.
 * Loading a scene takes time, so each test waits until the registry has finished before it looks
 * at anything. Each test case has its own game, so quests and positions don't carry over.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Town;
using Corvane.Game.UI.Display;

namespace Corvane.Game.Tests.Quests;

[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class KiteTests : IDisposable
{
    private readonly FollowedKite _wanderer = new();

    public void Dispose() => _wanderer.Dispose();

    /// <summary>A gang sits at the edge of its ground, and notices nobody in the middle.</summary>
    [Fact]
    public void Whoever_has_to_beat_a_gang_is_led_to_where_it_sits()
    {
        Vector3 corner = _wanderer.Game.Service<QuestPlaces>().Find("CORNER_HERITAGE_HQ")!.Value.Position;
        _wanderer.Quests.ClearAllQuests();
        // M08 enters the log as completed without being played, so D39 is met by somebody who has
        // it behind him.
        _wanderer.Quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(_wanderer.Quests.FindDefinition("M08")!, _wanderer.Host.Texts), QuestStatus.Completed);
        _wanderer.Game.The<TimeManager>().SetTimeOfDay(TimeOfDay.Morning);
        _wanderer.Player.Teleport(corner - Vector3.UnitZ * 8f, Quaternion.Identity);
        _wanderer.Quests.RegisterDailyQuest(RuntimeQuest.FromDefinition(_wanderer.Host.Assets.Get<QuestSO>("D39")!, _wanderer.Host.Texts));
        _wanderer.Quests.SetTrackedQuest("D39");
        _wanderer.Game.Seconds(2.0);
        Vector3? led = _wanderer.Game.Service<QuestDirectionIndicatorService>().ActivePosition;
        // He started 8 m away from the corner, so a kite that merely hung over him would not pass.
        Assert.InRange(Vector3.Distance(led ?? default, corner), 0f, 1.5f);
    }

    /// <summary>Out of the area of a quest and back, through doors and on foot: everybody is there once, and nothing is left over.</summary>
    [Fact]
    public void Fifty_times_over_the_border_changes_nothing()
    {
        var people = new List<QuestPerson>();
        var all = new List<Component>();
        int early = 0;
        _wanderer.Quests.OnCutsceneWatched("cs_bus");
        for (int crossing = 1; crossing <= 50; crossing++)
        {
            // Even crossings lead to the City, 1, 5, 9 and so on to the school, 3, 7, 11 and so on
            // to the house. That makes 25 returns, by two different ways.
            _wanderer.Game.Registry.LoadScene(crossing % 2 == 0 ? "City" : crossing % 4 == 1 ? "Front_School" : "House");
            _wanderer.Game.Seconds(0.5);
            _wanderer.Game.Until(() => !_wanderer.Game.Registry.IsLoading);
            _wanderer.Game.Seconds(2.0);
            people.Clear();
            _wanderer.Host.World.FindAll(people, true);
            // In the City there must be exactly one person of the quest; elsewhere there may be
            // one or none, but never two.
            Assert.InRange(people.Count, crossing % 2 == 0 ? 1 : 0, 1);
            // Both counts are taken in the City, so they can be compared. The tenth crossing sets
            // the measure, when every scene used here has been loaded at least once; forty
            // crossings later the number of components may differ by a tenth at most.
            if (crossing is 10 or 50)
            {
                all.Clear();
                _wanderer.Host.World.FindAll(all, true);
                early = crossing == 10 ? all.Count : early;
                Assert.InRange(all.Count, early * 0.9, early * 1.1);
            }
        }
    }

    /// <summary>From the corners of the town and from a room, through streets, gates and halls.</summary>
    [Theory]
    [InlineData("THE_SHADOWS_HQ_OUTSIDE", "Classroom")]
    [InlineData("STRAYS_HQ_OUTSIDE", "Barber_Shop")]
    [InlineData("Classroom", "House")]
    [InlineData("STRAYS_HQ_OUTSIDE", "Old_Factory")]
    public void Whoever_follows_the_kite_arrives(string from, string to)
    {
        TownPlaces town = _wanderer.Game.Service<TownScenes>().Places;
        // A name among the spawns of the town is a spot outdoors, such as STRAYS_HQ_OUTSIDE. Any
        // other is taken for a scene, such as Classroom, and loaded.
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

        SendTo(to);
        Assert.True(_wanderer.Go(() => _wanderer.Quests.IsQuestCompleted("errand"), 400.0),
            $"He stands at {_wanderer.Player.Transform.Position} in {_wanderer.Game.Registry.CurrentScene?.sceneName}; the kite is at {_wanderer.Kite.Next}, {_wanderer.Kite.Distance} m.");
        // Arriving isn't enough: a kite that let him wander about for twelve seconds without
        // coming nearer would fail here.
        Assert.True(_wanderer.LongestStandstill < 12.0, $"For {_wanderer.LongestStandstill:0} s the way got no shorter.");
    }

    /// <summary>Far from his bed in the evening, somebody who stands there would drive him home: the kite says so.</summary>
    [Theory]
    [InlineData("M07", -151f, 55f, "lift06")]
    [InlineData("M09", -190f, 58f, "lift08")]
    public void Whoever_has_to_sleep_is_led_to_the_lift_home(string moment, float x, float z, string lift)
    {
        StoryMoment.Begin(_wanderer, moment);
        _wanderer.Game.The<TimeManager>().SetTime(21f);
        Talks talks = _wanderer.Game.Service<Talks>();
        // Makes sure that the talk heard later comes from this walk.
        Assert.False(talks.WasHeard(lift));
        // The rows give rough coordinates; he is put on the nearest ground within 6 m.
        Assert.True(_wanderer.Host.Navigation.Nearest(new Vector3(x, 1.3f, z), 6f, out Vector3 ground));
        _wanderer.Player.Teleport(ground, Quaternion.Identity);
        _wanderer.Game.Seconds(4.0);
        Vector3 home = _wanderer.Game.Service<TownScenes>().Places.spawns.Find(static spawn => spawn.name == "HOUSE_OUTSIDE")!.position;
        // The talk alone would not show that he was driven anywhere, so he must also stand within
        // 15 m of his own door.
        Assert.True(_wanderer.Go(() => talks.WasHeard(lift) && Vector3.Distance(_wanderer.Player.Transform.Position, home) < 15f, 60.0), $"{_wanderer.Player.Transform.Position}, kite {_wanderer.Kite.Next}");
    }

    /// <summary>The way that led through a door would lead whoever has come in straight out again.</summary>
    [Fact]
    public void Behind_a_door_the_kite_leads_on_at_once()
    {
        // None of the scenes entered below is the goal, so the kite has somewhere to lead from
        // each of them.
        SendTo("Classroom");
        foreach (string place in (string[])["House", "City_Central", "Gym"])
        {
            // A kite must be in the air before the change, or there would be no old way that could
            // wrongly be kept.
            _wanderer.Game.Until(() => _wanderer.Kite.IsFlying);
            _wanderer.Game.Registry.LoadScene(place);
            // Loading may not have begun yet when LoadScene returns. Waiting for the end alone
            // could then pass at once, still in the old scene.
            _wanderer.Game.Until(() => _wanderer.Game.Registry.IsLoading);
            _wanderer.Game.Until(() => !_wanderer.Game.Registry.IsLoading);
            _wanderer.Game.Frames();
            // The limit tells places in this scene from a door left behind in another, which lies
            // much farther off.
            Assert.True(_wanderer.Kite.Distance < 1000f, $"In {place} the kite is {_wanderer.Kite.Distance} m away, behind the door.");
        }
    }

    /// <summary>Over the far side of a chair it would show the wrong wall: in a room it hangs over what is wanted there, and over the door that leads out.</summary>
    [Fact]
    public void In_every_room_the_kite_hangs_over_what_is_seen()
    {
        // Metres: the height of a room, the height from which he looks, and the last stretch
        // before a goal in which nothing counts as being in the way.
        const float Ceiling = 2.7f, Face = 1.9f, Doorway = 0.8f;
        RoomScenes rooms = _wanderer.Game.Service<RoomScenes>();
        QuestDirectionIndicatorService waypoint = _wanderer.Game.Service<QuestDirectionIndicatorService>();
        var wrong = new List<string>();
        int seen = 0;
        SendTo("Front_School");
        foreach (string name in rooms.Names)
        {
            RoomPlaces room = rooms.ReadPlaces(name);
            _wanderer.Game.Registry.LoadScene(name);
            _wanderer.Game.Seconds(0.5);
            _wanderer.Game.Until(() => !_wanderer.Game.Registry.IsLoading);
            var doors = new List<Teleport>();
            _wanderer.Host.World.FindAll(doors);
            // Doors are searched for in the whole world, so those more than 60 m from the room's
            // corner are left out as belonging elsewhere. What can be used and who stands there
            // come from the room's own data.
            Vector3[] wanted = [.. doors.Where(door => Vector3.Distance(door.Transform.Position, room.corner) < 60f).Select(static door => door.Transform.Position), .. room.uses.Select(static use => use.position), .. room.people.Select(static person => person.position)];
            foreach (Vector3 stand in room.spawns.Select(static spawn => spawn.position).Concat(room.uses.Select(static use => use.position)))
            {
                _wanderer.Player.Teleport(stand, Quaternion.Identity);
                foreach (Vector3 goal in wanted)
                {
                    Vector3 way = Maths.Level(goal - stand);
                    // Goals under 2 m or over 8 m away are left out, and so are those hidden at
                    // eye height. The ray ends 0.8 m early, so the goal's own door or furniture
                    // doesn't hide it.
                    if (way.Length() is < 2f or > 8f || _wanderer.Host.Physics.Ray(stand + Vector3.UnitY * Face, way, way.Length() - Doorway, Layers.Closed, out _))
                    {
                        continue;
                    }

                    // The same owner claims each goal in turn, one above the Local rank, so the
                    // kite turns to the goal under test and not to the way to the school.
                    waypoint.ClaimPosition(this, "errand", null, goal, QuestDirectionIndicatorService.Local + 1);
                    _wanderer.Game.Seconds(0.5);
                    Vector3 kite = _wanderer.Kite.Ahead - goal;
                    seen++;
                    // Sideways it may be 0.1 m off. In height its point may lie at most 2.7 - 1.9
                    // = 0.8 m above the floor he stands on.
                    if (Maths.Level(kite).Length() > 0.1f || _wanderer.Kite.Ahead.Y > stand.Y + Ceiling - Face)
                    {
                        wrong.Add($"{name}: from {stand - room.corner} to {goal - room.corner} it hangs {kite} off");
                    }
                }
            }
        }

        Assert.True(wrong.Count == 0, $"{wrong.Count} of {seen}\n{string.Join('\n', wrong)}");
        // The filter above could leave nothing to check, and an empty list of faults would then
        // prove nothing.
        Assert.True(seen > 100, $"{seen}");
    }

    /// <summary>The lens may stand in the wall with the door, which isn't seen then: the kite points to where it is. And whoever turns round finds it under no map, clock or button.</summary>
    [Theory]
    [InlineData("House")]
    [InlineData("Mini_Market")]
    public void Wherever_he_looks_in_a_room_the_kite_is_seen_and_right(string name)
    {
        _wanderer.Game.Registry.LoadScene(name);
        _wanderer.Game.Seconds(0.5);
        _wanderer.Game.Until(() => !_wanderer.Game.Registry.IsLoading);
        SendTo("Front_School");
        RoomForSigns room = _wanderer.Game.The<RoomForSigns>();
        var wrong = new List<string>();
        int behind = 0;
        // Once round in 18 steps of 20 degrees, with time after each for camera and kite to come
        // to rest.
        for (int yaw = 0; yaw < 360; yaw += 20)
        {
            _wanderer.Player.Get<PlayerCameraController>()!.SetYaw(yaw);
            _wanderer.Game.Seconds(1.5);
            Assert.True(_wanderer.Game.Service<QuestDirectionIndicatorService>().TryGetTarget(out Vector3 door));
            Vector3 way = Maths.Level(door - _wanderer.Player.Transform.Position);
            // More than 130 degrees off leaves an arc of 100 degrees behind him, which holds about
            // five of the 18 directions. The last check asks for at least three, so the arrow has
            // really been tried.
            bool isBehind = Maths.Angle(Maths.Level(_wanderer.Host.Cameras.Main!.View.Forward), way) > 130f;
            behind += isBehind ? 1 : 0;
            Area kite = _wanderer.Kite.kite!.ScreenArea;
            if (isBehind && !_wanderer.Kite.arrow!.Object.IsActive)
            {
                wrong.Add($"{yaw}: no arrow to the door behind him");
            }

            // Two areas overlap when each begins before the other ends, across and upwards. Panels
            // that merely touch the kite's edge don't count, nor do inactive ones.
            wrong.AddRange(room.panels.Concat(room.feet).Where(panel => panel.Object.IsActive && panel.ScreenArea is var area && area.Left < kite.Right && area.Right > kite.Left && area.Bottom < kite.Top && area.Top > kite.Bottom)
                .Select(panel => $"{yaw}: under {panel.Object.Name}"));
        }

        Assert.Equal([], wrong);
        Assert.True(behind > 2, $"{behind}");
    }

    /// <summary>Beside the lockers the way goes round a corner at his elbow: over that it would hang ahead of him wherever he looked.</summary>
    [Fact]
    public void At_a_corner_the_kite_shows_where_the_way_goes_on()
    {
        _wanderer.Game.Registry.LoadScene("Classroom");
        _wanderer.Game.Seconds(1.0);
        _wanderer.Game.Until(() => !_wanderer.Game.Registry.IsLoading);
        SendTo("Front_School");
        _wanderer.Player.Teleport(new Vector3(1603.78f, 0f, 120.28f), Quaternion.Identity);
        _wanderer.Game.Seconds(1.0);
        // The spot is given in world coordinates, so this makes sure that it still belongs to the
        // classroom and no door has taken him elsewhere.
        Assert.Equal("Classroom", _wanderer.Game.Registry.CurrentScene?.sceneName);
        // Under 2 m the kite would hang over the corner beside him; beyond 5 m it would no longer
        // show the turn.
        Assert.InRange(Maths.Level(_wanderer.Kite.Ahead - _wanderer.Player.Transform.Position).Length(), 2f, 5f);
    }

    /// <summary>Between two doors that lead to the same place, half a step must not send him to the other.</summary>
    [Fact]
    public void The_kite_stays_with_a_door_until_another_is_clearly_nearer()
    {
        _wanderer.Game.Registry.LoadScene("Classroom");
        _wanderer.Game.Seconds(1.0);
        _wanderer.Game.Until(() => !_wanderer.Game.Registry.IsLoading);
        SendTo("Front_School");
        var doors = new List<Teleport>();
        _wanderer.Host.World.FindAll(doors);
        Vector3 room = _wanderer.Player.Transform.Position;
        // Sorted by X, so index 0 is the door on the lower side, towards which negative steps
        // lead.
        Vector3[] places = [.. doors.Select(static door => door.Transform.Position).Where(place => (place - room).Length() < 20f).OrderBy(static place => place.X)];
        Assert.Equal(2, places.Length);
        Vector3 middle = (places[0] + places[1]) / 2f;
        // The order of the rows matters, as each starts with the door kept from the one before. At
        // 0.7 the second door is nearer by at most 1.4 m, so the first is kept; at 2.5 the gain
        // may reach 5 m and the kite changes over. Coming back to -0.7, it keeps the second for
        // the same reason.
        foreach ((float step, int door) in ((float, int)[])[(-2.5f, 0), (0.7f, 0), (2.5f, 1), (-0.7f, 1)])
        {
            _wanderer.Player.Teleport(middle + Vector3.UnitX * step, Quaternion.Identity);
            _wanderer.Game.Seconds(1.0);
            Assert.True(_wanderer.Game.Service<QuestDirectionIndicatorService>().TryGetTarget(out Vector3 next));
            Assert.Equal(places[door], next);
        }
    }

    /// <summary>
    /// Builds a quest with a single step, to reach the place, and enters it as already active.
    /// Tracking it makes the kite follow it, and arriving completes "errand", which the walking
    /// tests wait for. The name may be that of a scene.
    /// </summary>
    private void SendTo(string place)
    {
        var quest = RuntimeQuest.FromDefinition(new QuestSO
        {
            questId = "errand",
            questType = QuestType.Side,
            objectiveConfigs = [new ObjectiveConfig { template = new ObjectiveSO { objectiveId = "go", objectiveType = ObjectiveType.ReachLocation, locationName = place } }],
        }, _wanderer.Host.Texts);
        _wanderer.Quests.RegisterQuestFromSave(quest, QuestStatus.Active);
        _wanderer.Quests.SetTrackedQuest("errand");
    }
}
