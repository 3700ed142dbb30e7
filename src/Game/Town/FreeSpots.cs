using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;

namespace Corvane.Game.Town;

/// <summary>Finds where in the streets somebody arrives who comes through no door.</summary>
public sealed class FreeSpots(Host host, TownScenes town)
{
    /// <summary>So far beside the middle of a road there may be ground to drive on.</summary>
    private const float BesideRoad = 3f;

    /// <summary>Whoever arrives stands so far from walls and stalls, where there is room for that: he wants to see where he is.</summary>
    private const float FromWalls = 1.8f;

    /// <summary>On the way from a place to the next street, or out of a yard without one, so far from it.</summary>
    /// <returns>The spot, and where one has to look to go back; nothing where no way leads out.</returns>
    public (Vector3 Place, Vector3 Back)? OnWayTo(Vector3 place, float apart)
    {
        var way = new NavigationPath();
        foreach (Vector3 street in FromNearest(town.Places.walks.SelectMany(static walk => walk.points)).Concat(FromNearest(town.Places.spawns.Select(static spawn => spawn.position))))
        {
            if (!host.Navigation.CanReach(place, street) || !host.Navigation.FindPath(place, street, way) || way.Status != PathStatus.Complete)
            {
                continue;
            }

            for (int i = 1; i < way.Corners.Count; i++)
            {
                if (Vector3.Distance(way.Corners[i], place) >= apart)
                {
                    Vector3 from = way.Corners[i - 1], along = Maths.Normalize(way.Corners[i] - from);
                    Vector3 spot = Open(from + along * MathF.Max(1f, apart - Vector3.Distance(from, place)));
                    return (spot, spot - along);
                }
            }
        }

        return null;

        IEnumerable<Vector3> FromNearest(IEnumerable<Vector3> places) => places.Where(point => Vector3.Distance(point, place) > apart).OrderBy(point => Vector3.DistanceSquared(point, place));
    }

    /// <summary>A way cuts corners as narrowly as it can.</summary>
    private Vector3 Open(Vector3 place) =>
        host.Navigation.NearestEdge(place, FromWalls, out float distance, out _, out Vector3 inward) && host.Navigation.IsStraight(place, place + inward * (FromWalls - distance), out Vector3 open) ? open : place;

    /// <summary>The middle of the nearest road that vehicles use, and which way it goes there.</summary>
    public (Vector3 Place, Vector3 Along)? OnRoad(Vector3 place)
    {
        (Vector3 Place, Vector3 Along)? nearest = null;
        float least = float.PositiveInfinity;
        foreach (TownPlaces.Street street in town.Places.streets.Where(static street => street.drive))
        {
            for (int i = 1; i < street.points.Length; i++)
            {
                Vector3 from = street.points[i - 1], way = street.points[i] - from;
                Vector3 point = from + way * Maths.Clamp01(Vector3.Dot(place - from, way) / MathF.Max(way.LengthSquared(), 0.01f));
                float far = Maths.Level(point - place).Length();
                if (far < least && host.Navigation.Nearest(point, BesideRoad, out Vector3 ground))
                {
                    (least, nearest) = (far, (ground, Maths.Normalize(Maths.Level(way))));
                }
            }
        }

        return nearest;
    }
}
