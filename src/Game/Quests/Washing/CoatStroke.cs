using System.Numerics;

namespace Corvane.Game.Quests.Washing;

/// <summary>A stroke of a wide brush, in metres from the foot of the wall's middle; x to the right of whoever looks at it.</summary>
public sealed class CoatStroke
{
    public Vector2 from, over, to;

    /// <summary>How wide it begins and ends.</summary>
    public float width = 0.2f, widthTo = 0.2f;

    public Vector2 At(float share) => Vector2.Lerp(Vector2.Lerp(from, over, share), Vector2.Lerp(over, to, share), share);

    public Vector2 WayAt(float share) => Vector2.Normalize(Vector2.Lerp(over - from, to - over, share));

    public float WidthAt(float share) => width + (widthTo - width) * share;
}
