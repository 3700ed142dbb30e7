using Corvane.Engine.Content;

namespace Corvane.Game.Characters;

/// <summary>The roster of playable characters and allies; somebody who can be both stands in it twice.</summary>
public sealed class CharacterDatabase : Asset
{
    public List<CharacterEntry> entries = [];

    public CharacterEntry? GetEntry(CharacterBaseStats? stats, CharacterRole role) => string.IsNullOrEmpty(stats?.SaveKey)
        ? null
        : entries.Find(entry => entry.role == role && entry.characterStats?.SaveKey == stats.SaveKey);

    public List<CharacterEntry> GetEntriesByRole(CharacterRole role) => entries.FindAll(entry => entry.role == role);

    public List<CharacterBaseStats> GetAvailableCharacters() =>
        [.. entries.Where(entry => entry is { role: CharacterRole.Player, isAvailable: true, characterStats: not null }).Select(entry => entry.characterStats!)];

    public List<CharacterBaseStats> GetSelectableAndAllyCharacters() =>
        [.. entries.Where(entry => !string.IsNullOrEmpty(entry.characterStats?.SaveKey) && (entry.role == CharacterRole.Ally || entry.isAvailable))
            .Select(entry => entry.characterStats!).DistinctBy(stats => stats.SaveKey)];

    public bool HasCharacter(CharacterBaseStats stats, CharacterRole role) => GetEntry(stats, role) != null;
}

/// <summary>One character in one role, with the model that is copied when it appears.</summary>
public sealed class CharacterEntry
{
    public CharacterBaseStats? characterStats;
    public AssetKey<Template> templateReference;
    public CharacterRole role;

    /// <summary>Whether it stands in the selection screen.</summary>
    public bool isAvailable = true;

    public string CharacterName => characterStats?.characterName ?? "<no stats>";

    public string CharacterId => characterStats?.characterId ?? "";
}

/// <summary>A character and the model of it as an ally.</summary>
public readonly record struct CharacterTemplatePair(CharacterBaseStats characterStats, Template characterTemplate);
