namespace Corvane.Game.Quests.Washing;

/// <summary>A friend who works on the same wall: who, and from where to where, x to the right of whoever looks at it.</summary>
public sealed class HelpingHand
{
    public string person = "";
    public float from, to;

    /// <summary>Only after that talk has been heard.</summary>
    public string afterTalk = "";
}
