namespace Corvane.Engine.Content;

/// <summary>A value of a content file, which knows the line it stands in.</summary>
public sealed class ContentValue
{
    internal ContentValue(ContentKind kind, string file, int line)
    {
        Kind = kind;
        File = file;
        Line = line;
    }

    public ContentKind Kind { get; }

    /// <summary>The file's path below the content folder.</summary>
    public string File { get; }

    public int Line { get; }

    /// <summary>The text, or a number as it is written.</summary>
    public string Text { get; internal init; } = "";

    public double Number { get; internal init; }

    public bool IsTrue { get; internal init; }

    /// <summary>The values of a list or of a record, in the order of the file.</summary>
    public IReadOnlyList<ContentValue> Items { get; internal init; } = [];

    /// <summary>The names of a record's values, in the same order.</summary>
    public IReadOnlyList<string> Names { get; internal init; } = [];

    /// <summary>Where in the file it begins; no other value begins there.</summary>
    internal int Place { get; init; }

    /// <summary>What this value became for a field of one type, where all readers can share it.</summary>
    internal SharedResult? Shared { get; set; }

    internal sealed record SharedResult(Type Type, object? Value);

    public ContentValue? this[string name]
    {
        get
        {
            for (int i = 0; i < Names.Count; i++)
            {
                if (Names[i] == name)
                {
                    return Items[i];
                }
            }

            return null;
        }
    }

    /// <summary>The text under a name, or nothing where there is none.</summary>
    public string? TextOf(string name) => this[name] is { Kind: ContentKind.Text } value ? value.Text : null;

    public ContentProblem Problem(string text) => new(File, Line, text);
}
