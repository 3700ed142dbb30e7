using Corvane.Game.Core;
using Corvane.Game.Phone;
using Corvane.Game.Save;

namespace Corvane.Game.Friends;

/// <summary>Remembers with whom the player spent time on which day: each friend has time for him once a day.</summary>
public sealed class TalkDays(SaveSystemManager saves, TimeManager time, PhoneMessageService phone)
{
    public bool HasInteractedToday(string npcId) => Find(npcId)?.day == time.CurrentDay;

    /// <summary>How many days ago they last had time for each other; none if they never had.</summary>
    public int DaysSince(string npcId) => Find(npcId) is { } last ? time.CurrentDay - last.day : 0;

    /// <summary>He had his time with the player, and won't write that he misses him.</summary>
    public void MarkAsInteractedToday(NPCDataSO friend)
    {
        MarkInteractedTodayExternal(friend.npcId);
        phone.MarkTalkedNow(friend.relationShipData?.characterId ?? "");
    }

    /// <summary>Only the day is used up.</summary>
    public void MarkInteractedTodayExternal(string npcId)
    {
        if (npcId.Length == 0 || saves.GetSaveData() is not { } record)
        {
            return;
        }

        DayMapEntry? last = Find(npcId);
        if (last == null)
        {
            record.Friends.lastDays.Add(last = new DayMapEntry { characterId = npcId });
        }

        last.day = time.CurrentDay;
        saves.SaveSoon();
    }

    private DayMapEntry? Find(string npcId) => saves.GetSaveData()?.Friends.lastDays.Find(entry => entry.characterId == npcId);
}
