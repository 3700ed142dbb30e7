using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Places;

/// <summary>The fridge at home, where Aunt Wulan leaves something for every day.</summary>
public sealed class FridgeInteractable : ScreenInteractable
{
    protected override string Screen => Screens.Fridge;

    protected override void OnWake() => objName = "FRIDGE_OPEN";
}
