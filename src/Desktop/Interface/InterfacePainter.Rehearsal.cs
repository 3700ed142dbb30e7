using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Interface;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <content>
/// A driver compiles a shader when something is first painted with it, and once more for each kind of texture that it reads
/// and of picture that it paints into. All of that happens while a loading screen covers the window.
/// </content>
public sealed unsafe partial class InterfacePainter
{
    /// <summary>A square side and another one: drivers tell powers of two from the rest.</summary>
    private const int Even = 8, Odd = 12;

    private bool _hasRehearsed;

    /// <summary>While something covers the window: blurs it once and tries all shaders, so that the first menu needn't wait for them.</summary>
    public void Rehearse(int width, int height)
    {
        if (_hasRehearsed)
        {
            return;
        }

        _hasRehearsed = true;
        _backdrop.Take(width, height, -1, IsUpsideDown);
        uint[] pictures = [_backdrop.Texture, .. new[] { (Even, Even), (Odd, Odd), (Even, Odd) }.Select(size => _pictures.Find(new Picture("sample", size.Item1, size.Item2, new byte[size.Item1 * size.Item2 * 4])))];
        TryShaders(pictures, false);
        uint screen = Rlgl.GetActiveFramebuffer();
        using (Target layer = Target.OfColor(Even, Even, false), world = Target.OfColor(Even, Even, true))
        {
            layer.Use();
            TryShaders(pictures, false);
            world.Use();
            Rlgl.EnableDepthTest();
            TryShaders(pictures[..1], true);
            Rlgl.DisableDepthTest();
        }

        Rlgl.EnableFramebuffer(screen);
        Rlgl.Viewport(0, 0, width, height);
        _backdrop.Drop();
    }

    /// <summary>Paints nothing with each shader.</summary>
    private void TryShaders(uint[] pictures, bool isInWorld)
    {
        _quadCount = 0;
        _batches.Clear();
        foreach (QuadShaderKind shader in Enum.GetValues<QuadShaderKind>())
        {
            foreach (uint picture in shader is QuadShaderKind.Copy or QuadShaderKind.Picture ? pictures : [0])
            {
                _ = Add(shader, picture, -1);
            }
        }

        Flush(Matrix4x4.Identity, isInWorld);
    }
}
