using System.Numerics;
using Corvane.Game.Core;
using Corvane.Game.Interaction;

namespace Corvane.Game.Places;

/// <summary>The fridge at home, where Aunt Wulan leaves something for every day.</summary>
public sealed class FridgeInteractable : ScreenInteractable
{
    /// <summary>From where one stands to its door.</summary>
    private const float ToDoor = 0.55f;

    protected override string Screen => Screens.Fridge;

    internal override Vector3 SignedAt => Transform.Position + Transform.Forward * ToDoor;

    protected override void OnWake() => objName = "FRIDGE_OPEN";

    /// <summary>Nor does anybody who gets up from his bed open this one, or whoever stands round the corner and doesn't see its door.</summary>
    protected override bool IsOpen() => base.IsOpen() && !IsWalledOff && !IsBehindWall(SignedAt);
}
