using Corvane.Engine;

namespace Corvane.Game.Talk.Trees;

/// <summary>Something a talk does, at once or over some time.</summary>
public abstract class ActionTask : DialogueTask
{
    private NodeStatus _status;
    private bool _isActive;

    /// <summary>Whether it is done in a moment, and may be done again when the talk goes on another day.</summary>
    internal virtual bool IsRepeatable => false;

    /// <summary>Whether a talk that goes on another day behind it misses nothing.</summary>
    internal virtual bool IsDispensable => false;

    /// <summary>Seconds of game time since it began.</summary>
    protected float ElapsedTime { get; private set; }

    internal NodeStatus Begin(Component runner, DialogueTree tree)
    {
        if (!Prepare(runner, tree))
        {
            return NodeStatus.Failure;
        }

        (_status, _isActive, ElapsedTime) = (NodeStatus.Running, true, 0f);
        Execute();
        return Close();
    }

    internal NodeStatus Advance(float seconds)
    {
        if (_status == NodeStatus.Running)
        {
            ElapsedTime += seconds;
            OnFrame();
        }

        return Close();
    }

    internal void Pause() => OnPause();

    internal void Interrupt()
    {
        if (_isActive)
        {
            _isActive = false;
            OnStop(true);
        }
    }

    protected abstract void Execute();

    protected virtual void OnFrame() { }

    protected virtual void OnPause() { }

    /// <summary>Gives back whatever it took, however it ended.</summary>
    protected virtual void OnStop(bool interrupted) { }

    protected void EndAction(bool success = true) => _status = success ? NodeStatus.Success : NodeStatus.Failure;

    /// <summary>Says why, and ends without success.</summary>
    protected void Fail(string why, bool isError = false)
    {
        string line = $"[{GetType().Name}] {why}";
        if (isError)
        {
            Log.Error(line);
        }
        else
        {
            Log.Warning(line);
        }

        EndAction(false);
    }

    private NodeStatus Close()
    {
        if (_status != NodeStatus.Running && _isActive)
        {
            _isActive = false;
            OnStop(false);
        }

        return _status;
    }
}
