using System.Buffers;

namespace Corvane.Engine.Sound;

/// <summary>Reads the recordings of one playing piece ahead of the mixer and blends them.</summary>
internal sealed class MusicReader : IClipReader
{
    /// <summary>What is read before the piece starts, so that it starts at once.</summary>
    public const int FirstFrames = 8192;

    private const int Size = 65536;
    private const int Chunk = 1024;

    // Layers come in over one bar and leave over four, versions change over two.
    private const double BarsToJoin = 1;
    private const double BarsToLeave = 4;
    private const double BarsToChange = 2;

    private readonly MusicClip _clip;
    private readonly bool _loop;
    private readonly Lock _gate = new();
    private readonly SoundFile[] _files;
    private readonly float[] _shares;
    private readonly float[] _steps;

    /// <summary>Half a megabyte: what one piece has done with serves the next.</summary>
    private readonly float[] _ring = ArrayPool<float>.Shared.Rent(Size * 2);
    private readonly short[] _samples = new short[Chunk * 2];
    private readonly Compressor? _compressor;
    private long _filled;
    private long _read;
    private volatile bool _isClosed;

    public MusicReader(MusicClip clip, long frame, bool loop)
    {
        Array.Clear(_ring);
        _clip = clip;
        _loop = loop;
        _files = [.. clip.Files.Select(file => new SoundFile(file))];
        _shares = [.. clip.Files.Select((_, track) => IsShown(track) ? 1f : 0f)];
        _steps = new float[_files.Length];
        _compressor = clip.Score.Glue > 1f ? new Compressor(clip.Score.Glue) : null;

        // The mixer looks one sample back.
        _filled = _read = frame - 1;
    }

    public bool IsClosed => _isClosed;

    /// <summary>What went wrong with the files; the piece is silent from there on.</summary>
    public string? Failure { get; private set; }

    public bool Read(long frame, Span<float> stereo, bool loop)
    {
        int count = stereo.Length / 2;
        long first = _read + Nearest(frame - _read);
        if (first + count > Volatile.Read(ref _filled) || first < Volatile.Read(ref _filled) - Size)
        {
            return false;
        }

        int at = (int)(first & (Size - 1));
        int run = Math.Min(count, Size - at);
        _ring.AsSpan(at * 2, run * 2).CopyTo(stereo);
        _ring.AsSpan(0, (count - run) * 2).CopyTo(stereo[(run * 2)..]);
        Volatile.Write(ref _read, first);
        return true;
    }

    public void ReadAhead(int frames)
    {
        lock (_gate)
        {
            while (!_isClosed && _filled - Volatile.Read(ref _read) < Math.Min(frames, Size - Chunk * 2))
            {
                Fill();
            }
        }
    }

    public void Close() => _isClosed = true;

    /// <summary>Gives the files back; the mixing thread never waits for that.</summary>
    public void Release()
    {
        lock (_gate)
        {
            foreach (SoundFile file in _files)
            {
                file.Dispose();
            }

            if (Failure == null)
            {
                // Otherwise it was ended from here, and may still be heard for a moment.
                ArrayPool<float>.Shared.Return(_ring);
            }
        }
    }

    /// <summary>In a loop the mixer starts counting anew each time; here the frames go on.</summary>
    private long Nearest(long step)
    {
        if (!_loop)
        {
            return step;
        }

        step %= _clip.Frames;
        return step > _clip.Frames / 2 ? step - _clip.Frames : step < -_clip.Frames / 2 ? step + _clip.Frames : step;
    }

    private bool IsShown(int track) => _clip.Score.AreLayers ? track < _clip.Shown : track == _clip.Shown - 1;

    private void Fill()
    {
        long place = _loop ? (_filled % _clip.Frames + _clip.Frames) % _clip.Frames : _filled;
        double bar = _clip.Score.BarFrames;
        long barNumber = (long)Math.Floor((place + 0.5) / bar);
        if (place - (long)Math.Round(barNumber * bar) < 1)
        {
            Aim();
        }

        int at = (int)(_filled & (Size - 1));
        long untilBar = Math.Max(1, (long)Math.Round((barNumber + 1) * bar) - place);
        int count = (int)Math.Min(Math.Min(Chunk, Size - at), untilBar);
        count = place < 0 ? 1 : place < _clip.Frames ? (int)Math.Min(count, _clip.Frames - place) : count;
        Span<float> into = _ring.AsSpan(at * 2, count * 2);
        into.Clear();
        if (place >= 0 && place < _clip.Frames)
        {
            for (int track = 0; track < _files.Length; track++)
            {
                if (_shares[track] > 0f || _steps[track] > 0f)
                {
                    Add(track, place, into);
                }
            }
        }

        Finish(into);
        Volatile.Write(ref _filled, _filled + count);
    }

    /// <summary>At a bar line: who is heard from now on.</summary>
    private void Aim()
    {
        for (int track = 0; track < _steps.Length; track++)
        {
            bool shown = IsShown(track);
            double bars = !_clip.Score.AreLayers ? BarsToChange : shown ? BarsToJoin : BarsToLeave;
            bool isThere = _shares[track] == (shown ? 1f : 0f);
            _steps[track] = isThere ? 0f : (float)((shown ? 1 : -1) / (bars * _clip.Score.BarFrames));
        }
    }

    private void Add(int track, long place, Span<float> into)
    {
        Span<short> samples = _samples.AsSpan(0, into.Length);
        try
        {
            _files[track].Read(place, samples);
        }
        catch (Exception problem) when (problem is IOException or InvalidDataException)
        {
            samples.Clear();
            Failure ??= $"{_clip.Files[track]} can't be read any more: {problem.Message}";
        }

        float scale = _clip.Score.Gain / 32768f;
        float share = _shares[track];
        float step = _steps[track];
        for (int i = 0; i < into.Length; i += 2)
        {
            // Half-way through a change both are heard at equal power.
            float gain = scale * (share >= 1f ? 1f : MathF.Sin(share * MathF.PI / 2f));
            into[i] += samples[i] * gain;
            into[i + 1] += samples[i + 1] * gain;
            share = Math.Clamp(share + step, 0f, 1f);
        }

        _shares[track] = share;
    }

    private void Finish(Span<float> stereo)
    {
        if (_compressor == null)
        {
            return;
        }

        for (int i = 0; i < stereo.Length; i += 2)
        {
            float gain = _compressor.Next(stereo[i], stereo[i + 1]) * _clip.Score.Makeup;
            stereo[i] *= gain;
            stereo[i + 1] *= gain;
        }
    }
}
