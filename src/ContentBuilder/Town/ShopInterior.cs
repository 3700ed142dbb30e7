/*
 * Builds shop fronts from two independent helpers that share no state and write straight into the
 * mesh they are given. Glazing closes the left part of a front and leaves the rest open as a
 * doorway, while Strip lays upright goods pictures between two points. Smaller Z is nearer the
 * street, so what must be seen before a panel gets a slightly smaller Z.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>What shops, stalls and lobbies have in common: shelves full of packets, and panes in frames.</summary>
public static class ShopInterior
{
    private const float GoodsHeight = 0.45f;
    private static readonly Color Neutral = new(0.75f, 0.75f, 0.75f);

    /// <summary>Panes in frames beside an open door.</summary>
    public static void Glazing(MeshBuilder mesh, House house, float left, float right, float lintel, Random random)
    {
        const float Panel = 0.62f, Back = 0.12f;
        float door = left + (right - left) * 0.62f;
        Paint frame = Paint.Plain(house.Accent);
        mesh.Box(frame, new(left, 0f, Back), new(door, Panel, Back + 0.1f), Sides.Standing, 0.02f);
        if (house.Sign >= 0)
        {
            // The sign is four times as wide as high, 0.46 by 1.84, whatever the front measures,
            // and lies 0.01 before the panel so that the two faces do not coincide.
            const float Low = 0.08f, High = Panel - 0.08f, Half = (High - Low) * 2f;
            float middle = (left + door) / 2f;
            mesh.Picture(new Paint(Paint.Surface, Neutral), Sheet.Sign(house.Sign), new(middle - Half, Low, Back - 0.01f), new(middle + Half, Low, Back - 0.01f), new(middle + Half, High, Back - 0.01f), new(middle - Half, High, Back - 0.01f));
        }

        // Two or three panes take three or four posts, since both ends of the glazing get one.
        int panes = 2 + random.Next(2);
        for (int i = 0; i <= panes; i++)
        {
            float x = left + (door - left) * i / panes;
            mesh.Box(frame, new(x - 0.03f, Panel, Back), new(x + 0.03f, lintel, Back + 0.06f), Sides.Around);
        }

        mesh.Box(frame, new(left, lintel - 0.07f, Back), new(right, lintel, Back + 0.06f), Sides.Around | Sides.Bottom);
        mesh.Box(frame, new(left, 2.05f, Back), new(right, 2.1f, Back + 0.06f), Sides.Around | Sides.Bottom | Sides.Top);
    }

    /// <summary>A shelf of goods along a line, in pieces of the picture's own length.</summary>
    public static void Strip(MeshBuilder mesh, int goods, Vector3 from, Vector3 to, float shade = 1f, float glow = 0f)
    {
        float length = (to - from).Length();
        var paint = new Paint(Paint.Surface, Neutral * shade, 0f, glow);
        Vector3 along = (to - from) / length, up = new(0f, GoodsHeight, 0f);
        // A remainder of 0.02 or less gets no piece, and two equal points draw nothing. The last
        // piece shows only the share of its picture that fits, so packets are cut off and not
        // squeezed.
        for (float at = 0f; at < length - 0.02f; at += Sheet.GoodsMetres)
        {
            float end = MathF.Min(length, at + Sheet.GoodsMetres);
            Vector3 a = from + along * at, b = from + along * end;
            mesh.Picture(paint, Sheet.Packets(goods++), a, b, b + up, a + up, 1.6f, 0f, (end - at) / Sheet.GoodsMetres);
        }
    }
}
