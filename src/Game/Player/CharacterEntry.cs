using Corvane.Engine.Content;

namespace Corvane.Game.Player;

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
