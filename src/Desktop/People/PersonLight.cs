using System.Numerics;
using Corvane.Engine;

namespace Corvane.Desktop.People;

/// <summary>The light people stand in: the way to the sun, its colour, that of the shadows, and that of the edge against the sun.</summary>
public readonly record struct PersonLight(Vector3 ToSun, Color Key, Color Shade, Color Rim)
{
    public static readonly PersonLight Morning = new(Vector3.Normalize(new(0.55f, 0.80f, 0.62f)), new(1.06f, 1.01f, 0.94f), new(1f, 1f, 1f), new(1f, 0.93f, 0.82f));
    public static readonly PersonLight Afternoon = new(Vector3.Normalize(new(0.20f, 1f, 0.38f)), new(1.13f, 1.10f, 1.02f), new(1.02f, 0.98f, 0.94f), new(1f, 1f, 0.95f));
    public static readonly PersonLight Evening = new(Vector3.Normalize(new(0.86f, 0.36f, 0.42f)), new(1.16f, 0.88f, 0.64f), new(0.80f, 0.66f, 0.86f), new(1.5f, 0.85f, 0.45f));
    public static readonly PersonLight Night = new(Vector3.Normalize(new(-0.45f, 0.75f, 0.50f)), new(0.62f, 0.70f, 1f), new(0.42f, 0.44f, 0.74f), new(1.5f, 1f, 0.55f));

    /// <summary>The last sun from the side, which leaves half of everybody in violet shade.</summary>
    public static readonly PersonLight LowSun = new(Vector3.Normalize(new(0.80f, 0.34f, 0.50f)), new(1.16f, 0.93f, 0.70f), new(0.78f, 0.66f, 0.80f), new(1.5f, 0.85f, 0.45f));

    /// <summary>A photographer's: warm from the front, so that no face lies in the dark.</summary>
    public static readonly PersonLight Studio = new(Vector3.Normalize(new(0.74f, 0.46f, 0.62f)), new(1.10f, 1.01f, 0.92f), new(0.90f, 0.80f, 0.90f), new(1.4f, 0.95f, 0.6f));
}
