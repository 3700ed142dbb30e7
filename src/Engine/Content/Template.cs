namespace Corvane.Engine.Content;

/// <summary>An object with all that is below it, described in a file, to be copied into scenes.</summary>
public sealed class Template : Asset
{
    internal ContentValue Record { get; set; } = null!;
}
