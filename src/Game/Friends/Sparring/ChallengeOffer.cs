using Corvane.Engine;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;

namespace Corvane.Game.Friends.Sparring;

/// <summary>Before somebody who wants a round: whoever wants one too is asked once more. Everybody else walks on.</summary>
public sealed class ChallengeOffer : Interactable
{
    [Inject] private UIRegistry _uiRegistry = null!;

    internal Action? Accepted { get; set; }

    protected override void OnWake()
    {
        base.OnWake();
        interactionType = InteractionType.COMBAT;
    }

    protected override bool Act()
    {
        _uiRegistry.ShowConfirmation(Host.Texts.Get("FIGHT_OFFER", values: [objName]), () => Accepted?.Invoke(), null);
        return true;
    }
}
