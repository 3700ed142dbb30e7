using System.Numerics;

namespace Corvane.ContentBuilder.Town;

/// <param name="Tint">The light of a shop's own lamp; colours and dims street lamps and lanterns by the part of the town they stand in.</param>
public readonly record struct Lamp(LampKind Kind, Vector3 Position, Vector3 Tint)
{
    /// <summary>Linear colour times strength.</summary>
    public Vector3 Light => Kind switch
    {
        LampKind.Street => new Vector3(1f, 0.56f, 0.21f) * 21f * Tint,
        LampKind.Shop => new Vector3(1f, 0.72f, 0.42f) * 2.3f,
        LampKind.Counter or LampKind.CounterByDay => Tint,
        LampKind.Hanging => new Vector3(1f, 0.56f, 0.20f) * 15f * Tint,
        LampKind.Stall => new Vector3(1f, 0.66f, 0.34f) * 2.6f,
        LampKind.Lantern => new Vector3(1f, 0.66f, 0.30f) * 7f * Tint,
        LampKind.Pink => new Vector3(1f, 0.22f, 0.62f) * 4.5f,
        LampKind.Cyan => new Vector3(0.16f, 0.80f, 1f) * 4.5f,
        LampKind.Green => new Vector3(0.22f, 1f, 0.48f) * 3.5f,
        _ => throw new InvalidOperationException($"No light is known for a {Kind} lamp."),
    };

    public float Reach => Kind switch
    {
        LampKind.Street => 15f,
        LampKind.Shop => 7.5f,
        LampKind.Counter or LampKind.CounterByDay => 6.5f,
        LampKind.Hanging => 9f,
        LampKind.Stall => 7f,
        LampKind.Lantern => 8f,
        _ => 7f,
    };

    /// <summary>Its own body, which never stands in its way.</summary>
    public float Body => Kind == LampKind.Lantern ? 0.45f : 0.25f;

    /// <summary>Street lamps have a hood and shine down only.</summary>
    public bool ShinesDown => Kind is LampKind.Street or LampKind.Hanging;

    /// <summary>How much of it is seen in each period of the day beside what it gives when all lamps burn.</summary>
    public float ShareAt(int period) => Kind switch
    {
        LampKind.Counter => period switch { 0 or 1 => 0.58f, 2 => 0.35f, _ => 0f },
        LampKind.CounterByDay => period switch { 0 or 1 => 0.58f, 2 => 0.6f, _ => 0f },
        _ => 0f,
    };

    public bool BurnsAtNight => Kind != LampKind.CounterByDay;
}
