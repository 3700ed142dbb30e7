/*
 * Turns the plan's door and mural lines into placed doors and pictures. PlaceDoors claims a house
 * for a door and sets what the house shows of it; PlaceMurals either marks a house to carry the
 * picture or adds a mural to Things. Both need Houses to be filled, and a mural at a street's end
 * also needs the buildings marked in Occupied. Corners and front dressing keep their distance only
 * from doors already in the list, so doors have to come first.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    private const float DoorReach = 9f, ArrivalDistance = 2.3f;

    public List<PlacedDoor> Doors { get; } = [];

    /// <summary>Finds the house for every door; it gets the place's name over its front.</summary>
    private void PlaceDoors()
    {
        foreach (PlanLine line in Plan.All("door"))
        {
            string scene = line.Word(1, "the scene behind the door"), title = line.Word(2, "the place's name");
            Spot spot = Plan.Spot(line.Word(3, "the door's place"), line);
            PlacedHouse? best = null;
            float nearest = DoorReach;
            // With a "face" option the door stands free at its spot and no house is looked for.
            if (line.Option("face") == null)
            {
                foreach (PlacedHouse placed in Houses)
                {
                    // The gap runs from the middle of the front to the wanted spot. Its share
                    // along the outward direction may be down to -0.5, so a spot drawn up to half
                    // a metre behind the front still finds the house.
                    Vector3 front = placed.Pose.Point(new Vector3(placed.House.Width / 2f, 0f, 0f));
                    Vector3 outward = placed.Pose.Direction(-Vector3.UnitZ);
                    Vector2 gap = spot.Place - new Vector2(front.X, front.Z);
                    float distance = gap.Length();

                    // Only a front that looks at the place will do, not the back of a house.
                    if (distance < nearest && !placed.House.HasDoor && Vector2.Dot(gap, new Vector2(outward.X, outward.Z)) > -0.5f)
                    {
                        (best, nearest) = (placed, distance);
                    }
                }

                if (best == null)
                {
                    // This doesn't stop the build: the door is still added below, at the spot
                    // itself and without a house.
                    Complaints.Add($"{line.File}:{line.Number}: '{title}' has no house within {DoorReach:0} m.");
                }
            }

            Vector2 at = spot.Place;
            float yaw = spot.Yaw;
            if (best != null)
            {
                House house = best.House;
                // A house takes one door only, so of two lines that want the same house the
                // earlier one in the plan gets it.
                house.HasDoor = true;
                // Without a list in _open nothing is shut; with one, each scene missing from it
                // is.
                house.Shut = _open?.Contains(scene) == false;
                int sign = SignOf(title);
                house.Sign = sign >= 0 ? sign : house.Sign;

                // One enters a garden house by its gate.
                at = Gate(best);
                // A house's front looks along its negative Z, hence the half turn. The sum may
                // pass a full circle: 270 becomes 450, which is stored as 90.
                yaw = best.Pose.Yaw + 180f;
            }

            Vector2 arrival = at + Compass.Direction(yaw) * ArrivalDistance;
            // A scene "cafe" gives CAFE_INSIDE and CAFE_OUTSIDE, unless "as" replaces the stem or
            // "in" and "out" give the whole names.
            string name = line.Option("as") ?? scene.ToUpperInvariant();
            Doors.Add(new PlacedDoor(scene, title, Land.On(at), yaw % 360f, Land.On(arrival), line.Option("in") ?? name + "_INSIDE", line.Option("out") ?? name + "_OUTSIDE", line.Option("open"), line.Option("after") ?? "", best, WayBack(line)));
        }
    }

    private Spot? WayBack(PlanLine line) => line.Option("back") is string place ? new Spot(TownPlan.Point(place, line), Compass.Yaw(line.Option("backface") ?? "S", line)) : null;

    /// <summary>An alley's end looks at a wall: the first house straight on gets the picture.</summary>
    private void PlaceMurals()
    {
        foreach (PlanLine line in Plan.All("mural"))
        {
            // A point as first word means a mural at a place of its own or on the nearest free end
            // wall; anything else is taken as a street's name.
            bool free = TownPlan.IsPoint(line.Word(1, "the mural's place"));
            string name = line.Words[^1];
            int mark = Mural.Find(name);
            if (mark < 0)
            {
                throw line.Fault($"nobody knows how to paint '{name}'.");
            }

            if (free)
            {
                Spot spot = Plan.Spot(line.Words[1], line);
                if (line.Words.Contains("endwall"))
                {
                    PlacedHouse? wall = Houses.Where(h => h.House.LeftFree || h.House.RightFree).MinBy(h => Vector2.Distance(new Vector2(h.Middle.X, h.Middle.Z), spot.Place));
                    (wall ?? throw line.Fault("there is no free end wall.")).House.Mark = mark;
                    continue;
                }

                string[] size = (line.Option("size") ?? "4x4").Split('x');
                // Only the number after the x is used, and 4 without the option. Half of it goes
                // with the place to each building as a painted spot.
                float wide = line.Parse(size[^1]);
                Pose pose = new(Land.On(spot.Place), spot.Yaw + 180f);
                Things.Add(new PlacedThing("mural-" + name, pose, 0, wide));
                Buildings.ForEach(building => building.Painted.Add((pose.Origin, wide / 2f)));
                continue;
            }

            Street street = Plan.FindStreet(line.Words[1], line);
            bool end = line.Word(2, "start or end") == "end";
            // The direction points out of the street at whichever end is chosen, so at the start
            // it is the reverse of how the line runs.
            Vector2 at = street.Line.At(end ? street.Line.Length : 0f), along = end ? street.Line.Along(street.Line.Length) : -street.Line.Along(0f);
            for (float distance = 0.5f; distance < 95f; distance += 0.25f)
            {
                Vector2 p = at + along * distance;
                if (Occupied[p] != Occupied.Building)
                {
                    continue;
                }

                // Some other building may stand in the way first; then the search ends and no
                // picture is made.
                PlacedHouse? house = Houses.Find(h => Inside(h, p));
                if (house == null)
                {
                    break;
                }

                // Which of its four walls is looked at?
                Vector3 seen = house.Pose.Direction(Vector3.UnitZ), across = house.Pose.Direction(Vector3.UnitX);
                // The view is split along the house's own axes, and the larger share decides. A
                // positive depth means one looks into the front, a positive side means one looks
                // at the left wall, where X is 0. The place is set a few centimetres outside the
                // chosen wall.
                float depth = along.X * seen.X + along.Y * seen.Z, side = along.X * across.X + along.Y * across.Z;
                bool front = MathF.Abs(depth) > MathF.Abs(side);
                (Vector3 place, float turn) = front
                    ? depth > 0f ? (new Vector3(house.House.Width / 2f, 0f, -0.02f), 0f) : (new Vector3(house.House.Width / 2f, 0f, house.House.Depth + 0.05f), 180f)
                    : side > 0f ? (new Vector3(-0.05f, 0f, house.House.Depth / 2f), 90f) : (new Vector3(house.House.Width + 0.05f, 0f, house.House.Depth / 2f), -90f);
                if (!front && (side > 0f ? house.House.LeftFree : house.House.RightFree))
                {
                    // A free end wall needs no thing of its own: the mark on the house is enough.
                    house.House.Mark = mark;
                    break;
                }

                if (front && depth > 0f && house.House.Floors == 1)
                {
                    // Above an open shop there is no wall to paint on.
                    house.House.ShutterMark = mark;
                    break;
                }

                house.House.Blank |= front && depth > 0f;
                // The picture begins above the ground floor, or at 0.9 m on a single storey, and
                // is centred in the height left. A side wall 3.9 m high and 5 m deep leaves 3 m,
                // so the middle lies at 2.4 m and the size is 3 * 0.96 = 2.88.
                float room = house.House.Floors > 1 ? House.GroundFloor + 0.1f : 0.9f, high = house.House.Height - room;
                Pose onHouse = house.Pose.Then(place + new Vector3(0f, room + high / 2f, 0f), turn);
                Things.Add(new PlacedThing("mural-" + name, onHouse, 1, MathF.Min(high, front ? house.House.Width : house.House.Depth) * 0.96f));
                break;
            }
        }
    }

    /// <summary>
    /// Undoes the house's place and turn: X then runs along the front from its corner, Z from the
    /// front to the back.
    /// </summary>
    private static Vector3 Local(PlacedHouse house, Vector2 p)
    {
        Vector3 gap = new(p.X - house.Pose.Origin.X, 0f, p.Y - house.Pose.Origin.Z);
        return new Vector3(Vector3.Dot(gap, house.Pose.Direction(Vector3.UnitX)), 0f, Vector3.Dot(gap, house.Pose.Direction(Vector3.UnitZ)));
    }

    /// <summary>
    /// The margin of 0.3 m lets a point just outside the walls still find its house.
    /// </summary>
    private static bool Inside(PlacedHouse house, Vector2 p)
    {
        Vector3 local = Local(house, p);
        return local.X > -0.3f && local.Z > -0.3f && local.X < house.House.Width + 0.3f && local.Z < house.House.Depth + 0.3f;
    }
}
