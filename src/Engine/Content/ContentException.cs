namespace Corvane.Engine.Content;

/// <summary>A content file that can't be read at all.</summary>
public sealed class ContentException(ContentProblem problem) : Exception(problem.ToString())
{
    public ContentException(string file, int line, string text) : this(new ContentProblem(file, line, text)) { }

    public ContentProblem Problem { get; } = problem;
}
