using System.Numerics;

namespace Corvane.ContentBuilder.Town;

/// <summary>The stones between the ground and the water, and the sides of bridges and piers.</summary>
public static class QuayWall
{
    private const float Deep = -1.1f, Least = 0.12f;

    /// <summary>The water lies to the left of the way from one end to the other.</summary>
    public static void Build(MeshBuilder mesh, Vector3 start, Vector3 end, bool wood)
    {
        if (start.Y < Layout.Land.WaterLevel + Least && end.Y < Layout.Land.WaterLevel + Least)
        {
            return;
        }

        mesh.Pose = Pose.None;
        mesh.Ground = Layout.Land.WaterLevel;
        Paint paint = wood ? Paint.Planks(Engine.Color.Parse("7F6044")) : Paint.Plaster("A79C8C");
        if (mesh.Far)
        {
            paint = new Paint(Paint.Distant, paint.Color);
        }

        // Seen from the water, the end of the way lies on the left.
        Vector3 a = end with { Y = Deep }, b = start with { Y = Deep };
        mesh.Quad(paint, a, b, start, end, 2f);
        if (mesh.Near)
        {
            Vector3 along = Vector3.Normalize(end - start), away = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, along));
            Vector3 up = new(0f, 0.05f, 0f), over = away * -0.06f, in1 = away * 0.34f, down = new(0f, -0.16f, 0f);
            Paint cap = wood ? Paint.Plain("8F6F4E") : Paint.Plain("C9BEAC");
            mesh.Quad(cap, end + over + down, start + over + down, start + over + up, end + over + up, 9f);
            mesh.Quad(cap, end + over + up, start + over + up, start + in1 + up, end + in1 + up, 9f);
        }
    }
}
