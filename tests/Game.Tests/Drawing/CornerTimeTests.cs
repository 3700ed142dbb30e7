using Corvane.Desktop.Drawing;

namespace Corvane.Game.Tests.Drawing;

public sealed class CornerTimeTests
{
    /// <summary>Pictures of the menu's street, of which every second is held up by something else; the corner then takes so long, and is known after so many.</summary>
    [Theory]
    [InlineData(10.0, 10.0, 14.0, 20)]
    [InlineData(10.0, 60.0, 14.0, 20)]
    [InlineData(300.0, 300.0, 420.0, 11)]
    public void The_corner_takes_longer_than_the_street_and_is_known_within_two_seconds(double calm, double heldUp, double expected, int pictures)
    {
        var corner = new CornerTime();
        for (int i = 1; i < pictures; i++)
        {
            // The first ones still compile.
            Assert.Null(corner.Note(i <= 4 ? 900.0 : i % 2 == 0 ? heldUp : calm));
        }

        Assert.Equal(expected, corner.Note(heldUp)!.Value, 0.001);
    }
}
