/*
 * Plays quests M18 and S04 in an open game and checks how long the things and people that a step
 * brings remain. Each test clears the running quests, starts its own, finishes steps by id or
 * directly, lets frames or seconds pass, and then looks at what QuestWorldSpawner holds for the
 * quest. Where an object may go only unseen, the player is moved and turned first, since his view
 * decides when it disappears.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Animation.Animals;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Walking;
using Corvane.Game.Quests.World;
using Corvane.Play;

namespace Corvane.Game.Tests.Quests;

/// <summary>What a step brings goes with it, unless it stays for later ones; either can be seen at once.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class StayingTests
{
    [Fact]
    public void A_thing_stands_where_a_step_has_left_it_until_the_step_that_the_quest_names()
    {
        using var game = new OpenGame();
        game.InTheStreet();
        QuestManager quests = game.Service<QuestManager>();
        quests.ClearAllQuests();
        QuestSO quest = game.Host.Assets.Get<QuestSO>("quests/story/M18")!;
        // Two lamps of the same step: the first names no later step and goes with "nanda", the
        // second stays until "cart". The counts therefore run 2, 1, 1, 0.
        quest.additionalSpawns = [Lamp(2f, ""), Lamp(6f, "cart")];
        quests.StartQuest("M18");
        Assert.Equal(2, Standing());
        quests.SetObjectiveCompleted("M18", "nanda");
        Assert.Equal(1, Standing());
        // A step between the two that the second lamp doesn't name, so the lamp has to outlast it.
        quests.SetObjectiveCompleted("M18", "list");
        Assert.Equal(1, Standing());
        quests.SetObjectiveCompleted("M18", "cart");
        Assert.Equal(0, Standing());
        Assert.Empty(game.Errors);

        static AdditionalQuestSpawn Lamp(float aside, string until) => new()
        {
            questObject = new AssetKey<Template>("quests/world/squarelamp"), near = "beringin", at = new Vector3(aside, 0f, 0f), isOnTheWay = true, tiedToObjectiveId = "nanda", staysUntil = until,
        };

        int Standing()
        {
            // The spawner needs frames to catch up with a changed step; counting at once would
            // show the state before.
            game.Frames(2);
            return game.Service<QuestWorldSpawner>().ObjectsOf("M18").Count();
        }
    }

    /// <summary>Who stands beside whom is the riddle: nobody vanishes from where he was put, also not for whoever goes on another day.</summary>
    [Fact]
    public void Whoever_was_brought_to_his_lamp_stays_under_it_until_all_stand_right()
    {
        using var game = new OpenGame();
        game.InTheStreet();
        QuestManager quests = game.Service<QuestManager>();
        QuestWorldSpawner spawner = game.Service<QuestWorldSpawner>();
        PlayerManager player = game.The<PlayerManager>();
        quests.ClearAllQuests();
        quests.StartQuest("M18");
        // Finishes all steps before "posts" directly. They are copied into an array first, so that
        // finishing them can't disturb the walk through the list.
        foreach (QuestObjective earlier in quests.GetQuest("M18")!.objectives.TakeWhile(static step => step.objectiveId != "posts").ToArray())
        {
            earlier.Complete();
        }

        game.Until(() => spawner.Find("dimas") != null);
        ComesAlong dimas = spawner.Find("dimas")!.Get<ComesAlong>()!;
        Vector3 lamp = game.Service<QuestPlaces>().Find("beringin", dimas.beside)!.Value.Position;
        // The first key press makes him come along. The second, with both of them at the lamp that
        // beside names, leaves him there and counts one towards "posts".
        Assert.True(dimas.OnKey());
        player.Teleport(lamp, Quaternion.Identity);
        dimas.Transform.Position = lamp + Vector3.UnitX;
        Assert.True(dimas.OnKey());
        Assert.Equal(1, quests.GetQuest("M18")!.GetObjective("posts")!.current);

        // Thirty metres off and turned away from the lamp: just the situation in which something
        // left behind could be cleared away unseen.
        player.Teleport(lamp - Vector3.UnitZ * 30f, Maths.Turn(180f));
        player.LookAhead(true, true);
        game.Seconds(2.0);
        Assert.InRange(Vector3.Distance(lamp, spawner.Find("dimas")!.Transform.Position), 0f, 2f);

        // After the release he is looked up by name again, since the object held in dimas may no
        // longer be the one that stands there. The place and the count must both have survived.
        spawner.Release("dimas");
        game.Seconds(1.0);
        Assert.InRange(Vector3.Distance(lamp, spawner.Find("dimas")!.Transform.Position), 0f, 2f);
        Assert.Equal(1, quests.GetQuest("M18")!.GetObjective("posts")!.current);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void A_table_is_cleared_away_once_nobody_looks_at_it()
    {
        using var game = new OpenGame();
        game.InTheStreet();
        QuestManager quests = game.Service<QuestManager>();
        quests.ClearAllQuests();
        QuestSO quest = game.Host.Assets.Get<QuestSO>("quests/story/M18")!;
        quest.additionalSpawns = [new() { questObject = new AssetKey<Template>("quests/world/shirttable"), near = "beringin", at = new Vector3(3f, 0f, 6f), isOnTheWay = true, tiedToObjectiveId = "nanda" }];
        quests.StartQuest("M18");
        game.Frames(2);
        SceneObject table = Assert.Single(game.Service<QuestWorldSpawner>().ObjectsOf("M18"));
        PlayerManager player = game.The<PlayerManager>();
        // Three metres in front of the table and facing it, so that it is in view when its step
        // ends.
        player.Teleport(table.Transform.Position - Vector3.UnitZ * 3f, Quaternion.Identity);
        player.LookAhead(true, true);
        game.Seconds(1.0);

        quests.SetObjectiveCompleted("M18", "nanda");
        game.Seconds(1.0);
        // While it is seen the table stays in the world, but it no longer belongs to the quest and
        // its QuestThing is switched off, so only its looks remain.
        Assert.True(table.IsAlive());
        Assert.Empty(game.Service<QuestWorldSpawner>().ObjectsOf("M18"));
        Assert.False(table.Get<QuestThing>()!.IsActiveAndEnabled);

        // Fourteen metres away with his back to it: now it may go, and after a moment it has to be
        // gone.
        player.Teleport(table.Transform.Position - Vector3.UnitZ * 14f, Maths.Turn(180f));
        player.LookAhead(true, true);
        game.Seconds(1.5);
        Assert.False(table.IsAlive());
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void The_goat_that_has_come_along_is_the_one_that_waits_at_the_door()
    {
        using var game = new OpenGame();
        game.InTheStreet();
        QuestManager quests = game.Service<QuestManager>();
        QuestWorldSpawner spawner = game.Service<QuestWorldSpawner>();
        quests.ClearAllQuests();
        quests.StartQuest("S04");
        // Finishes the steps up to "wall", so that the goat of the way home is there while "home"
        // is still open.
        foreach (string step in (string[])["pakmamat", "bites", "paws", "stray", "fetch", "thieves", "wall"])
        {
            quests.SetObjectiveCompleted("S04", step);
        }

        game.Frames(2);
        SceneObject goat = Assert.Single(Goats());
        // The spawn of the following step, which brings a goat of its own to the door and so could
        // put a second one beside the first.
        AdditionalQuestSpawn next = quests.GetQuest("S04")!.additionalSpawns.Find(static spawn => spawn.tiedToObjectiveId == "knock" && spawn.questObject == new AssetKey<Template>("quests/world/goat"))!;
        // Puts the goat about 1.4 m from the spot where the next one is due, as if it had walked
        // there with the player.
        goat.Transform.Position = game.Host.Services.Resolve<QuestPlaces>()!.Find(next.near, next.at, next.yaw)!.Value.Position + new Vector3(1f, 0f, 1f);
        game.Host.World.Find<PlayerManager>()!.Teleport(goat.Transform.Position + Vector3.UnitX * 2f, Quaternion.Identity);
        quests.SetObjectiveCompleted("S04", "home");
        game.Frames(2);
        // The very same object has to be taken over. A new goat in its place would also be a
        // single one, but would be seen to jump.
        Assert.Same(goat, Assert.Single(Goats()));

        // Looked up anew on each call, so the check after "home" sees the goats of that moment.
        IEnumerable<SceneObject> Goats() => spawner.ObjectsOf("S04").Where(static thing => thing.GetBelow<AnimalFigure>(true) is { Animal: "goat" });
    }
}
