/*
 * Projects the blueprint's lines by hand and draws them flat, so nothing in the picture hides
 * them. Draw takes each line into camera space, cuts it at the near plane, dims it by depth and
 * lets OnPicture find the pixels.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Blueprints;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>Draws the lines of a blueprint over the picture, the farther the fainter.</summary>
internal static class BlueprintPainter
{
    public static void Draw(Blueprint blueprint, in CameraView view, int width, int height, float reach = 30f)
    {
        if (!blueprint.IsOn)
        {
            return;
        }

        blueprint.Draw(view.Position + view.Forward * reach * 0.5f, reach);
        Matrix4x4 toCamera = view.ToCamera;
        // The lens in pixels: 720 high at 60° gives about 624, so a point 1 m up and 10 m away
        // lands 62 pixels above the middle.
        float lens = height * 0.5f / MathF.Tan(view.FieldOfView * Maths.DegreesToRadians * 0.5f);
        foreach (BlueprintLine line in blueprint.Lines)
        {
            Vector3 from = Vector3.Transform(line.From, toCamera);
            Vector3 to = Vector3.Transform(line.To, toCamera);
            if (from.Z < view.Near && to.Z < view.Near)
            {
                continue;
            }

            // What reaches behind the camera is cut off at the lens.
            if (from.Z < view.Near)
            {
                // Keeps the later division by Z above zero. With near 0.1 and depths of 2.1 and
                // -1.9 the share is 0.5, which lands at 0.1.
                from = Vector3.Lerp(to, from, (to.Z - view.Near) / (to.Z - from.Z));
            }
            else if (to.Z < view.Near)
            {
                to = Vector3.Lerp(from, to, (from.Z - view.Near) / (from.Z - to.Z));
            }

            // The nearer end decides. With a reach of 30, lines are full up to 9 m, at 0.6 at 27 m
            // and stay at 0.15 from about 47 m.
            float light = Math.Clamp(1.2f - MathF.Min(from.Z, to.Z) / (reach * 1.5f), 0.15f, 1f);
            var color = new Raylib_cs.Color((byte)(line.Color.R * 255f * light), (byte)(line.Color.G * 255f * light), (byte)(line.Color.B * 255f * light), (byte)255);
            Raylib.DrawLineEx(OnPicture(from, lens, width, height), OnPicture(to, lens, width, height), blueprint.ShowsWorld ? 1f : 2f, color);
        }
    }

    private static Vector2 OnPicture(Vector3 point, float lens, int width, int height) =>
        new(width * 0.5f + point.X / point.Z * lens, height * 0.5f - point.Y / point.Z * lens);
}
