/*
 * Answers which character is played in a given area and hands out the model for a character in a
 * role. Initialize has to run first: it takes the assigned current character as both default and
 * selection, then fills the template cache from the roster. From then on the current, selected and
 * default characters are kept apart, and a quest's override is stored beside them without
 * replacing any. GetActiveCharacter weighs them for an area. The template lookups read the cache
 * alone, so a model that was not loaded comes back as null.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Characters;

/// <summary>Keeps the roster and its models ready, and remembers who is played.</summary>
public sealed class CharacterManager : Component
{
    public CharacterDatabase? database;

    /// <summary>Who the game starts with.</summary>
    public CharacterBaseStats? currentCharacter;

    private readonly Dictionary<string, Template> _loadedTemplates = [];
    private CharacterBaseStats? _defaultCharacter;
    private CharacterBaseStats? _playerSelectedCharacter;
    private CharacterBaseStats? _questCharacterOverride;
    private SpawnArea _questCharacterOverrideArea;
    private bool _isQuestCharacterEverywhere;

    /// <summary>
    /// Turns true at the end of LoadTemplates even if single models failed, so it says that the
    /// pass is over, not that each entry has a model.
    /// </summary>
    public bool TemplatesLoaded { get; private set; }

    public void Initialize()
    {
        Log.Info("[CharacterManager] Initializing...");
        _defaultCharacter = currentCharacter;
        _playerSelectedCharacter = currentCharacter;
        LoadTemplates();
    }

    public void SetCurrentCharacter(CharacterBaseStats character)
    {
        currentCharacter = character;
        // Selection and default are filled only while they are null; later calls change just the
        // current character, so the player's choice survives.
        _playerSelectedCharacter ??= character;
        _defaultCharacter ??= character;
    }

    public void SetPlayerSelectedCharacter(CharacterBaseStats character) => _playerSelectedCharacter = character;

    public CharacterBaseStats? GetPlayerSelectedCharacter() => _playerSelectedCharacter ?? _defaultCharacter;

    public void SetDefaultCharacter(CharacterBaseStats character) => _defaultCharacter = character;

    public CharacterBaseStats? GetDefaultCharacter() => _defaultCharacter;

    public CharacterBaseStats? GetCurrentCharacter() => currentCharacter;

    /// <summary>
    /// Compares the display name exactly, upper and lower case being distinct, and the first match
    /// in roster order wins.
    /// </summary>
    public CharacterBaseStats? GetCharacterByName(string name) => string.IsNullOrEmpty(name)
        ? null
        : database?.entries.Find(entry => entry.characterStats?.characterName == name)?.characterStats;

    public List<CharacterBaseStats> GetAvailableCharacters() => database?.GetAvailableCharacters() ?? [];

    public List<CharacterBaseStats> GetSelectableAndAllyCharacters() => database?.GetSelectableAndAllyCharacters() ?? [];

    public Template? GetCharacterTemplate(CharacterBaseStats? character) => TemplateOf(character, CharacterRole.Player);

    public Template? GetAllyTemplate(CharacterBaseStats? character) => TemplateOf(character, CharacterRole.Ally);

    /// <summary>
    /// Searches from model back to character through the cache. A null template must leave early,
    /// because entries without a loaded model also yield null and would match it.
    /// </summary>
    public CharacterBaseStats? GetCharacterStats(Template? template) => template == null
        ? null
        : database?.entries.Find(entry => entry.characterStats != null && TemplateOf(entry.characterStats, entry.role) == template)?.characterStats;

    /// <summary>Lets a quest decide who is played, in one area or everywhere.</summary>
    public void SetQuestCharacterOverride(CharacterBaseStats? character, SpawnArea area, bool isEverywhere = false)
    {
        // Null is ignored and leaves a running override as it is; ending one takes
        // RemoveQuestCharacterOverride.
        if (character != null)
        {
            _questCharacterOverride = character;
            _questCharacterOverrideArea = area;
            _isQuestCharacterEverywhere = isEverywhere;
        }
    }

    /// <summary>The player goes on as whom he has chosen.</summary>
    public void RemoveQuestCharacterOverride()
    {
        // With neither a selection nor a default the current character stays, so ending a quest
        // can't empty it.
        currentCharacter = GetPlayerSelectedCharacter() ?? currentCharacter;
        _questCharacterOverride = null;
        _questCharacterOverrideArea = 0;
        _isQuestCharacterEverywhere = false;
    }

    public bool HasQuestCharacterOverride(SpawnArea currentArea) => _questCharacterOverride != null && (_isQuestCharacterEverywhere || _questCharacterOverrideArea == currentArea);

    public bool HasQuestCharacterOverride() => _questCharacterOverride != null;

    /// <summary>Whom a quest forces on the player is himself only in that quest's area.</summary>
    public CharacterBaseStats? GetActiveCharacter(SpawnArea currentArea) =>
        HasQuestCharacterOverride(currentArea) ? _questCharacterOverride
        : currentCharacter == _questCharacterOverride ? GetPlayerSelectedCharacter() : currentCharacter;

    /// <summary>
    /// Outside the override's area a current character who is the quest's own gives way to the
    /// player's selection; the model is then looked up in the player role.
    /// </summary>
    public Template? GetActiveCharacterTemplate(SpawnArea currentArea) => GetCharacterTemplate(GetActiveCharacter(currentArea));

    public List<CharacterTemplatePair> GetAllyTemplates()
    {
        var pairs = new List<CharacterTemplatePair>();
        foreach (CharacterEntry entry in database?.GetEntriesByRole(CharacterRole.Ally) ?? [])
        {
            if (GetAllyTemplate(entry.characterStats) is { } template)
            {
                pairs.Add(new CharacterTemplatePair(entry.characterStats!, template));
            }
        }

        return pairs;
    }

    /// <summary>
    /// Somebody with the save key "hero" gets "hero_Player" and "hero_Ally", so both models are
    /// held side by side.
    /// </summary>
    private static string CacheKey(CharacterBaseStats character, CharacterRole role) => $"{character.SaveKey}_{role}";

    private Template? TemplateOf(CharacterBaseStats? character, CharacterRole role) =>
        character == null ? null : _loadedTemplates.GetValueOrDefault(CacheKey(character, role));

    private void LoadTemplates()
    {
        if (database == null)
        {
            Log.Error("[CharacterManager] No CharacterDatabase assigned!");
            return;
        }

        // Emptied first, so that a second Initialize keeps no models of entries that have gone.
        _loadedTemplates.Clear();
        foreach (CharacterEntry entry in database.entries)
        {
            if (entry.characterStats == null || !entry.templateReference.IsSet)
            {
                continue;
            }

            if (!Host.Assets.Has<Template>(entry.templateReference.Key))
            {
                Log.Warning($"[CharacterManager] {entry.CharacterName} has no model '{entry.templateReference}' as {entry.role}.");
            }
            else if (Host.Assets.Get(entry.templateReference) is { } template)
            {
                // Two entries with the same save key and role share one slot, and the later one
                // replaces the earlier.
                _loadedTemplates[CacheKey(entry.characterStats, entry.role)] = template;
            }
            else
            {
                Log.Error($"[CharacterManager] The model of {entry.CharacterName} as {entry.role} can't be loaded.");
            }
        }

        TemplatesLoaded = true;
        Log.Info($"[CharacterManager] {_loadedTemplates.Count} templates loaded.");
    }
}
