namespace Corvane.Game.Combat.Styles;

/// <summary>Why a move can't be learned or trained further.</summary>
public enum UnlockRefusal
{
    None = 0,
    AlreadyUnlocked = 1,

    /// <summary>No move of this style.</summary>
    UnknownNode = 2,

    /// <summary>It stands in the style, but no press leads to it.</summary>
    Unreachable = 3,
    ParentLocked = 4,
    MasteryTooLow = 5,
    NotEnoughPoints = 6,
    StyleNotOwned = 7,
    NodeLocked = 8,
    RankMaxed = 9,
}
