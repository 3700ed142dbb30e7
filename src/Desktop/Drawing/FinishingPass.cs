using System.Numerics;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>Turns the drawn world into the picture that is shown: glow, smooth edges, drawn lines, grading.</summary>
internal sealed class FinishingPass(string shaders) : IDisposable
{
    private const int SourceAlpha = 0x0302, OneMinusSourceAlpha = 0x0303, One = 1, Add = 0x8006, Less = 0x800B;

    /// <summary>
    /// Softness is whole at so many times the distance at which it begins, and so many metres more: in a room one still sees whose
    /// it is. The way between is short, since a face that is half sharp and half soft looks like a ghost's.
    /// </summary>
    private const float SoftTimes = 1.13f, SoftMore = 0.22f, SoftMoreInRoom = 1.04f, LeastSoft = 0.1f;

    /// <summary>How much a picture is sharpened before it is enlarged, for each missing share of the window's width.</summary>
    private const float Sharpness = 2.8f;

    /// <summary>How many pixels high a picture is blurred that needs it only once. In a finer one the same blur covers less of what one sees.</summary>
    private const float BlurredOnce = 180f;

    private readonly ShaderProgram _glow = new(shaders, "screen.vs", "glow.fs"), _blur = new(shaders, "screen.vs", "blur.fs");
    private readonly ShaderProgram _behind = new(shaders, "screen.vs", "behind.fs", "TAKE"), _soft = new(shaders, "screen.vs", "behind.fs");

    /// <summary>Settings seldom change, so that hardly anybody needs more than one.</summary>
    private readonly Dictionary<(bool IsSmooth, bool IsGraded, bool IsFight, bool IsNear, bool IsUpsideDown), ShaderProgram> _finish = [];

    private readonly ShaderProgram _enlarge = new(shaders, "enlarge.vs", "same.fs");
    private readonly uint _nothing = Rlgl.LoadVertexArray();
    private Target? _taken, _bright, _blurred, _colors, _finished;
    private uint _softened;

    /// <summary>Whether the result lies upside down, as windows keep theirs.</summary>
    public bool IsUpsideDown { get; set; }

    /// <summary>Makes all soft that lies so many metres before the lens, or farther.</summary>
    /// <param name="lens">What turns depth into metres.</param>
    /// <param name="width">How soft: 1 for a face, less for a picture of a whole street.</param>
    public void Soften(Target world, Vector2 lens, float from, bool isInRoom, float width)
    {
        Rlgl.DisableDepthTest();
        Rlgl.DisableColorBlend();
        Rlgl.EnableVertexArray(_nothing);
        MakeRoom(world);
        if (_softened != world.Color)
        {
            _colors?.Dispose();
            (_colors, _softened) = (Target.Over(world), world.Color);
        }

        var soft = new Vector2(from, from * SoftTimes + (isInRoom ? SoftMoreInRoom : SoftMore));
        if (_taken == null || _taken.Width != _bright!.Width || _taken.Height != _bright.Height)
        {
            _taken?.Dispose();
            _taken = Target.OfColor(_bright!.Width, _bright.Height, false);
        }

        _taken.Use();
        Set(_behind, world, lens, soft);
        _behind.Set("picture", 0, world.Color);
        Card.Draw(3);
        Blur(_taken, Math.Clamp(width, LeastSoft, 1f));
        _colors!.DrawnSize = world.DrawnSize;
        _colors.Use();
        Rlgl.EnableColorBlend();
        // What is soft has no drawn lines.
        Rlgl.SetBlendFactorsSeparate(SourceAlpha, OneMinusSourceAlpha, One, One, Add, Less);
        Rlgl.SetBlendMode(BlendMode.CustomSeparate);
        Rlgl.EnableVertexArray(_nothing);
        Set(_soft, world, lens, soft);
        _soft.Set("taken", 2, _taken.Color);
        _soft.Set("picture", 0, _bright.Color);
        Card.Draw(3);
        Rlgl.SetBlendMode(BlendMode.Alpha);
        Rlgl.DisableColorBlend();
    }

    /// <summary>Finds what shines in a world, and how far it glows.</summary>
    /// <param name="drawn">How much of its sides is drawn into.</param>
    public void Glow(Target world, Vector2 drawn)
    {
        Rlgl.DisableDepthTest();
        Rlgl.DisableColorBlend();
        Rlgl.EnableVertexArray(_nothing);
        MakeRoom(world);
        _bright!.Use();
        _glow.Use();
        _glow.Set("one", new Vector2(1f / world.Width, 1f / world.Height));
        _glow.Set("drawn", drawn);
        _glow.Set("picture", 0, world.Color);
        Card.Draw(3);
        Blur(_bright);
    }

    /// <param name="frame">The framebuffer that gets the result; 0 is the window.</param>
    /// <param name="lens">What turns depth into metres.</param>
    /// <param name="darkness">What a fight darkens; nothing without one.</param>
    /// <param name="isNear">Whether it is a picture of faces.</param>
    /// <param name="hasGlow">Whether it is already known what glows.</param>
    public void Draw(Target world, in SkyLight light, PictureSettings settings, uint frame, int width, int height, Vector2 lens = default, Vector4 darkness = default, bool isNear = false, bool hasGlow = false)
    {
        if (settings.PostProcessing && !hasGlow)
        {
            Glow(world, world.Drawn);
        }

        Rlgl.DisableDepthTest();
        Rlgl.DisableColorBlend();
        Rlgl.EnableVertexArray(_nothing);
        var one = new Vector2(1f / world.Width, 1f / world.Height);

        // Enlarged after that, drawn lines stay whole.
        bool hasOwnSize = world.DrawnSize != (width, height);
        if (hasOwnSize)
        {
            UseFinished(world);
        }
        else
        {
            UseFrame(frame, width, height);
        }

        ShaderProgram finish = FinishFor(settings.AntiAliasing > 0, settings.PostProcessing, settings.PostProcessing && darkness != Vector4.Zero, isNear, !hasOwnSize && IsUpsideDown);
        finish.Use();
        finish.Set("one", one);
        finish.Set("drawn", world.Drawn);
        finish.Set("grading", new Vector4(light.Saturation, light.Contrast, light.Bloom, Math.Clamp(Sharpness * (1f - world.DrawnSize.Width / (float)width), 0f, 1f)));
        finish.Set("lens", lens);
        finish.Set("darkness", darkness);
        finish.Set("depth", 2, world.Depth);
        finish.Set("glow", 1, _bright?.Color ?? 0);
        finish.Set("picture", 0, world.Color);
        Card.Draw(3);
        if (hasOwnSize)
        {
            UseFrame(frame, width, height);
            _enlarge.Use();

            // Beside the part that is drawn into lies nothing.
            Vector2 from = one * 0.5f, to = world.Drawn - from;
            _enlarge.Set("part", IsUpsideDown ? new Vector4(from.X, to.Y, to.X, from.Y) : new Vector4(from, to.X, to.Y));
            _enlarge.Set("picture", 0, _finished!.Color);
            Card.Draw(6);
            Card.Begin();
        }
    }

    public void Dispose()
    {
        _glow.Dispose();
        _blur.Dispose();
        _behind.Dispose();
        _soft.Dispose();
        _enlarge.Dispose();
        _colors?.Dispose();
        _finished?.Dispose();
        foreach (ShaderProgram finish in _finish.Values)
        {
            finish.Dispose();
        }

        _bright?.Dispose();
        _blurred?.Dispose();
        _taken?.Dispose();
        Rlgl.UnloadVertexArray(_nothing);
    }

    private static void UseFrame(uint frame, int width, int height)
    {
        Rlgl.EnableFramebuffer(frame);
        Rlgl.Viewport(0, 0, width, height);
    }

    private void UseFinished(Target world)
    {
        if (_finished == null || _finished.Width != world.Width || _finished.Height != world.Height)
        {
            _finished?.Dispose();
            _finished = Target.LikeWindow(world.Width, world.Height);
        }

        _finished.DrawnSize = world.DrawnSize;
        _finished.Use();
    }

    private void MakeRoom(Target world)
    {
        int wide = Math.Max(1, world.Width / 4), high = Math.Max(1, world.Height / 4);
        if (_bright == null || _bright.Width != wide || _bright.Height != high)
        {
            _bright?.Dispose();
            _blurred?.Dispose();
            _bright = Target.OfColor(wide, high, false);
            _blurred = Target.OfColor(wide, high, false);
        }
    }

    /// <summary>Blurs as much of a fine picture as of a coarse one, each time twice as wide as before: wider at once, it would show its steps.</summary>
    private void Blur(Target picture, float width = 1f)
    {
        BlurOnce(picture, width);
        float wanted = Card.Pictures > 1 ? _blurred!.Height / BlurredOnce : 1f;
        for (float done = 1f, next = 2f; done < wanted; next *= 2f)
        {
            float more = MathF.Min(next, MathF.Sqrt(wanted * wanted - done * done));
            BlurOnce(_bright!, width * more);
            done = more < next ? wanted : MathF.Sqrt(done * done + more * more);
        }
    }

    /// <summary>Once across and once up.</summary>
    private void BlurOnce(Target picture, float width)
    {
        _blurred!.Use();
        _blur.Use();
        _blur.Set("step1", new Vector2(width / _blurred.Width, 0f));
        _blur.Set("picture", 0, picture.Color);
        Card.Draw(3);
        _bright!.Use();
        _blur.Set("step1", new Vector2(0f, width / _blurred.Height));
        _blur.Set("picture", 0, _blurred.Color);
        Card.Draw(3);
    }

    private static void Set(ShaderProgram shader, Target world, Vector2 lens, Vector2 soft)
    {
        shader.Use();
        shader.Set("lens", lens);
        shader.Set("soft", soft);
        shader.Set("one", new Vector2(1f / world.Width, 1f / world.Height));
        shader.Set("drawn", world.Drawn);
        shader.Set("depth", 1, world.Depth);
    }

    private ShaderProgram FinishFor(bool isSmooth, bool isGraded, bool isFight, bool isNear, bool isUpsideDown)
    {
        if (!_finish.TryGetValue((isSmooth, isGraded, isFight, isNear, isUpsideDown), out ShaderProgram? finish))
        {
            string[] words = [.. isSmooth ? ["SMOOTH"] : Array.Empty<string>(), .. isGraded ? ["GRADED"] : Array.Empty<string>(), .. isFight ? ["FIGHT"] : Array.Empty<string>(), .. isNear ? ["NEAR"] : Array.Empty<string>(), .. isUpsideDown ? ["UPSIDE_DOWN"] : Array.Empty<string>()];
            _finish[(isSmooth, isGraded, isFight, isNear, isUpsideDown)] = finish = new ShaderProgram(shaders, "screen.vs", "finish.fs", words);
        }

        return finish;
    }
}
