using Corvane.Engine;
using Corvane.Game.Player;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Staging;

namespace Corvane.Game.Talk.Trees;

/// <summary>One run of a talk: its steps, who takes part, and what it remembers.</summary>
public sealed class DialogueTree
{
    /// <summary>The actor of lines that nobody says.</summary>
    public const string Nobody = "-";

    private static readonly DialogueActor s_nobody = new(Nobody, "");

    private readonly Dictionary<string, DialogueActor> _actors = [];
    private readonly List<DialogueNode> _nodes = [];
    private readonly List<int> _done = [];
    private int _line, _doneBeforeLine;

    /// <summary>The talk's id, for whoever listens to all talks.</summary>
    public string Name { get; init; } = "";

    /// <summary>The written talk it was made from; trees made by hand have none.</summary>
    public TalkScript? Talk { get; init; }

    public Blackboard Blackboard { get; } = new();

    /// <summary>What it pays and costs, in money and liking. It counts when the talk is over, so that nobody gets it twice by leaving.</summary>
    public List<Action> Consequences { get; } = [];

    public IReadOnlyList<DialogueNode> Nodes => _nodes;

    public DialogueNode? First { get; internal set; }

    public DialogueNode? Current { get; internal set; }

    public DialogueTreeController? Controller { get; internal set; }

    /// <summary>The words of a line as this player hears them.</summary>
    internal Func<SpokenText[], SpokenText[]> Told { get; set; } = static texts => texts;

    /// <summary>Whether its place can still be kept: no longer once something has happened that can't be done over again.</summary>
    internal bool HasPlace { get; private set; } = true;

    public T Add<T>(T node) where T : DialogueNode
    {
        node.Tree = this;
        _nodes.Add(node);
        First ??= node;
        return node;
    }

    public void Add(DialogueActor actor) => _actors[actor.Id] = actor;

    public DialogueActor? Find(string actor) => _actors.GetValueOrDefault(actor);

    /// <summary>Who a step belongs to in the end: its own actor, else whoever runs the tree.</summary>
    public DialogueActor FinalActor(DialogueNode node) =>
        node.actor == Nobody ? s_nobody : Find(node.actor) ?? new DialogueActor(node.actor, Controller?.Name ?? "", "", Controller?.Transform);

    public void Continue(int index = 0) => Controller?.Continue(index);

    public void Stop(bool success) => Controller?.Stop(success);

    public void Pause() => Controller?.Pause();

    /// <summary>Follows the talk from step to step.</summary>
    internal void Pass(DialogueNode node)
    {
        if (!HasPlace)
        {
            return;
        }

        if (node is StatementNode)
        {
            (_line, _doneBeforeLine) = (_nodes.IndexOf(node), _done.Count);
        }
        else if (node is ActionNode { IsRepeatable: true })
        {
            _done.Add(_nodes.IndexOf(node));
        }
        else
        {
            HasPlace = node is MultipleChoiceNode or ConditionNode or ActionNode { IsDispensable: true };
        }
    }

    /// <summary>Where it goes on if the game ends now.</summary>
    internal TalkBookmark MakeBookmark() => new() { talk = Name, steps = _nodes.Count, line = _line, done = _done[.._doneBeforeLine] };

    /// <summary>What a name in a field stands for: "$name" is a variable, and people and things are found by their id or name.</summary>
    internal bool MeaningOf(Type type, string name, out object? meant)
    {
        meant = null;
        if (name.StartsWith('$'))
        {
            return Blackboard.TryGet(name[1..], type, out meant);
        }

        if (type != typeof(SceneObject) && !type.IsAssignableTo(typeof(Transform)) && !type.IsAssignableTo(typeof(Component)))
        {
            return false;
        }

        SceneObject? found = Find(name)?.Transform?.Object ?? Controller?.World.Find<TalkStage>()?.BodyOf(name) ?? PlayerAs(name) ?? Controller?.World.FindByName(name, true);
        meant = found == null || type == typeof(SceneObject) ? found : type.IsAssignableTo(typeof(Transform)) ? found.Transform
            : found.Components.FirstOrDefault(type.IsInstanceOfType);
        return true;
    }

    private SceneObject? PlayerAs(string name) =>
        Controller?.Host.Services.Resolve<IPlayerService>() is { } players && players.IsPlayed(name) ? players.PlayerManager?.Object : null;
}
