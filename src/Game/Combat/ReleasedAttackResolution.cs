namespace Corvane.Game.Combat;

/// <summary>An attack that was swung, and whether it has met anybody.</summary>
internal readonly record struct ReleasedAttackResolution(int Sequence, Attack Attack, bool Contact);
