namespace Corvane.Game.Things.Clothes;

/// <summary>What a costume is sold and worn as. Places on a body are only the four between whole costumes and beards; saved games name them.</summary>
public enum CostumeType
{
    FULL_COSTUME = 0,
    TOP_WEAR = 1,
    BOTTOM_WEAR = 2,
    SHOES = 3,
    HAIR = 4,
    BEARD = 5,
}
