using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.UI;

namespace Corvane.Game.Interaction;

/// <summary>
/// The places that would serve the player now. Where several share the ground, the one he came to last shows its prompt and
/// has the interact key to itself; when he leaves it, the one before is offered again. A quest comes before a bench.
/// </summary>
public sealed class PlacesInReach
{
    private readonly UIRegistry _screens;
    private readonly GameRegistry _game;
    private readonly List<Interactable> _places = [];

    public PlacesInReach(UIRegistry screens, GameRegistry game, UserInterface controls)
    {
        (_screens, _game) = (screens, game);
        controls.Actions[Actions.Player]["Interact"].Performed += _ => Use();
        game.OnInteract += Use;
    }

    public Interactable? Offered => _places.Count > 0 ? _places[^1] : null;

    internal void Add(Interactable place)
    {
        int first = place.ComesLast ? 0 : place.ComesFirst ? -1 : _places.FindIndex(static other => other.ComesFirst);
        _places.Insert(first < 0 ? _places.Count : first, place);
        Show();
    }

    internal void Remove(Interactable place)
    {
        bool wasOffered = place == Offered;
        if (_places.Remove(place) && wasOffered)
        {
            Show();
        }
    }

    /// <summary>Says again what the key does, for a place where that has changed.</summary>
    internal void Refresh(Interactable place)
    {
        if (place == Offered)
        {
            Show();
        }
    }

    /// <summary>One press does one thing.</summary>
    private void Use()
    {
        if (Offered is { } place && _game.TryClaimInteract())
        {
            place.Interact(null);
        }
    }

    private void Show()
    {
        if (Offered is { } place)
        {
            _screens.SetInteractableUIText(place.objName, place.interactionType);
        }
        else
        {
            _screens.DisableInteractionUI();
        }
    }
}
