/*
 * Steers a motorcycle along the town's laps by pressing keys on the host's devices, and counts
 * what goes wrong. Run loads the ground, shares the laps among bikes and ways, adds up what Ride
 * returns and gives 0 only if enough laps were clean and none was stuck, in a wall or blind. Ride
 * puts a new rider on the road, then in each frame picks a goal, turns it into keys, lets them
 * through late and looks for touches after the frame has run.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Cameras;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Start;
using Corvane.Game.Town;
using Corvane.Game.Vehicles;

namespace Corvane.Soak.Places;

/// <summary>
/// Rides laps through everything solid in town: with keys alone, a sixth of a second late, badly aimed, and with a wrong key every
/// twelve seconds.
/// </summary>
internal static class ClumsyRides
{
    private const double Frame = 1.0 / 60.0;
    /// <summary>
    /// Counted in frames: at sixty a second, 10 are a sixth of a second and 720 are twelve seconds.
    /// </summary>
    private const int Late = 10, WrongEvery = 720, WrongFor = 15;
    private const float LongestLap = 150f, Aim = 4f, Reached = 5f, CornerSpeed = 8f, Feels = 14f, Grazed = 0.25f, Inside = 0.04f;

    private static readonly Collider[] s_near = new Collider[4];

    /// <param name="only">Rides this one alone, and tells where it touches something.</param>
    public static int Run(int laps, string only)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-rides-").FullName;
        int clean = 0, ridden = 0, stuck = 0, inside = 0, blind = 0;
        using (Host host = CorvaneGame.Create(saves, false, true, seed: 1))
        {
            host.World.Load(TownScenes.Ground);
            // The scene is not there right after Load; running frames lets it arrive before
            // anything is placed in it.
            while (host.World.GetScene(TownScenes.Ground) == null)
            {
                host.Frame(Frame);
            }

            host.Services.Resolve<GameManager>()!.UpdateCurrentSceneForStreaming(host.Assets.Get<SceneSO>("City"));
            host.World.Copy(host.Assets.Get<Template>("player/cameras")!, null, Vector3.Zero, Quaternion.Identity);
            MotorcycleManager ride = host.World.Create("Motorcycles").Add<MotorcycleManager>();
            List<TownPlaces.Lane> ways = host.Services.Resolve<TownScenes>()!.Places.laps;
            string[] keys = only.Length > 0 ? [only] : ["capung", "kurir", "elang", "embah", "lumpur", "kilat"];
            foreach (string key in keys)
            {
                MotorcycleDataSO bike = host.Assets.Get<MotorcycleDataSO>(key)!;
                foreach (TownPlaces.Lane way in ways)
                {
                    // Divides in whole numbers, with at least one lap each: 60 laps on 6 bikes and
                    // 2 ways are 5 apiece, and 10 laps would become 12. The result therefore goes
                    // by ridden, not by laps.
                    int good = 0, all = Math.Max(1, laps / (keys.Length * ways.Count)), knocks = 0;
                    double seconds = 0.0;
                    for (int lap = 0; lap < all; lap++)
                    {
                        (bool isClean, double time, int hits, bool wasInside, int blindFrames) = Ride(host, ride, bike, way.points, lap, only.Length > 0);
                        good += isClean ? 1 : 0;
                        knocks += hits;
                        stuck += time >= LongestLap ? 1 : 0;
                        inside += wasInside ? 1 : 0;
                        blind += blindFrames;
                        seconds += time / all;
                    }

                    (clean, ridden) = (clean + good, ridden + all);
                    Console.WriteLine($"{bike.displayName,-12} {way.name,-6} {good} of {all} without a wall, {knocks} touches, {seconds:0.0} s a lap");
                }
            }
        }

        Directory.Delete(saves, true);
        Console.WriteLine($"{clean} of {ridden} laps without touching a wall, {stuck} never ended, {inside} with a wheel in a wall; {blind} frames that showed one from within");
        // Three quarters of the laps must be clean, without a division: 45 of 60 gives 180 >= 180
        // and passes.
        return clean * 4 >= ridden * 3 && stuck == 0 && inside == 0 && blind == 0 ? 0 : 1;
    }

    private static (bool IsClean, double Seconds, int Touches, bool IsInside, int Blind) Ride(Host host, MotorcycleManager ride, MotorcycleDataSO bike, Vector3[] way, int seed, bool tells)
    {
        // The same lap and bike get the same luck again, so a bad lap can be repeated.
        var luck = new Random(seed * 7919 + bike.Name.Length);
        PlayerRegistry players = host.Services.Resolve<PlayerRegistry>()!;
        players.PlayerManager?.Object.Destroy();
        Vector3 start = Vector3.Lerp(way[0], way[1], 0.15f);
        host.Navigation.Nearest(start with { Y = 2f }, 12f, out Vector3 ground);
        float yaw = Maths.Yaw(way[1] - way[0]);
        PlayerManager player = host.World.Copy(host.Assets.Get<Template>("people/arga")!, null, ground, Maths.Turn(yaw)).Get<PlayerManager>()!;
        players.RegisterPlayer(player);
        // Half a second on foot before he mounts.
        for (int i = 0; i < 30; i++)
        {
            host.Frame(Frame);
        }

        if (!ride.TryMount(bike))
        {
            throw new InvalidOperationException("Nobody can get on here.");
        }

        var asked = new Queue<(bool Left, bool Right, bool Gas)>();
        int next = 1, touches = 0, frames = 0, blind = 0;
        bool wasTouching = false, isInside = false;
        CameraObstacleHandler? lens = host.World.Find<CameraObstacleHandler>();
        float aim = 0f, yawBefore = player.Transform.Yaw;
        for (; next < way.Length && frames * Frame < LongestLap; frames++)
        {
            Transform body = player.Transform;
            Vector3 from = way[next - 1], to = way[next], along = Maths.Normalize(Maths.Level(to - from));
            // What remains of this leg, measured along it, and how far he looks, which grows with
            // speed: 13 at 12 m/s. With 8 left, the goal then lies 5 beyond the corner, on the
            // next leg.
            float left = Vector3.Dot(Maths.Level(to - body.Position), along), ahead = 4f + 0.75f * MathF.Max(0f, ride.Speed);
            // Sideways distance does not count, so a point is also reached by passing beside it.
            if (left < Reached)
            {
                next++;
                continue;
            }

            // He looks a little ahead along the road, round the next corner too.
            Vector3 goal = left > ahead || next + 1 >= way.Length ? to - along * MathF.Max(0f, left - ahead) : to + Maths.Normalize(Maths.Level(way[next + 1] - to)) * (ahead - left);
            // A new error of at most Aim to either side every twenty frames, kept in between.
            aim = frames % 20 == 0 ? (luck.NextSingle() * 2f - 1f) * Aim : aim;
            // He feels how fast he turns already, and lets go in time.
            float off = Maths.DeltaAngle(body.Yaw, Maths.Yaw(goal - body.Position) + aim) - Maths.DeltaAngle(yawBefore, body.Yaw) * Feels;
            yawBefore = body.Yaw;
            float turn = next + 1 < way.Length ? Maths.Angle(along, Maths.Level(way[next + 1] - to)) : 0f;
            // The nearer the corner, the less speed is allowed: 17 with 20 left, 10.25 with 5
            // left.
            bool isTooFast = turn > 30f && ride.Speed > CornerSpeed + left * 0.45f;
            bool isWrong = frames % WrongEvery > WrongEvery - WrongFor;
            // A wrong key steers away from the goal with the gas on. Otherwise he leaves the keys
            // alone within 5 of the goal, and gives gas when far off only below 7, so that he
            // still gets round.
            asked.Enqueue(isWrong ? (off > 0f, off <= 0f, true) : (off < -5f, off > 5f, !isTooFast && (MathF.Abs(off) < 18f || ride.Speed < 7f)));
            // The first ten decisions only fill the queue. The eleventh lets the first one
            // through, and from then on the keys are ten decisions old.
            if (asked.Count > Late)
            {
                (bool isLeft, bool isRight, bool hasGas) = asked.Dequeue();
                host.Devices.Set(Key.A, isLeft);
                host.Devices.Set(Key.D, isRight);
                host.Devices.Set(Key.W, hasGas);
            }

            host.Frame(Frame);
            // Counts the beginning of a touch, so scraping along one wall is a single touch.
            if (ride.IsTouchingWall && !wasTouching)
            {
                touches++;
                if (tells)
                {
                    // The array is reused and keeps older entries behind the new ones, so only the
                    // first found may be read.
                    int found = host.Physics.OverlapSphere(body.Position + Vector3.UnitY * 0.9f, 1.15f, Layers.Closed | (1 << Layers.Prop), s_near);
                    Console.WriteLine($"  {body.Position.X:0.0},{body.Position.Z:0.0} at {ride.Speed:0.0} m/s: {string.Join(", ", s_near.Take(found).Select(near => near.Name))}");
                }
            }

            wasTouching = ride.IsTouchingWall;

            // With the back to a wall the camera stands in it on purpose, and what is before the rider vanishes.
            blind += lens is { Opened: < 0.05f } && host.Physics.TouchesSphere(host.Cameras.Main!.Transform.Position, Inside, Layers.Walls) ? 1 : 0;
            // Tests a point 0.73 before the middle of the bike, Grazed short of 0.98, so that
            // slight grazing does not count. Once true, it stays so for the lap.
            isInside |= host.Physics.TouchesSphere(body.Position + body.Forward * (0.98f - Grazed) + Vector3.UnitY, Inside, Layers.Walls);
        }

        // The devices outlive the lap; a key still held would steer the next rider.
        foreach (Key key in (Key[])[Key.A, Key.D, Key.W])
        {
            host.Devices.Set(key, false);
        }

        ride.Dismount();
        // A lap that ran out of time is not clean, even without a touch.
        return (touches == 0 && next >= way.Length, frames * Frame, touches, isInside, blind);
    }
}
