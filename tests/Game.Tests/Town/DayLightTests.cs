using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Tests.Town;

public sealed class DayLightTests(WalkingTown town) : IClassFixture<WalkingTown>
{
    public static TheoryData<float, SkyLight> Moods => new()
    {
        { 8.5f, SkyLight.Morning }, { 14.5f, SkyLight.Afternoon }, { 18.5f, SkyLight.Evening }, { 0.5f, SkyLight.Night },
    };

    /// <summary>Tools draw the town by the engine's four moods, so the game's own have to be the same.</summary>
    [Theory]
    [MemberData(nameof(Moods))]
    public void EveryPeriodHasItsMood(float hour, SkyLight mood)
    {
        SkyLight light = At(hour);

        Assert.True(Vector3.Distance(mood.ToSun, light.ToSun) < 0.01f);
        Assert.True(Vector3.Distance(mood.Sun, light.Sun) < 0.01f);
        Assert.True(Vector3.Distance(mood.AmbientTop, light.AmbientTop) < 0.01f);
        Assert.True(Vector3.Distance(mood.Haze, light.Haze) < 0.01f);
        Assert.Equal(mood.Lamps, light.Lamps, 0.01f);
        Assert.Equal(mood.BakeFrom, light.BakeFrom);
    }

    [Fact]
    public void HalfWayLiesTheMiddle()
    {
        Vector3 middle = (SkyLight.Morning.Sun + SkyLight.Afternoon.Sun) / 2f;

        Assert.True(Vector3.Distance(middle, At(11.5f).Sun) < 0.03f);
        Assert.Equal(0.5f, At(21.5f).BakeBlend, 0.01f);
        Assert.Equal(0.5f, At(4.5f).BakeBlend, 0.01f);
    }

    [Fact]
    public void NothingJumpsInAWholeDay()
    {
        SkyLight before = At(0f);
        for (float hour = 0.02f; hour < 24f; hour += 0.02f)
        {
            SkyLight light = At(hour);
            Assert.True(light.ToSun.Y > 0.1f, $"At {hour:0.0} light comes from below.");
            Assert.True(Vector3.Distance(before.ToSun, light.ToSun) < 0.03f, $"The sun jumps at {hour:0.00}.");
            Assert.True(MathF.Abs(Brightness(light) - Brightness(before)) < 0.02f, $"The light jumps at {hour:0.00}.");
            before = light;
        }
    }

    private static float Brightness(in SkyLight light) => (Vector3.Dot(light.Sun, new Vector3(0.3f, 0.6f, 0.1f)) + Vector3.Dot(light.AmbientTop, new Vector3(0.3f, 0.6f, 0.1f))) * light.Exposure;

    private SkyLight At(float hour)
    {
        town.Clock.SetTimeAndDay(hour, 1);
        town.Frame();
        return town.Host.Picture.Sky!.Value;
    }
}
