namespace Corvane.Game.Player;

/// <summary>The roles that a character can take.</summary>
[Flags]
public enum CharacterType
{
    None = 0,
    Player = 1,
    Ally = 2,
    Enemy = 4,
    NPC = 8,
}
