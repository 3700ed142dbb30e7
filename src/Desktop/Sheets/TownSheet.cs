/*
 * Renders the town's scenery without people into sheets of small pictures, one PNG for a chunk
 * with viewpoints and one that shows fixed spots at different hours. Draw opens the scenery once
 * and shares it and the renderer among all sheets. Steps picks the viewpoints of a chunk, Behind
 * turns a place and a yaw into a camera, and Save renders the views one after another and pastes
 * them into a grid.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Storage;
using Corvane.Game.Town;
using Raylib_cs;

namespace Corvane.Desktop.Sheets;

/// <summary>A walk through every part of the town, a small picture each few steps, and five places at four times of day.</summary>
internal sealed class TownSheet : Sheet
{
    private const int Columns = 4, Rows = 4, Width = 480, Height = 270;

    /// <summary>
    /// X and Y are the place on the ground, Z is the yaw in degrees; Draw puts the spots at height
    /// 1.2.
    /// </summary>
    private static readonly Vector3[] s_moods = [new(-62f, 22f, 0f), new(-130f, 53f, 90f), new(62f, 34f, 0f), new(64f, -10f, 180f)];
    private static readonly float[] s_hours = [8.5f, 14.5f, 18.5f, 0.5f];

    public override string Name => "town";

    public override void Draw(string folder)
    {
        string content = ContentFolder.Find();
        TownPlaces places = new Serializer().FromText<TownPlaces>(File.ReadAllText(Path.Combine(content, TownPlaces.File))) ?? new TownPlaces();
        using var renderer = new WorldRenderer(content, Console.Error.WriteLine);
        var scene = new WorldScene();
        scene.Scenery.Open(Path.Combine(content, "town", "world"));
        foreach (TownPlaces.Chunk chunk in places.chunks)
        {
            List<CameraView> views = [.. Steps(places, chunk.name)];
            // A chunk without walks or gangs gets no file.
            if (views.Count > 0)
            {
                Save(Path.Combine(folder, $"town-{chunk.name}.png"), renderer, scene, [.. views.Select(view => (view, 8.5f))]);
            }
        }

        // The hours run fastest, and there are as many as Columns, so a row shows one place and a
        // column one hour.
        Save(Path.Combine(folder, "town-moods.png"), renderer, scene, [.. s_moods.SelectMany(spot => s_hours.Select(hour => (Behind(new Vector3(spot.X, 1.2f, spot.Y), spot.Z), hour)))]);
        scene.Scenery.Dispose();
    }

    /// <summary>Places along the crowd's ways, evenly spread over all of them, looking where people go.</summary>
    private static IEnumerable<CameraView> Steps(TownPlaces places, string chunk)
    {
        List<(Vector3 Place, float Yaw)> steps = [];
        foreach (TownPlaces.Walk walk in places.walks.Where(w => w.chunk == chunk))
        {
            for (int i = 1; i < walk.points.Length; i++)
            {
                // A step stands at the start of a stretch and looks along it; at i = 4, 8 and so
                // on it looks back instead.
                steps.Add((walk.points[i - 1], Maths.Yaw(walk.points[i] - walk.points[i - 1]) + (i % 4 == 0 ? 180f : 0f)));
            }
        }

        // The position itself serves as a direction from the origin, so with 180 degrees added the
        // view looks back towards the origin.
        steps.AddRange(places.gangs.Where(g => g.chunk == chunk).Select(g => (g.position, Maths.Yaw(g.position) + 180f)));
        int count = Math.Min(Columns * Rows, steps.Count);
        // Spreads by index: of 40 steps, i = 0, 1, 2 and 15 take 0, 2, 5 and 37. With 16 or fewer
        // each is taken once, and with none the range is empty, so nothing is divided by 0.
        return Enumerable.Range(0, count).Select(i => steps[i * steps.Count / count]).Select(step => Behind(step.Place, step.Yaw));
    }

    /// <summary>What the player's camera shows of him who stands there.</summary>
    private static CameraView Behind(Vector3 place, float yaw)
    {
        Quaternion turn = Maths.Turn(yaw);
        return CameraView.Looking(place + Vector3.Transform(new Vector3(0.6f, 1.75f, -2.6f), turn), place + Vector3.Transform(new Vector3(0.6f, 2.35f, 6f), turn), 52f);
    }

    private static void Save(string file, WorldRenderer renderer, WorldScene scene, (CameraView View, float Hour)[] views)
    {
        RenderTexture2D target = Raylib.LoadRenderTexture(Width, Height);
        int calls = 0, triangles = 0;
        Image sheet = Raylib.GenImageColor(Width * Columns, Height * Rows, Raylib_cs.Color.Black);
        for (int i = 0; i < views.Length; i++)
        {
            // Has to come before the drawing, as it brings the scenery to the place of this
            // camera.
            scene.Scenery.Stream(views[i].View.Position);
            renderer.Draw(scene, views[i].View, HourOfDay.LightAt(views[i].Hour), target.Id, Width, Height);
            (calls, triangles) = (Math.Max(calls, renderer.DrawCalls), Math.Max(triangles, renderer.Triangles));
            Rlgl.DisableFramebuffer();
            Image picture = Raylib.LoadImageFromTexture(target.Texture);
            // OpenGL keeps the lowest row of a render texture first, so the picture would stand on
            // its head.
            Raylib.ImageFlipVertical(ref picture);
            Raylib.ImageDraw(ref sheet, picture, new Rectangle(0f, 0f, Width, Height), new Rectangle(i % Columns * Width, i / Columns * Height, Width, Height), Raylib_cs.Color.White);
            Raylib.UnloadImage(picture);
        }

        Console.WriteLine($"{Path.GetFileNameWithoutExtension(file)}: up to {calls} draw calls and {triangles} triangles without people");
        Raylib.ImageFormat(ref sheet, PixelFormat.UncompressedR8G8B8);
        // The result is kept so that the image and target are freed before the exception.
        bool written = Raylib.ExportImage(sheet, file);
        Raylib.UnloadImage(sheet);
        Raylib.UnloadRenderTexture(target);
        if (!written)
        {
            throw new IOException($"The picture '{file}' can't be written.");
        }
    }
}
