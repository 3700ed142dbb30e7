namespace Corvane.Engine.Content;

/// <summary>Says what a name in a record means for a field of that type; false where it is no name.</summary>
public delegate bool ContentNames(Type type, string name, out object? meant);
