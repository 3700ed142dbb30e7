/*
 * Checks how the crowd of a living street behaves: how many are out, whether they give way, rest,
 * talk, flee from fights and return. Most tests build their own LivingStreet, set the hour, put
 * the player somewhere, let frames pass with Play or Until and then read the states and positions
 * of its people. StreetWatch gathers faults and sightings frame by frame, and a StagedFight
 * registered with the CombatModeRegistry starts and ends a fight by its State. Sixty frames make a
 * second. OnGround and Waypoint help to place the player and to lay paths.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Tests.Town;

[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class StreetPeopleTests
{
    [Theory]
    [InlineData("GARAGE_OUTSIDE", 8f, 30)]
    [InlineData("BARBER_SHOP_OUTSIDE", 13f, 30)]
    [InlineData("MINIMARKET_OUTSIDE", 18f, 30)]
    [InlineData("CLOTHING_SHOP_OUTSIDE", 22f, 16)]
    public void Whoever_turns_round_for_a_minute_sees_people_live(string where, float hour, int most)
    {
        // A fixed seed, so that the same people turn up on each run.
        using var street = new LivingStreet(seed: 5);
        street.Host.Services.Resolve<TimeManager>()!.SetTime(hour);
        street.GoTo(street.Host.Services.Resolve<TownScenes>()!.Places.spawns.Find(spawn => spawn.name == where)!.position);
        street.Host.Services.Resolve<GameManager>()!.NotifySwitchScene();
        street.Play(60);
        // Taken after the street has filled. The count must be the same at the end, so whoever
        // comes and goes in between may leave no object behind.
        int objects = street.CountObjects();
        var watch = new StreetWatch(street);
        PlayerCameraController look = street.Player.Get<PlayerCameraController>()!;
        street.Play(60 * 60, () =>
        {
            // A tenth of a degree over 3600 frames makes one full turn.
            look.SetYaw(look.GetYaw() + 0.1f);
            watch.Look();
            // Checked in each frame, so a short overflow of the pool fails as well.
            Assert.InRange(street.Pool.Count, 0, most);
        });

        Assert.True(watch.Faults.Count == 0, string.Join(Environment.NewLine, watch.Faults.Values));
        // Whole division: a limit of 30 asks for 10 people, one of 16 for 5.
        Assert.True(watch.Seen.Count >= most / 3, $"Only {watch.Seen.Count} were seen.");
        // On narrow pavements they brush past each other.
        Assert.True(watch.Crush < 0.02f, $"People stand in each other {watch.Crush:0.0 %} of the time.");
        Assert.Equal(objects, street.CountObjects());
    }

    /// <summary>They are always before him, not only behind.</summary>
    [Theory]
    [InlineData(-58f, 55f, 20f, 55f, 8.5f, 5f)]
    [InlineData(-62f, 60f, -62f, 150f, 14.5f, 10f)]
    [InlineData(64f, 10f, 64f, -85f, 18.5f, 5f)]
    public void Whoever_runs_down_a_street_meets_people(float x0, float z0, float x1, float z1, float hour, float speed)
    {
        using var street = new LivingStreet();
        street.Host.Services.Resolve<TimeManager>()!.SetTime(hour);
        Vector3 from = new(x0, 0f, z0), to = new(x1, 0f, z1);
        // The cases give no height; OnGround finds it here and for each step of the run.
        street.GoTo(OnGround(street, from));
        street.Player.Get<PlayerCameraController>()!.SetYaw(Maths.Yaw(to - from));
        street.Play(70);
        street.Host.Services.Resolve<GameManager>()!.NotifyLoadingComplete();
        var watch = new StreetWatch(street);
        var met = new List<int>();
        // The first case covers 78 m at 5 m/s, which is 15.6 seconds or 936 frames.
        float frames = Vector3.Distance(from, to) / speed * 60f;
        for (int frame = 0; frame < frames; frame++)
        {
            // He is placed rather than steered, so nothing in the street can hold him up and the
            // pace stays exact.
            street.Player.Teleport(OnGround(street, Vector3.Lerp(from, to, frame / frames)), Maths.Turn(Maths.Yaw(to - from)));
            street.Play(1);
            watch.Look();
            // One sample a second, at frames 59, 119 and so on; 936 frames give 15 samples.
            if (frame % 60 == 59)
            {
                met.Add(watch.CountSeenWithin(45f));
            }
        }

        // Chance has its say in who is out; an empty street would be below 1.
        Assert.True(met.Average() >= 3.0, $"People in the picture, second by second: {string.Join(' ', met)}.");
        Assert.True(watch.Faults.Count == 0, string.Join(Environment.NewLine, watch.Faults.Values));
    }

    [Fact]
    public void Whoever_is_run_at_steps_aside_in_time()
    {
        const float Before = 5f;
        using var street = new LivingStreet();
        var met = new HashSet<AmbientNPC>();
        var gaps = new List<float>();
        // Twelve runs at twelve different people, so that one unlucky meeting doesn't decide the
        // result.
        for (int i = 0; i < 12; i++)
        {
            (AmbientNPC? One, Vector3 Way) found = default;
            street.Until(() =>
            {
                // The states joined by or form one pattern, so the person must also be active, not
                // yet met and free of an anchor. For each, twelve directions 30 degrees apart are
                // tried; the way is clear if a sphere of 0.8 m meets nothing closed and no prop
                // from 5 m before him to 3 m behind him.
                found = street.People.Where(one => one.Object.IsActive && !met.Contains(one) && one.PinnedAnchor == null && one.CurrentState is AmbientNPCState.Walking or AmbientNPCState.Chat or AmbientNPCState.Shop)
                    .SelectMany(static one => Enumerable.Range(0, 12).Select(turn => (one, Vector3.Transform(Vector3.UnitZ, Maths.Turn(turn * 30f)))))
                    .FirstOrDefault(pair => !street.Host.Physics.SweepSphere(pair.one.Transform.Position - pair.Item2 * Before + Vector3.UnitY, 0.8f, pair.Item2, Before + 3f, Layers.Closed | (1 << Layers.Prop), out _));
                return found.One != null;
            });
            // Keeps the next round from picking the same person.
            met.Add(found.One!);
            street.Player.Teleport(OnGround(street, found.One!.Transform.Position - found.Way * Before), Maths.Turn(Maths.Yaw(found.Way)));
            street.Player.Get<PlayerCameraController>()!.SetYaw(Maths.Yaw(found.Way));
            street.Play(2);
            // The key stays down during the 90 frames below and must be released afterwards, or
            // the player would still be walking in the next round.
            street.Host.Devices.Set(Key.W, true);
            float least = Before;
            // Keeps the smallest level distance of the whole second and a half, not the one at its
            // end.
            street.Play(90, () => least = MathF.Min(least, Maths.Level(found.One.Transform.Position - street.Player.Transform.Position).Length()));
            street.Host.Devices.Set(Key.W, false);
            gaps.Add(least);
        }

        // One of the twelve may come closer than 0.75 m.
        Assert.True(gaps.Count(static gap => gap < 0.75f) <= 1, $"Metres between them: {string.Join(' ', gaps.Select(static gap => $"{gap:0.00}"))}.");
    }

    [Fact]
    public void A_street_is_busy_for_whoever_is_put_into_it()
    {
        using var street = new LivingStreet();
        street.GoTo(street.Host.Services.Resolve<TownScenes>()!.Places.spawns.Find(spawn => spawn.name == "BARBER_SHOP_OUTSIDE")!.position);
        street.Play(60);
        // The upper bound is the same as the largest crowd allowed in the other streets.
        Assert.InRange(street.People.Count(person => person.Object.IsActive && Vector3.Distance(person.Transform.Position, street.Player.Transform.Position) < 60f), 15, 30);
    }

    [Theory]
    [InlineData(7.2f, 8, 10)]
    [InlineData(12.2f, 8, 10)]
    [InlineData(20f, 0, 0)]
    public void The_school_yard_belongs_to_the_pupils_by_day(float hour, int least, int most)
    {
        using var street = new LivingStreet();
        street.Host.Services.Resolve<TimeManager>()!.SetTime(hour);
        GameManager game = street.Find<GameManager>()!;

        // Out of the building there is no town left around the yard.
        foreach (string place in (string[])["School", "Front_School"])
        {
            game.SwitchScene(street.Host.Assets.Get<SceneSO>(place)!, 0, true, false, null);
            // The first load has to end before the next scene is asked for.
            street.Until(() => !game.IsLoading);
            street.Play(60);
        }

        street.Play(60 * 5);
        // By night both bounds are 0, so a single pupil in the yard fails.
        Assert.InRange(street.People.Count(person => person.Object.IsActive && person.Figure!.Person.StartsWith("pupil", StringComparison.Ordinal)), least, most);
    }

    [Fact]
    public void Low_graphics_thin_the_crowd_and_keep_the_keepers()
    {
        using var street = new LivingStreet();
        street.GoTo(street.Host.Services.Resolve<TownScenes>()!.Places.spawns.Find(spawn => spawn.name == "BARBER_SHOP_OUTSIDE")!.position);
        street.Play(60 * 5);
        (int keepers, int others) = Count();
        // The comparison below says something only if the street was busy at first.
        Assert.True(keepers >= 3 && others > 12, $"{keepers} keepers, {others} others");

        street.Host.Picture.Settings.Graphic = 0;
        street.Host.Services.Resolve<GameManager>()!.NotifySwitchScene();
        street.Play(60 * 5);
        (int kept, int left) = Count();
        // Whole division again: of 20 others at most 15 may be left. The lower bound keeps the
        // street from being emptied.
        Assert.InRange(left, 6, others * 3 / 4);
        Assert.True(kept >= keepers - 1, $"{keepers} keepers, then {kept}");

        (int, int) Count()
        {
            List<AmbientNPC> all = [.. street.People.Where(person => person.Object.IsActive)];
            // Only people pinned to a stall are keepers; those pinned elsewhere count with the
            // others.
            int stalls = all.Count(person => person.PinnedAnchor is PoseAnchor { isStall: true });
            return (stalls, all.Count - stalls);
        }
    }

    [Fact]
    public void Nobody_is_left_behind_by_a_fast_ride()
    {
        using var street = new LivingStreet();
        Vector3 start = street.Player.Transform.Position;
        // For the first 360 frames he moves half a metre each, 180 m in all. For the other 360 he
        // stands at that end, so the crowd has six seconds to follow.
        for (int frame = 0; frame < 60 * 12; frame++)
        {
            // 30 m/s to the far end of the town.
            street.Player.Teleport(start + new Vector3(frame * 0.5f * (frame < 360 ? 1f : 0f) + (frame >= 360 ? 180f : 0f), 0f, 0f), Quaternion.Identity);
            street.Play(1);
        }

        street.Play(60);
        Assert.All(street.People.Where(person => person.Object.IsActive), person => Assert.False(person.IsStranded));
        // The lower bound matters as much as the upper: putting the stranded away isn't enough if
        // nobody is out at the new place.
        Assert.InRange(street.Pool.Count, 1, 30);
    }

    [Fact]
    public void Walkers_rest_on_their_way_and_go_on()
    {
        using var street = new LivingStreet();
        // With certainty instead of chance, the wait below doesn't depend on luck.
        street.Pool.config!.behaviorAttachChance = 1f;
        AmbientNPC? resting = null;
        // The assignment inside the condition keeps the person found, whom the next two waits
        // follow. Unpinned means that he stopped on his way and wasn't put there.
        street.Until(() => (resting = street.People.Find(person => person is { Object.IsActive: true, IsPinned: false, CurrentState: AmbientNPCState.Sit or AmbientNPCState.Shop or AmbientNPCState.Chat })) != null);
        street.Until(() => resting!.CurrentState == AmbientNPCState.Walking);
        // The walking state alone doesn't show that he moves, so his speed is asked for too. If he
        // has left the street meanwhile, that also ends the wait.
        street.Until(() => !resting!.Object.IsActive || resting.Get<NavigationAgent>()!.Velocity != Vector3.Zero);
    }

    [Fact]
    public void Friends_walk_side_by_side()
    {
        const float Together = 2.2f;
        using var street = new LivingStreet();
        // Both count a follower once in each frame, not once in all.
        int all = 0, near = 0;
        street.Play(60 * 25, () =>
        {
            foreach (AmbientNPC person in street.People.Where(person => person is { Object.IsActive: true, Leader: not null }))
            {
                all++;
                near += Vector3.Distance(person.Transform.Position, person.Leader!.Transform.Position) < Together ? 1 : 0;
            }
        });
        // 1500 sightings are one follower for each of the 1500 frames on average. At that number
        // more than 1275 must be close to their leader, which leaves room for corners and for
        // catching up.
        Assert.True(all >= 60 * 25 && near > all * 0.85f, $"{near} of {all}");
    }

    [Fact]
    public void A_fight_scares_everybody_until_it_is_over()
    {
        using var street = new LivingStreet();
        var fight = new StagedFight { State = CombatModeState.InCombat };
        street.Host.Services.Resolve<CombatModeRegistry>()!.RegisterImplementation(fight);
        // Remembers what each was doing, to compare after the fight. Those at play are left out,
        // because children leave the street when there is a fight.
        Dictionary<AmbientNPC, AmbientNPCState> before = street.People.Where(person => person.Object.IsActive && person.PinnedAnchor is not PlayAnchor).ToDictionary(person => person, person => person.CurrentState);
        street.Play(30);
        Assert.All(before.Keys, person => Assert.Equal(AmbientNPCState.Scared, person.CurrentState));
        fight.State = CombatModeState.Normal;
        // Two frames have to be enough to go back to the former state.
        street.Play(2);
        Assert.All(before, person => Assert.Equal(person.Value, person.Key.CurrentState));
    }

    [Fact]
    public void Nobody_stays_where_people_fight()
    {
        using var street = new LivingStreet();
        AmbientNPC near = street.People.First(person => person is { Object.IsActive: true, IsPinned: false, CurrentState: AmbientNPCState.Walking });
        // The fight is where the player is, so this puts the walker right into it.
        street.Player.Teleport(near.Transform.Position + new Vector3(0.6f, 0f, 0f), Quaternion.Identity);
        street.Play(2);
        AmbientNPC beside = street.People.First(person => person != near && person is { Object.IsActive: true, IsPinned: false, CurrentState: AmbientNPCState.Walking });
        // At 0.1 m apart the two would flee to the same spot if nothing kept them from each other.
        beside.Transform.Position = near.Transform.Position + new Vector3(0f, 0f, 0.1f);
        street.Host.Services.Resolve<CombatModeRegistry>()!.RegisterImplementation(new StagedFight { State = CombatModeState.InCombat });
        street.Play(180);
        Assert.True(Vector3.Distance(near.Transform.Position, beside.Transform.Position) > 0.5f, "Two look on from the same place");
        // Only those without an anchor; people with a place of their own have the next test.
        Assert.All(street.People.Where(person => person is { Object.IsActive: true, IsPinned: false }), person =>
            Assert.True(Maths.Level(person.Transform.Position - street.Player.Transform.Position).Length() > 2.4f, $"{person.Name} stands amid the fight"));
    }

    /// <summary>Whoever sits there or sells from a cart; behind a counter nobody reaches him.</summary>
    [Fact]
    public void Whoever_has_his_place_where_people_fight_leaves_it_and_comes_back()
    {
        // Whoever was pushed aside by less stays there: shuffling back would look odder.
        const float AtPlace = 0.3f;
        using var street = new LivingStreet();
        var fight = new StagedFight();
        street.Host.Services.Resolve<CombatModeRegistry>()!.RegisterImplementation(fight);
        int left = 0;
        // The list is copied first, because the crowd changes while the loop lets time pass.
        foreach (AmbientNPC person in street.People.Where(person => person is { Object.IsActive: true, IsPinned: true }).Take(8).ToList())
        {
            Vector3 place = person.Transform.Position;
            AmbientNPCState before = person.CurrentState;
            AmbientAnchorBase? anchor = person.PinnedAnchor;
            // Asked again in each round, since the fights before may have sent this person away.
            // The player also needs ground to stand on right before him.
            if (anchor == null || !person.Object.IsActive || !street.Host.Navigation.Nearest(place + person.Transform.Forward * 0.9f, 0.8f, out Vector3 ground))
            {
                continue;
            }

            street.GoTo(ground);
            fight.State = CombatModeState.InCombat;
            street.Play(300);
            float way = Maths.Level(person.Transform.Position - place).Length();
            // Either he kept his place to within 0.1 m or he stands more than 2.4 m from the
            // player; a half-hearted step aside fails.
            Assert.True(way < 0.1f || Maths.Level(person.Transform.Position - street.Player.Transform.Position).Length() > 2.4f, $"{person.Name} stands amid the fight, {way} m from his place");
            left += way > 1f ? 1 : 0;
            fight.State = CombatModeState.Normal;

            // Out of his way, and not into a house.
            street.GoTo(Enumerable.Range(0, 12).Select(turn => ground + Vector3.Transform(person.Transform.Forward * 6f, Maths.Turn(turn * 30f))).First(there => street.Host.Navigation.Nearest(there, 0.3f, out _)));
            street.Play(60 * 20);
            // Passes also if he has left the street or has taken another anchor. Otherwise he must
            // do what he did before, less than 0.3 m from his place.
            Assert.True(!person.Object.IsActive || person.PinnedAnchor != anchor || (person.CurrentState == before && Maths.Level(person.Transform.Position - place).Length() < AtPlace), $"{person.Name} hasn't come back to {place} but is {person.CurrentState} at {person.Transform.Position}");
        }

        // If nobody had gone more than 1 m away, the return would not have been tested at all.
        Assert.InRange(left, 1, 8);
    }

    /// <summary>The man with the kites walks School road whenever the player is there, and no other; by night he sleeps.</summary>
    [Fact]
    public void Whoever_belongs_to_a_street_is_met_there_and_nowhere_else()
    {
        using var street = new LivingStreet();
        var fight = new StagedFight();
        street.Host.Services.Resolve<CombatModeRegistry>()!.RegisterImplementation(fight);
        street.Play(120);
        AmbientNPC? man = Find("kiteman");
        Assert.NotNull(man);
        // Shows that somebody who belongs elsewhere doesn't turn up here.
        Assert.Null(Find("poet"));
        Assert.InRange(Vector3.Distance(man.Transform.Position, street.Player.Transform.Position), 5f, 55f);
        fight.State = CombatModeState.InCombat;
        street.Play(2);
        Assert.Equal(AmbientNPCState.Scared, man.CurrentState);
        fight.State = CombatModeState.Normal;
        street.Play(60 * 4);
        Assert.NotEqual(AmbientNPCState.Scared, man.CurrentState);
        street.Host.Services.Resolve<TimeManager>()!.SetTime(22f);
        // Waits instead of checking at once, since he needn't vanish the moment the hour strikes.
        street.Until(() => Find("kiteman") == null);

        // Looks at active people only, so somebody put away counts as absent.
        AmbientNPC? Find(string name) => street.People.Find(person => person.Object.IsActive && person.Name == name);
    }

    /// <summary>Metres between the waypoints of a path, and whether anybody walks it.</summary>
    [Theory]
    [InlineData(new float[] { }, false)]
    [InlineData(new[] { 0f }, false)]
    [InlineData(new[] { 0f, 0f, 0f }, false)]
    [InlineData(new[] { 0f, 7f }, true)]
    public void Paths_that_lead_nowhere_are_left_out_with_one_line(float[] places, bool isWalked)
    {
        using var street = new LivingStreet();
        // Created inactive, so that the paths can be set before the manager starts to work.
        SceneObject part = street.Host.World.Create("Part", active: false);
        NPCSpawnManager manager = part.Add<NPCSpawnManager>();
        manager.allPaths = [new NPCPath { pathName = "Odd", waypoints = [.. places.Select(at => Waypoint(part, street.Player.Transform.Position + Vector3.UnitX * at))] }];
        // Activation makes the manager sort its paths; the results are read right after it,
        // without a frame in between.
        part.SetActive(true);
        // A path is either kept without a word or dropped with one line in the log. No waypoint, a
        // single one and three on one spot all have no length.
        Assert.Equal(isWalked ? 1 : 0, manager.allPaths.Count);
        Assert.Equal(isWalked ? 0 : 1, street.Host.Log.Lines.Count(line => line.Text.Contains("'Odd'", StringComparison.Ordinal)));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void A_walker_survives_waypoints_on_one_spot(int count)
    {
        using var street = new LivingStreet();
        SceneObject part = street.Host.World.Create("Part");
        AmbientNPC walker = street.People.First(person => person.Object.IsActive && !person.IsPinned);
        Vector3 place = walker.Transform.Position;
        // All the waypoints lie where he stands, so the path gives him no direction to walk in.
        walker.Spawn(place, [.. Enumerable.Range(0, count).Select(_ => Waypoint(part, place))], true, street.Pool.config!);
        street.Play(300);
        Assert.True(Vector3.Distance(walker.Transform.Position, place) < 3f);
    }

    [Fact]
    public void Lanes_keep_to_the_right_of_the_way()
    {
        // Walking towards positive Z, an offset of 0.5 shifts the goal to X 0.5. On the way back
        // the sides are swapped, so -0.5 gives X 0.5 again. Straight up there is no level
        // direction, and the goal stays as it is.
        Assert.Equal(new Vector3(0.5f, 0f, 10f), NPCPathNavigation.CalculateLateralDestination(Vector3.Zero, Vector3.UnitZ * 10f, 0.5f));
        Assert.Equal(new Vector3(0.5f, 0f, 0f), NPCPathNavigation.CalculateLateralDestination(Vector3.UnitZ * 10f, Vector3.Zero, -0.5f));
        Assert.Equal(Vector3.UnitY, NPCPathNavigation.CalculateLateralDestination(Vector3.Zero, Vector3.UnitY, 0.5f));
    }

    [Fact]
    public void Two_talk_in_turns_and_a_gang_keeps_its_place()
    {
        using var street = new LivingStreet();
        List<ChatAnchor> chats = [];
        street.Host.World.FindAll(chats);
        ChatAnchor chat = chats.First(anchor => anchor is { IsEmpty: true, SlotCount: 2 });
        AmbientFigurantConfigSO config = street.Pool.config!;
        // Three people for two slots; the third is there to be turned away.
        AmbientNPC[] two = [.. Enumerable.Range(0, 3).Select(_ => street.Host.World.Copy(street.Pool.figurantTemplate!).Get<AmbientNPC>()!)];
        // Set before anybody joins. The last check of the test relies on it: strangers from the
        // street must leave the free slot alone.
        chat.SetGangOwned(true);
        two[0].SpawnPinned(chat, config);
        two[1].SpawnPinned(chat, config);
        two[2].SpawnPinned(chat, config);
        Assert.True(chat.IsSpeaker(two[0]) && chat.IsFull);
        // The third finds no slot and stays in the walking state.
        Assert.Equal([AmbientNPCState.Chat, AmbientNPCState.Chat, AmbientNPCState.Walking], two.Select(person => person.CurrentState));
        // The longest turn plus ten frames, so the first turn is over by then.
        street.Play((int)(60 * config.chatTurnDurationMax) + 10);
        Assert.True(chat.IsSpeaker(two[1]) || chat.IsSpeaker(two[0]));

        // Whoever joins the one who stays doesn't stand in him, whoever of them was speaking.
        two[0].Despawn();
        // One slot is open and one still taken, which is where a newcomer could end up inside the
        // one who stayed.
        Assert.True(chat.IsFree && !chat.IsEmpty);
        two[0].SpawnPinned(chat, config);
        Assert.True(Vector3.Distance(two[0].Transform.Position, two[1].Transform.Position) > 0.5f);
        // The same again with the other one leaving, so that both slots have been given up once.
        two[1].Despawn();
        Assert.True(chat.IsFree && !chat.IsEmpty);
        two[1].SpawnStandingIdle(two[0].Transform.Position + Vector3.UnitZ, Quaternion.Identity, config);
        Assert.Equal(AmbientNPCState.Idle, two[1].CurrentState);
        street.Play(60 * 5);
        // The slot was free for five seconds, and nobody but these three may have taken it.
        Assert.DoesNotContain(street.People, person => person.PinnedAnchor == chat && person.Object.IsActive && !two.Contains(person));
    }

    /// <summary>
    /// Casts from a height of 30 down to -10. A hit after 28.7 m gives a height of 1.3, which is
    /// also the height used when there is no ground below.
    /// </summary>
    private static Vector3 OnGround(LivingStreet street, Vector3 place) =>
        street.Host.Physics.Ray(place with { Y = 30f }, -Vector3.UnitY, 40f, Layers.Ground, out Hit ground) ? place with { Y = 30f - ground.Distance } : place with { Y = 1.3f };

    /// <summary>
    /// The waypoint is a child of the given part and gets its position after it has been attached.
    /// </summary>
    private static Transform Waypoint(SceneObject part, Vector3 place)
    {
        Transform waypoint = part.World.Create("Waypoint", part.Transform).Transform;
        waypoint.Position = place;
        return waypoint;
    }
}
