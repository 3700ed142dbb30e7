namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>One bar of a part: signs that share it evenly, or the name of a pattern.</summary>
internal sealed record Bar(string[] Signs, string? Pattern, SheetLine Line);
