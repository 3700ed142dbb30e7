using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Interface;

/// <summary>A photograph of somebody, taken once when it is first needed: who, in which moment of a clip, and how near.</summary>
public sealed class StillPicture : Picture
{
    public StillPicture(string name, int width, int height) : base(name, width, height)
    {
        // What the graphics card paints lies upside down.
        Part = new Vector4(0f, 1f, 1f, -1f);
    }

    public required string Person { get; init; }

    /// <summary>The clip that gives the pose.</summary>
    public required string Clip { get; init; }

    public float Moment { get; init; }

    /// <summary>Degrees that he is turned away from the camera.</summary>
    public float Turn { get; init; }

    /// <summary>The heights of the lower and the upper edge, in metres for somebody of average size.</summary>
    public float Bottom { get; init; }

    public float Top { get; init; }

    public Eyes Eyes { get; init; }

    public Mouth Mouth { get; init; }

    /// <summary>Whether a low sun shines from the side instead of the photographer's lamp.</summary>
    public bool IsInEvening { get; init; }
}
