using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Physics;

namespace Corvane.Game.Tests.Drawing;

/// <summary>The lens stands five metres behind somebody who walks about.</summary>
public sealed class VeilsTests
{
    private static readonly Vector3 s_eye = new(0f, 2.3f, -5f), s_person = new(0f, 1f, 0f);

    [Theory]
    [InlineData("the roof of a bus stop right over the lens", 0f, 2.7f, -1f, true)]
    [InlineData("one as high as a house", 0f, 4.5f, -1f, false)]
    [InlineData("one at the picture's edge", 4f, 2.7f, -1f, false)]
    [InlineData("one that he stands under, too", 0f, 2.7f, 1f, true)]
    public void A_roof_whose_underside_fills_the_picture_leaves_it(string what, float x, float y, float end, bool isGone)
    {
        var roof = new CollisionBox(new Vector3(x, y, (end - 5f) / 2f), new Vector3(2.5f, 0.1f, (end + 5f) / 2f), 0f, GroundKind.Tiles);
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

    [Theory]
    [InlineData(0f, 1.2f, -2.5f, true)] // a cart between them
    [InlineData(0f, 2.6f, -4.5f, true)] // an awning around the lens
    [InlineData(0f, 2.6f, 0.5f, false)] // the awning he stands under
    [InlineData(2.5f, 1.2f, -2.5f, false)] // a cart beside the way
    [InlineData(0f, 1.2f, 1.5f, false)] // a cart behind him
    [InlineData(0f, 0.4f, -0.8f, false)] // a bench under him
    [InlineData(1.6f, 1.2f, -0.3f, false)] // a cart he touches with his shoulder
    [InlineData(0f, 0.6f, -0.95f, false)] // a hedge he leans against
    public void Only_what_comes_between_vanishes_and_then_wholly(float x, float y, float z, bool isGone)
    {
        var veils = new Veils();
        var shapes = new CollisionData();
        var box = new CollisionBox(new Vector3(x, y, z), new Vector3(0.6f, 0.3f, 0.6f), 30f, GroundKind.Wood);
        shapes.Boxes.AddRange([box, box]);
        veils.Add(shapes);
        veils.Update(s_eye + Vector3.UnitX * 6f, s_person, 0f);
        for (int i = 0; i < 20; i++)
        {
            veils.Update(s_eye, s_person, 1f / 60f);
        }

        Assert.Equal(isGone ? 1 : 0, veils.Count);
        if (isGone)
        {
            Assert.Equal(1f, veils.Boxes[0].W);
            Assert.Equal((1f, 0f), (veils.GoneAround(new Vector3(x + 0.8f, y - 0.6f, z)), veils.GoneAround(new Vector3(x + 2f, y - 0.6f, z))));
            veils.Update(s_eye, null, 1f);
            Assert.Equal(0, veils.Count);
        }
    }

    [Theory]
    [InlineData(2.2f, -2.5f, true)] // a stall before the opponent, beside the player's line
    [InlineData(3.4f, 0.9f, false)] // one between the two, against which he would run
    public void In_a_fight_whatever_hides_the_opponent_goes_too(float x, float z, bool isGone)
    {
        Vector3 opponent = new(4.5f, 1f, 2f), sight = opponent - s_eye, towards = s_eye + sight * (Vector3.Distance(s_person, s_eye) / sight.Length());
        var veils = new Veils();
        var shapes = new CollisionData();
        var box = new CollisionBox(new Vector3(x, 1.2f, z), new Vector3(0.6f, 0.5f, 0.3f), 0f, GroundKind.Wood);
        shapes.Boxes.AddRange([box, box]);
        veils.Add(shapes);
        veils.Update(s_eye, s_person, 1f);
        Assert.Equal(0, veils.Count);
        veils.Update(s_eye, s_person, 1f, towards);
        Assert.Equal(isGone ? 1 : 0, veils.Count);
    }

    /// <summary>The lens stands in a shop, so everything before the player has vanished: half an awning would hang in the air.</summary>
    [Theory]
    [InlineData(2.6f, -1f, true)] // begins before the border
    [InlineData(2.6f, 1.5f, false)] // begins behind it
    [InlineData(6.5f, -1f, false)] // is cut where nobody sees it
    public void Of_what_an_opened_house_would_cut_nothing_stays(float x, float z, bool isGone)
    {
        var veils = new Veils();
        var shapes = new CollisionData();
        var awning = new CollisionBox(new Vector3(x, 2.6f, z), new Vector3(0.8f, 0.2f, 0.8f), 0f, GroundKind.Wood);
        shapes.Boxes.AddRange([awning, awning]);
        veils.Add(shapes);
        veils.Update(s_eye, s_person, 1f);
        Assert.Equal(0, veils.Count);
        veils.Update(s_eye, s_person, 1f, isOpened: true);
        Assert.Equal(isGone ? 1 : 0, veils.Count);
    }

    /// <summary>A car that is parked under a palm stays when the palm goes: below its crown nothing belongs to it but the trunk.</summary>
    [Fact]
    public void A_tree_goes_with_its_trunk_alone()
    {
        var veils = new Veils();
        var shapes = new CollisionData();
        var whole = new CollisionBox(new Vector3(0.5f, 4f, -2.5f), new Vector3(2f, 4f, 2f), 0f, GroundKind.Grass);
        var crown = new CollisionBox(new Vector3(0.5f, 7f, -2.5f), new Vector3(2f, 1f, 2f), 0f, GroundKind.Tiles);
        var trunk = new CollisionBox(new Vector3(0f, 3f, -2.5f), new Vector3(0.2f, 3f, 0.2f), 0f, GroundKind.Tiles);
        shapes.Boxes.AddRange([whole, crown, whole, trunk]);
        veils.Add(shapes);
        veils.Update(s_eye, s_person, 1f);
        Assert.Equal(1, veils.Count);
        Vector4 post = veils.Boxes[3];
        Assert.Equal(new Vector3(-0.5f, 0f, 2f), post.AsVector3());
        Assert.InRange(post.W, 0.2f, 1f);
    }

    /// <summary>Behind the back wall of a bus shelter he would be seen through a hole, and the wall has no trunk that keeps the rest of it.</summary>
    [Fact]
    public void A_wall_right_before_him_goes_from_end_to_end()
    {
        var veils = new Veils();
        var shapes = new CollisionData();
        var wall = new CollisionBox(new Vector3(1f, 1.25f, -0.4f), new Vector3(3f, 1.25f, 0.05f), 0f, GroundKind.Tiles);
        var roof = new CollisionBox(new Vector3(1f, 2.6f, 0.6f), new Vector3(3.2f, 0.1f, 1.3f), 0f, GroundKind.Tiles);
        shapes.Boxes.AddRange([wall, wall, wall, roof]);
        veils.Add(shapes);
        veils.Update(s_eye, s_person, 1f);
        Assert.NotEqual(0, veils.Count);
        Assert.Equal(float.MinValue, veils.Boxes[3].Z);
    }

    /// <summary>The player walks past them all the time: only what is narrow may go for that, and only between the lens and him.</summary>
    [Theory]
    [InlineData(1.4f, -2.5f, 0.1f, true)]
    [InlineData(1.4f, -2.5f, 1.6f, false)]
    [InlineData(1.4f, 0.5f, 0.1f, false)]
    [InlineData(2.6f, -2.5f, 0.1f, false)]
    public void Posts_beside_the_line_of_sight_go_too(float x, float z, float half, bool isGone)
    {
        var veils = new Veils();
        var shapes = new CollisionData();
        var post = new CollisionBox(new Vector3(x + MathF.Max(0f, half - 0.1f), 1.5f, z), new Vector3(half, 1.5f, half), 0f, GroundKind.Metal);
        shapes.Boxes.AddRange([post, post]);
        veils.Add(shapes);
        veils.Update(s_eye, s_person, 0f);
        Assert.Equal(isGone ? 1 : 0, veils.Count);
    }

    /// <summary>The flat side of a van right beside the lens would leave half a street; farther on it is a part of that.</summary>
    [Theory]
    [InlineData(1.6f, -3.4f, 1.3f, false, true)]
    [InlineData(2.6f, -3.4f, 1.3f, false, false)] // at the rim it is part of the street
    [InlineData(2.2f, -0.4f, 1.3f, false, false)]
    [InlineData(1f, -3.4f, 0.3f, true, true)] // a music stand
    [InlineData(1f, -1f, 0.3f, true, false)]
    public void What_fills_the_picture_goes_wherever_he_stands_in_it(float x, float z, float half, bool isIndoors, bool isGone)
    {
        var veils = new Veils { IsIndoors = isIndoors };
        var shapes = new CollisionData();
        var van = new CollisionBox(new Vector3(x, 1.2f, z), new Vector3(half, 1.2f, half), 0f, GroundKind.Metal);
        shapes.Boxes.AddRange([van, van]);
        veils.Add(shapes);
        veils.Update(s_eye - Vector3.UnitY * 0.5f, s_person, 0f);
        Assert.Equal(isGone ? 1 : 0, veils.Count);
    }

    /// <summary>A food cart reaches as far as its parasol and its stools.</summary>
    [Theory]
    [InlineData(0.8f, 2.2f, false, false)] // he stands at its counter
    [InlineData(0.8f, 4f, false, true)] // and is looked at from above the parasol
    [InlineData(-0.8f, 2.2f, false, true)] // he stands behind it
    [InlineData(0.8f, 3.2f, true, false)] // he rides against it
    [InlineData(-0.8f, 3.2f, true, true)] // and has ridden past it
    public void What_somebody_has_come_up_to_stays_before_him(float z, float eye, bool isRiding, bool isGone)
    {
        var veils = new Veils { IsRiding = isRiding };
        var shapes = new CollisionData();
        var cart = new CollisionBox(new Vector3(0f, 1.4f, z), new Vector3(1.5f, 1.4f, 1.5f), 0f, GroundKind.Wood);
        shapes.Boxes.AddRange([cart, cart]);
        veils.Add(shapes);
        veils.Update(s_eye with { Y = eye }, s_person, 0f);
        Assert.Equal(isGone ? 1 : 0, veils.Count);
    }

    /// <summary>Between shelves everything is near the lens.</summary>
    [Theory]
    [InlineData(0f, -3.5f, true)]
    [InlineData(1.3f, -3.5f, false)]
    [InlineData(0f, -0.5f, false)] // the chair he sits in, its footrest towards the lens
    public void In_a_room_only_what_stands_before_the_lens_vanishes_and_then_down_to_the_floor(float x, float z, bool isGone)
    {
        var veils = new Veils { IsIndoors = true };
        var shapes = new CollisionData();
        var shelf = new CollisionBox(new Vector3(x, 1f, z), new Vector3(0.6f, 1f, 0.6f), 0f, GroundKind.Wood);
        shapes.Boxes.AddRange([shelf, shelf]);
        veils.Add(shapes);
        veils.Update(s_eye - Vector3.UnitY * 0.5f, s_person, 0f);
        Assert.Equal(isGone ? 1 : 0, veils.Count);
        Assert.True(!isGone || veils.Boxes[2].Y < -1f);
    }

    /// <summary>A crown is wider than its boughs: what isn't a leaf out there is somebody's house.</summary>
    [Theory]
    [InlineData(GroundKind.Grass, false)]
    [InlineData(GroundKind.Wood, true)]
    public void A_vanishing_tree_takes_only_leaves_with_it_away_from_its_trunk(GroundKind kind, bool takesAll)
    {
        var veils = new Veils();
        var shapes = new CollisionData();
        var box = new CollisionBox(new Vector3(0f, 2f, -2.5f), new Vector3(3f, 2f, 3f), 0f, kind);
        shapes.Boxes.AddRange([box, box with { HalfSize = new Vector3(0.3f, 2f, 0.3f) }]);
        veils.Add(shapes);
        veils.Update(s_eye, s_person, 0f);
        Assert.Equal(1, veils.Count);
        Assert.Equal(takesAll, veils.Boxes[2].Z >= new Vector2(3f).Length());
    }

    [Fact]
    public void A_thing_at_the_border_does_not_flicker()
    {
        var veils = new Veils();
        var shapes = new CollisionData();
        var box = new CollisionBox(new Vector3(0.87f, 1.5f, -2.5f), new Vector3(0.5f, 0.5f, 0.5f), 0f, GroundKind.Wood);
        shapes.Boxes.AddRange([box, box]);
        veils.Add(shapes);
        veils.Update(s_eye, s_person, 0f);
        float last = 0f;
        for (int i = 0; i < 60; i++)
        {
            Vector3 sway = Vector3.UnitX * (i % 2 == 0 ? 0.1f : 0f);
            veils.Update(s_eye + sway, s_person + sway, 1f / 60f);
            float gone = veils.Count == 0 ? 0f : veils.Boxes[0].W;
            Assert.True(gone >= last, $"frame {i}: {last} to {gone}");
            last = gone;
        }

        Assert.Equal(1f, last);
    }
}
