/*
 * Adds a child named after its kind, then sets Kind, which resets its colour.
 */
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Style;

public static class Surfaces
{
    public static Surface AddSurface(this Rectangle parent, SurfaceKind kind)
    {
        Surface surface = parent.Add<Surface>(kind.ToString());
        surface.Kind = kind;
        return surface;
    }
}
