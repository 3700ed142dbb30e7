using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Checking;

/// <summary>Content that the game could not load as it is meant.</summary>
internal sealed class ContentCheckException(IReadOnlyList<ContentProblem> problems) : Exception($"{problems.Count} mistakes in the content")
{
    public IReadOnlyList<ContentProblem> Problems { get; } = problems;
}
