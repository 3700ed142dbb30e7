using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Room for a mesh on the graphics card. Without a card it is the computer's own memory: meshes that come and go while
/// somebody rides through the town would leave holes there, and new memory costs more time than the mesh. So many of them
/// share a large buffer, and take the places of others. A card has its own ways, and gets a buffer for each mesh.
/// </summary>
internal sealed unsafe class MeshRoom : IDisposable
{
    private const int SharedBytes = 1 << 20, Step = 64;

    private static readonly List<Shared> s_shared = [];

    private readonly Shared _shared;
    private readonly int _length;

    public MeshRoom(int length)
    {
        _length = (length + Step - 1) / Step * Step;
        foreach (Shared shared in s_shared)
        {
            if (shared.Free.Take(_length) is >= 0 and var start)
            {
                (_shared, Start) = (shared, start);
                return;
            }
        }

        _shared = new Shared(Card.Pictures == 1 ? Math.Max(SharedBytes, _length + Card.ApartBytes) : _length + Card.ApartBytes);
        Start = _shared.Free.Take(_length);
        s_shared.Add(_shared);
    }

    public uint Buffer => _shared.Buffer;

    /// <summary>Where in the buffer it begins.</summary>
    public int Start { get; }

    /// <summary>Copies something there.</summary>
    public void Write<T>(ReadOnlySpan<T> items, int at)
        where T : unmanaged
    {
        fixed (T* data = items)
        {
            Rlgl.UpdateVertexBuffer(Buffer, data, items.Length * sizeof(T), Start + at);
        }
    }

    public void Dispose()
    {
        _shared.Free.Give(Start, _length);

        // One stays for the next meshes.
        if (_shared.Free.IsWhole && (Card.Pictures > 1 || s_shared.Exists(other => other != _shared && other.Free.IsWhole)))
        {
            s_shared.Remove(_shared);
            Rlgl.UnloadVertexBuffer(Buffer);
        }
    }

    private sealed class Shared(int length)
    {
        public readonly uint Buffer = Rlgl.LoadVertexBuffer(null, length, false);
        public readonly FreeRoom Free = new(Card.ApartBytes, length - Card.ApartBytes);
    }
}
