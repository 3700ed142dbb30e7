namespace Corvane.Engine.Content;

/// <summary>The whole number in this field is a layer, which content gives by its name.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class LayerAttribute : Attribute;
