/*
 * Collects views of the 3D world on one page held in main memory. Each Draw streams the scenery
 * around the camera, renders into a single reused tile on the graphics card, reads that back and
 * pastes it into its cell. Save writes the page and blackens it for the next one. Raylib's window
 * has to be open before an instance is made, because the tile needs its graphics context.
 */
using Corvane.Desktop.Drawing;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Sheets;

/// <summary>A sheet of small pictures of the world, in rows with a name each.</summary>
internal sealed class WorldSheet : IDisposable
{
    private readonly int _width, _height;
    private readonly RenderTexture2D _tile;
    /// <summary>
    /// Can't be readonly: Raylib's image functions take it by ref and change it.
    /// </summary>
    private Image _page;

    public WorldSheet(int width, int height, int columns, int rows)
    {
        (_width, _height) = (width, height);
        _tile = Raylib.LoadRenderTexture(width, height);
        _page = Raylib.GenImageColor(width * columns, height * rows, Color.Black);
        Renderer = new WorldRenderer(ContentFolder.Find(), Console.Error.WriteLine);
        Renderer.Settings.RenderScale = PictureSettings.PlainScale * 2f;
        Scene.Scenery.Open(Path.Combine(ContentFolder.Find(), "town", "world"));
    }

    public WorldRenderer Renderer { get; }

    public WorldScene Scene { get; } = new();

    public void Draw(int column, int row, in CameraView camera, in SkyLight light, string name)
    {
        Scene.Scenery.Stream(camera.Position);
        Renderer.Draw(Scene, camera, light, _tile.Id, _width, _height);
        Rlgl.DisableFramebuffer();
        Image image = Raylib.LoadImageFromTexture(_tile.Texture);
        // OpenGL hands over the bottom row first, while an image begins at the top.
        Raylib.ImageFlipVertical(ref image);
        // One pixel less each way leaves a black line between neighbouring cells.
        Raylib.ImageDraw(ref _page, image, new Rectangle(0, 0, _width, _height), new Rectangle(column * _width, row * _height, _width - 1, _height - 1), Color.White);
        if (name.Length > 0)
        {
            Raylib.ImageDrawRectangle(ref _page, column * _width, (row + 1) * _height - 16, Raylib.MeasureText(name, 10) + 10, 15, new Color(0, 0, 0, 170));
            Raylib.ImageDrawText(ref _page, name, column * _width + 5, (row + 1) * _height - 13, 10, Color.White);
        }

        Raylib.UnloadImage(image);
    }

    public void Save(string file)
    {
        if (!Raylib.ExportImage(_page, file))
        {
            throw new IOException($"The picture '{file}' can't be written.");
        }

        // Reached only after a successful export, so a page that couldn't be written keeps its
        // pictures.
        Raylib.ImageClearBackground(ref _page, Color.Black);
    }

    public void Dispose()
    {
        Raylib.UnloadImage(_page);
        Raylib.UnloadRenderTexture(_tile);
        Scene.Scenery.Dispose();
        Renderer.Dispose();
    }
}
