using System.Collections.Concurrent;
using System.Diagnostics;
using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Sound;

/// <summary>The mixer, the sound sources of all scenes, and the listener.</summary>
public sealed class SoundRoom : IDisposable
{
    // A sound wholly from one side is 10 dB louder there, as it is with a head between the ears.
    private const float MostTurn = 27.45f * Maths.DegreesToRadians;

    // Air takes the highest notes first: at 10 m everything above 4 kHz.
    private const float ClearMetres = 40000f;

    // Longer sounds are read while they play, except songs, whose samples are looked at as a whole.
    private const int LongestInMemory = 8;
    private const string SongsFolder = "songs/";

    private readonly Host _host;
    private readonly List<SoundSource> _sources = [];
    private readonly List<SoundListener> _listeners = [];
    private readonly ConcurrentQueue<(MusicClip Clip, string File)> _coming = [];
    private double _looksAt;
    private long _picks;

    internal SoundRoom(Host host)
    {
        _host = host;
        Chance = new Chance(host.Options.Seed + 2);
        Mixer.Failed = problem => host.Log.Error($"[Sound] {problem}");
        host.On(FrameStep.EndOfFrame, Frame);
        host.SuspendedChanged += suspended => Mixer.IsPaused = suspended;
        string folder = Path.Combine(host.Options.ContentFolder, "sound");
        host.Assets.Provide(key => Load(folder, key), key => FileOf(folder, key) != null);
    }

    public SoundMixer Mixer { get; } = new();

    /// <summary>Picks recordings and pitches. However many sounds there are, nothing else that is left to chance changes by them.</summary>
    public Chance Chance { get; }

    /// <summary>Seconds of sound played so far. Notes and songs keep to this clock.</summary>
    public double Clock => Mixer.Time;

    /// <summary>The listener that was added last hears; when it is removed, the one before it does.</summary>
    public SoundListener? Listener => _listeners.Count > 0 ? _listeners[^1] : null;

    /// <summary>
    /// One of several recordings of the same thing, but not the one that was heard last: that sounds like a machine. Those whose
    /// files are damaged are left out.
    /// </summary>
    public SoundClip? Pick(IReadOnlyList<SoundClip?> recordings)
    {
        int count = 0, last = -1;
        for (int i = 0; i < recordings.Count; i++)
        {
            if (recordings[i] is { } recording)
            {
                count++;
                last = last < 0 || recording.Picked > recordings[last]!.Picked ? i : last;
            }
        }

        if (count == 0)
        {
            return null;
        }

        bool isFirst = count == 1 || recordings[last]!.Picked == 0;
        int at = isFirst ? -1 : last;
        for (int left = isFirst ? Chance.Whole(0, count) + 1 : Chance.Whole(1, count); left > 0;)
        {
            at = (at + 1) % recordings.Count;
            left -= recordings[at] != null ? 1 : 0;
        }

        SoundClip picked = recordings[at]!;
        picked.Picked = ++_picks;
        return picked;
    }

    /// <summary>A pitch for what is heard often: now above its own and now below, and always as far from the last one as it may vary.</summary>
    public float PitchAfter(float last, float apart) =>
        1f + (last > 1f ? Chance.Between(-apart, last - 1f - apart) : Chance.Between(last - 1f + apart, apart));

    public void Dispose() => Mixer.Dispose();

    internal void Add(SoundSource source) => _sources.Add(source);

    internal void Remove(SoundSource source) => _sources.Remove(source);

    internal void Add(SoundListener listener) => _listeners.Add(listener);

    internal void Remove(SoundListener listener) => _listeners.Remove(listener);

    /// <summary>Sets volume, sides and dullness of a channel from the places of its source and the listener.</summary>
    internal void Place(SoundSource source, SoundChannel channel)
    {
        if (Listener is not { } listener)
        {
            // Without a listener all sounds come from the middle.
            channel.PutInSpace(1f, 1f, 1f, 1f);
            return;
        }

        Vector3 way = source.Transform.Position - listener.Transform.Position;
        float distance = way.Length();
        float least = Math.Max(0f, source.MinDistance);
        float gain = distance <= least ? 1f : distance >= source.MaxDistance ? 0f : 1f - (distance - least) / (source.MaxDistance - least);
        float side = Vector3.Dot(Maths.Normalize(way), Vector3.Transform(Vector3.UnitX, listener.Rotation));

        // A source within the listener's own reach comes from the middle.
        side *= least > 0f ? Math.Min(1f, distance / least) : 1f;
        float angle = MathF.PI / 4f + side * MostTurn;
        float highest = ClearMetres / Math.Max(distance, 0.1f);
        float shade = ShadeOf(source.ClearUpTo > 0f ? Math.Min(highest, source.ClearUpTo) : highest);

        // Who stands in the middle of something hears it around him; from afar it is a point.
        float spread = distance <= least ? 1f : least / distance;
        channel.PutInSpace(MathF.Sqrt(2f) * MathF.Cos(angle) * gain, MathF.Sqrt(2f) * MathF.Sin(angle) * gain, shade, spread);
    }

    /// <summary>How much of each new sample gets through when notes above so many hertz don't.</summary>
    internal static float ShadeOf(float highest) => highest is <= 0f or >= 20000f ? 1f : 1f - MathF.Exp(-2f * MathF.PI * highest / SoundFormat.Rate);

    private static string? FileOf(string folder, string key) =>
        new[] { MusicScore.Ending, SoundFile.Ending }.Select(ending => Path.Combine(folder, key + ending)).FirstOrDefault(ComingFiles.Exists);

    private void Frame()
    {
        WelcomeMusic();
        foreach (SoundSource source in _sources)
        {
            source.Follow();
        }

        long asked = Stopwatch.GetTimestamp();
        Mixer.Frame(_host.Time.UnscaledFrameTime);
        if (!Mixer.HasCard)
        {
            // With a sound card its own thread mixes.
            _host.CountWait(asked);
        }
    }

    /// <summary>Looks now and then whether one of the pieces that are still being made has come.</summary>
    private void WelcomeMusic()
    {
        const double SecondsBetweenLooks = 0.25;
        if (_coming.IsEmpty || _host.Time.RealNow < _looksAt || !_coming.TryDequeue(out (MusicClip Clip, string File) next))
        {
            return;
        }

        _looksAt = _host.Time.RealNow + SecondsBetweenLooks;

        if (ComingFiles.IsComing(next.File))
        {
            _coming.Enqueue(next);
            return;
        }

        try
        {
            next.Clip.Arrive(next.File);
        }
        catch (Exception problem) when (problem is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            _host.Log.Error($"[Sound] '{next.Clip.Name}' stays silent: {problem.Message}");
        }
    }

    private PackedSound Fetch(string key, string file)
    {
        try
        {
            return PackedSound.Load(file);
        }
        catch (Exception problem) when (problem is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            _host.Log.Error($"[Sound] '{key}' stays silent: {problem.Message}");
            throw;
        }
    }

    private SoundClip? Load(string folder, string key)
    {
        string file = FileOf(folder, key)!;
        if (ComingFiles.IsComing(file) && !key.StartsWith(SongsFolder, StringComparison.Ordinal))
        {
            var music = new MusicClip(key);
            _coming.Enqueue((music, file));
            return music;
        }

        try
        {
            ComingFiles.Await(file);
            if (file.EndsWith(MusicScore.Ending, StringComparison.Ordinal))
            {
                return MusicClip.Open(key, file);
            }

            using var sound = new SoundFile(file);
            bool isStreamed = sound.Frames > LongestInMemory * sound.Rate && !key.StartsWith(SongsFolder, StringComparison.Ordinal);
            return isStreamed ? MusicClip.Open(key, file) : new MemoryClip(key, sound.Rate, sound.Channels, sound.Frames, () => Fetch(key, file));
        }
        catch (Exception problem) when (problem is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            _host.Log.Error($"[Sound] '{key}' stays silent: {problem.Message}");
            return null;
        }
    }
}
