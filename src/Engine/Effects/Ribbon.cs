using System.Numerics;

namespace Corvane.Engine.Effects;

/// <summary>A line with a width in the world: one that lies on the ground, or one that something leaves behind.</summary>
public abstract class Ribbon : Component
{
    public Color Color { get; set; } = Color.White;

    /// <summary>Whether it lies flat; otherwise it turns to the eye.</summary>
    internal abstract bool IsFlat { get; }

    internal abstract int Count { get; }

    /// <summary>A point of it, half its width there, and how strong it is.</summary>
    internal abstract (Vector3 Place, float Half, float Strength) At(int index);

    protected internal override void OnEnable() => Host.Effects.Add(this);

    protected internal override void OnDisable() => Host.Effects.Remove(this);
}
