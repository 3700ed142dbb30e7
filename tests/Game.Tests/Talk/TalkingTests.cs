/*
 * Plays the game's own talks by name and checks what a player sees and can do: figures, pictures,
 * cries in the street, answers, and presses that come too early. Tests call Talks.Start or
 * Talks.Say, let time pass and then set keys or click; a talk started with _ends.Add puts its
 * success there when it ends. ReadToAnswers and ReadToEnd page on without keys, and AssertFree
 * checks that the player has the game back. The waits are part of the tests, since they lie on one
 * side or the other of the moment from which a press counts. Quoted lines must match the talks'
 * texts.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Talk.Trees;
using Corvane.Game.UI.Menus;
using Corvane.Game.UI;
using Corvane.Play;

namespace Corvane.Game.Tests.Talk;

/// <summary>Talks in the real game, answered by keys.</summary>
public sealed class TalkingTests : IDisposable
{
    /// <summary>
    /// Long enough that a test can look at it after a share of its reading time and still find it
    /// unfinished.
    /// </summary>
    private const string Cry = "Whatever is cried here is long enough to be read for a while.";

    private readonly OpenGame _game = new OpenGame().InTheStreet();
    /// <summary>
    /// A list and not a single value, so that an end reported twice is noticed.
    /// </summary>
    private readonly List<bool> _ends = [];

    private Talks Talks => _game.Service<Talks>();

    private DialogueScreen Screen => _game.The<DialogueScreen>();

    private PlayerManager Player => _game.The<PlayerManager>();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Who_is_dressed_for_a_scene_leaves_it_in_his_own_clothes()
    {
        var parts = new List<SkinnedRenderer>();
        DialogueTreeController talk = Talks.Start("cs_bus", _ends.Add);
        _game.Seconds(0.5);
        _game.Host.World.FindAll(parts);
        // Single also fails if two people wear the shirt or nobody does.
        SkinnedRenderer top = parts.Single(part => part.Mesh == "top-whitetee");
        Assert.True(_game.Host.Assets.Has<PersonModel>(top.Model));
        talk.Stop(false);
        _game.Frames(2);
        // Emptied so that nothing found before the stop can satisfy the checks below.
        parts.Clear();
        _game.Host.World.FindAll(parts);
        Assert.Contains(parts, part => part.Mesh == "top-own");
        Assert.DoesNotContain(parts, part => part.Mesh == "top-whitetee");
    }

    /// <summary>
    /// Follows the shirt through three states: before the flag joko has his own body, with it he
    /// and bimo appear in batik, and once M14 is completed he has his own again.
    /// </summary>
    [Fact]
    public void A_borrowed_shirt_is_worn_in_every_scene_until_it_goes_back()
    {
        Assert.Equal("joko", Talks.BodyOf("joko"));
        // Stands for having seen the talk `ratmi`, without playing it. The scene below is another
        // one, so the clothes follow from the flag.
        _game.Service<SaveSystemManager>().SetGameFlag(Talks.SeenFlag + "ratmi", true);
        DialogueTreeController talk = Talks.Start("boarding14", _ends.Add);
        _game.Seconds(0.5);
        var figures = new List<PersonFigure>();
        _game.Host.World.FindAll(figures);
        // Both names are compared as a whole list, so a second figure of either, or one in his own
        // shirt, would fail too.
        Assert.Equal(["bimobatik", "jokobatik"], figures.Select(static figure => figure.Person).Where(static person => person.StartsWith("joko", StringComparison.Ordinal) || person.StartsWith("bimo", StringComparison.Ordinal)).Order(StringComparer.Ordinal));
        talk.Stop(false);
        QuestSO evening = _game.Host.Assets.Get<QuestSO>("quests/story/M14")!;
        // Enters the quest as completed straight away, as if it came from a save, so none of its
        // steps need playing.
        _game.Service<QuestManager>().RegisterQuestFromSave(RuntimeQuest.FromDefinition(evening, _game.Host.Texts), QuestStatus.Completed);
        Assert.Equal("joko", Talks.BodyOf("joko"));
    }

    [Fact]
    public void Where_a_bench_stands_everybody_who_sits_sits_on_it()
    {
        // The bench is set 1.2 units from the player, near enough for the scene that is started at
        // his place.
        Vector3 there = Player.Transform.Position + new Vector3(0f, 0f, 1.2f);
        Transform bench = _game.Host.World.Copy(_game.Host.Assets.Get<Template>("quests/world/sixbench")!, null, there, Quaternion.Identity).Transform;
        _game.Frames(2);
        Talks.Start("three", _ends.Add);
        _game.Seconds(0.5);

        var people = new List<StageActor>();
        _game.Host.World.FindAll(people);
        Assert.Equal(["pupil1", "pupil2", "pupil3"], people.Where(static actor => actor.IsSitting).Select(static actor => actor.Person).Order());
        Assert.All(people.Where(static actor => actor.IsSitting), actor =>
        {
            // In the bench's own space the limits hold however it is turned: within 1.5 to either
            // side of its middle, and at most 0.5 along its Z.
            Vector3 onBench = bench.PointToLocal(actor.Transform.Position);
            Assert.InRange(onBench.X, -1.5f, 1.5f);
            Assert.InRange(onBench.Z, 0f, 0.5f);
        });
        // With a real bench there, no stool may have been made for anybody.
        Assert.Null(_game.Host.World.FindByName("Stool"));
    }

    /// <summary>Whoever of the town is to sit gets a stool where he has nothing under him, and afterwards does what he did.</summary>
    [Theory]
    [InlineData("read_book", true, true)]
    [InlineData("read_book", true, false)]
    [InlineData("sit_listen", false, false)]
    public void A_friend_whom_the_talk_seats_sits_and_stands_again_as_before(string does, bool getsStool, bool isHeardToItsEnd)
    {
        // Made inactive and switched on once his person is set, so the figure doesn't come to life
        // without one.
        SceneObject friend = _game.Host.World.Create("Damar", active: false);
        ClipPlayer clips = friend.Add<ClipPlayer>();
        friend.Add<PersonFigure>().Person = Talks.BodyOf("damar");
        friend.SetActive(true);
        friend.Transform.Place(Player.Transform.Position + new Vector3(0f, 0f, 1.5f), Maths.Turn(200f));
        clips.Play(_game.Host.Animation.ClipOf(does)!, 0f);
        _game.Frames(2);
        (Vector3 place, float yaw) = (friend.Transform.Position, friend.Transform.Yaw);

        // Hands the talk the friend who stands there already, so it has to seat him and later put
        // him back.
        DialogueTreeController talk = Talks.Start("damar_spar_won", _ends.Add, new Dictionary<string, Transform> { ["damar"] = friend.Transform });
        _game.Seconds(0.5);
        Assert.True(_game.The<TalkStage>().IsOn);
        Assert.True(StageActor.HasOwnSeat(friend.Transform));
        // Reading, he has nothing to sit on: he gets a stool and the sitting clip. With
        // `sit_listen` he sits already, so he keeps his clip and no stool is made.
        Assert.Equal((getsStool ? "sit_loop" : does, getsStool), (clips.Current!.Clip!.Name, friend.Transform.Find("Stool") != null));
        // Stopped as a success and as a break, because he has to be put back either way.
        talk.Stop(isHeardToItsEnd);
        _game.Frames(2);
        Assert.Equal((does, false), (clips.Current!.Clip!.Name, friend.Transform.Find("Stool") != null));
        Assert.InRange(Vector3.Distance(place, friend.Transform.Position), 0f, 0.01f);
        // DeltaAngle takes the shorter way round, so 359 and 1 degree would count as 2 apart.
        Assert.InRange(MathF.Abs(Maths.DeltaAngle(yaw, friend.Transform.Yaw)), 0f, 1f);
    }

    /// <summary>
    /// Walls on the obstacle layer stand close on both sides of the caretaker. The stage must still
    /// find a place to film from and go on, instead of leaving the talk without a picture.
    /// </summary>
    [Fact]
    public void A_scene_whose_side_is_blocked_is_filmed_from_another()
    {
        SceneObject host = _game.Host.World.Create("Caretaker", active: false);
        host.Add<ClipPlayer>();
        host.Add<PersonFigure>().Person = Talks.BodyOf("caretaker");
        host.SetActive(true);
        host.Transform.Position = Player.Transform.Position + new Vector3(0f, 0f, 1.5f);
        // One wall 0.9 to the left and one 0.9 to the right, each 0.5 wide, 2 high and 0.8 deep.
        foreach (float aside in (float[])[-0.9f, 0.9f])
        {
            SceneObject wall = _game.Host.World.Create("Wall");
            wall.Layer = Layers.Obstacle;
            wall.Transform.Position = host.Transform.Position + new Vector3(aside, 1f, 0f);
            wall.Add<BoxCollider>().Size = new Vector3(0.5f, 2f, 0.8f);
        }

        // Lets the new walls and the caretaker be in the world for two frames before the stage
        // looks for a free side.
        _game.Frames(2);
        Talks.Start("rung", _ends.Add, new Dictionary<string, Transform> { ["caretaker"] = host.Transform });
        Assert.True(_game.The<TalkStage>().IsOn);
    }

    /// <summary>In the first a reply keeps the picture of whoever has asked; in the second somebody looks at his boss for his last word.</summary>
    [Theory]
    [InlineData("queue")]
    [InlineData("gate")]
    public void Whoever_speaks_is_in_his_own_picture_and_no_rim_cuts_a_head(string talk)
    {
        // Every fault is gathered with its picture and its line, so a failure shows the whole list
        // and not just the first.
        List<string> without = [], cut = [];
        Talks.Start(talk, _ends.Add);
        TalkStage stage = _game.The<TalkStage>();
        Assert.True(stage.IsOn);
        // The condition does the playing: at each turn it takes the first answer if one is wanted,
        // pages on and then looks at the picture, until the talk reports its end.
        _game.Until(() =>
        {
            if (Screen.IsWaitingChoice)
            {
                Screen.optionButtons[0].Click();
            }

            Screen.nextDialogue();
            if (stage.MissesSpeaker)
            {
                without.Add($"{stage.Picture}: {Screen.actorSpeech!.Text}");
            }

            if (stage.WhoIsCut is { } person)
            {
                cut.Add($"{person} in {stage.Picture}: {Screen.actorSpeech!.Text}");
            }

            return _ends.Count > 0;
        });
        Assert.Empty(without);
        Assert.True(cut.Count == 0, string.Join("\n", cut));
    }

    /// <summary>
    /// Lines said without a place are the story's here, those with one belong to the street. The
    /// test looks at shares of the reading time to see who is cut short and who has to wait.
    /// </summary>
    [Fact]
    public void The_story_has_its_word_before_the_street_is_read_to_the_end()
    {
        CallsUI calls = _game.The<CallsUI>();
        double whole = CallsUI.SecondsFor(Cry);
        Talks.Say(Line("tofu", Cry), Player.Transform.Position);
        _game.Seconds(0.2);
        Talks.Say(Line("ojek", "A lift?"), Player.Transform.Position);
        Talks.Say(Line("ojek", "Next time."), Player.Transform.Position);
        Talks.Say(Line("arga", "Two."));
        _game.Seconds(0.2 * whole);
        // About a fifth of the cry's time has passed: the story is waiting, but it doesn't cut in
        // at once.
        Assert.Contains(Cry, calls.text!.Text);
        _game.Seconds(0.35 * whole);
        // By about 0.55 of its time the cry has given way. `Two.` has also passed both ojek lines,
        // though they were said before it.
        Assert.Contains("Two.", calls.text.Text);

        Talks.Say(Line("bimo", "Three."));
        _game.Seconds(0.7 * CallsUI.SecondsFor("Two."));
        // The story doesn't cut its own lines short: `Three.` still waits while `Two.` is being
        // read.
        Assert.Contains("Two.", calls.text.Text);
    }

    [Fact]
    public void Whoever_is_asked_answers_before_all_who_call_by_themselves()
    {
        CallsUI calls = _game.The<CallsUI>();
        Talks.Say(Line("tofu", Cry));
        Talks.Say(Line("bimo", "Later."));
        _game.Seconds(0.3);
        // Claiming the press marks what follows as an answer to the player. No frame may pass
        // between the claim and the two lines.
        Assert.True(_game.Registry.TryClaimInteract());
        Talks.Say(Line("arga", "Yes?"));
        Talks.Say(Line("joko", "Me, too."));
        _game.Frames(2);
        // The answer is there after two frames, though the cry was far from over and `Later.` had
        // waited longer.
        Assert.Contains("Yes?", calls.text!.Text);
        // The reading time of the answer, the pause after it and 0.4 seconds to spare. The second
        // line of the same answer comes next, still before `Later.`.
        _game.Seconds(CallsUI.SecondsFor("Yes?") + CallsUI.ForAnswer + 0.4);
        Assert.Contains("Me, too.", calls.text.Text);
    }

    /// <summary>
    /// The story's line is said a single time; whatever is seen of it later is its own new
    /// beginning.
    /// </summary>
    [Fact]
    public void Whoever_is_cut_short_by_an_answer_begins_again_once()
    {
        const string Long = "Somebody came in the night and washed my bucket, and I would like to thank him.";
        CallsUI calls = _game.The<CallsUI>();
        TalkRow story = Line("bimo", Long);
        Talks.Say(story);
        // Round one: the answer cuts the line, which then begins again. Round two: it is cut again
        // and stays away, so an often interrupted line can't come back for ever.
        for (int answers = 1; answers <= 2; answers++)
        {
            _game.Seconds(0.5);
            Assert.Contains(Long, calls.text!.Text);
            Assert.True(_game.Registry.TryClaimInteract());
            Talks.Say(Line("arga", "Oh."));
            _game.Seconds(CallsUI.SecondsFor("Oh.") + CallsUI.ForAnswer + 0.4);
            Assert.Equal(answers == 1, calls.text.Text.Contains(Long));
        }
    }

    /// <summary>Somebody behind the player would be a voice from nowhere.</summary>
    [Theory]
    [InlineData(4f, false)]
    [InlineData(-9f, true)]
    public void Whoever_speaks_outside_the_picture_is_pointed_to(float ahead, bool isPointedTo)
    {
        CallsUI calls = _game.The<CallsUI>();
        // The camera's direction, laid level and brought to length one, so that `ahead` is a
        // distance on the ground: 4 is in the picture, -9 is behind the camera.
        Vector3 forward = Maths.Normalize(Maths.Level(_game.Host.Cameras.Main!.View.Forward));
        Talks.Say(Line("tofu", Cry), Player.Transform.Position + forward * ahead);
        _game.Seconds(0.3);
        Assert.Contains(Cry, calls.text!.Text);
        Assert.Equal(isPointedTo, calls.arrow!.Object.ActiveSelf);
    }

    /// <summary>
    /// Makes the row that a talk's file would give. The words go through Read, so signs for stress
    /// and pauses would work here as well.
    /// </summary>
    private static TalkRow Line(string who, string words) => new() { Who = who, Texts = [SpokenText.Read(words)] };

    [Fact]
    public void An_answer_is_remembered_liked_and_replied_to()
    {
        var liked = new List<(string, int)>();
        Talks.Liked += (person, amount) => liked.Add((person, amount));
        Talks.Start("gate", _ends.Add);
        ReadToAnswers();
        // The second answer, chosen by its number.
        _game.Press(Key.Two);
        _game.Frames(2);
        // The liking isn't given at the press: it is still missing while the reply is shown, and
        // is there once the talk has ended.
        Assert.Empty(liked);
        Assert.False(_game.Service<SaveSystemManager>().GetGameFlag("receipt"));
        Assert.StartsWith("You hop like", Screen.actorSpeech!.Text);
        ReadToEnd();
        Assert.Equal([true], _ends);
        Assert.Equal([("joko", 3)], liked);
        AssertFree();

        // The same talk once more, this time without answering: after nine seconds the other
        // speaks about the silence.
        Talks.Start("gate", _ends.Add);
        ReadToAnswers();
        _game.Seconds(9);
        Assert.StartsWith("He isn't saying anything", Screen.actorSpeech!.Text);
    }

    [Fact]
    public void Whatever_breaks_a_talk_off_gives_the_game_back()
    {
        // Three ways to break off: a proper stop, the object destroyed, the component switched
        // off. The last two don't go through Stop, yet must also report one end and give
        // everything back.
        foreach (Action<DialogueTreeController> end in (Action<DialogueTreeController>[])[talk => talk.Stop(true), talk => talk.Object.Destroy(), talk => talk.Enabled = false])
        {
            _ends.Clear();
            DialogueTreeController talk = Talks.Start("tini", _ends.Add);
            _game.Seconds(0.5);
            // Makes sure the game was really taken away, or AssertFree below would prove nothing.
            Assert.True(_game.Registry.IsInteractionLocked);
            Assert.False(Player.IsMovementEnabled);
            end(talk);
            _game.Frames(2);
            Assert.Single(_ends);
            AssertFree();
        }

        // An unknown name must not leave the caller waiting: he is told of a failure at once and
        // nothing stays locked.
        Talks.Start("no such talk", _ends.Add);
        Assert.False(_ends[^1]);
        AssertFree();
    }

    /// <summary>
    /// Two talks at once: the first is paused, the second takes the game, and the first must come
    /// back to the very step it left.
    /// </summary>
    [Fact]
    public void A_talk_that_waits_lets_others_talk_and_goes_on_after_them()
    {
        DialogueTreeController first = Talks.Start("tini", _ends.Add);
        _game.Seconds(0.5);
        DialogueNode? step = first.Tree!.Current;
        first.Pause();
        _game.Frames(2);
        AssertFree();

        // Started without a callback, so _ends tells of the first talk alone.
        DialogueTreeController second = Talks.Start("queue");
        _game.Seconds(0.5);
        // Resume is accepted but not yet carried out, because the second talk is running. After
        // that one ends the first goes on without being asked again.
        first.Resume();
        Assert.True(first.IsPaused);
        second.Stop(true);
        _game.Seconds(0.5);
        Assert.False(first.IsPaused);
        // The same node object, so the talk has neither begun anew nor skipped a step.
        Assert.Same(step, first.Tree.Current);
        Assert.Same(first.Tree, _game.Service<DialogueNotices>().Running);
        first.Stop(true);
        Assert.Equal([true], _ends);
        AssertFree();
    }

    [Fact]
    public void A_break_in_a_talk_stops_it_at_the_same_letter_and_the_sheet_lives_only_while_somebody_speaks()
    {
        Talks.Start("tini", _ends.Add);
        // Waits for a line that is just being written: more than three letters shown, and long
        // enough that it can't be finished before the break.
        _game.Until(() => Screen.actorSpeech is { VisibleLetters: > 3 and < 1000, Text.Length: > 20 });
        Assert.All(Screen.boxWobbles, edge => Assert.Equal(1f, edge.intensity));
        int letters = Screen.actorSpeech!.VisibleLetters;
        _game.Press(Key.Escape);
        _game.Seconds(1.0);
        PauseUI pause = _game.The<PauseUI>();
        Assert.True(pause.IsActiveAndEnabled);
        // In a whole second of pause at most three letters may be added, which leaves room for the
        // frames around the press.
        Assert.InRange(Screen.actorSpeech.VisibleLetters, letters, letters + 3);
        _game.Press(Key.Escape);
        _game.Until(() => !pause.IsActiveAndEnabled && Screen.IsWaitingForInput);
        Assert.Equal(1f, _game.Host.Time.Scale);
        // The edges of the sheet move while the line is written, and are still as soon as it waits
        // for the reader.
        Assert.All(Screen.boxWobbles, edge => Assert.Equal(0f, edge.intensity));
        // From here on the player leaves for the title in the middle of a choice. The talk must
        // then end once, as not successful.
        ReadToAnswers();
        _game.Press(Key.Escape);
        _game.Seconds(0.5);
        pause.returnToTitleButton!.Click();
        _game.Frames(2);
        _game.Press(Key.Enter);
        _game.Until(() => _game.Host.World.Find<MainMenuUI>() != null && !_game.Registry.IsLoading);
        Assert.Equal([false], _ends);
    }

    /// <summary>Whoever walks into a talk still holds the key: the next press is meant for the line, not for the button that skips the scene.</summary>
    [Fact]
    public void A_press_completes_a_line_whatever_was_held_before()
    {
        Talks.Start("tini", _ends.Add);
        // Held until the panel for skipping shows and half a second longer, then let go before the
        // line that is tested.
        _game.Host.Devices.Set(Key.W, true);
        _game.Until(() => _game.The<CutsceneSkipUI>().skipPanel!.IsActive);
        _game.Seconds(0.5);
        _game.Host.Devices.Set(Key.W, false);
        _game.Until(() => Screen.actorSpeech is { VisibleLetters: > 3 and < 1000, Text.Length: > 20 });
        _game.Seconds(0.5);
        string line = Screen.actorSpeech!.Text;
        Assert.False(Screen.IsWaitingForInput);
        _game.Press(Key.Enter);
        _game.Seconds(0.5);
        // The press has finished the line and not left it: the text is the same and now waits.
        // That _ends is empty shows that the scene wasn't skipped either.
        Assert.Equal((line, true), (Screen.actorSpeech.Text, Screen.IsWaitingForInput));
        Assert.Empty(_ends);
    }

    /// <summary>What follows an answer is new, though the key that hurried there was held a moment longer.</summary>
    [Fact]
    public void Whoever_skips_to_the_answers_hears_what_they_say_to_his()
    {
        Talks.Start("sinta_step1", _ends.Add);
        _game.Seconds(1.5);
        // Holding the key hurries through the lines up to the answers. It stays down for 1.5
        // seconds more, which must neither choose an answer nor carry on into the reply.
        _game.Host.Devices.Set(Key.Enter, true);
        _game.Until(() => Screen.IsWaitingChoice);
        _game.Seconds(1.5);
        _game.Host.Devices.Set(Key.Enter, false);
        _game.Seconds(0.3);
        Screen.optionButtons[1].Click();
        _game.Seconds(2.0);
        // Two seconds after the answer its reply must still be there, which it wouldn't be if the
        // hurrying went on.
        Assert.StartsWith("Nought point four.", Screen.actorSpeech!.Text);
    }

    [Fact]
    public void Whoever_has_clicked_beside_the_answers_still_chooses_one_with_the_keys()
    {
        Talks.Start("tini", _ends.Add);
        ReadToAnswers();
        _game.Frames(2);
        // Putting the focus on the input button does what a click beside the answers does. Either
        // key then brings it back to an answer; Enter chooses nothing yet in that state.
        foreach (Key key in (Key[])[Key.Down, Key.Enter])
        {
            Screen.inputButton!.Focus();
            _game.Press(key);
            _game.Frames(2);
            Assert.Contains(Screen.optionButtons, static answer => answer.IsFocused);
        }

        _game.Press(Key.Enter);
        _game.Seconds(0.5);
        Assert.False(Screen.IsWaitingChoice);
    }

    /// <summary>Whoever turns page after page reads none of the answers either: they want a press of their own, after a moment without one.</summary>
    [Theory]
    [InlineData(0.2)]
    [InlineData(0.7)]
    public void Whoever_pages_through_a_talk_chooses_no_answer(double between)
    {
        Talks.Start("tini", _ends.Add);
        _game.Until(() => Screen.IsWaitingForInput);
        // Longer than the first line wants to stand, so the first press below counts.
        _game.Seconds(1.1);
        for (int i = 0; i < 200 && !Screen.IsWaitingChoice; i++)
        {
            _game.Press(Key.Enter);
            _game.Seconds(between);
        }

        // Goes on pressing at the same pace after the answers have appeared: seven times at 0.2
        // seconds, twice at 0.7. None of these may choose.
        for (double paged = 0.0; paged < 1.3; paged += between)
        {
            _game.Press(Key.Enter);
            _game.Seconds(between);
        }

        Assert.True(Screen.IsWaitingChoice);
        // After 1.1 seconds without a press the next one is meant. Pauses of 0.7 were too short,
        // so the quiet needed lies between the two.
        _game.Seconds(1.1);
        _game.Press(Key.Enter);
        _game.Frames(2);
        Assert.False(Screen.IsWaitingChoice);
    }

    /// <summary>A short first line stands there before anybody could press a key: one press leaves it, unless his hands are still in the game that the talk comes after.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_first_line_goes_on_at_one_press_and_not_while_somebody_still_hammers(bool isHammering)
    {
        // The condition in the loop leaves it out altogether when nobody hammers.
        for (int i = 0; i < 2 && isHammering; i++)
        {
            _game.Press(Key.E);
        }

        Talks.Start("busari_step1", _ends.Add);
        // Four presses in 0.8 seconds fall on the beginning of the talk, and `Yes?` must outlast
        // them.
        for (int i = 0; i < 4 && isHammering; i++)
        {
            _game.Press(Key.Enter);
            _game.Seconds(0.2);
        }

        _game.Until(() => Screen.IsWaitingForInput);
        Assert.Equal("Yes?", Screen.actorSpeech!.Text);
        // Who has hammered needs a longer quiet before his press counts; for the other 0.8 seconds
        // are enough.
        _game.Seconds(isHammering ? 1.1 : 0.8);
        _game.Press(Key.Enter);
        _game.Frames(2);
        Assert.NotEqual("Yes?", Screen.actorSpeech.Text);
    }

    /// <summary>Whoever still strikes at the pace of his blows when a scene begins by itself has read nothing of it, and neither has he who happens to press the key just then.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_scene_that_begins_by_itself_keeps_its_first_line(bool fights)
    {
        Talks.Start("busari_step1", _ends.Add).Stop(true);
        _game.Seconds(3.0);
        // Three blows before the scene and five into it keep up one rhythm across its beginning.
        // In the other case the key goes down just as the scene starts, and is pressed again at
        // the first letters.
        Strike(fights ? 3 : 0);
        _game.Host.Devices.Set(Key.E, !fights);
        _game.Frames(fights ? 1 : 0);
        Talks.Start("busari_step1", _ends.Add);
        _game.Frames();
        _game.Host.Devices.Set(Key.E, false);
        Strike(fights ? 5 : 0);
        if (!fights)
        {
            _game.Until(() => Screen.IsWaitingForInput || Screen.actorSpeech!.VisibleLetters > 0);
            _game.Press(Key.E);
        }

        _game.Until(() => Screen.IsWaitingForInput);
        Assert.Equal("Yes?", Screen.actorSpeech!.Text);

        // Who reads as quickly as he strikes isn't kept from it for long.
        Strike(10);
        // Ten more blows take over five seconds. By then the line has stood long enough and one of
        // them takes it away.
        Assert.NotEqual("Yes?", Screen.actorSpeech.Text);

        // One blow: the button is down for two frames, then 0.55 seconds pass. A time of zero does
        // nothing, which the cases without a fight rely on.
        void Strike(int times)
        {
            for (int i = 0; i < times; i++)
            {
                _game.Host.Devices.Set(MouseButton.Left, true);
                _game.Frames(2);
                _game.Host.Devices.Set(MouseButton.Left, false);
                _game.Seconds(0.55);
            }
        }
    }

    /// <summary>Some seconds after a fight he may still strike at nobody: what begins then by itself stays until it could be read.</summary>
    [Fact]
    public void The_first_line_after_a_fight_stays_until_it_could_be_read()
    {
        ICombatModeService fights = _game.Service<ICombatModeService>();
        fights.EnterCombatImmediate();
        _game.Seconds(1.0);
        fights.ExitCombat();
        // Three seconds after the fight its effect must still hold.
        _game.Seconds(3.0);
        Talks.Start("busari_step1", _ends.Add);
        _game.Until(() => Screen.IsWaitingForInput);
        // Half a second after the line is ready a press is still ignored. After one second more
        // the same key leaves it.
        _game.Seconds(0.5);
        _game.Press(Key.Enter);
        _game.Frames(2);
        Assert.Equal("Yes?", Screen.actorSpeech!.Text);
        _game.Seconds(1.0);
        _game.Press(Key.Enter);
        _game.Frames(2);
        Assert.NotEqual("Yes?", Screen.actorSpeech.Text);
    }

    /// <summary>Whoever strikes on through the first line has read the next one no better. Once he has stopped to look, a line goes at any press.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void After_a_fight_lines_stay_until_he_stops_to_look(bool stops)
    {
        // The talk follows straight on the fight here, and all depends on whether he pauses for
        // two seconds at its first line.
        ICombatModeService fights = _game.Service<ICombatModeService>();
        fights.EnterCombatImmediate();
        _game.Seconds(1.0);
        fights.ExitCombat();
        Talks.Start("busari_step1", _ends.Add);
        _game.Until(() => Screen.IsWaitingForInput);
        if (stops)
        {
            _game.Seconds(2.0);
        }

        const string Longer = "We've had that one. Which was it?";
        // Strikes until the second line is there. Strike stands first in the condition, so each
        // look at the text follows a press.
        _game.Until(() => Strike() && Screen.actorSpeech!.Text == Longer);
        for (int i = 0; i < 3; i++)
        {
            Strike();
        }

        // After three more strikes, 1.5 seconds in all, the longer line is gone for him who had
        // stopped, and still stands for him who hadn't.
        Assert.Equal(stops, Screen.actorSpeech!.Text != Longer);

        // Waits before it presses, so a line has stood for half a second at each press. It returns
        // true just so that it can stand in a condition.
        bool Strike()
        {
            _game.Seconds(0.5);
            _game.Press(Key.Enter);
            return true;
        }
    }

    /// <summary>
    /// Pages on until the answers can really be chosen. The buttons must be interactable as well as
    /// wanted, or a press right after this could be lost.
    /// </summary>
    private void ReadToAnswers() => _game.Until(() =>
    {
        Screen.nextDialogue();
        return Screen.optionButtons[0].Get<Engine.Interface.Group>() is { Interactable: true } && Screen.IsWaitingChoice;
    });

    /// <summary>
    /// Stops at whatever end is in _ends, so the list has to be empty when this is called.
    /// </summary>
    private void ReadToEnd() => _game.Until(() =>
    {
        Screen.nextDialogue();
        return _ends.Count > 0;
    });

    /// <summary>
    /// The three things a talk takes from the player: interaction, movement and the display on the
    /// screen. A way out that forgets one of them is caught here.
    /// </summary>
    private void AssertFree()
    {
        Assert.False(_game.Registry.IsInteractionLocked);
        Assert.True(Player.IsMovementEnabled);
        Assert.False(_game.The<UIManager>().IsHudHidden);
    }
}
