namespace Corvane.Engine.Sound;

/// <summary>Writes choices or reads them, so that both are told in one place: whoever writes gives them, whoever reads gets them.</summary>
internal interface IChoices
{
    /// <summary>A choice of which it is known, and learned, how likely it is no.</summary>
    bool Next(ref ushort no, bool choice);

    /// <summary>So many choices of which nothing is known.</summary>
    uint Plain(uint choices, int count);
}
