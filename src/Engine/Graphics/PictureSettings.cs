namespace Corvane.Engine.Graphics;

/// <summary>What the player wants of the picture. Whatever is asked for, these stay values that can be drawn.</summary>
public sealed class PictureSettings
{
    private float _renderScale = 0.7f;
    private int _textureReduction;
    private int _antiAliasing = 4;
    private int _frameRate = 60;

    /// <summary>How finely the world is drawn; 0.7 is exactly the window's pixels.</summary>
    public float RenderScale
    {
        get => _renderScale;
        set => _renderScale = float.IsFinite(value) ? Math.Clamp(value, 0.35f, 1.4f) : 0.7f;
    }

    public bool HasPostProcessing { get; set; } = true;

    /// <summary>Whether corners and creases are darker.</summary>
    public bool HasAmbientOcclusion { get; set; } = true;

    /// <summary>How often textures are halved: 0 to 2.</summary>
    public int TextureReduction
    {
        get => _textureReduction;
        set => _textureReduction = Math.Clamp(value, 0, 2);
    }

    /// <summary>Samples for each pixel's edges.</summary>
    public int AntiAliasing
    {
        get => _antiAliasing;
        set => _antiAliasing = Math.Clamp(value, 1, 8);
    }

    /// <summary>Frames a second that the window aims at.</summary>
    public int FrameRate
    {
        get => _frameRate;
        set => _frameRate = Math.Clamp(value, 20, 360);
    }
}
