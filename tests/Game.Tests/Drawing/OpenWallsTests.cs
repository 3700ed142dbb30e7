/*
 * Builds two garden walls that cross behind a person and asks which of them the lens looks
 * through. Find fills an array with planes and returns how many it used; Hold then tells whether a
 * point lies in what they cut away.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Game.Core;
using Corvane.Game.Tests.Player;

namespace Corvane.Game.Tests.Drawing;

/// <summary>Somebody stands with his back in a corner of garden walls, and the lens behind both.</summary>
public sealed class OpenWallsTests : IDisposable
{
    private static readonly Vector3 s_person = new(0f, 1f, 0f);
    private readonly PlayerCourse _course = new();

    public OpenWallsTests()
    {
        // This wall fills z from -0.7 to -0.5, and the next one the same span of x.
        _course.Box(new Vector3(0f, 1f, -0.6f), new Vector3(20f, 2f, 0.2f), layer: Layers.Obstacle);
        _course.Box(new Vector3(-0.6f, 1f, 0f), new Vector3(0.2f, 2f, 20f), layer: Layers.Obstacle);
    }

    public void Dispose() => _course.Dispose();

    [Theory]
    [InlineData("behind both", -1.2f, -1.3f, true, true)]
    [InlineData("behind one, along the other", 0f, -1.8f, true, false)]
    [InlineData("before them", 1.2f, 1.2f, false, false)]
    public void Each_wall_that_the_lens_looks_through_goes_as_far_as_it_reaches(string where, float x, float z, bool isFirstGone, bool isSecondGone)
    {
        var planes = new Vector4[OpenWalls.Most];

        int count = OpenWalls.Find(_course.Host.Physics, new Vector3(x, 1.5f, z), s_person, planes);

        // The points lie 0.01 inside either face and eight metres from the person, so a wall has
        // to go in its full thickness and far along its length.
        Assert.True((isFirstGone, isSecondGone) == (IsGone(new Vector2(8f, -0.69f)) && IsGone(new Vector2(8f, -0.51f)), IsGone(new Vector2(-0.69f, 8f)) && IsGone(new Vector2(-0.51f, 8f))), where);
        // Points behind the wall and in the garden before it must stay.
        Assert.False(IsGone(new Vector2(8f, -1.2f)) || IsGone(new Vector2(8f, 0f)), where);

        bool IsGone(Vector2 place) => OpenWalls.Hold(planes.AsSpan(0, count), new Vector3(place.X, 1.5f, place.Y));
    }
}
