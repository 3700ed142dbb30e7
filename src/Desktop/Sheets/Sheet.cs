namespace Corvane.Desktop.Sheets;

/// <summary>One kind of picture that shows a lot of the game's art at once, to judge it by looking.</summary>
public abstract class Sheet
{
    /// <summary>The word behind --sheet.</summary>
    public abstract string Name { get; }

    /// <summary>Draws into PNG files of a folder. The window is open.</summary>
    public abstract void Draw(string folder);
}
