using System.Numerics;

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

        float length = (to - from).Length();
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
}
