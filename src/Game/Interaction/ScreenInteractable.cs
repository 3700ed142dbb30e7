using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Interaction;

/// <summary>A thing that one looks at closely: its screen opens over the place.</summary>
public abstract class ScreenInteractable : Interactable
{
    private const float Chest = 1.2f;

    [Inject] private Screens _screens = null!;

    /// <summary>The scene of the screen that opens.</summary>
    protected abstract string Screen { get; }

    protected bool IsShowing => _screens.IsOpen(Screen);

    /// <summary>Whether a wall stands between him and where one uses it.</summary>
    protected bool IsWalledOff => IsBehindWall(Transform.Position);

    protected bool IsBehindWall(Vector3 place) => Player is { } player && Maths.Level(place - player.Transform.Position) is var way && way.Length() > PlacesInReach.Within
        && Host.Physics.Ray(player.Transform.Position + Vector3.UnitY * Chest, Maths.Normalize(way), way.Length(), Layers.Walls, out _);

    protected override bool IsOpen() => !IsShowing && base.IsOpen();

    protected override bool Act()
    {
        Leave();
        _screens.Open(Screen);
        return true;
    }
}
