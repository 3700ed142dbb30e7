using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// A buffer on the graphics card. Without a card it lies in the computer's own memory: then the game itself writes there and
/// reads it. While the driver still works through older orders it must not change what those use.
/// </summary>
internal sealed unsafe class OpenBuffer : IDisposable
{
    /// <summary>To read and write, for good, without telling the driver.</summary>
    private const uint StaysOpen = 0x0001 | 0x0002 | 0x0040 | 0x0080, AlsoByOrder = 0x0100, ArrayBuffer = 0x8892;

    private static readonly delegate* unmanaged<uint, nint, void*, uint, void> s_reserve =
        (delegate* unmanaged<uint, nint, void*, uint, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glBufferStorage");

    private static readonly delegate* unmanaged<uint, nint, nint, uint, byte*> s_open =
        (delegate* unmanaged<uint, nint, nint, uint, byte*>)SystemLibrary.Find(SystemLibrary.Graphics, "glMapBufferRange");

    private int _filled = -1;
    private bool _isFree;

    /// <param name="changes">Whether it is filled anew for every picture.</param>
    public OpenBuffer(int length, bool changes)
    {
        Length = length;
        if (Card.Pictures == 1 && s_reserve != null && s_open != null)
        {
            // The drawing library knows no room that stays open, so it begins with a buffer of a single byte.
            Id = Rlgl.LoadVertexBuffer(null, 1, false);
            s_reserve(ArrayBuffer, length, null, StaysOpen | AlsoByOrder);
            Contents = s_open(ArrayBuffer, 0, length, StaysOpen);
            if (Contents != null)
            {
                return;
            }

            Rlgl.UnloadVertexBuffer(Id);
        }

        Id = Rlgl.LoadVertexBuffer(null, length, changes);
    }

    public uint Id { get; }

    public int Length { get; }

    /// <summary>Where its bytes lie in the game's own memory; nothing on a card.</summary>
    public byte* Contents { get; }

    /// <summary>To be called before everything in it is written anew.</summary>
    public void Refill() => (_isFree, _filled) = (Contents != null && _filled != Card.Done, Card.Done);

    public void Write<T>(ReadOnlySpan<T> items, int at)
        where T : unmanaged
    {
        if (_isFree)
        {
            items.CopyTo(new Span<T>(Contents + at, items.Length));
            return;
        }

        Card.Write(Id, items, at);
    }

    public void Dispose() => Rlgl.UnloadVertexBuffer(Id);
}
