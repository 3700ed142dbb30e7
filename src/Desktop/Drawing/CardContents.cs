/*
 * Lists the textures and buffers on the graphics card with their sizes, by asking OpenGL through
 * function pointers. Tell tries one object number after another, lets Measure size each texture
 * and sums up entries of the same name. Labels stored by Name come back through Measure. All of it
 * needs the thread that holds the OpenGL context, and Tell changes which texture and buffer are
 * bound.
 */
using System.Text;

namespace Corvane.Desktop.Drawing;

/// <summary>What lies on the graphics card, for makers who want to know where the memory is. Without a card all of it is the game's own.</summary>
internal static unsafe class CardContents
{
    /// <summary>
    /// LongestName includes the zero byte that ends a label, so 63 bytes remain for text.
    /// </summary>
    private const int Texture2D = 0x0DE1, Width = 0x1000, Height = 0x1001, ArrayBuffer = 0x8892, BufferSize = 0x8764, Texture = 0x1702, LongestName = 64;

    /// <summary>The bits of a pixel: red, green, blue, alpha, depth and grey.</summary>
    private static readonly int[] s_bits = [0x805C, 0x805D, 0x805E, 0x805F, 0x884A, 0x8060];

    /// <summary>Numbers are given again, so that no more are ever in use than were at once.</summary>
    private const uint MostNumbers = 1 << 14;

    private static readonly delegate* unmanaged<uint, byte> s_isTexture = (delegate* unmanaged<uint, byte>)Find("glIsTexture"), s_isBuffer = (delegate* unmanaged<uint, byte>)Find("glIsBuffer");
    private static readonly delegate* unmanaged<int, uint, void> s_bindTexture = (delegate* unmanaged<int, uint, void>)Find("glBindTexture"), s_bindBuffer = (delegate* unmanaged<int, uint, void>)Find("glBindBuffer");
    private static readonly delegate* unmanaged<int, int, int, int*, void> s_measureTexture = (delegate* unmanaged<int, int, int, int*, void>)Find("glGetTexLevelParameteriv");
    private static readonly delegate* unmanaged<int, int, int*, void> s_measureBuffer = (delegate* unmanaged<int, int, int*, void>)Find("glGetBufferParameteriv");
    /// <summary>
    /// Not every driver offers labels, so both label functions are checked for null before they are
    /// called.
    /// </summary>
    private static readonly delegate* unmanaged<int, uint, int, byte*, void> s_name = (delegate* unmanaged<int, uint, int, byte*, void>)Find("glObjectLabel");
    private static readonly delegate* unmanaged<int, uint, int, int*, byte*, void> s_tellName = (delegate* unmanaged<int, uint, int, int*, byte*, void>)Find("glGetObjectLabel");

    /// <summary>Lets the card remember what a texture shows, where it can.</summary>
    public static void Name(uint texture, string name)
    {
        if (s_name != null)
        {
            fixed (byte* text = Encoding.UTF8.GetBytes(name))
            {
                // The length is in UTF-8 bytes, not characters: an é counts as two.
                s_name(Texture, texture, Math.Min(LongestName - 1, Encoding.UTF8.GetByteCount(name)), text);
            }
        }
    }

    /// <summary>Names and sizes of everything on it, the largest first.</summary>
    public static List<string> Tell()
    {
        List<(string Name, double Megabytes)> all = [];
        // Zero never names an object in OpenGL. Textures and buffers are numbered apart, so the
        // same number may stand for one of each and is tried for both.
        for (uint number = 1; number < MostNumbers; number++)
        {
            if (s_isTexture != null && s_isTexture(number) != 0)
            {
                all.Add(Measure(number));
            }

            if (s_isBuffer != null && s_isBuffer(number) != 0)
            {
                int size = 0;
                // The size is asked of whatever is bound, not of a number, so binding comes first.
                s_bindBuffer(ArrayBuffer, number);
                s_measureBuffer(ArrayBuffer, BufferSize, &size);
                all.Add(("corners and triangles", size / 1e6));
            }
        }

        if (s_isBuffer != null)
        {
            // Otherwise the last buffer measured would stay bound for the code that draws next.
            s_bindBuffer(ArrayBuffer, 0);
        }

        s_bindTexture(Texture2D, 0);
        // The first line is the total. Below it, entries of one name become one line: three
        // textures of 2 MB with the same label and size show as 6.0 MB and 3 ×. Groups are ordered
        // by their sum, so many small things can stand above one large one.
        return
        [
            FormattableString.Invariant($"{all.Sum(static one => one.Megabytes),8:0.0} MB in {all.Count} textures and buffers; {MeshRoom.Left / 1e6:0.0} MB of them wait for other meshes"),
            .. all.GroupBy(static one => one.Name, static one => one.Megabytes).OrderByDescending(static group => group.Sum())
                .Select(static group => FormattableString.Invariant($"{group.Sum(),8:0.0} MB {group.Count(),5} × {group.Key}")),
        ];
    }

    private static (string Name, double Megabytes) Measure(uint texture)
    {
        int width = 0, height = 0, bits = 0;
        double pixels = 0.0;
        s_bindTexture(Texture2D, texture);
        s_measureTexture(Texture2D, 0, Width, &width);
        s_measureTexture(Texture2D, 0, Height, &height);
        // A part that the format lacks adds 0, so four colours of 8 bits give 32, and a plain
        // depth texture only its depth bits.
        foreach (int kind in s_bits)
        {
            int part = 0;
            s_measureTexture(Texture2D, 0, kind, &part);
            bits += part;
        }

        // Adds up all smaller sizes until the card reports a width of 0 for one that doesn't
        // exist. A full chain from 256 × 256 has 87381 pixels, about 0.35 MB at 32 bits. Width and
        // height are asked again for each size, since the card knows them exactly.
        for (int size = 0, wide = width, high = height; wide > 0; size++)
        {
            pixels += (double)wide * high;
            s_measureTexture(Texture2D, size + 1, Width, &wide);
            s_measureTexture(Texture2D, size + 1, Height, &high);
        }

        string name = "";
        if (s_tellName != null)
        {
            byte* text = stackalloc byte[LongestName];
            int length = 0;
            s_tellName(Texture, texture, LongestName, &length, text);
            // The driver tells the length without the closing zero, so only the label's own bytes
            // are read.
            name = Encoding.UTF8.GetString(text, length) + " ";
        }

        // The size is part of the name, so textures with one label but different sizes are listed
        // apart. Bits become bytes, then megabytes of a million bytes.
        return ($"{name}{width} × {height}", pixels * bits / 8.0 / 1e6);
    }

    private static nint Find(string function) => SystemLibrary.Find(SystemLibrary.Graphics, function);
}
