using Corvane.Engine.Content;

namespace Corvane.Engine.Sound;

/// <summary>A clip that lies in memory once it is loaded.</summary>
public sealed class MemoryClip : SoundClip, IHeavyContent, IClipReader
{
    // Short sounds are needed again in the next scene; songs are not.
    private const float SecondsWorthDropping = 8f;

    private readonly Func<PackedSound>? _fetch;
    private readonly Lock _gate = new();
    private readonly short[] _samples = [];
    private volatile PackedSound? _packed;
    private volatile SampleState _state;

    public MemoryClip(string name, int rate, int channels, short[] samples) : base(name, rate, channels, samples.Length / channels)
    {
        _samples = samples;
        _state = SampleState.Loaded;
    }

    /// <summary>A clip that fetches its file when it is first needed. Whoever fetches tells what goes wrong; the clip is silent then.</summary>
    internal MemoryClip(string name, int rate, int channels, long frames, Func<PackedSound> fetch) : base(name, rate, channels, frames) => _fetch = fetch;

    public override SampleState State => _state;

    public override bool IsStreamed => false;

    public override void Load()
    {
        if (_state is SampleState.Unloaded or SampleState.Failed)
        {
            _state = SampleState.Loading;
            Fetch();
        }
    }

    public override bool GetSamples(Span<float> into)
    {
        short[] samples = _fetch == null ? _samples : Fetch()?.ReadAll() ?? [];
        int count = Math.Min(samples.Length, into.Length);
        for (int i = 0; i < count; i++)
        {
            into[i] = samples[i] * (1f / 32768f);
        }

        into[count..].Clear();
        return samples.Length > 0;
    }

    /// <summary>Lets go of samples that can be fetched again.</summary>
    public void DropContent()
    {
        if (_fetch != null && Length > SecondsWorthDropping)
        {
            _packed = null;
            _state = SampleState.Unloaded;
        }
    }

    internal override IClipReader Open(long frame, bool loop)
    {
        // Voices keep the file themselves, so that dropping it never cuts off what is heard.
        return _fetch == null ? this : Fetch()?.Open() ?? new MemoryClip(Name, Rate, Channels, []);
    }

    void IClipReader.ReadAhead(int frames) { }

    void IClipReader.Close() { }

    void IClipReader.Release() { }

    bool IClipReader.Read(long frame, Span<float> stereo, bool loop)
    {
        ReadOnlySpan<short> samples = _samples;
        int frames = samples.Length / Channels;
        const float scale = 1f / 32768f;
        int done = 0;
        int count = stereo.Length / 2;
        while (done < count)
        {
            long at = frame + done;
            if (loop && frames > 0)
            {
                at %= frames;
                at = at < 0 ? at + frames : at;
            }

            int run = (int)Math.Min(count - done, at < 0 ? -at : frames - at);
            if (at < 0 || at >= frames)
            {
                run = at < 0 ? run : count - done;
                stereo.Slice(done * 2, run * 2).Clear();
            }
            else if (Channels == 2)
            {
                ReadOnlySpan<short> from = samples.Slice((int)at * 2, run * 2);
                Span<float> to = stereo.Slice(done * 2, run * 2);
                for (int i = 0; i < to.Length; i++)
                {
                    to[i] = from[i] * scale;
                }
            }
            else
            {
                for (int i = 0; i < run; i++)
                {
                    float value = samples[((int)at + i) * Channels] * scale;
                    stereo[(done + i) * 2] = value;
                    stereo[(done + i) * 2 + 1] = value;
                }
            }

            done += run;
        }

        return true;
    }

    private PackedSound? Fetch()
    {
        lock (_gate)
        {
            // What failed once isn't tried again with every step somebody takes, only when somebody asks for it with Load.
            if (_packed != null || _state == SampleState.Failed)
            {
                return _packed;
            }

            try
            {
                PackedSound packed = _fetch!();
                _packed = packed;
                _state = SampleState.Loaded;
                return packed;
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or InvalidDataException)
            {
                _state = SampleState.Failed;
                return null;
            }
        }
    }
}
