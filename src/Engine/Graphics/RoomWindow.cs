using System.Numerics;

namespace Corvane.Engine.Graphics;

/// <summary>An opening that lets the sky into a room.</summary>
/// <param name="Outward">The level direction out of the room.</param>
/// <param name="Size">Width and height.</param>
/// <param name="HasSlats">Level slats cut the light into stripes.</param>
public readonly record struct RoomWindow(Vector3 Middle, Vector3 Outward, Vector2 Size, bool HasSlats)
{
    /// <summary>The level direction along the wall.</summary>
    public Vector3 Across => Vector3.Cross(Vector3.UnitY, Outward);
}
