/*
 * Builds small things from text, lays them in a hand and measures the gaps that remain. Each case
 * writes its parts and its hold to a temporary file, which RoomThings reads as a held thing. The
 * visible parts become a mesh, while the hold line is read on its own and fitted to that mesh by
 * PropBaker. The hand is then measured with the bend and thumb found in the hold, and the gaps
 * must lie within narrow bounds.
 */
using System.Numerics;
using Corvane.ContentBuilder.Props;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Tests.Town;
using Corvane.Game.Things;

namespace Corvane.Game.Tests.Things;

/// <summary>Whatever somebody holds lies in his hand: fingers close until they touch it, and go through nothing.</summary>
public sealed class GraspTests
{
    [Theory]
    [InlineData("a pen", "tube 0 0 0 0 .14 0 .006 .006", "hold right 0 .07 0")]
    [InlineData("a pole that leans ahead", "tube 0 0 0 0 .40 0 .012 .012", "hold right 0 .10 0 0 60")]
    [InlineData("a glass", "tube 0 0 0 0 .15 0 .036 .040", "hold right 0 .06 0 0 0 0 .6 level still")]
    [InlineData("a cup that is open above", "tube 0 0 0 0 .15 0 .036 .040 open", "hold right 0 .06 0 0 0 0 .6 level still")]
    [InlineData("a bucket's handle", "box 0 0 -.15 .30 .25 .30\ntube 0 .33 -.12 0 .33 .12 .008 .008", "hold right 0 .33 0 0 0 0 .7 level down")]
    [InlineData("a card", "box 0 0 -.001 .12 .08 .002 sharp", "hold right 0 0 0 0 -20 0 .7 level")]
    [InlineData("a small ticket", "box 0 0 -.001 .11 .06 .002 sharp", "hold right .01 -.022 0 0 -28 0 .78 level size=1.3")]
    [InlineData("a bar of soap", "box 0 0 -.015 .09 .06 .03", "hold right .034 .01 0 0 0 0 .4 tips")]
    [InlineData("a page that he reads", "box 0 0 -.001 .21 .286 .002 sharp", "hold both 0 0 0 0 0 0 .6 apart=.17")]
    [InlineData("a poster that he shows", "box 0 0 -.001 .36 .48 .002 sharp", "hold both 0 0 0 0 0 0 .6 apart=.32 level")]
    [InlineData("a ruler on its side", "box 0 0 -.002 .05 .40 .004 sharp", "hold both 0 .2 0 0 0 90 .5 apart=.3")]
    [InlineData("a pot between two hands", "tube 0 0 0 0 .16 0 .11 .11", "hold both 0 .08 0 0 0 0 .3 level still apart=.2")]
    [InlineData("a plate on two palms", "tube 0 0 0 0 .012 0 .10 .12", "hold both 0 0 0 0 0 0 0 level still palms apart=.1")]
    public void Fingers_close_round_a_thing_until_they_touch_it(string thing, string parts, string hold)
    {
        string file = Path.GetTempFileName();
        // Each part needs a colour at its end, so a line break inside parts becomes colour plus
        // break. The bucket with its two parts thus gets two coloured lines, and the hold comes
        // last without one.
        File.WriteAllText(file, $"thing held\n{parts.Replace("\n", " #FFFFFF\n")} #FFFFFF\n{hold}\n");
        try
        {
            RoomPictures pictures = PropBaker.PicturesOf(Path.Combine(MargaHarapanTests.Laid.Repository, "content"));
            RoomThings.Thing held = new RoomThings(file, pictures, isHeld: true).All[0];
            var mesh = new MeshBuilder(Detail.Near) { Step = 50f };
            // The hold says how to grasp and has no shape, so it must not be built.
            new NearParts(mesh, new PartStyle(pictures, Color.White)).Build(held.Parts.Where(static part => part.Word != "hold"));
            MeshData built = mesh.Meshes()[0];
            Hold way = PropBaker.ReadHold(held.Parts.Single(static part => part.Word == "hold"));
            PropBaker.LayInHand(way, built);
            // A thumb still at zero would mean that the hold was never fitted, and the gaps below
            // would say nothing.
            Assert.NotEqual(Vector3.Zero, way.thumb);
            (float fingers, float thumb, float palm) = PropBaker.HandAt(way, built).Gaps(way.seat, new(way.bend, way.tips, way.thumb));
            float most = parts.EndsWith("sharp") ? 0.009f : 0.004f; // behind a sheet they only have to be near
            // Negative gaps are how deep something sinks in: 0.003 is allowed for fingers and
            // palm, 0.006 for the thumb. Only the fingers have an upper limit; thumb and palm may
            // stay clear of the thing.
            Assert.True(fingers > -0.003f && fingers < most && thumb > -0.006f && palm > -0.003f, $"{thing}: fingers {fingers}, thumb {thumb}, palm {palm}");
        }
        finally
        {
            File.Delete(file);
        }
    }
}
