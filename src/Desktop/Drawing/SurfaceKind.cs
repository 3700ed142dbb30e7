namespace Corvane.Desktop.Drawing;

/// <summary>What scenery is made of; each kind has its own variant of the world shader. Materials are named "kind/texture".</summary>
public enum SurfaceKind
{
    Surface,
    Leaf,
    Wire,
    Window,
    Gloss,

    /// <summary>The floor of a room: it shines, and people throw their shadows on it.</summary>
    Ground,

    /// <summary>The wall of a room.</summary>
    Wall,

    /// <summary>Pictures on walls and floors of rooms, between whose lines the ground shows.</summary>
    Painted,

    /// <summary>A looking glass.</summary>
    Mirror,
    Far,

    /// <summary>A shop's roller shutter, which is down at night only.</summary>
    Shutter,
    Water,
}
