/*
 * Makes a potted plant whose measures all follow from its height: a tapering pot with a rim,
 * earth, a clump of leaves and, close by, perhaps blossoms. Build makes what is seen, while Stand
 * also fences off the ground between the pot and a wall at z = 0.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

public static class FlowerPot
{
    /// <summary>Which part of it is the pot, and half as wide that is.</summary>
    private const float Clay = 0.36f, Width = 0.55f;

    /// <summary>One at the foot of a wall, through which nobody walks.</summary>
    public static void Stand(MeshBuilder mesh, Vector3 at, float height, Random random)
    {
        // The same radius as in Build: a height of 1 gives a pot of 0.36 and a half width of
        // 0.198.
        float half = height * Clay * Width;
        Build(mesh, at, height, random);
        // Set even where Build draws nothing for the distance.
        mesh.Fence(at - new Vector3(half, 0f, half), new Vector3(at.X + half, at.Y + height, 0f));
    }

    public static void Build(MeshBuilder mesh, Vector3 at, float height, Random random)
    {
        if (mesh.Far)
        {
            return;
        }

        float pot = height * Clay, radius = pot * Width;
        // Two of the four draws fall to the last colour.
        Color clay = random.Next(4) switch { 0 => Color.Parse("2F7F9F"), 1 => Color.Parse("E9E2D2"), _ => Color.Parse("C4653E") };
        mesh.Tube(Paint.Plain(clay), at, at + new Vector3(0f, pot, 0f), radius * 0.72f, radius, 7);
        mesh.Tube(Paint.Plain(clay * 1.08f), at + new Vector3(0f, pot * 0.86f, 0f), at + new Vector3(0f, pot, 0f), radius * 1.1f, radius * 1.1f, 7);
        // A little below the rim, which therefore stands over it.
        mesh.Disc(Paint.Plain("4A3A2C"), at + new Vector3(0f, pot * 0.96f, 0f), Vector3.UnitY, radius, 7);
        Color green = Color.Lerp(Color.Parse("4F8A3E"), Color.Parse("7FAE4C"), random.NextSingle());
        Vector3 heart = at + new Vector3(0f, pot + height * 0.34f, 0f);
        // The leaves reach from about 0.37 to 1.03 of the height, just clear of the pot.
        Foliage.Clump(mesh, heart, new Vector3(height * 0.3f, height * 0.33f, height * 0.3f), heart - Vector3.UnitY * height * 0.3f, mesh.Near ? 22 : 7, height * (mesh.Near ? 0.37f : 0.6f), green, random, false);
        if (mesh.Near && random.Next(2) == 0)
        {
            Color flower = random.Next(3) switch { 0 => Color.Parse("E04A5A"), 1 => Color.Parse("F3B63A"), _ => Color.Parse("E58AB8") };
            Foliage.Bloom(mesh, heart + Vector3.UnitY * height * 0.05f, new Vector3(height * 0.35f), 9, height * 0.16f, flower, random);
        }
    }
}
