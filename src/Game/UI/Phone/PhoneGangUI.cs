/*
 * Lists the player's people, those fighting beside him first, and shows the chosen one on the
 * sheet. Fill works out the place once for each line and passes it to ShowMember, so that line and
 * sheet agree until the next Refresh.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Party;

namespace Corvane.Game.UI.Phone;

/// <summary>The player's own people: who is beside him now, and where the others are.</summary>
public sealed class PhoneGangUI : PhoneApp
{
    public PhoneContactsSO? roster;

    /// <summary>Whoever is looked at, from head to foot.</summary>
    public Image? detailFigure;
    public Label? detailName;
    public Label? detailWorth;
    public Label? detailPlace;
    public Label? detailText;

    [Inject] private GangManager _gang = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private Whereabouts _whereabouts = null!;

    protected override void Fill()
    {
        // Allies without characterData are dropped here, which the null-forgiving access below
        // relies on.
        List<AllyAI> beside = [.. _enemies.GetActiveAllies().OfType<AllyAI>().Where(static ally => ally.characterData != null)];
        // DistinctBy keeps the first of each SaveKey, so somebody who is both beside him and
        // available gets one line, from the active ally.
        foreach (CharacterBaseStats who in beside.Select(static ally => ally.characterData!).Concat(_gang.GetAvailableAllies()).DistinctBy(static who => who.SaveKey))
        {
            // Null for whoever isn't beside him; the place, the bar and its visibility all depend
            // on it.
            AllyAI? ally = beside.Find(ally => ally.characterData == who);
            NPCDataSO? friend = roster?.socialContacts.Find(friend => friend.npcId == who.characterId);
            string place = ally != null ? Host.Texts.Get("PHONE_WITH_YOU") : friend != null ? _whereabouts.Of(friend) : "";
            if (Add(() => ShowMember(who, place)) is not { } entry)
            {
                return;
            }

            Write(entry, "Name", who.characterName);
            Write(entry, "Second", place);
            // Here the bar shows health: 30 of 120 gives 0.25. A maximum of 0 is kept out of the
            // division and gives a full bar.
            Draw(entry, who.characterSprite, ally is { MaxHealth: > 0 } ? (float)ally.CurrentHealth / ally.MaxHealth : 1f);
            entry.Transform.Find("Bond")?.Object.SetActive(ally != null);
        }
    }

    private void ShowMember(CharacterBaseStats who, string place)
    {
        detailFigure?.PictureName = PartySlot.Photo + who.characterSprite;
        detailName?.Text = who.characterName;
        detailWorth?.Text = AllyButton.WorthOf(who);
        detailPlace?.Text = place;
        // The description is a text key; an empty one isn't looked up.
        detailText?.Text = who.description.Length > 0 ? Host.Texts.Get(who.description) : "";
    }
}
