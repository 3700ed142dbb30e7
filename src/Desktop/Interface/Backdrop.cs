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
        for (int y = 0; y < smallHeight; y++)
        {
            for (int x = 0; x < smallWidth; x++)
            {
                for (int part = 0; part < 3; part++)
                {
                    int sum = 0;
                    for (int i = 0; i < Smaller * Smaller; i++)
                    {
                        int fromX = Math.Min(width - 1, x * Smaller + i % Smaller);
                        int fromY = Math.Min(height - 1, y * Smaller + i / Smaller);
                        sum += screen[(fromY * width + fromX) * 4 + part];
                    }

                    small[(y * smallWidth + x) * 4 + part] = (byte)(sum / (Smaller * Smaller));
                }

                small[(y * smallWidth + x) * 4 + 3] = 255;
            }
        }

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

    /// <summary>Gives each pixel the mean of its neighbours along one direction.</summary>
    private static void Blur(byte[] from, byte[] to, int lines, int length, int lineStep, int step)
    {
        for (int line = 0; line < lines; line++)
        {
            for (int part = 0; part < 4; part++)
            {
                int start = line * lineStep + part;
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
}
