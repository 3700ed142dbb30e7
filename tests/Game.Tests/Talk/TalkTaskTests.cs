/*
 * Plays rows of talk commands in a running game and checks what they leave behind in quests,
 * flags, money, friendships, bodies and the clock. Most tests hand their rows to Run, which reads
 * them as a script, builds a DialogueTree from it and starts that on a new controller. The end
 * comes back through a callback into _end, which is null until then. Run asks for no frames
 * itself, so what is asserted right after it was done by the start alone; later results need
 * Frames, Seconds or Until first. xUnit makes a new instance for each case, so no game is shared
 * between them.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Navigation;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Friends;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things.Clothes;
using Corvane.Play;

namespace Corvane.Game.Tests.Talk;

/// <summary>What lines of a talk call, run in the real game.</summary>
public sealed class TalkTaskTests : IDisposable
{
    private readonly OpenGame _game = new OpenGame().InTheStreet();
    /// <summary>
    /// Null while the talk still runs, then the success it ended with. Assert.True and Assert.False
    /// both fail on null, so they also prove that there was an end.
    /// </summary>
    private bool? _end;

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// The rows wait for two steps one after the other, and the test completes the quest's steps in
    /// two groups to look at the talk between them.
    /// </summary>
    [Fact]
    public void Waiting_for_steps_gives_the_game_to_the_player_and_goes_on_after_the_last()
    {
        QuestManager quests = _game.Service<QuestManager>();
        quests.StartQuest("M02");
        DialogueTreeController talk = Run(
            """
            do WaitForObjectiveNode "questId": "M02", "objectiveId": "bondan", "autoResume": true
            do WaitForObjectiveNode "questId": "M02", "objectiveId": "cashbox", "autoResume": true
            do SetGameFlagNode "flagKey": "gone_on"
            do CompleteObjectiveNode "objectiveId": "share"
            do CompleteObjectiveNode "objectiveId": "in"
            """);
        // The first row has paused the talk already, and the lock on interaction must be gone, or
        // the player couldn't go and do the step.
        Assert.True(talk.IsPaused);
        Assert.False(_game.Registry.IsInteractionLocked);
        // Completing `bondan` answers the first wait, but the second row waits for `cashbox`, so
        // the talk is paused again.
        Array.ForEach(["girl", "bondan"], step => quests.SetObjectiveCompleted("M02", step));
        Assert.True(talk.IsPaused);
        Array.ForEach(["proofs", "total", "guards", "joko", "cashbox"], step => quests.SetObjectiveCompleted("M02", step));
        // Nobody calls Resume: with autoResume the talk goes on by itself, and two frames are
        // enough for it to reach the end.
        _game.Frames(2);
        Assert.True(_end);
        Assert.True(_game.Service<SaveSystemManager>().GetGameFlag("gone_on"));
        // The steps `share` and `in` are completed by the last two rows, which name no quest. That
        // M02 is completed shows that they counted for it.
        Assert.True(quests.IsQuestCompleted("M02"));
    }

    [Fact]
    public void Whoever_may_speak_has_a_body_that_is_made()
    {
        // The second word of each line in people.txt is taken as the name of a body. A line
        // without a space, even an empty one, would throw here.
        HashSet<string> made = [.. File.ReadLines(Path.Combine(ContentFolder.Find(), "people", "people.txt")).Select(static line => line.Split(' ')[1])];
        // An empty Body is let through; every other one must be among the names just read.
        Assert.DoesNotContain(_game.Service<Talks>().People.Values, who => who.Body.Length > 0 && !made.Contains(who.Body));
    }

    /// <summary>
    /// Checks the name twice: in a greeting that friends say to whoever is played, and in a line
    /// whose marks have to move with the longer name.
    /// </summary>
    [Fact]
    public void Whoever_is_played_in_the_heros_place_is_called_by_his_own_name()
    {
        CharacterManager characters = _game.Service<CharacterManager>();
        // Asks for the greetings anew at each call and joins the first text of each line, so it
        // shows the name that holds at that moment.
        string Hello() => string.Concat(_game.Service<FriendTalks>().GetGreetings("joko", "morning").Select(static line => line.Texts[0].Text));
        Assert.Contains("...And Arga.", Hello(), StringComparison.Ordinal);
        characters.SetQuestCharacterOverride(_game.Host.Assets.Get<CharacterBaseStats>("bimo"), default, isEverywhere: true);
        _game.Registry.RefreshPlayerCharacterInPlace();
        // The change of the played person may take some frames, so the second greeting is asked
        // for once the service reports bimo.
        _game.Until(() => _game.Service<IPlayerService>().IsPlayed("bimo"));
        Assert.Contains("...And Bimo.", Hello(), StringComparison.Ordinal);

        // Stresses, breaths and the cut stay at their words.
        SpokenText line = SpokenText.Read("*Arga!* | And *me*, Arga. || *Well?*").Rename("Arga", "Sinta");
        // The signs are gone from the text and both names are exchanged, the stressed one too.
        Assert.Equal("Sinta! And me, Sinta. Well?", line.Text);
        // Stresses are ranges in the finished text. `Sinta` is one letter longer than `Arga`, so a
        // range that hadn't moved along would cut out the wrong letters.
        Assert.Equal(["Sinta!", "me", "Well?"], line.Stresses.Select(word => line.Text[word]));
        // One name stands before the thought and two before the cut: `And me` moves from 6 to 7
        // and `Well?` from 20 to 22.
        Assert.Equal(("And me", "Well?"), (line.Text[line.Thoughts[0]..][..6], line.Text[line.Cut..]));
    }

    /// <summary>
    /// A condition that fails skips the row below it and the talk goes on with the next, so one run
    /// can try four conditions in a row.
    /// </summary>
    [Fact]
    public void Conditions_choose_the_way_and_variables_fill_fields()
    {
        // HasMoney is tried from both sides of a million: with less in hand `least` 1000000 fails
        // and `most` 999999 holds. `$quest` is looked up on the blackboard, which the second
        // argument fills before the start; the third starts M01 before that, so that IsQuestActive
        // finds it running.
        DialogueTreeController talk = Run(
            """
            if IsGameFlagSet "flagKey": "never"
            do SetGameFlagNode "flagKey": "wrong"
            if HasMoney "least": 1000000
            do SetGameFlagNode "flagKey": "wrong"
            if HasMoney "most": 999999
            do SetGameFlagNode "flagKey": "poor"
            if IsQuestActive "questId": "$quest"
            do SetGameFlagNode "flagKey": "right"
            do FinishNode "success": false
            """, tree => tree.Blackboard.Set("quest", "M01"), () => _game.Service<QuestManager>().StartQuest("M01"));
        Assert.False(talk.IsRunning);
        // This false comes from the FinishNode row. A talk that hadn't ended would leave null,
        // which fails here as well.
        Assert.False(_end);
        SaveSystemManager saves = _game.Service<SaveSystemManager>();
        Assert.Equal((false, true, true), (saves.GetGameFlag("wrong"), saves.GetGameFlag("poor"), saves.GetGameFlag("right")));
    }

    /// <summary>The last picture stands until what follows is there; only black and white say something themselves.</summary>
    [Theory]
    [InlineData("", true)]
    [InlineData(", \"goesOnInDark\": true", true)]
    [InlineData(", \"fadeColor\": \"#FFFFFF\"", false)]
    public void What_follows_begins_behind_the_last_picture(string how, bool begins)
    {
        // Each case adds its words behind the hold of 0.3, which is why they begin with a comma.
        // The flag `after` shows whether the second row has had its turn.
        FadeUI fade = _game.The<FadeUI>();
        Run($"""
            do FadeScreenAction "holdDuration": 0.3{how}
            do SetGameFlagNode "flagKey": "after"
            """);
        // Without further words the last picture is shown from the start; with goesOnInDark or a
        // colour of its own it is not.
        Assert.Equal(how.Length == 0, fade.lastPicture!.Object.ActiveSelf);
        // At 0.7 seconds the hold of 0.3 is over but the fade is not. That is the moment at which
        // the cases differ: the white one hasn't let the next row begin.
        _game.Seconds(0.7);
        Assert.Equal((true, begins), (fade.IsFading, _game.Service<SaveSystemManager>().GetGameFlag("after")));
    }

    /// <summary>Where hours pass, the picture tells the new one; minutes just pass.</summary>
    [Theory]
    [InlineData(14f, false)]
    [InlineData(17f, true)]
    public void No_clock_jumps_unseen(float until, bool isTold)
    {
        TimeManager time = _game.Service<TimeManager>();
        // Half past one. Until 14 just half an hour passes, until 17 three and a half hours do,
        // and that decides whether the picture is needed.
        time.SetTime(13.5f);
        Run($"do PassTimeAction \"until\": {until}");
        // Without a picture the clock stands at the new time at once. With one it still shows 13.5
        // here, since it may not change before the picture hides it.
        Assert.Equal((isTold, isTold ? 13.5f : until), (_game.The<FadeUI>().IsFading, time.CurrentTime));
        // Stops at the end of the talk, or after 300 frames; then _end is still null and the next
        // check fails.
        for (int i = 0; i < 300 && _end == null; i++)
        {
            _game.Frames(1);
        }

        Assert.True(_end);
        // The tolerance of 0.05 hours is three minutes.
        Assert.Equal(until, time.CurrentTime, 0.05f);
    }

    /// <summary>Sinta still has something to tell, so she stops at 99.</summary>
    [Fact]
    public void Friendship_can_be_set_changed_and_asked_for()
    {
        RelationshipSystemManager friends = _game.Service<RelationshipSystemManager>();
        // The level of 150 is held at 99, and 99 - 57 = 42. With a limit of 100 it would be 43,
        // without one 93, so the number 42 proves the limit as well. LessThan 42 must fail at
        // exactly 42, while the stage at that level is Friend. An unknown person and an empty id
        // have to answer no instead of breaking the talk.
        DialogueTreeController talk = Run(
            """
            do SetRelationshipLevel "characterId": "sinta", "level": 150
            do ModifyRelationship "characterId": "sinta", "amount": -57
            do GetRelationshipLevel "characterId": "sinta", "saveAs": "level"
            if CheckRelationshipLevel "characterId": "sinta", "comparison": "LessThan", "compareValue": 42
            do SetGameFlagNode "flagKey": "wrong"
            if CheckRelationshipStage "characterId": "sinta", "targetStage": "Friend"
            do SetGameFlagNode "flagKey": "right"
            if CheckRelationshipLevel "characterId": "nobody"
            do SetGameFlagNode "flagKey": "wrong"
            if IsCurrentGirlfriend "characterId": ""
            do SetGameFlagNode "flagKey": "wrong"
            """);
        _game.Until(() => _end != null);
        Assert.Equal(42, friends.GetRelationshipData("sinta")?.relationshipLevel);
        // saveAs puts the level on the tree's blackboard as an int, where later rows can use it.
        Assert.Equal(42, talk.Tree!.Blackboard.Get<int>("level"));
        SaveSystemManager saves = _game.Service<SaveSystemManager>();
        Assert.Equal((false, true), (saves.GetGameFlag("wrong"), saves.GetGameFlag("right")));
    }

    /// <summary>
    /// Two bare bodies, one unit apart on the X axis, show the hit and the reaction without a stage
    /// or a player.
    /// </summary>
    [Fact]
    public void A_blow_lands_with_its_reaction_in_the_same_frame_and_everybody_goes_on()
    {
        (ClipPlayer striker, ClipPlayer struck) = (Person("striker", 0f), Person("struck", 1f));
        MotionClip hit = _game.Host.Animation.ClipOf("street_jab"), reaction = _game.Host.Animation.ClipOf("scared"), idle = _game.Host.Animation.ClipOf("idle");
        // The reaction runs at twenty times its speed, so the wait for the end below is short.
        Run("do SynchronizedCutsceneHitAction \"attacker\": \"striker\", \"victim\": \"struck\", \"attackerHitClip\": \"street_jab\", \"victimReactionClip\": \"scared\", \"victimReactionSpeed\": 20, \"contactFrame\": 9, \"faceEachOther\": true");
        // The victim stands at X = 1 and the attacker at 0, so facing each other turns the
        // attacker towards +X, and he is turned before a frame has passed.
        Assert.True(Vector3.Dot(striker.Transform.Forward, Vector3.UnitX) > 0.99f);
        _game.Until(() => struck.IsPlaying(reaction));
        // Read in the frame in which the reaction is first seen: the time in seconds times the
        // frame rate gives the clip's frame. It must be 9 or at most one later, with 0.01 left for
        // rounding.
        Assert.InRange(striker.StateOf(hit).Time * hit.FrameRate, 8.99f, 10.01f);
        _game.Until(() => _end != null);
        Assert.True(_end);
        // Both are back in the idle clip that Person gave them, so neither is left standing in the
        // clip of the blow.
        Assert.True(striker.IsPlaying(idle) && struck.IsPlaying(idle));
    }

    /// <summary>The player is nobody's puppet: he stands by himself below the blow, in a picture and without one.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Whoever_taps_the_player_is_felt_and_the_talk_goes_on(bool isStaged)
    {
        // Without a picture nobody brings joko, so the row needs a body of that name in the world.
        if (!isStaged)
        {
            Person("joko", 1f);
        }

        const string Tap = "do SynchronizedCutsceneHitAction \"attacker\": \"joko\", \"victim\": \"arga\", \"attackerHitClip\": \"street_jab\", \"victimReactionClip\": \"hit_light\", \"contactFrame\": 9, \"faceEachOther\": true";
        Talks talks = _game.Service<Talks>();
        // Run isn't enough here: the reader has to know the real people, and the text is a `scene`
        // with a picture, not `calls`.
        TalkScript script = new TalkReader(new TalkWords(talks.People, new Dictionary<string, bool>(), new HashSet<string>()), problem => Assert.Fail(problem.ToString()))
            .Read($"scene test M01 \"here\" evening\nwide two people\npeople joko:calm arga:calm\n{Tap}\ndo SetGameFlagNode \"flagKey\": \"gone_on\"", "test.txt")[0];
        // The same rows are built in both cases. The script is hung on the tree for the staged one
        // alone, and that decides whether the stage goes on.
        var tree = new DialogueTree { Name = "test", Talk = isStaged ? script : null };
        Array.ForEach(["joko", "arga"], person => tree.Add(new DialogueActor(person, person, talks.BodyOf(person))));
        new TalkBuilder(_game.Host, tree).AddRows(script);
        _game.Host.World.Create("Talk").Add<DialogueTreeController>().StartDialogue(null, success => _end = success, tree);

        Assert.Equal(isStaged, _game.The<TalkStage>().IsOn);
        ClipPlayer player = _game.Service<IPlayerService>().PlayerManager!.GetBelow<ClipPlayer>()!;
        ClipLayer shown = player.Layers[ClipPlayer.StoryLayer];
        // Playing isn't enough, because a layer of little weight can hardly be seen. The blow is
        // felt once the story layer has nearly its whole weight.
        _game.Until(() => player.IsPlaying(_game.Host.Animation.ClipOf("hit_light"), ClipPlayer.StoryLayer) && shown.Weight > 0.9f);
        _game.Until(() => _end != null);
        Assert.True(_end);
        Assert.True(_game.Service<SaveSystemManager>().GetGameFlag("gone_on"));
        _game.Seconds(1);
        // A second after the end the layer must weigh nothing, or the story's clip would still lie
        // over the player's own movement.
        Assert.Equal(0f, shown.Weight);
    }

    /// <summary>
    /// First two rows that run to their end and must hit it exactly, then one that is stopped
    /// halfway.
    /// </summary>
    [Fact]
    public void Ways_and_turns_end_exactly_and_are_left_where_they_are_broken_off()
    {
        ClipPlayer walker = Person("walker", 0f);
        Vector3 start = walker.Transform.Position;
        Run("do MoveToTargetClipAction \"agent\": \"walker\", \"targetPosition\": [3, 9, 0], \"moveClip\": \"walk\", \"duration\": 0.5\ndo PlayAnimationRotateAction \"agent\": \"walker\", \"animClip\": \"idle\", \"rotateMode\": \"DeltaDegrees\", \"deltaYaw\": 180, \"duration\": 0.3");
        _game.Until(() => _end != null);
        // The height of 9 in the target is ignored: he arrives at X = 3 and keeps the height he
        // started from.
        Assert.Equal(new Vector3(3f, start.Y, 0f), walker.Transform.Position);
        // He walked towards +X and then turned by 180 degrees, so he now looks back along his way.
        // This holds if the walk has left him facing where he went.
        Assert.True(Vector3.Dot(walker.Transform.Forward, -Maths.Normalize(Maths.Level(walker.Transform.Position - start))) > 0.99f);

        DialogueTreeController broken = Run("do MoveTransformTweenAction \"agent\": \"walker\", \"targetPosition\": [100, 0, 0], \"duration\": 2");
        _game.Seconds(0.5);
        // Stopped after 0.5 of 2 seconds. He may neither jump to X = 100 nor glide on, so his
        // place is compared again half a second later.
        broken.Stop(false);
        Vector3 left = walker.Transform.Position;
        _game.Seconds(0.5);
        Assert.Equal(left, walker.Transform.Position);
    }

    /// <summary>Steps that no talk of the story needs just now, one after the other as a writer would use them.</summary>
    [Fact]
    public void People_walk_to_their_marks_and_play_what_they_are_told_until_the_talk_goes_elsewhere()
    {
        Transform player = _game.Service<IPlayerService>().PlayerTransform!;
        // The walkers stand 1 and 2 units beside the player, and the marks have the same X but Z =
        // -2, so each has two units to walk and their ways don't cross.
        ClipPlayer[] walkers = [.. new[] { "first", "second" }.Select((name, i) => Walker(name, player.Position + new Vector3(i + 1f, 0f, 0f)))];
        SceneObject[] marks = [.. new[] { "mark", "other mark" }.Select((name, i) => _game.Host.World.Create(name))];
        for (int i = 0; i < marks.Length; i++)
        {
            marks[i].Transform.Position = player.Position + new Vector3(i + 1f, 0f, -2f);
        }

        Run(
            """
            do SetDialogueUIVisibleAction "visible": false
            do MoveAgentToTransformAction "agent": "first", "target": "mark", "arrivalTolerance": 0.3
            do MoveAgentGroupAction "movers": ["second"], "destinationSlots": ["other mark"], "moveClip": "walk", "arrivalTolerance": 0.3
            do PlayAnimationClipAction "agent": "first", "animationClip": "hit_light"
            do PlayAnimationClipLoopAction "agent": "second", "animationClip": "scared"
            do StopCharacterClipAction "agent": "first"
            if IsQuestCompleted "questId": "M01"
            do SetGameFlagNode "flagKey": "wrong"
            if IsObjectiveComplete "questId": "M01", "objectiveId": "tini"
            do SetGameFlagNode "flagKey": "wrong"
            if IsDatingCharacter "characterId": "sinta"
            do SetGameFlagNode "flagKey": "wrong"
            do DespawnActiveEnemiesAction
            do StartSideQuestNode "questId": "S02"
            do SwitchSceneNode "targetScene": "House"
            """, null, () =>
            {
                // Runs before the rows are read. Taking away the quest before it, the level and
                // the areas lets S02 start in a fresh game.
                QuestManager quests = _game.Service<QuestManager>();
                QuestSO offer = quests.sideQuestDatabase!.GetQuestById("S02")!;
                (offer.unlockAfterQuestId, offer.minPlayerLevel, offer.availableInAreas) = ("", 0, []);
            });
        _game.Until(() => _end != null);
        Assert.True(_end);
        // Measured on the level, since height doesn't matter. The rows count 0.3 as arrived, so
        // 0.5 leaves a little room.
        Assert.All(walkers.Zip(marks), static pair => Assert.InRange(Maths.Level(pair.First.Transform.Position - pair.Second.Transform.Position).Length(), 0f, 0.5f));
        // The loop goes on after the talk has ended, because no row stops it for `second`.
        Assert.True(walkers[1].IsPlaying(_game.Host.Animation.ClipOf("scared"), ClipPlayer.StoryLayer));
        Assert.Equal((false, true), (_game.Service<SaveSystemManager>().GetGameFlag("wrong"), _game.Service<QuestManager>().IsQuestActive("S02")));
        // The house is waited for last, so the walkers are looked at as soon as the talk is over.
        _game.Until(() => _game.Registry is { IsLoading: false, CurrentScene.sceneName: "House" });
    }

    /// <summary>
    /// A Person who can find his way. He is moved to his place before the agent is added, so the
    /// agent begins there and not at the height of 50.
    /// </summary>
    private ClipPlayer Walker(string name, Vector3 place)
    {
        ClipPlayer clips = Person(name, 0f);
        clips.Transform.Position = place;
        clips.Object.Add<NavigationAgent>().AvoidsOthers = true;
        return clips;
    }

    /// <summary>
    /// The least a row can act on: an object with the name that the row uses, a ClipPlayer, and an
    /// idle clip already playing as the state to come back to.
    /// </summary>
    private ClipPlayer Person(string name, float x)
    {
        SceneObject person = _game.Host.World.Create(name);
        person.Transform.Position = new Vector3(x, 50f, 0f);
        ClipPlayer clips = person.Add<ClipPlayer>();
        SimpleClipPlayer rest = person.Add<SimpleClipPlayer>();
        rest.SetAnimationClip(new ClipTransition(_game.Host.Animation.ClipOf("idle")));
        rest.Play();
        return clips;
    }

    [Fact]
    public void A_haircut_is_his_and_on_his_head_once_the_talk_is_over()
    {
        Run("do DressAction \"costume\": \"hair_parted\"");
        SkinManager wardrobe = _game.Service<SkinManager>();
        // The costume's id is written with an underscore, its mesh with a hyphen. It has to be
        // worn and also owned, which the next check looks at.
        Assert.Equal("hair-parted", wardrobe.GetEquippedPart(CostumeType.HAIR).GetMesh(CostumeType.HAIR));
        Assert.Contains("hair_parted", wardrobe.GetOwnedSkinIds());
    }

    /// <summary>Whoever has spent some of it before can't lose that, and gets no more back than was taken.</summary>
    [Theory]
    [InlineData(80)]
    [InlineData(15)]
    [InlineData(0)]
    public void What_comes_back_is_what_was_taken(int gold)
    {
        // The purse `dog` remembers what was really taken. From 80 it takes 50 and gives 50 back;
        // from 15 it takes 15, and of the 50 offered just 15 return; from 0 nothing moves.
        MoneyManager money = _game.The<MoneyManager>();
        money.SetCurrency(CurrencyType.Gold, gold);
        Run("do ChangeMoneyAction \"gold\": -50, \"purse\": \"dog\"");
        _game.Until(() => _end != null);
        Assert.Equal(Math.Max(0, gold - 50), money.Gold);
        Run("do ChangeMoneyAction \"gold\": 50, \"purse\": \"dog\"");
        _game.Until(() => _end != null);
        Assert.Equal(gold, money.Gold);
    }

    /// <summary>Runs lines as if they stood in a talk's file.</summary>
    private DialogueTreeController Run(string rows, Action<DialogueTree>? prepare = null, Action? first = null)
    {
        // Must come before the start, because a talk without waiting rows can end inside
        // StartDialogue. It also lets a test call Run twice and wait for each end.
        _end = null;
        // The hooks differ in time: `first` changes the game before the rows are read, `prepare`
        // gets the finished tree just before it starts.
        first?.Invoke();
        // No people or flags are known to this reader, and whatever problem it reports fails the
        // test at once. The header makes the rows a script of the kind `calls`, the single one in
        // the text.
        TalkScript script = new TalkReader(new TalkWords(new Dictionary<string, TalkPerson>(), new Dictionary<string, bool>(), new HashSet<string>()), problem => Assert.Fail(problem.ToString()))
            .Read("calls test M01 \"here\"\n" + rows, "test.txt")[0];
        var tree = new DialogueTree { Name = "test" };
        new TalkBuilder(_game.Host, tree).AddRows(script);
        prepare?.Invoke(tree);
        DialogueTreeController controller = _game.Host.World.Create("Talk").Add<DialogueTreeController>();
        controller.StartDialogue(null, success => _end = success, tree);
        return controller;
    }
}
