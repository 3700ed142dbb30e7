/*
 * Decides whether a friend can be recruited or taken along, and carries out both. ShowGang sets up
 * the two buttons from the gang's state; Recruit rolls for acceptance, and GoOnTogether either
 * parts from a companion or passes to AskAlong. That leads to ComeAlong, directly or after a
 * spoken answer, where the friend in the street is replaced by a companion.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Friends;

namespace Corvane.Game.UI.Friends;

/// <content>Friends who fight: first they have to belong to the gang, then they come along whenever they are asked.</content>
public sealed partial class SocialInteractUI
{
    private void ShowGang(NPCDataSO friend, bool hasTime)
    {
        CharacterBaseStats? ally = friend.recruitAllyCharacter;
        bool isOurs = ally != null && _gang.IsAllyAvailable(ally);
        Show(recruitButton, hasTime && friend is { canRecruit: true, recruitInSocialMode: true } && ally != null && !isOurs);
        Caption(recruitButton, "people-group", Text("SOCIAL_RECRUIT"));
        if (recruitButton != null)
        {
            // With a threshold of 40, a level of 39 locks the button and 40 opens it.
            recruitButton.LockReason = _currentRelationship < friend.recruitRelationshipThreshold
                ? Text("SOCIAL_RECRUIT_HINT", friend.recruitRelationshipThreshold) : null;
        }

        // At work nobody can leave.
        Show(companyButton, isOurs && _currentSocialNPC?.agent != null);
        bool isAlong = ally != null && _companions.IsAlong(ally);
        Caption(companyButton, "person-walking", Text(isAlong ? "SOCIAL_PART" : "SOCIAL_COMPANY"));
        if (companyButton != null)
        {
            // Insisting comes first: a companion who will not be sent away is locked even if the
            // party has room. A full party locks the button for those who are not in it yet.
            companyButton.LockReason = isAlong && _gang.Insists(ally!) ? Text("PARTY_ANYWAY") : _gang.IsUIPartyFull && !_gang.GetAllCharactersInUIParty().Contains(ally!) ? Text("SOCIAL_COMPANY_FULL") : null;
        }
    }

    private void Recruit()
    {
        if (_currentNPCData is not { recruitAllyCharacter: { } ally } friend)
        {
            return;
        }

        // Marked before the roll, so a refusal uses up the day too.
        _days.MarkAsInteractedToday(friend);
        // With a chance of 30, a draw of 29 accepts and 30 refuses.
        bool isAccepted = Host.Chance.Whole(0, 100) < friend.GetRecruitAcceptChance(_currentRelationship);
        if (isAccepted && _gang.AddAvailableAlly(ally))
        {
            _quests.OnAllyRecruited(friend.npcId);
        }

        Log.Info($"[SocialInteractUI] {friend.npcName} {(isAccepted ? "ACCEPTED -> Corvane Army" : "REJECTED the invite (retry next day)")}");
        Play(_friendTalks.GetAnswer(friend.npcId, isAccepted ? "recruit_yes" : "recruit_no"), isAccepted ? () => _audio.PlaySFX("FriendJoined") : null, "");
    }

    /// <summary>Whoever was beside the player already goes his own way.</summary>
    private void GoOnTogether()
    {
        if (_currentNPCData?.recruitAllyCharacter is { } ally && _companions.IsAlong(ally) && _gang.RemoveCharacterFromUIParty(ally))
        {
            CloseUI();
        }
        else
        {
            AskAlong(true);
        }
    }

    /// <param name="says">Whether he has a word for it, once a day.</param>
    private void AskAlong(bool says)
    {
        // Leaves the menu open and changes nothing when the friend cannot fight or a full party
        // has no place for him.
        if (_currentNPCData is not { recruitAllyCharacter: { } ally } friend || _currentSocialNPC is not { } person
            || (_gang.IsUIPartyFull && !_gang.GetAllCharactersInUIParty().Contains(ally)))
        {
            return;
        }

        if (says && _friendTalks.GetAnswer(friend.npcId, "recruit_yes") is { } answer && _said.IsFresh(answer, 1))
        {
            Play(answer, () => ComeAlong(friend, ally, person), "");
        }
        else
        {
            // Closing clears the current person, so the next call works with the locals taken
            // above.
            CloseUI();
            ComeAlong(friend, ally, person);
        }
    }

    private void ComeAlong(NPCDataSO friend, CharacterBaseStats ally, SocialNPC person)
    {
        // This may run after a talk, and the person can be gone by then. Place and yaw are read
        // before the despawn, so that the companion appears where he stood.
        if (person.IsAlive())
        {
            (Vector3 place, float yaw) = (person.Body.Position, person.Body.Yaw);
            _friends.DespawnNPC(friend.npcId);
            _companions.ComeAlong(ally, place, yaw);
        }
    }
}
