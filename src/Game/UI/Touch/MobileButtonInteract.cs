using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;

namespace Corvane.Game.UI.Touch;

/// <summary>The button on the screen that does what the prompt offers; it is there while the prompt is.</summary>
public sealed class MobileButtonInteract : Component
{
    public Button? virtualInteractButton;
    public bool isMobile;

    /// <summary>What tells that there is something to do.</summary>
    public SceneObject? prompt;

    [Inject] private GameManager _game = null!;

    protected override void OnEnable()
    {
        if (isMobile)
        {
            virtualInteractButton?.Clicked.Add(Interact);
        }
    }

    protected override void OnDisable() => virtualInteractButton?.Clicked.Remove(Interact);

    protected override void OnFrame() => virtualInteractButton?.Object.SetActive(prompt is null or { IsActive: true });

    private void Interact() => _game.NotifyInteract();
}
