using Corvane.Game.Quests;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;

namespace Corvane.Play.Knacks;

/// <summary>He puts on what is asked for. The mirror has play scripts of its own.</summary>
internal sealed class MirrorKnack(Wanderer player) : Knack(player)
{
    public override bool Play(double now)
    {
        if (Player.Step is { type: ObjectiveType.EquipCostume } dress && Player.Service<InventoryManager>().Find(dress.targetType) is CostumeSO costume)
        {
            Player.Service<SkinManager>().Wear(costume);
        }

        return false;
    }
}
