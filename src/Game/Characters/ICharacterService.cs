/*
 * Sets the contract for asking and changing who is played, with CharacterRegistry as an
 * implementation that forwards to another service of this same type. Lists are nullable like the
 * single results, since the registry has nothing to return while its service is missing.
 */
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Characters;

/// <summary>Who is played, who was picked, whom a quest puts in, and what everybody looks like.</summary>
public interface ICharacterService
{
    void Initialize();

    void SetCurrentCharacter(CharacterBaseStats character);

    void SetPlayerSelectedCharacter(CharacterBaseStats character);

    CharacterBaseStats? GetPlayerSelectedCharacter();

    void SetDefaultCharacter(CharacterBaseStats character);

    CharacterBaseStats? GetDefaultCharacter();

    CharacterBaseStats? GetCurrentCharacter();

    CharacterBaseStats? GetCharacterByName(string name);

    List<CharacterBaseStats>? GetAvailableCharacters();

    List<CharacterBaseStats>? GetSelectableAndAllyCharacters();

    /// <summary>
    /// The method fixes the role, not the argument: one character may have a model here and another
    /// through GetAllyTemplate.
    /// </summary>
    Template? GetCharacterTemplate(CharacterBaseStats? character);

    Template? GetAllyTemplate(CharacterBaseStats? character);

    CharacterBaseStats? GetCharacterStats(Template? template);

    /// <summary>Lets a quest decide who is played in one area.</summary>
    void SetQuestCharacterOverride(CharacterBaseStats? character, SpawnArea area);

    void RemoveQuestCharacterOverride();

    /// <summary>
    /// Asks about one area; the overload without an argument asks whether an override exists at
    /// all.
    /// </summary>
    bool HasQuestCharacterOverride(SpawnArea currentArea);

    bool HasQuestCharacterOverride();

    CharacterBaseStats? GetActiveCharacter(SpawnArea currentArea);

    Template? GetActiveCharacterTemplate(SpawnArea currentArea);

    List<CharacterTemplatePair>? GetAllyTemplates();
}
