namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Two families' washing over the alley between them.</summary>
public static class WashingLine
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        float high = 4.2f + 0.6f * random.NextSingle();
        Balcony.Washing(mesh, -2.6f, 2.6f, high, 0f, random);
        if (random.Next(2) == 0)
        {
            Balcony.Washing(mesh, -2.6f, 2.6f, high + 0.5f, 0.7f, random);
        }
    }
}
