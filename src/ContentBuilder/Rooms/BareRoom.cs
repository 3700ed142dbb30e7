using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>
/// Finds stretches of a room's walls on which nothing hangs and before which nothing stands, and says what people would have
/// hung up there, in the words of the plan.
/// </summary>
public sealed class BareRoom
{
    /// <summary>Metres between two places of a wall that are looked at; only what lies between these heights counts.</summary>
    private const float Step = 0.1f, Lowest = 1.2f, UnderCeiling = 0.35f;

    /// <summary>What stands farther from a wall leaves it free, and what is flatter is its paint.</summary>
    private const float Before = 0.6f, Flat = 0.006f;

    private const float LeastWide = 1f, LeastHigh = 0.8f, Margin = 0.2f;

    /// <summary>What nobody has to explain: name, width and whether it has a frame.</summary>
    private static readonly (string Picture, float Width, bool IsFramed)[] s_known =
    [
        ("batik", 0.8f, true), ("concert", 0.55f, false), ("stalls", 0.75f, true), ("nightmarket", 0.55f, false), ("quilt", 0.8f, true),
        ("lovefilm", 0.5f, false), ("portrait2", 0.42f, true), ("calendar", 0.42f, false), ("detective", 0.45f, false), ("portrait", 0.42f, true),
    ];

    private readonly Room _room;
    private readonly List<(Vector3 Min, Vector3 Max)> _things = [];

    /// <param name="meshes">Everything that the plan has put into the room.</param>
    public BareRoom(Room room, IEnumerable<MeshData> meshes)
    {
        _room = room;
        foreach (MeshData mesh in meshes)
        {
            for (int i = 0; i < mesh.Indices.Length; i += 3)
            {
                Vector3 a = mesh.Positions[mesh.Indices[i]], b = mesh.Positions[mesh.Indices[i + 1]], c = mesh.Positions[mesh.Indices[i + 2]];
                _things.Add((Vector3.Min(a, Vector3.Min(b, c)), Vector3.Max(a, Vector3.Max(b, c))));
            }
        }
    }

    /// <summary>Lines of a plan, wall by wall.</summary>
    public IEnumerable<PlanLine> Lines()
    {
        int next = _room.Name.Sum(letter => letter);

        // Nobody hangs up the same twice.
        (string Picture, float Width, bool IsFramed)[] pictures = [.. s_known.Where(one => !_room.Lines.Exists(line => line.Keyword == one.Picture || line.Option("pic") == one.Picture))];
        foreach (char letter in Room.Walls)
        {
            foreach ((float from, float to, float low, float high) in Gaps(letter))
            {
                // They hang side by side around the middle, none exactly as high as the next.
                float length = _room.Wall(letter).Length, width = to - from - 2f * Margin, at = 0f;
                List<(string Picture, float Width, bool IsFramed)> row = [];
                while (row.Count < pictures.Length && at + pictures[next % pictures.Length].Width <= width)
                {
                    row.Add(pictures[next++ % pictures.Length]);
                    at += row[^1].Width + Margin;
                }

                float left = (from + to - at + Margin) / 2f;
                foreach ((string picture, float wide, bool isFramed) in row)
                {
                    float middle = left + wide / 2f, along = letter is 'N' or 'W' ? middle : length - middle;
                    left += wide + Margin;
                    float y = MathF.Max(low + 0.05f, MathF.Min(1.5f, high - wide * 1.4f)) + 0.08f * (next % 3);
                    yield return PlanLine.Parse("rooms.txt", _room.Source.Number, FormattableString.Invariant($"poster {letter}:{along:0.##} pic={picture} w={wide:0.##} y={y:0.##}{(isFramed ? " frame" : "")}"))!;
                }
            }
        }
    }

    private IEnumerable<(float From, float To, float Low, float High)> Gaps(char letter)
    {
        (Town.Pose pose, float length) = _room.Wall(letter);
        int columns = (int)(length / Step), rows = (int)((MathF.Min(_room.Size.Y, 3.4f) - UnderCeiling - Lowest) / Step);
        var taken = new bool[Math.Max(1, columns), Math.Max(1, rows)];
        foreach ((Vector3 min, Vector3 max) in _things)
        {
            Vector3 a = pose.Local(min), b = pose.Local(max), low = Vector3.Min(a, b), high = Vector3.Max(a, b);
            if (low.Z < -Flat && high.Z > -Before)
            {
                Take(low.X, high.X, low.Y, high.Y);
            }
        }

        foreach (PlanLine line in _room.Lines.Where(line => line.Keyword is "window" or "door" or "doorway" && line.Words[1][0] == letter))
        {
            float half = line.Value("w", 1.6f) / 2f + 0.2f, middle = _room.Along(line);
            Take(middle - half, middle + half, 0f, _room.Size.Y);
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
                yield return (x * Step, to * Step, Lowest, Lowest + free * Step);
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
                for (int y = Math.Max(0, (int)((low - Lowest) / Step)); y < Math.Min(rows, (high - Lowest) / Step); y++)
                {
                    taken[x, y] = true;
                }
            }
        }
    }
}
