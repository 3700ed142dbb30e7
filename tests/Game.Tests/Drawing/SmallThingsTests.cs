/*
 * Asks SmallThings, frame by frame, how far a thing before the lens has vanished. Each frame calls
 * Begin with its time, then Bear if somebody lies on something, then GoneOf for the thing. The
 * same renderer is passed in each frame, since the answer builds up over time.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Tests.Drawing;

/// <summary>The lens stands five metres behind somebody who walks about.</summary>
public sealed class SmallThingsTests
{
    [Theory]
    [InlineData("a pile of tyres before his legs", 0f, 0.35f, -1.8f, 0.7f, 0.7f, 0.7f, true)]
    [InlineData("the same beside him", 1.4f, 0.35f, -1.8f, 0.7f, 0.7f, 0.7f, false)]
    [InlineData("a plate on a table", 0f, 0.8f, -1.8f, 0.3f, 0.05f, 0.3f, false)]
    [InlineData("a notice board at his elbow, right before the lens", -1.6f, 1.2f, -3f, 2.2f, 2.4f, 0.3f, true)]
    [InlineData("the same farther on", -1.6f, 1.2f, 0.5f, 2.2f, 2.4f, 0.3f, false)]
    [InlineData("a tricycle that passes there", -1.6f, 0.9f, -3f, 2.4f, 1.8f, 1.1f, false)]
    [InlineData("a van before him", 0f, 1f, -2.5f, 4.6f, 2f, 1.8f, true, true)]
    [InlineData("one behind him", 0f, 1f, 2.5f, 4.6f, 2f, 1.8f, false, true)]
    public void What_stands_before_the_lens_goes_as_a_whole(string what, float x, float y, float z, float wide, float high, float deep, bool isGone, bool isVehicle = false)
    {
        var things = new SmallThings();
        var thing = new MeshRenderer();
        float gone = 0f;
        // Twenty frames are a third of a second, by which a thing that goes has to be gone.
        for (int i = 0; i < 20; i++)
        {
            things.Begin(1f / 60f);
            // The lens is at z = -5 and the person at the origin, so things with a negative z
            // stand between them. No opponent is given here.
            gone = things.GoneOf(thing, Box.Around(new Vector3(x, y, z), new Vector3(wide, high, deep)), new Vector3(0f, 1.7f, -5f), new Vector3(0f, 1f, 0f), null, isVehicle);
        }

        Assert.True(gone > 0.99f == isGone, $"{what}: {gone}");
    }

    /// <summary>He steps about in a fight, and a crate is before him in every other moment.</summary>
    [Theory]
    [InlineData("a crate before his legs", -1.8f, 0.7f, 1f)]
    [InlineData("a bench between the two", 1f, 0.9f, 0f)]
    public void Nothing_comes_and_goes_with_every_step(string what, float z, float high, float expected)
    {
        var things = new SmallThings();
        var thing = new MeshRenderer();
        var box = Box.Around(new Vector3(0f, high / 2f, z), new Vector3(0.9f, high, 0.5f));
        for (int i = 0; i < 180; i++)
        {
            things.Begin(1f / 60f);
            // The lens jumps between x = 0 and x = 4 every 30 frames, so the box is in its way
            // only half of the time.
            Vector3 eye = new(i / 30 % 2 == 0 ? 0f : 4f, 1.9f, -5f);
            float gone = things.GoneOf(thing, box, eye, new Vector3(0f, 1f, 0f), new Vector3(0f, 1f, 2f));
            // The first 20 frames are left for vanishing. After that the value must be exactly 0
            // or 1 in each frame, also right after a jump.
            Assert.True(i < 20 || gone == expected, $"{what}: {gone} after {i} frames");
        }
    }

    /// <summary>Thrown onto a table he lies on it, wherever the lens is.</summary>
    [Theory]
    [InlineData(0.95f, false)]
    [InlineData(0.2f, true)]
    public void What_bears_somebody_stays(float hips, bool isGone)
    {
        var things = new SmallThings();
        var table = new MeshRenderer();
        float gone = 0f;
        for (int i = 0; i < 20; i++)
        {
            things.Begin(1f / 60f);
            // Begin comes before it in each frame, and the place is given again each time.
            things.Bear(new Vector3(0.3f, hips, -1.8f));
            // The table's top is at 0.38 + 0.38 = 0.76. Hips at 0.95 are just above it, so it
            // stays; hips at 0.2 are below the top, so it doesn't bear him.
            gone = things.GoneOf(table, Box.Around(new Vector3(0f, 0.38f, -1.8f), new Vector3(0.9f, 0.76f, 0.9f)), new Vector3(0f, 1.7f, -5f), new Vector3(0f, 1f, 0f), new Vector3(0f, 1f, 2f));
        }

        Assert.Equal(isGone, gone > 0.99f);
    }
}
