/*
 * Builds the fixed shell of a room as meshes for drawing and solids for physics. Build goes round
 * the walls first, then lays the floor and closes the ceiling. BuildWall gathers a wall's
 * openings, leaves holes for them in the painted bands and lets Window and Door fill them. All of
 * them draw into _mesh, which Build and BuildWall point at the right part and pose beforehand. On
 * a wall, x runs along it, y upwards and z outwards, so whatever stands out into the room has a
 * negative z.
 */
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
    /// <summary>
    /// How far a window's opening reaches outwards from the wall's face; its frame sits at that far
    /// end.
    /// </summary>
    private const float Reveal = 0.16f;

    /// <summary>The shell's faces cross each other, or the sun would shine through the seams.</summary>
    private const float Rim = 0.3f;
    /// <summary>The strip between walls and ceiling.</summary>
    public const float CorniceHeight = 0.07f, CorniceDepth = 0.05f;

    /// <summary>Metres of a wall after which its texture begins again.</summary>
    private const float PaintedSpan = 5f;

    private static readonly Color Frame = Color.Parse("F4ECDC");

    private readonly Outlook _outlook = new(room, pictures);
    /// <summary>
    /// The part being drawn into, with its pose. Helpers do not choose it themselves, so it has to
    /// be set before they are called.
    /// </summary>
    private MeshBuilder _mesh = parts[0];

    /// <summary>
    /// Filled while the walls are built, in the order of Room.Walls and from left to right on each,
    /// so it is empty before Build.
    /// </summary>
    public List<RoomWindow> Windows { get; } = [];

    public void Build()
    {
        Color wall = room.Color("wall", "F4ECDC"), foot = room.Color("foot", "8FBDB4");
        foreach (char letter in Room.Walls)
        {
            BuildWall(letter, wall, foot);
        }

        // The last wall is still set here; floor and ceiling belong to the first part.
        _mesh = parts[0];
        Ground();
        Vector3 s = room.Size;
        _mesh.Pose = new Pose(room.Corner, 0f);
        bool isPainted = room.Source.Option("ceiling") != null;
        Color above = isPainted ? room.Color("ceiling", "") : Color.Lerp(wall, Color.White, 0.5f);
        Paint ceiling = Paint.Plain(above), batten = Paint.Plain(isPainted ? above * 0.8f : wall * 0.94f);
        // The corners run the other way round than the floor's, so that the face looks down into
        // the room.
        _mesh.Quad(ceiling, new(-Rim, s.Y, s.Z + Rim), new(s.X + Rim, s.Y, s.Z + Rim), new(s.X + Rim, s.Y, -Rim), new(-Rim, s.Y, -Rim));
        // The last 0.3 m before the far wall stay free: a room 5 m wide gets battens at 1.2, 2.4
        // and 3.6, but none at 4.8.
        for (float x = 1.2f; x < s.X - 0.3f; x += 1.2f)
        {
            // Top and ends are left out, for they lie against ceiling and walls.
            _mesh.Box(batten, new(x - 0.03f, s.Y - 0.025f, 0f), new(x + 0.03f, s.Y, s.Z), Sides.Left | Sides.Right | Sides.Bottom);
        }

        // The floor's solid reaches 0.3 m under the walls, so there is no gap along the edge. Its
        // kind follows the "ground" option, and all but parquet count as tiles.
        _mesh.Solid(new(-0.3f, -0.4f, -0.3f), new(s.X + 0.3f, 0f, s.Z + 0.3f), room.Source.Option("ground") == "parquet" ? GroundKind.Wood : GroundKind.Tiles);
        _mesh.Solid(new(-0.3f, s.Y, -0.3f), new(s.X + 0.3f, s.Y + 0.3f, s.Z + 0.3f));
    }

    private void Ground()
    {
        string kind = room.Source.Option("ground") ?? "tile";
        (string texture, float span) = kind switch { "checker" => ("checker", 1.4f), "terrazzo" => ("terrazzo", 1.8f), "parquet" => ("planks", 1.6f), "concrete" => ("concrete", 6f), _ => ("floortiles", 2.4f) };
        // The span chosen by kind is only a default, which the room's own "tile" value replaces.
        // An unknown kind is laid with floor tiles, but gets no border below.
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
        // The border lies 3 mm above the floor, or both faces would flicker in one plane.
        const float Up = 0.003f, Large = 7f;
        Vector3 s = room.Size;
        Ring(0.6f, 0.3f);
        // Both sides count: a room of 6 by 8 m gets a second ring 1.8 m from its walls, while one
        // of 4 by 9 m gets none.
        if (MathF.Min(s.X, s.Z) > 5f && MathF.Max(s.X, s.Z) > Large)
        {
            Ring(MathF.Min(s.X, s.Z) * 0.3f, 0.15f);
        }

        void Ring(float at, float wide)
        {
            // The first two strips take the whole length and the other two only what is left
            // between them, so no corner is covered twice.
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
        // Part 0 is floor and ceiling, so the walls begin at 1, in the order of Room.Walls. The
        // list of parts has to be long enough for them.
        _mesh = parts[1 + Room.Walls.IndexOf(letter)];
        _mesh.Pose = pose;
        _mesh.Ground = room.Corner.Y - 10f;
        List<(PlanLine Line, Vector4 Hole)> openings = [];
        // The second word of a line begins with the letter of the wall that it belongs to.
        foreach (PlanLine line in room.Lines.Where(l => l.Keyword is "window" or "door" && l.Words[1].StartsWith(letter)))
        {
            bool window = line.Keyword == "window";
            // Without values a window reaches from 0.95 to 2.2 m, and a door from the floor to 2.1
            // m.
            float width = line.Value("w", window ? 1.5f : 1f), height = line.Value("h", window ? 1.25f : 2.1f), low = window ? line.Value("y", 0.95f) : 0f;
            float middle = room.Along(line);
            // A hole is packed as left, low, right and high into X, Y, Z and W; all that follows
            // reads it in this order.
            openings.Add((line, new Vector4(middle - width / 2f, low, middle + width / 2f, low + height)));
        }

        // Skirting and stencil walk along the wall and fill what lies between openings, which only
        // works from left to right.
        openings.Sort((a, b) => a.Hole.X.CompareTo(b.Hole.X));
        float border = room.FootHeight, high = room.Size.Y;
        string plaster = room.Source.Option("plaster") ?? "distemper";
        bool brick = plaster == "brick", isHall = room.Size.Z > 8f && room.Source.Option("ground") == "parquet";
        // Three bands share the height: the dado, a line of 3 cm, and the wall's own paint. The
        // lowest begins below the floor and the highest ends above the ceiling, each by Rim.
        Band(new Paint(isHall ? "wall/halldado" : "wall/dado", foot, PaintedSpan), -Rim, border);
        Band(Paint.Plain(foot * 0.6f), border, border + 0.03f);
        Band(brick ? new Paint("wall/paving", wall, 1.65f) : new Paint("wall/" + plaster, wall, PaintedSpan), border + 0.03f, high + Rim);

        float at = 0f;
        foreach ((PlanLine line, Vector4 hole) in openings)
        {
            // Only what reaches down to the floor interrupts the skirting; it runs on below other
            // windows.
            if (hole.Y <= 0f)
            {
                Skirting(at, hole.X);
                at = hole.Z;
            }

            if (line.Keyword == "window")
            {
                Window(line, hole);
            }
            else
            {
                Door(line, hole);
            }
        }

        Skirting(at, length);
        if (!brick)
        {
            // Openings that begin above the dado cannot touch the pattern, so only the lower ones
            // are handed on.
            Stencil(length, border, foot, [.. openings.Select(static opening => opening.Hole).Where(hole => hole.Y < border)]);
        }

        _outlook.Across(_mesh, letter, length, [.. openings.Where(opening => opening.Line.Keyword == "window")]);
        _mesh.Box(Paint.Plain(Color.Lerp(wall, Color.White, 0.4f)), new(0f, high - CorniceHeight, -CorniceDepth), new(length, high, 0f), Sides.Front | Sides.Bottom);
        // One solid closes the whole wall, openings included, so bodies stop at doors and windows
        // as well.
        _mesh.Solid(new(-0.2f, 0f, 0f), new(length + 0.2f, high, 0.4f));

        void Band(Paint paint, float low, float top)
        {
            // Each band gets just its share of an opening. With a border at 1 m, a window from
            // 0.95 to 2.2 cuts 0.95 to 1 out of the dado, and 1.03 to 2.2 out of the paint above.
            // Openings that merely touch a band are left out.
            Vector4[] holes = [.. openings.Select(o => o.Hole).Where(h => h.Y < top && h.W > low).Select(h => new Vector4(h.X, MathF.Max(h.Y, low), h.Z, MathF.Min(h.W, top)))];
            Town.Wall.Front(_mesh, paint, -Rim, length + Rim, low, top, 0f, holes);
        }

        void Skirting(float from, float to)
        {
            // Drops slivers, and also the negative lengths that arise where an opening begins at
            // the wall's end or overlaps another.
            if (to - from > 0.05f)
            {
                _mesh.Box(Paint.Plain(foot * 0.72f), new(from, 0f, -0.018f), new(to, 0.1f, 0f), Sides.Front | Sides.Top);
            }
        }
    }

    /// <summary>Somebody has rolled a pattern along the upper edge of the dado, lighter than its paint.</summary>
    private void Stencil(float length, float border, Color foot, IReadOnlyList<Vector4> holes)
    {
        // Long and High are the size of one whole strip of the picture, Under its distance below
        // the dado's edge, and Off its distance before the wall.
        const float Long = 1.92f, High = 0.104f, Under = 0.02f, Off = 0.004f, Shortest = 0.05f;
        // The name's length picks the pattern, so a room keeps the same one in each build.
        string picture = room.Name.Length % 2 == 0 ? "tumpal" : "kawung";
        var paint = new Paint("painted/rooms", foot);
        float at = 0f;
        // A last hole that begins at the wall's end closes the final stretch, so it needs no code
        // of its own.
        foreach (Vector4 hole in holes.Append(new Vector4(length)))
        {
            while (hole.X - at > Shortest)
            {
                // The last piece is cut, not squeezed: 2.5 m take one whole strip of 1.92 and 0.58
                // more, which shows the first 0.3 of the picture.
                float to = MathF.Min(at + Long, hole.X), low = border - Under - High, high = border - Under, share = (to - at) / Long;
                _mesh.Mapped(paint, new(at, low, -Off), new(to, low, -Off), new(to, high, -Off), new(at, high, -Off),
                    pictures.At(picture, 0f, 1f), pictures.At(picture, share, 1f), pictures.At(picture, share, 0f), pictures.At(picture, 0f, 0f));
                at = to;
            }

            at = hole.Z;
        }
    }

    private void Door(PlanLine line, Vector4 hole)
    {
        Color color = Color.Parse(line.Option("col") ?? "A8743F");
        float left = hole.X, right = hole.Z, high = hole.W;
        Paint frame = Paint.Plain(color * 0.75f);

        if (line.Option("pic") is string picture)
        {
            // Taped to the upper field, where nobody who goes can overlook it.
            const float Wide = 0.6f, High = 0.56f, Low = 1.26f, Front = -0.004f;
            float from = (left + right - Wide) / 2f;
            _mesh.Mapped(new Paint("surface/rooms", Color.White), new(from, Low, Front), new(from + Wide, Low, Front), new(from + Wide, Low + High, Front), new(from, Low + High, Front),
                pictures.At(picture, 0f, 1f), pictures.At(picture, 1f, 1f), pictures.At(picture, 1f, 0f), pictures.At(picture, 0f, 0f));
        }

        // The frame reaches back to the leaf, or one looks past its edge.
        const float Back = 0.03f;
        bool isGlass = line.Words.Contains("glass");
        const float Widest = 1.35f;
        // A wide opening gets two leaves, hinged at its outer edges: 1.6 m become two of 0.8.
        if (right - left > Widest)
        {
            float middle = (left + right) / 2f;
            Leaf(left, middle, high, color, isGlass, isHungRight: false);
            Leaf(middle, right, high, color, isGlass, isHungRight: true);
        }
        else
        {
            Leaf(left, right, high, color, isGlass, isHungRight: false);
        }

        // It stands a little into the opening: where the wall ends exactly beside it, its white edge would show through in dots.
        const float Lap = 0.008f;
        _mesh.Box(frame, new(left - 0.08f, 0f, -0.03f), new(left + Lap, high + 0.08f, Back), Sides.Front | Sides.Left | Sides.Right);
        _mesh.Box(frame, new(right - Lap, 0f, -0.03f), new(right + 0.08f, high + 0.08f, Back), Sides.Front | Sides.Left | Sides.Right);
        // The head fits between the uprights, which already cover the corners.
        _mesh.Box(frame, new(left + Lap, high - Lap, -0.03f), new(right - Lap, high + 0.08f, Back), Sides.Front | Sides.Bottom | Sides.Top);

        // Beside each door a switch and its cable duct: at once it is a real house.
        Paint plastic = Paint.Plain("EFE9DA");
        _mesh.Box(plastic, new(right + 0.22f, 1.16f, -0.018f), new(right + 0.3f, 1.28f, 0f), Sides.OnWall);
        // The duct ends 7 cm below the ceiling, where the cornice begins.
        _mesh.Box(plastic, new(right + 0.25f, 1.28f, -0.012f), new(right + 0.27f, room.Size.Y - 0.07f, 0f), Sides.Front | Sides.Left | Sides.Right);
    }

    /// <summary>A leaf of a door: two fields in a frame, a plate where feet push it, hinges, a lever and its lock. Large ones are boarded and braced, like a gate.</summary>
    private void Leaf(float left, float right, float high, Color color, bool isGlass, bool isHungRight)
    {
        // Ground, Field and Front are depths, and the smaller is nearer to the room: fields lie 1
        // cm behind the frame, and the back face 8 mm behind them. The others are heights, from
        // Gate, above which a door is boarded, to Lock and Kick.
        const float Gate = 2.5f, Ground = 0.02f, Field = 0.012f, Front = 0.002f, Lock = 1f, Kick = 0.24f;
        Paint frame = Paint.Plain(color), field = Paint.Plain(color * 0.86f), metal = Paint.Plain("A8946A"), brass = Paint.Plain("E0B050");
        // Narrow leaves get narrower frames: 0.12 m for a leaf of 0.8, and never more than 0.13.
        float edge = MathF.Min(0.13f, (right - left) * 0.15f);
        // A darker face behind everything, which shows in the joints between boards and around the
        // fields.
        _mesh.Quad(Paint.Plain(color * 0.8f), new(left, 0f, Ground), new(right, 0f, Ground), new(right, high, Ground), new(left, high, Ground));
        Part(frame, left + 0.004f, 0f, left + edge, high, Front);
        Part(frame, right - edge, 0f, right - 0.004f, high, Front);
        foreach ((float low, float top) in (ReadOnlySpan<(float, float)>)[(0f, Kick + 0.06f), (Lock - 0.07f, Lock + 0.07f), (high - 0.15f, high)])
        {
            Part(frame, left + edge, low, right - edge, top, Front);
        }

        // The two fields fill what the three rails leave: in a door of 2.1 m, 0.3 to 0.93 and 1.07
        // to 1.95.
        foreach ((float low, float top, bool isUpper) in (ReadOnlySpan<(float, float, bool)>)[(Kick + 0.06f, Lock - 0.07f, false), (Lock + 0.07f, high - 0.15f, true)])
        {
            float x0 = left + edge, x1 = right - edge;
            if (isUpper && isGlass)
            {
                // The light of the street lies aslant on the pane.
                _mesh.Quad(new Paint(Paint.Shiny, Color.Parse("9FC4CC")), new(x0, low, Field), new(x1, low, Field), new(x1, top, Field), new(x0, top, Field));
                // The streak rises across the whole pane. In a leaf of 0.8 by 2.1 m the pane is
                // 0.56 wide, so it climbs 0.39, is 0.17 high, and ends at 1.88 below the pane's
                // top at 1.95.
                float wide = (x1 - x0) * 0.3f, rise = (x1 - x0) * 0.7f;
                _mesh.Quad(new Paint(Paint.Shiny, Color.Parse("D4E8EA")), new(x0, low + 0.25f, Front), new(x1, low + 0.25f + rise, Front), new(x1, low + 0.25f + rise + wide, Front), new(x0, low + 0.25f + wide, Front));
            }
            else if (high > Gate)
            {
                // Boards are about 14 cm wide, rounded so that a whole number fills the field: 1 m
                // takes 7. Each then loses 6 mm on both sides for the joints.
                int boards = (int)MathF.Round((x1 - x0) / 0.14f);
                for (int i = 0; i < boards; i++)
                {
                    Part(Paint.Plain(color * (i % 3 == 1 ? 0.78f : 0.86f)), x0 + (x1 - x0) * i / boards + 0.006f, low, x0 + (x1 - x0) * (i + 1) / boards - 0.006f, top, Field);
                }

                (float foot, float head) = isHungRight ? (x1, x0) : (x0, x1);
                // The brace climbs from the hinges' foot to the top of the free side. The sign
                // makes its 10 cm of width grow into the field, whichever side the hinges are on.
                float slim = 0.05f * MathF.Sign(head - foot);
                Vector3 a = new(foot, low, Front), b = new(foot + slim * 2f, low, Front), c = new(head, top, Front), d = new(head - slim * 2f, top, Front);
                // On a leaf hung right the corners are mirrored, so they are swapped in pairs;
                // otherwise the face would look away from the room.
                _mesh.Quad(frame, isHungRight ? b : a, isHungRight ? a : b, isHungRight ? d : c, isHungRight ? c : d);
            }
            else
            {
                Part(field, x0 + 0.012f, low + 0.012f, x1 - 0.012f, top - 0.012f, Field);
            }
        }

        Part(metal, left + 0.05f, 0.05f, right - 0.05f, Kick, -0.002f);
        (float hinge, float lever) = isHungRight ? (right - 0.03f, left + edge / 2f) : (left + 0.03f, right - edge / 2f);
        // Measured from both ends and the middle: a door of 2.1 m has hinges at 0.3, 1.05 and 1.8.
        foreach (float y in (ReadOnlySpan<float>)[0.3f, high / 2f, high - 0.3f])
        {
            Part(metal, hinge - 0.018f, y - 0.05f, hinge + 0.018f, y + 0.05f, -0.01f);
        }

        Part(brass, lever - 0.022f, Lock - 0.07f, lever + 0.022f, Lock + 0.12f, -0.006f);
        // The handle points from the lock towards the hinges, so it lies over the leaf on either
        // hand.
        float hand = lever + (isHungRight ? 0.11f : -0.11f);
        _mesh.Box(brass, new(MathF.Min(lever, hand), Lock + 0.05f, -0.05f), new(MathF.Max(lever, hand), Lock + 0.072f, -0.03f), Sides.All);
        // The neck that joins the handle, 3 cm before the wall's face, to the leaf.
        _mesh.Box(brass, new(lever - 0.01f, Lock + 0.05f, -0.05f), new(lever + 0.01f, Lock + 0.072f, 0f), Sides.Around);

        // Reaches from the given front back to the leaf's rear face, so no part floats before it.
        void Part(Paint paint, float x0, float low, float x1, float top, float front) => _mesh.Box(paint, new(x0, low, front), new(x1, top, Ground), Sides.OnWall);
    }

    private void Window(PlanLine line, Vector4 hole)
    {
        float left = hole.X, low = hole.Y, right = hole.Z, high = hole.W, middle = (left + right) / 2f;
        Paint reveal = Paint.Plain(Frame * 0.95f), frame = Paint.Plain(Frame);
        // Left, right and upper sides of the opening; the sill's box below closes the fourth.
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
                // Each slat falls 24 mm towards the outside over its depth of 9 cm.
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
                // The crossbar sits at 68 percent of the height: at 1.8 m in a window from 0.95 to
                // 2.2.
                Bar(left, low + (high - low) * 0.68f, right, low + (high - low) * 0.68f + 0.045f);
                break;
        }

        if (line.Option("curtain") is string curtain)
        {
            // It hangs before the sill.
            const float Near = -0.11f, Far = -0.16f, Rod = -0.135f;
            // A word that is no colour still hangs a curtain, in the usual cream.
            Color color = Color.TryParse(curtain, out Color given) ? given : Color.Parse("E8D8B8");
            // Two curtains of 38 cm, each with 12 beside the opening and 26 before it.
            foreach ((float from, float to) in (ReadOnlySpan<(float, float)>)[(left - 0.12f, left + 0.26f), (right - 0.26f, right + 0.12f)])
            {
                for (int i = 0; i < 6; i++)
                {
                    // Six folds in a zigzag: each begins at the depth where the last one ended, so
                    // the cloth has no gaps, and every second is a little darker.
                    float a = from + (to - from) * i / 6f, b = from + (to - from) * (i + 1) / 6f, za = i % 2 == 0 ? Near : Far, zb = i % 2 == 0 ? Far : Near;
                    _mesh.Cloth(Paint.Plain(color * (i % 2 == 0 ? 1f : 0.9f)), new(a, low - 0.2f, za), new(b, low - 0.2f, zb), new(b, high + 0.1f, zb), new(a, high + 0.1f, za));
                }
            }

            _mesh.Tube(Paint.Plain("8A6A4A"), new(left - 0.2f, high + 0.11f, Rod), new(right + 0.2f, high + 0.11f, Rod), 0.014f, 0.014f, 5);
        }

        if (line.Option("before") == null)
        {
            // The count is the index this window is about to get, so this has to come before it is
            // added.
            _outlook.Before(_mesh, hole, Windows.Count);
        }

        // Turned from the wall's own axes by its pose: the middle of the opening at its outer end,
        // the direction outwards, its size, and whether slats cover it.
        Windows.Add(new RoomWindow(_mesh.Pose.Point(new(middle, (low + high) / 2f, Reveal)), _mesh.Pose.Direction(Vector3.UnitZ), new Vector2(right - left, high - low), line.Option("style") == "louvre"));

        void Bar(float x0, float y0, float x1, float y1) => _mesh.Box(frame, new(x0, y0, Reveal - 0.06f), new(x1, y1, Reveal), Sides.All);
    }
}
