using System.Numerics;
using Corvane.ContentBuilder.Town.Buildings;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.ContentBuilder.Town.Things;
using Corvane.Engine;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>Collects what the plan says about places, people and traffic, with all names of streets turned into points.</summary>
public sealed class PlacesWriter(TownLayout layout)
{
    private const float WaypointStep = 7f, KeepLeft = 1.75f, FeetBeforeBench = 0.5f;

    /// <summary>Where customers stand: goods lie on the pavement before a shop.</summary>
    private const float BeforeShop = 1f, BeforeStall = 1.5f;

    /// <summary>Ground that two people need who stand and talk.</summary>
    private static readonly Vector2 s_standing = new(1.8f, 0.6f);

    private readonly TownPlan _plan = layout.Plan;

    /// <summary>Where the crowd walks; it doesn't see what only lies about.</summary>
    private Route[] _ways = [];

    public TownPlaces Write(IEnumerable<Town.Lamp> lamps)
    {
        var places = new TownPlaces();
        _ways = [.. _plan.All("walk").Select(line => new Route(Way(line), false))];
        places.chunks.AddRange(_plan.Chunks.Select(c => new TownPlaces.Chunk
        {
            name = c.Name, area = c.Area, gang = c.Gang, title = c.Title, apart = c.Apart, min = new Vector3(c.Left, -10f, c.Bottom), max = new Vector3(c.Right, 60f, c.Top),
        }));
        places.streets.AddRange(_plan.Streets.Values.Select(s => new TownPlaces.Street
        {
            name = s.Name, title = s.Title, width = s.HalfWidth * 2f, drive = s.Kind.Drive, closed = s.Line.Closed, points = [.. s.Line.Points.Select(layout.On)],
        }));
        foreach (PlacedDoor door in layout.Doors)
        {
            int[] hours = door.Open is string open && open.Contains("..", StringComparison.Ordinal) ? [.. open.Split("..").Select(int.Parse)] : [0, 0];
            places.doors.Add(new TownPlaces.Door
            {
                scene = door.Scene, title = door.Title, chunk = Chunk(door.Place), place = door.Place, arrival = door.Arrival, yaw = door.Yaw, inside = door.Inside, outside = door.Outside, opens = hours[0], closes = hours[1], quest = door.Quest,
            });
            places.spawns.Add(new TownPlaces.Spawn { name = door.Outside, chunk = Chunk(door.Arrival), position = door.Arrival, yaw = door.Yaw });
            if (_plan.Chunks.Find(c => c.Apart && c.Name == door.Scene) is ChunkArea beyond)
            {
                TownPlaces.Door back = WayBack(door, beyond);
                places.doors.Add(back);
                places.spawns.Add(new TownPlaces.Spawn { name = back.outside, chunk = back.chunk, position = back.arrival, yaw = back.yaw });
            }
        }

        places.lamps.AddRange(lamps.Select(l => new TownPlaces.Lamp { chunk = Chunk(l.Position), position = l.Position, color = l.Light, reach = l.Reach }).OrderBy(l => l.position.X).ThenBy(l => l.position.Z).ThenBy(l => l.position.Y));
        foreach (PlacedThing bench in layout.Things.Where(thing => thing.Kind == "bench"))
        {
            Vector3 feet = bench.Pose.Point(new Vector3(0f, 0f, -FeetBeforeBench));
            places.seats.Add(new TownPlaces.Seat { chunk = Chunk(feet), position = feet, yaw = (bench.Pose.Yaw + 180f) % 360f });
        }

        places.breaths.AddRange(layout.Things.Select(Breath).OfType<TownPlaces.Breath>());
        foreach (PlanLine line in _plan.Lines)
        {
            Take(places, line);
        }

        places.rests.AddRange(Trade());
        return places;
    }

    /// <summary>What a thing gives to the air around it.</summary>
    private static TownPlaces.Breath? Breath(PlacedThing thing) => thing.Kind switch
    {
        "tree" => new TownPlaces.Breath { effect = "FallingLeaves", position = thing.Pose.Point(new Vector3(0f, 2.6f * thing.Size, 0f)) },
        "cart" => new TownPlaces.Breath { effect = "SataySmoke", position = thing.Pose.Point(new Vector3(0f, 1.05f, 0f)), from = 7f, until = 23f },
        "lotus" or "flowers" => new TownPlaces.Breath { effect = "Fireflies", position = thing.Pose.Point(Vector3.Zero), from = 18.5f, until = 5f },
        _ => null,
    };

    /// <summary>Where a gate joins two pieces of open ground, one comes back through the same gate.</summary>
    private TownPlaces.Door WayBack(PlacedDoor door, ChunkArea beyond)
    {
        const float Behind = 2.4f, Arrival = 5f;
        Vector2 place = new(door.Place.X, door.Place.Z), inward = -Compass.Direction(door.Yaw);
        ChunkArea here = _plan.ChunkAt(place) ?? throw new InvalidDataException($"plan.txt: '{door.Title}' lies outside the town.");
        if (door.Back is { } back)
        {
            return new TownPlaces.Door
            {
                scene = here.Name, title = here.Title, chunk = beyond.Name, place = layout.On(back.Place), arrival = layout.On(back.Place + Compass.Direction(back.Yaw) * (Arrival - Behind)), yaw = back.Yaw, inside = door.Outside, outside = door.Inside,
            };
        }

        return new TownPlaces.Door
        {
            scene = here.Name, title = here.Title, chunk = beyond.Name, place = layout.On(place + inward * Behind), arrival = layout.On(place + inward * Arrival), yaw = (door.Yaw + 180f) % 360f, inside = door.Outside, outside = door.Inside,
        };
    }

    private void Take(TownPlaces places, PlanLine line)
    {
        switch (line.Keyword)
        {
            case "spawn":
            {
                Spot spot = _plan.Spot(line.Word(2, "the place"), line);
                places.spawns.Add(new TownPlaces.Spawn { name = line.Words[1], chunk = Chunk(spot), position = layout.On(spot.Place), yaw = spot.Yaw });
                break;
            }

            case "link":
                places.links.Add(new TownPlaces.Link { from = line.Word(1, "where the way begins"), to = line.Word(2, "where it leads"), way = line.Words.Count > 3 ? line.Words[3] : "" });
                break;
            case "stop":
                places.doors.AddRange(Rides(line));
                break;
            case "gang":
            {
                Spot spot = _plan.Spot(line.Word(3, "the place"), line);
                places.gangs.Add(new TownPlaces.Ground
                {
                    gang = line.Words[1], kind = line.Words[2], id = line.Option("as") ?? "", title = line.Word(4, "its name"), chunk = Chunk(spot), position = layout.On(spot.Place), radius = line.Value("r", 7f), when = (line.Option("when") ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries),
                });
                break;
            }

            case "arena":
                places.arenas.Add(Arena(line));
                break;
            case "zone":
            {
                Spot spot = _plan.Spot(line.Word(1, "the place"), line);
                places.zones.Add(new TownPlaces.Zone { chunk = Chunk(spot), position = layout.On(spot.Place), radius = line.Value("r", 7f), isPublic = line.Words.Contains("public"), name = line.Option("name") ?? "", kinds = (line.Option("kinds") ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries) });
                break;
            }

            case "quest":
            {
                Spot spot = _plan.Spot(line.Word(3, "the place"), line);
                places.questPlaces.Add(new TownPlaces.Named { name = line.Words[1], title = line.Words[2], chunk = Chunk(spot), position = layout.On(spot.Place) });
                break;
            }

            case "walk":
            {
                Vector2[] way = Way(line);
                places.walks.Add(new TownPlaces.Walk { chunk = Chunk(layout.On(way[way.Length / 2])), points = [.. way.Select(layout.On)] });
                break;
            }

            case "sit" or "chat" or "shopfront" or "pose":
                places.rests.AddRange(Rests(line));
                break;
            case "lane":
                places.lanes.AddRange(_plan.Streets.Values.Where(s => s.Name == line.Word(1, "the street") || s.Kind.Name == line.Words[1]).SelectMany(s => Lanes(s, line)));
                break;
            case "lap" or "chase":
                (line.Keyword == "lap" ? places.laps : places.chases).Add(new TownPlaces.Lane
                {
                    name = line.Word(1, "its name"), title = line.Word(2, "its title"), closed = line.Keyword == "lap", points = [.. line.Words.Skip(3).Select(text => layout.On(TownPlan.Point(text, line)))],
                });
                break;
        }
    }

    /// <summary>Where one gets on, side by side: a ride to each place that has a way back to the town.</summary>
    private IEnumerable<TownPlaces.Door> Rides(PlanLine line)
    {
        const float Apart = 2.2f, Arrival = 2.3f;
        Spot spot = _plan.Spot(line.Word(3, "the place"), line);
        string[] goals = (line.Option("to") ?? throw line.Fault("a stop leads somewhere: to=SCENE,SCENE.")).Split(',');
        Vector2 ahead = Compass.Direction(spot.Yaw), aside = new(ahead.Y, -ahead.X);
        for (int i = 0; i < goals.Length; i++)
        {
            ChunkArea goal = _plan.Chunks.Find(chunk => chunk.Apart && chunk.Name == goals[i]) ?? throw line.Fault($"no place apart is called '{goals[i]}'.");
            PlacedDoor back = layout.Doors.Find(door => Chunk(door.Place) == goal.Name && _plan.Chunks.Exists(chunk => !chunk.Apart && chunk.Name == door.Scene))
                ?? throw line.Fault($"nothing leads back from '{goal.Name}'.");
            Vector2 place = spot.Place - aside * ((i - (goals.Length - 1) / 2f) * Apart);
            yield return new TownPlaces.Door
            {
                scene = goal.Name, title = line.Words[2], chunk = Chunk(spot), place = layout.On(place), arrival = layout.On(place + ahead * Arrival), yaw = spot.Yaw, inside = back.Outside, outside = back.Inside, quest = line.Option("after") ?? "",
            };
        }
    }

    private TownPlaces.Arena Arena(PlanLine line)
    {
        Vector2 middle = TownPlan.Point(line.Word(3, "the middle"), line);
        string[] size = line.Word(4, "the size").Split('x');
        float width = line.Parse(size[0]), depth = line.Parse(size[^1]);
        string[] kinds = (line.Option("things") ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries);
        var things = new List<TownPlaces.Thing>();
        Vector2[] corners = Shape.Rectangle(middle, new Vector2(width - 1.6f, depth - 1.6f), 0f);
        var rim = new Route(corners, true);
        for (float at = 2f; kinds.Length > 0 && at < rim.Length; at += 4f)
        {
            Vector2 place = rim.At(at);
            bool byDoor = layout.Doors.Exists(door => IsBeforeDoor(door, place));
            string kind = kinds[things.Count % kinds.Length];
            Vector2 foot = Town.Things.Thing.Exists(kind) ? Town.Things.Thing.Footprint(kind) : throw line.Fault($"nobody can build '{kind}'.");
            float yaw = Compass.Yaw(middle - place);
            bool isInTheWay = Array.Exists(_ways, way => way.Nearest(place).Distance < foot.Length() / 2f + FreeWay.Least);

            // Where people play football nobody leaves a chair.
            bool isOnPitch = _plan.Grounds.Exists(ground => ground.Marks == "football" && ground.Distance(place) < -1.7f);
            bool isBeforeGate = layout.IsBeforeGate(place, 16f);
            if (!byDoor && !isInTheWay && !isOnPitch && !isBeforeGate && layout.Land.Open.Sample(place) < -0.3f && layout.Land.Road.Sample(place) > 0.3f && layout.Occupied.IsFree(place, foot, yaw))
            {
                things.Add(new TownPlaces.Thing { kind = kind, position = layout.On(place), yaw = yaw });
            }
        }

        return new TownPlaces.Arena { name = line.Words[1], title = line.Words[2], chunk = Chunk(layout.On(middle)), middle = layout.On(middle), width = width, depth = depth, things = [.. things] };
    }

    /// <summary>Whoever makes for a door from some way off finds nothing before it.</summary>
    private static bool IsBeforeDoor(PlacedDoor door, Vector2 place)
    {
        const float Beside = 4f, Steps = 6f;
        Vector2 at = new(door.Place.X, door.Place.Z), arrival = new(door.Arrival.X, door.Arrival.Z);
        return new Route([at, at + (arrival - at) * Steps], false).Nearest(place).Distance < Beside;
    }

    private Vector2[] Way(PlanLine line)
    {
        if (TownPlan.IsPoint(line.Word(1, "the way")))
        {
            var route = new Route(line.Words.Skip(1).Select(text => TownPlan.Point(text, line)), false);
            return Waypoints(route.Length, route.At);
        }

        Street street = _plan.FindStreet(line.Words[1], line);
        (float from, float to) = _plan.Range(street, line.Word(3, "the stretch"), line);
        int side = street.Side(line.Words[2], from, to, line);
        float away = side == 0 ? 0f : street.Kind.Walk > 0f ? street.HalfLanes + street.Kind.Walk / 2f : street.HalfLanes * 0.5f;
        return Waypoints(to - from, passed => street.Line.At(from + passed) + street.Line.Right(from + passed) * (side * away));
    }

    private static Vector2[] Waypoints(float length, Func<float, Vector2> at)
    {
        int count = Math.Max(1, (int)MathF.Round(length / WaypointStep));
        return [.. Enumerable.Range(0, count + 1).Select(i => at(length * i / count))];
    }

    /// <summary>Nobody sits where the plan found no room for a bench, or talks where a scooter is parked.</summary>
    private IEnumerable<TownPlaces.Rest> Rests(PlanLine line) => layout.RestSpots(line).Where(spot => line.Keyword == "sit" ? layout.Benches.Contains(spot) : layout.Occupied.IsFree(spot.Place, s_standing, spot.Yaw))
        .Select(spot => new TownPlaces.Rest { kind = line.Keyword, chunk = Chunk(spot), position = layout.On(spot.Place), yaw = spot.Yaw });

    /// <summary>Somebody sells at every stall, and others sit before it.</summary>
    private IEnumerable<TownPlaces.Rest> Trade() =>
    [
        .. layout.Things.SelectMany(thing => thing.Kind switch
        {
            "cart" => Trade(thing.Pose, thing.Kind, "", Cart.Seller, Cart.Stools),
            "stall" => Trade(thing.Pose, thing.Kind, "", MarketStall.Seller, []),
            "table" => CafeTable.Stools.Select(stool => Rest("stool", thing.Pose.Point(stool), thing.Pose.Yaw + Maths.Yaw(-stool))),
            _ => [],
        }),
        .. layout.Buildings.Where(building => building.Shape == "warung").SelectMany(building => Trade(building.Pose, building.Shape, building.Title, Warung.Seller(building.Size), Warung.Seats(building.Size))),
        .. layout.Houses.Where(placed => placed.House is { IsOpenShop: true, HasDoor: false }).SelectMany(placed => placed.House.Trade!.People.Select(person => AtWork(placed, person))),
    ];

    private IEnumerable<TownPlaces.Rest> Trade(Pose stall, string trade, string title, Vector3 seller, IEnumerable<Vector3> seats)
    {
        TownPlaces.Rest sells = Rest("sell", stall.Point(seller), stall.Yaw + 180f);
        (sells.trade, sells.title, sells.counter) = (trade, title, layout.On(stall.Point(seller with { Z = -BeforeStall })));
        return seats.Select(seat => Rest("stool", stall.Point(seat), stall.Yaw)).Prepend(sells);
    }

    /// <summary>Somebody who keeps a shop or buys in it, just where its trade wants him.</summary>
    private TownPlaces.Rest AtWork(PlacedHouse placed, Trade.Worker person)
    {
        Pose stand = ShopRoom.Stand(placed.Pose, placed.House, person);
        TownPlaces.Rest rest = Rest(person.Sells ? "sell" : "buy", stand.Origin, stand.Yaw);
        rest.position = person.Place.Y < 0f ? stand.Origin : rest.position;
        (rest.clip, rest.closesAtNight) = (person.Clip, placed.House.ClosesAtNight);
        if (person.Sells)
        {
            float x = placed.Pose.Local(stand.Origin).X;
            (rest.trade, rest.title, rest.counter) = (placed.House.Trade!.Name, layout.SignName(placed.House.Sign), layout.On(placed.Pose.Point(new Vector3(x, 0f, -BeforeShop))));
        }

        return rest;
    }

    private TownPlaces.Rest Rest(string kind, Vector3 place, float yaw) =>
        new() { kind = kind, chunk = Chunk(place), position = layout.On(new Vector2(place.X, place.Z)), yaw = (yaw + 360f) % 360f };

    private IEnumerable<TownPlaces.Lane> Lanes(Street street, PlanLine line)
    {
        bool oneWay = line.Option("way") != null;
        float half = oneWay ? 0f : MathF.Min(KeepLeft, street.HalfLanes / 2f);
        foreach (bool back in oneWay ? [line.Option("way") == "clockwise"] : new[] { false, true })
        {
            // Traffic keeps to the left of its own way.
            Vector2[] points = [.. street.Line.Moved(back ? half : -half).Points];
            if (back)
            {
                Array.Reverse(points);
            }

            yield return new TownPlaces.Lane { name = street.Name, title = street.Title, closed = street.Line.Closed, points = [.. points.Select(layout.On)] };
        }
    }

    private string Chunk(Spot spot) => Chunk(new Vector3(spot.Place.X, 0f, spot.Place.Y));

    private string Chunk(Vector3 place) => _plan.ChunkAt(new Vector2(place.X, place.Z))?.Name ?? "";
}
