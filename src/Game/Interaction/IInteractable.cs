namespace Corvane.Game.Interaction;

public interface IInteractable
{
    /// <summary>Does what there is to do here; false when nobody is near enough or it isn't the time.</summary>
    bool Interact(Interactor? interactor);
}
