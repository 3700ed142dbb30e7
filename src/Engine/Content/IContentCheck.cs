namespace Corvane.Engine.Content;

/// <summary>What a record can tell the content check.</summary>
public interface IContentCheck
{
    /// <summary>Tells a mistake; the check adds file and line.</summary>
    void Mistake(string text);

    /// <summary>Names a text that the game will look up, so that a missing one is noticed now.</summary>
    void NeedText(string key, string table = "UI");
}
