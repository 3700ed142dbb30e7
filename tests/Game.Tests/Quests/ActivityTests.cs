/*
 * Plays quest activities on the field of an EnemyCourse and checks what clumsiness, patience or
 * haste leads to. Place sets up a quest with one step, copies the activity's template into the
 * field and ties it to that quest. A test then sets keys or moves the player, lets frames pass
 * through Until or Wait, and reads the result from Step, from the activity or from the lines that
 * were said. Step can be read only after Place, and a key stays as it was set until the test sets
 * it again.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Bosses.Habits;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Interaction;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Animals;
using Corvane.Game.Quests.Carrying;
using Corvane.Game.Quests.Climbing;
using Corvane.Game.Quests.Fighting;
using Corvane.Game.Quests.Signs;
using Corvane.Game.Quests.Walking;
using Corvane.Game.Quests.Watching;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Tests.Fighters;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Tests.Quests;

/// <summary>What is played in steps, on an open field: what it costs to be clumsy, and what it gives for nothing.</summary>
public sealed partial class ActivityTests : IDisposable
{
    private readonly EnemyCourse _field = new();

    private Host Host => _field.Host;

    /// <summary>
    /// Looked up anew at each reading. Place gives the quest a single step, so the first objective
    /// is the whole quest.
    /// </summary>
    private QuestObjective Step => Host.Services.Resolve<QuestManager>()!.GetQuest("quest")!.objectives[0];

    private PlayerManager Player => _field.Player.Object.Get<PlayerManager>()!;

    public void Dispose() => _field.Dispose();

    /// <summary>Nobody is kept for ever: a vote that came too late is over too. Whoever votes for a scratch has volunteered.</summary>
    [Theory]
    [InlineData("up", 4, false)]
    [InlineData("up scratch", 4, true)]
    [InlineData("", 4, false)]
    public void Signs_are_answered_in_time_and_some_are_none(string answers, int signs, bool volunteers)
    {
        Practice game = Place("testing/voting", ObjectiveType.TalkToNPC, new AdditionalQuestSpawn { person = "yoga", call = "fair_vote" }, 2f).Get<Practice>()!;
        var said = new List<string>();
        Host.Services.Resolve<Talks>()!.Said += line => said.Add(line.When);
        int seen = 0;
        // Infinity means that no answer is due. A new sign sets a time 0.3 s ahead and an answer
        // puts infinity back, so one sign gets one answer at most.
        double answersAt = double.PositiveInfinity;
        Until(() => Step.isCompleted, 60f, () =>
        {
            (answersAt, seen) = (game.Signs > seen ? Host.Time.Now + 0.3 : answersAt, game.Signs);

            // No key stands on the sign while there is nothing to press, nor for what only looks like a vote.
            Assert.False(game.IsTeasing && Host.Services.Resolve<PlacesInReach>()!.Offered is { IsToBeWatched: false });
            Assert.False(game.IsCalling && Host.Services.Resolve<PlacesInReach>()!.Offered is { IsToBeWatched: true });
            // The word sought depends on the sign. With "up" alone a scratch finds no match and is
            // passed over, with "up scratch" both are answered, and the empty string contains
            // neither.
            if (Host.Time.Now >= answersAt && answers.Contains(game.IsCalling ? "up" : "scratch", StringComparison.Ordinal))
            {
                answersAt = double.PositiveInfinity;
                Assert.True(Host.Services.Resolve<PlacesInReach>()!.Offered!.Interact(null));
            }
        });
        Assert.Equal(signs, game.Signs);
        // The line "ticket" belongs to whoever never voted, and "scratch_wrong" to whoever
        // answered a scratch; in the other cases they must be missing.
        Assert.Equal(answers.Length == 0, said.Contains("ticket"));
        Assert.Equal(volunteers, said.Contains("scratch_wrong"));
    }

    /// <summary>The headmaster's bow lasts as long as the key is held: a tap is a nod.</summary>
    [Theory]
    [InlineData(0.1, "deep_wrong")]
    [InlineData(0.8, "won")]
    public void A_deep_bow_is_held(double seconds, string answer)
    {
        Practice game = Place("quests/world/bowing", ObjectiveType.TalkToNPC, new AdditionalQuestSpawn { person = "bagas", call = "bow14" }, 2f).Get<Practice>()!;
        // One round only, so that a single sign comes and the count at the end can be exact.
        game.rounds = ["deep"];
        var said = new List<string>();
        Host.Services.Resolve<Talks>()!.Said += line => said.Add(line.When);
        double bowsAt = double.PositiveInfinity;
        Until(() => said.Contains(answer), 20f, () =>
        {
            // Set once, 0.4 s after the call is first seen, and never put back. For 0.1 s the key
            // is thus down from 0.4 to 0.5 s after the call, and not again.
            bowsAt = game.IsCalling && bowsAt == double.PositiveInfinity ? Host.Time.Now + 0.4 : bowsAt;
            Host.Devices.Set(Key.Q, Host.Time.Now >= bowsAt && Host.Time.Now < bowsAt + seconds);
            // While he is called the player has to face along +Z, where the other one stands; 0.9
            // allows about 26 degrees to either side.
            Assert.True(!game.IsCalling || Vector3.Dot(Player.Transform.Forward, Vector3.UnitZ) > 0.9f);
        });
        Assert.Equal(1, game.Signs);
    }

    /// <summary>Whoever fidgets hears about it, and is let go in the end.</summary>
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 3)]
    public void Keeping_still_counts_and_nobody_has_to_for_ever(bool fidgets, int seen)
    {
        Lookout sweeper = Place("testing/keepstill", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { person = "sweeper", call = "fair_still" }, 3f).Get<Lookout>()!;
        int remarks = 0;
        Host.Services.Resolve<Talks>()!.Said += line => remarks += line.When == "seen" ? 1 : 0;
        Until(() => Step.isCompleted, 60f, () =>
        {
            // He fidgets towards the middle from whichever side he is on, so the steps don't carry
            // him away from the place.
            bool isLeft = _field.Player.Position.X < 0f;
            Host.Devices.Set(Key.A, fidgets && sweeper.IsLooking && !isLeft);
            Host.Devices.Set(Key.D, fidgets && sweeper.IsLooking && isLeft);
        });
        // One remark more than expected is let through: 3 or 4 for the fidgeting, 0 or 1 for the
        // quiet.
        Assert.InRange(remarks, seen, seen + 1);
    }

    /// <summary>
    /// Sneaks to the right until he is seen, measures how far he is led back, and then stands still
    /// through one whole look to show that this costs nothing.
    /// </summary>
    [Fact]
    public void Whoever_moves_while_somebody_looks_is_two_steps_farther_back()
    {
        Lookout intan = Place("testing/lookout", ObjectiveType.ReachLocation, new AdditionalQuestSpawn { person = "intan", call = "fair_sneak", isOnTheWay = true }, 6f, 10f).Get<Lookout>()!;
        Host.Devices.Set(Key.LeftControl, true);
        Host.Devices.Set(Key.D, true);
        Until(() => intan.IsLooking, 20f);
        Until(() => Player.IsMovingToPosition, 2f);
        // Taken as soon as he is being moved. D is let go right after, so that the distance
        // measured below is that of the way back.
        Vector3 seenAt = _field.Player.Position;
        Host.Devices.Set(Key.D, false);

        // As long as his feet aren't his own nobody offers him anything.
        _field.Wait(0.1f);
        Until(() => !Player.IsMovingToPosition, 5f, () => Assert.True(!Player.IsMovingToPosition || Host.Services.Resolve<PlacesInReach>()!.AreClosed));
        Assert.InRange(Vector3.Distance(seenAt, _field.Player.Position), 1.2f, 3.6f);

        // Standing still he isn't there.
        Vector3 place = _field.Player.Position;
        Until(() => intan.IsLooking, 20f);
        // A whole look has to begin and end, and half a second more is given in which he would be
        // moved if he had been seen.
        Until(() => !intan.IsLooking, 5f);
        _field.Wait(0.5f);
        Assert.InRange(Vector3.Distance(place, _field.Player.Position), 0f, 0.01f);
    }

    /// <summary>
    /// Turns the player's camera away and back to make the pot change its place twice, then takes
    /// it where it came to rest.
    /// </summary>
    [Fact]
    public void Something_wanders_only_while_nobody_looks_and_can_be_had_at_its_last_place()
    {
        SceneObject pot = Place("testing/wanderingpot", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "fair_pot" }, 18f);
        Unseen wanders = pot.Get<Unseen>()!;
        // The camera hasn't been turned away yet, so three seconds must pass without a change.
        _field.Wait(3f);
        Assert.Equal(0, wanders.Changes);
        // Each round looks away until exactly one more change is counted, then looks back for a
        // second. The pot must not come within reach on its way.
        for (int change = 1; change <= 2; change++)
        {
            Look(180f);
            Until(() => wanders.Changes == change, 4f);
            Assert.False(pot.Get<QuestThing>()!.IsPlayerInRange);
            Look(0f);
            _field.Wait(1f);
        }

        // Two changes bring it from 18 m to 10 m, compared to one decimal.
        Assert.Equal(10f, pot.Transform.Position.Z, 1);
        // Puts the player one metre before the pot and gives the game a second to offer it to him.
        _field.Player.Position = pot.Transform.Position - Vector3.UnitZ;
        _field.Wait(1f);
        Assert.True(Host.Services.Resolve<PlacesInReach>()!.Offered!.Interact(null));
        Assert.True(Step.isCompleted);

        void Look(float yaw) => Player.Get<PlayerCameraController>()!.SetYaw(yaw);
    }

    /// <summary>It stands in the middle of the road: nobody walks through it, and whoever knocks is answered.</summary>
    [Fact]
    public void The_pot_on_its_way_home_has_a_body_and_an_answer()
    {
        SceneObject pot = Place("quests/world/walkingpot", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "potwalk", isOnTheWay = true }, 2.5f);
        var said = new List<string>();
        Host.Services.Resolve<Talks>()!.Said += line => said.Add(line.When);
        _field.Wait(1f);
        Assert.True(pot.Get<QuestThing>()!.Reply());
        // One reply brings the line "knock" twice. The listener was added before the reply, so
        // neither is missed.
        Until(() => said.Count(static when => when == "knock") == 2, 10f);
        Host.Devices.Set(Key.W, true);
        _field.Wait(2f);
        // After walking at the pot for two seconds he still has to be more than 0.4 m from its
        // middle.
        Assert.True(Maths.Level(_field.Player.Position - pot.Transform.Position).Length() > 0.4f, "he stands in the soup");
    }

    /// <summary>The last one wants a better word, and nobody sits on anybody.</summary>
    [Fact]
    public void Dogs_come_when_they_are_called_and_sit_beside_each_other()
    {
        Pack shade = Place("testing/pack", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "fair_pack" }, 12f, count: 2).Get<Pack>()!;
        // Two dogs at x = -1 and x = 1, three metres ahead, to match the count of 2 that the step
        // asks for.
        SceneObject[] dogs = [.. ((float[])[-1f, 1f]).Select(aside => Host.World.Copy(Host.Assets.Get<Template>("quests/world/sittingdog")!, null, new Vector3(aside, 0f, 3f)))];
        _field.Wait(1f);
        Assert.True(Call());
        // The first call was made from where the player began; the next ones are made one metre
        // before the place where the dogs sit down.
        _field.Player.Position = shade.Transform.Position - Vector3.UnitZ;
        Until(() => shade.Seated == 1, 10f);
        // One dog is seated by now, so the one farther from the shade is the one still missing.
        SceneObject last = dogs.MaxBy(dog => Vector3.Distance(dog.Transform.Position, shade.Transform.Position))!;
        _field.Wait(1f);
        Assert.True(Call());
        _field.Wait(2f);
        // The second call seats nobody and changes the name on the sign instead. Only the third
        // call, under that new name, finishes the step.
        Assert.Equal((1, "WORK_PLEASE"), (shade.Seated, shade.Get<QuestThing>()!.objName));
        // Below zero means that the player is more than 90 degrees off the way the dog faces.
        Assert.True(Vector3.Dot(last.Transform.Forward, _field.Player.Position - last.Transform.Position) < 0f, "he turns his back");
        Assert.True(Call());
        Until(() => Step.isCompleted, 10f);
        _field.Wait(3f);
        // About one metre between the two shows that they took different seats.
        Assert.InRange(Vector3.Distance(dogs[0].Transform.Position, dogs[1].Transform.Position), 0.8f, 1.2f);

        // Fails when nothing is offered at that moment, so the waits before each call are needed.
        bool Call() => Host.Services.Resolve<PlacesInReach>()!.Offered!.Interact(null);
    }

    /// <summary>Whoever gets ahead of him hasn't lost him: he needn't go back to where somebody waits.</summary>
    [Theory]
    [InlineData(6f)]
    [InlineData(40f)]
    public void Who_is_overtaken_catches_up(float ahead)
    {
        RunsAhead runner = Place("testing/ahead", ObjectiveType.TalkToNPC, new AdditionalQuestSpawn { person = "sinta", call = "fair_ahead" }, -12f, 3f).Get<RunsAhead>()!;
        _field.Player.Position = new Vector3(0f, 0f, -12f);
        // The runner has to be waiting at his first stop before the player jumps ahead, or the
        // test would show nothing about being overtaken.
        Until(() => runner is { Stop: 1, IsWaiting: true }, 8f);
        // The first stop is near z = -2, so even 6 puts the player about eight metres past him.
        _field.Player.Position = new Vector3(0f, 0f, ahead);
        Until(() => runner.Stop == 2, 2f);
    }

    /// <summary>
    /// Leaves the runner alone at his first stop to show that he stays, then comes near to show
    /// that he goes on to the end.
    /// </summary>
    [Fact]
    public void Who_runs_ahead_waits_at_each_stop_until_one_comes()
    {
        SceneObject sinta = Place("testing/ahead", ObjectiveType.TalkToNPC, new AdditionalQuestSpawn { person = "sinta", call = "fair_ahead" }, -12f, 3f);
        RunsAhead runner = sinta.Get<RunsAhead>()!;
        _field.Player.Position = new Vector3(0f, 0f, -12f);
        Until(() => runner is { Stop: 1, IsWaiting: true }, 8f);
        // The player is still at z = -12, some ten metres short of the stop, and six seconds of
        // that must not make the runner leave.
        _field.Wait(6f);
        Assert.Equal(1, runner.Stop);
        // Compared without decimals, so anything that rounds to -2 passes.
        Assert.Equal(-2f, sinta.Transform.Position.Z, 0);
        // Two metres from him is near enough: from here the runner finishes his way without
        // another move of the player.
        _field.Player.Position = new Vector3(0f, 0f, -4f);
        Until(() => Step.isCompleted, 8f);
        Assert.Equal(8f, sinta.Transform.Position.Z, 0);
    }

    /// <summary>Fifteen metres with a bowl of soup.</summary>
    [Theory]
    [InlineData(true, 0.9f, 1f)]
    [InlineData(false, 0.3f, 0.8f)]
    public void Whoever_walks_arrives_with_all_of_his_soup(bool walks, float least, float most)
    {
        Place("quests/world/carried", ObjectiveType.TalkToNPC, new AdditionalQuestSpawn { gives = "soup", spills = true, call = "fair_soup/take" }, 0.5f);
        Hands hands = Host.Services.Resolve<Hands>()!;
        // Put into his hands directly, without an offer, so the soup is full when the walk begins.
        hands.Take("quest", "soup");
        // Control makes him walk; without it he goes faster and loses between a fifth and seven
        // tenths of the soup.
        Host.Devices.Set(Key.LeftControl, walks);
        Host.Devices.Set(Key.W, true);
        Until(() => _field.Player.Position.Length() > 15f, 20f);
        Assert.InRange(hands.Left, least, most);

        // A roll costs half of it, and what is empty stands where it was taken.
        Host.Devices.Set(Key.W, false);
        float before = hands.Left;
        // A short press of Shift is the roll. The second afterwards lets it end before the soup is
        // measured.
        Host.Devices.Set(Key.LeftShift, true);
        _field.Wait(0.2f);
        Host.Devices.Set(Key.LeftShift, false);
        _field.Wait(1f);
        // The 0.55 leaves a little room above one half: with 0.9 in the bowl at most 0.495 may be
        // left.
        Assert.InRange(hands.Left, 0f, before * 0.55f);
        Assert.Equal("soup", hands.Thing);
        Host.Devices.Set(Key.LeftControl, false);
        Host.Devices.Set(Key.S, true);
        // Going back at the faster pace loses the rest. His hands are then empty, yet the soup
        // must not count as given.
        Until(() => hands.Thing.Length == 0, 20f);
        Assert.False(hands.WasGiven("quest", "soup"));
    }

    /// <summary>In some houses a helmet comes first.</summary>
    [Fact]
    public void Whoever_is_hit_hard_stops_for_a_moment_and_nobody_may_hit_him()
    {
        HouseRule rule = Place("testing/helmet", ObjectiveType.KillEnemies, new AdditionalQuestSpawn { call = "fair_helmet", isOnTheWay = true }, 3f).Get<HouseRule>()!;
        // One stands close and one farther off, so that it can be told whether only the one who
        // was hit gets the pause.
        EnemyAI ipul = _field.Meet("ipul", 1.4f), wawan = _field.Meet("wawan", 6f);
        Until(() => rule.Times == 1, 20f, () =>
        {
            // Healed in every frame, so the player lasts until a hard blow lands.
            _field.Stats.Heal(100f, false);
            // The button changes four times a second: at 1.3 s the number is 5 and it is up, at
            // 1.55 s it is 6 and it is down.
            Host.Devices.Set(MouseButton.Right, (int)(Host.Time.Now * 4.0) % 2 == 0);
        });
        // Either of them may have been hit. Whoever has the truce is taken, and the next two lines
        // make sure that exactly one has it.
        EnemyAI victim = ipul.HasTruce ? ipul : wawan;
        Assert.True(victim.HasTruce);
        Assert.False((victim == ipul ? wawan : ipul).HasTruce);
        // During the truce the blow is refused, which shows in the returned value.
        Assert.False(victim.TakeDamage(_field.Blow(20f)));
        _field.Wait(3.5f);
        Assert.False(victim.HasTruce);
    }

    /// <summary>
    /// Knocks somebody down almost on top of the dog and checks that the dog has moved aside while
    /// he still lies there.
    /// </summary>
    [Fact]
    public void A_dog_makes_way_for_whoever_falls_where_he_sits()
    {
        Dog dog = Place("quests/world/dog", ObjectiveType.TalkToNPC, new AdditionalQuestSpawn { isOnTheWay = true }, 3f).Get<Dog>()!;
        EnemyAI ipul = _field.Meet("ipul", 3.4f);
        ipul.ApplyKnockdown(_field.Blow(5f), true, 6f);
        _field.Wait(4f);
        Assert.True(ipul.IsKnockedDown);
        // Measured from the hips of the skeleton, because that is where the body lies.
        Vector3 hips = ipul.Object.GetBelow<ClipPlayer>()!.SocketOf(Bone.Hips).Transform.Position;
        // At least 0.9 m shows that he made way, and at most 4 m that he didn't run off.
        Assert.InRange(Maths.Level(dog.Transform.Position - hips).Length(), 0.9f, 4f);
    }

    /// <summary>From the first step nobody sees a champion.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 1)]
    [InlineData(2, 1)]
    public void High_on_the_podium_everybody_is_applauded(int step, int times)
    {
        SceneObject podium = Place("quests/world/podium", ObjectiveType.KillEnemies, new AdditionalQuestSpawn { isOnTheWay = true }, 3f);
        // The rule is a thing of its own, laid over the podium with the same place and turn. Place
        // has tied only the podium to the quest.
        SceneObject top = Host.World.Copy(Host.Assets.Get<Template>("quests/world/boxrule")!, null, podium.Transform.Position, podium.Transform.Rotation);
        EnemyAI ipul = _field.Meet("ipul", 6f);
        // The steps are given in the podium's own space. It is turned by 180 degrees, so they have
        // to be converted before the player is put there.
        Player.Teleport(podium.Transform.PointToWorld(podium.Get<PodiumSteps>()!.steps[step]), Quaternion.Identity);
        _field.Wait(0.8f);
        Assert.Equal(times, top.GetBelow<HouseRule>()!.Times);
        // The opponent pauses just when there is applause, which is on the second and third steps.
        Assert.Equal(times > 0, ipul.HasTruce);
    }

    /// <summary>Elsewhere the slow button strikes whoever lies there; among friends it doesn't.</summary>
    [Theory]
    [InlineData("quests/world/tearule", false)]
    [InlineData("testing/helmet", true)]
    public void In_a_friendly_house_nobody_is_struck_on_the_floor(string rule, bool isStruck)
    {
        Place(rule, ObjectiveType.KillEnemies, new AdditionalQuestSpawn { call = "fair_helmet", isOnTheWay = true }, 3f);
        EnemyAI ipul = _field.Meet("ipul", 1.4f);
        ipul.ApplyKnockdown(_field.Blow(5f), true, 3f);
        _field.Wait(1f);
        Assert.True(ipul.IsKnockedDown);
        // Taken when he already lies there, so the blow that felled him isn't counted.
        float health = ipul.CurrentHealth;
        for (int i = 0; i < 4; i++)
        {
            // Down in rounds 0 and 2, up in 1 and 3: two separate presses of 0.4 s.
            Host.Devices.Set(MouseButton.Right, i % 2 == 0);
            _field.Wait(0.4f);
        }

        Assert.Equal(isStruck, ipul.CurrentHealth < health);
    }

    /// <summary>Nobody strikes whoever fetches his own helmet. Whoever leaves it lying fights without it.</summary>
    [Theory]
    [InlineData(true, 2f)]
    [InlineData(false, 7f)]
    public void Everybody_waits_for_the_players_own_helmet(bool fetches, float atMost)
    {
        Helmets game = Place("quests/world/helmetrule", ObjectiveType.KillEnemies, new AdditionalQuestSpawn { call = "helmets12", isOnTheWay = true }, 3f).Get<Helmets>()!;
        EnemyAI ipul = _field.Meet("ipul", 1.4f);
        // The player is kept alive until his helmet comes off, which may take up to a minute of
        // fighting.
        Until(() => game.IsWaiting, 60f, () => _field.Stats.Heal(100f, false));
        Assert.True(ipul.HasTruce);
        if (fetches)
        {
            // Put right at the helmet, with 0.7 s for the offer to appear before he takes it.
            _field.Player.Position = game.Place;
            _field.Wait(0.7f);
            Assert.True(Host.Services.Resolve<PlacesInReach>()!.Offered!.Interact(null));
        }

        // Both cases have to end with the fight going on. Fetching the helmet ends the pause
        // within 2 s; leaving it lying does so within 7 s, without any help.
        Until(() => !game.IsWaiting && !ipul.HasTruce, atMost);
    }

    /// <summary>Nor does anybody strike him meanwhile who was just about to, whatever the player does to them.</summary>
    [Theory]
    [InlineData("gatot")]
    [InlineData("parjo")]
    public void Nobody_strikes_whose_helmet_rolls(string who)
    {
        Helmets game = Place("quests/world/helmetrule", ObjectiveType.KillEnemies, new AdditionalQuestSpawn { call = "helmets12", isOnTheWay = true }, 3f).Get<Helmets>()!;
        game.every = 2f;
        EnemyAI enemy = _field.Meet(who, 1.4f);
        int struck = 0, times = 0;
        bool isWaiting = false;
        // The flag holds the state from before the frame, so a blow that lands in the very frame
        // in which the pause begins isn't counted.
        _field.Stats.WasHit += _ => struck += isWaiting ? 1 : 0;
        Until(() => times == 4, 200f, () =>
        {
            _field.Stats.Heal(100f, false);
            // Only the change from not waiting to waiting counts. The test ends just after the
            // fourth pause has begun, so three pauses are watched from beginning to end.
            times += game.IsWaiting && !isWaiting ? 1 : 0;
            isWaiting = game.IsWaiting;
            // The player strikes only during the pause, changing the button six times a second:
            // that must not provoke an answer.
            Host.Devices.Set(MouseButton.Left, game.IsWaiting && (int)(Host.Time.Now * 6.0) % 2 == 0);
        });
        Assert.Equal(0, struck);
    }

    /// <summary>Both stop for a falling bulb, and then he goes on.</summary>
    [Fact]
    public void Whoever_has_caught_a_bulb_fights_on()
    {
        Place("quests/world/fallingbulbs", ObjectiveType.KillEnemies, new AdditionalQuestSpawn { call = "catch19", isOnTheWay = true }, 3f);
        EnemyAI ipul = _field.Meet("ipul", 1.4f);
        // The truce tells that a bulb is falling. It has to begin and to end by itself, and right
        // afterwards no gesture may hold the opponent.
        Until(() => ipul.HasTruce, 60f, () => _field.Stats.Heal(100f, false));
        Until(() => !ipul.HasTruce, 3f);
        _field.Wait(0.1f);
        Assert.False(ipul.IsGesturing);
    }

    /// <summary>A bottle that has reached him is his.</summary>
    [Fact]
    public void What_was_thrown_at_somebody_he_throws_back()
    {
        ThrowsBack game = Place("quests/world/throwsback", ObjectiveType.KillEnemies, new AdditionalQuestSpawn { call = "moneyfight", isOnTheWay = true }, 3f).Get<ThrowsBack>()!;
        EnemyAI robi = _field.Meet("robi", 7f);
        // A bottle near him isn't enough; the offer to pick it up has to be there too.
        Until(() => game.Nearest != null && Host.Services.Resolve<PlacesInReach>()!.Offered != null, 40f, () => _field.Stats.Heal(100f, false));
        // Read just before the throw, so that the loss of health has to come after it.
        float health = robi.CurrentHealth;
        Assert.True(Host.Services.Resolve<PlacesInReach>()!.Offered!.Interact(null));
        Until(() => robi.CurrentHealth < health, 5f);
    }

    /// <summary>Whoever is too slow has to take them out of their owners' hands; before that nothing counts.</summary>
    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 4)]
    public void A_letter_is_read_by_whoever_comes_first(bool runs, int late)
    {
        Courier courier = Place("quests/world/courier", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "quarrel15" }, 0f, count: 4).Get<Courier>()!;
        // Four metres beside the runner, so that he begins near him without standing at a letter.
        _field.Player.Position = courier.runner!.Transform.Position + Vector3.UnitX * 4f;
        Until(() => Step.isCompleted, 45f, () =>
        {
            // For the slow one the step has to stay at zero until all four letters are late.
            Assert.True(runs || courier.Late == 4 || Step.current == 0);
            // The runner himself can be the target and is left out. Once the player has been put
            // beside a letter he is within 1 m of it, so he isn't put there again until the target
            // changes.
            if ((runs || courier.Late == 4) && courier.Target is { } letter && letter != courier.runner.Transform && Maths.Level(letter.Position - _field.Player.Position).Length() > 1f)
            {
                _field.Player.Position = letter.Position + Vector3.UnitZ * 0.5f;
                // Frames run inside the callback here, and their 0.7 s count against the 45 s of
                // the outer wait.
                _field.Wait(0.7f);
                Host.Services.Resolve<PlacesInReach>()!.Offered?.Interact(null);
            }
        });
        Assert.Equal(late, courier.Late);
    }

    /// <summary>Alone everybody comes down again, and over others one needs a hand for the balance.</summary>
    [Theory]
    [InlineData("quests/world/poleclimb", 2)]
    [InlineData("quests/world/poletower", 0)]
    public void A_greased_pole_is_climbed_over_shoulders(string template, int slides)
    {
        Pole pole = Place(template, ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "pole13" }, 1f).Get<Pole>()!;
        _field.Wait(1f);
        // The first offer begins the climb; from then on W takes him up.
        Assert.True(Host.Services.Resolve<PlacesInReach>()!.Offered!.Interact(null));
        float highest = 0f;
        Host.Devices.Set(Key.W, true);
        Until(() => Step.isCompleted, 40f, () =>
        {
            highest = MathF.Max(highest, _field.Player.Position.Y);
            // Leaning beyond 0.12 is answered with the key against it. Between -0.12 and 0.12
            // neither key is down, so he doesn't rock himself off.
            Host.Devices.Set(Key.A, pole.Lean > 0.12f);
            Host.Devices.Set(Key.D, pole.Lean < -0.12f);
        });
        // The number of falls is exact: alone he slides down twice before the step is done, and
        // over the shoulders not once.
        Assert.Equal(slides, pole.Falls);
        Assert.InRange(highest, 3f, 6f);

        // On his own feet again.
        Host.Devices.Set(Key.W, false);
        _field.Wait(0.5f);
        Assert.False(pole.IsClimbing);
        Assert.InRange(_field.Player.Position.Y, -0.1f, 0.1f);
    }

    /// <summary>A hand that waits in vain takes a page, and comes back for the bread.</summary>
    [Fact]
    public void Whoever_runs_beside_the_car_is_served_in_passing()
    {
        Host.Services.Resolve<GameManager>()!.UpdateCurrentSceneForStreaming(Host.Assets.Get<SceneSO>("City"));
        // Takes the manager that the world already has and makes one only if there is none.
        MotorcycleManager ride = Host.World.Find<MotorcycleManager>() ?? Host.World.Create("Motorcycles").Add<MotorcycleManager>();
        AtTheWindow window = Place("quests/world/windowhands", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "ride15", isOnTheWay = true }, 0f).Get<AtTheWindow>()!;
        Assert.True(ride.TryMount(Host.Assets.Get<MotorcycleDataSO>("kirim")!));
        // Both keys stay down to the end of the test, so he is served without stopping.
        Host.Devices.Set(Key.W, true);
        Host.Devices.Set(Key.D, true);
        // The first hand closes before the player has done anything, and that must not count as
        // served. Only the answer to a later request does.
        Until(() => window.hands[0].HasTaken, 25f);
        Assert.Equal(0, window.Served);
        Until(() => window.IsAsked, 25f);
        Assert.True(Host.Services.Resolve<PlacesInReach>()!.Offered!.Interact(null));
        Assert.Equal(1, window.Served);
        Assert.True(ride.IsMounted);
    }

    /// <summary>The last one can't be lost: whoever fidgets hears about it once, and sits as long as he has to.</summary>
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 1)]
    public void Whoever_sits_keeps_still_and_gets_up_again(bool fidgets, int remarks)
    {
        Seated stool = Place("quests/world/freestool", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "champion16/second" }, 1f).Get<Seated>()!;
        int moved = 0;
        Host.Services.Resolve<Talks>()!.Said += line => moved += line.When == "moved" ? 1 : 0;
        Use();
        Assert.True(Player.IsSitting);
        // D is down only while he is told to keep still. Fidgeting all that time brings a single
        // remark, and the step is finished all the same.
        Until(() => Step.isCompleted, 30f, () => Host.Devices.Set(Key.D, fidgets && stool.IsKeepingStill));
        Host.Devices.Set(Key.D, false);
        // Getting up comes after the step is completed, so it is waited for by itself.
        Until(() => !Player.IsSitting, 4f);
        Assert.Equal(remarks, moved);
    }

    /// <summary>
    /// Pushes the trolley with corrections by key, by mouse or by neither, and compares how far it
    /// strays from the line it began on.
    /// </summary>
    [Theory]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(false, false)]
    public void A_trolley_goes_straight_only_for_whoever_steers_with_keys_or_mouse(bool hasKeys, bool hasMouse)
    {
        Trolley trolley = Place("quests/world/trolley", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "wheel18" }, 1f).Get<Trolley>()!;
        Use();
        Assert.True(trolley.IsPushed);
        Host.Devices.Set(Key.W, true);
        float line = trolley.Transform.Position.X, aside = 0f;
        // A loop of its own, because the 14 s are judged by the checks below and not by a failing
        // wait.
        for (double end = Host.Time.Now + 14.0; Host.Time.Now < end && !Step.isCompleted; _field.Frame())
        {
            aside = MathF.Max(aside, MathF.Abs(trolley.Transform.Position.X - line));
            // Corrects only when the goal is more than 2 degrees off to one side; a drift to the
            // other side is left alone.
            bool steers = trolley.Target is { } goal && Maths.DeltaAngle(trolley.Transform.Yaw, Maths.Yaw(goal.Position - trolley.Transform.Position)) > 2f;
            Host.Devices.Set(Key.D, hasKeys && steers);
            Host.Devices.MoveMouse(new Vector2(hasMouse && steers ? 8f : 0f, 0f));
        }

        // Past the place it counts all the same: nobody pushes it back and forth there.
        Assert.Equal((true, hasKeys || hasMouse), (Step.isCompleted, aside < 1.5f));
        // Only the distance across the line is left in this difference: at 0.2 m beside it the
        // length is 0.2. Even the unsteered trolley has to end within 0.3 m.
        Assert.Equal(0f, Maths.Level(trolley.Transform.Position - trolley.Transform.Position with { X = line }).Length(), 0.3f);
        Assert.False(trolley.IsPushed);
        Assert.False(Player.IsHeldByOthers);
    }

    /// <summary>A stall in its way: the load goes round it and not through.</summary>
    [Fact]
    public void A_trolley_slides_off_whatever_it_runs_against()
    {
        // It reaches from x = -0.2 to 1.2 and so covers the middle line on which the trolley
        // comes. It is built first, so it is there from the trolley's first frame.
        SceneObject stall = Stand(new Vector3(0.5f, 1f, -7f), new Vector3(1.4f, 2f, 0.8f), Layers.Obstacle);
        Trolley trolley = Place("quests/world/trolley", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "wheel18" }, 1f).Get<Trolley>()!;
        Use();
        Host.Devices.Set(Key.W, true);
        // Only forward is held, so the load has to slide round by itself until it is 2 m past the
        // stall. In each frame a small ball at its front, 0.6 m up, is tested against the obstacle
        // layer.
        Until(() => trolley.Transform.Position.Z < stall.Transform.Position.Z - 2f, 20f, () =>
            Assert.False(Host.Physics.TouchesSphere(trolley.Transform.PointToWorld(new Vector3(0f, 0.6f, 0.75f)), 0.1f, 1 << Layers.Obstacle), $"it is in it at {trolley.Transform.Position}"));
    }

    /// <summary>
    /// Waits until the bulb is gone from its place, then shakes the ladder as often as it demands.
    /// </summary>
    [Fact]
    public void Whoever_is_left_on_his_ladder_takes_the_bulb_and_comes_down_when_he_is_shaken()
    {
        Ladder ladder = Place("quests/world/ladderfoot", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "rescue18" }, 1f).Get<Ladder>()!;
        Until(() => !ladder.bulb!.ActiveSelf, 12f);
        // The number comes from the ladder itself. The step must still be open before every shake,
        // so none of them may be superfluous.
        for (int i = 0; i < ladder.shakes; i++)
        {
            Assert.False(Step.isCompleted);
            Use();
        }

        Until(() => Step.isCompleted, 4f);
        Assert.True(ladder.bulb!.ActiveSelf);
    }

    /// <summary>
    /// Lets the first match burn out, goes to the last hiding place, and shows that being there in
    /// the dark finds nothing.
    /// </summary>
    [Fact]
    public void What_lies_in_the_dark_is_found_with_a_match_alone()
    {
        Matches wall = Place("quests/world/matches", ObjectiveType.FindHiddenObject, new AdditionalQuestSpawn { call = "match17" }, 3f).Get<Matches>()!;
        Use();
        Until(() => !wall.IsBurning, 6f);
        // The place is given in the wall's own space and has to be converted. The player is put
        // one metre before it.
        _field.Player.Position = wall.Transform.PointToWorld(wall.places[^1]) - Vector3.UnitZ;
        _field.Wait(1f);
        Assert.False(Step.isCompleted);
        Use();
        Until(() => Step.isCompleted, 1f);
    }

    private void Use()
    {
        // The offer needs some time to appear after the player or the thing has been placed.
        // Without one the next line fails.
        _field.Wait(0.8f);
        Assert.True(Host.Services.Resolve<PlacesInReach>()!.Offered!.Interact(null));
        _field.Wait(0.1f);
    }

    /// <summary>
    /// Mounts with somebody standing by, rides for two seconds and dismounts, checking on the way
    /// whether she sits behind the rider.
    /// </summary>
    [Fact]
    public void Whoever_comes_willingly_sits_behind_the_rider_and_gets_off_with_him()
    {
        Host.Services.Resolve<GameManager>()!.UpdateCurrentSceneForStreaming(Host.Assets.Get<SceneSO>("City"));
        MotorcycleManager ride = Host.World.Find<MotorcycleManager>() ?? Host.World.Create("Motorcycles").Add<MotorcycleManager>();
        ComesAlong butini = Place("quests/world/pillion", ObjectiveType.TalkToNPC, new AdditionalQuestSpawn { person = "butini", call = "s01_ride/none", isOnTheWay = true }, 2f).Get<ComesAlong>()!;
        _field.Wait(0.5f);
        Assert.False(butini.Rides);

        // She comes by herself: no sign asks her to, and none goes along before every door.
        Assert.Null(Host.Services.Resolve<PlacesInReach>()!.Offered);
        Assert.True(ride.TryMount(Host.Assets.Get<MotorcycleDataSO>("embah")!));
        Host.Devices.Set(Key.W, true);
        _field.Wait(2f);
        Assert.True(butini.Rides);
        // Near enough to sit on the same motorcycle, but not in the same spot as the rider.
        Assert.InRange(Maths.Level(butini.Transform.Position - Player.Transform.Position).Length(), 0.2f, 1f);
        Host.Devices.Set(Key.W, false);
        ride.Dismount();
        _field.Wait(0.5f);
        Assert.False(butini.Rides);
        // She must be back on the ground and not left at the height of the seat.
        Assert.InRange(butini.Transform.Position.Y, -0.1f, 0.1f);
    }

    /// <summary>A railing beside the player's way is in the companion's: there he walks behind, and beside him again where it ends.</summary>
    [Fact]
    public void Whoever_walks_beside_the_player_walks_through_nothing()
    {
        // The railing runs from z = 6.5 to 11.5 at x = 1.2. The companion begins at x = 1.15, so
        // his straight way would lead right into it.
        Stand(new Vector3(1.2f, 1f, 9f), new Vector3(0.1f, 2f, 5f), Layers.Fence);
        SceneObject joko = Place("quests/world/walksalong", ObjectiveType.TalkToNPC, new AdditionalQuestSpawn { person = "joko", call = "dark19/none", isOnTheWay = true }, 1f, 1.15f);
        bool walkedBehind = false;
        Host.Devices.Set(Key.W, true);
        Until(() => _field.Player.Position.Z > 18f, 20f, () =>
        {
            Assert.False(Host.Physics.TouchesSphere(joko.Transform.Position + Vector3.UnitY, 0.15f, 1 << Layers.Fence), $"he stands in it at {joko.Transform.Position}");
            // Remembers whether he was ever beyond z = 8 and closer than 0.4 m to the middle line,
            // which is where the player walks. Once true it stays true.
            walkedBehind |= joko.Transform.Position.Z > 8f && joko.Transform.Position.X < 0.4f;
        });
        Host.Devices.Set(Key.W, false);
        _field.Wait(2f);
        Assert.True(walkedBehind);
        // Two seconds after stopping he has to be at the player's side again, between 0.65 and
        // 1.65 m to the right.
        Assert.Equal(1.15f, joko.Transform.Position.X - _field.Player.Position.X, 0.5f);
    }

    /// <summary>Whoever stands in his way turns him round; whoever doesn't finds a finger on the paint.</summary>
    [Fact]
    public void Somebody_curious_is_turned_round_by_whoever_stands_before_him()
    {
        Curious man = Place("quests/world/curiousman", ObjectiveType.ReachLocation, new AdditionalQuestSpawn { person = "man", call = "s03_finger", isOnTheWay = true }, 4f).Get<Curious>()!;
        // The player hasn't moved and stands in the man's way, so he is turned round twice without
        // touching anything.
        Until(() => man.Turned == 1, 12f);
        Until(() => man.Turned == 2, 20f);
        Assert.Equal(0, man.Touched);
        // A step aside clears the way. The next approach then ends at the paint, and the count of
        // turns stays at two.
        Host.Devices.Set(Key.D, true);
        _field.Wait(0.8f);
        Host.Devices.Set(Key.D, false);
        Until(() => man.Touched == 1, 20f);
        Assert.Equal(2, man.Turned);
    }

    /// <summary>
    /// Lets frames pass until the condition holds and fails when the time is up. The condition is
    /// checked first, so no frame runs if it is true already. Then come the deadline, the callback
    /// and the frame, which means that keys set in the callback act in that same frame.
    /// </summary>
    private void Until(Func<bool> isSo, float seconds, Action? each = null)
    {
        for (double end = Host.Time.Now + seconds; !isSo();)
        {
            Assert.True(Host.Time.Now < end, $"it never happens; he stands at {_field.Player.Position}, goes {Player.Speed} m/s and is held by '{Player.HeldBy}'");
            each?.Invoke();
            _field.Frame();
        }
    }

    private SceneObject Stand(Vector3 place, Vector3 size, int layer)
    {
        // Created inactive, so that layer, size and place are all set before it takes part in the
        // world.
        SceneObject thing = Host.World.Create("Obstacle", active: false);
        thing.Layer = layer;
        thing.Add<BoxCollider>().Size = size;
        thing.Transform.Position = place;
        thing.SetActive(true);
        return thing;
    }

    /// <summary>
    /// Ahead and aside are z and x in the world, not measured from the player. The thing is turned
    /// by 180 degrees and so looks back towards the origin.
    /// </summary>
    private SceneObject Place(string template, ObjectiveType type, AdditionalQuestSpawn spawn, float ahead, float aside = 0f, int count = 1)
    {
        ObjectiveConfig step = QuestCourse.Step(type, spawn.person, count);
        // The name of the type and the person are joined, as in "TalkToNPCyoga". Without a person
        // only the type is left.
        spawn.tiedToObjectiveId = type + spawn.person;
        // Stays inactive until the quest and the database are assigned, because the manager needs
        // both when it starts.
        SceneObject home = Host.World.Create("Quests", active: false);
        QuestManager manager = home.Add<QuestManager>();
        manager.firstQuest = QuestCourse.Quest("quest", QuestType.Main, step);
        manager.firstQuest.additionalSpawns.Add(spawn);
        manager.questDatabase = new QuestDatabaseSO { allQuests = [manager.firstQuest] };
        home.SetActive(true);
        manager.Initialize();
        // The last argument leaves the copy inactive. Its parts learn their quest first and are
        // switched on afterwards, so that none runs a frame without one.
        SceneObject thing = Host.World.Copy(Host.Assets.Get<Template>(template)!, null, new Vector3(aside, 0f, ahead), Maths.Turn(180f), false);
        var parts = new List<IQuestThing>();
        thing.GetAllBelow(parts, true);
        parts.ForEach(part => part.Bind(new QuestStep(Host, "quest", spawn)));
        thing.SetActive(true);
        return thing;
    }
}
