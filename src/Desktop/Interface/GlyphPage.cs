/*
 * Paints small letters from their outlines into one grey texture and remembers where they lie, so
 * that a letter is painted once until the page is cleared. Find turns size and sideways place into
 * a key and looks it up; on a miss Paint fills the outline, uploads it and moves the free place
 * on, row by row. A letter without room gets an empty slot and sets IsFull. The owner then has to
 * call Clear and look its letters up anew, because slots given out before point at places that
 * will be painted over.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Interface;
using Corvane.Engine.Text;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>Small letters painted at their exact size in pixels, each in four places between two pixels.</summary>
internal sealed unsafe class GlyphPage : IDisposable
{
    private const int Width = 2048;
    private const int Height = 1024;
    private const int SidewaysSteps = 4;

    private readonly Fonts _fonts;
    private readonly Dictionary<Key, Slot> _slots = [];
    private readonly OutlineFill _fill = new();
    private byte[] _pixels = new byte[64 * 64];
    /// <summary>
    /// The upper left corner of the next free place, and the height of the tallest letter in the
    /// current row.
    /// </summary>
    private int _left = 1, _top = 1, _lineHeight;

    private readonly record struct Key(TextFace Face, int Glyph, int Size, int Step);

    /// <summary>Where a letter lies on the page, and where its upper left corner stands from the writing line.</summary>
    public readonly record struct Slot(Vector4 Part, int X, int Y, int Width, int Height);

    public GlyphPage(Fonts fonts)
    {
        _fonts = fonts;
        var empty = new byte[Width * Height];
        fixed (byte* data = empty)
        {
            Texture = Rlgl.LoadTexture(data, Width, Height, PixelFormat.UncompressedGrayscale, 1);
        }

        CardContents.Name(Texture, "letters");
        Rlgl.TextureParameters(Texture, Rlgl.TEXTURE_MIN_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(Texture, Rlgl.TEXTURE_MAG_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
    }

    public uint Texture { get; }

    /// <summary>Whether a letter had no room: the page has to begin anew.</summary>
    public bool IsFull { get; private set; }

    /// <summary>Finds a letter, and paints it the first time. The place is in pixels; <paramref name="pixel"/> is the whole one it stands on.</summary>
    public Slot Find(TextFace face, int glyph, float size, float x, out int pixel)
    {
        int steps = (int)MathF.Round(x * SidewaysSteps);
        // The second remainder brings negative places into 0 to 3: x = 10.3 makes 41 steps, so
        // step 1 on pixel 10, while x = -0.3 makes -1, so step 3 on pixel -1.
        int step = ((steps % SidewaysSteps) + SidewaysSteps) % SidewaysSteps;
        pixel = (steps - step) / SidewaysSteps;
        var key = new Key(face, glyph, (int)MathF.Round(size * 16f), step);
        if (!_slots.TryGetValue(key, out Slot slot))
        {
            // Empty slots are stored as well, so a letter that had no room isn't tried again
            // before Clear.
            slot = Paint(key);
            _slots.Add(key, slot);
        }

        return slot;
    }

    public void Clear()
    {
        _slots.Clear();
        _left = _top = 1;
        _lineHeight = 0;
        IsFull = false;
    }

    public void Dispose() => Rlgl.UnloadTexture(Texture);

    private Slot Paint(Key key)
    {
        float size = key.Size / 16f;
        float shift = key.Step / (float)SidewaysSteps;
        List<Vector2[]> lines = _fonts[key.Face].Font.Outline(key.Glyph, size > 40f ? 12 : 6);
        var least = new Vector2(float.MaxValue);
        var most = new Vector2(float.MinValue);
        foreach (Vector2[] line in lines)
        {
            for (int i = 0; i < line.Length; i++)
            {
                // Outlines run upwards and the page downwards, hence the minus.
                line[i] = new Vector2(line[i].X * size + shift, -line[i].Y * size);
                least = Vector2.Min(least, line[i]);
                most = Vector2.Max(most, line[i]);
            }
        }

        // Without any point the bounds keep their starting values, least above most: a blank gets
        // a slot of width 0 and takes no room.
        if (least.X > most.X)
        {
            return default;
        }

        int x = (int)MathF.Floor(least.X);
        int y = (int)MathF.Floor(least.Y);
        int width = (int)MathF.Ceiling(most.X) - x + 1;
        int height = (int)MathF.Ceiling(most.Y) - y + 1;
        // One pixel stays free between neighbours, or linear filtering would mix them.
        if (_left + width + 1 > Width)
        {
            _left = 1;
            _top += _lineHeight + 1;
            _lineHeight = 0;
        }

        if (_top + height + 1 > Height || width + 2 > Width)
        {
            IsFull = true;
            return default;
        }

        _fill.Begin(width, height);
        foreach (Vector2[] line in lines)
        {
            for (int i = 0; i < line.Length; i++)
            {
                line[i] -= new Vector2(x, y);
            }

            _fill.Add(line);
        }

        // The buffer grows and is kept, so it can be longer than this letter needs.
        if (_pixels.Length < width * height)
        {
            _pixels = new byte[width * height];
        }

        _fill.Write(_pixels, width);
        fixed (byte* data = _pixels)
        {
            Rlgl.UpdateTexture(Texture, _left, _top, width, height, PixelFormat.UncompressedGrayscale, data);
        }

        var part = new Vector4((float)_left / Width, (float)_top / Height, (float)(_left + width) / Width, (float)(_top + height) / Height);
        _left += width + 1;
        _lineHeight = Math.Max(_lineHeight, height);
        return new Slot(part, x, y, width, height);
    }
}
