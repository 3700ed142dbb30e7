/*
 * Moves the player along each lap of the town at 30 m/s by setting his position, and counts the
 * frames where the ray finds no walkable ground or where the longest time is over 16 ms. He first
 * gets five seconds at the lap's first point, then W is held while he is carried along. Both
 * counts run on over the laps, and a single hole or late frame makes the result 1.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;
using Corvane.Game.Vehicles;

namespace Corvane.Soak.Places;

/// <summary>Through the whole town faster than anybody can ride: the ground has to be there in time, and no frame may wait for it.</summary>
internal static class FastRide
{
    private const float Speed = 30f, Above = 4f, Below = 12f;
    private const double LongestFrame = 16.0;

    public static int Run()
    {
        using var game = new PlayedGame();
        game.InTheStreet();
        Host host = game.Host;
        PlayerManager player = host.World.Find<PlayerManager>()!;
        MotorcycleManager ride = host.World.Find<MotorcycleManager>()!;
        int holes = 0, late = 0;
        foreach (TownPlaces.Lane way in host.Services.Resolve<TownScenes>()!.Places.laps)
        {
            ride.TryMount(host.Assets.Get<MotorcycleDataSO>("kilat")!);
            player.Transform.Position = way.points[0] + Vector3.UnitY;
            game.Seconds(5.0);
            // The result isn't used: the call puts the times of settling in behind him before the
            // measuring begins.
            game.TakeFrameTimes();
            host.Devices.Set(Key.W, true);
            double began = host.Time.RealNow, worst = 0.0, sum = 0.0;
            float length = way.points.Zip(way.points.Skip(1), Vector3.Distance).Sum();
            int frames = 0;
            // The distance follows from the host's clock, not from the number of frames: 2 s after
            // the beginning he is at 60 m.
            for (float far = 0f; far < length; far = (float)(host.Time.RealNow - began) * Speed)
            {
                (Vector3 place, Vector3 along) = way.At(far);
                // The ray runs from 4 above his last height to 12 below it: at height 10, from 14
                // down to -2. On a miss he keeps that height for the next ray.
                bool isThere = host.Physics.Ray(place with { Y = player.Transform.Position.Y + Above }, -Vector3.UnitY, Above + Below, Layers.Walkable, out Hit ground);
                holes += isThere ? 0 : 1;
                player.Transform.Position = isThere ? ground.Point : place with { Y = player.Transform.Position.Y };
                player.Transform.Rotation = Maths.Turn(Maths.Yaw(along));
                game.Seconds(0.001);
                (double mean, double longest) = game.TakeFrameTimes();
                (worst, sum, frames) = (Math.Max(worst, longest), sum + mean, frames + 1);
                if (longest > LongestFrame)
                {
                    late++;
                    Console.WriteLine(FormattableString.Invariant($"  {longest:0.0} ms at {place.X:0},{place.Z:0}"));
                }
            }

            host.Devices.Set(Key.W, false);
            Console.WriteLine(FormattableString.Invariant($"{way.name,-6} {length:0} m at {Speed} m/s: {frames} frames, mean {sum / frames:0.00} ms, worst {worst:0.0} ms; {holes} without ground, {late} too long"));
        }

        return holes == 0 && late == 0 ? 0 : 1;
    }
}
