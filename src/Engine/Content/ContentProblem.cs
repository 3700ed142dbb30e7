namespace Corvane.Engine.Content;

/// <summary>A mistake in a content file, told so that an editor can jump to it.</summary>
public readonly record struct ContentProblem(string File, int Line, string Text)
{
    public override string ToString() => $"{File}({Line}): {Text}";
}
