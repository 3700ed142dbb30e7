namespace Corvane.Desktop.Drawing;

/// <summary>What the player chose between speed and beauty.</summary>
public sealed record PictureQuality
{
    /// <summary>Pixels drawn for each pixel shown, along one side.</summary>
    public float Scale { get; init; } = 1f;

    /// <summary>Texels along a side of the finest part of the still shadows.</summary>
    public int StillShadowSize { get; init; } = 4096;

    public bool MovingShadows { get; init; } = true;

    public bool SmoothEdges { get; init; } = true;

    /// <summary>Glow, tone and grading in the last pass.</summary>
    public bool Graded { get; init; } = true;

    /// <summary>How much of the baked shade in corners is used.</summary>
    public float Occlusion { get; init; } = 1f;

    /// <summary>Drops the finest sizes of all textures: 0 none, 1 half, 2 a quarter.</summary>
    public int TextureDrop { get; init; }
}
