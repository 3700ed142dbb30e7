using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>
/// Finds stretches of a room's walls on which nothing hangs and before which nothing stands, and says what people would have
/// hung up and put there, in the words of the plan.
/// </summary>
public sealed class BareRoom
{
    /// <summary>Metres between two places of a wall that are looked at.</summary>
    private const float Step = 0.1f, UnderCeiling = 0.35f;

    /// <summary>What is flatter is a wall's paint.</summary>
    private const float Flat = 0.006f;

    private const float LeastWide = 0.7f, LeastHigh = 0.8f, Margin = 0.14f;

    /// <summary>The share of a stretch that small pictures cover, and how far apart they hang.</summary>
    private const float Covered = 0.75f, Between = 0.22f;

    /// <summary>Murals are 16 by 9, and seen from across the room.</summary>
    private const float LeastMural = 1.6f, MuralShape = 16f / 9f;

    /// <summary>Pictures hang at the height of eyes, where nothing stands right before the wall.</summary>
    private static readonly Stretch s_eyes = new(1.2f, 3.05f, 0.6f, 0.2f);

    /// <summary>Furniture leaves everybody room to walk past, and to open a door.</summary>
    private static readonly Stretch s_feet = new(0.12f, 1.15f, 1.5f, 0.5f);

    /// <summary>So far from everything that somebody comes for, and from the next thing at the same wall.</summary>
    private const float Clear = 1.15f, Apart = 0.9f;

    /// <summary>What nobody has to explain, in the words of the plan, and its width.</summary>
    private static readonly (string Thing, float Width)[] s_known =
    [
        ("poster pic=postferry w=0.6", 0.6f), ("poster pic=batik w=0.8 frame", 0.8f), ("poster pic=postcat w=0.55", 0.55f), ("poster pic=concert w=0.55", 0.55f), ("poster pic=postmango w=0.6", 0.6f),
        ("poster pic=postchess w=0.55", 0.55f), ("poster pic=stalls w=0.75 frame", 0.75f), ("poster pic=postkites w=0.6", 0.6f), ("poster pic=portrait2 w=0.42 frame", 0.42f), ("poster pic=postcoffee w=0.55", 0.55f),
        ("poster pic=quilt w=0.8 frame", 0.8f), ("poster pic=postfish w=0.6", 0.6f), ("poster pic=postdance w=0.55", 0.55f), ("poster pic=map w=0.9 frame", 0.9f), ("poster pic=postumbrella w=0.6", 0.6f),
        ("poster pic=fight w=0.55", 0.55f), ("poster pic=photo w=0.5 frame", 0.5f), ("poster pic=postbadminton w=0.6", 0.6f), ("poster pic=nightmarket w=0.55", 0.55f), ("poster pic=lovefilm w=0.5", 0.5f),
        ("poster pic=boxing w=0.55", 0.55f), ("poster pic=calendar w=0.42", 0.42f), ("poster pic=detective w=0.45", 0.45f), ("poster pic=portrait w=0.42 frame", 0.42f),
    ];

    /// <summary>What people have made, won or brought home. Each room's own hang first.</summary>
    private static readonly (string Thing, float Width)[] s_treasures =
    [
        ("ivyshelf", 0.95f), ("photos", 1.1f), ("fanpaper", 1f), ("trays", 1.05f), ("rackets", 0.65f), ("hats", 0.95f), ("kite", 0.7f), ("masks", 1.15f), ("lifebuoy", 0.7f), ("jersey", 0.9f), ("oars", 1.15f),
    ];

    /// <summary>What stands about at home and in shops, and what in halls and workshops; with its width.</summary>
    private static readonly (string Thing, float Width)[] s_home = [("sideboard", 1.06f), ("plant s=1.2", 0.4f), ("umbrellas", 0.34f), ("gallon", 0.34f), ("plant s=1.0 col=2F7F86", 0.4f), ("crate n=1 col=E39A2D", 0.5f), ("plant s=1.1 col=E8B23A", 0.4f)],
        s_hall = [("crate n=2 col=E39A2D", 0.5f), ("box n=3", 0.9f), ("plant s=1.3", 0.4f), ("tire n=3", 0.62f), ("umbrellas", 0.34f), ("sacks", 0.9f), ("plant s=1.1 col=2F7F86", 0.4f)];

    private readonly Room _room;
    private readonly Vector3[] _places;
    private readonly List<(Vector3 Min, Vector3 Max)> _things = [];

    /// <param name="meshes">Everything that the plan has put into the room.</param>
    public BareRoom(Room room, IEnumerable<MeshData> meshes, RoomPlaces places)
    {
        _room = room;
        _places =
        [
            .. places.spawns.Concat(places.people).Concat(places.corners).Select(static spot => spot.position), .. places.residents.Select(static one => one.position), .. places.exits.Select(static exit => exit.position),
            .. places.uses.SelectMany(static use => (Vector3[])[use.position, use.seat]), .. places.queues.SelectMany(static queue => (Vector3[])[queue.position, queue.from, queue.away]),
        ];
        foreach (MeshData mesh in meshes)
        {
            for (int i = 0; i < mesh.Indices.Length; i += 3)
            {
                Vector3 a = mesh.Positions[mesh.Indices[i]], b = mesh.Positions[mesh.Indices[i + 1]], c = mesh.Positions[mesh.Indices[i + 2]];
                _things.Add((Vector3.Min(a, Vector3.Min(b, c)), Vector3.Max(a, Vector3.Max(b, c))));
            }
        }
    }

    /// <summary>Names and widths of the pictures for which no wall had room.</summary>
    public List<(string Picture, float Width)> Spare { get; } = [];

    /// <summary>Lines of a plan, wall by wall.</summary>
    public IEnumerable<PlanLine> Lines()
    {
        const int FewLeft = 5;
        int next = _room.Choice;

        // Nobody hangs up the same twice, unless he has a hall to fill; and between two sheets of paper hangs something else.
        string[] own = _room.Source.Option("hangs")?.Split(',') ?? [];
        (string Thing, float Width)[] posters = [.. Turned(s_known)], treasures = [.. Turned(s_treasures).OrderByDescending(one => own.Contains(one.Thing))];
        (string Thing, float Width)[] known = [.. posters.Index().SelectMany(poster => treasures.Skip(poster.Index).Take(1).Append(poster.Item))];
        List<(string Thing, float Width)> pictures = [.. known];
        bool isHall = _room.Source.Option("ground") == "concrete" || _room.Source.Option("plaster") == "brick";
        List<(string Thing, float Width)> things = [.. (isHall ? s_hall : s_home).Where(one => one.Thing.StartsWith("plant", StringComparison.Ordinal) || !_room.Lines.Exists(line => line.Keyword == one.Thing.Split(' ')[0]))];
        string? mural = _room.Source.Option("mural");
        float widest = mural == null ? float.MaxValue : Room.Walls.SelectMany(letter => Gaps(letter, s_eyes)).Select(static gap => gap.To - gap.From).Append(LeastMural).Max();
        foreach (char letter in Room.Walls)
        {
            foreach ((float from, float to, float low, float high) in Gaps(letter, s_eyes))
            {
                if (to - from < widest)
                {
                    foreach (PlanLine line in Hang(letter, from, to, low, high))
                    {
                        yield return line;
                    }

                    continue;
                }

                // One large picture carries the wall, and the small ones keep to its sides.
                widest = float.MaxValue;
                float wide = MathF.Min(to - from - 2f * Margin, (high - low) * MuralShape), middle = (from + to) / 2f;
                yield return Line($"mural pic={mural}", letter, middle, FormattableString.Invariant($"w={wide:0.##} y={(low + high - wide / MuralShape) / 2f:0.##}"));
                foreach (PlanLine line in Hang(letter, from, middle - wide / 2f - Margin, low, high).Concat(Hang(letter, middle + wide / 2f + Margin, to, low, high)))
                {
                    yield return line;
                }
            }

            foreach (PlanLine line in Furniture(letter, next++, things))
            {
                yield return line;
            }
        }

        Spare.AddRange(pictures.Where(static one => one.Thing.StartsWith("poster", StringComparison.Ordinal)).Select(static one => (one.Thing.Split('=', ' ')[2], one.Width)));

        IEnumerable<(string Thing, float Width)> Turned((string Thing, float Width)[] all) => all.Skip(next % all.Length).Concat(all.Take(next % all.Length))
            .Where(one => !_room.Lines.Exists(line => line.Keyword == one.Thing || one.Thing.Contains($"pic={line.Option("pic") ?? line.Keyword} ", StringComparison.Ordinal)));

        IEnumerable<PlanLine> Hang(char letter, float from, float to, float low, float high)
        {
            // They hang side by side around the middle, none exactly as high as the next, and leave the wall some air.
            float width = MathF.Max((to - from) * Covered, MathF.Min(to - from - 2f * Margin, LeastWide)), at = 0f;
            List<(string Thing, float Width)> row = [];
            if (pictures.Count < FewLeft)
            {
                pictures.AddRange(known.Except(pictures));
            }

            for (int i = 0; i < pictures.Count; i++)
            {
                if (at + pictures[i].Width <= width)
                {
                    row.Add(pictures[i]);
                    at += pictures[i].Width + Between;
                    pictures.RemoveAt(i--);
                }
            }

            float left = (from + to - at + Between) / 2f;
            foreach ((string thing, float wide) in row)
            {
                float middle = left + wide / 2f;
                left += wide + Between;
                float y = MathF.Max(low + 0.05f, MathF.Min(1.5f, high - wide * 1.4f)) + 0.08f * (next % 3);
                yield return Line(thing, letter, middle, FormattableString.Invariant($"y={y:0.##}"));
                next++;
            }
        }
    }

    /// <param name="things">What is left to put somewhere.</param>
    private IEnumerable<PlanLine> Furniture(char letter, int next, List<(string Thing, float Width)> things)
    {
        Town.Pose pose = _room.Wall(letter).Pose;
        foreach ((float from, float to, _, _) in Gaps(letter, s_feet))
        {
            float at = from + Margin;
            while (at < to && things.Count > 0)
            {
                (string thing, float width) = things[next % things.Count];
                float middle = at + width / 2f;
                if (at + width + Margin > to || Array.Exists(_places, place => Maths.Level(place - pose.Point(new Vector3(middle, 0f, -0.2f))).Length() < Clear + width / 2f))
                {
                    at += Margin;
                    continue;
                }

                things.RemoveAt(next % things.Count);
                at += width + Apart;
                yield return Line(thing, letter, middle, "");
            }
        }
    }

    /// <param name="middle">Its place on the wall's own axis.</param>
    private PlanLine Line(string thing, char letter, float middle, string options)
    {
        string[] words = thing.Split(' ', 2);
        float along = letter is 'N' or 'W' ? middle : _room.Wall(letter).Length - middle;
        return PlanLine.Parse("rooms.txt", _room.Source.Number, FormattableString.Invariant($"{words[0]} {letter}:{along:0.##} {words.ElementAtOrDefault(1)} {options}"))!;
    }

    private IEnumerable<(float From, float To, float Low, float High)> Gaps(char letter, Stretch stretch)
    {
        (Town.Pose pose, float length) = _room.Wall(letter);
        int columns = (int)(length / Step), rows = (int)((MathF.Min(_room.Size.Y - UnderCeiling, stretch.Highest) - stretch.Lowest) / Step);
        var taken = new bool[Math.Max(1, columns), Math.Max(1, rows)];
        foreach ((Vector3 min, Vector3 max) in _things)
        {
            Vector3 a = pose.Local(min), b = pose.Local(max), low = Vector3.Min(a, b), high = Vector3.Max(a, b);
            if (low.Z < -Flat && high.Z > -stretch.Before)
            {
                Take(low.X, high.X, low.Y, high.Y);
            }
        }

        foreach (PlanLine line in _room.Lines.Where(line => line.Keyword is "window" or "door" && line.Words[1][0] == letter))
        {
            float half = line.Value("w", 1.6f) / 2f + stretch.Beside, middle = _room.Along(line);
            Take(middle - half, middle + half, line.Keyword == "door" ? 0f : line.Value("y", 0.95f), _room.Size.Y);
        }

        // From the left: as wide as it goes, at the height of eyes.
        for (int x = 0; x < columns; x++)
        {
            int to = x, free = 0;
            while (to < columns && Free(to) is var high && high * Step >= LeastHigh)
            {
                free = to == x ? high : Math.Min(free, high);
                to++;
            }

            if ((to - x) * Step >= LeastWide)
            {
                yield return (x * Step, to * Step, stretch.Lowest, stretch.Lowest + free * Step);
            }

            x = to;
        }

        int Free(int x)
        {
            int high = 0;
            while (high < rows && !taken[x, high])
            {
                high++;
            }

            return high;
        }

        void Take(float left, float right, float low, float high)
        {
            for (int x = Math.Max(0, (int)(left / Step)); x < Math.Min(columns, right / Step); x++)
            {
                for (int y = Math.Max(0, (int)((low - stretch.Lowest) / Step)); y < Math.Min(rows, (high - stretch.Lowest) / Step); y++)
                {
                    taken[x, y] = true;
                }
            }
        }
    }

    /// <param name="Lowest">Only what lies between these heights counts.</param>
    /// <param name="Before">What stands farther from the wall leaves it free.</param>
    /// <param name="Beside">How much is kept free beside doors and windows.</param>
    private sealed record Stretch(float Lowest, float Highest, float Before, float Beside);
}
