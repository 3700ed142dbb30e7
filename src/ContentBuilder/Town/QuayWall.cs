using System.Numerics;

namespace Corvane.ContentBuilder.Town;

/// <summary>The stones between the ground and the water, and the sides of bridges and piers.</summary>
public static class QuayWall
{
    private const float Deep = -1.1f, Least = 0.12f;

    /// <summary>How far the upper stones reach over the water, and over the ground.</summary>
    private const float Over = 0.06f, Wide = 0.31f, Slant = 0.07f;

    /// <summary>The water lies to the left of the way from one end to the other.</summary>
    /// <param name="awayAtStart">Off the water, where this stone meets the one before: so far that both edges stay straight round a bend.</param>
    /// <param name="isBend">Where it bends the paving may end a little before it, and water would show between them.</param>
    public static void Build(MeshBuilder mesh, Vector3 start, Vector3 end, Vector3 awayAtStart, Vector3 awayAtEnd, bool isBend, bool wood)
    {
        if (start.Y < Layout.Land.WaterLevel + Least && end.Y < Layout.Land.WaterLevel + Least)
        {
            return;
        }

        mesh.Pose = Pose.None;
        mesh.Ground = Layout.Land.WaterLevel;
        Paint paint = wood ? Paint.Planks(Engine.Color.Parse("7F6044")) : Paint.Paving(Engine.Color.Parse("A79C8C"));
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
            Vector3 up = new(0f, 0.05f, 0f), down = new(0f, -0.16f, 0f);
            Vector3 outStart = start + awayAtStart * -Over, outEnd = end + awayAtEnd * -Over, inStart = start + awayAtStart * Wide, inEnd = end + awayAtEnd * Wide;
            if (!wood)
            {
                Weed(mesh, start, end, away * -0.012f);
            }

            Paint cap = wood ? Paint.Plain("8F6F4E") : Paint.Plain("C9BEAC");
            mesh.Quad(cap, outEnd + down, outStart + down, outStart + up, outEnd + up, 9f);
            mesh.Quad(cap, outEnd + up, outStart + up, inStart + up, inEnd + up, 9f);

            // Down into the paving, or one looks under the stones.
            Vector3 lowStart = inStart + awayAtStart * Slant - up, lowEnd = inEnd + awayAtEnd * Slant - up;
            mesh.Quad(cap.Shaded(0.94f), inEnd + up, inStart + up, lowStart, lowEnd, 9f);
            if (isBend && !wood)
            {
                const float Under = 0.015f;
                Vector3 below = new(0f, -Under, 0f);
                mesh.Quad(Paint.Paving(Engine.Color.Parse("AD9F8B")), end + below, start + below, start + awayAtStart + below, end + awayAtEnd + below, 9f);
            }
        }
    }

    /// <summary>As high as the water ever stood the stones are green, and dark where they are wet.</summary>
    private static void Weed(MeshBuilder mesh, Vector3 start, Vector3 end, Vector3 before)
    {
        const float Wet = 0.14f, Green = 0.42f;
        foreach ((float low, float high, string color) in (ReadOnlySpan<(float, float, string)>)[(Deep, Layout.Land.WaterLevel + Wet, "4F5A48"), (Layout.Land.WaterLevel + Wet, Layout.Land.WaterLevel + Green, "7F8A62")])
        {
            if (high < MathF.Min(start.Y, end.Y))
            {
                mesh.Quad(Paint.Paving(Engine.Color.Parse(color)), end with { Y = low } + before, start with { Y = low } + before, start with { Y = high } + before, end with { Y = high } + before, 2f);
            }
        }
    }
}
