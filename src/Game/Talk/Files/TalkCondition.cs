namespace Corvane.Game.Talk.Files;

/// <summary>A line above a talk's head that must hold before it is heard.</summary>
public readonly record struct TalkCondition(TalkConditionKind Kind, string Value, bool IsNot = false);

public enum TalkConditionKind
{
    /// <summary>That quest is done.</summary>
    After,

    /// <summary>That quest isn't done yet.</summary>
    Before,
    Flag,

    /// <summary>The player is that character.</summary>
    As,

    /// <summary>It is that part of the day, or dark, or Saturday.</summary>
    At,
}
