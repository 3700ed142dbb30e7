using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Trees;

/// <summary>Somebody says something, or something is only seen, until the player has had enough of it.</summary>
public class StatementNode : DialogueNode
{
    public Statement statement = new() { text = "This is a dialogue text" };

    internal TalkRow? Line { get; init; }

    public override string Summary => $"{actor}: {statement.text}";

    protected internal override NodeStatus Execute(Component agent, Blackboard blackboard)
    {
        DialogueNotices? notices = agent.Host.Services.Resolve<DialogueNotices>();
        if (notices == null)
        {
            Tree.Stop(false);
            return NodeStatus.Failure;
        }

        notices.Request(new SubtitlesRequest(Tree, Tree.FinalActor(this), statement, Finish, Line));
        return NodeStatus.Running;
    }

    protected virtual void OnStatementFinish() { }

    private void Finish()
    {
        // A screen that answers late, or twice, moves nothing on.
        if (Tree.Current == this && Status == NodeStatus.Running)
        {
            OnStatementFinish();
            Status = NodeStatus.Success;
            Tree.Continue();
        }
    }
}
