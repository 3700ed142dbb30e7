/*
 * Moves a player through the streamed town and checks what is loaded around him and where he can
 * walk. One test follows a closed round of streets frame by frame, another jumps from west to east
 * during a fight, and the last two look at the edge of a pavilion and at the harbour. All of them
 * share one town with one player, so each places him where it needs him, and the fight is ended
 * again before its test is over.
 */
using System.Numerics;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

public sealed class CrossingTheTownTests(WalkingTown town) : IClassFixture<WalkingTown>
{
    /// <summary>
    /// Filled by each FindPath call and read right after it, so it holds only the latest way.
    /// </summary>
    private readonly NavigationPath _path = new();

    /// <summary>Along the main streets from the old market to the harbour and back through the homes.</summary>
    private static readonly Vector3[] s_way =
    [
        new(-149, 1.5f, 52), new(-62, 1.5f, 56), new(34, 1.5f, 56), new(94, 1.5f, 56), new(190, 1.5f, 56), new(190, 1.5f, -92),
        new(64, 1.5f, -92), new(-46, 1.5f, -112), new(-141, 1.5f, -112), new(-152, 1.5f, 0), new(-149, 1.5f, 52),
    ];

    /// <summary>
    /// The same round at 5.5 and at 30 metres a second: at the higher speed he advances half a
    /// metre per frame, and the streaming has far less time to get ahead of him.
    /// </summary>
    [Theory]
    [InlineData(5.5f)]
    [InlineData(30f)]
    public void GroundAndHousesAreAlwaysThereAndNoMoreThanNeeded(float speed)
    {
        double missing = 0.0, longest = 0.0;
        int most = 0;
        for (int leg = 1; leg < s_way.Length; leg++)
        {
            float length = Vector3.Distance(s_way[leg - 1], s_way[leg]);
            for (float passed = 0f; passed < length; passed += speed / 60f)
            {
                Vector3 place = Vector3.Lerp(s_way[leg - 1], s_way[leg], passed / length);
                // Starts 6 m above the line and reaches 3 m below it, so the ground may rise and
                // sink along the street.
                Assert.True(town.Host.Physics.Ray(place + Vector3.UnitY * 6f, -Vector3.UnitY, 9f, Layers.Ground, out Hit ground), $"There is no ground at {place}.");
                town.Player.Teleport(ground.Point, Quaternion.Identity);
                town.Frame();
                // Parts are rectangles seen from above; height plays no role.
                TownPlaces.Chunk below = town.Places.chunks.Find(chunk => place.X >= chunk.min.X && place.X <= chunk.max.X && place.Z >= chunk.min.Z && place.Z <= chunk.max.Z)!;
                // Counts only an unbroken absence and falls to zero as soon as the part is there.
                // Two frames in a row make 0.033 s and pass the limit of 0.05, four make 0.067 s
                // and fail.
                missing = town.Host.World.GetScene(below.name) == null ? missing + 1.0 / 60.0 : 0.0;
                longest = Math.Max(longest, missing);
                most = Math.Max(most, town.Places.chunks.Count(chunk => town.Host.World.GetScene(chunk.name) != null));
            }
        }

        Assert.True(longest < 0.05, $"A part of the town was missing for {longest:0.00} s around the player.");
        // The lower limit shows that more than the part under him gets loaded, the upper one that
        // parts behind him are let go.
        Assert.InRange(most, 2, 7);
    }

    [Fact]
    public void NoPartGoesWhileSomebodyFights()
    {
        ICombatModeService fight = town.Host.Services.Resolve<ICombatModeService>()!;
        Go(new(-149, 1.5f, 52));
        town.Until(() => town.Host.World.GetScene("City_West") != null);
        fight.EnterCombatImmediate();
        Go(new(190, 1.5f, 56));
        // Four seconds and 339 m away the western part would be free to go, but the fight has to
        // hold it.
        town.Wait(4.0);
        Assert.NotNull(town.Host.World.GetScene("City_West"));

        fight.ExitCombat();
        // Shows that distance alone does remove it, so it was the fight that kept it before.
        town.Until(() => town.Host.World.GetScene("City_West") == null);

        void Go(Vector3 place) => town.Player.Teleport(place, Quaternion.Identity);
    }

    /// <summary>A floor that is open all round is one step high all round: no way leads to one of its corners first.</summary>
    [Theory]
    [InlineData(-198f, 8.2f, 160f, 6f, 4.5f)]
    [InlineData(50f, 11.2f, 139f, 4f, 4f)]
    public void APavilionIsLeftOnEverySide(float x, float y, float z, float aside, float ahead)
    {
        const float Beside = 0.9f;
        Assert.True(town.Host.Navigation.Nearest(new Vector3(x, y, z), 0.4f, out Vector3 floor));
        // Goes from the middle to 90 cm beyond each of the four edges.
        foreach (Vector3 way in (ReadOnlySpan<Vector3>)[new(aside + Beside, 0f, 0f), new(-aside - Beside, 0f, 0f), new(0f, 0f, ahead + Beside), new(0f, 0f, -ahead - Beside)])
        {
            Assert.True(town.Host.Navigation.Nearest(floor + way, 0.6f, out Vector3 ground) && town.Host.Navigation.FindPath(floor, ground, _path), $"Nobody gets to {floor + way}.");
            // A straight way passes: to a side 6 m off it is about 6.9 m with 7.9 allowed. A
            // detour by the corner, 4.5 m further along that edge, would take about 12 m.
            Assert.True(_path.Length < way.Length() + 1f, $"From the middle of the floor to {ground} it is {_path.Length} m.");
        }
    }

    [Fact]
    public void WhoeverFallsIntoTheHarbourSoonStandsWhereHeCameFrom()
    {
        var quay = new Vector3(200f, 1.2f, -130f);
        town.Player.Teleport(quay, Quaternion.Identity);
        // He needs time to stand on the quay, since this is the firm place he has to return to. It
        // is read from the player because he may settle a little off the point given.
        town.Wait(2.0);
        Vector3 firm = town.Player.Transform.Position;

        town.Player.Teleport(new Vector3(225f, 0.5f, -130f), Quaternion.Identity);
        town.Wait(0.6);
        // Shortly after the fall he must be below the surface already, but not deep.
        Assert.True(town.Player.Transform.Position.Y is < -0.8f and > -4f, "Nobody sinks out of sight.");

        town.Wait(3.0);
        // Within 30 cm of the place where he last stood, and the next line makes sure that he can
        // walk again.
        Assert.Equal(firm, town.Player.Transform.Position, (a, b) => Vector3.Distance(a, b) < 0.3f);
        Assert.True(town.Player.IsMovementEnabled);
    }
}
