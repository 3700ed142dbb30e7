/*
 * Tests what a Cover made of house boxes hides from an eye, and which front it reports when the
 * eye stands inside a house. Row builds seven houses side by side, and ToCube gives the view
 * matrix that Update needs. Update has to come before Hides, since the answer depends on the eye
 * and view it was last given.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Tests.Drawing;

public sealed class CoverTests
{
    /// <summary>
    /// The houses reach from z = 0, their front on the street, to this z at the back; the street
    /// lies at negative z.
    /// </summary>
    private const float Depth = 10f;

    /// <summary>With his back to a row of houses the player turns about, and the camera behind him stands in one of them.</summary>
    [Theory]
    [InlineData(0.5f)]
    [InlineData(3f)]
    public void From_inside_a_house_everything_in_the_street_is_seen(float inWall)
    {
        Cover row = Row();
        var eye = new Vector3(4.9f, 2f, inWall);
        // At 85 degrees, 30 ahead is only 30 × cos 85°, about 2.6, nearer the street. The line of
        // sight then runs almost along the fronts and through the neighbouring houses, which must
        // not hide anything either.
        for (float yaw = -85f; yaw <= 85f; yaw += 5f)
        {
            Vector3 way = Vector3.Transform(-Vector3.UnitZ, Maths.Turn(yaw)), far = eye + way * 30f;
            row.Update(eye, ToCube(eye, way));
            Assert.False(row.Hides(Box.Around(far, Vector3.One)), $"at {yaw} degrees");
        }
    }

    [Fact]
    public void From_the_street_a_row_of_houses_hides_what_lies_behind_it()
    {
        Cover row = Row();
        var eye = new Vector3(0f, 2f, -12f);
        row.Update(eye, ToCube(eye, Vector3.UnitZ));
        Assert.True(row.Hides(Box.Around(new Vector3(0f, 2f, 30f), Vector3.One)));
        // This box stands between the eye and the row, in the same direction as the hidden one, so
        // direction alone must not decide.
        Assert.False(row.Hides(Box.Around(new Vector3(0f, 2f, -3f), Vector3.One)));
    }

    [Fact]
    public void A_house_that_has_opened_for_the_player_hides_nothing()
    {
        Cover row = Row();
        // The eye is 2 behind the back wall and looks through the row to the street. Both updates
        // have the same eye and view; only the third argument opens the house.
        var eye = new Vector3(0f, 2f, Depth + 2f);
        Box street = Box.Around(new Vector3(0f, 2f, -20f), Vector3.One);
        row.Update(eye, ToCube(eye, -Vector3.UnitZ));
        Assert.True(row.Hides(street));
        row.Update(eye, ToCube(eye, -Vector3.UnitZ), 4f);
        Assert.False(row.Hides(street));
    }

    /// <summary>Frames and lamps would hang in the air where the wall is seen through from behind.</summary>
    [Fact]
    public void The_eye_in_a_house_looks_through_its_front()
    {
        Cover row = Row();
        var eye = new Vector3(1f, 2f, 2f);
        row.Update(eye, ToCube(eye, -Vector3.UnitZ));
        Vector4 front = row.FrontBetween(eye, new Vector3(-1f, 1f, -1f));
        // The front lies at z = 0 and faces -Z; its -1 stands in the second component, not in the
        // third.
        Assert.Equal(new Vector3(0f, -1f, 0f), front.AsVector3());
        Assert.True(front.W > 0f);

        // Here the way leads through the neighbour's house.
        Assert.Equal(front, row.FrontBetween(eye with { X = 4.5f }, new Vector3(7f, 1f, -1f)));
        // From outside no house has to be looked through, and the result is the default, all
        // zeros.
        var outside = new Vector3(0f, 2f, -12f);
        row.Update(outside, ToCube(outside, Vector3.UnitZ));
        Assert.Equal(default, row.FrontBetween(outside, new Vector3(0f, 1f, -8f)));
    }

    /// <summary>Houses wall to wall.</summary>
    private static Cover Row()
    {
        var solid = new CollisionData();
        for (int i = -3; i <= 3; i++)
        {
            // Centres 10 apart with half sizes of 5 leave no gap: the row fills x from -35 to 35
            // and y from 0 to 10.
            solid.Boxes.Add(new CollisionBox(new Vector3(i * 10f, 5f, Depth / 2f), new Vector3(5f, 5f, Depth / 2f), 0f, GroundKind.Tiles));
        }

        var cover = new Cover();
        cover.Add(solid);
        return cover;
    }

    /// <summary>
    /// View comes first and projection second, as System.Numerics multiplies row vectors from the
    /// left. The field of view is 1 radian.
    /// </summary>
    private static Matrix4x4 ToCube(Vector3 eye, Vector3 way) =>
        Matrix4x4.CreateLookAt(eye, eye + way, Vector3.UnitY) * Matrix4x4.CreatePerspectiveFieldOfView(1f, 16f / 9f, 0.1f, 300f);
}
