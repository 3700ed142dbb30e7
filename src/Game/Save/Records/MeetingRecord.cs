namespace Corvane.Game.Save.Records;

/// <summary>That a friend waits for the player somewhere.</summary>
public sealed class MeetingRecord
{
    public string characterId = "";

    /// <summary>What they do there, as the talk's id.</summary>
    public string talk = "";

    /// <summary>The first day on which he is there.</summary>
    public int day;

    /// <summary>Whether he has waited there in vain before.</summary>
    public bool wasMissed;
}
