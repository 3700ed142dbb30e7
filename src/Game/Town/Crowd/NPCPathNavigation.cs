using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;

namespace Corvane.Game.Town.Crowd;

/// <summary>Finds the way from one waypoint to the next, a little to one side of it: nobody walks in single file.</summary>
public static class NPCPathNavigation
{
    /// <summary>Shorter than this, squared, a way has no direction.</summary>
    private const float NoWay = 1e-4f;

    /// <param name="lateralOffset">Metres to the right of the way; negative to the left.</param>
    /// <returns>Whether a whole way with at least two corners was found.</returns>
    public static bool TryCalculateCorners(NavigationWorld navigation, Vector3 start, Vector3 destination, float sampleRadius, float floorTolerance, float lateralOffset, NavigationPath corners)
    {
        corners.Clear();
        if (!TrySample(navigation, start, sampleRadius, floorTolerance, out Vector3 from) || !TrySample(navigation, destination, sampleRadius, floorTolerance, out Vector3 centre))
        {
            return false;
        }

        Vector3 lane = CalculateLateralDestination(start, destination, lateralOffset);
        return (lateralOffset != 0f && TrySample(navigation, lane, sampleRadius, floorTolerance, out Vector3 aside) && TryCalculateCorners(navigation, from, aside, corners))
            || TryCalculateCorners(navigation, from, centre, corners);
    }

    public static Vector3 CalculateLateralDestination(Vector3 start, Vector3 destination, float lateralOffset)
    {
        Vector3 way = Maths.Level(destination - start);
        if (way.LengthSquared() <= NoWay || lateralOffset == 0f)
        {
            return destination;
        }

        way = Vector3.Normalize(way);
        return destination + new Vector3(way.Z, 0f, -way.X) * lateralOffset;
    }

    private static bool TryCalculateCorners(NavigationWorld navigation, Vector3 start, Vector3 destination, NavigationPath corners) =>
        navigation.FindPath(start, destination, corners) && corners.Status == PathStatus.Complete && corners.Corners.Count >= 2;

    private static bool TrySample(NavigationWorld navigation, Vector3 near, float radius, float floorTolerance, out Vector3 point) =>
        navigation.Nearest(near, radius, out point) && MathF.Abs(point.Y - near.Y) <= floorTolerance;
}
