/*
 * Walks round the outline of each square, yard and green in uneven steps and lays a mat a little
 * way inside it where a chain of tests allows one. PlaceThings calls this after the lamps, benches
 * and parked vehicles, whose marks in Occupied keep mats off them; each mat marks its own ground
 * in turn. The random numbers start from the ground's name, so what one ground draws does not
 * shift another's.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    /// <summary>Along the walls of wide grounds lie mats, out of everybody's way: what dries on them, and who rests there, is soon taken in again.</summary>
    private void SpreadMats()
    {
        const float FromWall = 1.5f, Farther = 1.4f, Every = 8f, FromDoor = 3.5f, FromSpot = 5f, FromWay = 1.6f, Even = 0.03f;
        List<Vector2> kept = KeptFree();
        List<Route> ways = [.. Plan.All("walk").Where(line => TownPlan.IsPoint(line.Words[1])).Select(line => new Route(line.Words.Skip(1).Where(TownPlan.IsPoint).Select(point => Plan.Spot(point, line).Place), false))];
        foreach (OpenGround ground in Plan.Grounds.Where(ground => ground.Kind is "square" or "yard" or "green"))
        {
            var random = new Random(ground.Name.Sum(letter => letter) * 31);
            var rim = new Route(ground.Outline, true);
            for (float at = Every * random.NextSingle(); at < rim.Length; at += Every * (0.7f + 0.9f * random.NextSingle()))
            {
                // The ground's Distance is negative inside it, so a probe one metre to the right
                // of the rim tells which way is inward, whichever way round the outline runs.
                Vector2 along = rim.Along(at), inward = rim.Right(at) * (ground.Distance(rim.At(at) + rim.Right(at)) < 0f ? 1f : -1f);
                Vector2 place = rim.At(at) + inward * (FromWall + Farther * random.NextSingle());
                float yaw = Compass.Yaw(inward) + random.Next(-14, 15);
                string kind = ground.Kind == "green" ? "restmat" : "dryingmat";
                Vector2 foot = Town.Things.Thing.Footprint(kind);
                // Drawn before the tests, so that a refused mat uses up as many numbers as a laid
                // one and those after it keep their places.
                int seed = random.Next(1 << 20);

                // Where the ground lies open to a street, people come in.
                bool isBesideWall = Land.Open.Sample(place - inward * (FromWall + Farther + 1f)) > 0f;
                if (isBesideWall && ground.Distance(place) < -0.9f && Plan.ChunkAt(place) is { Apart: false } && Land.Road.Sample(place) > 2f && Land.Water.Sample(place) > 1.5f && IsLevel(place, foot, Even)
                    && Occupied.IsFree(place, foot, yaw) && !kept.Exists(spot => Vector2.Distance(spot, place) < FromSpot) && !ways.Exists(way => way.Nearest(place).Distance < FromWay)
                    && !Doors.Exists(door => Vector2.Distance(new Vector2(door.Arrival.X, door.Arrival.Z), place) < FromDoor))
                {
                    Occupied.Mark(place, foot, yaw, Occupied.Thing);
                    Things.Add(new PlacedThing(kind, new Pose(Land.On(place), yaw + 180f), seed));
                }
            }
        }
    }

    private bool IsLevel(Vector2 middle, Vector2 size, float even)
    {
        float height = Land.At(middle), reach = MathF.Max(size.X, size.Y) / 2f;
        // Four points at half the longer side are compared with the middle; the yaw is left out,
        // so the test is the same however the mat lies.
        return Array.TrueForAll<Vector2>([new(reach, 0f), new(-reach, 0f), new(0f, reach), new(0f, -reach)], way => MathF.Abs(Land.At(middle + way) - height) < even);
    }
}
