/*
 * Passes each call on to the current Service and softens its absence: commands then do nothing,
 * lookups and lists give null, and the override checks give false. No character is remembered
 * here, so an answer depends on whether a service is present at that moment.
 */
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Characters;

/// <summary>Stands before the roster: nobody is there while it is missing.</summary>
public sealed class CharacterRegistry : Registry<ICharacterService>, ICharacterService
{
    /// <summary>
    /// A call made while there is no service is dropped, not kept here for later, so it has to be
    /// made again once one is present.
    /// </summary>
    public void Initialize() => Service?.Initialize();

    public void SetCurrentCharacter(CharacterBaseStats character) => Service?.SetCurrentCharacter(character);

    public void SetPlayerSelectedCharacter(CharacterBaseStats character) => Service?.SetPlayerSelectedCharacter(character);

    public CharacterBaseStats? GetPlayerSelectedCharacter() => Service?.GetPlayerSelectedCharacter();

    public void SetDefaultCharacter(CharacterBaseStats character) => Service?.SetDefaultCharacter(character);

    public CharacterBaseStats? GetDefaultCharacter() => Service?.GetDefaultCharacter();

    public CharacterBaseStats? GetCurrentCharacter() => Service?.GetCurrentCharacter();

    public CharacterBaseStats? GetCharacterByName(string name) => Service?.GetCharacterByName(name);

    /// <summary>
    /// Null means that no service answered, while an empty list can come from a roster with nobody
    /// available; callers have to handle both.
    /// </summary>
    public List<CharacterBaseStats>? GetAvailableCharacters() => Service?.GetAvailableCharacters();

    public List<CharacterBaseStats>? GetSelectableAndAllyCharacters() => Service?.GetSelectableAndAllyCharacters();

    public Template? GetCharacterTemplate(CharacterBaseStats? character) => Service?.GetCharacterTemplate(character);

    public Template? GetAllyTemplate(CharacterBaseStats? character) => Service?.GetAllyTemplate(character);

    public CharacterBaseStats? GetCharacterStats(Template? template) => Service?.GetCharacterStats(template);

    public void SetQuestCharacterOverride(CharacterBaseStats? character, SpawnArea area) => Service?.SetQuestCharacterOverride(character, area);

    public void RemoveQuestCharacterOverride() => Service?.RemoveQuestCharacterOverride();

    /// <summary>
    /// The conditional call yields a nullable bool, and without a service the null becomes false:
    /// no quest counts as deciding who is played.
    /// </summary>
    public bool HasQuestCharacterOverride(SpawnArea currentArea) => Service?.HasQuestCharacterOverride(currentArea) ?? false;

    public bool HasQuestCharacterOverride() => Service?.HasQuestCharacterOverride() ?? false;

    public CharacterBaseStats? GetActiveCharacter(SpawnArea currentArea) => Service?.GetActiveCharacter(currentArea);

    public Template? GetActiveCharacterTemplate(SpawnArea currentArea) => Service?.GetActiveCharacterTemplate(currentArea);

    public List<CharacterTemplatePair>? GetAllyTemplates() => Service?.GetAllyTemplates();
}
