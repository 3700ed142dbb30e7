using Corvane.Game.Combat.Mode;
using Corvane.Game.Kit;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Tells that a quest is lost though the player still stands: there is nothing to heal, only a fight to leave.</summary>
public sealed class LostQuests(UIRegistry ui, ICombatModeService fights)
{
    public void Show(RuntimeQuest quest) => ui.ShowGameOver(fights.ExitCombat, quest);
}
