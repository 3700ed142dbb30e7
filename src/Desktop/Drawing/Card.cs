using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>The graphics card's drawing orders. They all go through here, so none is left out when they are counted.</summary>
internal static unsafe class Card
{
    /// <summary>Orders since the program started.</summary>
    public static long Calls { get; private set; }

    public static long Triangles { get; private set; }

    /// <summary>Draws corners that the shader makes up itself.</summary>
    public static void Draw(int corners)
    {
        Count(corners, 1);
        Rlgl.DrawVertexArray(0, corners);
    }

    public static void Draw(int corners, int copies)
    {
        Count(corners, copies);
        Rlgl.DrawVertexArrayInstanced(0, corners, copies);
    }

    public static void DrawIndexed(int first, int indices)
    {
        Count(indices, 1);
        Rlgl.DrawVertexArrayElements(first, indices, null);
    }

    public static void DrawIndexed(int first, int indices, int copies)
    {
        Count(indices, copies);
        Rlgl.DrawVertexArrayElementsInstanced(first, indices, null, copies);
    }

    private static void Count(int corners, int copies)
    {
        Calls++;
        Triangles += corners / 3 * copies;
    }
}
