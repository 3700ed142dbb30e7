/*
 * Plays scenes in a running game and interrupts, resumes or skips them, then checks what is left
 * behind. The main test starts the same scene once for each line number, lets GoTo walk to that
 * line and BreakOff interrupt it, and waits for the end callback. AssertNothingLeft then looks for
 * remains of the talk, and AssertPlayable for a player who can carry on. One game serves all
 * rounds of a test, so whatever a round leaves behind is carried into the next.
 */
using System.Numerics;
using Corvane.Engine.Cameras;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Talk.Trees;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI;
using Corvane.Play;

namespace Corvane.Game.Tests.Talk;

/// <summary>Breaks a scene off at each of its lines, by everything that can happen to a player.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class BrokenOffTests : IDisposable
{
    /// <summary>
    /// The rounds take 0 to 8 steps into the scene before the break.
    /// </summary>
    private const int Lines = 9;

    private readonly OpenGame _game = new OpenGame().InTheStreet();

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData("skip")]
    [InlineData("journey")]
    [InlineData("fight")]
    [InlineData("death")]
    [InlineData("title")]
    [InlineData("skip", "cs_bus")]
    [InlineData("journey", "cs_bus")]
    public void Whenever_a_scene_is_broken_off_everything_is_right_afterwards(string by, string scene = "tini")
    {
        Talks talks = _game.Service<Talks>();
        for (int line = 0; line < Lines; line++)
        {
            // Counts the calls of the end callback. A scene that ends twice is as wrong here as
            // one that doesn't end.
            int ends = 0;
            DialogueTreeController talk = talks.Start(scene, _ => ends++);
            GoTo(line);
            // A short scene, or one whose first answers lead straight out, may be over before this
            // line is reached. Then there is nothing to break off, but the checks below still
            // hold.
            if (talk.IsRunning)
            {
                BreakOff(by);
            }

            // The callback alone isn't enough to wait for: a journey or a return to the title may
            // still be loading when it comes.
            _game.Until(() => ends > 0 && !_game.Registry.IsLoading);
            // After "title" there is no street to check. The menu itself must be free of the talk,
            // and then the street is entered again for the checks below and the next round.
            if (_game.IsInMenu)
            {
                AssertNothingLeft();
                _game.InTheStreet();
            }

            // A further second gives a late second callback the time to show itself in the count.
            _game.Seconds(1.0);
            Assert.Equal(1, ends);
            AssertNothingLeft();
            AssertPlayable($"{by} at line {line}");
        }
    }

    /// <summary>Nothing is read twice when the program ends without warning, and what was answered before it counts once.</summary>
    [Theory]
    [InlineData("gate")]
    [InlineData("warung")]
    public void A_reader_goes_on_with_his_line(string scene)
    {
        // The same Talks object and the same list are used before and after the crash, so the list
        // shows what was liked in both runs together.
        Talks talks = _game.Service<Talks>();
        var liked = new List<int>();
        talks.Liked += (_, amount) => liked.Add(amount);
        DialogueScreen screen = _game.The<DialogueScreen>();
        talks.Start(scene);
        ReadUntil(() => screen.IsWaitingChoice);
        _game.Seconds(0.6);
        _game.Press(Engine.Input.Key.Two);
        _game.Until(() => !screen.IsWaitingChoice);
        _game.Seconds(30.0);
        // This is the line on the screen when the program dies, and the one the reader must find
        // again.
        string line = screen.actorSpeech!.Text;
        _game.Crash();

        DialogueTreeController talk = talks.Start(scene);
        _game.Seconds(3.0);
        Assert.Equal(line, _game.The<DialogueScreen>().actorSpeech!.Text);
        ReadUntil(() => !talk.IsRunning);
        // One entry of 3 means that the answer given before the crash wasn't applied again when
        // the scene was resumed and read to its end.
        Assert.Equal([3], liked);

        // Once read to the end, the scene has no place to resume, so it must not open with the
        // remembered line.
        talks.Start(scene);
        _game.Seconds(3.0);
        Assert.NotEqual(line, _game.The<DialogueScreen>().actorSpeech!.Text);

        void ReadUntil(Func<bool> isThere) => _game.Until(() =>
        {
            // At a reader's pace: whoever hammers turns no page that opens by itself.
            _game.Press(Engine.Input.Key.E);
            _game.Seconds(0.6);
            return isThere();
        });
    }

    [Fact]
    public void A_scene_that_brings_its_own_place_leaves_the_player_where_he_is()
    {
        PlayerManager player = _game.The<PlayerManager>();
        Vector3 before = player.Transform.Position;
        DialogueTreeController talk = _game.Service<Talks>().Start("cs_bus", _ => { });
        _game.Seconds(1.0);
        // The scene has its own figure of "arga" beside the player's. The one wanted is the one
        // with no PlayerManager above it.
        PersonFigure passenger = _game.The<StageSet>().World.Persistent.RootTransforms.Select(root => root.Object.GetBelow<PersonFigure>(true)).First(figure => figure?.Person == "arga" && figure.GetAbove<PlayerManager>(true) == null)!;
        List<SkinnedRenderer> worn = [];
        passenger.Object.GetAllBelow(worn);
        // Exactly one mesh may start with "top-": a second would mean two tops worn over each
        // other.
        Assert.Equal(["top-whitetee"], worn.Select(static part => part.Mesh).Where(static mesh => mesh.StartsWith("top-", StringComparison.Ordinal)));
        Assert.True(Vector3.Distance(before, player.Transform.Position) < 0.1f);
        _game.The<DialogueScreen>().Skip();
        _game.Until(() => !talk.IsRunning);
        AssertNothingLeft();
    }

    [Fact]
    public void Whoever_hurries_to_the_answers_still_reads_the_question()
    {
        DialogueScreen screen = _game.The<DialogueScreen>();
        _game.Service<Talks>().Start("soap");
        _game.Seconds(1.0);
        // Skipping has to halt at the choice, with the question still active and all its letters
        // shown.
        screen.Skip();
        _game.Until(() => screen.IsWaitingChoice);
        _game.Seconds(1.0);
        Assert.Equal("Where were you last June?", screen.actorSpeech!.Text);
        Assert.Equal((true, int.MaxValue), (screen.actorSpeech.Object.IsActive, screen.actorSpeech.VisibleLetters));
    }

    /// <summary>
    /// Takes as many steps as asked: a waiting choice is answered with its first option, anything
    /// else is moved on. With 0 the loop doesn't run, and the scene is met three frames after its
    /// start.
    /// </summary>
    private void GoTo(int line)
    {
        DialogueScreen screen = _game.The<DialogueScreen>();
        for (int i = 0; i < line; i++)
        {
            _game.Seconds(0.3);
            if (screen.IsWaitingChoice)
            {
                _game.Seconds(1.2);
                screen.optionButtons[0].Click();
            }
            else
            {
                screen.nextDialogue();
                _game.Frames(2);
                screen.nextDialogue();
            }
        }

        _game.Frames(3);
    }

    /// <summary>
    /// Interrupts the running scene in the named way and leaves the waiting for its end to the
    /// caller. "title" has no case of its own: it reaches the default, as a misspelt name would.
    /// </summary>
    private void BreakOff(string by)
    {
        switch (by)
        {
            case "skip":
                DialogueScreen screen = _game.The<DialogueScreen>();
                // A skip stops at a choice, so the first answer is given and the skip repeated, up
                // to three times or until the screen is gone.
                for (int i = 0; i < 3 && screen.IsActiveAndEnabled; i++)
                {
                    screen.Skip();
                    _game.Seconds(1.5);
                    if (screen.IsWaitingChoice)
                    {
                        screen.optionButtons[0].Click();
                    }
                }

                break;
            case "journey":
                _game.Registry.SwitchScene(_game.Registry.GetSceneData("Front_School")!, 0, true, false, null);
                break;
            case "fight":
                // The fight is entered and left again here, because the checks afterwards expect a
                // player who is free to walk about.
                _game.Service<ICombatModeService>().EnterCombatImmediate();
                _game.Seconds(1.0);
                _game.Service<ICombatModeService>().ExitCombat();
                break;
            case "death":
                // The first fatal blow spares him.
                PlayerStats stats = _game.The<PlayerStats>();
                // Blows are repeated until the health is really gone, so the test needn't know how
                // many are spared.
                _game.Until(() =>
                {
                    stats.TakeDamage(1000000, true);
                    return stats.CurrentHealth <= 0f;
                });
                _game.Seconds(4.0);
                _game.The<GameOverUI>().restartButton!.Click();
                break;
            default:
                _game.Registry.ReturnToMainMenu();
                break;
        }
    }

    /// <summary>
    /// Looks for each trace a talk could leave: a running notice, a stage that is on, a built set,
    /// a screen that holds the game, and actors or "Talk " objects among the persistent roots.
    /// </summary>
    private void AssertNothingLeft()
    {
        Assert.Null(_game.Service<DialogueNotices>().Running);
        Assert.False(_game.The<TalkStage>().IsOn);
        Assert.Null(_game.Host.World.Find<StageSet>());
        Assert.False(_game.The<DialogueScreen>().HoldsGame);
        Assert.DoesNotContain(_game.Host.World.Persistent.RootTransforms, root => root.Object.Get<StageActor>() != null || root.Object.Name.StartsWith("Talk ", StringComparison.Ordinal));
    }

    private void AssertPlayable(string when)
    {
        PlayerManager player = _game.The<PlayerManager>();
        Assert.False(_game.Registry.IsInteractionLocked, when);
        Assert.True(player.IsMovementEnabled, when);
        Assert.Null(player.Get<StageActor>());
        Assert.False(_game.The<UIManager>().IsHudHidden, when);
        Assert.True(_game.The<TimeManager>().IsTimeEnabled, when);
        Assert.Equal("PlayerCamera", _game.The<CameraBrain>().Shot!.Name);
        Assert.True(_game.The<AudioManager>().IsMusicPlaying(), when);
    }
}
