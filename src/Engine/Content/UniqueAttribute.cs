namespace Corvane.Engine.Content;

/// <summary>No two records of the class may have the same value here; the content check refuses doubled ids.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class UniqueAttribute : Attribute;
