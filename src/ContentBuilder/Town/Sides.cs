namespace Corvane.ContentBuilder.Town;

/// <summary>The faces of a box; the front looks towards the street (−Z).</summary>
[Flags]
public enum Sides
{
    None = 0,
    Front = 1,
    Back = 2,
    Left = 4,
    Right = 8,
    Top = 16,
    Bottom = 32,
    Around = Front | Back | Left | Right,
    Standing = Around | Top,
    All = Standing | Bottom,
    OnWall = All & ~Back,
}
