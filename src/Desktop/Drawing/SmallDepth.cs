using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Depths in two bytes instead of four: enough for shadows, and half the memory. The drawing library can't ask the graphics
/// card for them, so this does; where that isn't possible they are as large as any others.
/// </summary>
internal static unsafe class SmallDepth
{
    private const int Texture2D = 0x0DE1, DepthOfSixteen = 0x81A5, Depth = 0x1902, UnsignedShort = 0x1403;

    private static readonly delegate* unmanaged<int, int, int, int, int, int, int, int, void*, void> s_define =
        (delegate* unmanaged<int, int, int, int, int, int, int, int, void*, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glTexImage2D");

    public static uint Load(int width, int height)
    {
        if (s_define == null)
        {
            return Rlgl.LoadTextureDepth(width, height, false);
        }

        uint texture = Rlgl.LoadTextureDepth(1, 1, false);
        Rlgl.EnableTexture(texture);
        s_define(Texture2D, 0, DepthOfSixteen, width, height, 0, Depth, UnsignedShort, null);
        Rlgl.DisableTexture();
        return texture;
    }
}
