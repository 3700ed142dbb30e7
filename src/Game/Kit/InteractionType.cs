namespace Corvane.Game.Kit;

/// <summary>What the interact key would do here.</summary>
public enum InteractionType
{
    PICK_UP = 0,
    TELEPORT = 1,
    DIALOGUE = 2,
    SHOP = 3,
    PLAY = 4,
    COMBAT = 5,
    INTERACT = 6,
}
