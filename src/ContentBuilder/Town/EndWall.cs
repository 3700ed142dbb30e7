/*
 * Dresses the closed sides of a house (free ends, back, high walls over lower neighbours) with
 * flat layers and shallow boxes set in front of the wall. Build, BuildBack and BuildHigh move
 * mesh.Pose to the wall, draw with x along it and −Z looking out, and put the old pose back at the
 * end. Build chooses between a picture and storeys of windows; BuildBack shares the storeys, foot,
 * pipes and wall things with it. Some helpers pass one Random on, so the order of draws decides
 * what they show, while others get their own from house.Luck by number.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>
/// The side of a house where the row ends. Whoever comes round the corner sees it first, so people have used it for
/// generations: a gang's mark or an old advertisement, windows with shutters, pipes, meters, posters, a climbing plant.
/// </summary>
public static class EndWall
{
    /// <summary>
    /// Negative z points out of the wall, so a layer further from zero covers those behind it. The
    /// foot lies at Out, a mural at twice that, FlatWindow's glass at -0.025; layers that overlap
    /// at one depth would flicker.
    /// </summary>
    private const float Out = -0.02f, FootHeight = 1.15f;

    /// <summary>The windows through which nobody sees the whole room: whoever passes at arm's length would.</summary>
    private static readonly int[] s_curtained = [0, 2, 3, 5];
    private static readonly Color Neutral = new(0.75f, 0.75f, 0.75f);

    /// <param name="at">A pose inside the house's own, looking out from the wall: x runs along it.</param>
    public static void Build(MeshBuilder mesh, House house, Pose at, float length)
    {
        Pose before = mesh.Pose;
        mesh.Pose = before.Then(at.Origin, at.Yaw);
        // The yaw is part of the number, so the two ends draw apart: 121 for a yaw of 90, -59 for
        // -90. This Random runs through Storeys, AtEyeLevel and Plant in that order, and a draw
        // added in one changes what the later ones get.
        Random random = house.Luck(31 + (int)at.Yaw);
        // A positive yaw stands for the left end, here and in the choices of ground below, as in
        // DistantHouse.OnSides, which turns the left end by 90 and the right by -90.
        bool isShut = at.Yaw > 0f ? house.LeftShut : house.RightShut;
        Paint foot = Paint.Plaster(Color.Lerp(house.Accent, house.Wall, 0.28f));
        mesh.Quad(foot, new(0f, -house.Foot, Out), new(length, -house.Foot, Out), new(length, FootHeight, Out), new(0f, FootHeight, Out));
        FootPaint.Build(mesh, foot.Color, length, MathF.Max(0f, at.Yaw > 0f ? house.LeftGround : house.RightGround), FootHeight, house.Luck(36 + (int)at.Yaw));
        mesh.Box(Paint.Plain(house.Trim), new(0f, FootHeight, -0.05f), new(length, FootHeight + 0.07f, 0f), mesh.Near ? Sides.Front | Sides.Top | Sides.Bottom : Sides.Front);
        if (house.Mark >= 0)
        {
            // Size is at most the height less 2.4 and the top stays 0.7 down, so a square of that
            // size ends no lower than 1.7, clear of the foot. A house 9 high with a wall 8 long
            // gives min(6.8, 6.6) = 6.6, centred at 9 - 0.7 - 3.3 = 5.
            float size = MathF.Min(length - 1.2f, house.Height - 2.4f);
            if (house.View is { } view)
            {
                Below(mesh, house, view, length);
            }

            Mural.Build(mesh, house.Mark, length / 2f, house.Height - 0.7f - size / 2f, size, Out * 2f);
        }
        else
        {
            Storeys(mesh, house, length, random, isShut);
        }

        // Even with an open side, a sign and no picture, a board comes only once in four. The lamp
        // is tried only where no board hangs, since both take the middle of the wall.
        bool hasBoard = !isShut && house.Sign >= 0 && house.Mark < 0 && house.Luck(37 + (int)at.Yaw).Next(4) == 0;
        if (hasBoard)
        {
            Board(mesh, house, length);
        }
        else if (house.Luck(34 + (int)at.Yaw).Next(4) > 0)
        {
            // Over a picture it hangs high, as in a gallery.
            WallLamp.Build(mesh, length / 2f, house.Mark >= 0 ? house.Height - 0.3f : 3.1f, house.Mark >= 0 ? 0.8f : 0.55f);
        }

        if (mesh.Near)
        {
            // Built only near by, hence a Random of their own: drawing from the shared one would
            // change posters and plant with the distance.
            Pipes(mesh, house, length, house.Luck(60 + (int)at.Yaw));
        }

        AtEyeLevel(mesh, house, length, MathF.Max(0f, at.Yaw > 0f ? house.LeftGround : house.RightGround), random);
        if (house.Mark < 0)
        {
            Plant(mesh, house, length, random);
            WallThings.Build(mesh, house, length, Windows(length), MathF.Max(0f, at.Yaw > 0f ? house.LeftGround : house.RightGround), house.Luck(33 + (int)at.Yaw));
        }

        mesh.Pose = before;
    }

    /// <summary>Kitchens and bathrooms: windows with little tin roofs, washing, pipes.</summary>
    public static void BuildBack(MeshBuilder mesh, House house)
    {
        Pose before = mesh.Pose;
        mesh.Pose = before.Then(new Vector3(house.Width, 0f, house.Depth), 180f);
        Paint foot = Paint.Plaster(Color.Lerp(house.Accent, house.Wall, 0.28f));
        mesh.Quad(foot, new(0f, -house.Foot, Out), new(house.Width, -house.Foot, Out), new(house.Width, FootHeight, Out), new(0f, FootHeight, Out));
        FootPaint.Build(mesh, foot.Color, house.Width, 0f, FootHeight, house.Luck(94));
        // The back gets storeys even where house.Mark puts a picture on the ends.
        Storeys(mesh, house, house.Width, house.Luck(90), house.BackShut);
        WallThings.Build(mesh, house, house.Width, Windows(house.Width), 0f, house.Luck(92));
        if (house.Luck(93).Next(2) == 0)
        {
            WallLamp.Build(mesh, house.Width / 2f, 3.1f);
        }

        if (mesh.Near)
        {
            Pipes(mesh, house, house.Width, house.Luck(91));
        }

        mesh.Pose = before;
    }

    /// <summary>
    /// A wall that stands against gardens or a lower neighbour: its upper floors look out over them, and one sees that across the roofs.
    /// </summary>
    /// <param name="at">A pose inside the house's own, looking out from the wall: x runs along it.</param>
    public static void BuildHigh(MeshBuilder mesh, House house, Pose at, float length)
    {
        const float Wide = 0.95f, High = 1.25f, Frame = 0.09f;
        Pose before = mesh.Pose;
        mesh.Pose = before.Then(at.Origin, at.Yaw);
        Random random = house.Luck(95 + (int)at.Yaw);
        int windows = length > 8.4f ? 3 : 2;
        // Starting at 1 leaves the ground storey bare, so a house of one storey gets no windows
        // here.
        for (int floor = 1; floor < house.Floors; floor++)
        {
            float sill = house.Floor(floor) + WindowOpening.Sill;
            for (int i = 0; i < windows; i++)
            {
                float left = length * (i + 0.5f) / windows - Wide / 2f;
                if (random.Next(5) == 0)
                {
                    continue;
                }

                // The frame is one flat panel, 0.09 larger all round than the glass, which lies in
                // front of it and leaves only that border showing.
                mesh.Quad(Paint.Plain(house.Trim), new(left - Frame, sill - Frame, Out), new(left + Wide + Frame, sill - Frame, Out), new(left + Wide + Frame, sill + High + Frame, Out), new(left - Frame, sill + High + Frame, Out), 9f);
                mesh.Picture(new Paint(Paint.Glass, new Color(0.86f, 0.86f, 0.86f), 0f, random.Next(2) * 0.8f), Sheet.Window(random.Next(Sheet.Windows)), new(left, sill, Out * 2f), new(left + Wide, sill, Out * 2f), new(left + Wide, sill + High, Out * 2f), new(left, sill + High, Out * 2f), 9f);
                if (mesh.Near)
                {
                    mesh.Box(Paint.Plain(house.Trim), new(left - Frame - 0.05f, sill - Frame - 0.05f, -0.14f), new(left + Wide + Frame + 0.05f, sill - Frame + 0.03f, 0f), Sides.Front | Sides.Top | Sides.Bottom);
                }
            }
        }

        mesh.Pose = before;
    }

    /// <summary>
    /// Storeys places windows by this count and WallThings is handed the same one, so the two must
    /// keep agreeing. The limits are exclusive: 8.4 still gives two, 12 still three. A window with
    /// open shutters takes 2.05, and just above 8.4 three windows have 2.8 each.
    /// </summary>
    private static int Windows(float length) => length > 12f ? 4 : length > 8.4f ? 3 : 2;

    /// <summary>
    /// Draws for the windows are made before mesh.Near is tested, here and in FlatWindow, so an
    /// equal Random yields equal windows at either distance. A new draw made only near by would
    /// break that.
    /// </summary>
    private static void Storeys(MeshBuilder mesh, House house, float length, Random random, bool isShut)
    {
        // Every third wall was rented out long ago; the paint has outlived the shop. Offices rent out more, and higher.
        bool isOffice = house.Style == "office";
        // The floor where the advertisement begins, or -1, which no floor equals.
        int painted = house.Floors > 1 && house.Sign >= 0 && random.Next(isOffice ? 2 : 3) == 0 && !isShut ? house.Floors - 1 : -1;
        int high = isOffice && house.Floors > 2 ? 2 : 1;
        // A field two storeys high must start one lower to end at the top: an office of 4 floors
        // goes from 3 to 2 and covers floors 2 and 3. The loop then adds high - 1 to floor, so no
        // window or ledge is drawn across it.
        painted -= painted > 0 ? high - 1 : 0;
        int windows = Windows(length);
        for (int floor = 0; floor < house.Floors; floor++)
        {
            float low = house.Floor(floor), sill = low + (floor == 0 ? 1.45f : WindowOpening.Sill);
            if (floor > 0)
            {
                mesh.Box(Paint.Plain(house.Trim), new(0f, low - 0.08f, -0.1f), new(length, low + 0.07f, 0f), mesh.Near ? Sides.Front | Sides.Top | Sides.Bottom : Sides.Front);
            }

            if (floor == painted)
            {
                Advertisement(mesh, house, length, low + 0.25f, House.UpperFloor * high - 0.55f);
                floor += high - 1;
                continue;
            }

            for (int i = 0; i < windows; i++)
            {
                // Three windows on a length of 12 stand at 2.1, 6 and 9.9 instead of 2, 6 and 10;
                // four shift by 0.1, 0, -0.1 and -0.2.
                float middle = length * (i + 0.5f) / windows + (windows == 2 ? 0f : 0.1f * (1 - i));
                // One draw settles what a window carries. On the ground floor 6 and 7 leave the
                // wall blank; higher up 6 has a canopy but no shutters and 7 has neither. 1 has a
                // canopy, and 0 and 5 an air conditioner on upper floors.
                int luck = random.Next(8);
                if (floor == 0 && luck > 5)
                {
                    continue;
                }

                FlatWindow(mesh, house, middle - 0.45f, sill, random, isLived: floor == 0);
                if (floor == 0)
                {
                    // Gets its own Random, numbered by window, because it returns early unless
                    // near and would otherwise move the shared one on only there.
                    AtArmsLength(mesh, house, middle - 0.45f, sill, house.Luck(140 + i));
                }

                if (luck < 6 && !isOffice)
                {
                    Shutters(mesh, house, middle - 0.45f, sill);
                }

                if (luck is 1 or 6)
                {
                    Canopy(mesh, house, middle, sill + 1.45f);
                }

                if (floor > 0 && luck is 0 or 5)
                {
                    // Just past the open shutter, whose edge is at middle + 1.05. At the last
                    // window it goes to the left, as the wall ends on the right.
                    AirConditioner.Build(mesh, new(middle + (i == windows - 1 ? -1.95f : 1.1f), sill - 0.25f, 0f));
                }
            }

            // The draw must stay ahead of mesh.Near: the other way round, && would skip it from
            // afar and the floors above would change.
            if (floor > 0 && !isOffice && random.Next(3) == 0 && mesh.Near)
            {
                Balcony.Washing(mesh, length * 0.12f, length * 0.88f, low + 0.75f, -0.5f, house.Luck(50 + floor));
            }
        }
    }

    /// <summary>Bars, and on a deep sill what likes the sun; below it the rain has left its marks for years.</summary>
    private static void AtArmsLength(MeshBuilder mesh, House house, float left, float sill, Random random)
    {
        // Width and High repeat FlatWindow's default size and must follow it. BeforeGlass is just
        // over the 0.07 by which the frame stands out, so what is put on the sill begins clear of
        // it.
        const float Width = 0.95f, High = 1.25f, Over = 0.12f, Deep = 0.27f, BeforeGlass = 0.075f;
        if (!mesh.Near)
        {
            return;
        }

        mesh.Box(Paint.Plain(house.Trim), new(left - Over, sill - 0.06f, -Deep), new(left + Width + Over, sill, 0f), Sides.OnWall, 0.02f);
        Pose before = mesh.Pose;
        mesh.Pose = before.Then(new Vector3(0f, 0f, -BeforeGlass), 0f);
        SillThings.Build(mesh, house, left, left + Width, sill, sill + High, random);
        mesh.Pose = before;
        Paint dirt = Paint.Plaster(house.Wall * 0.84f);
        for (float x = left - Over + 0.06f; x < left + Width + Over; x += 0.16f + 0.4f * random.NextSingle())
        {
            // Streaks stop above the foot: a sill at 1.45 gives min(0.2, 0.3) = 0.2, so the lowest
            // point is 1.45 - 0.06 - 0.2 = 1.19, over the foot's 1.15.
            float wide = 0.05f + 0.07f * random.NextSingle(), down = MathF.Min(sill - FootHeight - 0.1f, 0.3f);
            mesh.Triangle(dirt, new(x, sill - 0.06f - down * (0.5f + 0.5f * random.NextSingle()), Out), new(x + wide, sill - 0.06f, Out), new(x - wide, sill - 0.06f, Out));
        }
    }

    /// <summary>A painted field with the shop's name, bleached by many summers.</summary>
    private static void Advertisement(MeshBuilder mesh, House house, float length, float low, float room)
    {
        // The name is four times as wide as high, so a quarter of the field's width bounds its
        // height too. Length 10 and room 2.5 give a field of 8.4 by 2.5 and a name 1.8 high and
        // 7.2 wide, with 0.6 free on either side and 0.52 below for the stripe.
        float wide = length * 0.84f, left = (length - wide) / 2f, high = MathF.Min(room, wide * 0.42f), name = MathF.Min(wide / 4f, high * 0.72f);
        Color ground = Color.Lerp(house.Accent, house.Wall, 0.35f);
        mesh.Quad(Paint.Plaster(ground), new(left, low, Out), new(left + wide, low, Out), new(left + wide, low + high, Out), new(left, low + high, Out), 2.4f);
        float bottom = low + high - name - 0.18f;
        float from = left + (wide - name * 4f) / 2f;
        mesh.Picture(new Paint(Paint.Surface, Color.Lerp(Neutral, house.Wall, 0.2f)), Sheet.Sign(house.Sign), new(from, bottom, Out - 0.01f), new(from + name * 4f, bottom, Out - 0.01f), new(from + name * 4f, bottom + name, Out - 0.01f), new(from, bottom + name, Out - 0.01f), 2.4f);
        if (bottom - low > 0.3f)
        {
            Paint line = Paint.Plain(Color.Lerp(house.Trim, house.Wall, 0.3f));
            float stripe = (bottom - low) * 0.22f, at = low + (bottom - low) * 0.4f;
            mesh.Quad(line, new(left + 0.25f, at, Out - 0.01f), new(left + wide - 0.25f, at, Out - 0.01f), new(left + wide - 0.25f, at + stripe, Out - 0.01f), new(left + 0.25f, at + stripe, Out - 0.01f), 9f);
        }
    }

    /// <summary>
    /// The gap of 0.09 beside the glass leaves room for FlatWindow's frame of 0.08. Width and High
    /// match that window's defaults, so one of another size would need other leaves.
    /// </summary>
    public static void Shutters(MeshBuilder mesh, House house, float left, float sill)
    {
        const float Wide = 0.46f, High = 1.25f, Width = 0.95f;
        Paint leaf = Paint.Plain(house.Accent);
        foreach (float x in (ReadOnlySpan<float>)[left - Wide - 0.09f, left + Width + 0.09f])
        {
            mesh.Picture(leaf, Sheet.Slats, new(x, sill, -0.06f), new(x + Wide, sill, -0.06f), new(x + Wide, sill + High, -0.06f), new(x, sill + High, -0.06f), 9f);
            if (mesh.Near)
            {
                mesh.Box(leaf.Shaded(0.85f), new(x, sill, -0.06f), new(x + Wide, sill + High, 0f), Sides.Left | Sides.Right | Sides.Top | Sides.Bottom);
            }
        }
    }

    /// <summary>A little tin roof that keeps the rain off a window.</summary>
    private static void Canopy(MeshBuilder mesh, House house, float middle, float at)
    {
        const float Half = 0.78f, Reach = 0.62f, Fall = 0.26f;
        Paint tin = Paint.Plain(house.Roof);
        mesh.Cloth(tin, new(middle - Half, at - Fall, -Reach), new(middle + Half, at - Fall, -Reach), new(middle + Half, at, 0f), new(middle - Half, at, 0f));
        if (mesh.Near)
        {
            mesh.Box(tin.Shaded(0.8f), new(middle - Half, at - Fall - 0.06f, -Reach), new(middle + Half, at - Fall, -Reach + 0.03f), Sides.All);
        }
    }

    private static void Pipes(MeshBuilder mesh, House house, float length, Random random)
    {
        // The pipe takes one corner and the meter the other: 0.35 sends the meter to length -
        // 0.29, length - 0.35 sends it to 0.29. The test at > 1 tells the corners apart on walls
        // longer than 1.35.
        float at = random.Next(2) == 0 ? 0.35f : length - 0.35f;
        mesh.Tube(Paint.Plain(house.Trim * 0.85f), new(at, -0.1f, -0.08f), new(at, house.Height - 0.1f, -0.08f), 0.05f, 0.05f, 6);

        // Right at the corner, where no shutter folds back.
        float meter = at > 1f ? 0.29f : length - 0.29f;
        Paint steel = Paint.Plain("9AA09C");
        mesh.Tube(steel, new(meter, 1.9f, -0.04f), new(meter, house.Height - 0.5f, -0.04f), 0.022f, 0.022f, 4);
        mesh.Box(steel, new(meter - 0.2f, 1.35f, -0.16f), new(meter + 0.2f, 1.9f, 0f), Sides.OnWall, 0.02f);
        mesh.Disc(Paint.Plain("E9EEE8"), new(meter, 1.7f, -0.165f), -Vector3.UnitZ, 0.1f, 10);
    }

    private static void AtEyeLevel(MeshBuilder mesh, House house, float length, float ground, Random random)
    {
        // 0 and 1 paste posters, 2 and 4 set out pots, 3 leaves the wall alone. From afar there
        // are no pots: 2 falls through to the posters and 4 gives nothing.
        int luck = random.Next(5);
        if (luck is 2 or 4 && !mesh.Far)
        {
            // Where the sun comes round the corner somebody has his garden.
            for (float at = length * 0.16f; at < length * (luck == 2 ? 0.42f : 0.6f); at += 0.4f + 0.25f * random.NextSingle())
            {
                FlowerPot.Stand(mesh, new(at, ground, -0.18f), 0.55f + 0.45f * random.NextSingle(), random);
            }
        }
        else if (luck < 3)
        {
            // Concerts, ice cream, lost cats: pasted one over the other.
            float wide = 0.56f * (2 + random.Next(3)), left = length * (0.25f + 0.25f * random.NextSingle()), low = ground + 0.62f + 0.2f * random.NextSingle(), from = random.Next(4) * 0.143f + 0.004f;
            // A width of 0.56 goes with 0.1415 of the sheet, so 2 to 4 such pieces show. The
            // furthest case starts at 0.433 and ends at 0.433 + 0.566 = 0.999, still inside the
            // sheet.
            mesh.Picture(new Paint(Paint.Surface, Neutral), Sheet.Posters, new(left, low, -0.07f), new(left + wide, low, -0.07f), new(left + wide, low + 0.7f, -0.07f), new(left, low + 0.7f, -0.07f), 9f, from, from + wide / 0.56f * 0.1415f);
        }
    }

    /// <summary>The country over which a mark hangs like the sun: three ranges in the neighbours' colours, thinned with the wall's.</summary>
    private static void Below(MeshBuilder mesh, House house, Garden view, float length)
    {
        const float Painted = 0.58f, Range = 0.14f, Swing = 0.045f, Thinned = 0.24f, Front = -0.012f;
        float high = house.Height - FootHeight, low = FootHeight + 0.07f;
        // A higher range number lies lower: without swing, range 0 rises 58% of high above low,
        // range 1 44% and range 2 30%. Front keeps the view behind the foot at -0.02 and the mark
        // at -0.04.
        WallView.Build(mesh, view with { Ranges = [.. view.Ranges.Select(color => Color.Lerp(color, house.Wall, Thinned))] }, length, house.Seed % 40, Front, _ => low,
            (range, _, swing) => low + high * (Painted - Range * range + Swing * swing));
    }

    /// <summary>The shop's name for whoever comes round the corner, clear of windows, ledges and the eave.</summary>
    private static void Board(MeshBuilder mesh, House house, float length)
    {
        const float Lowest = 2.82f, BelowLedge = 0.14f, Most = 0.95f, Out = 0.3f;
        // A ground floor of 3.6 leaves 3.6 - 0.14 - 2.82 = 0.64 for the height and so 2.56 for the
        // width. GroundFloor has to exceed 2.96 for the board to have any height.
        float high = MathF.Min(Most, House.GroundFloor - BelowLedge - Lowest), wide = high * 4f, middle = length / 2f;
        SignBoard.Build(mesh, house.Sign, house.Accent, middle - wide / 2f, middle + wide / 2f, Lowest, Lowest + high, 0f, Out, 0.5f);
    }

    /// <summary>A climbing plant in the corner that nobody has the heart to cut.</summary>
    private static void Plant(MeshBuilder mesh, House house, float length, Random random)
    {
        bool onLeft = random.Next(2) == 0;
        // Lies between 2.2 and the house's height less 1.2; below a height of 3.4 the Max holds it
        // at 2.2.
        float high = 2.2f + random.NextSingle() * MathF.Max(0f, house.Height - 3.4f);
        Color green = Color.Lerp(Color.Parse("5C8F42"), Color.Parse("86AE4E"), random.NextSingle());
        if (random.Next(5) <= 1)
        {
            Foliage.Climb(mesh, onLeft ? 0.85f : length - 0.85f, high, green, Color.Parse(random.Next(2) == 0 ? "E0608F" : "F2B92E"), house.Luck(70));
        }
    }

    /// <summary>A window on a closed wall: frame and sill stand out, so that the wall needs no hole.</summary>
    public static void FlatWindow(MeshBuilder mesh, House house, float left, float sill, Random random, float width = 0.95f, float height = 1.25f, bool isLived = false)
    {
        float glow = random.NextSingle() < 0.4f ? 0f : 0.6f + 0.4f * random.NextSingle();
        var glass = new Paint(Paint.Glass, new Color(0.86f, 0.86f, 0.86f), 0f, glow);
        int cell = random.Next(Sheet.Windows);
        // With isLived the remainder folds the drawn cell onto the curtained ones: 6 % 4 = 2 picks
        // cell 3.
        mesh.Picture(glass, Sheet.Window(isLived ? s_curtained[cell % s_curtained.Length] : cell), new(left, sill, -0.025f), new(left + width, sill, -0.025f), new(left + width, sill + height, -0.025f), new(left, sill + height, -0.025f), 9f);
        if (!mesh.Near)
        {
            return;
        }

        Paint frame = Paint.Plain(house.Trim);
        mesh.Box(frame, new(left - 0.08f, sill, -0.07f), new(left, sill + height, 0f), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(frame, new(left + width, sill, -0.07f), new(left + width + 0.08f, sill + height, 0f), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(frame, new(left - 0.08f, sill + height, -0.07f), new(left + width + 0.08f, sill + height + 0.08f, 0f), Sides.OnWall);
        mesh.Box(frame, new(left - 0.13f, sill - 0.08f, -0.15f), new(left + width + 0.13f, sill, 0f), Sides.OnWall, 0.02f);
        mesh.Box(frame, new(left + width / 2f - 0.025f, sill, -0.05f), new(left + width / 2f + 0.025f, sill + height, -0.02f), Sides.Front | Sides.Left | Sides.Right);
    }
}
