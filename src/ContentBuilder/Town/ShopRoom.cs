using System.Globalization;
using System.Numerics;
using Corvane.ContentBuilder.Rooms;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>An open shop as one sees it from the street: a shallow room in the colours of its trade, and all that stands in and before it.</summary>
public static class ShopRoom
{
    /// <summary>Higher than the ground below the house, which would come through.</summary>
    public const float Floor = 0.08f;

    private const float SideShelf = 0.28f, ShelfHeight = 0.45f, LampInside = 0.75f, Buried = 0.15f;

    /// <summary>What is as tall as this before a shop, a rail of shirts or a tower of boxes, hides the street: it goes with all that reaches so far around it, out over the pavement and up to the awning.</summary>
    private const float Tall = 1.2f, Around = 0.1f, OnPavement = 0.85f, UnderAwning = 2.05f;

    /// <summary>Things on the pavement follow its slope, higher ones less and less.</summary>
    private const float FollowsBelow = 1.2f, LevelFrom = 2.1f;

    public static void Build(MeshBuilder mesh, House house, Trade trade, float left, float right, float lintel)
    {
        float depth = MathF.Min(trade.Depth, house.Depth - 0.6f), high = lintel + 0.1f;
        Color tone = trade.Wall * (0.95f + 0.1f * house.Luck(6).NextSingle());
        Paint wall = Paint.Plain(tone);
        mesh.Quad(Paint.Plain(trade.Floor), new(left, Floor, 0f), new(right, Floor, 0f), new(right, Floor, depth), new(left, Floor, depth));
        mesh.Quad(Paint.Plain(trade.Floor * 0.8f), new(left, 0f, 0f), new(right, 0f, 0f), new(right, Floor, 0f), new(left, Floor, 0f), 9f);
        mesh.Quad(wall.Shaded(0.9f), new(left, high, depth), new(right, high, depth), new(right, high, 0f), new(left, high, 0f));
        mesh.Quad(wall, new(left, 0f, depth), new(right, 0f, depth), new(right, high, depth), new(left, high, depth));
        mesh.Quad(wall, new(left, 0f, 0f), new(left, 0f, depth), new(left, high, depth), new(left, high, 0f));
        mesh.Quad(wall, new(right, 0f, depth), new(right, 0f, 0f), new(right, high, 0f), new(right, high, depth));
        float middle = (left + right) / 2f;
        if (mesh.Near)
        {
            Notices(mesh, house, trade, left, right, depth, lintel);
            mesh.Box(Paint.Plain(Color.White, 1f), new(middle - 0.7f, high - 0.07f, LampInside), new(middle + 0.7f, high - 0.01f, LampInside + 0.09f), Sides.Front | Sides.Bottom);
        }

        mesh.Light(house.ClosesAtNight ? LampKind.CounterByDay : LampKind.Counter, new(middle, high - 0.2f, LampInside), trade.Light);
        Furnish(mesh, house, trade);
    }

    /// <summary>Over the shelves of the side walls: a calendar, what is on, who is missed. From beside a shop one sees more of these walls than of its goods.</summary>
    private static void Notices(MeshBuilder mesh, House house, Trade trade, float left, float right, float depth, float lintel)
    {
        const float OverShelf = 0.12f, High = 0.66f, Least = 0.36f, Shape = 0.8f, Of = 0.1415f, Out = 0.015f, Front = 0.28f;
        float low = 1.1f;
        foreach (RoomThings.Part part in trade.Parts.Where(static part => part.Word == "sides"))
        {
            for (int i = 0; i < part.Count; i++)
            {
                low = MathF.Max(low, part[i] + ShelfHeight);
            }
        }

        low += OverShelf;
        float high = MathF.Min(High, lintel - 0.06f - low), one = high * Shape;
        if (high < Least)
        {
            return;
        }

        Random random = house.Luck(23);
        var paper = new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f));
        for (int side = 0; side < 2; side++)
        {
            int count = Math.Clamp((int)((depth - Front - 0.2f) / one), 1, 4);
            float from = random.Next(8 - count) * 0.143f + 0.004f, start = Front + 0.3f * random.NextSingle() * (depth - Front - count * one), end = start + count * one;
            (float x, float a, float b) = side == 0 ? (left + Out, start, end) : (right - Out, end, start);
            mesh.Picture(paper, Sheet.Posters, new(x, low, a), new(x, low, b), new(x, low + high, b), new(x, low + high, a), 9f, from, from + count * Of);
        }
    }

    /// <summary>Sets up everything that the trade's lines name.</summary>
    public static void Furnish(MeshBuilder mesh, House house, Trade trade)
    {
        if (mesh.Far)
        {
            return;
        }

        Pose before = mesh.Pose;
        mesh.Pose = Middle(before, house);
        Matrix4x4 place = Place(house);
        var style = new PartStyle(new ShopPictures(trade, house.Sign, house.Seed), trade.Accent)
        {
            IsSimple = true,
            Bend = MathF.Max(MathF.Abs(house.LeftRise), MathF.Abs(house.RightRise)) > 0.02f ? Follow : null,
        };
        RoomThings.Build(mesh, trade.Parts.Where(part => mesh.Near || part.Names.Contains("far") || part.Word is "at" or "end").Where(part => part.Word is not ("sides" or "block")), style, place);
        foreach (RoomThings.Part part in trade.Parts.Where(_ => mesh.Near))
        {
            switch (part.Word)
            {
                case "sides":
                    Shelves(mesh, trade, part, style, place);
                    break;
                case "block":
                    Vector3 half = new(part[2] / 2f * MathF.Abs(place.M11), part[4] / 2f + Buried, part[3] / 2f), middle = new(part[0] * place.M11, part[4] / 2f - Buried, -part[1]);
                    if (part[4] >= Tall)
                    {
                        mesh.VeilWares(new(middle.X - half.X - Around, 0f, MathF.Min(middle.Z - half.Z, -OnPavement)), new(middle.X + half.X + Around, UnderAwning, middle.Z + half.Z + Around), middle - half, middle + half);
                    }
                    else
                    {
                        mesh.Solid(middle - half, middle + half, Engine.Physics.GroundKind.Wood);
                    }

                    break;
            }
        }

        mesh.Pose = before;

        Vector3 Follow(Vector3 p)
        {
            float rise = float.Lerp(house.LeftRise, house.RightRise, Maths.Clamp01(p.X / house.Width + 0.5f));
            return p.Z < 0f ? p with { Y = p.Y + rise * (1f - Maths.SmoothStep(FollowsBelow, LevelFrom, p.Y)) } : p;
        }
    }

    /// <summary>What stands before a shop and stops people: its middle, from the left end of the front towards the street, and its size.</summary>
    public static IEnumerable<(Vector2 Middle, Vector2 Size)> Blocks(House house) =>
        house.Trade!.Parts.Where(part => part.Word == "block").Select(part => (new Vector2(house.Width / 2f + part[0] * Place(house).M11, part[1]), new Vector2(part[2] * MathF.Abs(Place(house).M11), part[3])));

    /// <summary>Where somebody of the trade stands, and the direction he looks in.</summary>
    public static Pose Stand(Pose house, House shop, Trade.Worker worker)
    {
        Matrix4x4 place = Place(shop);
        float turn = place.M11 < 0f ? -worker.Turn : worker.Turn;
        return Middle(house, shop).Then(new Vector3(worker.Place.X * place.M11, worker.Place.Y < 0f ? Floor : 0f, -worker.Place.Y), 180f - turn);
    }

    private static Pose Middle(Pose house, House shop) => house.Then(new Vector3(shop.Width / 2f, 0f, 0f));

    private static Matrix4x4 Place(House house) =>
        Matrix4x4.CreateScale((house.Width / 2f - ShopHouse.Pillar) / Trade.Half * (house.IsMirrored ? -1f : 1f), 1f, 1f);

    private static void Shelves(MeshBuilder mesh, Trade trade, RoomThings.Part part, PartStyle style, Matrix4x4 place)
    {
        float x = Trade.Half * MathF.Abs(place.M11) - SideShelf, back = trade.Depth - 0.3f;
        const float Front = 0.3f;
        var goods = new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f), 0f, 0.1f);
        Paint board = Paint.Plain(trade.Wall * 0.78f);
        for (int i = 0; i < part.Count; i++)
        {
            float low = part[i], high = low + ShelfHeight;
            Show(new(-x, low, Front), new(-x, low, back), i + 1);
            Show(new(x, low, back), new(x, low, Front), i + 2);
            mesh.Box(board, new(-x - SideShelf, low - 0.05f, Front), new(-x, low, back), Sides.Right | Sides.Front);
            mesh.Box(board, new(x, low - 0.05f, Front), new(x + SideShelf, low, back), Sides.Left | Sides.Front);
        }

        void Show(Vector3 from, Vector3 to, int turn)
        {
            string name = trade.Variant(part.Names[0], turn);
            Vector3 up = Vector3.UnitY * ShelfHeight;
            mesh.Mapped(goods, from, to, to + up, from + up, style.Pictures.At(name, 0f, 1f), style.Pictures.At(name, 1f, 1f), style.Pictures.At(name, 1f, 0f), style.Pictures.At(name, 0f, 0f), 9f);
        }
    }

    /// <summary>What the parts of a shop may show: goods, and some pictures that the whole town shares.</summary>
    private sealed class ShopPictures(Trade trade, int sign, int seed) : IPictures
    {
        public string Material => Paint.Surface;

        public Vector2 At(string name, float u, float v)
        {
            SheetCell cell = name switch
            {
                _ when name.StartsWith(Trade.Packets, StringComparison.Ordinal) => Sheet.Packets(seed + (name.Length > Trade.Packets.Length ? int.Parse(name.AsSpan(Trade.Packets.Length + 1), CultureInfo.InvariantCulture) : 0)),
                "sign" => Sheet.Sign(Math.Max(0, sign)),
                "posters" => Sheet.Posters,
                "board" => Sheet.Board,
                "slats" => Sheet.Slats,
                "shut" => Sheet.Shut,
                _ => Sheet.Goods(trade.StripOf(name)),
            };
            return cell.At(u, v);
        }
    }
}
