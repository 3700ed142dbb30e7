using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Characters;

/// <summary>Stands before the roster: nobody is there while it is missing.</summary>
public sealed class CharacterRegistry : ICharacterService
{
    private ICharacterService? _implementation;

    public void RegisterImplementation(ICharacterService service) => _implementation = service;

    public void Initialize() => _implementation?.Initialize();

    public void SetCurrentCharacter(CharacterBaseStats character) => _implementation?.SetCurrentCharacter(character);

    public void SetPlayerSelectedCharacter(CharacterBaseStats character) => _implementation?.SetPlayerSelectedCharacter(character);

    public CharacterBaseStats? GetPlayerSelectedCharacter() => _implementation?.GetPlayerSelectedCharacter();

    public void SetDefaultCharacter(CharacterBaseStats character) => _implementation?.SetDefaultCharacter(character);

    public CharacterBaseStats? GetDefaultCharacter() => _implementation?.GetDefaultCharacter();

    public CharacterBaseStats? GetCurrentCharacter() => _implementation?.GetCurrentCharacter();

    public CharacterBaseStats? GetCharacterByName(string name) => _implementation?.GetCharacterByName(name);

    public List<CharacterBaseStats>? GetAvailableCharacters() => _implementation?.GetAvailableCharacters();

    public List<CharacterBaseStats>? GetSelectableAndAllyCharacters() => _implementation?.GetSelectableAndAllyCharacters();

    public Template? GetCharacterTemplate(CharacterBaseStats? character) => _implementation?.GetCharacterTemplate(character);

    public Template? GetAllyTemplate(CharacterBaseStats? character) => _implementation?.GetAllyTemplate(character);

    public CharacterBaseStats? GetCharacterStats(Template? template) => _implementation?.GetCharacterStats(template);

    public void SetQuestCharacterOverride(CharacterBaseStats? character, SpawnArea area) => _implementation?.SetQuestCharacterOverride(character, area);

    public void RemoveQuestCharacterOverride() => _implementation?.RemoveQuestCharacterOverride();

    public bool HasQuestCharacterOverride(SpawnArea currentArea) => _implementation?.HasQuestCharacterOverride(currentArea) ?? false;

    public bool HasQuestCharacterOverride() => _implementation?.HasQuestCharacterOverride() ?? false;

    public CharacterBaseStats? GetActiveCharacter(SpawnArea currentArea) => _implementation?.GetActiveCharacter(currentArea);

    public Template? GetActiveCharacterTemplate(SpawnArea currentArea) => _implementation?.GetActiveCharacterTemplate(currentArea);

    public List<CharacterTemplatePair>? GetAllyTemplates() => _implementation?.GetAllyTemplates();
}
