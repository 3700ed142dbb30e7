/*
 * Writes two pictures for each person of the cast: a sheet of nine views and the flat picture that
 * the model carries. The views are three whole figures along the top left and six close-ups placed
 * by the local function Show. Shape and stage are made anew for each person and released before
 * the next.
 */
using Corvane.Desktop.People;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Sheets;

/// <summary>Everybody from all sides, one picture each, to find what is wrong with somebody.</summary>
internal sealed class CloseUpSheet : Sheet
{
    public override string Name => "closeups";

    public override void Draw(string folder)
    {
        using var cast = new Cast();
        foreach (string id in cast.AllIds)
        {
            using PersonShape shape = cast.Load(id);
            using var stage = new Stage(1280, 720, cast.Renderer);
            Pose pose = cast.PoseOf(shape.Model, "stand_rest", 0f);
            float size = shape.Model.Scale;
            Span<float> turns = [0f, 35f, 180f];
            for (int i = 0; i < 3; i++)
            {
                // The index picks the level of detail as well as the turn, so levels 0, 1 and 2
                // stand side by side. The range isn't scaled, so differences in body height stay
                // visible.
                stage.DrawPerson(shape, i, i * 200, 0, 200, 400, -0.05f, 1.9f, turns[i], PersonLight.Morning, default, pose);
            }

            Show(0, 600, 0, 340, 400, 1.36f, 1.86f, 0f, pose);
            Show(0, 940, 0, 340, 400, 1.36f, 1.86f, -35f, pose);
            Show(0, 0, 400, 320, 320, 1.36f, 1.86f, 90f, pose);
            Show(0, 320, 400, 320, 320, 1.36f, 1.86f, 160f, pose);
            Show(0, 640, 400, 320, 320, 0.8f, 1.4f, 20f, new Pose());
            Show(0, 960, 400, 320, 320, 0f, 0.9f, 30f, pose);
            stage.Save(Path.Combine(folder, id + ".png"));
            SavePicture(shape.Model, Path.Combine(folder, id + "-picture.png"));

            // Scaling the range keeps the same part of the body in view: at size 0.9, 1.36 to 1.86
            // becomes 1.224 to 1.674.
            void Show(int level, int x, int y, int width, int height, float bottom, float top, float turn, Pose how) =>
                stage.DrawPerson(shape, level, x, y, width, height, bottom * size, top * size, turn, PersonLight.Morning, default, how);
        }
    }

    private static unsafe void SavePicture(PersonModel model, string file)
    {
        // Works on a copy, as the loop makes each pixel opaque and the model's own alpha has to
        // stay.
        byte[] pixels = (byte[])model.Picture.Clone();
        for (int i = 3; i < pixels.Length; i += 4)
        {
            pixels[i] = 255;
        }

        // The image only borrows the pinned array, so it must not outlive this block nor be
        // unloaded by Raylib.
        fixed (byte* data = pixels)
        {
            var image = new Image { Data = data, Width = model.PictureSize, Height = model.PictureSize, Mipmaps = 1, Format = PixelFormat.UncompressedR8G8B8A8 };
            Raylib.ExportImage(image, file);
        }
    }
}
