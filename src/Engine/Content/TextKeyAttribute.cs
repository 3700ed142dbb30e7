namespace Corvane.Engine.Content;

/// <summary>The text in this field is a key; the content check looks for it in the table, in every language.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class TextKeyAttribute(string table) : Attribute
{
    public string Table { get; } = table;
}
