using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>Floor, walls in two colours, ceiling, windows and doors. Walls are seen only from inside, so that the camera may step back through them.</summary>
public sealed class RoomShell(Room room, IReadOnlyList<MeshBuilder> parts, RoomPictures pictures)
{
    private const float Reveal = 0.16f, Outside = 3f;

    /// <summary>The shell's faces cross each other, or the sun would shine through the seams.</summary>
    private const float Rim = 0.3f;
    /// <summary>The strip between walls and ceiling.</summary>
    public const float CorniceHeight = 0.07f, CorniceDepth = 0.05f;

    private static readonly Color Frame = Color.Parse("F4ECDC");

    private MeshBuilder _mesh = parts[0];

    public List<RoomWindow> Windows { get; } = [];

    public void Build()
    {
        Color wall = room.Color("wall", "F4ECDC"), foot = room.Color("foot", "8FBDB4");
        foreach (char letter in Room.Walls)
        {
            BuildWall(letter, wall, foot);
        }

        _mesh = parts[0];
        Ground();
        Vector3 s = room.Size;
        _mesh.Pose = new Pose(room.Corner, 0f);
        bool isPainted = room.Source.Option("ceiling") != null;
        Color above = isPainted ? room.Color("ceiling", "") : Color.Lerp(wall, Color.White, 0.5f);
        Paint ceiling = Paint.Plain(above), batten = Paint.Plain(isPainted ? above * 0.8f : wall * 0.94f);
        _mesh.Quad(ceiling, new(-Rim, s.Y, s.Z + Rim), new(s.X + Rim, s.Y, s.Z + Rim), new(s.X + Rim, s.Y, -Rim), new(-Rim, s.Y, -Rim));
        for (float x = 1.2f; x < s.X - 0.3f; x += 1.2f)
        {
            _mesh.Box(batten, new(x - 0.03f, s.Y - 0.025f, 0f), new(x + 0.03f, s.Y, s.Z), Sides.Left | Sides.Right | Sides.Bottom);
        }

        _mesh.Solid(new(-0.3f, -0.4f, -0.3f), new(s.X + 0.3f, 0f, s.Z + 0.3f), room.Source.Option("ground") == "parquet" ? GroundKind.Wood : GroundKind.Tiles);
        _mesh.Solid(new(-0.3f, s.Y, -0.3f), new(s.X + 0.3f, s.Y + 0.3f, s.Z + 0.3f));
    }

    private void Ground()
    {
        string kind = room.Source.Option("ground") ?? "tile";
        (string texture, float span) = kind switch { "checker" => ("checker", 1.4f), "terrazzo" => ("terrazzo", 1.8f), "parquet" => ("planks", 1.6f), "concrete" => ("concrete", 6f), _ => ("floortiles", 2.4f) };
        var paint = new Paint("ground/" + texture, room.Color("floor", "DDC4A4"), room.Source.Value("tile", span));
        Vector3 s = room.Size;
        _mesh.Pose = new Pose(room.Corner, 0f);
        _mesh.Ground = room.Corner.Y - 10f;
        _mesh.Quad(paint, Vector3.Zero, new(s.X, 0f, 0f), new(s.X, 0f, s.Z), new(0f, 0f, s.Z));
        if (kind is "tile" or "terrazzo")
        {
            Border(paint with { Color = Color.Lerp(paint.Color, room.Color("foot", "8FBDB4"), 0.6f) });
        }
    }

    /// <summary>Whoever laid the floor had a few boxes of other tiles: they run round the room, and in a large one round its middle too.</summary>
    private void Border(Paint paint)
    {
        const float Up = 0.003f, Large = 7f;
        Vector3 s = room.Size;
        Ring(0.6f, 0.3f);
        if (MathF.Min(s.X, s.Z) > 5f && MathF.Max(s.X, s.Z) > Large)
        {
            Ring(MathF.Min(s.X, s.Z) * 0.3f, 0.15f);
        }

        void Ring(float at, float wide)
        {
            Strip(at, at, s.X - at, at + wide);
            Strip(at, s.Z - at - wide, s.X - at, s.Z - at);
            Strip(at, at + wide, at + wide, s.Z - at - wide);
            Strip(s.X - at - wide, at + wide, s.X - at, s.Z - at - wide);
        }

        void Strip(float left, float near, float right, float far) => _mesh.Quad(paint, new(left, Up, near), new(right, Up, near), new(right, Up, far), new(left, Up, far));
    }

    private void BuildWall(char letter, Color wall, Color foot)
    {
        (Pose pose, float length) = room.Wall(letter);
        _mesh = parts[1 + Room.Walls.IndexOf(letter)];
        _mesh.Pose = pose;
        _mesh.Ground = room.Corner.Y - 10f;
        List<(PlanLine Line, Vector4 Hole)> openings = [];
        foreach (PlanLine line in room.Lines.Where(l => l.Keyword is "window" or "door" or "doorway" && l.Words[1].StartsWith(letter)))
        {
            bool window = line.Keyword == "window", open = line.Keyword == "doorway";
            float width = line.Value("w", window ? 1.5f : open ? 1.6f : 1f), height = line.Value("h", window ? 1.25f : open ? 2.5f : 2.1f), low = window ? line.Value("y", 0.95f) : 0f;
            float middle = room.Along(line);
            openings.Add((line, new Vector4(middle - width / 2f, low, middle + width / 2f, low + height)));
        }

        openings.Sort((a, b) => a.Hole.X.CompareTo(b.Hole.X));
        float border = room.FootHeight, high = room.Size.Y;
        bool brick = room.Source.Option("plaster") == "brick";
        Band(new Paint("wall/plaster", foot, 8f), -Rim, border);
        Band(Paint.Plain(foot * 0.6f), border, border + 0.03f);
        Band(brick ? new Paint("wall/paving", wall, 2.2f) : new Paint("wall/plaster", wall, 8f), border + 0.03f, high + Rim);

        float at = 0f;
        foreach ((PlanLine line, Vector4 hole) in openings)
        {
            if (hole.Y <= 0f)
            {
                Skirting(at, hole.X);
                at = hole.Z;
            }

            if (line.Keyword == "window")
            {
                Window(line, hole);
                foreach ((PlanLine other, Vector4 way) in openings)
                {
                    if (other.Keyword == "doorway")
                    {
                        TurnStreet(hole, way.X < hole.X);
                    }
                }
            }
            else
            {
                Door(line, hole, foot);
            }
        }

        Skirting(at, length);
        _mesh.Box(Paint.Plain(Color.Lerp(wall, Color.White, 0.4f)), new(0f, high - CorniceHeight, -CorniceDepth), new(length, high, 0f), Sides.Front | Sides.Bottom);
        _mesh.Solid(new(-0.2f, 0f, 0f), new(length + 0.2f, high, 0.4f));

        void Band(Paint paint, float low, float top)
        {
            Vector4[] holes = [.. openings.Select(o => o.Hole).Where(h => h.Y < top && h.W > low).Select(h => new Vector4(h.X, MathF.Max(h.Y, low), h.Z, MathF.Min(h.W, top)))];
            Town.Wall.Front(_mesh, paint, -Rim, length + Rim, low, top, 0f, holes);
        }

        void Skirting(float from, float to)
        {
            if (to - from > 0.05f)
            {
                _mesh.Box(Paint.Plain(foot * 0.72f), new(from, 0f, -0.018f), new(to, 0.1f, 0f), Sides.Front | Sides.Top);
            }
        }
    }

    private void Door(PlanLine line, Vector4 hole, Color foot)
    {
        Color color = Color.Parse(line.Option("col") ?? "A8743F");
        float left = hole.X, right = hole.Z, high = hole.W;
        Paint frame = Paint.Plain(color * 0.75f);

        // The frame reaches back to the leaf, or one looks past its edge.
        const float Leaf = 0.03f;
        if (line.Keyword == "doorway")
        {
            // What lies beyond is only a glimpse: the pale walls of the next room, in a light of their own.
            Paint side = new Paint(Paint.Distant, Color.Parse("D6C8AA"));
            _mesh.Quad(side, new(left - 0.6f, 0f, 0f), new(left - 0.6f, 0f, 1.4f), new(left - 0.6f, high + 0.3f, 1.4f), new(left - 0.6f, high + 0.3f, 0f));
            _mesh.Quad(side, new(right + 0.6f, 0f, 1.4f), new(right + 0.6f, 0f, 0f), new(right + 0.6f, high + 0.3f, 0f), new(right + 0.6f, high + 0.3f, 1.4f));
            _mesh.Quad(new Paint(Paint.Distant, Color.Parse("E4D8C0")), new(left - 0.6f, 0f, 1.4f), new(right + 0.6f, 0f, 1.4f), new(right + 0.6f, high + 0.3f, 1.4f), new(left - 0.6f, high + 0.3f, 1.4f));
            _mesh.Quad(new Paint(Paint.Distant, foot), new(left - 0.6f, 0f, 1.39f), new(right + 0.6f, 0f, 1.39f), new(right + 0.6f, 1.1f, 1.39f), new(left - 0.6f, 1.1f, 1.39f));
            _mesh.Quad(new Paint(Paint.Distant, Color.Parse("C9B99C")), new(left - 0.6f, 0f, 0f), new(right + 0.6f, 0f, 0f), new(right + 0.6f, 0f, 1.4f), new(left - 0.6f, 0f, 1.4f));
        }
        else
        {
            _mesh.Picture(Paint.Plain(color), Sheet.Door, new(left, 0f, 0.02f), new(right, 0f, 0.02f), new(right, high, 0.02f), new(left, high, 0.02f));
            if (line.Words.Contains("glass"))
            {
                _mesh.Quad(new Paint(Paint.Shiny, Color.Parse("BFD8DC")), new(left + 0.16f, 1f, 0.01f), new(right - 0.16f, 1f, 0.01f), new(right - 0.16f, high - 0.16f, 0.01f), new(left + 0.16f, high - 0.16f, 0.01f));
            }

            _mesh.Box(Paint.Plain("E0B050"), new(right - 0.13f, 1f, -0.05f), new(right - 0.09f, 1.12f, 0.02f), Sides.OnWall);
        }

        // It stands a little into the opening: where the wall ends exactly beside it, its white edge would show through in dots.
        const float Lap = 0.008f;
        _mesh.Box(frame, new(left - 0.08f, 0f, -0.03f), new(left + Lap, high + 0.08f, Leaf), Sides.Front | Sides.Left | Sides.Right);
        _mesh.Box(frame, new(right - Lap, 0f, -0.03f), new(right + 0.08f, high + 0.08f, Leaf), Sides.Front | Sides.Left | Sides.Right);
        _mesh.Box(frame, new(left + Lap, high - Lap, -0.03f), new(right - Lap, high + 0.08f, Leaf), Sides.Front | Sides.Bottom | Sides.Top);

        // Beside each door a switch and its cable duct: at once it is a real house.
        Paint plastic = Paint.Plain("EFE9DA");
        _mesh.Box(plastic, new(right + 0.22f, 1.16f, -0.018f), new(right + 0.3f, 1.28f, 0f), Sides.OnWall);
        _mesh.Box(plastic, new(right + 0.25f, 1.28f, -0.012f), new(right + 0.27f, room.Size.Y - 0.07f, 0f), Sides.Front | Sides.Left | Sides.Right);
    }

    private void Window(PlanLine line, Vector4 hole)
    {
        float left = hole.X, low = hole.Y, right = hole.Z, high = hole.W, middle = (left + right) / 2f;
        Paint reveal = Paint.Plain(Frame * 0.95f), frame = Paint.Plain(Frame);
        _mesh.Quad(reveal, new(left, low, 0f), new(left, low, Reveal), new(left, high, Reveal), new(left, high, 0f));
        _mesh.Quad(reveal, new(right, low, Reveal), new(right, low, 0f), new(right, high, 0f), new(right, high, Reveal));
        _mesh.Quad(reveal, new(left, high, Reveal), new(right, high, Reveal), new(right, high, 0f), new(left, high, 0f));
        _mesh.Box(frame, new(left - 0.06f, low - 0.05f, -0.1f), new(right + 0.06f, low, Reveal), Sides.Front | Sides.Left | Sides.Right | Sides.Top | Sides.Bottom);
        const float Thick = 0.07f;
        Bar(left, low, left + Thick, high);
        Bar(right - Thick, low, right, high);
        Bar(left, low, right, low + Thick);
        Bar(left, high - Thick, right, high);
        switch (line.Option("style"))
        {
            case "louvre":
                for (float y = low + 0.14f; y < high - 0.08f; y += 0.16f)
                {
                    _mesh.Cloth(new Paint(Paint.Surface, Color.Parse("D8E6E4")), new(left + Thick, y + 0.012f, Reveal - 0.09f), new(right - Thick, y + 0.012f, Reveal - 0.09f), new(right - Thick, y - 0.012f, Reveal), new(left + Thick, y - 0.012f, Reveal));
                }

                break;
            case "bars":
                for (float x = left + 0.18f; x < right - 0.1f; x += 0.16f)
                {
                    _mesh.Tube(Paint.Plain("4A4A50"), new(x, low, Reveal), new(x, high, Reveal), 0.012f, 0.012f, 5);
                }

                break;
            default:
                Bar(middle - 0.025f, low, middle + 0.025f, high);
                Bar(left, low + (high - low) * 0.68f, right, low + (high - low) * 0.68f + 0.045f);
                break;
        }

        if (line.Option("curtain") is string curtain)
        {
            Color color = Color.TryParse(curtain, out Color given) ? given : Color.Parse("E8D8B8");
            foreach ((float from, float to) in (ReadOnlySpan<(float, float)>)[(left - 0.12f, left + 0.26f), (right - 0.26f, right + 0.12f)])
            {
                for (int i = 0; i < 6; i++)
                {
                    float a = from + (to - from) * i / 6f, b = from + (to - from) * (i + 1) / 6f, za = i % 2 == 0 ? -0.08f : -0.13f, zb = i % 2 == 0 ? -0.13f : -0.08f;
                    _mesh.Cloth(Paint.Plain(color * (i % 2 == 0 ? 1f : 0.9f)), new(a, low - 0.2f, za), new(b, low - 0.2f, zb), new(b, high + 0.1f, zb), new(a, high + 0.1f, za));
                }
            }

            _mesh.Tube(Paint.Plain("8A6A4A"), new(left - 0.2f, high + 0.11f, -0.1f), new(right + 0.2f, high + 0.11f, -0.1f), 0.014f, 0.014f, 5);
        }

        // Sky, roofs and wires behind the glass, by day and by night. They throw no shade, and their light is their own.
        float width = MathF.Max(4.4f, (right - left) * 2.2f), tall = width * pictures.Shape("outday"), bottom = (low + high) / 2f - tall * 0.45f, back = Outside + Windows.Count * 0.06f;
        foreach ((string picture, float glow) in (ReadOnlySpan<(string, float)>)[("outday", 0f), (line.Option("out") ?? "outnight", 1f)])
        {
            var view = new Paint("far/rooms", new Color(0.75f, 0.75f, 0.75f), 0f, glow);
            for (int i = -2; i <= 2; i++)
            {
                float x = middle + i * width;
                _mesh.Mapped(view, new(x - width / 2f, bottom, back), new(x + width / 2f, bottom, back), new(x + width / 2f, bottom + tall, back), new(x - width / 2f, bottom + tall, back),
                    pictures.At(picture, 0f, 1f), pictures.At(picture, 1f, 1f), pictures.At(picture, 1f, 0f), pictures.At(picture, 0f, 0f));

                // Whoever looks up or down sees more sky and more of the ground in front.
                foreach ((float low1, float v) in (ReadOnlySpan<(float, float)>)[(bottom - tall, 1f), (bottom + tall, 0.01f)])
                {
                    _mesh.Mapped(view, new(x - width / 2f, low1, back), new(x + width / 2f, low1, back), new(x + width / 2f, low1 + tall, back), new(x - width / 2f, low1 + tall, back),
                        pictures.At(picture, 0f, v), pictures.At(picture, 1f, v), pictures.At(picture, 1f, v - 0.01f), pictures.At(picture, 0f, v - 0.01f));
                }
            }

            back -= 0.02f;
        }

        Windows.Add(new RoomWindow(_mesh.Pose.Point(new(middle, (low + high) / 2f, Reveal)), _mesh.Pose.Direction(Vector3.UnitZ), new Vector2(right - left, high - low), line.Option("style") == "louvre"));

        void Bar(float x0, float y0, float x1, float y1) => _mesh.Box(frame, new(x0, y0, Reveal - 0.06f), new(x1, y1, Reveal), Sides.All);
    }

    /// <summary>Whoever looks out of a window aslant would see the next room's glimpse from outside: before it the street turns round the corner.</summary>
    private void TurnStreet(Vector4 window, bool isToLeft)
    {
        const float Beside = 0.25f, Layer = 0.02f, From = 0.1f;
        float width = MathF.Max(4.4f, (window.Z - window.X) * 2.2f), tall = width * pictures.Shape("outday"), bottom = (window.Y + window.W) / 2f - tall * 0.45f;
        float x = isToLeft ? window.X - Beside : window.Z + Beside, to = From + (Outside - Reveal) / width;
        foreach ((string picture, float glow) in (ReadOnlySpan<(string, float)>)[("outday", 0f), ("outnight", 1f)])
        {
            var view = new Paint("far/rooms", new Color(0.75f, 0.75f, 0.75f), 0f, glow);
            (float near, float far) = isToLeft ? (Reveal, Outside) : (Outside, Reveal);
            foreach ((float low, float under, float over) in (ReadOnlySpan<(float, float, float)>)[(bottom, 1f, 0f), (bottom - tall, 1f, 0.99f), (bottom + tall, 0.01f, 0f)])
            {
                _mesh.Mapped(view, new(x, low, near), new(x, low, far), new(x, low + tall, far), new(x, low + tall, near),
                    pictures.At(picture, From, under), pictures.At(picture, to, under), pictures.At(picture, to, over), pictures.At(picture, From, over));
            }

            x += isToLeft ? Layer : -Layer;
        }
    }
}
