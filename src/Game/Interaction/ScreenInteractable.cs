using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Interaction;

/// <summary>A thing that one looks at closely: its screen opens over the place.</summary>
public abstract class ScreenInteractable : Interactable
{
    [Inject] private Screens _screens = null!;

    /// <summary>The scene of the screen that opens.</summary>
    protected abstract string Screen { get; }

    protected bool IsShowing => _screens.IsOpen(Screen);

    protected override bool IsOpen() => !IsShowing && base.IsOpen();

    protected override bool Act()
    {
        Leave();
        _screens.Open(Screen);
        return true;
    }
}
