using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Coloured pictures with all their smaller sizes on the graphics card. Room for them is asked for once: size by size the
/// driver would move everything after the first. And where people come and go, one takes over the room of another; new
/// memory takes longer to get than a picture to copy.
/// </summary>
internal static unsafe class CardTexture
{
    private const int Texture2D = 0x0DE1;

    /// <summary>So many pixels of each kind wait for somebody new. The largest pictures don't: they find room in the memory that is kept ready for drawing.</summary>
    private const int MostSpare = 3 << 18;

    private static readonly delegate* unmanaged<int, int, uint, int, int, void> s_reserve =
        (delegate* unmanaged<int, int, uint, int, int, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glTexStorage2D");

    private static readonly delegate* unmanaged<int, int, int, int, int, int, uint, uint, void*, void> s_copy =
        (delegate* unmanaged<int, int, int, int, int, int, uint, uint, void*, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glTexSubImage2D");

    private static readonly Dictionary<Kind, Shelf> s_shelves = [];

    /// <summary>Whether this system can fill such room with a picture and its smaller sizes. Shades of grey are the drawing library's business.</summary>
    public static bool Takes(PixelFormat format) => s_reserve != null && s_copy != null
        && format is (PixelFormat.UncompressedR8G8B8A8 or PixelFormat.UncompressedR8G8B8 or PixelFormat.UncompressedR5G6B5);

    /// <summary>Room for a picture; what it shows is chance.</summary>
    public static uint Make(in Kind kind)
    {
        Shelf shelf = ShelfOf(kind);
        if (shelf.Spare.TryPop(out uint texture))
        {
            return texture;
        }

        shelf.Count++;
        if (s_reserve == null)
        {
            return Rlgl.LoadTexture(null, kind.Width, kind.Height, kind.Format, kind.Sizes);
        }

        // The drawing library makes none without a picture, so it begins with one of a single pixel.
        uint colour = 0;
        texture = Rlgl.LoadTexture(&colour, 1, 1, PixelFormat.UncompressedR8G8B8A8, 1);
        Rlgl.EnableTexture(texture);
        (uint format, _, _) = Names(kind.Format);
        s_reserve(Texture2D, kind.Sizes, format, kind.Width, kind.Height);
        return texture;
    }

    /// <summary>Gets room for so many pictures, where nobody minds how long that takes, and keeps it for them.</summary>
    public static void Reserve(in Kind kind, int count)
    {
        Shelf shelf = ShelfOf(kind);
        shelf.Kept = count;
        uint[] made = new uint[Math.Max(0, count - shelf.Count + shelf.Spare.Count)];
        for (int i = 0; i < made.Length; i++)
        {
            made[i] = Make(kind);
        }

        foreach (uint texture in made)
        {
            GiveBack(texture, kind);
        }
    }

    /// <summary>Whether one more picture finds room at once.</summary>
    public static bool HasSpare(in Kind kind) => ShelfOf(kind).Spare.Count > 0;

    /// <summary>Copies one of its sizes.</summary>
    public static void Copy(uint texture, in Kind kind, int size, void* pixels)
    {
        (_, uint order, uint type) = Names(kind.Format);
        Rlgl.EnableTexture(texture);
        s_copy(Texture2D, size, 0, 0, Math.Max(1, kind.Width >> size), Math.Max(1, kind.Height >> size), order, type, pixels);
        Rlgl.DisableTexture();
    }

    /// <summary>Leaves it to the next picture of the same kind.</summary>
    public static void GiveBack(uint texture, in Kind kind)
    {
        Shelf shelf = ShelfOf(kind);
        bool isWanted = shelf.Count <= shelf.Kept || (shelf.Spare.Count + 1) * kind.Width * kind.Height <= MostSpare;
        if (isWanted && (kind.Sizes == 1 || Takes(kind.Format)))
        {
            shelf.Spare.Push(texture);
        }
        else
        {
            shelf.Count--;
            Rlgl.UnloadTexture(texture);
        }
    }

    /// <summary>Lets go of all that nobody took over.</summary>
    public static void Clear()
    {
        foreach (uint texture in s_shelves.Values.SelectMany(static shelf => shelf.Spare))
        {
            Rlgl.UnloadTexture(texture);
        }

        s_shelves.Clear();
    }

    private static Shelf ShelfOf(in Kind kind)
    {
        if (!s_shelves.TryGetValue(kind, out Shelf? shelf))
        {
            s_shelves.Add(kind, shelf = new Shelf());
        }

        return shelf;
    }

    private static (uint Format, uint Order, uint Type) Names(PixelFormat format)
    {
        uint inside, order, type;
        Rlgl.GetGlTextureFormats(format, &inside, &order, &type);
        return (inside, order, type);
    }

    /// <summary>Pictures of the same kind can take each other's place.</summary>
    /// <param name="Sizes">How many there are: each half as large as the one before.</param>
    public readonly record struct Kind(int Width, int Height, PixelFormat Format, int Sizes);

    private sealed class Shelf
    {
        public readonly Stack<uint> Spare = [];

        /// <summary>How many there are, spare or not, and how many of them are never let go.</summary>
        public int Count, Kept;
    }
}
