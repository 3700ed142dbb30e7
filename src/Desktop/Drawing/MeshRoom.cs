using System.Diagnostics;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Room for a mesh on the graphics card. Without a card it is the computer's own memory: meshes that come and go while
/// somebody rides through the town would leave holes there, and new memory costs more time than the mesh. So many of them
/// share a large buffer, and take the places of others; and whoever wants to know a mesh's corners reads them there instead of
/// keeping them twice. A card has its own ways, and gets a buffer for each mesh.
/// </summary>
internal sealed unsafe class MeshRoom : IDisposable
{
    private const int SharedBytes = 1 << 20, Step = 64;

    /// <summary>To read and write, for good, without telling the driver.</summary>
    private const uint StaysOpen = 0x0001 | 0x0002 | 0x0040 | 0x0080, ArrayBuffer = 0x8892;

    private static readonly delegate* unmanaged<uint, nint, void*, uint, void> s_reserve =
        (delegate* unmanaged<uint, nint, void*, uint, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glBufferStorage");

    private static readonly delegate* unmanaged<uint, nint, nint, uint, byte*> s_open =
        (delegate* unmanaged<uint, nint, nint, uint, byte*>)SystemLibrary.Find(SystemLibrary.Graphics, "glMapBufferRange");

    private static readonly List<Shared> s_shared = [];

    private readonly Shared _shared;
    private readonly int _length;

    public MeshRoom(int length)
    {
        _length = (length + Step - 1) / Step * Step;
        int least = int.MaxValue;
        Shared? best = null;
        foreach (Shared shared in s_shared)
        {
            if (shared.Free.Fit(_length) is { } gap && gap < least)
            {
                (best, least) = (shared, gap);
            }
        }

        if (best == null)
        {
            best = new Shared(Card.Pictures == 1 ? Math.Max(SharedBytes, _length + Card.ApartBytes) : _length + Card.ApartBytes);
            s_shared.Add(best);
        }

        _shared = best;
        Start = best.Free.Take(_length);
        best.Touch();
    }

    /// <summary>Bytes in all buffers that no mesh uses.</summary>
    public static long Left => s_shared.Sum(static shared => (long)shared.Free.Left);

    /// <summary>
    /// Gives back the memory between the meshes of one buffer, if none has come or gone there for some seconds: after a ride out
    /// of narrow streets that is a quarter of all. For every picture.
    /// </summary>
    public static void GiveBackUnused()
    {
        foreach (Shared shared in s_shared)
        {
            if (shared.IsUnused)
            {
                shared.GiveBack();
                return;
            }
        }
    }

    /// <summary>Forgets all buffers: they go with the window.</summary>
    public static void Clear() => s_shared.Clear();

    public uint Buffer => _shared.Buffer;

    /// <summary>Where in the buffer it begins.</summary>
    public int Start { get; }

    /// <summary>Whether <see cref="Read"/> works: only where the room lies in the game's own memory.</summary>
    public bool CanRead => _shared.Contents != null;

    /// <summary>What was written there. On any thread, until this is disposed of.</summary>
    public ReadOnlySpan<T> Read<T>(int at, int count)
        where T : unmanaged => new(_shared.Contents + Start + at, count);

    /// <summary>Copies something there.</summary>
    public void Write<T>(ReadOnlySpan<T> items, int at)
        where T : unmanaged
    {
        if (CanRead)
        {
            items.CopyTo(new Span<T>(_shared.Contents + Start + at, items.Length));
            return;
        }

        fixed (T* data = items)
        {
            Rlgl.UpdateVertexBuffer(Buffer, data, items.Length * sizeof(T), Start + at);
        }
    }

    /// <summary>Copies colours without their fourth part, in three bytes each. One more byte changes behind the last.</summary>
    public void WriteOpaque(ReadOnlySpan<uint> colors, int at)
    {
        int length = colors.Length * 3 + 1;
        Span<byte> bytes = CanRead ? new Span<byte>(_shared.Contents + Start + at, length) : new byte[length];
        for (int i = 0; i < colors.Length; i++)
        {
            MemoryMarshal.Write(bytes[(i * 3)..], colors[i]);
        }

        if (!CanRead)
        {
            Write<byte>(bytes, at);
        }
    }

    public void Dispose()
    {
        _shared.Free.Give(Start, _length);
        _shared.Touch();

        // One stays for the next meshes.
        if (_shared.Free.IsWhole && (Card.Pictures > 1 || s_shared.Exists(other => other != _shared && other.Free.IsWhole)))
        {
            s_shared.Remove(_shared);
            Rlgl.UnloadVertexBuffer(Buffer);
        }
    }

    private sealed class Shared
    {
        public readonly uint Buffer;
        public readonly FreeRoom Free;

        /// <summary>Where its bytes lie in the game's own memory; nothing on a card.</summary>
        public readonly byte* Contents;

        private const double RestSeconds = 5.0;
        private long _touched;
        private bool _isGivenBack;

        public Shared(int length)
        {
            Free = new FreeRoom(Card.ApartBytes, length - Card.ApartBytes);
            if (Card.Pictures == 1 && s_reserve != null && s_open != null)
            {
                // The drawing library knows no room that stays open, so it begins with a buffer of a single byte.
                Buffer = Rlgl.LoadVertexBuffer(null, 1, false);
                s_reserve(ArrayBuffer, length, null, StaysOpen);
                Contents = s_open(ArrayBuffer, 0, length, StaysOpen);
                if (Contents != null)
                {
                    return;
                }

                Rlgl.UnloadVertexBuffer(Buffer);
            }

            Buffer = Rlgl.LoadVertexBuffer(null, length, false);
        }

        public bool IsUnused => !_isGivenBack && Contents != null && Stopwatch.GetElapsedTime(_touched).TotalSeconds > RestSeconds;

        /// <summary>Notes that a mesh has come or gone.</summary>
        public void Touch() => (_touched, _isGivenBack) = (Stopwatch.GetTimestamp(), false);

        public void GiveBack()
        {
            const int NotNeeded = 4;
            _isGivenBack = true;
            nint page = Environment.SystemPageSize;
            foreach ((int start, int length) in Free.Gaps)
            {
                nint from = ((nint)Contents + start + page - 1) / page * page, to = ((nint)Contents + start + length) / page * page;
                if (from < to)
                {
                    // Whoever writes there again gets new pages.
                    SystemLibrary.Advise(from, to - from, NotNeeded);
                }
            }
        }
    }
}
