using System.Numerics;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Draws shade where things and people come close to each other or to the ground. The still town has its own in its light; this
/// one moves along with whoever moves. It reads each pixel's surroundings, which only a graphics card does in time.
/// </summary>
internal sealed class CornerPainter(string shaders) : IDisposable
{
    private const int Smaller = 2, Zero = 0, One = 1, SourceColor = 0x0300, Add = 0x8006;

    private readonly ShaderProgram _find = new(shaders, "screen.vs", "corners.fs"), _lay = new(shaders, "screen.vs", "corners.fs", "LAY");
    private Target? _shade;

    /// <param name="lens">What turns depth into metres.</param>
    /// <param name="nothing">A vertex array without corners.</param>
    public void Draw(Target world, in CameraView camera, float aspect, Vector2 lens, uint nothing)
    {
        int wide = Math.Max(1, world.Width / Smaller), high = Math.Max(1, world.Height / Smaller);
        if (_shade == null || _shade.Width != wide || _shade.Height != high)
        {
            _shade?.Dispose();
            _shade = Target.OfColor(wide, high, false);
        }

        float up = MathF.Tan(camera.FieldOfView * Engine.Maths.DegreesToRadians * 0.5f);
        var one = new Vector2(1f / wide, 1f / high);
        Rlgl.DisableDepthTest();
        Rlgl.DisableColorBlend();
        Rlgl.EnableVertexArray(nothing);
        _shade.Use();
        _find.Use();
        _find.Set("lens", lens);
        _find.Set("half1", new Vector2(up * aspect, up));
        _find.Set("one", one);
        _find.Set("drawn", world.Drawn);
        _find.Set("depth", 0, world.Depth);
        Card.Draw(3);

        world.Use();
        Rlgl.EnableColorBlend();
        Rlgl.SetBlendFactorsSeparate(Zero, SourceColor, Zero, One, Add, Add);
        Rlgl.SetBlendMode(BlendMode.CustomSeparate);
        Rlgl.EnableVertexArray(nothing);
        _lay.Use();
        _lay.Set("one", one);
        _lay.Set("shade", 0, _shade.Color);
        Card.Draw(3);
        Rlgl.SetBlendMode(BlendMode.Alpha);
        Rlgl.DisableColorBlend();
        Rlgl.EnableDepthTest();
    }

    public void Dispose()
    {
        _find.Dispose();
        _lay.Dispose();
        _shade?.Dispose();
    }
}
