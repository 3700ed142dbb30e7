/*
 * Lays a strip of light on ground made of physics boxes and compares its height, its slope and the
 * share of its length that is left.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Game.Tests.Player;

namespace Corvane.Game.Tests.Drawing;

public sealed class GroundHeightsTests
{
    /// <summary>A road at 0 with a pavement from x = 4 on, and a street that climbs by one in ten.</summary>
    [Theory]
    [InlineData(0f, 1f, 0f, 0f)]
    [InlineData(2f, 0.5f, 0f, 0f)]
    [InlineData(8f, 1f, 0.15f, 0f)]
    [InlineData(-30f, 1f, 1f, -0.3f)]
    public void Light_lies_on_the_ground_and_ends_before_a_kerb(float x, float left, float height, float rise)
    {
        using var course = new PlayerCourse();
        course.Box(new Vector3(0f, -0.5f, 0f), new Vector3(20f, 1f, 20f));
        // Its top is at -0.35 + 0.5 = 0.15, which makes the kerb at x = 4.
        course.Box(new Vector3(14f, -0.35f, 0f), new Vector3(20f, 1f, 20f));
        course.Box(new Vector3(-30f, 0.5f, 0f), new Vector3(30f, 1f, 20f), Quaternion.CreateFromAxisAngle(Vector3.UnitZ, -MathF.Atan(0.1f)));
        Vector3 middle = new(x, 0.7f, 0.2f), toEnd = new(3f, 0f, 0f);
        var ground = new GroundHeights(course.Host.Physics);
        ground.Begin(middle);
        Assert.Equal(rise / 3f, ground.LeanAt(middle).X, 0.01f);
        // Lay moves both vectors by reference, so LeanAt has to be asked before it and the heights
        // checked after it. From x = 2 the strip would reach to 5, past the kerb, and is
        // shortened.
        Assert.InRange(ground.Lay(ref middle, ref toEnd), left - 0.2f, left + 0.2f);
        Assert.InRange(middle.Y, height - 0.04f, height + 0.04f);
        Assert.InRange(toEnd.Y, rise - 0.06f, rise + 0.06f);
    }
}
