namespace Corvane.Desktop.Drawing;

/// <summary>All that one picture of the world shows.</summary>
public sealed class WorldScene
{
    public Scenery Scenery { get; set; } = new();

    public Crowd Crowd { get; } = new();

    public PropBatch Props { get; } = new();

    public DrawnEffects? Effects { get; set; }

    public LampField Lamps { get; set; } = new();
}
