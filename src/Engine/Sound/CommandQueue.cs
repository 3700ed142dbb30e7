/*
 * Passes commands through a ring in which the sender alone moves _written and the taker alone
 * moves _read. Send and Flush belong to one thread, Take to the other.
 */
namespace Corvane.Engine.Sound;

/// <summary>A queue from one thread to one other without locks. What doesn't fit waits on the sender's side.</summary>
internal sealed class CommandQueue
{
    private const int Size = 4096;

    private readonly MixerCommand[] _ring = new MixerCommand[Size];
    private readonly Queue<MixerCommand> _waiting = [];
    private int _written;
    private int _read;

    public void Send(in MixerCommand command)
    {
        _waiting.Enqueue(command);
        Flush();
    }

    public void Flush()
    {
        int written = _written;
        while (_waiting.Count > 0 && written - Volatile.Read(ref _read) < Size)
        {
            _ring[written & (Size - 1)] = _waiting.Dequeue();
            // Published only after the slot is filled, so the taker can't see a half-written
            // command.
            Volatile.Write(ref _written, ++written);
        }
    }

    public bool Take(out MixerCommand command)
    {
        int read = _read;
        if (read == Volatile.Read(ref _written))
        {
            command = default;
            return false;
        }

        command = _ring[read & (Size - 1)];
        // Cleared before _read moves on; afterwards the sender may already have refilled the slot.
        _ring[read & (Size - 1)] = default;
        Volatile.Write(ref _read, read + 1);
        return true;
    }
}
