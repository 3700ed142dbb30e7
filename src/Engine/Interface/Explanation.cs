using Corvane.Engine.Content;

namespace Corvane.Engine.Interface;

/// <summary>What there is to know about the control on this object; the screen's sheet shows it while the control has the focus.</summary>
public sealed class Explanation : Component
{
    [TextKey("UI")]
    public string Title { get; set; } = "";

    [TextKey("UI")]
    public string Text { get; set; } = "";

    /// <summary>The picture that goes with it, if it has one of its own.</summary>
    public string Picture { get; set; } = "";
}
