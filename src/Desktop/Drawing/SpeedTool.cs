/*
 * Times pictures of one street corner under different settings, and of moments in the game itself,
 * and prints one line of figures for each. Run reads the arguments and hands over to the ride, to
 * MeasureCorner or to MeasureGame. The last two both end in a Cost, which takes readings around
 * each picture in Add and sorts and prints them in Tell. MeasureCorner keeps one scene for all its
 * choices, so their figures differ by settings and not by what is in view. Tell comes after the
 * last Add, because it sorts the lists in place.
 */
using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using System.Runtime;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Save.Settings;

namespace Corvane.Desktop.Drawing;

/// <summary>The tool <c>--dev --speed</c>: how long it takes to draw a busy street corner, with each setting alone and with the lowest ones, and a fight there.</summary>
internal static class SpeedTool
{
    /// <summary>
    /// FirstFrames are drawn before measuring begins and left out of the costs.
    /// </summary>
    private const int Width = 1280, Height = 720, People = 20, FirstFrames = 5;

    /// <summary>
    /// Ride is compared with the whole value of --only, so it can't stand in a list with other
    /// names.
    /// </summary>
    private const string Ride = "ride", Usage = "usage: --dev --speed [--frames COUNT] [--only NAME[,NAME…]] [--out FOLDER]; several names take turns, picture by picture";

    /// <summary>Moments of the real game; the played ones as the game itself chooses to draw them for a player.</summary>
    private static readonly (string Name, MeasuredMoment Moment, bool IsPlayed)[] s_moments =
    [
        ("menu", MeasuredMoment.Menu, false),
        ("fight", MeasuredMoment.Fight, false),
        ("played corner", MeasuredMoment.Corner, true),
        ("played fight", MeasuredMoment.Fight, true),
        ("hall", MeasuredMoment.Hall, false),
        ("played hall", MeasuredMoment.Hall, true),
    ];

    /// <summary>Where a new game begins.</summary>
    private static readonly CameraView s_corner = CameraView.Looking(new Vector3(-56.8f, 3.81f, 56.7f), new Vector3(-56.8f, 3.24f, 66.7f), 55f);

    /// <summary>
    /// An entry sets just what differs from a new PictureSettings. Its name is what --only must
    /// match exactly, the label of the printed line and, with hyphens for spaces, the name of the
    /// saved picture.
    /// </summary>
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
        .. PictureLevel.All.Select(static (level, i) => ($"level {i}", new PictureSettings { Graphic = level.Graphic, RenderScale = level.RenderScale })),
        ("lowest", new() { Graphic = 0, RenderScale = 0.5f, PostProcessing = false, AmbientOcclusion = false, AntiAliasing = 0 }),
    ];

    /// <summary>
    /// Returns 0 when all is measured; wrong arguments end in an exception before any window is
    /// opened here.
    /// </summary>
    public static int Run(IReadOnlyList<string> arguments)
    {
        int frames = 60;
        string? pictures = null, only = null;
        // Arguments come in pairs of name and value. With three of them, i reaches 2, finds
        // nothing at 3 and throws the usage.
        for (int i = 0; i < arguments.Count; i += 2)
        {
            string value = i + 1 < arguments.Count ? arguments[i + 1] : throw new ArgumentException(Usage);
            switch (arguments[i])
            {
                case "--frames":
                    // Zero or less becomes 1, because Tell divides by the number of pictures and
                    // reads the first and last of them.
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

        // Asked before the names are checked, since the ride is in neither table and would be
        // refused as unknown.
        if (only == Ride)
        {
            MeasuredRide.Run(Width, Height);
            return 0;
        }

        // Without --only this stays empty, which MeasureCorner takes as a wish for all choices.
        string[] wanted = only?.Split(',', StringSplitOptions.TrimEntries) ?? [];
        // Compares the whole text, so one moment can be asked for at a time, while choices may be
        // several.
        bool isMoment = Array.Exists(s_moments, moment => moment.Name == only);
        // Find gives null when all names are known, and the pattern then fails. An empty name, as
        // after the comma in "default,", isn't null and is refused too.
        if (!isMoment && Array.Find(wanted, name => !s_choices.Any(choice => choice.Name == name)) is { } unknown)
        {
            throw new ArgumentException($"There is no '{unknown}' to measure. There are: {string.Join(", ", s_choices.Select(static choice => choice.Name).Concat(s_moments.Select(static moment => moment.Name)))}, {Ride}.");
        }

        if (!isMoment)
        {
            MeasureCorner(frames, wanted, pictures);
        }

        // Without --only all moments follow the corner; after names of choices none matches and
        // the loop does nothing.
        foreach ((string name, MeasuredMoment moment, bool isPlayed) in s_moments.Where(moment => only == null || only == moment.Name))
        {
            MeasureGame(name, moment, isPlayed, frames, pictures);
        }

        return 0;
    }

    private static void MeasureCorner(int frames, string[] wanted, string? pictures)
    {
        GameWindow.Open();
        try
        {
            SkyLight light = HourOfDay.LightAt(8.5f);
            string town = Path.Combine(ContentFolder.Find(), "town", "world");
            var scene = new WorldScene();
            scene.Scenery.Open(town);
            scene.Scenery.Stream(s_corner.Position);
            // Disposed when the try block is left, so before the finally closes the window.
            using var extras = new Extras(town, scene, light);
            extras.Place(s_corner, People, 1f);
            if (wanted.Length > 0)
            {
                // Keeps the order of the table, whatever order was typed, and takes a name given
                // twice once.
                Measure([.. s_choices.Where(choice => wanted.Contains(choice.Name))], frames, scene, extras, light, pictures);
            }
            else
            {
                foreach ((string Name, PictureSettings Settings) choice in s_choices)
                {
                    // A list of one: its renderer is made, warmed up and disposed before the next
                    // choice begins.
                    Measure([choice], frames, scene, extras, light, pictures);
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
    private static void MeasureGame(string name, MeasuredMoment moment, bool isPlayed, int frames, string? pictures)
    {
        using var game = new MeasuredGame(moment, isPlayed);
        Console.Write($"{name,-22}");
        // The cost of the world is passed as a function, because it is asked for after the last
        // picture. Played moments aren't awaited: their time ends when the drawing call returns.
        Measure(frames, () => game.Cost, !isPlayed, moment == MeasuredMoment.Menu ? game.DrawHidden : () =>
        {
            game.Step();
            game.Draw();
        });
        if (pictures != null)
        {
            game.SavePicture(Path.Combine(pictures, name + ".png"));
        }
    }

    /// <summary>Tells what a picture costs.</summary>
    /// <param name="isAwaited">Whether each picture ends when all of it is painted; else when the game goes on to the next.</param>
    public static void Measure(int frames, Func<(int Calls, int Triangles)> world, bool isAwaited, Action draw)
    {
        var cost = new Cost(frames);
        for (int i = 0; i < frames; i++)
        {
            cost.Add(draw, isAwaited);
        }

        cost.Tell(world());
    }

    /// <summary>Whoever is measured together takes turns: on a busy computer only that can be compared.</summary>
    private static void Measure((string Name, PictureSettings Settings)[] choices, int frames, WorldScene scene, Extras extras, SkyLight light, string? pictures)
    {
        WorldRenderer[] renderers = Array.ConvertAll(choices, static choice => new WorldRenderer(ContentFolder.Find(), Console.Error.WriteLine) { Settings = choice.Settings });
        Cost[] costs = Array.ConvertAll(choices, _ => new Cost(frames));
        var worlds = new (int, int)[choices.Length];
        float step = 0f;
        // Rounds below zero warm up: with 60 frames it runs from -5 to 59, and the first five go
        // unmeasured.
        for (int frame = -FirstFrames; frame < frames; frame++)
        {
            // Moves on once a round and not once a picture, so all choices draw the same
            // positions.
            extras.Walk(step += 0.02f);
            for (int i = 0; i < choices.Length; i++)
            {
                WorldRenderer renderer = renderers[i];
                if (frame < 0)
                {
                    Draw(renderer);
                    continue;
                }

                costs[i].Add(() => Draw(renderer));
                // Overwritten each round, so the counts told are those of the last picture.
                worlds[i] = (renderer.DrawCalls, renderer.Triangles);
            }
        }

        // All pictures show the same moment.
        extras.Walk(0f);
        for (int i = 0; i < choices.Length; i++)
        {
            Console.Write($"{choices[i].Name,-22}");
            costs[i].Tell(worlds[i]);
            if (pictures != null)
            {
                // Drawn once more after measuring, and without Card.Show, so that saving follows
                // directly on the drawing.
                renderers[i].Draw(scene, s_corner, light, 0, Width, Height);
                GameWindow.SaveScreen(Path.Combine(pictures, choices[i].Name.Replace(' ', '-') + ".png"));
            }

            renderers[i].Dispose();
        }

        // Card.Show belongs to what is measured, as part of the picture.
        void Draw(WorldRenderer renderer)
        {
            renderer.Draw(scene, s_corner, light, 0, Width, Height);
            Card.Show();
        }
    }

    /// <summary>What pictures took: by the clock, by the work of all cores, and by that of the one that plays.</summary>
    private sealed class Cost(int frames)
    {
        /// <summary>
        /// Entries at the same place belong to one picture until Tell sorts each list by itself.
        /// </summary>
        private readonly List<double> _times = new(frames), _works = new(frames), _own = new(frames);
        /// <summary>
        /// Counts for all threads from construction on, so what is allocated between pictures is in
        /// it as well.
        /// </summary>
        private readonly long _begun = GC.GetTotalAllocatedBytes();
        private long _allocated, _calls;
        private double _longest;
        private string _causes = "";

        /// <summary>Reading one pixel waits until everything is drawn.</summary>
        public void Add(Action draw, bool isAwaited = true)
        {
            Effort.Watch();
            double own = Effort.Now;
            TimeSpan compiled = JitInfo.GetCompilationTime(currentThread: true), held = GC.GetTotalPauseDuration();
            TimeSpan work = Environment.CpuUsage.TotalTime;
            // The clock starts after the readings above, which keeps their own cost out of the
            // time.
            long start = Stopwatch.GetTimestamp(), bytes = GC.GetAllocatedBytesForCurrentThread(), calls = Card.Calls;
            draw();
            // Allocations and calls are read before Card.Finish, so the waiting adds nothing to
            // them.
            _allocated += GC.GetAllocatedBytesForCurrentThread() - bytes;
            _calls += Card.Calls - calls;
            if (isAwaited)
            {
                Card.Finish();
            }

            _times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            IReadOnlyList<Effort.Piece> pieces = Effort.Take();
            // The causes belong to the longest picture so far. Of times 9, 12 and 12 the second
            // picture keeps its text, as an equal one doesn't replace it.
            if (_times[^1] > _longest)
            {
                _longest = _times[^1];
                _causes = string.Join(", ", pieces.Select(static piece => $"{piece.What} {piece.Whose} {piece.Milliseconds:0}")
                    .Append($"of it compiling {(JitInfo.GetCompilationTime(currentThread: true) - compiled).TotalMilliseconds:0}, held up by the collector {(GC.GetTotalPauseDuration() - held).TotalMilliseconds:0}"));
            }

            _works.Add((Environment.CpuUsage.TotalTime - work).TotalMilliseconds);
            _own.Add(Effort.Now - own);
        }

        public void Tell((int Calls, int Triangles) world)
        {
            _times.Sort();
            _works.Sort();
            _own.Sort();
            // Of 60 times this is place 30, the upper of the two middle ones. The hundredth below
            // is place 60 * 99 / 100 = 59, the same as the worst; they first differ at 101
            // pictures.
            int middle = _times.Count / 2;
            Console.WriteLine($"{_times[0]:0.0} ms at best, {_times[middle]:0.0} ms in the middle, {_times[_times.Count * 99 / 100]:0.0} or more once in a hundred, {_times[^1]:0.0} at worst ({_causes}), {_works[middle]:0.0} ms of all cores, {_own[middle]:0.0} of them of the one that plays; "
                + $"{_calls / _times.Count} draw calls, {world.Calls} of them for the world with {world.Triangles} triangles; {_allocated / _times.Count} bytes allocated, {(GC.GetTotalAllocatedBytes() - _begun) / _times.Count} with those of all threads");
        }
    }
}
