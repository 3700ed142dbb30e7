using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Core.Audio;

namespace Corvane.Play.Listening;

/// <summary>How each piece of music fares: whether one gets to know it, or only its beginning.</summary>
public sealed class MusicDiary(Host host)
{
    internal static readonly string[] Columns = ["seconds heard", "begun anew", "share known", "reached its end", "layers"];

    private readonly Dictionary<SoundClip, Piece> _pieces = [];
    private SoundClip? _last;
    private double _place, _time;

    private sealed class Piece
    {
        public double Seconds;
        public int Begun, Ended;
        public readonly HashSet<int> Known = [];
        public readonly SortedSet<int> Layers = [];
    }

    /// <summary>How often a piece has come to its end.</summary>
    public int EndsOf(string name) => _pieces.Where(piece => piece.Key.Name == name).Sum(static piece => piece.Value.Ended);

    /// <summary>How often a piece began from its beginning.</summary>
    public int BeginningsOf(string name) => _pieces.Where(piece => piece.Key.Name == name).Sum(static piece => piece.Value.Begun);

    /// <summary>How often the piece that began most often did so.</summary>
    public int MostBeginnings => _pieces.Values.Select(static piece => piece.Begun).DefaultIfEmpty().Max();

    /// <summary>The most layers that a piece has had at once.</summary>
    public int LayersOf(string name) => _pieces.Where(piece => piece.Key.Name == name).Sum(static piece => piece.Value.Layers.Max);

    /// <summary>Called after each frame.</summary>
    internal void Watch()
    {
        double now = host.Sound.Clock, passed = now - _time;
        _time = now;
        if (host.World.Find<AudioManager>()?.MusicSource is not { IsPlaying: true, Clip: { } clip } source)
        {
            NoteEnd(true);
            _last = null;
            return;
        }

        if (!_pieces.TryGetValue(clip, out Piece? piece))
        {
            _pieces.Add(clip, piece = new Piece());
        }

        double place = source.Frame / clip.Rate;
        NoteEnd(clip != _last || place < _place);
        if (place < 0.1 && (clip != _last || place < _place))
        {
            piece.Begun++;
        }

        piece.Seconds += passed;
        piece.Known.Add((int)place);
        piece.Layers.Add(clip is MusicClip { HasVersions: false } layered ? layered.Shown : 1);
        (_last, _place) = (clip, place);
    }

    private void NoteEnd(bool hasLeft)
    {
        if (hasLeft && _last != null && _place > _last.Length - 1.0)
        {
            _pieces[_last].Ended++;
        }
    }

    internal IEnumerable<(string Name, string[] Figures)> Rows() => _pieces.Select(static piece => (piece.Key.Name, (string[])
        [$"{piece.Value.Seconds:0}", $"{piece.Value.Begun}", $"{100.0 * piece.Value.Known.Count / Math.Ceiling(piece.Key.Length):0} %", $"{piece.Value.Ended}", string.Join(' ', piece.Value.Layers)]));
}
