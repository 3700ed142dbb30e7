/*
 * Offers a sparring round and starts it. ShowSparring decides whether the button is there and
 * whether it is locked; Spar, run once the question is confirmed, books the day, the slot and the
 * gain, then hands over to the person.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Quests;

namespace Corvane.Game.UI.Friends;

/// <content>Who knows the player a little, belongs to his gang, or trains anyway, fights a round with him.</content>
public sealed partial class SocialInteractUI
{
    public Button? sparringButton;

    [Inject] private SparringServiceImpl _slots = null!;
    [Inject] private Rivals _rivals = null!;

    private void ShowSparring(NPCDataSO friend, bool hasTime)
    {
        // A quest that asks for a match brings the button even when the friend has no time left
        // today.
        Show(sparringButton, (hasTime || _quests.AskForMatch(_time.CurrentTimeOfDay)) && _rivals.Would(friend, _game.CurrentScene?.sceneArea ?? default));
        Caption(sparringButton, "hand-fist", Text("SOCIAL_SPARRING", FriendName));
        if (sparringButton != null)
        {
            sparringButton.LockReason = _slots.CanAcceptChallenge ? null : Text("SOCIAL_SPARRING_DONE");
        }
    }

    private void Spar()
    {
        if (_currentNPCData is not { } friend || _currentSocialNPC is not { } person)
        {
            return;
        }

        _days.MarkAsInteractedToday(friend);
        _slots.ConsumeSlot();
        _relationships.IncreaseRelationshipLevel(BondId, _relationships.Growth.sparring, true);
        // Has to follow the gain above, since Hide clears the friend from whom BondId is read.
        Hide();
        person.StartSparring();
    }
}
