/*
 * Draws a small depth map with a roof over open ground and asks whether triangles lie in the sun,
 * in the shade or partly in both.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;

namespace Corvane.Game.Tests.Drawing;

public sealed class SunnyPlacesTests
{
    private const int Size = 64;
    /// <summary>
    /// The smaller depth is nearer to the sun, so the roof shades the ground and not the other way
    /// round.
    /// </summary>
    private const ushort Ground = 30_000, Roof = 20_000;

    /// <summary>A roof hangs over the points from 32 to 47 on both axes.</summary>
    [Theory]
    [InlineData(5, 5, 20, 20, Ground, Sunlight.All)]
    [InlineData(34, 34, 45, 45, Ground, Sunlight.None)]
    [InlineData(34, 34, 45, 45, Roof, Sunlight.All)]
    [InlineData(20, 20, 40, 40, Ground, Sunlight.Some)]
    [InlineData(20, 33, 31, 45, Ground, Sunlight.All)]
    [InlineData(20, 33, 32, 45, Ground, Sunlight.Some)]
    [InlineData(50, 50, 80, 80, Ground, Sunlight.Some)]
    public void A_triangle_lies_in_the_sun_or_in_the_shade_only_where_all_of_it_does(int left, int low, int right, int high, int depth, object expected)
    {
        var places = new SunnyPlaces();
        var depths = new ushort[Size * Size];
        for (int i = 0; i < depths.Length; i++)
        {
            depths[i] = i % Size is >= 32 and < 48 && i / Size is >= 32 and < 48 ? Roof : Ground;
        }

        // With the identity, corners are given directly in points of the map and in its depths. A
        // triangle up to 31 misses the roof, one up to 32 touches it, and one up to 80 leaves the
        // map of 64.
        places.Show(depths, Size, Matrix4x4.Identity);
        Vector3 a = new(left, low, depth), b = new(right, low, depth), c = new(right, high, depth);
        int many = 10_000, none = 0;

        Assert.Equal(expected, places.Find(a, b, c, ref many));
        // The order of the corners must not matter.
        Assert.Equal(expected, places.Find(c, b, a, ref many));
        // With nothing left to spend the answer is Unknown instead of a guess.
        Assert.Equal(Sunlight.Unknown, places.Find(a, b, c, ref none));
    }
}
