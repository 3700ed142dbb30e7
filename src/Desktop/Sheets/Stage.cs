/*
 * Collects people, coloured areas and texts in one off-screen picture and writes it as a PNG. The
 * constructor directs raylib's drawing into a texture of twice the size, and this lasts until Save
 * ends it, so all drawing belongs between the two and only one stage should be open at a time.
 * Callers give positions in the final size, and each method doubles them. DrawPerson turns a pose
 * into bones and passes them to DrawBones, which sets up a camera for one rectangle.
 */
using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Raylib_cs;
using Color = Corvane.Engine.Color;

namespace Corvane.Desktop.Sheets;

/// <summary>A picture to draw people on, at double size and halved at the end: fine lines need it.</summary>
public sealed class Stage : IDisposable
{
    private readonly RenderTexture2D _target;
    private readonly PersonRenderer _renderer;
    /// <summary>
    /// Working space that each DrawPerson overwrites; nothing in it outlasts the call.
    /// </summary>
    private readonly Matrix4x4[] _bones = new Matrix4x4[PersonRenderer.MostBones];

    public Stage(int width, int height, PersonRenderer renderer)
    {
        (Width, Height) = (width, height);
        _target = Raylib.LoadRenderTexture(width * 2, height * 2);
        _renderer = renderer;
        Raylib.BeginTextureMode(_target);
        Raylib.ClearBackground(ToRaylib(Color.Parse("F3E0BC")));
    }

    public int Width { get; }

    public int Height { get; }

    /// <summary>
    /// Clamped first, because a value such as 1.2 would not fit into a byte after scaling.
    /// </summary>
    public static Raylib_cs.Color ToRaylib(Color color) => new(
        (byte)(Maths.Clamp01(color.R) * 255f), (byte)(Maths.Clamp01(color.G) * 255f), (byte)(Maths.Clamp01(color.B) * 255f), (byte)(Maths.Clamp01(color.A) * 255f));

    /// <summary>From the left-handed world to the screen, with depth from -1 to 1.</summary>
    public static Matrix4x4 Projection(float fieldOfView, float aspect, float near, float far)
    {
        // Made for row vectors, with the distance as w: a point at the near plane comes out at
        // depth -1, one at the far plane at 1.
        float f = 1f / MathF.Tan(fieldOfView * Maths.DegreesToRadians / 2f);
        return new Matrix4x4(f / aspect, 0, 0, 0, 0, f, 0, 0, 0, 0, (far + near) / (far - near), 1f, 0, 0, -2f * far * near / (far - near), 0);
    }

    public void Fill(int x, int y, int width, int height, Color top, Color bottom) =>
        Raylib.DrawRectangleGradientV(x * 2, y * 2, width * 2, height * 2, ToRaylib(top), ToRaylib(bottom));

    public void Write(string text, int middle, int y, int size, Color color)
    {
        // Measured at the doubled size, so half of it moves the text left of the doubled middle.
        int width = Raylib.MeasureText(text, size * 2);
        Raylib.DrawText(text, middle * 2 - width / 2, y * 2, size * 2, ToRaylib(color));
    }

    /// <summary>Draws one person into a rectangle of the picture, seen from the front.</summary>
    /// <param name="turn">Degrees he is turned away from the camera.</param>
    /// <param name="top">The height that lies at the upper edge, in metres; the lower edge shows <paramref name="bottom"/>.</param>
    public void DrawPerson(PersonShape shape, int level, int x, int y, int width, int height, float bottom, float top, float turn, in PersonLight light, in PersonLook look, Pose pose) =>
        DrawPerson(shape, level, x, y, width, height, bottom, top, turn, light, look, pose, Matrix4x4.Identity);

    /// <summary>The same, with one who stands elsewhere than in the middle.</summary>
    public void DrawPerson(PersonShape shape, int level, int x, int y, int width, int height, float bottom, float top, float turn, in PersonLight light, in PersonLook look, Pose pose, in Matrix4x4 body)
    {
        // The body's own placement applies before the turn, so someone who stands off the middle
        // is carried round it.
        int bones = shape.Model.WriteBones(pose, body * Matrix4x4.CreateRotationY(turn * Maths.DegreesToRadians), _bones);
        Hanging.LetHang(shape.Model, _bones);
        // The fingers come from the pose and replace whatever the look holds.
        DrawBones(shape, level, _bones.AsSpan(0, bones), x, y, width, height, bottom, top, light, look with { RightFingers = pose.RightFingers, LeftFingers = pose.LeftFingers });
    }

    public void Save(string file)
    {
        Raylib.EndTextureMode();
        Image image = Raylib.LoadImageFromTexture(_target.Texture);
        // The texture's rows are stored from the bottom up, so the picture would be upside down
        // without this.
        Raylib.ImageFlipVertical(ref image);
        Halve(ref image);
        if (!Raylib.ExportImage(image, file))
        {
            throw new IOException($"The picture '{file}' can't be written.");
        }

        Raylib.UnloadImage(image);
    }

    public void Dispose() => Raylib.UnloadRenderTexture(_target);

    /// <summary>The same with bones that were placed before.</summary>
    public void DrawBones(PersonShape shape, int level, ReadOnlySpan<Matrix4x4> bones, int x, int y, int width, int height, float bottom, float top, in PersonLight light, in PersonLook look)
    {
        // Raylib gathers shapes and draws them later. Those still waiting must go out now, or they
        // would land in the viewport set next.
        Rlgl.DrawRenderBatchActive();
        // The viewport counts from the lower edge: with a Height of 720, a cell at y = 0 and 340
        // high starts at (720 - 340) × 2 = 760.
        Rlgl.Viewport(x * 2, (Height - y - height) * 2, width * 2, height * 2);
        const float Field = 16f;
        float tall = top - bottom;
        // Far enough back for the wanted height to fill the field exactly: 2 metres at 16 degrees
        // need about 7.1.
        float distance = tall / 2f / MathF.Tan(Field / 2f * Maths.DegreesToRadians);
        // The eye is slightly above the middle it looks at, by 3.5 percent of the distance.
        Vector3 eye = new(0f, (top + bottom) / 2f + distance * 0.035f, distance);
        Matrix4x4 view = Matrix4x4.CreateLookAtLeftHanded(eye, new Vector3(0f, (top + bottom) / 2f, 0f), Vector3.UnitY);
        Matrix4x4 all = view * Projection(Field, width / (float)height, 0.1f, 100f);
        _renderer.Begin(all, eye, tall / distance / (height * 2), light, PersonRenderer.FineLine * 2f);
        _renderer.Draw(shape, level, bones, look);
        _renderer.End();
        // Back to the whole picture, which Fill and Write count on.
        Rlgl.Viewport(0, 0, Width * 2, Height * 2);
    }

    /// <summary>
    /// Averages blocks of two by two pixels within the same memory. This works because a result
    /// never lands behind a pixel still to be read. It expects four bytes per pixel, rounds to the
    /// nearest value (a sum of 10 gives 3) and makes each pixel opaque.
    /// </summary>
    private static unsafe void Halve(ref Image image)
    {
        int width = image.Width / 2, height = image.Height / 2;
        byte* from = (byte*)image.Data;
        for (int y = 0; y < height; y++)
        {
            for (int x = 0; x < width; x++)
            {
                for (int part = 0; part < 4; part++)
                {
                    byte* at = from + (y * 2 * image.Width + x * 2) * 4 + part;
                    int sum = at[0] + at[4] + at[image.Width * 4] + at[image.Width * 4 + 4];
                    from[(y * width + x) * 4 + part] = part == 3 ? (byte)255 : (byte)((sum + 2) / 4);
                }
            }
        }

        (image.Width, image.Height) = (width, height);
    }
}
