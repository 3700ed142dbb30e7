using System.Numerics;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// A finger of an open hand, in millimetres from the wrist: x along the hand, y past the thumb, z out of the palm.
/// Nobody holds all four alike: the forefinger is the straightest, and they stand a little apart.
/// </summary>
internal readonly record struct Finger(Vector3 Root, Vector3 Middle, Vector3 Tip)
{
    public const float AtRoot = 10.2f, AtMiddle = 9.2f, AtTip = 7f;

    /// <summary>From the forefinger to the little one.</summary>
    public static IReadOnlyList<Finger> All { get; } =
    [
        new(new(80f, 31f, 0f), new(127f, 32.5f, 0f), new(157f, 33f, 7f)),
        new(new(80f, 10f, 0f), new(131f, 10.3f, 3f), new(163.5f, 10.3f, 13f)),
        new(new(80f, -10.5f, 0f), new(128f, -11.8f, 6.5f), new(156f, -12.6f, 20f)),
        new(new(80f, -30f, 0f), new(117f, -33.5f, 9f), new(137f, -35.5f, 23f)),
    ];

    public float Distance(Vector3 p) => Solid.Join(Solid.Bar(p, Root, Middle, AtRoot, AtMiddle), Solid.Bar(p, Middle, Tip, AtMiddle, AtTip), 2f);
}
