namespace Corvane.Game.Save;

/// <summary>What the player finds in a slot.</summary>
public enum SlotState
{
    Empty,
    Filled,

    /// <summary>There is a file, but no game can be got out of it.</summary>
    Damaged,

    /// <summary>There is a file that another program holds; a moment later it may be readable.</summary>
    Busy,
}
