using Corvane.Engine.Animation.Animals;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Animation;

/// <summary>Moves all clip players through each frame, and knows all clips.</summary>
public sealed class AnimationRoom
{
    private const string Scarecrow = """
        clip missing 1 loop
        0 hips 0 .92 0 turn 0 0 0 | chest 0 0 0 | head 0 0 0 | grip 0 0 | rhand ARMS | rfoot .10 0 .02 8 0 0 | lfoot -.10 0 .02 -8 0 0
        """;

    private readonly Host _host;
    private readonly HashSet<string> _missing = [];
    private readonly List<ClipPlayer> _players = [];
    private readonly Lazy<ClipLibrary> _clips;
    private readonly Lazy<Dictionary<string, AnimalClip>> _animalClips;
    private MotionClip? _standIn;
    private bool _hasGaps;

    internal AnimationRoom(Host host)
    {
        _host = host;
        _clips = new Lazy<ClipLibrary>(Load);
        host.Assets.Provide(key => _clips.Value.Find(key), key => _clips.Value.Find(key) != null, _ => host.Options.IsDeveloper ? StandIn : null);
        host.Assets.Provide(key => PersonModel.LoadMeasures(PersonFile(key)), key => ComingFiles.Exists(PersonFile(key)));
        _animalClips = new Lazy<Dictionary<string, AnimalClip>>(LoadAnimals);
        host.Assets.Provide(key => _animalClips.Value.GetValueOrDefault(key), key => _animalClips.Value.ContainsKey(key));
        host.On(FrameStep.Animation, Advance);
        host.On(FrameStep.Solvers, Finish);
    }

    /// <summary>Raised for each mark that anybody in a scene passes.</summary>
    public event Action<ClipPlayer, MarkReached>? Marked;

    internal bool HasMarkListeners => Marked != null;

    public ClipLibrary Clips => _clips.Value;

    /// <summary>
    /// The clip of a name. A missing one is told once; whoever plays it just stands there, and for developers he stands like a scarecrow.
    /// </summary>
    public MotionClip ClipOf(string name)
    {
        if (Clips.Find(name) is { } clip)
        {
            return clip;
        }

        if (_missing.Add(name))
        {
            _host.Log.Error($"[Animation] There is no clip '{name}'{Suggestion.For(name, Clips.All.Select(known => known.Name))}.");
        }

        return StandIn;
    }

    private MotionClip StandIn => _standIn ??= ClipReader.Read(
        Scarecrow.Replace("ARMS", _host.Options.IsDeveloper ? ".68 0 0 20 90 | lhand -.68 0 0 20 90" : ".23 -.53 .02 8 0 | lhand -.23 -.53 .03 8 0"), "stand-in")[0];

    /// <summary>Whether somebody's model is there, or missing for good; otherwise it is only being made, and whoever asks for it waits.</summary>
    public bool IsReady(string person) => !ComingFiles.IsComing(PersonFile(person));

    /// <summary>Waits for somebody's model, or a part of his clothes, that is only being made.</summary>
    public void Await(string person) => ComingFiles.Await(PersonFile(person));

    /// <summary>Reads all clips now, so that mistakes in them are told.</summary>
    public void ReadClips() => _ = _clips.Value;

    internal void Tell(ClipPlayer player, in MarkReached mark) => Marked?.Invoke(player, mark);

    internal void Add(ClipPlayer player) => _players.Add(player);

    internal void Remove(ClipPlayer player)
    {
        int at = _players.IndexOf(player);
        if (at >= 0)
        {
            _players[at] = null!;
            _hasGaps = true;
        }
    }

    internal void Advance()
    {
        if (_hasGaps)
        {
            _players.RemoveAll(static player => player == null);
            _hasGaps = false;
        }

        int count = _players.Count;
        for (int i = 0; i < count; i++)
        {
            _players[i]?.Step(_players[i].IsUnscaled ? _host.Time.UnscaledFrameTime : _host.Time.FrameTime);
        }

        for (int i = 0; i < count; i++)
        {
            _players[i]?.FireEvents();
        }

        for (int i = 0; i < count; i++)
        {
            _players[i]?.MoveBody();
        }
    }

    internal void Finish()
    {
        for (int i = 0; i < _players.Count; i++)
        {
            _players[i]?.FinishFrame();
        }
    }

    private string PersonFile(string id) => AnimalFiles.ModelFile(_host.Options.ContentFolder, id);

    private Dictionary<string, AnimalClip> LoadAnimals()
    {
        string file = Path.Combine(_host.Assets.Folder, AnimalFiles.Folder, AnimalFiles.Clips);
        try
        {
            return File.Exists(file) ? AnimalClipReader.Read(File.ReadAllText(file), $"{AnimalFiles.Folder}/{AnimalFiles.Clips}").ToDictionary(clip => clip.Name) : [];
        }
        catch (ContentException mistake)
        {
            _host.Assets.Tell(mistake.Problem);
            return [];
        }
    }

    private ClipLibrary Load()
    {
        var library = new ClipLibrary();
        string folder = Path.Combine(_host.Assets.Folder, "clips");
        if (Directory.Exists(folder))
        {
            library.AddFolder(folder, problem => _host.Assets.Tell(problem));
        }

        return library;
    }
}
