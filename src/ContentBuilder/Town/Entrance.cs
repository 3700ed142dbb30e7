using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A panelled house door with frame, step and lamp.</summary>
public static class Entrance
{
    public const float Width = 1f, Height = 2.15f;

    /// <summary>Tall doors of public buildings: leaves of a man's measure, and glass above them.</summary>
    public static void Portal(MeshBuilder mesh, Paint paint, float left, float right, float floor, float high, float front)
    {
        const float Leaf = 2.3f, Frame = 0.09f;
        float top = floor + Leaf, middle = (left + right) / 2f;
        (float, float)[] leaves = right - left > 1.3f ? [(left, middle), (middle, right)] : [(left, right)];
        foreach ((float a, float b) in leaves)
        {
            mesh.Picture(paint, Sheet.Door, new(a, floor, front), new(b, floor, front), new(b, top, front), new(a, top, front), 9f);
        }

        if (floor + high - top < 0.25f)
        {
            return;
        }

        var glass = new Paint(Paint.Glass, new Color(0.8f, 0.84f, 0.88f), 0f, 0.7f);
        mesh.Quad(paint.Shaded(0.8f), new(left, top, front), new(right, top, front), new(right, floor + high, front), new(left, floor + high, front), 9f);
        mesh.Picture(glass, Sheet.Window(7), new(left + Frame, top + Frame, front - 0.01f), new(right - Frame, top + Frame, front - 0.01f), new(right - Frame, floor + high - Frame, front - 0.01f), new(left + Frame, floor + high - Frame, front - 0.01f), 9f);
    }

    public static void Build(MeshBuilder mesh, House house, float left, float front, float floor = 0f)
    {
        float right = left + Width, high = floor + Height, back = front - 0.02f;
        mesh.Picture(new Paint(Paint.Surface, house.Accent), Sheet.Door, new(left, floor, back), new(right, floor, back), new(right, high, back), new(left, high, back), 9f);
        if (!mesh.Near)
        {
            return;
        }

        Paint frame = Paint.Plain(house.Trim), step = Paint.Plain("B9AE9C");
        mesh.Box(frame, new(left - 0.1f, floor, front - 0.07f), new(left, high + 0.1f, front), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(frame, new(right, floor, front - 0.07f), new(right + 0.1f, high + 0.1f, front), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(frame, new(left, high, front - 0.07f), new(right, high + 0.1f, front), Sides.Front | Sides.Top | Sides.Bottom);
        mesh.Box(step, new(left - 0.2f, floor - 0.3f, front - 0.4f), new(right + 0.2f, floor + 0.03f, front), Sides.OnWall, 0.025f);
        mesh.Box(Paint.Plain(new Color(1f, 0.92f, 0.72f), 1f), new(right + 0.22f, floor + 1.95f, front - 0.14f), new(right + 0.34f, floor + 2.15f, front), Sides.OnWall);
    }
}
