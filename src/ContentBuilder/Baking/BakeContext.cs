namespace Corvane.ContentBuilder.Baking;

/// <summary>What a baker gets: where to read, where to write, and how to tell how far it is.</summary>
public sealed class BakeContext(string repository, string contentFolder, string builtFolder, string outputFolder, Action<string> report, Action<float>? progress = null, Action<string>? postpone = null)
{
    /// <summary>The authored content.</summary>
    public string Content { get; } = contentFolder;

    /// <summary>All built content; other bakers' results lie here.</summary>
    public string Built { get; } = builtFolder;

    /// <summary>The baker's own folder, empty when it starts unless it keeps its output.</summary>
    public string Output { get; } = outputFolder;

    public string Repository { get; } = repository;

    /// <summary>Whether somebody waits for the game: what it doesn't need in its first minutes can come later.</summary>
    public bool IsHurried => postpone != null;

    /// <summary>Whether somebody plays or waits for the game beside it: better slower than with more memory.</summary>
    public bool IsSparing { get; init; }

    /// <summary>Leaves out a file of a hurried bake. The baker runs again behind the game, and makes it then.</summary>
    public void Postpone(string file) => postpone!(file);

    public void Report(string progress) => report(progress);

    /// <summary>Tells how much of it is done, between 0 and 1; also from several threads.</summary>
    public void Advance(float share) => progress?.Invoke(share);
}
