using Corvane.ContentBuilder.Baking;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Sky;

/// <summary>
/// Paints the ring of clouds around the town. It stores shapes, not colours: which way the surface faces, how open it lies
/// and how much of the sky it covers. So the same clouds are lit anew at every hour.
/// </summary>
public sealed class CloudBaker : Baker
{
    public const int Width = 4096, Height = 1024;

    /// <summary>The upper edge, in degrees above the horizon.</summary>
    public const float Top = 60f;

    private const float Degree = Width / 360f;

    public override string Output => "sky";

    public override IReadOnlyList<string> Inputs => [];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Sky"];

    public override void Bake(BakeContext context)
    {
        var random = new Random(20);
        var heaps = new List<CloudHeap>();

        // A few big heaps carry the sky; the low and distant ones between them close the ring.
        for (int i = 0; i < 15; i++)
        {
            heaps.Add(new CloudHeap(random, i * 24f + random.NextSingle() * 15f, 1f + random.NextSingle() * 4f, 7f + random.NextSingle() * 7f, 2.5f + random.NextSingle() * 3.5f));
        }

        for (int i = 0; i < 11; i++)
        {
            float wide = 13f + random.NextSingle() * 13f;
            heaps.Add(new CloudHeap(random, i * 32.7f + random.NextSingle() * 17f, 7f + random.NextSingle() * 15f, wide, wide * (0.5f + random.NextSingle() * 0.25f)));
        }

        var pixels = new byte[Width * Height * 4];
        Parallel.For(0, Height, row =>
        {
            float elevation = (Height - row - 0.5f) / Height * Top;
            for (int x = 0; x < Width; x++)
            {
                float yaw = (x + 0.5f) / Degree;
                Span<byte> pixel = pixels.AsSpan((row * Width + x) * 4, 4);
                foreach (CloudHeap heap in heaps)
                {
                    heap.Paint(yaw, elevation, pixel);
                }
            }
        });
        using FileStream file = File.Create(Path.Combine(context.Output, "clouds.png"));
        PngWriter.Write(file, Width, Height, 4, pixels);
    }
}
