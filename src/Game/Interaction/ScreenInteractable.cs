using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Interaction;

/// <summary>A thing that one looks at closely: its screen opens over the place.</summary>
public abstract class ScreenInteractable : Interactable
{
    [Inject] private GameManager _game = null!;

    /// <summary>The scene of the screen that opens.</summary>
    protected abstract string Screen { get; }

    protected bool IsShowing => World.GetScene(Screen) != null || World.IsLoading(Screen);

    protected override bool IsOpen() => !IsShowing && base.IsOpen();

    protected override bool Act()
    {
        Leave();
        _game.LoadScene(Screen);
        return true;
    }
}
