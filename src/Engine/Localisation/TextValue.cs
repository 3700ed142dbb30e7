namespace Corvane.Engine.Localisation;

/// <summary>A value for the placeholder of that name, {nameText}.</summary>
public readonly record struct TextValue(string Name, object? Value);
