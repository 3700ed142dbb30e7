using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Places;

/// <summary>The tall mirror between the clothes that are for sale.</summary>
public sealed class BoutiqueInteractable : ScreenInteractable
{
    protected override string Screen => Screens.Boutique;

    protected override void OnWake() => objName = "BOUTIQUE_TRY";
}
