namespace Corvane.Engine.Animation;

/// <summary>Moves all clip players through each frame, and knows all clips.</summary>
public sealed class AnimationRoom
{
    private readonly Host _host;
    private readonly List<ClipPlayer> _players = [];
    private readonly Lazy<ClipLibrary> _clips;
    private bool _hasGaps;

    internal AnimationRoom(Host host)
    {
        _host = host;
        _clips = new Lazy<ClipLibrary>(Load);
        host.Assets.Provide(key => _clips.Value.Find(key), key => _clips.Value.Find(key) != null);
        host.On(FrameStep.Animation, Advance);
        host.On(FrameStep.Solvers, Finish);
    }

    public ClipLibrary Clips => _clips.Value;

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

    private void Advance()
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

    private void Finish()
    {
        for (int i = 0; i < _players.Count; i++)
        {
            _players[i]?.FinishFrame();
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
