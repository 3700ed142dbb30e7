using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Places;

/// <summary>The wardrobe at home.</summary>
public sealed class WardrobeInteractable : ScreenInteractable
{
    protected override string Screen => Screens.Wardrobe;

    protected override void OnWake() => objName = "WARDROBE_OPEN";
}
