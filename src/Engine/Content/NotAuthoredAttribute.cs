namespace Corvane.Engine.Content;

/// <summary>Keeps a public member from content and from copies: it belongs to the running game.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NotAuthoredAttribute : Attribute;
