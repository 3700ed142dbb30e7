/*
 * Asks LightReach for the shader of single small triangles and compares it with what their place
 * calls for. The tests first give it the eye and the person, then the sun, then the bodies that
 * throw shadows, and only then ask. Find begins with the variant it is handed and may answer with
 * another one, depending on what lies before the person, what is in shadow and what is turned from
 * the sun.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine;

namespace Corvane.Game.Tests.Drawing;

/// <summary>The cheapest shader that still paints a triangle right. The eye looks north at somebody ten metres away, the sun stands in the south-east.</summary>
public sealed class LightReachTests
{
    private static readonly Vector3 s_eye = new(0f, 2f, 0f), s_toSun = Vector3.Normalize(new Vector3(1f, 2f, -1f));

    [Theory]
    [InlineData("before him", 0f, 1.5f, 5f, "Close")]
    [InlineData("above the line of sight", 0f, 6f, 5f, "Still")]
    [InlineData("ground before him", 0f, 0f, 5f, "Still")]
    [InlineData("behind him", 0f, 1.5f, 14f, "Still")]
    [InlineData("beside the lens", 0.4f, 2f, 0f, "Close")]
    [InlineData("behind the lens", 0f, 2f, -3f, "Still")]
    [InlineData("part of an awning that vanishes", 4f, 3f, 6f, "Close")]
    [InlineData("in somebody's shadow", -10.6f, 0f, 20.6f, "Shaded")]
    [InlineData("above him, in the sun", -9.4f, 3.2f, 19.4f, "Still")]
    [InlineData("beside his shadow", -10f, 0f, 24f, "Still")]
    public void A_triangle_is_known_by_where_it_lies(string what, float x, float y, float z, string expected)
    {
        // The person stands at z = 10 with W at 0, so nothing but what is near the line to him or
        // near the lens opens. The body at (-10, 1, 20) explains the last three cases: from
        // (-10.6, 0, 20.6) the way to the sun passes through (-10, 1.2, 20), inside it, while
        // (-9.4, 3.2, 19.4) lies on such a line too, but on the sunny side of the body.
        LightReach reach = Begin(new Vector4(0f, 1f, 10f, 0f));

        Assert.True(Find(reach, new Vector3(x, y, z), Vector3.UnitY).ToString() == expected, what);
    }

    [Fact]
    public void Everything_before_him_opens_once_it_has_begun_to_vanish()
    {
        Vector3 beside = new(6f, 2f, 5f), low = new(6f, 0.3f, 5f), ground = new(6f, -0.1f, 5f);

        // Both differ in W alone. At 0.5 even what is six metres aside opens, down to a height of
        // 0.3, but not the ground at -0.1.
        LightReach closed = Begin(new Vector4(0f, 1f, 10f, 0f)), open = Begin(new Vector4(0f, 1f, 10f, 0.5f));

        Assert.Equal(SurfaceVariant.Still, Find(closed, beside, Vector3.UnitY));
        Assert.Equal(SurfaceVariant.Close, Find(open, beside, Vector3.UnitY));
        Assert.Equal(SurfaceVariant.Close, Find(open, low, Vector3.UnitY));
        Assert.Equal(SurfaceVariant.Still, Find(open, ground, Vector3.UnitY));
    }

    [Fact]
    public void Only_what_is_wholly_turned_from_the_sun_is_dark()
    {
        LightReach reach = Begin(new Vector4(0f, 0f, 0f, -1f));
        // The sun's direction has a negative Z, so a normal along +Z is turned from it.
        Vector3 far = new(30f, 1f, 30f), away = Vector3.UnitZ;

        Assert.Equal(SurfaceVariant.Dark, Find(reach, far, away));
        // One corner whose normal faces the sun is enough to keep the whole triangle from being
        // dark.
        Assert.Equal(SurfaceVariant.Still, reach.Find(SurfaceVariant.Still, false, far, far, far, away, away, Vector3.UnitY));
        reach.SetSun(s_toSun, true, 0.6f, Matrix4x4.Identity);
        Assert.Equal(SurfaceVariant.Still, Find(reach, far, away));
        // With false for the second argument even a triangle that faces the sun is dark.
        reach.SetSun(s_toSun, false, 0f, Matrix4x4.Identity);
        Assert.Equal(SurfaceVariant.Dark, Find(reach, far, Vector3.UnitY));
    }

    [Fact]
    public void A_body_throws_its_shadow_from_where_its_bones_have_it_and_only_on_triangles_that_reach_it()
    {
        var reach = new LightReach();
        reach.Begin(s_eye, new Vector4(0f, 0f, 0f, -1f), default, default, []);
        reach.SetSun(Vector3.UnitY, true, 0f, new SunSpace(Vector3.Zero, Vector3.UnitZ).FromWorld);
        // The first bone carries its box 50 metres along X, to between 49.5 and 50.5. The empty
        // box of the second bone must add nothing.
        reach.AddCaster([Box.Around(Vector3.Zero, Vector3.One), Box.Empty], [Matrix4x4.CreateTranslation(50f, 0f, 0f), Matrix4x4.Identity]);

        Assert.Equal(SurfaceVariant.Shaded, Behind(new Vector2(49f, 0f), new Vector2(51f, 0f), new Vector2(50f, 3f)));
        // This is where the box would be without its bone, so no shadow may fall here.
        Assert.Equal(SurfaceVariant.Still, Behind(new Vector2(-1f, 0f), new Vector2(1f, 0f), new Vector2(0f, 3f)));

        // A long one passes by, though a box around it would hold the body.
        Assert.Equal(SurfaceVariant.Still, Behind(new Vector2(48f, 0f), new Vector2(54f, 6f), new Vector2(48f, 6f)));
        // Both long triangles share the slanting edge y = x - 48. At x = 49.5 it is at 1.5, above
        // the body's top of 0.5, so only the triangle below the edge holds the body.
        Assert.Equal(SurfaceVariant.Shaded, Behind(new Vector2(48f, 0f), new Vector2(54f, 6f), new Vector2(54f, 0f)));

        SurfaceVariant Behind(Vector2 a, Vector2 b, Vector2 c) =>
            reach.Find(SurfaceVariant.Shaded, false, new Vector3(a, -5f), new Vector3(b, -5f), new Vector3(c, -5f), Vector3.UnitY, Vector3.UnitY, Vector3.UnitY);
    }

    /// <summary>
    /// Puts a flat triangle, 0.2 wide and 0.1 deep, around the place, with one normal for all its
    /// corners.
    /// </summary>
    private static SurfaceVariant Find(LightReach reach, Vector3 middle, Vector3 facing) => reach.Find(
        SurfaceVariant.Close, false, middle - new Vector3(0.1f, 0f, 0f), middle + new Vector3(0.1f, 0f, 0f), middle + new Vector3(0f, 0f, 0.1f), facing, facing, facing);

    private static LightReach Begin(Vector4 followed)
    {
        var reach = new LightReach();

        // An awning of two by one by two metres, turned by nothing.
        reach.Begin(s_eye, followed, default, default, [new Vector4(4f, 3f, 6f, 1f), new Vector4(1f, 0f, 0f, 1f), new Vector4(2f, -0.5f, 2f, 0f), new Vector4(0f, 0f, float.MinValue, 1f)]);
        // The sun's space is built from the same direction as the light; otherwise shadows would
        // fall elsewhere than the light suggests.
        reach.SetSun(s_toSun, true, 0f, new SunSpace(Vector3.Zero, s_toSun).FromWorld);
        reach.AddCaster(Box.Around(new Vector3(-10f, 1f, 20f), new Vector3(1f, 2f, 1f)));
        return reach;
    }
}
