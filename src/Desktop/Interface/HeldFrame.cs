using Corvane.Desktop.Drawing;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>The game's last picture as it was, to pass over from it into the next place or hour.</summary>
internal sealed class HeldFrame : IDisposable
{
    private Target? _kept;

    /// <summary>Which one is kept, 0 for none.</summary>
    public int Number { get; private set; }

    public uint Texture => _kept?.Color ?? Rlgl.GetTextureIdDefault();

    /// <param name="isUpsideDown">Whether what is drawn lies as windows keep their pictures.</param>
    public void Take(int number, int width, int height, bool isUpsideDown)
    {
        _kept?.Dispose();
        _kept = number == 0 ? null : Backdrop.Copy(width, height, isUpsideDown);
        Number = number;
    }

    public void Dispose() => _kept?.Dispose();
}
