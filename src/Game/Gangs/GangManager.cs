using Corvane.Game.Characters;
using Corvane.Game.Save;

namespace Corvane.Game.Gangs;

/// <summary>Who belongs to the player's gang. The saved game remembers them by name.</summary>
public sealed class GangManager(SaveSystemManager saves, CharacterManager characters)
{
    private List<string>? Names => saves.GetSaveData()?.Inventory.unlockedCharacters;

    public List<CharacterBaseStats> GetAvailableAllies() =>
        [.. (characters.GetSelectableAndAllyCharacters() ?? []).Where(character => character.CanBeRole(CharacterType.Ally) && IsAllyAvailable(character))];

    public bool IsAllyAvailable(CharacterBaseStats character) => Names?.Exists(character.MatchesSaveKey) ?? false;

    /// <returns>Whether he wasn't one of them yet.</returns>
    public bool AddAvailableAlly(CharacterBaseStats character)
    {
        if (Names is not { } names || IsAllyAvailable(character))
        {
            return false;
        }

        names.Add(character.SaveKey);
        saves.SaveGame();
        return true;
    }
}
