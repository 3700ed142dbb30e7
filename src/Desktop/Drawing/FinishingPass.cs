using System.Numerics;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>Turns the drawn world into the picture that is shown: glow, smooth edges, grading.</summary>
internal sealed class FinishingPass(string shaders) : IDisposable
{
    private readonly ShaderProgram _glow = new(shaders, "screen.vs", "glow.fs"), _blur = new(shaders, "screen.vs", "blur.fs");

    /// <summary>Settings seldom change, so that hardly anybody needs more than one.</summary>
    private readonly Dictionary<(bool IsSmooth, bool IsGraded), ShaderProgram> _finish = [];

    private readonly uint _nothing = Rlgl.LoadVertexArray();
    private Target? _bright, _blurred;

    /// <param name="frame">The framebuffer that gets the result; 0 is the window.</param>
    public void Draw(Target world, in SkyLight light, PictureSettings settings, uint frame, int width, int height)
    {
        Rlgl.DisableDepthTest();
        Rlgl.DisableColorBlend();
        Rlgl.EnableVertexArray(_nothing);
        var one = new Vector2(1f / world.Width, 1f / world.Height);
        if (settings.PostProcessing)
        {
            int quarterWide = Math.Max(1, world.Width / 4), quarterHigh = Math.Max(1, world.Height / 4);
            if (_bright == null || _bright.Width != quarterWide || _bright.Height != quarterHigh)
            {
                _bright?.Dispose();
                _blurred?.Dispose();
                _bright = Target.OfColor(quarterWide, quarterHigh, false);
                _blurred = Target.OfColor(quarterWide, quarterHigh, false);
            }

            _bright.Use();
            _glow.Use();
            _glow.Set("one", one);
            _glow.Set("picture", 0, world.Color);
            Card.Draw(3);
            _blurred!.Use();
            _blur.Use();
            _blur.Set("step1", new Vector2(1f / quarterWide, 0f));
            _blur.Set("picture", 0, _bright.Color);
            Card.Draw(3);
            _bright.Use();
            _blur.Set("step1", new Vector2(0f, 1f / quarterHigh));
            _blur.Set("picture", 0, _blurred.Color);
            Card.Draw(3);
        }

        Rlgl.EnableFramebuffer(frame);
        Rlgl.Viewport(0, 0, width, height);
        ShaderProgram finish = FinishFor(settings.AntiAliasing > 0, settings.PostProcessing);
        finish.Use();
        finish.Set("one", one);
        finish.Set("grading", new Vector4(light.Saturation, light.Contrast, light.Bloom, 0f));
        finish.Set("glow", 1, _bright?.Color ?? 0);
        finish.Set("picture", 0, world.Color);
        Card.Draw(3);
    }

    public void Dispose()
    {
        _glow.Dispose();
        _blur.Dispose();
        foreach (ShaderProgram finish in _finish.Values)
        {
            finish.Dispose();
        }

        _bright?.Dispose();
        _blurred?.Dispose();
        Rlgl.UnloadVertexArray(_nothing);
    }

    private ShaderProgram FinishFor(bool isSmooth, bool isGraded)
    {
        if (!_finish.TryGetValue((isSmooth, isGraded), out ShaderProgram? finish))
        {
            string[] words = [.. isSmooth ? ["SMOOTH"] : Array.Empty<string>(), .. isGraded ? ["GRADED"] : Array.Empty<string>()];
            _finish[(isSmooth, isGraded)] = finish = new ShaderProgram(shaders, "screen.vs", "finish.fs", words);
        }

        return finish;
    }
}
