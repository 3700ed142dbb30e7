using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Trees;

/// <summary>Lets the player answer. Each answer goes its own way: the steps that follow stand in the order of the answers.</summary>
public sealed class MultipleChoiceNode : DialogueNode
{
    public List<Choice> choices = [];

    /// <summary>Seconds; 0 for as long as it takes.</summary>
    public float availableTime;
    public bool showLastStatement = true;

    /// <summary>Whether letting the time run out goes a way of its own, behind those of the answers.</summary>
    public bool hasSilence;

    internal TalkRow? Line { get; init; }

    public override string Summary => $"{choices.Count} answers";

    public sealed class Choice
    {
        public Statement statement = new();

        /// <summary>Without one it can always be given.</summary>
        public ConditionTask? condition;
    }

    protected internal override NodeStatus Execute(Component agent, Blackboard blackboard)
    {
        var options = new List<KeyValuePair<Statement, int>>();
        for (int i = 0; i < choices.Count; i++)
        {
            if (choices[i].condition?.Ask(agent, Tree) != false)
            {
                options.Add(KeyValuePair.Create(choices[i].statement, i));
            }
        }

        if (options.Count == 0 || agent.Host.Services.Resolve<DialogueNotices>() is not { } notices)
        {
            agent.Log.Error($"[MultipleChoiceNode] Nothing can be answered in the talk '{Tree.Name}'.");
            Tree.Stop(false);
            return NodeStatus.Failure;
        }

        notices.Request(new MultipleChoiceRequest(
            Tree, Tree.FinalActor(this), options, availableTime, showLastStatement, Choose, hasSilence ? choices.Count : null, Line));
        return NodeStatus.Running;
    }

    private void Choose(int value)
    {
        if (Tree.Current == this && Status == NodeStatus.Running)
        {
            Status = NodeStatus.Success;
            Tree.Continue(value);
        }
    }
}
