using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Depths for shadows: in two bytes instead of four, which is enough and half the memory, and compared by the graphics card
/// while it reads them. The drawing library can't ask for either, so this does.
/// </summary>
internal static unsafe class SmallDepth
{
    private const int Texture2D = 0x0DE1, DepthOfSixteen = 0x81A5, Depth = 0x1902, UnsignedShort = 0x1403;
    private const int MinFilter = 0x2801, MagFilter = 0x2800, Linear = 0x2601, CompareMode = 0x884C, WithGiven = 0x884E;

    private static readonly delegate* unmanaged<int, int, int, int, int, int, int, int, void*, void> s_define =
        (delegate* unmanaged<int, int, int, int, int, int, int, int, void*, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glTexImage2D");

    private static readonly delegate* unmanaged<int, int, int, void> s_set = (delegate* unmanaged<int, int, int, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glTexParameteri");

    public static uint Load(int width, int height)
    {
        if (s_define == null || s_set == null)
        {
            throw new PlatformNotSupportedException("The library that draws is missing. On Debian and Ubuntu: apt install libgl1.");
        }

        uint texture = Rlgl.LoadTextureDepth(1, 1, false);
        Rlgl.EnableTexture(texture);
        s_define(Texture2D, 0, DepthOfSixteen, width, height, 0, Depth, UnsignedShort, null);
        s_set(Texture2D, MinFilter, Linear);
        s_set(Texture2D, MagFilter, Linear);
        s_set(Texture2D, CompareMode, WithGiven);
        Rlgl.DisableTexture();
        return texture;
    }
}
