using Corvane.ContentBuilder.Town.Layout;

namespace Corvane.ContentBuilder.Town;

/// <summary>What neighbours paint when they have paint left: three ranges, one before the other, as their district sees the world.</summary>
public static class WallView
{
    private const float Nearer = 0.007f;

    /// <param name="passed">How many metres of the wall lie to the left: what is painted goes on behind posts.</param>
    /// <param name="foot">How high the painting begins at a place.</param>
    /// <param name="crest">How high a range reaches there, given what it swings: from −1 to 1.</param>
    public static void Build(MeshBuilder mesh, Garden garden, float length, float passed, float front, Func<float, float> foot, Func<int, float, float, float> crest)
    {
        int columns = Math.Max(1, (int)MathF.Round(length / (mesh.Near ? 0.25f : 0.8f)));
        for (int range = 0; range < garden.Ranges.Length; range++)
        {
            Paint paint = Paint.Plain(garden.Ranges[range]);
            float z = front - range * Nearer;
            for (int i = 0; i < columns; i++)
            {
                float left = length * i / columns, right = length * (i + 1) / columns;
                mesh.Quad(paint, new(left, foot(left), z), new(right, foot(right), z), new(right, Crest(right, true), z), new(left, Crest(left, false), z), 9f);
            }

            float Crest(float at, bool isRight) => MathF.Max(foot(at), crest(range, at, Swing(garden.View, (passed + at) * (1f + 0.23f * range) + range * 1.7f, isRight)));
        }
    }

    /// <param name="isRight">Where a tower ends, it still has its own height.</param>
    private static float Swing(GardenView view, float at, bool isRight)
    {
        const float Tower = 0.62f, Wave = 1.3f;
        float part = at / Wave - MathF.Floor(at / Wave);
        return view switch
        {
            GardenView.Hills => MathF.Sin(at * 1.5f) * 0.7f + MathF.Sin(at * 3.7f) * 0.3f,
            GardenView.Waves => 1f - 2f * MathF.Abs(MathF.Sin(at * 2.1f)),
            GardenView.Mountains => 1f - 4f * MathF.Abs(part - 0.5f),
            GardenView.Sails => 1f - 2f * part,
            _ => 2f * Noise.At((int)MathF.Floor((isRight ? at - 0.01f : at + 0.01f) / Tower), 5) - 1f,
        };
    }
}
