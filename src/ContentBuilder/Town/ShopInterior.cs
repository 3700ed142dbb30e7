using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>What one sees of an open shop: a shallow room, shelves full of goods, a counter, a lamp.</summary>
public static class ShopInterior
{
    private const float Depth = 3f, FirstShelf = 0.42f, ShelfStep = 0.52f, GoodsHeight = 0.45f;
    private static readonly Color Neutral = new(0.75f, 0.75f, 0.75f);

    public static void Build(MeshBuilder mesh, House house, float left, float right, float lintel, Random random, bool glazed)
    {
        float depth = MathF.Min(Depth, house.Depth - 0.6f);
        float high = lintel + 0.16f;
        int goods = random.Next(Sheet.GoodsStrips);
        if (mesh.Detail == Detail.Middle)
        {
            // From a distance a row of goods close behind the front looks the same.
            const float Back = 0.5f;
            for (int shelf = 0; shelf < 4; shelf++)
            {
                Strip(mesh, goods + shelf, new(left, FirstShelf + shelf * ShelfStep, Back), new(right, FirstShelf + shelf * ShelfStep, Back), 0.62f);
            }

            mesh.Quad(Paint.Plain("8A7C66"), new(left, 0f, Back + 0.02f), new(right, 0f, Back + 0.02f), new(right, lintel, Back + 0.02f), new(left, lintel, Back + 0.02f));
            return;
        }

        Paint wall = Paint.Plain(Color.Lerp(house.Wall, Color.Parse("F3E7CC"), 0.6f));
        Paint floor = Paint.Plain("B7A78C");
        mesh.Quad(floor, new(left, 0.02f, 0f), new(right, 0.02f, 0f), new(right, 0.02f, depth), new(left, 0.02f, depth));
        mesh.Quad(wall.Shaded(0.9f), new(left, high, depth), new(right, high, depth), new(right, high, 0f), new(left, high, 0f));
        mesh.Quad(wall, new(left, 0f, depth), new(right, 0f, depth), new(right, high, depth), new(left, high, depth));
        mesh.Quad(wall, new(left, 0f, 0f), new(left, 0f, depth), new(left, high, depth), new(left, high, 0f));
        mesh.Quad(wall, new(right, 0f, depth), new(right, 0f, 0f), new(right, high, 0f), new(right, high, depth));

        Paint board = Paint.Plain("A97C50");
        const float Shelf = 0.3f;
        for (int i = 0; i < 4; i++)
        {
            float y = FirstShelf + i * ShelfStep;
            Strip(mesh, goods + i, new(left, y, depth - Shelf), new(right, y, depth - Shelf));
            Strip(mesh, goods + i + 3, new(left + Shelf, y, 0.35f), new(left + Shelf, y, depth - Shelf));
            Strip(mesh, goods + i + 5, new(right - Shelf, y, depth - Shelf), new(right - Shelf, y, 0.35f));
            mesh.Box(board, new(left, y - 0.04f, depth - Shelf - 0.03f), new(right, y, depth), Sides.Front | Sides.Top | Sides.Bottom);
            mesh.Box(board, new(left, y - 0.04f, 0.35f), new(left + Shelf + 0.03f, y, depth - Shelf), Sides.Front | Sides.Right | Sides.Top);
            mesh.Box(board, new(right - Shelf - 0.03f, y - 0.04f, 0.35f), new(right, y, depth - Shelf), Sides.Front | Sides.Left | Sides.Top);
        }

        float wide = right - left;
        if (!glazed)
        {
            // The counter takes half of the opening; the other half is the way in.
            bool onLeft = random.Next(2) == 0;
            float x0 = onLeft ? left + 0.1f : left + wide * 0.48f, x1 = x0 + wide * 0.46f;
            mesh.Box(Paint.Plain(house.Accent), new(x0, 0f, 0.5f), new(x1, 0.92f, 1.05f), Sides.Standing, 0.025f);
            mesh.Box(Paint.Plain("D9B98A"), new(x0 - 0.04f, 0.92f, 0.44f), new(x1 + 0.04f, 0.98f, 1.1f), Sides.All, 0.02f);
            for (float x = x0 + 0.2f; x < x1 - 0.15f; x += 0.3f)
            {
                Color lid = random.Next(4) switch { 0 => Color.Parse("D2453C"), 1 => Color.Parse("E3B33A"), 2 => Color.Parse("3F8F6B"), _ => Color.Parse("F2E9D8") };
                mesh.Tube(Paint.Gloss(Color.Lerp(lid, Color.Parse("DCE8E6"), 0.5f)), new(x, 0.98f, 0.75f), new(x, 1.2f, 0.75f), 0.09f, 0.09f, 7);
                mesh.Tube(Paint.Plain(lid), new(x, 1.2f, 0.75f), new(x, 1.25f, 0.75f), 0.095f, 0.09f, 7, true);
            }

            Sachets(mesh, left, right, lintel, random);
        }
        else
        {
            Glazing(mesh, house, left, right, lintel, random);
        }

        mesh.Box(Paint.Plain("FFF6DD", 0.95f), new(left + wide * 0.3f, high - 0.06f, 1.1f), new(left + wide * 0.7f, high - 0.01f, 1.25f), Sides.OnWall);
        if (!house.ClosesAtNight)
        {
            mesh.Light(LampKind.Shop, new(left + wide * 0.5f, high - 0.25f, 1.1f));
        }
    }

    /// <summary>Panes in frames beside an open door.</summary>
    public static void Glazing(MeshBuilder mesh, House house, float left, float right, float lintel, Random random)
    {
        const float Panel = 0.62f, Back = 0.12f;
        float door = left + (right - left) * 0.62f;
        Paint frame = Paint.Plain(house.Accent);
        mesh.Box(frame, new(left, 0f, Back), new(door, Panel, Back + 0.1f), Sides.Standing, 0.02f);
        mesh.Picture(new Paint(Paint.Surface, Neutral), Sheet.Posters, new(left + 0.08f, 0.06f, Back - 0.01f), new(door - 0.08f, 0.06f, Back - 0.01f), new(door - 0.08f, Panel - 0.05f, Back - 0.01f), new(left + 0.08f, Panel - 0.05f, Back - 0.01f));
        int panes = 2 + random.Next(2);
        for (int i = 0; i <= panes; i++)
        {
            float x = left + (door - left) * i / panes;
            mesh.Box(frame, new(x - 0.03f, Panel, Back), new(x + 0.03f, lintel, Back + 0.06f), Sides.Around);
        }

        mesh.Box(frame, new(left, lintel - 0.07f, Back), new(right, lintel, Back + 0.06f), Sides.Around | Sides.Bottom);
        mesh.Box(frame, new(left, 2.05f, Back), new(right, 2.1f, Back + 0.06f), Sides.Around | Sides.Bottom | Sides.Top);
    }

    private static void Sachets(MeshBuilder mesh, float left, float right, float lintel, Random random)
    {
        ReadOnlySpan<string> colors = ["D2453C", "E3B33A", "3F8F6B", "2F86A6", "E8E2D4", "D97BA0"];
        for (float x = left + 0.25f; x < right - 0.2f; x += 0.24f + random.NextSingle() * 0.3f)
        {
            Paint paint = Paint.Plain(colors[random.Next(colors.Length)]);
            int count = 3 + random.Next(4);
            float z = 0.12f + random.NextSingle() * 0.1f;
            for (int i = 0; i < count; i++)
            {
                float top = lintel - 0.04f - i * 0.13f, tilt = (random.NextSingle() - 0.5f) * 0.03f;
                mesh.Quad(paint.Shaded(i % 2 == 0 ? 1f : 0.9f), new(x, top - 0.12f, z + tilt), new(x + 0.12f, top - 0.12f, z - tilt), new(x + 0.12f, top, z), new(x, top, z), 9f);
            }
        }
    }

    /// <summary>A shelf of goods along a line, in pieces of the picture's own length.</summary>
    public static void Strip(MeshBuilder mesh, int goods, Vector3 from, Vector3 to, float shade = 1f)
    {
        float length = (to - from).Length();
        var paint = new Paint(Paint.Surface, Neutral * shade);
        Vector3 along = (to - from) / length, up = new(0f, GoodsHeight, 0f);
        for (float at = 0f; at < length - 0.02f; at += Sheet.GoodsMetres)
        {
            float end = MathF.Min(length, at + Sheet.GoodsMetres);
            Vector3 a = from + along * at, b = from + along * end;
            mesh.Picture(paint, Sheet.Goods(goods++), a, b, b + up, a + up, 1.6f, 0f, (end - at) / Sheet.GoodsMetres);
        }
    }
}
