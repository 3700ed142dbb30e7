/*
 * Proves that the meshes built for held things are closed and face outwards, by measuring their
 * volume. Each part is written to a temporary file twice, once plain and once moved, turned and
 * scaled, and both are built by NearParts. VolumeOf measures from two points, which only agree for
 * a closed body, and the result must come near the expected volume.
 */
using System.Numerics;
using Corvane.ContentBuilder.Props;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Tests.Town;

namespace Corvane.Game.Tests.Things;

/// <summary>What lies in a hand is seen from all sides: no part of it has a hole, and none is turned inside out.</summary>
public sealed class NearPartsTests
{
    /// <summary>
    /// The number is the volume of the plain part: .2 * .1 * .2 = 0.004 for the box, and pi * .05²
    /// * .3 = 0.00236 for the straight tube.
    /// </summary>
    [Theory]
    [InlineData("box 0 0 -.1 .2 .1 .2 sharp", 0.004f)]
    [InlineData("tube 0 0 0 0 .3 0 .05 .05", 0.00236f)]
    [InlineData("tube .1 .2 0 -.2 .2 .1 .05 .02", 0.0013f)]
    [InlineData("turn 0 0 0 .001 0 .05 0 .05 .2 .001 .2", 0.00157f)]
    [InlineData("ring 0 0 0 .1 .02", 0.00079f)]
    public void Things_for_hands_are_closed_and_seen_from_outside(string part, float volume)
    {
        string file = Path.GetTempFileName();
        File.WriteAllText(file, $"thing solid\n{part} #FFFFFF\n\nthing mirrored\nat .1 .2 .3 40 20 10\nscale 2\n{part} #FFFFFF\nend\nend\n");
        try
        {
            RoomPictures pictures = PropBaker.PicturesOf(Path.Combine(MargaHarapanTests.Laid.Repository, "content"));
            // Pairs the plain thing with 1 and the scaled one with 8, as twice the size in three
            // directions gives 2 * 2 * 2 times the volume.
            foreach ((RoomThings.Thing thing, float size) in new RoomThings(file, pictures, isHeld: true).All.Zip([1f, 8f]))
            {
                var mesh = new MeshBuilder(Detail.Near) { Step = 50f };
                new NearParts(mesh, new PartStyle(pictures, Color.White)).Build(thing.Parts);
                // An inside-out body has a negative volume and falls out of the range as surely as
                // a wrong size does.
                Assert.InRange(VolumeOf(mesh.Meshes()[0]), volume * size * 0.9f, volume * size * 1.1f);
            }
        }
        finally
        {
            File.Delete(file);
        }
    }

    /// <summary>Of a closed body it is the same wherever one measures from.</summary>
    private static float VolumeOf(MeshData mesh)
    {
        float near = From(Vector3.Zero), far = From(new Vector3(3f, -2f, 5f));
        // A hole would make the sum depend on the eye. The two may differ by 2 percent of the
        // first.
        Assert.Equal(near, far, 0.02f * MathF.Abs(near));
        return near;

        float From(Vector3 eye)
        {
            float sum = 0f;
            for (int i = 0; i < mesh.Indices.Length; i += 3)
            {
                Vector3 a = mesh.Positions[mesh.Indices[i]] - eye, b = mesh.Positions[mesh.Indices[i + 1]] - eye, c = mesh.Positions[mesh.Indices[i + 2]] - eye;
                // Signed volume of the tetrahedron between eye and triangle. Triangles facing the
                // other way subtract, so what lies outside the body cancels out; swapping c and b
                // would turn the sign of the whole sum.
                sum += Vector3.Dot(a, Vector3.Cross(c, b)) / 6f;
            }

            return sum;
        }
    }
}
