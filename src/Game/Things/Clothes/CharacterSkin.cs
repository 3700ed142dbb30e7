using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Things.Clothes;

/// <summary>Dresses a body in what the player wears, from the moment when he puts it on.</summary>
public sealed class CharacterSkin : Component
{
    /// <summary>What fits under a helmet.</summary>
    private const string FlatHair = "hair-buzzed";

    public SkinnedRenderer? Hair;
    public SkinnedRenderer? TopWear;
    public SkinnedRenderer? BottomWear;
    public SkinnedRenderer? Shoes;

    [Inject] private SkinManager _wardrobe = null!;

    private CostumeSO? _triedOn;
    private bool _hasHelmet;

    /// <summary>Whether his hair lies flat under something.</summary>
    [NotAuthored]
    public bool HasHelmet
    {
        get => _hasHelmet;
        set
        {
            _hasHelmet = value;
            Show(Hair, CostumeType.HAIR);
        }
    }

    /// <summary>Shows something over what he wears without putting it on; nothing takes it off again.</summary>
    public void TryOn(CostumeSO? costume)
    {
        _triedOn = costume;
        ApplyEquippedPlayerSkin();
    }

    public void ApplyEquippedPlayerSkin()
    {
        Show(Hair, CostumeType.HAIR);
        Show(TopWear, CostumeType.TOP_WEAR);
        Show(BottomWear, CostumeType.BOTTOM_WEAR);
        Show(Shoes, CostumeType.SHOES);
        if (GetAbove<PlayerStats>(true) is { } wearer)
        {
            wearer.HitEffectName = _wardrobe.HitEffectName;
        }
    }

    protected override void OnEnable()
    {
        _wardrobe.OnSkinEquipped += Follow;
        _wardrobe.OnSkinPartEquipped += Follow;
        ApplyEquippedPlayerSkin();
    }

    protected override void OnDisable()
    {
        _wardrobe.OnSkinEquipped -= Follow;
        _wardrobe.OnSkinPartEquipped -= Follow;
    }

    private void Follow(CostumeSO costume) => ApplyEquippedPlayerSkin();

    private void Follow(CostumeType type, CostumeSO costume) => ApplyEquippedPlayerSkin();

    private void Show(SkinnedRenderer? part, CostumeType type)
    {
        if (part != null)
        {
            part.Mesh = _hasHelmet && type == CostumeType.HAIR ? FlatHair : (_triedOn?.HasPart(type) == true ? _triedOn : _wardrobe.GetEquippedPart(type)).GetMesh(type);
        }
    }
}
