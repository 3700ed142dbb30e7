using System.Numerics;

namespace Corvane.Game.Talk.Files;

/// <summary>Where talks are whose place begins with these words.</summary>
/// <param name="At">East and north in the town; nothing for a room, which one enters by its door.</param>
public sealed record TalkPlace(string Words, string Scene, Vector2? At);
