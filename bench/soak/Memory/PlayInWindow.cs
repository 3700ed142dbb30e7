/*
 * Lets a seeded random player loose in a real window and judges the run by the memory it holds.
 * Each turn of the loop plays a batch of steps, draws once and takes one sample; the samples
 * gathered between two printed lines shrink to a peak and a median. Errors, those peaks and the
 * growth of the medians then decide the exit code, 0 or 1.
 */
using Corvane.Desktop;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Start;
using Corvane.Play;
using Corvane.Soak.Places;

namespace Corvane.Soak.Memory;

/// <summary>
/// Somebody does everything everywhere, in a window, and every five minutes of his game a line tells how much memory it takes.
/// Only every so many frames are drawn, so that an hour passes in some minutes.
/// </summary>
internal static class PlayInWindow
{
    private const double FrameSeconds = 1.0 / 24.0, BetweenLines = 300.0, Most = 900.0, MostGrowth = 60.0;
    private const int FramesForEachPicture = 8;

    public static int Run(int minutes, int seed)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-soak-").FullName;
        int errors = 0;
        List<double> most = [], middles = [];
        // The same seed drives the host and the player, so that a run that failed can be played
        // again.
        using (Host host = CorvaneGame.Create(saves, false, isDeterministic: true, seed: (ulong)seed))
        {
            // Listens before Prepare, so that errors logged while the game is being prepared count
            // too.
            host.Log.Written += line =>
            {
                if (line.Level == LogLevel.Error)
                {
                    errors++;
                    Console.WriteLine(line.Text);
                }
            };
            CorvaneGame.Prepare(host);
            using var window = new GameWindow(host, null);
            CorvaneGame.Start(host);
            var player = new RandomPlayer(host, new Random(seed), new Reached(), FrameSeconds);
            GameManager game = host.World.Find<GameManager>()!;
            Console.WriteLine("minute   middle      now     most: files  objects     heap libraries  freed  when");
            var all = new List<double>();
            string when = "";
            HeldMemory held = default;
            double largest = 0.0;
            IReadOnlyList<string> contents = [];
            // Time here is the host's, not the wall clock's. What is sampled after the last line
            // is dropped: with 12 minutes, lines come at about 5 and 10, and the rest doesn't
            // count.
            for (double next = BetweenLines; host.Time.RealNow < minutes * 60.0 && !host.HasQuit;)
            {
                for (int i = 0; i < FramesForEachPicture; i++)
                {
                    player.Play();
                }

                window.Draw();
                double now = HeldMemory.AllNow();
                // The full breakdown is taken only at a new peak, and afresh after each line,
                // since the list is empty then.
                if (all.Count == 0 || now > held.All)
                {
                    held = HeldMemory.Now();
                    when = $"{game.CurrentScene?.sceneName}: {player.Lately.Split(", ").LastOrDefault()}";
                }

                // Unlike the peak above, this one holds for the whole run and starts only beyond
                // the limit.
                if (now > Math.Max(Most, largest))
                {
                    (largest, contents) = (now, GameWindow.TellCardContents());
                }

                all.Add(now);
                if (host.Time.RealNow >= next)
                {
                    next += BetweenLines;
                    // Sorting must come first: it puts the peak last and the median in the middle.
                    all.Sort();
                    most.Add(all[^1]);
                    middles.Add(all[all.Count / 2]);
                    Console.WriteLine(FormattableString.Invariant($"{host.Time.RealNow / 60.0,6:0} {all[all.Count / 2],8:0} {now,8:0} {all[^1],8:0} {held.Files,6:0} {held.Objects,8:0} {held.Heap,8:0} {held.Libraries,9:0} {held.Freed,6:0}  {when}"));
                    all.Clear();
                }
            }

            Console.WriteLine(string.Join('\n', (contents.Count > 0 ? contents : GameWindow.TellCardContents()).Take(30)));
            if (host.HasQuit)
            {
                Console.WriteLine(FormattableString.Invariant($"He has found the button that ends the program, after {host.Time.RealNow / 60.0:0.0} minutes: take another seed."));
                errors++;
            }
        }

        Directory.Delete(saves, true);

        // The first minutes have seen little yet.
        bool hasGrown = middles.Count > 2 && middles[^1] > middles[1] + MostGrowth;
        // Growth is measured from the second median and needs three: 700, 720, 790 fails, as 790
        // is over 780.
        return errors == 0 && !hasGrown && most.TrueForAll(static megabytes => megabytes <= Most) ? 0 : 1;
    }
}
