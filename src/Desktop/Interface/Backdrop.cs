using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Desktop.Drawing;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>
/// The game's last picture, blurred, for menus to stand on. It is taken when a menu opens, and again for a window of another
/// size, and never leaves the graphics card: reading it back would hold up the menu.
/// </summary>
internal sealed class Backdrop(string shaders) : IDisposable
{
    /// <summary>The picture is kept at a quarter of its size, where a blur of 50 pixels takes 13.</summary>
    private const int Smaller = 4;

    private const int ReadFrame = 0x8CA8, Colors = 0x4000;

    private ShaderProgram? _shrink, _soften;
    private uint _nothing;
    private Target? _kept;
    private (int Width, int Height, int Moment) _taken;
    private (int Width, int Height) _asked;

    public uint Texture => _kept?.Color ?? Rlgl.GetTextureIdDefault();

    public bool IsTaken(int width, int height, int moment) => _kept != null && _taken == (width, height, moment);

    /// <param name="isUpsideDown">Whether what is drawn lies as windows keep their pictures.</param>
    public void Take(int width, int height, int moment, bool isUpsideDown)
    {
        bool isNewSize = _asked != (width, height);
        _asked = (width, height);
        if (isNewSize && _kept != null)
        {
            // The window's first picture in a new size may be cut off; the old one does until the next.
            return;
        }

        Drop();
        _taken = (width, height, moment);
        _shrink ??= new ShaderProgram(shaders, "screen.vs", "shrink.fs");
        _soften ??= new ShaderProgram(shaders, "screen.vs", "soften.fs");
        _nothing = _nothing != 0 ? _nothing : Rlgl.LoadVertexArray();
        uint screen = Rlgl.GetActiveFramebuffer();
        using Target whole = Copy(width, height, isUpsideDown);
        int smallWidth = Math.Max(1, width / Smaller), smallHeight = Math.Max(1, height / Smaller);
        using Target other = Target.OfColor(smallWidth, smallHeight, false);
        _kept = Target.OfColor(smallWidth, smallHeight, false);
        Rlgl.DisableDepthTest();
        Rlgl.DisableColorBlend();
        Rlgl.EnableVertexArray(_nothing);
        Paint(_shrink, whole, new Vector2(1f / width, 1f / height), _kept);
        Paint(_soften, _kept, new Vector2(1f / smallWidth, 0f), other);
        Paint(_soften, other, new Vector2(0f, 1f / smallHeight), _kept);
        Rlgl.DisableTexture();
        Rlgl.DisableVertexArray();
        Rlgl.DisableShader();
        Rlgl.EnableColorBlend();
        Rlgl.EnableFramebuffer(screen);
        Rlgl.Viewport(0, 0, width, height);
    }

    public void Drop()
    {
        _kept?.Dispose();
        _kept = null;
    }

    public void Dispose()
    {
        Drop();
        _shrink?.Dispose();
        _soften?.Dispose();
        Rlgl.UnloadVertexArray(_nothing);
    }

    /// <summary>What has been drawn until now.</summary>
    internal static Target Copy(int width, int height, bool isUpsideDown)
    {
        uint screen = Rlgl.GetActiveFramebuffer();
        Target whole = Target.OfColor(width, height, false);
        whole.Use();
        Rlgl.BindFramebuffer(ReadFrame, screen);
        CopyFrame(0, isUpsideDown ? height : 0, width, isUpsideDown ? 0 : height, 0, 0, width, height, Colors);
        Rlgl.EnableFramebuffer(screen);
        Rlgl.Viewport(0, 0, width, height);
        return whole;
    }

    /// <summary>The drawing library has it, but its binding has lost the parameters.</summary>
    [DllImport("raylib", EntryPoint = "rlBlitFramebuffer")]
    internal static extern void CopyFrame(int fromX, int fromY, int fromWidth, int fromHeight, int toX, int toY, int toWidth, int toHeight, int what);

    private static void Paint(ShaderProgram shader, Target from, Vector2 one, Target to)
    {
        to.Use();
        shader.Use();
        shader.Set("one", one);
        shader.Set("picture", 0, from.Color);
        Card.Draw(3);
    }
}
