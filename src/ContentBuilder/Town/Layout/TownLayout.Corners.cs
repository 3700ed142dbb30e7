using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    /// <summary>How far from both kerbs the thing stands, and what it leaves free before a door.</summary>
    private const float CornerFromKerb = 0.62f, CornerFromDoor = 4f;

    /// <summary>Whoever arrives sees the street first.</summary>
    private const float CornerFromArrival = 5f;

    /// <summary>So much wider it counts while its place is looked for: people walk round both its sides.</summary>
    private const float Spare = 0.5f;

    /// <summary>Crossings nearer to each other than this count as one.</summary>
    private const float SameCrossing = 14f;

    /// <summary>At every crossing stands what only its own district has, at two opposite corners where there is room.</summary>
    private void PlaceCorners()
    {
        List<Vector2> done = [];
        List<Vector2> arrivals = [.. Plan.All("spawn").Select(line => Plan.Spot(line.Words[2], line).Place)];
        List<Street> streets = [.. Plan.Streets.Values.Where(street => street.Kind.Drive && street.Kind.Walk > 0f)];
        foreach (Street one in streets)
        {
            foreach (Street other in streets)
            {
                if (string.CompareOrdinal(one.Name, other.Name) >= 0)
                {
                    continue;
                }

                foreach ((Vector2 middle, Vector2 along, Vector2 across) in Crossings(one, other))
                {
                    if (done.Exists(place => Vector2.Distance(place, middle) < SameCrossing))
                    {
                        continue;
                    }

                    done.Add(middle);
                    PlaceCorner(middle, along * (other.HalfLanes + CornerFromKerb), across * (one.HalfLanes + CornerFromKerb), arrivals);
                }
            }
        }
    }

    private void PlaceCorner(Vector2 middle, Vector2 along, Vector2 across, List<Vector2> arrivals)
    {
        int placed = 0;
        foreach (Vector2 way in (ReadOnlySpan<Vector2>)[along + across, -along - across, along - across, across - along])
        {
            // At a bend the kerb may lie farther out.
            for (float far = 1f; far < 1.5f && placed < 2; far += 0.06f)
            {
                Vector2 place = middle + way * far;
                if (Plan.ChunkAt(place)?.Corner is not { Length: > 0 } kind)
                {
                    break;
                }

                Vector2 foot = Town.Things.Thing.Footprint(kind);
                float yaw = Compass.Yaw(-way);
                if (Land.Road.Sample(place) < foot.X / 2f + 0.15f || Land.Open.Sample(place) > -foot.X / 2f || Doors.Exists(door => Vector2.Distance(new Vector2(door.Place.X, door.Place.Z), place) < CornerFromDoor)
                    || arrivals.Exists(arrival => Vector2.Distance(arrival, place) < CornerFromArrival)
                    || !Fits(place, yaw, foot, kind, false) || !Way.Keeps(place, foot + new Vector2(Spare), yaw))
                {
                    continue;
                }

                Occupied.Mark(place, foot, yaw, Occupied.Thing);
                Block(kind, place, yaw);
                Things.Add(new PlacedThing(kind, new Pose(On(place), yaw + 180f), (int)(place.X * 7f + place.Y * 13f) & 0xFFFF));
                placed++;
                break;
            }
        }
    }

    /// <summary>Where two streets meet or cross, and how both run there.</summary>
    private static IEnumerable<(Vector2 Middle, Vector2 Along, Vector2 Across)> Crossings(Street one, Street other)
    {
        const float Reach = 3f;
        for (float at = 0f; at <= one.Line.Length; at += 1f)
        {
            Vector2 place = one.Line.At(at);
            for (int i = 1; i < other.Line.Points.Count; i++)
            {
                Vector2 from = other.Line.Points[i - 1], way = other.Line.Points[i] - from;
                float share = Math.Clamp(Vector2.Dot(place - from, way) / way.LengthSquared(), 0f, 1f);
                Vector2 along = one.Line.Along(at), across = Vector2.Normalize(way);
                if (Vector2.Distance(from + way * share, place) < Reach && MathF.Abs(Vector2.Dot(along, across)) < 0.7f)
                {
                    yield return (from + way * share, along, across);
                }
            }
        }
    }
}
