/*
 * Builds houses with a shop on the ground floor, and separately the solids that block movement
 * through them. Build hands a far house to DistantHouse; a nearer one goes through Ground, then
 * Upper for each floor above, perhaps a hanging sign, then Ends and the roof. Choices are drawn
 * from house.Luck with a number for each purpose, and some are worked out again elsewhere, so
 * those numbers and the order of draws matter. Stop and Ground both take the shop's opening from
 * Pillar and Lintel and must stay in step. The street lies at negative z, the rooms at positive z.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Things;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>The town's commonest building: a shop below, one or two floors to live in above.</summary>
public static class ShopHouse
{
    /// <summary>Width of the pillars on both sides of the opening.</summary>
    public const float Pillar = 0.28f;

    private const float Lintel = 2.62f, Proud = 0.08f;

    public static void Build(MeshBuilder mesh, House house)
    {
        Paint wall = Paint.Plaster(house.Wall);
        if (mesh.Far)
        {
            DistantHouse.Build(mesh, house);
            Roofs.Build(mesh, house);
            return;
        }

        Ground(mesh, house, wall);
        for (int floor = 1; floor < house.Floors; floor++)
        {
            Upper(mesh, house, wall, floor);
        }

        Random luck = house.Luck(2);
        // The blade hangs 0.3 from the right end, so a balcony on this house or the next would be
        // in its way. Three neon houses in five pass the draw, and one in six of the others; the
        // lamp's colour is the next draw from luck.
        if (house.Sign >= 0 && house.Floors > 1 && (house.Style == "neon" ? luck.Next(5) < 3 : luck.Next(6) == 0) && !HasBalcony(house) && !HasBalcony(house.Next))
        {
            float low = House.GroundFloor + 0.35f, high = MathF.Min(house.Height - 0.3f, low + 2.5f);
            SignBoard.Blade(mesh, house.Sign, house.Accent, house.Width - 0.3f, low, high, 0f);
            if (house.Style == "neon")
            {
                LampKind light = luck.Next(3) switch { 0 => LampKind.Pink, 1 => LampKind.Cyan, _ => LampKind.Green };
                mesh.Light(light, new(house.Width - 0.3f, low + 0.6f, -1.4f));
            }
        }

        Ends(mesh, house, wall);
        Roofs.Build(mesh, house);
    }

    private static void Ground(MeshBuilder mesh, House house, Paint wall)
    {
        Random random = house.Luck(0);
        float width = house.Width, high = House.GroundFloor;
        float left = Pillar, right = width - Pillar;
        Color accent = house.Trade?.Accent ?? house.Accent;
        Paint foot = Paint.Plain(accent * 0.92f);
        foreach (float x in (ReadOnlySpan<float>)[0f, right])
        {
            mesh.Box(wall, new(x, 0.5f, -Proud), new(x + Pillar, high, 0f), Sides.Front | Sides.Left | Sides.Right, 0.03f);
            // The foot goes on below zero by house.Foot, so that ground lying lower than the floor
            // shows no gap.
            mesh.Box(foot, new(x - 0.015f, -house.Foot, -Proud - 0.02f), new(x + Pillar + 0.015f, 0.5f, 0f), Sides.OnWall & ~Sides.Bottom, 0.02f);
        }

        mesh.Quad(wall, new(left, Lintel, 0f), new(right, Lintel, 0f), new(right, high, 0f), new(left, high, 0f));
        mesh.Box(Paint.Plain("B9AE9C"), new(left, -house.Foot, -0.04f), new(right, 0.02f, 0.3f), Sides.Front | Sides.Top);
        // An open shop must have a Trade, since it is used here without a check. A closed one
        // takes the first case that fits: its mark, the notice that it's shut, the furnishing of
        // its trade in two draws of five, and otherwise a children's mural with plants.
        if (house.IsOpenShop)
        {
            ShopRoom.Build(mesh, house, house.Trade!, left, right, Lintel);
            if (house.ClosesAtNight)
            {
                ClosingShutter(mesh, house, left, right, accent);
            }
        }
        else
        {
            RollerShutter(mesh, left, right, house.Luck(1));
            if (house.ShutterMark >= 0)
            {
                PaintShutter(mesh, house.ShutterMark, width / 2f, 1.3f, 2.2f);
            }
            else if (house.Shut && !mesh.Far)
            {
                float middle = width / 2f;
                mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Shut, new(middle - 0.5f, 1.4f, 0.19f), new(middle + 0.5f, 1.4f, 0.19f), new(middle + 0.5f, 1.65f, 0.19f), new(middle - 0.5f, 1.65f, 0.19f), 9f);
            }
            else if (house.Trade != null && house.Luck(8).Next(5) < 2)
            {
                ShopRoom.Furnish(mesh, house, house.Trade);
            }
            else if (!house.Shut && !mesh.Far)
            {
                // Children were given paint and a whole afternoon.
                PaintShutter(mesh, house.Luck(8).Next(Mural.Names.Count), width / 2f, 1.28f, 2f);
                LeaveBefore(mesh, house, left, right);
            }
        }

        if (house.Sign >= 0)
        {
            // The eave of a house without upper floors hangs before its wall, so the name is nailed to the eave.
            bool isLow = Roofs.Eave(house) > 0f && house.Floors == 1;
            // Nailed to the eave, the name reaches from 3.06 to 3.76; on the wall it reaches from
            // 2.72 to 3.42, just above the 2.66 at which an awning is fixed.
            float low = isLow ? 3.06f : 2.72f;
            // Where the shop closes at night or isn't an open one, the sign glows at 0.22 instead
            // of 0.6.
            SignBoard.Build(mesh, house.Sign, accent, 0.12f, width - 0.12f, low, low + 0.7f, isLow ? -Roofs.Eave(house) : 0f, isLow ? 0.09f : 0.2f, glow: house.ClosesAtNight || !house.IsOpenShop ? 0.22f : 0.6f);
        }

        if (house.Trade?.Cloth is { } cloth)
        {
            float depth = house.AwningDepth * (0.9f + random.NextSingle() * 0.2f);
            Awning.Build(mesh, cloth, 0.1f, width - 0.1f, 2.66f, -Proud - 0.02f, depth, 0.26f + random.NextSingle() * 0.1f);
        }

        // Starting 0.08 under the floor line, the band of 0.15 covers the joint between the ground
        // floor and what stands above.
        Ledge(mesh, house, high - 0.08f);
    }

    /// <summary>What stops people, the camera and looks. An open shop is hollow, so that one sees who stands in it.</summary>
    public static void Stop(MeshBuilder mesh, House house)
    {
        Vector3 low = new(0f, -1.2f, 0f), high = new(house.Width, house.Height, house.Depth);
        if (house.Style == "office")
        {
            OfficeLobby.Stop(mesh, house, low, high);
            return;
        }

        if (!house.IsOpenShop)
        {
            mesh.Solid(low, high);
            return;
        }

        // The room keeps at least 0.5 of solid house behind it: a trade 9 deep in a house 8 deep
        // ends at 7.5.
        float left = Pillar, right = house.Width - Pillar, back = MathF.Min(house.Trade!.Depth, house.Depth - 0.5f);
        // Five boxes leave the room hollow: the floor, all above the lintel, the part behind the
        // room, and both pillars. They meet edge to edge, so a change to one bound must be made in
        // its neighbours too.
        mesh.Solid(low, high with { Y = ShopRoom.Floor });
        mesh.Solid(low with { Y = Lintel }, high);
        mesh.Solid(new(0f, ShopRoom.Floor, back), high with { Y = Lintel });
        mesh.Solid(new(0f, ShopRoom.Floor, 0f), new(left, Lintel, back));
        mesh.Solid(new(right, ShopRoom.Floor, 0f), new(house.Width, Lintel, back));
        mesh.Front(new(left, ShopRoom.Floor, 0f), new(right, Lintel, 0.15f));
    }

    private static void RollerShutter(MeshBuilder mesh, float left, float right, Random random)
    {
        const float Back = 0.22f;
        Color color = ShutterColor(random);
        Paint steel = Paint.Plain(color);
        // Two pictures of 1.31 each fill the height. The 0.01 keeps a rounding error in low from
        // adding a third above the lintel.
        for (float low = 0f; low < Lintel - 0.01f; low += Lintel / 2f)
        {
            mesh.Picture(steel, Sheet.Slats, new(left, low, Back), new(right, low, Back), new(right, low + Lintel / 2f, Back), new(left, low + Lintel / 2f, Back));
        }

        if (!mesh.Near)
        {
            return;
        }

        Paint side = Paint.Plain("8C867C");
        // The shutter lies 0.22 behind the wall's face, so from near it needs the sides and top of
        // the recess; without them one would look past the shutter's edge.
        mesh.Quad(side, new(left, 0f, 0f), new(left, 0f, Back), new(left, Lintel, Back), new(left, Lintel, 0f));
        mesh.Quad(side, new(right, 0f, Back), new(right, 0f, 0f), new(right, Lintel, 0f), new(right, Lintel, Back));
        mesh.Quad(side, new(left, Lintel, Back), new(right, Lintel, Back), new(right, Lintel, 0f), new(left, Lintel, 0f));
        mesh.Box(Paint.Plain(color * 0.8f), new(left, 0f, Back - 0.05f), new(right, 0.09f, Back), Sides.Front | Sides.Top);
    }

    /// <summary>A picture on a shutter has its slats: paint doesn't fill the gaps between them.</summary>
    private static void PaintShutter(MeshBuilder mesh, int mark, float middle, float height, float size)
    {
        const float Front = 0.2f, Slat = Lintel / 28f, Gap = 0.011f, OverPaint = 0.055f, Painted = 0.92f;
        Mural.Build(mesh, mark, middle, height, size, Front);
        if (!mesh.Near)
        {
            return;
        }

        Paint shade = Paint.Plain("6E6154");
        float radius = Painted * size / 2f;
        for (float y = Slat - Gap; y < Lintel; y += Slat)
        {
            float up = y - height, half = MathF.Sqrt(MathF.Max(0f, radius * radius - up * up));
            if (half > Slat)
            {
                mesh.Quad(shade, new(middle - half, y, Front - OverPaint), new(middle + half, y, Front - OverPaint), new(middle + half, y + Gap, Front - OverPaint), new(middle - half, y + Gap, Front - OverPaint), 9f);
            }
        }
    }

    /// <summary>Where nobody opens in the morning, the neighbours put their plants, and a cat has the step to itself.</summary>
    private static void LeaveBefore(MeshBuilder mesh, House house, float left, float right)
    {
        const float Out = -0.24f;
        Random random = house.Luck(22);
        int pots = 2 + random.Next(3);
        // Division by whole numbers pairs the pots: 0 and 1 stand 0.22 from the left and right
        // end, 2 and 3 stand 0.64 from them.
        for (int i = 0; i < pots; i++)
        {
            // From both ends towards the middle.
            float inwards = 0.22f + i / 2 * 0.42f, x = i % 2 == 0 ? left + inwards : right - inwards;
            FlowerPot.Stand(mesh, new(x, PavementAt(x), Out), 0.6f + 0.4f * random.NextSingle(), random);
        }

        if (mesh.Near && random.Next(3) == 0)
        {
            // The pose is set back afterwards, because the sign, awning and roof that follow are
            // placed by the same mesh.Pose.
            Pose before = mesh.Pose;
            float x = (left + right) / 2f + 0.4f;
            mesh.Pose = before.Then(new Vector3(x, PavementAt(x), Out), random.Next(60) - 30f);
            Cat.Build(mesh, random, 1f);
            mesh.Pose = before;
        }

        // The pavement may climb along the house, so each thing stands at the height of its own x;
        // in the middle that is halfway between both rises.
        float PavementAt(float x) => float.Lerp(house.LeftRise, house.RightRise, x / house.Width);
    }

    /// <summary>By night the shop's name stands where its goods stood, between two bands in the shop's colour.</summary>
    private static void ClosingShutter(MeshBuilder mesh, House house, float left, float right, Color accent)
    {
        const float Low = 0.02f, High = Lintel - Low, Out = 0.06f;
        Color pale = Color.Lerp(ShutterColor(house.Luck(4)), Color.Parse("F4ECDC"), 0.45f), deep = Color.Lerp(accent, pale, 0.25f);
        // The bounds are fractions of High, 2.6, so the pale band runs from about 0.80 to 2.20.
        // mesh.Shutter gets both corners and fractions, and they must tell the same place.
        ReadOnlySpan<(float From, float To, Color Color)> bands = [(0f, 0.3f, deep), (0.3f, 0.84f, pale), (0.84f, 1f, deep)];
        foreach ((float from, float to, Color color) in bands)
        {
            mesh.Shutter(color, Sheet.Slats, new(left, Low + High * from, Out), new(right, Low + High * to, Out), from, to);
        }

        if (house.Sign >= 0 && !mesh.Far)
        {
            // The sign's picture is four times as wide as high, so wide / 8 is half its height. An
            // opening of 4 gives 3.2 by 0.8 and the fractions 0.416 to 0.724; even the widest,
            // 4.16, spans 0.37 to 0.77 and stays in the pale band.
            float wide = MathF.Min((right - left) * 0.8f, High * 0.4f * 4f), middle = (left + right) / 2f, from = 0.57f - wide / 8f / High, to = 0.57f + wide / 8f / High;
            mesh.Shutter(Color.Lerp(new Color(0.75f, 0.75f, 0.75f), pale, 0.2f), Sheet.Sign(house.Sign), new(middle - wide / 2f, Low + High * from, Out - 0.012f), new(middle + wide / 2f, Low + High * to, Out - 0.012f), from, to);
        }
    }

    private static Color ShutterColor(Random random) => random.Next(5) switch
    {
        0 => Color.Parse("A9B7BC"),
        1 => Color.Parse("6F8FA0"),
        2 => Color.Parse("B9A98C"),
        3 => Color.Parse("7E8C8A"),
        _ => Color.Parse("4F7C88"),
    };

    /// <summary>It would stand before a sign that hangs across the pavement.</summary>
    private static bool HasBalcony(House? house) => house is { Floors: > 1, Blank: false } && house.Luck(11).Next(4) == 1;

    /// <summary>One of the four ways in which upper floors look.</summary>
    public static void Upper(MeshBuilder mesh, House house, Paint wall, int floor)
    {
        Random random = house.Luck(10 + floor);
        float low = house.Floor(floor), high = low + House.UpperFloor, width = house.Width;
        float sill = low + WindowOpening.Sill, top = sill + WindowOpening.Height;
        // A blank floor returns before any draw and gets no ledge either.
        if (house.Blank)
        {
            mesh.Quad(wall, new(0f, low, 0f), new(width, low, 0f), new(width, high, 0f), new(0f, high, 0f));
            return;
        }

        // HasBalcony repeats this draw for floor 1, with Luck(11) and the value 1, to know whether
        // a balcony is there. It must stay the first draw, and the balcony must stay case 1.
        switch (random.Next(4))
        {
            case 0:
            {
                float w = WindowOpening.Width, x0 = width * 0.28f - w / 2f, x1 = width * 0.72f - w / 2f;
                // Wall.Front is told of the openings and WindowOpening fills them, so both must
                // get the same rectangles. On a house 5 wide these windows are centred at 1.4 and
                // 3.6.
                Wall.Front(mesh, wall, 0f, width, low, high, 0f, new(x0, sill, x0 + w, top), new(x1, sill, x1 + w, top));
                WindowOpening.Build(mesh, house, x0, sill, w, WindowOpening.Height, random, true);
                WindowOpening.Build(mesh, house, x1, sill, w, WindowOpening.Height, random, true);
                break;
            }

            case 1:
            {
                float door = width * 0.24f, window = width * 0.62f, w = WindowOpening.Width;
                Wall.Front(mesh, wall, 0f, width, low, high, 0f, new(door, low + 0.02f, door + 0.9f, low + 2.15f), new(window, sill, window + w, top));
                WindowOpening.Build(mesh, house, door, low + 0.02f, 0.9f, 2.13f, random, false);
                WindowOpening.Build(mesh, house, window, sill, w, WindowOpening.Height, random, true);
                Balcony.Build(mesh, house, 0.12f, width - 0.12f, low, random);
                break;
            }

            case 2:
            {
                float x0 = width * 0.16f, x1 = width * 0.84f, w = (x1 - x0) / 3f, height = 1.3f;
                Wall.Front(mesh, wall, 0f, width, low, high, 0f, new(x0, sill, x0 + w, sill + height), new(x0 + w, sill, x0 + 2f * w, sill + height), new(x0 + 2f * w, sill, x1, sill + height));
                for (int i = 0; i < 3; i++)
                {
                    WindowOpening.Build(mesh, house, x0 + i * w, sill, w, height, random, false);
                }

                mesh.Box(Paint.Plain(house.Trim * 0.96f), new(x0 - 0.2f, sill + height + 0.2f, -0.55f), new(x1 + 0.2f, sill + height + 0.28f, 0f), Sides.OnWall, 0.02f);
                AirConditioner.Build(mesh, new(width * 0.5f - 0.41f, low + 0.14f, 0f));
                break;
            }

            default:
            {
                float x0 = width * 0.12f, x1 = width * 0.5f, window = width * 0.64f, w = WindowOpening.Width, high0 = sill + 1.5f;
                Wall.Front(mesh, wall, 0f, width, low, high, 0f, new(x0, sill - 0.2f, x1, high0), new(window, sill, window + w, top));
                BreezeBlocks(mesh, house, x0, x1, sill - 0.2f, high0);
                WindowOpening.Build(mesh, house, window, sill, w, WindowOpening.Height, random, true);
                break;
            }
        }

        Ledge(mesh, house, high - 0.08f);
    }

    private static void BreezeBlocks(MeshBuilder mesh, House house, float left, float right, float low, float high)
    {
        const float Back = 0.1f;
        // Blocks are near 0.5 in size but fill the opening exactly. On a house 5 wide it measures
        // 1.9 by 1.7, giving 4 columns of 0.475 and 3 rows of 0.567.
        int columns = Math.Max(2, (int)MathF.Round((right - left) / 0.5f)), rows = Math.Max(2, (int)MathF.Round((high - low) / 0.5f));
        Paint paint = Paint.Plain(house.Trim);
        float w = (right - left) / columns, h = (high - low) / rows;
        // From near the grid sits inside the opening; otherwise it lies 0.02 before the wall's
        // plane, where the wall can't cover it.
        float z = mesh.Near ? Back : -0.02f;
        for (int row = 0; row < rows; row++)
        {
            for (int column = 0; column < columns; column++)
            {
                float x = left + column * w, y = low + row * h;
                mesh.Picture(paint, Sheet.Blocks, new(x, y, z), new(x + w, y, z), new(x + w, y + h, z), new(x, y + h, z), 9f);
            }
        }
    }

    /// <summary>The band between two floors; it casts the thin shadow that makes a facade look built.</summary>
    public static void Ledge(MeshBuilder mesh, House house, float at)
    {
        float proud = 0.17f;
        // End faces are made just where no neighbour hides them.
        Sides sides = Sides.Front | Sides.Top | Sides.Bottom | (house.LeftFree ? Sides.Left : 0) | (house.RightFree ? Sides.Right : 0);
        if (mesh.Near)
        {
            mesh.Box(Paint.Plain(house.Trim), new(0f, at, -proud), new(house.Width, at + 0.15f, 0f), sides, 0.025f);
        }
        else
        {
            mesh.Box(Paint.Plain(house.Trim), new(0f, at, -proud), new(house.Width, at + 0.15f, 0f), Sides.Front | Sides.Top);
        }
    }

    /// <summary>Side and back walls. A free end gets a painted foot and windows, or a mark.</summary>
    public static void Ends(MeshBuilder mesh, House house, Paint wall)
    {
        float width = house.Width, depth = house.Depth, high = house.Height, low = -house.Foot;
        mesh.Quad(wall.Shaded(0.94f), new(width, low, depth), new(0f, low, depth), new(0f, high, depth), new(width, high, depth), mesh.Near ? 2.2f : 0f);
        mesh.Quad(wall, new(0f, low, depth), new(0f, low, 0f), new(0f, high, 0f), new(0f, high, depth), house.LeftFree ? 0f : 4f);
        mesh.Quad(wall, new(width, low, 0f), new(width, low, depth), new(width, high, depth), new(width, high, 0f), house.RightFree ? 0f : 4f);
        // Each pose stands in the corner where its wall's quad begins and is turned to that wall,
        // so that EndWall can measure along it from zero to depth.
        Pose left = new(new(0f, 0f, depth), 90f), right = new(new(width, 0f, 0f), -90f);
        if (house.BackFree)
        {
            EndWall.BuildBack(mesh, house);
        }
        else
        {
            EndWall.BuildHigh(mesh, house, new Pose(new(width, 0f, depth), 180f), width);
        }

        EndOrNeighbour(house.LeftFree, left);
        EndOrNeighbour(house.RightFree, right);

        void EndOrNeighbour(bool isFree, Pose at)
        {
            if (isFree)
            {
                EndWall.Build(mesh, house, at, depth);
            }
            else
            {
                EndWall.BuildHigh(mesh, house, at, depth);
            }
        }
    }
}
