/*
 * Checks the dialogs, fades and short news that other parts of the game ask for through Screens,
 * where requests can overlap. A question replaces the one before it, messages queue up, a fade
 * that is replaced still completes, and news are dropped when their manager is switched off. The
 * tests collect what the callbacks report in lists, so that the order and the number of calls are
 * checked together.
 */
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Kit;
using Corvane.Game.UI;
using Corvane.Game.UI.Dialogs;
using Corvane.Play;

namespace Corvane.Game.Tests.UI;

public sealed class DialogTests : IDisposable
{
    private readonly OpenGame _game = new OpenGame().InTheMenu();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void An_answer_counts_once_and_may_open_the_next_question()
    {
        ConfirmationUI question = _game.The<ConfirmationUI>();
        var answers = new List<string>();
        // Replaced by the next question before anybody answers, so neither of its callbacks may
        // run: the word must not turn up in the answers.
        _game.Screens.ShowConfirmation("forgotten", () => answers.Add("forgotten"), () => answers.Add("forgotten"));
        _game.Screens.ShowConfirmation("first", () =>
        {
            answers.Add("first");
            // Opened from within the answer to the first, on the same dialog. Closing the first
            // must not close this one along with it.
            _game.Screens.ShowConfirmation("second", () => answers.Add("second"), () => answers.Add("no"));
        }, null);
        _game.Frames(2);
        _game.Click(question, "Paper/Yes");
        Assert.Equal("second", question.messageText!.Text);
        Assert.True(question.IsActiveAndEnabled);
        _game.Frames();
        _game.Press(Key.Escape);
        // Escape has already answered no, so Enter finds no question and adds nothing.
        _game.Press(Key.Enter);
        Assert.Equal(["first", "no"], answers);
        Assert.False(question.IsActiveAndEnabled);
    }

    [Fact]
    public void Messages_wait_for_their_turn_and_the_same_is_told_once()
    {
        MessageDialogUI message = _game.The<MessageDialogUI>();
        int read = 0;
        _game.Screens.ShowMessageDialog("a", null);
        _game.Screens.ShowMessageDialog("a", null);
        _game.Screens.ShowMessageDialog("b", () => read++);
        var told = new List<string>();
        // The limit of 4 ends the loop even if a message never goes away. The second "a" is
        // swallowed, so two rounds are expected: "a", then "b".
        for (int i = 0; i < 4 && message.IsActiveAndEnabled; i++)
        {
            told.Add(message.messageText!.Text);
            _game.Frames(2);
            _game.Press(Key.Enter);
        }

        Assert.Equal(["a", "b"], told);
        Assert.Equal(1, read);
    }

    [Fact]
    public void Every_fade_completes_and_gives_its_lock_back_whatever_ends_it()
    {
        FadeUI fade = _game.The<FadeUI>();
        var done = new List<string>();
        // A lock of somebody else is held all the while. Only if each fade has returned exactly
        // its own is the game unlocked once this one is popped at the end.
        _game.Registry.PushInteractionLock("somebody else");
        Show("replaced");
        _game.Seconds(0.5);
        Assert.Empty(done);
        Show("chained", () => Show("chain"));
        Assert.Equal(["replaced"], done);
        // The chain starts inside the callback of the fade before it, so its time begins there.
        // The waits place its end between 3.3 and 3.5 seconds after "chained" was shown.
        _game.Seconds(0.2 + 1 + 0.1);
        Assert.Equal(["replaced", "chained"], done);
        _game.Seconds(1 + 0.5 + 0.5);
        Assert.True(fade.IsFading);
        _game.Seconds(0.2);
        Assert.False(fade.IsFading);
        Assert.Equal(0f, fade.canvasGroup!.Alpha);

        Show("switched off");
        _game.Frames(3);
        // Switching the object off in the middle must still run the callback, or whoever waits for
        // it would wait for ever.
        fade.Object.SetActive(false);
        Assert.False(fade.IsFading);
        Assert.Equal(["replaced", "chained", "chain", "switched off"], done);
        _game.Registry.PopInteractionLock("somebody else");
        Assert.False(_game.Registry.IsInteractionLocked);

        void Show(string name, Action? then = null) => _game.Screens.TriggerFadeUI(null, 1f, Color.Black, Color.White, () =>
        {
            done.Add(name);
            then?.Invoke();
        });
    }

    [Fact]
    public void News_that_was_cut_off_leaves_room_for_the_next()
    {
        UIManager manager = _game.The<UIManager>();
        _game.Screens.ShowLeaderboardToast("one");
        // Only one is shown at a time, so this one waits. Switching the manager off throws both
        // away, and "two" must then appear at once instead of queuing behind news that are gone.
        _game.Screens.ShowLeaderboardToast("lost");
        Assert.Equal(["one"], Toasts());
        manager.Object.SetActive(false);
        _game.Screens.ShowLeaderboardToast("nobody sees it");
        manager.Object.SetActive(true);
        _game.Frames(2);
        Assert.Empty(Toasts());
        _game.Screens.ShowLeaderboardToast("two");
        Assert.Equal(["two"], Toasts());
        _game.Seconds(5.4);
        Assert.Empty(Toasts());

        IEnumerable<string> Toasts() => manager.Transform.Children.Where(child => child.Object.Name == "RankingNews").Select(child => child.Object.GetBelow<Label>()!.Text);
    }
}
