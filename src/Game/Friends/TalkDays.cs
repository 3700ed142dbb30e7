using System.Globalization;
using Corvane.Game.Core;
using Corvane.Game.Phone;
using Corvane.Game.Save;

namespace Corvane.Game.Friends;

/// <summary>Remembers with whom the player spent time on which day: each friend has time for him once a day.</summary>
public sealed class TalkDays(SaveSystemManager saves, TimeManager time, PhoneMessageService phone)
{
    private const string SaveKey = "SocialNPC_InteractionDayMap";

    public bool HasInteractedToday(string npcId) => npcId.Length > 0 && Read().TryGetValue(npcId, out int day) && day == time.CurrentDay;

    /// <summary>How many days ago they last had time for each other; none if they never had.</summary>
    public int DaysSince(string npcId) => Read().TryGetValue(npcId, out int day) ? time.CurrentDay - day : 0;

    /// <summary>He had his time with the player, and won't write that he misses him.</summary>
    public void MarkAsInteractedToday(NPCDataSO friend)
    {
        MarkInteractedTodayExternal(friend.npcId);
        phone.MarkTalkedNow(friend.relationShipData?.characterId ?? "");
    }

    /// <summary>Only the day is used up.</summary>
    public void MarkInteractedTodayExternal(string npcId)
    {
        if (npcId.Length == 0)
        {
            return;
        }

        Dictionary<string, int> days = Read();
        days[npcId] = time.CurrentDay;
        saves.SetStringValue(SaveKey, string.Join(',', days.Select(static pair => string.Create(CultureInfo.InvariantCulture, $"{pair.Key}:{pair.Value}"))));
    }

    private Dictionary<string, int> Read()
    {
        var days = new Dictionary<string, int>();
        foreach (string item in saves.GetStringValue(SaveKey).Split(','))
        {
            if (item.Split(':') is [var id, var text] && int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int day))
            {
                days[id] = day;
            }
        }

        return days;
    }
}
