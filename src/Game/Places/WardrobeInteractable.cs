using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Places;

/// <summary>The wardrobe at home.</summary>
public sealed class WardrobeInteractable : ScreenInteractable
{
    protected override string Screen => Screens.Wardrobe;

    private const float Chest = 1.2f;

    protected override void OnWake() => objName = "WARDROBE_OPEN";

    /// <summary>Nobody at the fridge opens it through the thin wall between kitchen and bed.</summary>
    protected override bool IsOpen() => base.IsOpen() && !IsWalledOff;

    private bool IsWalledOff => Player is { } player && Maths.Level(Transform.Position - player.Transform.Position) is var way && way.Length() > PlacesInReach.Within
        && Host.Physics.Ray(player.Transform.Position + Vector3.UnitY * Chest, Maths.Normalize(way), way.Length(), Layers.Walls, out _);
}
