/*
 * Renders a still picture of a folder's scenery from the command line and writes it to an image
 * file. Run turns the options into plain values, opens the window that Raylib's drawing needs and
 * passes everything to Draw, which loads the scenery, draws it into an offscreen target and
 * exports that. With a frame count above zero, Draw also prints loading times and hands the same
 * drawing to SpeedTool for measuring. Failures leave as exceptions; Run returns 0 once the picture
 * has been written.
 */
using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>The tool <c>--dev --view FOLDER</c>: one picture of all meshes in a folder.</summary>
internal static class ViewTool
{
    private const string Usage = "usage: --dev --view FOLDER [--eye x,y,z] [--at x,y,z] [--field DEGREES] [--period 8:30] [--size 1280x720] [--quality 0|1|2] [--people COUNT] [--effect NAME] [--frames COUNT] --out FILE.png";

    public static int Run(IReadOnlyList<string> arguments)
    {
        // The folder and then pairs of name and value make an odd count: "FOLDER --field 40" has
        // three. An even count means that a value is missing, and the loop below relies on this
        // when it reads i + 1.
        if (arguments.Count == 0 || arguments.Count % 2 == 0)
        {
            throw new ArgumentException(Usage);
        }

        string folder = arguments[0], file = "view.png", effect = "";
        Vector3 eye = new(0.8f, 2.3f, -5.1f), at = new(0.25f, 1.95f, 6f);
        float field = 52f, hour = 8.5f;
        int width = 1280, height = 720, frames = 0, people = 0, quality = 2;
        for (int i = 1; i < arguments.Count; i += 2)
        {
            string value = arguments[i + 1];
            switch (arguments[i])
            {
                case "--eye":
                    eye = Place(value);
                    break;
                case "--at":
                    at = Place(value);
                    break;
                case "--field":
                    field = float.Parse(value, CultureInfo.InvariantCulture);
                    break;
                case "--period":
                    // "8:30" becomes 8.5 hours. The colon is escaped because TimeSpan formats take
                    // no bare separators.
                    hour = (float)TimeSpan.ParseExact(value, @"h\:mm", CultureInfo.InvariantCulture).TotalHours;
                    break;
                case "--size":
                    string[] sides = value.Split('x');
                    (width, height) = (int.Parse(sides[0], CultureInfo.InvariantCulture), int.Parse(sides[1], CultureInfo.InvariantCulture));
                    break;
                case "--quality":
                    quality = int.Parse(value, CultureInfo.InvariantCulture);
                    break;
                case "--effect":
                    effect = value;
                    break;
                case "--people":
                    people = int.Parse(value, CultureInfo.InvariantCulture);
                    break;
                case "--frames":
                    frames = int.Parse(value, CultureInfo.InvariantCulture);
                    break;
                case "--out":
                    file = value;
                    break;
                default:
                    throw new ArgumentException(Usage);
            }
        }

        // Comes after all parsing, so a bad option throws before a window appears.
        GameWindow.Open();
        try
        {
            Draw(folder, CameraView.Looking(eye, at, field), HourOfDay.LightAt(hour), width, height, quality, people, effect, frames, file);
        }
        finally
        {
            // Runs also when Draw throws; by then Draw's using declarations have released the
            // renderer and extras, while the window was still open.
            GameWindow.Close();
        }

        return 0;
    }

    private static void Draw(string folder, CameraView camera, SkyLight light, int width, int height, int quality, int people, string effect, int frames, string file)
    {
        using var renderer = new WorldRenderer(ContentFolder.Find(), Console.Error.WriteLine);
        renderer.Settings.Graphic = quality;
        renderer.Settings.RenderScale = quality == 0 ? 0.5f : PictureSettings.PlainScale;
        var scene = new WorldScene();
        long opening = Stopwatch.GetTimestamp();
        scene.Scenery.Open(folder);
        renderer.Textures.Room = scene.Scenery.Pictures;
        double found = Stopwatch.GetElapsedTime(opening).TotalSeconds;
        scene.Scenery.Stream(camera.Position);
        if (frames > 0)
        {
            // The second number is the whole time less the first: 1.0 s in all with 0.4 s for
            // opening prints 0.60 s for loading.
            Console.WriteLine($"found in {found:0.00} s, loaded in {Stopwatch.GetElapsedTime(opening).TotalSeconds - found:0.00} s");
        }

        using var extras = new Extras(folder, scene, light);
        extras.Place(camera, people, renderer.Settings.Coarseness);
        if (effect.Length > 0)
        {
            extras.Play(effect, camera);
        }

        RenderTexture2D target = Raylib.LoadRenderTexture(width, height);
        renderer.Draw(scene, camera, light, target.Id, width, height);
        if (frames > 0)
        {
            SpeedTool.Measure(frames, () => (renderer.DrawCalls, renderer.Triangles), true, () => renderer.Draw(scene, camera, light, target.Id, width, height));
        }

        Rlgl.DisableFramebuffer();
        Image image = Raylib.LoadImageFromTexture(target.Texture);
        // OpenGL keeps the lowest row first and image files the highest, so the picture would
        // stand on its head without this.
        Raylib.ImageFlipVertical(ref image);
        // Drops alpha, so that what blending left in that channel can't make the file transparent
        // in places.
        Raylib.ImageFormat(ref image, PixelFormat.UncompressedR8G8B8);
        // The full path gives a bare name such as "view.png" a parent folder; its own directory
        // part is empty, which CreateDirectory refuses.
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
        bool written = Raylib.ExportImage(image, file);
        Raylib.UnloadImage(image);
        Raylib.UnloadRenderTexture(target);
        scene.Scenery.Dispose();
        // Checked after everything above is released, so a failed export leaves no image or target
        // behind.
        if (!written)
        {
            throw new IOException($"The picture '{file}' can't be written.");
        }
    }

    /// <summary>
    /// Reads three numbers such as "0.8,2.3,-5.1". The invariant culture keeps the point as decimal
    /// sign, so the comma is free to part them.
    /// </summary>
    private static Vector3 Place(string text)
    {
        string[] parts = text.Split(',');
        return parts.Length == 3
            ? new Vector3(float.Parse(parts[0], CultureInfo.InvariantCulture), float.Parse(parts[1], CultureInfo.InvariantCulture), float.Parse(parts[2], CultureInfo.InvariantCulture))
            : throw new ArgumentException($"'{text}' is no place; write x,y,z.");
    }
}
