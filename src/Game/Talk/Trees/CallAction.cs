using Corvane.Engine.Content;

namespace Corvane.Game.Talk.Trees;

/// <summary>Calls operations that are marked as open to content, of whoever lives then.</summary>
public sealed class CallAction : ActionTask
{
    public CallList calls = new();

    /// <summary>What talks call puts the place into a state, like a door that falls shut: a place that was loaded anew needs it again.</summary>
    internal override bool IsRepeatable => true;

    public override string Summary => string.Join(", ", calls.Authored.Select(call => $"{call.Type.Name}.{call.Method.Name}"));

    protected override void Execute()
    {
        calls.Invoke(Host.World);
        EndAction();
    }
}
