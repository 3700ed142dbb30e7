using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Physics;

namespace Corvane.Game.Tests.Drawing;

/// <summary>The lens stands five metres behind somebody who walks about.</summary>
public sealed class VeilsTests
{
    [Theory]
    [InlineData("the roof of a bus stop right over the lens", 0f, 2.7f, true)]
    [InlineData("one as high as a house", 0f, 4.5f, false)]
    [InlineData("one at the picture's edge", 4f, 2.7f, false)]
    public void A_roof_whose_underside_fills_the_picture_leaves_it(string what, float x, float y, bool isGone)
    {
        var roof = new CollisionBox(new Vector3(x, y, -3f), new Vector3(2.5f, 0.1f, 2f), 0f, GroundKind.Tiles);
        var veils = new Veils();
        var all = new CollisionData();
        all.Boxes.AddRange([roof, roof]);
        veils.Add(all);
        veils.Update(new Vector3(0f, 1.8f, -5.2f), new Vector3(0f, 1f, 0f), 0.5f);
        Assert.True(veils.Count == 1 == isGone, what);
    }

    [Theory]
    [InlineData("a car before him", 0f, 0.7f, -2f, 0.9f, 0.7f, 2f, true)]
    [InlineData("a car beside his way, at the picture's edge", 1.7f, 0.7f, -2.2f, 0.9f, 0.7f, 2f, false)]
    [InlineData("a stall beside him", -1.6f, 1.2f, -1f, 0.95f, 1.2f, 0.65f, false)]
    [InlineData("a post that cuts the street in two", 0.9f, 1.5f, -2.2f, 0.1f, 1.5f, 0.1f, true)]
    [InlineData("a piece of hedge of which only leaves would be seen", 1.6f, 0.6f, -3.2f, 1.2f, 0.6f, 0.4f, true)]
    [InlineData("a cupboard right before the lens", 0.6f, 0.9f, -4.4f, 0.35f, 0.9f, 0.35f, true)]
    public void What_only_stands_beside_him_stays_with_its_shade_and_its_seller(string what, float x, float y, float z, float halfWide, float halfHigh, float halfDeep, bool isGone)
    {
        var thing = new CollisionBox(new Vector3(x, y, z), new Vector3(halfWide, halfHigh, halfDeep), 0f, GroundKind.Tiles);
        var veils = new Veils();
        var all = new CollisionData();
        all.Boxes.AddRange([thing, thing]);
        veils.Add(all);
        veils.Update(new Vector3(0f, 1.8f, -5.2f), new Vector3(0f, 1f, 0f), 0.5f);
        Assert.True(veils.Count == 1 == isGone, what);
        Assert.Equal(isGone, veils.GoneAt(thing.Center + Vector3.UnitY * (halfHigh + 0.3f)) > 0.5f);
    }

    [Theory]
    [InlineData("a lamp's post with its arm", 0.8f, 0.2f, 2.4f, true)]
    [InlineData("a parasol's, with a table round it", 1f, 1f, 0.9f, false)]
    public void A_post_halfway_beside_him_goes_unless_it_bears_a_parasol(string what, float halfWide, float halfDeep, float hangsFrom, bool isGone)
    {
        const float Top = 2.7f;
        var foot = new Vector3(1f, 0f, -2.6f);
        var whole = new CollisionBox(foot + Vector3.UnitY * Top / 2f, new Vector3(halfWide, Top / 2f, halfDeep), 0f, GroundKind.Tiles);
        var wide = new CollisionBox(foot + Vector3.UnitY * (Top + hangsFrom) / 2f, new Vector3(halfWide, (Top - hangsFrom) / 2f, halfDeep), 0f, GroundKind.Tiles);
        var post = new CollisionBox(foot + Vector3.UnitY * 1.2f, new Vector3(0.06f, 1.2f, 0.06f), 0f, GroundKind.Tiles);
        var veils = new Veils();
        var all = new CollisionData();
        all.Boxes.AddRange([whole, wide, whole, post]);
        veils.Add(all);
        veils.Update(new Vector3(0f, 1.8f, -5.2f), new Vector3(0f, 1f, 0f), 0.5f);
        Assert.True(veils.Count > 0 == isGone, what);
    }

    [Fact]
    public void Sacks_at_the_feet_of_somebody_with_his_back_to_a_wall_are_not_cut_in_two()
    {
        var sacks = new CollisionBox(new Vector3(0.7f, 0.3f, -0.2f), new Vector3(0.4f, 0.3f, 0.35f), 0f, GroundKind.Tiles);
        var veils = new Veils();
        var all = new CollisionData();
        all.Boxes.AddRange([sacks, sacks]);
        veils.Add(all);
        veils.Update(new Vector3(0f, 1.5f, -1.8f), new Vector3(0f, 1f, 0f), 0.5f, isOpened: true);
        Assert.Equal(1, veils.Count);
        Assert.True(veils.Boxes[0].W < 0f);
        Assert.Equal(0f, veils.GoneAt(sacks.Center));
    }
}
