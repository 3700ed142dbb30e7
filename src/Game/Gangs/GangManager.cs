using Corvane.Game.Characters;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Gangs;

/// <summary>Who belongs to the player's gang, and which four of them he takes along. The saved game remembers both by name.</summary>
public sealed class GangManager(SaveSystemManager saves, CharacterManager characters, QuestManager quests)
{
    public const int PartySlots = 4;

    /// <summary>Somebody else is in the party, or nobody any more.</summary>
    public event Action? PartyChanged;

    public bool IsUIPartyFull => GetAllCharactersInUIParty().Count >= PartySlots;

    private IReadOnlyList<string> _insisting = [];

    /// <summary>Whether somebody can't be sent home just now.</summary>
    public bool Insists(CharacterBaseStats who) => _insisting.Contains(who.characterId) || quests.GetActiveQuests().Any(quest => quest.company.Contains(who.characterId));

    private SaveModule_Inventory? Record => saves.GetSaveData()?.Inventory;

    /// <summary>Whoever is played comes along anyway: he is none of them meanwhile, and keeps his place among them.</summary>
    public List<CharacterBaseStats> GetAvailableAllies() => [.. (characters.GetSelectableAndAllyCharacters() ?? [])
        .Where(character => character.CanBeRole(CharacterType.Ally) && IsAllyAvailable(character) && !CharacterBaseStats.IsSame(character, characters.GetCurrentCharacter()))];

    public bool IsAllyAvailable(CharacterBaseStats character) => Record?.unlockedCharacters.Exists(character.MatchesSaveKey) ?? false;

    /// <returns>Whether he wasn't one of them yet.</returns>
    public bool AddAvailableAlly(CharacterBaseStats character)
    {
        if (Record is not { } record || IsAllyAvailable(character))
        {
            return false;
        }

        record.unlockedCharacters.Add(character.SaveKey);
        saves.SaveSoon();
        return true;
    }

    /// <summary>In the order in which they were chosen.</summary>
    public List<CharacterBaseStats> GetAllCharactersInUIParty()
    {
        List<CharacterBaseStats> ours = GetAvailableAllies();
        return [.. (Record?.partyMembers ?? []).Select(name => ours.Find(who => who.MatchesSaveKey(name))).OfType<CharacterBaseStats>().Distinct().Take(PartySlots)];
    }

    public bool AddCharacterToUIParty(CharacterBaseStats character)
    {
        List<CharacterBaseStats> party = GetAllCharactersInUIParty();
        if (party.Count >= PartySlots || party.Contains(character) || !IsAllyAvailable(character))
        {
            return false;
        }

        Keep([.. party, character]);
        return true;
    }

    public bool RemoveCharacterFromUIParty(CharacterBaseStats character)
    {
        List<CharacterBaseStats> party = GetAllCharactersInUIParty();
        if (Insists(character) || !party.Remove(character))
        {
            return false;
        }

        Keep(party);
        return true;
    }

    /// <summary>These belong to the party whatever the player says, until nobody insists any more. Whoever was chosen last makes room for them.</summary>
    public void Insist(IReadOnlyList<string> names)
    {
        _insisting = names;
        List<CharacterBaseStats> party = GetAllCharactersInUIParty(), insisting = GetAvailableAllies().FindAll(who => names.Contains(who.characterId));
        if (insisting.Exists(who => !party.Contains(who)))
        {
            Keep([.. insisting, .. party.Where(who => !insisting.Contains(who)).Take(PartySlots - insisting.Count)]);
        }
    }

    /// <summary>Who is played, and whom this version of the game doesn't know, keeps his name behind the others.</summary>
    private void Keep(List<CharacterBaseStats> party)
    {
        List<CharacterBaseStats> ours = GetAvailableAllies();
        Record!.partyMembers = [.. party.Select(static who => who.SaveKey), .. Record.partyMembers.Where(name => !ours.Exists(who => who.MatchesSaveKey(name)))];
        saves.SaveGame();
        PartyChanged?.Invoke();
    }
}
