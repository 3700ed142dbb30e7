using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Quests;

namespace Corvane.Game.Places;

/// <summary>The corner of the workshop where motorcycles are for sale, once its owner has built one for the player.</summary>
public sealed class MotorcycleShopInteractable : Interactable
{
    private const string OpensAfter = "M10";

    [Inject] private Screens _screens = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TestSwitches _switches = null!;

    protected override void OnWake() => objName = "RIDE_SHOP";

    /// <summary>While his first one is being built and tried, nothing here speaks of buying another.</summary>
    protected override bool IsOpen() => !_screens.IsOpen(Screens.Motorcycles) && !_quests.IsQuestActive(OpensAfter) && base.IsOpen();

    protected override bool Act()
    {
        if (!_quests.IsQuestCompleted(OpensAfter) && !_switches.AreDoorsOpen)
        {
            Wonder("RIDE_SHOP_LATER");
            return true;
        }

        Leave();
        _screens.Open(Screens.Motorcycles);
        return true;
    }
}
