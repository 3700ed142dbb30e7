namespace Corvane.Engine.Interface;

/// <summary>Fades a whole branch and decides whether it can be used.</summary>
public sealed class Group : Component
{
    public float Alpha { get; set; } = 1f;

    /// <summary>Whether controls in it can be used.</summary>
    public bool Interactable { get; set; } = true;

    /// <summary>Whether clicks end here, even when nothing is to be seen; otherwise they go through.</summary>
    public bool BlocksClicks { get; set; } = true;

    /// <summary>Whether the groups above don't count for this branch.</summary>
    public bool IgnoresAbove { get; set; }
}
