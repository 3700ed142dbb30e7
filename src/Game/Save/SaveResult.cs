namespace Corvane.Game.Save;

/// <summary>Whether a game was written, and the key of the text that says why not.</summary>
public readonly record struct SaveResult(bool IsSaved, string? ReasonKey = null)
{
    public static readonly SaveResult Saved = new(true);
}
