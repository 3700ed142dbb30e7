using System.Runtime.CompilerServices;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>The game's last picture, blurred, for menus to stand on. It is taken when a menu opens, and again for a window of another size.</summary>
internal sealed unsafe class Backdrop : IDisposable
{
    /// <summary>The picture is kept at a quarter of its size, where a blur of 19 pixels takes 5.</summary>
    private const int Smaller = 4;
    private const int Reach = 2;
    private const int Rounds = 3;

    private uint _texture;
    private (int Width, int Height, int Moment) _taken;
    private (int Width, int Height) _asked;

    public uint Texture => _texture != 0 ? _texture : Rlgl.GetTextureIdDefault();

    public bool IsTaken(int width, int height, int moment) => _texture != 0 && _taken == (width, height, moment);

    public void Take(int width, int height, int moment)
    {
        bool isNewSize = _asked != (width, height);
        _asked = (width, height);
        if (isNewSize && _texture != 0)
        {
            // The window's first picture in a new size may be cut off; the old one does until the next.
            return;
        }

        Drop();
        _taken = (width, height, moment);
        byte* screen = Rlgl.ReadScreenPixels(width, height);
        int smallWidth = Math.Max(1, width / Smaller);
        int smallHeight = Math.Max(1, height / Smaller);
        var small = new byte[smallWidth * smallHeight * 4];
        Parallel.For(0, smallHeight, y => Shrink(screen, width, height, y, small.AsSpan(y * smallWidth * 4, smallWidth * 4)));
        Raylib.MemFree(screen);
        var other = new byte[small.Length];
        for (int round = 0; round < Rounds; round++)
        {
            Blur(small, other, smallHeight, smallWidth, smallWidth * 4, 4);
            Blur(other, small, smallWidth, smallHeight, 4, smallWidth * 4);
        }

        fixed (byte* data = small)
        {
            _texture = Rlgl.LoadTexture(data, smallWidth, smallHeight, PixelFormat.UncompressedR8G8B8A8, 1);
        }

        Rlgl.TextureParameters(_texture, Rlgl.TEXTURE_MIN_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(_texture, Rlgl.TEXTURE_MAG_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(_texture, Rlgl.TEXTURE_WRAP_S, Rlgl.TEXTURE_WRAP_CLAMP);
        Rlgl.TextureParameters(_texture, Rlgl.TEXTURE_WRAP_T, Rlgl.TEXTURE_WRAP_CLAMP);
    }

    public void Drop()
    {
        if (_texture != 0)
        {
            Rlgl.UnloadTexture(_texture);
            _texture = 0;
        }
    }

    public void Dispose() => Drop();

    /// <summary>Makes one line of the smaller picture. The first menu shouldn't wait until the compiler finds out that this is busy.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static void Shrink(byte* screen, int width, int height, int line, Span<byte> to)
    {
        for (int at = 0; at < to.Length; at += 4)
        {
            int red = 0, green = 0, blue = 0;
            for (int y = line * Smaller; y < (line + 1) * Smaller; y++)
            {
                byte* row = screen + Math.Min(height - 1, y) * width * 4;
                for (int x = at / 4 * Smaller; x < (at / 4 + 1) * Smaller; x++)
                {
                    byte* pixel = row + Math.Min(width - 1, x) * 4;
                    red += pixel[0];
                    green += pixel[1];
                    blue += pixel[2];
                }
            }

            to[at] = (byte)(red / (Smaller * Smaller));
            to[at + 1] = (byte)(green / (Smaller * Smaller));
            to[at + 2] = (byte)(blue / (Smaller * Smaller));
            to[at + 3] = 255;
        }
    }

    /// <summary>Gives each pixel the mean of its neighbours along one direction.</summary>
    private static void Blur(byte[] from, byte[] to, int lines, int length, int lineStep, int step) =>
        Parallel.For(0, lines, line => BlurLine(from, to, length, line * lineStep, step));

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static void BlurLine(byte[] from, byte[] to, int length, int first, int step)
    {
        for (int start = first; start < first + 4; start++)
        {
            int sum = 0;
            for (int i = -Reach; i <= Reach; i++)
            {
                sum += from[start + Math.Clamp(i, 0, length - 1) * step];
            }

            for (int i = 0; i < length; i++)
            {
                to[start + i * step] = (byte)(sum / (2 * Reach + 1));
                sum += from[start + Math.Min(length - 1, i + Reach + 1) * step] - from[start + Math.Max(0, i - Reach) * step];
            }
        }
    }
}
