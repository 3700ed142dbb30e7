using Corvane.Game.Core;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Friends;

/// <summary>
/// Remembers with whom the player spent time on which day: each friend has time for one thing a day. What he tells of himself
/// was his own wish, and leaves that to the player.
/// </summary>
public sealed class TalkDays(SaveSystemManager saves, TimeManager time, PhoneMessageService phone)
{
    private SaveModule_Friends? Record => saves.GetSaveData()?.Friends;

    public bool HasInteractedToday(string npcId) => Find(Record?.lastDays, npcId)?.day == time.CurrentDay;

    /// <summary>Whether the player may still choose something to do with him today.</summary>
    public bool HasTimeToday(string npcId) => !HasInteractedToday(npcId) || Find(Record?.lastOwnStories, npcId)?.day == time.CurrentDay;

    /// <summary>How many days ago they last had time for each other; none if they never had.</summary>
    public int DaysSince(string npcId) => Find(Record?.lastDays, npcId) is { } last ? time.CurrentDay - last.day : 0;

    /// <summary>He had his time with the player, and won't write that he misses him.</summary>
    public void MarkAsInteractedToday(NPCDataSO friend)
    {
        MarkInteractedTodayExternal(friend.npcId);
        phone.MarkTalkedNow(friend.relationShipData?.characterId ?? "");
    }

    /// <summary>He has told of himself. Nobody does that twice a day.</summary>
    public void MarkOwnStoryToday(NPCDataSO friend)
    {
        bool hasTime = HasTimeToday(friend.npcId);
        MarkAsInteractedToday(friend);
        if (hasTime && Record is { } record)
        {
            Note(record.lastOwnStories, friend.npcId);
        }
    }

    /// <summary>Only the day is used up.</summary>
    public void MarkInteractedTodayExternal(string npcId)
    {
        if (npcId.Length == 0 || Record is not { } record)
        {
            return;
        }

        Note(record.lastDays, npcId);
        record.lastOwnStories.RemoveAll(entry => entry.characterId == npcId);
        saves.SaveSoon();
    }

    private static DayMapEntry? Find(List<DayMapEntry>? days, string npcId) => days?.Find(entry => entry.characterId == npcId);

    private void Note(List<DayMapEntry> days, string npcId)
    {
        DayMapEntry? last = Find(days, npcId);
        if (last == null)
        {
            days.Add(last = new DayMapEntry { characterId = npcId });
        }

        last.day = time.CurrentDay;
    }
}
