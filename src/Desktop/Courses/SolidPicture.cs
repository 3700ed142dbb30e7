using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Blueprints;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Raylib_cs;

namespace Corvane.Desktop.Courses;

/// <summary>Shows the course's boxes as solid things and the blueprint on them, so that what lies behind is hidden.</summary>
internal static class SolidPicture
{
    private static readonly Vector3 s_light = Vector3.Normalize(new Vector3(0.4f, 0.8f, -0.45f));
    private static readonly List<BoxCollider> s_boxes = [];

    public static void Draw(Host host, in CameraView view)
    {
        // This drawing space is the mirrored one, so every east becomes a west.
        Raylib.BeginMode3D(new Camera3D(West(view.Position), West(view.Position + view.Forward), Vector3.UnitY, view.FieldOfView, CameraProjection.Perspective));
        Rlgl.DisableBackfaceCulling();
        s_boxes.Clear();
        host.World.FindAll(s_boxes);
        foreach (BoxCollider box in s_boxes)
        {
            if (!box.IsVolume)
            {
                DrawBox(box);
            }
        }

        foreach (BlueprintLine line in host.Blueprint.Lines)
        {
            Raylib.DrawLine3D(West(line.From), West(line.To), new Raylib_cs.Color((byte)(line.Color.R * 255f), (byte)(line.Color.G * 255f), (byte)(line.Color.B * 255f), (byte)255));
        }

        Raylib.EndMode3D();
    }

    private static Vector3 West(Vector3 place) => place with { X = -place.X };

    private static void DrawBox(BoxCollider box)
    {
        // A hair smaller, or its own edges would flicker.
        Vector3 half = box.Size * 0.5f - new Vector3(0.01f);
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
                float light = 0.35f + 0.65f * MathF.Max(0f, Vector3.Dot(box.Transform.DirectionToWorld(normal), s_light));
                var color = new Raylib_cs.Color((byte)(120f * light), (byte)(128f * light), (byte)(140f * light), (byte)255);
                Vector3 At(float u, float v) => West(box.Transform.PointToWorld(box.Center + (normal + first * u + second * v) * half));
                Raylib.DrawTriangle3D(At(-1f, -1f), At(1f, -1f), At(1f, 1f), color);
                Raylib.DrawTriangle3D(At(-1f, -1f), At(1f, 1f), At(-1f, 1f), color);
            }
        }
    }
}
