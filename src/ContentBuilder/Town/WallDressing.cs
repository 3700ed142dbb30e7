/*
 * Chooses one thing to hang on a free piece of wall and builds it into several meshes, some near
 * and detailed, some for a distance. Build draws one seed and gives each mesh a fresh Random with
 * it, so Hang makes the same choice in the same place each time. This holds only while near and
 * far draw the same random numbers up to the last one that decides a shape or place shared by
 * both; draws for near detail alone come after that. Each builder returns the width and height it
 * takes up, which Build hands back to its caller.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>What <see cref="BareWalls"/> puts on a wall. Everything is flat or small, so that nobody walks into it.</summary>
/// <param name="mesh">With its pose in the lower left corner of the free room.</param>
/// <param name="room">Its width and height.</param>
/// <param name="above">How high that corner lies over the ground.</param>
/// <param name="wall">The colour around it.</param>
/// <param name="neighbours">What people around here build and paint.</param>
public sealed class WallDressing(MeshBuilder mesh, Vector2 room, float above, Color wall, Garden neighbours, Random random)
{
    /// <summary>
    /// The wall lies at z 0 and the street at negative z. Over lies before Out, so a picture on its
    /// ground doesn't flicker.
    /// </summary>
    private const float Out = -0.02f, Over = -0.03f;

    /// <summary>So much between two windows may well stay as it is.</summary>
    private const float Narrow = 2.6f;

    /// <summary>What a garden wall has between its painted foot and its tiles.</summary>
    private const float LowestRoom = 0.8f;

    /// <summary>Plaster comes off where rain splashes.</summary>
    private const float AtFoot = 0.5f;

    /// <summary>
    /// A grey without a tint, so that pictures keep their own colours and are only dimmed.
    /// </summary>
    private static readonly Color Neutral = new(0.75f, 0.75f, 0.75f);
    private static readonly Paint Steel = Paint.Plain("8F9694"), Dark = Paint.Plain("3E3C42");

    /// <summary>What can hang there; the ones that fill most come first.</summary>
    private enum Kind
    {
        View,
        Plant,
        Washing,
        Advertisement,
        Bricks,
        Posters,
        Vents,
        Meters,
        Cooler,
        Window,
        Shelf,
        Nothing,
    }

    /// <summary>Fills a free room at every distance from which it is seen.</summary>
    /// <param name="shop">The sign, the goods and the colour of whoever advertises; nothing on a wall that is kept neat.</param>
    /// <param name="before">So many things hang on the same wall already.</param>
    /// <returns>How much of the room is taken.</returns>
    public static Vector2 Build(ReadOnlySpan<MeshBuilder> meshes, Pose pose, Vector2 room, float above, Color wall, (int Sign, int Goods, Color Ground)? shop, Garden neighbours, Random random, int before)
    {
        // Takes just one number from the caller's random, whatever is hung, so a change to one
        // builder doesn't shift the caller's later draws.
        int seed = random.Next();
        // Without meshes the whole room counts as taken.
        Vector2 used = room;
        foreach (MeshBuilder mesh in meshes)
        {
            (Pose pose0, float ground) = (mesh.Pose, mesh.Ground);
            (mesh.Pose, mesh.Ground) = (pose, pose.Origin.Y - above);
            // A new one for each mesh: sharing one would give the far mesh another thing than the
            // near one.
            var luck = new Random(seed);
            used = new WallDressing(mesh, room, above, wall, neighbours, luck).Hang(shop, before);
            (mesh.Pose, mesh.Ground) = (pose0, ground);
        }

        return used;
    }

    private Vector2 Hang((int Sign, int Goods, Color Ground)? shop, int before)
    {
        // The lots below add up to 37 at most, so 48 places are enough. Whoever adds a kind or
        // raises its lots has to count again, since Offer throws when the span is full.
        Span<Kind> fitting = stackalloc Kind[48];
        int count = 0;
        float top = above + room.Y;
        // The room must reach from below 0.75 to above 1.35 over the ground, where people can read
        // or reach things.
        bool isAtHand = above < 0.75f && top > 1.35f;
        // The number at the end is how many lots a kind gets. For a shop with a sign, nothing hung
        // before, above 0 and a room 4 wide and 3 high, there are 5 for the advertisement, 9 for
        // the view, 4 for the plant, 1 for bricks, 3 for posters and 2 each for vents, meters and
        // window: 28 lots, so a view comes up 9 times in 28.
        Offer(fitting, ref count, Kind.Advertisement, shop is { Sign: >= 0 } && room is { X: > 2.3f, Y: > LowestRoom } ? before == 0 ? 5 : 2 : 0);
        Offer(fitting, ref count, Kind.View, shop != null && before == 0 && above < 1.5f && room is { X: > 3f, Y: > 1.7f } ? 9 : 0);
        // A plant is likelier on a shop's wall while that is still empty; otherwise it gets a
        // single lot.
        Offer(fitting, ref count, Kind.Plant, above < AtFoot && room is { X: > 1.6f, Y: > 2f } ? before > 0 || shop == null ? 1 : 4 : 0);
        Offer(fitting, ref count, Kind.Washing, shop != null && top > 3.1f && above < 2.6f && room is { X: > 2.2f, Y: > 1.4f } ? 4 : 0);
        Offer(fitting, ref count, Kind.Shelf, isAtHand && top > 2f && room.X < 4f ? 2 : 0);
        Offer(fitting, ref count, Kind.Bricks, shop != null && above < AtFoot && room is { X: > 2f, Y: > LowestRoom } ? 1 : 0);
        Offer(fitting, ref count, Kind.Posters, isAtHand ? 3 : 0);
        Offer(fitting, ref count, Kind.Vents, top > 2.5f ? 2 : 0);
        Offer(fitting, ref count, Kind.Meters, above < 1.2f && top > 2.2f ? 2 : 0);
        Offer(fitting, ref count, Kind.Cooler, top > 3.3f && room.Y > 1.2f ? 2 : 0);
        Offer(fitting, ref count, Kind.Window, top > 2.9f && room.Y > 1.9f ? 2 : 0);
        // Makes sure that there is a lot to draw. With a count of 0 the draw would still give
        // index 0 and read a place that nobody has filled.
        Offer(fitting, ref count, Kind.Nothing, count == 0 ? 1 : 0);
        Offer(fitting, ref count, Kind.Nothing, room.X < Narrow ? 1 : 0);
        Kind kind = fitting[random.Next(count)];
        float middle = room.X / 2f;
        // An advertisement would be crossed by the ledge. The ledge draws from the same luck as
        // what comes after it, so it must do so equally for near and far.
        if (kind != Kind.Advertisement && room is { X: > 3.4f, Y: > 3.3f })
        {
            Ledge();
        }

        switch (kind)
        {
            case Kind.Nothing:
                // The whole room counts as taken although it stays bare.
                return room;
            case Kind.Advertisement:
                // The advertisement gets lots only when there is a shop with a sign, so the value
                // is there.
                return Advertisement(shop!.Value.Sign, shop.Value.Goods, shop.Value.Ground);
            case Kind.View:
                return View();
            case Kind.Plant:
                return Plant();
            case Kind.Washing:
                return Washing();
            case Kind.Shelf:
                // From afar the shelf is left out, but its width is returned all the same.
                if (mesh.Near)
                {
                    // Heights over the ground become heights in the room by taking off above, here
                    // and in the other builders.
                    WallThings.Shelf(mesh, middle, 1.35f - above, random);
                }

                return new Vector2(1.6f, room.Y);
            case Kind.Posters:
                // With a shop's sign at hand the sheets advertise that shop; otherwise they are
                // the common posters.
                return shop is { Sign: >= 0 } known ? Notices(known.Sign, known.Goods, known.Ground) : Posters(middle);
            case Kind.Vents:
                // This is the upper edge: at least 2.1 over the ground or at six tenths of the
                // room, whichever is higher, but 0.3 below the room's top. With above 0 and a room
                // 3 high, that is 2.1.
                return Vents(middle, MathF.Min(room.Y - 0.3f, MathF.Max(2.1f, above + room.Y * 0.6f) - above));
            case Kind.Meters:
                return Meters(middle);
            case Kind.Cooler:
                // At least 2.5 over the ground, clear of heads. It is only offered where the
                // room's top lies above 3.3, so 0.8 remains over this height.
                float at = MathF.Max(room.Y * 0.45f, 2.5f - above);
                AirConditioner.Build(mesh, new(middle - 0.41f, at, 0f));
                Stain(middle - 0.2f, at - 0.05f, 0.9f + random.NextSingle(), 0.16f);
                return new Vector2(1.4f, room.Y);
            case Kind.Window:
                return Window(middle);
            default:
                // Bricks have no case of their own, so a new kind without one would turn into
                // bricks as well.
                return Bricks(middle);
        }
    }

    /// <summary>
    /// Writes the kind as many times as it has lots. One even draw over all entries then weighs the
    /// kinds, and zero lots leave a kind out.
    /// </summary>
    private static void Offer(Span<Kind> kinds, ref int count, Kind kind, int lots)
    {
        for (int i = 0; i < lots; i++)
        {
            kinds[count++] = kind;
        }
    }

    /// <summary>A painted field with a shop's name and what it sells, bleached by many summers.</summary>
    private Vector2 Advertisement(int sign, int goods, Color color)
    {
        const float Frame = 0.07f;
        // A sign is four times as wide as high, and 0.4 of the width is margin. The last bound
        // keeps the name at least 0.3 lower than the room. In a room 4 by 3 with a random 0.5, the
        // width is the least of 3.8, 4.6 and 11.2, so the name is 0.85 high and the field 1.15.
        float wide = MathF.Min(MathF.Min(room.X - 0.2f, 3.4f + 2.4f * random.NextSingle()), (room.Y - 0.3f) * 4f + 0.4f), name = (wide - 0.4f) / 4f, high = name + 0.3f;
        // The goods go below the name only if their strip fits with some air. In that example 1.15
        // + 0.595 + 0.2 is less than 3, and the field grows to 1.865.
        bool hasGoods = room.Y > high + name * 0.7f + 0.2f;
        if (hasGoods)
        {
            high += name * 0.7f + 0.12f;
        }

        // Leaves 0.04 free above and below, which the next step relies on. A field of 0.9 in a
        // room just as high shrinks to 0.82.
        high = MathF.Min(high, room.Y - 0.08f);
        name = MathF.Min(name, high - 0.16f);
        // The field starts 0.9 over the ground or in the middle of the room, whichever is higher.
        // The inner minimum pulls it down when it would pass the top, and the outer maximum keeps
        // it off the lower edge.
        float left = (room.X - wide) / 2f, low = MathF.Max(0.04f, MathF.Min(room.Y - high - 0.04f, MathF.Max(0.9f - above, (room.Y - high) * 0.5f))), right = left + wide, top = low + high;
        Color ground = Color.Lerp(color, wall, 0.22f), line = Color.Lerp(Color.Parse("F6EEDC"), wall, 0.2f);
        Field(Paint.Plaster(line), left, right, low, top, Out, 2.4f);
        // Smaller than the field behind it by Frame on each side, so the pale one remains visible
        // as a painted line.
        Field(Paint.Plaster(ground), left + Frame, right - Frame, low + Frame, top - Frame, Over, 2.4f);
        if (mesh.Near)
        {
            // A board's rim throws a shadow, which keeps a large field from looking printed on the house.
            const float Rim = 0.05f, Deep = -0.07f;
            Paint wood = Paint.Plain(ground * 0.62f);
            mesh.Box(wood, new(left - Rim, top, Deep), new(right + Rim, top + Rim, 0f), Sides.OnWall);
            mesh.Box(wood, new(left - Rim, low - Rim, Deep), new(right + Rim, low, 0f), Sides.OnWall);
            mesh.Box(wood, new(left - Rim, low, Deep), new(left, top, 0f), Sides.Front | Sides.Left | Sides.Right);
            mesh.Box(wood, new(right, low, Deep), new(right + Rim, top, 0f), Sides.Front | Sides.Left | Sides.Right);
        }

        Paint faded = new(Paint.Surface, Color.Lerp(Neutral, wall * 0.8f, 0.2f));
        float middle = room.X / 2f;
        // One more step forward than Over, because the coloured ground already lies there.
        Picture(faded, Sheet.Sign(sign), middle - name * 2f, middle + name * 2f, top - 0.14f - name, top - 0.14f, Over - 0.01f);
        if (hasGoods)
        {
            float strip = MathF.Min(name * 0.7f, high - name - 0.3f);
            // Negative goods mean mixed packets, numbered from -1 down as Trade.AnyStrip gives
            // them, so that 0 remains the first painted goods.
            Picture(faded, goods < 0 ? Sheet.Packets(-goods) : Sheet.Goods(goods), middle - strip * 2f, middle + strip * 2f, low + 0.12f, low + 0.12f + strip, Over - 0.01f);
        }

        // Only the width varies between the builders; the height returned is the room's, so
        // nothing is planned above or below.
        return new Vector2(wide, room.Y);
    }

    /// <summary>Hills or towers rise from the ground, and sink to it again at both ends; a sun stands over them.</summary>
    private Vector2 View()
    {
        const float Most = 2.6f;
        // The sun stands between 30 and 70 percent of the width, and its upper edge touches the
        // height of the picture.
        float high = MathF.Min(room.Y - 0.15f, Most), passed = 40f * random.NextSingle(), sun = room.X * (0.3f + 0.4f * random.NextSingle()), size = high * 0.3f;
        // It lies at Out while the view is given Over, so that the hills hide its lower part.
        mesh.Disc(Paint.Plain(Color.Parse("F0BE5A")), new(sun, high - size, Out), -Vector3.UnitZ, size, mesh.Near ? 22 : 12);
        WallView.Build(mesh, neighbours, room.X, passed, Over, _ => 0f, (range, at, swing) =>
        {
            // Grows from 0 at either end of the wall to 1 further in. A higher range takes longer
            // to get there: 0.5 for range 0, 0.75 for range 1.
            float end = MathF.Min(1f, MathF.Min(at, room.X - at) / (0.5f + 0.25f * range));
            // The root makes a quarter circle of it: halfway up the slope, end 0.5 gives 0.87 of
            // the full height. The maximum with 0 keeps the root from becoming NaN when a point
            // lies outside the room and end is negative.
            return high * (0.78f - 0.2f * range + 0.13f * swing) * MathF.Sqrt(MathF.Max(0f, end * (2f - end)));
        });
        return room;
    }

    /// <summary>It has found a crack, and since then nobody has seen that corner of the house.</summary>
    private Vector2 Plant()
    {
        const float Each = 1.1f;
        // One plant for each 2.2 of width, at least one and at most three. In a room 5 wide there
        // are two, which take 2.2, and the group starts anywhere in the remaining 2.8.
        int count = Math.Clamp((int)(room.X / 2.2f), 1, 3);
        float left = (room.X - count * Each) * random.NextSingle();
        Color green = Color.Lerp(Color.Parse("5C8F42"), Color.Parse("86AE4E"), random.NextSingle()), blossom = Color.Parse(random.Next(3) switch { 0 => "E0457F", 1 => "F2B92E", _ => "F08A3C" });
        for (int i = 0; i < count; i++)
        {
            float high = MathF.Min(room.Y - 0.2f, 4.2f) * (0.5f + 0.5f * random.NextSingle());
            // Each plant gets a Random of its own. However many numbers Climb uses at one
            // distance, the next plant still starts from the same luck in each mesh.
            Foliage.Climb(mesh, left + (i + 0.5f) * Each, high, green, blossom, new Random(random.Next()));
        }

        return new Vector2(count * Each + 0.6f, room.Y);
    }

    /// <summary>What a family wore yesterday hangs over the heads of whoever passes.</summary>
    private Vector2 Washing()
    {
        const float Reach = 0.4f;
        // The line hangs at least 3 over the ground. Washing is only offered where the room's top
        // lies above 3.1, so that height is still inside the room.
        float wide = MathF.Min(room.X - 0.3f, 3.6f), left = (room.X - wide) / 2f, high = MathF.Max(3f - above, room.Y * 0.55f);
        foreach (float x in (ReadOnlySpan<float>)[left, left + wide])
        {
            mesh.Box(Dark, new(x - 0.02f, high - 0.02f, -Reach - 0.04f), new(x + 0.02f, high + 0.02f, 0f), mesh.Near ? Sides.OnWall : Sides.Front);
        }

        Balcony.Washing(mesh, left, left + wide, high, -Reach, random);
        return new Vector2(wide, room.Y);
    }

    /// <summary>Shops paste up what they have got in: each sheet has the thing itself and the shop's name.</summary>
    private Vector2 Notices(int sign, int goods, Color color)
    {
        const float Wide = 0.62f, High = 0.8f, Gap = 0.07f, Rim = 0.03f;
        // As many sheets as fit, but no more than a drawn limit of one to three; a narrow room
        // still gets one.
        int count = Math.Clamp((int)((room.X - 0.2f) / (Wide + Gap)), 1, 1 + random.Next(3));
        // The lower edge aims at 0.95 over the ground. In a low room it sinks, with 0.1 kept free
        // at the top because each sheet may be shifted up by that much.
        float low = MathF.Max(0.05f, MathF.Min(0.95f - above, room.Y - High - 0.1f)), left = (room.X - count * (Wide + Gap)) / 2f;
        SheetCell strip = goods < 0 ? Sheet.Packets(-goods) : Sheet.Goods(goods);
        for (int i = 0; i < count; i++)
        {
            // A quarter of the strip is shown, starting between 0.04 and 0.66, so it ends at 0.91
            // at the latest. As strips are four times as wide as high, a quarter is about square,
            // like its place on the sheet. The name keeps its proportion too: 0.56 / 4 = 0.14.
            float x = left + i * (Wide + Gap), y = low + 0.1f * random.NextSingle(), from = 0.04f + 0.62f * random.NextSingle(), name = (Wide - Rim * 2f) / 4f;
            Field(Paint.Plain(i % 2 == 0 ? Color.Parse("F4ECDC") : color), x, x + Wide, y, y + High, Out, 9f);
            Picture(new Paint(Paint.Surface, Neutral), strip, x + Rim, x + Wide - Rim, y + name + Rim * 2f, y + High - Rim, Over, from, from + 0.25f);
            Picture(new Paint(Paint.Surface, Neutral), Sheet.Sign(sign), x + Rim, x + Wide - Rim, y + Rim, y + Rim + name, Over);
        }

        return new Vector2(count * (Wide + Gap) + 0.4f, room.Y);
    }

    /// <summary>The plaster has come off, and the bricks show.</summary>
    private Vector2 Bricks(float middle)
    {
        const float Long = 0.34f, High = 0.15f, Joint = 0.022f;
        const int Corners = 11;
        float wide = 0.9f + 0.9f * random.NextSingle();
        // Half the width and height of the patch. The limit of 0.45 leaves a tenth of the room
        // free even when the patch is as large as it may be.
        Vector2 half = new(MathF.Min(room.X * 0.45f, wide), MathF.Min(room.Y * 0.45f, wide * (0.35f + 0.6f * random.NextSingle())));
        // Sideways it moves by up to 0.4 of the free width either way; upwards only by 0.15 of the
        // free height, so it stays near the foot.
        Vector2 center = new(middle + (room.X - 2f * half.X) * 0.8f * (random.NextSingle() - 0.5f), half.Y + (room.Y - 2f * half.Y) * 0.15f * random.NextSingle());
        Span<float> reach = stackalloc float[Corners];
        float phase = random.NextSingle() * MathF.Tau;
        for (int i = 0; i < Corners; i++)
        {
            // Bays and capes rather than points, and a little crumbling.
            float turn = i * MathF.Tau / Corners;
            // How far each corner reaches, as a part of half: never above 0.8 + 0.13 + 0.07 = 1,
            // so the patch keeps within its bounds, and never below 0.5.
            reach[i] = 0.8f + 0.13f * MathF.Sin(2f * turn + phase) + 0.07f * MathF.Sin(5f * turn + 2f * phase) - 0.1f * random.NextSingle();
        }

        if (mesh.Near)
        {
            // A slightly larger patch, lighter than the wall and just behind the next one, remains
            // visible as the broken edge of the plaster.
            Shape(Paint.Plaster(wall * 1.12f), center, half * 1.1f, reach, Out + 0.004f);
        }

        // Near, this is the mortar between the bricks laid on it; from afar no bricks follow, so
        // it has a brick's colour itself.
        Shape(Paint.Plain(mesh.Near ? "9C8A78" : "AE7058"), center, half, reach, Out);
        if (mesh.Near)
        {
            ReadOnlySpan<string> colors = ["B5694A", "A85A3E", "C27A58", "9E5540"];
            // One more than fits on each side of the centre, so the grid reaches past the edge,
            // and the test below leaves out what is too far. A half height of 0.5 gives rows from
            // -4 to 4.
            int rows = (int)(half.Y / High) + 1, columns = (int)(half.X / Long) + 1;
            for (int row = -rows; row <= rows; row++)
            {
                for (int column = -columns; column <= columns; column++)
                {
                    // Odd rows are shifted by half a brick. The bit test works for negative rows
                    // too, where a remainder would give -1.
                    float x = (column + (row & 1) * 0.5f) * Long, y = row * High;
                    Paint brick = Paint.Plain(Color.Parse(colors[random.Next(colors.Length)]));
                    // Only whole bricks are laid: all four corners must lie inside the patch.
                    if (Inside(x, y, reach) && Inside(x + Long - Joint, y, reach) && Inside(x, y + High - Joint, reach) && Inside(x + Long - Joint, y + High - Joint, reach))
                    {
                        Field(brick, center.X + x, center.X + x + Long - Joint, center.Y + y, center.Y + y + High - Joint, Over, 9f);
                    }
                }
            }
        }

        // Starts at the lower right of the patch and is no longer than the way down to the room's
        // lower edge.
        Stain(center.X + half.X * 0.3f, center.Y - half.Y * 0.8f, MathF.Min(0.9f, center.Y - half.Y * 0.8f), 0.12f);
        return new Vector2(half.X * 2f + 0.8f, room.Y);

        // Takes a point relative to the centre, finds the two corners between which its direction
        // falls, and compares its distance with a reach blended from both. A turn of -0.5 lies
        // between corners 10 and 0, since adding Corners before the remainder keeps the index
        // positive. The patch's straight edge dips to about 0.96 of the reach between two equal
        // corners, so 0.95 keeps bricks behind it.
        bool Inside(float x, float y, ReadOnlySpan<float> reach)
        {
            Vector2 p = new(x / half.X, y / half.Y);
            float turn = MathF.Atan2(p.Y, p.X) / MathF.Tau * Corners, part = turn - MathF.Floor(turn);
            int from = ((int)MathF.Floor(turn) + Corners) % Corners;
            return p.Length() < 0.95f * float.Lerp(reach[from], reach[(from + 1) % Corners], part);
        }
    }

    /// <summary>Concerts, ice cream, lost cats.</summary>
    private Vector2 Posters(float middle)
    {
        const float One = 0.56f, High = 0.7f;
        int count = Math.Clamp((int)((room.X - 0.2f) / One), 1, 2 + random.Next(4));
        // The posters stand side by side on one strip, about 0.143 apart, and a run of neighbours
        // is cut from it. The more are shown, the fewer starts remain: five may begin at place 0,
        // 1 or 2, and from place 2 they run from 0.29 to 0.9975.
        float wide = One * count, left = middle - wide / 2f, low = MathF.Max(0.05f, MathF.Min(0.95f - above, room.Y - High)), from = random.Next(8 - count) * 0.143f + 0.004f;
        // One picture holds the whole run, and its top is cut at the room's edge if the room is
        // too low.
        Picture(new Paint(Paint.Surface, Neutral), Sheet.Posters, left, left + wide, low, MathF.Min(low + High, room.Y), Out, from, from + count * 0.1415f);
        return new Vector2(wide + 0.4f, room.Y);
    }

    /// <summary>Pierced blocks that let the air in and the sun out.</summary>
    private Vector2 Vents(float middle, float at)
    {
        const float One = 0.36f;
        int count = Math.Clamp((int)((room.X - 0.3f) / One), 2, 3 + random.Next(4)), rows = room.Y > 2.4f ? 2 : 1;
        float left = middle - count * One / 2f, right = left + count * One, low = MathF.Max(0.1f, at - rows * One);
        // The dark behind the blocks. From afar the pale slats are missing, so the field itself is
        // lighter.
        Field(Paint.Plain(wall * (mesh.Near ? 0.45f : 0.75f)), left, right, low, low + rows * One, Out, 9f);
        // Leaving early skips the draws of the stains, which is harmless because nothing is hung
        // after them.
        if (!mesh.Near)
        {
            return new Vector2(count * One + 0.5f, room.Y);
        }

        Paint stone = Paint.Plain(Color.Lerp(Color.Parse("F4ECDC"), wall, 0.35f));
        for (int i = 0; i < rows * 3; i++)
        {
            // Slats that lean outwards keep the rain out.
            float y = low + (i + 0.12f) * One / 3f;
            // The lower edge stands 0.08 before the wall and the upper one only 0.02.
            mesh.Quad(stone, new(left, y, -0.08f), new(right, y, -0.08f), new(right, y + 0.075f, Out), new(left, y + 0.075f, Out), 9f);
        }

        // One more upright than there are blocks, to close both ends. They lie a little before the
        // slats and cover their joints.
        for (int i = 0; i <= count; i++)
        {
            float x = left + i * One;
            Field(stone, x - 0.035f, x + 0.035f, low - 0.04f, low + rows * One + 0.04f, -0.085f, 9f);
        }

        Stain(left + One * 0.5f, low - 0.05f, MathF.Min(0.8f, low), 0.14f);
        Stain(right - One * 0.7f, low - 0.05f, MathF.Min(0.5f, low), 0.1f);
        return new Vector2(count * One + 0.5f, room.Y);
    }

    /// <summary>Each family has its own meter, and the cables go wherever there was room.</summary>
    private Vector2 Meters(float middle)
    {
        int count = 1 + random.Next(3);
        // The boxes hang 1.35 over the ground and end at 1.85. Meters are only offered below a top
        // of more than 2.2, so there is space for the cables above them.
        float low = MathF.Max(0.1f, 1.35f - above), top = room.Y - 0.05f;
        for (int i = 0; i < count; i++)
        {
            // Spreads the meters evenly about the middle: two stand at -0.26 and 0.26, three at
            // -0.52, 0 and 0.52.
            float x = middle + (i - (count - 1) / 2f) * 0.52f;
            mesh.Box(Steel, new(x - 0.18f, low, -0.15f), new(x + 0.18f, low + 0.5f, 0f), Sides.OnWall, 0.02f);
            if (mesh.Near)
            {
                mesh.Disc(Paint.Plain("E9EEE8"), new(x, low + 0.32f, -0.155f), -Vector3.UnitZ, 0.09f, 9);
                mesh.Tube(Dark, new(x, low + 0.5f, -0.04f), new(x, top, -0.04f), 0.018f, 0.018f, 4);
            }
        }

        if (mesh.Near && room.X > 2f)
        {
            // The pipe runs to one end of the room and down there. This draw is for near meshes
            // alone, and nothing comes after it that a far mesh would miss.
            float end = random.Next(2) == 0 ? 0.05f : room.X - 0.05f;
            mesh.Tube(Steel, new(middle, top - 0.3f, -0.05f), new(end, top - 0.3f, -0.05f), 0.03f, 0.03f, 5);
            mesh.Tube(Steel, new(end, top - 0.3f, -0.05f), new(end, 0.02f, -0.05f), 0.03f, 0.03f, 5);
        }

        return new Vector2(count * 0.52f + 0.8f, room.Y);
    }

    /// <summary>A bathroom's window behind bars, with a little roof.</summary>
    private Vector2 Window(float middle)
    {
        const float Half = 0.45f, High = 0.95f, Frame = 0.08f;
        // The glass starts 1.75 over the ground, lower if the room ends too soon, and never below
        // 0.15, which leaves space for the sill.
        float low = MathF.Max(0.15f, MathF.Min(room.Y - High - 0.3f, 1.75f - above)), top = low + High;
        Paint frame = Paint.Plain(Color.Lerp(Color.Parse("F4ECDC"), wall, 0.15f));
        Field(frame, middle - Half - Frame, middle + Half + Frame, low - Frame, top + Frame, Out, 9f);
        Picture(new Paint(Paint.Glass, new Color(0.86f, 0.86f, 0.86f), 0f, random.Next(3) * 0.4f), Sheet.Window(random.Next(Sheet.Windows)), middle - Half, middle + Half, low, top, Over);
        mesh.Box(frame, new(middle - Half - 0.16f, low - 0.14f, -0.14f), new(middle + Half + 0.16f, low - 0.06f, 0f), Sides.OnWall, 0.02f);
        if (mesh.Near)
        {
            for (float x = middle - Half + 0.15f; x < middle + Half; x += 0.15f)
            {
                mesh.Box(Dark, new(x - 0.01f, low, -0.07f), new(x + 0.01f, top, -0.05f), Sides.Front);
            }
        }

        // Dirt runs from both ends of the sill and stops at the room's lower edge. With the glass
        // at its lowest, 0.15, only 0.01 remains, and Stain draws nothing.
        Stain(middle - Half, low - 0.14f, MathF.Min(0.7f, low - 0.14f), 0.1f);
        Stain(middle + Half, low - 0.14f, MathF.Min(1f, low - 0.14f), 0.12f);
        return new Vector2(1.6f, room.Y);
    }

    /// <summary>A course of stone that throws a shadow, where a high wall would have none.</summary>
    private void Ledge()
    {
        // In the middle of the room, or 2.6 below its top if that is higher: 2 in a room 4 high,
        // 3.4 in one 6 high.
        float at = MathF.Max(room.Y * 0.5f, room.Y - 2.6f);
        // It sticks out, so it is left away below 2.6 over the ground. The test uses only sizes
        // that are the same for each mesh, so near and far agree.
        if (above + at < 2.6f)
        {
            return;
        }

        mesh.Box(Paint.Plain(Color.Lerp(wall, Color.Parse("F4ECDC"), 0.45f)), new(-0.1f, at, -0.1f), new(room.X + 0.1f, at + 0.12f, 0f), mesh.Near ? Sides.Front | Sides.Top | Sides.Bottom : Sides.Front);
        // The gaps are drawn from afar as well, where Stain paints nothing, to keep the luck in
        // step for what is hung next.
        for (float x = 0.3f; x < room.X; x += 0.7f + 1.3f * random.NextSingle())
        {
            Stain(x, at, 0.35f + 0.9f * random.NextSingle(), 0.07f + 0.1f * random.NextSingle());
        }
    }

    /// <summary>Where rain has run down for years: wide above, and a point below.</summary>
    private void Stain(float x, float top, float length, float width)
    {
        // From afar it isn't there, but whatever is hung up after it has the same luck.
        float lean = (random.NextSingle() - 0.5f) * width * 0.5f;
        // Very short stains are dropped too, which also covers a length of zero or less where a
        // thing hangs low in its room.
        if (!mesh.Near || length < 0.15f)
        {
            return;
        }

        Paint dirt = Paint.Plaster(wall * 0.86f);
        mesh.Triangle(dirt, new(x + lean, top - length, Out), new(x + width / 2f, top, Out), new(x - width / 2f, top, Out));
    }

    private void Field(Paint paint, float left, float right, float low, float high, float z, float step) =>
        mesh.Quad(paint, new(left, low, z), new(right, low, z), new(right, high, z), new(left, high, z), step);

    /// <summary>
    /// The last two choose which part of the cell's width is shown, from 0 to 1; without them it is
    /// the whole.
    /// </summary>
    private void Picture(Paint paint, SheetCell cell, float left, float right, float low, float high, float z, float from = 0f, float to = 1f) =>
        mesh.Picture(paint, cell, new(left, low, z), new(right, low, z), new(right, high, z), new(left, high, z), 2.4f, from, to);

    /// <summary>A patch without a straight edge.</summary>
    private void Shape(Paint paint, Vector2 center, Vector2 half, ReadOnlySpan<float> reach, float z)
    {
        // The corners are spread evenly over the full turn, as Inside in Bricks assumes. Both have
        // to change together, or bricks would stick out of the patch.
        int corners = reach.Length;
        for (int i = 0; i < corners; i++)
        {
            // The remainder joins the last corner to the first and closes the fan around the
            // centre.
            int next = (i + 1) % corners;
            mesh.Triangle(paint, new(center, z), At(i, reach[i]), At(next, reach[next]));
        }

        Vector3 At(int i, float far)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / corners);
            // Stretching by half makes an oval of the circle, and the reach of each corner then
            // pulls it inwards.
            return new Vector3(center + new Vector2(cos, sin) * half * far, z);
        }
    }
}
