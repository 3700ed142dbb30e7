using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Friends;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Places;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Bell;
using Corvane.Game.Quests.Carrying;
using Corvane.Game.Quests.Signs;
using Corvane.Game.Quests.Washing;
using Corvane.Game.Quests.Watching;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Game.UI;
using Corvane.Game.UI.Display;
using Corvane.Game.UI.Friends;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Tests.Quests;

/// <summary>What the interact key does beside what a quest wants next.</summary>
public sealed class MeantTests : IDisposable
{
    private readonly FollowedKite _wanderer = new();

    public void Dispose() => _wanderer.Dispose();

    /// <summary>Friends, counters and other people's books stand around it; whoever has stopped up to three metres before it and looks there means it.</summary>
    [Theory]
    [InlineData("M06", "City", "soup", 19f)]
    [InlineData("M06", "City", "page", 19f)]
    [InlineData("M06", "City", "count", 19f)]
    [InlineData("M06", "Mini_Market", "cases", 14f)]
    [InlineData("M06", "City_Central", "radio", 16f)]
    public void Whatever_the_step_names_has_the_key_from_all_sides(string quest, string scene, string wanted, float hour)
    {
        Begin(quest, scene, wanted, hour);
        List<string> others = [];
        int sides = 0;
        foreach (float away in (float[])[1.2f, 2.2f, 3f])
        {
            foreach (float side in (float[])[0f, 90f, 180f, 270f])
            {
                Vector3 goal = Goal;
                if (_wanderer.Host.Navigation.Nearest(goal - Vector3.Transform(Vector3.UnitZ, Maths.Turn(side)) * away, 0.5f, out Vector3 foot)
                    && Maths.Level(goal - foot) is var way && !_wanderer.Host.Physics.Ray(foot + Vector3.UnitY, Maths.Normalize(way), way.Length() - 0.5f, Layers.Closed, out _))
                {
                    sides++;
                    Look(foot, Maths.Yaw(way));
                    if (Reach.Offered is not { } offered || !Reach.IsUnderKite(offered))
                    {
                        others.Add($"{away} m before it, looking to {side}: {Reach.Offered?.objName ?? "nothing"}");
                    }
                }
            }
        }

        Assert.Equal([], others);
        Assert.True(sides >= 4, $"one gets there from {sides} sides only");
    }

    /// <summary>Whoever is in full view hears him from there, and has his sign. Without one the key starts nothing.</summary>
    [Theory]
    [InlineData(4f, 0f, true)]
    [InlineData(4f, 25f, true)]
    [InlineData(6.4f, 0f, true)]
    [InlineData(5f, 120f, false)]
    public void Who_waits_for_him_answers_the_first_press(float away, float aside, bool isOffered)
    {
        Begin("M06", "City", "soup", 19f);
        Vector3 goal = Goal;
        float side = Enumerable.Range(0, 12).Select(static i => i * 30f).First(side => IsFree(goal, side, away));
        Assert.True(_wanderer.Host.Navigation.Nearest(goal - Vector3.Transform(Vector3.UnitZ, Maths.Turn(side)) * away, 0.5f, out Vector3 foot));
        Look(foot, side + aside);
        Assert.Equal(isOffered, Reach.Offered is { } offered && Reach.IsUnderKite(offered));
        bool hasAnswered = false;
        _wanderer.Game.Service<DialogueNotices>().Started += () => hasAnswered = true;
        _wanderer.Game.Service<Talks>().Said += line => hasAnswered |= line.Who != "arga";
        QuestObjective step = _wanderer.Quests.GetQuest("M06")!.GetObjective("soup")!;
        _wanderer.Game.Press(Key.E);
        if (isOffered)
        {
            _wanderer.Game.Until(() => hasAnswered || step.isCompleted, 4.0);
        }
        else
        {
            _wanderer.Game.Seconds(2.0);
            Assert.False(hasAnswered || step.isCompleted);
        }
    }

    /// <summary>
    /// One rule for people and things: he goes to what he sees four metres before him, and does it there, whether he stands or runs.
    /// Only whoever stands means a seat there, or something that lies about.
    /// </summary>
    [Theory]
    [InlineData("M01", "City", "bench", "SEAT_SIT", "", false)]
    [InlineData("M01", "City", "fifty", "TAKE_DOGBOWL", "", false)]
    [InlineData("M01", "City", "fifty", "TAKE_DOGBOWL", "", true)]
    [InlineData("M01", "City", "fifty", "Noodle Seller", "dogbowl", true)]
    [InlineData("M02", "Front_School", "cashbox", "QUEST_OPEN", "", true)]
    [InlineData("M03", "Front_School", "clapper", "SEAT_SIT", "", true)]
    [InlineData("M03", "Front_School", "ring", "BELL_CLAPPER", "clapper", false)]
    public void He_goes_to_what_lies_ahead_and_does_it(string quest, string scene, string step, string thing, string hand, bool runs)
    {
        const float Away = 4f, RunUp = 1.5f;
        Begin(quest, scene, step, 9f);
        Hands hands = _wanderer.Game.Service<Hands>();
        if (hand.Length > 0)
        {
            hands.Take(quest, hand);
            _wanderer.Game.Seconds(0.5);
        }

        List<Interactable> all = [];
        _wanderer.Host.World.FindAll(all);
        Interactable place = all.Where(place => place.IsActiveAndEnabled && place.objName == thing).MinBy(place => Vector3.Distance(place.Transform.Position, _wanderer.Player.Transform.Position))!;
        Vector3 goal = place.MeantAt with { Y = place.Transform.Position.Y };
        float from = runs ? Away + RunUp : Away;
        bool stands = false;
        for (int side = 0; side < 360 && !stands; side += 15)
        {
            if (IsFree(goal, side, from) && _wanderer.Host.Navigation.Nearest(goal - Vector3.Transform(Vector3.UnitZ, Maths.Turn(side)) * from, 0.5f, out Vector3 foot))
            {
                Look(foot, Maths.Yaw(goal - foot));
                stands = Reach.Offered is not { } other || other == place;
            }
        }

        Assert.True(stands);

        bool isAnswered = false;
        string said = "";
        _wanderer.Game.Service<Talks>().CallOut("joko", "REACH_NOTHING");
        _wanderer.Game.Service<Talks>().Said += line => (isAnswered, said) = (isAnswered || line.Who == place.Get<QuestPerson>()?.Who, line.Texts[0].Text);
        _wanderer.Host.Devices.Set(Key.W, runs);
        _wanderer.Game.Until(() => Maths.Level(goal - _wanderer.Player.Transform.Position).Length() < Away + 0.6f);
        _wanderer.Game.Press(Key.E);
        _wanderer.Host.Devices.Set(Key.W, false);
        if (runs && place.IsMeantOnSight)
        {
            _wanderer.Game.Seconds(3.0);
            Assert.Equal((false, hand), (_wanderer.Player.IsSitting, hands.Thing));
            return;
        }

        _wanderer.Game.Until(() => isAnswered || _wanderer.Player.IsSitting || hands.Thing != hand || _wanderer.Game.Service<DialogueNotices>().Running != null, 6.0);
        if (isAnswered)
        {
            // Whatever others were saying: an answer comes at once.
            _wanderer.Game.Seconds(0.1);
            Assert.Contains(said, _wanderer.Game.The<CallsUI>().text!.Text, StringComparison.Ordinal);
        }
    }

    /// <summary>He chases a dog past somebody who would have a word with him: that one is shown first, and meant by the next press. Seats and buses wait.</summary>
    [Fact]
    public void Nobody_answers_before_his_sign_is_there()
    {
        const float Away = 8f, Presses = 6.4f;
        Begin("M01", "City", "fifty", 9f);
        List<QuestPerson> people = [];
        _wanderer.Host.World.FindAll(people);
        QuestPerson sweeper = people.Find(static one => one.Who == "sweeper")!;
        Vector3 place = sweeper.Transform.Position;
        float side = Enumerable.Range(0, 24).Select(static i => i * 15f).First(side => IsFree(place, side, Away));
        Assert.True(_wanderer.Host.Navigation.Nearest(place - Vector3.Transform(Vector3.UnitZ, Maths.Turn(side)) * Away, 0.5f, out Vector3 foot));
        Look(foot, Maths.Yaw(place - foot));
        DialogueNotices talks = _wanderer.Game.Service<DialogueNotices>();
        _wanderer.Host.Devices.Set(Key.W, true);
        _wanderer.Game.Until(() => Vector3.Distance(place, _wanderer.Player.Transform.Position) < Presses);
        Assert.Null(Reach.Offered);
        _wanderer.Host.Devices.Set(Key.W, false);
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Seconds(1.5);
        Assert.Equal((sweeper, null), (Reach.Offered, talks.Running));
        Assert.False(_wanderer.Player.IsMovingToPosition);
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Until(() => talks.Running != null, 6.0);
    }

    /// <summary>An old man says that he should sit down: the next press isn't for the old man again, but for the stool beside him.</summary>
    [Theory]
    [InlineData(290f)]
    [InlineData(315f)]
    public void Whoever_has_been_told_where_to_sit_sits_down(float yaw)
    {
        Begin("M01", "City", "fifty", 9f);
        Transform stool = _wanderer.Game.The<Seated>().Transform;
        _wanderer.Game.Until(() =>
        {
            _wanderer.Player.Teleport(Goal + Vector3.UnitX, Maths.Turn(270f));
            _wanderer.Game.Seconds(1.0);
            return Vector3.Distance(Goal, stool.Position) < 0.5f;
        }, 60.0);
        List<QuestPerson> people = [];
        _wanderer.Host.World.FindAll(people);
        QuestPerson man = people.Find(static one => one.Who == "oldman")!;
        Look(man.Transform.Position + new Vector3(0.7f, 0f, -0.6f), yaw);
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Seconds(2.7);
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Seconds(2.7);
        Assert.InRange(Vector3.Distance(stool.Position, _wanderer.Player.Transform.Position), 0f, 0.5f);
    }

    private bool IsFree(Vector3 goal, float side, float away)
    {
        Vector3 way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(side));
        return _wanderer.Host.Navigation.Nearest(goal - way * away, 0.5f, out Vector3 foot) && !_wanderer.Host.Physics.Ray(foot + Vector3.UnitY, way, away - 0.7f, Layers.Closed, out _);
    }

    /// <summary>Who is asked for his order from across the street has told it.</summary>
    [Fact]
    public void An_order_counts_wherever_it_was_heard()
    {
        _wanderer.Quests.ClearAllQuests();
        _wanderer.Quests.StartQuest("M01");
        RuntimeQuest quest = _wanderer.Quests.GetQuest("M01")!;
        foreach (QuestObjective earlier in quest.objectives.TakeWhile(static step => step.objectiveId != "serve").ToArray())
        {
            earlier.Complete();
        }

        AdditionalQuestSpawn guest = quest.additionalSpawns.Find(static spawn => spawn.person == "oldwoman")!;
        Vector3 place = _wanderer.Game.Service<QuestPlaces>().Find(guest.near, guest.at)!.Value.Position;
        _wanderer.Player.Teleport(place + new Vector3(0f, 0.1f, 12f), Quaternion.Identity);
        _wanderer.Game.Seconds(2.0);
        QuestObjective step = quest.GetObjective("serve")!;
        int heard = step.Heard;
        float side = Enumerable.Range(0, 12).Select(static i => i * 30f).First(side => IsFree(place, side, 4.2f));
        Look(place - Vector3.Transform(Vector3.UnitZ, Maths.Turn(side)) * 4.2f, side);

        // What she calls out on another occasion is no order.
        _wanderer.Game.Service<Hands>().Hear("M01", new AdditionalQuestSpawn { person = guest.person, tiedToObjectiveId = "serve" });
        Assert.Equal(heard, step.Heard);
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Seconds(0.5);
        Assert.Equal(heard + 1, step.Heard);

        // In another game nobody has heard her yet.
        _wanderer.Game.Service<SaveSystemManager>().NotifyReloadFromSave();
        Assert.False(_wanderer.Game.Service<Hands>().WasHeard(guest));
    }

    /// <summary>No press falls into nothing, however lonely his way has been since he last talked: he says what is next, and how far it is. The view stays where it is.</summary>
    [Fact]
    public void A_press_without_a_sign_tells_what_is_next()
    {
        Begin("M06", "City", "page", 19f);
        List<string> said = [];
        _wanderer.Game.Service<Talks>().Said += line => said.Add(line.Who);
        Vector3 before = Goal + new Vector3(0f, 0f, -8f);
        Assert.True(_wanderer.Host.Navigation.Nearest(before, 2f, out Vector3 foot));
        Look(foot, 180f);
        _wanderer.Game.Service<DialogueNotices>().NotifyFinished();
        _wanderer.Game.Seconds(6.0);
        Assert.Null(Reach.Offered);
        List<AmbientNPC> passersBy = [];
        _wanderer.Host.World.FindAll(passersBy);
        passersBy.ForEach(static person => person.Object.SetActive(false));
        said.Clear();
        Vector3 view = _wanderer.Host.Cameras.Main!.View.Forward;
        _wanderer.Game.Press(Key.E);
        Assert.Equal(["arga"], said);
        _wanderer.Game.Seconds(1.5);
        Assert.True(Maths.Angle(view, _wanderer.Host.Cameras.Main!.View.Forward) < 5f);
    }

    /// <summary>Who presses while others speak is answered at once, and then they say it again. The view stays where it is: nobody has promised anything.</summary>
    [Fact]
    public void A_press_is_answered_at_once_while_others_speak()
    {
        Begin("M06", "City", "page", 19f);
        Assert.True(_wanderer.Host.Navigation.Nearest(Goal + new Vector3(0f, 0f, -8f), 2f, out Vector3 foot));
        Look(foot, 180f);
        _wanderer.Game.Seconds(6.0);
        Assert.Null(Reach.Offered);
        CallsUI calls = _wanderer.Game.The<CallsUI>();
        _wanderer.Game.Service<Talks>().CallOut("joko", "REACH_NOTHING");
        _wanderer.Game.Seconds(0.2);
        Vector3 view = _wanderer.Host.Cameras.Main!.View.Forward;
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Seconds(0.1);
        Assert.DoesNotContain("Joko", calls.text!.Text, StringComparison.Ordinal);
        _wanderer.Game.Until(() => calls.text.Text.Contains("Joko", StringComparison.Ordinal), 6.0);
        Assert.True(Maths.Angle(view, _wanderer.Host.Cameras.Main!.View.Forward) < 5f);
    }

    /// <summary>
    /// Whoever is straight before him is spoken to by one press, at a run and before there is a sign, and also if he is on his way himself:
    /// he stops, and goes on afterwards.
    /// </summary>
    [Theory]
    [InlineData(false, 4f)]
    [InlineData(false, 5f)]
    [InlineData(true, 3f)]
    [InlineData(true, 4f)]
    public void A_friend_ahead_answers_whoever_runs_up_to_him(bool walks, float presses)
    {
        const float Before = 2.5f, Way = 9f;
        Begin("M03", "Front_School", "clapper", 8f);
        SocialNPC sinta = _wanderer.Game.Service<NPCSpawner>().GetSpawnedNPC("sinta")!.GetBelow<SocialNPC>(true)!;
        Vector3 home = sinta.Body.Position, goal = home;
        if (walks)
        {
            float way = Enumerable.Range(0, 24).Select(static i => i * 15f).First(side => IsFree(home, side, Way));
            goal = home - Vector3.Transform(Vector3.UnitZ, Maths.Turn(way)) * Way;
            Assert.True(sinta.WalkInTo(goal, 0f));
            _wanderer.Game.Seconds(1.0);
        }

        Vector3 place = sinta.Body.Position;
        float side = Enumerable.Range(0, 24).Select(static i => i * 15f).First(side => IsFree(place, side, presses + Before));
        Look(place - Vector3.Transform(Vector3.UnitZ, Maths.Turn(side)) * (presses + Before), side);
        _wanderer.Host.Devices.Set(Key.W, true);
        _wanderer.Game.Until(() => Maths.Level(sinta.Body.Position - _wanderer.Player.Transform.Position).Length() < presses, 4.0);
        _wanderer.Game.Press(Key.E);
        _wanderer.Host.Devices.Set(Key.W, false);
        _wanderer.Game.Until(() => sinta.IsInteracting, 2.0);
        sinta.EndInteraction();
        _wanderer.Game.Until(() => Maths.Level(sinta.Body.Position - goal).Length() < 1f, 12.0);
    }

    /// <summary>She has just asked for something that stands beside her. Later she has no more time today, and says so without a page.</summary>
    [Fact]
    public void A_friend_with_nothing_to_choose_opens_no_page()
    {
        Begin("M06", "City", "soup", 19f);
        string said = "";
        _wanderer.Game.Service<Talks>().Said += line => said = line.Who;
        Assert.Equal("intan", Ask());

        _wanderer.Quests.GetQuest("M06")!.GetObjective("soup")!.Complete();
        _wanderer.Game.Service<TalkDays>().MarkInteractedTodayExternal("intan");
        _wanderer.Game.Seconds(3.0);
        Assert.Equal("intan", Ask());

        string Ask()
        {
            SocialNPC intan = _wanderer.Game.Service<NPCSpawner>().GetSpawnedNPC("intan")!.GetBelow<SocialNPC>(true)!;
            // From there the bowl stands beside her, not behind her.
            Vector3 before = intan.Body.Position - Vector3.UnitZ * 1.4f;
            Look(before, 0f);
            Assert.Equal(intan, Reach.Offered);
            said = "";
            _wanderer.Game.Press(Key.E);
            _wanderer.Game.Seconds(0.3);
            Assert.False(_wanderer.Host.World.Find<SocialInteractUI>(true) is { Object.IsActive: true }, "a page opens");
            return said;
        }
    }

    /// <summary>Joko shows him a list, and stands a few steps away afterwards, where he always stands: nobody turns his back on whom he has just talked to.</summary>
    [Fact]
    public void After_a_scene_he_looks_at_whoever_was_in_it()
    {
        _wanderer.Quests.ClearAllQuests();
        _wanderer.Game.CompleteQuests("M01", "M02");
        _wanderer.Game.The<TimeManager>().SetTime(8f);
        _wanderer.Game.Registry.LoadScene("School");
        _wanderer.Game.Seconds(0.5);
        _wanderer.Game.Until(() => !_wanderer.Game.Registry.IsLoading);
        _wanderer.Game.Seconds(1.0);
        Transform joko = _wanderer.Game.Service<NPCSpawner>().GetSpawnedNPC("joko")!.GetBelow<SocialNPC>(true)!.Body;
        Look(joko.Position + joko.Forward * 3f, joko.Yaw);
        DialogueTreeController talk = _wanderer.Game.Service<Talks>().Start("list");
        _wanderer.Game.Seconds(3.0);
        talk.Stop(true);
        _wanderer.Game.Seconds(1.5);
        Assert.InRange(Maths.Angle(_wanderer.Player.Transform.Forward, Maths.Level(joko.Position - _wanderer.Player.Transform.Position)), 0f, 20f);
    }

    /// <summary>What he has promised to show can wait while somebody looks for whoever has earned a cup.</summary>
    [Fact]
    public void A_friend_to_whom_something_is_held_out_says_whose_it_is_not()
    {
        Begin("M16", "Front_School", "cups", 9f);
        _wanderer.Game.Service<Meetings>().Agree("bimo", "bimo_step1");
        _wanderer.Game.Until(() => _wanderer.Host.World.Find<DayTransitionUI>() is not { IsShown: true });
        Hands hands = _wanderer.Game.Service<Hands>();
        DialogueNotices talks = _wanderer.Game.Service<DialogueNotices>();
        SocialNPC bimo = _wanderer.Game.Service<NPCSpawner>().GetSpawnedNPC("bimo")!.GetBelow<SocialNPC>(true)!;
        hands.Take("M16", "cup");
        string said = "";
        _wanderer.Game.Service<Talks>().Said += line => said = line.Who;
        Look(bimo.Body.Position + bimo.Body.Forward * 1.4f, bimo.Body.Yaw + 180f);
        Assert.Equal((bimo, true), (Reach.Offered, bimo.IsHandedTo));
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Until(() => said == "bimo");
        Assert.Equal((null, "cup"), (talks.Running, hands.Thing));

        hands.Give();
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Until(() => talks.Running != null);
    }

    /// <summary>Whoever presses twice in one go pays nobody with his own money, and whoever has none needn't wait.</summary>
    [Theory]
    [InlineData(100, 15)]
    [InlineData(10, 0)]
    public void Everybody_in_the_queue_gets_his_money_once(int own, int paid)
    {
        _wanderer.Game.Service<SaveSystemManager>().SetGameFlag("box_back", true);
        Begin("M02", "Front_School", "share", 8f);
        MoneyManager purse = _wanderer.Game.Service<MoneyManager>();
        purse.SetCurrency(CurrencyType.Gold, own);
        List<AskedSpot> queue = [];
        _wanderer.Host.World.FindAll(queue);
        Assert.Equal(6, queue.Count);
        queue.ForEach(static who => who.Asked!());
        queue.ForEach(static who => who.Asked!());
        Assert.Equal(paid, own - purse.Gold);
        QuestObjective step = _wanderer.Quests.GetQuest("M02")!.GetObjective("share")!;
        _wanderer.Game.Until(() => step.isCompleted, 6.0);
    }

    /// <summary>From a few metres off nobody knows what to look at: only before them he is left alone with finding out which are meant.</summary>
    [Fact]
    public void The_kite_shows_a_row_of_letters_until_he_stands_before_it()
    {
        Begin("M14", "Sma_3_Aula", "letters", 15f);
        AdditionalQuestSpawn letter = _wanderer.Quests.GetQuest("M14")!.additionalSpawns.Find(static spawn => spawn is { isOneOfMany: true, tiedToObjectiveId: "letters" })!;
        Vector3 lies = _wanderer.Game.Service<QuestPlaces>().Find(letter.near, letter.at)!.Value.Position;
        foreach ((float away, bool isShown) in ((float, bool)[])[(3.4f, true), (1.2f, false), (3.4f, false), (6f, true)])
        {
            _wanderer.Player.Teleport(lies - Vector3.UnitZ * away, Quaternion.Identity);
            _wanderer.Game.Seconds(1.5);
            Assert.Equal((away, isShown), (away, _wanderer.Kite.IsFlying));
        }
    }

    [Theory]
    [InlineData(-2.2f)]
    [InlineData(0f)]
    [InlineData(2.2f)]
    public void An_open_shop_answers_along_its_whole_front(float aside)
    {
        Begin("M06", "City_Central", "egg", 16f);
        TownPlaces.Door door = _wanderer.Game.Service<TownScenes>().Places.doors.Find(static door => door.scene == "Barber_Shop")!;
        Look(door.place + Vector3.Transform(new Vector3(aside, 0f, 1.1f), Maths.Turn(door.yaw)), door.yaw + 180f);
        Assert.Equal("Barber_Shop", Reach.Offered?.objName);
    }

    /// <summary>Whoever looks at it means it, and whoever has only just sat down came for no door.</summary>
    [Fact]
    public void His_motorcycle_comes_before_the_door_beside_it()
    {
        Begin("M06", "City_Central", "egg", 16f);
        TownPlaces.Door door = _wanderer.Game.Service<TownScenes>().Places.doors.Find(static door => door.scene == "Barber_Shop")!;
        _wanderer.Game.Service<SaveSystemManager>().SetGameFlag("motorcycle_owned_0", true);
        MotorcycleManager ride = _wanderer.Game.The<MotorcycleManager>();
        ride.Park(Before(1.5f), door.yaw + 180f);
        Look(Before(0f), door.yaw + 180f);
        Assert.Equal("Barber_Shop", Reach.Offered?.objName);
        Look(Before(0f), door.yaw + 90f);
        Assert.Equal("RIDE_GET_ON", Reach.Offered?.objName);

        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Seconds(2.0);
        Assert.Equal((true, "RIDE_GET_OFF"), (ride.IsMounted, Reach.Offered?.objName));
        _wanderer.Game.Press(Key.E);
        Assert.False(ride.IsMounted);

        Vector3 Before(float aside) => door.place + Vector3.Transform(new Vector3(aside, 0f, 1.1f), Maths.Turn(door.yaw));
    }

    private List<Teleport> FindDoors()
    {
        List<Teleport> doors = [];
        _wanderer.Host.World.FindAll(doors);
        return doors;
    }

    /// <summary>The stop beside the goal, with a bus that leaves for everybody.</summary>
    private Teleport FindBus()
    {
        Teleport bus = FindDoors().Where(static door => !door.hasBoard && door.IsActiveAndEnabled).MinBy(door => Vector3.Distance(door.Transform.Position, Goal))!;
        bus.questToUnlock = "";
        return bus;
    }

    /// <summary>With a guest's plate in his hand the key is his work's: the bus stop beside the tables waits, and he says so.</summary>
    [Fact]
    public void No_bus_leaves_with_a_guests_plate()
    {
        Begin("M15", "City_Central", "regulars", 13f);
        Teleport bus = FindBus();
        Hands hands = _wanderer.Game.Service<Hands>();
        hands.Take("M15", "something that nobody waits for");
        for (float yaw = 0f; yaw < 360f && Reach.Offered != bus; yaw += 45f)
        {
            Look(bus.MeantAt, yaw);
        }

        Assert.Equal(bus, Reach.Offered);
        hands.Take("M15", "plate");
        _wanderer.Game.Seconds(1.0);
        Assert.NotEqual(bus, Reach.Offered);
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Seconds(1.0);
        Assert.False(_wanderer.Game.Registry.IsLoading);
    }

    /// <summary>He has found it himself, in plain sight: no kite and no sign tells so, and the first press does it.</summary>
    [Fact]
    public void What_he_has_found_himself_needs_no_sign()
    {
        Begin("M03", "Front_School", "clapper", 8f);
        foreach (AdditionalQuestSpawn clue in _wanderer.Quests.GetQuest("M03")!.additionalSpawns.Where(static spawn => spawn.isClue))
        {
            _wanderer.Game.Service<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + clue.talk, true);
        }

        Vector3 door = _wanderer.Game.The<DoorWedge>().Transform.Position;
        Look(door + new Vector3(0f, 0.1f, 4f), 180f);
        Assert.Null(Reach.Offered);
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Until(() => _wanderer.Game.Service<DialogueNotices>().Running != null, 4.0);
    }

    /// <summary>The page in his hands is for the last scene of the night: until then he may buy and ride as always.</summary>
    [Theory]
    [InlineData("galih", false)]
    [InlineData("floor", true)]
    public void What_is_for_a_later_step_keeps_him_from_nothing(string step, bool isInGame)
    {
        _wanderer.Quests.ClearAllQuests();
        _wanderer.Quests.StartQuest("M19");
        foreach (QuestObjective earlier in _wanderer.Quests.GetQuest("M19")!.objectives.TakeWhile(one => one.objectiveId != step).ToArray())
        {
            earlier.Complete();
        }

        _wanderer.Game.The<TimeManager>().SetTime(22f);
        _wanderer.Game.Service<Hands>().Take("M19", "page");
        _wanderer.Game.Seconds(1.0);
        Assert.Equal(isInGame, _wanderer.Game.Service<QuestWorldSpawner>().IsInGame(_wanderer.Player.Transform.Position));
    }

    /// <summary>He has hammered the key at something that is over now. The bus that stands there too waits until he has stopped and seen it.</summary>
    [Fact]
    public void Nobody_is_carried_off_by_one_press_too_many()
    {
        Begin("M15", "City_Central", "regulars", 13f);
        Teleport bus = FindBus();
        _wanderer.Game.Service<Hands>().Take("M15", "something that nobody waits for");
        FaceIt();
        Reach.EndWork(FindDoors().MaxBy(door => Vector3.Distance(door.Transform.Position, bus.Transform.Position))!);
        for (int press = 0; press < 3; press++)
        {
            _wanderer.Game.Seconds(0.6);
            _wanderer.Game.Press(Key.E);
            Assert.NotEqual(bus, Reach.Offered);
        }

        _wanderer.Game.Seconds(1.0);
        Assert.False(_wanderer.Game.Registry.IsLoading);
        _wanderer.Game.Seconds(3.0);
        FaceIt();

        void FaceIt()
        {
            for (float yaw = 0f; yaw < 360f && Reach.Offered != bus; yaw += 45f)
            {
                Look(bus.MeantAt, yaw);
            }

            Assert.Equal(bus, Reach.Offered);
        }
    }

    /// <summary>A door with the kite on it opens for whoever stands a few steps before it, wherever his feet point: one looks at it.</summary>
    [Fact]
    public void The_way_out_answers_from_a_few_steps()
    {
        Begin("M06", "Mini_Market", "cases", 14f);
        _wanderer.Quests.GetQuest("M06")!.GetObjective("cases")!.Complete();
        _wanderer.Game.Seconds(3.0);
        Assert.True(_wanderer.Game.Service<QuestDirectionIndicatorService>().TryGetTarget(out Vector3 goal));
        goal.Y = _wanderer.Player.Transform.Position.Y;
        Vector3 inside = Maths.Normalize(Maths.Level(_wanderer.Player.Transform.Position - goal));
        List<string> silent = [];
        int tried = 0;
        foreach (float away in (float[])[1.4f, 2f, 2.6f])
        {
            foreach (float side in (float[])[-40f, 0f, 40f])
            {
                foreach (float feet in (float[])[0f, 90f, 180f, 270f])
                {
                    if (_wanderer.Host.Navigation.Nearest(goal + Vector3.Transform(inside, Maths.Turn(side)) * away, 0.5f, out Vector3 foot))
                    {
                        _wanderer.Player.Teleport(foot, Maths.Turn(Maths.Yaw(goal - foot) + feet));
                        _wanderer.Player.Get<PlayerCameraController>()!.SetYaw(Maths.Yaw(goal - foot));
                        _wanderer.Game.Seconds(1.0);

                        // A talk has put him there, before the picture that there was already.
                        _wanderer.Player.Teleport(foot + inside * 0.05f, Maths.Turn(Maths.Yaw(goal - foot) + feet));
                        _wanderer.Game.Seconds(0.7);
                        tried++;
                        if (Reach.Offered == null)
                        {
                            silent.Add($"{away} m before it, {side} degrees aside, feet turned by {feet}");
                        }
                    }
                }
            }
        }

        Assert.Equal([], silent);
        Assert.True(tried > 20, $"{tried}");
    }

    /// <summary>Pupils read the notices in the hall where the clerk stands: whoever is sent to her sees her.</summary>
    [Fact]
    public void Nobody_stands_before_whom_the_kite_hangs_over()
    {
        Begin("M03", "School", "clapper", 8f);
        _wanderer.Game.Seconds(3.0);
        Transform marked = _wanderer.Game.Service<QuestWorldSpawner>().Find("clerk")!.Transform;
        _wanderer.Player.Teleport(marked.Position + marked.Forward * 4f, Maths.Turn(marked.Yaw + 180f));
        _wanderer.Game.Service<QuestDirectionIndicatorService>().Claim(_wanderer.Player, "M03", "clapper", marked, QuestDirectionIndicatorService.Local + 1);
        _wanderer.Game.Seconds(3.0);
        List<PersonFigure> people = [];
        _wanderer.Host.World.FindAll(people);
        PersonFigure own = marked.Object.GetBelow<PersonFigure>()!;
        Assert.NotNull(own);
        Assert.Empty(people.Where(one => one != own && one.IsActiveAndEnabled && one.Object.GetAbove<PlayerManager>(true) == null && Vector3.Distance(one.Transform.Position, marked.Position) < 1.1f)
            .Select(static one => one.Person));
    }

    /// <summary>Hendra stands in that street every day, and takes up every challenge: not beside his own fight.</summary>
    [Fact]
    public void Nobody_looks_on_at_his_own_fight()
    {
        Begin("M09", "City_Central", "late_shift", 13f);
        List<PersonFigure> people = [];
        _wanderer.Host.World.FindAll(people);
        Assert.Single(people, static one => one is { Person: "hendra", IsActiveAndEnabled: true });
    }

    /// <summary>Two men wait beside the bread for whoever carries it, and have nothing to say to anybody else.</summary>
    [Theory]
    [InlineData(0f)]
    [InlineData(90f)]
    [InlineData(180f)]
    [InlineData(270f)]
    public void The_tray_is_taken_before_anybody_can_have_it(float from)
    {
        Begin("M15", "City_Central", "load", 14f);
        Vector3 away = Vector3.Transform(Vector3.UnitZ, Maths.Turn(from)) * 1.3f;
        Look((Goal + away) with { Y = Goal.Y - 0.84f }, from + 180f);
        Assert.Equal("TAKE_BREADTRAY", Reach.Offered?.objName);
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Seconds(1.0);
        Assert.Equal("breadtray", _wanderer.Game.Service<Hands>().Thing);
        if (Reach.Offered == null)
        {
            // From there they stand outside the picture.
            Look(_wanderer.Player.Transform.Position, from);
        }

        Assert.True(Reach.Offered is { IsHandedTo: true });
    }

    /// <summary>The kite leads to the shop; the book in it he finds by the prices, for a while, and no door throws him out of his search.</summary>
    [Fact]
    public void What_is_to_be_found_is_not_pointed_at()
    {
        Begin("M15", "Money_Maker_Hq", "book", 14f);
        QuestDirectionIndicatorService kite = _wanderer.Game.Service<QuestDirectionIndicatorService>();
        Assert.False(kite.TryGetTarget(out _));
        Vector3 book = Goal;
        Look(book + new Vector3(-1.7f, 0f, 2.2f), 190f);
        Assert.NotEqual(InteractionType.TELEPORT, Reach.Offered?.interactionType);
        _wanderer.Game.Seconds(32.0);
        Assert.True(kite.TryGetTarget(out Vector3 shown));
        Assert.InRange(Vector3.Distance(shown, book), 0f, 1f);
    }

    /// <summary>Which ticket proves a guard wrong is for the player to find. The kite shows him the queue, and leads back with that one and with no other.</summary>
    [Fact]
    public void No_kite_hangs_over_a_proof_that_proves_nothing()
    {
        Begin("M02", "Front_School", "proofs", 8f);
        QuestDirectionIndicatorService kite = _wanderer.Game.Service<QuestDirectionIndicatorService>();
        Ask("ipul");
        Assert.True(kite.TryGetTarget(out Vector3 shown));
        Assert.InRange(Vector3.Distance(shown, SpotOf("pupil3").Transform.Position), 1f, 3f);
        Ask("customer");
        Assert.False(kite.TryGetTarget(out _));
        Ask("girl");
        Assert.True(kite.TryGetTarget(out shown));
        Assert.InRange(Vector3.Distance(shown, SpotOf("ipul").Transform.Position), 0f, 1f);

        void Ask(string who)
        {
            SpotOf(who).Asked!();
            _wanderer.Game.Seconds(1.0);
        }

        AskedSpot SpotOf(string who)
        {
            List<AskedSpot> all = [];
            _wanderer.Host.World.FindAll(all);
            return all.Single(spot => spot.Name == "Ask " + who);
        }
    }

    /// <summary>
    /// Whoever stands right before him, or a little aside, answers for himself and at once, whatever else lies farther off and whoever
    /// is just speaking; and when he is asked again, he says something else.
    /// </summary>
    [Theory]
    [InlineData("M02", "Front_School", "girl", "ipul", 0f, "ipul")]
    [InlineData("M02", "Front_School", "girl", "wawan", 45f, "wawan")]
    [InlineData("M03", "School", "clapper", "townsfolk20", 0f, "pupil")]
    [InlineData("M03", "Sportsroom", "clapper", "bayu", 0f, "boxer")]
    public void Whoever_stands_before_him_is_who_answers(string quest, string scene, string wanted, string body, float aside, string who)
    {
        Begin(quest, scene, wanted, 8f);
        List<PersonFigure> people = [];
        _wanderer.Host.World.FindAll(people);
        Transform person = people.Single(one => one.Person == body && one.IsActiveAndEnabled).Transform;
        Look(person.Position + person.Forward, person.Yaw + 180f + aside);
        Assert.Null(Reach.Offered);
        Talks talks = _wanderer.Game.Service<Talks>();
        CallsUI calls = _wanderer.Game.The<CallsUI>();
        calls.FallSilent();
        talks.Say("gatequeue", "one");
        _wanderer.Game.Seconds(0.2);
        string story = calls.text!.Text;
        HashSet<string> answers = [];
        for (int i = 0; i < 2; i++)
        {
            string said = "";
            void Hear(TalkRow line) => said = line.Who;
            talks.Said += Hear;
            _wanderer.Game.Press(Key.E);
            _wanderer.Game.Seconds(0.1);
            talks.Said -= Hear;
            Assert.Equal(who, said);
            Assert.NotEqual(story, calls.text.Text);
            Assert.True(answers.Add(calls.text.Text), calls.text.Text);
            _wanderer.Game.Seconds(0.8);
        }

        _wanderer.Game.Until(() => calls.text.Text == story, 8.0);
    }

    /// <summary>A scene is just over, and the way out has its sign already: then it takes him there.</summary>
    [Fact]
    public void A_sign_right_after_a_talk_does_what_it_says()
    {
        Begin("M03", "School", "clapper", 8f);
        List<Teleport> doors = [];
        _wanderer.Host.World.FindAll(doors);
        Vector3 there = doors.First(static door => door.objName == "Front_School").Transform.Position with { Y = 0f };
        Assert.True(_wanderer.Host.Navigation.Nearest(there + new Vector3(3.2f, 0f, 3.2f), 1f, out Vector3 foot));
        Look(foot, Maths.Yaw(there - foot));
        _wanderer.Game.Service<DialogueNotices>().NotifyFinished();
        _wanderer.Game.Until(() => Reach.Offered == null);
        _wanderer.Game.Until(() => Reach.Offered is Teleport);
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Until(() => _wanderer.Game.Registry.IsLoading, 2.0);
    }

    /// <summary>Whoever stops before the gate, though the kite leads elsewhere, sees what it is and goes out with the first press.</summary>
    [Fact]
    public void A_gate_a_few_steps_ahead_has_its_sign()
    {
        const float Away = 2.9f;
        Begin("M03", "Front_School", "clapper", 8f);
        List<Teleport> doors = [];
        _wanderer.Host.World.FindAll(doors);
        Vector3 gate = doors.First(static door => door.TargetScene?.sceneName == "City").Transform.Position;
        Assert.True(_wanderer.Host.Navigation.Nearest(gate + Vector3.UnitZ * Away, 2f, out Vector3 foot));
        Look(foot, Maths.Yaw(gate - foot));
        _wanderer.Game.Until(() => Reach.Offered is Teleport, 1.0);
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Until(() => _wanderer.Game.Registry.IsLoading, 4.0);
    }

    /// <summary>With a full bucket in his hand the key takes it to the tub, and not to a friend's page.</summary>
    [Fact]
    public void A_full_bucket_comes_before_a_chat()
    {
        Begin("M05", "City", "water", 16f);
        WaterPump pump = _wanderer.Game.The<WaterPump>();
        _wanderer.Player.Teleport(pump.Transform.Position + pump.Transform.Right, pump.Transform.Rotation);
        for (int stroke = 0; stroke < 8 && pump.Bucket is not { IsCarried: true }; stroke++)
        {
            pump.OnKey();
            _wanderer.Game.Seconds(0.8);
        }

        Vector3 tub = pump.tub!.Transform.Position;
        float side = Enumerable.Range(0, 12).Select(static i => i * 30f).First(side => IsFree(tub, side, 4f));
        Assert.True(_wanderer.Host.Navigation.Nearest(tub - Vector3.Transform(Vector3.UnitZ, Maths.Turn(side)) * 4f, 0.5f, out Vector3 foot));
        Look(foot, side);
        List<Interactable> people = [];
        _wanderer.Host.World.FindAll(people);
        Transform companion = people.First(static one => one is AllyInteractable or SocialNPC && one.IsActiveAndEnabled).Transform;
        companion.Position = foot + Vector3.Transform(new Vector3(0.7f, 0f, 0.6f), Maths.Turn(side));
        _wanderer.Game.Seconds(0.5);
        Assert.Null(Reach.Offered);
        float before = pump.Poured;
        _wanderer.Game.Press(Key.E);
        _wanderer.Game.Until(() => pump.Poured > before, 4.0);
    }

    /// <summary>He speaks of what he looks at, and not of what hangs at his back.</summary>
    [Theory]
    [InlineData(0f, "high_score")]
    [InlineData(150f, "payday")]
    public void What_he_looks_at_is_meant(float turned, string meant)
    {
        _wanderer.Game.Registry.LoadScene("Dingdong");
        _wanderer.Game.Seconds(0.5);
        _wanderer.Game.Until(() => !_wanderer.Game.Registry.IsLoading);
        List<SightInteractable> sights = [];
        _wanderer.Host.World.FindAll(sights);
        Transform board = sights.Single(static sight => sight.what == "high_score").Transform;
        Look(board.Position + new Vector3(-0.3f, 0f, 0f), board.Yaw + turned);
        Assert.Equal(meant, (Reach.Offered as SightInteractable)?.what);
    }

    /// <summary>Right after the sign has changed the key still does what he has read, so the new one isn't shown yet; and what was offered behind a hidden display has its sign with that.</summary>
    [Fact]
    public void The_key_does_what_the_sign_says()
    {
        const float Aside = 45f;
        string done = "";
        Begin("M03", "School", "clapper", 8f);
        Transform player = _wanderer.Player.Transform;
        float yaw = player.Yaw;
        foreach ((string name, float turn) in new[] { ("left", -Aside), ("right", Aside) })
        {
            Interactable.Place<Spot>(_wanderer.Host.World.Persistent, name, player.Position, yaw + turn, spot => (spot.objName, spot.Done) = (name, () => done = name));
        }

        InteractableUI sign = _wanderer.Game.The<UIManager>().interactableUI!;
        Turn(-Aside);
        _wanderer.Game.Seconds(2.0);
        Assert.Equal(("left", true, false), (Reach.Offered?.objName, sign.Object.IsActive, sign.IsHeldBack));
        Turn(Aside);
        _wanderer.Game.Until(() => Reach.Offered?.objName == "right", 1.0);
        Assert.True(sign.IsHeldBack);
        _wanderer.Game.Press(Key.E);
        Assert.Equal("left", done);
        _wanderer.Game.Seconds(1.0);
        Assert.False(sign.IsHeldBack);
        _wanderer.Game.Press(Key.E);
        Assert.Equal("right", done);

        _wanderer.Game.Screens.ShowPlayerHUD(false);
        Turn(-Aside);
        _wanderer.Game.Until(() => Reach.Offered?.objName == "left", 1.0);
        sign.Object.SetActive(false);
        _wanderer.Game.Screens.ShowPlayerHUD(true);
        Assert.True(sign.Object.IsActive);

        void Turn(float by)
        {
            _wanderer.Player.Teleport(player.Position, Maths.Turn(yaw + by));
            _wanderer.Player.LookAhead();
        }
    }

    private sealed class Spot : Interactable
    {
        public Action? Done;

        internal override Vector3 LookedAt => Transform.Position + Transform.Forward;

        internal override bool ComesFirst => true;

        protected override bool Act()
        {
            Done?.Invoke();
            return true;
        }
    }

    private PlacesInReach Reach => _wanderer.Game.Service<PlacesInReach>();

    private Vector3 Goal => _wanderer.Game.Service<QuestDirectionIndicatorService>().ActiveGoal ?? throw new InvalidOperationException("the kite leads nowhere here");

    private void Look(Vector3 from, float yaw)
    {
        _wanderer.Player.Teleport(from, Maths.Turn(yaw));
        _wanderer.Player.LookAhead();
        _wanderer.Game.Seconds(0.7);
    }

    /// <summary>Five signs from memory are a riddle for a moment, and not for an afternoon.</summary>
    [Fact]
    public void Whoever_has_forgotten_where_the_horse_goes_sees_its_marks_again()
    {
        Begin("S02", "City", "horse", 10f);
        Marks court = _wanderer.Game.The<Marks>();
        _wanderer.Game.Until(() => court.Wanted >= 0);

        // The second round begins where the first ends.
        for (int step = 0; step < court.marks.Count; step++)
        {
            Assert.True(court.marks[0].ActiveSelf);
            _wanderer.Player.Teleport(court.marks[court.Wanted].Transform.Position, _wanderer.Player.Transform.Rotation);
            _wanderer.Game.Seconds(0.5);
        }

        Assert.False(court.marks[0].ActiveSelf);
        _wanderer.Game.Seconds(15.0);
        Assert.True(court.marks[0].ActiveSelf);
    }

    private void Begin(string id, string scene, string wanted, float hour)
    {
        _wanderer.Quests.ClearAllQuests();
        _wanderer.Game.CompleteQuests([.. ((string[])["M01", "M02", "M03", "M04", "M05"]).TakeWhile(done => done != id)]);
        _wanderer.Quests.StartQuest(id);
        _wanderer.Game.The<TimeManager>().SetTime(hour);
        RuntimeQuest quest = _wanderer.Quests.GetQuest(id)!;
        foreach (QuestObjective step in quest.objectives.TakeWhile(step => step.objectiveId != wanted).ToArray())
        {
            step.Complete();
        }

        if (_wanderer.Game.Registry.CurrentScene!.sceneName != scene)
        {
            _wanderer.Game.Registry.LoadScene(scene);
            _wanderer.Game.Seconds(0.5);
            _wanderer.Game.Until(() => !_wanderer.Game.Registry.IsLoading);
        }

        AdditionalQuestSpawn goal = quest.GetSpawnOf(wanted)!;
        _wanderer.Player.Teleport(_wanderer.Game.Service<QuestPlaces>().Find(goal.near, goal.at)!.Value.Position + new Vector3(0f, 0.1f, 3f), Maths.Turn(180f));
        _wanderer.Game.Seconds(2.5);
        if (_wanderer.Host.World.Find<DayTransitionUI>()?.PutAway() == true)
        {
            _wanderer.Game.Seconds(0.5);
        }
    }
}
