namespace Corvane.Game.Combat;

/// <summary>Whether a fighter of this style comes close or keeps off and throws.</summary>
public enum SlotPreference
{
    Inner = 0,
    Outer = 1,
}
