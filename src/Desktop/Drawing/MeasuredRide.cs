/*
 * Measures how steadily the town can be drawn while riding through it. Run opens the window, reads
 * the laps and the scenery from the content folder, and sends each lap through Ride twice with one
 * shared scene and renderer. Ride takes its position from the clock, streams and draws what is
 * seen from there, and prints one line of figures per ride.
 */
using System.Diagnostics;
using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Storage;
using Corvane.Game.Town;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Rides the town's laps as fast as the fastest motorcycle, in real time: whatever is drawn too slowly, or too late, shows as it
/// would to a player.
/// </summary>
internal static class MeasuredRide
{
    private const float Speed = 30f, EyeHeight = 2.2f, Warm = 3f;
    private const double LongPicture = 33.0;
    /// <summary>
    /// Divides width and height alike, so 1920 x 1080 becomes 480 x 270, a sixteenth of the pixels.
    /// </summary>
    private const int Smaller = 4;

    public static void Run(int width, int height)
    {
        GameWindow.Open();
        try
        {
            string town = Path.Combine(ContentFolder.Find(), "town", "world");
            TownPlaces places = new Serializer().FromText<TownPlaces>(File.ReadAllText(Path.Combine(town, Path.GetFileName(TownPlaces.File))))!;
            var scene = new WorldScene();
            scene.Scenery.Open(town);
            using var renderer = new WorldRenderer(ContentFolder.Find(), Console.Error.WriteLine);
            foreach (TownPlaces.Lane way in places.laps)
            {
                Ride(way, scene, renderer, width, height);

                // On a slow card only small pictures come so often that what is late is the fault of the disk.
                Ride(way, scene, renderer, width / Smaller, height / Smaller);
            }

            scene.Scenery.Dispose();
        }
        finally
        {
            GameWindow.Close();
        }
    }

    private static void Ride(TownPlaces.Lane way, WorldScene scene, WorldRenderer renderer, int width, int height)
    {
        SkyLight light = HourOfDay.LightAt(18.5f);
        float length = way.points.Zip(way.points.Skip(1), Vector3.Distance).Sum();
        List<double> times = [];
        int late = 0;
        long triangles = 0, start = Stopwatch.GetTimestamp();
        // The clock sets the place, not the count of pictures: 5 s after the start it is (5 - 3) *
        // 30 = 60 m. A slow picture therefore makes the next jump longer instead of slowing the
        // ride.
        for (float far = 0f; far < length; far = MathF.Max(0f, (float)Stopwatch.GetElapsedTime(start).TotalSeconds - Warm) * Speed)
        {
            long before = Stopwatch.GetTimestamp();
            (Vector3 place, Vector3 along) = way.At(far);
            Vector3 eye = place + Vector3.UnitY * EyeHeight;
            scene.Scenery.Stream(eye);
            renderer.Draw(scene, CameraView.Looking(eye, eye + along * 10f - Vector3.UnitY, 60f), light, 0, width, height);
            Card.Finish();
            Card.Show();
            // Pictures from the warm-up, while the eye still stands at the start, stay out of all
            // figures.
            if (far > 0f)
            {
                times.Add(Stopwatch.GetElapsedTime(before).TotalMilliseconds);
                late += scene.Scenery.IsLate(eye) ? 1 : 0;
                triangles += renderer.Triangles;
            }
        }

        times.Sort();
        // Needs the sorted times: the middle index gives the median, the last the worst.
        Console.WriteLine($"ride {way.name,-6} {length:0} m at {Speed} m/s, {width} x {height}: {times.Count} pictures, {times[times.Count / 2]:0.0} ms in the middle, {times[^1]:0.0} ms at worst, "
            + $"{times.Count(static time => time > LongPicture)} over {LongPicture:0} ms, {triangles / times.Count} triangles; {late} with something near still coarse");
    }
}
