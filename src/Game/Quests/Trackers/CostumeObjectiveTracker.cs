using Corvane.Game.Core;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Sees what the player wears, also when he wore it before anybody asked for it.</summary>
public sealed class CostumeObjectiveTracker : ObjectiveTracker
{
    private readonly InventoryManager _things;

    public CostumeObjectiveTracker(QuestManager quests, TimeManager time, InventoryManager things) : base(quests, time)
    {
        _things = things;
        things.Changed += Look;
        quests.QuestStarted += _ => Look();
        quests.OnObjectiveUpdated += (_, _) => Look();
        time.OnTimeOfDayChanged += _ => Look();
    }

    private void Look() => CompleteFirst(ObjectiveType.EquipCostume, step => _things.IsEquipped(_things.Find(step.targetType)));
}
