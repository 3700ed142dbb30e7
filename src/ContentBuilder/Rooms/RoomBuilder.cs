/*
 * Turns the lines of one room's plan into meshes, solid boxes, veils, lamps, mirrors and places.
 * Build lets the shell go first, then sends each line either to Furniture, if its keyword names a
 * thing, or to Rule, which draws the simple decorations itself and leaves the rest to Place.
 * Geometry goes into one of five mesh builders, chosen by the shared index _part, and is drawn in
 * the pose last given to that builder. The properties gather the results from all five, so they
 * are complete only after Build, which has to run just once because everything it makes is added
 * to what is there.
 */
using System.Numerics;
using Corvane.ContentBuilder.Checking;
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>Puts a room together from the lines of its plan.</summary>
public sealed class RoomBuilder(Room room, RoomThings things, RoomPictures pictures)
{
    /// <summary>What begins above this neither stops anybody nor hides him.</summary>
    private const float OverHeads = 1.5f;

    /// <summary>Crates, stools and buckets reach up to the shins: nobody stands in them, nor steps onto them.</summary>
    private const float LowestSolid = 0.2f, TooHighToClimb = 0.36f;

    /// <summary>
    /// Widens a thing's depth on both sides when seats are looked for: with half a depth of 0.3 m,
    /// a seat up to 0.7 m from the middle still belongs to it.
    /// </summary>
    private const float BeforeSeat = 0.4f;

    /// <summary>
    /// Warm and Cold are the light of bulbs and tubes whose line names none. Neutral tints the
    /// pictures that bring their own ground.
    /// </summary>
    private static readonly Color Warm = Color.Parse("FFDCA8"), Cold = Color.Parse("D4ECFF"), Neutral = new(0.75f, 0.75f, 0.75f);

    /// <summary>What stands free, then for each of the walls N, E, S and W what vanishes together with it.</summary>
    private readonly MeshBuilder[] _parts = [.. Enumerable.Range(0, 5).Select(_ => new MeshBuilder(Detail.Near) { Step = 50f })];
    /// <summary>
    /// Which of the parts Mesh draws into. Add sets it for each line, and Furniture may change it
    /// once the thing's measures are known.
    /// </summary>
    private int _part;

    /// <summary>Where somebody sits, now or at another hour. His feet stand before it.</summary>
    private readonly List<Vector3> _seats = [.. room.Lines.Where(static line => line.Keyword == "person" && line.Option("does")?.StartsWith("sit", StringComparison.Ordinal) == true || line.Keyword == "use" && line.Option("sit") != null)
        .Select(line => room.Point(line.Option("sit") ?? line.Words[1], line))];

    /// <summary>
    /// Wall is the part's index: 0 for what stands free, 1 to 4 for N, E, S and W. The meshes are
    /// gathered anew at each reading, so the result depends on how far Build has come.
    /// </summary>
    public IEnumerable<(int Wall, MeshData Mesh)> Meshes => _parts.SelectMany((part, wall) => part.Meshes().Select(mesh => (wall, mesh)));

    public IReadOnlyList<CollisionBox> Solids => [.. _parts.SelectMany(part => part.Solids)];

    /// <summary>What vanishes where it would hide the player, see <see cref="MeshBuilder.Veils"/>. What lies on a table goes with it.</summary>
    public CollisionData Veils
    {
        // Veils come in pairs, the box of the whole thing and then its hiding box. The parts can
        // be strung together before cutting because each holds complete pairs, and the result
        // keeps the same order.
        get
        {
            (CollisionBox Whole, CollisionBox Hiding)[] veils = [.. _parts.SelectMany(part => part.Veils).Chunk(2).Select(pair => (pair[0], pair[1]))];
            var data = new CollisionData();
            foreach ((CollisionBox whole, CollisionBox hiding) in veils)
            {
                // A cup on a table takes over the table's hiding box, so both vanish at the same
                // moment. Nothing finds itself here, since its underside is not 0.2 m above its
                // own foot. The first match counts.
                int under = Array.FindIndex(veils, other => LiesOn(whole, other.Whole));
                data.Boxes.AddRange([whole, under < 0 ? hiding : veils[under].Hiding]);
            }

            return data;
        }
    }

    public List<RoomLamp> Lamps { get; } = [];

    public List<RoomWindow> Windows { get; private set; } = [];

    public List<RoomWindow> Mirrors { get; } = [];

    public RoomPlaces Places { get; } = new() { scene = room.Name, title = room.Title, corner = room.Corner, size = room.Size };

    /// <summary>Pictures that hang nowhere yet, and their widths.</summary>
    public IReadOnlyList<(string Picture, float Width)> Spare { get; private set; } = [];

    /// <summary>
    /// Follows _part, so pose and ground have to be set again whenever _part changes: they stay
    /// with the builder they were given to.
    /// </summary>
    private MeshBuilder Mesh => _parts[_part];

    public void Build()
    {
        // The shell gets the same five builders, so walls and furniture of one side end up in one
        // part.
        var shell = new RoomShell(room, _parts, pictures);
        shell.Build();
        Windows = shell.Windows;
        room.Lines.ForEach(Add);
        // Has to follow the plan's own lines, as it looks at the meshes and places made so far.
        // The meshes are copied into an array first, so the lines added below do not change that
        // selection.
        var bare = new BareRoom(room, [.. Meshes.Select(part => part.Mesh)], Places);
        foreach (PlanLine line in bare.Lines())
        {
            Add(line);
        }

        Spare = bare.Spare;

        void Add(PlanLine line)
        {
            TextLines.Return(line.File, line.Number);
            // The index follows the order of Room.Walls, one later because part 0 is for what
            // stands free: S:2.5 gives 3, while 2,3 or a line without a place gives 0.
            _part = line.Words.Count > 1 && Room.IsWall(line.Words[1]) ? 1 + Room.Walls.IndexOf(line.Words[1][0]) : 0;
            Mesh.Ground = room.Corner.Y - 10f;
            // Things come first: a thing that bears the name of a rule is built as furniture.
            if (things.Has(line.Keyword))
            {
                Furniture(line);
            }
            else
            {
                Rule(line);
            }
        }
    }

    private void Furniture(PlanLine line)
    {
        RoomThings.Thing thing = things.Find(line);
        Pose pose = room.Place(line, thing.Depth);
        // y= says where the top shall be, so the thing moves by what its height leaves over: one
        // of 0.3 m with y=2 rises by 1.7 m. An up= is added to that.
        if (line.Option("y") != null)
        {
            pose = pose.Then(new Vector3(0f, line.Value("y", 0f) - thing.Height, 0f));
        }

        // Solid is what one can neither step over nor walk under. Leaves give way.
        var alone = new MeshBuilder(Detail.Near);
        // Built once on its own, at the origin and unturned, only to be measured. The colour is of
        // no account for that.
        RoomThings.Build(alone, thing.Parts.Where(part => part.Word != "leaf"), new PartStyle(pictures, Color.White), Matrix4x4.Identity);
        Box bounds = Box.Of([.. alone.Meshes().SelectMany(mesh => mesh.Positions)]);
        // Both are heights above the room's floor, whatever the floor's height in the world.
        float low = pose.Origin.Y - room.Corner.Y + bounds.Min.Y, high = pose.Origin.Y - room.Corner.Y + bounds.Max.Y;
        // PartOf starts from the part that Add chose. From here on Mesh may be another builder,
        // which is why ground and pose are set only now.
        _part = PartOf(new CollisionBox(pose.Point((bounds.Min + bounds.Max) / 2f), bounds.Size / 2f, pose.Yaw, GroundKind.Wood));
        Mesh.Ground = room.Corner.Y - 10f;
        Mesh.Pose = pose;
        // What begins at 1.5 m or higher is drawn without a veil and so never vanishes by itself,
        // only with its wall.
        if (low < OverHeads)
        {
            Mesh.Veil(Make);
        }
        else
        {
            Make();
        }

        // Flat things such as rugs, and things no more than 12 cm wide or deep, can be walked
        // through.
        if (low < OverHeads && high > LowestSolid && bounds.Size.X > 0.12f && bounds.Size.Z > 0.12f)
        {
            // Set again, so that the solid box does not depend on the pose in which Make left the
            // builder.
            Mesh.Pose = pose;
            // Raises the top of low things to 0.36 m above the floor: a crate of 0.25 m gets 0.11
            // m more, a table nothing. Only the solid box grows, not what one sees.
            Mesh.Solid(bounds.Min, bounds.Max + Vector3.UnitY * MathF.Max(0f, TooHighToClimb - high), GroundKind.Wood);
        }

        void Make() => things.Build(Mesh, thing, line.Option("col") is string color ? Color.Parse(color) : thing.Color);
    }

    /// <summary>Nothing hangs in the air when a wall vanishes: what lies on its furniture goes with it, and where somebody sits the seat stays.</summary>
    private int PartOf(CollisionBox thing) => _part > 0
        ? _seats.Exists(seat => Vector3.Abs(Vector3.Transform(seat - thing.Center, Maths.Turn(-thing.Yaw))) is var off && off.X < thing.HalfSize.X && off.Z < thing.HalfSize.Z + BeforeSeat) ? 0 : _part
        : Math.Max(0, Array.FindIndex(_parts, 1, part => part.Veils.Where(static (_, i) => i % 2 == 0).Any(other => LiesOn(thing, other))));

    /// <summary>
    /// Thing lies on other if its underside is between 0.2 m above the other's foot and 0.2 m above
    /// its top, and its middle is within the other's outline, measured along the other's own axes.
    /// On a table 0.75 m high, undersides above 0.2 m and below 0.95 m count. Things no more than
    /// 0.1 m deep, like a picture above a shelf, are left with their wall.
    /// </summary>
    private static bool LiesOn(in CollisionBox thing, in CollisionBox other)
    {
        const float Gap = 0.2f, FlatOnWall = 0.05f;
        float low = thing.Center.Y - thing.HalfSize.Y, foot = other.Center.Y - other.HalfSize.Y;
        Vector3 off = Vector3.Abs(Vector3.Transform(thing.Center - other.Center, Maths.Turn(-other.Yaw)));
        return thing.HalfSize.Z > FlatOnWall && low > foot + Gap && low < foot + other.HalfSize.Y * 2f + Gap && off.X < other.HalfSize.X && off.Z < other.HalfSize.Z;
    }

    private void Rule(PlanLine line)
    {
        switch (line.Keyword)
        {
            // Nothing to add here: the list of windows comes from the shell. The keywords must
            // still be named, or they would reach Place and be refused there.
            case "idea" or "view" or "window" or "door":
                break;
            case "poster" or "banner" or "calendar":
            {
                string picture = line.Option("pic") ?? "calendar";
                // Height follows from width: a ratio of 1.4 makes a poster of 0.42 m about 0.59 m
                // high. Without r= a banner takes 0.6, the others the shape of their picture.
                float ratio = line.Value("r", line.Keyword == "banner" ? 0.6f : pictures.Shape(picture)), width = line.Value("w", 0.42f);
                Upright(line, picture, width, width * ratio, line.Value("y", 1.45f), line.Words.Contains("frame"), line.Value("tilt", 0f));
                break;
            }

            case "mural":
                string mural = line.Option("pic") ?? "wingmural";
                // The wall's colour goes along as ground, which makes Upright choose the painted
                // surface instead of the plain one.
                Upright(line, mural, line.Value("w", 3f), line.Value("w", 3f) * pictures.Shape(mural), line.Value("y", 0.6f), false, 0f, room.Color("wall", "F4ECDC"));
                break;
            case "mat":
                Lying(line, line.Option("pic") ?? "mat", line.Value("w", 1f), line.Value("d", 0.7f));
                break;
            case "line":
                Mesh.Pose = room.Place(line, 0.05f);
                // A strip 5 cm deep, 4 mm above the floor so that the two do not flicker, and
                // below the mats, which lie at 8 mm.
                Mesh.Quad(Paint.Plain(line.Option("col") ?? "F4ECDC"), new(-line.Value("w", 4f) / 2f, 0.004f, -0.05f), new(line.Value("w", 4f) / 2f, 0.004f, -0.05f), new(line.Value("w", 4f) / 2f, 0.004f, 0f), new(-line.Value("w", 4f) / 2f, 0.004f, 0f));
                break;
            case "mirror":
                Mirror(line);
                break;
            case "lamp":
                Lamp(line);
                break;
            case "strings" or "bunting":
                Strings(line);
                break;
            case "sachets":
                Sachets(line);
                break;
            case "foam":
                Foam(line);
                break;
            case "hair":
                Hair(line);
                break;
            default:
                Place(line);
                break;
        }
    }

    /// <param name="ground">What it is painted on, for pictures without a ground of their own.</param>
    private void Upright(PlanLine line, string picture, float width, float height, float low, bool framed, float tilt, Color? ground = null)
    {
        // The pose's −Z looks into the room, so a negative z brings the picture in front of the
        // wall. P turns the corners about the picture's middle, and a positive tilt leans the top
        // to the right.
        Mesh.Pose = room.Place(line, 0f);
        const float z = -0.012f;
        (float sin, float cos) = MathF.SinCos(tilt * Maths.DegreesToRadians);
        Vector3 middle = new(0f, low + height / 2f, z);
        Vector3 P(float x, float y) => middle + new Vector3(x * cos + y * sin, y * cos - x * sin, 0f);
        float w = width / 2f, h = height / 2f;
        // Corners run from the lower left to the right and then up. The picture's second
        // coordinate counts downwards, so the lower corners take 1 and the upper ones 0.
        Mesh.Mapped(new Paint(ground == null ? "surface/rooms" : "painted/rooms", ground ?? Neutral), P(-w, -h), P(w, -h), P(w, h), P(-w, h), pictures.At(picture, 0f, 1f), pictures.At(picture, 1f, 1f), pictures.At(picture, 1f, 0f), pictures.At(picture, 0f, 0f));
        if (framed)
        {
            Paint wood = Paint.Plain("8A6040");
            // The bars stand out 25 mm, further than the picture's 12 mm. The lower and upper bars
            // take in the corners and the side bars fit between them, so that no two overlap.
            Mesh.Box(wood, new(-w - 0.03f, low - 0.03f, -0.025f), new(w + 0.03f, low, 0f), Sides.OnWall);
            Mesh.Box(wood, new(-w - 0.03f, low + height, -0.025f), new(w + 0.03f, low + height + 0.03f, 0f), Sides.OnWall);
            Mesh.Box(wood, new(-w - 0.03f, low, -0.025f), new(-w, low + height, 0f), Sides.OnWall);
            Mesh.Box(wood, new(w, low, -0.025f), new(w + 0.03f, low + height, 0f), Sides.OnWall);
        }
    }

    private void Lying(PlanLine line, string picture, float width, float depth)
    {
        // With its depth given, a mat on a free place has its middle on the point, and one at a
        // wall has its back edge there. It reaches from z = 0 to −depth, with the picture's lower
        // edge in front.
        Mesh.Pose = room.Place(line, depth);
        float w = width / 2f;
        Mesh.Mapped(new Paint("surface/rooms", Neutral), new(-w, 0.008f, -depth), new(w, 0.008f, -depth), new(w, 0.008f, 0f), new(-w, 0.008f, 0f), pictures.At(picture, 0f, 1f), pictures.At(picture, 1f, 1f), pictures.At(picture, 1f, 0f), pictures.At(picture, 0f, 0f));
    }

    private void Mirror(PlanLine line)
    {
        Mesh.Pose = room.Place(line, 0f);
        float w = line.Value("w", 1f) / 2f, low = line.Value("y", 1f), high = low + line.Value("h", 1f);
        // Kept as a window of the same size whose direction is +Z, out of the room, since −Z looks
        // into it. Here w is half the width, hence the doubling.
        Mirrors.Add(new RoomWindow(Mesh.Pose.Point(new(0f, (low + high) / 2f, -0.02f)), Mesh.Pose.Direction(Vector3.UnitZ), new Vector2(w * 2f, high - low), false));
        Mesh.Quad(new Paint("mirror/plain", Color.Parse("C9DDE0")), new(-w, low, -0.02f), new(w, low, -0.02f), new(w, high, -0.02f), new(-w, high, -0.02f));
        Paint wood = Paint.Plain("F4ECDC");
        Mesh.Box(wood, new(-w - 0.05f, low - 0.05f, -0.04f), new(w + 0.05f, low, 0f), Sides.OnWall);
        Mesh.Box(wood, new(-w - 0.05f, high, -0.04f), new(w + 0.05f, high + 0.05f, 0f), Sides.OnWall);
        Mesh.Box(wood, new(-w - 0.05f, low, -0.04f), new(-w, high, 0f), Sides.OnWall);
        Mesh.Box(wood, new(w, low, -0.04f), new(w + 0.05f, high, 0f), Sides.OnWall);
    }

    private void Lamp(PlanLine line)
    {
        // The place has to be a point: WALL:distance does not work here. Its third number is the
        // height, and without it the lamp is on the floor.
        Vector3 at = room.Point(line.Word(1, "the lamp's place"), line);
        string kind = line.Option("kind") ?? "bulb", on = line.Option("on") ?? "34";
        bool tube = kind == "tube";
        var pose = new Pose(at, Compass.Yaw(line.Option("face") ?? "N", line));
        // Each digit from 1 to 4 in on= switches one component: on=14 gives 1, 0, 0, 1, and no on=
        // gives 0, 0, 1, 1.
        Vector4 burning = new(on.Contains('1') ? 1f : 0f, on.Contains('2') ? 1f : 0f, on.Contains('3') ? 1f : 0f, on.Contains('4') ? 1f : 0f);
        // The light starts a little below the lamp's place. A tube passes half its length as a
        // direction, a bulb passes zero. The colour is squared channel by channel, so 0.5 becomes
        // 0.25, before power is applied.
        Lamps.Add(new RoomLamp(at - new Vector3(0f, tube ? 0.08f : 0.12f, 0f), tube ? pose.Direction(Vector3.UnitX * 0.6f) : Vector3.Zero, Square(line.Option("light") is string light ? Color.Parse(light) : tube ? Cold : Warm) * line.Value("power", 1f), line.Value("reach", 5f), burning));
        // Such a lamp gives light but shows no body, so it must leave only after it was added to
        // Lamps.
        if (kind == "none")
        {
            return;
        }

        Mesh.Pose = pose;
        // Counted from the lamp, since the pose starts there: hung at 2.2 m in a room of 3 m, the
        // cord ends at 0.8.
        float ceiling = room.Corner.Y + room.Size.Y - at.Y;
        if (tube)
        {
            Mesh.Box(Paint.Plain("E8E6DE"), new(-0.65f, 0f, -0.05f), new(0.65f, 0.05f, 0.05f));
            Mesh.Tube(Paint.Plain(Color.Parse("F4FAFF"), 1f), new(-0.6f, -0.03f, 0f), new(0.6f, -0.03f, 0f), 0.022f, 0.022f, 6);
            return;
        }

        Color shade = Color.Parse(line.Option("shade") ?? "C8443A");
        Mesh.Tube(Paint.Plain("3A383E"), new(0f, 0.14f, 0f), new(0f, ceiling, 0f), 0.008f, 0.008f, 4);
        Mesh.Tube(Paint.Plain(shade, 0.3f), new(0f, -0.06f, 0f), new(0f, 0.14f, 0f), 0.22f, 0.05f, 12, true);
        // The inside of the shade, 5 mm narrower than the outside at either end and mixed with
        // white.
        Mesh.Tube(Paint.Plain(Color.Lerp(shade, Color.White, 0.6f), 0.6f), new(0f, 0.13f, 0f), new(0f, -0.058f, 0f), 0.045f, 0.215f, 12);
        Mesh.Ball(Paint.Plain(Color.Parse("FFF2D0"), 1f), new(0f, -0.02f, 0f), new Vector3(0.06f), 8);

        static Vector3 Square(Color color) => color.Rgb * color.Rgb;
    }

    private void Strings(PlanLine line)
    {
        Mesh.Pose = room.Place(line, 0f);
        float width = line.Value("w", 4f), high = line.Value("y", 2.8f), sag = line.Value("sag", 0.3f);
        Mesh.Wire(new(-width / 2f, high, 0f), new(width / 2f, high, 0f), sag, 0.005f);
        float step = line.Keyword == "strings" ? 0.42f : 0.3f;
        int number = 0;
        // Begins half a step in, so that the row keeps clear of the end where it starts: bunting 3
        // m wide has its first flag at −1.35.
        for (float x = -width / 2f + step / 2f; x < width / 2f; x += step)
        {
            // A parabola through both ends that is lowest in the middle: with y=2.8 and sag=0.3 it
            // gives 2.8 at t = 0, 2.575 at a quarter and 2.5 at the half. It must fit the wire
            // drawn above with the same sag.
            float t = x / width + 0.5f, y = high - 4f * sag * t * (1f - t);
            if (line.Keyword == "strings")
            {
                Mesh.Ball(Paint.Plain(Color.Parse("FFE6A8"), 1f), new(x, y - 0.06f, 0f), new Vector3(0.03f, 0.045f, 0.03f), 6);
                continue;
            }

            Color color = Color.Parse((number++ % 3) switch { 0 => "C8443A", 1 => "F4ECDC", _ => "E3A92D" });
            Mesh.Triangle(Paint.Plain(color), new(x - 0.12f, y, 0f), new(x, y - 0.24f, 0f), new(x + 0.12f, y, 0f));
            // The same flag with its corners in reverse order, so that it shows from behind too.
            Mesh.Triangle(Paint.Plain(color), new(x + 0.12f, y, 0f), new(x, y - 0.24f, 0f), new(x - 0.12f, y, 0f));
        }
    }

    private void Sachets(PlanLine line)
    {
        Mesh.Pose = room.Place(line, 0f);
        float width = line.Value("w", 2f), high = line.Value("y", 2.6f);
        string[] colors = ["C8443A", "E39A2D", "3F8F6B", "2F86A6", "F4ECDC", "D97BA0"];
        int number = 0;
        for (float x = -width / 2f; x < width / 2f; x += 0.13f)
        {
            // Multiplies before taking the remainder, so the strips have 5, 8, 7 and 6 sachets and
            // then begin again: uneven to the eye, yet the same at every baking.
            int count = 5 + number * 7 % 4;
            for (int i = 0; i < count; i++)
            {
                // Rows go down from the top every 84 mm, and a sachet is 82 mm high, which leaves
                // a gap of 2 mm.
                float top = high - i * 0.084f;
                Mesh.Cloth(Paint.Plain(colors[(number) % 6]), new(x, top - 0.082f, -0.12f), new(x + 0.105f, top - 0.082f, -0.12f), new(x + 0.105f, top, -0.12f), new(x, top, -0.12f));
            }

            number++;
        }
    }

    private void Foam(PlanLine line)
    {
        Mesh.Pose = room.Place(line, 0f);
        float width = line.Value("w", 2f), height = line.Value("h", 1f), low = line.Value("y", 1.5f);
        int number = 0;
        // Stops 0.1 m early, so that rounding cannot add a row: from 1.5 m with a height of 1 m
        // there are rows at 1.5 and 2 only. The columns do likewise.
        for (float y = low; y < low + height - 0.1f; y += 0.5f)
        {
            for (float x = -width / 2f; x < width / 2f - 0.1f; x += 0.5f)
            {
                // Number is raised here, before the test below: the first tile gets the first
                // colour and level ridges, the second the other colour and upright ones.
                Paint paint = Paint.Plain(number++ % 2 == 0 ? "4A4458" : "5A5468");
                for (int i = 0; i < 4; i++)
                {
                    // One of four ridges in a tile: it leaves the wall at a, stands out 45 mm at b
                    // and is back at c, where the next begins. One flank is darker, so that the
                    // ridge shows even in flat light.
                    float a = i * 0.125f, b = a + 0.0625f, c = a + 0.125f;
                    if (number % 2 == 0)
                    {
                        Mesh.Quad(paint, new(x + a, y, 0f), new(x + b, y, -0.045f), new(x + b, y + 0.49f, -0.045f), new(x + a, y + 0.49f, 0f));
                        Mesh.Quad(paint.Shaded(0.85f), new(x + b, y, -0.045f), new(x + c, y, 0f), new(x + c, y + 0.49f, 0f), new(x + b, y + 0.49f, -0.045f));
                    }
                    else
                    {
                        Mesh.Quad(paint.Shaded(0.85f), new(x, y + a, 0f), new(x + 0.49f, y + a, 0f), new(x + 0.49f, y + b, -0.045f), new(x, y + b, -0.045f));
                        Mesh.Quad(paint, new(x, y + b, -0.045f), new(x + 0.49f, y + b, -0.045f), new(x + 0.49f, y + c, 0f), new(x, y + c, 0f));
                    }
                }
            }
        }
    }

    private void Hair(PlanLine line)
    {
        Mesh.Pose = new Pose(room.Point(line.Word(1, "the place"), line), 0f);
        // Each tuft is 2.4 radians further round than the last, close to the golden angle, so they
        // spread over the circle without forming spokes.
        for (int i = 0; i < 46; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * 2.4f);
            float out1 = 0.25f + 0.6f * Noise.At(i, 3);
            (float s, float c) = MathF.SinCos(Noise.At(i, 5) * MathF.Tau);
            // Way and side are half the length and half the width and stand at right angles, which
            // makes each tuft 70 by 16 mm. It lies 6 mm above the given point.
            Vector3 at = new(cos * out1, 0.006f, sin * out1), way = new Vector3(c, 0f, s) * 0.035f, side = new Vector3(-s, 0f, c) * 0.008f;
            Mesh.Quad(Paint.Plain("2A2420"), at - way - side, at + way - side, at + way + side, at - way + side);
        }
    }

    private RoomPlaces.Resident Resident(PlanLine line)
    {
        RoomPlaces.Spot spot = Spot(line, line.Option("who") ?? throw line.Fault("who is it? Write who=."));
        // Hours are written from..to: 8..17 gives 8 and 17. A single number serves as both, and
        // fractions are cut off.
        string[] hours = (line.Option("hours") ?? "0..0").Split("..");
        return new RoomPlaces.Resident
        {
            who = spot.name, position = spot.position, yaw = spot.yaw, does = line.Option("does") ?? throw line.Fault("what does he do here? Write does=."), holds = line.Option("holds") ?? "",
            comes = (int)line.Parse(hours[0]), goes = (int)line.Parse(hours[^1]),
            trade = line.Option("sells") ?? "", counter = line.Option("to") is string counter ? room.Point(counter, line) : spot.position,
        };
    }

    private void Place(PlanLine line)
    {
        switch (line.Keyword)
        {
            case "spawn":
                Places.spawns.Add(Spot(line, line.Option("name") ?? throw line.Fault("an arrival point needs name=.")));
                break;
            case "stand":
                Places.people.Add(Spot(line, line.Option("who") ?? throw line.Fault("who stands here? Write who=.")));
                break;
            case "person":
                Places.residents.Add(Resident(line));
                break;
            case "corner":
                Places.corners.Add(Spot(line, ""));
                break;
            case "exit":
            {
                // A wall's pose looks into the room, and so does the exit's yaw. The west wall's
                // −90 is stored as 270.
                Pose wall = room.Place(line, 0f);
                Places.exits.Add(new RoomPlaces.Exit { to = line.Option("to") ?? throw line.Fault("an exit needs to=."), position = wall.Origin, yaw = (wall.Yaw + 360f) % 360f, width = 1.2f });
                break;
            }

            case "use":
            {
                RoomPlaces.Spot spot = Spot(line, "");
                string? seat = line.Option("sit");
                // Without sit= the seat is the place where one stands, and without head= the head
                // looks the same way as the body.
                Places.uses.Add(new RoomPlaces.Use { what = line.Option("what") ?? throw line.Fault("a use needs what=."), position = spot.position, yaw = spot.yaw, sits = seat != null, seat = seat != null ? room.Point(seat, line) : spot.position, head = line.Option("head") is string side ? Compass.Yaw(side, line) : spot.yaw });
                break;
            }

            case "air":
                Places.airs.Add(Spot(line, line.Option("effect") ?? throw line.Fault("what is in the air? Write effect=.")));
                break;
            case "free":
                Places.free.Add(new RoomPlaces.Circle { what = line.Option("what") ?? "", middle = room.Point(line.Word(1, "the middle"), line), radius = line.Value("r", 1.5f), width = line.Value("w", 0f), depth = line.Value("d", 0f) });
                break;
            case "queue":
                // From and away fall back on the queue's own place when they are not given.
                Places.queues.Add(new RoomPlaces.Queue { position = room.Point(line.Word(1, "the place"), line), from = room.Point(line.Option("from") ?? line.Words[1], line), away = room.Point(line.Option("away") ?? line.Words[1], line) });
                break;
            default:
                // Every keyword that neither a thing, Rule nor a case above knows ends here, so a
                // slip in the plan stops the building instead of passing unnoticed. A new keyword
                // needs its case before this.
                throw line.Fault($"'{line.Keyword}' means nothing in a room.");
        }
    }

    /// <summary>
    /// Takes the compass direction as it is, and north if there is none. Room.Place differs: it
    /// begins with south and adds half a turn, because things have their front towards −Z.
    /// </summary>
    private RoomPlaces.Spot Spot(PlanLine line, string name) =>
        new() { name = name, position = room.Point(line.Word(1, "the place"), line), yaw = Compass.Yaw(line.Option("face") ?? "N", line) };
}
