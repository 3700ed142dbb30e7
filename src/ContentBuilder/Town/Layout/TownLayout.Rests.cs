using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    private const float KerbDistance = 0.5f;

    /// <summary>Who looks into a shop stands clear of what lies on the pavement before it.</summary>
    private const float BeforeGoods = 0.95f;

    /// <summary>The places to sit that have got their bench.</summary>
    public HashSet<Spot> Benches { get; } = [];

    /// <summary>Where a line of the plan lets people sit, chat, stand about or look into a shop.</summary>
    public IEnumerable<Spot> RestSpots(PlanLine line)
    {
        var spots = new List<Spot>();
        if (TownPlan.IsPoint(line.Word(1, "the place")))
        {
            spots.AddRange(line.Words.Skip(1).Select(text => Plan.Spot(text, line)));
        }
        else
        {
            Street street = Plan.FindStreet(line.Words[1], line);
            foreach (string word in line.Words.Skip(3))
            {
                float passed = line.Parse(word);
                int side = street.Side(line.Word(2, "the side"), passed, passed, line);

                // Who sits or talks stays by the kerb; who looks at shops stands close to them.
                float away = street.Kind.Walk <= 0f ? street.HalfLanes - KerbDistance : line.Keyword == "shopfront" ? street.HalfWidth - BeforeGoods : street.HalfLanes + KerbDistance;
                Vector2 right = street.Line.Right(passed) * (side == 0 ? 1 : side);
                spots.Add(new Spot(street.Line.At(passed) + right * away, Compass.Yaw(line.Keyword == "sit" ? -right : right)));
            }
        }

        return line.Option("face") is string face ? spots.Select(spot => spot with { Yaw = Compass.Yaw(face, line) }) : spots;
    }

    private void PlaceBenches()
    {
        Vector2 foot = Town.Things.Thing.Footprint("bench");
        foreach (PlanLine line in Plan.All("sit"))
        {
            foreach (Spot spot in RestSpots(line))
            {
                if (Occupied.IsFree(spot.Place, foot, spot.Yaw) && LeavesWay("bench", spot.Place, spot.Yaw) && Land.Road.Sample(spot.Place) > 0.1f && Land.Water.Sample(spot.Place) > 0.2f)
                {
                    Things.Add(new PlacedThing("bench", new Pose(On(spot.Place), spot.Yaw + 180f), line.Number + Benches.Count));
                    Occupied.Mark(spot.Place, foot, spot.Yaw, Occupied.Thing);
                    Block("bench", spot.Place, spot.Yaw);
                    Benches.Add(spot);
                }
            }
        }
    }
}
