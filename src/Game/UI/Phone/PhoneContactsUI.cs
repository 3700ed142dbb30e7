/*
 * Lists the friends of the roster in the phone and describes the chosen one on the sheet beside
 * it. The base class calls Fill whenever it rebuilds the list, and each line keeps a callback to
 * ShowFriend, which the base runs when the line is pressed or rested on. Places and levels are
 * read at the moment of writing, so a line that is already shown stays as it is until the next
 * Refresh.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs.Party;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Phone;

/// <summary>Everybody whom the player knows, and where each is now.</summary>
public sealed class PhoneContactsUI : PhoneApp
{
    public PhoneContactsSO? roster;

    /// <summary>The friend from head to foot.</summary>
    public Image? detailFigure;
    public Label? detailName;
    public Label? detailLevel;
    public Bar? detailBar;
    public Label? detailSchedule;

    [Inject] private RelationshipSystemManager _relationships = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private Whereabouts _whereabouts = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;

    protected override void Fill()
    {
        foreach (NPCDataSO friend in roster?.socialContacts ?? [])
        {
            // Add has to stand last: it puts a line in the list at once, so whoever is still
            // locked or is being played must be ruled out before it.
            if (friend.IsUnlockedByQuest(_quests) && !_playerRegistry.IsPlayed(friend.npcId) && Add(() => ShowFriend(friend)) is { } entry)
            {
                Write(entry, "Name", _talks.NameOf(friend.npcId));
                Write(entry, "Second", _whereabouts.Of(friend));
                Draw(entry, friend.relationShipData?.characterSprite ?? "", LevelOf(friend) / 100f);
            }
        }
    }

    /// <summary>
    /// Without relationship data the level is 0. The bars take a share of 100, so a level of 45 is
    /// drawn as 0.45.
    /// </summary>
    private int LevelOf(NPCDataSO friend) => _relationships.GetRelationshipData(friend.relationShipData?.characterId ?? "")?.relationshipLevel ?? 0;

    private void ShowFriend(NPCDataSO friend)
    {
        // Without data the stage is Stranger, which becomes the text key STAGE_STRANGER below.
        string stage = _relationships.GetRelationshipData(friend.relationShipData?.characterId ?? "")?.GetStageAsString() ?? nameof(RelationshipStage.Stranger);
        detailFigure?.PictureName = PartySlot.Photo + friend.relationShipData?.characterSprite;
        detailName?.Text = _talks.NameOf(friend.npcId);
        detailLevel?.Text = $"{LevelOf(friend)}%  ({Host.Texts.Get("STAGE_" + stage.ToUpperInvariant())})";
        detailBar?.SetSilently(LevelOf(friend) / 100f);
        detailSchedule?.Text = friend.schedule.Count == 0 ? Host.Texts.Get("PHONE_NO_SCHEDULE") : string.Join("\n", friend.schedule.Select(Describe));
    }

    private string Describe(NPCScheduleEntry entry)
    {
        string line = $"{PhoneFormat.Time(entry.timeOfDay, Host.Texts)}: {PhoneFormat.PlaceOf(entry, _town.Places, Host.Texts)}";
        // A null label for the days leaves the line with time and place alone.
        return Weekdays.GetDisplayLabel(entry.activeDays, Host.Texts) is { } days ? $"{line} ({days})" : line;
    }
}
