using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A trough below a window with more in it than it can hold.</summary>
public static class FlowerBox
{
    private const float High = 0.24f, Deep = 0.26f;
    private static readonly string[] Blossoms = ["E0457F", "F2B92E", "F08A3C", "F6F0E4"];

    /// <param name="top">Its rim; the sill above it stands out less.</param>
    public static void Build(MeshBuilder mesh, float left, float right, float top, Color color, Random random)
    {
        const float Out = 0.16f;
        mesh.Box(Paint.Plain(color), new(left, top - High, -Out - Deep), new(right, top, -Out), mesh.Near ? Sides.All & ~Sides.Back : Sides.Front | Sides.Bottom);
        Color green = Color.Lerp(Color.Parse("5C8F42"), Color.Parse("93B44C"), random.NextSingle());
        Paint flower = Paint.Leaf(Color.Parse(Blossoms[random.Next(Blossoms.Length)]));
        float length = right - left;

        // However many leaves it has at this distance, the next box stays the same.
        var luck = new Random(random.Next());
        Vector3 middle = new((left + right) / 2f, top + 0.03f, -Out - Deep * 0.6f), radii = new(length * 0.52f, 0.2f, 0.2f);
        Foliage.Clump(mesh, middle, radii, middle - Vector3.UnitY * 0.3f, (int)(length * (mesh.Near ? 13f : 4f)), mesh.Near ? 0.34f : 0.6f, green, luck, false);
        for (int i = (int)(length * (mesh.Near ? 7f : 2f)); i > 0; i--)
        {
            Foliage.Blossom(mesh, flower, middle + radii * new Vector3(luck.NextSingle() * 1.8f - 0.9f, luck.NextSingle() - 0.3f, -1.1f), Vector3.Normalize(new(0f, 0.4f, -1f)), mesh.Near ? 0.14f : 0.26f);
        }
    }
}
