namespace Corvane.Game.Player.Feet;

/// <summary>By what the spine knows how steep the ground is.</summary>
public enum SlopeLeaningType
{
    Disabled,
    GroundBelow,
    GroundUnderFeet,
    HeightBetweenFeet,
}
