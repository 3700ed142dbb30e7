/*
 * Plays the tutorial spotlight, the small key lessons and the handing over of the phone in an
 * opened game, with pressed keys and simulated seconds in place of a person. Most tests take the
 * same path: StartTutorial gets steps and the controls they belong to, time passes until input
 * counts, a key is pressed, and then the spotlight, the time scale and the save are compared. The
 * waits belong to what is tested, since a press during a change of step is ignored. The test class
 * holds one game, which the constructor prepares and Dispose closes.
 */
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.UI;
using Corvane.Game.UI.Map;
using Corvane.Game.UI.Phone;
using Corvane.Play;

namespace Corvane.Game.Tests.UI;

public sealed class TutorialTests : IDisposable
{
    private readonly OpenGame _game = new OpenGame().InTheStreet();

    private UITutorialController Spotlight => _game.Screens.GetTutorialController()!;

    private SaveSystemManager Saves => _game.Service<SaveSystemManager>();

    /// <summary>
    /// The field initialiser has opened the game before this body runs, so the controller can be
    /// reached here. xUnit makes a new instance for each case, so each begins with its own game.
    /// </summary>
    public TutorialTests() => Spotlight.IsSilent = false;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Each_step_brightens_its_control_and_whatever_is_missing_is_left_out()
    {
        Rectangle map = Part("Map"), money = Part("Day/Gold"), gone = Part("Quest/Stroke");
        // The middle control is switched off, so step 1 has nothing to light and the index must go
        // from 0 straight to 2.
        gone.Object.SetActive(false);
        Spotlight.StartTutorial(Steps("three", 3), [map, gone, money], false, true);
        _game.Seconds(0.9);
        // The last argument of StartTutorial asks for the pause: with true the time scale is 0
        // while the lesson is up, with false it stays 1.
        Assert.Equal((0, 0f), (Spotlight.CurrentStepIndex, _game.Host.Time.Scale));
        AssertHole(map);

        _game.Press(Key.Enter);
        // The first press leads from step 0 to step 2 and begins the transition. This second one
        // falls into it and must be swallowed, or the last step would be over before anybody saw
        // it.
        _game.Press(Key.Enter);
        Assert.Equal((true, 2), (Spotlight.IsTransitioning, Spotlight.CurrentStepIndex));
        _game.Seconds(0.4);
        AssertHole(money);
        _game.Press(Key.Enter);
        Assert.Equal((false, 1f, true), (Spotlight.IsActive, _game.Host.Time.Scale, Saves.IsTutorialCompleted("three")));

        // "three" is saved as completed by now, so it doesn't start again, though its first
        // control could be shown.
        Spotlight.StartTutorial(Steps("three", 3), [map], false, true);
        Assert.False(Spotlight.IsActive);

        // With no control to light nothing starts, and nothing is saved as completed either, so
        // the lesson can still come later.
        Spotlight.StartTutorial(Steps("too early", 1), [gone], false, true);
        Assert.Equal((false, false), (Spotlight.IsActive, Saves.IsTutorialCompleted("too early")));
    }

    /// <summary>Whoever leaves the first of several pages reads the next another time, and in the street whoever walks on has read enough.</summary>
    [Fact]
    public void What_was_left_goes_on_where_it_was_and_walking_on_ends_it()
    {
        Rectangle map = Part("Map"), money = Part("Day/Gold");
        // The same lesson is begun twice. Escape on page 0 saves no completion and the next start
        // opens page 1; Escape there, on the last page, completes it.
        foreach (int page in (int[])[0, 1])
        {
            Spotlight.StartTutorial(Steps("left", 2), [map, money], false, true);
            Assert.Equal((page, false), (Spotlight.CurrentStepIndex, Saves.IsTutorialCompleted("left")));
            _game.Seconds(1.2);
            _game.Press(Key.Escape);
            Assert.False(Spotlight.IsActive);
            _game.Seconds(1.2);
        }

        Assert.True(Saves.IsTutorialCompleted("left"));
        // W is down before the lesson starts, and two seconds of holding it end nothing. It has to
        // be let go and pressed anew to count as walking on.
        _game.Host.Devices.Set(Key.W, true);
        Spotlight.StartTutorial(Steps("walking", 1), [map], false, true);
        _game.Seconds(2.0);
        Assert.True(Spotlight.IsActive, "nobody could read it");
        _game.Host.Devices.Set(Key.W, false);
        _game.Seconds(0.2);
        _game.Host.Devices.Set(Key.W, true);
        _game.Seconds(0.1);
        Assert.False(Spotlight.IsActive);
    }

    /// <summary>Its own pause is its own: what lies beneath stays as it was, however it ends.</summary>
    [Fact]
    public void Whatever_ends_or_replaces_it_gives_back_only_what_it_took()
    {
        Rectangle map = Part("Map");
        // The game is paused before the lesson comes, so the time scale must still be 0 after
        // Escape has closed it.
        _game.Registry.SetPaused(true);
        Spotlight.StartTutorial(Steps("over a menu", 1), [map], false, true);
        _game.Seconds(0.9);
        _game.Press(Key.Escape);
        Assert.Equal((false, 0f), (Spotlight.IsActive, _game.Host.Time.Scale));
        _game.Registry.SetPaused(false);

        Spotlight.StartTutorial(Steps("pausing", 1), [map], false, true);
        // A start replaces the lesson that is running. The first had stopped time and the second
        // doesn't want that, so the scale has to be back at 1.
        Spotlight.StartTutorial(Steps("running", 1), [map], false, false);
        _game.Frames();
        Assert.Equal(("running", 1f), (Spotlight.CurrentTutorialId, _game.Host.Time.Scale));

        // Begun anew while the one before still fades: the old end takes nothing away.
        Spotlight.CancelTutorial();
        _game.Seconds(0.1);
        Spotlight.StartTutorial(Steps("running", 1), [map], false, true);
        _game.Seconds(1.0);
        Assert.True(Spotlight.canvasGroup!.Object.IsActive);
        Assert.Equal((true, 1f), (Spotlight.IsActive, Spotlight.canvasGroup.Alpha));
        // A reload of the save ends a running lesson as well, and gives back the time it had
        // stopped.
        Saves.NotifyReloadFromSave();
        _game.Frames();
        Assert.Equal((false, 1f), (Spotlight.IsActive, _game.Host.Time.Scale));
    }

    [Fact]
    public void The_key_that_goes_on_presses_nothing_else()
    {
        Rectangle map = Part("Map");
        Spotlight.StartTutorial(Steps("before", 1), [map], false, true);
        _game.Seconds(0.9);
        // Enter would also press whatever has the focus. With the skip button focused, one Enter
        // must still do no more than lead from step 0 to step 1.
        Spotlight.skipButton!.Focus();
        Spotlight.StartTutorial(Steps("after", 2), [map, map], false, true);
        _game.Seconds(0.9);
        _game.Press(Key.Enter);
        Assert.Equal((true, 1), (Spotlight.IsActive, Spotlight.CurrentStepIndex));
    }

    /// <summary>Whoever reads that M shows the town presses M, and sees the town.</summary>
    [Theory]
    [InlineData("map", Key.M, PadButton.Up)]
    [InlineData("phone", Key.P, PadButton.Left)]
    [InlineData("map", null, PadButton.Up)]
    [InlineData("phone", null, PadButton.Left)]
    public void A_key_that_the_text_names_works_at_once(string lesson, Key? key, PadButton button)
    {
        // While this flag is set the phone is away, so it is cleared for the phone lesson to bring
        // it out.
        Saves.SetGameFlag(PhoneOpener.AwayFlag, false);
        var data = _game.Host.Assets.Get<UITutorialDataSO>("tutorials/" + lesson)!;
        Spotlight.StartTutorial(data, [Part("Map")], false, true);
        _game.Seconds(0.9);
        // First comes the key of the other lesson, P for "map" and M for "phone": it must neither
        // end the lesson nor open anything.
        _game.Press(lesson == "map" ? Key.P : Key.M);
        Assert.Equal((true, false, false), (Spotlight.IsActive, IsPhoneOut(), _game.The<MiniMapManager>().IsExpanded));
        if (key != null)
        {
            _game.Press(key.Value);
        }
        else
        {
            // Connecting the pad, pressing and letting go each get frames of their own, so that
            // every change is seen as input.
            _game.Host.Devices.SetPad(0, true);
            _game.Frames();
            _game.Host.Devices.Set(0, button, true);
            _game.Frames();
            _game.Host.Devices.Set(0, button, false);
            _game.Frames();
        }

        Assert.Equal((false, lesson == "phone", lesson == "map", true), (Spotlight.IsActive, IsPhoneOut(), _game.The<MiniMapManager>().IsExpanded, Saves.IsTutorialCompleted(lesson)));

        bool IsPhoneOut() => _game.The<PhoneController>().Object.IsActive;
    }

    /// <summary>Whoever presses once, after a moment without a press, means it, and what comes after it is for the screen below.</summary>
    [Fact]
    public void One_calm_press_counts_and_a_click_on_what_is_lit_works()
    {
        Rectangle map = Part("Map");
        Screen screen = Spotlight.canvasGroup!.Object.Get<Screen>()!;
        Spotlight.StartTutorial(Steps("calm", 1), [map], false, true);
        _game.Seconds(0.55);
        _game.Press(Key.Escape);
        // No time passes after the press: the screen has to be closed at once, not when a fade is
        // over.
        Assert.Equal((false, false), (Spotlight.IsActive, screen.IsOpen));

        Button lit = _game.The<PhoneOpener>().button!;
        int clicks = 0;
        lit.Clicked.Add(() => clicks++);
        // A control that is inactive would be left out and the lesson wouldn't start, so the
        // button is switched on first.
        lit.Object.SetActive(true);
        Spotlight.StartTutorial(Steps("lit", 1), [lit.Rectangle], false, true);
        _game.Seconds(0.55);
        Assert.True(screen.IsOpen);
        _game.Host.Devices.Pointer = lit.Rectangle.ScreenArea.Center;
        _game.Frames();
        _game.Host.Devices.Set(MouseButton.Left, true);
        _game.Frames();
        _game.Host.Devices.Set(MouseButton.Left, false);
        _game.Frames();
        // The one click does both: it reaches the lit button and ends the lesson.
        Assert.Equal((1, false), (clicks, Spotlight.IsActive));
    }

    [Fact]
    public void Keys_are_named_until_they_were_used_once()
    {
        LessonsUI lessons = _game.The<LessonsUI>();
        _game.Seconds(4.0);
        Assert.Equal((1f, _game.Host.Texts.Get("LESSON_WALK", "Tutorial")), (lessons.panel!.Alpha, lessons.text!.Text));
        _game.Host.Devices.Set(Key.W, true);
        _game.Seconds(1.5);
        _game.Host.Devices.Set(Key.W, false);
        Assert.True(Saves.IsTutorialCompleted("walk"));
        // The mouse is moved a little in each of 30 rounds, 1200 units in all, as a hand would
        // turn the view.
        for (int i = 0; i < 30; i++)
        {
            _game.Host.Devices.MoveMouse(new System.Numerics.Vector2(40f, 0f));
            _game.Frames();
        }

        _game.Seconds(1.0);
        Assert.Equal((true, 0f), (Saves.IsTutorialCompleted("look"), lessons.panel.Alpha));
    }

    [Fact]
    public void The_phone_explains_the_motorcycle_to_whoever_has_one()
    {
        SceneObject phone = _game.The<PhoneController>().Object;
        // Without a motorcycle the phone opens with no lesson, with one it opens with "ride". In
        // both rounds a single Escape must leave phone and lesson closed, which also makes the
        // second opening a new one.
        foreach (string? told in (string?[])[null, "ride"])
        {
            Saves.SetGameFlag("motorcycle_owned_0", told != null);
            phone.SetActive(true);
            _game.Seconds(0.6);
            Assert.Equal(told, Spotlight.CurrentTutorialId);
            _game.Seconds(1.0);

            // Whoever goes back wants neither the phone nor what is said about it.
            _game.Press(Key.Escape);
            _game.Seconds(1.0);
            Assert.Equal((false, false), (phone.IsActive, Spotlight.IsActive));
        }
    }

    [Fact]
    public void The_phone_comes_with_the_end_of_the_first_chapter()
    {
        PhoneHandover handover = _game.The<PhoneHandover>();
        _game.Service<QuestActionHandler>().PlaysOpenings = true;
        QuestManager quests = _game.The<QuestManager>();
        quests.ClearAllQuests();
        // Both quest ids are read from the handover itself, so the test follows its data when
        // other quests are chosen there.
        quests.StartQuest(handover.firstQuestId);
        Assert.True(Saves.GetGameFlag(PhoneOpener.AwayFlag));
        _game.Service<QuestActionHandler>().PlaysOpenings = false;
        quests.ClearAllQuests();
        quests.StartQuest(handover.untilQuestId);
        quests.CompleteQuestById(handover.untilQuestId);
        Assert.False(Saves.GetGameFlag(PhoneOpener.AwayFlag));
    }

    /// <summary>
    /// All steps carry the same texts, as only the id and the count matter here. The step at an
    /// index belongs to the control at the same index in the list given to StartTutorial.
    /// </summary>
    private static UITutorialDataSO Steps(string id, int count) => new()
    {
        tutorialId = id,
        steps = [.. Enumerable.Range(0, count).Select(_ => new TutorialStepData { titleKey = "MAP_TITLE", descriptionKey = "MAP_TEXT" })],
    };

    private Rectangle Part(string path) => (Rectangle)_game.The<UIManager>().Transform.Find(path)!;

    private void AssertHole(Rectangle target)
    {
        // The frame must match the control's area grown by 10 exactly. The dark panels need only
        // meet its left and top edge to two decimals.
        Area hole = Spotlight.frame!.ScreenArea, wanted = target.ScreenArea.Grow(10f);
        Assert.Equal((wanted.Left, wanted.Bottom, wanted.Width, wanted.Height), (hole.Left, hole.Bottom, hole.Width, hole.Height));
        Assert.Equal(hole.Left, Spotlight.leftPanel!.ScreenArea.Right, 2);
        Assert.Equal(hole.Top, Spotlight.topPanel!.ScreenArea.Bottom, 2);
    }
}
