using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>What a face is covered with: a material, a tint, and how many metres its texture spans (0: it has none).</summary>
/// <param name="Glow">How much of it shines once the lamps are lit, 0 to 1.</param>
public readonly record struct Paint(string Material, Color Color, float Span = 0f, float Glow = 0f)
{
    public const string Surface = "surface/sheet", Leaves = "leaf/plain", Shiny = "gloss/plain", Cable = "wire/plain", Glass = "window/sheet", Distant = "far/plain", Closing = "shutter/sheet";

    public static Paint Plain(Color color, float glow = 0f) => new(Surface, color, 0f, glow);

    public static Paint Plain(string color, float glow = 0f) => Plain(Color.Parse(color), glow);

    public static Paint Plaster(Color color) => new("surface/plaster", color, 8f);

    public static Paint Plaster(string color) => Plaster(Color.Parse(color));

    public static Paint Tiles(Color color) => new("surface/tiles", color, 1.2f);

    public static Paint Asphalt(Color color) => new("surface/asphalt", color, 12f);

    public static Paint Paving(Color color) => new("surface/paving", color, 3.2f);

    public static Paint Planks(Color color) => new("surface/planks", color, 1.6f);

    public static Paint Grass(Color color) => new("surface/grass", color, 10f);

    public static Paint Sand(Color color) => new("surface/sand", color, 4f);

    public static Paint Gloss(Color color) => new(Shiny, color);

    public static Paint Leaf(Color color) => new(Leaves, color);

    public Paint Lit(float glow) => this with { Glow = glow };

    public Paint Shaded(float by) => this with { Color = Color * by };
}
