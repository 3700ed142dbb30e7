namespace Corvane.Engine.Content;

/// <summary>Content may set this, but it only says in other words what other members hold; copies take over those.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ShorthandAttribute : Attribute;
