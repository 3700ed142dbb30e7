/*
 * Leaves the opening to ScreenInteractable and supplies only which screen and the name to show.
 */
using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Places;

/// <summary>The counter of Kios Kilat.</summary>
public sealed class KioskInteractable : ScreenInteractable
{
    protected override string Screen => Screens.Kiosk;

    protected override void OnWake() => objName = "KIOSK_PROMPT";
}
