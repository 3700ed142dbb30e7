using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Places;

/// <summary>The wardrobe at home.</summary>
public sealed class WardrobeInteractable : ScreenInteractable
{
    protected override string Screen => Screens.Wardrobe;

    protected override void OnWake() => objName = "WARDROBE_OPEN";

    /// <summary>Nobody at the fridge opens it through the thin wall between kitchen and bed.</summary>
    protected override bool IsOpen() => base.IsOpen() && !IsWalledOff;
}
