using System.Numerics;

namespace Corvane.Engine.Effects;

/// <summary>A line on the ground through given points, seen from both sides.</summary>
public sealed class GroundLine : Ribbon
{
    private const float Lift = 0.03f;

    /// <summary>In the world.</summary>
    public Vector3[] Points { get; set; } = [];

    public float Width { get; set; } = 0.1f;

    public bool IsClosed { get; set; } = true;

    internal override bool IsFlat => true;

    internal override int Count => Points.Length < 2 ? 0 : Points.Length + (IsClosed ? 1 : 0);

    internal override (Vector3 Place, float Half, float Strength) At(int index) => (Points[index % Points.Length] + Vector3.UnitY * Lift, Width * 0.5f, 1f);
}
