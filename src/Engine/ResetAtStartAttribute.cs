namespace Corvane.Engine;

/// <summary>Marks the static method that puts a class's statics back; a starting game calls them all.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ResetAtStartAttribute : Attribute;
