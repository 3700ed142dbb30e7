/*
 * Paints one picture of the course: solid boxes, a floor grid, both characters and the blueprint's
 * lines in 3D, then names and a legend flat on top. Draw expects that drawing has begun and that
 * the blueprint's lines are ready. World places go through West on their way into the mirrored 3D
 * space. Draw fills s_boxes, and DrawNames reads the same list afterwards.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Blueprints;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Raylib_cs;
using Color = Raylib_cs.Color;

namespace Corvane.Desktop.Courses;

/// <summary>Shows the course as solid things with their names, and the blueprint on them, so that what lies behind is hidden.</summary>
internal static class SolidPicture
{
    private const string Floor = "Floor";
    private const float NamesEnd = 26f;
    private const int Letters = 20;

    /// <summary>
    /// Of length 1, so that its dot product with a face's normal is a share of light from 0 to 1.
    /// </summary>
    private static readonly Vector3 s_light = Vector3.Normalize(new Vector3(0.4f, 0.8f, -0.45f));
    private static readonly Vector3 s_floorPaint = new(58f, 64f, 76f), s_paint = new(168f, 170f, 174f);
    private static readonly List<BoxCollider> s_boxes = [];
    private static readonly HashSet<string> s_named = [];

    public static void Draw(Host host, in CameraView view)
    {
        // This drawing space is the mirrored one, so every east becomes a west.
        Raylib.BeginMode3D(new Camera3D(West(view.Position), West(view.Position + view.Forward), Vector3.UnitY, view.FieldOfView, CameraProjection.Perspective));
        // Mirroring turns the corner order of triangles round, so culling would drop the faces
        // that should be seen.
        Rlgl.DisableBackfaceCulling();
        s_boxes.Clear();
        host.World.FindAll(s_boxes);
        foreach (BoxCollider box in s_boxes)
        {
            // Volumes such as the door are left out here but stay in the list, so they still get a
            // name.
            if (!box.IsVolume)
            {
                DrawBox(box);
            }
        }

        DrawGrid();
        DrawBody<Runner>(host, new Color((byte)236, (byte)150, (byte)60, (byte)255));
        DrawBody<Chaser>(host, new Color((byte)110, (byte)190, (byte)120, (byte)255));
        // Drawn in the same 3D mode as the solids, so that depth hides the lines behind them.
        foreach (BlueprintLine line in host.Blueprint.Lines)
        {
            Raylib.DrawLine3D(West(line.From), West(line.To), ToColor(line.Color));
        }

        Raylib.EndMode3D();
        DrawNames(view);
        DrawLegend();
    }

    private static Vector3 West(Vector3 place) => place with { X = -place.X };

    private static Color ToColor(Engine.Color color) => new((byte)(color.R * 255f), (byte)(color.G * 255f), (byte)(color.B * 255f), (byte)255);

    private static void DrawBox(BoxCollider box)
    {
        // A hair smaller, or its own edges would flicker.
        Vector3 half = box.Size * 0.5f - new Vector3(0.01f), paint = box.Name == Floor ? s_floorPaint : s_paint;
        // Goes through the six faces. The other two axes follow in a circle: for axis 1 (Y) first
        // is Z and second is X, and the corners lie at plus and minus 1 along both.
        for (int axis = 0; axis < 3; axis++)
        {
            for (int side = -1; side <= 1; side += 2)
            {
                Vector3 normal = Vector3.Zero;
                normal[axis] = side;
                Vector3 first = Vector3.Zero;
                first[(axis + 1) % 3] = 1f;
                Vector3 second = Vector3.Zero;
                second[(axis + 2) % 3] = 1f;
                // Faces turned away from the light keep 35 % of their paint. A level top gets
                // about 87 %, which makes 146 of 168.
                Vector3 lit = paint * (0.35f + 0.65f * MathF.Max(0f, Vector3.Dot(box.Transform.DirectionToWorld(normal), s_light)));
                var color = new Color((byte)lit.X, (byte)lit.Y, (byte)lit.Z, (byte)255);
                Vector3 At(float u, float v) => West(box.Transform.PointToWorld(box.Center + (normal + first * u + second * v) * half));
                Raylib.DrawTriangle3D(At(-1f, -1f), At(1f, -1f), At(1f, 1f), color);
                Raylib.DrawTriangle3D(At(-1f, -1f), At(1f, 1f), At(-1f, 1f), color);
            }
        }
    }

    private static void DrawBody<T>(Host host, Color color)
        where T : Component
    {
        // Thinner than the capsule, whose lines go round it.
        const float Radius = 0.27f, Low = 0.31f, High = 1.49f;
        // Draws nothing when the world has no such component. Otherwise the capsule reaches from
        // 0.04 m to 1.76 m above the feet, since the radius goes beyond both ends.
        if (host.World.Find<T>() is { } somebody)
        {
            Vector3 feet = West(somebody.Transform.Position);
            Raylib.DrawCapsule(feet + Vector3.UnitY * Low, feet + Vector3.UnitY * High, Radius, 12, 6, color);
        }
    }

    /// <summary>Squares of one metre on the floor.</summary>
    private static void DrawGrid()
    {
        const int Half = 30;
        for (int i = -Half; i <= Half; i++)
        {
            Color color = i % 5 == 0 ? new Color((byte)104, (byte)112, (byte)128, (byte)255) : new Color((byte)72, (byte)78, (byte)92, (byte)255);
            // Needs no West: the grid is the same on both sides of zero.
            Raylib.DrawLine3D(new Vector3(i, 0f, -Half), new Vector3(i, 0f, Half), color);
            Raylib.DrawLine3D(new Vector3(-Half, 0f, i), new Vector3(Half, 0f, i), color);
        }
    }

    private static void DrawNames(in CameraView view)
    {
        // Names are used up once per picture, so nine crates share one label, at the first of them
        // that passes the test below.
        s_named.Clear();
        int width = Raylib.GetScreenWidth(), height = Raylib.GetScreenHeight();
        foreach (BoxCollider box in s_boxes)
        {
            Vector3 share = view.ToShare(box.Transform.Position + Vector3.UnitY * (box.Size.Y * 0.5f + 0.5f), width / (float)height);
            // Add has to stay last: a box too near or too far must not use up the name for another
            // one in range.
            if (box.Name is Floor or "Wall" || share.Z is < 0.5f or > NamesEnd || !s_named.Add(box.Name))
            {
                continue;
            }

            // Shares run from 0 to 1 with Y upwards, while pixels count downwards. At share 0.75
            // and 720 pixels of height the text ends at 180 and begins at 160.
            int wide = Raylib.MeasureText(box.Name, Letters), left = (int)(share.X * width) - wide / 2, top = (int)((1f - share.Y) * height) - Letters;
            Raylib.DrawRectangle(left - 6, top - 4, wide + 12, Letters + 8, new Color((byte)16, (byte)20, (byte)28, (byte)200));
            Raylib.DrawText(box.Name, left, top, Letters, Color.RayWhite);
        }
    }

    private static void DrawLegend()
    {
        int left = 16, top = Raylib.GetScreenHeight() - Letters - 16;
        foreach ((string meaning, Engine.Color color) in Blueprint.Legend)
        {
            Raylib.DrawRectangle(left, top + 2, 16, 16, ToColor(color));
            Raylib.DrawText(meaning, left + 24, top, Letters, Color.RayWhite);
            // The 56 are 24 from the square's left edge to its text and 32 of space before the
            // next square.
            left += Raylib.MeasureText(meaning, Letters) + 56;
        }
    }
}
