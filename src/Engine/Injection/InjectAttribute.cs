namespace Corvane.Engine;

/// <summary>Marks a field that the container fills, or a method that it calls once with what the parameters ask for.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Method)]
public sealed class InjectAttribute : Attribute;
