/*
 * Puts a walker at a place and an hour and checks whether a clip is among the sounds he hears. The
 * town is shared by the cases, so each one sets clock and position itself.
 */
using System.Numerics;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

public sealed class PlaceSoundsTests(WalkingTown town) : IClassFixture<WalkingTown>
{
    [Theory]
    [InlineData("Sea/1", 0f, -172f, 3f, true)]
    [InlineData("Sea/1", -62f, 60f, 3f, false)]
    [InlineData("Murmur/1", -190f, 34f, 10f, true)]
    [InlineData("Murmur/1", -190f, 34f, 22f, false)]
    public void AWalkerHearsWhatIsNearAndAwake(string clip, float x, float z, float hour, bool isHeard)
    {
        town.Clock.SetTimeAndDay(hour, 1);
        town.Player.Teleport(new Vector3(x, 1.5f, z), Quaternion.Identity);
        // Gives sounds time to start, or those of the previous case time to stop.
        town.Wait(3.0);

        Assert.Equal(isHeard, town.Host.World.Find<PlaceSounds>()!.Heard.Any(sound => sound.Name == clip));
    }
}
