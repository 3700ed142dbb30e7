using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A picture painted on a wall: gangs mark their ground with them, and children the rest.</summary>
public static class Mural
{
    private static readonly string[] Names = ["wing", "kris", "fish", "crown", "umbrella", "book", "cat", "flower", "frog", "wave", "tooth", "line", "coin", "mask"];

    /// <summary>The place of a mark on the sheet; −1 if nobody knows it.</summary>
    public static int Find(string name) => Array.IndexOf(Names, name);

    public static IReadOnlyList<string> All => Names;

    public static void Paint(MeshBuilder mesh, int mark, float middle, float height, float size, float front)
    {
        float half = size / 2f, z = front - 0.012f;
        var paint = new Paint(Town.Paint.Surface, new Color(0.75f, 0.75f, 0.75f));
        mesh.Picture(paint, Sheet.Mark(mark), new(middle - half, height - half, z), new(middle + half, height - half, z), new(middle + half, height + half, z), new(middle - half, height + half, z));
    }
}
