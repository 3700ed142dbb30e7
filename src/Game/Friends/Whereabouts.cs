using Corvane.Engine.Localisation;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Quests.World;
using Corvane.Game.Town;

namespace Corvane.Game.Friends;

/// <summary>Tells in words where a friend is at this hour.</summary>
public sealed class Whereabouts(Texts texts, TownScenes town, NPCSpawner spawner, QuestWorldSpawner questPeople, Companions companions)
{
    /// <summary>Whom a quest needs is where it wants him.</summary>
    public string Of(NPCDataSO friend) =>
        friend.schedule.Count == 0 ? texts.Get("PHONE_LOC_UNKNOWN")
        : companions.Has(friend.npcId) ? texts.Get("PHONE_WITH_YOU")
        : questPeople.IsInQuest(friend.npcId) || questPeople.FindFarAway(friend.npcId) != null ? texts.Get("PHONE_WAITS_FOR_YOU")
        : spawner.WhereIs(friend) is { } entry ? PhoneFormat.PlaceOf(entry, town.Places, texts)
        : texts.Get("PHONE_NOT_AROUND");
}
