using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Quests.Carrying;

/// <summary>Clothes that somebody has brought along: the interact key puts on what the step asks for, right there.</summary>
public sealed class PutsOn : StepPart
{
    /// <summary>What lies there until he has it on.</summary>
    public SceneObject? clothes;

    [Inject] private InventoryManager _inventory = null!;
    [Inject] private SkinManager _wardrobe = null!;
    [Inject] private AudioManager _audio = null!;

    internal override bool HasKey => Step.IsOpen;

    internal override bool OnKey()
    {
        if (_inventory.Find(Step.Progress?.targetType ?? "") is not CostumeSO costume)
        {
            return false;
        }

        _audio.PlaySFX("Cloth");
        _wardrobe.Wear(costume);
        clothes?.SetActive(false);
        return true;
    }
}
