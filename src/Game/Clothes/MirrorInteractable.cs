using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Clothes;

/// <summary>A place from which one looks into a mirror.</summary>
public abstract class MirrorInteractable : Interactable
{
    [Inject] private GameManager _game = null!;

    /// <summary>The scene of the screen that opens.</summary>
    protected abstract string Screen { get; }

    protected bool IsLooking => World.GetScene(Screen) != null || World.IsLoading(Screen);

    protected override bool IsOpen() => !IsLooking && base.IsOpen();

    protected override bool Act()
    {
        Leave();
        _game.LoadScene(Screen);
        return true;
    }
}
