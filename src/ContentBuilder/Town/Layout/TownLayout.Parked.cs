using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    /// <summary>Two wheels stand on the kerb, so that whoever rides has the middle for himself.</summary>
    private const float OverKerb = 0.25f;

    /// <summary>Nobody parks so near to a crossing, a door, or a place where something is about to happen.</summary>
    private const float FromCrossing = 7f, FromDoor = 7f, FromSpot = 14f;

    private static readonly string[] s_onMain = ["car", "car", "angkot", "car", "becak"], s_onSide = ["car", "becak", "car", "car"];

    /// <summary>The middles of what is going to happen.</summary>
    private List<Vector2> KeptFree() => [.. Plan.All("quest").Select(line => Plan.Spot(line.Words[3], line).Place), .. Plan.All("spawn").Select(line => Plan.Spot(line.Words[2], line).Place),
        .. Plan.All("gang", "arena", "stop").Select(line => Plan.Spot(line.Words[3], line).Place)];

    /// <summary>Wide roads have somebody's car at their edge, now here, now there.</summary>
    private void PlaceParked()
    {
        List<Vector2> kept = KeptFree();
        foreach (PlanLine line in Plan.All("kerbside"))
        {
            float every = line.Value("every", 30f);
            foreach (Street street in Plan.Streets.Values.Where(street => street.Kind.Name == line.Word(1, "the kind of street") && street.Kind.Drive && street.Kind.Walk > 0f))
            {
                foreach (int side in (ReadOnlySpan<int>)[-1, 1])
                {
                    var random = new Random(line.Number * 7919 + street.Name.Sum(letter => letter) * 3 + side);
                    string[] kinds = street.Kind.Name == "main" ? s_onMain : s_onSide;
                    for (float at = every * random.NextSingle(); at < street.Line.Length; at += every * (0.5f + random.NextSingle()))
                    {
                        Park(street, side, at, kinds[random.Next(kinds.Length)], kept, random);
                    }
                }
            }
        }
    }

    private void Park(Street street, int side, float at, string kind, List<Vector2> kept, Random random)
    {
        Vector2 foot = Town.Things.Thing.Footprint(kind), along = street.Line.Along(at), outward = street.Line.Right(at) * side;
        Vector2 place = street.Line.At(at) + outward * (street.HalfLanes + OverKerb - foot.X / 2f);
        float yaw = Compass.Yaw(along * -side);
        for (float beside = -FromCrossing; beside <= FromCrossing; beside += FromCrossing / 4f)
        {
            // All the way there is a pavement beside it: no street, no square and no gate opens there.
            Vector2 pavement = street.Line.At(at) + along * beside + outward * (street.HalfLanes + 0.8f);
            if (Land.Road.Sample(pavement) < 0.3f || Land.Open.Sample(pavement) > -0.3f)
            {
                return;
            }
        }

        if (Plan.ChunkAt(place) is not { Apart: false } || kept.Exists(spot => Vector2.Distance(spot, place) < FromSpot)
            || Doors.Exists(door => Vector2.Distance(new Vector2(door.Place.X, door.Place.Z), place) < FromDoor || Vector2.Distance(new Vector2(door.Arrival.X, door.Arrival.Z), place) < FromDoor)
            || !Occupied.IsFree(place, foot + new Vector2(0.3f, 1.2f), yaw) || !Way.Keeps(place, foot + new Vector2(Spare), yaw))
        {
            return;
        }

        Occupied.Mark(place, foot, yaw, Occupied.Thing);
        Block(kind, place, yaw);
        Things.Add(new PlacedThing(kind, new Pose(On(place), yaw + 180f), random.Next(1 << 20)));
    }
}
