using System.Diagnostics;
using System.Runtime.InteropServices;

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

    /// <summary>So much may wait for the driver before the game does.</summary>
    private const long MostLeft = 8 << 20;

    private static readonly List<Shared> s_shared = [];

    /// <summary>Rooms that nobody needs any more but the driver, which may still have to draw what lies there.</summary>
    private static readonly List<MeshRoom> s_left = [];

    private readonly Shared _shared;
    private readonly int _length;

    public MeshRoom(int length)
    {
        _length = (length + Step - 1) / Step * Step;
        if (s_left.Sum(static room => (long)room._length) > MostLeft)
        {
            Card.Finish();
        }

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
    public static void Clear()
    {
        s_left.Clear();
        s_shared.Clear();
    }

    /// <summary>Lets others have the rooms of meshes that are gone, once nothing is left to draw.</summary>
    public static void TakeBack()
    {
        s_left.ForEach(static room => room.GiveBack());
        s_left.Clear();
    }

    public uint Buffer => _shared.Buffer.Id;

    /// <summary>Where in the buffer it begins.</summary>
    public int Start { get; }

    /// <summary>Whether <see cref="Read"/> works: only where the room lies in the game's own memory.</summary>
    public bool CanRead => _shared.Buffer.Contents != null;

    /// <summary>What was written there. On any thread, until this is disposed of.</summary>
    public ReadOnlySpan<T> Read<T>(int at, int count)
        where T : unmanaged => new(_shared.Buffer.Contents + Start + at, count);

    /// <summary>Copies something there.</summary>
    public void Write<T>(ReadOnlySpan<T> items, int at)
        where T : unmanaged
    {
        if (CanRead)
        {
            items.CopyTo(new Span<T>(_shared.Buffer.Contents + Start + at, items.Length));
            return;
        }

        Card.Write(Buffer, items, Start + at);
    }

    /// <summary>Copies colours without their fourth part, in three bytes each. One more byte changes behind the last.</summary>
    public void WriteOpaque(ReadOnlySpan<uint> colors, int at)
    {
        int length = colors.Length * 3 + 1;
        Span<byte> bytes = CanRead ? new Span<byte>(_shared.Buffer.Contents + Start + at, length) : new byte[length];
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
        if (CanRead)
        {
            s_left.Add(this);
        }
        else
        {
            GiveBack();
        }
    }

    private void GiveBack()
    {
        _shared.Free.Give(Start, _length);
        _shared.Touch();

        // One stays for the next meshes.
        if (_shared.Free.IsWhole && (Card.Pictures > 1 || s_shared.Exists(other => other != _shared && other.Free.IsWhole)))
        {
            s_shared.Remove(_shared);
            _shared.Buffer.Dispose();
        }
    }

    private sealed class Shared(int length)
    {
        public readonly OpenBuffer Buffer = new(length, false);
        public readonly FreeRoom Free = new(Card.ApartBytes, length - Card.ApartBytes);

        private const double RestSeconds = 5.0;
        private long _touched;
        private bool _isGivenBack;

        public bool IsUnused => !_isGivenBack && Buffer.Contents != null && Stopwatch.GetElapsedTime(_touched).TotalSeconds > RestSeconds;

        /// <summary>Notes that a mesh has come or gone.</summary>
        public void Touch() => (_touched, _isGivenBack) = (Stopwatch.GetTimestamp(), false);

        public void GiveBack()
        {
            const int NotNeeded = 4;
            _isGivenBack = true;
            nint page = Environment.SystemPageSize;
            foreach ((int start, int length) in Free.Gaps)
            {
                nint from = ((nint)Buffer.Contents + start + page - 1) / page * page, to = ((nint)Buffer.Contents + start + length) / page * page;
                if (from < to)
                {
                    // Whoever writes there again gets new pages.
                    SystemLibrary.Advise(from, to - from, NotNeeded);
                }
            }
        }
    }
}
