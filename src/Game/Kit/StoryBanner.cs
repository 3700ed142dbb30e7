namespace Corvane.Game.Kit;

/// <summary>What sweeps over the picture.</summary>
/// <param name="Title">A weekday, or a chapter.</param>
/// <param name="Under">The time of day, or the chapter's name.</param>
/// <param name="Story">Who wants what, for somebody who was away; it stays until it can have been read.</param>
/// <param name="About">Whose faces stand beside that.</param>
public sealed record StoryBanner(string Title, string Under, string Story = "", IReadOnlyList<string>? About = null);
