using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Places;

/// <summary>The fridge at home, where Aunt Wulan leaves something for every day.</summary>
public sealed class FridgeInteractable : ScreenInteractable
{
    protected override string Screen => Screens.Fridge;

    protected override void OnWake() => objName = "FRIDGE_OPEN";

    /// <summary>Nor does anybody who gets up from his bed open this one.</summary>
    protected override bool IsOpen() => base.IsOpen() && !IsWalledOff;
}
