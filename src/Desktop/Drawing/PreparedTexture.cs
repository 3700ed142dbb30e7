using System.Runtime.InteropServices;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;
using Image = Raylib_cs.Image;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// A picture file with all its smaller sizes, in the form that the graphics card takes. It can be made on any thread. The
/// largest have 80 MB, so they go as soon as the card has them instead of with the next collection.
/// </summary>
internal sealed unsafe class PreparedTexture : IDisposable
{
    private const int MinFilter = 0x2801, MagFilter = 0x2800, Linear = 0x2601, LinearOfNearestSize = 0x2701, LinearOfBoth = 0x2703;

    /// <summary>So many readings along a slanting surface keep a street sharp up to its end; a graphics card does them at once.</summary>
    private const int SlantedReadings = 8;

    /// <summary>Pixels of a picture that is worth saving at.</summary>
    private const int Large = 2048 * 2048;

    /// <summary>Bytes of somebody's whole picture with its smaller sizes.</summary>
    private const int MostOfPerson = 6 << 20;

    private readonly int _width, _parts, _sizes;
    private readonly PixelFormat _format;
    private int _height, _length;
    private byte* _pixels;

    /// <param name="withSizes">Smaller sizes keep distant surfaces calm.</param>
    /// <param name="isMultiplied">Multiplies colours by their cover, so that soft edges mix without fringes; for pictures of four parts.</param>
    public PreparedTexture(ReadOnlySpan<byte> pixels, int width, int height, PixelFormat format, bool withSizes, bool isMultiplied = false)
        : this(width, height, format, withSizes)
    {
        pixels[..StartOf(1)].CopyTo(Pixels);
        if (isMultiplied)
        {
            Multiply();
        }

        AddSizes();
    }

    private PreparedTexture(int width, int height, PixelFormat format, bool withSizes)
    {
        (_width, _height, _format) = (width, height, format);
        _parts = format switch
        {
            PixelFormat.UncompressedGrayscale => 1,
            PixelFormat.UncompressedGrayAlpha => 2,
            PixelFormat.UncompressedR8G8B8 => 3,
            PixelFormat.UncompressedR8G8B8A8 => 4,
            _ => throw new InvalidDataException($"A picture has to have eight bits a colour, not {format}."),
        };
        _sizes = withSizes ? 1 + (int)Math.Log2(Math.Max(_width, _height)) : 1;
        _length = StartOf(_sizes);
        _pixels = (byte*)NativeMemory.Alloc((nuint)_length);
    }

    ~PreparedTexture() => NativeMemory.Free(_pixels);

    /// <summary>What room the whole of it takes on the graphics card.</summary>
    public CardTexture.Kind Kind => new(_width, _height, _format, _sizes);

    private Span<byte> Pixels => new(_pixels, _length);

    /// <summary>A picture of four parts that somebody paints right where it is needed.</summary>
    public static PreparedTexture Paint(int width, int height, bool withSizes, Action<Span<byte>> paint)
    {
        var texture = new PreparedTexture(width, height, PixelFormat.UncompressedR8G8B8A8, withSizes);
        paint(texture.Pixels[..texture.StartOf(1)]);
        texture.AddSizes();
        return texture;
    }

    /// <summary>Nothing where the file is missing or no picture.</summary>
    public static PreparedTexture? Read(string file, bool withSizes, bool isMultiplied = false)
    {
        Image image = File.Exists(file) ? Raylib.LoadImage(file) : default;
        if (image.Data == null)
        {
            return null;
        }

        try
        {
            if (isMultiplied)
            {
                Raylib.ImageFormat(ref image, PixelFormat.UncompressedR8G8B8A8);
            }

            return Of(image, withSizes, isMultiplied);
        }
        finally
        {
            Raylib.UnloadImage(image);
        }
    }

    /// <summary>What a room shows of the sheet with the pictures of all rooms; nothing where that is missing or damaged.</summary>
    public static PreparedTexture? Read(string file, RoomPictures pictures)
    {
        byte* pixels = null;
        try
        {
            using FileStream stream = File.OpenRead(file);
            using var sheet = new PngRows(stream);
            if (sheet.Width != RoomPictures.SheetSize || sheet.Height != RoomPictures.SheetSize || sheet.Channels != 3)
            {
                return null;
            }

            int length = pictures.Width * pictures.Height * sheet.Channels;
            pixels = (byte*)NativeMemory.AllocZeroed((nuint)length);
            var all = new Span<byte>(pixels, length);
            pictures.Copy(sheet, all);
            return new PreparedTexture(all, pictures.Width, pictures.Height, PixelFormat.UncompressedR8G8B8, true);
        }
        catch (Exception problem) when (problem is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            return null;
        }
        finally
        {
            NativeMemory.Free(pixels);
        }
    }

    /// <summary>Loud enough that nobody overlooks what is missing.</summary>
    public static PreparedTexture Missing()
    {
        Image image = Raylib.GenImageChecked(64, 64, 8, 8, Raylib_cs.Color.Magenta, Raylib_cs.Color.Black);
        PreparedTexture texture = Of(image, true);
        Raylib.UnloadImage(image);
        return texture;
    }

    /// <summary>Hands it over to the graphics card, without the largest sizes where less detail is wanted.</summary>
    /// <param name="isPacked">Whether parts that don't belong together lie side by side in it: a wide look at one would see its neighbours.</param>
    public uint Upload(string name, int drop = 0, bool isPacked = false)
    {
        long begun = Effort.Begin();
        drop = Math.Min(drop, _sizes - 1);
        bool isShort = _format == PixelFormat.UncompressedR8G8B8 && _sizes > 1 && WidthOf(drop) * HeightOf(drop) >= Large && Card.Pictures == 1;
        int start = isShort ? Shorten(drop) : StartOf(drop), parts = isShort ? sizeof(ushort) : _parts;
        var kind = new CardTexture.Kind(WidthOf(drop), HeightOf(drop), isShort ? PixelFormat.UncompressedR5G6B5 : _format, _sizes - drop);
        uint texture;
        if (CardTexture.Takes(kind.Format))
        {
            texture = CardTexture.Make(kind);
            for (int size = 0; size < kind.Sizes; size++)
            {
                CardTexture.Copy(texture, kind, size, _pixels + start);
                start += WidthOf(drop + size) * HeightOf(drop + size) * parts;
            }
        }
        else
        {
            texture = Rlgl.LoadTexture(_pixels + start, kind.Width, kind.Height, kind.Format, kind.Sizes);
        }

        CardContents.Name(texture, name);
        Dispose();
        Rlgl.TextureParameters(texture, MagFilter, Linear);
        bool hasSizes = _sizes - drop > 1, isFine = hasSizes && !isPacked && Card.Pictures > 1;
        Rlgl.TextureParameters(texture, MinFilter, isFine ? LinearOfBoth : hasSizes ? LinearOfNearestSize : Linear);
        if (isFine)
        {
            Rlgl.TextureParameters(texture, Rlgl.TEXTURE_FILTER_ANISOTROPIC, SlantedReadings);
        }

        Effort.End(begun, "handing over texture", name);
        return texture;
    }

    /// <summary>The same without its largest size, whose memory goes at once.</summary>
    public PreparedTexture Smaller()
    {
        var smaller = new PreparedTexture(WidthOf(1), HeightOf(1), _format, withSizes: true);
        Pixels[StartOf(1)..].CopyTo(smaller.Pixels);
        Dispose();
        return smaller;
    }

    /// <summary>Leaves out what lies above the first thing to see, in a picture of four parts without smaller sizes.</summary>
    /// <returns>How much of its height is left.</returns>
    public float CutClearTop()
    {
        const int Cover = 3, KeptRows = 2;
        int first = 0, whole = _height;
        if (_parts <= Cover || _sizes > 1)
        {
            return 1f;
        }

        while (first < _height * _width && _pixels[first * _parts + Cover] == 0)
        {
            first++;
        }

        int cut = Math.Clamp(first / _width - KeptRows, 0, _height - 1);
        Pixels[(cut * _width * _parts)..].CopyTo(Pixels);
        _height -= cut;
        _length = StartOf(1);
        return _height / (float)whole;
    }

    /// <summary>Hands some rows over to a texture of the same size that is already there.</summary>
    public void Copy(uint texture, int first, int rows)
    {
        long begun = Effort.Begin();
        Rlgl.UpdateTexture(texture, 0, first, _width, rows, _format, _pixels + first * _width * _parts);
        Effort.End(begun, "handing over texture", "in strips");
    }

    public void Dispose()
    {
        // The system takes its time, and people come in while somebody plays.
        nint pixels = (nint)_pixels;
        if (_length <= MostOfPerson)
        {
            Task.Run(() => NativeMemory.Free((void*)pixels));
        }
        else
        {
            NativeMemory.Free(_pixels);
        }

        _pixels = null;
        GC.SuppressFinalize(this);
    }

    private static PreparedTexture Of(in Image image, bool withSizes, bool isMultiplied = false) =>
        new(new ReadOnlySpan<byte>(image.Data, Raylib.GetPixelDataSize(image.Width, image.Height, image.Format)), image.Width, image.Height, image.Format, withSizes, isMultiplied);

    private int WidthOf(int size) => Math.Max(1, _width >> size);

    private int HeightOf(int size) => Math.Max(1, _height >> size);

    private int StartOf(int size)
    {
        int start = 0;
        for (int i = 0; i < size; i++)
        {
            start += WidthOf(i) * HeightOf(i) * _parts;
        }

        return start;
    }

    /// <summary>
    /// Packs each pixel into two bytes, in its own place. The driver that does a card's work would give it four, out of the
    /// game's memory.
    /// </summary>
    /// <returns>Where they begin.</returns>
    private int Shorten(int drop)
    {
        int from = StartOf(drop), to = from;
        for (; from < _length; from += 3, to += 2)
        {
            int red = (_pixels[from] * 31 + 127) / 255, green = (_pixels[from + 1] * 63 + 127) / 255, blue = (_pixels[from + 2] * 31 + 127) / 255;
            *(ushort*)(_pixels + to) = (ushort)((red << 11) | (green << 5) | blue);
        }

        return StartOf(drop);
    }

    private void AddSizes()
    {
        for (int size = 1; size < _sizes; size++)
        {
            Halve(size);
        }
    }

    private void Multiply()
    {
        for (int i = 0; i < StartOf(1); i += 4)
        {
            int cover = _pixels[i + 3];
            _pixels[i] = (byte)(_pixels[i] * cover / 255);
            _pixels[i + 1] = (byte)(_pixels[i + 1] * cover / 255);
            _pixels[i + 2] = (byte)(_pixels[i + 2] * cover / 255);
        }
    }

    /// <summary>Makes each pixel of a size the mean of the four beneath it.</summary>
    private void Halve(int size)
    {
        int width = WidthOf(size), height = HeightOf(size), wide = WidthOf(size - 1), high = HeightOf(size - 1);
        int right = wide > 1 ? _parts : 0, below = high > 1 ? wide * _parts : 0;
        ReadOnlySpan<byte> from = Pixels[StartOf(size - 1)..];
        Span<byte> to = Pixels[StartOf(size)..];
        for (int y = 0; y < height; y++)
        {
            ReadOnlySpan<byte> line = from[(2 * y * wide * _parts * (high > 1 ? 1 : 0))..];
            for (int x = 0; x < width; x++)
            {
                int at = x * 2 * _parts * (wide > 1 ? 1 : 0);
                for (int part = 0; part < _parts; part++, at++)
                {
                    to[(y * width + x) * _parts + part] = (byte)((line[at] + line[at + right] + line[at + below] + line[at + right + below] + 2) >> 2);
                }
            }
        }
    }
}
