/*
 * Checks that CutClearTop removes fully transparent rows from the top of a picture, keeps two of
 * them above the highest visible one and returns the share of the height that is left.
 */
using Corvane.Desktop.Drawing;
using Raylib_cs;

namespace Corvane.Game.Tests.Drawing;

public sealed class ClearTopTests
{
    [Theory]
    [InlineData(0, 0, 8)]
    [InlineData(2, 3, 8)]
    [InlineData(5, 0, 5)]
    [InlineData(7, 3, 3)]
    public void Only_the_sky_above_the_highest_cloud_goes_and_a_soft_edge_stays(int highest, int column, int left)
    {
        const int Width = 4, Height = 8;
        byte[] pixels = new byte[Width * Height * 4];
        // Sets only the alpha byte, to the faintest value. With row 5 of 8 as the highest, 3 rows
        // and 2 of edge leave 5; with row 2 nothing goes.
        pixels[((highest * Width) + column) * 4 + 3] = 1;
        using var clouds = new PreparedTexture(pixels, Width, Height, PixelFormat.UncompressedR8G8B8A8, withSizes: false);
        Assert.Equal(left / (float)Height, clouds.CutClearTop());
        Assert.Equal((Width, left), (clouds.Kind.Width, clouds.Kind.Height));
    }
}
