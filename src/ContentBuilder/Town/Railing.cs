/*
 * Draws a railing between two points as posts and bars, fewer of them on a mesh that isn't near,
 * after Stop has put one fence box along it; a far mesh gets neither.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>Posts with two bars between them.</summary>
public static class Railing
{
    public static void Build(MeshBuilder mesh, Paint paint, Vector3 from, Vector3 to, float height = 1.05f)
    {
        if (mesh.Far)
        {
            return;
        }

        Stop(mesh, from, to, height);
        float length = (to - from).Length();
        // Counts gaps, so one post more is set: 7 m near gives 5 gaps and 6 posts.
        int posts = Math.Max(1, (int)MathF.Round(length / (mesh.Near ? 1.5f : 3f)));
        Vector3 up = new(0f, height, 0f);
        for (int i = 0; i <= posts; i++)
        {
            Vector3 at = Vector3.Lerp(from, to, i / (float)posts);
            mesh.Tube(paint, at, at + up, 0.045f, 0.045f, 5, mesh.Near);
        }

        mesh.Tube(paint, from + up, to + up, 0.04f, 0.04f, 5);
        if (mesh.Near)
        {
            mesh.Tube(paint, from + up * 0.5f, to + up * 0.5f, 0.025f, 0.025f, 4);
        }
    }

    private static void Stop(MeshBuilder mesh, Vector3 from, Vector3 to, float height)
    {
        const float Half = 0.05f;
        Pose pose = mesh.Pose;
        Vector3 start = pose.Point(from), way = pose.Point(to) - start;
        // The box is laid out along this pose's z axis; the caller's pose must come back
        // afterwards for the posts.
        mesh.Pose = new Pose(start, Maths.Yaw(way));
        mesh.Fence(new(-Half, MathF.Min(0f, way.Y), -Half), new(Half, MathF.Max(0f, way.Y) + height, Maths.Level(way).Length() + Half));
        mesh.Pose = pose;
    }
}
