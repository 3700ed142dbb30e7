/*
 * Gives an item its rank, colour and optional picture; a rank left unset reads as LEGENDARY, which
 * is 0.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;

namespace Corvane.Game.Things;

public sealed class RaritySO : Asset
{
    public Rarity rarity;
    public Color rarityColor;
    public Picture? raritySprite;
}

public enum Rarity
{
    LEGENDARY = 0,
    EPIC = 1,
    RARE = 2,
    NORMAL = 3,
    MYTHIC = 4,
}
