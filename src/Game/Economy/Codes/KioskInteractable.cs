using Corvane.Game.Interaction;

namespace Corvane.Game.Economy.Codes;

/// <summary>The counter of Kios Kilat, where one whispers.</summary>
public sealed class KioskInteractable : ScreenInteractable
{
    protected override string Screen => RedeemCodeUI.ScreenScene;

    protected override void OnWake() => objName = "KIOSK_PROMPT";
}
