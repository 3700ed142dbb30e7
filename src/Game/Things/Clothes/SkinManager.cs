using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Things.Clothes;

/// <summary>
/// Which costumes the player owns, and what he wears. Only the slot's record knows it: another slot brings its own, and an id that
/// this version of the game doesn't know stays there. Everybody who can be played keeps his own clothes; what is owned belongs to all.
/// </summary>
public sealed class SkinManager
{
    private const string DefaultId = "own", Own = "-own", Head = "head-own";

    private readonly SaveSystemManager _saves;
    private readonly Log _log;

    private readonly UserInterface _interface;

    public SkinManager(SaveSystemManager saves, PlayerRegistry players, UserInterface screens, Host host)
    {
        (_saves, _interface, _log, Library) = (saves, screens, host.Log, new CostumeLibrary(host.Assets));
        OnSkinEquipped += _ => DressPhotographs();
        OnSkinPartEquipped += (_, _) => DressPhotographs();
        saves.OnReloadFromSave += ApplyEquippedSkin;
        saves.OnGameLeft += screens.Clothes.Clear;
        players.PlayerRegistered += player => Dress(player.character?.characterId ?? "");
    }

    /// <summary>Raised after something new came into the wardrobe.</summary>
    public event Action<CostumeSO>? OnSkinAdded;

    /// <summary>Raised after a whole costume was put on, or somebody else's clothes count.</summary>
    public event Action<CostumeSO>? OnSkinEquipped;

    /// <summary>Raised after a single part was put on.</summary>
    public event Action<CostumeType, CostumeSO>? OnSkinPartEquipped;

    public CostumeLibrary Library { get; }

    /// <summary>The clothes in which everybody came.</summary>
    public CostumeSO DefaultSkin => Library.FindById(DefaultId)!;

    /// <summary>Whose colours he wears: those of his top. None in clothes of his own choice.</summary>
    public CharacterFaction WornColours => GetEquippedPart(CostumeType.TOP_WEAR).gang;

    /// <summary>What flies where he hits; empty for what each blow brings.</summary>
    public string HitEffectName => GetEquippedPart(CostumeType.TOP_WEAR).hitEffectName;

    private SaveData? Record => _saves.GetSaveData();

    public bool IsSkinOwned(CostumeSO? costume) => costume != null && (costume.isDefaultCostume || Record?.Inventory.ownedSkins.Contains(costume.itemID) == true);

    /// <summary>Gives it to the player for good, and saves.</summary>
    public void AddOwnedSkin(CostumeSO? costume)
    {
        if (costume == null || Record is not { } record)
        {
            return;
        }

        if (!IsSkinOwned(costume))
        {
            record.Inventory.ownedSkins.Add(costume.itemID);
            _log.Info($"[SkinManager] Added {costume.itemName} to the wardrobe.");
            OnSkinAdded?.Invoke(costume);
        }

        _saves.SaveSoon();
    }

    public void RemoveOwnedSkin(CostumeSO? costume) => Record?.Inventory.ownedSkins.Remove(costume?.itemID ?? "");

    public IReadOnlyCollection<CostumeSO> GetAvailableCostumes() => Library.GetAll();

    public IReadOnlyList<string> GetOwnedSkinIds() => Record?.Inventory.ownedSkins ?? [];

    public IEnumerable<CostumeSO> GetOwnedCostumes() => Library.GetAll().Where(IsSkinOwned);

    /// <summary>Puts on every part that the costume has, and saves.</summary>
    public void SetEquippedSkin(CostumeSO? costume)
    {
        if (costume == null || Record is not { } record)
        {
            return;
        }

        record.Inventory.equippedSkinId = costume.itemID;
        foreach (CostumeType part in CostumeSO.Parts)
        {
            if (costume.HasPart(part))
            {
                record.equippedItems[part.ToString()] = costume.itemID;
            }
        }

        if (!IsSkinOwned(costume))
        {
            record.Inventory.ownedSkins.Add(costume.itemID);
        }

        OnSkinEquipped?.Invoke(costume);
        _saves.SaveGame();
    }

    /// <summary>The last whole costume that was put on; single parts may cover it since.</summary>
    public CostumeSO GetEquippedSkin() => Library.FindById(Record?.Inventory.equippedSkinId) ?? DefaultSkin;

    /// <summary>Lets everybody who shows his clothes look again.</summary>
    public void ApplyEquippedSkin() => OnSkinEquipped?.Invoke(GetEquippedSkin());

    /// <summary>Whoever calls it saves the game.</summary>
    public void SetEquippedPart(CostumeType type, CostumeSO? costume)
    {
        if (costume == null || Record is not { } record)
        {
            return;
        }

        if (costume.HasPart(type))
        {
            record.equippedItems[type.ToString()] = costume.itemID;
        }

        OnSkinPartEquipped?.Invoke(type, costume);
    }

    /// <summary>What he wears there; without anything special his own clothes.</summary>
    public CostumeSO GetEquippedPart(CostumeType type) =>
        Library.FindById(Record?.equippedItems.GetValueOrDefault(type.ToString())) is { } costume && costume.HasPart(type) ? costume : DefaultSkin;

    /// <summary>Puts something on as what it is: a piece alone, or a whole costume. It saves.</summary>
    public void Wear(CostumeSO costume)
    {
        if (costume.category == CostumeType.FULL_COSTUME)
        {
            SetEquippedSkin(costume);
        }
        else
        {
            SetEquippedPart(costume.category, costume);
            _saves.SaveGame();
        }
    }

    /// <summary>Whether all of it is seen on him.</summary>
    public bool IsWorn(CostumeSO costume)
    {
        foreach (CostumeType part in CostumeSO.Parts)
        {
            if (costume.HasPart(part) && GetEquippedPart(part).GetMesh(part) != costume.GetMesh(part))
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>The name of a picture of it on whoever is played, for costumes that nobody has drawn.</summary>
    public string GetPhotograph(CostumeSO costume)
    {
        string kind = costume.category switch
        {
            CostumeType.HAIR => "head",
            CostumeType.BOTTOM_WEAR => "legs",
            CostumeType.SHOES => "feet",
            _ => "chest",
        };
        return GetPhotograph(kind, costume);
    }

    /// <summary>The name of any of the game's photographs, with whoever is played in that costume.</summary>
    public string GetPhotograph(string kind, CostumeSO costume) =>
        $"{kind}-{(Record?.Inventory.wearerId is { Length: > 0 } wearer ? wearer : "arga")}:{string.Join(',', CostumeSO.Parts.Where(costume.HasPart).Select(costume.GetMesh))}";

    /// <summary>Whoever could be played and isn't, and stands somewhere as himself, is seen there in what he wore last.</summary>
    public void Dress(PersonFigure figure)
    {
        if (figure.IsInParts || Record?.Inventory.outfits.Find(outfit => outfit.characterId == figure.Person) is not { } outfit)
        {
            return;
        }

        string[] pieces = [.. CostumeSO.Parts.Select(part => Library.FindById(WornIn(outfit, part)) is { } costume && costume.HasPart(part) ? costume.GetMesh(part) : DefaultSkin.GetMesh(part))];
        if (Array.TrueForAll(pieces, static piece => piece.EndsWith(Own, StringComparison.Ordinal)))
        {
            return;
        }

        foreach (string piece in pieces.Prepend(Head))
        {
            figure.World.Create(piece, figure.Transform).Add<SkinnedRenderer>().Mesh = piece;
        }
    }

    private static string WornIn(OutfitSaveData outfit, CostumeType part) => part switch
    {
        CostumeType.HAIR => outfit.hair,
        CostumeType.TOP_WEAR => outfit.topWear,
        CostumeType.BOTTOM_WEAR => outfit.bottomWear,
        _ => outfit.shoes,
    };

    /// <summary>Portraits show everybody in what he wears, also those who aren't played just now.</summary>
    private void DressPhotographs()
    {
        _interface.Clothes.Clear();
        if (Record is not { } record)
        {
            return;
        }

        foreach (OutfitSaveData outfit in record.Inventory.outfits)
        {
            Photograph(outfit.characterId, part => WornIn(outfit, part));
        }

        Photograph(record.Inventory.wearerId, part => record.equippedItems.GetValueOrDefault(part.ToString(), ""));

        void Photograph(string person, Func<CostumeType, string> worn)
        {
            string[] pieces = [.. CostumeSO.Parts.Select(part => Library.FindById(worn(part))?.GetMesh(part) ?? "").Where(static mesh => mesh.Length > 0 && !mesh.EndsWith(Own, StringComparison.Ordinal))];
            if (pieces.Length > 0)
            {
                _interface.Clothes[person] = string.Join(',', pieces);
            }
        }
    }

    /// <summary>Whoever is played from now on puts on what he wore last; the one before him keeps what he wears.</summary>
    private void Dress(string characterId)
    {
        if (characterId.Length == 0 || Record is not { } record || record.Inventory.wearerId == characterId)
        {
            return;
        }

        SaveModule_Inventory wardrobe = record.Inventory;
        if (wardrobe.wearerId.Length > 0)
        {
            wardrobe.outfits.RemoveAll(outfit => outfit.characterId == wardrobe.wearerId);
            wardrobe.outfits.Add(new OutfitSaveData
            {
                characterId = wardrobe.wearerId, equippedSkinId = wardrobe.equippedSkinId ?? "",
                hair = Worn(CostumeType.HAIR), topWear = Worn(CostumeType.TOP_WEAR), bottomWear = Worn(CostumeType.BOTTOM_WEAR), shoes = Worn(CostumeType.SHOES),
            });
            OutfitSaveData own = wardrobe.outfits.Find(outfit => outfit.characterId == characterId) ?? new OutfitSaveData();
            wardrobe.outfits.Remove(own);
            wardrobe.equippedSkinId = own.equippedSkinId;
            _saves.SetEquippedItem(nameof(CostumeType.HAIR), own.hair);
            _saves.SetEquippedItem(nameof(CostumeType.TOP_WEAR), own.topWear);
            _saves.SetEquippedItem(nameof(CostumeType.BOTTOM_WEAR), own.bottomWear);
            _saves.SetEquippedItem(nameof(CostumeType.SHOES), own.shoes);
        }

        wardrobe.wearerId = characterId;
        ApplyEquippedSkin();

        string Worn(CostumeType part) => record.equippedItems.GetValueOrDefault(part.ToString(), "");
    }
}
