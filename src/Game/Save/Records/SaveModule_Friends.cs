using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;

namespace Corvane.Game.Save.Records;

/// <summary>Whom the player knows, how well, and what they wrote to each other.</summary>
public sealed class SaveModule_Friends
{
    public List<SerializableRelationshipEntry> relationships = [];
    public PhoneMessagesSaveData phone = new();

    /// <summary>The last day on which each of them had time for the player.</summary>
    public List<DayMapEntry> lastDays = [];

    /// <summary>The last day on which one of them told of himself, and had time for something else as well.</summary>
    public List<DayMapEntry> lastOwnStories = [];

    /// <summary>Who waits for the player somewhere.</summary>
    public List<MeetingRecord> meetings = [];

    /// <summary>The last day on which somebody had something new to show.</summary>
    public int lastMeetingDay;

    /// <summary>How many had it on that day.</summary>
    public int lastMeetings;

    /// <summary>What everybody in town has said, so that he says something else.</summary>
    public List<SaidLine> said = [];
}
