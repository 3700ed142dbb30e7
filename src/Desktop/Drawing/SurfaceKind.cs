namespace Corvane.Desktop.Drawing;

/// <summary>What scenery is made of; each kind has its own variant of the world shader. Materials are named "kind/texture".</summary>
public enum SurfaceKind
{
    Surface,
    Leaf,
    Wire,
    Window,
    Gloss,
    Far,
    Water,
}
