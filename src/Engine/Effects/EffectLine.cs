using System.Numerics;

namespace Corvane.Engine.Effects;

/// <summary>One line of an effect: a picture, how many of it, and what they do.</summary>
public sealed class EffectLine
{
    /// <summary>Stands for a colour that the effect learns when it starts.</summary>
    public static readonly Color Tint = new(-1f, 0f, 0f);

    /// <summary>The picture's cell on the map.</summary>
    public int Cell { get; internal set; }

    /// <summary>The radius inside which the picture is empty.</summary>
    public float Hollow { get; internal set; }

    public int Count { get; internal set; } = 1;

    public float PerSecond { get; internal set; }

    public float PerMetre { get; internal set; }

    /// <summary>Runs on while the game stands still for a blow.</summary>
    public bool IsReal { get; internal set; }

    public float Start { get; internal set; }

    /// <summary>How long a stream lasts; 0 for as long as the effect.</summary>
    public float Duration { get; internal set; }

    /// <summary>0 stays until the effect is stopped.</summary>
    public Course Life { get; internal set; } = new(1f);

    public EffectSource Source { get; internal set; }

    public Vector3 SourceSize { get; internal set; }

    public float Up { get; internal set; }

    public Vector3 Offset { get; internal set; }

    public bool IsOnGround { get; internal set; }

    public bool StopsAtRoofs { get; internal set; }

    public bool Sticks { get; internal set; }

    public Vector3 Way { get; internal set; } = Vector3.UnitZ;

    public float Cone { get; internal set; }

    /// <summary>Set where pieces fly away from the middle, and how steeply upward.</summary>
    public float? Outward { get; internal set; }

    public Course Speed { get; internal set; }

    /// <summary>The axes are the world's.</summary>
    public bool IsInWorldAxes { get; internal set; }

    public float Fall { get; internal set; }

    public float Drag { get; internal set; }

    public Vector2 Sway { get; internal set; }

    public float Swirl { get; internal set; }

    public float? Bounce { get; internal set; }

    public string Name { get; internal set; } = "";

    /// <summary>What a piece turns into when it lands.</summary>
    public EffectLine? LandsAs { get; internal set; }

    public Course Size { get; internal set; } = new(1f);

    public Course Long { get; internal set; } = new(1f);

    public Course Variety { get; internal set; } = new(1f);

    public Vector2 Pulse { get; internal set; }

    public Course Turn { get; internal set; }

    public Course Spin { get; internal set; }

    public EffectFacing Facing { get; internal set; }

    public float WallTurn { get; internal set; }

    public Vector3 Box { get; internal set; }

    /// <summary>The depth is tested as if so many metres nearer to the eye.</summary>
    public float Nearer { get; internal set; }

    public Color Paint { get; internal set; } = Color.White;

    /// <summary>Some pieces take this one.</summary>
    public Color? OtherPaint { get; internal set; }

    public Color? Core { get; internal set; }

    public Color? Rim { get; internal set; }

    /// <summary>A share of half the size.</summary>
    public float RimWidth { get; internal set; }

    /// <summary>One outline around all pieces of the line.</summary>
    public Color? Join { get; internal set; }

    public float JoinWidth { get; internal set; }

    public Course Gone { get; internal set; }

    public Course Fade { get; internal set; } = new(1f);

    public float Glow { get; internal set; }

    public float Soft { get; internal set; }

    public float Blink { get; internal set; }

    /// <summary>Takes the light of its place.</summary>
    public bool IsLit { get; internal set; }

    /// <summary>Adds light to what is dark, and nothing by day.</summary>
    public bool IsLight { get; internal set; }

    /// <summary>Seconds of a weapon's way that it shows.</summary>
    public float Trail { get; internal set; }

    /// <summary>Length, width, sway and swings a second of a ribbon.</summary>
    public Vector4 Streamer { get; internal set; }

    public float Flare { get; internal set; } = 1f;

    public bool IsStream => PerSecond > 0f || PerMetre > 0f;
}
