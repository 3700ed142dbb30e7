namespace Corvane.Game.Things;

/// <summary>How every thing for hands is held; the content build writes it beside their meshes.</summary>
public sealed class HoldList
{
    public const string Folder = "props", File = "holds.json";

    public Dictionary<string, Hold[]> things = [];

    /// <summary>Second names.</summary>
    public Dictionary<string, string> others = [];
}
