/*
 * Checks what the player carries, whom it is for and where the kite leads him with it, and that
 * his view stays his own after a talk. Each test opens a game of its own. Two of them question
 * Hands directly, with quests built from their definitions and a distance given by the test, so
 * nobody has to walk. The longest one plays the serving of three glasses, with a visit to the main
 * menu and a reset of progress in between.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Interaction;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;
using Corvane.Game.UI.Menus;

namespace Corvane.Game.Tests.Quests;

public sealed class HandsTests
{
    /// <summary>After a talk the kite shows where the way goes on, and the player turns there himself.</summary>
    [Fact]
    public void After_a_talk_the_view_stays_in_the_players_hand()
    {
        using var wanderer = new FollowedKite();
        wanderer.Quests.OnCutsceneWatched("cs_bus");
        DialogueTreeController talk = wanderer.Game.Service<Talks>().Start("coldtea");
        wanderer.Game.Seconds(1.0);
        talk.Stop(true);
        wanderer.Game.Frames(2);
        // The direction runs from the kite's next point to him, so he is turned with his back to
        // where he should go, which the check for more than 90 degrees confirms.
        wanderer.Player.Teleport(wanderer.Player.Transform.Position, Maths.Turn(Maths.Yaw(wanderer.Player.Transform.Position - wanderer.Kite.Next)));
        wanderer.Player.LookAhead();
        wanderer.Game.Frames(2);
        float aside = Aside();
        Assert.True(aside > 90f);
        wanderer.Game.Seconds(2.5);
        // A view that turned to the kite by itself would lose far more than 5 degrees in these 2.5
        // seconds.
        Assert.InRange(Aside(), aside - 5f, aside + 5f);
        Assert.True(wanderer.Kite.arrow!.Object.IsActive);

        float Aside() => Maths.Angle(Maths.Level(wanderer.Host.Cameras.Main!.View.Forward), Maths.Level(wanderer.Kite.Next - wanderer.Player.Transform.Position));
    }

    /// <summary>
    /// Wherever several guests want something each: what is to be fetched is shown, whose it is he remembers himself, and who
    /// can't is told by whoever he tries, and shown the right one.
    /// </summary>
    [Fact]
    public void Nobody_is_left_alone_with_a_bowl_for_longer_than_it_takes_to_remember()
    {
        using var game = new FollowedKite();
        Hands hands = game.Game.Service<Hands>();
        Talks talks = game.Game.Service<Talks>();
        List<string> errands = [], silent = [];
        // The distance to whatever Hands asks about. The local functions read it anew at each
        // question, so lowering it is the same as walking nearer.
        float away = 9f;
        foreach (QuestSO? definition in game.Host.Assets.Get<QuestDatabaseSO>("MainQuestDatabase")!.AllQuests)
        {
            RuntimeQuest quest = RuntimeQuest.FromDefinition(definition!, game.Host.Texts);
            foreach (QuestObjective step in quest.objectives)
            {
                AdditionalQuestSpawn[] guests = [.. quest.additionalSpawns.Where(spawn => spawn.tiedToObjectiveId == step.objectiveId && spawn is { IsGoal: true, IsToTake: false, person.Length: > 0, wants.Length: > 0 })];
                // With fewer than two guests nothing can be brought to the wrong one.
                if (guests.Length < 2)
                {
                    continue;
                }

                errands.Add($"{quest.questId} {step.objectiveId}");
                // As if all orders had been heard, so that the goal is no longer a guest but
                // something to fetch.
                step.Heard = guests.Length;
                Assert.True(Goal()!.IsToTake, $"{errands[^1]}: nobody sees what to fetch");
                foreach (AdditionalQuestSpawn guest in guests)
                {
                    hands.Take(quest.questId, guest.wants);
                    // Taking the thing doesn't begin the remembering. Hearing the guest does, and
                    // only in a step that has orders.
                    Assert.False(IsRemembering(), $"{guest.call}: nobody has heard him");
                    hands.Hear(quest.questId, guest);
                    Assert.Equal(step.HasOrders, IsRemembering());
                    // Only the first guest of the first step is waited for in full; for the others
                    // a mistake ends the remembering at once, which spares the test much play.
                    if (errands.Count == 1 && guest == guests[0])
                    {
                        game.Game.Seconds(5.0);
                        // Coming nearer, from 9 to 8, gives him more time: he still remembers
                        // after 5 and 5 seconds, and no longer 2.5 seconds later. Hands learns the
                        // new distance only through the question that follows.
                        away -= 1f;
                        Assert.True(IsRemembering());
                        game.Game.Seconds(5.0);
                        Assert.True(IsRemembering(), "he has just gone to somebody");
                        game.Game.Seconds(2.5);
                    }
                    else
                    {
                        hands.Mistake();
                    }

                    Assert.False(IsRemembering());
                    // Once the guest is shown, coming nearer must not begin the remembering again,
                    // or the goal would vanish while he walks to it.
                    away -= 1f;
                    Assert.False(IsRemembering(), "what he was shown is hidden again");
                    Assert.Equal(guest, Goal());
                    // Each other guest needs lines for being brought this thing. A call has two
                    // parts around a slash: for "a/b" and a wanted "tea", the lines of "a" are
                    // searched for "b_wrong_tea".
                    silent.AddRange(guests.Where(other => other != guest && other.call.Split('/') is var call && !talks.LinesOf(call[0], $"{call[1]}_wrong_{guest.wants}").Any()).Select(other => $"{other.call} {guest.wants}"));
                }

                // Clears his hands, as the next step begins by expecting a goal that is still to
                // be taken.
                hands.Take("", "");

                AdditionalQuestSpawn? Goal() => hands.GoalOf(quest, step, _ => away);

                bool IsRemembering() => hands.IsRemembering(quest, step, _ => away);
            }
        }

        // The order is that of the database and of the steps in each quest. A further step with
        // two or more such guests has to be added here.
        Assert.Equal(["M01 serve", "M06 lunch", "M12 jobs", "M15 rush", "M15 regulars", "M16 cups"], errands);
        Assert.Equal([], silent);
    }

    /// <summary>Whoever has dropped it knows for whom it was: he is led to the next one, and not to the guest with empty hands.</summary>
    [Theory]
    [InlineData("M16", "cake")]
    [InlineData("S02", "tea")]
    [InlineData("S10", "bondan")]
    public void What_is_spilt_is_fetched_again(string id, string name)
    {
        using var game = new FollowedKite();
        Hands hands = game.Game.Service<Hands>();
        RuntimeQuest quest = RuntimeQuest.FromDefinition(game.Quests.questDatabase!.AllQuests.Concat(game.Quests.sideQuestDatabase!.AllQuests).First(quest => quest!.questId == id)!, game.Host.Texts);
        QuestObjective step = quest.GetObjective(name)!;
        AdditionalQuestSpawn next = hands.GoalOf(quest, step, static _ => 9f)!;
        Assert.True(next.IsToTake);
        // With the thing in his hands, the goal has to change from something to take to somebody
        // who wants just that.
        hands.Take(id, next.gives);
        Assert.Equal(next.gives, hands.GoalOf(quest, step, static _ => 9f)!.wants);
    }

    /// <summary>Three glasses for three guests. Another evening leaves the glass in his hands, and a defeat takes back none that is served.</summary>
    [Fact]
    public void What_is_carried_reaches_whoever_wants_it_whatever_comes_between()
    {
        using var wanderer = new FollowedKite();
        Hands hands = wanderer.Game.Service<Hands>();
        ComeToTheGlasses();
        string orders = Serving().description;
        Assert.True(wanderer.Go(() => Serving().Heard == 1, 60.0), "he hears no order");
        // Progress counts the orders while they are being heard, so one of three reads 1/3. The
        // description is still the old one here, and another once all three are heard.
        Assert.Equal((orders, "1/3"), (Serving().description, Serving().GetProgressText(wanderer.Host.Texts)));
        Assert.True(wanderer.Go(() => hands.Thing.Length > 0, 120.0), "he takes no glass");
        Assert.True(wanderer.Go(() => Serving().Heard == 3, 60.0), $"he hears only {Serving().Heard} orders");
        Assert.NotEqual(orders, Serving().description);
        string glass = hands.Thing;

        // Somebody waits for it: nobody reads that he has taken the wrong one, until he has had the time to go, and looks for another.
        Assert.DoesNotContain(wanderer.Host.Texts.Get("TAKE_INSTEAD", values: [""]), OfferedFrom(0f), StringComparison.Ordinal);
        wanderer.Game.Seconds(3.0);
        // Turned by 180 degrees he has his back to the table. Even after the wait he isn't told
        // there to change the glass, and no offer at all is fine too.
        Assert.DoesNotContain(wanderer.Host.Texts.Get("TAKE_INSTEAD", values: [""]), OfferedFrom(0f, 180f) ?? "", StringComparison.Ordinal);
        Assert.EndsWith(wanderer.Host.Texts.Get("TAKE_INSTEAD", values: [""]), OfferedFrom(0f));
        wanderer.Game.Registry.ReturnToMainMenu();
        // The menu has to be there and the loading over before he goes back into the street, where
        // the same glass must still be in his hands.
        wanderer.Game.Until(() => wanderer.Host.World.Find<MainMenuUI>() != null && !wanderer.Game.Registry.IsLoading);
        wanderer.Game.InTheStreet();
        Assert.Equal(glass, hands.Thing);
        Assert.True(wanderer.Go(IsServed, 120.0), $"nobody takes the {glass}");
        Assert.Equal("", hands.Thing);
        Assert.True(hands.WasGiven("M01", glass));

        // The reset must leave the served glass given and the count at 1, or that guest would have
        // to be served twice.
        wanderer.Quests.ResetAllActiveQuestProgress();
        Assert.True(hands.WasGiven("M01", glass));
        Assert.Equal(1, Serving().current);
        Assert.True(wanderer.Go(() => Serving().current == 2, 120.0), "the second glass finds no guest");
        // Lists the sides that fail, so the message names them. Where nothing is offered the
        // comparison gives null, which isn't true, so that side is listed as well.
        Assert.Equal([], new[] { 0f, 90f, 180f, 270f }.Where(side => OfferedFrom(side)?.StartsWith("TAKE_", StringComparison.Ordinal) != true));
        Assert.True(wanderer.Go(() => Serving().isCompleted, 240.0), $"{Serving().current} glasses found their guests; in his hands: '{hands.Thing}'; he stands at {wanderer.Player.Transform.Position}, the kite is at {wanderer.Kite.Next}, {wanderer.Kite.Distance} m");

        QuestObjective Serving() => wanderer.Quests.GetQuest("M01")!.GetObjective("serve")!;

        // On his way he may change it for another one.
        bool IsServed()
        {
            // Thing is empty as soon as the glass is handed over, so the last one seen is kept for
            // the checks after it.
            glass = hands.Thing.Length > 0 ? hands.Thing : glass;
            return Serving().current == 1;
        }

        // Whoever stands anywhere round the table and looks at it is offered a glass, and the last one from its other end too.
        string? OfferedFrom(float side, float turned = 0f)
        {
            // The middle of all glasses on offer, or the glass itself when one is left. At least
            // one must be on offer, since the sum is divided by their count.
            Vector3 table = hands.Offered.Aggregate(Vector3.Zero, static (sum, glass) => sum + glass.LookedAt) / hands.Offered.Count;
            // He is put 1.2 away from the middle, against the direction of the side, so that
            // turning him by that same side makes him face the table.
            Vector3 place = table - (Vector3.Transform(Vector3.UnitZ, Maths.Turn(side)) * 1.2f);
            Assert.True(wanderer.Host.Navigation.Nearest(place with { Y = wanderer.Player.Transform.Position.Y }, 0.5f, out Vector3 foot));
            (Vector3 before, Quaternion turn) = (wanderer.Player.Transform.Position, wanderer.Player.Transform.Rotation);
            wanderer.Player.Teleport(foot, Maths.Turn(side + turned));
            wanderer.Game.Seconds(0.6);
            string? offered = wanderer.Game.Service<PlacesInReach>().Offered?.objName;
            // Put back where he was, so that asking doesn't change the way he still has to go.
            wanderer.Player.Teleport(before, turn);
            return offered;
        }

        void ComeToTheGlasses()
        {
            foreach (string step in (string[])["bus", "butini", "orange", "intan"])
            {
                wanderer.Quests.SetObjectiveCompleted("M01", step);
            }
        }
    }
}
