namespace Corvane.ContentBuilder.People;

/// <summary>A line that says nothing sensible about people.</summary>
internal sealed class BrokenLineException(string file, int line, string what) : FormatException($"{file}({line}): {what}.")
{
    public string File { get; } = file;

    public int Line { get; } = line;

    public string What { get; } = what;
}
