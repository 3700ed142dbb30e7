namespace Corvane.Engine.Interface;

/// <summary>Knows how much room a picture between letters takes.</summary>
public interface IInlineSizes
{
    /// <summary>The width for a text of this size; 0 or less when there is no such picture.</summary>
    float InlineWidth(string name, float size);
}
