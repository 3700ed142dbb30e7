namespace Corvane.Game.Save.Records;

/// <summary>How far the player has come in a talk that he hasn't heard to its end.</summary>
public sealed class TalkBookmark
{
    public string talk = "";

    /// <summary>How many steps it has: another version of the talk begins from the start.</summary>
    public int steps;

    /// <summary>The step with the line that was being read.</summary>
    public int line;

    /// <summary>The steps before it that are done again, since they count when the talk is over.</summary>
    public List<int> done = [];
}
