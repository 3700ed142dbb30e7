/*
 * Keeps music readers supplied from a background thread. Watch adds a reader to the shared list,
 * Work calls ReadAhead on a copy of that list, and LetGo removes readers that have closed. _gate
 * guards the list, but reading happens outside it, so that a slow file doesn't hold up Watch or
 * LetGo.
 */
using System.Runtime.InteropServices;

namespace Corvane.Engine.Sound;

/// <summary>Reads ahead for everything that plays from files, while a sound card can't wait for it.</summary>
internal sealed class FileWorker : IDisposable
{
    private const int EveryMilliseconds = 40;

    private readonly Lock _gate = new();
    private readonly List<MusicReader> _readers = [];
    private readonly AutoResetEvent _news = new(false);
    private volatile bool _isRunning;
    private Thread? _thread;

    public bool IsRunning
    {
        get => _isRunning;
        set
        {
            if (_isRunning == value)
            {
                return;
            }

            _isRunning = value;
            if (value)
            {
                _thread = new Thread(Work) { IsBackground = true, Name = "Music files" };
                _thread.Start();
            }
            else
            {
                // Wakes the worker from its pause, so that Join needn't wait out the 40 ms. After
                // Join no ReadAhead is running.
                _news.Set();
                _thread?.Join();
            }
        }
    }

    public void Watch(IClipReader reader)
    {
        // Other readers, such as a MemoryClip, have nothing to read ahead and aren't kept.
        if (reader is MusicReader music)
        {
            lock (_gate)
            {
                _readers.Add(music);
            }

            _news.Set();
        }
    }

    /// <summary>Hears of files that fail while they play, on the game's thread.</summary>
    public Action<string>? Failed { get; set; }

    /// <summary>Closes the files of what has ended.</summary>
    public void LetGo()
    {
        lock (_gate)
        {
            // Backwards, so that RemoveAt doesn't shift readers that are still to be looked at.
            for (int i = _readers.Count - 1; i >= 0; i--)
            {
                if (_readers[i].Failure is { } failure)
                {
                    _readers[i].Close();
                    Failed?.Invoke(failure);
                }

                if (_readers[i].IsClosed)
                {
                    _readers[i].Release();
                    _readers.RemoveAt(i);
                }
            }
        }
    }

    public void Dispose()
    {
        // The worker stops first, so that it isn't reading while the readers are closed and
        // released.
        IsRunning = false;
        lock (_gate)
        {
            _readers.ForEach(reader => reader.Close());
        }

        LetGo();
    }

    private void Work()
    {
        MusicReader[] now = [];
        while (_isRunning)
        {
            lock (_gate)
            {
                // A new copy is made only when the list has changed, not on each round.
                if (!now.AsSpan().SequenceEqual(CollectionsMarshal.AsSpan(_readers)))
                {
                    now = [.. _readers];
                }
            }

            foreach (MusicReader reader in now)
            {
                reader.ReadAhead(int.MaxValue);
            }

            _news.WaitOne(EveryMilliseconds);
        }
    }
}
