namespace Corvane.Game.Talk.Staging;

/// <content>The talk as a cutscene, for whoever follows it or wants it to end.</content>
public sealed partial class TalkStage
{
    private CutsceneState _state;
    private Cutscene? _hooks;

    public event Action<CutsceneState>? StateChanged;

    public CutsceneState State
    {
        get => _state;
        private set
        {
            if (_state == value)
            {
                return;
            }

            _state = value;
            StateChanged?.Invoke(value);
        }
    }

    /// <summary>Whether the player's own body takes part.</summary>
    public bool ShowsPlayer => _actors.Exists(actor => !actor.IsDestroyed && actor.Transform == _players.PlayerTransform);

    /// <summary>Hurries through to where the scene would have ended, or to the next answer.</summary>
    public void Stop() => Screen?.Skip();

    private void TellHooks(string talk)
    {
        var hooks = new List<Cutscene>();
        World.FindAll(hooks);
        _hooks = hooks.Find(cutscene => cutscene.cutsceneName == talk);
        _hooks?.OnCutsceneStarted();
    }
}

public enum CutsceneState
{
    None = 0,
    Playing = 1,
    Paused = 2,
}
