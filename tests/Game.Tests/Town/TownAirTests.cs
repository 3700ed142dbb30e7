/*
 * Stands the player beside a place that has an effect, at a given hour, and checks whether the
 * effect is playing. The town is one fixture shared by the cases, so each sets clock and position
 * itself.
 */
using System.Numerics;
using Corvane.Engine.Effects;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

public sealed class TownAirTests(WalkingTown town) : IClassFixture<WalkingTown>
{
    [Theory]
    [InlineData("FallingLeaves", 8.5f, true)]
    [InlineData("SataySmoke", 12f, true)]
    [InlineData("SataySmoke", 3f, false)]
    [InlineData("Fireflies", 22f, true)]
    [InlineData("Fireflies", 12f, false)]
    public void TheAirMovesWhereAndWhenItShould(string effect, float hour, bool isSeen)
    {
        TownPlaces.Breath breath = town.Places.breaths.First(breath => breath.effect == effect);
        town.Clock.SetTimeAndDay(hour, 1);
        town.Player.Teleport(breath.position + new Vector3(2f, 1f, 0f), Quaternion.Identity);
        town.Wait(4.0);

        Assert.Equal(isSeen, Playing(effect).Any());
        if (isSeen)
        {
            // The same effect may play at several places, so the one nearest to the chosen place
            // is compared, and it must be exactly there.
            Assert.Equal(breath.position, Playing(effect).MinBy(playing => Vector3.Distance(playing.Place, breath.position))!.Place);
        }
    }

    private IEnumerable<Effect> Playing(string name) => town.Host.Effects.Playing.Where(playing => playing.IsEmitting && playing.Recipe.Name == name);
}
