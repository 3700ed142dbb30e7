/*
 * Sends a player through the town with the forward key held down and only his view to steer him,
 * and looks for places where walls, hedges or kerbs stop him. The first test follows a line
 * parallel to a street and measures progress along it in each frame; the second runs in random
 * directions at raised speed and checks that he never ends up inside something solid. The helpers
 * at the end turn a street into such a line and convert between a place and the metres passed on
 * it. The town is shared by all cases, so each one releases the key, and takes back the speed,
 * before it asserts.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

/// <summary>Somebody who holds the key down and steers badly: as close to shops, hedges and the kerb as he can.</summary>
public sealed class AlongTheWallsTests(WalkingTown town) : IClassFixture<WalkingTown>
{
    /// <summary>
    /// Seconds for one frame, metres between him and the point he steers for, and the seconds he
    /// may run without getting on.
    /// </summary>
    private const float Frame = 1f / 60f, Ahead = 5f, LongestOnTheSpot = 0.5f;

    /// <summary>A street may end at a gate.</summary>
    private const float End = 9f;

    [Theory]
    [InlineData("merdeka", 1, 5.7f)]
    [InlineData("merdeka", -1, 4f)]
    [InlineData("pelajar", -1, 5.7f)]
    [InlineData("kenanga", 1, 4.1f)]
    [InlineData("bioskop", -1, 5.6f)]
    [InlineData("alun", 1, 4f)]
    [InlineData("payung", 1, 1.3f)]
    [InlineData("kalis", -1, 1.4f)]
    [InlineData("pelajar", 1, 5.8f)]
    [InlineData("dermaga", 1, 2.8f)]
    public void Nobody_gets_caught_or_runs_on_the_spot(string name, int side, float away)
    {
        TownPlaces.Street street = town.Places.streets.Find(street => street.name == name)!;
        // The side is 1 or -1 and gives the distance its sign, so -1 with 4 m runs 4 m to the left
        // of the street's points.
        Vector3[] way = Beside(street.points, side * away);
        PlayerManager player = town.Player;
        PlayerCameraController look = player.Get<PlayerCameraController>()!;
        // The street's points needn't lie on the ground, so it is searched from 4 m above the
        // first one.
        Assert.True(town.Host.Physics.Ray(way[0] + Vector3.UnitY * 4f, -Vector3.UnitY, 9f, Layers.Ground, out Hit ground));
        player.Teleport(ground.Point, Maths.Turn(Maths.Yaw(way[1] - way[0])));
        town.Wait(1.0);
        town.Host.Devices.Set(Key.W, true);
        var faults = new List<string>();
        float passed = 0f, length = Length(way), onTheSpot = 0f, behind = 0f;
        // Ends 9 m before the end of the line, after five faults, or after 12000 frames, which are
        // 200 seconds.
        for (int frame = 0; passed < length - End && frame < 60 * 200 && faults.Count < 5; frame++)
        {
            Vector3 place = player.Transform.Position;
            float nearest = Nearest(way, place, passed);
            // Nearest moves in steps of 5 cm, so any step forward exceeds the 2 cm and sets the
            // clock back to zero; without one the time adds up.
            behind = nearest > passed + 0.02f ? 0f : behind + Frame;
            passed = MathF.Max(passed, nearest);
            // Steering for a point 5 m ahead cuts the bends a little and brings him back to the
            // line after he was pushed aside.
            look.SetYaw(Maths.Yaw(At(way, passed + Ahead) - place));
            town.Frame();
            float speed = Maths.Level(player.Transform.Position - place).Length() / Frame;
            // The legs run but the body hardly moves: with a blend of 5 that is a speed below 0.75
            // m/s. One frame above the limit starts the count again.
            onTheSpot = player.Locomotion.AnimationBlend > 1.5f && speed < player.Locomotion.AnimationBlend * 0.15f ? onTheSpot + Frame : 0f;
            if (onTheSpot > LongestOnTheSpot)
            {
                faults.Add($"runs on the spot at {place.X:0.0}, {place.Z:0.0}");
                onTheSpot = 0f;
            }

            // After three seconds without progress he is put 4 m further on, so that one bad
            // corner doesn't hide the rest of the street. Passed has to grow with him, or the
            // search would begin behind him.
            if (behind > 3f)
            {
                faults.Add($"is caught at {place.X:0.0}, {place.Z:0.0}");
                behind = 0f;
                passed += 4f;
                player.Teleport(At(way, passed) + Vector3.UnitY * 0.3f, player.Transform.Rotation);
            }
        }

        // Released before the assertion, which may throw and would leave the key down for the next
        // case.
        town.Host.Devices.Set(Key.W, false);
        Assert.True(faults.Count == 0, $"Whoever walks beside {name} {string.Join("; ", faults)}.");
    }

    /// <summary>However fast somebody is, he stays outside of what is solid, and finds out again.</summary>
    [Theory]
    [InlineData(100f)]
    [InlineData(1600f)]
    public void Nobody_is_too_fast_for_a_wall(float percent)
    {
        PlayerManager player = town.Player;
        PlayerStats stats = player.Get<PlayerStats>()!;
        PlayerCameraController look = player.Get<PlayerCameraController>()!;
        // A fixed seed gives the same directions in each run, so a fault can be repeated.
        var chance = new Random(4);
        var faults = new List<string>();
        stats.Wear(ItemEffectType.SPEED_BUFF, percent);
        town.Host.Devices.Set(Key.W, true);
        foreach (TownPlaces.Street street in town.Places.streets)
        {
            Vector3 start = street.points[street.points.Length / 2];
            if (!town.Host.Physics.Ray(start + Vector3.UnitY * 4f, -Vector3.UnitY, 9f, Layers.Ground, out Hit ground))
            {
                continue;
            }

            player.Teleport(ground.Point, Quaternion.Identity);
            for (int turn = 0; turn < 12 && faults.Count < 8; turn++)
            {
                look.SetYaw(chance.NextSingle() * 360f);
                town.Wait(0.4);
                Vector3 place = player.Transform.Position;
                // A ball of 20 cm at the height of 90 cm must be clear of solid things; a fall of
                // more than 30 m below the street counts as a fault too. Either one ends this
                // street only.
                if (town.Host.Physics.TouchesSphere(place + Vector3.UnitY * 0.9f, 0.2f, Layers.Closed) || place.Y < ground.Point.Y - 30f)
                {
                    faults.Add($"{street.name}: {place}");
                    break;
                }
            }
        }

        town.Host.Devices.Set(Key.W, false);
        // Wearing the negative amount cancels the buff on the shared player.
        stats.Wear(ItemEffectType.SPEED_BUFF, -percent);
        Assert.True(faults.Count == 0, string.Join("; ", faults));
    }

    private static Vector3[] Beside(Vector3[] line, float right)
    {
        return [.. line.Select((point, i) =>
        {
            // The direction at a point runs from its neighbour before to the one after, which
            // softens corners; at both ends the point itself stands in for the missing one. A line
            // heading along +Z is shifted towards +X by a positive distance.
            Vector3 along = Vector3.Normalize(Maths.Level(line[Math.Min(i + 1, line.Length - 1)] - line[Math.Max(i - 1, 0)]));
            return point + new Vector3(along.Z, 0f, -along.X) * right;
        })];
    }

    private static float Length(Vector3[] way) => Enumerable.Range(1, way.Length - 1).Sum(i => Vector3.Distance(way[i], way[i - 1]));

    private static Vector3 At(Vector3[] way, float passed)
    {
        // Takes off whole legs until the rest fits into one. With legs of 4 m and 6 m, 7 passed
        // leaves 3 on the second leg, its middle. Beyond the end the last point is returned.
        for (int i = 1; i < way.Length; i++)
        {
            float length = Vector3.Distance(way[i], way[i - 1]);
            if (passed <= length)
            {
                return Vector3.Lerp(way[i - 1], way[i], passed / length);
            }

            passed -= length;
        }

        return way[^1];
    }

    /// <summary>How far along the way he is, looked for from where he was.</summary>
    private static float Nearest(Vector3[] way, Vector3 place, float from)
    {
        float best = float.MaxValue, at = from;
        // Looks only forwards and no more than 3 m, so progress never shrinks and can't jump to
        // another stretch of the line that happens to be close. Height is ignored, and of equal
        // distances the earlier one wins.
        for (float passed = from; passed < from + 3f; passed += 0.05f)
        {
            float distance = Maths.Level(At(way, passed) - place).LengthSquared();
            (best, at) = distance < best ? (distance, passed) : (best, at);
        }

        return at;
    }
}
