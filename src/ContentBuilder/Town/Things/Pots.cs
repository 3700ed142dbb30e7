namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A row of plants that somebody waters every morning.</summary>
public static class Pots
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        for (float x = -0.5f; x <= 0.55f; x += 0.42f + 0.12f * random.NextSingle())
        {
            FlowerPot.Build(mesh, new(x, 0f, (random.NextSingle() - 0.5f) * 0.2f), 0.7f + 0.55f * random.NextSingle(), random);
        }
    }
}
