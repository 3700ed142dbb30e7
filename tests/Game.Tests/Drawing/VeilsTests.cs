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
}
