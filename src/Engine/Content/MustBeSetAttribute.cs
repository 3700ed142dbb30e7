namespace Corvane.Engine.Content;

/// <summary>The content check refuses records that leave this empty.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class MustBeSetAttribute : Attribute;
