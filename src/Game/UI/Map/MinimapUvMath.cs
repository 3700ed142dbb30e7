using System.Numerics;

namespace Corvane.Game.UI.Map;

/// <summary>Where places of the world lie on a map: shares from its south-western corner, x to the east and y to the north.</summary>
public static class MinimapUvMath
{
    public static Vector2 WorldToNormalized(Vector2 world, Vector2 center, float halfX, float halfZ) =>
        new((world.X - center.X) / (2f * halfX) + 0.5f, (world.Y - center.Y) / (2f * halfZ) + 0.5f);

    /// <summary>The part of the map around the player: its corner, then its size. It may reach beyond the map.</summary>
    public static Vector4 WindowToUvRect(Vector2 player, float liveHalfX, float liveHalfZ, Vector2 center, float halfX, float halfZ)
    {
        Vector2 corner = WorldToNormalized(player - new Vector2(liveHalfX, liveHalfZ), center, halfX, halfZ);
        return new Vector4(corner, liveHalfX / halfX, liveHalfZ / halfZ);
    }
}
