using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Talk.Trees;

/// <summary>
/// Something a talk does or asks. Its fields are filled each time it is reached: "$name" takes a variable of the talk,
/// and where somebody or something living is meant, his id or name does.
/// </summary>
public abstract class DialogueTask
{
    private bool _isReady;

    /// <summary>On whom it works; by default on whoever runs the talk.</summary>
    public SceneObject? agent;

    public virtual string Summary => GetType().Name;

    /// <summary>The fields as the talk's file has them.</summary>
    internal ContentValue? Record { get; set; }

    protected Component Runner { get; private set; } = null!;

    protected DialogueTree Tree { get; private set; } = null!;

    protected Host Host => Runner.Host;

    protected Log Log => Runner.Log;

    protected SceneObject Agent => agent ?? Runner.Object;

    /// <summary>Once before the first use; an answer says why it can't be used.</summary>
    protected virtual string? Initialize() => null;

    /// <summary>Asks the scene of whoever runs the talk first, then the game.</summary>
    protected T? Service<T>() where T : class => Runner.Object.Scene.Services.Resolve<T>();

    private protected bool Prepare(Component runner, DialogueTree tree)
    {
        (Runner, Tree) = (runner, tree);
        if (Record != null)
        {
            Host.Assets.Fill(this, Record, tree.MeaningOf);
        }

        if (!_isReady && Initialize() is { } problem)
        {
            Log.Error($"[{GetType().Name}] {problem}");
            return false;
        }

        _isReady = true;
        return true;
    }
}
