using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>The tool <c>--dev --speed</c>: how long it takes to draw a busy street corner, with each setting alone and with the lowest ones, and a fight there.</summary>
internal static class SpeedTool
{
    private const int Width = 1280, Height = 720, People = 20, FirstFrames = 5;

    private const string Fight = "fight", Ride = "ride", Usage = "usage: --dev --speed [--frames COUNT] [--only NAME] [--out FOLDER]";

    /// <summary>Where a new game begins.</summary>
    private static readonly CameraView s_corner = CameraView.Looking(new Vector3(-56.8f, 3.81f, 56.7f), new Vector3(-56.8f, 3.24f, 66.7f), 55f);

    private static readonly (string Name, PictureSettings Settings)[] s_choices =
    [
        ("default", new()),
        ("graphics 1", new() { Graphic = 1 }),
        ("graphics 0", new() { Graphic = 0 }),
        ("render scale 1", new() { RenderScale = 1f }),
        ("render scale 0.5", new() { RenderScale = 0.5f }),
        ("no post-processing", new() { PostProcessing = false }),
        ("no ambient occlusion", new() { AmbientOcclusion = false }),
        ("no anti-aliasing", new() { AntiAliasing = 0 }),
        ("lowest", new() { Graphic = 0, RenderScale = 0.5f, PostProcessing = false, AmbientOcclusion = false, AntiAliasing = 0 }),
    ];

    public static int Run(IReadOnlyList<string> arguments)
    {
        int frames = 60;
        string? pictures = null, only = null;
        for (int i = 0; i < arguments.Count; i += 2)
        {
            string value = i + 1 < arguments.Count ? arguments[i + 1] : throw new ArgumentException(Usage);
            switch (arguments[i])
            {
                case "--frames":
                    frames = Math.Max(1, int.Parse(value, CultureInfo.InvariantCulture));
                    break;
                case "--only":
                    only = value;
                    break;
                case "--out":
                    pictures = value;
                    break;
                default:
                    throw new ArgumentException(Usage);
            }
        }

        if (only == Ride)
        {
            MeasuredRide.Run(Width, Height);
            return 0;
        }

        if (only != null && only != Fight && !Array.Exists(s_choices, choice => choice.Name == only))
        {
            throw new ArgumentException($"There is no '{only}' to measure. There are: {string.Join(", ", s_choices.Select(static choice => choice.Name))}, {Fight}, {Ride}.");
        }

        if (only != Fight)
        {
            MeasureCorner(frames, only, pictures);
        }

        if (only is null or Fight)
        {
            MeasureFight(frames, pictures);
        }

        return 0;
    }

    private static void MeasureCorner(int frames, string? only, string? pictures)
    {
        GameWindow.Open();
        try
        {
            SkyLight light = HourOfDay.LightAt(8.5f);
            string town = Path.Combine(ContentFolder.Find(), "town", "world");
            var scene = new WorldScene();
            scene.Scenery.Open(town);
            scene.Scenery.Stream(s_corner.Position);
            using var extras = new Extras(town, scene, light);
            extras.Place(s_corner, People, 1f);
            foreach ((string name, PictureSettings settings) in s_choices.Where(choice => only == null || choice.Name == only))
            {
                Console.Write($"{name,-22}");
                Measure(settings, frames, scene, extras, light);
                if (pictures != null)
                {
                    GameWindow.SaveScreen(Path.Combine(pictures, name.Replace(' ', '-') + ".png"));
                }
            }

            scene.Scenery.Dispose();
        }
        finally
        {
            GameWindow.Close();
        }
    }

    /// <summary>Here a picture is all that the player waits for: the game's own step, the world, and the display over it.</summary>
    private static void MeasureFight(int frames, string? pictures)
    {
        using var fight = new MeasuredFight();
        Console.Write($"{Fight,-22}");
        Measure(frames, () => fight.Cost, () =>
        {
            fight.Step();
            fight.Draw();
        });
        if (pictures != null)
        {
            fight.SavePicture(Path.Combine(pictures, Fight + ".png"));
        }
    }

    /// <summary>Tells what a picture costs. Reading one pixel waits until everything is drawn.</summary>
    public static void Measure(int frames, Func<(int Calls, int Triangles)> world, Action draw, Action? between = null)
    {
        double[] times = new double[frames], works = new double[frames];
        long allocated = 0, calls = Card.Calls;
        for (int i = 0; i < frames; i++)
        {
            between?.Invoke();
            TimeSpan before = Environment.CpuUsage.TotalTime;
            long start = Stopwatch.GetTimestamp(), bytes = GC.GetAllocatedBytesForCurrentThread();
            draw();
            allocated += GC.GetAllocatedBytesForCurrentThread() - bytes;
            unsafe
            {
                Raylib.MemFree(Rlgl.ReadScreenPixels(1, 1));
            }

            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            works[i] = (Environment.CpuUsage.TotalTime - before).TotalMilliseconds;
        }

        Array.Sort(times);
        Array.Sort(works);
        (int worldCalls, int triangles) = world();
        Console.WriteLine($"{times[0]:0.0} ms at best, {times[frames / 2]:0.0} ms in the middle, {works[frames / 2]:0.0} ms of all cores; "
            + $"{(Card.Calls - calls) / frames} draw calls, {worldCalls} of them for the world with {triangles} triangles; {allocated / frames} bytes allocated");
    }

    private static void Measure(PictureSettings settings, int frames, WorldScene scene, Extras extras, SkyLight light)
    {
        using var renderer = new WorldRenderer(ContentFolder.Find(), Console.Error.WriteLine) { Settings = settings };
        void Draw()
        {
            renderer.Draw(scene, s_corner, light, 0, Width, Height);
            Raylib.SwapScreenBuffer();
        }

        for (int i = 0; i < FirstFrames; i++)
        {
            Draw();
        }

        float step = 0f;
        Measure(frames, () => (renderer.DrawCalls, renderer.Triangles), Draw, () => extras.Walk(step += 0.02f));

        // All pictures show the same moment.
        extras.Walk(0f);
        renderer.Draw(scene, s_corner, light, 0, Width, Height);
    }
}
