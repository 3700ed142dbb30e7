using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Things.Clothes;

/// <summary>Something to put on: a haircut, a piece, or a whole costume that dresses several parts of the body. What it leaves out stays as it is.</summary>
public sealed class CostumeSO : ItemSO, IChecked
{
    /// <summary>The parts of a body that can be dressed.</summary>
    public static readonly IReadOnlyList<CostumeType> Parts = [CostumeType.HAIR, CostumeType.TOP_WEAR, CostumeType.BOTTOM_WEAR, CostumeType.SHOES];

    public CostumeType category;

    /// <summary>Everybody has it from the start.</summary>
    public bool isDefaultCostume;

    /// <summary>Parts that content/people/wardrobe.txt cuts for everybody who can be played, like "top-hoodie".</summary>
    public string hairMesh = "";

    /// <summary>Whether it is a haircut that nobody asks for twice: it isn't on the barber's chart.</summary>
    public bool isUnfinished;
    public string topWearMesh = "";
    public string bottomWearMesh = "";
    public string shoesMesh = "";

    /// <summary>What flies where its wearer hits; without one it is what the blow itself brings.</summary>
    public string hitEffectName = "";

    /// <summary>Whose colours these are.</summary>
    public CharacterFaction gang = CharacterFaction.None;

    public bool HasPart(CostumeType type) => GetMesh(type).Length > 0;

    public string GetMesh(CostumeType type) => type switch
    {
        CostumeType.HAIR => hairMesh,
        CostumeType.TOP_WEAR => topWearMesh,
        CostumeType.BOTTOM_WEAR => bottomWearMesh,
        CostumeType.SHOES => shoesMesh,
        _ => "",
    };

    public void Check(IContentCheck check)
    {
        check.NeedText(itemNameLocalizationKey);
        check.NeedText("ITEM_DESC_" + itemID);
        if (category == CostumeType.FULL_COSTUME ? !Parts.Any(HasPart) : !HasPart(category))
        {
            check.Mistake($"'{itemID}' dresses nothing that it is worn as");
        }
    }
}
