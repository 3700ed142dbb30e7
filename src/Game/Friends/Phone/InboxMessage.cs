namespace Corvane.Game.Friends.Phone;

/// <summary>One message between the player and a friend. Names and order of the fields are the files' format.</summary>
public sealed class InboxMessage
{
    public int id;
    public string characterId = "";
    public string characterName = "";
    public MessageType type;

    /// <summary>The block of talk and the moment in it, as in "sinta_messages/idle1".</summary>
    public string locKey = "";
    public int dayReceived;
    public MessageState state;
    public bool fromPlayer;

    public bool IsWaiting => !fromPlayer && type != MessageType.Meeting && state is MessageState.Unread or MessageState.Read;
}

public enum MessageType
{
    Idle = 0,
    Invite = 1,

    /// <summary>Where and when he waits. Whoever comes has answered.</summary>
    Meeting = 2,
}

public enum MessageState
{
    Unread = 0,
    Read = 1,
    Replied = 2,
    Expired = 3,
}

/// <summary>The saved form of the inbox.</summary>
public sealed class PhoneMessagesSaveData
{
    public List<InboxMessage> messages = [];
    public int nextMessageId = 1;
    public int lastProcessedDay;
    public List<DayMapEntry> lastTalkedDay = [];
    public List<DayMapEntry> lastInviteRollDay = [];
}

public sealed class DayMapEntry
{
    public string characterId = "";
    public int day;
}
