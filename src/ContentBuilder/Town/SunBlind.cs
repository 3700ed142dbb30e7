namespace Corvane.ContentBuilder.Town;

/// <summary>A piece of cloth over a window, with a short hem.</summary>
public static class SunBlind
{
    /// <param name="top">Where it leaves the wall.</param>
    public static void Build(MeshBuilder mesh, Paint cloth, float left, float right, float top, float fall, float reach)
    {
        const float Hem = 0.16f, Wall = -0.04f;
        float low = top - fall;
        mesh.Cloth(cloth, new(left, low, -reach), new(right, low, -reach), new(right, top, Wall), new(left, top, Wall));
        mesh.Cloth(cloth, new(left, low - Hem, -reach), new(right, low - Hem, -reach), new(right, low, -reach), new(left, low, -reach));
    }
}
