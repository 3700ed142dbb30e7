/*
 * Types for content tests to fill: a component and an asset whose fields cover enums, layers,
 * lists, dictionaries, references and keys, with differing access and attributes.
 */
using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Tests.Content;

internal enum Weather { Dry, Rain }

/// <summary>
/// The values are single bits, so both doors together are 3, which has no name of its own.
/// </summary>
[Flags]
internal enum Doors { None = 0, Front = 1, Back = 2 }

[LayerNames]
internal static class TestLayers
{
    public const int Default = 0, Obstacle = 12, Road = 17;
}

internal abstract class Reward;

internal sealed class GoldReward : Reward
{
    public int amount;
}

internal sealed record Price(int Gold, string Currency = "gold");

/// <summary>One field of every kind that content can fill.</summary>
internal sealed class Stall : Component
{
    public Weather weather;
    public Doors doors;
    [Layer] public int ground;
    [LayerMask] public int hits;
    public Vector3 size = Vector3.One;
    public Color paint;
    public Curve? rush;
    public Price? price;
    public List<Reward?> rewards = [];
    public Dictionary<Weather, float> sales = [];
    public SceneObject? lamp;
    public Stall? neighbour;
    public List<Stall?> others = [];
    public Goods? goods;
    public AssetKey<Goods> later;
    public Template? bag;
    public CallList opened = new();
    public int Served { get; private set; }
    public int Seats { get; set; } = 4;
    /// <summary>
    /// Private, so it is read through Rent; Serve and Rob differ likewise, as only Serve bears
    /// [Callable].
    /// </summary>
    [Authored] private float _rent = 3f;

    public float Rent => _rent;

    public object? Secret { get; private set; } = new();

    [Callable]
    public void Serve(int guests) => Served += guests;

    public void Rob() => _rent = 0f;
}

internal sealed class Goods : Asset
{
    public int price = 5;
    public Goods? goesWith;
    public List<Price> offers = [];
    [NotAuthored] public int Loads;

    /// <summary>
    /// Adds 1 if the links are filled two deep, otherwise 100. Loads thus tells both how often this
    /// ran and whether it ran too early: two goods that point at each other end at 1 each, if
    /// linked first.
    /// </summary>
    protected internal override void OnLoaded() => Loads += goesWith?.goesWith == null ? 100 : 1;
}
