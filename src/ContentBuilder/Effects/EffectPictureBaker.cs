using Corvane.ContentBuilder.Baking;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Effects;

/// <summary>
/// Draws the small pictures of all effects onto one map. It stores distances instead of colours, so that their edges are
/// sharp at every size: red to the edge, green the order in which a picture vanishes, blue to the edge of its bright core.
/// </summary>
public sealed class EffectPictureBaker : Baker
{
    public const int CellSize = 128;

    public override string Output => "effects";

    public override IReadOnlyList<string> Inputs => ["effects"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Effects", "Engine/Effects/EffectFile.cs"];

    public override void Bake(BakeContext context)
    {
        EffectFile effects = EffectFile.Read(Path.Combine(context.Content, EffectFile.Path));
        const int Size = CellSize * EffectFile.CellsAcross;
        var pixels = new byte[Size * Size * 3];
        Parallel.ForEach(effects.Shapes, shape =>
        {
            var drawing = new ShapeDrawing(shape);
            int left = shape.Cell % EffectFile.CellsAcross * CellSize, top = shape.Cell / EffectFile.CellsAcross * CellSize;
            for (int y = 0; y < CellSize; y++)
            {
                for (int x = 0; x < CellSize; x++)
                {
                    (float body, float order, float core) = drawing.At((x + 0.5f) * 2f / CellSize - 1f, 1f - (y + 0.5f) * 2f / CellSize);
                    int at = ((top + y) * Size + left + x) * 3;
                    pixels[at] = Byte(0.5f + 2f * body);
                    pixels[at + 1] = Byte(order);
                    pixels[at + 2] = Byte(0.5f + 2f * core);
                }
            }
        });
        using FileStream file = File.Create(Path.Combine(context.Output, "shapes.png"));
        PngWriter.Write(file, Size, Size, 3, pixels);
        context.Report($"{effects.Shapes.Count} pictures for {effects.Effects.Count} effects");
    }

    private static byte Byte(float share) => (byte)(Math.Clamp(share, 0f, 1f) * 255f + 0.5f);
}
