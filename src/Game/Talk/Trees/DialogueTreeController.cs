using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;

namespace Corvane.Game.Talk.Trees;

/// <summary>
/// Runs one tree. Whatever ends it, also its own end, stops it properly: every step is told, the screens hear it, and
/// whoever waits gets his answer.
/// </summary>
public sealed class DialogueTreeController : Component
{
    /// <summary>Which talk of content/talks it runs when nobody gives it another.</summary>
    public string talk = "";

    [Inject] private DialogueNotices _notices = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private Talks _talks = null!;

    private Action<bool>? _ended;
    private DialogueNode? _next;
    private bool _hasNext;
    private bool _isStepping;
    private bool _waitsForTurn;

    public DialogueTree? Tree { get; private set; }

    /// <summary>True from the start to the end, also while it is paused.</summary>
    public bool IsRunning { get; private set; }

    public bool IsPaused { get; private set; }

    /// <summary>
    /// Starts the tree; a paused one goes on where it stopped, and answers to the new caller. What can't start has ended,
    /// without success.
    /// </summary>
    /// <param name="instigator">Who wanted the talk; he stands in where the tree names nobody.</param>
    public void StartDialogue(Component? instigator = null, Action<bool>? ended = null, DialogueTree? tree = null)
    {
        if (IsRunning && IsPaused && (tree == null || tree == Tree))
        {
            _ended = ended;
            Resume();
            return;
        }

        tree ??= _talks.Build(talk, this);
        if (tree?.First == null || IsRunning || !IsActiveAndEnabled || _notices.Running != null)
        {
            Log.Warning($"[DialogueTreeController] The talk '{tree?.Name ?? talk}' can't start on '{Name}'.");
            ended?.Invoke(false);
            return;
        }

        (Tree, _ended, IsRunning, IsPaused) = (tree, ended, true, false);
        tree.Controller = this;
        tree.Current = null;
        _uiRegistry.OpenDialogue();
        _notices.NotifyStarted(tree);
        Enter(FindPlace(tree) ?? tree.First);
    }

    public void Continue(int index = 0)
    {
        if (IsRunning && Tree!.Current is { } current)
        {
            Enter(index < current.Next.Count ? current.Next[index] : null);
        }
    }

    public void Stop(bool success)
    {
        if (!IsRunning)
        {
            return;
        }

        DialogueTree tree = Tree!;
        bool wasPaused = IsPaused;
        Action<bool>? ended = _ended;
        (IsRunning, IsPaused, _hasNext, _ended) = (false, false, false, null);
        WaitForTurn(false);
        foreach (DialogueNode node in tree.Nodes)
        {
            Guard(node, static told => told.OnTreeStopped());
        }

        tree.Current = null;
        if (success)
        {
            _talks.Conclude(tree);
        }

        _notices.NotifyFinished(tree, wasPaused);
        ended?.Invoke(success);
    }

    public void Pause()
    {
        if (!IsRunning || IsPaused)
        {
            return;
        }

        IsPaused = true;
        if (Tree!.Current is { } current)
        {
            Guard(current, static told => told.OnTreePaused());
        }

        _notices.NotifyPaused(Tree);
    }

    /// <summary>Enters the current step again. While others talk it waits until they have finished.</summary>
    public void Resume()
    {
        if (!IsRunning || !IsPaused)
        {
            return;
        }

        if (_notices.Running != null)
        {
            WaitForTurn(true);
            return;
        }

        WaitForTurn(false);
        IsPaused = false;
        _uiRegistry.OpenDialogue();
        _notices.NotifyStarted(Tree!);
        Enter(Tree!.Current ?? Tree.First);
    }

    protected override void OnFrame()
    {
        if (IsRunning && !IsPaused && Tree!.Current is { Status: NodeStatus.Running } current)
        {
            Guard(current, static told => told.OnFrame());
        }
    }

    protected override void OnDisable() => Stop(false);

    /// <summary>The line in whose middle the game ended, with everything done that counts from before it.</summary>
    private DialogueNode? FindPlace(DialogueTree tree)
    {
        if (_talks.BookmarkIn(tree) is not { } mark)
        {
            return null;
        }

        foreach (int step in mark.done)
        {
            if (tree.Nodes[step] is ActionNode { IsRepeatable: true } node)
            {
                tree.Pass(node);
                node.Execute(this, tree.Blackboard);
            }
        }

        return tree.Nodes[mark.line];
    }

    /// <summary>Steps that go on at once follow each other here and not inside one another, so that a talk may run in circles.</summary>
    private void Enter(DialogueNode? node)
    {
        (_next, _hasNext) = (node, true);
        if (_isStepping)
        {
            return;
        }

        _isStepping = true;
        try
        {
            while (_hasNext && IsRunning && !IsPaused)
            {
                _hasNext = false;
                if (_next == null)
                {
                    Stop(true);
                    break;
                }

                Tree!.Current = _next;
                Tree.Pass(_next);
                _next.Status = NodeStatus.Running;
                Guard(_next, told =>
                {
                    if (told.Record != null)
                    {
                        Host.Assets.Fill(told, told.Record, Tree.MeaningOf);
                    }

                    NodeStatus status = told.Execute(this, Tree.Blackboard);
                    if (told.Status == NodeStatus.Running)
                    {
                        told.Status = status;
                    }
                });
            }
        }
        finally
        {
            _isStepping = false;
        }
    }

    /// <summary>A step that fails ends the talk, and nothing else.</summary>
    private void Guard(DialogueNode node, Action<DialogueNode> call)
    {
        try
        {
            call(node);
        }
        catch (Exception failure)
        {
            Log.Error($"[DialogueTreeController] {node.Summary} of the talk '{Tree?.Name}' failed: {failure}");
            Stop(false);
        }
    }

    private void WaitForTurn(bool waits)
    {
        if (waits == _waitsForTurn)
        {
            return;
        }

        _waitsForTurn = waits;
        if (waits)
        {
            _notices.Finished += Resume;
            _notices.Paused += Resume;
        }
        else
        {
            _notices.Finished -= Resume;
            _notices.Paused -= Resume;
        }
    }
}
