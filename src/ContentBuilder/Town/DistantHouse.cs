using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A house as one sees it across the town: walls, a dark band below, two windows a floor.</summary>
public static class DistantHouse
{
    public static void Build(MeshBuilder mesh, House house)
    {
        float width = house.Width, high = house.Height;
        mesh.Box(new Paint(Paint.Distant, house.Wall), new(0f, -house.Foot, 0f), new(width, high, house.Depth), Sides.Around);
        var dark = new Paint(Paint.Distant, house.Accent * 0.75f);
        const float Out = -0.06f;
        if (house.Style is "shop" or "neon" or "warung" or "old")
        {
            mesh.Quad(dark, new(0.3f, 0f, Out), new(width - 0.3f, 0f, Out), new(width - 0.3f, 3.3f, Out), new(0.3f, 3.3f, Out));
        }

        var glass = new Paint(Paint.Distant, new Color(0.45f, 0.52f, 0.57f), 0f, 0.35f);
        for (int floor = 1; floor < house.Floors; floor++)
        {
            float low = house.Floor(floor) + 0.85f;
            mesh.Quad(glass, new(width * 0.16f, low, Out), new(width * 0.4f, low, Out), new(width * 0.4f, low + 1.4f, Out), new(width * 0.16f, low + 1.4f, Out));
            mesh.Quad(glass, new(width * 0.6f, low, Out), new(width * 0.84f, low, Out), new(width * 0.84f, low + 1.4f, Out), new(width * 0.6f, low + 1.4f, Out));
        }
    }
}
