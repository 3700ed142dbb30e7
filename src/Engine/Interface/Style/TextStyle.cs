namespace Corvane.Engine.Interface;

/// <summary>What a text is, which decides its face and size.</summary>
public enum TextStyle
{
    Body,
    Small,
    Note,
    Large,
    Speech,
    SmallName,
    Name,
    LargeName,
    SmallNumber,
    Number,
    LargeNumber,
    /// <summary>From here on lettering.</summary>
    SmallHeading,
    Thing,
    Heading,
    Place,
    Person,
    Banner,
    Title,
}
