using Corvane.Engine;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>The graphics card's drawing orders. They all go through here, so none is left out when they are counted.</summary>
public static unsafe class Card
{
    /// <summary>
    /// Some drivers build into the shader where in its buffer an array begins, if that is nearer to the start or to another
    /// array than this. They would compile it anew for each new place, and hold up the picture.
    /// </summary>
    public const int ApartBytes = 2048;

    /// <summary>
    /// Some drivers take a mesh whose arrays have changed their places so often for one that always does, and compile each
    /// shader once more for it.
    /// </summary>
    public const int ManyChanges = 6;

    private const int Renderer = 0x1F01, PicturesOfCard = 3;

    /// <summary>An order that takes long: the driver compiles the shader for it.</summary>
    private const string Painting = "painting with";

    private static readonly delegate* unmanaged<void> s_begin = (delegate* unmanaged<void>)SystemLibrary.Find(SystemLibrary.Graphics, "glFlush");

    private static int s_pictures;

    /// <summary>
    /// How many pictures need buffers of their own: while one is prepared, a graphics card still reads those before it. The
    /// driver that does a card's work has read everything when a picture is shown.
    /// </summary>
    public static int Pictures => s_pictures != 0 ? s_pictures : s_pictures = IsProcessor() && !IsPretended ? 1 : PicturesOfCard;

    /// <summary>Draws as a graphics card does also where there is none, however long that takes: for makers who want to see what most players see. To be set before anything is drawn.</summary>
    public static bool IsPretended { get; set; }

    /// <summary>Orders since the program started.</summary>
    public static long Calls { get; private set; }

    public static long Triangles { get; private set; }

    /// <summary>The name of the shader that paints now.</summary>
    public static string Shader { get; set; } = "";

    /// <summary>
    /// How often the driver had carried out all orders so far. Only then may that change which they read in the game's own
    /// memory.
    /// </summary>
    public static int Done { get; private set; }

    /// <summary>Shows what was drawn into the window.</summary>
    public static void Show()
    {
        Raylib.SwapScreenBuffer();
        NoteDone();
    }

    /// <summary>Waits until everything is painted.</summary>
    public static void Finish()
    {
        Raylib.MemFree(Rlgl.ReadScreenPixels(1, 1));
        NoteDone();
    }

    /// <summary>Changes a part of a buffer when its turn comes. A driver with a thread of its own takes small pieces along, and lets the game wait for larger ones.</summary>
    public static void Write<T>(uint buffer, ReadOnlySpan<T> items, int at)
        where T : unmanaged
    {
        const int MostTaken = 8000;
        int length = items.Length * sizeof(T), piece = Pictures > 1 ? length : MostTaken;
        fixed (T* data = items)
        {
            for (int from = 0; from < length; from += piece)
            {
                Rlgl.UpdateVertexBuffer(buffer, (byte*)data + from, Math.Min(piece, length - from), at + from);
            }
        }
    }

    /// <summary>Lets a driver begin with all that it was told so far.</summary>
    public static void Begin()
    {
        if (s_begin != null)
        {
            s_begin();
        }
    }

    /// <summary>Draws corners that the shader makes up itself.</summary>
    public static void Draw(int corners)
    {
        Count(corners, 1);
        long begun = Effort.Begin();
        Rlgl.DrawVertexArray(0, corners);
        Effort.End(begun, Painting, Shader);
    }

    public static void Draw(int corners, int copies)
    {
        Count(corners, copies);
        long begun = Effort.Begin();
        Rlgl.DrawVertexArrayInstanced(0, corners, copies);
        Effort.End(begun, Painting, Shader);
    }

    public static void DrawIndexed(int first, int indices)
    {
        Count(indices, 1);
        long begun = Effort.Begin();
        Rlgl.DrawVertexArrayElements(first, indices, null);
        Effort.End(begun, Painting, Shader);
    }

    public static void DrawIndexed(int first, int indices, int copies)
    {
        Count(indices, copies);
        long begun = Effort.Begin();
        Rlgl.DrawVertexArrayElementsInstanced(first, indices, null, copies);
        Effort.End(begun, Painting, Shader);
    }

    private static bool IsProcessor()
    {
        var tell = (delegate* unmanaged<int, sbyte*>)SystemLibrary.Find(SystemLibrary.Graphics, "glGetString");
        return tell != null && new string(tell(Renderer)).StartsWith("llvmpipe", StringComparison.Ordinal);
    }

    private static void NoteDone()
    {
        Done++;
        MeshRoom.TakeBack();
    }

    private static void Count(int corners, int copies)
    {
        Calls++;
        Triangles += corners / 3 * copies;
    }
}
