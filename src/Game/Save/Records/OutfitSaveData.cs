namespace Corvane.Game.Save.Records;

/// <summary>What somebody wears who isn't played just now.</summary>
public sealed class OutfitSaveData
{
    public string characterId = "";
    public string equippedSkinId = "";
    public string hair = "";
    public string topWear = "";
    public string bottomWear = "";
    public string shoes = "";
}
