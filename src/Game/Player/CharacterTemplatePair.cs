using Corvane.Engine.Content;

namespace Corvane.Game.Player;

/// <summary>A character and the model of it as an ally.</summary>
public readonly record struct CharacterTemplatePair(CharacterBaseStats characterStats, Template characterTemplate);
