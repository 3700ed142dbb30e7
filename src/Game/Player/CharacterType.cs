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

public enum CharacterTier
{
    Normal = 0,
    Common = 1,
    Rare = 2,
    SuperRare = 3,
    SuperSuperRare = 4,
}

public enum CharacterRole
{
    Player = 0,
    Ally = 1,
}

public enum EnemyRank
{
    Basic = 0,
    Tough = 1,
    Elite = 2,
    Boss = 3,
}
