namespace Corvane.Engine.Effects;

/// <summary>A small picture that effects are made of, as the words that draw it.</summary>
/// <param name="Hollow">Nothing is drawn inside this radius.</param>
public sealed record EffectShape(string Name, int Cell, string[] Words, int Line, float Hollow);
