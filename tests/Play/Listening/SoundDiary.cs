using Corvane.Desktop.Sound;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Play.Listening;

/// <summary>Records what the mixer plays, keeps every sound with its time, and lays it beside what happened.</summary>
public sealed class SoundDiary : IDisposable
{
    /// <summary>A sound belongs to what happened if it begins so many seconds from it: four pictures, which nobody tells from none.</summary>
    public const double InTime = 0.07;

    /// <summary>Nobody misses one step among so many.</summary>
    private const int OneOfMany = 100;

    /// <summary>An answer of the interface is always the same one.</summary>
    private const string AlwaysAlike = "ButtonPop";

    /// <summary>Whoever talks may say the same vowel twice.</summary>
    private const string Syllables = "Talk";

    private readonly Host _host;
    private readonly string _folder;
    private readonly WaveFile _recording;
    private readonly Happenings _happenings;
    private readonly List<Heard> _heard = [];
    private readonly List<Happening> _happened = [];
    private readonly List<(string Name, double From)> _places = [("beginning", 0.0)];
    private readonly Dictionary<string, int> _recordings = [];
    private readonly TalkFigures _talk = new();
    private readonly HeardNames _names;
    private short[] _samples = [];

    public SoundDiary(Host host, string folder)
    {
        (_host, _folder) = (host, folder);
        _recording = new WaveFile(Path.Combine(folder, "heard.wav"), SoundFormat.Rate, 2);
        _happenings = new Happenings(host, (what, from, until, sounds) => _happened.Add(new Happening(host.Sound.Clock + until, host.Time.Now + until, until - from, what, sounds)));
        Music = new MusicDiary(host);
        _names = new HeardNames(host.Sound.Mixer);
        host.Sound.Mixer.Started += Hear;
        host.Sound.Mixer.Recorder = Record;
        host.Sound.Mixer.TalkRecorder = _talk.Add;
    }

    /// <summary>A sound that began. Strong blows make the picture stand still for a moment, and the game's time with it.</summary>
    /// <param name="Loudness">At the ears; 0 for one that is out of reach.</param>
    internal readonly record struct Heard(double Time, double GameTime, string Name, string Recording, float Loudness, float Pitch, SoundChannel Channel);

    internal readonly record struct Happening(double Time, double GameTime, double Since, string What, string[] Sounds);

    public MusicDiary Music { get; }

    /// <summary>What happened without its sound, each with how often.</summary>
    public string Unheard => string.Join(", ", Answers().Where(static answer => answer.Late > answer.Count / OneOfMany).Select(static answer => $"{answer.What} {answer.Late} of {answer.Count}"));

    /// <summary>Sounds that came twice running in the same recording although there are others.</summary>
    public string Repeated => string.Join(", ", Repeats().Where(static repeat => repeat.Twice > repeat.Count / OneOfMany).Select(static repeat => $"{repeat.Name} {repeat.Twice} of {repeat.Count}"));

    /// <summary>How far all that was said stands above everything else, in dB.</summary>
    public double TalkAbove => _talk.Above;

    /// <summary>The longest time in which there was nothing to hear, in seconds.</summary>
    public double LongestSilence => _talk.LongestSilence;

    /// <summary>Whether a sound of effects.txt was heard, however softly it began.</summary>
    public bool HasHeard(string name) => _names.All.Contains(name);

    /// <summary>Everything of effects.txt, which has a folder of recordings each.</summary>
    public static string[] EffectNames() => [.. Directory.GetDirectories(Path.Combine(ContentFolder.Find(), "sound"))
        .Where(static folder => Directory.EnumerateFiles(folder).Any()).Select(static folder => Path.GetFileName(folder)).Where(static name => name is not ("music" or "songs")).Order(StringComparer.Ordinal)];

    /// <summary>What a recording belongs to: an effect has several, a piece of music is its own.</summary>
    public static string NameOf(SoundClip clip)
    {
        int end = clip.Name.LastIndexOf('/');
        return clip.Name.StartsWith("music/", StringComparison.Ordinal) || end < 0 ? clip.Name : clip.Name[..end];
    }

    /// <summary>From here on the recording has figures of its own under this name.</summary>
    public void Enter(string place) => _places.Add((place, _host.Sound.Clock));

    /// <summary>Called after each frame.</summary>
    public void Write()
    {
        _happenings.Watch();
        _names.Look();
        Music.Watch();
    }

    public void Dispose()
    {
        _host.Sound.Mixer.Started -= Hear;
        (_host.Sound.Mixer.Recorder, _host.Sound.Mixer.TalkRecorder) = (null, null);
        _recording.Dispose();
        using var page = new StreamWriter(Path.Combine(_folder, "heard.txt"));
        var report = new SoundReport(page);
        report.Tell("WHAT HAPPENED", ["times", "sounded in time", "first missed at"], Answers().Select(static answer => (answer.What, (string[])[$"{answer.Count}", $"{answer.Count - answer.Late}", answer.Missed])));
        report.Tell("MUSIC", MusicDiary.Columns, Music.Rows());
        report.Tell("SAME RECORDING TWICE RUNNING", ["times", "of"], Repeats().Select(static repeat => (repeat.Name, (string[])[$"{repeat.Twice}", $"{repeat.Count}"])));
        report.Tell("TWICE AT ONCE", ["times"], Doubles().Select(static twice => (twice.Key, (string[])[$"{twice.Count()}"])));
        report.Tell("PLACES", PlaceFigures.Columns, _places.Select((place, i) => (place.Name, PlaceFigures.Of(Path.Combine(_folder, "heard.wav"), place.From, i + 1 < _places.Count ? _places[i + 1].From : double.MaxValue,
            [.. _heard.Where(static sound => sound.Name.StartsWith("Step_", StringComparison.Ordinal) && sound.Loudness > 0.2f).Select(static sound => sound.Time)]))));
        page.WriteLine($"limiter: {20.0 * Math.Log10(_host.Sound.Mixer.LowestGain):0.0} dB at most");
        page.WriteLine($"talk: {_talk}; longest silence: {_talk.LongestSilence:0.0} s");
        string[] all = EffectNames(), never = [.. all.Except(_names.All)];
        page.WriteLine($"never heard: {never.Length} of the {all.Length} sounds of effects.txt: {string.Join(", ", never)}");
        page.WriteLine();
        foreach ((double time, string line) in _heard.Select(static sound => (sound.Time, $"{sound.Recording,-24}{sound.Loudness,5:0.00}{sound.Pitch,6:0.00}"))
            .Concat(_happened.Select(static happening => (happening.Time, "* " + happening.What))).OrderBy(static line => line.Item1))
        {
            page.WriteLine($"{(int)time / 60,3}:{time % 60:00.000}  {line}");
        }
    }

    private void Hear(StartedSound sound)
    {
        _heard.Add(new Heard(_host.Sound.Clock, _host.Time.Now, NameOf(sound.Clip), sound.Clip.Name, sound.Channel.Loudness * sound.Volume, sound.Pitch, sound.Channel));
    }

    private void Record(ReadOnlySpan<float> stereo)
    {
        if (_samples.Length < stereo.Length)
        {
            _samples = new short[stereo.Length];
        }

        for (int i = 0; i < stereo.Length; i++)
        {
            _samples[i] = (short)(stereo[i] * 32767f);
        }

        _recording.Add(_samples.AsSpan(0, stereo.Length));
    }

    private IEnumerable<(string What, int Count, int Late, string Missed)> Answers()
    {
        foreach (IGrouping<string, Happening> kind in _happened.GroupBy(static happening => happening.What).OrderBy(static kind => kind.Key, StringComparer.Ordinal))
        {
            Happening[] missed = [.. kind.Where(happening => !_heard.Exists(sound => sound.Loudness > 0f
                && (IsInTime(sound.Time - happening.Time, happening.Since) || IsInTime(sound.GameTime - happening.GameTime, happening.Since))
                && Array.Exists(happening.Sounds, wanted => sound.Name.StartsWith(wanted, StringComparison.Ordinal))))];
            yield return (kind.Key, kind.Count(), missed.Length, string.Join(' ', missed.Take(5).Select(static happening => $"{(int)happening.Time / 60}:{happening.Time % 60:00.0}")));
        }
    }

    private static bool IsInTime(double late, double since) => late >= -InTime - since && late <= InTime;

    private IEnumerable<(string Name, int Twice, int Count)> Repeats()
    {
        foreach (IGrouping<string, Heard> kind in _heard.GroupBy(static sound => sound.Name).Where(kind => kind.Key != AlwaysAlike && !kind.Key.StartsWith(Syllables, StringComparison.Ordinal) && RecordingsOf(kind.Key) > 1))
        {
            Heard[] all = [.. kind];
            int twice = all.Zip(all.Skip(1)).Count(static pair => pair.First.Recording == pair.Second.Recording);
            if (twice > 0)
            {
                yield return (kind.Key, twice, all.Length);
            }
        }
    }

    private IEnumerable<IGrouping<string, Heard>> Doubles() => _heard.Zip(_heard.Skip(1))
        .Where(static pair => pair.First.Name == pair.Second.Name && pair.Second.Time - pair.First.Time < InTime && !pair.First.Name.StartsWith("Step_", StringComparison.Ordinal))
        .Select(static pair => pair.First).GroupBy(static sound => sound.Name);

    private int RecordingsOf(string name)
    {
        if (!_recordings.TryGetValue(name, out int count))
        {
            string folder = Path.Combine(ContentFolder.Find(), "sound", name);
            _recordings.Add(name, count = Directory.Exists(folder) ? Directory.GetFiles(folder).Length : 1);
        }

        return count;
    }
}
