/*
 * Lays thin flat quads just above the ground to draw paving patterns, courts, parking bays and
 * games. Place runs once over the layout: first the stone rows along pavements and the strips
 * beside houses, then the pattern that each open ground asks for by name. Patterns are drawn as if
 * nothing stood in their way, since they all end in Line, which cuts them into short pieces and
 * leaves out those that don't fit. Each quad is handed to the add callback with its position and a
 * builder that draws nothing in a far view. Vector2 holds x and z of the world throughout, so a Y
 * here is a depth and not a height.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>What gives open ground a scale: bands of darker stone, lines of a game, tracks of wheels.</summary>
public sealed class GroundMarks(TownLayout layout, Action<Vector2, Action<MeshBuilder>> add)
{
    /// <summary>
    /// Lift is the height of ordinary lines. What lies over or under them has a lift of its own,
    /// from 0.006 for coloured areas to 0.034 for a snake's eyes, and these steps decide what
    /// covers what, not the order of calls. Two overlapping paints at one height would flicker.
    /// </summary>
    private const float Lift = 0.014f, Piece = 2f;
    private static readonly Paint White = Paint.Plain("F2EDE0"), Stone = Paint.Paving(Color.Parse("9C6B56")), Pale = Paint.Paving(Color.Parse("A9A090")), Rim = Paint.Paving(Color.Parse("8C7F70")), Apron = Paint.Paving(Color.Parse("A89A86")), Track = Paint.Asphalt(Color.Parse("9C8264")), Red = Paint.Asphalt(Color.Parse("C0684A")), Green = Paint.Asphalt(Color.Parse("4F8F6B")), Tar = Paint.Asphalt(Color.Parse("636A80"));

    public void Place()
    {
        Borders();
        Aprons();
        foreach (OpenGround ground in layout.Plan.Grounds.Where(g => g.Marks != null))
        {
            // Patterns follow the axes of the world and the box round the outline, even if the
            // outline is slanted or has corners cut out; Line removes what falls outside. An
            // outline without points would throw here.
            Vector2 min = new(ground.Outline.Min(p => p.X), ground.Outline.Min(p => p.Y)), max = new(ground.Outline.Max(p => p.X), ground.Outline.Max(p => p.Y)), middle = (min + max) / 2f, half = (max - min) / 2f;
            switch (ground.Marks)
            {
                case "stones" or "school":
                    if (ground.Marks == "school")
                    {
                        Games(ground, min, max);
                    }

                    Fields(ground, min, max);
                    break;
                case "football":
                    Frame(ground, middle, half - new Vector2(1.6f));
                    Line(ground, middle - new Vector2(0f, half.Y - 1.6f), middle + new Vector2(0f, half.Y - 1.6f), 0.12f, White);
                    Circle(ground, middle, 4f);
                    // The box is centred 4.6 from the edge and reaches 3 to each side, so it
                    // starts at 1.6, on the line of the outer frame.
                    Frame(ground, new(min.X + 4.6f, middle.Y), new(3f, 7f));
                    Frame(ground, new(max.X - 4.6f, middle.Y), new(3f, 7f));
                    break;
                case "basketball":
                    // The area is laid in strips as wide as a piece is long. Line tests only the
                    // middle of a piece, so small squares follow an obstacle more closely than one
                    // broad band would.
                    for (float z = -half.Y + 2f; z < half.Y - 2f; z += Piece)
                    {
                        Line(ground, middle + new Vector2(-half.X + 2f, z + 1f), middle + new Vector2(half.X - 2f, z + 1f), Piece, Red, 0.006f);
                    }

                    Frame(ground, middle, half - new Vector2(2f));
                    Line(ground, middle - new Vector2(0f, half.Y - 2f), middle + new Vector2(0f, half.Y - 2f), 0.1f, White);
                    Circle(ground, middle, 2.4f);
                    Frame(ground, new(min.X + 7.2f, middle.Y), new(3.2f, 2.4f));
                    Frame(ground, new(max.X - 7.2f, middle.Y), new(3.2f, 2.4f));
                    break;
                case "badminton":
                    Line(ground, middle - new Vector2(7.6f, 0f), middle + new Vector2(7.6f, 0f), 8f, Green, 0.006f);
                    Frame(ground, middle, new(6.7f, 3.05f));
                    Frame(ground, middle, new(5.94f, 2.59f));
                    Frame(ground, middle, new(1.98f, 3.05f));
                    Line(ground, middle - new Vector2(6.7f, 0f), middle - new Vector2(1.98f, 0f), 0.1f, White);
                    Line(ground, middle + new Vector2(1.98f, 0f), middle + new Vector2(6.7f, 0f), 0.1f, White);
                    break;
                case "parking":
                    // Each step draws a bay on both long edges, with dark ground from at to at +
                    // 2.6 and a white line on its left. The next bay's line closes it on the
                    // right.
                    for (float at = min.X + 2.5f; at < max.X; at += 2.6f)
                    {
                        Line(ground, new(at + 1.3f, min.Y + 0.6f), new(at + 1.3f, min.Y + 5f), 2.6f, Tar, 0.006f);
                        Line(ground, new(at + 1.3f, max.Y - 5f), new(at + 1.3f, max.Y - 0.6f), 2.6f, Tar, 0.006f);
                        Line(ground, new(at, min.Y + 0.6f), new(at, min.Y + 5f), 0.1f, White);
                        Line(ground, new(at, max.Y - 5f), new(at, max.Y - 0.6f), 0.1f, White);
                    }

                    break;
                case "tracks":
                    for (int i = 0; i < 5; i++)
                    {
                        // Lorries turn wide: two tracks side by side, slightly bent.
                        float x = min.X + (max.X - min.X) * (0.14f + 0.18f * i), lean = 5f * (Noise.At(i, 7) - 0.5f);
                        // Both wheels share one lean, so a pair stays 1.6 apart however it bends.
                        foreach (float side in (ReadOnlySpan<float>)[-0.8f, 0.8f])
                        {
                            Line(ground, new(x + side, min.Y), new(x + side + lean, max.Y), 0.38f, Track);
                        }
                    }

                    break;
                default:
                    // A new kind of marks in the plan needs a case above. Grounds without marks
                    // never get here, as the loop filters them out.
                    throw new InvalidDataException($"plan.txt: '{ground.Title}' has unknown marks '{ground.Marks}'.");
            }
        }
    }

    /// <summary>Stones of two kilns lie in fields, a red row goes round each, and where rows cross lies a tile.</summary>
    private void Fields(OpenGround ground, Vector2 min, Vector2 max)
    {
        const float First = 3f, Size = 6f, Row = 0.55f, Tile = 0.5f;
        // Counting starts at -1, three metres outside the box, so that the margin before the first
        // row gets its part of the pattern too.
        for (int column = -1; min.X + First + column * Size < max.X; column++)
        {
            float x = min.X + First + column * Size;
            for (int row = -1; min.Y + First + row * Size < max.Y; row++)
            {
                float z = min.Y + First + row * Size;
                // Every other field is filled, like a chessboard. The test holds for negative
                // numbers because it compares with 0: -1 + -1 gives 0, while -1 + 0 gives -1 and
                // stays empty.
                if ((column + row) % 2 == 0)
                {
                    // A line as wide as it is long makes a square of 5.45, which just fits between
                    // the middle-high rows of 0.55.
                    Line(ground, new(x + Row / 2f, z + Size / 2f), new(x + Size - Row / 2f, z + Size / 2f), Size - Row, Pale, 0.006f);
                }

                // Rows stop half a metre before each crossing, because the tile there is one metre
                // square and lies at the same height.
                Line(ground, new(x + Tile, z), new(x + Size - Tile, z), Row, Stone);
                Line(ground, new(x, z + Tile), new(x, z + Size - Tile), Row, Stone);
                Line(ground, new(x - Tile, z), new(x + Tile, z), 2f * Tile, Rim);
            }
        }
    }

    /// <summary>A running track before the school's door, and what is hopped on one leg at its ends.</summary>
    private void Games(OpenGround ground, Vector2 min, Vector2 max)
    {
        const float Lane = 1.15f, FromDoor = 7.2f, FromSide = 8f;
        Paint[] lanes = [Red, Green, Red];
        // The track is measured back from the far edge in z. Three lanes need four white lines,
        // hence the extra turn of the loop, which draws a line but no lane.
        float first = max.Y - FromDoor;
        for (int i = 0; i <= lanes.Length; i++)
        {
            float z = first - i * Lane;
            if (i < lanes.Length)
            {
                // The school's stone pattern runs beneath, at up to 0.014, so lanes lie at 0.018
                // and their lines at 0.022.
                Line(ground, new(min.X + FromSide, z - Lane / 2f), new(max.X - FromSide, z - Lane / 2f), Lane, lanes[i], 0.018f);
            }

            Line(ground, new(min.X + FromSide, z), new(max.X - FromSide, z), 0.09f, White, 0.022f);
        }

        Ladders(ground, new(float.Lerp(min.X, max.X, 0.29f), (min.Y + max.Y) / 2f - 4.4f));
        foreach (float x in (ReadOnlySpan<float>)[min.X + FromSide + 2f, max.X - FromSide - 2f])
        {
            Line(ground, new(x, first - lanes.Length * Lane), new(x, first), 0.14f, White, 0.022f);
            for (int square = 0; square < 7; square++)
            {
                // Squares are 0.62 wide and follow each other without a gap. The third and the
                // sixth are doubled side by side, which gives 1, 1, 2, 1, 1, 2, 1.
                Vector2 middle = new(x, first - 6f - square * 0.62f);
                if (square % 3 == 2)
                {
                    Frame(ground, middle - new Vector2(0.31f, 0f), new(0.31f));
                    Frame(ground, middle + new Vector2(0.31f, 0f), new(0.31f));
                }
                else
                {
                    Frame(ground, middle, new(0.31f));
                }
            }
        }
    }

    /// <summary>Snakes and ladders for a whole class: whoever throws a six walks it himself.</summary>
    private void Ladders(OpenGround ground, Vector2 middle)
    {
        const int Squares = 8;
        const float Size = 1.05f, Above = 0.026f, OnTop = 0.03f;
        Paint[] paints = [.. new[] { "D8745C", "E8D8B4", "5F9AA4", "E0B45C", "7FA878" }.Select(color => Paint.Paving(Color.Parse(color)))];
        // Ladders and snakes are placed in squares counted from this corner, and At turns them
        // into metres: 2 squares are 2.1 metres.
        Vector2 corner = middle - new Vector2(Squares * Size / 2f);
        for (int row = 0; row < Squares; row++)
        {
            for (int column = 0; column < Squares; column++)
            {
                float z = corner.Y + (row + 0.5f) * Size, x = corner.X + column * Size;
                // A step sideways moves on by 2 colours of 5 and a step to the next row by 3, so
                // squares that share an edge never match. The first row runs 0, 2, 4, 1, 3, 0, 2,
                // 4.
                Line(ground, new(x, z), new(x + Size, z), Size, paints[(row * 3 + column * 2) % paints.Length], 0.02f);
            }
        }

        // The extra 0.06 keeps the frame, 0.1 wide, just outside the squares, which lie higher and
        // would cover it.
        Frame(ground, middle, new(Squares * Size / 2f + 0.06f));
        Ladder(new(0.6f, 0.5f), new(2.4f, 5.4f));
        Ladder(new(6.5f, 2.4f), new(5.4f, 7.4f));
        Snake(new(1.4f, 7.3f), new(4.6f, 0.7f), Paint.Plain("3F7F5A"));
        Snake(new(7.2f, 6.4f), new(6.3f, 0.6f), Paint.Plain("8A4F8C"));

        Vector2 At(Vector2 square) => corner + square * Size;

        void Ladder(Vector2 foot, Vector2 head)
        {
            Vector2 a = At(foot), b = At(head), along = Maths.Normalize(b - a), aside = new Vector2(along.Y, -along.X) * 0.27f;
            Line(ground, a - aside, b - aside, 0.1f, White, Above);
            Line(ground, a + aside, b + aside, 0.1f, White, Above);
            // The first ladder is about 5.48 metres long and gets 11 rungs, from 0.3 to 5.3.
            for (float at = 0.3f; at < (b - a).Length(); at += 0.5f)
            {
                Line(ground, a + along * at - aside, a + along * at + aside, 0.08f, White, Above);
            }
        }

        void Snake(Vector2 head, Vector2 tail, Paint skin)
        {
            const int Pieces = 18;
            Vector2 a = At(head), b = At(tail), along = Maths.Normalize(b - a), aside = new(along.Y, -along.X), before = a;
            for (int i = 1; i <= Pieces; i++)
            {
                float share = i / (float)Pieces;
                // The body swings up to 0.55 to either side of the straight line from head to
                // tail, through one and three quarter waves. At share 0 the swing is 0, so it
                // starts right at the head.
                Vector2 next = Vector2.Lerp(a, b, share) + aside * (0.55f * MathF.Sin(share * 11f));
                // Each piece reaches 0.05 past its end to close the wedge that a bend would leave
                // open. The width shrinks towards the tail.
                Line(ground, before, next + Maths.Normalize(next - before) * 0.05f, float.Lerp(0.34f, 0.1f, share), skin, OnTop);
                before = next;
            }

            Line(ground, a - along * 0.36f, a + along * 0.1f, 0.46f, skin, OnTop);
            foreach (float side in (ReadOnlySpan<float>)[-0.12f, 0.12f])
            {
                // Eyes sit in the part of the head that lies beyond the body, raised above the
                // skin.
                Line(ground, a - along * 0.22f + aside * side, a - along * 0.1f + aside * side, 0.1f, White, 0.034f);
            }
        }
    }

    /// <summary>A row of darker stones lies where a pavement ends and a square or a yard begins.</summary>
    private void Borders()
    {
        const float From = 0.26f, To = 0.6f, Beyond = 0.9f;
        foreach (List<Vector2> line in Kerb.Edges(layout.Land.Pavement))
        {
            for (int i = 1; i < line.Count; i++)
            {
                // Only one side of the edge is looked at, so the order of points that Kerb.Edges
                // returns decides where the row goes. Turned round, it would be sought on the
                // pavement's other side.
                Vector2 a = line[i - 1], b = line[i], along = Maths.Normalize(b - a), away = new(along.Y, -along.X), middle = (a + b) / 2f;
                // Points that coincide give no direction and are passed over. The ground is tested
                // at 0.9, beyond the row itself, and a segment is kept or dropped whole by its
                // middle.
                if (along == Vector2.Zero || layout.Land.Mesher.At(middle + away * Beyond).Name is not ("square" or "yard" or "green" or "beach") || layout.Occupied[middle + away * To] == Occupied.Building)
                {
                    continue;
                }

                Vector3 left0 = On(a + away * From), right0 = On(a + away * To), left1 = On(b + away * From), right1 = On(b + away * To);
                add(middle, mesh =>
                {
                    if (!mesh.Far)
                    {
                        mesh.Pose = Pose.None;
                        mesh.Quad(Rim, left0, right0, right1, left1, 9f);
                    }
                });
            }
        }
    }

    /// <summary>Beside the last house of a row runs a strip of paving, or its wall would stand in grass right behind the pavement.</summary>
    private void Aprons()
    {
        const float Wide = 0.9f, Step = 1f;
        foreach (PlacedHouse placed in layout.Houses.Where(h => h.House.Style is "shop" or "old" or "neon" or "warung" or "office" or "kos"))
        {
            foreach (bool isRight in (ReadOnlySpan<bool>)[false, true])
            {
                float wall = isRight ? placed.House.Width : 0f, edge = isRight ? wall + Wide : -Wide;
                // Slabs start 0.9 before the front and go on until one begins past the depth, so
                // the last may reach beyond the back: with a depth of 8 there are nine, ending at
                // 8.1.
                for (float at = -Wide; at < placed.House.Depth; at += Step)
                {
                    // A slab is tested at three points across it: its outer edge, its centre, and
                    // foot, which the factor of 1.8 carries past the centre to 0.09 from the wall.
                    // Garden at any one of them is enough, so a slab is also laid where the garden
                    // covers just a part of it.
                    Vector2 a = Of(placed, wall, at), b = Of(placed, edge, at), c = Of(placed, edge, at + Step), d = Of(placed, wall, at + Step), middle = (b + c) / 2f, within = (a + b + c + d) / 4f, foot = Vector2.Lerp(middle, within, 1.8f);
                    if (layout.Occupied[middle] == Occupied.Building || !Array.Exists([foot, within, middle], p => layout.Land.Mesher.At(p).Name == "garden"))
                    {
                        continue;
                    }

                    (Vector3 p, Vector3 q, Vector3 r, Vector3 s) = isRight ? (On(a), On(b), On(c), On(d)) : (On(b), On(a), On(d), On(c));
                    // The outer edge lies to the right of one wall and to the left of the other.
                    // Swapping the pairs keeps the corners in the same turning order, so both
                    // strips face up.
                    add(within, mesh =>
                    {
                        if (!mesh.Far)
                        {
                            mesh.Pose = Pose.None;
                            mesh.Quad(Apron, p, q, r, s, 9f);
                        }
                    });
                }
            }
        }

        static Vector2 Of(PlacedHouse placed, float across, float deep)
        {
            // Height is dropped here, because On takes it from the land and not from the house's
            // floor.
            Vector3 p = placed.Pose.Point(new Vector3(across, 0f, deep));
            return new Vector2(p.X, p.Z);
        }
    }

    /// <summary>
    /// Each corner samples the land for itself, so quads follow a slope. The kerb is added because
    /// ground beside the roadway lies that much higher.
    /// </summary>
    private Vector3 On(Vector2 p) => new(p.X, layout.Land.Heights.Sample(p) + Kerb.Height + Lift, p.Y);

    private void Frame(OpenGround ground, Vector2 middle, Vector2 half)
    {
        Vector2 a = middle - half, b = middle + half;
        Line(ground, a, new(b.X, a.Y), 0.1f, White);
        Line(ground, new(b.X, a.Y), b, 0.1f, White);
        Line(ground, b, new(a.X, b.Y), 0.1f, White);
        Line(ground, new(a.X, b.Y), a, 0.1f, White);
    }

    private void Circle(OpenGround ground, Vector2 middle, float radius)
    {
        const int Pieces = 20;
        for (int i = 0; i < Pieces; i++)
        {
            (float s0, float c0) = MathF.SinCos(i * MathF.Tau / Pieces);
            (float s1, float c1) = MathF.SinCos((i + 1) * MathF.Tau / Pieces);
            // Chords stay shorter than a piece: at radius 4 they measure about 1.25, so each is
            // drawn and tested as one.
            Line(ground, middle + new Vector2(c0, s0) * radius, middle + new Vector2(c1, s1) * radius, 0.1f, White);
        }
    }

    private void Line(OpenGround ground, Vector2 from, Vector2 to, float width, Paint paint, float lift = Lift)
    {
        float length = (to - from).Length();
        Vector2 along = Maths.Normalize(to - from), side = new Vector2(along.Y, -along.X) * width / 2f;
        // Pieces are stretched to fill the line evenly: 4.4 metres give two of 2.2. Something as
        // short as 0.6 would round to none, so one is the least.
        int pieces = Math.Max(1, (int)MathF.Round(length / Piece));
        for (int i = 0; i < pieces; i++)
        {
            Vector2 a = Vector2.Lerp(from, to, i / (float)pieces), b = Vector2.Lerp(from, to, (i + 1f) / pieces), middle = (a + b) / 2f;

            // Streets, buildings and grounds that the plan names earlier cut through the pattern.
            if (ground.Distance(middle) > -0.3f || layout.Plan.Grounds.TakeWhile(other => other != ground).Any(other => other.Marks != null && other.Distance(middle) < Piece / 2f) || layout.Land.Pavement.Sample(middle) < 0.4f || layout.Land.Water.Sample(middle) < 0.4f || layout.Occupied[middle] == Occupied.Building)
            {
                continue;
            }

            Vector3 left0 = At(a - side), right0 = At(a + side), left1 = At(b - side), right1 = At(b + side);
            add(middle, mesh =>
            {
                if (!mesh.Far)
                {
                    // The corners are already in world coordinates, so whatever pose the mesh has
                    // must not move them again.
                    mesh.Pose = Pose.None;
                    mesh.Quad(paint, left0, right0, right1, left1, 3f);
                }
            });
        }

        // On has already added the ordinary Lift, so only the difference is missing: a lift of
        // 0.006 lowers the point by 0.008.
        Vector3 At(Vector2 p) => On(p) + Vector3.UnitY * (lift - Lift);
    }
}
