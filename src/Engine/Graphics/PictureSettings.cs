namespace Corvane.Engine.Graphics;

/// <summary>What the player chose between speed and beauty. Values stay as they were given; what is made of them is clamped here.</summary>
public sealed record PictureSettings
{
    /// <summary>The stored render scale that draws exactly the window's pixels.</summary>
    public const float PlainScale = 0.7f;

    /// <summary>The one that draws the most.</summary>
    private const float FinestScale = 1f;

    /// <summary>Drawn for each pixel shown, along one side: the mean of four has no steps any more.</summary>
    public const float MostPixels = 2f;

    /// <summary>The window itself keeps this one: Alt+Enter works everywhere.</summary>
    public const string FullScreenKey = "FULL_SCREEN";

    /// <summary>0 low, 1 middle, 2 high.</summary>
    public int Graphic { get; set; } = 2;

    public float RenderScale { get; set; } = PlainScale;

    /// <summary>Glow, tone and grading.</summary>
    public bool PostProcessing { get; set; } = true;

    public bool AmbientOcclusion { get; set; } = true;

    /// <summary>0 leaves edges as they are.</summary>
    public int AntiAliasing { get; set; } = 4;

    public bool IsFullScreen { get; set; }

    /// <summary>Whether a picture waits for the screen, so that it isn't torn.</summary>
    public bool VerticalSync { get; set; }

    /// <summary>Whether bodies light up when they are hit.</summary>
    public bool Flashes { get; set; } = true;

    /// <summary>Frames a second, as the player chose them.</summary>
    public int TargetFrameRate { get; set; } = 60;

    /// <summary>Frames a second that the window aims at.</summary>
    public int FrameRate => Math.Clamp(TargetFrameRate, 20, 360);

    /// <summary>Pixels drawn for each pixel shown, along one side. Above the plain scale each step counts more: with two of them edges and thin lines are smooth.</summary>
    public float Scale => !float.IsFinite(RenderScale) ? 1f
        : RenderScale <= PlainScale ? MathF.Max(RenderScale / PlainScale, 0.25f)
        : MathF.Min(1f + (RenderScale - PlainScale) / (FinestScale - PlainScale), MostPixels);

    /// <summary>How often textures are halved.</summary>
    public int TextureDrop => Graphic >= 2 ? 0 : 1;

    /// <summary>Texels along a side of the finest shadows of houses and trees.</summary>
    public int StillShadowSize => Graphic >= 2 ? 3072 : 1792;

    /// <summary>Whether all people and things throw shadows. Else only whom one follows does, with those beside him: without one he would float. In a fight nobody does.</summary>
    public bool MovingShadows => Graphic >= 1;

    /// <summary>Makes everything count as farther away when its level of detail is chosen.</summary>
    public float Coarseness => Graphic switch { >= 2 => 1f, 1 => 1.2f, _ => 1.3f };

    /// <summary>The same for houses and streets in a fight that has to come in time: nobody looks at what lies far behind it then.</summary>
    public const float CoarsenessInQuickFight = 1.6f;

    /// <summary>How much of the baked shade in corners shows.</summary>
    public float Occlusion => AmbientOcclusion ? 1f : 0.4f;
}
