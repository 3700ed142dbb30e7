using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A house as one sees it across the town: walls, a dark band below, windows with their shutters on every side that is seen.</summary>
public static class DistantHouse
{
    private const float Out = -0.06f;

    /// <summary>What they have behind them at this distance: sky by day, a lamp at night.</summary>
    private static readonly Paint s_glass = new(Paint.Distant, new Color(0.45f, 0.52f, 0.57f), 0f, 0.35f);

    public static void Build(MeshBuilder mesh, House house)
    {
        float width = house.Width, high = house.Height;
        mesh.Box(new Paint(Paint.Distant, house.Wall), new(0f, -house.Foot, 0f), new(width, high, house.Depth), Sides.Around);
        if (house.Style is "shop" or "neon" or "warung" or "old")
        {
            Board(mesh, new Paint(Paint.Distant, house.Accent * 0.75f), 0.3f, width - 0.3f, 0f, 3.3f);
        }

        OnSides(mesh, house, (length, isEnd) =>
        {
            if (isEnd)
            {
                Board(mesh, new Paint(Paint.Distant, Color.Lerp(house.Accent, house.Wall, 0.28f)), 0f, length, -house.Foot, 1.15f);
            }

            if (isEnd && house.Mark >= 0)
            {
                // A picture covers most of a wall at the end of a row; its ground is seen as far as the house is.
                mesh.Disc(new Paint(Paint.Distant, house.Trim), new Vector3(length / 2f, house.Height / 2f + 0.6f, Out), -Vector3.UnitZ, MathF.Min(length, house.Height) * 0.3f, 8);
            }
            else
            {
                Windows(mesh, house, length, 1);
            }
        });
    }

    /// <summary>Builds once for the front, the back and each end at which no neighbour stands, with x running along the wall and −Z looking out.</summary>
    /// <param name="side">Given how long it is, and whether it is an end.</param>
    public static void OnSides(MeshBuilder mesh, House house, Action<float, bool> side)
    {
        Pose before = mesh.Pose;
        side(house.Width, false);
        mesh.Pose = before.Then(new Vector3(house.Width, 0f, house.Depth), 180f);
        side(house.Width, false);
        if (house.LeftFree)
        {
            mesh.Pose = before.Then(new Vector3(0f, 0f, house.Depth), 90f);
            side(house.Depth, true);
        }

        if (house.RightFree)
        {
            mesh.Pose = before.Then(new Vector3(house.Width, 0f, 0f), -90f);
            side(house.Depth, true);
        }

        mesh.Pose = before;
    }

    /// <summary>Two for each floor, with shutters where there is room.</summary>
    public static void Windows(MeshBuilder mesh, House house, float length, int from)
    {
        const float Half = 0.55f, Leaf = 0.5f, High = 1.4f;
        var shutters = new Paint(Paint.Distant, house.Accent);
        for (int floor = from; floor < house.Floors; floor++)
        {
            float low = house.Floor(floor) + 0.85f;
            foreach (float share in (ReadOnlySpan<float>)[0.28f, 0.72f])
            {
                float middle = length * share;
                Board(mesh, shutters, middle - Half - Leaf, middle + Half + Leaf, low, low + High);
                Board(mesh, s_glass, middle - Half, middle + Half, low, low + High, 2f);
            }
        }
    }

    private static void Board(MeshBuilder mesh, Paint paint, float left, float right, float low, float high, float layers = 1f)
    {
        float z = Out * layers;
        mesh.Quad(paint, new(left, low, z), new(right, low, z), new(right, high, z), new(left, high, z));
    }
}
