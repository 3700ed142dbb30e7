namespace Corvane.Engine.Content;

/// <summary>Lets events in content files, and dialogue, call this method.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class CallableAttribute : Attribute;
