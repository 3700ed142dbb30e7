namespace Corvane.Engine.Content;

/// <summary>Lets content set a private field. Public fields and properties with a public setter are open to it anyway.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class AuthoredAttribute : Attribute;
