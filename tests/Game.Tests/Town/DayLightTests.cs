/*
 * Checks how the sky's light follows the town clock: four baked moods, the blends between them,
 * held moods and smoothness through the day. Most tests read through At, which sets the clock,
 * runs a frame and takes the sky from the picture; the test of held moods asks DayLight directly.
 * The town is shared through the fixture, so every reading sets its own hour.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Light;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

public sealed class DayLightTests(WalkingTown town) : IClassFixture<WalkingTown>
{
    /// <summary>The light that walls throw back was worked out when the game was built, so the sun may not have wandered off since.</summary>
    [Theory]
    [InlineData(8.5f, MeshData.Morning)]
    [InlineData(14.5f, MeshData.Afternoon)]
    [InlineData(18.5f, MeshData.Evening)]
    [InlineData(0.5f, MeshData.Night)]
    public void EveryMoodStandsAloneAtItsHourUnderTheSunOfItsBakedLight(float hour, int layer)
    {
        SkyLight light = At(hour);

        Assert.Equal(layer, light.BakeFrom);
        Assert.Equal(0f, light.BakeBlend, 0.01f);
        Assert.InRange(Maths.Angle(Sun.Periods[layer].Direction, light.ToSun), 0f, 5f);
        Assert.True(Vector3.Distance(Sun.Periods[layer].Light, light.Sun) < 0.05f);
    }

    [Theory]
    [InlineData(11.5f, 8.5f, 14.5f)]
    [InlineData(19.5f, 18.5f, 0.5f)]
    [InlineData(6.5f, 0.5f, 8.5f)]
    public void HalfWayLiesTheMean(float hour, float before, float after)
    {
        // Half way is not always the middle of the clock. 19.5 lies one hour after the evening's
        // 18.5, yet counts as half, because the night holds and is already complete around 20.5.
        SkyLight from = At(before), to = At(after), light = At(hour);

        Assert.Equal(0.5f, light.BakeBlend, 0.01f);
        Assert.True(Vector3.Distance((from.Sun + to.Sun) / 2f, light.Sun) < 0.02f);
        Assert.True(Vector3.Distance((from.AmbientTop + to.AmbientTop) / 2f, light.AmbientTop) < 0.02f);
        Assert.Equal((from.Lamps + to.Lamps) / 2f, light.Lamps, 0.02f);
    }

    [Theory]
    [InlineData(0f, 21.5f, 2, 3, 0.5f)] // across midnight
    [InlineData(0f, 4.5f, 3, 0, 0.5f)]
    [InlineData(4f, 21.5f, 2, 3, 1f)] // the night has come for good
    [InlineData(4f, 0.5f, 2, 3, 1f)]
    [InlineData(4f, 3f, 3, 0, 0f)]
    public void AMoodMayHoldForHours(float hold, float hour, int previous, int next, float way)
    {
        // Peaks at 18.5 and 0.5 put 21.5 at 3 of 6 hours, so way is 0.5. A hold of 4 reaches out
        // on both sides of the night's peak: 21.5 is then wholly night, and so is 3, where the
        // next blend has not begun.
        TimeOfDayLightingSettings plain = new(), night = new() { hold = hold };

        DayLight day = DayLight.At(hour, DayLight.Peaks, [plain, plain, plain, night]);

        Assert.Equal((previous, next), (day.Previous, day.Next));
        Assert.Equal(way, day.Way, 0.001f);
    }

    [Fact]
    public void NothingJumpsInAWholeDay()
    {
        SkyLight before = At(0f);
        // The bounds below belong to this step of 18 seconds; a longer step would need wider ones.
        for (float hour = 0.005f; hour < 24f; hour += 0.005f)
        {
            SkyLight light = At(hour);
            Assert.True(light.ToSun.Y > 0.1f, $"At {hour:0.0} light comes from below.");
            Assert.True(Vector3.Distance(before.ToSun, light.ToSun) < 0.03f, $"The sun jumps at {hour:0.00}.");
            Assert.True(MathF.Abs(Brightness(light) - Brightness(before)) < 0.02f, $"The light jumps at {hour:0.00}.");
            before = light;
        }
    }

    /// <summary>
    /// Exposure is multiplied in, so light that fades while exposure makes up for it is no jump.
    /// </summary>
    private static float Brightness(in SkyLight light) => (Vector3.Dot(light.Sun, new Vector3(0.3f, 0.6f, 0.1f)) + Vector3.Dot(light.AmbientTop, new Vector3(0.3f, 0.6f, 0.1f))) * light.Exposure;

    private SkyLight At(float hour)
    {
        town.Clock.SetTimeAndDay(hour, 1);
        // The picture shows the new hour only once a frame has run.
        town.Frame();
        return town.Host.Picture.Sky!.Value;
    }
}
