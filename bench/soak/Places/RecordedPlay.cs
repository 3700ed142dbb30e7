/*
 * Tests that the game is deterministic: Play runs a fresh game with fixed seeds and a fixed frame
 * time, and SumOf turns the state after each frame into one number. Run plays twice and compares
 * the two rows of numbers. The result is 0 only if all are the same, enough frames differ from the
 * one before, and the faster run was quick enough.
 */
using System.Diagnostics;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Start;

namespace Corvane.Soak.Places;

/// <summary>Plays the same minutes in a small place twice: every frame must be the same to the bit.</summary>
internal static class RecordedPlay
{
    private const double LongestRun = 6.0;
    private const int FramesForEachKey = 30;

    private static readonly Key[] s_keys = [Key.W, Key.A, Key.S, Key.D, Key.Space, Key.LeftShift, Key.LeftControl, Key.Tab];

    public static int Run(int minutes)
    {
        (uint[] first, double firstSeconds) = Play(minutes);
        (uint[] second, double secondSeconds) = Play(minutes);
        // Also the index of the first frame that differs: 100 means that frames 0 to 99 agree.
        int same = first.AsSpan().CommonPrefixLength(second);
        int moves = first.Zip(first.Skip(1)).Count(pair => pair.First != pair.Second);
        Console.WriteLine($"{minutes} minutes in {firstSeconds:0.0} s and {secondSeconds:0.0} s, {same} of {first.Length} frames the same, {moves} with a move");
        // A player who stands still would agree with himself and prove nothing, so more than half
        // of the frames must bring a change. Taking the faster time forgives one run that was held
        // up.
        return same == first.Length && moves > first.Length / 2 && Math.Min(firstSeconds, secondSeconds) <= LongestRun ? 0 : 1;
    }

    private static (uint[] Sums, double Seconds) Play(int minutes)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-soak-").FullName;
        uint[] sums = new uint[minutes * 60 * 60];
        var watch = new Stopwatch();
        using (Host host = CorvaneGame.Create(saves, false, isDeterministic: true, seed: 5))
        {
            CorvaneGame.Start(host);
            GameManager game = host.World.Find<GameManager>()!;
            PlayUntil(host, () => game is { IsLoading: false, CurrentScene.IsMainMenu: true });
            game.StartGame();
            PlayUntil(host, () => !game.IsLoading && game.GetPlayer() != null);
            game.SwitchScene(host.Assets.Get<SceneSO>("House")!, 0, true, false, null);
            PlayUntil(host, () => !game.IsLoading);

            // Nobody listens, and mixing music would take most of the time.
            host.Sound.Mixer.IsPaused = true;
            var chance = new Random(9);
            // Started after loading, so that only the frames below count towards LongestRun.
            watch.Start();
            for (int frame = 0; frame < sums.Length; frame++)
            {
                if (frame % FramesForEachKey == 0)
                {
                    // One draw every half second sets one key down or up; the others stay as they
                    // are.
                    host.Devices.Set(s_keys[chance.Next(s_keys.Length)], chance.Next(2) == 0);
                }

                host.Devices.MoveMouse(new Vector2(chance.Next(-20, 21), chance.Next(-5, 6)));
                host.Frame(1.0 / 60.0);
                sums[frame] = SumOf(host);
            }

            watch.Stop();
        }

        // The host is disposed by now, so it no longer works with the folder that is deleted.
        Directory.Delete(saves, true);
        return (sums, watch.Elapsed.TotalSeconds);
    }

    private static void PlayUntil(Host host, Func<bool> condition)
    {
        // The condition is tested before each frame, so none is played if it already holds. After
        // 3600 frames, a minute of game time, it gives up instead of hanging.
        for (int frame = 0; !condition(); frame++)
        {
            if (frame == 3600)
            {
                throw new TimeoutException("The game doesn't get there.");
            }

            host.Frame(1.0 / 60.0);
        }
    }

    private static uint SumOf(Host host)
    {
        uint bits = 17;
        // Works on the exact bits, so even the smallest difference in a float changes the sum, and
        // the order of the calls matters.
        void Add(float value) => bits = (bits * 16777619) ^ BitConverter.SingleToUInt32Bits(value);
        if (host.World.Find<PlayerManager>() is { } player)
        {
            Vector3 place = player.Transform.Position;
            Add(place.X);
            Add(place.Y);
            Add(place.Z);
            Add(player.Transform.Yaw);
            Add(player.VerticalVelocity);
        }

        if (host.Cameras.Main is { } camera)
        {
            Add(camera.Transform.Position.X);
            Add(camera.Transform.Position.Y);
            Add(camera.Transform.Position.Z);
        }

        return bits;
    }
}
