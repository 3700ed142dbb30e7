/*
 * Ties the counter to the shop's screen and sets its prompt key on waking.
 */
using Corvane.Game.Interaction;

namespace Corvane.Game.Economy.Kiosk;

/// <summary>The counter of Kios Kilat.</summary>
public sealed class KioskInteractable : ScreenInteractable
{
    protected override string Screen => ShopUI.ScreenScene;

    protected override void OnWake() => objName = "KIOSK_PROMPT";
}
