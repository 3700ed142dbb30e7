namespace Corvane.Engine.Content;

/// <summary>
/// Where a value is read for, which decides what paths in it mean: from the object itself ("./Lid", "../Door"),
/// else from the top of the template or scene whose file says it.
/// </summary>
internal readonly record struct ReadScope(SceneObject? Own, SceneObject? Top, Scene? Scene)
{
    /// <summary>Only fetches assets ahead of time; objects don't stand yet.</summary>
    public bool IsAhead { get; init; }

    /// <summary>Knows what a text stands for before anything else is looked up: a variable, or somebody who lives just now.</summary>
    public ContentNames? Names { get; init; }
}
