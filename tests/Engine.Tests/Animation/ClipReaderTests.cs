/*
 * Feeds small texts to ClipReader.Read and checks either the stances sampled from the clips or the
 * mistake it reports. Each text is put behind the same poses, which halve lengths and define a
 * 'stand' whose hips are turned to one side, so a wrong scale or mirroring shows in the numbers.
 * At reads and samples for the tests of good clips; the last test reads by itself and shifts its
 * line numbers past the poses.
 */
using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Engine.Tests.Animation;

public class ClipReaderTests
{
    /// <summary>
    /// The blank last line leaves a line break behind the final row, so that a test's text begins
    /// on a line of its own, the fifth.
    /// </summary>
    private const string Poses = """
        scale .5
        pose stand
        hips 0 1.8 0 turn 10 0 0 | chest 0 0 0 | head 0 0 0 | grip 0 0
        rhand .4 -1 0 0 0 0 | lhand -.4 -1 0 0 0 0 | rfoot .2 0 .2 10 0 0 | lfoot -.2 0 0 -10 0 0

        """;

    private static Stance At(string text, string clip, float time)
    {
        IReadOnlyList<MotionClip> clips = ClipReader.Read(Poses + text, "a.txt");
        clips.First(known => known.Name == clip).Sample(time, out Stance stance);
        return stance;
    }

    [Fact]
    public void Left_out_numbers_stay_and_a_pose_stands_where_the_body_has_got_to()
    {
        // The scale halves lengths but not degrees: hips 1.6 become 0.8 and root 2 becomes 1,
        // while the yaw stays 90.
        const string Text = """
            clip step 1
            0   use stand | root 0 0 0
            .5  hips 0 1.6 # only the first two
            1   use stand | root 0 2 90
            """;
        Stance half = At(Text, "step", 0.5f);
        Assert.Equal(new Vector3(0f, 0.8f, 0f), half.Hips);
        Stance end = At(Text, "step", 1f);
        Assert.Equal((new Vector3(0f, 0f, 1f), 90f), (end.Root, end.RootYaw));

        // Seen from the body, which has turned, the feet stand as the pose has them.
        Assert.True(Vector3.Distance(new Vector3(0.1f, 0f, 0.1f), end.RightFoot.Place) < 1e-5f);
        Assert.Equal(10f, end.RightFoot.Yaw, 0.001f);
    }

    [Fact]
    public void Half_a_cycle_is_mirrored_with_the_feet_further_on()
    {
        // With 'half', time .75 is time .25 with left and right exchanged and X negated. Time 1
        // must show the foot where time 0 does, or the loop would jump.
        const string Text = """
            clip walk 1 loop half travel 2
            0   use stand
            .25 rhand .6 -.8 .4 | rfoot@root .2 .1 0
            """;
        Stance one = At(Text, "walk", 0.25f), other = At(Text, "walk", 0.75f);
        Assert.Equal(one.RightHand.Place * new Vector3(-1f, 1f, 1f), other.LeftHand.Place);
        Assert.Equal(one.Turn.X, -other.Turn.X);
        Assert.True(Vector3.Distance(one.RightFoot.Place * new Vector3(-1f, 1f, 1f), other.LeftFoot.Place) < 1e-5f);
        Assert.True(Vector3.Distance(At(Text, "walk", 0f).RightFoot.Place, At(Text, "walk", 1f).RightFoot.Place) < 1e-5f);
    }

    [Fact]
    public void A_mirrored_clip_keeps_the_pose_it_shares_with_others()
    {
        // Mirroring alone would also turn the 10 degrees of the hips into -10. With 'keep stand'
        // the pose stays as it is and what the rows add is mirrored: rhand 1, scaled to .5,
        // becomes lhand -.5, and root .4 becomes -.2.
        const string Text = """
            clip right 1
            0  use stand
            .5 rhand 1 0 0 | root .4 0
            1  use stand | root .4 0
            clip left mirror right keep stand
            """;
        Assert.Equal(At(Text, "right", 0f).Turn, At(Text, "left", 0f).Turn);
        Assert.Equal(-0.5f, At(Text, "left", 0.5f).LeftHand.Place.X, 0.0001f);
        Stance end = At(Text, "left", 1f);
        Assert.Equal((-0.2f, 0.1f), (end.Root.X, MathF.Round(end.RightFoot.Place.X, 4)));
    }

    /// <summary>
    /// A flaw of the clip as a whole, such as a part never placed or a mark beyond its end, is told
    /// at the line that opens the clip, not at a row. In the last case no clip stands above, so the
    /// 0 isn't taken for a time.
    /// </summary>
    [Theory]
    [InlineData("clip a 1\n0 use stand\n.5 elbow 1", 3, "'elbow' is no part of the body")]
    [InlineData("clip a 1\n0 use stand\n.5 turn 1 2 3 4", 3, "only 3 numbers")]
    [InlineData("clip a 1\n0 use stand\n.5 turn 1 1.2.3", 3, "'1.2.3' is no number")]
    [InlineData("clip a 1\n0 use stand\n.5 turn", 3, "'turn' needs numbers")]
    [InlineData("clip a 1\n0 use stand\n1.5 turn 1", 3, "outside the clip")]
    [InlineData("clip a 1\n0 use stnad", 2, "is 'stand' meant?")]
    [InlineData("clip a 1\n0 use stand\n.5 rfoot@fhead 0 0 0", 3, "can't be measured from '@fhead'")]
    [InlineData("clip a 1\n0 hips 0 1 0", 1, "never says where turn is")]
    [InlineData("clip a 1\non hit 2\n0 use stand", 1, "the mark 'hit' lies outside")]
    [InlineData("clip a 0\n0 use stand", 1, "longer than nothing")]
    [InlineData("clip a 1\n0 use stand\nclip a 1", 3, "two clips 'a'")]
    [InlineData("clip a mirror b", 1, "no clip 'b' above")]
    [InlineData("clip a 1\n0 use stand | lhand 0 0 1\nclip b mirror a keep stand", 3, "where lhand is in 'b'")]
    [InlineData("clip a 1 lopo", 1, "'lopo' says nothing")]
    [InlineData("clip a 1 face rage grin", 1, "no mouth can look 'grin'")]
    [InlineData("0 turn 1", 1, "is no part of the body")]
    public void A_mistake_is_told_with_its_line(string text, int line, string told)
    {
        var mistake = Assert.Throws<ContentException>(() => ClipReader.Read(Poses + text, "clips/a.txt"));
        Assert.Equal(("clips/a.txt", line + Poses.Count(letter => letter == '\n')), (mistake.Problem.File, mistake.Problem.Line));
        Assert.Contains(told, mistake.Problem.Text);
    }
}
