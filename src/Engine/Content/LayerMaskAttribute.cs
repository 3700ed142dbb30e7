namespace Corvane.Engine.Content;

/// <summary>The whole number in this field has a bit for each layer, which content gives as a list of names.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class LayerMaskAttribute : Attribute;
