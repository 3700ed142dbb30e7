namespace Corvane.Engine.Content;

/// <summary>Marks the static class whose public constants name the layers.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class LayerNamesAttribute : Attribute;
